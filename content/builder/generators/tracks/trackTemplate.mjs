// Makes the template of a track: everything that is drawn, everything that cars collide with, and a few positions on the road.
//
// Races don't use these positions. They have their own track points and lanes, see sets.mjs.
import { waterLevel } from './ground.mjs';
import { mapCorner } from './minimap.mjs';
import { wallFriction } from './road.mjs';
import { areaAround, surfaceFile, viewFile } from './trackMeshes.mjs';
import { headingOf, roundToThousandths, toDegrees } from './units.mjs';

const wayPointDistance = 12; // metres
const spawnPlaceCount = 8;

// `posts` are the collision boxes of the scenery: { place, turn, size }. `moving` and `searchLights` are nodes.
export function trackTemplate({ source, line, folder, meshes, posts, moving, searchLights }) {
  const viewsOf = (group) => {
    const meshesOfGroup = [...meshes.views].filter(([name]) => groupOf(name) === group);
    return meshesOfGroup.map(([name, mesh]) => viewNode(folder, name, mesh));
  };
  const surfaces = [...meshes.surfaces.keys()].map((tag) => surfaceNode(folder, tag));
  return {
    name: source.name,
    children: [
      { name: 'Terrain', tag: 'Terrain', position: mapCorner(line, source) }, // south-west corner of the minimap
      { name: 'Views', children: viewsOf('Views') },
      { name: 'LampLights', children: [...viewsOf('LampLights'), ...searchLights] }, // the game hides them at noon
      { name: 'NightLights', active: false, children: [...viewsOf('NightLights'), ...lighthouseLightNodes(source)] }, // shown at night
      moving,
      { template: `${folder}/loose.json` },
      { name: 'Colliders', children: [...surfaces, ...posts.map(postNode), ...waterNodes(line, source)] },
      { name: 'WayPoints', children: wayPointNodes(line, source) },
      { name: 'SpawnPlaces', children: spawnPlaceNodes(line, source) },
    ],
  };
}

// ---- What is drawn ----

// Returns the node that a mesh belongs to, see trackMeshes.mjs for the names of the meshes.
function groupOf(meshName) {
  if (meshName.startsWith('lights')) return 'LampLights';
  return meshName.startsWith('night') ? 'NightLights' : 'Views';
}

function viewNode(folder, name, mesh) {
  const castsShadows = name.startsWith('chunk') || name.startsWith('far');
  const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`]));
  return { name, components: [{ type: 'MeshView', mesh: viewFile(folder, name), isStatic: true, castsShadows, materials }] };
}

// Returns the light of each lighthouse: two beams in opposite directions. The game finds it by its name and turns it.
function lighthouseLightNodes({ landmarks }) {
  const lampHeight = 25;
  const materials = { beam: 'tracks/materials/beam.json' };
  const beamNode = (turn) => ({
    name: `Beam_${turn}`,
    rotation: [2, turn, 0],
    scale: 1.6,
    components: [{ type: 'MeshView', mesh: 'tracks/searchLight.mesh', materials, castsShadows: false }],
  });
  const lighthouses = landmarks.filter(({ kind }) => kind === 'lighthouse');
  return lighthouses.map(({ at: [x, z], y }) => ({
    name: 'Light House Light',
    position: [x, y + lampHeight, z],
    children: [beamNode(0), beamNode(180)],
  }));
}

// ---- What cars collide with ----

const usualSurface = { layer: 'Default', friction: 0.6 };
const wallSurfaces = { Walls: { layer: 'WallCollider', friction: wallFriction }, TopWalls: { layer: 'TopWallCollider', friction: 0 } };

function surfaceNode(folder, tag) {
  const { layer, friction } = wallSurfaces[tag] ?? usualSurface;
  return { name: tag, tag, layer, components: [{ type: 'MeshCollider', mesh: surfaceFile(folder, tag), friction }] };
}

function postNode({ place, turn, size }, i) {
  return {
    name: `Post_${i}`,
    tag: 'Walls',
    layer: 'WallCollider',
    position: place.map(roundToThousandths),
    rotation: [0, roundToThousandths(turn), 0],
    components: [{ type: 'BoxCollider', size: size.map(roundToThousandths), friction: wallFriction }],
  };
}

// Returns the floor below each area of water. A car that falls in sinks up to its windows, and the game then puts it back on the road.
function waterNodes(line, source) {
  const floor = waterLevel - 1;
  const thickness = 20;
  const reachable = areaAround(line, 150); // cars don't fly further than 150 metres from the road
  return source.water.map((area, i) => {
    const west = Math.max(area[0], reachable.west);
    const south = Math.max(area[1], reachable.south);
    const east = Math.min(area[2], reachable.east);
    const north = Math.min(area[3], reachable.north);
    return {
      name: `Water_${i}`,
      tag: 'Water',
      position: [(west + east) / 2, floor - thickness / 2, (south + north) / 2],
      components: [{ type: 'BoxCollider', size: [east - west, thickness, north - south] }],
    };
  });
}

// ---- Positions on the road ----

// Returns a node that looks along the road.
function nodeOnRoad(line, name, index, across = 0, up = 0) {
  const sample = line.sample(index);
  const pitch = toDegrees(-Math.asin(sample.forward[1]));
  const rotation = [pitch, headingOf(sample.forward), 0];
  return { name, position: line.beside(sample, across, up).map(roundToThousandths), rotation: rotation.map(roundToThousandths) };
}

// Returns the way points of a lap, from the finish line on.
function wayPointNodes(line, source) {
  const finish = line.index(source.start);
  const count = Math.round(line.length / wayPointDistance);
  return Array.from({ length: count }, (_, i) => nodeOnRoad(line, `WayPoint_${i}`, finish + Math.round((i * line.count) / count)));
}

// Returns places for cars before the finish line, by turns on the left and on the right side of the road.
function spawnPlaceNodes(line, source) {
  const finish = line.index(source.start);
  return Array.from({ length: spawnPlaceCount }, (_, i) => {
    const samplesBeforeFinish = 4 + i * 3;
    const across = i % 2 ? 3 : -3; // metres to the right of the middle
    return nodeOnRoad(line, `SpawnPlace_${i}`, finish - samplesBeforeFinish, across, 0.1);
  });
}
