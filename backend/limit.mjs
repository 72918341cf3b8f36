// How often something may happen for one key within an hour.
const hour = 60 * 60_000; // ms

export class Limit {
  #most;
  #times = new Map(); // key -> when it happened, the latest key last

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
