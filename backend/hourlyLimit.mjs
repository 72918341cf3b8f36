// Limits how often something may be used within an hour. The limit applies to each key separately, for example to each
// e-mail address.
const hour = 60 * 60_000; // milliseconds

export class HourlyLimit {
  #maxPerHour;
  #times = new Map(); // key -> times of the uses; the key that was used last is at the end

  constructor(maxPerHour) {
    this.#maxPerHour = maxPerHour;
  }

  isReached(key) {
    return this.#timesInLastHour(key).length >= this.#maxPerHour;
  }
  recordUse(key) {
    const times = [...this.#timesInLastHour(key), Date.now()];
    this.#times.delete(key); // so that the key moves to the end
    this.#times.set(key, times);
    this.#removeOldKeys();
  }
  reset(key) {
    this.#times.delete(key);
  }

  #timesInLastHour(key) {
    const times = this.#times.get(key) ?? [];
    return times.filter((time) => time > Date.now() - hour);
  }
  #removeOldKeys() {
    for (const key of this.#times.keys()) {
      if (this.#timesInLastHour(key).length > 0) return; // all keys after this one were used later
      this.#times.delete(key);
    }
  }
}
