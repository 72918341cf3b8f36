// Puts together the templates of a whole car, except for its wheels. The game finds most objects by their names, so these names can't
// be changed here alone.
//
// Coordinates are metres: x to the right from the middle of the car, y up from the road, z forward.
import { ball } from '../details.mjs';
import { white } from '../palette.mjs';
import { shadowMargin } from '../pictures/shadow.mjs';
import { wheelMarkers } from '../wheels.mjs';
import { healthBarObject, scoreDisplayObject } from './displays.mjs';

const centreOfMass = [0, 0.5, 0.05];

// Returns the template of a player's car.
//   id        number of the car
//   car       content of the car's JSON file
//   body      object with all visible parts of the body
//   lodGroup  component that switches between the levels of detail of the body
//   settings  CarSettings component
export function raceCarTemplate(id, car, { body, lodGroup, settings }) {
  return {
    name: `BaseCar_${id}`, tag: 'Player', layer: 'Car',
    components: [
      { type: 'RigidBody', mass: car.mass ?? 1500, centreOfMass, angularDrag: 0.4, isInterpolated: true, isContinuous: true },
      settings,
      lodGroup,
    ],
    children: [
      body,
      shadowObject(id, car, { staysOnGround: true }),
      wheelPositionsObject(car),
      { name: 'WheelModels', children: [0, 1, 2, 3].map((i) => ({ name: `Wheel_${i}` })) },
      colliderObjects(id),
      { name: 'CenterOfMass', position: centreOfMass },
      nearMissZoneObject(car),
      shieldObject(car),
      { name: 'CrossHairRange', active: false, position: [0, 0.6, car.halfLength] },
      { name: 'CarLocalVolume' },
      scoreDisplayObject(car),
      healthBarObject(car),
    ],
  };
}

// Returns the template of a simple model of the car, without its physics.
export function standingCarTemplate(id, car, { body, lodGroup }) {
  return { name: `BaseCar_${id}`, components: [lodGroup], children: [body, shadowObject(id, car), wheelPositionsObject(car)] };
}

const wheelPositionsObject = ({ wheels }) => ({ name: 'WheelPositions', children: wheelMarkers(wheels) });

// Returns the soft shadow below the car. `staysOnGround` is true if the car can jump.
function shadowObject(id, { halfWidth, halfLength }, { staysOnGround = false } = {}) {
  const decal = {
    type: 'Decal', size: [(halfWidth + shadowMargin) * 2, (halfLength + shadowMargin) * 2],
    colour: [0.02, 0.02, 0.08, 0.85], material: `cars/shadows/${id}.json`,
  };
  const components = staysOnGround ? [decal, { type: 'GroundShadow' }] : [decal];
  return { name: 'BlobShadowProjector', position: [0, 0.03, 0], components };
}

// Returns the objects with which the car collides. carModel.mjs writes their meshes.
function colliderObjects(id) {
  const collider = (name, meshName) => ({
    name, tag: 'Player', layer: 'Car',
    components: [{ type: 'MeshCollider', mesh: `cars/meshes/${id}/${meshName}.mesh`, isConvex: true, friction: 0.1 }],
  });
  return { ...collider('BaseCar_Collider', 'Collider'), children: [collider('Cabin', 'ColliderCabin')] };
}

// Returns the zone around the car in which a traffic vehicle counts as a near miss.
function nearMissZoneObject({ halfWidth, halfLength }) {
  const zone = { type: 'BoxCollider', isTrigger: true, centre: [0, 0.8, 0], size: [halfWidth * 2 + 2.2, 1.6, halfLength * 2 + 1.5] };
  return { name: 'NearMissCheck', components: [zone, { type: 'NearMissCheck' }] };
}

// ---- the shield of a respawned car ----

const shieldObject = ({ halfWidth, halfLength, height }) => ({
  name: 'Shield', active: false, position: [0, height / 2, 0],
  components: [{
    type: 'MeshView', mesh: 'cars/meshes/shared/shield.mesh', castsShadows: false, materials: { shield: 'cars/materials/shield.json' },
  }],
  scale: [halfWidth + 0.7, height * 0.95, halfLength + 0.7],
});

// Writes the mesh of the shield: a ball with a radius of 1, which each car scales to its own size.
export function writeShieldMesh(output) {
  output.meshSaver('shared')('shield', ball('shield', white, { centre: [0, 0, 0], radius: 1, sides: 32, steps: 16 }));
}
