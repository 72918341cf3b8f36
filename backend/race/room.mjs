// A room for a multiplayer race, from the first player who joins to the result. Its state changes in this order:
//
//   LOBBY    players join, see lobby.mjs
//   LOADING  the race is found; the clients load the track and the cars
//   RACING   the intro, the race, and the time until all racers have finished
//   DONE     the result is sent; disconnected players can still return for it
//
// When the race is found, each racer gets a join order, which identifies them in most messages. From then on, racers who
// lose the connection stay in the room, but the others wait only a short time for them. The others are notified when
// someone disconnects or returns.
import { randomInt } from 'node:crypto';
import { missionGroups } from '../raceMissions.mjs';
import { pickAtRandom } from '../random.mjs';
import { isSoldOut } from '../store.mjs';
import { startBots } from './bots.mjs';
import { CarStateRelay } from './carStateRelay.mjs';
import { Elimination } from './elimination.mjs';
import { modes } from './events.mjs';
import { Lobby } from './lobby.mjs';
import { toClient } from './messages.mjs';
import { Pickups } from './pickups.mjs';
import { RaceClock } from './raceClock.mjs';
import { reconnectTime } from './racer.mjs';
import { payRewards } from './results.mjs';
import { sortedByRank } from './rules.mjs';
import { returnStakes, takeStakes } from './stakes.mjs';
import { pickTrack } from './tracks.mjs';
import { fullHealth, Weapons } from './weapons.mjs';

const beachLayouts = 3; // per track, see the builder's moving/beach.mjs
const secondsBeforeResult = 2; // after the last finish
const resultLifetime = 300; // seconds in which disconnected players can still get the result
const codeLetters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'; // without characters that look alike
const randomCode = () => Array.from({ length: 6 }, () => pickAtRandom(codeLetters)).join('');

export class Room {
  state = 'LOBBY';
  racers = []; // includes those who have left after the race was found
  eliminated = []; // in the order in which they were eliminated
  results = new Map(); // racer -> FinalResultData
  sharedPickupsTaken = []; // pickups that exist once for all racers: { racer, index, kind, slot }
  #timers = new Set();

  // `event` is one of the Events. The options are:
  //   size              maximum number of racers
  //   bet               { amount, currency }: each player pays this amount, and the winner gets all of it
  //   hasPickups        true if there are pickups on the track
  //   code              the room's code, unless the event has one
  //   onNewHost(racer)  is called when a player becomes the host
  //   onLeave(racer)    is called when a racer leaves for good
  //   onClose           is called when nobody can return to the room
  constructor(event, accounts, {
    size = event.size, bet, hasPickups = event.pickups > 0, code = randomCode(), onNewHost = () => {}, onLeave, onClose,
  }) {
    this.event = { ...event };
    this.accounts = accounts;
    this.size = size;
    this.bet = bet;
    this.hasPickups = hasPickups;
    this.code = event.code || code;
    this.onLeave = onLeave;
    this.onClose = onClose;
    this.lobby = new Lobby(this, onNewHost);
  }

  get presentRacers() {
    return this.racers.filter((racer) => racer.isPresent);
  }
  opponentsOf(racer) {
    return this.racers.filter((other) => other !== racer);
  }
  hasPlayer(account) {
    return this.racers.some((racer) => racer.account === account);
  }

  sendToAll(event, ...values) {
    for (const racer of this.racers) racer.send(event, ...values);
  }
  sendToOpponents(racer, event, ...values) {
    for (const opponent of this.opponentsOf(racer)) opponent.send(event, ...values);
  }

  // ---- timers ----

  // Calls the function after this time, unless the room closes before. Returns the timer.
  runAfter(seconds, action) {
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      this.runSafely(action);
    }, seconds * 1000);
    this.#timers.add(timer);
    return timer;
  }
  // Calls the function. An error is logged, so that the other rooms continue.
  runSafely(action) {
    try {
      action();
    } catch (error) {
      console.error(`race: room ${this.code}:`, error);
    }
  }

  // ---- loading ----

  // Call this when the race is found.
  startLoading() {
    this.state = 'LOADING';
    this.track = pickTrack(this.event);
    this.course = this.track.line; // see Course in tracks.mjs
    this.raceLength = this.course.raceLength(this.event.laps);
    this.clock = new RaceClock(this);
    for (const [i, racer] of this.racers.entries()) racer.joinOrder = i;
    takeStakes(this, this.accounts);
    this.beachLayout = randomInt(beachLayouts);
    this.missions = pickAtRandom(missionGroups);
    this.pickups = this.hasPickups ? new Pickups(this.course.pickups) : undefined;
    this.weapons = new Weapons(this.racers);
    this.carStates = new CarStateRelay(this);
    const registered = this.racers.filter((racer) => racer.isRegistered);
    for (const racer of registered) this.sendRaceFound(racer);
    this.runAfter(this.event.loading, () => this.#stopWaitingForLoading());
  }

  sendRaceFound(racer) {
    const { map, track, title } = this.track;
    racer.send(toClient.raceFound, this.code, map, track, this.event.laps, title);
  }

  // Sends the racers and their cars to a client, which then loads them.
  sendRacersTo(receiver) {
    const racers = this.racers.filter((racer) => !racer.hasLeft);
    for (const racer of racers) {
      const record = racer.playerRecord({ isOwn: racer === receiver });
      receiver.send(toClient.racer, JSON.stringify(record), racers.length);
    }
    const disconnected = racers.filter((racer) => !racer.isPresent);
    for (const racer of disconnected) this.sendDisconnected(receiver, racer);
  }

  // From now on, nobody waits for racers who are still loading.
  #stopWaitingForLoading() {
    if (this.state !== 'LOADING') return;
    const loading = this.presentRacers.filter((racer) => !racer.isLoaded);
    for (const racer of loading) this.handleRacerAbsent(racer);
    this.startIntroIfLoaded();
    this.runAfter(this.event.loading, () => this.#closeIfStillLoading());
  }
  #closeIfStillLoading() {
    if (this.state !== 'LOADING') return;
    this.sendToAll(toClient.raceClosed, 'The race could not start. Please try again.');
    this.close();
  }

  // Starts the intro if all connected racers have loaded the race. If a player has just lost the connection, it waits a
  // little for them.
  startIntroIfLoaded() {
    if (this.state !== 'LOADING') return;
    const racers = this.presentRacers;
    const hasPlayers = racers.some((racer) => !racer.isBot);
    const isLoading = racers.some((racer) => !racer.isLoaded);
    if (!hasPlayers || isLoading) return;
    const isReconnecting = this.racers.some((racer) => racer.isReconnecting);
    if (isReconnecting) this.runAfter(0.5, () => this.startIntroIfLoaded());
    else this.#startIntro();
  }

  #startIntro() {
    this.state = 'RACING';
    this.clock.startIntro();
    for (const racer of this.presentRacers) racer.send(toClient.intro, this.clock.duration, this.event.intro, 0);
    // Nobody waits for disconnected racers, but from now on the number of racers includes them.
    const absentRacers = this.racers.filter((racer) => !racer.isPresent);
    for (const racer of absentRacers) this.#sendDisconnectedToOpponents(racer);
    if (this.event.mode === modes.elimination) this.elimination = new Elimination(this);
    this.runAfter(this.event.intro + 1, () => this.#startRaceOnce());
  }

  // ---- racing ----

  // Starts the race when the countdown of the first client has ended, or one second after `event.intro` at the latest.
  #startRaceOnce() {
    if (this.clock.startedAt || this.state !== 'RACING') return;
    this.clock.startedAt = Date.now();
    this.elimination?.start();
    this.botTimer = startBots(this);
    this.carStates.repeatOldStatesRegularly();
  }

  // Starts the race for one racer, whose countdown has ended. `isLate` is true if they were disconnected or still loading at
  // the start. Then their time counts from the start of the race.
  startRacer(racer, { isLate }) {
    if (this.state !== 'RACING' || racer.startedAt) return;
    this.#startRaceOnce();
    racer.startedAt = isLate ? this.clock.startedAt : Date.now();
    this.sendToOpponents(racer, toClient.opponentStarted, racer.joinOrder);
  }

  // Counts a hit that `shooter` has reported.
  handleHit(shooter, target) {
    const hit = this.weapons.hit(shooter, target);
    if (!hit) return;
    this.sendToAll(toClient.weaponImpact, target.joinOrder, hit.health);
    target.driver?.takeHit(hit);
    if (hit.isKnockout) this.sendToAll(toClient.respawn, target.joinOrder, fullHealth);
  }

  // ---- the end of the race ----

  handleFinish(racer, seconds) {
    racer.finishTime = Math.round(seconds * 1000) / 1000; // to the millisecond
    racer.lap = this.event.laps;
    this.sendToOpponents(racer, toClient.opponentFinished, racer.joinOrder, racer.finishTime);
    if (!racer.isBot) this.clock.shorten();
    this.endRaceIfFinished();
  }

  // Saves how far the racers have driven when the clock of the first one runs out. These distances decide the order in the
  // result, because the cars still roll on for some seconds.
  saveDistancesAtTimeOut() {
    for (const racer of this.racers) racer.distanceAtTimeOut ??= racer.distance;
  }

  // Ends the race if all connected racers have finished. It waits a while for those who have lost the connection. If no
  // player is connected, they have until the end of the race clock. Eliminations end differently, see elimination.mjs.
  endRaceIfFinished() {
    clearTimeout(this.finishTimer);
    if (this.state !== 'RACING' || this.elimination || !this.#haveAllPresentFinished) return;
    const absentDrivers = this.racers.filter((racer) => !racer.isPresent && !racer.isDone);
    const isSomeoneMissing = absentDrivers.length > 0;
    const hasPresentPlayers = this.presentRacers.some((racer) => !racer.isBot);
    if (isSomeoneMissing && !hasPresentPlayers) return;
    const seconds = isSomeoneMissing ? this.event.patience : secondsBeforeResult;
    this.finishTimer = this.runAfter(seconds, () => this.#endRaceUnlessReturning(absentDrivers));
  }
  #endRaceUnlessReturning(absentDrivers) {
    if (!this.#haveAllPresentFinished) return;
    const isLoadingAgain = (racer) => racer.hasStarted && racer.canReceive && !racer.isDone;
    if (absentDrivers.some(isLoadingAgain)) this.endRaceIfFinished();
    else this.endRace();
  }
  get #haveAllPresentFinished() {
    return this.presentRacers.every((racer) => racer.isDone);
  }

  // Ends the race, pays the rewards, and sends the result.
  endRace() {
    if (this.state !== 'RACING') return;
    if (this.clock.startedAt) this.elimination?.rankRemainingRacers();
    this.state = 'DONE';
    clearInterval(this.botTimer);

    const results = payRewards(this, this.accounts);
    const rows = results.map(({ row }) => row);
    const players = results.map(({ racer }) => racer).filter((racer) => !racer.isBot);
    for (const player of players) this.results.set(player, this.#finalResultFor(player, rows));
    const receivers = players.filter((player) => player.isLoaded && !player.hasLeft);
    for (const player of receivers) this.sendResult(player);
    this.runAfter(resultLifetime, () => this.close());
  }
  #finalResultFor(racer, rows) {
    const showsAds = !isSoldOut(racer.account, 'free_coins');
    return { p_mode: 0, jo: racer.joinOrder, e_id: this.event.id, show_ads: showsAds ? 'Y' : 'N', result: rows };
  }
  sendResult(racer) {
    if (racer.canReceive) {
      racer.resultSentAt = Date.now();
      racer.pingsBeforeResult = racer.pings;
    }
    racer.send(toClient.result, this.results.get(racer));
  }

  get isOverForAll() {
    return this.state === 'DONE' || this.racers.every((racer) => racer.isDone);
  }
  // Returns those who have finished, in the order of their ranks, as a list of RaceCompletedPlayers.
  get finishers() {
    const finished = this.racers.filter((racer) => racer.finishTime !== undefined);
    return sortedByRank(finished).map((racer) => ({ jo: racer.joinOrder, c_time: racer.finishTime }));
  }
  // Returns the pickups that are left for each racer, as JSON. Clients need them to show the race from an opponent's view.
  get pickupsLeft() {
    if (!this.pickups) return '';
    const remainingRacers = this.racers.filter((racer) => !racer.hasLeft);
    return this.pickups.pickupsLeftAsJson(remainingRacers);
  }

  // ---- lost connections, see also returning.mjs ----

  // Call this when the connection to a racer's client is lost.
  handleDisconnect(racer) {
    const hasReceivedResult = racer.canReceive && racer.hasReceivedResult; // false if it was already disconnected before
    racer.canReceive = false;
    this.handleRacerAbsent(racer);
    if (this.state === 'LOBBY') this.runAfter(reconnectTime + 0.1, () => this.lobby.removeDisconnected());
    if (hasReceivedResult) this.removeRacer(racer);
  }

  // From now on, the others don't wait for this racer.
  handleRacerAbsent(racer) {
    if (racer.isPresent) this.#continueWithout(racer);
  }
  #continueWithout(racer) {
    racer.isPresent = false;
    racer.disconnectedAt = Date.now();
    if (this.state === 'LOBBY' || this.state === 'DONE') return;
    this.#sendDisconnectedToOpponents(racer);
    this.startIntroIfLoaded();
    this.endRaceIfFinished();
    this.elimination?.endIfWon();
  }

  // Call this when a racer has returned and can take part again.
  handleRacerReturned(racer) {
    if (racer.isPresent) return;
    racer.isPresent = true;
    if (this.state === 'LOBBY' || this.state === 'DONE') return;
    const record = JSON.stringify(racer.playerRecord({ isOwn: false }));
    for (const opponent of this.opponentsOf(racer)) {
      opponent.send(toClient.opponentReconnected, record, this.#racerCountFor(opponent));
    }
    this.runAfter(0.2, () => this.startIntroIfLoaded());
    this.endRaceIfFinished(); // players who have finished must now wait for this one again
  }

  sendDisconnected(receiver, disconnectedRacer) {
    receiver.send(toClient.opponentDisconnected, disconnectedRacer.joinOrder, this.#racerCountFor(receiver));
  }
  #sendDisconnectedToOpponents(racer) {
    for (const opponent of this.opponentsOf(racer)) this.sendDisconnected(opponent, racer);
  }
  // Returns the number of racers that this client needs. While it loads, these are the racers whose cars it waits for.
  // During the race, disconnected racers are included, because they can still be eliminated.
  #racerCountFor(receiver) {
    const isLoading = this.state !== 'RACING' || !receiver.isLoaded;
    if (isLoading) return this.presentRacers.length;
    return this.racers.filter((racer) => !racer.hasLeft || racer.finishTime !== undefined).length;
  }

  // ---- leaving and closing ----

  // Removes a racer who can't return. The room closes when the last player has left.
  removeRacer(racer) {
    if (racer.hasLeft) return;
    this.onLeave(racer);
    if (this.state === 'LOBBY') this.#removeFromLobby(racer);
    else this.#removeFromRace(racer);
    this.#closeIfAllPlayersHaveLeft();
  }
  #removeFromLobby(racer) {
    racer.hasLeft = true;
    this.racers = this.opponentsOf(racer);
    this.lobby.handleRacerLeft(racer);
  }
  // The racer stays in the tables.
  #removeFromRace(racer) {
    if (!racer.hasStarted) this.#returnStakes(racer);
    racer.hasLeft = true;
    this.#continueWithout(racer);
  }
  #closeIfAllPlayersHaveLeft() {
    const players = this.racers.filter((racer) => !racer.isBot);
    if (players.some((player) => !player.hasLeft)) return;
    if (players.some((player) => player.hasStarted)) this.endRace(); // pays their rewards
    this.close();
  }

  #returnStakes({ account }) {
    if (this.stakesId && account) returnStakes(account, this.accounts, [this.stakesId]);
  }

  close() {
    for (const timer of this.#timers) clearTimeout(timer);
    clearInterval(this.botTimer);
    if (this.state !== 'DONE') for (const racer of this.racers) this.#returnStakes(racer);
    this.state = 'DONE';
    this.onClose();
  }

  // ---- for tests ----

  // Returns the state of the room for /admin/rooms.
  get summary() {
    return {
      event: this.event.id,
      code: this.code,
      state: this.state,
      track: this.track?.title ?? null,
      racers: this.racers.map((racer) => ({
        n: racer.name,
        jo: racer.joinOrder,
        isBot: racer.isBot === true,
        isHere: racer.isPresent,
        hasLeft: racer.hasLeft,
        isLoaded: racer.isLoaded,
        pings: racer.pings,
        lap: racer.lap,
        distance: racer.distance,
        finish: racer.finishTime ?? null,
        strength: racer.account?.strength ?? null,
        health: this.weapons?.healthOf(racer) ?? null,
        ...this.weapons?.shootingStatsOf(racer),
        place: racer.carState ?? null,
      })),
    };
  }
}
