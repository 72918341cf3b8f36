// The spin wheel. The slot of the next spin is drawn here before the client turns to it, and stays until that is reported.
//
// An account keeps { day, spins, watched, slot, isShown }: what it has left today, how many spins it had for
// advertisements, and the slot; and `spinsForCar`, how many went by without the car that can be won.
import { randomInt } from 'node:crypto';
import fs from 'node:fs';
import { balancesOf, refuse } from './accounts.mjs';
import { cardOf, openCrate } from './crates.mjs';
import { dayOf, secondsToMidnight } from './days.mjs';
import { grantCar, offeredCar } from './garage/offers.mjs';
import { earn, numberOf } from './purse.mjs';

// The client knows the last of the eight as the free spin.
const slots = JSON.parse(fs.readFileSync(new URL('../content/source/rewards/wheel.json', import.meta.url), 'utf8'));
const freeSpins = 1; // a day
const mostWatched = 3; // more for advertisements
const mostForCar = 15; // spins, and the next one wins it
const looks = { currency: 1, crate: 2, freeSpin: 3 }; // how the client celebrates

// Who has the car of a slot wins its coins instead.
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
// For scripts.
export const stopNextAt = (account, slot) => (wheelOf(account).slot = slot);

export const hasSpins = ({ wheel }) => wheel?.day !== dayOf() || wheel.spins > 0;

export function showWheel(account, baseUrl) {
  const wheel = wheelOf(account);
  // Nobody reports a free spin: who asks again has had it.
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
  const wheel = account.wheel ?? wheelOf(account); // the one that was shown: it may have begun to turn before midnight
  const slot = slots[wheel.slot];
  const { gives, crate, title } = slot;
  if (wheel.spins === 0 || Number(form.reward_slot_id) !== wheel.slot || (!gives && crate === undefined)) return refuse('This spin no longer counts.');
  const coin_bal = balancesOf(account); // without the reward: the client counts it up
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
  const shown = account.wheel ?? wheelOf(account); // the advertisement may have begun before midnight
  if (form.reward !== '1_extra_spin' || shown.spins > 0 || shown.watched >= mostWatched) return refuse('No more spins today. Come back tomorrow!');
  shown.watched += 1;
  wheelOf(account).spins += 1; // beside that of a new day
  return {};
}
