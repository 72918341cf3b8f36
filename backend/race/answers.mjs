// Handles the messages that a racer's client sends in a room. A handler that returns a text rejects the message, and the
// text says what was wrong.
import { readMeasured, toMeasure } from './measured.mjs';
import { complaintAbout, finishTimeOf, follow } from './rules.mjs';
import { playersData, readPlace } from './wire.mjs';

// How far the client is, as it reports with the message "ur".
export const status = { atGate: 2, registered: 3, waitingForRacers: 5, waitingForIntro: 9, racing: 11 };

const emojis = 8;
const countdown = 10.7; // seconds that the countdown in the clients takes
const seconds = (since) => Math.round((Date.now() - since) / 1000);

// Sends a client everything that it needs to load the race again.
function sendWholeRace(room, seat) {
  const { map, track, title } = room.track;
  const here = room.seats.filter((one) => one === seat || (one.isHere && one.isOpen));
  const gone = room.seats.filter((one) => !here.includes(one) && one.finish !== undefined); // racers who have finished stay in the tables
  seat.isLoaded = false;
  seat.send('srt', {
    r_id: room.code,
    id: seat.id,
    jo: seat.jo,
    mp: room.size,
    a_p: here.length,
    st: 5,
    p_data: JSON.stringify([...here, ...gone].map((one) => playersData(one, one === seat))),
    bm: map,
    mn: title,
    ti: track,
    lc: room.event.laps,
    bp_id: room.beach,
  });
  for (const one of gone) seat.send('od', one.jo, here.length);
}

// Brings a client into a race that is already running.
function sendRunningRace(room, seat) {
  const sinceIntro = seconds(room.introAt);
  if (!seat.startedAt && sinceIntro < room.event.intro) {
    const start = room.goAt ?? room.introAt + countdown * 1000; // the start of the other racers, from which a late racer's time counts, too
    return seat.send('si', room.raceTime, sinceIntro + (start - Date.now()) / 1000, sinceIntro);
  }
  room.start(seat, false);
  if (seat.finish !== undefined) return seat.send('rcp', { r_time: room.timeLeft(seat), players: room.laps, p: room.pickupsLeft });
  // If the connection was lost at the finish line, place the car just behind it. Otherwise the car would cross the line
  // twice.
  if (seat.lapAt && seat.place?.at < seat.lapAt + 1000) Object.assign(seat.place, room.track.line.startOfLap(seat.lap));
  const left = Math.max(1, room.raceTime - seconds(seat.startedAt)); // the client calculates its start time from this
  seat.send('sr', room.raceTime, left, seat.lapTimes, { ...seat.resumeData, l_c: room.laps });
  room.after(5, () => room.showHurry(seat)); // by then, the client shows the race clock
  return undefined;
}

// Sends a client what it has missed during a lost connection: hits, pickups that were taken, and the state of the race.
function sendMissed(room, seat, told) {
  if (told >= status.racing) room.start(seat, false); // the client's own message about its start, "ic", may be lost
  for (const one of room.seats.filter((other) => other.isOpen)) seat.send('weapon_impact', one.jo, room.weapons.healthOf(one));
  for (const [jo, ...what] of room.takenFromAll) if (jo !== seat.jo) seat.send('pu', jo, ...what);
  room.showHurry(seat);
  if (told <= status.racing && seat.finish !== undefined) room.elimination?.tellVerdict(seat);
}

// Sends a client everything that it needs to continue after its connection was lost. `told` is the status that it has
// reported.
export function bringBack(room, seat, told) {
  const isLoading = told > status.waitingForRacers && told < status.waitingForIntro; // the client sends "cl" when it has finished loading
  if (room.state === 'LOBBY') return told < status.registered ? room.register(seat) : room.welcome(seat);
  if (isLoading) return undefined;
  if (told < status.racing && room.isTooLateFor(seat)) {
    room.leave(seat);
    return seat.send('cc', 'This race is over.');
  }
  if (room.state === 'DONE') return room.sendResult(seat);
  if (told <= status.waitingForRacers) return sendWholeRace(room, seat);
  if (room.state === 'LOADING') return undefined;
  for (const one of room.others(seat)) if (!one.isHere) room.showAway(seat, one);
  room.elimination?.announceTo(seat);
  return told === status.waitingForIntro ? sendRunningRace(room, seat) : sendMissed(room, seat, told);
}

// Among the cars are a police car and a motorbike. The motorbike is last in its lane, because all racers reach the first
// vehicle at the same time.
const special = { 3: { i: 20, l: 1 }, 4: { i: 12, l: 1 } };
const traffic = ({ event }) => Array.from({ length: event.traffic }, (_, i) => special[i] ?? { i: 1 + (i % 3), l: i % 2 });

async function carsLoadedData(room, seat) {
  const pos = room.state === 'RACING' ? await room.traffic(seat) : undefined;
  return {
    md: seat.missionsOf(room.missions),
    ach: toMeasure,
    tfd: { td: traffic(room), pos: pos ?? null },
    ...(room.pickups && { p_sync: room.pickups.placeFor(seat) }),
    wp: room.weapons.propertiesOf(seat),
    hl: room.weapons.health,
    spu: seat.selected,
  };
}

const takesPlace = (room, seat, text, distance) => {
  if (room.state !== 'RACING' || !seat.startedAt) return undefined;
  const place = readPlace(text);
  if (place) Object.assign(place, { at: Date.now(), distance: place.distance ?? distance / 1000 });
  const complaint = complaintAbout(place, seat, room);
  if (complaint) return complaint;
  if (seat.finish === undefined) follow(seat, place, room);
  seat.place = place;
  room.relayPlace(seat, text);
  return undefined;
};

export const answersOf = (room, seat) => ({
  lt: (values, reply) => {
    seat.pings += 1;
    reply(1);
  },
  td: (values, reply) => reply(1),
  ms: ([text], reply) => {
    seat.takeMissions(text, room.missions);
    reply(1);
  },
  ach: ([text]) => void Object.assign(seat.measured, readMeasured(text)),
  au: (values, reply) => reply(1),

  // ---- loading ----

  mf: ([code], reply) => {
    if (room.state === 'LOBBY' || code !== room.code) return 'a match that is not there';
    reply({ jo: seat.jo, is_nft: 0, bp_id: room.beach });
    room.sendRacers(seat);
    return undefined;
  },
  cl: async (values, reply) => {
    if (!room.weapons) return; // the race hasn't been found yet
    const data = await carsLoadedData(room, seat);
    reply(JSON.stringify(data));
    seat.isLoaded = true;
    room.comeBack(seat);
    if (room.state === 'LOADING') return void room.after(0.2, () => room.checkLoaded());
    bringBack(room, seat, status.waitingForIntro);
  },
  ic: () => room.start(seat, seat.isHere), // `isHere` is false if a lost connection has delayed this message

  // ---- racing ----

  up: ([text]) => (room.elimination ? 'a place of another mode' : takesPlace(room, seat, text)),
  upe: ([text, distance]) => (room.elimination ? takesPlace(room, seat, text, distance) : 'a place of another mode'),
  es: (scores) => seat.takeScores(scores),
  lc: ([lap, time], reply) => {
    if (lap < 2 || lap > Math.max(room.event.laps, seat.lap + 1) || lap > seat.lap + 1) return 'an impossible lap';
    reply(1);
    if (lap === seat.lap + 1) {
      seat.lap = lap;
      seat.lapAt = Date.now();
      seat.lapTimes.push(Math.round(time));
    }
    return undefined;
  },
  pu: ([kind, index, slot], reply) => {
    if (room.state !== 'RACING' || seat.isDone || !room.pickups?.take(seat, kind, slot)) return void reply(-1);
    reply(index);
    room.tellOthers(seat, 'pu', seat.jo, index, kind, slot);
    if (['Bomb', 'Key', 'Box'].includes(kind)) room.takenFromAll.push([seat.jo, index, kind, slot]);
  },
  pt: (values) => room.state === 'RACING' && void room.tellOthers(seat, 'pt', ...values),
  i_car_fx: (values) => room.state === 'RACING' && void room.tellOthers(seat, 'i_car_fx', seat.jo, ...values),
  weapon_emit: ([text], reply) => {
    const isFired = room.goAt && room.state === 'RACING' && !seat.isDone && seat.isHere && room.weapons.fire(seat);
    reply(JSON.stringify(room.weapons?.propertiesOf(seat) ?? {}));
    if (!isFired) return 'a shot without a round';
    room.tellOthers(seat, 'weapon_fired', seat.jo, text);
    return undefined;
  },
  weapon_impact: ([id]) => {
    const target = room.seats.find((one) => one.id === id);
    if (room.state === 'RACING' && seat.isHere && target) room.hit(seat, target);
  },
  // Sent to the sender, too, whose client shows the emoji only when it receives this message.
  emoji: ([id]) => (id >= 0 && id < emojis ? void room.tell('emoji', seat.jo, id) : 'an unknown emoji'),

  // ---- the end of the race; clients repeat these messages if the reply got lost ----

  rc: ([time, ...scores], reply) => {
    if (room.state === 'LOBBY' || room.state === 'LOADING' || room.elimination) return 'a finish before the race';
    if (seat.finish === undefined && room.state === 'RACING') {
      const counted = finishTimeOf(time, seat, room);
      if (counted === undefined) return 'an impossible finish';
      seat.takeScores(scores.slice(0, 3));
      seat.takeMissions(scores[3], room.missions);
      room.finish(seat, counted);
    }
    reply({ rcp: room.finishers, p: room.pickupsLeft });
    return undefined;
  },
  rt: (scores) => {
    if (room.state !== 'RACING' || seat.isDone) return;
    seat.isTimedOut = true;
    seat.takeScores(scores.slice(0, 3));
    seat.takeMissions(scores[3], room.missions);
    room.checkDone();
  },
  qt: (values, reply) => {
    if (room.isAllHome) room.end(); // the client then shows the result instead of leaving
    else room.leave(seat); // before the reply, because the menu then asks for the race's rewards
    reply(1);
  },

  // ---- after a lost connection ----

  ur: async ([told, wantsTraffic], reply) => {
    const cars = wantsTraffic && room.state === 'RACING' ? await room.traffic(seat) : undefined;
    seat.canHear = true;
    if (room.state !== 'RACING' || told >= status.waitingForIntro) room.comeBack(seat); // otherwise the racer comes back with "cl"
    reply({ d: room.state === 'LOBBY' ? [] : room.awayFor(seat), l_c: room.laps, ...(cars && { tfd: cars }) });
    bringBack(room, seat, told);
  },
});
