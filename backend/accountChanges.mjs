// The changes that tests can make to an account with /admin/account. The fields are described in admin.mjs.
import { selectedCarOf } from './accounts.mjs';
import { cardNames, cardsOf } from './cards.mjs';
import { makeCar, updateAttributes } from './cars.mjs';
import { setClaimedGifts } from './dailyRewards.mjs';
import { HttpError } from './httpError.mjs';
import { makeMessage } from './inbox.mjs';
import { ratingChange } from './leagues.mjs';
import { addTally } from './progress.mjs';
import { raceTracks } from './raceTracks.mjs';
import { merge } from './records.mjs';
import { setNextSlot } from './wheel.mjs';

// Returns the function that applies a field of the form to an account. The name can have several parts, such as
// "car.spoil".
export function accountChange(name, text, accounts) {
  const value = parseValue(text);
  const isNumber = typeof value === 'number';
  const [firstPart, ...path] = name.split('.');

  if (firstPart === 'car' && path.length > 0) return (account) => changeSelectedCar(account, path, value, text);
  if (firstPart === 'cards' && cardNames.includes(path[0]) && isNumber) return (account) => setCardCount(account, path[0], value);
  if (firstPart === 'done' && path.length > 0 && isNumber) return (account) => addTally(account, path[0], value);
  if (Object.hasOwn(numberFields, name) && isNumber) return (account) => numberFields[name](account, value);
  if (name === 'device') return (account) => accounts.logIn(account, text, true);
  if (name === 'referralCode') return (account) => Object.assign(account, { referralCode: text });
  if (name === 'onboarding' && ['Y', 'N'].includes(text)) return (account) => Object.assign(account, { onboarding: text });
  if (name === 'story' && Array.isArray(value)) return (account) => Object.assign(account, { story: value });
  if (name === 'daily') return (account) => setClaimedGifts(account, ...[value].flat());
  if (name === 'messages' && (isNumber || Array.isArray(value))) return (account) => setMessages(account, listFrom(value));
  const isFilledList = isNumber ? value > 0 : Array.isArray(value) && value.length > 0;
  if (name === 'cars' && isFilledList) return (account) => setCars(account, listFrom(value));
  throw new HttpError(400, `an account cannot have ${name}=${text}`);
}

function parseValue(text) {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

// Returns a list of members. A number stands for a list of empty ones.
const listFrom = (value) => (typeof value === 'number' ? Array.from({ length: value }, () => ({})) : value);

// ---- fields that take a number ----

const setBalance = (name) => (account, value) => Object.assign(account.balances, { [name]: value });
const setMember = (name) => (account, value) => Object.assign(account, { [name]: value });

const numberFields = {
  zc: setBalance('zc'),
  li: setBalance('li'),
  earnedQp: setBalance('earnedQp'),
  marketQp: setBalance('marketQp'),
  level: setMember('level'),
  xp: setMember('xp'),
  rating: setMember('rating'),
  strength: setMember('strength'),
  trainings: (account, count) => Object.assign(account, { trainings: { driven: count, won: count } }),
  slot: setNextSlot,
  blueprints(account, count) {
    const model = selectedCarOf(account).b_car_id;
    account.blueprints = { ...account.blueprints, [model]: count };
  },
  results(account, count) {
    account.results = Array.from({ length: count }, (_, i) => sampleResult(i, Date.now() - hour * (count - i)));
  },
  winnings(account, count) {
    account.winnings = Array.from({ length: count }, (_, i) => samplePrize(i, Date.now() - 24 * hour * (count - i)));
  },
};

const hour = 3600_000; // milliseconds

function sampleResult(i, at) {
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
const samplePrize = (i, at) => ({ rank: 1 + (i % 9), title: 'CITY CUP', points: 90 - (i % 9) * 7, zc: 3000 - (i % 9) * 300, at });

// ---- other fields ----

function setCardCount(account, name, count) {
  account.cards = { ...cardsOf(account), [name]: count };
}

// `list` contains members that replace those of the sample messages.
function setMessages(account, list) {
  const sampleMessage = (i) => makeMessage({ id: i + 1, title: `Message ${i + 1}`, desc: 'Thank you for racing with us.' });
  account.messages = list.map((members, i) => merge(sampleMessage(i), members));
}

// `list` contains members that replace those of the sample car.
function setCars(account, list) {
  account.cars = list.map((members, i) => makeCar({ unit_id: `u-${account.id}-${i}`, ...members }));
  account.selectedCar = account.cars[0].unit_id;
}

// Changes a member of the selected car. `path` contains the names of the records that lead to the member.
function changeSelectedCar(account, path, value, text) {
  const car = selectedCarOf(account);
  let record = car;
  for (const name of path.slice(0, -1)) {
    if (!Object.hasOwn(record, name)) record[name] = {};
    record = record[name];
  }
  const member = path.at(-1);
  const isText = typeof record[member] === 'string'; // a number plate "123" stays text
  merge(record, { [member]: isText ? text : value });
  if (path[0] !== 'attr') updateAttributes(car); // its model may have changed
}
