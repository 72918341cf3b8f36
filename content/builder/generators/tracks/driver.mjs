// Calculates how fast a car can drive around a track, and how far it has come at each moment of a race.
//
// The paths of the jet and the trains are chosen with these results, so that players meet them. The race server uses planSpeeds() and
// accelerationAt() for the cars of computer opponents.

// Typical players, from one who is careful in bends to one who races well.
// `topSpeed` is in m/s, `grip` is the highest lateral acceleration in bends, in m/s².
export const drivers = [
  { topSpeed: 40, grip: 4.5 },
  { topSpeed: 47, grip: 6.5 },
  { topSpeed: 52, grip: 10 },
  { topSpeed: 54, grip: 13 },
];

export const recordsPerSecond = 3; // in the results of distancesDriven(), and of flightPositions() in flight.mjs

const braking = 6.4; // m/s²
const accelerationFromRest = 9; // m/s²

// Returns the highest possible speed at each sample of a lap, in m/s, so that the car can still brake for the next bends.
// `curves` are the curvatures at the samples: 1 / radius in metres, also positive in bends to the left. `step` is the distance between two
// samples in metres.
export function planSpeeds(curves, step, { topSpeed, grip }) {
  const speeds = curves.map((curve) => Math.min(topSpeed, Math.sqrt(grip / Math.max(curve, 1e-4))));
  // Go backwards, because each sample limits the speed at the one before. The second lap is for bends just after the first sample:
  // they also limit the speed at the end of the lap.
  for (let i = speeds.length * 2 - 1; i >= 0; i -= 1) {
    const here = i % speeds.length;
    const next = (i + 1) % speeds.length;
    const speedToBrakeFrom = Math.sqrt(speeds[next] ** 2 + 2 * braking * step);
    speeds[here] = Math.min(speeds[here], speedToBrakeFrom);
  }
  return speeds;
}

// Returns the acceleration at full throttle, in m/s². It decreases with the speed (m/s), and is still above 0 at the top speed.
export const accelerationAt = (speed, topSpeed) => accelerationFromRest * (1 - speed / (topSpeed * 1.08));

// Returns how many metres a car has driven since the start of a race, `recordsPerSecond` times a second.
// `start` is the index of the sample where the car starts. `driver` is one of `drivers`.
export function distancesDriven(line, start, driver) {
  const laps = 2;
  const curves = line.smoothed(line.samples.map(({ curve }) => Math.abs(curve)), 5);
  const plannedSpeeds = planSpeeds(curves, line.step, driver);
  const distances = [];
  let seconds = 0;
  let speed = 0;
  for (let i = 0; i < line.count * laps; i += 1) {
    const speedAtFullThrottle = Math.sqrt(speed ** 2 + 2 * accelerationAt(speed, driver.topSpeed) * line.step);
    const nextSpeed = Math.min(speedAtFullThrottle, plannedSpeeds[(start + i + 1) % line.count]);
    seconds += (2 * line.step) / (speed + nextSpeed);
    speed = nextSpeed;

    // Add a record for each moment that has passed since the last one. There can be none or several, depending on the speed.
    while (distances.length / recordsPerSecond < seconds) distances.push(i * line.step);
  }
  return distances;
}
