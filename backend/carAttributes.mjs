// How a car drives, and how the garage shows it. This depends on the car's model, tuning, level, upgrades and damage.
import { modelOf, speedLimitPerTopSpeed } from './carModels.mjs';

export const highestLevel = 30;

// Compares this car with its model. Returns a factor for each value: above 1 is better, and below 1 is worse.
function performanceFactorsOf({ level, upgr: upgrades, repair }) {
  const levelsGained = Math.min(level.c_lvl, highestLevel) - 1;
  const levelFactor = (gainPerLevel) => 1 + levelsGained * gainPerLevel;
  const upgradeFactor = ({ c: points, m: maxPoints }, maxGain) => {
    const share = maxPoints > 0 ? points / maxPoints : 0;
    return 1 + share * maxGain;
  };
  const damageFactor = ({ v: percent }, maxLoss) => {
    const damage = Math.min(percent, 100) / 100;
    return 1 - damage * maxLoss;
  };
  return {
    speed: levelFactor(0.004) * damageFactor(repair.b, 0.1),
    acceleration: levelFactor(0.005) * upgradeFactor(upgrades.ai, 0.08),
    grip: levelFactor(0.002) * upgradeFactor(upgrades.t, 0.1) * damageFactor(repair.t, 0.15),
    brakes: levelFactor(0.004) * upgradeFactor(upgrades.b, 0.06),
  };
}
const undamaged = { t: { v: 0 }, b: { v: 0 } };
const fullyUpgraded = { c: 1, m: 1 };
const bestFactors = performanceFactorsOf({
  level: { c_lvl: highestLevel },
  upgr: { b: fullyUpgraded, ai: fullyUpgraded, t: fullyUpgraded },
  repair: undamaged,
});

// ---- the attributes, as the client's CarAttributes ----
// Each attribute has two parts. `vis` is for the garage, and `phy` for driving. RaceCarRecords.h in the game explains the
// members of `phy`.

const round = (value, digits = 0) => Number(value.toFixed(digits));

// Returns `vis`, which the garage shows: a bar between the model's own value and the best possible one.
//   modelValue, value, bestValue  the values of the model, of this car, and of a perfect one
//   fullBar                       the value at the end of the bar
//   text                          the value of this car as text
//   gain                          the improvement over the model, as a number; shown only if it is positive
//   unit                          the unit of `gain`
function visibleAttribute({ modelValue, value, bestValue, fullBar, text, gain, unit = '' }) {
  const percentOf = (number) => Math.round(Math.min(1, number / fullBar) * 100);
  return {
    p: percentOf(value),
    v: text,
    iv: gain > 0 ? `${gain}${unit}` : '',
    min_p: percentOf(modelValue),
    max_p: percentOf(bestValue),
  };
}

function topSpeedAttribute({ topSpeed }, factors, undamagedFactors) {
  const value = topSpeed * factors.speed;
  return {
    vis: visibleAttribute({
      modelValue: topSpeed, value, bestValue: topSpeed * bestFactors.speed,
      fullBar: 330, text: String(round(value)),
      gain: round(value - topSpeed),
    }),
    phy: { max_t_s: round(topSpeed * undamagedFactors.speed, 1), cur_t_s: round(value, 1), cur_rpm: 3000 },
  };
}

// The time from 0 to 100 km/h is a tenth longer than at full acceleration, as measured by CarDriveTest.cpp.
const secondsTo100 = (acceleration) => (1.1 * 100 * speedLimitPerTopSpeed) / 3.6 / acceleration;

function accelerationAttribute({ acceleration, torque }, factors) {
  const value = acceleration * factors.acceleration;
  return {
    vis: visibleAttribute({
      modelValue: acceleration, value, bestValue: acceleration * bestFactors.acceleration,
      fullBar: 12, text: secondsTo100(value).toFixed(2),
      gain: round(secondsTo100(acceleration) - secondsTo100(value), 2),
    }),
    phy: { cur_accl: round(torque * factors.acceleration, 3) },
  };
}

const fullGrip = 2.1;

function handlingAttribute({ grip }, factors, undamagedFactors) {
  const value = grip * factors.grip;
  return {
    vis: visibleAttribute({
      modelValue: grip, value, bestValue: grip * bestFactors.grip,
      fullBar: fullGrip, text: String(round((value / fullGrip) * 100)),
      gain: round(((value - grip) / fullGrip) * 100), unit: '%',
    }),
    phy: { cur_s: 5, max_n_d_fev: round(grip * undamagedFactors.grip, 3), cur_n_d_fev: round(value, 3), cur_d_fev: 1.39 },
  };
}

// The strength of the brakes is only used for the garage. If it doubles, the braking distance halves. Light cars stop
// sooner, as measured by CarDriveTest.cpp.
const strengthForOneMetre = 300_000;
const brakeStrengthOf = (weight) => strengthForOneMetre / (28 + weight / 200);
const brakingMetres = (strength) => strengthForOneMetre / strength;
const brakeTorque = 8000; // Nm, for all models
// More torque shortens the distance less and less.
const brakeTorqueFor = (factors) => Math.round(brakeTorque * factors.brakes ** 7);

function brakesAttribute({ weight }, factors) {
  const strength = brakeStrengthOf(weight);
  const value = strength * factors.brakes;
  return {
    vis: visibleAttribute({
      modelValue: strength, value, bestValue: strength * bestFactors.brakes,
      fullBar: 10_500, text: `${round(brakingMetres(value))} M`,
      gain: round(brakingMetres(strength) - brakingMetres(value)),
    }),
    phy: { cur_s: 2.8, cur_b_p: brakeTorqueFor(factors) },
  };
}

// Returns the properties of the car's model, improved by the tuning of this car. Only some of the cars on offer are tuned.
function tunedModelOf(car) {
  const model = modelOf(car);
  const { tuning = 1 } = car;
  return {
    ...model,
    topSpeed: model.topSpeed * tuning,
    torque: model.torque * tuning,
    acceleration: model.acceleration * tuning,
    grip: model.grip * tuning,
  };
}

export function attributesOf(car) {
  const model = tunedModelOf(car);
  const factors = performanceFactorsOf(car);
  const undamagedFactors = performanceFactorsOf({ ...car, repair: undamaged });
  return {
    t_s: topSpeedAttribute(model, factors, undamagedFactors),
    a: accelerationAttribute(model, factors),
    h: handlingAttribute(model, factors, undamagedFactors),
    b: brakesAttribute(model, factors),
    wgt: model.weight,
  };
}
