// Power-up cards: an account has some of each, and a race takes those that it was entered with.
export const cardTitles = { ib: 'Body guard', it: 'Tyre guard', nt: 'Full nitrous', us: 'Pad shield', nos: 'Magnet' }; // as the client has them
export const cardNames = Object.keys(cardTitles);
const atFirst = 3; // of each

export const cardsOf = (account) => Object.fromEntries(cardNames.map((name) => [name, account.cards?.[name] ?? atFirst]));

export function giveCards(account, name, count = 1) {
  if (!cardNames.includes(name)) throw new Error(`there is no card ${name}`);
  account.cards = { ...cardsOf(account), [name]: cardsOf(account)[name] + count };
}

// Of a race that hasn't begun.
export function giveCardsBack(seat, accounts) {
  if (!seat.account || !seat.selected.length) return;
  for (const name of seat.selected.splice(0)) giveCards(seat.account, name);
  accounts.save(seat.account);
}

// When the race is found: whoever has a card no more races without.
export function takeCards({ seats }, accounts) {
  for (const seat of seats.filter(({ account }) => account)) {
    seat.selected = seat.selected.filter((name) => cardsOf(seat.account)[name] > 0);
    if (!seat.selected.length) continue;
    for (const name of seat.selected) giveCards(seat.account, name, -1);
    accounts.save(seat.account);
  }
}
