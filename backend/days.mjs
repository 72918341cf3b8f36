// Days begin at midnight UTC, for everybody.
export const dayLength = 24 * 60 * 60; // seconds

export const dayOf = (time = Date.now()) => Math.floor(time / 1000 / dayLength); // a number
export const secondsToMidnight = (time = Date.now()) => dayLength - (Math.floor(time / 1000) % dayLength);
