// A racer in a room: a player or a computer opponent. If a player loses the connection after the race was found, their
// racer stays in the room, and they can return.
import { badgeOf } from '../cars.mjs';
import { clamp } from '../../content/builder/lib/vector.mjs';
import { pictureOf } from '../profile.mjs';
import { formatCarStateToResume } from './carState.mjs';
import { completedMissionsIn, missionProgressIn } from './measured.mjs';
import { secondsSince } from './times.mjs';

// The scores that the client reports, in this order, and their maximum.
const maxScores = { drift: 100, airborne: 1000, clean: 100, trackPoint: 1000, bodyDamage: 1e5, tyreDamage: 1e5 };
const scoreNames = Object.keys(maxScores);

// If so many messages are waiting for a slow connection, further car states are left out. They would arrive too late.
const maxWaitingMessages = 30;

export const reconnectTime = 9; // seconds in which most lost connections return

export class Racer {
  joinOrder = -1; // position on the starting grid; identifies the racer in most messages; -1 in the lobby

  // ---- connection ----
  isRegistered = false; // true if the client has confirmed that it is in the lobby
  isLoaded = false; // true if the client has loaded the race
  isPresent = true; // false while the client is disconnected or loads the race again: the others don't wait for this racer
  canReceive = true; // true if the client is connected and has reported its status
  hasLeft = false; // true if the racer can't return
  disconnectedAt; // milliseconds
  pings = 0; // pings received from the client
  pingsBeforeResult; // value of `pings` when the result was sent
  resultSentAt; // milliseconds

  // ---- progress ----
  startedAt = 0; // milliseconds; 0 before the racer's start
  lap = 1;
  lapStartedAt; // milliseconds
  lapTimes = []; // seconds
  distance = 0; // metres since the start
  finishTime; // seconds
  isTimedOut = false; // true if the race clock has run out before the finish
  distanceAtTimeOut; // metres since the start when the race clock ran out; see Room.saveDistancesAtTimeOut
  carState; // the latest one, see carState.mjs; `at` is the time when it arrived, in milliseconds
  lastReportedState; // the latest valid one, even if it was rejected as an impossible jump
  silenceEndedAt; // milliseconds; the time when car states arrived again after an interruption
  lastPunctual; // the last car state before the finish that arrived without delay: { at, distance }

  // ---- scores and rewards ----
  scores = { drift: 0, airborne: 0, clean: 100, trackPoint: 0, bodyDamage: 0, tyreDamage: 0 }; // near misses reduce `clean`
  completedMissions = new Set(); // their numbers in the room's list
  missionProgress = {}; // by the number of the mission, see `missionProgressIn`
  measuredCounts = {}; // by the name of the account's tally
  selectedCards = []; // power-up cards that the player takes into the race
  collected = {}; // value of the pickups taken: money by the account's balances, and { charges, repair } for the car

  // ---- only for computer opponents, see bots.mjs ----
  rival; // the player that the opponent is assigned to
  skill;

  // `members` contains { id, name, car }, and other values for the members above. Players also have `account` and `room`.
  constructor(members) {
    Object.assign(this, members);
  }

  // True while the client is disconnected, but is likely to return soon.
  get isReconnecting() {
    return !this.isPresent && !this.hasLeft && secondsSince(this.disconnectedAt) < reconnectTime;
  }

  // True if the race has started for this racer. Only then does it count for them.
  get hasStarted() {
    return this.startedAt > 0;
  }
  // True if the race is over for this racer.
  get isDone() {
    return this.hasLeft || this.finishTime !== undefined || this.isTimedOut;
  }
  // True if the racer left before the finish.
  get hasGivenUp() {
    return this.hasLeft && this.finishTime === undefined && !this.isTimedOut;
  }

  // True if the client must have received the result: it has sent two pings since then, or ten seconds have passed. A
  // lost connection would have been noticed by then.
  get hasReceivedResult() {
    if (this.resultSentAt === undefined) return false;
    const pingsSinceResult = this.pings - this.pingsBeforeResult;
    return pingsSinceResult >= 2 || secondsSince(this.resultSentAt) > 10;
  }

  // ---- messages ----

  // Uses this connection from now on, and closes the previous one.
  replaceSocket(socket) {
    const previousSocket = this.socket;
    this.socket = socket;
    // The client will soon report its status. Restart the waiting time, so that the racer isn't removed before that.
    if (!this.isPresent) this.disconnectedAt = Date.now();
    if (previousSocket !== socket) previousSocket?.disconnect(true);
  }

  send(event, ...values) {
    if (this.canReceive) this.socket?.emit(event, ...values);
  }

  // Sends the state of another car if the client has loaded the race, and if its connection isn't too slow.
  sendCarState(event, ...values) {
    if (!this.isLoaded || !this.socket) return;
    const waitingMessages = this.socket.conn.writeBuffer.length;
    if (waitingMessages < maxWaitingMessages) this.send(event, ...values);
  }

  // Sends a message that the client has to answer. Returns the values of the answer, or undefined if none arrives in time.
  request(timeoutSeconds, event, ...values) {
    if (!this.socket) return Promise.resolve(undefined);
    return new Promise((resolve) => {
      const handleAnswer = (timeoutError, ...answer) => resolve(timeoutError ? undefined : answer);
      this.socket.timeout(timeoutSeconds * 1000).emit(event, ...values, handleAnswer);
    });
  }

  // ---- what the client reports ----

  // Updates the scores from a list in the client's order. The list may be shorter.
  updateScores(values) {
    for (const [i, value] of values.entries()) {
      const name = scoreNames[i];
      this.scores[name] = clamp(value, 0, maxScores[name]);
    }
  }

  // Updates the progress in the room's missions from the client's report.
  updateMissionProgress(report, missions = []) {
    for (const number of completedMissionsIn(report, missions.length)) this.completedMissions.add(number);
    Object.assign(this.missionProgress, missionProgressIn(report, missions));
  }

  // ---- records for clients, see RaceRecords.h there ----

  // Returns the racer's PlayersData. `isOwn` is true for the client of this racer.
  playerRecord({ isOwn }) {
    return {
      n: this.name,
      id: this.id,
      jo: this.joinOrder,
      car: this.car,
      is_nft: 0,
      batch_id: badgeOf(this.car),
      l_c: this.lap,
      rc_t: this.finishTime ?? 0,
      i_p: isOwn ? 1 : 0,
      p_user: this.isPremium,
      ch_quit: false,
      pic_url: pictureOf(this.car),
    };
  }
  // The racer's LapData.
  get lapRecord() {
    return { jo: this.joinOrder, l_c: this.lap, rc_t: this.finishTime ?? 0 };
  }
  // The StartRaceData for a client that returns to the race, without the laps of the racers.
  get resumeRecord() {
    const { drift, airborne, clean, bodyDamage, tyreDamage } = this.scores;
    const position = this.carState ? formatCarStateToResume(this.carState) : '';
    return { p: position, drift, airborne, near_miss: clean, b_d: bodyDamage, t_d: tyreDamage };
  }
  // Returns the room's missions with this racer's progress.
  missionsWithProgress(missions) {
    return missions.map((mission, number) => {
      const progress = this.missionProgress[number] ?? {};
      const goals = Object.entries(mission).map(([kind, goal]) => [kind, { ...goal, ...progress[kind] }]);
      return Object.fromEntries(goals);
    });
  }
}
