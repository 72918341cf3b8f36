// Writes the templates of the loose objects: tracks/loose/KIND_VARIANT.json, and the meshes that they use.
// A template says how the object looks, where cars touch it, how it flies and how a hit sounds. loose.mjs defines the kinds.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, Random, shade } from '../../lib/vector.mjs';
import { kinds } from './loose.mjs';
import { whiteSpot } from './posters.mjs';

// Writes the templates of all kinds and variants.
export function buildLoose(write) {
  for (const [kindName, kind] of Object.entries(kinds)) {
    const variantCount = kind.variants ?? 1;
    for (let variant = 1; variant <= variantCount; variant += 1) {
      const name = `${kindName}_${variant}`;
      write(`tracks/loose/${name}.json`, JSON.stringify(templateOf(kind, name, write)));
    }
  }
}

// Returns the template of an object. Random choices depend only on `name`.
function templateOf(kind, name, write) {
  const random = new Random(name);
  const parts = kind.parts?.map((part, i) => buildPart(part, i, name, random, write));
  const mesh = parts ? joinedMesh(parts) : kind.make(random);
  const box = boxAround(mesh);
  const [width, height, length] = box.size;
  return {
    name,
    tag: 'Obstacle',
    components: [
      ...(parts ? [] : [buildView(name, mesh, write)]),
      colliderOf(kind, box),
      { type: 'HitSoundManager', soundPrimary: kind.sounds, soundSecondary: kind.secondarySounds ?? [], aicarType: 'obstacle' },
      {
        type: 'InteractableObjectsCollisionController',
        _interactableType: kind.type,
        rigidbodyMass: kind.mass,
        isLightWeight: kind.isLight ?? false,
        vehicleWidth: width,
        vehicleLength: length,
        vehicleHeight: height,
        ...(parts && scatteringOf(kind, parts)),
        ...(kind.lightPosition && { hasEmission: true, emissionLight: 'Light' }),
      },
    ],
    children: [
      ...(parts ? parts.map(({ node }) => node) : []),
      ...(kind.lightPosition ? [buildLight(kind.lightPosition, write)] : []),
    ],
  };
}

// ---- Parts of an object that breaks ----

// Writes the mesh of a part. Returns the mesh, and the part's node in the template.
function buildPart({ make, size, position, turn }, i, name, random, write) {
  const mesh = make(random, size);
  const view = buildView(`${name}_${i}`, mesh, write);
  const collider = { type: 'BoxCollider', enabled: false, ...boxAround(mesh) };
  return { mesh, node: { name: `Part_${i}`, position, rotation: [0, turn, 0], components: [view, collider] } };
}

// Returns one mesh with all parts at their positions.
function joinedMesh(parts) {
  const placedParts = parts.map(({ mesh, node }) => mesh.placedAt(node.position, node.rotation[1]));
  return new Mesh().append(...placedParts);
}

// Returns the settings for the parts that fly away when the object is hit. The ribbons of a party popper, its first part, don't fly:
// the game removes them.
function scatteringOf(kind, parts) {
  const names = parts.map(({ node }) => node.name);
  const flyingParts = kind.type === 'CelebrationPoppers' ? names.slice(1) : names;
  return { shouldScatter: true, scatteredBoxes: flyingParts, scatterObjects: flyingParts };
}

// ---- Colliders ----

const roundToMillimetres = (value) => Math.round(value * 1000) / 1000;

// Returns the smallest box around a mesh, in metres.
function boxAround(mesh) {
  const points = mesh.polygons.flatMap((polygon) => polygon.points);
  const axes = [0, 1, 2];
  const low = axes.map((axis) => Math.min(...points.map((point) => point[axis])));
  const high = axes.map((axis) => Math.max(...points.map((point) => point[axis])));
  return {
    centre: axes.map((axis) => roundToMillimetres((low[axis] + high[axis]) / 2)),
    size: axes.map((axis) => roundToMillimetres(high[axis] - low[axis])),
  };
}

// Returns the collider of an object. `centre` and `size` are those of the box around its mesh.
function colliderOf({ isRound, footWidth }, { centre, size }) {
  if (isRound) return { type: 'SphereCollider', centre, radius: size[1] / 2, bounce: 0.8, isTrigger: true };
  const foot = footWidth && { centre: [0, centre[1], 0], size: [footWidth, size[1], footWidth] };
  return { type: 'BoxCollider', ...(foot ?? { centre, size }), friction: 0.4, isTrigger: true };
}

// ---- What is drawn ----

// Writes a mesh and returns the component that draws it.
function buildView(name, mesh, write) {
  write(`tracks/loose/${name}.mesh`, mesh.toFile({ crease: 35, uv: () => whiteSpot }));
  const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`]));
  return { type: 'MeshView', mesh: `tracks/loose/${name}.mesh`, materials, isStatic: true };
}

// Writes the light of a lamp, and returns its node. The game switches it on at night. It consists of a small bright glow around the
// lamp, and a large faint glow that reaches down to the ground.
function buildLight(position, write) {
  const view = (name, glow) => {
    write(`tracks/loose/${name}.mesh`, glowMesh(position, glow).toFile());
    return { type: 'MeshView', mesh: `tracks/loose/${name}.mesh`, materials: { light: 'materials/glow.json' }, isStatic: true, castsShadows: false };
  };
  return {
    name: 'Light',
    active: false,
    components: [view('glow', { halfWidth: 1.1, top: 1.1, bottom: -1.1, brightness: 0.9 })],
    children: [{ name: 'Shine', components: [view('shine', { halfWidth: 3.2, top: 1.5, bottom: -7.4, brightness: 0.15 })] }],
  };
}

// Makes a glow of two upright pictures that cross each other at the lamp. `top` and `bottom` are metres above the lamp.
function glowMesh([x, y, z], { halfWidth, top, bottom, brightness }) {
  const mesh = new Mesh();
  const wholePicture = [0, 0, 1, 1];
  const corners = [[-halfWidth, bottom], [-halfWidth, top], [halfWidth, top], [halfWidth, bottom]];
  for (const [directionX, directionZ] of [[1, 0], [0, 1]])
    mesh.addTexturedFace('light', wholePicture, ...corners.map(([out, up]) => [x + out * directionX, y + up, z + out * directionZ]));
  return mesh.coloured(() => shade(colour('#FFB765'), brightness));
}
