// What racers put at stake: a bet, which the winner gets, and power-up cards. Both are taken from the account when the
// race is found. The account notes them until the rewards are paid, so that they can be returned, even after a restart of
// the server.
//
// account.bets[id] is { currency, amount, cards }, where `id` is the room's `stakesId`.
import { randomUUID } from 'node:crypto';
import { cardsOf, giveCards } from '../cards.mjs';
import { canPay, currencyNumberOf, earn, pay } from '../purse.mjs';

export function canBet(account, { amount, currency }) {
  const isValid = currencyNumberOf(currency) > 0 && Number.isSafeInteger(amount) && amount >= 0;
  return isValid && canPay(account, currency, amount);
}

export function takeStakes(room, accounts) {
  room.stakesId = randomUUID();
  const players = room.racers.filter((racer) => racer.account);
  for (const player of players) takeStakesOf(player, room, accounts);
}

function takeStakesOf(racer, { bet, stakesId }, accounts) {
  const { account } = racer;
  const cards = racer.selectedCards.filter((name) => cardsOf(account)[name] > 0);
  racer.selectedCards = cards;
  const amount = bet && canBet(account, bet) ? bet.amount : 0;
  if (amount === 0 && cards.length === 0) return;

  if (amount > 0) pay(account, bet.currency, amount);
  for (const name of cards) giveCards(account, name, -1);
  account.bets ??= {};
  account.bets[stakesId] = { currency: bet?.currency, amount, cards };
  accounts.save(account);
}

// Returns the stakes of these races to the player. Without `stakesIds`, returns those of all races.
export function returnStakes(account, accounts, stakesIds = Object.keys(account.bets ?? {})) {
  for (const id of stakesIds) {
    const stakes = account.bets?.[id];
    if (!stakes) continue; // nothing was at stake
    const { currency, amount, cards = [] } = stakes;
    if (amount) earn(account, currency, amount);
    for (const name of cards) giveCards(account, name);
    delete account.bets[id];
  }
  accounts.save(account);
}
