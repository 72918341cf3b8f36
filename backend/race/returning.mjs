// Brings a racer back into the room after their connection was lost. What the client needs depends on the state of the
// race, and on what the client was doing.
import { clientStatus, extraScoreInterval, toClient } from './messages.mjs';

const countdownSeconds = 10.7; // duration of the countdown in the clients
const maxTrafficVehicles = 60;

const secondsSince = (time) => Math.round((Date.now() - time) / 1000);

// Sends a client everything that it needs to continue. `status` is the state that the client has reported, see
// `clientStatus`.
export function bringBack(room, racer, status) {
  if (room.state === 'LOBBY') {
    if (status < clientStatus.inLobby) room.lobby.register(racer);
    else room.lobby.welcome(racer);
    return;
  }
  const isLoading = status > clientStatus.waitingForRacers && status < clientStatus.waitingForIntro;
  if (isLoading) return; // the client sends "cl" when it has finished loading
  if (status < clientStatus.racing && isTooLateFor(racer, room)) {
    room.remove(racer);
    racer.send(toClient.raceClosed, 'This race is over.');
    return;
  }
  if (room.state === 'DONE') room.sendResult(racer);
  else if (status <= clientStatus.waitingForRacers) sendWholeRace(room, racer);
  else if (room.state === 'RACING') sendCurrentState(room, racer, status);
}

// True if it is too late for this racer to begin the race, because others have finished. Beginning now would only cost
// them their bet.
export const isTooLateFor = (racer, room) => !racer.hasStarted && (room.state === 'DONE' || room.finishers.length > 0);

// Sends a client everything that it needs to load the race again.
function sendWholeRace(room, racer) {
  const { map, track, title } = room.track;
  const isActive = (other) => other === racer || (other.isPresent && !other.hasLeft);
  const active = room.racers.filter(isActive);
  // Racers who have finished stay in the tables.
  const absentFinishers = room.racers.filter((other) => !isActive(other) && other.finishTime !== undefined);
  racer.isLoaded = false;
  racer.send(toClient.wholeRace, {
    r_id: room.code,
    id: racer.id,
    jo: racer.joinOrder,
    mp: room.size,
    a_p: active.length,
    st: extraScoreInterval,
    p_data: JSON.stringify([...active, ...absentFinishers].map((other) => other.playersData(other === racer))),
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
  for (const opponent of room.opponentsOf(racer)) if (!opponent.isPresent) room.sendDisconnected(racer, opponent);
  room.elimination?.sendNextTo(racer);
  if (status === clientStatus.waitingForIntro) sendRunningRace(room, racer);
  else sendMissedEvents(room, racer, status);
}

// Sends a client that has just loaded the race what it needs to join it. The others have already begun the intro.
function sendRunningRace(room, racer) {
  const { clock } = room;
  const secondsSinceIntro = secondsSince(clock.introStartedAt);
  if (!racer.startedAt && secondsSinceIntro < room.event.intro) {
    // A late racer's time counts from the start of the others, too.
    const startsAt = clock.startedAt ?? clock.introStartedAt + countdownSeconds * 1000;
    const secondsToStart = (startsAt - Date.now()) / 1000;
    racer.send(toClient.intro, clock.duration, secondsSinceIntro + secondsToStart, secondsSinceIntro);
    return;
  }
  room.startRacer(racer, { isLate: true });
  if (racer.finishTime !== undefined) {
    racer.send(toClient.finishedRace, { r_time: clock.secondsLeftFor(racer), players: lapsOf(room), p: room.pickupsLeft });
    return;
  }
  // If the connection was lost at the finish line, place the car just behind it. Otherwise the car would cross the line
  // twice.
  const wasAtFinishLine = racer.lapStartedAt && racer.carState?.at < racer.lapStartedAt + 1000;
  if (wasAtFinishLine) Object.assign(racer.carState, room.course.stateAtLapStart(racer.lap));
  // From the seconds left, the client calculates when it has started.
  const secondsLeft = Math.max(1, clock.duration - secondsSince(racer.startedAt));
  racer.send(toClient.runningRace, clock.duration, secondsLeft, racer.lapTimes, { ...racer.startRaceData, l_c: lapsOf(room) });
  room.runAfter(5, () => clock.sendShortenedTime(racer)); // by then, the client shows the race clock
}

// Sends a client what it has missed during a lost connection: hits, pickups that were taken, and the state of the race.
function sendMissedEvents(room, racer, status) {
  // The client's own message about its start may be lost.
  if (status >= clientStatus.racing) room.startRacer(racer, { isLate: true });
  for (const target of room.racers) {
    if (!target.hasLeft) racer.send(toClient.weaponImpact, target.joinOrder, room.weapons.healthOf(target));
  }
  for (const { racer: taker, index, kind, slot } of room.sharedPickupsTaken)
    if (taker !== racer) racer.send(toClient.pickupTaken, taker.joinOrder, index, kind, slot);
  room.clock.sendShortenedTime(racer);
  if (status <= clientStatus.racing && racer.finishTime !== undefined) room.elimination?.sendOutcomeTo(racer);
}

// ---- the server's answer to a client that has reconnected ----

// Returns UserReconnectData. `vehicles` are the positions of the traffic, if the client needs them.
export function reconnectData(room, racer, vehicles) {
  return {
    d: room.state === 'LOBBY' ? [] : absentJoinOrders(room, racer),
    l_c: lapsOf(room),
    ...(vehicles && { tfd: vehicles }),
  };
}

const lapsOf = (room) => room.racers.map((racer) => racer.lapData);

// Returns the join orders of all opponents who are not connected, and those that are not in use.
function absentJoinOrders(room, racer) {
  const present = room.presentRacers.map(({ joinOrder }) => joinOrder);
  const joinOrders = Array.from({ length: room.size }, (_, i) => i);
  return joinOrders.filter((joinOrder) => joinOrder !== racer.joinOrder && !present.includes(joinOrder));
}

// Returns the positions of the traffic vehicles, or undefined if no client answers in time. They are requested from up to
// two opponents.
export async function requestTraffic(room, racer) {
  const drivers = room.opponentsOf(racer).filter((opponent) => opponent.isPresent && !opponent.isBot && opponent.startedAt);
  for (const driver of drivers.slice(0, 2)) {
    const [answer] = (await driver.request(0.7, toClient.trafficRequest, 1)) ?? [];
    if (areVehicles(answer?.d)) return answer.d;
  }
  return undefined;
}
function areVehicles(list) {
  const isVehicle = (record) => typeof record === 'string' && /^[-\d.,eE+|]{5,120}$/.test(record);
  return Array.isArray(list) && list.length <= maxTrafficVehicles && list.every(isVehicle);
}
