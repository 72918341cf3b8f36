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
//   POST /admin/account email=...   changes the account with this address, and any account created with it later, until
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
//   POST /admin/lines   delay=100 jitter=30 drop=0.1 cut=1 cutAt=sp silence=20 player=Ann   disturbs connections, see race/connectionFaults.mjs
//   POST /admin/hurry   seconds=5   shortens all current races to this remaining time
//   GET  /admin/rooms   lists the rooms and their racers
import { selectedCarOf } from './accounts.mjs';
import { parseAccountChange } from './accountChanges.mjs';
import { readForm, sendJson } from './endpoints.mjs';
import { addFault, recordedRequests, resetFaults } from './faults.mjs';
import { reportRace } from './finishedRaces.mjs';
import { HttpError } from './httpError.mjs';
import { botNames } from './race/bots.mjs';
import { addSampleFriends } from './race/sampleFriends.mjs';

// The functions that answer the calls above. They get the form and { accounts, races, request }. Those that return nothing
// are answered with {}.
const calls = {
  fault: addFault,
  reset: resetTestControls,
  requests: recordedRequests,
  echo: describeRequest,
  meet: waitForOtherClients,

  mails: sentMails,
  password: setNextPassword,
  forget: forgetAccounts,
  account: changeAccounts,
  friends: addFriends,
  chat: storedChat,

  driven: addFinishedRaces,
  race: changeEvents,
  tournament: rescheduleTournament,
  lines: disturbConnections,
  hurry: shortenRaces,
  rooms: describeRooms,
};

export async function handleAdminRequest(call, request, response, { accounts, races }) {
  const isLocal = ['127.0.0.1', '::1', '::ffff:127.0.0.1'].includes(request.socket.remoteAddress);
  if (!isLocal || !Object.hasOwn(calls, call)) throw new HttpError(404, 'there is no such call');
  const form = await readForm(request);
  const reply = await calls[call](form, { accounts, races, request });
  sendJson(response, reply ?? {});
}

// ---- faults and requests ----

function resetTestControls(form, { accounts, races }) {
  resetFaults();
  accounts.passwords.nextPassword = undefined;
  accounts.forgetAllPreparedChanges();
  races.events.reset();
  races.connectionFaults.reset();
}

function describeRequest(form, { request }) {
  return { headers: request.rawHeaders, form };
}

const waitingClients = new Map(); // name of the meeting -> callbacks

// Returns a promise that is fulfilled when `count` clients have called this with the same name.
function waitForOtherClients({ name = '', count = 2 }) {
  return new Promise((resolve) => {
    const callbacks = [...(waitingClients.get(name) ?? []), resolve];
    waitingClients.set(name, callbacks);
    if (callbacks.length < Number(count)) return;
    waitingClients.delete(name);
    for (const callback of callbacks) callback();
  });
}

// ---- accounts ----

function sentMails(form, { accounts }) {
  return accounts.passwords.mails;
}
function setNextPassword({ value }, { accounts }) {
  accounts.passwords.nextPassword = value;
}

function forgetAccounts({ email = '' }, { accounts }) {
  accounts.passwords.resetLimits(email);
  accounts.forgetPreparedChanges(email);
  for (const account of accounts.filter((account) => account.email === email)) accounts.remove(account);
}

function changeAccounts({ email = '', name, ...fields }, { accounts }) {
  const changes = Object.entries(fields).map(([field, text]) => parseAccountChange(field, text, accounts));
  const applyChanges = (account) => {
    for (const change of changes) change(account);
  };
  if (name === undefined) accounts.changeCurrentAndFuture(email, applyChanges);
  else accounts.changeMatching((account) => account.nickname === name, applyChanges);
}

function addFriends({ name, count = 0, messages = 0 }, { accounts, races }) {
  addSampleFriends(accounts, races.friends.relations, { name, friendCount: Number(count), messageCount: Number(messages) });
}
function storedChat({ name, friend }, { accounts, races }) {
  const account = accounts.findByNickname(name);
  return account && races.friends.storedChat(account, Number(friend));
}

// ---- races ----

function addFinishedRaces({ name, places: ranks = '', event = 1, mode = 1, rivals: rivalCount }, { accounts }) {
  const race = { event: Number(event), mode: Number(mode) };
  for (const account of accounts.filter(({ nickname }) => nickname === name)) {
    for (const rank of ranks.split(',').filter(Boolean)) addFinishedRace(account, { ...race, rank: Number(rank) });
    accounts.save(account);
  }
  if (rivalCount !== undefined) replaceRivals(accounts, Number(rivalCount), race);
}

// Adds a race to an account, as if the player had just driven it.
function addFinishedRace(account, { event, mode, rank }) {
  selectedCarOf(account).races_held += 1;
  reportRace(account, { event, mode, rank, racerCount: 5 });
}

const rivalNames = ['Łukasz', 'さくら', 'محمد', '<b>Zoe</b>', 'WWWWWWWWWWWWWWW'];

// Creates players for the leaderboards. They replace those of an earlier call.
function replaceRivals(accounts, count, race) {
  for (const account of accounts.filter(({ email }) => email.startsWith('rival.'))) accounts.remove(account);
  for (let i = 0; i < count; i += 1) {
    const number = i + 1;
    const account = accounts.create({ email: `rival.${number}@zento.example` });
    account.nickname = rivalNames[i] ?? botNames[i % botNames.length];
    account.rating = i * 50;
    const winCount = number;
    for (let win = 0; win < winCount; win += 1) addFinishedRace(account, { ...race, rank: 1 });
    accounts.save(account);
  }
}

function changeEvents(form, { races }) {
  races.events.change(form);
}
function rescheduleTournament({ event, startsIn = 0, lasts = 60 }, { races }) {
  races.tournaments.reschedule(event, Number(startsIn), lasts);
}
function disturbConnections(form, { races }) {
  races.connectionFaults.change(form);
}
function shortenRaces({ seconds = 5 }, { races }) {
  const runningRaces = [...races.rooms].filter((room) => room.state === 'RACING');
  for (const room of runningRaces) room.clock.shorten(Number(seconds));
}
function describeRooms(form, { races }) {
  return [...races.rooms].map((room) => room.summary);
}
