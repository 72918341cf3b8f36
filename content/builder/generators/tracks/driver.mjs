// Where a driver is at what time, for all that should be met.

export const speeds = [36, 42, 49, 57]; // m/s on straights, from beginners to those who race well
const bendCost = 140;                   // m of radius at which a bend takes twice as long

// Metres driven since `start`, for each third of a second of a race.
export function drive(line, start, speed, laps = 2) {
  const curves = line.smoothed(line.samples.map(({ curve }) => Math.abs(curve)), 10);
  const driven = [];
  let seconds = 0;
  for (let i = 0; i < line.count * laps; i += 1) {
    seconds += ((1 + bendCost * curves[(start + i) % line.count]) * line.step) / speed;
    while (driven.length / 3 < seconds) driven.push(i * line.step);
  }
  return driven;
}
