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
  // `phy` drives the car: top speed, motor torque of the forward gear, stiffness and friction of the tyres, brakes.
  attr: {
    t_s: attribute(50, '240', { cur_t_s: 240, cur_rpm: 3000 }),
    a: attribute(50, '5', { cur_accl: 2.0 }),
    h: attribute(50, '5', { cur_s: 5, cur_n_d_fev: 1.5, cur_d_fev: 1.39 }),
    b: attribute(50, '5', { cur_s: 2.8, cur_b_p: 8000 }),
    wgt: 1500,
  },
});

// With these members, and the others as the sample car has them.
export const makeCar = (members) => merge(sample(), members);
