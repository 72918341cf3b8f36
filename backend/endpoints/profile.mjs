// The player's own profile, their past races and their tournament prizes.
import { forPlayer, refuse } from '../accounts.mjs';
import { placesFor, status } from '../garage/offers.mjs';
import { enterSeason, levelOf, leagues, seasonOf } from '../leagues.mjs';
import { dateOf, pageOf, timeOf } from '../lists.mjs';
import { places } from '../places.mjs';
import { badgeOf, canRename, faultOfName, pictureOf, profileOf, standingOf } from '../profile.mjs';
import { alertsOf } from './player.mjs';

const canShow = (car) => [status.owned, status.onLoan].includes(car.unit_status);
const modeNames = { 1: 'QUICK RACE', 2: 'TOURNAMENT', 3: 'PRIVATE RACE', 5: 'ELIMINATION', 6: 'BATTLE' };
const endings = ['', 'ST', 'ND', 'RD'];
// Players who gave up are shown with their rank. The first rank is the exception: if everyone gave up, the player in
// front hasn't won.
const placeText = ({ place, time, hasGivenUp }) => (time === null && !(hasGivenUp && place > 1) ? 'TIME OUT' : `${place}<size=35>${endings[place] ?? 'TH'}`);
const signed = (number) => (number > 0 ? `+${number}` : String(number));

const raceRow = ({ mode, track, place, time, hasGivenUp, at, zc = 0, rated = 0, rating = 0 }) => ({
  pos: placeText({ place, time, hasGivenUp }),
  mode: modeNames[mode] ?? '',
  map: track,
  rr: String(rating),
  league_id: levelOf(rating),
  earned_ut: String(zc),
  earned_rr: signed(rated),
  r_date: dateOf(at),
  r_time: timeOf(at),
});

export default {
  'api/get_profiledetails': forPlayer((form, { account }) => {
    enterSeason(account);
    const unlocked = placesFor(account).filter(({ type }) => type === '').length;
    return {
      o_unit: account.selectedCar,
      batch_id: badgeOf(account),
      owned_unit: account.cars.filter(canShow).map((car) => ({ unit_id: car.unit_id, pic_url: pictureOf(car), car_type: car.car_type })),
      profile_details: profileOf(account),
      alerts: alertsOf(account), // the client also needs these after a race, when it doesn't load the main menu's data
      ...standingOf(account),
      owned: { m: new Set(places.map(({ title }) => title.replace(/ \w+$/, ''))).size, c: account.cars.filter((car) => car.unit_status === status.owned).length, r: 0, grg_unlocked: `${unlocked}/${placesFor(account).length}` },
      season: { ...seasonOf(Date.now()), leagues },
    };
  }),

  'api/update_profiledetails': forPlayer((form, { account }) => {
    const nickname = form.nickname?.trim();
    const isNewName = nickname !== undefined && nickname !== account.nickname;
    if (isNewName) {
      const fault = canRename(account) ? faultOfName(nickname) : profileOf(account).nick_name_msg;
      if (fault) return refuse(fault);
    }
    const avatar = form.avatar === undefined ? undefined : account.cars.find((car) => car.unit_id === form.avatar && canShow(car));
    if (form.avatar !== undefined && !avatar) return refuse('This car is not in your garage.');
    if (isNewName) Object.assign(account, { nickname, renamedAt: Date.now() });
    if (avatar) account.avatar = avatar.unit_id;
    return {};
  }),

  'api/get_racehistory': forPlayer((form, { account }) => {
    const { rows, ...page } = pageOf([...(account.results ?? [])].reverse(), form.start_index);
    return { ...page, data: rows.map(raceRow) };
  }),

  'api/get_mywinnings': forPlayer((form, { account }) => {
    const { rows, ...page } = pageOf([...(account.winnings ?? [])].reverse(), form.start_index);
    return { ...page, winnings: rows.map(({ rank, title, points, zc, prize = zc, currency = 'ZC', at }) => ({ r: String(rank), t: title, s: String(points), date: dateOf(at), r_v: String(prize), r_t: currency })) };
  }),
};
