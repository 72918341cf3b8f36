// The condition of a player's cars: level, blueprint cards, damage and charge. `refresh` brings a car's record up to date.
// Races wear a car out, but they also earn cards to upgrade it.
import { randomInt } from 'node:crypto';
import { highestLevel } from '../carAttributes.mjs';
import { updateAttributes } from '../cars.mjs';
import { afterRace } from '../finishedRaces.mjs';
import { updateLoanStats } from './loans.mjs';
import { canDrive, carStatus } from './offers.mjs';

// Updates the car's record, in which the client also finds prices and the states of buttons.
export function refresh(account, car) {
  updateLevel(account, car);
  updateRepairPrices(car);
  updateCharge(car);
  if (car.unit_status === carStatus.onLoan) updateLoanStats(car);
  return updateAttributes(car);
}

// ---- levels ----

// Returns the number of the player's blueprint cards for this car's model.
const blueprintsFor = (car, account) => account.blueprints?.[car.b_car_id] ?? 0;
const blueprintsForNextLevel = (level) => 2 + level;
const priceOfNextLevel = (level) => 150 + level * 100;

function updateLevel(account, car) {
  const { level } = car;
  const blueprints = blueprintsFor(car, account);
  const needed = blueprintsForNextLevel(level.c_lvl);
  const canRise = canDrive(car) && level.c_lvl < highestLevel && blueprints >= needed;
  Object.assign(level, {
    min_bp: blueprints,
    cur_bp: blueprints,
    max_bp: needed,
    p: Math.min(100, Math.round((blueprints / needed) * 100)),
    zc: priceOfNextLevel(level.c_lvl),
    c_s_btn: canRise ? 'Y' : 'N',
  });
}

const racePointsPerLevel = 3; // fewer if there is nothing left to spend them on
// Returns how many more race points the player can spend on this car.
function spendableRacePoints({ rp: unspentPoints, b, l, ai, t }) {
  const missingPoints = [b, l, ai, t].reduce((sum, { c: points, m: maxPoints }) => sum + maxPoints - points, 0);
  return Math.max(0, missingPoints - unspentPoints);
}

// The light below the car gets a new colour at every fifth level.
const levelsPerLight = 5;
const lightColours = ['#1CC8B7', '#FFC93C', '#FF6B2C', '#F0384B', '#8A5BD1', '#3F6FD9'];

function updateLight(car) {
  const level = car.level.c_lvl;
  if (level % levelsPerLight !== 0) return;
  const colour = lightColours[level / levelsPerLight - 1];
  const light = { id: 1, ...car.upgr_visualization?.ug, color: colour };
  car.upgr_visualization = { ...car.upgr_visualization, ug: light };
}

// Raises the car's level. Returns what has changed, for the client.
export function raiseLevel(account, car) {
  const { level, upgr: upgrades } = car;
  account.blueprints[car.b_car_id] -= blueprintsForNextLevel(level.c_lvl);
  level.c_lvl += 1;
  upgrades.rp += Math.min(racePointsPerLevel, spendableRacePoints(upgrades));
  updateLight(car);
  refresh(account, car);
  return {
    lvl: level.c_lvl,
    p: level.p,
    min_bp: level.min_bp,
    max_bp: level.max_bp,
    cur_bp: level.cur_bp,
    rp: upgrades.rp,
    zc: level.zc,
    c_s_btn: level.c_s_btn,
    ...(car.upgr_visualization && { upgr_visualization: car.upgr_visualization }),
  };
}

// ---- damage ----

const pricePerPercent = { t: 4, b: 6 }; // ZC for repairing the tyres and the body

function updateRepairPrices({ repair }) {
  for (const [part, price] of Object.entries(pricePerPercent)) {
    const damage = repair[part].v;
    Object.assign(repair[part], { ut: damage * price, c_s_btn: damage > 0 ? 'Y' : 'N' });
  }
}

// Adds the wear of a race to a part. `upgrade` is the upgrade that protects it. `reportedDamage` is what the client has
// measured.
function wearPart(part, upgrade, reportedDamage = 0) {
  const protection = (upgrade.c / upgrade.m) * 0.5;
  const wear = (randomInt(3, 7) + Math.min(reportedDamage, 100) * 0.08) * (1 - protection);
  part.v = Math.min(100, part.v + Math.round(wear));
}

// ---- the battery ----

const chargeTime = 30 * 60; // seconds until the battery gains one charge

// Adds the charges that the battery has gained. `since` is the time in seconds from which the next one is counted. It is
// not set while the battery is full.
function updateCharge({ charge: battery }) {
  const now = Math.floor(Date.now() / 1000);
  battery.since = Math.min(battery.since ?? now, now); // the clock may have been set back
  const gained = Math.floor((now - battery.since) / chargeTime);
  battery.cur_chrg = Math.min(battery.max_chrg, Math.max(0, battery.cur_chrg) + gained);
  battery.since += gained * chargeTime;
  battery.t = battery.since + chargeTime - now;
  const isFull = battery.cur_chrg >= battery.max_chrg;
  if (!isFull) return;
  battery.t = 0;
  delete battery.since;
}

// Charges the battery. Returns the number of charges that it had room for.
export function addCharge(car, amount) {
  const { charge: battery } = car;
  const previousCharge = battery.cur_chrg;
  battery.cur_chrg = Math.min(battery.max_chrg, previousCharge + amount);
  updateCharge(car);
  return battery.cur_chrg - previousCharge;
}

// ---- the effects of a race ----

afterRace((account, race) => {
  const { car, rank, hasFinished, collected } = race;
  if (!car) return;
  if (hasFinished && car.unit_status === carStatus.onLoan) car.stats.t_e += 100 + Math.max(0, 5 - rank) * 50;
  if (!race.wearsCar) return;
  updateCharge(car); // first add what the car has gained since the last update
  wearCar(car, race);
  trainAiChip(car);
  if (hasFinished && rank <= 3 && car.charge.cur_chrg > 0) addBlueprints(account, car);
  const remainingCharge = Math.max(0, car.charge.cur_chrg - 1);
  car.charge.cur_chrg = Math.min(car.charge.max_chrg, remainingCharge + (collected.charges ?? 0));
  refresh(account, car);
});

function wearCar({ repair, upgr: upgrades }, { cards, scores, collected }) {
  if (!cards.includes('ib')) wearPart(repair.b, upgrades.b, scores.bodyDamage);
  if (!cards.includes('it')) wearPart(repair.t, upgrades.t, scores.tyreDamage);
  for (const part of [repair.b, repair.t]) part.v = Math.max(0, part.v - (collected.repair ?? 0));
}

function trainAiChip({ ai: skills, upgr: upgrades }) {
  const maxGain = 2 + Math.round(upgrades.ai.c / 3);
  for (const skill of Object.values(skills)) skill.p = Math.min(100, skill.p + randomInt(0, maxGain));
}

// Adds a blueprint card for the car's model, and sometimes two. The more upgrade points the car has for luck, the more
// often that happens.
function addBlueprints(account, car) {
  const isLucky = randomInt(30) < car.upgr.l.c;
  account.blueprints = { ...account.blueprints, [car.b_car_id]: blueprintsFor(car, account) + (isLucky ? 2 : 1) };
}
