// The properties in which the car models differ, read from the models' sources.
import fs from 'node:fs';
import { carFiles } from '../content/builder/lib/sources.mjs';
import { merge } from './records.mjs';

const sourceFolder = new URL('../content/source/cars/', import.meta.url);
const readSource = (file) => JSON.parse(fs.readFileSync(new URL(file, sourceFolder), 'utf8'));
export const speedLimitPerTopSpeed = 0.6; // the client's speed limit for each km/h of top speed that the player sees
const defaultModel = 2;

function modelFrom({ category, mass, wheels: { radius, rearRadius = radius }, tuning = {} }) {
  const { carPerformance, carWheels } = merge(readSource('tuning.json').all, tuning);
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

export const models = Object.fromEntries(carFiles().map((file) => [parseInt(file, 10), modelFrom(readSource(file))])); // by number
export const modelOf = ({ b_car_id: number }) => models[number] ?? models[defaultModel];
