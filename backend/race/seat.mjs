// A racer's place in a room. The line to the client may be lost and come back; the seat stays.
import { clamp } from '../../content/builder/lib/vector.mjs';
import { missionsDone, missionsTold } from './measured.mjs';
import { placeToResume } from './wire.mjs';

const mostWaiting = 30; // messages for a line that is slow: the places that come then are out of date when it is free
const mostScored = [100, 1000, 100, 1000, 1e5, 1e5]; // of each score

export class Seat {
  jo = -1; // the place on the grid, which names the racer in all messages
  isHere = true; // takes part, as the others know it
  canHear = true; // has a line, and has told where it stands
  hasLeft = false; // for good
  isRegistered = false;
  isLoaded = false;
  pings = 0; // since the gate
  pingsBeforeResult; // of those
  lap = 1;
  lapTimes = []; // s
  lapAt; // ms, when the lap began
  scores = [0, 0, 100, 0, 0, 0]; // drift, airborne and clean (of near misses) in percent, track point, damage of body and tyres
  startedAt = 0; // ms
  finish; // s
  place; // the last record, see wire.mjs
  distance = 0; // m since the start
  silentUntil; // ms, when places came again after the line had held them back
  onTheWay; // { at, distance } when it was last seen before the finish without delay: ms, m
  missionsDone = new Set(); // by their numbers
  missionsTold = {}; // the same with those that go on
  measured = {}; // by the account's tallies
  selected = []; // power-up cards
  rival; // the player whom the server has set it against, and with what skill
  skill;
  won = {}; // of what lay on the track: by the account's balances, and { charges, repair } for the car

  constructor(members) {
    Object.assign(this, members);
  }

  // From its own start on the race counts for it; before, it has never been.
  get takesPart() {
    return this.startedAt > 0;
  }
  get isOpen() {
    return !this.hasLeft;
  }
  get isDone() {
    return this.hasLeft || this.finish !== undefined || this.isTimedOut === true;
  }
  // Has left while it still drove.
  get hasGivenUp() {
    return this.hasLeft && this.finish === undefined && !this.isTimedOut;
  }

  // The second ping after the result shows that its answers, and what went before them, arrive. Without pings, time does: a
  // line that is lost is noticed earlier.
  get hasReadResult() {
    return this.resultAt !== undefined && (this.pings >= this.pingsBeforeResult + 2 || Date.now() - this.resultAt > 10_000);
  }

  // ---- the line ----

  takeLine(socket) {
    const before = this.socket;
    this.socket = socket;
    if (!this.isHere) this.lostAt = Date.now(); // it is about to say that it's back, and must not be given up meanwhile
    if (before !== socket) before?.disconnect(true);
  }
  send(event, ...values) {
    if (this.canHear) this.socket?.emit(event, ...values);
  }
  sendPlace(event, ...values) {
    if (this.isLoaded && this.socket?.conn.writeBuffer.length < mostWaiting) this.send(event, ...values);
  }
  // The client's answer, or nothing when there was none in time.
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
  // The room's missions, as far as this racer has come.
  missionsOf(missions) {
    return missions.map((kinds, i) => Object.fromEntries(Object.entries(kinds).map(([kind, values]) => [kind, { ...values, ...this.missionsTold[i]?.[kind] }])));
  }

  // For a client that comes back into the race.
  get resumeData() {
    const [drift, airborne, clean, , b_d, t_d] = this.scores;
    return { p: this.place ? placeToResume(this.place) : '', drift, airborne, near_miss: clean, b_d, t_d };
  }
}
