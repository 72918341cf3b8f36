// Where a driver is at what time, for all that should be met.

// From those who are careful in bends to those who race well: m/s, and m/s² to the side.
export const drivers = [{ topSpeed: 40, grip: 4.5 }, { topSpeed: 47, grip: 6.5 }, { topSpeed: 52, grip: 10 }, { topSpeed: 54, grip: 13 }];
const braking = 6.4; // m/s²
const pull = 9;      // m/s² from rest

// The speed at each sample of a lap with which the next bends can be taken.
export function planSpeeds(curves, step, { topSpeed, grip }) {
  const speeds = curves.map((curve) => Math.min(topSpeed, Math.sqrt(grip / Math.max(curve, 1e-4))));
  for (let i = speeds.length * 2 - 1; i >= 0; i -= 1) {
    const [here, ahead] = [i % speeds.length, (i + 1) % speeds.length];
    speeds[here] = Math.min(speeds[here], Math.sqrt(speeds[ahead] ** 2 + 2 * braking * step));
  }
  return speeds;
}
export const pullAt = (speed, topSpeed) => pull * (1 - speed / (topSpeed * 1.08)); // m/s²

// Metres driven since `start`, for each third of a second of a race.
export function drive(line, start, driver, laps = 2) {
  const curves = line.smoothed(line.samples.map(({ curve }) => Math.abs(curve)), 5);
  const speeds = planSpeeds(curves, line.step, driver);
  const driven = [];
  let [seconds, speed] = [0, 0];
  for (let i = 0; i < line.count * laps; i += 1) {
    const faster = Math.sqrt(speed ** 2 + 2 * pullAt(speed, driver.topSpeed) * line.step);
    const next = Math.min(faster, speeds[(start + i + 1) % line.count]);
    seconds += (2 * line.step) / (speed + next);
    speed = next;
    while (driven.length / 3 < seconds) driven.push(i * line.step);
  }
  return driven;
}
