// The loose objects: things beside the road that fly away when a car hits them.
//
// Their shapes are defined in loose/, by place. Each is a function that returns a mesh. Coordinates are metres: x to the right,
// y up, z forward. The origin is on the ground, and the front faces +z. Seen from the front, +x is therefore on the left.
// looseTemplates.mjs turns the kinds into templates for the game, and looseSets.mjs places them along the road.
import { Mesh } from '../../lib/mesh.mjs';
import { makeBallMesh, makeDeckChairMesh, makeSurfBoardMesh, makeSwimmingRingMesh, makeUmbrellaMesh } from './loose/beach.mjs';
import {
  makeConeMesh, makeCrateMesh, makeOilCanMesh, makePillarConeMesh, makePlasticBarrierMesh, makeTrafficSignalMesh, makeTrestleMesh,
  makeWaterTankMesh,
} from './loose/buildingSite.mjs';
import { looseMaterial } from './loose/parts.mjs';
import {
  makeBannerMesh, makeChairMesh, makePopperRibbonsMesh, makePopperStandMesh, makePopperTubeMesh, makePostBoxMesh, makeSignBoardMesh,
  makeStreetBinMesh, makeWheelieBinMesh,
} from './loose/street.mjs';
import { bases } from './moving.mjs';
import { props } from './props.mjs';

// Returns a prop of the scenery with the material of loose objects.
function withLooseMaterial(prop) {
  const mesh = new Mesh();
  mesh.polygons = prop.polygons.map((polygon) => (polygon.slot === 'building' ? { ...polygon, slot: looseMaterial } : polygon));
  return mesh;
}

const woodSounds = ['WoodImpact1', 'WoodImpact2', 'WoodImpact3'];
const heavyMetalSounds = ['MetalImpactLight1', 'MetalImpactLight2', 'MetalImpactLight3'];
const clothSounds = ['BannerHit1', 'BannerHit2'];

// All kinds of loose objects. The fields of a kind:
//   type             its type in the game
//   makeMesh         makes its mesh
//   parts            replaces `makeMesh` if the object breaks into parts when it is hit: { makeMesh, size, position, turn }.
//                    `turn` is in degrees. `size` is passed on to `makeMesh`.
//   variants         number of versions that differ in colour or shape; 1 if not set
//   mass             kilograms
//   isLight          true if it never stops a car
//   isRound          true if it collides as a ball
//   sounds           sounds of a hit; each hit plays one of them
//   secondarySounds  more sounds of a hit; one of them plays at the same time as one of `sounds`
//   room             radius of the area around the object that has to be free of other loose objects, in metres; 0.5 if not set
//   roomToScenery    the same for trees, lamps, parked cars and people; `room` if not set
//   followsSlope     true if the object tilts where the road slopes. Only wide objects need this, and they have to face the road.
//   footWidth        width of the part that cars can touch, in metres; the whole object if not set
//   lightPosition    position of the object's light, if it has one
export const looseKinds = {
  // Roadworks and building sites
  cone: { type: 'TrafficCone', makeMesh: makeConeMesh, mass: 9, isLight: true, room: 0.25, sounds: ['ConeHit'] },
  pillarCone: {
    type: 'PillarCone', makeMesh: makePillarConeMesh,
    mass: 8, isLight: true, room: 0.25,
    sounds: ['ConeHit', 'PlasticCanHit'],
  },
  trestle: { type: 'RoadBarrier', makeMesh: makeTrestleMesh, mass: 12, isLight: true, room: 0.95, sounds: ['RoadBarrier', 'WoodImpact2'] },
  plasticBarrier: {
    type: 'RoadBarrier', makeMesh: makePlasticBarrierMesh,
    variants: 2, mass: 40, room: 0.7,
    sounds: ['RoadBarrier'], secondarySounds: ['PlasticCanHit'],
  },

  // Streets
  wheelieBin: {
    type: 'TrashBin', makeMesh: makeWheelieBinMesh,
    variants: 3, mass: 14, isLight: true, room: 0.35,
    sounds: ['PlasticCanHit', 'BoxHit'],
  },
  streetBin: { type: 'TrashBin', makeMesh: makeStreetBinMesh, mass: 25, sounds: ['IronHit'], secondarySounds: ['PlasticCanHit'] },
  postBox: { type: 'PostBox', makeMesh: makePostBoxMesh, mass: 60, sounds: ['IronHit'], secondarySounds: heavyMetalSounds },
  crates: {
    type: 'Crate', variants: 2, mass: 9, isLight: true, room: 0.9, sounds: woodSounds, secondarySounds: ['Box'],
    parts: [
      { makeMesh: makeCrateMesh, size: 0.8, position: [-0.43, 0, 0], turn: 4 },
      { makeMesh: makeCrateMesh, size: 0.8, position: [0.42, 0, 0.04], turn: -7 },
      { makeMesh: makeCrateMesh, size: 0.66, position: [-0.03, 0.8, 0], turn: 18 }, // on top of the others
    ],
  },
  umbrella: {
    type: 'Umbrella', makeMesh: makeUmbrellaMesh,
    variants: 3, mass: 7, isLight: true, footWidth: 0.5, roomToScenery: 1.7,
    sounds: clothSounds,
  },
  signBoard: { type: 'SighBoard', makeMesh: makeSignBoardMesh, variants: 3, mass: 9, isLight: true, sounds: ['WoodImpact1', 'BoxHit'] },

  // Beach
  ball: { type: 'Ball', makeMesh: makeBallMesh, variants: 2, mass: 5, isLight: true, isRound: true, room: 0.35, sounds: ['BallImpact'] },
  tube: { type: 'Tube', makeMesh: makeSwimmingRingMesh, variants: 2, mass: 5, isLight: true, sounds: ['SoftImpact2', 'BallImpact'] },
  chair: {
    type: 'Chair', makeMesh: makeChairMesh,
    variants: 2, mass: 5, isLight: true, room: 0.4,
    sounds: ['PlasticCanHit', 'WoodImpact3'],
  },
  deckChair: {
    type: 'Chair', makeMesh: makeDeckChairMesh,
    variants: 2, mass: 6, isLight: true, room: 0.45,
    sounds: ['WoodImpact2', 'WoodImpact3'],
  },
  surfBoard: {
    type: 'SurfBoat', makeMesh: makeSurfBoardMesh,
    variants: 3, mass: 6, isLight: true, room: 0.35,
    sounds: ['SoftImpact2', 'WoodImpact1'],
  },

  // Several places

  banner: {
    type: 'Banner', makeMesh: makeBannerMesh,
    variants: 4, mass: 8, isLight: true, room: 1.6, roomToScenery: 2.7, followsSlope: true,
    sounds: clothSounds,
  },
  waterTank: {
    type: 'WaterTank', makeMesh: makeWaterTankMesh,
    mass: 70, room: 0.7,
    sounds: ['PlasticCanHit'], secondarySounds: heavyMetalSounds,
  },
  oilCan: {
    type: 'OilCan', makeMesh: makeOilCanMesh,
    variants: 3, mass: 16, isLight: true, room: 0.33,
    sounds: ['OilCanHit'], secondarySounds: heavyMetalSounds,
  },

  // Props that the scenery places beside the road, see scenery.mjs
  lamp: {
    type: 'StreetLamp', makeMesh: () => withLooseMaterial(props.lamp()),
    mass: 80, room: 0.4, footWidth: 0.3, lightPosition: [0, 7.4, 2.5],
    sounds: ['IronHit'], secondarySounds: ['TrafficLightsHit'],
  },
  desertLamp: {
    type: 'StreetLamp', makeMesh: () => withLooseMaterial(bases.desertLamp()),
    mass: 80, room: 0.4, footWidth: 0.3,
    sounds: ['WoodImpact1'], secondarySounds: ['TrafficLightsHit'],
  },
  tree: {
    type: 'Any', makeMesh: (random) => withLooseMaterial(props.tree(random)),
    variants: 8, mass: 120, room: 1, footWidth: 0.3,
    sounds: ['WoodImpact1', 'WoodImpact2'], secondarySounds: ['SoftImpact2'],
  },
  palm: {
    type: 'Any', makeMesh: (random) => withLooseMaterial(props.palm(random)),
    variants: 6, mass: 120, room: 1, footWidth: 0.3,
    sounds: ['WoodImpact1', 'WoodImpact2'], secondarySounds: ['SoftImpact2'],
  },
  flag: {
    type: 'Banner', makeMesh: (random) => withLooseMaterial(props.flag(random)),
    variants: 4, mass: 8, isLight: true, room: 0.4, footWidth: 0.3,
    sounds: clothSounds,
  },

  trafficSignal: {
    type: 'TrafficSignal', makeMesh: makeTrafficSignalMesh,
    mass: 50, footWidth: 0.4,
    sounds: ['TrafficLightsHit'], secondarySounds: heavyMetalSounds,
  },
  popper: {
    type: 'CelebrationPoppers', mass: 8, isLight: true, sounds: ['PlasticCanHit', 'BoxHit'],
    parts: [ // the ribbons have to be the first part, because the game removes the first part when a popper is hit
      { makeMesh: makePopperRibbonsMesh, position: [0, 0, 0], turn: 0 },
      { makeMesh: makePopperTubeMesh, position: [0, 0, 0], turn: 0 },
      { makeMesh: makePopperStandMesh, position: [0, 0, 0], turn: 0 },
    ],
  },
};
