// Makes the body of a car, without wheels, fittings and seats. Its shape is described in content/source/cars/NUMBER-NAME.json.
//
// The outside consists of two curved surfaces. The lower body reaches from the sills to the bonnet and the boot lid. The cabin
// stands on it and reaches up to the roof. Then everything else is cut into these surfaces.
//
//   To change …                          edit …                                  which is read in …
//   nose, tail and sides                 "body": lines from sill to shoulder     surface.mjs
//   bonnet and boot lid                  "top"                                   body.mjs, lowerBodyOf()
//   windscreen angle and roof            "cabin": lines from shoulder to roof    body.mjs, cabinOf()
//   wheel arches                         "wheels", "flare"                       wheelArches.mjs
//   windows                              "glass"                                 windows.mjs
//   lamps, grilles, doors                "cuts", "seams"                         insets.mjs
//   mirrors, exhausts, splitter          "fittings"                              fittings.mjs
//
// Coordinates are metres: x to the right from the middle of the car, y up from the road, z forward. The car is symmetrical, so
// only its right half is made.
import { Mesh } from '../../lib/mesh.mjs';
import { mixNumber, smoothstep } from '../../lib/vector.mjs';
import { cutOut, isFacing, repaint } from './cutting.mjs';
import { addInset, addSeam } from './insets.mjs';
import { bluishGrey } from './palette.mjs';
import { smooth } from './smoothing.mjs';
import { coverOf, curve, lineOf, skinOver } from './surface.mjs';
import { finderOf } from './views.mjs';
import { addUnderbody, addWheelArches, flaredPoint } from './wheelArches.mjs';
import { addWindows } from './windows.mjs';

// Returns the right half of a body. `detail` is 1 for a car nearby, and 0.5 or 0.25 for a distant one. Seams and other small
// things are left out below `car.finest`, which is less than 1 for cars that are never seen from nearby.
export function bodyOf(car, detail = 1) {
  const isNear = detail >= (car.finest ?? 1);

  const half = new Mesh();
  half.polygons = [...lowerBodyOf(car, detail), ...cabinOf(car, detail)];
  smooth(half, car.crease ?? 60);

  openCabinFloor(half, car);
  addWheelArches(half, car, detail);
  addUnderbody(half, car);
  addWindows(half, car, isNear);
  for (const cut of car.cuts ?? []) addInset(half, cut, detail);
  if (isNear) for (const seam of car.seams ?? []) addSeam(half, seam);
  return half;
}

// Returns the number of faces around a car, from the number for a car nearby.
const columnCountFor = (nearCount, detail) => Math.round(nearCount * mixNumber(0.45, 1, detail));

// Returns the body below the windows. `car.top` shapes the bonnet and the boot lid:
//   crown   how far they rise from the sides to the middle, over z
//   ridge   height of an additional bulge on the bonnet, over z
//   fold    half the width of that bulge, and the width of the slope beside it
function lowerBodyOf(car, detail) {
  const { body: lines, top, columns = 34 } = car;
  const sides = skinOver(lines, { columnCount: columnCountFor(columns, detail), detail, changePoint: (point) => flaredPoint(point, car) });

  const crownAt = curve(top.crown);
  const ridgeAt = curve(top.ridge ?? 0);
  const riseAt = ([x, , z], share) => {
    const [ridgeHalfWidth, slopeWidth] = top.fold ?? [0, 0];
    const ridgeShare = top.fold ? smoothstep(ridgeHalfWidth + slopeWidth, ridgeHalfWidth, Math.abs(x)) : 0;
    return crownAt(z) * share + ridgeAt(z) * ridgeShare * Math.min(1, share * 2);
  };
  const cover = coverOf(sides, Math.max(2, Math.round(6 * detail)), riseAt);
  return [...sides.polygons, ...cover];
}

// Returns the body above the lower edge of the windows. `cabin.crown` is how far the roof rises to the middle.
function cabinOf({ cabin, cabinColumns = 26 }, detail) {
  const sides = skinOver(cabin.lines, { columnCount: columnCountFor(cabinColumns, detail), detail });
  const crownAt = curve(cabin.crown);
  const roof = coverOf(sides, Math.max(2, Math.round(5 * detail)), ([, , z], share) => crownAt(z) * share);
  return [...sides.polygons, ...roof].map((polygon) => ({ ...polygon, isCabin: true }));
}

// ---- the opening below the windows ----

// Returns the opening in the lower body through which seats and driver can be seen.
export function seatOpeningOf({ cabin: { lines: [lowestLine] } }) {
  return {
    halfWidth: lowestLine.well ?? 0.6,
    front: lowestLine.front - (lowestLine.frontBow ?? 0.1) - 0.03,
    rear: lowestLine.rear + 0.12,
  };
}

// Makes the lower body dark where the cabin stands on it, and cuts the opening for the seats.
function openCabinFloor(half, car) {
  const isTopOfLowerBody = (polygon) => !polygon.isCabin && isFacing(polygon, 'up');
  repaint(half, 'top', cabinFootprint(half, car.cabin.lines[0]), isTopOfLowerBody, { slot: 'interior', colour: bluishGrey(0.1) });

  const { halfWidth, front, rear } = seatOpeningOf(car);
  const opening = [[beyondMiddle, rear], [halfWidth, rear], [halfWidth, front], [beyondMiddle, front]];
  cutOut(half, 'top', opening, (polygon) => isTopOfLowerBody(polygon) && polygon.slot === 'interior');
}

const beyondMiddle = -0.1; // x; outlines that reach the middle of the car end here, so that no strip remains

// Returns the area where the cabin is above the lower body, as an outline on the top view.
function cabinFootprint(half, lowestLine) {
  const lowerBodyAt = finderOf({ polygons: half.polygons.filter(({ isCabin }) => !isCabin) });
  const cabinAt = finderOf({ polygons: half.polygons.filter(({ isCabin }) => isCabin) });
  const middle = (lowestLine.front + lowestLine.rear) / 2;
  const pointAt = lineOf(lowestLine);

  // Goes inwards from a point on the lowest line of the cabin until the cabin comes out of the lower body.
  const footOf = (progress) => {
    const [x, , z] = pointAt(progress);
    for (let inwards = 0.01; inwards < 0.5; inwards += 0.01) {
      const position = [x * (1 - inwards), mixNumber(z, middle, inwards)];
      if (cabinAt('top', position)[1] > lowerBodyAt('top', position)[1] + 0.006) return position;
    }
    return [x * 0.9, mixNumber(z, middle, 0.1)];
  };
  const outline = Array.from({ length: 31 }, (_, i) => footOf(i / 30));
  outline[0][0] = beyondMiddle;
  outline.at(-1)[0] = beyondMiddle;
  return outline;
}
