// The changes that tests can make to an account with /admin/account. The fields are described in admin.mjs.
import { selectedCarOf } from './accounts.mjs';
import { cardNames, cardsOf } from './cards.mjs';
import { makeCar, updateAttributes } from './cars.mjs';
import { setClaimedGifts } from './dailyRewards.mjs';
import { HttpError } from './httpError.mjs';
import { makeMessage } from './inbox.mjs';
import { ratingChange } from './leagues.mjs';
import { addToTallyOfToday } from './progress.mjs';
import { raceTracks } from './raceTracks.mjs';
import { mergeInto } from './records.mjs';
import { setNextSlot } from './wheel.mjs';

// Returns the function that applies a field of the form to an account. The name can have several parts, such as
// "car.spoil".
export function parseAccountChange(name, text, accounts) {
  const value = parseValue(text);
  const [field, ...path] = name.split('.');
  const change = path.length > 0 ? parseMemberChange(field, path, value, text) : parseFieldChange(field, value, text, accounts);
  if (!change) throw new HttpError(400, `an account cannot have ${name}=${text}`);
  return change;
}

// Returns the value if the text is JSON, otherwise the text itself.
function parseValue(text) {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

const isNumber = (value) => typeof value === 'number';

// Returns the change to a member of a field, or undefined if it isn't possible.
function parseMemberChange(field, path, value, text) {
  if (field === 'car') return (account) => changeSelectedCar(account, path, value, text);
  if (!isNumber(value)) return undefined;
  const [name] = path;
  if (field === 'cards' && cardNames.includes(name)) return (account) => setCardCount(account, name, value);
  if (field === 'done') return (account) => addToTallyOfToday(account, name, value);
  return undefined;
}

// Returns the change to a whole field, or undefined if it isn't possible.
function parseFieldChange(field, value, text, accounts) {
  if (!Object.hasOwn(fields, field)) return undefined;
  const { isValid, apply } = fields[field];
  if (!isValid(value, text)) return undefined;
  return (account) => apply(account, value, text, accounts);
}

// ---- whole fields ----

const hour = 3600_000; // milliseconds
const day = 24 * hour;

const setBalance = (name) => (account, value) => Object.assign(account.balances, { [name]: value });
const setMember = (name) => (account, value) => Object.assign(account, { [name]: value });
const isNumberOrList = (value) => isNumber(value) || Array.isArray(value);

// The functions get the parsed value, and the original text for fields that contain text.
const fields = {
  // numbers
  zc: { isValid: isNumber, apply: setBalance('zc') },
  li: { isValid: isNumber, apply: setBalance('li') },
  earnedQp: { isValid: isNumber, apply: setBalance('earnedQp') },
  marketQp: { isValid: isNumber, apply: setBalance('marketQp') },
  level: { isValid: isNumber, apply: setMember('level') },
  xp: { isValid: isNumber, apply: setMember('xp') },
  rating: { isValid: isNumber, apply: setMember('rating') },
  strength: { isValid: isNumber, apply: setMember('strength') },
  slot: { isValid: isNumber, apply: setNextSlot },
  trainings: { isValid: isNumber, apply: setWonTrainings },
  blueprints: { isValid: isNumber, apply: setBlueprintCount },
  results: { isValid: isNumber, apply: setSampleResults },
  winnings: { isValid: isNumber, apply: setSamplePrizes },

  // texts
  device: {
    isValid: () => true,
    apply: (account, value, text, accounts) => accounts.logIn(account, text),
  },
  referralCode: {
    isValid: () => true,
    apply: (account, value, text) => Object.assign(account, { referralCode: text }),
  },
  onboarding: {
    isValid: (value, text) => text === 'Y' || text === 'N',
    apply: (account, value, text) => Object.assign(account, { onboarding: text }),
  },

  // lists; some of them can be given as a number, too
  story: { isValid: Array.isArray, apply: setMember('story') },
  daily: { isValid: () => true, apply: setDailyGifts },
  messages: { isValid: isNumberOrList, apply: setSampleMessages },
  cars: {
    isValid: (value) => isNumberOrList(value) && listOfMembers(value).length > 0,
    apply: setSampleCars,
  },
};

function setWonTrainings(account, count) {
  account.trainings = { driven: count, won: count };
}

function setBlueprintCount(account, count) {
  const model = selectedCarOf(account).b_car_id;
  account.blueprints = { ...account.blueprints, [model]: count };
}

// `value` is the number of gifts, or a list that also contains how many days ago the last one was claimed.
function setDailyGifts(account, value) {
  const [claimedGifts, daysAgo] = [value].flat();
  setClaimedGifts(account, claimedGifts, daysAgo);
}

function setSampleResults(account, count) {
  account.results = Array.from({ length: count }, (_, i) => sampleRaceResult(i, Date.now() - hour * (count - i)));
}
function setSamplePrizes(account, count) {
  account.winnings = Array.from({ length: count }, (_, i) => samplePrize(i, Date.now() - day * (count - i)));
}

// Return a race result and a tournament prize for the player's history. `at` is the time in milliseconds.
function sampleRaceResult(i, at) {
  const rank = 1 + ((i * 3) % 5);
  const hasFinished = i % 7 !== 0;
  const rating = i * 10;
  return {
    event: 1,
    mode: [1, 5, 6, 2][i % 4],
    track: raceTracks[i % raceTracks.length].title,
    place: rank,
    time: hasFinished ? 90 + i : null,
    zc: hasFinished ? 300 - rank * 50 : 0,
    rated: ratingChange(rank, hasFinished, rating),
    rating,
    at,
  };
}
function samplePrize(i, at) {
  const ranksBelowFirst = i % 9;
  return { rank: 1 + ranksBelowFirst, title: 'CITY CUP', points: 90 - ranksBelowFirst * 7, zc: 3000 - ranksBelowFirst * 300, at };
}

// Returns a list with the members of each message or car. A number stands for so many without members of their own.
const listOfMembers = (value) => (isNumber(value) ? Array.from({ length: value }, () => ({})) : value);

// The members replace those of the sample messages.
function setSampleMessages(account, value) {
  const sampleMessage = (i) => makeMessage({ id: i + 1, title: `Message ${i + 1}`, desc: 'Thank you for racing with us.' });
  account.messages = listOfMembers(value).map((members, i) => mergeInto(sampleMessage(i), members));
}

// The members replace those of the sample car.
function setSampleCars(account, value) {
  account.cars = listOfMembers(value).map((members, i) => makeCar({ unit_id: `u-${account.id}-${i}`, ...members }));
  account.selectedCar = account.cars[0].unit_id;
}

// ---- members of fields ----

function setCardCount(account, name, count) {
  account.cards = { ...cardsOf(account), [name]: count };
}

// Changes a member of the selected car. `path` contains the names that lead to the member.
function changeSelectedCar(account, path, value, text) {
  const car = selectedCarOf(account);
  const recordNames = path.slice(0, -1);
  const member = path.at(-1);
  let record = car;
  for (const name of recordNames) {
    if (!Object.hasOwn(record, name)) record[name] = {};
    record = record[name];
  }
  const isText = typeof record[member] === 'string'; // a number plate "123" stays text
  mergeInto(record, { [member]: isText ? text : value });

  const hasSetAttributes = path[0] === 'attr';
  if (!hasSetAttributes) updateAttributes(car); // its model may have changed
}
