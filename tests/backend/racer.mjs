// A simulated player for tests of the backend. The player logs in, finds a race, drives and waits for the result. The race
// server gets the same messages from a simulated player as from the game.
//
// `messageHandlers` lists the messages that a simulated player handles. game/multiplayer/RaceServerEvents.h explains all messages.
// `jo` is a racer's join order: the number that identifies the racer in a race.
import { io } from 'socket.io-client';
import { ReplayDriver } from '../../backend/race/replay.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';
import { formatCarState } from '../../backend/race/carState.mjs';

const eliminationMode = 5;

// The steps from the login to the result of a race. The game uses the same numbers in MultiplayerScreenStatus.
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

// The messages from the race server that a simulated player handles, and the method of `Racer` that handles each of them.
// Trials can define another handler for a player by the name of the message: `racer.on_sp = () => {}` ignores all `sp` messages.
const messageHandlers = {
  rg: 'onRoomJoined',
  mf: 'onMatchFound',
  sp: 'onRacerRecordReceived',
  srt: 'onWholeRaceReceived',
  si: 'onIntroStarted',
  sr: 'onRaceAlreadyRunning',
  up: 'onOpponentMoved',
  upe: 'onOpponentMovedInElimination',
  tfd: 'onTrafficRequested',
  erc: 'onEliminationOver',
  fr: 'onResultReceived',
};

export const sleep = (seconds) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

// Sends a form to the backend, and returns the reply. Most endpoints need `token`, the login token of the player.
export async function post(url, fields = {}, token) {
  // Open a new connection for each request. The server could close a reused connection at the moment of the next request.
  const headers = { connection: 'close', ...(token && { authorization: token }) };
  const reply = await fetch(url, { method: 'POST', body: new URLSearchParams(fields), headers });
  if (!reply.ok) throw new Error(`${url}: ${await reply.text()}`);
  return reply.json();
}

export class Racer {
  status = status.notConnected;
  log = []; // all messages from the race server except positions; each message is stored as [event, ...values]
  racers = new Map(); // join order -> the racer's record
  places = new Map(); // join order of an opponent -> the latest message with the position of their car
  placesReceived = 0; // number of messages with the position of an opponent

  // `backend` is the address of the backend. `pace` is the speed of the car: 1 is normal, and 0.5 is half as fast. `intro` is the length
  // of the intro before the race, in seconds.
  constructor(backend, name, { pace = 1, intro = 0.2 } = {}) {
    Object.assign(this, { backend, name, pace, intro });
  }

  // ---- account ----

  // Logs in as a guest. Guests with the same name share an account.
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

  // Joins a race. The endpoint `get_racemodes` returns a list of races for each section of the game-mode screen. `place` is the index of
  // the race in this list.
  async start({ section = 0, place = 0, headers = {} } = {}) {
    const modes = await this.ask('get_racemodes', { sec: section });
    const offers = modes.events ?? modes.private_race ?? modes.arena;
    const { rd: details } = offers[place];
    const { event_id, mode } = details;
    this.connect(details, { event_id, pot_id: event_id, unit_id: this.car, car_type: 1, mode, ...headers });
    return this;
  }

  // Returns to the race that the player has not finished, as if the game had been closed during the race and opened again.
  async resume() {
    const { last_session } = await this.ask('get_dashboarddetails');
    if (!last_session) throw new Error('there is no race to go on with');
    this.status = status.connecting;
    this.connect(last_session.rd, { Continue: 'true' });
    return this;
  }

  // Connects to the friends server. Returns two functions:
  //   ask(event, ...values)   sends a message and returns the reply
  //   until(event, count)     waits until the server has sent the message `count` times, and returns the values of the latest message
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

  // Connects to the race server. `details` contains the address and the mode of the race. `headers` contains the player's choices for the
  // race, such as the car.
  connect(details, headers) {
    this.details = details;
    this.headers = { Authorization: this.token ?? '', ...headers, Reconnect: 'false' };
    this.socket = io(details.m_url + details.name_space, {
      transports: ['websocket'], forceNew: true, extraHeaders: this.headers, reconnectionDelay: 100, reconnectionDelayMax: 300,
    });
    this.socket.onAny((event, ...values) => {
      const isPosition = event === 'up' || event === 'upe';
      if (!isPosition) this.log.push([event, ...values.filter((value) => typeof value !== 'function')]);
      const handler = this[`on_${event}`] ?? this[messageHandlers[event]];
      handler?.apply(this, values);
    });
    this.socket.on('connect', () => {
      if (this.status > status.connecting) this.#continueRaceAfterReconnect();
      else this.#askForRoom();
    });
  }

  // Stops driving, and closes all connections.
  leave() {
    clearInterval(this.timer);
    this.friends?.disconnect();
    this.socket?.disconnect();
  }

  // Cuts the connection to the race server for good, as if the game had crashed. The server is not notified that the player leaves.
  kill() {
    clearInterval(this.timer);
    this.socket.io.reconnection(false);
    this.socket.io.engine.transport.ws._socket?.destroy();
  }

  // ---- messages ----

  // Returns the values of each message with this name that the race server has sent.
  received(event) {
    return this.log.filter(([name]) => name === event).map(([, ...values]) => values);
  }

  // Waits until the race server has sent the message `event` at least `count` times. Returns the values of the latest message.
  async until(event, seconds = 30, count = 1) {
    for (const end = Date.now() + seconds * 1000; Date.now() < end; await sleep(0.02)) {
      const received = this.received(event);
      if (received.length >= count) return received.at(-1);
    }
    throw new Error(`${this.name} got no "${event}"; it got ${this.log.map(([name]) => name).join(' ')}`);
  }

  // Sends a message to the race server. Returns the reply, or undefined if the connection is lost before the reply arrives.
  #sendAndGetReply(event, ...values) {
    return this.socket.emitWithAck(event, ...values).catch(() => undefined);
  }

  // Measures the average ping, and then asks the server for a room. `refusal` becomes "Y" if the player can enter, and otherwise the reason
  // why not.
  async #askForRoom() {
    this.status = status.findingRoom;
    const pingCount = 10;
    const start = performance.now();
    for (let i = 0; i < pingCount; i += 1) await this.#sendAndGetReply('lt', 1);
    const averagePing = (performance.now() - start) / pingCount;
    this.refusal = await this.#sendAndGetReply('gr', averagePing, this.details.event_id);
  }

  // Reports to the server that the player has reconnected. If the server has not answered the player's latest message, sends that message
  // again.
  async #continueRaceAfterReconnect() {
    const reply = await this.#sendAndGetReply('ur', this.status, this.status > status.confirmingLoaded);
    if (!reply) return;
    this.log.push(['ur', reply]); // With this entry, tests can wait for the reconnection.
    if (this.status === status.confirmingLoaded) this.#reportRaceLoaded();
    if (this.status === status.confirmingFinish) this.#reportFinish();
    if (this.status === status.outOfTime) this.socket.emit('rt', 0, 0, 0, '');
  }

  // After a lost connection, the player now returns to this race instead of joining another one.
  #stayInRaceWhenReconnecting() {
    this.headers.Reconnect = 'true';
    delete this.headers.Continue;
  }

  // ---- from the room to the start ----

  onRoomJoined(id, { c: size }, scoreInterval, reply) {
    this.id = id;
    this.size = size;
    this.status = status.waitingForMatch;
    reply(1043, 1); // version and platform of the game
    this.#stayInRaceWhenReconnecting();
  }

  async onMatchFound(code, map, track, laps) {
    if (this.status > status.waitingForMatch) return;
    this.status = status.confirmingMatch;
    Object.assign(this, { code, laps, track: pickTrack({ map, track }) });
    await sleep(0.1); // the game waits 2 seconds
    if (this.status !== status.confirmingMatch || !this.socket.connected) return;
    await this.#sendAndGetReply('mf', code);
    if (this.status === status.confirmingMatch) this.status = status.waitingForRacers;
  }

  // The server sends the record of each racer in a separate message. The player loads the race when all records have arrived.
  onRacerRecordReceived(text, racerCount) {
    const record = JSON.parse(text);
    const isOwnRecord = record.i_p === 1;
    if (isOwnRecord) this.jo = record.jo;
    this.racers.set(record.jo, record);
    if (this.racers.size >= racerCount) this.#loadRace();
  }

  // A player who returns to a race receives the track and the records of all racers in one message.
  onWholeRaceReceived({ r_id, jo, mp, p_data, bm, ti, lc }) {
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
    this.#reportRaceLoaded();
  }

  // Tells the server that the player has loaded the race.
  async #reportRaceLoaded() {
    this.status = status.confirmingLoaded;
    if (!this.socket.connected) return;
    const reply = await this.#sendAndGetReply('cl', true);
    if (!reply) return;
    this.loaded = JSON.parse(reply);
    if (this.status === status.confirmingLoaded) this.status = status.waitingForIntro;
  }

  // `secondsSinceIntro` is above 0 if the intro has already started for the other players. This player then skips the intro.
  onIntroStarted(raceTime, countdown, secondsSinceIntro) {
    if (this.status >= status.intro) return;
    this.status = status.intro;
    const endIntro = () => {
      this.socket.emit('ic', true);
      this.#startDriving(0);
    };
    // Store the timer, so that `leave` can stop it. Otherwise the car would start after the player has left.
    this.timer = setTimeout(endIntro, secondsSinceIntro ? 0 : this.intro * 1000);
  }

  // The player returns to a running race, or has loaded the race too late for the start.
  onRaceAlreadyRunning(raceTime, secondsLeft, lapTimes, data) {
    this.lap = data.l_c.find(({ jo }) => jo === this.jo)?.l_c;
    const hasDriven = Boolean(data.p);
    const startDistance = hasDriven ? this.distance ?? 0 : 0;
    this.#startDriving(startDistance);
  }

  // ---- driving ----

  // Starts a timer that moves the car. The car begins `startDistance` metres after the start line. If `startDistance` is 0, the car begins
  // at its position on the starting grid.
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

  // Returns the ping that the player reports together with the position of the car, in milliseconds.
  ping() {
    return 20;
  }

  // Sends the position of the car. If the car has completed a lap or finished the race, this function reports that, too.
  #sendProgress() {
    const { driver } = this;
    this.distance = driver.distance;
    const hasFinished = driver.finishTime !== undefined;
    const lap = Math.min(this.track.line.lapAt(driver.distance), this.laps);
    if (lap > this.lap && !hasFinished) this.#reportNewLap(lap);
    this.#sendPosition(lap, hasFinished);

    if (hasFinished && this.status === status.racing) {
      this.status = status.confirmingFinish;
      this.time = (performance.now() - this.startedAt) / 1000;
      this.#reportFinish();
    }
  }

  // Reports that the player has begun this lap.
  #reportNewLap(lap) {
    const secondsOfPreviousLap = 30;
    this.lap = lap;
    this.socket.emit('lc', lap, secondsOfPreviousLap, () => {});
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
    // In an elimination race, the message contains the distance as a separate number, in millimetres.
    if (this.details.mode === eliminationMode) this.socket.volatile.emit('upe', formatCarState(state), driver.distance * 1000);
    else this.socket.volatile.emit('up', formatCarState({ ...state, distance: driver.distance }));
  }

  // Reports the player's finish time, scores and missions. While the connection is lost, this function does nothing.
  // `#continueRaceAfterReconnect` calls it again later.
  async #reportFinish() {
    if (!this.socket.connected) return;
    this.socket.emit('ach', '{"1":7}'); // the player has used nitrous seven times
    const scores = [10, 5, 90]; // for drifting, jumps and clean driving
    const missions = '[{"i":1,"drift":{"completed":1}},{"i":2,"speed":{"progress":1}}]';
    this.finishers = await this.#sendAndGetReply('rc', this.time, ...scores, missions);
    if (this.finishers) this.status = status.waitingForResult;
  }

  onOpponentMoved(text) {
    this.placesReceived += 1;
    const [joinOrder] = text.split('|');
    this.places.set(Number(joinOrder), text);
  }

  // In an elimination race, the message also contains the distances that all racers have driven.
  onOpponentMovedInElimination(text, distances) {
    this.onOpponentMoved(text);
    this.distances = distances;
  }

  // Another player who returns to the race needs the positions of the traffic. The server gets them from this player.
  onTrafficRequested(value, reply) {
    reply({ d: ['1,2,3|90|30'] });
  }

  // The player is eliminated, or has won the elimination race.
  onEliminationOver() {
    this.status = status.waitingForResult;
  }

  onResultReceived() {
    this.status = status.done;
    clearInterval(this.timer);
  }
}
