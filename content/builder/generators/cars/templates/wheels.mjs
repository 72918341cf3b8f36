// Writes the templates of the wheels, and of the lights on their rims.
import { Mesh } from '../../../lib/mesh.mjs';
import { beam, rimLight } from '../pictures/liveries.mjs';
import { shadowlessView } from '../output.mjs';
import { wheelOf, wheelPlaces } from './car.mjs';
import { brakeOf, rimIds, rimOf, stripOf, tireOf } from '../wheels.mjs';

const lodLevels = [0, 1, 2];

// Writes a wheel for each rim. Returns the wheel with the first rim.
export function buildWheels(output) {
  const saveMesh = output.meshSaver('wheels');
  const sharedMeshes = { Wheel_Tire: lodLevels.map(tireOf), Wheel_BrakePad: lodLevels.map(brakeOf), Wheel_Rim_Strip: lodLevels.map(stripOf) };

  const wheels = rimIds.map((id) => {
    const rimMeshes = lodLevels.map((level) => rimOf(id, level));
    // All wheels share the files of the other meshes.
    const save = (name, mesh) => saveMesh(rimMeshes.includes(mesh) ? `${id}_${name}` : name, mesh);
    const wheel = wheelOf(save, { ...sharedMeshes, Wheel_Rim: rimMeshes });
    output.writeTemplate(`Car_Wheel_${id}`, wheel);
    output.writeJson(`cars/models/wheel_${id}.json`, withoutStrip(wheel));
    return wheel;
  });
  return wheels[0];
}

// Returns a wheel without the coloured strip. Only players' cars can have one.
function withoutStrip(wheel) {
  const isStrip = (path) => path.includes('Wheel_Rim_Strip');
  const [rotatingObjects, brake] = wheel.children;
  const lodGroup = wheel.components.find(({ type }) => type === 'LodGroup');
  const levels = lodGroup.levels.map(({ height, views }) => ({ height, views: views.filter((path) => !isStrip(path)) }));
  return {
    ...wheel,
    components: [{ type: 'LodGroup', levels }],
    children: [{ ...rotatingObjects, children: rotatingObjects.children.filter(({ name }) => !isStrip(name)) }, brake],
  };
}

// Writes the car of the test drive and of the demo scenes. `model` is the template of the car without wheels.
export function buildTestCar(car, model, wheel, output) {
  const { components, children: [rotatingObjects, brake] } = withoutStrip(wheel);
  // The test drive sets the rotation of the wheels itself, and the same on both sides. So the parts of the right wheels are turned
  // round instead.
  const turnedRound = (part) => ({ ...part, rotation: [0, 180, 0] });
  const leftParts = [rotatingObjects, brake];
  const rightParts = [{ ...rotatingObjects, children: rotatingObjects.children.map(turnedRound) }, turnedRound(brake)];

  const wheels = wheelPlaces(car.wheels).map(({ name, position }, i) => {
    const isRight = i % 2 === 0;
    return { name, position, children: [{ name: `Car_Wheel_${i}`, components, children: isRight ? rightParts : leftParts }] };
  });
  output.writeJson('cars/sample/model.json', { ...model, name: 'SampleCar', children: [...model.children, { name: 'WheelModels', children: wheels }] });
}

// ---- lights on the rims ----

// The game chooses the lights by the number of the rim (RimLightKey() in CarVisuals.cpp).
const rimLightNames = [
  'RimLight', 'Wheel_Neon_26,27', 'Wheel_Neon_31,32,33,57,58,59', 'Wheel_Neon_34,35,36', 'Wheel_Neon_37', 'Wheel_Neon_40', 'Wheel_Neon_41',
];

export function buildRimLights(output) {
  const save = output.meshSaver('lights');
  rimLightNames.forEach((name, i) => {
    const mesh = lightRing({ x: -0.128, innerRadius: 0.208 - i * 0.006, outerRadius: 0.242 });
    output.writeTemplate(name, { name, components: [shadowlessView(save, name, mesh)] });
  });
  output.write('cars/textures/Beam.png', beam());
  for (const id of [1, 2, 3, 4]) output.write(`cars/textures/RimLight_${id}.png`, rimLight(id));
}

// Returns a flat ring around the axle that faces left. Its picture is repeated four times around the ring.
function lightRing({ x, innerRadius, outerRadius }) {
  const sides = 24;
  const mesh = new Mesh();
  for (let i = 0; i < sides; i += 1) {
    const pointAt = (side, radius) => [x, Math.cos((side / sides) * Math.PI * 2) * radius, Math.sin((side / sides) * Math.PI * 2) * radius];
    mesh.picture('rim-light', [(i + 1) / 6, 0, i / 6, 1],
      pointAt(i + 1, innerRadius), pointAt(i + 1, outerRadius), pointAt(i, outerRadius), pointAt(i, innerRadius));
  }
  return mesh;
}
