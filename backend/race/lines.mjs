// Disturbs the connections to the race and friends servers on purpose, for tests. Messages are affected in both
// directions.
//   delay=MS jitter=MS  delays each message by `delay` and up to `jitter` more, without changing the order
//   drop=0.1            loses this share of the positions that racers send
//   cutAt=EVENT         closes the connection after the next message with this name, once
//   cut=1               closes the current connections
//   silence=SECONDS     stops all traffic on the current connections, and closes them after this time
//   say=2/race-1,["cc","Closed"]  sends this to the clients, as if it came from the server
//   player=NAME         affects only this player
const named = (data, event) => typeof data === 'string' && data.includes(`["${event}"`);

export class Lines {
  #lines = new Set();
  #faults = [];

  reset() {
    this.#faults = [];
  }

  change({ player, cut, silence, say, ...fields }) {
    const concerned = [...this.#lines].filter((line) => !player || line.player === player);
    if (cut) for (const line of concerned) line.request.socket.destroy();
    if (say) for (const line of concerned) line.write(say);
    if (silence) for (const line of concerned) silenceLine(line, Number(silence));
    const { cutAt, ...numbers } = fields;
    for (const [name, value] of Object.entries(numbers))
      if (!['delay', 'jitter', 'drop'].includes(name) || !(Number(value) >= 0)) throw Object.assign(new Error(`a line has no ${name}=${value}`), { status: 400 });
    const values = Object.fromEntries(Object.entries(numbers).map(([name, value]) => [name, Number(value)]));
    if (cutAt || Object.keys(values).length) this.#faults.push({ player, cutAt, ...values });
  }

  // Adds a new connection. `line` is the connection that all namespaces of a client share.
  add(line) {
    this.#lines.add(line);
    line.on('close', () => this.#lines.delete(line));
    const write = line.write.bind(line);
    const emit = line.emit.bind(line);
    const [out, back] = [{ last: 0 }, { last: 0 }];
    line.write = (data, ...rest) => {
      if (!this.#faults.length) return write(data, ...rest);
      this.#pass(line, data, out, () => write(data, ...rest));
      return line;
    };
    line.emit = (event, ...values) => {
      if (event !== 'data' || !this.#faults.length) return emit(event, ...values);
      this.#pass(line, values[0], back, () => emit(event, ...values));
      return true;
    };
  }
  name(line, player) {
    line.player = player;
  }

  #pass(line, data, queue, act) {
    const faults = this.#faults.filter((fault) => !fault.player || fault.player === line.player);
    const { delay = 0, jitter = 0, drop = 0 } = Object.assign({}, ...faults);
    if (drop && (named(data, 'up') || named(data, 'upe')) && Math.random() < drop) return;
    const at = Math.max(queue.last, Date.now() + delay + jitter * Math.random());
    queue.last = at;
    if (at <= Date.now()) act();
    else setTimeout(() => line.readyState === 'open' && act(), at - Date.now());
    const cut = faults.find((fault) => fault.cutAt && named(data, fault.cutAt));
    if (!cut) return;
    this.#faults = this.#faults.filter((fault) => fault !== cut);
    setTimeout(() => line.request.socket.destroy(), Math.max(0, at - Date.now()) + 20);
  }
}

function silenceLine(line, seconds) {
  const { socket } = line.request;
  socket.pause();
  for (const call of ['write', 'end', 'destroy']) socket[call] = () => true;
  setTimeout(() => {
    for (const call of ['write', 'end', 'destroy']) delete socket[call];
    socket.destroy();
  }, seconds * 1000);
}
