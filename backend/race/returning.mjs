// Brings a racer back into the room after their connection was lost. What the client needs depends on the state of the
// race, and on what the client was doing.
import { clientStatus, extraScoreInterval, toClient } from './messages.mjs';
import { secondsSince, secondsUntil, timeAfter } from './times.mjs';

const countdownSeconds = 10.7; // from the beginning of the intro to the start, in the clients
const maxTrafficVehicles = 60;

// Sends a client everything that it needs to continue. `status` is the state that the client has reported, see
// `clientStatus`.
export function bringClientUpToDate(room, racer, status) {
  if (room.state === 'LOBBY') {
    const isInLobby = status >= clientStatus.inLobby;
    if (isInLobby) room.lobby.completeRegistration(racer);
    else room.lobby.registerClient(racer);
    return;
  }
  const isLoading = status > clientStatus.waitingForRacers && status < clientStatus.waitingForIntro;
  if (isLoading) return; // the client sends "cl" when it has finished loading
  const hasStarted = status >= clientStatus.racing;
  if (!hasStarted && isTooLateToStart(racer, room)) {
    room.removeRacer(racer);
    racer.send(toClient.raceClosed, 'This race is over.');
    return;
  }
  const hasLoaded = status >= clientStatus.waitingForIntro;
  if (room.state === 'DONE') room.sendResult(racer);
  else if (!hasLoaded) sendWholeRace(room, racer);
  else if (room.state === 'RACING') sendCurrentState(room, racer, status);
}

// True if it is too late for this racer to start, because others have finished. Starting now would only cost them their
// bet.
export const isTooLateToStart = (racer, room) => !racer.hasStarted && (room.state === 'DONE' || room.finishers.length > 0);

// Sends a client everything that it needs to load the race again.
function sendWholeRace(room, racer) {
  const { map, track, title } = room.track;
  const isActive = (other) => other === racer || (other.isPresent && !other.hasLeft);
  const active = room.racers.filter(isActive);
  // Racers who have finished stay in the tables.
  const absentFinishers = room.racers.filter((other) => !isActive(other) && other.finishTime !== undefined);
  const playerRecords = [...active, ...absentFinishers].map((other) => other.playerRecord({ isOwn: other === racer }));
  racer.isLoaded = false;
  racer.send(toClient.wholeRace, {
    r_id: room.code,
    id: racer.id,
    jo: racer.joinOrder,
    mp: room.size,
    a_p: active.length,
    st: extraScoreInterval,
    p_data: JSON.stringify(playerRecords),
    bm: map,
    mn: title,
    ti: track,
    lc: room.event.laps,
    bp_id: room.beachLayout,
  });
  for (const finisher of absentFinishers) racer.send(toClient.opponentDisconnected, finisher.joinOrder, active.length);
}

// Updates a client that has already loaded the race.
function sendCurrentState(room, racer, status) {
  const absentOpponents = room.opponentsOf(racer).filter((opponent) => !opponent.isPresent);
  for (const opponent of absentOpponents) room.sendDisconnected(racer, opponent);
  room.elimination?.sendNextEliminationTo(racer);
  if (status === clientStatus.waitingForIntro) sendRunningRace(room, racer);
  else sendMissedEvents(room, racer, status);
}

// Sends a client that has just loaded the race what it needs to join it. The others have already begun the intro.
function sendRunningRace(room, racer) {
  const { clock } = room;
  const secondsSinceIntro = Math.round(secondsSince(clock.introStartedAt));
  const isDuringIntro = !racer.startedAt && secondsSinceIntro < room.event.intro;
  if (isDuringIntro) {
    sendRunningIntro(clock, racer, secondsSinceIntro);
    return;
  }
  room.startRacer(racer, { isLate: true });
  if (racer.finishTime !== undefined) {
    racer.send(toClient.finishedRace, { r_time: clock.secondsLeftFor(racer), players: lapRecordsOf(room), p: room.pickupsLeft });
    return;
  }
  moveBehindFinishLine(racer, room.course);
  // From the seconds left, the client calculates when it has started.
  const secondsLeft = Math.max(1, clock.duration - Math.round(secondsSince(racer.startedAt)));
  const record = { ...racer.resumeRecord, l_c: lapRecordsOf(room) };
  racer.send(toClient.runningRace, clock.duration, secondsLeft, racer.lapTimes, record);
  room.runAfter(5, () => clock.sendShortenedTime(racer)); // by then, the client shows the race clock
}

function sendRunningIntro(clock, racer, secondsSinceIntro) {
  // A late racer's time counts from the start of the others, too.
  const startsAt = clock.startedAt ?? timeAfter(clock.introStartedAt, countdownSeconds);
  const countdownEnd = secondsSinceIntro + secondsUntil(startsAt); // seconds after the beginning of the intro
  racer.send(toClient.intro, clock.duration, countdownEnd, secondsSinceIntro);
}

// If the connection was lost at the finish line, places the car 15 metres past it. Otherwise the car would cross the line
// twice.
function moveBehindFinishLine(racer, course) {
  const { lapStartedAt, carState } = racer;
  const wasAtFinishLine = lapStartedAt && carState?.at < timeAfter(lapStartedAt, 1);
  if (wasAtFinishLine) Object.assign(carState, course.stateAtLapStart(racer.lap));
}

// Sends a client what it has missed during a lost connection: hits, pickups that were taken, and the state of the race.
function sendMissedEvents(room, racer, status) {
  // The client's own message about its start may be lost.
  if (status >= clientStatus.racing) room.startRacer(racer, { isLate: true });

  const targets = room.racers.filter((target) => !target.hasLeft);
  for (const target of targets) racer.send(toClient.weaponImpact, target.joinOrder, room.weapons.healthOf(target));

  const takenByOthers = room.sharedPickupsTaken.filter((pickup) => pickup.racer !== racer);
  for (const { racer: taker, index, kind, slot } of takenByOthers)
    racer.send(toClient.pickupTaken, taker.joinOrder, index, kind, slot);

  room.clock.sendShortenedTime(racer);
  const mayHaveMissedFinish = status <= clientStatus.racing && racer.finishTime !== undefined;
  if (mayHaveMissedFinish) room.elimination?.sendOutcomeTo(racer);
}

// ---- the server's answer to a client that has reconnected ----

// Returns UserReconnectData. `vehicles` are the positions of the traffic, if the client needs them.
export function reconnectRecord(room, racer, vehicles) {
  return {
    d: room.state === 'LOBBY' ? [] : absentJoinOrders(room, racer),
    l_c: lapRecordsOf(room),
    ...(vehicles && { tfd: vehicles }),
  };
}

const lapRecordsOf = (room) => room.racers.map((racer) => racer.lapRecord);

// Returns the join orders of all opponents who are not connected, and those that are not in use.
function absentJoinOrders(room, racer) {
  const present = room.presentRacers.map(({ joinOrder }) => joinOrder);
  const joinOrders = Array.from({ length: room.size }, (_, i) => i);
  return joinOrders.filter((joinOrder) => joinOrder !== racer.joinOrder && !present.includes(joinOrder));
}

// Returns the positions of the traffic vehicles, or undefined if no client answers in time. They are requested from up to
// two opponents.
export async function requestTrafficPositions(room, racer) {
  const drivers = room.opponentsOf(racer).filter((opponent) => opponent.isPresent && !opponent.isBot && opponent.startedAt);
  for (const driver of drivers.slice(0, 2)) {
    const answer = await driver.request(0.7, toClient.trafficRequest, 1);
    const vehicles = answer?.[0]?.d;
    if (areVehicleRecords(vehicles)) return vehicles;
  }
  return undefined;
}
function areVehicleRecords(list) {
  const isVehicleRecord = (record) => typeof record === 'string' && /^[-\d.,eE+|]{5,120}$/.test(record);
  return Array.isArray(list) && list.length <= maxTrafficVehicles && list.every(isVehicleRecord);
}
