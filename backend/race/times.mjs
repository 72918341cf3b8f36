// Converts between times and durations. Times are in milliseconds since 1970, like Date.now(). Durations are in seconds.
export const secondsBetween = (earlier, later) => (later - earlier) / 1000;
export const secondsSince = (time) => secondsBetween(time, Date.now());
export const secondsUntil = (time) => secondsBetween(Date.now(), time);
export const timeAfter = (time, seconds) => time + seconds * 1000;
