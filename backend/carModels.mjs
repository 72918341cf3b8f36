// The properties in which the car models differ, read from the models' sources.
import fs from 'node:fs';
import { carFiles } from '../content/builder/lib/sources.mjs';
import { mergeInto } from './records.mjs';

const sourceFolder = new URL('../content/source/cars/', import.meta.url);
const readSource = (file) => JSON.parse(fs.readFileSync(new URL(file, sourceFolder), 'utf8'));
export const speedLimitPerTopSpeed = 0.6; // the client's speed limit for each km/h of top speed that the player sees
const defaultModel = 2;

// Returns the properties of a model. The argument is the content of its source file.
function modelFromSource({ category, mass, wheels: { radius, rearRadius = radius }, tuning = {} }) {
  const commonTuning = readSource('tuning.json').all;
  const { carPerformance, carWheels } = mergeInto(commonTuning, tuning);
  const torque = carPerformance.gears[1];
  return {
    category,
    weight: mass, // kg
    topSpeed: Math.round(carPerformance.LimitForwardSpeed / speedLimitPerTopSpeed), // km/h, as the player sees it
    torque, // of the motor, in 1000 Nm for each of two wheels
    acceleration: (2000 * torque) / rearRadius / mass, // m/s² at the start
    grip: carWheels.frictionCurveValues.frontExtremumNonDriftingValue, // of the front tyres
  };
}

// The models by number. The names of their source files begin with it, such as 1-compact.json.
export const models = Object.fromEntries(carFiles().map((file) => [parseInt(file, 10), modelFromSource(readSource(file))]));
export const modelOf = ({ b_car_id: number }) => models[number] ?? models[defaultModel];
