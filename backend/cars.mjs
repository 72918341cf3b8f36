// The cars that the backend gives out, in the format that the client reads in the garage and in races.
import fs from 'node:fs';
import { carFiles } from '../content/builder/lib/sources.mjs';
import { merge } from './records.mjs';

const sample = () => ({
  unit_status: 0, // owned
  car_type: 1,
  car_name: 'Starter',
  b_car_name: 'Sample',
  b_car_id: 1,
  rarity: 'Common',
  car_cat: '',
  car_price: 0,
  li_price: 0,
  is_iap: 'N',
  buy_toast: 'Your first car. It goes wherever you dare to take it.',
  races_held: 0,
  n_plate: { v: 'ZENTO 1', ut: 50, btn_txt: 'Number plate', cs: 'Y' },
  body: { c_stat: 'COLORED', c: '#FF6B2C', dynamic: { c: [], cst: 0, ctd: 0 }, decal: 0, surf: 1 },
  rim: { c: '#C0C0C0', sty: 1, surf: 1, lin: 'NONE' },
  skirt: 0,
  spoil: 0,
  rails: 0,
  brake_c: 'NONE',
  add_l: 0,
  front_shield: 0,
  back_shield: 0,
  side_shield: 0,
  flames: 0,
  invisibility: 0,
  accr: {},
  wp_id: 0,
  stats: { p_p: 0, p_d: '', loan_ut: 0, i_d: 'N', r_time: 0, name: '', t_e: 0, m_e: '0', s: { r_t: 0, r_w: 0 }, e: [1, 2, 3, 4, 5, 6, 7].map((day) => ({ x: `DAY ${day}`, y: 0, d_ut: 0 })), action: { type: 3, btn_txt: '', extend: { ut: 0, days: 0 } } },
  ai: { o_a_a: { p: 10 }, o_s_t: { p: 10 }, d_c: { p: 10 }, r_p_monit: { p: 10 }, a_c_manage: { p: 10 } },
  repair: { t: { v: 0, ut: 0, c_s_btn: 'N' }, b: { v: 0, ut: 0, c_s_btn: 'N' } },
  level: { c_lvl: 1, p: 0, min_bp: 0, cur_bp: 0, max_bp: 0, zc: 0, c_s_btn: 'N' },
  upgr: { rp: 2, b: { c: 0, m: 10, p: 0 }, l: { c: 0, m: 10, p: 0 }, ai: { c: 0, m: 10, p: 0 }, t: { c: 0, m: 10, p: 0 } },
  charge: { max_chrg: 5, cur_chrg: 5, t: 0 },
});

// The properties that differ between the models, by model number: category, weight in kg, top speed in km/h, motor torque
// (in 1000 Nm for each of two wheels), initial acceleration `pull` in m/s², and grip of the front tyres. They are read
// from the models' sources.
const sources = new URL('../content/source/cars/', import.meta.url);
const read = (file) => JSON.parse(fs.readFileSync(new URL(file, sources), 'utf8'));
const limitPerSpeed = 0.6; // the client's speed limit for each km/h of top speed that the player sees

function modelFrom({ category, mass, wheels: { radius, rearRadius = radius }, tuning }) {
  const { carPerformance: { LimitForwardSpeed, gears }, carWheels: { frictionCurveValues: tyres } } = merge(read('tuning.json').all, tuning ?? {});
  return { category, weight: mass, topSpeed: Math.round(LimitForwardSpeed / limitPerSpeed), torque: gears[1], pull: (2000 * gears[1]) / rearRadius / mass, grip: tyres.frontExtremumNonDriftingValue };
}
export const models = Object.fromEntries(carFiles().map((file) => [parseInt(file, 10), modelFrom(read(file))]));
const modelOf = ({ b_car_id }) => models[b_car_id] ?? models[2];
export const highestLevel = 30;

// Returns how much better this car is than its model, as a factor for each value.
function tuningOf({ level, upgr, repair }) {
  const levels = Math.min(level.c_lvl, highestLevel) - 1;
  const given = ({ c, m }) => (m > 0 ? c / m : 0);
  const damage = ({ v }) => Math.min(v, 100) / 100;
  return {
    speed: (1 + levels * 0.004) * (1 - damage(repair.b) * 0.1),
    acceleration: (1 + levels * 0.005) * (1 + given(upgr.ai) * 0.08),
    grip: (1 + levels * 0.002) * (1 + given(upgr.t) * 0.1) * (1 - damage(repair.t) * 0.15),
    brakes: (1 + levels * 0.004) * (1 + given(upgr.b) * 0.06),
  };
}

// Describes one attribute for the client. `vis` is for the garage: a bar between the model's own value and the best
// possible one. `phy` is for the car's physics.
function attribute({ value, own, best, full, text, gain, unit = '' }, physics) {
  const percent = (number) => Math.round(Math.min(1, number / full) * 100);
  const more = gain(value, own);
  return { vis: { p: percent(value), v: text(value), iv: more > 0 ? `${more}${unit}` : '', min_p: percent(own), max_p: percent(best) }, phy: physics };
}

const round = (value, digits = 0) => Number(value.toFixed(digits));
// a tenth longer than at full acceleration, as measured by CarDriveTest.cpp
const secondsTo100 = (pull) => (1.1 * 100 * limitPerSpeed) / 3.6 / pull;
const brakePower = 8000; // Nm, for all models
const brakingMetres = (strength) => 300_000 / strength;
const brakeStrength = (weight) => 300_000 / (28 + weight / 200); // light cars stop sooner, as measured by CarDriveTest.cpp
const powerFor = (gain) => Math.round(brakePower * gain ** 7); // more brake power shortens the braking distance less and less

function attributesOf(car) {
  const { weight, topSpeed, torque, pull, grip } = modelOf(car);
  const tuning = tuningOf(car);
  const repaired = tuningOf({ ...car, repair: { t: { v: 0 }, b: { v: 0 } } });
  const best = tuningOf({ level: { c_lvl: highestLevel }, upgr: { b: { c: 1, m: 1 }, ai: { c: 1, m: 1 }, t: { c: 1, m: 1 } }, repair: { t: { v: 0 }, b: { v: 0 } } });
  const values = (own, factor, most) => ({ own, value: own * factor, best: own * most });
  return {
    t_s: attribute(
      { ...values(topSpeed, tuning.speed, best.speed), full: 330, text: (value) => String(round(value)), gain: (value, own) => round(value - own) },
      { max_t_s: round(topSpeed * repaired.speed, 1), cur_t_s: round(topSpeed * tuning.speed, 1), cur_rpm: 3000 }),
    a: attribute(
      { ...values(pull, tuning.acceleration, best.acceleration), full: 12, text: (value) => secondsTo100(value).toFixed(2), gain: (value, own) => round(secondsTo100(own) - secondsTo100(value), 2) },
      { cur_accl: round(torque * tuning.acceleration, 3) }),
    h: attribute(
      { ...values(grip, tuning.grip, best.grip), full: 2.1, text: (value) => String(round((value / 2.1) * 100)), gain: (value, own) => round(((value - own) / 2.1) * 100), unit: '%' },
      { cur_s: 5, max_n_d_fev: round(grip * repaired.grip, 3), cur_n_d_fev: round(grip * tuning.grip, 3), cur_d_fev: 1.39 }),
    b: attribute(
      { ...values(brakeStrength(weight), tuning.brakes, best.brakes), full: 10_500, text: (value) => `${round(brakingMetres(value))} M`, gain: (value, own) => round(brakingMetres(own) - brakingMetres(value)) },
      { cur_s: 2.8, cur_b_p: powerFor(tuning.brakes) }),
    wgt: weight,
  };
}

// Recalculates the car's attributes. Call this after each change to its model, level, upgrades or damage.
export function tune(car) {
  car.attr = attributesOf(car);
  return car;
}

// Creates a car with these members. All others are copied from the sample car.
export function makeCar(members) {
  const car = merge(sample(), members);
  if (!car.car_cat) car.car_cat = modelOf(car).category;
  const { attr } = members;
  if (attr?.t_s?.phy?.max_t_s !== undefined) return car; // the attributes are up to date
  tune(car);
  return attr?.t_s?.vis ? car : merge(car, { attr: attr ?? {} }); // earlier versions stored other values here: replace them
}

// Returns the badge that a car has earned by racing: 0 for none, then 1 to 9.
const racesPerBadge = 10, badges = 9;
export const badgeOf = (car) => Math.min(badges, Math.ceil((car?.races_held ?? 0) / racesPerBadge));
