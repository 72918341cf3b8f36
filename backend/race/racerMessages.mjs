// Handles the messages that a racer's client sends in a room. Their arguments are described in messages.mjs.
import { readCarState } from './carState.mjs';
import { measuredCountsIn, measuresForClient } from './measured.mjs';
import { clientStatus, InvalidMessage, toClient } from './messages.mjs';
import { bringBack, reconnectData, requestTraffic } from './returning.mjs';
import { acceptedFinishTime, faultOfCarState, isImpossibleJump, updateDistance } from './rules.mjs';

// Returns the handlers for one racer's client, by message. A handler throws InvalidMessage to reject a message.
export function handlersFor(room, racer) {
  const handlers = {
    // ---- at any time ----
    lt: countPing,
    ur: handleReconnect,
    td: acknowledge,
    au: acknowledge,

    // ---- loading ----
    mf: confirmRace,
    cl: handleLoaded,
    ic: handleCountdownOver,

    // ---- racing ----
    up: receiveCarState,
    upe: receiveCarStateInElimination,
    es: receiveScores,
    lc: receiveLap,
    pu: takePickup,
    pt: forwardPoliceTarget,
    i_car_fx: forwardCarEffect,
    weapon_emit: fireWeapon,
    weapon_impact: reportHit,
    emoji: sendEmoji,
    ms: receiveMissions,
    ach: receiveMeasuredCounts,

    // ---- the end of the race; clients repeat these messages if the reply got lost ----
    rc: receiveFinish,
    rt: receiveTimeout,
    qt: quit,
  };
  const bind = (handle) => (values, reply) => handle(room, racer, values, reply);
  return Object.fromEntries(Object.entries(handlers).map(([event, handle]) => [event, bind(handle)]));
}

// ---- at any time ----

function countPing(room, racer, values, reply) {
  racer.pings += 1;
  reply(1);
}

function acknowledge(room, racer, values, reply) {
  reply(1);
}

async function handleReconnect(room, racer, [status, needsTraffic], reply) {
  const vehicles = needsTraffic && room.state === 'RACING' ? await requestTraffic(room, racer) : undefined;
  racer.canReceive = true;
  const hasLoaded = status >= clientStatus.waitingForIntro;
  if (room.state !== 'RACING' || hasLoaded) room.markPresent(racer); // otherwise the racer is present again after loading
  reply(reconnectData(room, racer, vehicles));
  bringBack(room, racer, status);
}

// ---- loading ----

function confirmRace(room, racer, [code], reply) {
  if (room.state === 'LOBBY' || code !== room.code) throw new InvalidMessage('a match that is not there');
  reply({ jo: racer.joinOrder, is_nft: 0, bp_id: room.beachLayout });
  room.sendRacersTo(racer);
}

async function handleLoaded(room, racer, values, reply) {
  if (!room.weapons) return; // the race hasn't been found yet
  const data = await carsLoadedData(room, racer);
  reply(JSON.stringify(data));
  racer.isLoaded = true;
  room.markPresent(racer);
  if (room.state === 'LOADING') room.runAfter(0.2, () => room.startIntroIfLoaded());
  else bringBack(room, racer, clientStatus.waitingForIntro);
}

// Returns the client's CarsLoadedAckData.
async function carsLoadedData(room, racer) {
  const vehiclePositions = room.state === 'RACING' ? await requestTraffic(room, racer) : undefined;
  return {
    md: racer.missionsWithProgress(room.missions),
    ach: measuresForClient,
    tfd: { td: trafficVehicles(room.event.traffic), pos: vehiclePositions ?? null },
    ...(room.pickups && { p_sync: room.pickups.placeFor(racer) }),
    wp: room.weapons.propertiesOf(racer),
    hl: room.weapons.carHealth,
    spu: racer.selectedCards,
  };
}

// Returns the traffic vehicles as { i: model, l: lane }. Among them are a police car and a motorbike. The motorbike is last
// in its lane, because all racers reach the first vehicle at the same time.
const policeCar = { i: 20, l: 1 };
const motorbike = { i: 12, l: 1 };
const specialVehicles = { 3: policeCar, 4: motorbike };
const trafficVehicles = (count) => Array.from({ length: count }, (_, i) => specialVehicles[i] ?? { i: 1 + (i % 3), l: i % 2 });

function handleCountdownOver(room, racer) {
  room.startRacer(racer, { isLate: !racer.isPresent }); // a racer isn't present if a lost connection has delayed this message
}

// ---- racing ----

function receiveCarState(room, racer, [record]) {
  if (room.elimination) throw new InvalidMessage('a place of another mode');
  updateCarState(room, racer, record);
}
function receiveCarStateInElimination(room, racer, [record, distanceInMillimetres]) {
  if (!room.elimination) throw new InvalidMessage('a place of another mode');
  updateCarState(room, racer, record, distanceInMillimetres / 1000);
}

function updateCarState(room, racer, record, distance) {
  if (room.state !== 'RACING' || !racer.startedAt) return;
  const state = readCarState(record);
  if (state) Object.assign(state, { at: Date.now(), distance: state.distance ?? distance });
  const fault = faultOfCarState(state, racer, room.course);
  if (fault) throw new InvalidMessage(fault);

  // Compare the state with the previous one, even if that was rejected. So only one state is lost after a teleport.
  const previousState = racer.lastReportedState;
  racer.lastReportedState = state;
  if (previousState && isImpossibleJump(previousState, state)) throw new InvalidMessage('an impossible jump');

  if (racer.finishTime === undefined) updateDistance(racer, state, room);
  racer.carState = state;
  room.carStates.forward(racer, record);
}

function receiveScores(room, racer, scores) {
  racer.updateScores(scores);
}

function receiveLap(room, racer, [lap, previousLapTime], reply) {
  const isPossible = lap >= 2 && lap <= Math.max(room.event.laps, racer.lap + 1) && lap <= racer.lap + 1;
  if (!isPossible) throw new InvalidMessage('an impossible lap');
  reply(1);
  if (lap !== racer.lap + 1) return; // a repeated message
  racer.lap = lap;
  racer.lapStartedAt = Date.now();
  racer.lapTimes.push(Math.round(previousLapTime));
}

// The reply is the pickup's index, or -1 if the racer doesn't get it.
function takePickup(room, racer, [kind, index, slot], reply) {
  const isTaken = room.state === 'RACING' && !racer.isDone && room.pickups?.take(racer, kind, slot);
  if (!isTaken) {
    reply(-1);
    return;
  }
  reply(index);
  room.sendToOpponents(racer, toClient.pickupTaken, racer.joinOrder, index, kind, slot);
  if (['Bomb', 'Key', 'Box'].includes(kind)) room.sharedPickupsTaken.push({ racer, index, kind, slot });
}

function forwardPoliceTarget(room, racer, values) {
  if (room.state === 'RACING') room.sendToOpponents(racer, toClient.policeTarget, ...values);
}
function forwardCarEffect(room, racer, values) {
  if (room.state === 'RACING') room.sendToOpponents(racer, toClient.carEffect, racer.joinOrder, ...values);
}

// The reply contains the remaining ammunition.
function fireWeapon(room, racer, [shot], reply) {
  const canFire = room.state === 'RACING' && room.clock.startedAt && !racer.isDone && racer.isPresent;
  const hasFired = canFire && room.weapons.fire(racer);
  reply(JSON.stringify(room.weapons?.propertiesOf(racer) ?? {}));
  if (!hasFired) throw new InvalidMessage('a shot without a round');
  room.sendToOpponents(racer, toClient.weaponFired, racer.joinOrder, shot);
}
function reportHit(room, racer, [targetId]) {
  const target = room.racers.find(({ id }) => id === targetId);
  if (room.state === 'RACING' && racer.isPresent && target) room.hit(racer, target);
}

const emojiCount = 8;
// The sender gets this message, too: their client shows the emoji only then.
function sendEmoji(room, racer, [emoji]) {
  if (emoji < 0 || emoji >= emojiCount) throw new InvalidMessage('an unknown emoji');
  room.sendToAll(toClient.emoji, racer.joinOrder, emoji);
}

function receiveMissions(room, racer, [report], reply) {
  racer.updateMissions(report, room.missions);
  reply(1);
}
function receiveMeasuredCounts(room, racer, [report]) {
  Object.assign(racer.measuredCounts, measuredCountsIn(report));
}

// ---- the end of the race ----

function receiveFinish(room, racer, [reportedTime, drift, airborne, clean, missions], reply) {
  const canFinish = (room.state === 'RACING' || room.state === 'DONE') && !room.elimination;
  if (!canFinish) throw new InvalidMessage('a finish before the race');
  if (racer.finishTime === undefined && room.state === 'RACING') {
    const finishTime = acceptedFinishTime(reportedTime, racer, room);
    if (finishTime === undefined) throw new InvalidMessage('an impossible finish');
    racer.updateScores([drift, airborne, clean]);
    racer.updateMissions(missions, room.missions);
    room.finish(racer, finishTime);
  }
  reply({ rcp: room.finishers, p: room.pickupsLeft });
}

function receiveTimeout(room, racer, [drift, airborne, clean, missions]) {
  if (room.state !== 'RACING' || racer.isDone) return;
  racer.isTimedOut = true;
  racer.updateScores([drift, airborne, clean]);
  racer.updateMissions(missions, room.missions);
  room.endIfFinished();
}

function quit(room, racer, values, reply) {
  if (room.isOverForAll) room.end(); // the client then shows the result instead of leaving
  else room.remove(racer); // before the reply, because the menu then asks for the race's rewards
  reply(1);
}
