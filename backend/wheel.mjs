// The spin wheel. The winning slot is drawn before the client starts to turn the wheel. It stays the same until the
// client reports the spin.
//
// account.wheel is { day, spins, watched, slot, isShown }: the spins left today, how many were added today for
// advertisements, the winning slot of the next spin, and whether the client knows that slot. account.spinsForCar counts
// all spins, to make sure that the player wins the car at some point.
import fs from 'node:fs';
import { openCrate, prizeAsCrate } from './crates.mjs';
import { dayOf, secondsToMidnight } from './days.mjs';
import { balancesOf, errorReply } from './forPlayer.mjs';
import { grantCar, offeredCar } from './garage/offers.mjs';
import { earn, numberOf } from './purse.mjs';
import { pickByWeight } from './random.mjs';

// The client treats the last of the eight slots as the free spin.
const slots = JSON.parse(fs.readFileSync(new URL('../content/source/rewards/wheel.json', import.meta.url), 'utf8'));
const freeSpins = 1; // per day
const maxSpinsForAds = 3; // additional spins per day
const maxSpinsWithoutCar = 15; // if the player hasn't won the car by then, the next spin wins it
const animations = { currency: 1, crate: 2, freeSpin: 3 };

// True if the slot wins its car. A player who already has the car wins the slot's coins instead.
const winsCar = (account, { car }) => car !== undefined && !account.cars.some(({ unit_id: unit }) => unit === car);

function drawSlot(account, { canBeFreeSpin }) {
  const carSlot = slots.findIndex((slot) => winsCar(account, slot));
  if (carSlot >= 0 && account.spinsForCar >= maxSpinsWithoutCar) return carSlot;
  const possibleSlots = slots.filter((slot) => canBeFreeSpin || !slot.isFreeSpin);
  return slots.indexOf(pickByWeight(possibleSlots, ({ often }) => often));
}

// Returns the wheel of the current day.
function wheelOf(account) {
  const day = dayOf();
  if (account.wheel?.day === day) return account.wheel;
  const slot = drawSlot(account, { canBeFreeSpin: true });
  account.wheel = { day, spins: freeSpins, watched: 0, slot, isShown: false };
  return account.wheel;
}
// Returns the wheel that the player has seen, even if a new day has begun since.
const shownWheelOf = (account) => account.wheel ?? wheelOf(account);

// For test scripts: sets the slot at which the next spin stops.
export function setNextSlot(account, slot) {
  wheelOf(account).slot = slot;
}

export const hasSpins = ({ wheel }) => wheel?.day !== dayOf() || wheel.spins > 0;

export function showWheel(account, baseUrl) {
  const wheel = wheelOf(account);
  // The client doesn't report a free spin. If it asks again, the free spin has been used.
  if (slots[wheel.slot].isFreeSpin && wheel.isShown) wheel.slot = drawSlot(account, { canBeFreeSpin: false });
  wheel.isShown = true;
  const slot = slots[wheel.slot];
  const coins = winsCar(account, slot) ? undefined : slot.gives;
  const isWeekend = [0, 6].includes(new Date().getUTCDay());
  const pictureOf = (number) => `${baseUrl}/content/pictures/wheel/${number}${winsCar(account, slots[number]) ? '-car' : ''}.png`;
  return {
    info: '',
    free: {
      spin_left: wheel.spins,
      reward_slot_id: wheel.slot,
      animation_id: animationFor(slot, coins),
      next_spin_time: secondsToMidnight(),
      sp_k: isWeekend ? 2 : 1,
      c_s_time: 'Y',
      c_s_iap: 'Y',
      reward_type: numberOf(coins?.[0]),
      free_spin: 'Y',
      show_ad: wheel.spins === 0 && wheel.watched < maxSpinsForAds ? 'Y' : 'N',
      slot_imgs: slots.map((_, i) => ({ id: i, img: pictureOf(i) })),
    },
  };
}

function animationFor(slot, coins) {
  if (coins) return animations.currency;
  return slot.isFreeSpin ? animations.freeSpin : animations.crate;
}

// Pays the reward of the spin that the client reports.
export function rewardSpin(form, { account, baseUrl }) {
  const wheel = shownWheelOf(account);
  const slot = slots[wheel.slot];
  const hasReward = slot.gives !== undefined || slot.crate !== undefined;
  if (wheel.spins === 0 || Number(form.reward_slot_id) !== wheel.slot || !hasReward) return errorReply('This spin no longer counts.');

  const coin_bal = balancesOf(account); // without the reward, because the client adds it
  const hasWonCar = winsCar(account, slot);
  if (hasWonCar) grantCar(account, slot.car);
  account.spinsForCar = (account.spinsForCar ?? 0) + 1;
  wheel.spins -= 1;
  wheel.slot = drawSlot(account, { canBeFreeSpin: true });
  wheel.isShown = false;

  if (hasWonCar) {
    const picture = `${baseUrl}/content/pictures/garage/car-${slot.car}.png`;
    return { coin_bal, popup_title: 'A new car', ...prizeAsCrate(picture, offeredCar(slot.car).car_name) };
  }
  if (slot.crate !== undefined) return { coin_bal, popup_title: slot.title, ...openCrate(account, slot.crate, baseUrl) };
  const [currency, amount] = slot.gives;
  earn(account, currency, amount);
  return { coin_bal, reward: amount, reward_type: numberOf(currency) };
}

// Adds a spin for an advertisement.
export function addSpinForAd(form, { account }) {
  const shownWheel = shownWheelOf(account);
  const canAdd = form.reward === '1_extra_spin' && shownWheel.spins === 0 && shownWheel.watched < maxSpinsForAds;
  if (!canAdd) return errorReply('No more spins today. Come back tomorrow!');
  shownWheel.watched += 1;
  wheelOf(account).spins += 1; // if a new day has begun, in addition to its free spin
  return {};
}
