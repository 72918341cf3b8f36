import { Mesh } from '../../lib/mesh.mjs';
import { trackFiles } from '../../lib/sources.mjs';
import { adPosters, writePoster } from './adPosters.mjs';
import { drawAsphalt } from './asphalt.mjs';
import { CentreLine } from './centreLine.mjs';
import { drawFacades } from './facades.mjs';
import { Ground, waterLevel } from './ground.mjs';
import { buildMap, mapCorner } from './minimap.mjs';
import { addLampGlow, neonEdges } from './nightLight.mjs';
import { lampLight } from './lampLight.mjs';
import { buildLoose } from './looseTemplates.mjs';
import { LooseSets } from './looseSets.mjs';
import { drawArrow, drawTrail, movingOf } from './moving.mjs';
import { drawPosters } from './posters.mjs';
import { barrier, ramp } from './props.mjs';
import { buildFurniture } from './people.mjs';
import { Railway, writeTrains } from './railway.mjs';
import { buildRoad, sideRules, wallFriction } from './road.mjs';
import { Scenery } from './scenery.mjs';
import { buildSets } from './sets.mjs';
import { Sky } from './sky.mjs';
import { Tunnel } from './tunnel.mjs';

// Makes tracks/NAME/ from source/tracks/NAME.json. Places along the road are written "Corner", "Corner+40" or "Corner-40",
// in metres from the middle of that bend. The members of a source:
//   points      corners of the line: [x, z, radius of the bend]; heights and widths: [place, metres]; banking
//   crests      how far heights are rounded off, in samples of the line: 15 unless given; less makes cars fly
//   start       place of the start line; the race goes in the order of the points
//   raised      stretches that stand on a bridge; water: rectangles [x0, z0, x1, z1]; parks: green circles [x, z, radius]
//   land        its colours, see ground.mjs
//   sides       what runs along a side: verge and its width, barrier; later rules replace earlier ones (see road.mjs)
//   landmarks   single things, at [x, z] or by a place of the road; rows: houses behind the barrier; stands: props again
//               and again; fill: whatever fits into an area (see scenery.mjs; the kinds are in props.mjs, landmarks.mjs and buildings.mjs)
//   shortcuts   { side, from, to }: across the inside of a bend, see shortcuts.mjs; roadworks: places, see roadworks.mjs
//   ramps, crossings; loose: its own sets of things that fly, see looseSets.mjs
//   beach, trails   see moving.mjs; jet: points of its round, where houses leave it only some gaps (see jetPath.mjs)
//   race        its map, and its number among the map's tracks (see raceLayout.mjs), and draggers, ramps: how many there
//               are at most; parkedCars: templates of what stands beside it
//   staysBuiltIn    scenes other than races show it: the client has it without a download
// What is wrong with a track is told with its file and place.
export const sources = ['source/tracks'];

const chunkLength = 100; // m of road that are drawn, or left out, together
const tileSize = 220;    // m, of what is further from the road

export async function build(write, read) {
  write('tracks/posters.png', drawPosters());
  write('tracks/asphalt.png', drawAsphalt());
  write('tracks/facades.png', drawFacades());
  writeTrains(write);
  writePoster(write);
  write('tracks/arrow.png', drawArrow());
  write('tracks/trail.png', drawTrail());
  buildFurniture(write);
  write('tracks/barrier.mesh', barrier().toFile());
  write('tracks/barrier.json', JSON.stringify({
    name: 'Barrier', tag: 'Arrows', layer: 'Arrows',
    components: [
      { type: 'MeshView', mesh: 'tracks/barrier.mesh', materials: Object.fromEntries(['building', 'light'].map((slot) => [slot, `tracks/materials/${slot}.json`])) },
      { type: 'BoxCollider', centre: [0, 0.5, 0], size: [1.2, 1.1, 0.5], friction: wallFriction },
    ],
  }));
  buildLoose(write);
  const tracks = tracksOf(read);
  for (const [name, source] of tracks)
    try {
      buildTrack(name, source, write);
    } catch (error) {
      error.message = `source/tracks/${name}.json: ${error.message}`;
      throw error;
    }
  write('resources/Tracks.json', JSON.stringify({ tracks: tracks.map(([, { name, race }]) => ({ name, map: race.map, number: race.number })) }));
}

// [name of the file, source], in the order in which players choose among them.
function tracksOf(read) {
  const tracks = trackFiles().map((file) => [file.replace('.json', ''), JSON.parse(read(`source/tracks/${file}`))]);
  return tracks.sort(([, { race: a }], [, { race: b }]) => a.map.localeCompare(b.map) || a.number - b.number);
}

export const bundles = (read) => Object.fromEntries(tracksOf(read).map(([name, { race: { map, number }, staysBuiltIn }]) => [name, {
  files: [`tracks/${name}`],
  keys: { [`Track_0${number}_Props_${map}`]: { template: `tracks/${name}/race.json` }, [`${map}_Track_${number}_Set`]: { template: `tracks/${name}/set.json` } },
  staysBuiltIn,
}]));

function buildTrack(name, source, write) {
  const folder = `tracks/${name}`;
  const line = new CentreLine(source);
  const sideAt = sideRules(line, source);
  const ground = new Ground(line, source, sideAt);

  const chunkCount = Math.round(line.length / chunkLength);
  const chunkOf = (index) => Math.floor((((index + line.count) % line.count) / line.count) * chunkCount);
  const seen = new Map(); // by name
  const named = (meshName) => {
    if (!seen.has(meshName)) seen.set(meshName, new Mesh());
    return seen.get(meshName);
  };
  const touched = new Map(); // by tag, each in one piece: fast cars would trip over the ends of several
  const surfaceOf = (tag) => {
    if (!touched.has(tag)) touched.set(tag, new Mesh());
    return touched.get(tag);
  };
  const [xs, zs] = [0, 2].map((axis) => line.samples.map(({ at }) => at[axis]));
  const isNear = (x, z) => x > Math.min(...xs) - 250 && x < Math.max(...xs) + 250 && z > Math.min(...zs) - 250 && z < Math.max(...zs) + 250;
  const tileAt = (x, z) => !isNear(x, z) ? named('horizon') : named(`land_${Math.floor(x / tileSize)}_${Math.floor(z / tileSize)}`);
  const sceneryAt = (x, z) => {
    const { sample, distance } = line.nearest([x, 0, z]);
    return distance < 60 ? named(`chunk_${chunkOf(sample.index)}`) : named(`far_${Math.floor(x / tileSize)}_${Math.floor(z / tileSize)}`);
  };

  buildRoad(line, source, sideAt, (index) => named(`chunk_${chunkOf(index)}`), surfaceOf);
  ground.build(tileAt);
  if (source.water.length) ground.buildWater(named('water'));
  const railway = new Railway(line, source, sideAt, ground);
  const tunnel = new Tunnel(line, source, sideAt, (place, radius) => !railway.isNear(place, radius));
  const scenery = new Scenery(line, source, sideAt, ground, sceneryAt, [...railway.footprints(), ...tunnel.footprints()]);
  scenery.build();
  railway.build(sceneryAt);
  tunnel.build(sceneryAt);
  for (const lamp of scenery.lamps) lampLight(named(`lights_${chunkOf(lamp.index)}`), line, sideAt, lamp);
  for (const { at, across, ...size } of source.ramps ?? []) {
    const sample = line.sample(line.index(at));
    const turn = (Math.atan2(sample.forward[0], sample.forward[2]) * 180) / Math.PI;
    const wedge = ramp(size);
    const place = line.beside(sample, across);
    named(`chunk_${chunkOf(sample.index)}`).append(wedge.seen.standing(place, turn));
    surfaceOf('RoadRamp').append(wedge.touched.standing(place, turn));
  }

  const arrows = new Mesh(); // they run, so they are drawn by themselves
  for (const mesh of seen.values()) {
    arrows.polygons.push(...mesh.polygons.filter(({ slot }) => slot === 'arrows'));
    mesh.polygons = mesh.polygons.filter(({ slot }) => slot !== 'arrows');
  }
  const moving = movingOf({ source, line, sideAt, stood: scenery.moving, arrows, folder, write });

  const { map } = source.race;
  const edges = neonEdges(line, sideAt, map, scenery.lamps, (index) => named(`night_${chunkOf(index)}`));
  addLampGlow([...seen.values()], line, scenery.lamps, map === 'DESERT' ? edges : []); // those of the city are not of the lamps' colour
  buildMap(source, line, write);
  for (const [meshName, mesh] of seen) write(`${folder}/${meshName}.mesh`, mesh.toFile());
  for (const [tag, mesh] of touched) write(`${folder}/touch/${tag}.mesh`, mesh.toFile());
  const sky = new Sky(line, source, seen);
  sky.writePaths(write);
  const standing = [...scenery.posts, ...scenery.loose.map(({ position }) => ({ place: position, size: [0.5, 3, 0.5] }))];
  const { beside, onRoad } = buildSets(source, line, sideAt, standing, folder, write, [...railway.nodes(), ...tunnel.nodes(), ...sky.objects(), ...adPosters(scenery.boards, line)]);
  const taken = [...beside.map(([x, , z]) => ({ x, z, radius: 2 })), ...standing.map(({ place: [x, , z], size }) => ({ x, z, radius: Math.max(size[0], size[2]) / 2 }))];
  write(`${folder}/loose.json`, JSON.stringify({ name: 'Loose', children: new LooseSets(line, source, sideAt, taken, onRoad).build(scenery.loose) }));
  write(`${folder}/track.json`, JSON.stringify(templateOf(source, line, folder, seen, touched, scenery.posts, moving, sky.searchLights()), null, 1));
}

// The game turns it at night.
const lighthouseBeams = ({ landmarks }) => landmarks.filter(({ kind }) => kind === 'lighthouse').map(({ at: [x, z], y }) => ({
  name: 'Light House Light', position: [x, y + 25, z],
  children: [0, 180].map((turn) => ({
    name: `Beam_${turn}`, rotation: [2, turn, 0], scale: 1.6,
    components: [{ type: 'MeshView', mesh: 'tracks/searchLight.mesh', materials: { beam: 'tracks/materials/beam.json' }, castsShadows: false }],
  })),
}));

// The track as the game loads it: what is seen, what is touched, and the places that races need.
function templateOf(source, line, folder, seen, touched, posts, moving, searchLights) {
  const viewsOf = (meshes) => meshes.map(([meshName, mesh]) => ({
    name: meshName,
    components: [{
      type: 'MeshView', mesh: `${folder}/${meshName}.mesh`, isStatic: true, castsShadows: /^(chunk|far)/.test(meshName),
      materials: Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`])),
    }],
  }));
  const colliders = [...touched.keys()].map((tag) => ({
    name: tag, tag, layer: { Walls: 'WallCollider', TopWalls: 'TopWallCollider' }[tag] ?? 'Default',
    components: [{ type: 'MeshCollider', mesh: `${folder}/touch/${tag}.mesh`, friction: { Walls: wallFriction, TopWalls: 0 }[tag] ?? 0.6 }],
  }));

  const round = (value) => Math.round(value * 1000) / 1000;
  const boxes = posts.map(({ place: at, turn, size }, i) => ({
    name: `Post_${i}`, tag: 'Walls', layer: 'WallCollider', position: at.map(round), rotation: [0, round(turn), 0],
    components: [{ type: 'BoxCollider', size: size.map(round), friction: wallFriction }],
  }));
  // A car that falls in sinks to its windows, and is fetched out.
  const [bed, depth] = [waterLevel - 1, 20];
  const reach = 150; // m from the road, further than a car flies
  const [xs, zs] = [0, 2].map((axis) => line.samples.map(({ at }) => at[axis]));
  const [west, east, south, north] = [Math.min(...xs) - reach, Math.max(...xs) + reach, Math.min(...zs) - reach, Math.max(...zs) + reach];
  const near = source.water.map(([x0, z0, x1, z1]) => [Math.max(x0, west), Math.max(z0, south), Math.min(x1, east), Math.min(z1, north)]);
  const waters = near.map(([x0, z0, x1, z1], i) => ({
    name: `Water_${i}`, tag: 'Water', position: [(x0 + x1) / 2, bed - depth / 2, (z0 + z1) / 2],
    components: [{ type: 'BoxCollider', size: [x1 - x0, depth, z1 - z0] }],
  }));
  const place = (name, sample, across = 0, up = 0) => ({
    name, position: line.beside(sample, across, up).map(round),
    rotation: [-Math.asin(sample.forward[1]), Math.atan2(sample.forward[0], sample.forward[2]), 0].map((angle) => round((angle * 180) / Math.PI)),
  });
  const start = line.index(source.start);
  const every = (metres, name) => {
    const count = Math.round(line.length / metres);
    return Array.from({ length: count }, (_, i) => place(`${name}_${i}`, line.sample(start + Math.round((i * line.count) / count))));
  };
  return {
    name: source.name,
    children: [
      { name: 'Terrain', tag: 'Terrain', position: mapCorner(source, line) },
      { name: 'Views', children: viewsOf([...seen].filter(([meshName]) => !/^(lights|night)/.test(meshName))) },
      { name: 'LampLights', children: [...viewsOf([...seen].filter(([meshName]) => meshName.startsWith('lights'))), ...searchLights] }, // off by day
      { name: 'NightLights', active: false, children: [...viewsOf([...seen].filter(([meshName]) => meshName.startsWith('night'))), ...lighthouseBeams(source)] },
      moving,
      { template: `${folder}/loose.json` },
      { name: 'Colliders', children: [...colliders, ...boxes, ...waters] },
      { name: 'WayPoints', children: every(12, 'WayPoint') },
      { name: 'SpawnPlaces', children: Array.from({ length: 8 }, (_, i) => place(`SpawnPlace_${i}`, line.sample(start - 4 - i * 3), i % 2 ? 3 : -3, 0.1)) },
    ],
  };
}
