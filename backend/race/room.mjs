// A race from its first racer to its result: LOBBY -> LOADING -> RACING -> DONE.
//
// Join orders are given when the race is found, in the order of the seats. Nobody waits for a racer whose line is lost;
// the seat is kept, and the others hear who goes and who comes back.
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

const extraScoreEvery = 5; // s
const repeatAfter = 1000; // ms
const blink = 9; // s within which most lines are back, and the start waits for them
const lastEntry = 1500; // ms before the lobby ends
const beachLayouts = 3; // of a track, see the builder's moving.mjs
const hurry = 60; // s that are left, at most, when the first player is home
const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'; // none that are taken for another
const newCode = () => Array.from({ length: 6 }, () => letters[randomInt(letters.length)]).join('');

export class Room {
  state = 'LOBBY';
  seats = [];
  #hosts = new Set(); // accounts that have been told so: their clients go on offering to invite
  eliminated = []; // in that order
  results = new Map(); // seat -> FinalResultData
  takenFromAll = []; // what is there once for all racers: [join order, index, kind, slot]
  #timers = new Set();

  // `onHost(seat)`: who has been told so. `onLeave(seat)`: for good. `onEmpty`: nobody will come back.
  // `bet`: { amount, currency } that each racer gives and the winner gets.
  constructor(event, accounts, { size = event.size, bet, hasPickups = event.pickups > 0, code = newCode(), onHost, onLeave, onEmpty }) {
    Object.assign(this, { event: { ...event }, accounts, size, bet, hasPickups, onHost, onLeave, onEmpty, code: event.code || code });
    this.names = namesNow();
    this.shownNames = event.mode === modes.private ? [] : this.names; // run through the free seats, as if many were coming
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
      console.error(`race: room ${this.code}:`, error); // the other rooms go on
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

  // Only who has answered listens to what follows.
  async register(seat) {
    const left = Math.max(0, Math.ceil((this.opensUntil - Date.now()) / 1000));
    const e_fee_txt = this.bet ? `BET ${this.bet.amount} ${this.bet.currency}` : 'FREE ENTRY';
    const answer = await seat.ask(8, 'rg', seat.id, { c: this.size, t: left + 3, n: this.shownNames, e_fee_txt }, extraScoreEvery);
    if (answer && seat.isOpen) this.welcome(seat);
  }
  welcome(seat) {
    const isPrivate = this.event.mode === modes.private;
    if (isPrivate && this.creator === seat) seat.send('pr', this.code);
    const knowsHost = !seat.isRegistered && this.creator === seat; // else it was away then, or has become it by joining
    if (isPrivate && this.host === seat && !knowsHost) seat.send('hst_chned', this.#joined(), seat.id);
    seat.isRegistered = true;
    if (this.state === 'LOADING') this.#showMatch(seat); // found while the answer was on its way
    this.#showJoined();
  }

  // Nobody waits in the lobby for somebody whose line is lost for longer than a moment. When all are away, the room stays
  // until it would start: its code may be on the way to friends.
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
    this.#leaveLost(true); // which may close the room
    if (this.state !== 'LOBBY') return;
    while (this.seats.length < this.size && this.seats.filter((seat) => seat.isBot).length < this.event.bots) {
      const before = this.seats.length;
      this.#addBot();
      if (this.seats.length === before) break;
    }
    if (this.seats.length < 2) {
      this.isOver = true; // the client's own countdown ends soon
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
    for (const away of this.seats.filter(({ isHere }) => !isHere)) for (const seat of this.others(away)) this.showAway(seat, away); // nobody waits for them, but now they count
    if (this.event.mode === modes.elimination) this.elimination = new Elimination(this);
    this.after(this.event.intro + 1, () => this.go());
    this.endTimer = this.after(this.event.intro + this.raceTime + 4, () => this.end());
  }

  // ---- racing ----

  // When the first client's countdown has ended.
  go() {
    if (this.goAt || this.state !== 'RACING') return;
    this.goAt = Date.now();
    this.elimination?.start();
    this.botTimer = startBots(this);
    this.#repeatPlaces();
  }
  // A racer's countdown has ended. Of one whose line was lost meanwhile, the others' start tells when.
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
  // Who stands still says nothing, but a client that was away, or has just built the car, has to learn where it is.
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
  // Who is home need not wait for the whole race clock.
  hurryUp(seconds = hurry) {
    const left = this.event.intro + this.raceTime - (Date.now() - this.introAt) / 1000;
    if (this.hurriesUntil || left <= seconds) return;
    this.hurriesUntil = Date.now() + seconds * 1000;
    clearTimeout(this.endTimer);
    this.endTimer = this.after(seconds + 4, () => this.end());
    for (const seat of this.seats) this.showHurry(seat);
  }
  // Once, since the client listens no longer: so not while it loads, and has no clock yet.
  showHurry(seat) {
    if (seat.isLoaded && this.hurriesUntil > Date.now()) seat.send('rtr', this.timeLeft(seat));
  }
  // On the racer's clock, in s.
  timeLeft(seat) {
    const until = Math.min((seat.startedAt || this.goAt || Infinity) + this.raceTime * 1000, this.hurriesUntil ?? Infinity);
    return Math.max(1, Math.round((until - Date.now()) / 1000));
  }
  // What lies on the track for each racer, for those who watch.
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

  // Who is home waits a while for those whose lines are lost. When nobody is here to wait, they have the whole race clock.
  checkDone() {
    clearTimeout(this.doneTimer);
    if (this.state !== 'RACING' || this.elimination || this.racers.some((seat) => !seat.isDone)) return;
    const away = this.seats.filter((seat) => !seat.isHere && !seat.isDone);
    if (away.length && this.racers.every((seat) => seat.isBot)) return;
    this.doneTimer = this.after(away.length ? this.event.patience : 2, () => {
      if (this.racers.some((seat) => !seat.isDone)) return;
      if (away.some((seat) => seat.takesPart && seat.canHear && !seat.isDone)) this.checkDone(); // is back, and loads the race anew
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
    this.after(300, () => this.close()); // s for those who are away
  }
  sendResult(seat) {
    if (seat.canHear) Object.assign(seat, { resultAt: Date.now(), pingsBeforeResult: seat.pings });
    seat.send('fr', this.results.get(seat));
  }

  // ---- who goes and comes ----

  loseLine(seat) {
    const hasReadResult = seat.canHear && seat.hasReadResult; // not when the line was lost before already
    seat.canHear = false;
    this.lose(seat);
    if (this.state === 'LOBBY') this.after(blink + 0.1, () => this.#leaveLost());
    if (hasReadResult) this.leave(seat);
  }
  // The others need not wait any more.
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

  // How many there are for this client: while it loads, those whose cars it waits for; in the race also who is away, and can
  // still be put out.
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
    this.checkDone(); // who is home waits again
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

  // ---- for those who come back ----

  // A race that never began for a racer counts for nothing; when others are home by now, to begin it would only cost the bet.
  isTooLateFor(seat) {
    return !seat.takesPart && (this.state === 'DONE' || this.finishers.length > 0);
  }
  // The join orders of all others who don't take part, also of seats that stayed free.
  awayFor(seat) {
    const here = this.racers.map((one) => one.jo);
    return Array.from({ length: this.size }, (_, jo) => jo).filter((jo) => jo !== seat.jo && !here.includes(jo));
  }
  get laps() {
    return this.seats.map(lapData);
  }
  // Where the traffic is, as one of the others sees it.
  async traffic(seat) {
    for (const other of this.racers.filter((one) => one !== seat && !one.isBot && one.startedAt).slice(0, 2)) {
      const [answer] = (await other.ask(0.7, 'tfd', 1)) ?? [];
      const cars = answer?.d;
      if (Array.isArray(cars) && cars.length <= 60 && cars.every((car) => typeof car === 'string' && /^[-\d.,eE+|]{5,120}$/.test(car))) return cars;
    }
    return undefined;
  }
}
