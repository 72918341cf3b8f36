// The condition of a player's cars: level, blueprint cards, damage and charge. Races wear a car out, but they also earn
// cards to upgrade it.
import { randomInt } from 'node:crypto';
import { highestLevel } from '../carAttributes.mjs';
import { updateAttributes } from '../cars.mjs';
import { onRaceFinished } from '../finishedRaces.mjs';
import { updateLoanStats } from './loans.mjs';
import { canDrive, carStatus } from './offers.mjs';

// Brings the car's record up to date, and returns it. The client also finds prices and the states of buttons there. Call
// this before the record is used or sent, and after each change.
export function updateCondition(account, car) {
  updateLevel(account, car);
  updateRepairPrices(car);
  updateCharge(car);
  if (car.unit_status === carStatus.onLoan) updateLoanStats(car);
  updateAttributes(car);
  if (!canDrive(car)) hideGains(car);
  return car;
}

// Hides the gains of a car, which compare it with a new one of its model. Buyers would think that they compare it with the
// buyer's own car.
function hideGains(car) {
  for (const { vis } of Object.values(car.attr)) {
    if (vis) vis.iv = '';
  }
}

// ---- levels ----

// Returns the number of the player's blueprint cards for this car's model.
const blueprintCountFor = (account, car) => account.blueprints?.[car.b_car_id] ?? 0;
const blueprintsForNextLevel = (level) => 2 + level;
const priceOfNextLevel = (level) => 150 + level * 100;

function updateLevel(account, car) {
  const { level } = car;
  const blueprintCount = blueprintCountFor(account, car);
  const neededBlueprints = blueprintsForNextLevel(level.c_lvl);
  const canRaiseLevel = canDrive(car) && level.c_lvl < highestLevel && blueprintCount >= neededBlueprints;
  Object.assign(level, {
    min_bp: blueprintCount,
    cur_bp: blueprintCount,
    max_bp: neededBlueprints,
    p: Math.min(100, Math.round((blueprintCount / neededBlueprints) * 100)),
    zc: priceOfNextLevel(level.c_lvl),
    c_s_btn: canRaiseLevel ? 'Y' : 'N',
  });
}

const racePointsPerLevel = 3;

// Returns the race points for a new level. They are fewer if the player couldn't spend them on the car's upgrades.
function racePointsForLevel({ rp: unspentPoints, b: body, l: luck, ai, t: tyres }) {
  const pointsToMaximum = [body, luck, ai, tyres].reduce((sum, { c: points, m: maxPoints }) => sum + maxPoints - points, 0);
  const spendablePoints = Math.max(0, pointsToMaximum - unspentPoints);
  return Math.min(racePointsPerLevel, spendablePoints);
}

// The light below the car gets a new colour at every fifth level.
const levelsPerLight = 5;
const lightColours = ['#1CC8B7', '#FFC93C', '#FF6B2C', '#F0384B', '#8A5BD1', '#3F6FD9'];

function updateLight(car) {
  const level = car.level.c_lvl;
  const hasNewColour = level % levelsPerLight === 0;
  if (!hasNewColour) return;
  const colour = lightColours[level / levelsPerLight - 1];
  const previousLight = car.upgr_visualization?.ug;
  car.upgr_visualization = { ...car.upgr_visualization, ug: { id: 1, ...previousLight, color: colour } };
}

// Raises the car's level. Returns what has changed, for the client.
export function raiseLevel(account, car) {
  const { level, upgr: upgrades } = car;
  account.blueprints[car.b_car_id] -= blueprintsForNextLevel(level.c_lvl);
  level.c_lvl += 1;
  upgrades.rp += racePointsForLevel(upgrades);
  updateLight(car);
  updateCondition(account, car);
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
  const wearFromDriving = randomInt(3, 7);
  const wearFromDamage = Math.min(reportedDamage, 100) * 0.08;
  const protection = (upgrade.c / upgrade.m) * 0.5;
  const wear = (wearFromDriving + wearFromDamage) * (1 - protection);
  part.v = Math.min(100, part.v + Math.round(wear));
}

// ---- the battery ----

const chargeTime = 30 * 60; // seconds until the battery gains one charge

// Adds the charges that the battery has gained. `since` is the time in seconds from which the next one is counted. It is
// not set while the battery is full. `t` contains the seconds until the next one for the client.
function updateCharge({ charge: battery }) {
  const now = Math.floor(Date.now() / 1000);
  const chargingSince = Math.min(battery.since ?? now, now); // the clock may have been set back
  const gainedCharges = Math.floor((now - chargingSince) / chargeTime);
  battery.cur_chrg = Math.min(battery.max_chrg, Math.max(0, battery.cur_chrg) + gainedCharges);

  const isFull = battery.cur_chrg >= battery.max_chrg;
  if (isFull) {
    delete battery.since;
    battery.t = 0;
    return;
  }
  battery.since = chargingSince + gainedCharges * chargeTime;
  battery.t = battery.since + chargeTime - now;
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

onRaceFinished((account, race) => {
  const { car, rank, hasFinished, wearsCar } = race;
  if (!car) return;
  if (hasFinished && car.unit_status === carStatus.onLoan) car.stats.t_e += loanEarningsFor(rank);
  if (!wearsCar) return;

  updateCharge(car); // first add what the car has gained since the last update
  wearCar(car, race);
  trainAiChip(car);
  const isCharged = car.charge.cur_chrg > 0;
  if (hasFinished && rank <= 3 && isCharged) grantBlueprints(account, car);
  useCharge(car, race);
  updateCondition(account, car);
});

// Returns the ZC that count towards keeping a car on loan.
const loanEarningsFor = (rank) => 100 + Math.max(0, 5 - rank) * 50;

function wearCar({ repair, upgr: upgrades }, { cards, scores, collected }) {
  const isBodyProtected = cards.includes('ib');
  const areTyresProtected = cards.includes('it');
  if (!isBodyProtected) wearPart(repair.b, upgrades.b, scores.bodyDamage);
  if (!areTyresProtected) wearPart(repair.t, upgrades.t, scores.tyreDamage);

  const collectedRepair = collected.repair ?? 0;
  for (const part of [repair.b, repair.t]) part.v = Math.max(0, part.v - collectedRepair);
}

// A race uses one charge. The player may have collected others on the track.
function useCharge({ charge: battery }, { collected }) {
  const remainingCharge = Math.max(0, battery.cur_chrg - 1);
  const collectedCharges = collected.charges ?? 0;
  battery.cur_chrg = Math.min(battery.max_chrg, remainingCharge + collectedCharges);
}

function trainAiChip({ ai: skills, upgr: upgrades }) {
  const maxGain = 2 + Math.round(upgrades.ai.c / 3);
  for (const skill of Object.values(skills)) {
    const gain = randomInt(0, maxGain);
    skill.p = Math.min(100, skill.p + gain);
  }
}

// Adds a blueprint card for the car's model, and sometimes two. The more upgrade points the car has for luck, the more
// often that happens.
function grantBlueprints(account, car) {
  const luckPoints = car.upgr.l.c;
  const isLucky = randomInt(30) < luckPoints;
  const wonCount = isLucky ? 2 : 1;
  account.blueprints = { ...account.blueprints, [car.b_car_id]: blueprintCountFor(account, car) + wonCount };
}
