// Makes the garage "lodge": a cabin at a frozen lake, under northern lights. index.mjs explains the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, shade } from '../../lib/vector.mjs';
import { addGarland } from '../landing.mjs';
import { props } from '../tracks/props.mjs';
import { addBox, around, centred } from '../tracks/shapes.mjs';
import { makeFlatFloorMesh, makeReflectionMesh } from './shared.mjs';

const darkWood = colour('#5E3B2A');

export function makeLodgeMeshes() {
  const random = new Random('lodge');
  const farMountains = { z: -150, minHeight: 16, maxHeight: 34, rock: colour('#2A3A7E'), snow: colour('#9FB6E8'), halfWidth: 90 };
  const nearMountains = { z: -95, minHeight: 7, maxHeight: 17, rock: colour('#22306C'), snow: colour('#8AA3DC'), halfWidth: 60 };
  const land = new Mesh();
  land.append(makeMountainsMesh(random, farMountains));
  land.append(makeMountainsMesh(random, nearMountains));
  land.append(makePineForestMesh(random));
  land.append(makeSnowyShoreMesh());
  land.append(makeLogCabinMesh().placedAt([6.4, 0.5, -17], -16));
  addLightsOnShore(land);
  return {
    Land: land,
    Aurora: makeNorthernLightsMesh(),
    Mirror: makeReflectionMesh(land, 0.7),
    Floor: makeFlatFloorMesh('wet', [0.75, 0.9, 1]),
  };
}

// Adds a chain of lights between two posts on the shore.
function addLightsOnShore(mesh) {
  const leftPost = [2.6, -14.2]; // x, z
  const rightPost = [-5.6, -15.4];
  addGarland(mesh, leftPost, rightPost, 3.6);
  for (const [x, z] of [leftPost, rightPost]) addBox(mesh, 'building', darkWood, { x: around(x, 0.07), y: [0, 3.7], z: around(z, 0.07) });
}

// ---- the landscape ----

// Returns a row of peaks with snow on their tops. The left side of each peak is lighter than its right side.
function makeMountainsMesh(random, { z, minHeight, maxHeight, rock, snow, halfWidth }) {
  const peakDistance = halfWidth / 9;
  const peaks = []; // from right to left
  for (let x = -halfWidth; x <= halfWidth; x += peakDistance) peaks.push([x, random.between(minHeight, maxHeight), z]);

  const range = new Mesh();
  peaks.slice(1).forEach((leftPeak, i) => {
    const rightPeak = peaks[i];
    const [leftX, leftHeight] = leftPeak;
    const [rightX, rightHeight] = rightPeak;
    const leftFoot = [leftX, 0, z];
    const rightFoot = [rightX, 0, z];
    const valley = [(rightX + leftX) / 2, Math.min(rightHeight, leftHeight) * 0.55, z + 2];
    range.addTwoSidedFace('light', rock, rightFoot, rightPeak, valley, leftFoot);
    range.addTwoSidedFace('light', shade(rock, 0.86), valley, leftPeak, leftFoot);

    const snowLeft = add(rightPeak, [halfWidth / 40, -rightHeight * 0.22, 0.1]);
    const snowRight = add(rightPeak, [-halfWidth / 40, -rightHeight * 0.2, 0.1]);
    range.addTwoSidedFace('light', snow, rightPeak, snowLeft, snowRight);
  });
  return range;
}

// Returns the pines behind the lake. The middle stays free, so that the mountains are visible.
function makePineForestMesh(random) {
  const maxPineCount = 52; // without those that would hide the mountains
  const forest = new Mesh();
  for (let i = 0; i < maxPineCount; i += 1) {
    const x = random.between(-26, 26);
    const z = random.between(-52, -19);
    const hidesMountains = Math.abs(x + 1.5) < 2.5 - z * 0.08; // the free space gets wider with the distance
    if (hidesMountains) continue;
    forest.append(props.pine(random).placedAt([x, 0.2, z], random.between(0, 360), random.between(0.65, 1.1)));
  }
  const nearPines = [{ x: -9.5, z: -14.9 }, { x: -11.8, z: -14.4 }, { x: 11.6, z: -15 }]; // on the bank of the lake
  for (const { x, z } of nearPines) forest.append(props.pine(random).placedAt([x, 0.4, z], random.between(0, 360), 0.75));
  return forest;
}

// Returns the snow behind the lake, and the bank that leads up to it.
function makeSnowyShoreMesh() {
  const snowColours = ['#C9DAF5', '#B7CBEE'].map(colour);
  const bankColour = shade(snowColours[0], 0.92);
  const pointCount = 23; // along the shoreline, 3 metres apart
  const middlePoint = 11;
  const shoreline = Array.from({ length: pointCount }, (_, i) => {
    const wave = Math.sin(i * 0.9) * 1.3;
    const closerAtSides = Math.abs(i - middlePoint) * 0.25; // the shore curves around the lake
    return { x: -33 + i * 3, z: -13.5 - wave + closerAtSides };
  });

  const waterline = ({ x, z }) => [x, -0.05, z];
  const topOfBank = ({ x, z }) => [x, 0.5, z - 1];
  const farEdgeOfSnow = ({ x }) => [x, 0.6, -70];
  const shore = new Mesh();
  shoreline.slice(1).forEach((end, i) => {
    const start = shoreline[i];
    shore.addFace('building', snowColours[i % 2], topOfBank(start), topOfBank(end), farEdgeOfSnow(end), farEdgeOfSnow(start));
    shore.addFace('building', bankColour, waterline(start), waterline(end), topOfBank(end), topOfBank(start));
  });
  return shore;
}

// ---- the cabin ----

// Returns a log cabin whose door faces +z.
function makeLogCabinMesh() {
  const logColour = colour('#8A5A3C');
  const logHeight = 0.34;
  const wallEnd = 2.6; // x
  const front = 1.8; // z of the front wall
  const cabin = new Mesh();
  for (let i = 0; i < 7; i += 1) {
    const log = { x: centred(wallEnd), y: [i * logHeight, (i + 1) * logHeight], z: centred(front) };
    addBox(cabin, 'building', i % 2 ? logColour : shade(logColour, 0.88), log);
  }

  // Snowy roof, and the gables below it
  const roofEnd = 3; // x
  const ridgeHeight = 4.1;
  const eavesHeight = 2.2;
  for (const eavesZ of [-2.3, 2.3]) {
    const eaves = { right: [-roofEnd, eavesHeight, eavesZ], left: [roofEnd, eavesHeight, eavesZ] };
    const ridge = { right: [-roofEnd, ridgeHeight, 0], left: [roofEnd, ridgeHeight, 0] };
    cabin.addTwoSidedFace('building', colour('#E4EEFF'), eaves.right, ridge.right, ridge.left, eaves.left);
  }
  for (const x of [-wallEnd, wallEnd]) cabin.addTwoSidedFace('building', logColour, [x, 2.35, -front], [x, 4, 0], [x, 2.35, front]);

  const windowY = [0.95, 1.75];
  const windowFront = 1.84;
  for (const x of [-1.7, 0.9]) {
    addBox(cabin, 'light', colour('#FFC766'), { x: [x, x + 0.9], y: windowY, z: [front, windowFront] });
    addBox(cabin, 'building', darkWood, { x: [x + 0.42, x + 0.48], y: windowY, z: [windowFront, 1.88] }); // bar in the window
  }
  addBox(cabin, 'building', darkWood, { x: centred(0.45), y: [0, 1.8], z: [front, 1.86] }); // door
  addBox(cabin, 'building', colour('#7A7F9A'), { x: [1.4, 2], y: [3.2, 4.9], z: [-0.9, -0.3] }); // chimney
  return cabin;
}

// ---- the sky ----

// Returns three wavy curtains of light.
function makeNorthernLightsMesh() {
  const curtains = [
    { z: -165, height: 46, light: '#1E9C74', phase: 0, lowerEdge: 24 },
    { z: -168, height: 58, light: '#2A6FB0', phase: 1.7, lowerEdge: 28 },
    { z: -171, height: 40, light: '#7A3FA8', phase: 3.1, lowerEdge: 40 },
  ];
  const aurora = new Mesh();
  for (const curtain of curtains) addCurtainOfLight(aurora, curtain);
  return aurora;
}

// Adds a curtain of upright strips. It is brightest at its lower edge and fades out towards the top. `phase` shifts its waves.
function addCurtainOfLight(aurora, { z, height, light, phase, lowerEdge }) {
  const lowerPointAt = (x) => {
    const largeWave = Math.sin(x * 0.045 + phase) * 8; // metres
    const smallWave = Math.sin(x * 0.13 + phase) * 3;
    return [x, lowerEdge + largeWave + smallWave, z];
  };
  const lightAt = (x) => {
    const strength = 0.35 + 0.65 * Math.abs(Math.sin(x * 0.085 + phase * 2));
    return scale(colour(light), strength * 0.2);
  };

  const halfWidth = 110; // metres
  const stripWidth = 5;
  const invisible = [0, 0, 0];
  for (let startX = -halfWidth; startX < halfWidth; startX += stripWidth) {
    const endX = startX + stripWidth;
    const [bottomStart, bottomEnd] = [lowerPointAt(startX), lowerPointAt(endX)];
    const [topStart, topEnd] = [bottomStart, bottomEnd].map((point) => add(point, [0, height, 0]));
    const colours = [lightAt(startX), invisible, invisible, lightAt(endX)];
    aurora.addTwoSidedFace('beam', colours, bottomStart, topStart, topEnd, bottomEnd);
  }
}
