// Limits how often something may happen per key within an hour.
const hour = 60 * 60_000; // milliseconds

export class Limit {
  #max;
  #times = new Map(); // key -> times when it happened; the key that was counted last is at the end

  constructor(max) {
    this.#max = max;
  }

  isReached(key) {
    return this.#timesInLastHour(key).length >= this.#max;
  }
  count(key) {
    const times = [...this.#timesInLastHour(key), Date.now()];
    this.#times.delete(key); // so that the key moves to the end
    this.#times.set(key, times);
    this.#removeOldKeys();
  }
  forget(key) {
    this.#times.delete(key);
  }

  #timesInLastHour(key) {
    return (this.#times.get(key) ?? []).filter((time) => time > Date.now() - hour);
  }
  #removeOldKeys() {
    for (const key of this.#times.keys()) {
      if (this.#timesInLastHour(key).length > 0) return; // all keys after this one were counted later
      this.#times.delete(key);
    }
  }
}
