// Writes the templates of everything that is made to fit one car: the parts of parts.mjs, armour, and strips of light.
//
// A template is named after the car and the kind and number of the part, such as BaseCar_2_Spoilers_3. The game finds the objects in it by
// their order, see MountBodyKitPart() and its neighbours in CarMaker.cpp.
import { Mesh } from '../../../lib/mesh.mjs';
import { add } from '../../../lib/vector.mjs';
import { backArmour, frontArmour, sideArmour, sideBlades } from '../armour.mjs';
import { seenFromBehind } from '../body/views.mjs';
import { white } from '../palette.mjs';
import { focusLights, roofRails, sideSkirts, spoilers } from '../parts.mjs';
import { polygonsOnSide } from '../selection.mjs';
import { meshView } from './modelBuilder.mjs';

// The kinds of parts. `variants` has a function for each variant that makes its mesh. `objectOf(name, meshes, saveMesh, car)` returns the object
// tree of a variant. `meshes` has one mesh for a car nearby, `near`, and a simpler one, `far`.
const kinds = {
  Spoilers: { variants: spoilers, objectOf: spoilerObject },
  RoofRails: { variants: roofRails, objectOf: partObject },
  SideSkirts: { variants: sideSkirts, objectOf: partObject },
  FocusLights: { variants: focusLights, objectOf: lampsObject },
  FrontArmour: { variants: frontArmour, objectOf: armourObject },
  BackArmour: { variants: backArmour, objectOf: armourObject },
  SideArmour: { variants: sideArmour, objectOf: sideArmourObject },
};

// `id` is the number of the car. `surfaceAt` and `tailLamps` come from writeCar().
export function writeParts(id, car, { surfaceAt, tailLamps }, output) {
  const saveMesh = output.meshSaver(`parts_${id}`);
  for (const [kind, { variants, objectOf }] of Object.entries(kinds))
    variants.forEach((makeMesh, i) => {
      const name = `${kind}_${i + 1}`;
      const meshes = { near: makeMesh(car, surfaceAt, { isNear: true }), far: makeMesh(car, surfaceAt, { isNear: false }) };
      output.writeTemplate(`BaseCar_${id}_${name}`, objectOf(name, meshes, saveMesh, car));
    });
  output.writeTemplate(`BaseCar_LED_${id}`, lightStripsTemplate(car, surfaceAt, tailLamps, saveMesh));
}

// Returns an object that shows one mesh.
const meshObject = (saveMesh, name, mesh, { castsShadows = false } = {}) =>
  ({ name, components: [meshView(saveMesh, name, mesh, { castsShadows })] });

// ---- parts ----

function partObject(name, { near, far }, saveMesh) {
  return { name, children: [meshObject(saveMesh, `${name}_LOD0`, near), meshObject(saveMesh, `${name}_LOD1`, far)] };
}

function spoilerObject(name, { near, far }, saveMesh) {
  const nearObject = meshObject(saveMesh, `${name}_LOD0`, near, { castsShadows: true });
  const farObject = meshObject(saveMesh, `${name}_LOD1`, far);
  return { name, children: [nearObject, farObject] };
}

function lampsObject(name, { near: { panes, housings } }, saveMesh) {
  const housingsOn = (side) => {
    const mesh = new Mesh();
    mesh.polygons = polygonsOnSide(housings.polygons, side);
    return mesh;
  };
  return {
    name,
    children: [
      meshObject(saveMesh, `${name}_Glow`, panes),
      meshObject(saveMesh, `${name}_Left_LOD0`, housingsOn(-1)),
      meshObject(saveMesh, `${name}_Right_LOD0`, housingsOn(1)),
      meshObject(saveMesh, `${name}_LOD1`, housings),
    ],
  };
}

// ---- armour ----

function armourObject(name, { near, far }, saveMesh) {
  const collider = {
    name: 'Collider', tag: 'Player', layer: 'Car',
    components: [{ type: 'MeshCollider', mesh: saveMesh(`${name}_Collider`, boundingBoxMesh(far)), isConvex: true, friction: 0.1 }],
  };
  const plates = [near, far, far].map((mesh, lodLevel) => meshObject(saveMesh, `${name}_LOD${lodLevel}`, mesh));
  const [lod0, lod1, lod2] = plates.map((plate) => plate.name);
  return {
    name,
    components: [{ type: 'Lod_Reference', Lod_0: [lod0], Lod_1: [lod1], Lod_2: [lod2] }],
    children: [collider, ...plates],
  };
}

// Returns the plates on the sides. The second variant also has saw blades.
function sideArmourObject(name, meshes, saveMesh, car) {
  const armour = armourObject(name, meshes, saveMesh);
  // The plates need no collider, because the hull of the car's body already covers them. The game still
  // expects the object as the first child.
  const emptyCollider = { name: 'Collider' };
  const children = armour.children.map((child) => (child.name === 'Collider' ? emptyCollider : child));
  const plates = { ...armour, children };
  const hasBlades = name === 'SideArmour_2';
  return hasBlades ? withBlades(plates, sideBlades(car), saveMesh) : plates;
}

// Returns the armour with saw blades that spin. `blades` comes from sideBlades().
function withBlades({ name, components, children }, blades, saveMesh) {
  const blade = meshObject(saveMesh, 'Blade', blades.mesh);
  const bladeObjects = blades.positions.map((position, i) => ({ ...blade, name: `Blade_${i}`, position }));
  const bladeNames = bladeObjects.map((object) => object.name);
  const spinning = { type: 'ArmourBlades', bladeType: 'Side', rotationSpeed: 900, bladeTransforms: bladeNames };
  const sparkZones = [sparkZoneObject('ScrapeRight', blades.positions, 1), sparkZoneObject('ScrapeLeft', blades.positions, -1)];
  return { name, components: [spinning, ...components], children: [...children, ...bladeObjects, ...sparkZones] };
}

function boundingBoxMesh(mesh) {
  const points = mesh.polygons.flatMap((polygon) => polygon.points);
  const valuesOf = (axis) => points.map((point) => point[axis]);
  const min = [0, 1, 2].map((axis) => Math.min(...valuesOf(axis)));
  const max = [0, 1, 2].map((axis) => Math.max(...valuesOf(axis)));
  return new Mesh().addBox('hull', white, min, max);
}

// Returns the zone beside the blades of one side. The blades throw sparks while a wall or a traffic vehicle is in the zone.
// `side` is 1 for the right side of the car, and -1 for the left one.
function sparkZoneObject(name, bladePositions, side) {
  const positions = bladePositions.filter(([bladeX]) => bladeX * side > 0);
  const [x] = positions[0];
  const rear = Math.min(...positions.map(([, , z]) => z));
  const front = Math.max(...positions.map(([, , z]) => z));
  return {
    name, position: [x + side * 0.1, 0.4, (rear + front) / 2],
    components: [
      { type: 'BoxCollider', isTrigger: true, size: [0.35, 0.3, front - rear + 0.4] },
      { type: 'ArmourBladesCollision', collisionPoint: 'Point' },
    ],
    children: [{ name: 'Point', position: [side * 0.1, 0, 0] }],
  };
}

// ---- strips of light ----

// Returns strips of light along both sills and above the tail lamps.
function lightStripsTemplate({ wheels, halfWidth }, surfaceAt, tailLamps, saveMesh) {
  const sillX = halfWidth + 0.03;
  const sill = [[sillX, 0.25, wheels.rear + 0.45], [sillX, 0.25, wheels.front - 0.45]];
  const sillStrip = lightStripMesh(sill, ([, , z]) => z);

  const pointsOfLamps = tailLamps.flatMap(({ points }) => points);
  const topOfLamps = Math.max(...pointsOfLamps.map(([, y]) => y));
  const pointsFromMiddle = [0, 0.2, 0.4, 0.6, 0.75].map((x) => {
    const pointOnBody = surfaceAt('front', [x + 0.001, topOfLamps + 0.05], seenFromBehind);
    return add(pointOnBody, [0, 0, -0.02]);
  });
  const [[, , middleZ]] = pointsFromMiddle;
  const tail = pointsFromMiddle.filter(([, , z]) => z < middleZ + 0.3); // points that are further ahead are on the side of the car
  const tailStrip = lightStripMesh(tail, ([x]) => x);

  const mesh = sillStrip.append(tailStrip).addMirrorImage();
  return { name: 'LED', components: [meshView(saveMesh, 'LED', mesh, { castsShadows: false }), { type: 'LEDStripsOffseter' }] };
}

// Returns an upright strip along a line of points. Its picture shows a row of LEDs with a halo, and is repeated three times per metre.
// `distanceAt(point)` returns how far along the strip a point is, in metres.
function lightStripMesh(line, distanceAt) {
  const haloHeight = 0.08; // metres above and below the line
  const picturesPerMetre = 3;
  const below = ([x, y, z]) => [x, y - haloHeight, z];
  const above = ([x, y, z]) => [x, y + haloHeight, z];
  const mesh = new Mesh();
  line.slice(1).forEach((to, i) => {
    const from = line[i];
    const start = distanceAt(from) * picturesPerMetre;
    const end = distanceAt(to) * picturesPerMetre;
    mesh.addTexturedFace('led', [start, 0, end, 1], below(from), above(from), above(to), below(to));
  });
  return mesh;
}
