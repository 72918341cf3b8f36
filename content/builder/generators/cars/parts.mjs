// Makes the parts that players can mount on a car: spoilers, roof rails, side skirts and extra lamps.
//
// Each kind of part has a list of variants at the end of its section. A variant is a function make(car, surfaceAt, { isNear }) that
// returns a mesh for one car. `surfaceAt` finds points on the car's body, see finderOf() in body/views.mjs. `isNear` is false for the
// simpler mesh that is shown from a distance.
import { Mesh } from '../../lib/mesh.mjs';
import { cushion, tube, turnOutwards } from './details.mjs';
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
  return mesh.append(
    wingStruts(car, surfaceAt, { x: half * 0.55, top: y }),
    wingEndPlates(car, { x: half, y, height: 0.1 }));
}

function doubleWing(car, surfaceAt, { isNear }) {
  const { z, half } = car.spoiler;
  const y = wingHeight(car, surfaceAt);
  const sections = isNear ? 8 : 2;
  const mesh = wing({ y: y + 0.06, z: z - 0.06, halfWidth: half * 1.05, depth: 0.26, thickness: 0.04, droop: -0.02, pitch: 12, sections });
  if (!isNear) return mesh;
  return mesh.append(
    wing({ y: y - 0.07, z: z + 0.02, halfWidth: half * 1.03, depth: 0.2, thickness: 0.035, droop: -0.02, pitch: 6, colour: [0.5, 0.5, 0.55] }),
    wingStruts(car, surfaceAt, { x: half * 0.45, top: y + 0.05 }),
    wingEndPlates(car, { x: half * 1.05, y, height: 0.22 }));
}

export const spoilers = [lipSpoiler, singleWing, doubleWing];

function wingHeight({ spoiler: { z, half, high = 0.2 } }, surfaceAt) {
  const [, bootHeight] = surfaceAt('top', [half * 0.55, z]);
  return bootHeight + high;
}

// Returns a wing from one side of the car to the other. Its ends are `droop` metres lower than its middle, and its front edge is
// lower than the rear edge by `pitch` degrees.
function wing({ y, z, halfWidth, depth, thickness, droop, pitch, sections = 6, colour = white }) {
  const angle = (pitch * Math.PI) / 180;
  // [forwards, up] as shares of the wing's depth and thickness
  const profile = [[-0.5, 0.0], [-0.3, 0.5], [0.1, 0.62], [0.5, 0.1], [0.1, -0.18], [-0.3, -0.2]];
  const ringAt = (x) => {
    const middleY = y - droop * (x / halfWidth) ** 2;
    return profile.map(([forwardShare, upShare]) => {
      const forwards = forwardShare * depth;
      const up = upShare * thickness;
      return [x, middleY + up * Math.cos(angle) - forwards * Math.sin(angle), z + forwards * Math.cos(angle) + up * Math.sin(angle)];
    });
  };
  const rings = Array.from({ length: sections + 1 }, (_, i) => ringAt(-halfWidth + (2 * halfWidth * i) / sections));

  const mesh = new Mesh();
  rings.slice(0, -1).forEach((ring, i) => {
    const nextRing = rings[i + 1];
    ring.forEach((point, corner) => {
      const nextCorner = (corner + 1) % ring.length;
      mesh.addFace('spoiler', colour, point, ring[nextCorner], nextRing[nextCorner], nextRing[corner]);
    });
  });
  mesh.addFace('spoiler', colour, ...rings[0]);
  mesh.addFace('spoiler', colour, ...rings.at(-1).reverse());
  return smooth(turnOutwards(mesh), 50);
}

// Returns the two struts that carry a wing.
function wingStruts({ spoiler: { z } }, surfaceAt, { x, top }) {
  const halfWidth = 0.008;
  const foot = { y: surfaceAt('top', [x, z])[1] - 0.03, length: 0.1 };
  const head = { y: top + 0.01, length: 0.05 };
  const rings = [foot, head].map(({ y, length }) => [
    [x - halfWidth, y, z - length],
    [x - halfWidth, y, z + length * 0.6],
    [x + halfWidth, y, z + length * 0.6],
    [x + halfWidth, y, z - length],
  ]);
  return turnOutwards(new Mesh().addLoft('spoiler', [0.35, 0.35, 0.38], rings, { bottom: true })).addMirrorImage();
}

function wingEndPlates({ spoiler: { z } }, { x, y, height }) {
  return cushion('spoiler', white, [x, y, z - 0.02], [0.02, height, 0.3], { round: 0.006 }).addMirrorImage();
}

// ---- roof rails ----
//
// "roof" in the car's JSON file is [z of the rails' front end, z of their rear end].

function plainRails(car, surfaceAt) {
  const x = railXOf(car);
  const points = railPositions(car).map((z, i) => {
    const isFoot = i % 4 === 0; // at both ends
    return [x, surfaceAt('top', [x, z])[1] + (isFoot ? -0.01 : 0.05), z];
  });
  return tube('spoiler', white, points, 0.014, 6).addMirrorImage();
}

function railsWithRoofBox(car, surfaceAt, { isNear }) {
  const rails = plainRails(car, surfaceAt);
  if (!isNear) return rails;

  const [front, rear] = car.roof;
  const [, frontBarZ, middle, rearBarZ] = railPositions(car);
  const boxHeight = surfaceAt('top', [0, middle])[1] + 0.13;
  const boxSize = [railXOf(car) * 1.3, 0.15, Math.abs(front - rear) * 0.9];
  return rails.append(
    crossBar(car, surfaceAt, frontBarZ),
    crossBar(car, surfaceAt, rearBarZ),
    cushion('spoiler', [0.4, 0.4, 0.44], [0, boxHeight, middle], boxSize, { round: 0.05, taper: 0.86 }));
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
  return [0, 0.12, 0.5, 0.88, 1].map((share) => front + (rear - front) * share);
}

// Returns a bar from one rail to the other. It bends upwards where the roof is higher in the middle.
function crossBar(car, surfaceAt, z) {
  const x = railXOf(car);
  const [, sideHeight] = surfaceAt('top', [x, z]);
  const [, middleHeight] = surfaceAt('top', [0, z]);
  const endY = sideHeight + 0.055;
  const middleY = endY + Math.max(0, middleHeight - sideHeight);
  return tube('spoiler', white, [[-x, endY, z], [0, middleY, z], [x, endY, z]], 0.013, 6);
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
  const ringAt = (y, extraWidth) => [
    [0.72, y, rear],
    [0.72, y, front],
    [car.halfWidth - 0.06 + overhang * 0.4 + extraWidth, y, front],
    [car.halfWidth - 0.02 + overhang + extraWidth, y, (rear + front) / 2 - 0.3],
    [car.halfWidth + overhang * 1.1 + extraWidth, y, rear],
  ];
  const rings = [ringAt(skirtHeight - thickness, 0), ringAt(skirtHeight, 0.004)];
  return turnOutwards(new Mesh().addLoft('spoiler', white, rings, { bottom: true })).addMirrorImage();
}

const narrowSkirts = (car) => skirtBlades(car, { overhang: 0.02, thickness: 0.03 });

function wideSkirtsWithFins(car, surfaceAt, { isNear }) {
  const mesh = skirtBlades(car, { overhang: 0.05, thickness: 0.025 });
  if (!isNear) return mesh;

  const { rear } = skirtEndsOf(car);
  const finAt = (z) => cushion('spoiler', [0.6, 0.6, 0.64], [car.halfWidth + 0.03, skirtHeight + 0.05, z], [0.016, 0.12, 0.16], { round: 0.006 });
  return mesh.append(finAt(rear + 0.12).addMirrorImage(), finAt(rear + 0.36).addMirrorImage());
}

export const sideSkirts = [narrowSkirts, wideSkirtsWithFins];

// ---- extra lamps ----

// Returns round lamps that face forward, as two meshes: their glowing panes, and their housings.
function lampsAt(positions, radius) {
  // Returns a profile of [z, radius] turned about an axis that points forward.
  const turned = (slot, colour, profile, [x, y, z]) => {
    const facingRight = new Mesh().addLatheShape(slot, colour, profile, 12);
    const facingForward = facingRight.transformed(([px, py, pz]) => [x + pz, y + py, z + px], true);
    return smooth(facingForward, 40);
  };
  const housingProfile = [[0.006, radius * 0.84], [0.012, radius * 0.97], [0, radius], [-0.06, radius * 0.7], [-0.07, 0]];
  const paneProfile = [[0.004, radius * 0.85], [0.008, 0]];
  return {
    panes: new Mesh().append(...positions.map((position) => turned('lamp', white, paneProfile, position))),
    housings: new Mesh().append(...positions.map((position) => turned('spoiler', [0.45, 0.45, 0.5], housingProfile, position))),
  };
}

function lampsOnNose(car, surfaceAt) {
  const positions = [-1, 1].flatMap((side) => [0.16, 0.34].map((x) => {
    const [, y, z] = surfaceAt('front', [x, car.lampHeight]);
    return [side * x, y, z + 0.05];
  }));
  return lampsAt(positions, 0.07);
}

function lampsOnRoof(car, surfaceAt) {
  const z = car.roof[0] - 0.05;
  const y = surfaceAt('top', [0.2, z])[1] + 0.07;
  const lamps = lampsAt([-0.39, -0.13, 0.13, 0.39].map((x) => [x, y, z]), 0.065);
  const bar = tube('spoiler', white, [[-0.5, y - 0.05, z - 0.04], [0.5, y - 0.05, z - 0.04]], 0.018, 6);
  lamps.housings.append(bar);
  return lamps;
}

export const focusLights = [lampsOnNose, lampsOnRoof];
