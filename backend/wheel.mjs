// The spin wheel. The winning slot is drawn before the client starts to turn the wheel. It stays the same until the
// client reports the spin.
//
// account.wheel is { day, spins, watched, slot, isShown }: the spins left today, how many were added today for
// advertisements, the winning slot of the next spin, and whether the client knows that slot. account.spinsForCar counts
// all spins, to make sure that the player wins the car at some point.
import { randomInt } from 'node:crypto';
import fs from 'node:fs';
import { balancesOf, refuse } from './accounts.mjs';
import { cardOf, openCrate } from './crates.mjs';
import { dayOf, secondsToMidnight } from './days.mjs';
import { grantCar, offeredCar } from './garage/offers.mjs';
import { earn, numberOf } from './purse.mjs';

// The client treats the last of the eight slots as the free spin.
const slots = JSON.parse(fs.readFileSync(new URL('../content/source/rewards/wheel.json', import.meta.url), 'utf8'));
const freeSpins = 1; // per day
const mostWatched = 3; // additional spins per day for advertisements
const mostForCar = 15; // spins; if the player hasn't won the car by then, the next spin wins it
const looks = { currency: 1, crate: 2, freeSpin: 3 }; // animations that the client plays

// True if the slot wins its car. A player who already has the car wins the slot's coins instead.
const wins = (account, { car }) => car !== undefined && !account.cars.some(({ unit_id: unit }) => unit === car);

function draw(account, canBeFreeSpin) {
  const carSlot = slots.findIndex((slot) => wins(account, slot));
  if (carSlot >= 0 && account.spinsForCar >= mostForCar) return carSlot;
  const drawn = slots.filter((slot) => canBeFreeSpin || !slot.isFreeSpin);
  let left = randomInt(drawn.reduce((sum, { often }) => sum + often, 0));
  return slots.indexOf(drawn.find(({ often }) => (left -= often) < 0));
}

function wheelOf(account) {
  if (account.wheel?.day !== dayOf()) account.wheel = { day: dayOf(), spins: freeSpins, watched: 0, slot: draw(account, true), isShown: false };
  return account.wheel;
}
// For test scripts: sets the slot at which the next spin stops.
export const stopNextAt = (account, slot) => (wheelOf(account).slot = slot);

export const hasSpins = ({ wheel }) => wheel?.day !== dayOf() || wheel.spins > 0;

export function showWheel(account, baseUrl) {
  const wheel = wheelOf(account);
  // The client doesn't report a free spin. If it asks again, the free spin has been used.
  if (slots[wheel.slot].isFreeSpin && wheel.isShown) wheel.slot = draw(account, false);
  wheel.isShown = true;
  const slot = slots[wheel.slot];
  const gives = wins(account, slot) ? undefined : slot.gives;
  const isWeekend = [0, 6].includes(new Date().getUTCDay());
  return {
    info: '',
    free: {
      spin_left: wheel.spins,
      reward_slot_id: wheel.slot,
      animation_id: gives ? looks.currency : slot.isFreeSpin ? looks.freeSpin : looks.crate,
      next_spin_time: secondsToMidnight(),
      sp_k: isWeekend ? 2 : 1,
      c_s_time: 'Y',
      c_s_iap: 'Y',
      reward_type: numberOf(gives?.[0]),
      free_spin: 'Y',
      show_ad: wheel.spins === 0 && wheel.watched < mostWatched ? 'Y' : 'N',
      slot_imgs: slots.map((one, id) => ({ id, img: `${baseUrl}/content/pictures/wheel/${id}${wins(account, one) ? '-car' : ''}.png` })),
    },
  };
}

export function rewardSpin(form, { account, baseUrl }) {
  const wheel = account.wheel ?? wheelOf(account); // the wheel that the player saw, even if a new day has begun since
  const slot = slots[wheel.slot];
  const { gives, crate, title } = slot;
  if (wheel.spins === 0 || Number(form.reward_slot_id) !== wheel.slot || (!gives && crate === undefined)) return refuse('This spin no longer counts.');
  const coin_bal = balancesOf(account); // without the reward, because the client adds it
  const hasWonCar = wins(account, slot);
  if (hasWonCar) grantCar(account, slot.car);
  account.spinsForCar = (account.spinsForCar ?? 0) + 1;
  Object.assign(wheel, { spins: wheel.spins - 1, slot: draw(account, true), isShown: false });
  if (hasWonCar) return { coin_bal, popup_title: 'A new car', ...cardOf(`${baseUrl}/content/pictures/garage/car-${slot.car}.png`, offeredCar(slot.car).car_name) };
  if (crate !== undefined) return { coin_bal, popup_title: title, ...openCrate(account, crate, baseUrl) };
  const [currency, reward] = gives;
  earn(account, currency, reward);
  return { coin_bal, reward, reward_type: numberOf(currency) };
}

export function addWatchedSpin(form, { account }) {
  const shown = account.wheel ?? wheelOf(account); // the wheel that the player saw, even if a new day has begun since
  if (form.reward !== '1_extra_spin' || shown.spins > 0 || shown.watched >= mostWatched) return refuse('No more spins today. Come back tomorrow!');
  shown.watched += 1;
  wheelOf(account).spins += 1; // if a new day has begun, in addition to its free spin
  return {};
}
