// Makes the shapes of everything that lies on the tracks to be driven over or picked up: boost and drag pads, ramps,
// bombs, coins, boxes, teleport gates, nitrous canisters and so on. Each one becomes resources/PowerUps/NAME.mesh.
//
// Lengths are in metres. A pickup's front looks towards +z, the direction that cars come from. Floating pickups have
// their middle at the origin, the others stand on the ground. The names of materials ("slots"): "body" is lit by the sun,
// "light" shines by itself, "sign" shows the pickup's picture, "whirl" is translucent light.
import { createRequire } from 'node:module';
import { circlePoints, Mesh } from '../lib/mesh.mjs';
import { colour, shade } from '../lib/vector.mjs';
import { rampSize } from './tracks/pickups.mjs';
import { makeRampMeshes } from './tracks/props.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

const dark = colour('#1B1D2B');
const white = colour('#F4EFE6');
const gold = colour('#FFC93C');
const orange = colour('#FF7A2C');
const purple = colour('#8C4BFF');
const pink = colour('#FF4D8A');
const cyan = colour('#36D6FF');

const wholePicture = [0, 0, 1, 1];

// Returns a flat body with a front and a back. `outline` lists its corners [x, y]. The shape has to be convex.
function plateMesh({ slot, plateColour, outline, thickness }) {
  const mesh = new Mesh();
  const front = outline.map(([x, y]) => [x, y, thickness / 2]);
  const back = outline.map(([x, y]) => [x, y, -thickness / 2]);
  const edgeColour = shade(plateColour, 0.7);
  mesh.addTwoSidedFace(slot, plateColour, ...front);
  mesh.addTwoSidedFace(slot, plateColour, ...back);
  for (let i = 0; i < front.length; i += 1) {
    const next = (i + 1) % front.length;
    mesh.addTwoSidedFace(slot, edgeColour, front[i], front[next], back[next], back[i]);
  }
  return mesh;
}

// Adds the pickup's picture on its front and on its back, at `distance` from the middle.
function addPictures(mesh, { halfSize, distance, offsetY = 0 }) {
  const bottom = offsetY - halfSize;
  const top = offsetY + halfSize;
  for (const side of [-1, 1]) {
    const left = side * halfSize; // as seen by somebody who looks at the picture
    const right = -left;
    const z = side * distance;
    mesh.addTexturedFace('sign', wholePicture, [left, bottom, z], [left, top, z], [right, top, z], [right, bottom, z]);
  }
}

// ---- boost and drag pads, which lie on the road ----

const padWidth = 3.6;
const padLength = 5.4;

// Returns the plate below the arrows, with a strip of light along both sides.
function padMesh(stripColour) {
  const mesh = new Mesh();
  const halfWidth = padWidth / 2;
  const halfLength = padLength / 2;
  const bottom = -0.1; // a little below the road, which may be uneven
  mesh.addBox('body', dark, [-halfWidth, bottom, -halfLength], [halfWidth, 0.04, halfLength], { bottom: false });
  for (const edge of [-halfWidth, halfWidth])
    mesh.addBox('light', stripColour, [edge - 0.09, bottom, -halfLength], [edge + 0.09, 0.1, halfLength], { bottom: false });
  return mesh;
}

// Returns three arrows that show whether the pad pushes a car forwards (`direction` 1) or holds it back (-1). Each arrow shows
// another part of the picture runningLight.png. The game moves the picture, so that light runs from one arrow to the next.
function threeArrowsMesh(direction, arrowColours) {
  const arrowCount = 3;
  const spacing = 1.65;
  const mesh = new Mesh();
  for (let i = 0; i < arrowCount; i += 1) {
    const tip = ((i - 1) * spacing + 0.75) * direction; // The second arrow is in the middle of the pad.
    const arrow = arrowMesh(tip, direction, arrowColours[i % arrowColours.length]);
    const partOfPicture = [(i + 0.5) / arrowCount, 0.5];
    for (const polygon of arrow.polygons) polygon.uvs = polygon.points.map(() => partOfPicture);
    mesh.append(arrow);
  }
  return mesh;
}

// Returns one arrow, which looks like the letter V. `tip` is the distance of its tip from the pad's middle, in the driving direction.
function arrowMesh(tip, direction, arrowColour) {
  const halfWidth = 1.45;
  const tipLength = 0.95; // from the tip to where the arrow is widest
  const thickness = 0.75;
  const height = 0.07;
  const mesh = new Mesh();
  for (const side of [-1, 1]) {
    const halfArrow = [
      { x: 0, distance: tip },
      { x: side * halfWidth, distance: tip - tipLength * direction },
      { x: side * halfWidth, distance: tip - (tipLength + thickness) * direction },
      { x: 0, distance: tip - thickness * direction },
    ];
    mesh.addTwoSidedFace('light', arrowColour, ...halfArrow.map(({ x, distance }) => [x, height, -distance]));
  }
  return mesh;
}

// Returns the picture that moves over the arrows. One third of it is bright, the rest is dimmer.
function drawRunningLight() {
  const width = 48;
  const height = 4;
  const png = new PNG({ width, height });
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      const brightness = x < width / 3 ? 255 : 150;
      png.data.set([brightness, brightness, brightness, 255], (y * width + x) * 4);
    }
  return PNG.sync.write(png);
}

// Returns the frame of a changer, a pad that switches between boost and drag. The frame has four short posts with lights: orange
// ones at the front, purple ones at the back.
function changerFrameMesh() {
  const frontPost = changerPostMesh(orange);
  const rearPost = changerPostMesh(purple);
  const mesh = new Mesh();
  for (const x of [-2.1, 2.1]) mesh.append(frontPost.moved([x, 0, padLength / 2]), rearPost.moved([x, 0, -padLength / 2]));
  return mesh;
}

function changerPostMesh(lightColour) {
  const sides = 8;
  const postTop = 0.5;
  return new Mesh()
    .addLoft('body', white, [circlePoints(0.2, sides, -0.1), circlePoints(0.14, sides, postTop)])
    .addLoft('light', lightColour, [circlePoints(0.16, sides, postTop), circlePoints(0.16, sides, 0.72)]);
}

// ---- the ramp ----

// Returns the ramp of the tracks in the colours of pickups: the mesh that is drawn (`seen`), and a simpler one for collisions
// (`touched`).
function pickupRampMeshes() {
  const trackRamp = makeRampMeshes({ ...rampSize, height: 0.95 });
  const turnToCars = (mesh) => mesh.placedAt([0, 0, rampSize.length / 2], 180);
  const seen = turnToCars(trackRamp.seen);
  seen.polygons = seen.polygons.map((polygon) => ({ ...polygon, ...pickupLookOf(polygon) }));
  return { seen, touched: turnToCars(trackRamp.touched) };
}

// Returns the material and the colour of a part of the ramp: glowing stripes on a dark surface, between two blue walls.
function pickupLookOf({ points, colour: [red] }) {
  const xs = points.map(([x]) => x);
  const width = Math.max(...xs) - Math.min(...xs);
  const isWall = width < 1; // All other parts reach from one side of the ramp to the other.
  const isBrightStripe = red > 0.5;
  if (isWall) return { slot: 'body', colour: shade(cyan, 0.6) };
  return isBrightStripe ? { slot: 'light', colour: cyan } : { slot: 'body', colour: dark };
}

// ---- floating pickups ----

// Returns a dark ball with a red belt and glowing spikes.
function bombMesh() {
  const mesh = new Mesh();
  const radius = 0.62;
  const bands = 7;
  const beltBand = 3; // the one in the middle
  const ringAt = (i) => { // from the bottom (0) to the top (`bands`)
    const angle = (i / bands) * Math.PI;
    return circlePoints(Math.sin(angle) * radius + 0.001, 12, -Math.cos(angle) * radius);
  };
  for (let i = 0; i < bands; i += 1) {
    const isBelt = i === beltBand;
    const band = [ringAt(i), ringAt(i + 1)];
    if (isBelt) mesh.addLoft('light', colour('#FF3B30'), band, { top: false });
    else mesh.addLoft('body', dark, band, { top: false });
  }
  addSpikes(mesh, radius);
  return mesh;
}

// Adds spikes with glowing tips to a ball with this radius.
function addSpikes(mesh, radius) {
  const spikeDirections = [
    [1, 0.35, 0], [-1, 0.35, 0], [0, 0.35, 1], [0, 0.35, -1],
    [0.7, -0.5, 0.7], [-0.7, -0.5, 0.7], [0.7, -0.5, -0.7], [-0.7, -0.5, -0.7],
    [0, 1, 0],
  ];
  for (const direction of spikeDirections) {
    const toSurface = radius / Math.hypot(...direction);
    // Returns a point on the axis of the spike. `distance` is 0 in the middle of the ball, and 1 on its surface.
    const pointAt = (distance) => direction.map((part) => part * toSurface * distance);
    const start = pointAt(0.95);
    const tipStart = pointAt(1.28);
    const tipEnd = pointAt(1.38);
    mesh.addBeam('body', colour('#4A4C68'), start, tipStart, 0.14);
    mesh.addBeam('light', orange, tipStart, tipEnd, 0.15);
  }
}

function coinMesh(edgeColour) {
  const radius = 0.56;
  const outline = circlePoints(radius, 16).map(([x, , z]) => [x, z]);
  const mesh = plateMesh({ slot: 'body', plateColour: edgeColour, outline, thickness: 0.12 });
  addPictures(mesh, { halfSize: radius * 1.02, distance: 0.075 });
  return mesh;
}

// Returns a flash of lightning: two halves that overlap in the middle.
function boltMesh() {
  const yellow = colour('#FFE14A');
  const upperHalf = [[0.12, 0.75], [0.3, 0.75], [0.1, 0.02], [-0.42, -0.06]];
  const lowerHalf = [[-0.1, 0.08], [0.42, 0.08], [-0.25, -0.75], [-0.1, -0.1]];
  const halfMesh = (outline) => plateMesh({ slot: 'light', plateColour: yellow, outline, thickness: 0.2 });
  return halfMesh(upperHalf).append(halfMesh(lowerHalf));
}

// Returns a plus sign. Its crossbar is a little thinner than its upright, so that their faces don't flicker where they overlap.
function plusMesh() {
  const green = colour('#6DFA4A');
  return new Mesh()
    .addBox('light', green, [-0.2, -0.62, -0.14], [0.2, 0.62, 0.14])
    .addBox('light', shade(green, 0.92), [-0.62, -0.2, -0.139], [0.62, 0.2, 0.139]);
}

// Returns an upright key, with its ring at the top and its teeth at the bottom.
function keyMesh() {
  const mesh = new Mesh();
  const segments = 10;
  const ringHeight = 0.48;
  const outside = circlePoints(0.36, segments);
  const inside = circlePoints(0.17, segments);
  for (let i = 0; i < segments; i += 1) {
    const next = (i + 1) % segments;
    const corners = [outside[i], outside[next], inside[next], inside[i]];
    const outline = corners.map(([x, , z]) => [x, z + ringHeight]);
    mesh.append(plateMesh({ slot: 'light', plateColour: gold, outline, thickness: 0.16 }));
  }
  mesh.addBox('light', gold, [-0.08, -0.75, -0.08], [0.08, 0.14, 0.08]); // shaft
  mesh.addBox('light', gold, [0.08, -0.75, -0.07], [0.34, -0.6, 0.07]); // long tooth
  mesh.addBox('light', gold, [0.08, -0.5, -0.07], [0.26, -0.36, 0.07]); // short tooth
  return mesh;
}

// Returns a purple cube with golden edges and a question mark on each of its four sides.
function mysteryBoxMesh() {
  const halfSize = 0.85;
  const mesh = new Mesh().addBox('body', purple, [-halfSize, -halfSize, -halfSize], [halfSize, halfSize, halfSize]);
  addGoldenEdges(mesh, halfSize);

  const strokes = [ // of the question mark
    { left: -0.3, bottom: 0.35, right: 0.3, top: 0.5 }, // at the top
    { left: 0.15, bottom: 0.05, right: 0.3, top: 0.35 }, // down on the right
    { left: -0.07, bottom: -0.08, right: 0.3, top: 0.05 }, // back to the middle
    { left: -0.07, bottom: -0.25, right: 0.08, top: -0.08 }, // down in the middle
    { left: -0.07, bottom: -0.5, right: 0.08, top: -0.36 }, // dot
  ];
  const questionMark = new Mesh();
  for (const { left, bottom, right, top } of strokes)
    questionMark.addBox('light', white, [left, bottom, halfSize], [right, top, halfSize + 0.04]);
  const readableMark = questionMark.mirrored(); // The strokes are as on paper. Seen from the front, x points to the left.
  for (let side = 0; side < 4; side += 1) mesh.append(readableMark.placedAt([0, 0, 0], side * 90));
  return mesh;
}

// Adds the twelve edges of the cube: for each axis, the four edges that run along it.
function addGoldenEdges(mesh, cubeHalfSize) {
  const inner = cubeHalfSize - 0.12;
  const outer = cubeHalfSize + 0.05;
  const edgeSpans = [[-outer, -inner], [inner, outer]]; // where an edge begins and ends on the other two axes
  for (const [from1, to1] of edgeSpans)
    for (const [from2, to2] of edgeSpans) {
      mesh.addBox('light', gold, [from1, from2, -outer], [to1, to2, outer]); // along z
      mesh.addBox('light', gold, [from1, -outer, from2], [to1, outer, to2]); // along y
      mesh.addBox('light', gold, [-outer, from1, from2], [outer, to1, to2]); // along x
    }
}

function cardMesh() {
  const mesh = new Mesh().addBox('body', orange, [-0.62, -0.42, -0.05], [0.62, 0.42, 0.05]);
  mesh.addBox('light', gold, [-0.63, 0.18, -0.06], [0.63, 0.3, 0.06]); // stripe
  addPictures(mesh, { halfSize: 0.28, distance: 0.07, offsetY: -0.1 });
  return mesh;
}

// Returns a bottle of nitrous with a white label and a dark valve.
function canisterMesh(bottleColour) {
  const sides = 10;
  const bottle = [
    { radius: 0.2, height: -0.62 }, { radius: 0.28, height: -0.56 }, { radius: 0.28, height: 0.3 },
    { radius: 0.2, height: 0.46 }, { radius: 0.09, height: 0.54 }, { radius: 0.09, height: 0.62 },
  ].map(({ radius, height }) => circlePoints(radius, sides, height));
  const label = [circlePoints(0.295, sides, -0.25), circlePoints(0.295, sides, 0.1)];
  const valve = [circlePoints(0.14, 8, 0.6), circlePoints(0.14, 8, 0.72)];
  return new Mesh()
    .addLoft('light', bottleColour, bottle, { bottom: true })
    .addLoft('body', white, label)
    .addLoft('body', dark, valve, { bottom: true })
    .placedAt([0, 0, 0], 0, 1.25);
}

// ---- teleport gates ----

// Returns the point on an upright circle around the origin after `turns` full turns from the top.
function pointOnCircle(turns, radius, z = 0) {
  const angle = turns * Math.PI * 2;
  return [Math.sin(angle) * radius, Math.cos(angle) * radius, z];
}

// Returns the ring that cars drive through. Its centre is the origin, so that it shrinks towards the middle of the whirl.
function gateMesh() {
  const mesh = new Mesh();
  const segments = 20;
  const innerRadius = 2.15;
  const outerRadius = 2.5;
  const halfDepth = 0.2;
  const pointAt = (i, radius, z) => pointOnCircle(i / segments, radius, z);
  for (let i = 0; i < segments; i += 1) {
    const next = i + 1;
    const frontAndBackColour = i % 2 ? purple : cyan;
    const edgeColour = shade(frontAndBackColour, 0.7);
    for (const z of [halfDepth, -halfDepth])
      mesh.addTwoSidedFace('light', frontAndBackColour,
        pointAt(i, outerRadius, z), pointAt(next, outerRadius, z), pointAt(next, innerRadius, z), pointAt(i, innerRadius, z));
    for (const radius of [innerRadius, outerRadius])
      mesh.addTwoSidedFace('light', edgeColour,
        pointAt(i, radius, halfDepth), pointAt(next, radius, halfDepth), pointAt(next, radius, -halfDepth), pointAt(i, radius, -halfDepth));
  }
  return mesh;
}

// Returns the spiral arms of light that turn inside a gate. The game enlarges them to fill the gate.
function whirlMesh() {
  const mesh = new Mesh();
  const armCount = 5;
  const steps = 9; // parts of an arm, from the middle to the rim
  const radius = 1.06;
  const twist = 2.6; // radians from the middle to the rim
  const armWidth = 0.55; // as a part of the space between two arms
  // `share` is 0 in the middle and 1 at the rim; `across` is 0 at the front edge of the arm.
  const armPoint = (arm, share, across) => {
    const angle = ((arm + across) / armCount) * Math.PI * 2 + share * twist;
    return [Math.sin(angle) * share * radius, Math.cos(angle) * share * radius, 0];
  };
  const opacityAt = (share) => 0.75 * Math.sin(Math.PI * Math.min(1, share + 0.08)); // highest between the middle and the rim
  for (let arm = 0; arm < armCount; arm += 1) {
    const armColour = arm % 2 ? purple : cyan;
    for (let i = 0; i < steps; i += 1) {
      const inner = i / steps;
      const outer = (i + 1) / steps;
      const innerColour = [...armColour, opacityAt(inner)];
      const outerColour = [...armColour, opacityAt(outer)];
      const corners = [armPoint(arm, inner, 0), armPoint(arm, outer, 0), armPoint(arm, outer, armWidth), armPoint(arm, inner, armWidth)];
      mesh.addTwoSidedFace('whirl', [innerColour, outerColour, outerColour, innerColour], ...corners);
    }
  }
  return mesh;
}

// Returns a thin ring of light around a gate. Its centre is the origin.
function haloMesh() {
  const mesh = new Mesh();
  const segments = 28;
  const innerRadius = 2.56;
  const outerRadius = 2.66;
  const haloColour = [...cyan, 0.5];
  for (let i = 0; i < segments; i += 1) {
    const start = i / segments;
    const end = (i + 1) / segments;
    mesh.addTwoSidedFace('whirl', haloColour,
      pointOnCircle(start, innerRadius), pointOnCircle(end, innerRadius),
      pointOnCircle(end, outerRadius), pointOnCircle(start, outerRadius));
  }
  return mesh;
}

export default async function writePickupMeshes(write) {
  const paintedRamp = pickupRampMeshes();
  const meshes = {
    boost: padMesh(orange), boostArrows: threeArrowsMesh(1, [orange, colour('#FFA02C'), gold]),
    drag: padMesh(purple), dragArrows: threeArrowsMesh(-1, [purple, pink]),
    changer: changerFrameMesh(),
    ramp: paintedRamp.seen, rampTouched: paintedRamp.touched,
    bomb: bombMesh(), key: keyMesh(), box: mysteryBoxMesh(), bolt: boltMesh(), plus: plusMesh(), card: cardMesh(),
    gate: gateMesh(), whirl: whirlMesh(), halo: haloMesh(),
    zc: coinMesh(colour('#C47A10')), qp: coinMesh(colour('#0C7F80')), // the two currencies
    nitrous1: canisterMesh(colour('#FF3CF0')), nitrous2: canisterMesh(colour('#3CF04A')),
  };
  for (const [name, mesh] of Object.entries(meshes)) write(`resources/PowerUps/${name}.mesh`, mesh.toFile());
  write('resources/PowerUps/runningLight.png', drawRunningLight());
}
