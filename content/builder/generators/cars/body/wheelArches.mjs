// Cuts the wheel arches into the body of a car.
//
// The arches fit the wheels. These values of the car's JSON file shape them:
//   wheels.arch       gap between the front tyres and the body, in metres
//   wheels.rearArch   the same for the rear tyres
//   flare             how far the body bulges around the wheels, in metres: [front, rear]
import { add, normalize, scale, smoothstep } from '../../../lib/vector.mjs';
import { bluishGrey } from '../palette.mjs';
import { withFlatNormals } from '../smoothing.mjs';
import { cutOut, edgesOfOpening } from './cutting.mjs';
import { discOutline } from './outlines.mjs';

const defaultGap = 0.055;
const defaultFlare = 0.02;

// Returns the measures of the front and of the rear arch.
export function archMeasuresOf({ wheels, flare = [] }) {
  const { radius, rearRadius = radius, arch = defaultGap, rearArch = arch } = wheels;
  const [frontFlare = defaultFlare, rearFlare = defaultFlare] = flare;
  return [
    { wheelZ: wheels.front, wheelRadius: radius, gap: arch, flare: frontFlare },
    { wheelZ: wheels.rear, wheelRadius: rearRadius, gap: rearArch, flare: rearFlare },
  ];
}

// Returns x of the wall that closes the arches towards the middle of the car.
export const wallXOf = ({ wheels }) => (wheels.track - (wheels.width ?? 0.25)) / 2 - 0.07;

// Returns a point of the body, moved outwards if it is near a wheel.
export function flaredPoint([x, y, z], car) {
  const isSide = x > 0.5;
  if (!isSide) return [x, y, z];

  let bulge = 0;
  for (const { wheelZ, wheelRadius, flare } of archMeasuresOf(car)) {
    const distanceFromAxle = Math.hypot(z - wheelZ, (y - wheelRadius) * 1.05);
    const innerRadius = wheelRadius + 0.04; // the body bulges most within this distance,
    const outerRadius = wheelRadius + 0.42; // and not at all beyond this one
    const nearness = 1 - smoothstep(innerRadius, outerRadius, distanceFromAxle);
    bulge += flare * nearness;
  }
  return [x + bulge * smoothstep(0.5, 0.8, x), y, z];
}

// `bodyHalf` is the right half of the body.
export function addWheelArches(bodyHalf, car, detail) {
  const wallX = wallXOf(car);
  const isSidePanel = (polygon) => !polygon.isCabin && polygon.points.every(([x]) => x > 0.45);
  for (const { wheelZ, wheelRadius, gap } of archMeasuresOf(car)) {
    const axle = [wheelZ, wheelRadius]; // on the side view
    const outline = discOutline(axle, wheelRadius + gap, sideCountFor(detail));
    const removed = cutOut(bodyHalf, 'side', outline, isSidePanel);
    for (const [from, to] of edgesOfOpening(removed, 'side', outline)) addArchSection(bodyHalf, from, to, { axle, wallX });

    const lowestY = 0.2;
    const wallSides = 14;
    const wallRadius = (wheelRadius + gap + 0.01) / Math.cos(Math.PI / wallSides); // the middle of each side has to reach the lining, too
    const wall = discOutline(axle, wallRadius, wallSides).map(([z, y]) => [wallX, Math.max(y, lowestY), z]);
    bodyHalf.polygons.push(withFlatNormals({ slot: 'dark', colour: bluishGrey(0.22), points: wall.reverse() }));
  }
}

function sideCountFor(detail) {
  if (detail === 1) return 40;
  return detail > 0.3 ? 24 : 14;
}

// Adds what is behind one side of the opening: the folded edge of the metal, and then the dark lining up to the wall.
function addArchSection(bodyHalf, from, to, { axle: [axleZ, axleY], wallX }) {
  // Returns a point that is moved to another `x`, and `outwards` metres further away from the axle.
  const moved = ([, y, z], { x, outwards }) => {
    const awayFromAxle = normalize([0, y - axleY, z - axleZ]);
    return add([x, y, z], scale(awayFromAxle, outwards));
  };
  const foldWidth = 0.03;
  const foldFrom = moved(from, { x: from[0] - foldWidth, outwards: 0.002 });
  const foldTo = moved(to, { x: to[0] - foldWidth, outwards: 0.002 });
  const wallFrom = moved(from, { x: wallX, outwards: 0.01 });
  const wallTo = moved(to, { x: wallX, outwards: 0.01 });

  const foldedEdge = { slot: 'paint', colour: bluishGrey(0.55), points: [from, to, foldTo, foldFrom] };
  const lining = { slot: 'dark', colour: bluishGrey(0.35), points: [foldFrom, foldTo, wallTo, wallFrom] };
  bodyHalf.polygons.push(withFlatNormals(foldedEdge), withFlatNormals(lining));
}
