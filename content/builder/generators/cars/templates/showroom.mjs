// Writes a scene for each car that shows it from four sides at once: ./play --scene scenes/showroom_NUMBER.json
//
// To see a part on the car, add { "template": "cars/templates/BaseCar_1_Spoilers_2.json" } to the children of "Mounts" in the
// built scene. To see a livery, set "_BaseMap" in the material showroom_NUMBER.json to "cars/textures/BaseCar_1_Decals_3.png".
import { Mesh } from '../../../lib/mesh.mjs';
import { white } from '../palette.mjs';

// `paint` is the usual material of painted parts. Here, it gets the colour of the car.
export function writeShowroom(id, car, paint, output) {
  const paintFile = `cars/materials/showroom_${id}.json`;
  output.writeJson(paintFile, { ...paint, _BaseColor: car.colour });
  output.writeJson(`scenes/showroom_${id}.json`, showroomScene(id, car, paintFile));
}

export function writeShowroomFloor(output) {
  const size = 60; // metres in each direction
  const floor = new Mesh().addFace('floor', white, [-size, 0, -size], [-size, 0, size], [size, 0, size], [size, 0, -size]);
  const saveMesh = output.meshSaver('shared');
  saveMesh('floor', floor);
}

function showroomScene(id, { halfLength, height }, paintFile) {
  const sizeFactor = halfLength / 2.2;
  const paintedParts = ['Body_LOD0', 'Body_LOD1', 'Body_LOD2', 'Panels_LOD0', 'Panels_LOD1'];
  return {
    name: `Showroom_${id}`, buildIndex: 40 + id,
    objects: [
      daylightObject,
      floorObject,
      {
        template: `cars/templates/CarModel_${id}.json`, name: 'Car',
        set: Object.fromEntries(paintedParts.map((part) => [`BaseCar/Body/${part}/MeshView.materials`, { paint: paintFile }])),
        children: [{ name: 'Mounts', children: [] }],
      },
      cameraObject('ThreeQuarter', {
        position: [4.9 * sizeFactor, 1.75, 5.6 * sizeFactor], rotation: [9.5, 221.2, 0], fieldOfView: 22, left: 0, bottom: 0.5,
      }),
      cameraObject('Behind', {
        position: [4.9 * sizeFactor, 2.1, -5.6 * sizeFactor], rotation: [11.5, -41.2, 0], fieldOfView: 22, left: 0.5, bottom: 0.5,
      }),
      cameraObject('Side', { position: [11 * sizeFactor, height / 2 + 0.1, 0], rotation: [0, -90, 0], fieldOfView: 16, left: 0, bottom: 0 }),
      cameraObject('Race', { position: [0, 1.7, -4.5 - halfLength], rotation: [10, 0, 0], fieldOfView: 32, left: 0.5, bottom: 0 }),
    ],
  };
}

const daylightObject = {
  name: 'Light',
  components: [{
    type: 'Environment', zenith: [0.16, 0.36, 0.72], horizon: [0.72, 0.85, 0.95], sunGlow: [1, 0.97, 0.88],
    skyAmbient: [0.6, 0.68, 0.82], groundAmbient: [0.36, 0.36, 0.38],
  }],
  children: [{
    name: 'Sun', rotation: [52, -120, 0],
    components: [{ type: 'SunLight', colour: [1, 0.96, 0.88], intensity: 1.35, shadowDistance: 24 }], // a short distance gives sharp shadows
  }],
};

const floorObject = {
  name: 'Floor',
  components: [{
    type: 'MeshView', castsShadows: false, isStatic: true,
    mesh: 'cars/meshes/shared/floor.mesh', materials: { floor: 'cars/materials/floor.json' },
  }],
};

// Returns a camera that fills a quarter of the screen. `left` and `bottom` are the lower left corner of that quarter, from 0 to 1.
function cameraObject(name, { position, rotation, left, bottom, fieldOfView }) {
  const isDrawnFirst = left + bottom === 0;
  return {
    name, position, rotation,
    components: [{
      type: 'Camera', order: isDrawnFirst ? 0 : 1, viewport: [left, bottom, 0.5, 0.5],
      fieldOfView, nearDistance: 0.1, farDistance: 300, vignette: 0,
    }],
  };
}
