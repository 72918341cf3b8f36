// Writes the templates of everything that is made to fit one car: the parts of parts.mjs, armour, strips of light, and pictures.
//
// A template is named after the car and the kind and number of the part, such as BaseCar_2_Spoilers_3.
import { Mesh } from '../../lib/mesh.mjs';
import { backArmour, frontArmour, sideArmour, sideBlades } from './armour.mjs';
import { designIds, footprint, modelLivery } from './liveries.mjs';
import { white } from './palette.mjs';
import { focusLights, roofRails, sideSkirts, spoilers } from './parts.mjs';
import { selectSide } from './selection.mjs';
import { Model } from './templates.mjs';

// `id` is the number of the car. `surfaceAt` and `tailLamps` come from buildCar().
export function buildParts(id, car, { surfaceAt, tailLamps }, output) {
  const model = new Model(output.meshSaver(`parts_${id}`));
  const writeVariants = (kind, variants, partOf) => variants.forEach((make, i) => {
    const name = `${kind}_${i + 1}`;
    output.writeTemplate(`BaseCar_${id}_${name}`, partOf(name, (isNear) => make(car, surfaceAt, isNear), model));
  });

  writeVariants('Spoilers', spoilers, spoilerObject);
  writeVariants('RoofRails', roofRails, simpleObject);
  writeVariants('SideSkirts', sideSkirts, simpleObject);
  writeVariants('FocusLights', focusLights, lampsObject);
  writeVariants('FrontArmour', frontArmour, (name, make) => armourObject(name, make, model, armourCollider(id, name)));
  writeVariants('BackArmour', backArmour, (name, make) => armourObject(name, make, model, armourCollider(id, name)));
  // Side plates need no collider of their own, because the hull of the car's body covers them.
  writeVariants('SideArmour', sideArmour, (name, make) => armourObject(name, make, model, { name: 'Collider' }, name === 'SideArmour_2' ? sideBlades(car) : null));

  output.writeTemplate(`BaseCar_LED_${id}`, lightStrips(car, surfaceAt, tailLamps, model));

  for (const design of [0, ...designIds]) output.write(`cars/textures/BaseCar_${id}_Decals_${design}.png`, modelLivery(id, design));
  output.write(`cars/textures/Projector_Shadow_${id}.png`, footprint(car, { soft: 0.11, grown: 0.03 }));
  output.write(`cars/textures/Projector_${id}.png`, footprint(car, { soft: 0.16, grown: 0.1, strength: 0.5 })); // light below the car
}

// Returns an object that shows one mesh.
const meshObject = (model, name, mesh, castsShadows = false) => ({ name, components: [model.view(name, mesh, { castsShadows })] });

// ---- parts ----

const simpleObject = (name, make, model) => ({
  name,
  children: [meshObject(model, `${name}_LOD0`, make(true)), meshObject(model, `${name}_LOD1`, make(false))],
});

const spoilerObject = (name, make, model) => ({
  name,
  children: [meshObject(model, `${name}_LOD0`, make(true), true), meshObject(model, `${name}_LOD1`, make(false))],
});

function lampsObject(name, make, model) {
  const { panes, housings } = make(true);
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

function armourObject(name, make, model, collider, blades) {
  const meshes = [make(true), make(false), make(false)];
  model.save(`${name}_Collider`, boundingBoxOf(meshes[2]));
  const levelName = (level) => `${name}_LOD${level}`;
  const lodReference = { type: 'Lod_Reference', Lod_0: [levelName(0)], Lod_1: [levelName(1)], Lod_2: [levelName(2)] };
  const plates = meshes.map((mesh, level) => meshObject(model, levelName(level), mesh));
  if (!blades) return { name, components: [lodReference], children: [collider, ...plates] };

  const bladeObjects = blades.positions.map((position, i) => ({ ...meshObject(model, 'Blade', blades.mesh), name: `Blade_${i}`, position }));
  const bladesComponent = { type: 'ArmourBlades', bladeType: 'Side', rotationSpeed: 900, bladeTransforms: bladeObjects.map((blade) => blade.name) };
  return {
    name,
    components: [bladesComponent, lodReference],
    children: [collider, ...plates, ...bladeObjects, sparkZone('ScrapeRight', blades.positions, 1), sparkZone('ScrapeLeft', blades.positions, -1)],
  };
}

const armourCollider = (id, name) => ({
  name: 'Collider', tag: 'Player', layer: 'Car',
  components: [{ type: 'MeshCollider', mesh: `cars/meshes/parts_${id}/${name}_Collider.mesh`, isConvex: true, friction: 0.1 }],
});

function boundingBoxOf(mesh) {
  const points = mesh.polygons.flatMap((polygon) => polygon.points);
  const valuesOf = (axis) => points.map((point) => point[axis]);
  const min = [0, 1, 2].map((axis) => Math.min(...valuesOf(axis)));
  const max = [0, 1, 2].map((axis) => Math.max(...valuesOf(axis)));
  return new Mesh().box('hull', white, min, max);
}

// Returns the zone beside the blades of one side, in which they throw sparks off whatever they touch.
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

  const { components: [view] } = meshObject(model, 'LED', sillStrip.append(tailStrip).withMirror());
  return { name: 'LED', components: [view, { type: 'LEDStripsOffseter' }] };
}

// Returns an upright strip along a line. Its picture shows a thin light with a halo, and is repeated three times per metre.
// `distanceAt` returns how far along the strip a point is.
function lightStrip(line, distanceAt) {
  const haloHeight = 0.08;
  const mesh = new Mesh();
  line.slice(1).forEach((to, i) => {
    const from = line[i];
    const below = ([x, y, z]) => [x, y - haloHeight, z];
    const above = ([x, y, z]) => [x, y + haloHeight, z];
    const start = distanceAt(from) * 3;
    const end = distanceAt(to) * 3;
    mesh.picture('led', [start, 0, end, 1], below(from), above(from), above(to), below(to));
  });
  return mesh;
}
