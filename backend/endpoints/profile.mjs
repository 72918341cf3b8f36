// The player's own profile, their past races and their tournament prizes.
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { carStatus, describeGaragePrices } from '../garage/offers.mjs';
import { enterSeason, leagueLevelOf, leagues, seasonAt } from '../leagues.mjs';
import { dateText, pageOf, timeText } from '../lists.mjs';
import { canRename, describeProfile, describeRecord, faultOfName, levelBadgeOf, pictureOf, renamingHintFor } from '../profile.mjs';
import { raceTracks } from '../raceTracks.mjs';
import { alertsFor } from './player.mjs';

// ---- the profile ----

const canBePicture = (car) => [carStatus.owned, carStatus.onLoan].includes(car.unit_status);

const describePicture = (car) => ({ unit_id: car.unit_id, pic_url: pictureOf(car), car_type: car.car_type });

function openProfile(form, { account }) {
  enterSeason(account);
  return {
    o_unit: account.selectedCar,
    batch_id: levelBadgeOf(account),
    owned_unit: account.cars.filter(canBePicture).map(describePicture),
    profile_details: describeProfile(account),
    alerts: alertsFor(account), // the client also needs these after a race, when it doesn't load the main menu's data
    ...describeRecord(account),
    owned: describePossessions(account),
    season: { ...seasonAt(Date.now()), leagues },
  };
}

// Returns the number of tracks in the game, and of cars and garages that the player owns.
function describePossessions(account) {
  const trackNames = new Set(raceTracks.map(({ title }) => title.replace(/ \w+$/, ''))); // without the time of day
  const ownCars = account.cars.filter((car) => car.unit_status === carStatus.owned);
  const garages = describeGaragePrices(account);
  const ownGarages = garages.filter(({ type }) => type === ''); // those without a price
  return { m: trackNames.size, c: ownCars.length, r: 0, grg_unlocked: `${ownGarages.length}/${garages.length}` };
}

// Changes the player's name, picture or both. If one of them isn't allowed, nothing is changed.
function updateProfile(form, { account }) {
  const nickname = form.nickname?.trim();
  const isNewName = nickname !== undefined && nickname !== account.nickname;
  if (isNewName) {
    if (!canRename(account)) return errorReply(renamingHintFor(account));
    const fault = faultOfName(nickname);
    if (fault) return errorReply(fault);
  }
  const { avatar: carId } = form;
  const isNewPicture = carId !== undefined;
  const hasCar = account.cars.some((car) => car.unit_id === carId && canBePicture(car));
  if (isNewPicture && !hasCar) return errorReply('This car is not in your garage.');

  if (isNewName) {
    account.nickname = nickname;
    account.renamedAt = Date.now();
  }
  if (isNewPicture) account.avatar = carId;
  return {};
}

// ---- past races and prizes ----

const modeNames = { 1: 'QUICK RACE', 2: 'TOURNAMENT', 3: 'PRIVATE RACE', 5: 'ELIMINATION', 6: 'BATTLE' };
const ordinalEndings = { 1: 'ST', 2: 'ND', 3: 'RD' };

// Players who gave up are shown with their rank. The first rank is the exception: if everyone gave up, the player in
// front hasn't won.
function rankText({ place: rank, time, hasGivenUp }) {
  const hasFinished = time !== null;
  const hasGivenUpWithRank = hasGivenUp && rank > 1;
  if (!hasFinished && !hasGivenUpWithRank) return 'TIME OUT';
  return `${rank}<size=35>${ordinalEndings[rank] ?? 'TH'}`;
}

// `result` is an entry of account.results.
function describePastRace(result) {
  const { mode, track, at, zc = 0, rated: ratingChange = 0, rating = 0 } = result;
  return {
    pos: rankText(result),
    mode: modeNames[mode] ?? '',
    map: track,
    rr: String(rating),
    league_id: leagueLevelOf(rating),
    earned_ut: String(zc),
    earned_rr: ratingChange > 0 ? `+${ratingChange}` : String(ratingChange),
    r_date: dateText(at),
    r_time: timeText(at),
  };
}

// The argument is an entry of account.winnings. Earlier versions stored the prize as `zc`.
const describePastPrize = ({ rank, title, points, zc, prize = zc, currency = 'ZC', at }) => ({
  r: String(rank),
  t: title,
  s: String(points),
  date: dateText(at),
  r_v: String(prize),
  r_t: currency,
});

const latestFirst = (list = []) => [...list].reverse();

function listPastRaces(form, { account }) {
  const { rows: results, ...page } = pageOf(latestFirst(account.results), form.start_index);
  return { ...page, data: results.map(describePastRace) };
}
function listPastPrizes(form, { account }) {
  const { rows: prizes, ...page } = pageOf(latestFirst(account.winnings), form.start_index);
  return { ...page, winnings: prizes.map(describePastPrize) };
}

export default {
  'api/get_profiledetails': forPlayer(openProfile),
  'api/update_profiledetails': forPlayer(updateProfile),
  'api/get_racehistory': forPlayer(listPastRaces),
  'api/get_mywinnings': forPlayer(listPastPrizes),
};
