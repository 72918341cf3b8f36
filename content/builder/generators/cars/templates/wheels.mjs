// Writes the templates of the wheels, and of the lights on their rims.
import { Mesh } from '../../../lib/mesh.mjs';
import { drawRimLights } from '../pictures/lights.mjs';
import { brakeMesh, rimIds, rimMesh, rimStripMesh, tyreMesh, wheelMarkers } from '../wheels.mjs';
import { ModelBuilder, shadowlessView } from './modelBuilder.mjs';

const lodLevels = [0, 1, 2];

// Writes a wheel for each rim. Returns the wheel with the first rim.
export function writeWheels(output) {
  const saveMesh = output.meshSaver('wheels');
  const sharedParts = {
    tyre: partsAtAllLevels('Wheel_Tire', tyreMesh),
    brake: partsAtAllLevels('Wheel_BrakePad', brakeMesh),
    strip: partsAtAllLevels('Wheel_Rim_Strip', rimStripMesh),
  };
  const wheels = rimIds.map((id) => wheelObject(new ModelBuilder(saveMesh), { ...sharedParts, rim: rimParts(id) }));
  rimIds.forEach((id, i) => {
    output.writeTemplate(`Car_Wheel_${id}`, wheels[i]);
    output.writeJson(`cars/models/wheel_${id}.json`, withoutStrip(wheels[i]));
  });
  return wheels[0];
}

// Returns one part of the wheel for each level of detail, as ModelBuilder expects them. `makeMesh(lodLevel)` returns its mesh.
function partsAtAllLevels(name, makeMesh) {
  return lodLevels.map((lodLevel) => ({ name: `${name}_LOD${lodLevel}`, mesh: makeMesh(lodLevel), lodLevel, castsShadows: false }));
}

// The number of the rim is part of the file names, because each rim has meshes of its own. All wheels share the meshes of the other parts.
function rimParts(id) {
  const parts = partsAtAllLevels('Wheel_Rim', (lodLevel) => rimMesh(id, lodLevel));
  return parts.map((part) => ({ ...part, filePrefix: `${id}_` }));
}

// Returns the object tree of a wheel. The game finds the objects by their names. The second argument has a list for each part of the wheel,
// see partsAtAllLevels().
function wheelObject(builder, { tyre, rim, brake, strip }) {
  const tyreGroup = builder.makeGroup('RotatingObjects/Wheel_Tire', tyre);
  const rimGroup = builder.makeGroup('RotatingObjects/Wheel_Rim', rim);
  const brakeGroup = builder.makeGroup('Wheel_BrakePad', brake);
  const stripGroup = builder.makeGroup('RotatingObjects/Wheel_Rim_Strip', strip);
  return {
    name: 'Car_Wheel', layer: 'Car',
    components: [builder.lodReference(), builder.lodGroup([0.35, 0.25, 0.05]), { type: 'AddLod' }], // these refer to the parts above
    children: [{ name: 'RotatingObjects', children: [tyreGroup, rimGroup, stripGroup] }, brakeGroup],
  };
}

// Returns a wheel without the coloured strip. Only players' cars can have one.
function withoutStrip(wheel) {
  const isStrip = (path) => path.includes('Wheel_Rim_Strip');
  const [rotatingObjects, brake] = wheel.children;
  const lodGroup = wheel.components.find(({ type }) => type === 'LodGroup');
  const levels = lodGroup.levels.map(({ height, views }) => {
    const otherViews = views.filter((path) => !isStrip(path));
    return { height, views: otherViews };
  });
  const otherParts = rotatingObjects.children.filter(({ name }) => !isStrip(name));
  return {
    ...wheel,
    components: [{ type: 'LodGroup', levels }],
    children: [{ ...rotatingObjects, children: otherParts }, brake],
  };
}

// Writes the car of the test drive and of the demo scenes. `model` is the template of the car without wheels.
export function writeTestCar(car, model, wheel, output) {
  const { components, children: [rotatingObjects, brake] } = withoutStrip(wheel);
  // The test drive sets the same rotation for the wheels on both sides. So instead of the right wheels, their parts are turned round.
  const turnedRound = (part) => ({ ...part, rotation: [0, 180, 0] });
  const leftParts = [rotatingObjects, brake];
  const rightParts = [{ ...rotatingObjects, children: rotatingObjects.children.map(turnedRound) }, turnedRound(brake)];

  const wheels = wheelMarkers(car.wheels).map(({ name, position }, i) => {
    const isRight = position[0] > 0;
    return { name, position, children: [{ name: `Car_Wheel_${i}`, components, children: isRight ? rightParts : leftParts }] };
  });
  const children = [...model.children, { name: 'WheelModels', children: wheels }];
  output.writeJson('cars/sample/model.json', { ...model, name: 'SampleCar', children });
}

// ---- lights on the rims ----

// The game chooses the lights by the number of the rim (RimLightKey() in CarVisuals.cpp).
const rimLightNames = [
  'RimLight', 'Wheel_Neon_26,27', 'Wheel_Neon_31,32,33,57,58,59', 'Wheel_Neon_34,35,36', 'Wheel_Neon_37', 'Wheel_Neon_40', 'Wheel_Neon_41',
];

export function writeRimLights(output) {
  const saveMesh = output.meshSaver('lights');
  rimLightNames.forEach((name, i) => {
    const innerRadius = 0.208 - i * 0.006; // each ring is a little wider than the previous one
    const mesh = lightRingMesh({ x: -0.128, innerRadius, outerRadius: 0.242 });
    output.writeTemplate(name, { name, components: [shadowlessView(saveMesh, name, mesh)] });
  });
  drawRimLights().forEach((picture, i) => output.write(`cars/textures/RimLight_${i + 1}.png`, picture));
}

// Returns a flat ring around the axle that faces left. Its picture is repeated four times around the ring.
function lightRingMesh({ x, innerRadius, outerRadius }) {
  const sides = 24;
  const sidesPerPicture = 6;
  const pointAt = (side, radius) => {
    const angle = (side / sides) * Math.PI * 2;
    return [x, Math.cos(angle) * radius, Math.sin(angle) * radius];
  };
  const mesh = new Mesh();
  for (let side = 0; side < sides; side += 1) {
    const next = side + 1;
    const partOfPicture = [next / sidesPerPicture, 0, side / sidesPerPicture, 1];
    mesh.addTexturedFace('rim-light', partOfPicture,
      pointAt(next, innerRadius), pointAt(next, outerRadius), pointAt(side, outerRadius), pointAt(side, innerRadius));
  }
  return mesh;
}
