// Days begin at midnight UTC, for everybody.
export const dayLength = 24 * 60 * 60; // seconds

let ahead = 0; // s by which the clock of days runs before the real one; whole ones, as others may count in ms
// While scripts play no day ends, which would bring its gift in between.
export const startAtNoon = () => (ahead = dayLength / 2 - (Math.floor(Date.now() / 1000) % dayLength));
export const byDays = (time) => time + ahead * 1000; // ms, on that clock

const secondsAt = (time) => Math.floor(time / 1000 + ahead);
export const dayOf = (time = Date.now()) => Math.floor(secondsAt(time) / dayLength); // a number
const longestAd = 5 * 60_000; // ms, with the wait for it
export const daysOfAd = () => [dayOf(), dayOf(Date.now() - longestAd)]; // on which the one that has just ended can have begun
export const secondsToMidnight = (time = Date.now()) => dayLength - (secondsAt(time) % dayLength);
