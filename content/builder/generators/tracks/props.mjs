// The props: things that stand beside the tracks. They are defined in props/, by subject. Things that were made for one track are in
// landmarks.mjs.
//
// Every prop is a function (random, options) that returns a mesh. Coordinates are metres: x to the right, y up, z forward. The
// origin is on the ground. The front faces +z, towards the road. Seen from the road, +x is therefore on the left. Parts below
// y = 0 are foundations for sloping ground.
import { makeCactusMesh, makePalmMesh, makePineMesh, makeScrubMesh, makeTreeMesh } from './props/plants.mjs';
import { makeBalloonArchMesh, makeGrandstandMesh, makeStartGateMesh } from './props/race.mjs';
import { makeMesaMesh, makeNeedleMesh, makeRockArchMesh, makeRockMesh } from './props/rocks.mjs';
import {
  makeBoatMesh, makeClockTowerMesh, makeCraneMesh, makeFerrisWheelMesh, makeFountainMesh, makeLighthouseMesh, makeMastMesh, makePylonsMesh,
} from './props/sights.mjs';
import {
  makeBenchMesh, makeBendBoardMesh, makeBillboardMesh, makeContainerMesh, makeFlagMesh, makeLampMesh, makeParasolMesh,
} from './props/street.mjs';

export { makeBarrierMesh, makeRampMeshes, usualRampSize } from './props/race.mjs'; // for other generators, which place them

// The sources of the tracks use these names.
export const props = {
  lamp: makeLampMesh,
  palm: makePalmMesh,
  tree: makeTreeMesh,
  pine: makePineMesh,
  board: makeBillboardMesh,
  bendBoard: makeBendBoardMesh,
  bench: makeBenchMesh,
  flag: makeFlagMesh,
  parasol: makeParasolMesh,
  container: makeContainerMesh,
  grandstand: makeGrandstandMesh,
  gate: makeStartGateMesh,
  ferrisWheel: makeFerrisWheelMesh,
  pylon: makePylonsMesh,
  lighthouse: makeLighthouseMesh,
  clockTower: makeClockTowerMesh,
  fountain: makeFountainMesh,
  mast: makeMastMesh,
  crane: makeCraneMesh,
  boat: makeBoatMesh,
  cactus: makeCactusMesh,
  rock: makeRockMesh,
  mesa: makeMesaMesh,
  needle: makeNeedleMesh,
  scrub: makeScrubMesh,
  rockArch: makeRockArchMesh,
  balloonArch: makeBalloonArchMesh,
};
