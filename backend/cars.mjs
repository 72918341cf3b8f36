// The cars that the backend gives out, as the client wants to read them: for the garage, and as they travel with a race.
import { merge } from './records.mjs';

const attribute = (percent, value, physics) => ({ vis: { p: percent, v: value, iv: value }, phy: physics });

const sample = () => ({
  unit_status: 0, // owned
  car_type: 1,
  car_name: 'Sample',
  b_car_name: 'Sample',
  b_car_id: 1,
  races_held: 0,
  n_plate: { v: 'ZENTO 1', ut: 0, btn_txt: '', cs: '' },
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
  repair: { t: { v: 0, ut: 0, c_s_btn: 'N' }, b: { v: 0, ut: 0, c_s_btn: 'N' } },
});

// What tells the models apart: their top speed, the motor torque of the forward gear, and how well the front tyres hold.
const models = {
  1: { weight: 1150, topSpeed: 220, acceleration: 1.4, grip: 1.5 },
  2: { weight: 1450, topSpeed: 240, acceleration: 1.95, grip: 1.5 },
  3: { weight: 1750, topSpeed: 250, acceleration: 2.5, grip: 1.35 },
  4: { weight: 1400, topSpeed: 280, acceleration: 2.15, grip: 1.75 },
};
const attributesOf = ({ weight, topSpeed, acceleration, grip }) => ({
  t_s: attribute(50, String(topSpeed), { cur_t_s: topSpeed, cur_rpm: 3000 }),
  a: attribute(50, '5', { cur_accl: acceleration }),
  h: attribute(50, '5', { cur_s: 5, cur_n_d_fev: grip, cur_d_fev: 1.39 }),
  b: attribute(50, '5', { cur_s: 2.8, cur_b_p: 8000 }),
  wgt: weight,
});

// With these members, and the others as the sample car has them.
export const makeCar = (members) => merge({ ...sample(), attr: attributesOf(models[members.b_car_id ?? 1] ?? models[2]) }, members);
