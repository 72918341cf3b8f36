// Makes the body of a car: painted metal, windows, lamps and wheel arches. content/source/cars/NUMBER-NAME.json describes its shape.
//
// The body begins as two curved surfaces. The lower body reaches from the sills up to the bonnet and the boot lid. The cabin
// stands on it and reaches up to the roof. Then openings are cut into both surfaces.
//
//   To change …                           edit in the JSON file …                             The code is in …
//   nose, tail and sides                  "body": lines around the car, the lowest one first  body/surface.mjs
//   bonnet and boot lid                   "top"                                               lowerBodyPolygons() below
//   windscreen, rear window and roof      "cabin": lines from the lower body to the roof      cabinPolygons() below
//   wheel arches                          "wheels", "flare"                                   body/wheelArches.mjs
//   underside                             "floor"                                             body/underbody.mjs
//   windows                               "glass"                                             body/windows.mjs
//   lamps, grilles, gaps around doors     "cuts", "seams"                                     body/recesses.mjs
//
// For example, the roof gets higher with larger `y` values in the last two lines of "cabin". body/surface.mjs explains the values of
// a line. Some other fields have positions of their own and don't follow the roof. So when you raise the roof, also change:
//   glass      the outlines of the windows
//   fittings   mirrors and everything else that is fixed to the body, see fittings.mjs
//   height     the height of the whole car
//
// These fields of the JSON file are rarely needed:
//   crease                  the body has a visible edge where two faces meet at a sharper angle, in degrees; 60 by default
//   columns, cabinColumns   number of faces from the rear to the front, on the lower body and on the cabin
//
// Coordinates are metres: x to the right from the middle of the car, y up from the road, z forward. The car is symmetrical, so
// only its right half is made.
import { Mesh } from '../../lib/mesh.mjs';
import { mixNumber, smoothstep } from '../../lib/vector.mjs';
import { cutOut, edgesOfOpening, repaint } from './body/cutting.mjs';
import { addRecess, addSeam } from './body/recesses.mjs';
import { curveThrough, makeFeatureLine, surfaceThrough, topPolygons } from './body/surface.mjs';
import { addUnderbody } from './body/underbody.mjs';
import { makeSurfaceFinder } from './body/views.mjs';
import { addWheelArches, flaredPoint } from './body/wheelArches.mjs';
import { addWindows } from './body/windows.mjs';
import { bluishGrey } from './palette.mjs';
import { smooth, withFlatNormals } from './smoothing.mjs';

// Returns the right half of a body. `car` is the content of its JSON file. `detail` is 1 for a car nearby, and 0.5 or 0.25 for a
// distant one. Traffic vehicles are never shown with more detail than `car.finest`. Seams and other small things are only added at the
// highest detail of a car.
export function rightBodyHalf(car, detail = 1) {
  const isNear = detail >= (car.finest ?? 1);

  const bodyHalf = new Mesh();
  bodyHalf.polygons = [...lowerBodyPolygons(car, detail), ...cabinPolygons(car, detail)];
  smooth(bodyHalf, car.crease ?? 60);

  addCabinFloor(bodyHalf, car, { isOpen: detail === 1 });
  addWheelArches(bodyHalf, car, detail);
  addUnderbody(bodyHalf, car, detail);
  addWindows(bodyHalf, car, { isNear, hasSidePillars: detail >= 0.5 });
  for (const cut of car.cuts ?? []) addRecess(bodyHalf, cut, detail);
  if (isNear) for (const seam of car.seams ?? []) addSeam(bodyHalf, seam);
  return bodyHalf;
}

// Returns the number of faces from the rear to the front. `nearCount` is that number for a car nearby.
const columnCountFor = (nearCount, detail) => Math.round(nearCount * mixNumber(0.45, 1, detail));

// Returns the body below the windows. `car.top` shapes the bonnet and the boot lid:
//   crown   how far they rise from the sides to the middle; a curve through [z, metres]
//   ridge   height of an additional bulge on the bonnet; a curve like `crown`
//   fold    [half the width of that bulge, width of the slope beside it]
function lowerBodyPolygons(car, detail) {
  const { body: lines, top, columns = 34 } = car;
  const withFlare = (point) => flaredPoint(point, car);
  const sides = surfaceThrough(lines, { columnCount: columnCountFor(columns, detail), detail, changePoint: withFlare });

  const crownAt = curveThrough(top.crown);
  const ridgeAt = curveThrough(top.ridge ?? 0);
  const riseAt = ([x, , z], towardsMiddle) => {
    const crown = crownAt(z) * towardsMiddle;
    const bulge = ridgeAt(z) * shareOfBulge(x, top.fold) * Math.min(1, towardsMiddle * 2);
    return crown + bulge;
  };
  const rowCount = Math.max(2, Math.round(6 * detail));
  const bonnetAndBoot = topPolygons(sides, rowCount, riseAt);
  return [...sides.polygons, ...bonnetAndBoot];
}

// Returns 1 on the bulge of the bonnet, 0 beside it, and a number between them on the slope. Cars without `fold` have no bulge.
function shareOfBulge(x, fold) {
  if (!fold) return 0;
  const [halfWidth, slopeWidth] = fold;
  return smoothstep(halfWidth + slopeWidth, halfWidth, Math.abs(x));
}

// Returns the body from the lower edge of the windows to the roof. `cabin.crown` is how far the roof rises from the sides to the
// middle.
function cabinPolygons({ cabin, cabinColumns = 26 }, detail) {
  const sides = surfaceThrough(cabin.lines, { columnCount: columnCountFor(cabinColumns, detail), detail });
  const crownAt = curveThrough(cabin.crown);
  const rowCount = Math.max(2, Math.round(5 * detail));
  const roof = topPolygons(sides, rowCount, ([, , z], towardsMiddle) => crownAt(z) * towardsMiddle);
  return [...sides.polygons, ...roof].map((polygon) => ({ ...polygon, isCabin: true }));
}

// ---- the opening for the seats ----

// Outlines that reach the middle of the car end a little beyond it, so that no strip remains there.
const beyondMiddle = -0.1; // x

// Returns the opening in the lower body, below the cabin. Seats and driver can be seen through it. Half its width is `well` in the
// lowest line of "cabin".
export function seatOpeningOf({ cabin: { lines: [lowestLine] } }) {
  return {
    halfWidth: lowestLine.well ?? 0.6,
    front: lowestLine.front - (lowestLine.frontBow ?? 0.1) - 0.03,
    rear: lowestLine.rear + 0.12,
  };
}

// Makes the lower body dark where the cabin covers it. If `isOpen` is true, also cuts the opening for the seats. `bodyHalf` is the right
// half of the body.
function addCabinFloor(bodyHalf, car, { isOpen }) {
  // The front of a truck isn't part of the top, although it leans back a little.
  const isLevel = ({ normals }) => normals.reduce((sum, [, y]) => sum + y, 0) > 0.5 * normals.length;
  const isTopOfLowerBody = (polygon) => !polygon.isCabin && isLevel(polygon);
  const coveredArea = cabinFootprint(bodyHalf, car.cabin.lines[0]);
  repaint(bodyHalf, 'top', coveredArea, isTopOfLowerBody, { slot: 'interior', colour: bluishGrey(0.1) });

  if (!isOpen) {
    addSecondCabinFloor(bodyHalf);
    return;
  }

  const { halfWidth, front, rear } = seatOpeningOf(car);
  const opening = [[beyondMiddle, rear], [halfWidth, rear], [halfWidth, front], [beyondMiddle, front]];
  const removed = cutOut(bodyHalf, 'top', opening, (polygon) => isTopOfLowerBody(polygon) && polygon.slot === 'interior');
  for (const edge of edgesOfOpening(removed, 'top', opening)) addWallBelow(bodyHalf, edge);
}

// Adds another floor, a little lower than the first and longer. On distant cars, the floor and the painted body around it are simplified
// separately, and the sun would shine through the gaps between them.
function addSecondCabinFloor(bodyHalf) {
  const floor = bodyHalf.polygons.filter(({ slot }) => slot === 'interior');
  const zs = floor.flatMap(({ points }) => points.map(([, , z]) => z));
  const middleZ = (Math.min(...zs) + Math.max(...zs)) / 2;
  const belowBody = ([x, y, z]) => [x, y - 0.025, middleZ + (z - middleZ) * 1.06];
  bodyHalf.polygons.push(...floor.map((polygon) => ({ ...polygon, points: polygon.points.map(belowBody) })));
}

// Closes the gap between an edge of the opening and the linings of interior.mjs, which end a little lower.
function addWallBelow(bodyHalf, [from, to]) {
  const lowered = ([x, y, z]) => [x, y - 0.13, z];
  bodyHalf.polygons.push(withFlatNormals({ slot: 'interior', colour: bluishGrey(0.18), points: [from, to, lowered(to), lowered(from)] }));
}

// Returns the area of the lower body that the cabin covers, as an outline on the top view.
function cabinFootprint(bodyHalf, lowestLine) {
  const lowerBodyAt = makeSurfaceFinder({ polygons: bodyHalf.polygons.filter(({ isCabin }) => !isCabin) });
  const cabinAt = makeSurfaceFinder({ polygons: bodyHalf.polygons.filter(({ isCabin }) => isCabin) });
  const isCabinVisibleAt = (position) => {
    const [, cabinHeight] = cabinAt('top', position);
    const [, lowerBodyHeight] = lowerBodyAt('top', position);
    return cabinHeight > lowerBodyHeight + 0.006;
  };

  // The lowest line of the cabin is hidden inside the lower body. This searches inwards from the line for the place where the cabin
  // comes out. `progress` runs from 0 in the middle of the rear to 1 in the middle of the front.
  const pointAt = makeFeatureLine(lowestLine);
  const middleZ = (lowestLine.front + lowestLine.rear) / 2;
  const visibleFootAt = (progress) => {
    const [x, , z] = pointAt(progress);
    const positionAt = (inwards) => [x * (1 - inwards), mixNumber(z, middleZ, inwards)]; // 0 is on the line, 1 in the middle of the cabin
    for (let inwards = 0.01; inwards < 0.5; inwards += 0.01) {
      const position = positionAt(inwards);
      if (isCabinVisibleAt(position)) return position;
    }
    return positionAt(0.1); // the cabin doesn't come out here, so this is only a guess
  };
  const sideCount = 30;
  const outline = Array.from({ length: sideCount + 1 }, (_, i) => visibleFootAt(i / sideCount));
  const [, rearZ] = outline[0];
  const [, frontZ] = outline.at(-1);
  return [[beyondMiddle, rearZ], ...outline.slice(1, -1), [beyondMiddle, frontZ]];
}
