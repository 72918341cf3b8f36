// The spin wheel. The winning slot is drawn before the client starts to turn the wheel. It stays the same until the
// client reports the spin.
//
// account.wheel is { day, spins, watched, slot, isShown }: the spins left today, how many were added today for
// advertisements, the winning slot of the next spin, and whether the client knows that slot. account.spinsForCar counts
// the spins that have paid a reward, to make sure that the player wins the car at some point.
import fs from 'node:fs';
import { openCrate, prizeAsCrate } from './crates.mjs';
import { dayOf, secondsToMidnight } from './days.mjs';
import { balancesOf, errorReply } from './forPlayer.mjs';
import { grantCar, offeredCar } from './garage/offers.mjs';
import { currencyNumberOf, earn } from './purse.mjs';
import { pickByWeight } from './random.mjs';

// The client treats the last of the eight slots as the free spin.
const slots = JSON.parse(fs.readFileSync(new URL('../content/source/rewards/wheel.json', import.meta.url), 'utf8'));
const freeSpins = 1; // per day
const maxSpinsForAds = 3; // additional spins per day
const maxSpinsWithoutCar = 15; // if the player hasn't won the car by then, the next spin wins it
const animations = { currency: 1, crate: 2, freeSpin: 3 };

// True if the slot wins its car. A player who already has the car wins the slot's coins instead.
const winsCar = (account, { car: carId }) => carId !== undefined && !account.cars.some(({ unit_id: id }) => id === carId);

// Returns the number of a random slot.
function drawSlot(account, { canBeFreeSpin }) {
  const carSlot = slots.findIndex((slot) => winsCar(account, slot));
  const canWinCar = carSlot >= 0;
  if (canWinCar && account.spinsForCar >= maxSpinsWithoutCar) return carSlot;
  const possibleSlots = slots.filter((slot) => canBeFreeSpin || !slot.isFreeSpin);
  const slot = pickByWeight(possibleSlots, ({ often }) => often);
  return slots.indexOf(slot);
}

function getOrCreateWheelOfToday(account) {
  const day = dayOf();
  if (account.wheel?.day === day) return account.wheel;
  const slot = drawSlot(account, { canBeFreeSpin: true });
  account.wheel = { day, spins: freeSpins, watched: 0, slot, isShown: false };
  return account.wheel;
}
// Returns the wheel that the player has seen, even if a new day has begun since.
const getLastWheel = (account) => account.wheel ?? getOrCreateWheelOfToday(account);

// For test scripts: sets the slot at which the next spin stops.
export function setNextSlot(account, slot) {
  getOrCreateWheelOfToday(account).slot = slot;
}

export function hasSpins({ wheel }) {
  const isNewDay = wheel?.day !== dayOf();
  return isNewDay || wheel.spins > 0;
}

// ---- what the client shows ----

// Returns the wheel for the client, which then turns it to the slot that has been drawn.
export function showWheel(account, baseUrl) {
  const wheel = getOrCreateWheelOfToday(account);
  // The client doesn't report a free spin. If it asks again, the free spin has been used.
  const hasUsedFreeSpin = wheel.isShown && slots[wheel.slot].isFreeSpin;
  if (hasUsedFreeSpin) wheel.slot = drawSlot(account, { canBeFreeSpin: false });
  wheel.isShown = true;
  return describeWheel(account, wheel, baseUrl);
}

function describeWheel(account, wheel, baseUrl) {
  const slot = slots[wheel.slot];
  const coins = winsCar(account, slot) ? undefined : slot.gives;
  const [currency] = coins ?? [];
  const canWatchAd = wheel.spins === 0 && wheel.watched < maxSpinsForAds;
  const isWeekend = [0, 6].includes(new Date().getUTCDay());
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
      reward_type: currencyNumberOf(currency),
      free_spin: 'Y',
      show_ad: canWatchAd ? 'Y' : 'N',
      slot_imgs: slots.map((_, id) => ({ id, img: slotPicture(account, id, baseUrl) })),
    },
  };
}

function animationFor(slot, coins) {
  if (coins) return animations.currency;
  return slot.isFreeSpin ? animations.freeSpin : animations.crate;
}

function slotPicture(account, slotNumber, baseUrl) {
  const ending = winsCar(account, slots[slotNumber]) ? '-car' : '';
  return `${baseUrl}/content/pictures/wheel/${slotNumber}${ending}.png`;
}

// ---- spins ----

// Pays the reward of the spin that the client reports, and draws the slot of the next one.
export function rewardSpin(form, { account, baseUrl }) {
  const wheel = getLastWheel(account);
  const slot = slots[wheel.slot];
  const isDrawnSlot = Number(form.reward_slot_id) === wheel.slot;
  if (wheel.spins === 0 || !isDrawnSlot || slot.isFreeSpin) return errorReply('This spin no longer counts.');

  const balancesWithoutReward = balancesOf(account); // the client adds the reward
  const hasWonCar = winsCar(account, slot);
  if (hasWonCar) grantCar(account, slot.car);
  account.spinsForCar = (account.spinsForCar ?? 0) + 1;
  wheel.spins -= 1;
  wheel.slot = drawSlot(account, { canBeFreeSpin: true });
  wheel.isShown = false;

  const reward = hasWonCar ? describeWonCar(slot.car, baseUrl) : grantSlotReward(account, slot, baseUrl);
  return { coin_bal: balancesWithoutReward, ...reward };
}

function describeWonCar(carId, baseUrl) {
  const pictureUrl = `${baseUrl}/content/pictures/garage/car-${carId}.png`;
  return { popup_title: 'A new car', ...prizeAsCrate(pictureUrl, offeredCar(carId).car_name) };
}

// Gives the player the crate or the coins of a slot, and describes them for the client.
function grantSlotReward(account, { crate, title, gives }, baseUrl) {
  if (crate !== undefined) return { popup_title: title, ...openCrate(account, crate, baseUrl) };
  const [currency, amount] = gives;
  earn(account, currency, amount);
  return { reward: amount, reward_type: currencyNumberOf(currency) };
}

// Adds a spin for an advertisement.
export function addSpinForAd(form, { account }) {
  const lastWheel = getLastWheel(account);
  const canAdd = form.reward === '1_extra_spin' && lastWheel.spins === 0 && lastWheel.watched < maxSpinsForAds;
  if (!canAdd) return errorReply('No more spins today. Come back tomorrow!');
  lastWheel.watched += 1;
  getOrCreateWheelOfToday(account).spins += 1; // if a new day has begun, in addition to its free spin
  return {};
}
