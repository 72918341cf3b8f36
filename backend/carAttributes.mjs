// How a car drives, and how the garage shows it. This depends on the car's model, level, upgrades and damage.
import { modelOf, speedLimitPerTopSpeed } from './carModels.mjs';

export const highestLevel = 30;

// Returns how much better this car is than its model, as a factor for each value.
function tuningOf({ level, upgr: upgrades, repair }) {
  const levelsGained = Math.min(level.c_lvl, highestLevel) - 1;
  const shareOf = ({ c: points, m: maxPoints }) => (maxPoints > 0 ? points / maxPoints : 0);
  const damageOf = ({ v: percent }) => Math.min(percent, 100) / 100;
  return {
    speed: (1 + levelsGained * 0.004) * (1 - damageOf(repair.b) * 0.1),
    acceleration: (1 + levelsGained * 0.005) * (1 + shareOf(upgrades.ai) * 0.08),
    grip: (1 + levelsGained * 0.002) * (1 + shareOf(upgrades.t) * 0.1) * (1 - damageOf(repair.t) * 0.15),
    brakes: (1 + levelsGained * 0.004) * (1 + shareOf(upgrades.b) * 0.06),
  };
}
const undamaged = { t: { v: 0 }, b: { v: 0 } };
const fullyUpgraded = { c: 1, m: 1 };
const bestTuning = tuningOf({
  level: { c_lvl: highestLevel },
  upgr: { b: fullyUpgraded, ai: fullyUpgraded, t: fullyUpgraded },
  repair: undamaged,
});

// ---- the attributes, as the client's CarAttributes ----

const round = (value, digits = 0) => Number(value.toFixed(digits));

// Returns `vis`, which the garage shows: a bar between the model's own value and the best possible one.
//   modelValue, value, bestValue  the values of the model, of this car, and of a perfect one
//   fullBar                       the value at the end of the bar
//   textOf(value)                 the value as text
//   gain                          the improvement over the model, as a number; shown only if it is positive
//   unit                          the unit of `gain`
function visibleAttribute({ modelValue, value, bestValue, fullBar, textOf, gain, unit = '' }) {
  const percentOf = (number) => Math.round(Math.min(1, number / fullBar) * 100);
  return {
    p: percentOf(value),
    v: textOf(value),
    iv: gain > 0 ? `${gain}${unit}` : '',
    min_p: percentOf(modelValue),
    max_p: percentOf(bestValue),
  };
}

function topSpeedOf({ topSpeed }, tuning, undamagedTuning) {
  const value = topSpeed * tuning.speed;
  return {
    vis: visibleAttribute({
      modelValue: topSpeed, value, bestValue: topSpeed * bestTuning.speed,
      fullBar: 330, textOf: (speed) => String(round(speed)),
      gain: round(value - topSpeed),
    }),
    phy: { max_t_s: round(topSpeed * undamagedTuning.speed, 1), cur_t_s: round(value, 1), cur_rpm: 3000 },
  };
}

// The time from 0 to 100 km/h is a tenth longer than at full acceleration, as measured by CarDriveTest.cpp.
const secondsTo100 = (acceleration) => (1.1 * 100 * speedLimitPerTopSpeed) / 3.6 / acceleration;

function accelerationOf({ acceleration, torque }, tuning) {
  const value = acceleration * tuning.acceleration;
  return {
    vis: visibleAttribute({
      modelValue: acceleration, value, bestValue: acceleration * bestTuning.acceleration,
      fullBar: 12, textOf: (own) => secondsTo100(own).toFixed(2),
      gain: round(secondsTo100(acceleration) - secondsTo100(value), 2),
    }),
    phy: { cur_accl: round(torque * tuning.acceleration, 3) },
  };
}

const fullGrip = 2.1;

function handlingOf({ grip }, tuning, undamagedTuning) {
  const value = grip * tuning.grip;
  return {
    vis: visibleAttribute({
      modelValue: grip, value, bestValue: grip * bestTuning.grip,
      fullBar: fullGrip, textOf: (own) => String(round((own / fullGrip) * 100)),
      gain: round(((value - grip) / fullGrip) * 100), unit: '%',
    }),
    phy: { cur_s: 5, max_n_d_fev: round(grip * undamagedTuning.grip, 3), cur_n_d_fev: round(value, 3), cur_d_fev: 1.39 },
  };
}

// The strength of the brakes is only used for the garage. If it doubles, the braking distance halves. Light cars stop
// sooner, as measured by CarDriveTest.cpp.
const strengthForOneMetre = 300_000;
const brakeStrengthOf = (weight) => strengthForOneMetre / (28 + weight / 200);
const brakingMetres = (strength) => strengthForOneMetre / strength;
const brakeTorque = 8000; // Nm, for all models
// More torque shortens the distance less and less.
const brakeTorqueFor = (tuning) => Math.round(brakeTorque * tuning.brakes ** 7);

function brakesOf({ weight }, tuning) {
  const strength = brakeStrengthOf(weight);
  const value = strength * tuning.brakes;
  return {
    vis: visibleAttribute({
      modelValue: strength, value, bestValue: strength * bestTuning.brakes,
      fullBar: 10_500, textOf: (own) => `${round(brakingMetres(own))} M`,
      gain: round(brakingMetres(strength) - brakingMetres(value)),
    }),
    phy: { cur_s: 2.8, cur_b_p: brakeTorqueFor(tuning) },
  };
}

export function attributesOf(car) {
  const model = modelOf(car);
  const tuning = tuningOf(car);
  const undamagedTuning = tuningOf({ ...car, repair: undamaged });
  return {
    t_s: topSpeedOf(model, tuning, undamagedTuning),
    a: accelerationOf(model, tuning),
    h: handlingOf(model, tuning, undamagedTuning),
    b: brakesOf(model, tuning),
    wgt: model.weight,
  };
}
