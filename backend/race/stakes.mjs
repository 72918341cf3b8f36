// What racers put at stake: a bet, which the best of them wins, and power-up cards. Both are taken when the race is found, and
// stay with the account until the race has counted for it: so they can be given back, also when the server starts anew.
//
// An account keeps them by the race's `stakesId`: account.bets[id] = { currency, amount, cards }.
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

// Those of all races without `ids`.
export function giveStakesBack(account, accounts, ids = Object.keys(account.bets ?? {})) {
  for (const id of ids) {
    const { currency, amount, cards = [] } = account.bets?.[id] ?? {};
    if (amount) earn(account, currency, amount);
    for (const name of cards) giveCards(account, name);
    delete account.bets?.[id];
  }
  accounts.save(account);
}
