// The messages between clients and the race server, and those of the friends server. The client defines their names in
// RaceServerEvents.h, and most of their contents in RaceRecords.h.

// The messages that the race server sends.
export const toClient = {
  // ---- before the race ----
  refused: 'error', // the player can't race; contains the reason
  roomClosed: 're', // the private room can't be joined; contains the reason
  joinedRoom: 'rg', // the player is in a room; the client has to answer
  roomCode: 'pr', // the code of the private room that the player has created
  newHost: 'hst_chned',
  playersInRoom: 'mt',
  raceFound: 'mf',
  racer: 'sp', // a racer and their car
  intro: 'si', // all racers have loaded the track, so the intro begins

  // ---- during the race ----
  opponentStarted: 'osr',
  carState: 'up',
  carStateInElimination: 'upe', // the same, with the distances of all cars
  nextElimination: 'set', // when the next racer is eliminated
  timeReduced: 'rtr', // less time is left, because a player has finished
  pickupTaken: 'pu',
  policeTarget: 'pt',
  carEffect: 'i_car_fx',
  emoji: 'emoji',
  weaponFired: 'weapon_fired',
  weaponImpact: 'weapon_impact', // the new health of a car
  respawn: 'respawn', // a destroyed car gets its health back
  trafficRequest: 'tfd', // asks for the positions of the traffic

  // ---- the end of the race ----
  opponentFinished: 'rc',
  eliminationOver: 'erc', // the player is eliminated, or has won the elimination race
  result: 'fr',
  raceClosed: 'cc', // the race has ended for the player; contains the reason

  // ---- after a lost connection ----
  opponentDisconnected: 'od',
  opponentReconnected: 'or',
  wholeRace: 'srt', // everything that the client needs to load the race again
  runningRace: 'sr', // the state of a race that is already running
  finishedRace: 'rcp', // the state of a race that the player has already finished
};

// What a client is doing, as it reports after a lost connection. These are some of the client's `MultiplayerScreenStatus`
// values. They grow from the connection to the finish.
export const clientStatus = { connected: 2, inLobby: 3, waitingForRacers: 5, waitingForIntro: 9, racing: 11 };

// Seconds between two reports of the scores by a client
export const extraScoreInterval = 5;

// The tabs of the client's friends screen that a notification can open.
export const friendsTabs = { friends: 0, notifications: 2, chat: 3 };

// ---- the messages that clients send, with the type of each argument ----

// A type is a function that returns true if a value is valid.
const integer = (value) => Number.isInteger(value) && Math.abs(value) < 2 ** 31;
const number = (value) => typeof value === 'number' && Number.isFinite(value);
const boolean = (value) => typeof value === 'boolean';
const hasHalfCharacter = (value) => /\p{Surrogate}/u.test(value); // half of a surrogate pair isn't valid text
const text = (maxLength) => (value) => typeof value === 'string' && value.length <= maxLength && !hasHalfCharacter(value);
const textOrNull = (maxLength) => (value) => value === null || text(maxLength)(value);

export const racerMessageTypes = {
  lt: [integer], // a ping
  gr: [number, integer], // asks to join a race; contains the average ping and the event
  ur: [integer, boolean], // has reconnected; contains its status, and true if it needs the positions of the traffic
  mf: [textOrNull(40)], // confirms the race with this room code
  td: [number], // how much of the track is downloaded, in per cent
  cl: [boolean], // has loaded the track and the cars
  ic: [boolean], // the countdown is over
  up: [textOrNull(200)], // the state of the player's car, see carState.mjs
  upe: [textOrNull(200), number], // the same in an elimination; also contains the distance driven
  es: [number, number, number, integer, number, number], // scores, track point and damage
  lc: [integer, number], // has begun this lap, with the time of the previous one in seconds
  pu: [textOrNull(30), integer, integer], // has taken a pickup
  pt: [integer, integer, number], // a police car chases a racer
  i_car_fx: [integer, integer], // invisibility, flames or nitrous
  emoji: [integer],
  weapon_emit: [textOrNull(2000)], // has fired
  weapon_impact: [textOrNull(60)], // has hit the racer with this id
  ms: [textOrNull(20_000)], // progress in the missions
  ach: [textOrNull(5000)], // counts for the achievements
  rc: [number, number, number, number, textOrNull(20_000)], // has finished; contains the time, three scores and the missions
  rt: [number, number, number, textOrNull(20_000)], // has run out of time; contains three scores and the missions
  qt: [integer], // leaves without waiting for the result
  au: [integer, textOrNull(2000)], // has used an ability
  gm: [integer, textOrNull(2000)], // any text
  cc: [integer], // the connection to an opponent was closed
};

const listStart = integer; // index of the first entry that the client wants
const playerNumber = integer;
const roomCode = textOrNull(40);

export const friendsMessageTypes = {
  get_frds: [listStart],
  mm_friends: [listStart],
  find_players: [listStart],
  mm_find_players: [listStart],
  blocklist: [listStart],
  friend_request: [listStart],
  notifications: [listStart],
  search: [listStart, text(60)],
  chat: [playerNumber, listStart],
  send_msg: [playerNumber, text(500)],
  request: [playerNumber],
  accept: [playerNumber],
  cancel: [playerNumber],
  remove: [playerNumber],
  block: [playerNumber],
  unblock: [playerNumber],
  view_details: [playerNumber],
  invite: [playerNumber, roomCode, integer],
  join: [roomCode],
  invite_reject: [roomCode],
  report_player: [text(2000)],
  view_details_report: [text(60)],
};

// ---- receiving messages ----

const maxMessagesPerSecond = 120;
const maxReasonsLogged = 20; // per connection

// A handler throws this if it rejects a message. The text says what was wrong.
export class InvalidMessage extends Error {}

// Passes the messages from a client to `handlers[event](values, reply)` if their arguments are valid. Other messages are
// ignored, and each reason is logged once.
export function listen(socket, playerName, handlers, messageTypes = racerMessageTypes) {
  const loggedReasons = new Set();
  const reject = (reason) => {
    if (loggedReasons.size < maxReasonsLogged && !loggedReasons.has(reason)) console.log(`race: ${playerName}: ${reason}; left out`);
    loggedReasons.add(reason);
  };
  const report = (event, error) => {
    if (error instanceof InvalidMessage) reject(error.message);
    else console.error(`race: ${playerName}: "${event}":`, error);
  };

  let currentSecond = 0;
  let messagesThisSecond = 0;
  const countMessage = () => {
    const second = Math.floor(Date.now() / 1000);
    if (second !== currentSecond) messagesThisSecond = 0;
    currentSecond = second;
    messagesThisSecond += 1;
  };

  socket.on('error', () => {}); // a client may send a message with this name, which must not throw
  socket.onAny((event, ...values) => {
    countMessage();
    if (messagesThisSecond > maxMessagesPerSecond) {
      reject('too many messages');
      return;
    }
    const reply = typeof values.at(-1) === 'function' ? values.pop() : () => {};
    const types = Object.hasOwn(messageTypes, event) ? messageTypes[event] : undefined;
    if (!types) {
      reject('an unknown message');
      return;
    }
    const isValid = values.length === types.length && types.every((fits, i) => fits(values[i]));
    if (!isValid) {
      if (messageTypes === friendsMessageTypes) reply(); // an empty reply means no for all requests to the friends server
      reject(`a malformed "${event}"`);
      return;
    }
    try {
      const handled = handlers[event]?.(values, reply);
      if (handled instanceof Promise) handled.catch((error) => report(event, error));
    } catch (error) {
      report(event, error);
    }
  });
}
