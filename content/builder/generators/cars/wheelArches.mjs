// The wheel arches of a car, and the plates that close its body from below.
//
// In the source of a car, "wheels" sets where the wheels are and how large they are. "wheels.arch" and "wheels.rearArch" are the
// gaps above the front and rear tyres, and "flare" is how far the body bulges around them.
import { add, normalize, scale, smoothstep } from '../../lib/vector.mjs';
import { cutOut, rimOf } from './cutting.mjs';
import { disc } from './outlines.mjs';
import { bluishGrey } from './palette.mjs';
import { withFlatNormals } from './smoothing.mjs';

const defaultGap = 0.055; // metres between tyre and body
const defaultFlare = 0.02; // metres

// Returns the front and the rear arch. `z` and `wheelRadius` are those of the wheel.
function archesOf({ wheels, flare = [] }) {
  const frontGap = wheels.arch ?? defaultGap;
  return [
    { z: wheels.front, wheelRadius: wheels.radius, gap: frontGap, flare: flare[0] ?? defaultFlare },
    { z: wheels.rear, wheelRadius: wheels.rearRadius ?? wheels.radius, gap: wheels.rearArch ?? frontGap, flare: flare[1] ?? defaultFlare },
  ];
}

// Returns the x of the wall between the wheels and the middle of the car.
const innerWallOf = ({ wheels }) => (wheels.track - (wheels.width ?? 0.25)) / 2 - 0.07;

// Returns a point of the body, moved outwards if it is near a wheel.
export function flaredPoint([x, y, z], car) {
  const isSide = x > 0.5;
  if (!isSide) return [x, y, z];

  const bulge = archesOf(car).reduce((sum, { z: wheelZ, wheelRadius, flare }) => {
    const distance = Math.hypot(z - wheelZ, (y - wheelRadius) * 1.05);
    return sum + flare * (1 - smoothstep(wheelRadius + 0.04, wheelRadius + 0.42, distance));
  }, 0);
  return [x + bulge * smoothstep(0.5, 0.8, x), y, z];
}

export function addWheelArches(half, car, detail) {
  const wallX = innerWallOf(car);
  for (const { z, wheelRadius, gap } of archesOf(car)) {
    const outline = disc([z, wheelRadius], wheelRadius + gap, sidesOfArch(detail));
    const isOuterPanel = (polygon) => !polygon.isCabin && polygon.points.every(([x]) => x > 0.45);
    const removed = cutOut(half, 'side', outline, isOuterPanel);
    for (const [from, to] of rimOf(removed, 'side', outline)) addArchSection(half, from, to, { wheelRadius, wheelZ: z, wallX });

    const wall = disc([z, wheelRadius], wheelRadius + gap + 0.01, 14).map(([wallZ, y]) => [wallX, Math.max(y, 0.2), wallZ]);
    half.polygons.push(withFlatNormals({ slot: 'dark', colour: bluishGrey(0.22), points: wall.reverse() }));
  }
}

function sidesOfArch(detail) {
  if (detail === 1) return 40;
  return detail > 0.3 ? 24 : 14;
}

// Adds the inside of an arch behind one section of its rim: first the folded edge of the metal, then the dark lining.
function addArchSection(half, from, to, { wheelRadius, wheelZ, wallX }) {
  // Returns the point of the lining at `x` that is `outwards` metres further away from the wheel's axle.
  const liningAt = ([, y, z], x, outwards) => add([x, y, z], scale(normalize([0, y - wheelRadius, z - wheelZ]), outwards));
  const foldWidth = 0.03;
  const foldFrom = liningAt(from, from[0] - foldWidth, 0.002);
  const foldTo = liningAt(to, to[0] - foldWidth, 0.002);
  half.polygons.push(
    withFlatNormals({ slot: 'paint', colour: bluishGrey(0.55), points: [from, to, foldTo, foldFrom] }),
    withFlatNormals({ slot: 'dark', colour: bluishGrey(0.35), points: [foldFrom, foldTo, liningAt(to, wallX, 0.01), liningAt(from, wallX, 0.01)] }));
}

// Adds two plates below the car: one between the wheels of each axle, and one between the front and the rear wheel.
export function addUnderbody(half, car) {
  const { floor: y = 0.19, body: [sill] } = car;
  const [frontArch, rearArch] = archesOf(car);
  const innerX = Math.min(innerWallOf(car), 0.66);
  const outerX = 0.86;
  const front = sill.front - 0.08;
  const rear = sill.rear + 0.08;
  const behindFrontWheel = frontArch.z - frontArch.wheelRadius - 0.04;
  const aheadOfRearWheel = rearArch.z + rearArch.wheelRadius + 0.04;

  half.face('dark', bluishGrey(0.25), [0, y, rear], [innerX, y, rear + 0.05], [innerX, y, front - 0.15], [0, y, front]);
  half.face('dark', bluishGrey(0.25),
    [innerX, y, aheadOfRearWheel], [outerX, y, aheadOfRearWheel], [outerX, y, behindFrontWheel], [innerX, y, behindFrontWheel]);
}
