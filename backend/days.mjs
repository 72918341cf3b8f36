// The day count for daily gifts, offers and missions. Days begin at midnight UTC for all players.
export const dayLength = 24 * 60 * 60; // seconds

let clockOffset = 0; // seconds by which the day clock is ahead of the real clock

// For test scripts: sets the day clock to noon, so that no new day begins during a test and brings new gifts.
export function setDayClockToNoon() {
  clockOffset = dayLength / 2 - (Math.floor(Date.now() / 1000) % dayLength);
}

// Converts a time to the day clock. Both are in milliseconds.
export const toDayClock = (time) => time + clockOffset * 1000;
const toDayClockSeconds = (time) => Math.floor(time / 1000 + clockOffset);

// Returns the number of days since 1970. The time is in milliseconds.
export const dayOf = (time = Date.now()) => Math.floor(toDayClockSeconds(time) / dayLength);
export const secondsToMidnight = () => dayLength - (toDayClockSeconds(Date.now()) % dayLength);

// Sets or deletes `record.seen`, which replaces the record's day while that day is in the future. In this case, the clock was
// wrong when the record was saved, and the player shouldn't have to wait until then. The record's day itself stays as it is,
// because the clock may be wrong now instead.
export function updateSeenDay(record, dayOfRecord) {
  const today = dayOf();
  if (dayOfRecord <= today) delete record.seen;
  else if (record.seen === undefined || record.seen > today) record.seen = today;
}

const maxAdTime = 5 * 60_000; // milliseconds, including the time to load the advertisement

// Returns the days on which an advertisement that has just ended may have started. Both can be the same day.
export const possibleStartDaysOfAd = () => [dayOf(), dayOf(Date.now() - maxAdTime)];
