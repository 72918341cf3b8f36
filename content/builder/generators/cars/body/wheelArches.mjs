// Cuts the wheel arches into the body of a car, and closes the body from below.
//
// The arches fit the wheels. These values of the car's JSON file shape them:
//   wheels.arch       gap between the front tyres and the body, in metres
//   wheels.rearArch   the same for the rear tyres
//   flare             how far the body bulges around the wheels, in metres: [front, rear]
import { add, normalize, scale, smoothstep } from '../../../lib/vector.mjs';
import { bluishGrey } from '../palette.mjs';
import { withFlatNormals } from '../smoothing.mjs';
import { cutOut, rimOf } from './cutting.mjs';
import { disc } from './outlines.mjs';

const defaultGap = 0.055;
const defaultFlare = 0.02;

// Returns the measures of the front and of the rear arch.
function archesOf({ wheels, flare = [] }) {
  const { radius, rearRadius = radius, arch = defaultGap, rearArch = arch } = wheels;
  const [frontFlare = defaultFlare, rearFlare = defaultFlare] = flare;
  return [
    { wheelZ: wheels.front, wheelRadius: radius, gap: arch, flare: frontFlare },
    { wheelZ: wheels.rear, wheelRadius: rearRadius, gap: rearArch, flare: rearFlare },
  ];
}

// Returns x of the wall that closes the arches towards the middle of the car.
const wallXOf = ({ wheels }) => (wheels.track - (wheels.width ?? 0.25)) / 2 - 0.07;

// Returns a point of the body, moved outwards if it is near a wheel.
export function flaredPoint([x, y, z], car) {
  const isSide = x > 0.5;
  if (!isSide) return [x, y, z];

  const bulge = archesOf(car).reduce((sum, { wheelZ, wheelRadius, flare }) => {
    const distance = Math.hypot(z - wheelZ, (y - wheelRadius) * 1.05);
    return sum + flare * (1 - smoothstep(wheelRadius + 0.04, wheelRadius + 0.42, distance));
  }, 0);
  return [x + bulge * smoothstep(0.5, 0.8, x), y, z];
}

// `half` is the right half of the body.
export function addWheelArches(half, car, detail) {
  const wallX = wallXOf(car);
  const isSidePanel = (polygon) => !polygon.isCabin && polygon.points.every(([x]) => x > 0.45);
  for (const { wheelZ, wheelRadius, gap } of archesOf(car)) {
    const axle = [wheelZ, wheelRadius]; // on the side view
    const outline = disc(axle, wheelRadius + gap, sideCountFor(detail));
    const removed = cutOut(half, 'side', outline, isSidePanel);
    for (const [from, to] of rimOf(removed, 'side', outline)) addArchSection(half, from, to, { axle, wallX });

    const wall = disc(axle, wheelRadius + gap + 0.01, 14).map(([z, y]) => [wallX, Math.max(y, 0.2), z]);
    half.polygons.push(withFlatNormals({ slot: 'dark', colour: bluishGrey(0.22), points: wall.reverse() }));
  }
}

function sideCountFor(detail) {
  if (detail === 1) return 40;
  return detail > 0.3 ? 24 : 14;
}

// Adds what is behind one side of the opening: the folded edge of the metal, and then the dark lining up to the wall.
function addArchSection(half, from, to, { axle: [axleZ, axleY], wallX }) {
  // Returns the point at another `x`, and `outwards` metres further away from the axle.
  const liningAt = ([, y, z], x, outwards) => add([x, y, z], scale(normalize([0, y - axleY, z - axleZ]), outwards));
  const foldWidth = 0.03;
  const foldFrom = liningAt(from, from[0] - foldWidth, 0.002);
  const foldTo = liningAt(to, to[0] - foldWidth, 0.002);
  half.polygons.push(
    withFlatNormals({ slot: 'paint', colour: bluishGrey(0.55), points: [from, to, foldTo, foldFrom] }),
    withFlatNormals({ slot: 'dark', colour: bluishGrey(0.35), points: [foldFrom, foldTo, liningAt(to, wallX, 0.01), liningAt(from, wallX, 0.01)] }));
}

// Adds two plates below the car: one between the left and the right wheels, and one between the front and the rear wheel. Their height
// is `floor` in the car's JSON file.
export function addUnderbody(half, car) {
  const { floor: y = 0.19, body: [sill] } = car;
  const [frontArch, rearArch] = archesOf(car);
  const innerX = Math.min(wallXOf(car), 0.66);
  const outerX = 0.86;
  const front = sill.front - 0.08;
  const rear = sill.rear + 0.08;
  const behindFrontWheel = frontArch.wheelZ - frontArch.wheelRadius - 0.04;
  const aheadOfRearWheel = rearArch.wheelZ + rearArch.wheelRadius + 0.04;

  half.addFace('dark', bluishGrey(0.25), [0, y, rear], [innerX, y, rear + 0.05], [innerX, y, front - 0.15], [0, y, front]);
  half.addFace('dark', bluishGrey(0.25),
    [innerX, y, aheadOfRearWheel], [outerX, y, aheadOfRearWheel], [outerX, y, behindFrontWheel], [innerX, y, behindFrontWheel]);
}
