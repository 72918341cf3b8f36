// The day count for daily gifts, offers and missions. Days begin at midnight UTC for all players.
export const dayLength = 24 * 60 * 60; // seconds

let ahead = 0; // seconds by which the day clock is ahead of the real clock
// For test scripts: sets the day clock to noon, so that no new day begins during a test and brings new gifts.
export const startAtNoon = () => (ahead = dayLength / 2 - (Math.floor(Date.now() / 1000) % dayLength));
export const byDays = (time) => time + ahead * 1000; // milliseconds on the day clock

const secondsAt = (time) => Math.floor(time / 1000 + ahead);
export const dayOf = (time = Date.now()) => Math.floor(secondsAt(time) / dayLength); // days since 1970
const longestAd = 5 * 60_000; // milliseconds, including the time to load it
// the days on which an advertisement that has just ended may have started
export const daysOfAd = () => [dayOf(), dayOf(Date.now() - longestAd)];
export const secondsToMidnight = (time = Date.now()) => dayLength - (secondsAt(time) % dayLength);
