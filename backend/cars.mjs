// The cars that the backend gives out, as the client wants to read them: for the garage, and as they travel with a race.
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

// What tells the models apart: their top speed, the motor torque of the forward gear (1000 Nm for each of two wheels), how
// hard that pulls in m/s², and how well the front tyres hold.
// By number, as their sources have them.
const sources = new URL('../content/source/cars/', import.meta.url);
const read = (file) => JSON.parse(fs.readFileSync(new URL(file, sources), 'utf8'));
const limitPerSpeed = 0.6; // the client's limit for each km/h that a car is said to reach

function modelFrom({ category, mass, wheels: { radius, rearRadius = radius }, tuning }) {
  const { carPerformance: { LimitForwardSpeed, gears }, carWheels: { frictionCurveValues: tyres } } = merge(read('tuning.json').all, tuning ?? {});
  return { category, weight: mass, topSpeed: Math.round(LimitForwardSpeed / limitPerSpeed), torque: gears[1], pull: (2000 * gears[1]) / rearRadius / mass, grip: tyres.frontExtremumNonDriftingValue };
}
export const models = Object.fromEntries(carFiles().map((file) => [parseInt(file, 10), modelFrom(read(file))]));
const modelOf = ({ b_car_id }) => models[b_car_id] ?? models[2];
export const highestLevel = 30;

// How much more a car gives than its model, as a factor of each value.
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

// A bar from the model's own value to the best that it can become.
function attribute({ value, own, best, full, text, gain, unit = '' }, physics) {
  const percent = (number) => Math.round(Math.min(1, number / full) * 100);
  const more = gain(value, own);
  return { vis: { p: percent(value), v: text(value), iv: more > 0 ? `${more}${unit}` : '', min_p: percent(own), max_p: percent(best) }, phy: physics };
}

const round = (value, digits = 0) => Number(value.toFixed(digits));
const secondsTo100 = (pull) => (1.1 * 100 * limitPerSpeed) / 3.6 / pull; // and a tenth longer, until all pull; as measured by CarDriveTest.cpp
const brakePower = 8000; // Nm, of every model
const brakingMetres = (strength) => 300_000 / strength;
const brakeStrength = (weight) => 300_000 / (28 + weight / 200); // a light car stops sooner; as measured there, too
const powerFor = (gain) => Math.round(brakePower * gain ** 7); // the more there is, the less more of it shortens the way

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

// After each change of its model, level, points or damage: what it says, and how it drives.
export function tune(car) {
  car.attr = attributesOf(car);
  return car;
}

// With these members, and the others as the sample car has them.
export function makeCar(members) {
  const car = merge(sample(), members);
  if (!car.car_cat) car.car_cat = modelOf(car).category;
  const { attr } = members;
  if (attr?.t_s?.phy?.max_t_s !== undefined) return car; // made here before
  tune(car);
  return attr?.t_s?.vis ? car : merge(car, { attr: attr ?? {} }); // earlier versions told other values there
}

// The badge that a car has earned by racing: none at first, then 1 to 9.
const racesPerBadge = 10, badges = 9;
export const badgeOf = (car) => Math.min(badges, Math.ceil((car?.races_held ?? 0) / racesPerBadge));
