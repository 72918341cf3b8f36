// Makes the tracks. Each file source/tracks/NAME.json describes one, and becomes the folder tracks/NAME/ of the content.
//
// To change how a track is put together, start with buildTrack(). The other files of this folder make its parts.
//
// All lengths in a source are metres. A place along the road is written as the name of a corner and the distance from it, for example
// "Harbour+40", see centreLine.mjs. The fields of a source:
//   name, seed    the name of the track; random choices depend only on the seed
//   race          { map, number }: the map, and the number of the track on this map. Further fields limit the number of pickups of a
//                 kind, for example "ramps": 1; the kinds are defined in pickups.mjs.
//   staysBuiltIn  true if the game needs the track without a download, because scenes other than races show it
//   parkedCars    the templates of the cars that are parked beside the road
//
//   The road
//   points        its corners, by name: [x, z, radius of the bend]. The race follows their order.
//   start         the place of the finish line; the starting grid is further on, see grid.mjs
//   heights       [[place, height], ...]
//   width         of the road; or "widths", like "heights", if it changes
//   banking       how much the road slopes in bends
//   crests        how much heights are smoothed: 15 if not set. Cars jump over the crests if the value is low.
//   sides         { side, from, to, verge, width, barrier }: what is beside the road. Later entries replace earlier ones, see road.mjs.
//   raised        stretches on bridges: [from, to]
//   crossings     places of pedestrian crossings
//   ramps         { at, across, width, length, height }: ramps that belong to the track, see makeRampMeshes() in props/race.mjs
//   shortcuts     { side, from, to }: ways across the inside of a bend, see shortcuts.mjs
//   roadworks     places where one lane is closed, see roadworks.mjs
//
//   Around the road
//   land          the colours of the land, see ground.mjs
//   water         rectangles: [west, south, east, north]
//   parks         circles of grass: [x, z, radius]
//   landmarks, rows, stands, fill   buildings and props, see scenery.mjs
//   beach, trails   see moving.mjs
//   loose         the sets of loose objects, if the usual ones don't fit the track, see looseSets.mjs
//   jet           the points of the jet's flight path, if houses leave too little room to find one, see jetPath.mjs
import { trackFiles } from '../../lib/sources.mjs';
import { adPosterNodes, writePosterMeshes } from './adPosters.mjs';
import { drawAsphalt } from './asphalt.mjs';
import { CentreLine } from './centreLine.mjs';
import { drawFacades } from './facades.mjs';
import { Ground } from './ground.mjs';
import { addLampLight } from './lampLight.mjs';
import { LooseSets } from './looseSets.mjs';
import { writeLooseObjects } from './looseTemplates.mjs';
import { writeMinimap } from './minimap.mjs';
import { buildMovingObjects, drawArrow, drawTrail } from './moving.mjs';
import { addNightLight } from './nightLight.mjs';
import { writeFurniture } from './people.mjs';
import { drawPosters } from './posters.mjs';
import { makeBarrierMesh, makeRampMeshes, usualRampSize } from './props.mjs';
import { Railway, writeTrains } from './railway.mjs';
import { addRoad, makeSideAt, wallFriction } from './road.mjs';
import { checkPropsAndBuildings, Scenery } from './scenery.mjs';
import { writeRaceFiles } from './sets.mjs';
import { Sky } from './sky.mjs';
import { TrackMeshes } from './trackMeshes.mjs';
import { trackTemplate } from './trackTemplate.mjs';
import { Tunnel } from './tunnel.mjs';
import { headingOf } from './units.mjs';

export const sources = ['source/tracks'];

export default async function writeTracks(write, read) {
  checkPropsAndBuildings();
  writeSharedFiles(write);
  const tracks = readTracks(read);
  for (const { fileName, source } of tracks)
    try {
      buildTrack(fileName, source, write);
    } catch (error) {
      error.message = `source/tracks/${fileName}.json: ${error.message}`;
      throw error;
    }
  const trackList = tracks.map(({ source: { name, race } }) => ({ name, map: race.map, number: race.number }));
  write('resources/Tracks.json', JSON.stringify({ tracks: trackList }));
}

// Returns one bundle for each track. The game loads the tracks by their keys.
export function bundles(read) {
  return Object.fromEntries(readTracks(read).map((track) => [track.fileName, bundleOf(track)]));
}

function bundleOf({ fileName, source }) {
  const { map, number } = source.race;
  return {
    files: [`tracks/${fileName}`],
    keys: {
      [`Track_0${number}_Props_${map}`]: { template: `tracks/${fileName}/race.json` },
      [`${map}_Track_${number}_Set`]: { template: `tracks/${fileName}/set.json` },
    },
    staysBuiltIn: source.staysBuiltIn,
  };
}

// Returns all tracks as { fileName, source }, in the order that players see them in.
function readTracks(read) {
  const tracks = trackFiles().map((file) => ({ fileName: file.replace('.json', ''), source: JSON.parse(read(`source/tracks/${file}`)) }));
  const compareRaces = (a, b) => a.map.localeCompare(b.map) || a.number - b.number;
  return tracks.sort((a, b) => compareRaces(a.source.race, b.source.race));
}

// ---- Files that all tracks share ----

function writeSharedFiles(write) {
  write('tracks/posters.png', drawPosters());
  write('tracks/asphalt.png', drawAsphalt());
  write('tracks/facades.png', drawFacades());
  write('tracks/arrow.png', drawArrow());
  write('tracks/trail.png', drawTrail());
  writeTrains(write);
  writePosterMeshes(write);
  writeBarrier(write);
  writeFurniture(write);
  writeLooseObjects(write);
}

// Writes the barrier that stands on the road at roadworks and narrow places.
function writeBarrier(write) {
  const materials = { building: 'tracks/materials/building.json', light: 'tracks/materials/light.json' };
  write('tracks/barrier.mesh', makeBarrierMesh().toFile());
  write('tracks/barrier.json', JSON.stringify({
    name: 'Barrier',
    tag: 'Arrows',
    layer: 'Arrows',
    components: [
      { type: 'MeshView', mesh: 'tracks/barrier.mesh', materials },
      { type: 'BoxCollider', centre: [0, 0.5, 0], size: [1.2, 1.1, 0.5], friction: wallFriction },
    ],
  }));
}

// ---- One track ----

function buildTrack(fileName, source, write) {
  const folder = `tracks/${fileName}`;
  const line = new CentreLine(source);
  const sideAt = makeSideAt(line, source);
  const meshes = new TrackMeshes(line);

  // The road and what is around it
  addRoad(line, source, sideAt, meshes);
  const ground = new Ground(line, source, sideAt);
  ground.addLandAndWater(meshes);
  const { railway, tunnel, scenery } = buildSurroundings(line, source, sideAt, ground, meshes);
  for (const rampOfTrack of source.ramps ?? []) addRamp(meshes, line, rampOfTrack);
  for (const lamp of scenery.lamps) addLampLight(meshes.lampLightMeshAt(lamp.index), line, sideAt, lamp);
  const arrows = meshes.takeOut('arrows'); // they are animated, so they become an object of their own
  const moving = buildMovingObjects({ source, line, sideAt, placedBases: scenery.moving, arrows, folder, write });
  addNightLight(meshes, line, source, sideAt, scenery.lamps); // lights everything that was added before
  meshes.write(folder, write);
  writeMinimap(line, source, write);

  // What flies over the track needs to know how high everything else is.
  const sky = new Sky({ line, source, sourceFile: `content/source/tracks/${fileName}.json`, meshes: meshes.views });
  sky.writeFlightPaths(write);

  const raceNodes = [...railway.trainNodes(), ...tunnel.triggerNodes(), ...sky.effectNodes(), ...adPosterNodes(line, scenery.boards)];
  writeRaceAndLooseObjects({ line, source, sideAt, scenery, raceNodes, folder, write });
  const template = trackTemplate({ source, line, folder, meshes, posts: scenery.posts, moving, searchLights: sky.searchLightNodes() });
  write(`${folder}/track.json`, JSON.stringify(template, null, 1));
}

// Adds railway, tunnel, buildings and props. The railway and the tunnel choose their places first, and the scenery leaves them free.
function buildSurroundings(line, source, sideAt, ground, meshes) {
  const railway = new Railway(line, source, sideAt, ground);
  const tunnel = new Tunnel(line, source, sideAt, (point, radius) => !railway.isNear(point, radius));
  const keptFree = [...railway.footprints(), ...tunnel.footprints()];
  const scenery = new Scenery(line, source, sideAt, ground, (x, z) => meshes.sceneryMeshAt(x, z), keptFree);
  scenery.addBuildingsAndProps();
  railway.addShapes(meshes);
  tunnel.addShapes(meshes);
  return { railway, tunnel, scenery };
}

// Adds a ramp that belongs to the track itself. Cars drive up it in the direction of the race.
function addRamp(meshes, line, { at, across, ...size }) {
  const sample = line.sample(line.index(at));
  const heading = headingOf(sample.forward);
  const position = line.beside(sample, across);
  const { length } = { ...usualRampSize, ...size };
  const sampleAtUpperEnd = line.sample(sample.index + Math.ceil(length / line.step));
  const [, roadHeightAtUpperEnd] = line.beside(sampleAtUpperEnd, across);
  const roadDrop = Math.max(position[1] - roadHeightAtUpperEnd, 0);
  const { seen, touched } = makeRampMeshes(size, roadDrop);
  meshes.chunkMeshAt(sample.index).append(seen.placedAt(position, heading));
  meshes.surfaceMesh('RoadRamp').append(touched.placedAt(position, heading));
}

// Writes the files that are only loaded for races, and the loose objects. Loose objects are placed last, where there is still room.
function writeRaceAndLooseObjects({ line, source, sideAt, scenery, raceNodes, folder, write }) {
  const looseProps = scenery.loose.map(({ position }) => ({ place: position, size: [0.5, 3, 0.5] })); // lamps, trees and the like
  const props = [...scenery.posts, ...looseProps];
  const { beside, onRoad } = writeRaceFiles({ line, source, sideAt, posts: props, otherNodes: raceNodes, folder, write });
  const occupied = [
    ...beside.map(([x, , z]) => ({ x, z, radius: 2.4 })), // half the length of a parked car, and a little more
    ...props.map(({ place: [x, , z], size }) => ({ x, z, radius: Math.max(size[0], size[2]) / 2 })),
  ];
  const looseObjects = new LooseSets(line, source, sideAt, occupied, onRoad).buildNodes(scenery.loose);
  write(`${folder}/loose.json`, JSON.stringify({ name: 'Loose', children: looseObjects }));
}
