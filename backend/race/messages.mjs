// The messages between clients and the race server, and those of the friends server. The client defines the names of the
// race server's messages in RaceServerEvents.h, and most of their contents in RaceRecords.h.

// The messages that the race server sends.
export const toClient = {
  // ---- before the race ----
  refused: 'error', // the player can't race; contains the reason, or a bet that they have to accept first
  roomClosed: 're', // the private room can't be joined; contains the reason
  joinedRoom: 'rg', // the player is in a room; the client has to answer
  roomCode: 'pr', // the code of the private room that the player has created
  newHost: 'hst_chned',
  playersInRoom: 'mt',
  raceFound: 'mf',
  racer: 'sp', // a racer and their car
  intro: 'si', // all connected racers have loaded the track, so the intro begins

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
const isInteger = (value) => Number.isInteger(value) && Math.abs(value) < 2 ** 31;
const isNumber = (value) => typeof value === 'number' && Number.isFinite(value);
const isBoolean = (value) => typeof value === 'boolean';
const hasHalfCharacter = (value) => /\p{Surrogate}/u.test(value); // half of a surrogate pair isn't valid text
const isTextUpTo = (maxLength) => (value) =>
  typeof value === 'string' && value.length <= maxLength && !hasHalfCharacter(value);
const isNullOrTextUpTo = (maxLength) => (value) => value === null || isTextUpTo(maxLength)(value);
const isMissionReport = isNullOrTextUpTo(20_000); // see measured.mjs

export const racerMessageTypes = {
  lt: [isInteger], // a ping
  gr: [isNumber, isInteger], // asks to join a race; contains the average ping and the event
  ur: [isInteger, isBoolean], // has reconnected; contains its status, and true if it needs the positions of the traffic
  mf: [isNullOrTextUpTo(40)], // confirms the race with this room code
  td: [isNumber], // how much of the track is downloaded, in per cent
  cl: [isBoolean], // has loaded the track and the cars
  ic: [isBoolean], // the countdown is over
  up: [isNullOrTextUpTo(200)], // the state of the player's car, see carState.mjs
  upe: [isNullOrTextUpTo(200), isNumber], // the same in an elimination; also contains the distance driven
  es: [isNumber, isNumber, isNumber, isInteger, isNumber, isNumber], // scores, track point and damage
  lc: [isInteger, isNumber], // has begun this lap, with the time of the previous one in seconds
  pu: [isNullOrTextUpTo(30), isInteger, isInteger], // has taken a pickup
  pt: [isInteger, isInteger, isNumber], // a police car chases a racer
  i_car_fx: [isInteger, isInteger], // invisibility, flames or nitrous
  emoji: [isInteger],
  weapon_emit: [isNullOrTextUpTo(2000)], // has fired
  weapon_impact: [isNullOrTextUpTo(60)], // has hit the racer with this id
  ms: [isMissionReport], // progress in the missions
  ach: [isNullOrTextUpTo(5000)], // counts for the achievements
  rc: [isNumber, isNumber, isNumber, isNumber, isMissionReport], // has finished; contains the time, three scores and the missions
  rt: [isNumber, isNumber, isNumber, isMissionReport], // has run out of time; contains three scores and the missions
  qt: [isInteger], // leaves without waiting for the result
  au: [isInteger, isNullOrTextUpTo(2000)], // has used an ability
  gm: [isInteger, isNullOrTextUpTo(2000)], // any text
  cc: [isInteger], // the connection to an opponent was closed
};

const isListStart = isInteger; // index of the first entry that the client wants
const isPlayerNumber = isInteger;
const isRoomCode = isNullOrTextUpTo(40);

export const friendsMessageTypes = {
  get_frds: [isListStart],
  mm_friends: [isListStart],
  find_players: [isListStart],
  mm_find_players: [isListStart],
  blocklist: [isListStart],
  friend_request: [isListStart],
  notifications: [isListStart],
  search: [isListStart, isTextUpTo(60)],
  chat: [isPlayerNumber, isListStart],
  send_msg: [isPlayerNumber, isTextUpTo(500)],
  request: [isPlayerNumber],
  accept: [isPlayerNumber],
  cancel: [isPlayerNumber],
  remove: [isPlayerNumber],
  block: [isPlayerNumber],
  unblock: [isPlayerNumber],
  view_details: [isPlayerNumber],
  invite: [isPlayerNumber, isRoomCode, isInteger],
  join: [isRoomCode],
  invite_reject: [isRoomCode],
  report_player: [isTextUpTo(2000)],
  view_details_report: [isTextUpTo(60)],
};

// ---- receiving messages ----

const maxMessagesPerSecond = 120;
const maxReasonsLogged = 20; // per connection

// A handler throws this if it rejects a message. The text says what was wrong.
export class InvalidMessage extends Error {}

// Passes the messages from a client to `handlers[event](values, reply)` if their arguments are valid. Other messages are
// ignored, and each reason is logged once.
export function handleMessages(socket, playerName, handlers, messageTypes = racerMessageTypes) {
  const throwIfTooMany = makeRateLimiter();
  const logError = makeErrorLogger(playerName);
  const handleMessage = async (event, values) => {
    try {
      throwIfTooMany();
      const reply = typeof values.at(-1) === 'function' ? values.pop() : () => {};
      refuseIfInvalid(event, values, reply, messageTypes);
      await handlers[event]?.(values, reply);
    } catch (error) {
      logError(event, error);
    }
  };
  socket.on('error', () => {}); // a client may send a message with this name, which must not throw
  socket.onAny((event, ...values) => handleMessage(event, values));
}

// Returns a function to call for each message of a connection. It throws if there are too many messages per second.
function makeRateLimiter() {
  let currentSecond = 0;
  let messagesThisSecond = 0;
  return () => {
    const second = Math.floor(Date.now() / 1000);
    if (second !== currentSecond) messagesThisSecond = 0;
    currentSecond = second;
    messagesThisSecond += 1;
    if (messagesThisSecond > maxMessagesPerSecond) throw new InvalidMessage('too many messages');
  };
}

function refuseIfInvalid(event, values, reply, messageTypes) {
  const isKnown = Object.hasOwn(messageTypes, event);
  if (!isKnown) throw new InvalidMessage('an unknown message');
  const types = messageTypes[event];
  const isValid = values.length === types.length && types.every((isOfType, i) => isOfType(values[i]));
  if (isValid) return;
  if (messageTypes === friendsMessageTypes) reply(); // the client reads an empty reply as "no" or as an empty list
  throw new InvalidMessage(`a malformed "${event}"`);
}

// Returns a function that logs why a message of this player wasn't handled.
function makeErrorLogger(playerName) {
  const loggedReasons = new Set();
  return (event, error) => {
    if (!(error instanceof InvalidMessage)) {
      console.error(`race: ${playerName}: "${event}":`, error);
      return;
    }
    const reason = error.message;
    const isNew = !loggedReasons.has(reason);
    if (isNew && loggedReasons.size < maxReasonsLogged) console.log(`race: ${playerName}: ${reason}; left out`);
    loggedReasons.add(reason);
  };
}
