// The landmarks: things that give a track its character. They are defined in landmarks/, by track. A few are used on other tracks, too.
//
// Every landmark is a function (random, options) that returns a mesh. Coordinates are metres: x to the right, y up, z forward.
// The origin is on the ground, and the front faces +z. Seen from the front, +x is therefore on the left. Landmarks that span the
// road have their origin in its middle, and the road runs along the z axis. Parts below y = 0 are foundations for sloping ground.
import { makeCliffMesh } from './landmarks/canyon.mjs';
import { makeBuildingShellMesh, makeCabinMesh, makeDiggerMesh, makeHeapMesh, makePipesMesh, makeTowerCraneMesh } from './landmarks/construction.mjs';
import { makeChimneyMesh, makePipeBridgeMesh, makeSilosMesh, makeTankMesh, makeWagonMesh } from './landmarks/depot.mjs';
import { makeBigScreenMesh, makeElevatedRailwayMesh, makeObeliskMesh, makeSkyBridgeMesh, makeSkyNeedleMesh } from './landmarks/downtown.mjs';
import { makeBandstandMesh, makeGlassDomeMesh, makeHotAirBalloonMesh, makeTriumphalArchMesh } from './landmarks/parkStreet.mjs';
import { makeFuelStationMesh, makeMotelMesh, makePoleMesh, makeRouteSignMesh, makeWaterTowerMesh } from './landmarks/route46.mjs';

// The sources of the tracks use these names, and set the options.
export const landmarks = {
  skyNeedle: makeSkyNeedleMesh,
  elevatedRailway: makeElevatedRailwayMesh,
  skyBridge: makeSkyBridgeMesh,
  bigScreen: makeBigScreenMesh,
  obelisk: makeObeliskMesh,
  towerCrane: makeTowerCraneMesh,
  shell: makeBuildingShellMesh,
  digger: makeDiggerMesh,
  heap: makeHeapMesh,
  pipes: makePipesMesh,
  cabin: makeCabinMesh,
  hotAirBalloon: makeHotAirBalloonMesh,
  glassDome: makeGlassDomeMesh,
  triumphalArch: makeTriumphalArchMesh,
  bandstand: makeBandstandMesh,
  routeSign: makeRouteSignMesh,
  fuelStation: makeFuelStationMesh,
  motel: makeMotelMesh,
  waterTower: makeWaterTowerMesh,
  pole: makePoleMesh,
  tank: makeTankMesh,
  silos: makeSilosMesh,
  wagon: makeWagonMesh,
  chimney: makeChimneyMesh,
  pipeBridge: makePipeBridgeMesh,
  cliff: makeCliffMesh,
};
