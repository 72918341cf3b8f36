// The messages between clients and the race server: which arguments they have, and how positions and racers are written
// in them.
import { badgeOf } from '../cars.mjs';
import { pictureOf } from '../profile.mjs';

const integer = (value) => Number.isInteger(value) && Math.abs(value) < 2 ** 31;
const number = (value) => typeof value === 'number' && Number.isFinite(value);
const flag = (value) => typeof value === 'boolean';
// half of a surrogate pair isn't valid text
const words = (most) => (value) => typeof value === 'string' && value.length <= most && !/\p{Surrogate}/u.test(value);
const text = (most) => (value) => value === null || words(most)(value);

// The type of each argument, by message.
const race = {
  lt: [integer],
  gr: [number, integer],
  ur: [integer, flag],
  mf: [text(40)],
  td: [number],
  cl: [flag],
  ic: [flag],
  up: [text(200)],
  upe: [text(200), number],
  es: [number, number, number, integer, number, number],
  lc: [integer, number],
  pu: [text(30), integer, integer],
  pt: [integer, integer, number],
  i_car_fx: [integer, integer],
  emoji: [integer],
  weapon_emit: [text(2000)],
  weapon_impact: [text(60)],
  ms: [text(20_000)],
  ach: [text(5000)],
  rc: [number, number, number, number, text(20_000)],
  rt: [number, number, number, text(20_000)],
  qt: [integer],
  au: [integer, text(2000)],
  gm: [integer, text(2000)],
  cc: [integer],
};
const player = integer; // player number
const room = text(40);
const friends = {
  ...Object.fromEntries(['get_frds', 'mm_friends', 'find_players', 'mm_find_players', 'blocklist', 'friend_request', 'notifications'].map((list) => [list, [integer]])),
  search: [integer, words(60)],
  chat: [player, integer],
  send_msg: [player, words(500)],
  ...Object.fromEntries(['request', 'accept', 'cancel', 'remove', 'block', 'unblock', 'view_details'].map((event) => [event, [player]])),
  invite: [player, room, integer],
  join: [room],
  invite_reject: [room],
  report_player: [words(2000)],
  view_details_report: [words(60)],
};
export const forms = { race, friends };
const mostMessages = 120; // per second

// Checks the messages from a client, and passes them to `answers[event](values, reply)`. Invalid messages are ignored.
// Each kind of error is logged once.
export function listen(socket, name, answers, known = forms.race) {
  const told = new Set();
  const refuse = (what) => {
    if (told.size < 20 && !told.has(what)) console.log(`race: ${name}: ${what}; left out`);
    told.add(what);
  };
  let second = 0;
  let count = 0;
  socket.on('error', () => {}); // a client may send a message with this name, which must not throw
  socket.onAny((event, ...values) => {
    const now = Math.floor(Date.now() / 1000);
    if (now !== second) [second, count] = [now, 0];
    if ((count += 1) > mostMessages) return refuse('too many messages');
    const reply = typeof values.at(-1) === 'function' ? values.pop() : () => {};
    const form = Object.hasOwn(known, event) ? known[event] : undefined;
    if (!form) return refuse('an unknown message');
    if (values.length !== form.length || !form.every((fits, i) => fits(values[i]))) {
      if (known === forms.friends) reply(); // an empty reply means no for all requests to the friends server
      return refuse(`a malformed "${event}"`);
    }
    const report = (error) => console.error(`race: ${name}: "${event}":`, error);
    try {
      const complaint = answers[event]?.(values, reply);
      if (complaint instanceof Promise) complaint.catch(report);
      else if (typeof complaint === 'string') refuse(complaint);
    } catch (error) {
      report(error);
    }
  });
}

// ---- a car's position ----

const whole = '-?\\d{1,8}';
const vector = `${whole},${whole},${whole}`;
const placeForm = new RegExp(`^\\d{1,3}\\|${vector}\\|${vector}(\\|${whole}){6}(\\|-?\\d+(\\.\\d+)?([eE][-+]?\\d{1,2})?)?$`);

// Reads { jo, position, rotation, speed, trackPoint, ping, lap, distance } in metres, degrees, km/h and milliseconds.
// Returns undefined if the record is malformed.
export function readPlace(record) {
  if (typeof record !== 'string' || !placeForm.test(record)) return undefined;
  const [jo, position, rotation, speed, trackPoint, , ping, lap, , distance] = record.split('|');
  const vectorOf = (part) => part.split(',').map((value) => value / 1000);
  return { jo: Number(jo), position: vectorOf(position), rotation: vectorOf(rotation), speed: Number(speed), trackPoint: Number(trackPoint), ping: Math.max(0, Number(ping)), lap: Number(lap), distance: distance === undefined ? undefined : distance / 1000 };
}

const thousandths = (values) => values.map((value) => Math.trunc(value * 1000)).join(',');
export const writePlace = ({ jo, position, rotation, speed, trackPoint, checkPoint, ping, lap, isHome, distance }) =>
  [jo, thousandths(position), thousandths(rotation), Math.trunc(speed), trackPoint, checkPoint, ping, lap, isHome ? 1 : 0]
    .concat(distance === undefined ? [] : [Math.round(distance * 10_000) / 10])
    .join('|');

// Writes the position for a racer who returns to the race, in metres and degrees.
export const placeToResume = ({ jo, position, rotation, speed, trackPoint }) => [jo, position.join(','), rotation.join(','), speed, trackPoint, trackPoint].join('|');

// ---- laps and racers ----

export const lapData = (seat) => ({ jo: seat.jo, l_c: seat.lap, rc_t: seat.finish ?? 0 });

export const playersData = (seat, isOwn) => ({
  n: seat.name,
  id: seat.id,
  jo: seat.jo,
  car: seat.car,
  is_nft: 0,
  batch_id: badgeOf(seat.car),
  l_c: seat.lap,
  rc_t: seat.finish ?? 0,
  i_p: isOwn ? 1 : 0,
  p_user: seat.isPremium,
  ch_quit: false,
  pic_url: pictureOf(seat.car),
});
