// A client without graphics, for tests of the backend. It logs in, finds a race, drives, waits for the result, and
// replies to messages like the game.
import { io } from 'socket.io-client';
import { ReplayDriver } from '../../backend/race/replay.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';
import { writeCarState as writePlace } from '../../backend/race/carState.mjs';

export const sleep = (seconds) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

export async function post(url, fields = {}, token) {
  const reply = await fetch(url, { method: 'POST', body: new URLSearchParams(fields), headers: { connection: 'close', ...(token && { authorization: token }) } }); // the server could close a reused connection at the same moment
  if (!reply.ok) throw new Error(`${url}: ${await reply.text()}`);
  return reply.json();
}

export class Racer {
  status = 0; // uses the values of the game's MultiplayerScreenStatus
  log = []; // the messages received: [event, ...values]
  racers = new Map(); // join order -> the racer's record
  places = new Map(); // join order -> the latest position of an opponent
  placesReceived = 0;

  constructor(backend, name, { pace = 1, intro = 0.2 } = {}) {
    Object.assign(this, { backend, name, pace, intro });
  }

  async logIn() {
    this.token = (await post(`${this.backend}/api/play_as_guest`, { device_id: this.name })).token;
    await this.ask('update_referralandnickname', { nickname: this.name });
    const { selected_car } = await this.ask('get_dashboarddetails');
    this.car = selected_car.car_details.unit_id;
    return this;
  }
  // Registers the player, who is a guest before.
  async register() {
    const who = { device_id: this.name, email_id: `${this.name.toLowerCase()}@example.com` };
    await post(`${this.backend}/admin/password`, { value: '123456' });
    await this.ask('guest_otp', who);
    this.token = (await this.ask('validate_otp', { ...who, otp: '123456' })).token;
    return this;
  }
  ask(endpoint, fields) {
    return post(`${this.backend}/api/${endpoint}`, fields, this.token);
  }

  // Joins a race. `section` and `place` choose one of the offers of get_racemodes.
  async start({ section = 0, place = 0, headers = {} } = {}) {
    const modes = await this.ask('get_racemodes', { sec: section });
    const { rd } = (modes.events ?? modes.private_race ?? modes.arena)[place];
    this.connect(rd, { event_id: rd.event_id, pot_id: rd.event_id, unit_id: this.car, car_type: 1, mode: rd.mode, ...headers });
    return this;
  }

  // Returns to a race after the game was closed during it.
  async resume() {
    const { last_session } = await this.ask('get_dashboarddetails');
    if (!last_session) throw new Error('there is no race to go on with');
    this.status = 1;
    this.connect(last_session.rd, { Continue: 'true' });
    return this;
  }

  // Connects to the friends server. Returns { ask(event, ...values), until(event, count) }.
  async meetFriends() {
    this.friends = io(`${this.backend}/friends`, { transports: ['websocket'], forceNew: true, extraHeaders: { Authorization: this.token } });
    const heard = [];
    this.friends.onAny((event, ...values) => heard.push([event, ...values]));
    const until = async (event, count = 1) => {
      for (let tries = 0; tries < 1500; tries += 1, await sleep(0.02)) {
        const found = heard.filter(([name]) => name === event);
        if (found.length >= count) return found.at(-1).slice(1);
      }
      throw new Error(`${this.name} heard no "${event}" of friends`);
    };
    await until('register');
    return { until, ask: (event, ...values) => this.friends.timeout(20_000).emitWithAck(event, ...values) };
  }

  connect(details, headers) {
    this.details = details;
    this.headers = { Authorization: this.token ?? '', ...headers, Reconnect: 'false' };
    this.socket = io(details.m_url + details.name_space, { transports: ['websocket'], forceNew: true, extraHeaders: this.headers, reconnectionDelay: 100, reconnectionDelayMax: 300 });
    this.socket.onAny((event, ...values) => {
      if (event !== 'up' && event !== 'upe') this.log.push([event, ...values.filter((value) => typeof value !== 'function')]);
      this[`on_${event}`]?.(...values);
    });
    this.socket.on('connect', () => (this.status > 1 ? this.#tellReconnected() : this.#passGate()));
  }
  leave() {
    clearInterval(this.timer);
    this.friends?.disconnect();
    this.socket?.disconnect();
  }
  // Breaks the connection without a message to the server, as if the game had crashed.
  kill() {
    clearInterval(this.timer);
    this.socket.io.reconnection(false);
    this.socket.io.engine.transport.ws._socket?.destroy();
  }

  received(event) {
    return this.log.filter(([name]) => name === event).map(([, ...values]) => values);
  }
  async until(event, seconds = 30, count = 1) {
    for (const end = Date.now() + seconds * 1000; Date.now() < end; await sleep(0.02)) if (this.received(event).length >= count) return this.received(event).at(-1);
    throw new Error(`${this.name} got no "${event}"; it got ${this.log.map(([name]) => name).join(' ')}`);
  }

  // Sends a message. Returns the reply, or undefined if the connection is lost before it arrives.
  #tell(event, ...values) {
    return this.socket.emitWithAck(event, ...values).catch(() => undefined);
  }
  async #passGate() {
    this.status = 2;
    const start = performance.now();
    for (let i = 0; i < 10; i += 1) await this.#tell('lt', 1);
    this.refusal = await this.#tell('gr', (performance.now() - start) / 10, this.details.event_id);
  }
  async #tellReconnected() {
    const reply = await this.#tell('ur', this.status, this.status > 8);
    if (!reply) return;
    this.log.push(['ur', reply]);
    if (this.status === 8) this.#tellLoaded();
    if (this.status === 12) this.#tellFinish();
    if (this.status === 14) this.socket.emit('rt', 0, 0, 0, '');
  }
  #setReconnectHeaders() {
    this.headers.Reconnect = 'true';
    delete this.headers.Continue;
  }

  on_rg(id, { c }, every, reply) {
    this.id = id;
    this.size = c;
    this.status = 3;
    reply(1043, 1);
    this.#setReconnectHeaders();
  }
  async on_mf(code, map, track, laps) {
    if (this.status > 3) return;
    this.status = 4;
    Object.assign(this, { code, laps, track: pickTrack({ map, track }) });
    await sleep(0.1); // the game waits 2 seconds
    if (this.status !== 4 || !this.socket.connected) return;
    await this.#tell('mf', code);
    if (this.status === 4) this.status = 5;
  }
  on_sp(text, active) {
    const record = JSON.parse(text);
    if (record.i_p === 1) this.jo = record.jo;
    this.racers.set(record.jo, record);
    if (this.racers.size >= active) this.#load();
  }
  on_srt({ r_id, jo, mp, p_data, bm, ti, lc }) {
    Object.assign(this, { code: r_id, jo, size: mp, laps: lc, track: pickTrack({ map: bm, track: ti }) });
    this.#setReconnectHeaders();
    for (const record of JSON.parse(p_data)) this.racers.set(record.jo, record);
    this.#load();
  }
  async #load() {
    if (this.status === 6 || this.status === 7) return;
    this.status = 6;
    this.socket.emit('td', 50);
    await sleep(0.2);
    this.status = 7;
    this.#tellLoaded();
  }
  async #tellLoaded() {
    this.status = 8;
    if (!this.socket.connected) return;
    const reply = await this.#tell('cl', true);
    if (!reply) return;
    this.loaded = JSON.parse(reply);
    if (this.status === 8) this.status = 9;
  }
  on_si(raceTime, intro, since) {
    if (this.status >= 10) return;
    this.status = 10;
    const start = () => {
      this.socket.emit('ic', true);
      this.#drive(0);
    };
    this.timer = setTimeout(start, since ? 0 : this.intro * 1000); // `leave` stops this timer, too; otherwise the car would drive on forever
  }
  on_sr(raceTime, left, laps, data) {
    this.lap = data.l_c.find(({ jo }) => jo === this.jo)?.l_c;
    this.#drive(data.p ? this.distance ?? 0 : 0);
  }

  // ---- driving ----

  #drive(from) {
    this.status = 11;
    this.startedAt = performance.now();
    this.driver = new ReplayDriver(this.track.line, { jo: this.jo, racers: this.size, laps: this.details.mode === 5 ? Infinity : this.laps, height: 0, topSpeed: 36 });
    if (from) this.driver.distance = from;
    this.lap ??= 1;
    let last = performance.now();
    clearInterval(this.timer);
    this.timer = setInterval(() => {
      const now = performance.now();
      this.driver.step(((now - last) / 1000) * this.pace);
      last = now;
      this.#sendPlace();
    }, 150);
  }
  ping() { // in milliseconds
    return 20;
  }
  #sendPlace() {
    const { driver, track: { line } } = this;
    this.distance = driver.distance;
    const isHome = driver.finishTime !== undefined;
    const lap = Math.min(line.lapAt(driver.distance), this.laps);
    const isElimination = this.details.mode === 5;
    if (lap > this.lap && !isHome) this.socket.emit('lc', (this.lap = lap), 30, () => {});
    const where = { jo: this.jo, ...driver.pose(), speed: driver.speed * 3.6 * this.pace, trackPoint: line.trackPointAt(driver.distance), checkPoint: line.checkPointAt(driver.distance), ping: this.ping(), lap, hasFinished: isHome };
    if (isElimination) this.socket.volatile.emit('upe', writePlace(where), driver.distance * 1000);
    else this.socket.volatile.emit('up', writePlace({ ...where, distance: driver.distance }));
    if (isHome && this.status === 11) {
      this.status = 12;
      this.time = (performance.now() - this.startedAt) / 1000;
      this.#tellFinish();
    }
  }
  async #tellFinish() {
    if (!this.socket.connected) return;
    this.socket.emit('ach', '{"1":7}');
    this.finishers = await this.#tell('rc', this.time, 10, 5, 90, '[{"i":1,"drift":{"completed":1}},{"i":2,"speed":{"progress":1}}]');
    if (this.finishers) this.status = 13;
  }

  on_up(text) {
    this.placesReceived += 1;
    this.places.set(Number(text.split('|')[0]), text);
  }
  on_upe(text, distances) {
    this.on_up(text);
    this.distances = distances;
  }
  on_tfd(value, reply) {
    reply({ d: ['1,2,3|90|30'] });
  }
  on_erc() {
    this.status = 13;
  }
  on_fr() {
    this.status = 15;
    clearInterval(this.timer);
  }
}
