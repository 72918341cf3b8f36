// What racers put at stake: a bet, which the winner gets, and power-up cards. Both are taken from the account when the
// race is found. They are noted there until the race counts, so that they can be given back, even after a restart of the
// server.
//
// account.bets[id] is { currency, amount, cards }, where `id` is the room's `stakesId`.
import { randomUUID } from 'node:crypto';
import { cardsOf, giveCards } from '../cards.mjs';
import { canPay, earn, numberOf, pay } from '../purse.mjs';

export const canBet = (account, { amount, currency }) => numberOf(currency) > 0 && Number.isSafeInteger(amount) && amount >= 0 && canPay(account, currency, amount);

export function takeStakes(room, accounts) {
  const { bet, seats } = room;
  room.stakesId = randomUUID();
  for (const seat of seats.filter(({ account }) => account)) {
    const { account } = seat;
    const cards = (seat.selected = seat.selected.filter((name) => cardsOf(account)[name] > 0));
    const amount = bet && canBet(account, bet) ? bet.amount : 0;
    if (!amount && !cards.length) continue;
    if (amount) pay(account, bet.currency, amount);
    for (const name of cards) giveCards(account, name, -1);
    (account.bets ??= {})[room.stakesId] = { currency: bet?.currency, amount, cards };
    accounts.save(account);
  }
}

// Gives the stakes of these races back to the player. Without `ids`, gives back those of all races.
export function giveStakesBack(account, accounts, ids = Object.keys(account.bets ?? {})) {
  for (const id of ids) {
    const { currency, amount, cards = [] } = account.bets?.[id] ?? {};
    if (amount) earn(account, currency, amount);
    for (const name of cards) giveCards(account, name);
    delete account.bets?.[id];
  }
  accounts.save(account);
}
