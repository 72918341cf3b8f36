// Makes the parts that players can mount on a car: spoilers, roof rails, side skirts and extra lamps.
//
// Each kind of part has a list of variants at the end of its section. A variant is a function make(car, surfaceAt, { isNear }) that
// returns a mesh for one car. `surfaceAt` finds points on the car's body, see finderOf() in body/views.mjs. `isNear` is false for the
// simpler mesh that is shown from a distance.
import { Mesh } from '../../lib/mesh.mjs';
import { roundedBox, tube, turnOutwards } from './details.mjs';
import { white } from './palette.mjs';
import { smooth } from './smoothing.mjs';

// ---- spoilers ----
//
// "spoiler" in the car's JSON file: `z` is their position, `half` is half their width, and `high` is the height of the wings above
// the boot.

function lipSpoiler({ spoiler: { z, half } }, surfaceAt) {
  const bootHeightAt = (x) => surfaceAt('top', [x, z])[1];
  return wing({
    y: Math.max(bootHeightAt(0), bootHeightAt(half * 0.8)) + 0.035,
    z: z - 0.04,
    halfWidth: half * 0.97,
    depth: 0.2,
    thickness: 0.06,
    droop: Math.max(0, bootHeightAt(0) - bootHeightAt(half * 0.9)) + 0.005,
    pitch: 14,
  });
}

function singleWing(car, surfaceAt, { isNear }) {
  const { z, half } = car.spoiler;
  const y = wingHeight(car, surfaceAt);
  const sections = isNear ? 8 : 2;
  const mesh = wing({ y, z: z - 0.04, halfWidth: half, depth: 0.3, thickness: 0.045, droop: -0.01, pitch: 9, sections });
  if (!isNear) return mesh;

  const struts = wingStruts(car, surfaceAt, { x: half * 0.55, top: y });
  const endPlates = wingEndPlates(car, { x: half, y, height: 0.1 });
  return mesh.append(struts, endPlates);
}

function doubleWing(car, surfaceAt, { isNear }) {
  const { z, half } = car.spoiler;
  const y = wingHeight(car, surfaceAt);
  const sections = isNear ? 8 : 2;
  const upperWing = wing({ y: y + 0.06, z: z - 0.06, halfWidth: half * 1.05, depth: 0.26, thickness: 0.04, droop: -0.02, pitch: 12, sections });
  if (!isNear) return upperWing;

  const lowerWing = wing({
    y: y - 0.07, z: z + 0.02, halfWidth: half * 1.03, depth: 0.2, thickness: 0.035, droop: -0.02, pitch: 6, colour: [0.5, 0.5, 0.55],
  });
  const struts = wingStruts(car, surfaceAt, { x: half * 0.45, top: y + 0.05 });
  const endPlates = wingEndPlates(car, { x: half * 1.05, y, height: 0.22 });
  return upperWing.append(lowerWing, struts, endPlates);
}

export const spoilers = [lipSpoiler, singleWing, doubleWing];

function wingHeight({ spoiler: { z, half, high = 0.2 } }, surfaceAt) {
  const [, bootHeight] = surfaceAt('top', [half * 0.55, z]);
  return bootHeight + high;
}

// The outline of a wing, as shares of its depth and thickness
const wingProfile = [
  { forward: -0.5, up: 0.0 }, { forward: -0.3, up: 0.5 }, { forward: 0.1, up: 0.62 },
  { forward: 0.5, up: 0.1 }, { forward: 0.1, up: -0.18 }, { forward: -0.3, up: -0.2 },
];

// Returns a wing from one side of the car to the other. Its ends are `droop` metres lower than its middle, and its front edge is
// lower than the rear edge by `pitch` degrees.
function wing({ y, z, halfWidth, depth, thickness, droop, pitch, sections = 6, colour = white }) {
  const sin = Math.sin((pitch * Math.PI) / 180);
  const cos = Math.cos((pitch * Math.PI) / 180);
  const outlineAt = (x) => {
    const middleY = y - droop * (x / halfWidth) ** 2;
    return wingProfile.map((point) => {
      const forward = point.forward * depth;
      const up = point.up * thickness;
      return [x, middleY + up * cos - forward * sin, z + forward * cos + up * sin];
    });
  };
  const outlines = Array.from({ length: sections + 1 }, (_, i) => outlineAt(-halfWidth + (2 * halfWidth * i) / sections));

  const mesh = new Mesh();
  for (let section = 0; section < sections; section += 1) {
    const left = outlines[section];
    const right = outlines[section + 1];
    left.forEach((point, i) => {
      const next = (i + 1) % left.length;
      mesh.face('spoiler', colour, point, left[next], right[next], right[i]);
    });
  }
  mesh.face('spoiler', colour, ...outlines[0]);
  mesh.face('spoiler', colour, ...outlines.at(-1).reverse());
  return smooth(turnOutwards(mesh), 50);
}

// Returns the two struts that carry a wing. `x` is the position of the right one.
function wingStruts({ spoiler: { z } }, surfaceAt, { x, top }) {
  const left = x - 0.008;
  const right = x + 0.008;
  const [, bootHeight] = surfaceAt('top', [x, z]);
  const ringAt = (y, length) => {
    const rear = z - length;
    const front = z + length * 0.6;
    return [[left, y, rear], [left, y, front], [right, y, front], [right, y, rear]];
  };
  const strut = new Mesh().loft('spoiler', [0.35, 0.35, 0.38], [ringAt(bootHeight - 0.03, 0.1), ringAt(top + 0.01, 0.05)], { bottom: true });
  return turnOutwards(strut).withMirror();
}

function wingEndPlates({ spoiler: { z } }, { x, y, height }) {
  return roundedBox('spoiler', white, { centre: [x, y, z - 0.02], size: [0.02, height, 0.3], round: 0.006 }).withMirror();
}

// ---- roof rails ----
//
// "roof" in the car's JSON file is [z of the rails' front end, z of their rear end].

function plainRails(car, surfaceAt) {
  const x = railXOf(car);
  const { front, frontBar, middle, rearBar, rear } = railPositions(car);
  const pointAt = (z, heightOverRoof) => [x, surfaceAt('top', [x, z])[1] + heightOverRoof, z];
  const points = [pointAt(front, -0.01), pointAt(frontBar, 0.05), pointAt(middle, 0.05), pointAt(rearBar, 0.05), pointAt(rear, -0.01)];
  return tube('spoiler', white, { points, radius: 0.014 }).withMirror();
}

function railsWithRoofBox(car, surfaceAt, { isNear }) {
  const rails = plainRails(car, surfaceAt);
  if (!isNear) return rails;

  const { front, frontBar, middle, rearBar, rear } = railPositions(car);
  const [, roofHeight] = surfaceAt('top', [0, middle]);
  const box = roundedBox('spoiler', [0.4, 0.4, 0.44], {
    centre: [0, roofHeight + 0.13, middle], size: [railXOf(car) * 1.3, 0.15, Math.abs(front - rear) * 0.9], round: 0.05, taper: 0.86,
  });
  return rails.append(crossBar(car, surfaceAt, frontBar), crossBar(car, surfaceAt, rearBar), box);
}

export const roofRails = [plainRails, railsWithRoofBox];

// Returns the distance of the rails from the middle of the car, a little less than half the width of the roof.
function railXOf({ cabin }) {
  const { x } = cabin.lines.at(-1);
  const roofHalfWidth = Array.isArray(x) ? Math.max(...x.map(([, halfWidth]) => halfWidth)) : x;
  return roofHalfWidth * 0.96;
}

// Returns z at five points of a rail: both ends, the cross bars, and the middle between the bars.
function railPositions({ roof: [front, rear] }) {
  const positionAt = (share) => front + (rear - front) * share;
  return { front: positionAt(0), frontBar: positionAt(0.12), middle: positionAt(0.5), rearBar: positionAt(0.88), rear: positionAt(1) };
}

// Returns a bar from one rail to the other. It bends upwards where the roof is higher in the middle.
function crossBar(car, surfaceAt, z) {
  const x = railXOf(car);
  const [, sideHeight] = surfaceAt('top', [x, z]);
  const [, middleHeight] = surfaceAt('top', [0, z]);
  const endY = sideHeight + 0.055;
  const middleY = endY + Math.max(0, middleHeight - sideHeight);
  return tube('spoiler', white, { points: [[-x, endY, z], [0, middleY, z], [x, endY, z]], radius: 0.013 });
}

// ---- side skirts ----

const skirtHeight = 0.19;

// Returns where the skirts begin and end between the wheels.
function skirtEndsOf({ wheels }) {
  return { rear: wheels.rear + (wheels.rearRadius ?? wheels.radius) + 0.09, front: wheels.front - wheels.radius - 0.09 };
}

// Returns flat blades along both sills, which stick out by `overhang` metres.
function skirtBlades(car, { overhang, thickness }) {
  const { rear, front } = skirtEndsOf(car);
  const innerX = 0.72;
  const outerX = {
    atFront: car.halfWidth - 0.06 + overhang * 0.4,
    atMiddle: car.halfWidth - 0.02 + overhang,
    atRear: car.halfWidth + overhang * 1.1,
  };
  const outlineAt = (y, extraWidth) => [
    [innerX, y, rear],
    [innerX, y, front],
    [outerX.atFront + extraWidth, y, front],
    [outerX.atMiddle + extraWidth, y, (rear + front) / 2 - 0.3],
    [outerX.atRear + extraWidth, y, rear],
  ];
  const outlines = [outlineAt(skirtHeight - thickness, 0), outlineAt(skirtHeight, 0.004)];
  return turnOutwards(new Mesh().loft('spoiler', white, outlines, { bottom: true })).withMirror();
}

const narrowSkirts = (car) => skirtBlades(car, { overhang: 0.02, thickness: 0.03 });

function wideSkirtsWithFins(car, surfaceAt, { isNear }) {
  const mesh = skirtBlades(car, { overhang: 0.05, thickness: 0.025 });
  if (!isNear) return mesh;

  const { rear } = skirtEndsOf(car);
  for (const z of [rear + 0.12, rear + 0.36]) {
    const fin = { centre: [car.halfWidth + 0.03, skirtHeight + 0.05, z], size: [0.016, 0.12, 0.16], round: 0.006 };
    mesh.append(roundedBox('spoiler', [0.6, 0.6, 0.64], fin).withMirror());
  }
  return mesh;
}

export const sideSkirts = [narrowSkirts, wideSkirtsWithFins];

// ---- extra lamps ----

// Returns round lamps that face forward, as two meshes: their glowing panes, and their housings.
function lampsAt(positions, radius) {
  // Profiles of a lamp: lists of [metres ahead of its middle, radius]
  const housingProfile = [[0.006, radius * 0.84], [0.012, radius * 0.97], [0, radius], [-0.06, radius * 0.7], [-0.07, 0]];
  const paneProfile = [[0.004, radius * 0.85], [0.008, 0]];

  const panes = new Mesh();
  const housings = new Mesh();
  for (const position of positions) {
    panes.append(turnedForward('lamp', white, paneProfile, position));
    housings.append(turnedForward('spoiler', [0.45, 0.45, 0.5], housingProfile, position));
  }
  return { panes, housings };
}

// Returns a profile turned about an axis that points forward.
function turnedForward(slot, colour, profile, [x, y, z]) {
  const facingRight = new Mesh().turned(slot, colour, profile, 12);
  const facingForward = facingRight.placed(([px, py, pz]) => [x + pz, y + py, z + px], true);
  return smooth(facingForward, 40);
}

function lampsOnNose(car, surfaceAt) {
  const positions = [];
  for (const side of [-1, 1])
    for (const x of [0.16, 0.34]) {
      const [, y, z] = surfaceAt('front', [x, car.lampHeight]);
      positions.push([side * x, y, z + 0.05]);
    }
  return lampsAt(positions, 0.07);
}

function lampsOnRoof(car, surfaceAt) {
  const [roofFront] = car.roof;
  const z = roofFront - 0.05;
  const y = surfaceAt('top', [0.2, z])[1] + 0.07;
  const lamps = lampsAt([-0.39, -0.13, 0.13, 0.39].map((x) => [x, y, z]), 0.065);

  const barBelow = [[-0.5, y - 0.05, z - 0.04], [0.5, y - 0.05, z - 0.04]];
  lamps.housings.append(tube('spoiler', white, { points: barBelow, radius: 0.018 }));
  return lamps;
}

export const focusLights = [lampsOnNose, lampsOnRoof];
