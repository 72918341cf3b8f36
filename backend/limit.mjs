// Limits how often something may happen per key within an hour.
const hour = 60 * 60_000; // milliseconds

export class Limit {
  #most;
  #times = new Map(); // key -> times when it happened; the key that was counted last is at the end

  constructor(most) {
    this.#most = most;
  }

  isReached(key) {
    return this.#recent(key).length >= this.#most;
  }
  count(key) {
    const times = [...this.#recent(key), Date.now()];
    this.#times.delete(key);
    this.#times.set(key, times);
    for (const old of this.#times.keys()) {
      if (this.#recent(old).length) break;
      this.#times.delete(old);
    }
  }
  forget(key) {
    this.#times.delete(key);
  }

  #recent(key) {
    return (this.#times.get(key) ?? []).filter((time) => time > Date.now() - hour);
  }
}
