// Handles the messages that a racer's client sends in a room. Their arguments are described in messages.mjs.
import { parseCarState } from './carState.mjs';
import { measuredCountsIn, measuresForClient } from './measured.mjs';
import { clientStatus, InvalidMessage, toClient } from './messages.mjs';
import { bringClientUpToDate, reconnectRecord, requestTrafficPositions } from './returning.mjs';
import { acceptedFinishTime, faultOfCarState, isImpossibleJump, updateDistance } from './rules.mjs';

// Returns the handlers for one racer's client, by message. A handler throws InvalidMessage to reject a message.
export function racerHandlersFor(room, racer) {
  const handlers = {
    // ---- at any time ----
    lt: handlePing,
    ur: handleReconnect,
    td: acknowledge,
    au: acknowledge,

    // ---- loading ----
    mf: handleRaceConfirmed,
    cl: handleLoaded,
    ic: handleCountdownOver,

    // ---- racing ----
    up: handleCarState,
    upe: handleCarStateInElimination,
    es: handleScores,
    lc: handleNewLap,
    pu: handlePickup,
    pt: forwardPoliceTarget,
    i_car_fx: forwardCarEffect,
    weapon_emit: handleShot,
    weapon_impact: handleHit,
    emoji: forwardEmoji,
    ms: handleMissionProgress,
    ach: handleMeasuredCounts,

    // ---- the end of the race; clients can send "rc" and "rt" again after a lost connection ----
    rc: handleFinish,
    rt: handleTimeOver,
    qt: handleQuit,
  };
  const bind = (handle) => (values, reply) => handle(room, racer, values, reply);
  return Object.fromEntries(Object.entries(handlers).map(([event, handle]) => [event, bind(handle)]));
}

// ---- at any time ----

function handlePing(room, racer, values, reply) {
  racer.pings += 1;
  reply(1);
}

function acknowledge(room, racer, values, reply) {
  reply(1);
}

async function handleReconnect(room, racer, [status, needsTraffic], reply) {
  const canGetTraffic = needsTraffic && room.state === 'RACING';
  const vehicles = canGetTraffic ? await requestTrafficPositions(room, racer) : undefined;
  racer.canReceive = true;
  // A client that loads the race again is only present when it has finished loading.
  const isLoadingAgain = room.state === 'RACING' && status < clientStatus.waitingForIntro;
  if (!isLoadingAgain) room.handleRacerReturned(racer);
  reply(reconnectRecord(room, racer, vehicles));
  bringClientUpToDate(room, racer, status);
}

// ---- loading ----

function handleRaceConfirmed(room, racer, [code], reply) {
  if (room.state === 'LOBBY' || code !== room.code) throw new InvalidMessage('a match that is not there');
  reply({ jo: racer.joinOrder, is_nft: 0, bp_id: room.beachLayout });
  room.sendRacersTo(racer);
}

async function handleLoaded(room, racer, values, reply) {
  const wasRaceFound = room.weapons !== undefined;
  if (!wasRaceFound) return;
  const record = await carsLoadedRecord(room, racer);
  reply(JSON.stringify(record));
  racer.isLoaded = true;
  room.handleRacerReturned(racer);
  if (room.state === 'LOADING') room.runAfter(0.2, () => room.startIntroIfLoaded());
  else bringClientUpToDate(room, racer, clientStatus.waitingForIntro);
}

// Returns the client's CarsLoadedAckData.
async function carsLoadedRecord(room, racer) {
  const vehiclePositions = room.state === 'RACING' ? await requestTrafficPositions(room, racer) : undefined;
  return {
    md: racer.missionsWithProgress(room.missions),
    ach: measuresForClient,
    tfd: { td: trafficVehicles(room.event.traffic), pos: vehiclePositions ?? null },
    p_sync: room.pickups?.placePickupsFor(racer),
    wp: room.weapons.weaponPropertiesOf(racer),
    hl: room.weapons.carHealth,
    spu: racer.selectedCards,
  };
}

// Among the traffic vehicles are a police car and a motorbike. If there are five vehicles, the motorbike is last in its
// lane, because all racers reach the first vehicle at the same time.
const policeCar = { i: 20, l: 1 };
const motorbike = { i: 12, l: 1 };
const specialVehicles = { 3: policeCar, 4: motorbike };

// Returns the traffic vehicles as { i: model, l: lane }.
function trafficVehicles(count) {
  const ordinaryVehicle = (i) => ({ i: 1 + (i % 3), l: i % 2 });
  return Array.from({ length: count }, (_, i) => specialVehicles[i] ?? ordinaryVehicle(i));
}

function handleCountdownOver(room, racer) {
  const isLate = !racer.isPresent; // a lost connection has delayed this message
  room.startRacer(racer, { isLate });
}

// ---- racing ----

function handleCarState(room, racer, [record]) {
  if (room.elimination) throw new InvalidMessage('a place of another mode');
  updateCarState(room, racer, record);
}
function handleCarStateInElimination(room, racer, [record, distanceInMillimetres]) {
  if (!room.elimination) throw new InvalidMessage('a place of another mode');
  updateCarState(room, racer, record, distanceInMillimetres / 1000);
}

// In an elimination, the distance is not part of the record.
function updateCarState(room, racer, record, distanceInElimination) {
  if (room.state !== 'RACING' || !racer.startedAt) return;
  const state = parseCarState(record);
  const fault = faultOfCarState(state, racer, room.course);
  if (fault) throw new InvalidMessage(fault);
  state.at = Date.now();
  state.distance ??= distanceInElimination;

  // Compare the state with the previous one, even if that was rejected. So only one state is lost after a teleport.
  const previousState = racer.lastReportedState;
  racer.lastReportedState = state;
  if (previousState && isImpossibleJump(previousState, state)) throw new InvalidMessage('an impossible jump');

  if (racer.finishTime === undefined) updateDistance(racer, state, room);
  racer.carState = state;
  room.carStates.forwardToOpponents(racer, record);
}

function handleScores(room, racer, scores) {
  racer.updateScores(scores);
}

function handleNewLap(room, racer, [lap, previousLapTime], reply) {
  const nextLap = racer.lap + 1;
  const isPossible = lap >= 2 && lap <= nextLap;
  if (!isPossible) throw new InvalidMessage('an impossible lap');
  reply(1);
  if (lap < nextLap) return; // a repeated message
  racer.lap = lap;
  racer.lapStartedAt = Date.now();
  racer.lapTimes.push(Math.round(previousLapTime));
}

const sharedPickups = ['Bomb', 'Key', 'Box']; // they exist once for all racers

// The reply is the pickup's index, or -1 if the racer doesn't get it.
function handlePickup(room, racer, [kind, index, slot], reply) {
  const canTake = room.state === 'RACING' && !racer.isDone && room.pickups !== undefined;
  const hasTaken = canTake && room.pickups.take(racer, kind, slot);
  if (!hasTaken) {
    reply(-1);
    return;
  }
  reply(index);
  room.sendToOpponents(racer, toClient.pickupTaken, racer.joinOrder, index, kind, slot);
  if (sharedPickups.includes(kind)) room.sharedPickupsTaken.push({ racer, index, kind, slot });
}

function forwardPoliceTarget(room, racer, values) {
  if (room.state === 'RACING') room.sendToOpponents(racer, toClient.policeTarget, ...values);
}
function forwardCarEffect(room, racer, values) {
  if (room.state === 'RACING') room.sendToOpponents(racer, toClient.carEffect, racer.joinOrder, ...values);
}

// The reply contains the remaining ammunition.
function handleShot(room, racer, [shot], reply) {
  const canFire = room.state === 'RACING' && room.clock.startedAt && !racer.isDone && racer.isPresent;
  const hasFired = canFire && room.weapons.fire(racer);
  reply(JSON.stringify(room.weapons?.weaponPropertiesOf(racer) ?? {}));
  if (!hasFired) throw new InvalidMessage('a shot without a round');
  room.sendToOpponents(racer, toClient.weaponFired, racer.joinOrder, shot);
}
function handleHit(room, racer, [targetId]) {
  const target = room.racers.find(({ id }) => id === targetId);
  if (room.state === 'RACING' && racer.isPresent && target) room.handleHit(racer, target);
}

const emojiCount = 8;
// The sender gets this message, too: their client shows the emoji only then.
function forwardEmoji(room, racer, [emoji]) {
  if (emoji < 0 || emoji >= emojiCount) throw new InvalidMessage('an unknown emoji');
  room.sendToAll(toClient.emoji, racer.joinOrder, emoji);
}

function handleMissionProgress(room, racer, [report], reply) {
  racer.updateMissionProgress(report, room.missions);
  reply(1);
}
function handleMeasuredCounts(room, racer, [report]) {
  Object.assign(racer.measuredCounts, measuredCountsIn(report));
}

// ---- the end of the race ----

function handleFinish(room, racer, [reportedTime, drift, airborne, clean, missions], reply) {
  const hasRaceBegun = room.state === 'RACING' || room.state === 'DONE';
  if (!hasRaceBegun || room.elimination) throw new InvalidMessage('a finish before the race');
  const isRepeated = racer.finishTime !== undefined;
  if (room.state === 'RACING' && !isRepeated) {
    const finishTime = acceptedFinishTime(reportedTime, racer, room);
    if (finishTime === undefined) throw new InvalidMessage('an impossible finish');
    racer.updateScores([drift, airborne, clean]);
    racer.updateMissionProgress(missions, room.missions);
    room.handleFinish(racer, finishTime);
  }
  reply({ rcp: room.finishers, p: room.pickupsLeft });
}

function handleTimeOver(room, racer, [drift, airborne, clean, missions]) {
  if (room.state !== 'RACING' || racer.isDone) return;
  racer.isTimedOut = true;
  // Clocks can differ a little. But a client that reports the end much too early must not decide the order in the result.
  if (room.clock.secondsLeftFor(racer) <= 2) room.saveDistancesAtTimeOut();
  racer.updateScores([drift, airborne, clean]);
  racer.updateMissionProgress(missions, room.missions);
  room.endRaceIfFinished();
}

function handleQuit(room, racer, values, reply) {
  if (room.isOverForAll) room.endRace(); // the client then shows the result instead of leaving
  else room.removeRacer(racer); // before the reply, because the menu then asks for the race's rewards
  reply(1);
}
