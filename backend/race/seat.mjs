// A racer's seat in a room. The racer keeps it when the connection to the client is lost and returns.
import { clamp } from '../../content/builder/lib/vector.mjs';
import { missionsDone, missionsTold } from './measured.mjs';
import { placeToResume } from './wire.mjs';

const mostWaiting = 30; // messages waiting for a slow connection; further positions are left out, because they would arrive too late
const mostScored = [100, 1000, 100, 1000, 1e5, 1e5]; // for each of `scores`

export class Seat {
  jo = -1; // join order: the position on the grid, which identifies the racer in all messages
  isHere = true; // false while the racer is disconnected or hasn't loaded the race again
  canHear = true; // true if the client is connected and has reported its status
  hasLeft = false; // true if the racer can't return
  isRegistered = false;
  isLoaded = false;
  pings = 0; // pings received from the client
  pingsBeforeResult; // value of `pings` when the result was sent
  lap = 1;
  lapTimes = []; // seconds
  lapAt; // when the lap began, in milliseconds
  // Drift, airborne and clean driving in per cent, the track point, and the damage to body and tyres. Near misses reduce
  // the value for clean driving.
  scores = [0, 0, 100, 0, 0, 0];
  startedAt = 0; // milliseconds
  finish; // seconds
  place; // the last position, see `readPlace` in wire.mjs
  distance = 0; // metres since the start
  silentUntil; // when positions arrived again after an interruption, in milliseconds
  onTheWay; // { at, distance } of the last position before the finish that arrived without delay, in milliseconds and metres
  missionsDone = new Set(); // the numbers of completed missions
  missionsTold = {}; // progress in all missions, by number
  measured = {}; // counts by the name of the account's tally
  selected = []; // power-up cards that the racer has chosen
  rival; // for a computer opponent: the player that it is assigned to, and the skill that suits this player
  skill;
  won = {}; // value of the pickups taken: money by the account's balances, and { charges, repair } for the car

  constructor(members) {
    Object.assign(this, members);
  }

  // True if the race has started for this racer. Only then does it count for them.
  get takesPart() {
    return this.startedAt > 0;
  }
  get isOpen() {
    return !this.hasLeft;
  }
  get isDone() {
    return this.hasLeft || this.finish !== undefined || this.isTimedOut === true;
  }
  // True if the racer left before the finish.
  get hasGivenUp() {
    return this.hasLeft && this.finish === undefined && !this.isTimedOut;
  }

  // True if the client must have received the result: it has sent two pings since then, or ten seconds have passed. A
  // lost connection would have been noticed by then.
  get hasReadResult() {
    return this.resultAt !== undefined && (this.pings >= this.pingsBeforeResult + 2 || Date.now() - this.resultAt > 10_000);
  }

  // ---- the connection ----

  takeLine(socket) {
    const before = this.socket;
    this.socket = socket;
    if (!this.isHere) this.lostAt = Date.now(); // the client has reconnected and will soon report its status, so don't remove the racer now
    if (before !== socket) before?.disconnect(true);
  }
  send(event, ...values) {
    if (this.canHear) this.socket?.emit(event, ...values);
  }
  sendPlace(event, ...values) {
    if (this.isLoaded && this.socket?.conn.writeBuffer.length < mostWaiting) this.send(event, ...values);
  }
  // Sends a question to the client. Returns the answer, or undefined if none arrives in time.
  ask(seconds, event, ...values) {
    return new Promise((resolve) => {
      if (!this.socket) return resolve(undefined);
      this.socket.timeout(seconds * 1000).emit(event, ...values, (error, ...answer) => resolve(error ? undefined : answer));
    });
  }

  takeScores(values) {
    this.scores.splice(0, values.length, ...values.map((value, i) => clamp(value, 0, mostScored[i])));
  }

  takeMissions(text, missions = []) {
    for (const number of missionsDone(text, missions.length)) this.missionsDone.add(number);
    Object.assign(this.missionsTold, missionsTold(text, missions));
  }
  // Returns the room's missions with this racer's progress.
  missionsOf(missions) {
    return missions.map((kinds, i) => Object.fromEntries(Object.entries(kinds).map(([kind, values]) => [kind, { ...values, ...this.missionsTold[i]?.[kind] }])));
  }

  // The data that a client needs to return to the race.
  get resumeData() {
    const [drift, airborne, clean, , b_d, t_d] = this.scores;
    return { p: this.place ? placeToResume(this.place) : '', drift, airborne, near_miss: clean, b_d, t_d };
  }
}
