// Makes the scene pickup_field: a circular road around a field of sand. Crates of ammunition lie on the road, crowns in
// the field, and two laser towers sweep the field. Also makes the lists of positions where crowns and crates appear.
//
// A position on the field is an angle, clockwise from +z, and a distance from the field's middle. Lengths are in metres,
// angles in degrees.
import { circlePoints, Mesh } from '../lib/mesh.mjs';
import { add, colour, Random, scale, shade, yaw } from '../lib/vector.mjs';
import { accessories } from './cars/accessories.mjs';

const fieldPosition = [-51, 0, 0]; // in the scene
const roadRadius = 44; // of the road's middle line
const roadWidth = 16;
const roadInnerEdge = roadRadius - roadWidth / 2;
const roadOuterEdge = roadRadius + roadWidth / 2;
const railRadius = roadOuterEdge + 3.4;

const concrete = colour('#BDB3B8');
const steel = colour('#3B3F5E');
const orange = colour('#FF6B2C');
const yellow = colour('#FFC93C');
const teal = colour('#1CC8B7');
const white = colour('#EEE5DC');

const toJson = (value) => JSON.stringify(value, null, 1);

// Returns the point at an angle and a distance from the field's middle, rounded to centimetres.
const pointAt = (angle, distance, height = 0) => yaw([0, height, distance], angle).map((value) => Math.round(value * 100) / 100);

// ---- meshes ----

function groundMesh() {
  const fieldCentre = 0.01; // metres; with a radius of 0, the inner corners would all be the same point
  const horizon = 400;
  const kerbWidth = 1;
  const fieldEdge = roadInnerEdge - kerbWidth;
  const grassStart = roadOuterEdge + kerbWidth;
  return new Mesh().append(
    groundRingMesh(fieldCentre, fieldEdge, [colour('#DDB87C'), colour('#D6B074')]), // sand
    groundRingMesh(fieldEdge, roadInnerEdge, [orange, white]), // kerb
    groundRingMesh(roadInnerEdge, roadOuterEdge, [colour('#4A4C68'), colour('#474964')]), // road
    groundRingMesh(roadOuterEdge, grassStart, [white, orange]), // kerb
    groundRingMesh(grassStart, horizon, [colour('#6FB653'), colour('#67AC4E')])); // grass
}

// Returns a flat ring in two colours, which change after every two segments.
function groundRingMesh(innerRadius, outerRadius, ringColours) {
  const mesh = new Mesh();
  const segments = 96;
  const inner = circlePoints(innerRadius, segments);
  const outer = circlePoints(outerRadius, segments);
  for (let i = 0; i < segments; i += 1) {
    const next = (i + 1) % segments;
    const segmentColour = ringColours[Math.floor(i / 2) % ringColours.length];
    mesh.addFace('ground', segmentColour, inner[i], outer[i], outer[next], inner[next]);
  }
  return mesh;
}

// Returns the crash barrier around the road: a thick rail on short posts.
function crashBarrierMesh() {
  const mesh = new Mesh();
  const segments = 96;
  const segmentAngle = 360 / segments;
  const railHeight = 0.6;
  const railThickness = 0.5;
  const postThickness = 0.2;
  for (let i = 0; i < segments; i += 1) {
    const angle = i * segmentAngle;
    const top = pointAt(angle, railRadius, railHeight);
    const nextTop = pointAt((i + 1) * segmentAngle, railRadius, railHeight);
    const railColour = i % 4 < 2 ? teal : white; // in turn, each for two segments
    mesh.addBeam('building', railColour, top, nextTop, railThickness);
    mesh.addBeam('building', shade(steel, 1.3), pointAt(angle, railRadius), top, postThickness);
  }
  return mesh;
}

function ammoCrateMesh() {
  const mesh = new Mesh()
    .addBox('building', colour('#4E7B52'), [-0.7, 0, -0.5], [0.7, 0.8, 0.5])
    .addBox('building', colour('#5F9163'), [-0.75, 0.8, -0.55], [0.75, 1, 0.55]); // lid
  const straps = [{ left: -0.5, right: -0.35 }, { left: 0.35, right: 0.5 }];
  for (const { left, right } of straps) mesh.addBox('building', steel, [left, -0.01, -0.57], [right, 1.02, 0.57]);
  const labels = [{ rear: -0.52, front: -0.5 }, { rear: 0.5, front: 0.52 }];
  for (const { rear, front } of labels) mesh.addBox('light', yellow, [-0.25, 0.3, rear], [0.25, 0.55, front]);
  return mesh;
}

const laserTowerBaseMesh = () => new Mesh()
  .addLoft('building', concrete, [circlePoints(1.4, 8, -1), circlePoints(1, 8, 0.5)])
  .addLoft('building', steel, [circlePoints(0.4, 8, 0.5), circlePoints(0.3, 8, 0.9)]);
const laserHeadMesh = () => new Mesh()
  .addBox('building', orange, [-0.4, -0.25, -0.6], [0.4, 0.3, 0.6])
  .addBox('light', teal, [-0.12, -0.1, 0.6], [0.12, 0.14, 0.75]); // lens

// Returns the crown that cars can wear, enlarged.
const crownMesh = () => accessories.c1.Crown().transformed((point) => scale(point, 2.4));

// ---- positions of crowns and crates ----

// Returns positions on three circles, at nearly equal distances from each other. The game puts crowns at some positions of each circle.
function crownPositions() {
  const random = new Random('crowns');
  const crownCircles = [
    { name: 'First', count: 8, radius: 7 },
    { name: 'Second', count: 12, radius: 17 },
    { name: 'Third', count: 18, radius: 27 },
  ];
  const positionList = crownCircles.map(({ name, count, radius }) => {
    const positionNodeIndex = [];
    for (let index = 0; index < count; index += 1) {
      const angle = (index / count) * 360 + random.between(-8, 8);
      positionNodeIndex.push({ position: pointAt(angle, radius, 0.4), index });
    }
    return { name, positionNodeIndex };
  });
  return { positionList };
}

// Returns the positions of the crates. They lie in rows of three, side by side on the road.
function ammoPositions() {
  const rowCount = 15;
  const rowAngle = 360 / rowCount;
  const spacing = 3.5; // from one crate to the next
  const ammoSlots = Array.from({ length: rowCount }, (_, i) => {
    const angle = i * rowAngle + rowAngle / 2;
    return { ammoPos: [pointAt(angle, roadRadius - spacing), pointAt(angle, roadRadius), pointAt(angle, roadRadius + spacing)] };
  });
  return { ammoVariation: [{ ammoSlots }] };
}

// ---- objects of the scene ----

const boxColliderObject = ({ name, tag, position, size, rotation = [0, 0, 0] }) => ({
  name, tag, position, rotation, components: [{ type: 'BoxCollider', size }],
});

// Returns invisible walls that keep cars on the field.
function wallObjects() {
  const wallCount = 24;
  return Array.from({ length: wallCount }, (_, i) => {
    const angle = (i * 360) / wallCount;
    return boxColliderObject({
      name: `Wall_${i}`, tag: 'Walls', position: pointAt(angle, roadOuterEdge + 4, 1), size: [18, 4, 1], rotation: [0, angle, 0],
    });
  });
}

// Returns the points that the automatic driver follows, clockwise.
function wayPointsObject() {
  const pointCount = 24;
  const children = Array.from({ length: pointCount }, (_, i) => {
    const angle = (i * 360) / pointCount;
    return { name: `WayPoint_${i}`, position: pointAt(angle, roadRadius), rotation: [0, angle + 90, 0] };
  });
  return { name: 'WayPoints', children };
}

// Returns the object that creates the crowns, as copies of the inactive object Crown.
const crownsObject = (writeMeshView) => ({
  name: 'Crowns', components: [{ type: 'CrownHandler', crown: 'Crown' }],
  children: [{
    name: 'Crown', active: false,
    components: [
      writeMeshView('crown', crownMesh()),
      { type: 'RigidBody', mass: 5 },
      { type: 'BoxCollider', centre: [0, 0.35, 0], size: [1.1, 0.7, 1.1] },
      { type: 'CrownPickUp' },
    ],
  }],
});

// Returns a tower on the inside of the road, whose head turns.
function laserTowerObject(writeMeshView, angle) {
  const laser = {
    name: 'Laser', position: [0, 0, 0.8],
    components: [
      { type: 'Beam', width: 0.14, endWidth: 0.1, colour: '#36FFE0', endColour: '#36FFE0' },
      { type: 'LaserBeam', targetStrikeVfx: '../Strike' },
    ],
  };
  const sparks = { name: 'Strike', components: [{ type: 'ParticleEffect', effect: 'effects/sparks.json', playsWhenActivated: false }] };
  const head = {
    name: 'Head', position: [0, 1.15, 0], rotation: [0, angle, 0],
    components: [writeMeshView('head', laserHeadMesh())],
    children: [laser, sparks],
  };
  return {
    name: 'LaserTower', position: add(fieldPosition, pointAt(angle, roadInnerEdge - 3)),
    components: [writeMeshView('tower', laserTowerBaseMesh()), { type: 'DesertPropsRotation', arcadeBanner: 'Head' }],
    children: [head],
  };
}

const fieldObject = (writeMeshView) => ({
  name: 'Field', position: fieldPosition,
  children: [
    { name: 'Ground', components: [writeMeshView('ground', groundMesh())] },
    { name: 'Rail', components: [writeMeshView('rail', crashBarrierMesh())] },
    boxColliderObject({ name: 'Floor', tag: 'Road', position: [0, -5, 0], size: [800, 10, 800] }),
    ...wallObjects(),
    wayPointsObject(),
    crownsObject(writeMeshView),
    { name: 'Ammo', components: [{ type: 'AmmoHandler', ammoLootBox: 'sets/field/crate.json' }] },
    { name: 'Burst', position: [0, 0.4, 0], components: [{ type: 'ExplodeCrown', crownCount: 24 }] },
  ],
});

function sceneWithField(writeMeshView) {
  const sun = { name: 'Sun', rotation: [25, 62, 0], components: [{ type: 'SunLight' }] };
  const camera = {
    name: 'Main Camera',
    components: [{ type: 'Camera', farDistance: 1200 }, { type: 'ChaseCamera', target: '/Car' }, { type: 'AudioListener' }],
  };
  const driving = {
    name: 'Drive',
    components: [
      { type: 'AutoDriver', car: '/Car', wayPoints: '/Field/WayPoints' },
      { type: 'DriveControls', car: '/Car', autoDriver: '.' },
    ],
  };
  return {
    name: 'PickupField', buildIndex: 21,
    objects: [
      { name: 'Evening', components: [{ type: 'Environment' }], children: [sun] },
      fieldObject(writeMeshView),
      laserTowerObject(writeMeshView, 60),
      laserTowerObject(writeMeshView, 240),
      { template: 'cars/sample/car.json', name: 'Car', position: add(fieldPosition, [0, 0.3, roadRadius]), rotation: [0, 90, 0] },
      camera,
      driving,
    ],
  };
}

// ---- files ----

export default async function writePickupField(write) {
  // Writes a mesh, and returns the component that shows it.
  const writeMeshView = (name, mesh) => {
    const file = `sets/field/${name}.mesh`;
    write(file, mesh.toFile());
    const materialOf = (slot) => (slot === 'accessory' ? 'cars/materials/accessory.json' : `tracks/materials/${slot}.json`);
    const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, materialOf(slot)]));
    return { type: 'MeshView', mesh: file, materials };
  };
  write('resources/CrownPosition.json', toJson(crownPositions()));
  write('resources/AmmoPosition.json', toJson(ammoPositions()));
  write('sets/field/crate.json', toJson({
    name: 'AmmoCrate', tag: 'PowerUps',
    components: [
      writeMeshView('crate', ammoCrateMesh()),
      { type: 'BoxCollider', isTrigger: true, centre: [0, 0.5, 0], size: [1.5, 1, 1.1] },
      { type: 'AmmoPickUp' },
    ],
  }));
  write('scenes/pickup_field.json', toJson(sceneWithField(writeMeshView)));
}
