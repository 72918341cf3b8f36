// Test controls: they cause faults on purpose, set up accounts and races, and list the requests received. Only callers on
// this machine can use them.
//
// Faults and requests
//   POST /admin/fault   path=/content/   applies to requests whose path starts with this text
//                       times=1          number of requests that are affected; 0: all from now on
//                       delay=MS         delays the reply
//                       bytesPerSecond=N sends the body slowly
//                       status=503       replies with this HTTP status
//                       cutAfter=N       closes the connection after N bytes of the body
//                       corrupt=1        inverts the first byte of the body
//                       reply={...}      skips the endpoint and replies with these members, for example
//                                        {"status":"E","msg":"..."} or {"app_config":{"m":"Y","m_t":60}}
//   POST /admin/reset   removes all faults, recorded requests, prepared changes to accounts, and changes to races and connections
//   GET  /admin/requests  lists the requests received: [{ method, path, range }, ...]
//   POST /admin/echo    returns the request: { headers: [name, value, ...], form: { ... } }
//   POST /admin/meet    name=grid count=2   replies when this many clients have called it, so that clients can wait for each other
//
// Accounts
//   GET  /admin/mails   lists the one-time passwords that a real server would have mailed: [{ to, password }, ...]
//   POST /admin/password  value=123456   sets all one-time passwords until /admin/reset, for scripts that can't read mails
//   POST /admin/forget  email=...   deletes the account, so that a script can register it again; without an address, deletes all guests
//   POST /admin/account email=...   changes the account with this address, and any account registered with it later, until
//                                   /admin/forget or /admin/reset. Without an address, changes guests. With name=Ann,
//                                   changes only existing accounts with that nickname. Fields:
//                       zc=5000 li=20 earnedQp=3 marketQp=2 level=7
//                       referralCode=FRIENDLY
//                       xp=495           experience points; each level takes 500
//                       onboarding=Y     the player still has to drive their first race
//                       trainings=3      number of training races won; the next one is on the fourth track
//                       story=[[3,0]]    stars for each level of each chapter
//                       device=tablet    the account is in use on this device
//                       cars=3           number of sample cars, or a list of their members: [{"b_car_id":2},{}]. Selects the first car.
//                       cards.ib=0       number of power-up cards of this kind
//                       daily=3          number of daily gifts claimed this week, the last one yesterday; daily=[3,2]: two days ago
//                       done.races=3     adds races driven today; also wins, podiums and the other tallies of progress.mjs
//                       slot=0           slot at which the spin wheel stops next
//                       messages=3       number of inbox messages, or a list of their members
//                       results=30       number of past multiplayer races
//                       winnings=30      number of past tournament prizes
//                       rating=700       rank rating
//                       strength=0.3     skill of the computer opponents that the player gets, see race/bots.mjs
//                       blueprints=5     blueprint cards for the model of the selected car
//                       car.body.c=#00AAFF car.spoil=2 car.accr.2=7 car.upgr_visualization={"trails":1}
//                                        any member of the selected car's record
//   POST /admin/friends name=Ann count=500 messages=2000   adds friends, and a chat with the first of them
//   POST /admin/chat    name=Ann friend=12   returns the chat with player 12 as Ann's client has stored it
//
// Races
//   POST /admin/driven  name=Ann places=1,2 event=1 mode=1   adds finished races with these ranks, as if driven now.
//                       rivals=30: also creates 30 players for the leaderboards; the first has won one race, the second two, and so on.
//                       They replace the rivals of an earlier call.
//   POST /admin/race    event=1 size=3 bots=0 wait=30 map=CITY_NOON track=0_1 laps=1 time=120 mode=5 ...   changes the settings
//                       of future rooms, see race/events.mjs; without `event`, for all events
//   POST /admin/tournament event=7 startsIn=20 lasts=60   sets when the tournament starts next, in seconds
//   POST /admin/lines   delay=100 jitter=30 drop=0.1 cut=1 cutAt=sp silence=20 player=Ann   disturbs connections, see race/lines.mjs
//   POST /admin/hurry   seconds=5   shortens all current races to this remaining time
//   GET  /admin/rooms   lists the rooms and their racers
import { Transform } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { selectedCarOf } from './accounts.mjs';
import { cardNames, cardsOf } from './cards.mjs';
import { makeCar, tune } from './cars.mjs';
import { gaveDays } from './dailyRewards.mjs';
import { raceDriven } from './driven.mjs';
import { readForm, sendJson } from './endpoints.mjs';
import { messageOf } from './inbox.mjs';
import { ratingFor } from './leagues.mjs';
import { places } from './places.mjs';
import { addTally } from './progress.mjs';
import { botNames } from './race/bots.mjs';
import { befriendSamples } from './race/sampleFriends.mjs';
import { merge } from './records.mjs';
import { stopNextAt } from './wheel.mjs';

const mostRequests = 1000;
let faults = [];
let requests = [];
const meetings = new Map(); // name -> callbacks of the clients that are waiting

const isNumber = (value) => typeof value === 'number';
const rivalNames = ['Łukasz', 'さくら', 'محمد', '<b>Zoe</b>', 'WWWWWWWWWWWWWWW'];
const sampleMessage = (i) => messageOf({ id: i + 1, title: `Message ${i + 1}`, desc: 'Thank you for racing with us.' });
const hour = 3600_000; // milliseconds
const sampleRace = (i) => {
  const [place, isHome] = [1 + ((i * 3) % 5), i % 7 !== 0];
  return { event: 1, mode: [1, 5, 6, 2][i % 4], track: places[i % places.length].title, place, time: isHome ? 90 + i : null, zc: isHome ? 300 - place * 50 : 0, rated: ratingFor(place, isHome, i * 10), rating: i * 10 };
};
const samples = {
  results: (count) => Array.from({ length: count }, (_, i) => ({ ...sampleRace(i), at: Date.now() - hour * (count - i) })),
  winnings: (count) => Array.from({ length: count }, (_, i) => ({ rank: 1 + (i % 9), title: 'CITY CUP', points: 90 - (i % 9) * 7, zc: 3000 - (i % 9) * 300, at: Date.now() - 24 * hour * (count - i) })),
};
const listOf = (value) => (isNumber(value) ? Array.from({ length: value }, () => ({})) : value);

// Returns the function that applies one field of /admin/account to an account.
function changeOf(name, text, accounts) {
  let value = text;
  try {
    value = JSON.parse(text);
  } catch {} // plain text
  const [what, ...path] = name.split('.');
  if (what === 'car' && path.length)
    return (account) => {
      const car = selectedCarOf(account);
      setMember(car, path, text, value);
      if (path[0] !== 'attr') tune(car); // recalculate the car's values, since its model may have changed
    };
  if (what === 'cards' && cardNames.includes(path[0]) && isNumber(value)) return (account) => (account.cards = { ...cardsOf(account), [path[0]]: value });
  if (['zc', 'li', 'earnedQp', 'marketQp'].includes(name) && isNumber(value)) return ({ balances }) => (balances[name] = value);
  if (name === 'referralCode') return (account) => (account.referralCode = text);
  if (name === 'device') return (account) => accounts.login(account, text, true);
  if (name === 'onboarding' && ['Y', 'N'].includes(text)) return (account) => (account.onboarding = text);
  if (name === 'trainings' && isNumber(value)) return (account) => (account.trainings = { driven: value, won: value });
  if (name === 'story' && Array.isArray(value)) return (account) => (account.story = value);
  if (['level', 'xp'].includes(name) && isNumber(value)) return (account) => (account[name] = value);
  if (name === 'blueprints' && isNumber(value)) return (account) => (account.blueprints = { ...account.blueprints, [selectedCarOf(account).b_car_id]: value });
  if (what === 'done' && isNumber(value)) return (account) => addTally(account, path[0], value);
  if (name === 'slot' && isNumber(value)) return (account) => stopNextAt(account, value);
  if (name === 'daily') return (account) => gaveDays(account, ...[value].flat());
  const list = listOf(value);
  if (Object.hasOwn(samples, name) && isNumber(value)) return (account) => (account[name] = samples[name](value));
  if (['rating', 'strength'].includes(name) && isNumber(value)) return (account) => (account[name] = value);
  if (name === 'messages' && Array.isArray(list)) return (account) => (account.messages = list.map((one, i) => merge(sampleMessage(i), one)));
  if (name === 'cars' && Array.isArray(list) && list.length)
    return (account) => {
      account.cars = list.map((members, i) => makeCar({ unit_id: `u-${account.id}-${i}`, ...members }));
      account.selectedCar = account.cars[0].unit_id;
    };
  throw Object.assign(new Error(`an account cannot have ${name}=${text}`), { status: 400 });
}

function setMember(record, path, text, value) {
  const key = path.at(-1);
  for (const part of path.slice(0, -1)) record = Object.hasOwn(record, part) ? record[part] : (record[part] = {});
  merge(record, { [key]: typeof record[key] === 'string' ? text : value }); // a number plate "123" stays text
}

const calls = {
  async fault(request) {
    const { path = '/', times = 1, reply, ...what } = await readForm(request);
    faults.push({ path, left: Number(times) || Infinity, reply: reply && JSON.parse(reply), ...Object.fromEntries(Object.entries(what).map(([key, value]) => [key, Number(value)])) });
    return {};
  },
  reset(request, { accounts, races }) {
    faults = [];
    requests = [];
    accounts.nextPassword = undefined;
    accounts.forgetPrepared();
    races.events.reset();
    races.lines.reset();
    return {};
  },
  async race(request, { races }) {
    races.events.change(await readForm(request));
    return {};
  },
  async tournament(request, { races }) {
    const { event, startsIn = 0, lasts = 60 } = await readForm(request);
    races.tournaments.reschedule(event, Number(startsIn), lasts);
    return {};
  },
  async lines(request, { races }) {
    races.lines.change(await readForm(request));
    return {};
  },
  async friends(request, { accounts, races }) {
    const { name, count = 0, messages = 0 } = await readForm(request);
    befriendSamples(accounts, races.friends.relations, name, Number(count), Number(messages));
    return {};
  },
  async chat(request, { accounts, races }) {
    const { name, friend } = await readForm(request);
    const account = accounts.find((one) => one.nickname === name);
    return (account && (await races.friends.heldChat(account, Number(friend)))) ?? {};
  },
  async hurry(request, { races }) {
    const { seconds = 5 } = await readForm(request);
    for (const room of races.rooms) if (room.state === 'RACING') room.hurryUp(Number(seconds));
    return {};
  },
  async meet(request) {
    const { name = '', count = 2 } = await readForm(request);
    return new Promise((resolve) => {
      const waiting = [...(meetings.get(name) ?? []), resolve];
      meetings.set(name, waiting);
      if (waiting.length < Number(count)) return;
      meetings.delete(name);
      for (const go of waiting) go({});
    });
  },
  rooms: (request, { races }) => [...races.rooms].map((room) => room.summary),
  password: async (request, { accounts }) => {
    accounts.nextPassword = (await readForm(request)).value;
    return {};
  },
  async forget(request, { accounts }) {
    const { email = '' } = await readForm(request);
    accounts.forgetTries(email);
    accounts.forgetPrepared(email);
    for (let account; (account = accounts.find((one) => one.email === email)); ) accounts.remove(account);
    return {};
  },
  async account(request, { accounts }) {
    const { email = '', name, ...fields } = await readForm(request);
    const changes = Object.entries(fields).map(([field, text]) => changeOf(field, text, accounts));
    const change = (account) => changes.forEach((one) => one(account));
    if (name === undefined) accounts.prepare(email, change);
    else accounts.change((account) => account.nickname === name, change);
    return {};
  },
  async driven(request, { accounts }) {
    const { name, places = '', event = 1, mode = 1, rivals } = await readForm(request);
    const drive = (account, place) => {
      selectedCarOf(account).races_held += 1;
      raceDriven(account, { event: Number(event), mode: Number(mode), place, racers: 5 });
    };
    for (const account of accounts.filter(({ nickname }) => nickname === name)) {
      for (const place of places.split(',').filter(Boolean)) drive(account, Number(place));
      accounts.save(account);
    }
    if (rivals !== undefined) for (const account of accounts.filter(({ email }) => email.startsWith('rival.'))) accounts.remove(account);
    for (let i = 0; i < Number(rivals ?? 0); i += 1) {
      const account = accounts.create({ email: `rival.${i + 1}@zento.example` });
      Object.assign(account, { nickname: rivalNames[i] ?? botNames[i % botNames.length], rating: i * 50 });
      for (let race = 0; race <= i; race += 1) drive(account, 1);
      accounts.save(account);
    }
    return {};
  },
  requests: () => requests,
  mails: (request, { accounts }) => accounts.mails,
  echo: async (request) => ({ headers: request.rawHeaders, form: await readForm(request) }),
};

export async function answerAdmin(call, request, response, context) {
  const isLocal = ['127.0.0.1', '::1', '::ffff:127.0.0.1'].includes(request.socket.remoteAddress);
  if (!isLocal || !Object.hasOwn(calls, call)) throw Object.assign(new Error('there is no such call'), { status: 404 });
  sendJson(response, await calls[call](request, context));
}

// Applies the faults that are set for this request. Returns true if the request has been answered.
export async function meddle(path, request, response) {
  requests.push({ method: request.method, path, range: request.headers.range });
  if (requests.length > mostRequests) requests.shift();
  const fault = faults.find((one) => path.startsWith(one.path));
  if (!fault) return false;
  if (--fault.left <= 0) faults = faults.filter((one) => one !== fault);
  if (fault.delay) await sleep(fault.delay);
  if (fault.status) {
    response.writeHead(fault.status, { 'Content-Type': 'text/plain' }).end('refused on purpose');
    return true;
  }
  request.replyOnPurpose = fault.reply;
  if (fault.bytesPerSecond || fault.cutAfter !== undefined || fault.corrupt) distort(response, fault);
  return false;
}

// Filters the response so that it is sent slowly, cut off or with a wrong first byte.
function distort(response, { bytesPerSecond, cutAfter = Infinity, corrupt }) {
  const write = response.write.bind(response);
  const end = response.end.bind(response);
  let sent = 0;
  const filter = new Transform({
    async transform(chunk, encoding, done) {
      const piece = Buffer.from(chunk);
      if (corrupt && sent === 0) piece[0] ^= 0xff;
      const step = bytesPerSecond ? Math.max(1, Math.ceil(bytesPerSecond / 50)) : piece.length;
      for (let i = 0; i < piece.length && !response.destroyed; i += step) {
        const part = piece.subarray(i, i + step);
        if (sent + part.length > cutAfter) {
          write(part.subarray(0, cutAfter - sent), () => response.socket?.destroySoon());
          return;
        }
        write(part);
        sent += part.length;
        if (bytesPerSecond) await sleep(20);
      }
      done();
    },
    flush(done) {
      end();
      done();
    },
  });
  filter.resume();
  response.on('close', () => filter.destroy());
  response.write = (chunk, encoding, done) => filter.write(chunk, encoding, done);
  response.end = (chunk) => {
    filter.end(chunk);
    return response;
  };
  filter.on('drain', () => response.emit('drain'));
}
