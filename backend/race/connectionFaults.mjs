// Disturbs the connections to the race and friends servers on purpose, for tests with /admin/lines. Messages are affected
// in both directions.
//   delay=MS jitter=MS  delays each message by `delay` and up to `jitter` more, without changing the order
//   drop=0.1            loses this share of the car states
//   cutAt=EVENT         closes the connection after the next message with this name, once
//   cut=1               closes the current connections
//   silence=SECONDS     stops all traffic on the current connections, and closes them after this time
//   say=2/race-1,["cc","Closed"]  sends this to the clients, as if it came from the server
//   player=NAME         affects only this player, after they have connected to a race
import { HttpError } from '../httpError.mjs';

const numberFields = ['delay', 'jitter', 'drop'];
const isMessageNamed = (event, data) => typeof data === 'string' && data.includes(`["${event}"`);
const isCarState = (data) => isMessageNamed('up', data) || isMessageNamed('upe', data);

export class ConnectionFaults {
  #connections = new Set(); // the connections of clients; all namespaces of a client share one
  #faults = []; // { player, cutAt, delay, jitter, drop }

  reset() {
    this.#faults = [];
  }

  // Causes the faults that are described by the fields of a form.
  change({ player, cut, silence, say, cutAt, ...numberTexts }) {
    const connections = [...this.#connections].filter((connection) => !player || connection.player === player);
    for (const connection of connections) {
      if (cut) connection.request.socket.destroy();
      if (say) connection.write(say);
      if (silence) silenceConnection(connection, Number(silence));
    }

    // The other faults affect messages from now on.
    const numbers = {};
    for (const [name, text] of Object.entries(numberTexts)) {
      const isValid = numberFields.includes(name) && Number(text) >= 0;
      if (!isValid) throw new HttpError(400, `a line has no ${name}=${text}`);
      numbers[name] = Number(text);
    }
    if (cutAt || Object.keys(numbers).length > 0) this.#faults.push({ player, cutAt, ...numbers });
  }

  // Lets the faults affect a new connection, which is one of Engine.IO's sockets. Its functions that send and receive
  // messages are replaced.
  interceptMessages(connection) {
    this.#connections.add(connection);
    connection.on('close', () => this.#connections.delete(connection));
    const write = connection.write.bind(connection);
    const emit = connection.emit.bind(connection);
    const sentQueue = { lastTime: 0, waiting: [] };
    const receivedQueue = { lastTime: 0, waiting: [] };

    connection.write = (data, ...rest) => {
      if (this.#faults.length === 0) return write(data, ...rest);
      this.#passOnWithFaults(connection, data, sentQueue, () => write(data, ...rest));
      return connection;
    };
    connection.emit = (event, ...values) => {
      if (event !== 'data' || this.#faults.length === 0) return emit(event, ...values);
      this.#passOnWithFaults(connection, values[0], receivedQueue, () => emit(event, ...values));
      return true;
    };
  }
  setPlayer(connection, name) {
    connection.player = name;
  }

  // Calls `pass` to pass on a message, unless a fault prevents that. `queue.lastTime` is the time at which the previous
  // message was passed on, in milliseconds. `queue.waiting` contains functions that pass on the delayed messages.
  #passOnWithFaults(connection, data, queue, pass) {
    const faults = this.#faults.filter((fault) => !fault.player || fault.player === connection.player);
    const { delay = 0, jitter = 0, drop = 0 } = Object.assign({}, ...faults);
    const isLost = drop > 0 && isCarState(data) && Math.random() < drop;
    if (isLost) return;

    const passTime = Math.max(queue.lastTime, Date.now() + delay + jitter * Math.random());
    queue.lastTime = passTime;
    const wait = passTime - Date.now();
    const passIfOpen = () => {
      if (connection.readyState === 'open') pass();
    };
    queue.waiting.push(wait > 0 ? passIfOpen : pass);
    const passOldest = () => queue.waiting.shift()(); // two timers can end in the wrong order
    if (wait > 0) setTimeout(passOldest, wait);
    else passOldest();

    const cut = faults.find(({ cutAt }) => cutAt && isMessageNamed(cutAt, data));
    if (cut) this.#cutConnectionAfter(Math.max(0, wait) + 20, connection, cut);
  }

  // Closes the connection after this time in milliseconds. Removes the fault, because it happens only once.
  #cutConnectionAfter(wait, connection, fault) {
    this.#faults = this.#faults.filter((other) => other !== fault);
    setTimeout(() => connection.request.socket.destroy(), wait);
  }
}

function silenceConnection(connection, seconds) {
  const { socket } = connection.request;
  const methods = ['write', 'end', 'destroy'];
  socket.pause();
  for (const method of methods) socket[method] = () => true;
  setTimeout(() => {
    for (const method of methods) delete socket[method]; // restores those of the class
    socket.destroy();
  }, seconds * 1000);
}
