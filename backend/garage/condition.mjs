// The condition of a player's cars: level, blueprint cards, damage, charge and loans. `refresh` brings a car's record up
// to date. Races wear a car out, but they also earn cards to upgrade it.
import { randomInt } from 'node:crypto';
import { selectedCarOf } from '../accounts.mjs';
import { highestLevel, tune } from '../cars.mjs';
import { dayLength } from '../days.mjs';
import { afterRace } from '../driven.mjs';
import { tell } from '../inbox.mjs';
import { canDrive, status } from './offers.mjs';

const cardsOf = (account, car) => account.blueprints?.[car.b_car_id] ?? 0;
const cardsFor = (level) => 2 + level; // needed for the next level
const priceOfLevel = (level) => 150 + level * 100;
const pointsOfLevel = 3; // race points for each new level, unless there is nothing left to spend them on
const roomIn = ({ rp, b, l, ai, t }) => Math.max(0, [b, l, ai, t].reduce((room, { c, m }) => room + m - c, -rp));
// colours of the light below the car; it changes at every fifth level
const looks = ['#1CC8B7', '#FFC93C', '#FF6B2C', '#F0384B', '#8A5BD1', '#3F6FD9'];

const chargeTime = 30 * 60; // seconds
const seconds = () => Math.floor(Date.now() / 1000);

const loanDays = 7;
const loanTarget = 30_000; // ZC that the player has to earn with the car to keep it
const earlierTarget = 1500; // for loans that began in an earlier version
const extension = { ut: 300, days: loanDays };

function charge({ charge: battery }) {
  const now = seconds();
  battery.since = Math.min(battery.since ?? now, now); // the clock may have been set back
  const steps = Math.floor((now - battery.since) / chargeTime);
  battery.cur_chrg = Math.min(battery.max_chrg, Math.max(0, battery.cur_chrg) + steps);
  battery.since += steps * chargeTime;
  battery.t = battery.since + chargeTime - now;
  if (battery.cur_chrg < battery.max_chrg) return;
  battery.t = 0;
  delete battery.since;
}

const targetOf = ({ stats }) => stats.loan_ut || earlierTarget;
const isEarned = (car) => car.stats.t_e >= targetOf(car);

function showLoan(car) {
  const { stats } = car;
  const target = targetOf(car);
  // The client returns the car when its countdown ends. Send at least one second, because it starts no countdown at 0.
  const atLeast = isEarned(car) ? 0 : 1;
  const left = Math.max(atLeast, car.loanEnds - seconds());
  const isLastDay = left > 0 && left <= dayLength; // the client counts down the seconds
  Object.assign(stats, {
    p_p: Math.min(stats.t_e, target),
    p_d: `${stats.t_e} / ${target} ZC`,
    loan_ut: target,
    i_d: isLastDay ? 'N' : 'Y',
    r_time: isLastDay ? left : Math.ceil(left / dayLength),
    action: { type: isEarned(car) ? 1 : 2, btn_txt: isEarned(car) ? 'OWN IT' : 'EXTEND', extend: extension },
  });
}

export function refresh(account, car) {
  const { level, repair } = car;
  const cards = cardsOf(account, car);
  const needed = cardsFor(level.c_lvl);
  const canRise = canDrive(car) && level.c_lvl < highestLevel && cards >= needed;
  Object.assign(level, { min_bp: cards, cur_bp: cards, max_bp: needed, p: Math.min(100, Math.round((cards / needed) * 100)), zc: priceOfLevel(level.c_lvl), c_s_btn: canRise ? 'Y' : 'N' });
  for (const [part, price] of [[repair.t, 4], [repair.b, 6]]) Object.assign(part, { ut: part.v * price, c_s_btn: part.v > 0 ? 'Y' : 'N' });
  charge(car);
  if (car.unit_status === status.onLoan) showLoan(car);
  return tune(car);
}

// True if the loan has ended. A car that the player has earned stays until they take it over.
export const isLoanOver = (car) => car.unit_status === status.onLoan && car.loanEnds <= seconds() && !isEarned(car);
// Takes back the cars whose loan has ended, and informs the player. The cars are stored in `goneBack`, because the player
// may buy them later. If the clock was wrong, the player gets them back.
export function endLoans(account) {
  const { cars, goneBack = [] } = account;
  const over = cars.filter(isLoanOver);
  const early = goneBack.filter((car) => !isLoanOver(car));
  if (!over.length && !early.length) return;
  account.cars = [...cars.filter((car) => !over.includes(car)), ...early];
  account.goneBack = [...goneBack.filter((car) => !early.includes(car)), ...over];
  if (!selectedCarOf(account)) {
    const before = Object.values(account.lastCars ?? {});
    account.selectedCar = (account.cars.find((car) => before.includes(car.unit_id)) ?? account.cars[0]).unit_id;
  }
  for (const { car_name: name } of over)
    tell(account, {
      title: `${name} has been returned`,
      subtitle: 'Your loan has ended',
      desc: `Your loan of ${name} has ended. You can still buy it for QP, upgrades and all: go to the garage and tap MARKET.`,
      action: { type: 'GN', btn_txt: 'GARAGE', data: { v: 'GRG' } },
    });
}
// Extends the loan. If it has already ended, the extension begins now.
export const extendLoan = (car) => (car.loanEnds = Math.max(car.loanEnds, seconds()) + extension.days * dayLength);
export const startLoan = () => ({ unit_status: status.onLoan, loanEnds: seconds() + loanDays * dayLength, stats: { loan_ut: loanTarget } });

// ---- new levels, charging, and wear after a race ----

export function raiseLevel(account, car) {
  const { level, upgr } = car;
  account.blueprints[car.b_car_id] -= cardsFor(level.c_lvl);
  level.c_lvl += 1;
  upgr.rp += Math.min(pointsOfLevel, roomIn(upgr));
  const light = looks[Math.floor(level.c_lvl / 5) - 1];
  if (light && level.c_lvl % 5 === 0) car.upgr_visualization = { ...car.upgr_visualization, ug: { id: 1, ...car.upgr_visualization?.ug, color: light } };
  refresh(account, car);
  return { lvl: level.c_lvl, p: level.p, min_bp: level.min_bp, max_bp: level.max_bp, cur_bp: level.cur_bp, rp: upgr.rp, zc: level.zc, c_s_btn: level.c_s_btn, ...(car.upgr_visualization && { upgr_visualization: car.upgr_visualization }) };
}

export function addCharge(car, amount) {
  const before = car.charge.cur_chrg;
  car.charge.cur_chrg = Math.min(car.charge.max_chrg, before + amount);
  charge(car);
  return car.charge.cur_chrg - before;
}

afterRace((account, { car, place, isHome, cards, scores, found, wears }) => {
  if (!car) return;
  if (isHome && car.unit_status === status.onLoan) car.stats.t_e += 100 + Math.max(0, 5 - place) * 50;
  if (!wears) return;
  charge(car); // first add what the car has gained since the last update
  const wear = (part, durability, reported = 0) => {
    const worn = (randomInt(3, 7) + Math.min(reported, 100) * 0.08) * (1 - (durability.c / durability.m) * 0.5);
    part.v = Math.min(100, part.v + Math.round(worn));
  };
  if (!cards.includes('ib')) wear(car.repair.b, car.upgr.b, scores[4]);
  if (!cards.includes('it')) wear(car.repair.t, car.upgr.t, scores[5]);
  for (const part of [car.repair.b, car.repair.t]) part.v = Math.max(0, part.v - (found.repair ?? 0));
  for (const skill of Object.values(car.ai)) skill.p = Math.min(100, skill.p + randomInt(0, 2 + Math.round(car.upgr.ai.c / 3)));
  // A rank among the first three earns a blueprint card for the car's model, and sometimes two. The player must have
  // finished the race with a charged car.
  if (isHome && place <= 3 && car.charge.cur_chrg > 0) {
    const isLucky = randomInt(30) < car.upgr.l.c;
    account.blueprints = { ...account.blueprints, [car.b_car_id]: cardsOf(account, car) + (isLucky ? 2 : 1) };
  }
  car.charge.cur_chrg = Math.min(car.charge.max_chrg, Math.max(0, car.charge.cur_chrg - 1) + (found.charges ?? 0));
  refresh(account, car);
});
