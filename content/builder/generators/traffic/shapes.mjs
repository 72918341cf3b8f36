// Makes the bodies of the traffic vehicles, without their wheels.
//
// Each vehicle is described by a few measures in `shapes`. They are turned into a description like that of a player's car,
// and the generator of the players' cars builds the right half of the body from it. The left half is its mirror image.
// Trucks also get a cargo box behind the driver's cab.
//
// Coordinates are in metres: x right, y up from the ground, z forward from the middle between the axles.
import { Mesh } from '../../lib/mesh.mjs';
import { hasColourPerCorner } from '../../lib/polygons.mjs';
import { colour, mixNumber } from '../../lib/vector.mjs';
import { rightBodyHalf } from '../cars/body.mjs';
import { roundedBox } from '../cars/details.mjs';
import { fittingMeshes } from '../cars/fittings.mjs';
import { makeFeatureLine } from '../cars/body/surface.mjs';
import { makeSurfaceFinder } from '../cars/body/views.mjs';

// Measures in metres, unless stated otherwise. { rear, front } are positions along z.
//   mass          kg; low, so that vehicles can also reverse up a hill
//   belt          height of the lower edge of the windows
//   nose, tail    height of the front end of the bonnet, and of the rear end of the boot
//   boot          z where the boot begins
//   cabin         where the cabin begins and ends at the belt
//   lean          how far the windscreen and the rear window lean inwards up to the roof
//   square        how square the corners are seen from above: 2 is an ellipse, and above 10 the vehicle counts as a box
//   sideWindows   where the side windows begin and end at the belt
//   posts         z of the posts between the side windows
//   lamps         edges of the right headlamp and the right tail lamp; `inner` and `outer` are distances from the middle
//   bed           the open bed of a pickup
//   panels        the windowless sides of a van
//   cab           the body of a truck without its cargo box
//   cargo         the cargo box of a truck; `top` is its height
export const shapes = {
  hatch: {
    mass: 750, length: 3.9, width: 1.74, height: 1.46, belt: 0.92, nose: 0.74, tail: 0.9,
    cabin: { rear: -1.84, front: 0.98 }, lean: { rear: 0.34, front: 0.8 }, axles: { rear: -1.2, front: 1.25 },
    sideWindows: { rear: -1.45, front: 0.62 }, posts: [-0.36],
    lamps: { head: { inner: 0.4, outer: 0.74, bottom: 0.54, top: 0.68 }, tail: { inner: 0.56, outer: 0.8, bottom: 0.62, top: 0.88 } },
  },
  sedan: {
    mass: 900, length: 4.6, width: 1.82, height: 1.42, belt: 0.92, nose: 0.73, tail: 0.96, boot: -1.6,
    cabin: { rear: -1.62, front: 1.0 }, lean: { rear: 0.78, front: 0.92 }, axles: { rear: -1.35, front: 1.4 },
    sideWindows: { rear: -1.2, front: 0.62 }, posts: [-0.3],
    lamps: { head: { inner: 0.44, outer: 0.8, bottom: 0.55, top: 0.66 }, tail: { inner: 0.36, outer: 0.82, bottom: 0.7, top: 0.83 } },
  },
  suv: {
    mass: 1000, length: 4.6, width: 1.92, height: 1.78, belt: 1.1, nose: 0.98, tail: 1.08, square: 9, wheelRadius: 0.4,
    cabin: { rear: -2.16, front: 1.04 }, lean: { rear: 0.24, front: 0.6 }, axles: { rear: -1.35, front: 1.4 },
    sideWindows: { rear: -1.9, front: 0.68 }, posts: [-0.98, -0.16],
    lamps: { head: { inner: 0.5, outer: 0.84, bottom: 0.74, top: 0.89 }, tail: { inner: 0.68, outer: 0.9, bottom: 0.74, top: 1.06 } },
  },
  pickup: {
    mass: 1000, length: 5.2, width: 1.95, height: 1.8, belt: 1.12, nose: 1.0, tail: 1.1, square: 9, wheelRadius: 0.41,
    cabin: { rear: -0.72, front: 1.24 }, lean: { rear: 0.14, front: 0.64 }, axles: { rear: -1.6, front: 1.6 },
    sideWindows: { rear: -0.5, front: 0.86 }, posts: [0.16], bed: { rear: -2.34, front: -0.84 },
    lamps: { head: { inner: 0.5, outer: 0.85, bottom: 0.76, top: 0.92 }, tail: { inner: 0.72, outer: 0.9, bottom: 0.74, top: 1.04 } },
  },
  van: {
    mass: 1050, length: 5, width: 1.98, height: 2.2, belt: 1.25, nose: 1.06, tail: 1.24, square: 12, wheelRadius: 0.36,
    cabin: { rear: -2.42, front: 2.06 }, lean: { rear: 0.06, front: 0.94 }, axles: { rear: -1.5, front: 1.55 },
    sideWindows: { rear: 0.42, front: 1.62 }, posts: [], panels: { rear: -2.1, front: 0.3 },
    lamps: { head: { inner: 0.52, outer: 0.84, bottom: 0.76, top: 0.96 }, tail: { inner: 0.78, outer: 0.93, bottom: 0.8, top: 1.2 } },
  },
  truck: {
    mass: 1150, length: 7.4, width: 2.3, height: 2.55, belt: 1.5, nose: 1.44, tail: 1.46, square: 14, wheelRadius: 0.48,
    cabin: { rear: 1.95, front: 3.66 }, lean: { rear: 0.04, front: 0.34 }, axles: { rear: -2.2, front: 2.5 },
    sideWindows: { rear: 2.24, front: 3.3 }, posts: [], cab: { rear: 1.86, front: 3.7 }, cargo: { rear: -3.65, front: 1.72, top: 3.3 },
    lamps: { head: { inner: 0.66, outer: 1.0, bottom: 0.72, top: 0.9 }, tail: { inner: 0.68, outer: 1.02, bottom: 0.89, top: 1.03 } },
  },
  bus: {
    mass: 1200, length: 10.2, width: 2.5, height: 2.85, belt: 1.35, nose: 1.33, tail: 1.33, square: 16, wheelRadius: 0.5,
    cabin: { rear: -5.03, front: 5.06 }, lean: { rear: 0.06, front: 0.24 }, axles: { rear: -2.9, front: 3.2 },
    sideWindows: { rear: -4.7, front: 4.6 }, posts: [-3.4, -2.1, -0.8, 0.5, 1.8, 3.1],
    lamps: { head: { inner: 0.74, outer: 1.08, bottom: 0.62, top: 0.8 }, tail: { inner: 0.96, outer: 1.16, bottom: 0.8, top: 1.2 } },
  },
};

const white = [1, 1, 1];
const greyOf = (brightness) => [brightness, brightness, brightness];

export const defaultWheelRadius = 0.34;
const defaultSquareness = 7;
const hasBoxShape = ({ square = defaultSquareness }) => square > 10;
const undersideHeightOf = ({ wheelRadius = defaultWheelRadius }) => wheelRadius * 0.62;
const windowTopHeightOf = (shape) => shape.height - (hasBoxShape(shape) ? 0.26 : 0.13);
const bodyEndsOf = ({ length, cab }) => cab ?? { rear: -length / 2, front: length / 2 };

// Returns z of the leaning windscreen, or of the leaning rear window, at a height.
function windscreenZAt({ belt, height, cabin, lean }, y) {
  const share = (y - belt) / (height - belt);
  return cabin.front - lean.front * share;
}
function rearWindowZAt({ belt, height, cabin, lean }, y) {
  const share = (y - belt) / (height - belt);
  return cabin.rear + lean.rear * share;
}

// Returns [z, half the width] of a line around the body: at its rear end, in its middle and at its front end. The body is narrower at its
// ends. `narrowing` is the difference at the front.
function halfWidthsAlongBody(shape, halfWidth, narrowing) {
  const { rear, front } = bodyEndsOf(shape);
  return [[rear, halfWidth - narrowing * 0.8], [(rear + front) / 2, halfWidth], [front, halfWidth - narrowing]];
}

// ---- the description of a car, as rightBodyHalf() reads it ----

// Returns a description like the JSON files in content/source/cars/. cars/body.mjs explains it.
function carDescriptionOf(shape) {
  const { length, width, belt, axles, wheelRadius = defaultWheelRadius, sideWindows } = shape;
  const isBox = hasBoxShape(shape);
  return {
    finest: 0.5,
    halfWidth: width / 2,
    halfLength: length / 2,
    columns: isBox ? 22 : 26,
    cabinColumns: isBox ? 18 : 22,
    floor: undersideHeightOf(shape),
    flare: isBox ? [0, 0] : [0.04, 0.04],
    wheels: { front: axles.front, rear: axles.rear, track: width - 0.22, radius: wheelRadius, width: 0.22 },
    ...lowerBodyLinesOf(shape),
    cabin: cabinLinesOf(shape),
    glass: windowOutlinesOf(shape),
    cuts: inlaidPartsOf(shape),
    seams: doorGapsOf(shape),
    fittings: { mirror: [width / 2 - 0.1, belt + 0.08, sideWindows.front - 0.05], wipers: false },
  };
}

// Returns the lines that shape the body below the windows, from the underside to the belt.
function lowerBodyLinesOf(shape) {
  const { width, belt, nose, tail, cabin, square = defaultSquareness, boot } = shape;
  const { rear, front } = bodyEndsOf(shape);
  const halfWidth = width / 2;
  const underside = undersideHeightOf(shape);
  const isBox = hasBoxShape(shape);
  const narrowing = isBox ? 0.02 : 0.07;

  // [z, height] of the upper edge, from the boot over the belt to the bonnet
  const upperEdge = [
    [rear, tail],
    ...(boot ? [[boot, belt + 0.02]] : []),
    [(cabin.rear + cabin.front) / 2, belt],
    [cabin.front - 0.1, mixNumber(belt, nose, 0.16)],
    [front - 0.1, nose],
  ];
  const sill = underside + 0.15;
  // Returns the heights of a line between the sill (`share` is 0) and the upper edge (1).
  const heightsAt = (share) => upperEdge.map(([z, y]) => [z, mixNumber(sill, y, share)]);
  // Returns a line around the body. The insets are metres by which it is shorter than the body at each end.
  const line = ({ y, halfWidth: lineHalfWidth, frontInset = 0, rearInset = 0, ...more }) => ({
    y,
    x: halfWidthsAlongBody(shape, lineHalfWidth, narrowing),
    front: front - frontInset,
    rear: rear + rearInset,
    frontBow: isBox ? 0.1 : 0.2,
    rearBow: isBox ? 0.03 : 0.1,
    corner: square,
    steps: 2,
    ...more,
  });
  return {
    body: [
      line({ y: underside, halfWidth: halfWidth - 0.1, frontInset: 0.08, rearInset: 0.06, slot: 'dark', steps: 1 }),
      line({ y: sill, halfWidth: halfWidth - 0.03 }),
      line({ y: heightsAt(0.5), halfWidth: halfWidth - 0.015 }),
      line({ y: heightsAt(0.84), halfWidth, frontInset: 0.04, rearInset: 0.02, sharp: true }),
      line({ y: heightsAt(1), halfWidth: halfWidth - (isBox ? 0.03 : 0.07), frontInset: isBox ? 0.05 : 0.16, rearInset: 0.06 }),
    ],
    top: { crown: [[rear, 0.01], [cabin.front, 0.03], [front, 0.02]] },
  };
}

// Returns the lines that shape the cabin, from the belt to the roof.
function cabinLinesOf(shape) {
  const { width, belt, height, square = defaultSquareness } = shape;
  const isBox = hasBoxShape(shape);
  const narrowing = isBox ? 0.02 : 0.09;
  // Returns a line between the belt (`share` is 0) and the roof (1). `inset` is its distance from the widest part of the body.
  const line = ({ share, inset, steps = 2 }) => {
    const y = mixNumber(belt - 0.08, height - 0.035, share); // the lowest line is hidden in the lower body
    return {
      y,
      x: halfWidthsAlongBody(shape, width / 2 - inset, narrowing),
      front: windscreenZAt(shape, y),
      rear: rearWindowZAt(shape, y),
      frontBow: isBox ? 0.1 : 0.26 - 0.08 * share,
      rearBow: isBox ? 0.03 : 0.1,
      corner: square,
      steps,
    };
  };
  const insets = isBox ? { belt: 0.04, middle: 0.05, eaves: 0.08, roof: 0.16 } : { belt: 0.1, middle: 0.14, eaves: 0.22, roof: 0.32 };
  return {
    lines: [
      line({ share: 0, inset: insets.belt, steps: 3 }),
      line({ share: 0.5, inset: insets.middle }),
      line({ share: 0.86, inset: insets.eaves }),
      line({ share: 1, inset: insets.roof }),
    ],
    crown: 0.03,
  };
}

// Returns the outlines of the windows: on the side as [z, y, corner radius], in front and behind as [x, y].
function windowOutlinesOf(shape) {
  const { width, belt, height, sideWindows: { rear, front }, posts, cargo } = shape;
  const sill = belt + 0.04;
  const top = windowTopHeightOf(shape);
  const isBox = hasBoxShape(shape);
  const topRear = rear + (rearWindowZAt(shape, top) - rearWindowZAt(shape, belt));
  const topFront = front + (windscreenZAt(shape, top) - windscreenZAt(shape, belt));
  const postLean = isBox ? 0 : -0.04; // how far the upper end of a post is ahead of its lower end

  // Only the right half of the windscreen and of the rear window is described.
  const sillHalfWidth = width / 2 - (isBox ? 0.16 : 0.23);
  const windscreenTopHalfWidth = sillHalfWidth - (isBox ? 0.02 : 0.1);
  const rearWindowTopHalfWidth = sillHalfWidth - (isBox ? 0.06 : 0.14);
  const rearWindow = [[0, sill + 0.04], [sillHalfWidth - 0.04, sill + 0.04], [rearWindowTopHalfWidth, top], [0, top + 0.01]];
  return {
    side: [[front, sill, 0.04], [rear, sill, 0.06], [topRear, top, 0.08], [topFront, top, 0.08]],
    pillar: posts.map((z) => [[z, belt], [z + postLean, height]]),
    front: [[0, sill], [sillHalfWidth, sill + 0.01], [windscreenTopHalfWidth, top + 0.02], [0, top + 0.03]],
    ...(!cargo && { rear: rearWindow }),
  };
}

// Returns the shapes that are set into the body: lamps, grille, bumpers and the open bed.
function inlaidPartsOf(shape) {
  const { width, lamps: { head, tail }, cargo, bed } = shape;
  const halfWidth = width / 2;
  const underside = undersideHeightOf(shape);
  const grilleOutline = outlineAcrossMiddle({ from: head.bottom, to: head.top - 0.02, halfWidth: head.inner - 0.06 });
  const frontBumperOutline = outlineAcrossMiddle({
    from: underside + 0.12, to: underside + 0.24, halfWidth: halfWidth * 0.6, halfWidthAtEnd: halfWidth * 0.55,
  });
  const rearBumperOutline = outlineAcrossMiddle({
    from: underside + 0.1, to: underside + 0.21, halfWidth: halfWidth * 0.7, halfWidthAtEnd: halfWidth * 0.64,
  });

  const headlamp = inlaidLamp(head, 'lamp');
  const grille = { points: grilleOutline, inset: 0.03, colour: 0.7 };
  const frontBumper = { points: frontBumperOutline, colour: 0.5 };
  if (cargo) return [headlamp, grille, frontBumper];

  const tailLamp = inlaidLamp(tail, 'tail');
  const rearBumper = { points: rearBumperOutline, rear: true, colour: 1 };
  const parts = [headlamp, tailLamp, grille, frontBumper, rearBumper];
  if (!bed) return parts;

  const bedOutline = outlineAcrossMiddle({ from: bed.rear, to: bed.front, halfWidth: halfWidth - 0.16 });
  return [...parts, { view: 'top', points: bedOutline, inset: [0, -0.36, 0], round: 0.02, colour: 1.6, wall: 1.2 }];
}

// Returns the frame of a lamp, with its glowing part as an inlay. `slot` is "lamp" for a headlamp, and "tail" for a tail lamp.
function inlaidLamp({ inner, outer, bottom, top }, slot) {
  const isTailLamp = slot === 'tail';
  const glowingPart = [[inner + 0.03, bottom + 0.025], [outer - 0.03, bottom + 0.03], [outer - 0.03, top - 0.025], [inner + 0.05, top - 0.03]];
  return {
    points: [[inner, bottom], [outer, bottom + 0.01], [outer, top], [inner + 0.03, top - 0.01]],
    rear: isTailLamp, inset: 0.025, round: 0.03, colour: isTailLamp ? [1.6, 0.25, 0.35] : 1.4,
    inlays: [{ points: glowingPart, slot, round: 0.02, far: true }],
  };
}

// Returns the right half of an area that reaches over the middle of the body. `from` and `to` are heights, or z on the top of the body.
function outlineAcrossMiddle({ from, to, halfWidth, halfWidthAtEnd = halfWidth }) {
  const start = -0.05; // a little left of the middle, so that no gap remains between the halves
  return [[start, from], [halfWidth, from], [halfWidthAtEnd, to], [start, to]];
}

// Returns the gaps around the doors and the tailgate.
function doorGapsOf(shape) {
  const { belt, height, sideWindows, posts, panels, cargo, lamps } = shape;
  const underside = undersideHeightOf(shape);
  const isBox = hasBoxShape(shape);
  const doorGap = (z, top = belt + 0.01) => ({ points: [[z, top], [z, underside + 0.2]], width: 0.016 });
  const rearGap = (points, width = 0.016) => ({ view: 'front', rear: true, points, width });

  const postsAtDoors = isBox ? posts.slice(-1) : posts; // a bus has many posts, but only one door
  const doorEdges = cargo ? [sideWindows.rear - 0.05] : [sideWindows.front + 0.02, ...postsAtDoors];
  const seams = doorEdges.map((z) => doorGap(z));
  if (panels) {
    const slidingDoor = [panels.rear, panels.front].map((z) => doorGap(z, height - 0.2));
    const betweenRearDoors = rearGap([[0, height - 0.15], [0, underside + 0.26]], 0.024);
    seams.push(...slidingDoor, betweenRearDoors);
  }
  const tailgateEdge = lamps.tail.inner - 0.06; // the tailgate is between the lamps
  const hasTailgate = tailgateEdge > 0.4 && !isBox;
  if (hasTailgate) seams.push(rearGap([[tailgateEdge, belt + 0.02], [tailgateEdge - 0.04, underside + 0.3], [-0.02, underside + 0.29]]));
  return seams;
}

// ---- additional parts ----

const cargoFloorHeightOf = ({ wheelRadius }) => wheelRadius * 2 + 0.12; // height of the lower edge of a cargo box

// Returns a block with soft edges. A `brightness` of 1 leaves the colour of its material as it is.
const makeSoftBlockMesh = (slot, { brightness = 1, centre, size, round = 0.01 }) => roundedBox(slot, greyOf(brightness), { centre, size, round });

// Returns the cargo box of a truck with the frame below it.
function makeCargoBoxMesh(shape) {
  const { width, length, cargo, axles, wheelRadius } = shape;
  const halfWidth = width / 2;
  const rearEnd = length / 2;
  const middle = (cargo.rear + cargo.front) / 2;
  const boxLength = cargo.front - cargo.rear;
  const floor = cargoFloorHeightOf(shape);
  const boxHeight = cargo.top - floor;
  const centreY = floor + boxHeight / 2;
  const box = makeSoftBlockMesh('second', { centre: [0, centreY, middle], size: [width, boxHeight, boxLength], round: 0.05 });
  const boxFloor = makeSoftBlockMesh('dark', {
    brightness: 1.4, centre: [0, floor - 0.1, middle], size: [width - 0.3, 0.2, boxLength - 0.05], round: 0.02,
  });
  const frame = makeSoftBlockMesh('dark', { centre: [0, floor - 0.34, middle + 0.4], size: [0.8, 0.34, boxLength + 0.7], round: 0.02 });
  const gapBetweenDoors = makeSoftBlockMesh('dark', { centre: [0, centreY, cargo.rear], size: [0.02, boxHeight - 0.12, 0.03], round: 0.005 });
  const bumper = makeSoftBlockMesh('dark', { brightness: 1.8, centre: [0, 0.62, -rearEnd + 0.1], size: [width - 0.2, 0.14, 0.1], round: 0.02 });
  const mesh = new Mesh().append(box, makeCargoTailLampsMesh(shape), boxFloor, frame, gapBetweenDoors, bumper);

  const guardMiddle = (axles.rear + axles.front) / 2 + 0.1;
  const guardLength = axles.front - axles.rear - wheelRadius * 3.6;
  const behindRearWheels = axles.rear - wheelRadius * 1.35;
  for (const side of [-1, 1]) {
    const sideGuard = makeSoftBlockMesh('dark', {
      brightness: 1.8, centre: [side * (halfWidth - 0.06), 0.68, guardMiddle], size: [0.04, 0.36, guardLength],
    });
    const bumperMount = makeSoftBlockMesh('dark', {
      brightness: 1.4, centre: [side * 0.6, 0.8, -rearEnd + 0.12], size: [0.08, 0.4, 0.06],
    });
    const mudFlap = makeSoftBlockMesh('dark', {
      brightness: 1.2, centre: [side * (halfWidth - 0.22), floor - 0.36, behindRearWheels], size: [0.4, 0.5, 0.03],
    });
    const doorBolt = makeSoftBlockMesh('dark', {
      brightness: 2, centre: [side * halfWidth * 0.45, centreY, cargo.rear - 0.01], size: [0.035, boxHeight - 0.2, 0.04],
    });
    mesh.append(sideGuard, bumperMount, mudFlap, doorBolt);
  }
  return mesh;
}

// Returns the cargo box and the frame as two plain boxes, for viewing from further away.
function makeFarCargoBoxMesh(shape) {
  const { width, cargo } = shape;
  const floor = cargoFloorHeightOf(shape);
  return new Mesh()
    .addBox('second', white, [-width / 2, floor, cargo.rear], [width / 2, cargo.top, cargo.front])
    .addBox('dark', white, [-0.5, floor - 0.4, cargo.rear], [0.5, floor, cargo.front + 0.6])
    .append(makeCargoTailLampsMesh(shape));
}

function makeCargoTailLampsMesh({ length, lamps: { tail } }) {
  const size = [tail.outer - tail.inner, tail.top - tail.bottom, 0.06];
  const lampOn = (side) => {
    const centre = [(side * (tail.inner + tail.outer)) / 2, (tail.bottom + tail.top) / 2, -length / 2 - 0.01];
    return makeSoftBlockMesh('tail', { centre, size, round: 0.02 });
  };
  return lampOn(-1).append(lampOn(1));
}

// Returns two rails along the roof, with two bags on them.
function makeLoadedRoofRackMesh({ width, height, cabin, lean }) {
  const middle = (cabin.rear + lean.rear + cabin.front - lean.front) / 2;
  const railX = width / 2 - 0.36;
  const top = height + 0.07;
  const railOn = (side) => makeSoftBlockMesh('dark', { brightness: 2, centre: [side * railX, height + 0.05, middle], size: [0.035, 0.035, 1.5] });
  const wideBag = roundedBox('luggage', colour('#1CC8B7'), { centre: [-0.2, top + 0.13, middle - 0.2], size: [0.52, 0.26, 0.66], round: 0.04 });
  const longBag = roundedBox('luggage', colour('#FFC93C'), { centre: [0.28, top + 0.1, middle], size: [0.3, 0.2, 0.85], round: 0.04 });
  return new Mesh().append(railOn(-1), railOn(1), wideBag, longBag);
}

function makeTaxiSignMesh({ height }) {
  return roundedBox('lamp', white, { centre: [0, height + 0.07, -0.1], size: [0.6, 0.16, 0.2], round: 0.04, taper: 0.85 });
}

// ---- complete bodies ----

// Returns a body for viewing from nearby. Its paint is white, because vehicles of several colours share it.
export function makeShellMesh(name) {
  const shape = shapes[name];
  const car = carDescriptionOf(shape);
  const half = rightBodyHalf(car, car.finest);
  const surfaceAt = makeSurfaceFinder(half);

  // Behind the cab of a truck, the body is removed: the cargo box and the open frame are there.
  const cabRear = shape.cargo ? shape.cargo.front : -Infinity;
  const isVisible = ({ slot, points }) => slot !== 'interior' && points.some(([, , z]) => z > cabRear);
  const visible = new Mesh();
  visible.polygons = half.polygons.filter(isVisible);

  const fittings = fittingMeshes(car, { isNear: false });
  const mesh = new Mesh().append(visible, fittings.half).addMirrorImage().append(fittings.whole);
  if (shape.cargo) mesh.append(makeCargoBoxMesh(shape));

  addNumberPlate(mesh, surfaceAt, { y: car.floor + 0.3, side: 1 });
  if (!shape.cargo) addNumberPlate(mesh, surfaceAt, { y: (car.floor + shape.tail) * 0.5 + 0.06, side: -1 });
  return mesh;
}

// Adds a number plate, just in front of the surface that `surfaceAt` finds. `side` is 1 at the front of the vehicle and -1 at its
// rear.
function addNumberPlate(mesh, surfaceAt, { y, side }) {
  const [, , surfaceZ] = surfaceAt('front', [0.02, y], side);
  const z = surfaceZ + 0.012 * side;
  const left = side * 0.26; // as seen by somebody who looks at the plate
  const right = -left;
  const bottom = y - 0.06;
  const top = y + 0.06;
  mesh.addFace('plate', white, [left, bottom, z], [left, top, z], [right, top, z], [right, bottom, z]);
}

// Returns a body for viewing from further away, with far fewer faces. Windows and lamps are not cut into it.
export function makeFarShellMesh(name) {
  const shape = shapes[name];
  const { body, cabin } = carDescriptionOf(shape);
  const lineAtLamps = body.find(({ sharp }) => sharp); // the widest line of the body
  const half = new Mesh().append(
    makeFarSkinMesh(body, (row) => (row === 0 ? 'dark' : 'paint')), // the lowest row is the sill
    makeFarCabinMesh(cabin.lines, shape),
    makeFarWheelArchesMesh(shape),
    makeFarLampMesh(lineAtLamps, shape.lamps.head, { isRear: false }));
  const hasTailLamps = !shape.cargo; // those of a truck belong to its cargo box
  if (hasTailLamps) half.append(makeFarLampMesh(lineAtLamps, shape.lamps.tail, { isRear: true }));

  const mesh = half.addMirrorImage();
  if (shape.cargo) mesh.append(makeFarCargoBoxMesh(shape));
  if (shape.bed) mesh.append(makeFarBedMesh(shape));
  return mesh;
}

// Returns the open bed of a pickup as a flat dark face, just above the body.
function makeFarBedMesh({ width, belt, bed }) {
  const x = width / 2 - 0.16;
  const y = belt + 0.01;
  return new Mesh().addFace('dark', greyOf(1.2), [-x, y, bed.rear], [-x, y, bed.front], [x, y, bed.front], [x, y, bed.rear]);
}

// Positions on a feature line (see cars/body/surface.mjs), from the middle of the rear (0) round the right side to the middle of the
// front (1).
const farColumns = [0, 0.2, 0.25, 0.3, 0.5, 0.7, 0.75, 0.8, 1];
// The window between each of these positions and the next one. null is a post between two windows.
const windowAfterColumn = ['rear', 'rear', null, 'side', 'side', null, 'front', 'front'];

// Returns a surface through feature lines, closed at the top. `slotAt(row, column)` chooses the material of a face.
function makeFarSkinMesh(lines, slotAt) {
  const rings = lines.map((line) => {
    const pointOnLine = makeFeatureLine(line);
    return farColumns.map((position) => pointOnLine(position));
  });
  const topRing = rings.at(-1);
  const [, topY, rearZ] = topRing[0];
  return new Mesh()
    .addSheet(rings, (row, column) => [slotAt(row, column), white])
    .addFace('paint', white, [0, topY, rearZ], ...[...topRing].reverse());
}

function makeFarCabinMesh(lines, { cargo, panels }) {
  const hasWindow = { rear: !cargo, side: !panels, front: true };
  const roofRow = 2;
  const isWindow = (row, column) => row < roofRow && hasWindow[windowAfterColumn[column]];
  const mesh = makeFarSkinMesh(lines, (row, column) => (isWindow(row, column) ? 'glass' : 'paint'));
  mesh.polygons = mesh.polygons.map((polygon) => ({ ...polygon, isCabin: true }));
  return mesh;
}

// Returns dark half discs beside the wheels. The rear wheels of a truck are below its frame and have none.
function makeFarWheelArchesMesh({ width, axles, wheelRadius = defaultWheelRadius, sideWindows, cargo }) {
  const x = width / 2 + 0.008; // just outside the body
  const sides = 6;
  const sizeFactor = 1.16; // compared with the wheel
  const mesh = new Mesh();
  for (const z of [axles.rear, axles.front]) {
    const isBelowFrame = cargo && z <= sideWindows.rear;
    if (isBelowFrame) continue;
    const arch = Array.from({ length: sides + 1 }, (_, i) => {
      const angle = (Math.PI * i) / sides;
      return [x, wheelRadius + Math.sin(angle) * wheelRadius * sizeFactor, z - Math.cos(angle) * wheelRadius * sizeFactor];
    });
    mesh.addFace('dark', greyOf(0.4), ...arch.reverse());
  }
  return mesh;
}

// Returns the right headlamp or tail lamp, 7 cm outside the body. `line` is a feature line at its height.
function makeFarLampMesh(line, { inner, outer, bottom, top }, { isRear }) {
  const distance = isRear ? -0.07 : 0.07; // along z
  const zAt = (x) => bodyEndAt(line, x, { isRear }) + distance;
  const [left, right] = isRear ? [inner, outer] : [outer, inner]; // as seen by somebody who looks at the lamp
  return new Mesh().addFace(isRear ? 'tail' : 'lamp', white,
    [left, bottom, zAt(left)], [left, top, zAt(left)], [right, top, zAt(right)], [right, bottom, zAt(right)]);
}

// Returns z of the front or rear end of a feature line, at the distance `x` from the middle of the body.
function bodyEndAt(line, x, { isRear }) {
  const pointOnLine = makeFeatureLine(line);
  const stepCount = 150; // from the middle of the rear to the middle of the front
  const endStepCount = 60; // from the middle of one end, round its corner, to the side
  const pointsFromMiddle = Array.from({ length: endStepCount }, (_, step) => {
    const position = step / stepCount;
    return pointOnLine(isRear ? position : 1 - position);
  });
  const [, , z] = pointsFromMiddle.find(([pointX]) => pointX >= x) ?? pointsFromMiddle.at(-1);
  return z;
}

// Returns a copy of the shell in the colours of one vehicle, with its extras. `second` is the colour of the cabin or cargo box.
export function makePaintedMesh(shell, { shape, paint, second = paint, extras = [] }) {
  const mesh = new Mesh().append(shell);
  if (extras.includes('rack')) mesh.append(makeLoadedRoofRackMesh(shapes[shape]));
  if (extras.includes('taxi')) mesh.append(makeTaxiSignMesh(shapes[shape]));

  const colourOfSlot = {
    paint: colour(paint),
    second: colour(second),
    dark: [0.105, 0.113, 0.16],
    chrome: [0.75, 0.78, 0.86],
    glass: colour('#18203F'),
    plate: colour('#F4EFE6'),
  };
  mesh.polygons = mesh.polygons.map((polygon) => {
    const isPaintOfCabin = polygon.slot === 'paint' && polygon.isCabin;
    const slotColour = isPaintOfCabin ? colourOfSlot.second : colourOfSlot[polygon.slot];
    const coloured = slotColour ? tintedPolygon(polygon, slotColour) : polygon;
    return { ...coloured, slot: gameSlots[polygon.slot] ?? polygon.slot };
  });
  return mesh;
}

// The shell has more materials than the game. These ones only choose a colour, and then become one of the game's.
const gameSlots = { second: 'paint', chrome: 'paint', dark: 'body', plate: 'body', luggage: 'body' };

// Returns the polygon with its colour multiplied by another one.
function tintedPolygon(polygon, tint) {
  const tinted = (original) => original.map((part, i) => Math.min(1, part * (tint[i] ?? 1))); // an alpha stays the same
  return { ...polygon, colour: hasColourPerCorner(polygon) ? polygon.colour.map(tinted) : tinted(polygon.colour) };
}
