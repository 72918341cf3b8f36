// Writes the templates of the wheels, and of the lights on their rims.
import { Mesh } from '../../../lib/mesh.mjs';
import { rimLights } from '../pictures/lights.mjs';
import { brakeOf, rimIds, rimOf, stripOf, tyreOf, wheelPlaces } from '../wheels.mjs';
import { ModelBuilder, shadowlessView } from './modelBuilder.mjs';

const lodLevels = [0, 1, 2];

// Writes a wheel for each rim. Returns the wheel with the first rim.
export function buildWheels(output) {
  const saveMesh = output.meshSaver('wheels');
  const sharedMeshes = { Wheel_Tire: lodLevels.map(tyreOf), Wheel_BrakePad: lodLevels.map(brakeOf), Wheel_Rim_Strip: lodLevels.map(stripOf) };

  const wheels = rimIds.map((id) => {
    const rimMeshes = lodLevels.map((lodLevel) => rimOf(id, lodLevel));
    // All wheels share the files of the other meshes.
    const saveWheelMesh = (name, mesh) => saveMesh(rimMeshes.includes(mesh) ? `${id}_${name}` : name, mesh);
    const wheel = wheelObject(saveWheelMesh, { ...sharedMeshes, Wheel_Rim: rimMeshes });
    output.writeTemplate(`Car_Wheel_${id}`, wheel);
    output.writeJson(`cars/models/wheel_${id}.json`, withoutStrip(wheel));
    return wheel;
  });
  return wheels[0];
}

// Returns the object tree of a wheel. The game finds the objects by their names.
// `meshes` has a list for each part of the wheel, with its mesh at each level of detail.
function wheelObject(saveMesh, meshes) {
  const model = new ModelBuilder(saveMesh);
  const partsOf = (name) => meshes[name].map((mesh, lodLevel) => ({ name: `${name}_LOD${lodLevel}`, mesh, lodLevel, castsShadows: false }));
  const tyre = model.group('RotatingObjects/Wheel_Tire', partsOf('Wheel_Tire'));
  const rim = model.group('RotatingObjects/Wheel_Rim', partsOf('Wheel_Rim'));
  const brake = brakeObject(model, partsOf('Wheel_BrakePad'));
  const strip = model.group('RotatingObjects/Wheel_Rim_Strip', partsOf('Wheel_Rim_Strip'));

  const lodReference = Object.fromEntries(model.pathsByLod.map((paths, lodLevel) => [`Lod_${lodLevel}`, paths]));
  return {
    name: 'Car_Wheel', layer: 'Car',
    components: [{ type: 'Lod_Reference', ...lodReference }, model.lodGroup([0.35, 0.25, 0.05]), { type: 'AddLod' }],
    children: [{ name: 'RotatingObjects', children: [tyre, rim, strip] }, brake],
  };
}

// Returns the brake. From far away, it is too small to be seen, so its third mesh is never shown.
function brakeObject(model, [near, middle, far]) {
  const brake = model.group('Wheel_BrakePad', [near, middle, { ...far, lodLevel: undefined }]);
  const [nearObject, middleObject, farObject] = brake.children;
  return { ...brake, children: [nearObject, middleObject, { ...farObject, active: false }] };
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
  // The test drive sets the same rotation for the wheels on both sides. So instead of the right wheels, their parts are turned round.
  const turnedRound = (part) => ({ ...part, rotation: [0, 180, 0] });
  const leftParts = [rotatingObjects, brake];
  const rightParts = [{ ...rotatingObjects, children: rotatingObjects.children.map(turnedRound) }, turnedRound(brake)];

  const wheels = wheelPlaces(car.wheels).map(({ name, position }, i) => {
    const isRight = position[0] > 0;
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
  const saveMesh = output.meshSaver('lights');
  rimLightNames.forEach((name, i) => {
    const mesh = lightRing({ x: -0.128, innerRadius: 0.208 - i * 0.006, outerRadius: 0.242 });
    output.writeTemplate(name, { name, components: [shadowlessView(saveMesh, name, mesh)] });
  });
  rimLights().forEach((picture, i) => output.write(`cars/textures/RimLight_${i + 1}.png`, picture));
}

// Returns a flat ring around the axle that faces left. Its picture is repeated four times around the ring.
function lightRing({ x, innerRadius, outerRadius }) {
  const sides = 24;
  const sidesPerPicture = 6;
  const pointAt = (side, radius) => [x, Math.cos((side / sides) * Math.PI * 2) * radius, Math.sin((side / sides) * Math.PI * 2) * radius];
  const mesh = new Mesh();
  for (let i = 0; i < sides; i += 1)
    mesh.addTexturedFace('rim-light', [(i + 1) / sidesPerPicture, 0, i / sidesPerPicture, 1],
      pointAt(i + 1, innerRadius), pointAt(i + 1, outerRadius), pointAt(i, outerRadius), pointAt(i, innerRadius));
  return mesh;
}
