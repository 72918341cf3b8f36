// Writes the templates of everything that is made to fit one car: the parts of parts.mjs, armour, and strips of light.
//
// A template is named after the car and the kind and number of the part, such as BaseCar_2_Spoilers_3. The game finds the objects in it by
// their order, see MountBodyKitPart() and its neighbours in CarMaker.cpp.
import { Mesh } from '../../../lib/mesh.mjs';
import { backArmour, frontArmour, sideArmour, sideBlades } from '../armour.mjs';
import { white } from '../palette.mjs';
import { focusLights, roofRails, sideSkirts, spoilers } from '../parts.mjs';
import { selectSide } from '../selection.mjs';
import { ModelBuilder } from './modelBuilder.mjs';

// `id` is the number of the car. `surfaceAt` and `tailLamps` come from buildCar().
export function buildParts(id, car, { surfaceAt, tailLamps }, output) {
  const model = new ModelBuilder(output.meshSaver(`parts_${id}`));
  // `objectOf(name, meshes, model)` returns the object tree of a variant.
  const writeVariants = (kind, variants, objectOf) => variants.forEach((make, i) => {
    const name = `${kind}_${i + 1}`;
    const meshes = { near: make(car, surfaceAt, { isNear: true }), far: make(car, surfaceAt, { isNear: false }) };
    output.writeTemplate(`BaseCar_${id}_${name}`, objectOf(name, meshes, model));
  });

  writeVariants('Spoilers', spoilers, spoilerObject);
  writeVariants('RoofRails', roofRails, partObject);
  writeVariants('SideSkirts', sideSkirts, partObject);
  writeVariants('FocusLights', focusLights, lampsObject);
  writeVariants('FrontArmour', frontArmour, armourObject);
  writeVariants('BackArmour', backArmour, armourObject);
  writeVariants('SideArmour', sideArmour, (name, meshes) => {
    const armour = sideArmourObject(name, meshes, model);
    return name === 'SideArmour_2' ? withBlades(armour, sideBlades(car), model) : armour;
  });
  output.writeTemplate(`BaseCar_LED_${id}`, lightStrips(car, surfaceAt, tailLamps, model));
}

// Returns an object that shows one mesh.
const meshObject = (model, name, mesh, { castsShadows = false } = {}) => ({ name, components: [model.view(name, mesh, { castsShadows })] });

// ---- parts ----

const partObject = (name, { near, far }, model, nearSettings) => ({
  name,
  children: [meshObject(model, `${name}_LOD0`, near, nearSettings), meshObject(model, `${name}_LOD1`, far)],
});

const spoilerObject = (name, meshes, model) => partObject(name, meshes, model, { castsShadows: true });

function lampsObject(name, { near: { panes, housings } }, model) {
  const housingsOn = (side) => {
    const mesh = new Mesh();
    mesh.polygons = selectSide(housings.polygons, side);
    return mesh;
  };
  return {
    name,
    children: [
      meshObject(model, `${name}_Glow`, panes),
      meshObject(model, `${name}_Left_LOD0`, housingsOn(-1)),
      meshObject(model, `${name}_Right_LOD0`, housingsOn(1)),
      meshObject(model, `${name}_LOD1`, housings),
    ],
  };
}

// ---- armour ----

function armourObject(name, { near, far }, model) {
  const plates = [near, far, far].map((mesh, lodLevel) => meshObject(model, `${name}_LOD${lodLevel}`, mesh));
  const [lod0, lod1, lod2] = plates.map((plate) => plate.name);
  const colliderMesh = model.saveMesh(`${name}_Collider`, boundingBoxOf(far));
  const collider = {
    name: 'Collider', tag: 'Player', layer: 'Car',
    components: [{ type: 'MeshCollider', mesh: colliderMesh, isConvex: true, friction: 0.1 }],
  };
  return {
    name,
    components: [{ type: 'Lod_Reference', Lod_0: [lod0], Lod_1: [lod1], Lod_2: [lod2] }],
    children: [collider, ...plates],
  };
}

// Returns the plates on the sides. They don't need a collider, because the hull of the car's body already covers them.
function sideArmourObject(name, meshes, model) {
  const { components, children: [, ...plates] } = armourObject(name, meshes, model);
  return { name, components, children: [{ name: 'Collider' }, ...plates] };
}

// Returns the armour with saw blades that spin. `blades` comes from sideBlades().
function withBlades({ name, components, children }, blades, model) {
  const blade = meshObject(model, 'Blade', blades.mesh);
  const bladeObjects = blades.positions.map((position, i) => ({ ...blade, name: `Blade_${i}`, position }));
  const spinning = { type: 'ArmourBlades', bladeType: 'Side', rotationSpeed: 900, bladeTransforms: bladeObjects.map((object) => object.name) };
  const sparkZones = [sparkZone('ScrapeRight', blades.positions, 1), sparkZone('ScrapeLeft', blades.positions, -1)];
  return { name, components: [spinning, ...components], children: [...children, ...bladeObjects, ...sparkZones] };
}

function boundingBoxOf(mesh) {
  const points = mesh.polygons.flatMap((polygon) => polygon.points);
  const valuesOf = (axis) => points.map((point) => point[axis]);
  const min = [0, 1, 2].map((axis) => Math.min(...valuesOf(axis)));
  const max = [0, 1, 2].map((axis) => Math.max(...valuesOf(axis)));
  return new Mesh().addBox('hull', white, min, max);
}

// Returns the zone beside the blades of one side. The blades throw sparks while a wall or a vehicle is in the zone.
// `side` is 1 for the right side of the car, and -1 for the left one.
function sparkZone(name, bladePositions, side) {
  const positions = bladePositions.filter(([x]) => x * side > 0);
  const [x, , rear] = positions[0];
  const [, , front] = positions.at(-1);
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
function lightStrips({ wheels, halfWidth }, surfaceAt, tailLamps, model) {
  const sill = [wheels.rear + 0.45, wheels.front - 0.45].map((z) => [halfWidth + 0.03, 0.25, z]);
  const sillStrip = lightStrip(sill, ([, , z]) => z);

  const tailY = Math.max(...tailLamps.flatMap(({ points }) => points.map(([, y]) => y))) + 0.05;
  const tail = [0, 0.2, 0.4, 0.6, 0.75].map((x) => {
    const [surfaceX, surfaceY, z] = surfaceAt('front', [x + 0.001, tailY], -1);
    return [surfaceX, surfaceY, z - 0.02];
  });
  const tailStrip = lightStrip(tail, ([x]) => x);

  const mesh = sillStrip.append(tailStrip).addMirrorImage();
  return { name: 'LED', components: [model.view('LED', mesh, { castsShadows: false }), { type: 'LEDStripsOffseter' }] };
}

// Returns an upright strip along a line of points. Its picture shows a thin light with a halo, and is repeated three times per metre.
// `distanceAt(point)` returns how far along the strip a point is, in metres.
function lightStrip(line, distanceAt) {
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
