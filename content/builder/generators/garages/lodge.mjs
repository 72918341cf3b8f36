// Makes the garage "lodge": a cabin at a frozen lake, under northern lights. index.mjs explains the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, shade } from '../../lib/vector.mjs';
import { addGarland } from '../landing.mjs';
import { props } from '../tracks/props.mjs';
import { flatFloor, reflectionOf } from './shared.mjs';

const darkWood = colour('#5E3B2A');

export function lodge() {
  const random = new Random('lodge');
  const land = new Mesh().append(
    mountains(random, { z: -150, minHeight: 16, maxHeight: 34, rock: colour('#2A3A7E'), snow: colour('#9FB6E8'), halfWidth: 90 }),
    mountains(random, { z: -95, minHeight: 7, maxHeight: 17, rock: colour('#22306C'), snow: colour('#8AA3DC'), halfWidth: 60 }),
    pineForest(random),
    snowyShore(),
    logCabin().placedAt([6.4, 0.5, -17], -16));
  addLightsOnShore(land);
  return { Land: land, Aurora: northernLights(), Mirror: reflectionOf(land, 0.7), Floor: flatFloor('wet', [0.75, 0.9, 1]) };
}

// Adds a chain of lights between two posts on the shore.
function addLightsOnShore(mesh) {
  const leftPost = [2.6, -14.2]; // x, z
  const rightPost = [-5.6, -15.4];
  addGarland(mesh, leftPost, rightPost, 3.6);
  for (const [x, z] of [leftPost, rightPost]) mesh.addBox('building', darkWood, [x - 0.07, 0, z - 0.07], [x + 0.07, 3.7, z + 0.07]);
}

// ---- the landscape ----

// Returns a row of peaks with snow on their tops. The left side of each peak is lighter than its right side.
function mountains(random, { z, minHeight, maxHeight, rock, snow, halfWidth }) {
  const peaks = []; // from right to left
  for (let x = -halfWidth; x <= halfWidth; x += halfWidth / 9) peaks.push([x, random.between(minHeight, maxHeight), z]);

  const range = new Mesh();
  peaks.slice(1).forEach((leftPeak, i) => {
    const rightPeak = peaks[i];
    const [leftX, leftHeight] = leftPeak;
    const [rightX, rightHeight] = rightPeak;
    const valley = [(rightX + leftX) / 2, Math.min(rightHeight, leftHeight) * 0.55, z + 2];
    range.addTwoSidedFace('light', rock, [rightX, 0, z], rightPeak, valley, [leftX, 0, z]);
    range.addTwoSidedFace('light', shade(rock, 0.86), valley, leftPeak, [leftX, 0, z]);

    const snowLeft = add(rightPeak, [halfWidth / 40, -rightHeight * 0.22, 0.1]);
    const snowRight = add(rightPeak, [-halfWidth / 40, -rightHeight * 0.2, 0.1]);
    range.addTwoSidedFace('light', snow, rightPeak, snowLeft, snowRight);
  });
  return range;
}

// Returns the pines behind the lake. The middle stays free, so that the mountains are visible.
function pineForest(random) {
  const forest = new Mesh();
  for (let i = 0; i < 52; i += 1) {
    const x = random.between(-26, 26);
    const z = random.between(-52, -19);
    const hidesMountains = Math.abs(x + 1.5) < 2.5 - z * 0.08; // the free space gets wider with the distance
    if (hidesMountains) continue;
    forest.append(props.pine(random).placedAt([x, 0.2, z], random.between(0, 360), random.between(0.65, 1.1)));
  }
  const nearPines = [{ x: -9.5, z: -11 }, { x: -11.8, z: -13 }, { x: 11.6, z: -12.5 }];
  for (const { x, z } of nearPines) forest.append(props.pine(random).placedAt([x, 0, z], random.between(0, 360), 0.75));
  return forest;
}

// Returns the snow behind the lake, and the bank that leads up to it.
function snowyShore() {
  const snowColours = ['#C9DAF5', '#B7CBEE'].map(colour);
  const bankColour = shade(snowColours[0], 0.92);
  const shoreline = Array.from({ length: 23 }, (_, i) => ({ x: -33 + i * 3, z: -13.5 - Math.sin(i * 0.9) * 1.3 + Math.abs(i - 11) * 0.25 }));
  const shore = new Mesh();
  shoreline.slice(1).forEach((end, i) => {
    const start = shoreline[i];
    const [bankTopStart, bankTopEnd] = [start, end].map(({ x, z }) => [x, 0.5, z - 1]);
    shore.addFace('building', snowColours[i % 2], bankTopStart, bankTopEnd, [end.x, 0.6, -70], [start.x, 0.6, -70]);
    shore.addFace('building', bankColour, [start.x, -0.05, start.z], [end.x, -0.05, end.z], bankTopEnd, bankTopStart);
  });
  return shore;
}

// ---- the cabin ----

// Returns a log cabin whose door faces +z.
function logCabin() {
  const logColour = colour('#8A5A3C');
  const logHeight = 0.34;
  const front = 1.8; // z of the front wall
  const cabin = new Mesh();
  for (let i = 0; i < 7; i += 1)
    cabin.addBox('building', i % 2 ? logColour : shade(logColour, 0.88), [-2.6, i * logHeight, -front], [2.6, (i + 1) * logHeight, front]);
  for (const side of [-1, 1]) // snowy halves of the roof
    cabin.addTwoSidedFace('building', colour('#E4EEFF'), [-3, 2.2, side * 2.3], [-3, 4.1, 0], [3, 4.1, 0], [3, 2.2, side * 2.3]);
  for (const x of [-2.6, 2.6]) cabin.addTwoSidedFace('building', logColour, [x, 2.35, -front], [x, 4, 0], [x, 2.35, front]); // gables

  for (const x of [-1.7, 0.9]) {
    cabin.addBox('light', colour('#FFC766'), [x, 0.95, front], [x + 0.9, 1.75, 1.84]); // window
    cabin.addBox('building', darkWood, [x + 0.42, 0.95, 1.84], [x + 0.48, 1.75, 1.88]); // its bar
  }
  cabin.addBox('building', darkWood, [-0.45, 0, front], [0.45, 1.8, 1.86]); // door
  cabin.addBox('building', colour('#7A7F9A'), [1.4, 3.2, -0.9], [2, 4.9, -0.3]); // chimney
  return cabin;
}

// ---- the sky ----

// Returns three wavy curtains of light. They are brightest at their lower edge and fade out towards the top.
function northernLights() {
  const curtains = [
    { z: -165, height: 46, light: '#1E9C74', phase: 0, lowerEdge: 24 },
    { z: -168, height: 58, light: '#2A6FB0', phase: 1.7, lowerEdge: 28 },
    { z: -171, height: 40, light: '#7A3FA8', phase: 3.1, lowerEdge: 40 },
  ];
  const stripWidth = 5; // metres
  const invisible = [0, 0, 0];
  const aurora = new Mesh();
  for (const { z, height, light, phase, lowerEdge } of curtains) {
    const pointAt = (x) => [x, lowerEdge + Math.sin(x * 0.045 + phase) * 8 + Math.sin(x * 0.13 + phase) * 3, z];
    const lightAt = (x) => {
      const strength = 0.35 + 0.65 * Math.abs(Math.sin(x * 0.085 + phase * 2));
      return scale(colour(light), strength * 0.2);
    };
    for (let startX = -110; startX < 110; startX += stripWidth) {
      const endX = startX + stripWidth;
      const [bottomStart, bottomEnd] = [pointAt(startX), pointAt(endX)];
      const [topStart, topEnd] = [bottomStart, bottomEnd].map((point) => add(point, [0, height, 0]));
      aurora.addTwoSidedFace('beam', [lightAt(startX), invisible, invisible, lightAt(endX)], bottomStart, topStart, topEnd, bottomEnd);
    }
  }
  return aurora;
}
