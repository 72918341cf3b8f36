// Makes the light of a track at night: neon strips on the barriers, and the light that falls on everything near lamps and shop windows.
//
// The alpha of a vertex colour stores how much light reaches the vertex: 0 means full light, 1 means none. The game draws this light in the
// colour of lamps.
import { normalOf } from '../../lib/mesh.mjs';
import { add, clamp, colour, dot, length, scale, sub } from '../../lib/vector.mjs';
import { vergeHeight } from './road.mjs';
import { signOf } from './units.mjs';

// `reach` is in metres. `strength` is the brightness of a surface right beside the light, from 0 to 1.
const streetLamp = { reach: 27, strength: 0.85 };
const neonLight = { reach: 16, strength: 0.3 };
const windowLight = { reach: 10, strength: 0.5 };
const lampHeight = 7.4; // metres above the ground

const litMaterials = new Set(['building', 'ground', 'road', 'poster', 'water', 'facade']);

// Adds the light to the meshes of a track. `lamps` is a result of scenery.mjs.
export function addNightLight(meshes, line, source, sideAt, lamps) {
  const { map } = source.race;
  const neonPoints = addNeonStrips(meshes, line, sideAt, neonColours[map], lamps);
  const neonLooksLikeLamps = map === 'DESERT'; // in the city, it has other colours, so it can't light up its surroundings
  storeLightOnSurfaces([...meshes.views.values()], line, lamps, neonLooksLikeLamps ? neonPoints : []);
}

// ---- Light on surfaces ----

const cellSize = 32; // metres; longer than the reach of every light
const cellOf = (x, z) => `${Math.floor(x / cellSize)},${Math.floor(z / cellSize)}`;

// All lights of a track. A light is { at, foot, reach, strength }. `foot` is the height of the ground below it.
class Lights {
  #lightsByCell = new Map(); // the land is divided into square cells

  // Adds the light to its own cell and the eight cells around it. So lightAt() has to look in one cell only.
  add(light) {
    const [x, , z] = light.at;
    for (const offsetX of [-1, 0, 1])
      for (const offsetZ of [-1, 0, 1]) {
        const cell = cellOf(x + offsetX * cellSize, z + offsetZ * cellSize);
        if (!this.#lightsByCell.has(cell)) this.#lightsByCell.set(cell, []);
        this.#lightsByCell.get(cell).push(light);
      }
  }

  // Returns the brightness of a point of a surface, from 0 to 1.
  lightAt([x, y, z], normal) {
    let sum = 0;
    for (const { at, foot, reach, strength } of this.#lightsByCell.get(cellOf(x, z)) ?? []) {
      const toLight = sub(at, [x, Math.max(y, foot), z]); // corners of foundations are below the ground
      const distance = length(toLight);
      if (distance >= reach) continue;
      const fading = (1 - (distance / reach) ** 2) ** 2;
      const cosine = dot(toLight, normal) / distance; // 1 if the surface faces the light, -1 if it faces away
      const facing = clamp((0.35 + cosine) / 1.35, 0, 1); // surfaces that are turned away a little still get some light
      sum += strength * fading * facing;
    }
    return Math.min(1, sum);
  }
}

// Stores in the colours of all meshes how much light falls on them. `neonPoints` are points on neon strips that light up their
// surroundings.
function storeLightOnSurfaces(meshes, line, lamps, neonPoints) {
  // All lights have to be known before the first surface is lit.
  const lights = new Lights();
  for (const { index, across } of lamps) {
    const foot = line.beside(line.sample(index), across);
    lights.add({ at: add(foot, [0, lampHeight, 0]), foot: foot[1], ...streetLamp });
  }
  for (const point of neonPoints) lights.add({ at: point, foot: point[1] - 1, ...neonLight });

  const polygons = meshes.flatMap((mesh) => mesh.polygons);
  for (const polygon of polygons.filter(lightsUpStreet)) lights.add(lightOfWindow(polygon));

  for (const polygon of polygons.filter(({ slot }) => litMaterials.has(slot))) storeLight(polygon, lights);
}

// Returns true for shop windows and other glowing rectangles, unless they are very small or very wide.
function lightsUpStreet({ slot, points, shines }) {
  const minArea = 5; // square metres
  const maxWidth = 12; // metres
  const isGlowing = slot === 'light' || shines;
  if (!isGlowing || points.length !== 4) return false;
  const [lowerLeft, upperLeft, , lowerRight] = points;
  const width = length(sub(lowerRight, lowerLeft));
  const height = length(sub(upperLeft, lowerLeft));
  return width * height >= minArea && width <= maxWidth;
}

function lightOfWindow({ points }) {
  const middle = scale(points.reduce(add), 1 / 4);
  const lowestHeight = Math.min(...points.map(([, y]) => y));
  return { at: add(middle, scale(normalOf(points), 0.8)), foot: lowestHeight - 0.5, ...windowLight };
}

// Stores the light in the colours of a polygon. If hardly any light reaches the polygon, its colours don't change. Billboards and screens
// already have light of their own, which stays where it is brighter.
function storeLight(polygon, lights) {
  const { points, colour: previousColour } = polygon;
  const normal = normalOf(points);
  const lightOfCorners = points.map((point) => lights.lightAt(point, normal));
  const isLit = lightOfCorners.some((light) => light > 0.01);
  if (!isLit) return;

  const hasColourPerCorner = Array.isArray(previousColour[0]);
  polygon.colour = lightOfCorners.map((light, i) => {
    const [red, green, blue, alpha = 1] = hasColourPerCorner ? previousColour[i] : previousColour;
    return [red, green, blue, Math.min(alpha, 1 - light)];
  });
}

// ---- Neon strips ----

const neonColours = {
  CITY: { left: colour('#1CE8D5'), right: colour('#FF4F9B') },
  DESERT: { left: colour('#FFB02E'), right: colour('#FF6A3C') },
};

// Adds neon strips to the top of the barriers where there are no lamps. Returns points on the strips.
function addNeonStrips(meshes, line, sideAt, colours, lamps) {
  const neonPoints = [];
  for (let i = 0; i < line.count; i += 1) {
    if (hasLampNear(line, lamps, i)) continue;
    for (const side of ['left', 'right']) {
      const barrierContinues = sideAt(i + 1, side).barrier === sideAt(i, side).barrier;
      if (!barrierContinues) continue;
      const [here, next] = neonStripEnds(line, sideAt, i, side);
      meshes.nightLightMeshAt(i).addTwoSidedFace('light', colours[side], here.bottom, here.top, next.top, next.bottom);
      if (i % 2 === 0) neonPoints.push(here.top);
    }
  }
  return neonPoints;
}

function hasLampNear(line, lamps, sampleIndex) {
  const maxDistance = 40; // metres along the road
  return lamps.some(({ index }) => Math.abs(line.signedDistance(index, sampleIndex)) < maxDistance);
}

// Returns both ends of the strip between a sample and the next one. Each end has a bottom and a top point.
// The strip is on the upper edge of the barrier, on the side of the road.
function neonStripEnds(line, sideAt, firstIndex, side) {
  const { barrier, rule } = sideAt(firstIndex, side);
  const barrierHeight = Math.max(...barrier.points.map(([, up]) => up));
  const topPoints = barrier.points.filter(([, up]) => up === barrierHeight);
  const outOfVerge = Math.min(...topPoints.map(([out]) => out)) - 0.02; // metres from the end of the verge to the strip

  return [firstIndex, firstIndex + 1].map((index) => {
    const sample = line.sample(index);
    const across = signOf(side) * (sample.half + sideAt(index, side).width + outOfVerge);
    const pointAt = (height) => line.beside(sample, across, height + vergeHeight(rule));
    return { bottom: pointAt(barrierHeight - 0.1), top: pointAt(barrierHeight + 0.03) };
  });
}
