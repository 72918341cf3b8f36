// The cars that the backend gives out, as the client's CarDetails. Races use the same record.
import { attributesOf } from './carAttributes.mjs';
import { modelOf } from './carModels.mjs';
import { mergeInto } from './records.mjs';

const noUpgrade = () => ({ c: 0, m: 10, p: 0 });
const noDamage = () => ({ v: 0, ut: 0, c_s_btn: 'N' });
const firstAiSkill = () => ({ p: 10 });

const sampleCar = () => ({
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
  stats: {
    p_p: 0,
    p_d: '',
    loan_ut: 0,
    i_d: 'N',
    r_time: 0,
    name: '',
    t_e: 0,
    m_e: '0',
    s: { r_t: 0, r_w: 0 },
    e: [1, 2, 3, 4, 5, 6, 7].map((day) => ({ x: `DAY ${day}`, y: 0, d_ut: 0 })),
    action: { type: 3, btn_txt: '', extend: { ut: 0, days: 0 } },
  },
  ai: {
    o_a_a: firstAiSkill(),
    o_s_t: firstAiSkill(),
    d_c: firstAiSkill(),
    r_p_monit: firstAiSkill(),
    a_c_manage: firstAiSkill(),
  },
  repair: { t: noDamage(), b: noDamage() },
  level: { c_lvl: 1, p: 0, min_bp: 0, cur_bp: 0, max_bp: 0, zc: 0, c_s_btn: 'N' },
  upgr: { rp: 2, b: noUpgrade(), l: noUpgrade(), ai: noUpgrade(), t: noUpgrade() },
  charge: { max_chrg: 5, cur_chrg: 5, t: 0 },
});

// Creates a car with these members. All others are copied from the sample car.
export function makeCar(members) {
  const car = mergeInto(sampleCar(), members);
  if (!car.car_cat) car.car_cat = modelOf(car).category;

  const { attr: givenAttributes } = members;
  const areComplete = givenAttributes?.t_s?.phy?.max_t_s !== undefined;
  if (areComplete) return car;
  updateAttributes(car);
  const areFromEarlierVersion = givenAttributes?.t_s?.vis !== undefined; // the new ones replace them
  if (givenAttributes && !areFromEarlierVersion) mergeInto(car, { attr: givenAttributes });
  return car;
}

// Calculates the car's attributes again. Call this after each change to its model, level, upgrades or damage.
export function updateAttributes(car) {
  car.attr = attributesOf(car);
  return car;
}

const racesPerBadge = 10;
const highestBadge = 9;

// Returns the badge that a car has earned by racing: 0 for none, then 1 to 9. The car can be undefined.
export function badgeOf(car) {
  const raceCount = car?.races_held ?? 0;
  return Math.min(highestBadge, Math.ceil(raceCount / racesPerBadge));
}
