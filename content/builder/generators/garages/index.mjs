// Makes the garages in which players look at their cars and tune them. Players have standard.mjs from the beginning, and can
// buy the others. Also makes the chip that appears when a car is upgraded.
//
// In a garage that can be bought, the car turns on a podium at the origin, and the camera always looks from the same side. The
// garage is a stage set: it only has to look right from there. The screen shows a width of about 8 m at the podium, and of about
// 24 m at a distance of 20 m behind it.
//
// Coordinates are in metres, as the camera sees them: x to the left, y up, z towards the camera. In comments, "left" and "right"
// are the sides of the screen. Materials: "building" is lit by the sun, "light" glows.
import { meshObjectWriter } from '../landing.mjs';
import { makeCanyonMeshes } from './canyon.mjs';
import { makeChipMesh } from './chip.mjs';
import { makeLodgeMeshes } from './lodge.mjs';
import { makeOrbitMeshes } from './orbit.mjs';
import { makeRooftopMeshes } from './rooftop.mjs';
import { writeStandardGarage } from './standard.mjs';
import { makeStudioMeshes } from './studio.mjs';

// The garages that players can buy, by the names of their files. Each function returns the meshes of the garage by their names.
const garages = {
  rooftop: makeRooftopMeshes,
  canyon: makeCanyonMeshes,
  studio: makeStudioMeshes,
  lodge: makeLodgeMeshes,
  orbit: makeOrbitMeshes,
};

// Only these meshes cast shadows.
const shadowCasters = ['Kit', 'Stop', 'Roof'];

// The materials of the transparent floors. The other materials are those of the tracks.
const floorMaterials = { wet: 'sets/garages/wet.json', polish: 'sets/garages/polish.json' };

function writeGarage(name, meshes, write) {
  const writeObject = meshObjectWriter(`garages/${name}`, write, floorMaterials);
  const children = Object.entries(meshes).map(([meshName, mesh]) =>
    writeObject(meshName, mesh, {}, { castsShadows: shadowCasters.includes(meshName) }));
  write(`sets/garages/${name}.json`, JSON.stringify({ name: 'Place', children }, null, 1));
}

export default async function writeGarages(write) {
  writeStandardGarage(write);
  write(floorMaterials.wet, JSON.stringify({ shader: 'glass', _BaseColor: '#141A449C', _Smoothness: 0.8, keywords: ['NO_SHADOW'] }));
  write(floorMaterials.polish, JSON.stringify({ shader: 'glass', _BaseColor: '#F3EDE6D0', _Smoothness: 0.3 }));
  for (const [name, makeMeshes] of Object.entries(garages)) writeGarage(name, makeMeshes(), write);
  write('sets/garages/chip.mesh', makeChipMesh().toFile());
}
