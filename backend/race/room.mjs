// A multiplayer race, from the first racer who joins to the result. Its state changes from LOBBY to LOADING, RACING and
// DONE.
//
// When the race is found, each racer gets a join order (`jo`), which is the number of their seat. If a racer loses the
// connection, they keep the seat, but the race doesn't wait for them. The other racers are notified when someone
// disconnects or returns.
import { randomInt } from 'node:crypto';
import { missions } from '../missions.mjs';
import { isSoldOut } from '../store.mjs';
import { makeBot, namesNow, startBots } from './bots.mjs';
import { Elimination } from './elimination.mjs';
import { modes } from './events.mjs';
import { Pickups } from './pickups.mjs';
import { settle } from './results.mjs';
import { distanceNow, inOrder } from './rules.mjs';
import { giveStakesBack, takeStakes } from './stakes.mjs';
import { pickTrack } from './tracks.mjs';
import { fullHealth, Weapons } from './weapons.mjs';
import { lapData, playersData } from './wire.mjs';

const extraScoreEvery = 5; // seconds
const repeatAfter = 1000; // milliseconds
const blink = 9; // seconds in which most lost connections return; the race waits this long before it starts
const lastEntry = 1500; // milliseconds before the lobby ends; nobody can join after that
const beachLayouts = 3; // per track, see the builder's moving.mjs
const hurry = 60; // maximum number of seconds left after the first player has finished
const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'; // without characters that look alike
const newCode = () => Array.from({ length: 6 }, () => letters[randomInt(letters.length)]).join('');

export class Room {
  state = 'LOBBY';
  seats = [];
  #hosts = new Set(); // accounts that have been the host, because their clients continue to offer invitations
  eliminated = []; // in the order in which they were eliminated
  results = new Map(); // seat -> FinalResultData
  takenFromAll = []; // pickups that exist once for all racers and have been taken: [join order, index, kind, slot]
  #timers = new Set();

  // `onHost(seat)` is called when a player becomes the host, `onLeave(seat)` when a racer leaves for good, and `onEmpty`
  // when nobody can return to the room. `bet` is { amount, currency }: each racer pays this amount, and the winner gets
  // all of it.
  constructor(event, accounts, { size = event.size, bet, hasPickups = event.pickups > 0, code = newCode(), onHost, onLeave, onEmpty }) {
    Object.assign(this, { event: { ...event }, accounts, size, bet, hasPickups, onHost, onLeave, onEmpty, code: event.code || code });
    this.names = namesNow();
    // the client shows these names in the free seats one after another, as if many players were joining
    this.shownNames = event.mode === modes.private ? [] : this.names;
    this.opensUntil = Date.now() + event.wait * 1000;
    this.after(event.wait, () => this.#find());
    const bots = Math.min(event.bots, size - 1);
    for (let i = 0; i < bots; i += 1) this.after(event.wait * (0.2 + 0.7 * Math.random()), () => this.#addBot());
  }

  get hasSpace() {
    return this.state === 'LOBBY' && !this.isOver && this.opensUntil - Date.now() > lastEntry && this.seats.filter((seat) => !seat.isBot).length < this.size;
  }
  get racers() {
    return this.seats.filter((seat) => seat.isHere);
  }
  get summary() {
    const racers = this.seats.map((seat) => ({ n: seat.name, jo: seat.jo, isBot: seat.isBot === true, isHere: seat.isHere, hasLeft: seat.hasLeft, isLoaded: seat.isLoaded, pings: seat.pings, lap: seat.lap, distance: seat.distance, finish: seat.finish ?? null, strength: seat.account?.strength ?? null, health: this.weapons?.healthOf(seat) ?? null, ...this.weapons?.countsOf(seat), place: seat.place ?? null }));
    return { event: this.event.id, code: this.code, state: this.state, track: this.track?.title ?? null, racers };
  }
  others(seat) {
    return this.seats.filter((one) => one !== seat);
  }
  tell(event, ...values) {
    for (const seat of this.seats) seat.send(event, ...values);
  }
  tellOthers(than, event, ...values) {
    for (const seat of this.others(than)) seat.send(event, ...values);
  }
  attempt(act) {
    try {
      act();
    } catch (error) {
      console.error(`race: room ${this.code}:`, error); // the other rooms continue
    }
  }
  after(seconds, act) {
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      this.attempt(act);
    }, seconds * 1000);
    this.#timers.add(timer);
    return timer;
  }
  close() {
    for (const timer of this.#timers) clearTimeout(timer);
    clearInterval(this.botTimer);
    if (this.state !== 'DONE') for (const seat of this.seats) this.#giveStakesBack(seat);
    this.state = 'DONE';
    this.onEmpty();
  }

  // ---- lobby ----

  async join(seat) {
    if (this.seats.length >= this.size) this.seats.splice(this.seats.findLastIndex((one) => one.isBot), 1);
    this.seats.push(seat);
    if (!this.host) this.#makeHost((this.creator = seat));
    this.#leaveLost();
    await this.register(seat);
  }

  // Registers the client in the lobby. The client ignores further messages until it has answered this one.
  async register(seat) {
    const left = Math.max(0, Math.ceil((this.opensUntil - Date.now()) / 1000));
    const e_fee_txt = this.bet ? `BET ${this.bet.amount} ${this.bet.currency}` : 'FREE ENTRY';
    const answer = await seat.ask(8, 'rg', seat.id, { c: this.size, t: left + 3, n: this.shownNames, e_fee_txt }, extraScoreEvery);
    if (answer && seat.isOpen) this.welcome(seat);
  }
  welcome(seat) {
    const isPrivate = this.event.mode === modes.private;
    if (isPrivate && this.creator === seat) seat.send('pr', this.code);
    // the creator's client knows this when it joins, but not after a lost connection
    const knowsHost = !seat.isRegistered && this.creator === seat;
    if (isPrivate && this.host === seat && !knowsHost) seat.send('hst_chned', this.#joined(), seat.id);
    seat.isRegistered = true;
    if (this.state === 'LOADING') this.#showMatch(seat); // the race was found before the client had answered
    this.#showJoined();
  }

  // Removes players from the lobby whose connection has been lost for too long, so that the others don't wait for them.
  // If all players are disconnected, the room stays open until its start: they may be sending its code to friends.
  #leaveLost(isStarting = this.isOver) {
    if (this.state !== 'LOBBY') return;
    const players = this.seats.filter((seat) => !seat.isBot);
    const lost = players.filter((seat) => !seat.isHere && Date.now() - seat.lostAt >= blink * 1000);
    if (isStarting || lost.length < players.length) for (const seat of lost) this.leave(seat);
  }

  #joined() {
    return { c: this.seats.length, n: this.seats.map((seat) => seat.name) };
  }
  #showJoined() {
    if (this.state !== 'LOBBY') return;
    for (const seat of this.seats) if (seat.isRegistered) seat.send('mt', this.#joined());
    if (this.seats.length >= this.size) this.after(1, () => this.seats.length >= this.size && this.#find());
  }

  #addBot() {
    if (this.state !== 'LOBBY' || this.seats.length >= this.size) return;
    const taken = this.seats.map((seat) => seat.name);
    const name = this.names.find((one) => !taken.includes(one));
    this.seats.push(makeBot(name, this.seats.filter((seat) => !seat.isBot).map((seat) => seat.car)));
    this.#showJoined();
  }

  #find() {
    this.#leaveLost(true); // this may close the room
    if (this.state !== 'LOBBY') return;
    while (this.seats.length < this.size && this.seats.filter((seat) => seat.isBot).length < this.event.bots) {
      const before = this.seats.length;
      this.#addBot();
      if (this.seats.length === before) break;
    }
    if (this.seats.length < 2) {
      this.isOver = true; // there is no race; the client notices when its own countdown ends
      return;
    }
    this.state = 'LOADING';
    this.track = pickTrack(this.event);
    this.raceLength = this.track.line.raceLength(this.event.laps);
    this.raceTime = this.event.time || Math.ceil(this.raceLength / 14 / 10) * 10;
    this.seats.forEach((seat, jo) => (seat.jo = jo));
    takeStakes(this, this.accounts);
    this.beach = randomInt(beachLayouts);
    this.missions = missions[randomInt(missions.length)];
    this.pickups = this.hasPickups ? new Pickups(this.track.line.pickups) : undefined;
    this.weapons = new Weapons(this.seats);
    for (const seat of this.seats) if (seat.isRegistered) this.#showMatch(seat);
    this.after(this.event.loading, () => this.#giveUpLoading());
  }

  #showMatch(seat) {
    const { map, track, title } = this.track;
    seat.send('mf', this.code, map, track, this.event.laps, title);
  }

  // ---- loading ----

  sendRacers(seat) {
    const racers = this.seats.filter((one) => one.isOpen);
    for (const one of racers) seat.send('sp', JSON.stringify(playersData(one, one === seat)), racers.length);
    for (const one of racers) if (!one.isHere) this.showAway(seat, one);
  }

  #giveUpLoading() {
    if (this.state !== 'LOADING') return;
    for (const seat of this.racers) if (!seat.isLoaded) this.lose(seat);
    this.checkLoaded();
    this.after(this.event.loading, () => {
      if (this.state !== 'LOADING') return;
      this.tell('cc', 'The race could not start. Please try again.');
      this.close();
    });
  }

  checkLoaded() {
    if (this.state !== 'LOADING' || !this.racers.some((seat) => !seat.isBot) || this.racers.some((seat) => !seat.isLoaded)) return;
    const isBlinking = (seat) => !seat.isHere && !seat.hasLeft && Date.now() - seat.lostAt < blink * 1000;
    if (this.seats.some(isBlinking)) return void this.after(0.5, () => this.checkLoaded());
    this.state = 'RACING';
    this.introAt = Date.now();
    for (const seat of this.racers) seat.send('si', this.raceTime, this.event.intro, 0);
    // Nobody waits for disconnected racers, but from now on the number of racers includes them.
    for (const away of this.seats.filter(({ isHere }) => !isHere)) for (const seat of this.others(away)) this.showAway(seat, away);
    if (this.event.mode === modes.elimination) this.elimination = new Elimination(this);
    this.after(this.event.intro + 1, () => this.go());
    this.endTimer = this.after(this.event.intro + this.raceTime + 4, () => this.end());
  }

  // ---- racing ----

  // Starts the race when the countdown of the first client has ended.
  go() {
    if (this.goAt || this.state !== 'RACING') return;
    this.goAt = Date.now();
    this.elimination?.start();
    this.botTimer = startBots(this);
    this.#repeatPlaces();
  }
  // Starts the race for one racer. If a lost connection has delayed their message, `hasJustStarted` is false, and their
  // time counts from the start of the others.
  start(seat, hasJustStarted) {
    if (this.state !== 'RACING' || seat.startedAt) return;
    this.go();
    seat.startedAt = hasJustStarted ? Date.now() : this.goAt;
    this.tellOthers(seat, 'osr', seat.jo);
  }

  relayPlace(seat, text) {
    if (text === seat.sent && !this.elimination) return;
    seat.sent = text;
    this.#showPlace(seat);
  }
  #showPlace(seat) {
    seat.shownAt = Date.now();
    const values = this.elimination ? ['upe', seat.sent, this.seats.map((one) => distanceNow(one) * 1000)] : ['up', seat.sent];
    for (const other of this.others(seat)) other.sendPlace(...values);
  }
  // Repeats the positions of cars that stand still, because their clients send nothing. A client that has reconnected or
  // has just loaded a car needs its position.
  #repeatPlaces() {
    if (this.state !== 'RACING') return;
    for (const seat of this.racers) if (seat.sent && Date.now() - seat.shownAt > repeatAfter) this.#showPlace(seat);
    this.after(repeatAfter / 1000, () => this.#repeatPlaces());
  }

  finish(seat, time) {
    seat.finish = Math.round(time * 1000) / 1000;
    seat.lap = this.event.laps;
    this.tellOthers(seat, 'rc', seat.jo, seat.finish);
    if (!seat.isBot) this.hurryUp();
    this.checkDone();
  }
  // Shortens the race clock, so that players who have finished don't have to wait too long.
  hurryUp(seconds = hurry) {
    const left = this.event.intro + this.raceTime - (Date.now() - this.introAt) / 1000;
    if (this.hurriesUntil || left <= seconds) return;
    this.hurriesUntil = Date.now() + seconds * 1000;
    clearTimeout(this.endTimer);
    this.endTimer = this.after(seconds + 4, () => this.end());
    for (const seat of this.seats) this.showHurry(seat);
  }
  // Sends the shortened time to a client. The client accepts it only once, and only after it has loaded the race.
  showHurry(seat) {
    if (seat.isLoaded && this.hurriesUntil > Date.now()) seat.send('rtr', this.timeLeft(seat));
  }
  // Returns the seconds left on the racer's clock.
  timeLeft(seat) {
    const until = Math.min((seat.startedAt || this.goAt || Infinity) + this.raceTime * 1000, this.hurriesUntil ?? Infinity);
    return Math.max(1, Math.round((until - Date.now()) / 1000));
  }
  // The pickups that are left for each racer. Clients need them to show the race from an opponent's view.
  get pickupsLeft() {
    return this.pickups?.recordsOf(this.seats.filter((seat) => seat.isOpen)) ?? '';
  }
  get isAllHome() {
    return this.state === 'DONE' || this.seats.every((seat) => seat.isDone);
  }
  get finishers() {
    return inOrder(this.seats.filter((seat) => seat.finish !== undefined)).map(({ jo, finish }) => ({ jo, c_time: finish }));
  }

  hit(seat, target) {
    const hit = this.weapons.hit(seat, target);
    if (!hit) return;
    this.tell('weapon_impact', target.jo, hit.health);
    target.driver?.takeHit(hit);
    if (hit.isOut) this.tell('respawn', target.jo, fullHealth);
  }

  // Ends the race when all racers have finished. It waits a while for those who have lost the connection. If no player is
  // connected, they have until the end of the race clock.
  checkDone() {
    clearTimeout(this.doneTimer);
    if (this.state !== 'RACING' || this.elimination || this.racers.some((seat) => !seat.isDone)) return;
    const away = this.seats.filter((seat) => !seat.isHere && !seat.isDone);
    if (away.length && this.racers.every((seat) => seat.isBot)) return;
    this.doneTimer = this.after(away.length ? this.event.patience : 2, () => {
      if (this.racers.some((seat) => !seat.isDone)) return;
      // has reconnected, and is loading the race again
      if (away.some((seat) => seat.takesPart && seat.canHear && !seat.isDone)) this.checkDone();
      else this.end();
    });
  }

  end() {
    if (this.state !== 'RACING') return;
    if (this.goAt) this.elimination?.end();
    this.state = 'DONE';
    clearInterval(this.botTimer);
    const rows = settle(this, this.accounts);
    const result = rows.map(({ row }) => row);
    for (const { seat } of rows) if (!seat.isBot) this.results.set(seat, { p_mode: 0, jo: seat.jo, e_id: this.event.id, show_ads: isSoldOut(seat.account, 'free_coins') ? 'N' : 'Y', result });
    for (const seat of this.results.keys()) if (seat.isLoaded && !seat.hasLeft) this.sendResult(seat);
    this.after(300, () => this.close()); // seconds in which disconnected racers can still get the result
  }
  sendResult(seat) {
    if (seat.canHear) Object.assign(seat, { resultAt: Date.now(), pingsBeforeResult: seat.pings });
    seat.send('fr', this.results.get(seat));
  }

  // ---- leaving and returning ----

  loseLine(seat) {
    const hasReadResult = seat.canHear && seat.hasReadResult; // false if the connection had already been lost before
    seat.canHear = false;
    this.lose(seat);
    if (this.state === 'LOBBY') this.after(blink + 0.1, () => this.#leaveLost());
    if (hasReadResult) this.leave(seat);
  }
  // Marks a racer as disconnected, so that the others no longer wait for them.
  lose(seat) {
    if (!seat.isHere && !seat.hasLeft) return;
    seat.isHere = false;
    seat.lostAt = Date.now();
    if (this.state === 'LOBBY' || this.state === 'DONE') return;
    for (const other of this.others(seat)) this.showAway(other, seat);
    this.checkLoaded();
    this.checkDone();
    this.elimination?.check();
  }

  // Returns the number of racers that this client needs. While it loads, these are the racers whose cars it waits for.
  // During the race, disconnected racers are included, because they can still be eliminated.
  #countFor(seat) {
    const isRacing = this.state === 'RACING' && seat.isLoaded;
    return isRacing ? this.seats.filter((one) => !one.hasLeft || one.finish !== undefined).length : this.racers.length;
  }
  showAway(seat, other) {
    seat.send('od', other.jo, this.#countFor(seat));
  }

  comeBack(seat) {
    if (seat.isHere) return;
    seat.isHere = true;
    if (this.state === 'LOBBY' || this.state === 'DONE') return;
    for (const other of this.others(seat)) other.send('or', JSON.stringify(playersData(seat, false)), this.#countFor(other));
    this.after(0.2, () => this.checkLoaded());
    this.checkDone(); // players who have finished must now wait for this one again
  }

  leave(seat) {
    if (seat.hasLeft) return;
    this.onLeave(seat);
    if (this.state === 'LOBBY') {
      seat.hasLeft = true;
      this.seats = this.others(seat);
      this.#changeHost(seat);
      this.#showJoined();
    } else {
      if (!seat.takesPart) this.#giveStakesBack(seat);
      seat.hasLeft = true;
      this.lose(seat);
    }
    if (this.seats.some((one) => !one.isBot && !one.hasLeft)) return;
    if (this.seats.some((one) => !one.isBot && one.takesPart)) this.end();
    this.close();
  }
  #giveStakesBack({ account }) {
    if (this.stakesId && account) giveStakesBack(account, this.accounts, [this.stakesId]);
  }
  #makeHost(seat) {
    this.host = seat;
    if (!seat) return;
    this.#hosts.add(seat.account);
    this.onHost(seat);
  }
  letsInvite(account) {
    return this.event.mode === modes.private && this.#hosts.has(account) && this.seats.some((seat) => seat.account === account);
  }
  #changeHost(seat) {
    if (this.host !== seat) return;
    const players = this.seats.filter((one) => !one.isBot);
    this.#makeHost(players.find((one) => one.isHere) ?? players[0]);
    if (this.host && this.event.mode === modes.private) this.tell('hst_chned', this.#joined(), this.host.id);
  }

  // ---- for racers who return ----

  // True if it is too late for this racer to begin the race, because others have finished. Beginning now would only cost
  // them their bet.
  isTooLateFor(seat) {
    return !seat.takesPart && (this.state === 'DONE' || this.finishers.length > 0);
  }
  // Returns the join orders of all other seats without a connected racer. Free seats are included.
  awayFor(seat) {
    const here = this.racers.map((one) => one.jo);
    return Array.from({ length: this.size }, (_, jo) => jo).filter((jo) => jo !== seat.jo && !here.includes(jo));
  }
  get laps() {
    return this.seats.map(lapData);
  }
  // Returns the positions of the traffic. They are requested from the client of another racer.
  async traffic(seat) {
    for (const other of this.racers.filter((one) => one !== seat && !one.isBot && one.startedAt).slice(0, 2)) {
      const [answer] = (await other.ask(0.7, 'tfd', 1)) ?? [];
      const cars = answer?.d;
      if (Array.isArray(cars) && cars.length <= 60 && cars.every((car) => typeof car === 'string' && /^[-\d.,eE+|]{5,120}$/.test(car))) return cars;
    }
    return undefined;
  }
}
