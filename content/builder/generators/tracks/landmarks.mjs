// The landmarks: things that give a track its character. They are defined in landmarks/, by track. A few are used on other tracks, too.
//
// Every landmark is a function (random, options) that returns a mesh. Coordinates are metres: x to the right, y up, z forward.
// The origin is on the ground, and the front faces +z. Seen from the front, +x is therefore on the left. Landmarks that span the
// road have their origin in its middle, and the road runs along the z axis. Parts below y = 0 are foundations for sloping ground.
import { cliff } from './landmarks/canyon.mjs';
import { cabin, digger, heap, pipes, shell, towerCrane } from './landmarks/construction.mjs';
import { chimney, pipeBridge, silos, tank, wagon } from './landmarks/depot.mjs';
import { bigScreen, elevatedRailway, obelisk, skyBridge, skyNeedle } from './landmarks/downtown.mjs';
import { bandstand, glassDome, hotAirBalloon, triumphalArch } from './landmarks/parkStreet.mjs';
import { fuelStation, motel, pole, routeSign, waterTower } from './landmarks/route46.mjs';

// The sources of the tracks use these names, and set the options.
export const landmarks = {
  skyNeedle, elevatedRailway, skyBridge, bigScreen, obelisk,
  towerCrane, shell, digger, heap, pipes, cabin,
  hotAirBalloon, glassDome, triumphalArch, bandstand,
  routeSign, fuelStation, motel, waterTower, pole,
  tank, silos, wagon, chimney, pipeBridge,
  cliff,
};
