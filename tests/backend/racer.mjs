// A simulated player for tests of the backend. It logs in, finds a race, drives and waits for the result. It exchanges the
// same messages with the race server as the game, but has no graphics.
//
// The methods `on_…` handle messages from the race server. game/multiplayer/RaceServerEvents.h explains the messages. `jo` is a racer's
// join order: the number that identifies them in a race.
import { io } from 'socket.io-client';
import { ReplayDriver } from '../../backend/race/replay.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';
import { formatCarState } from '../../backend/race/carState.mjs';

const eliminationMode = 5;

// How far the player is on the way to the result. The numbers are those of MultiplayerScreenStatus in the game.
const status = {
  notConnected: 0,
  connecting: 1,
  findingRoom: 2,
  waitingForMatch: 3,
  confirmingMatch: 4,
  waitingForRacers: 5,
  loadingTrack: 6,
  loadingCars: 7,
  confirmingLoaded: 8,
  waitingForIntro: 9,
  intro: 10,
  racing: 11,
  confirmingFinish: 12,
  waitingForResult: 13,
  outOfTime: 14,
  done: 15,
};

export const sleep = (seconds) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

// Sends a form, and returns the reply. `token` is that of the player's login, if the endpoint needs it.
export async function post(url, fields = {}, token) {
  // Open a new connection for each request. The server could close a reused connection at the moment of the next request.
  const headers = { connection: 'close', ...(token && { authorization: token }) };
  const reply = await fetch(url, { method: 'POST', body: new URLSearchParams(fields), headers });
  if (!reply.ok) throw new Error(`${url}: ${await reply.text()}`);
  return reply.json();
}

export class Racer {
  status = status.notConnected;
  log = []; // the messages received from the race server, as [event, ...values]; without positions
  racers = new Map(); // join order -> the racer's record
  places = new Map(); // join order -> the latest position message of an opponent
  placesReceived = 0; // number of position messages

  // `pace` is how fast the car drives: 1 is normal, 0.5 is half as fast. `intro` is the length of the intro in seconds.
  constructor(backend, name, { pace = 1, intro = 0.2 } = {}) {
    Object.assign(this, { backend, name, pace, intro });
  }

  // ---- account ----

  // Logs in as a guest with this name.
  async logIn() {
    const { token } = await post(`${this.backend}/api/play_as_guest`, { device_id: this.name });
    this.token = token;
    await this.ask('update_referralandnickname', { nickname: this.name });
    const { selected_car } = await this.ask('get_dashboarddetails');
    this.car = selected_car.car_details.unit_id;
    return this;
  }

  // Turns the guest into a registered player with an e-mail address.
  async register() {
    const identity = { device_id: this.name, email_id: `${this.name.toLowerCase()}@example.com` };
    const oneTimePassword = '123456';
    await post(`${this.backend}/admin/password`, { value: oneTimePassword });
    await this.ask('guest_otp', identity);
    const { token } = await this.ask('validate_otp', { ...identity, otp: oneTimePassword });
    this.token = token;
    return this;
  }

  // Sends a request to the backend as this player, and returns the reply.
  ask(endpoint, fields) {
    return post(`${this.backend}/api/${endpoint}`, fields, this.token);
  }

  // ---- connections ----

  // Joins a race. `section` and `place` choose one of the offers of get_racemodes.
  async start({ section = 0, place = 0, headers = {} } = {}) {
    const modes = await this.ask('get_racemodes', { sec: section });
    const offers = modes.events ?? modes.private_race ?? modes.arena;
    const { rd: details } = offers[place];
    const { event_id, mode } = details;
    this.connect(details, { event_id, pot_id: event_id, unit_id: this.car, car_type: 1, mode, ...headers });
    return this;
  }

  // Returns to the last race, as if the game had been closed during the race and opened again.
  async resume() {
    const { last_session } = await this.ask('get_dashboarddetails');
    if (!last_session) throw new Error('there is no race to go on with');
    this.status = status.connecting;
    this.connect(last_session.rd, { Continue: 'true' });
    return this;
  }

  // Connects to the friends server. Returns two functions:
  //   ask(event, ...values)   sends a message and returns the reply
  //   until(event, count)     waits until the server has sent the message `count` times, and returns the values of the last one
  async meetFriends() {
    this.friends = io(`${this.backend}/friends`, { transports: ['websocket'], forceNew: true, extraHeaders: { Authorization: this.token } });
    const messages = [];
    this.friends.onAny((event, ...values) => messages.push([event, ...values]));
    const until = async (event, count = 1) => {
      for (let tries = 0; tries < 1500; tries += 1, await sleep(0.02)) {
        const received = messages.filter(([name]) => name === event);
        if (received.length >= count) {
          const [, ...values] = received.at(-1);
          return values;
        }
      }
      throw new Error(`${this.name} got no "${event}" from the friends server`);
    };
    await until('register');
    return { until, ask: (event, ...values) => this.friends.timeout(20_000).emitWithAck(event, ...values) };
  }

  // Connects to the race server. `details` is the address and mode of the race.
  connect(details, headers) {
    this.details = details;
    this.headers = { Authorization: this.token ?? '', ...headers, Reconnect: 'false' };
    this.socket = io(details.m_url + details.name_space, {
      transports: ['websocket'], forceNew: true, extraHeaders: this.headers, reconnectionDelay: 100, reconnectionDelayMax: 300,
    });
    this.socket.onAny((event, ...values) => {
      const isPosition = event === 'up' || event === 'upe';
      if (!isPosition) this.log.push([event, ...values.filter((value) => typeof value !== 'function')]);
      const handler = `on_${event}`; // such as on_up
      this[handler]?.(...values);
    });
    this.socket.on('connect', () => {
      if (this.status > status.connecting) this.#continueAfterReconnect();
      else this.#enterRoom();
    });
  }

  // Stops driving, and closes all connections.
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

  // ---- messages ----

  // Returns the values of all messages with this name.
  received(event) {
    return this.log.filter(([name]) => name === event).map(([, ...values]) => values);
  }

  // Waits until the server has sent the message `count` times. Returns the values of the last one.
  async until(event, seconds = 30, count = 1) {
    for (const end = Date.now() + seconds * 1000; Date.now() < end; await sleep(0.02)) {
      const received = this.received(event);
      if (received.length >= count) return received.at(-1);
    }
    throw new Error(`${this.name} got no "${event}"; it got ${this.log.map(([name]) => name).join(' ')}`);
  }

  // Sends a message. Returns the reply, or undefined if the connection is lost before it arrives.
  #sendAndGetReply(event, ...values) {
    return this.socket.emitWithAck(event, ...values).catch(() => undefined);
  }

  // Sends ten pings, and then asks for a room. If there is none for the player, `refusal` is the reply.
  async #enterRoom() {
    this.status = status.findingRoom;
    const pingCount = 10;
    const start = performance.now();
    for (let i = 0; i < pingCount; i += 1) await this.#sendAndGetReply('lt', 1);
    const averagePing = (performance.now() - start) / pingCount;
    this.refusal = await this.#sendAndGetReply('gr', averagePing, this.details.event_id);
  }

  // Repeats the message that the server may have missed when the connection was lost.
  async #continueAfterReconnect() {
    const reply = await this.#sendAndGetReply('ur', this.status, this.status > status.confirmingLoaded);
    if (!reply) return;
    this.log.push(['ur', reply]);
    if (this.status === status.confirmingLoaded) this.#sendLoaded();
    if (this.status === status.confirmingFinish) this.#sendFinish();
    if (this.status === status.outOfTime) this.socket.emit('rt', 0, 0, 0, '');
  }

  // From now on, new connections belong to the same race.
  #stayInRaceWhenReconnecting() {
    this.headers.Reconnect = 'true';
    delete this.headers.Continue;
  }

  // ---- from the room to the start ----

  // The player is in a room.
  on_rg(id, { c: size }, scoreInterval, reply) {
    this.id = id;
    this.size = size;
    this.status = status.waitingForMatch;
    reply(1043, 1); // version and platform of the game
    this.#stayInRaceWhenReconnecting();
  }

  // A match was found.
  async on_mf(code, map, track, laps) {
    if (this.status > status.waitingForMatch) return;
    this.status = status.confirmingMatch;
    Object.assign(this, { code, laps, track: pickTrack({ map, track }) });
    await sleep(0.1); // the game waits 2 seconds
    if (this.status !== status.confirmingMatch || !this.socket.connected) return;
    await this.#sendAndGetReply('mf', code);
    if (this.status === status.confirmingMatch) this.status = status.waitingForRacers;
  }

  // The record of one racer. There is a message for each of them.
  on_sp(text, racerCount) {
    const record = JSON.parse(text);
    const isOwnRecord = record.i_p === 1;
    if (isOwnRecord) this.jo = record.jo;
    this.racers.set(record.jo, record);
    if (this.racers.size >= racerCount) this.#loadRace();
  }

  // The whole race, for a player who returns to it.
  on_srt({ r_id, jo, mp, p_data, bm, ti, lc }) {
    Object.assign(this, { code: r_id, jo, size: mp, laps: lc, track: pickTrack({ map: bm, track: ti }) });
    this.#stayInRaceWhenReconnecting();
    for (const record of JSON.parse(p_data)) this.racers.set(record.jo, record);
    this.#loadRace();
  }

  // Pretends to load the track and the cars.
  async #loadRace() {
    if (this.status === status.loadingTrack || this.status === status.loadingCars) return;
    this.status = status.loadingTrack;
    this.socket.emit('td', 50); // half of the track is loaded
    await sleep(0.2);
    this.status = status.loadingCars;
    this.#sendLoaded();
  }

  // Tells the server that the player has loaded the race.
  async #sendLoaded() {
    this.status = status.confirmingLoaded;
    if (!this.socket.connected) return;
    const reply = await this.#sendAndGetReply('cl', true);
    if (!reply) return;
    this.loaded = JSON.parse(reply);
    if (this.status === status.confirmingLoaded) this.status = status.waitingForIntro;
  }

  // The intro begins. `secondsSinceIntro` is only above 0 if it has already begun for the other players.
  on_si(raceTime, countdown, secondsSinceIntro) {
    if (this.status >= status.intro) return;
    this.status = status.intro;
    const endIntro = () => {
      this.socket.emit('ic', true);
      this.#startDriving(0);
    };
    // `leave` also stops this timer. Otherwise the car would start after the player has left, and never stop.
    this.timer = setTimeout(endIntro, secondsSinceIntro ? 0 : this.intro * 1000);
  }

  // The race is already running. The player returns to it, or has loaded it too late for the start.
  on_sr(raceTime, secondsLeft, lapTimes, data) {
    this.lap = data.l_c.find(({ jo }) => jo === this.jo)?.l_c;
    const hasDriven = Boolean(data.p);
    const startDistance = hasDriven ? this.distance ?? 0 : 0;
    this.#startDriving(startDistance);
  }

  // ---- driving ----

  // Starts to drive, `startDistance` metres after the start line. If it is 0, the car starts from its place on the grid. From now on, the
  // car moves several times per second.
  #startDriving(startDistance) {
    this.status = status.racing;
    this.startedAt = performance.now();
    const laps = this.details.mode === eliminationMode ? Infinity : this.laps;
    this.driver = new ReplayDriver(this.track.line, { jo: this.jo, racers: this.size, laps, height: 0, topSpeed: 36 });
    if (startDistance) this.driver.distance = startDistance;
    this.lap ??= 1;

    let lastStepAt = performance.now();
    const moveCar = () => {
      const now = performance.now();
      const seconds = (now - lastStepAt) / 1000;
      lastStepAt = now;
      this.driver.step(seconds * this.pace);
      this.#sendProgress();
    };
    clearInterval(this.timer);
    this.timer = setInterval(moveCar, 150);
  }

  // Returns the delay of the connection that the player reports, in milliseconds.
  ping() {
    return 20;
  }

  // Sends the position of the car, and also reports a completed lap or the finish.
  #sendProgress() {
    const { driver } = this;
    this.distance = driver.distance;
    const hasFinished = driver.finishTime !== undefined;
    const lap = Math.min(this.track.line.lapAt(driver.distance), this.laps);
    if (lap > this.lap && !hasFinished) this.#sendCompletedLap(lap);
    this.#sendPosition(lap, hasFinished);

    if (hasFinished && this.status === status.racing) {
      this.status = status.confirmingFinish;
      this.time = (performance.now() - this.startedAt) / 1000;
      this.#sendFinish();
    }
  }

  // `lap` is the one that begins.
  #sendCompletedLap(lap) {
    const lapSeconds = 30;
    this.lap = lap;
    this.socket.emit('lc', lap, lapSeconds, () => {});
  }

  #sendPosition(lap, hasFinished) {
    const { driver, track: { line } } = this;
    const state = {
      jo: this.jo,
      ...driver.pose(),
      speed: driver.speed * 3.6 * this.pace, // km/h
      trackPoint: line.trackPointAt(driver.distance),
      checkPoint: line.checkPointAt(driver.distance),
      ping: this.ping(),
      lap,
      hasFinished,
    };
    // In an elimination, the distance is a value of its own, in millimetres.
    if (this.details.mode === eliminationMode) this.socket.volatile.emit('upe', formatCarState(state), driver.distance * 1000);
    else this.socket.volatile.emit('up', formatCarState({ ...state, distance: driver.distance }));
  }

  // Reports the finish with the player's time, scores and missions. Does nothing while the connection is lost: `#continueAfterReconnect`
  // repeats it then.
  async #sendFinish() {
    if (!this.socket.connected) return;
    this.socket.emit('ach', '{"1":7}'); // the player has used nitrous seven times
    const scores = [10, 5, 90]; // for drifting, jumps and clean driving
    const missions = '[{"i":1,"drift":{"completed":1}},{"i":2,"speed":{"progress":1}}]';
    this.finishers = await this.#sendAndGetReply('rc', this.time, ...scores, missions);
    if (this.finishers) this.status = status.waitingForResult;
  }

  // The position of an opponent.
  on_up(text) {
    this.placesReceived += 1;
    const [joinOrder] = text.split('|');
    this.places.set(Number(joinOrder), text);
  }

  // The position of an opponent in an elimination race.
  on_upe(text, distances) {
    this.on_up(text);
    this.distances = distances;
  }

  // The server asks for the positions of the traffic.
  on_tfd(value, reply) {
    reply({ d: ['1,2,3|90|30'] });
  }

  // The player is eliminated, or has won the elimination race.
  on_erc() {
    this.status = status.waitingForResult;
  }

  // The result has arrived.
  on_fr() {
    this.status = status.done;
    clearInterval(this.timer);
  }
}
