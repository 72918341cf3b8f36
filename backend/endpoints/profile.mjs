// The player's own profile, their past races and their tournament prizes.
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { carStatus, garagesFor } from '../garage/offers.mjs';
import { enterSeason, leagueLevelOf, leagues, seasonAt } from '../leagues.mjs';
import { dateText, pageOf, timeText } from '../lists.mjs';
import { badgeOf, canRename, faultOfName, pictureOf, profileOf, recordForClient } from '../profile.mjs';
import { raceTracks } from '../raceTracks.mjs';
import { alertsFor } from './player.mjs';

// ---- the profile ----

const canBePicture = (car) => [carStatus.owned, carStatus.onLoan].includes(car.unit_status);

const showCar = (car) => ({ unit_id: car.unit_id, pic_url: pictureOf(car), car_type: car.car_type });

function showProfile(form, { account }) {
  enterSeason(account);
  const garages = garagesFor(account);
  const ownGarages = garages.filter(({ type }) => type === '');
  const ownCars = account.cars.filter((car) => car.unit_status === carStatus.owned);
  const trackNames = new Set(raceTracks.map(({ title }) => title.replace(/ \w+$/, ''))); // without the time of day
  return {
    o_unit: account.selectedCar,
    batch_id: badgeOf(account),
    owned_unit: account.cars.filter(canBePicture).map(showCar),
    profile_details: profileOf(account),
    alerts: alertsFor(account), // the client also needs these after a race, when it doesn't load the main menu's data
    ...recordForClient(account),
    owned: { m: trackNames.size, c: ownCars.length, r: 0, grg_unlocked: `${ownGarages.length}/${garages.length}` },
    season: { ...seasonAt(Date.now()), leagues },
  };
}

// Changes the player's name, picture or both. If one of them isn't allowed, nothing is changed.
function updateProfile(form, { account }) {
  const nickname = form.nickname?.trim();
  const isNewName = nickname !== undefined && nickname !== account.nickname;
  if (isNewName) {
    const fault = canRename(account) ? faultOfName(nickname) : profileOf(account).nick_name_msg;
    if (fault) return errorReply(fault);
  }
  const isNewPicture = form.avatar !== undefined;
  const hasCar = account.cars.some((car) => car.unit_id === form.avatar && canBePicture(car));
  if (isNewPicture && !hasCar) return errorReply('This car is not in your garage.');

  if (isNewName) Object.assign(account, { nickname, renamedAt: Date.now() });
  if (isNewPicture) account.avatar = form.avatar;
  return {};
}

// ---- past races and prizes ----

const modeNames = { 1: 'QUICK RACE', 2: 'TOURNAMENT', 3: 'PRIVATE RACE', 5: 'ELIMINATION', 6: 'BATTLE' };
const ordinalEndings = { 1: 'ST', 2: 'ND', 3: 'RD' };

// Players who gave up are shown with their rank. The first rank is the exception: if everyone gave up, the player in
// front hasn't won.
function rankText({ place: rank, time, hasGivenUp }) {
  const hasFinished = time !== null;
  if (!hasFinished && !(hasGivenUp && rank > 1)) return 'TIME OUT';
  return `${rank}<size=35>${ordinalEndings[rank] ?? 'TH'}`;
}

const showRace = (race) => {
  const { mode, track, at, zc = 0, rated: ratingChange = 0, rating = 0 } = race;
  return {
    pos: rankText(race),
    mode: modeNames[mode] ?? '',
    map: track,
    rr: String(rating),
    league_id: leagueLevelOf(rating),
    earned_ut: String(zc),
    earned_rr: ratingChange > 0 ? `+${ratingChange}` : String(ratingChange),
    r_date: dateText(at),
    r_time: timeText(at),
  };
};

// Earlier versions stored the prize as `zc`.
const showPrize = ({ rank, title, points, zc, prize = zc, currency = 'ZC', at }) => ({
  r: String(rank),
  t: title,
  s: String(points),
  date: dateText(at),
  r_v: String(prize),
  r_t: currency,
});

const latestFirst = (list = []) => [...list].reverse();

export default {
  'api/get_profiledetails': forPlayer(showProfile),
  'api/update_profiledetails': forPlayer(updateProfile),

  'api/get_racehistory': forPlayer((form, { account }) => {
    const { rows, ...page } = pageOf(latestFirst(account.results), form.start_index);
    return { ...page, data: rows.map(showRace) };
  }),
  'api/get_mywinnings': forPlayer((form, { account }) => {
    const { rows, ...page } = pageOf(latestFirst(account.winnings), form.start_index);
    return { ...page, winnings: rows.map(showPrize) };
  }),
};
