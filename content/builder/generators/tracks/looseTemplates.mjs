// Writes the templates of the loose objects: tracks/loose/KIND_VARIANT.json, and the meshes that they use.
// A template says how the object looks, where cars touch it, how it flies and how a hit sounds. loose.mjs defines the kinds.
import { checkForHoles } from '../../lib/holes.mjs';
import { Mesh } from '../../lib/mesh.mjs';
import { colour, Random, shade } from '../../lib/vector.mjs';
import { looseKinds } from './loose.mjs';
import { whiteSpot } from './posters.mjs';
import { roundToThousandths } from './units.mjs';

// Writes the templates and meshes of all kinds and variants.
export function writeLooseObjects(write) {
  for (const [kindName, kind] of Object.entries(looseKinds)) {
    const variantCount = kind.variants ?? 1;
    for (let variant = 1; variant <= variantCount; variant += 1) writeLooseObject(kind, `${kindName}_${variant}`, write);
  }
}

// Writes the template and the meshes of one object. Random choices depend only on `name`.
function writeLooseObject(kind, name, write) {
  const random = new Random(name);
  const writeBody = kind.parts ? writeBreakableBody : writeWholeBody;
  const { mesh, components, children, scatterSettings } = writeBody(kind, name, random, write);
  checkForHoles(`the loose object ${name}`, mesh);
  const box = boundingBoxOf(mesh);
  const template = {
    name,
    tag: 'Obstacle',
    components: [
      ...components,
      colliderComponentOf(kind, box),
      { type: 'HitSoundManager', soundPrimary: kind.sounds, soundSecondary: kind.secondarySounds ?? [], aicarType: 'obstacle' },
      collisionControllerOf(kind, box, scatterSettings),
    ],
    children: kind.lightPosition ? [...children, writeLight(kind.lightPosition, write)] : children,
  };
  write(`tracks/loose/${name}.json`, JSON.stringify(template));
}

// Returns the component that makes the object fly away when a car hits it.
function collisionControllerOf({ type, mass, isLight = false, lightPosition }, box, scatterSettings) {
  const [width, height, length] = box.size;
  const lightSettings = lightPosition ? { hasEmission: true, emissionLight: 'Light' } : {};
  return {
    type: 'InteractableObjectsCollisionController',
    _interactableType: type,
    rigidbodyMass: mass,
    isLightWeight: isLight,
    vehicleWidth: width,
    vehicleLength: length,
    vehicleHeight: height,
    ...scatterSettings,
    ...lightSettings,
  };
}

// ---- The visible body ----
// Both functions write the meshes of a body. They return its whole shape as `mesh`, and what its template needs: the components and
// children that draw it, and the settings for a body that breaks.

// Writes the body of an object that stays in one piece.
function writeWholeBody(kind, name, random, write) {
  const mesh = kind.makeMesh(random);
  return { mesh, components: [writeMeshView(name, mesh, write)], children: [], scatterSettings: {} };
}

// Writes the body of an object that breaks into parts when it is hit.
function writeBreakableBody(kind, name, random, write) {
  const parts = kind.parts.map((part, i) => writePart(part, i, name, random, write));
  const placedMeshes = parts.map(({ mesh, node }) => mesh.placedAt(node.position, node.rotation[1]));
  const nodes = parts.map(({ node }) => node);
  return { mesh: new Mesh().append(...placedMeshes), components: [], children: nodes, scatterSettings: scatterSettingsOf(kind, nodes) };
}

// Writes the mesh of a part. Returns the mesh, and the part's node in the template.
function writePart({ makeMesh, size, position, turn }, i, name, random, write) {
  const mesh = makeMesh(random, size);
  const view = writeMeshView(`${name}_${i}`, mesh, write);
  const collider = { type: 'BoxCollider', enabled: false, ...boundingBoxOf(mesh) };
  return { mesh, node: { name: `Part_${i}`, position, rotation: [0, turn, 0], components: [view, collider] } };
}

// Returns the settings for the parts that fly away when the object is hit. The ribbons of a party popper, its first part, don't fly:
// the game removes them.
function scatterSettingsOf(kind, partNodes) {
  const names = partNodes.map((node) => node.name);
  const flyingParts = kind.type === 'CelebrationPoppers' ? names.slice(1) : names;
  return { shouldScatter: true, scatteredBoxes: flyingParts, scatterObjects: flyingParts };
}

// ---- Colliders ----

// Returns the smallest box around a mesh, in metres.
function boundingBoxOf(mesh) {
  const points = mesh.polygons.flatMap((polygon) => polygon.points);
  const ranges = [0, 1, 2].map((axis) => { // along x, y and z
    const coordinates = points.map((point) => point[axis]);
    return { low: Math.min(...coordinates), high: Math.max(...coordinates) };
  });
  return {
    centre: ranges.map(({ low, high }) => roundToThousandths((low + high) / 2)),
    size: ranges.map(({ low, high }) => roundToThousandths(high - low)),
  };
}

// Returns the collider of an object. `centre` and `size` are those of the box around its mesh.
function colliderComponentOf({ isRound, footWidth }, { centre, size }) {
  const height = size[1];
  if (isRound) return { type: 'SphereCollider', centre, radius: height / 2, bounce: 0.8, isTrigger: true };
  const box = footWidth ? { centre: [0, centre[1], 0], size: [footWidth, height, footWidth] } : { centre, size };
  return { type: 'BoxCollider', ...box, friction: 0.4, isTrigger: true };
}

// ---- What is drawn ----

// Writes a mesh and returns the component that draws it.
function writeMeshView(name, mesh, write) {
  write(`tracks/loose/${name}.mesh`, mesh.toFile({ crease: 35, uv: () => whiteSpot }));
  const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`]));
  return { type: 'MeshView', mesh: `tracks/loose/${name}.mesh`, materials, isStatic: true };
}

// Writes the light of a lamp, and returns its node. The game switches it on at night. It consists of a small bright glow around the
// lamp, and a large faint glow that reaches down to the ground.
function writeLight(position, write) {
  const glowAroundLamp = makeGlowMesh(position, { halfWidth: 1.1, top: 1.1, bottom: -1.1, brightness: 0.9 });
  const glowToGround = makeGlowMesh(position, { halfWidth: 3.2, top: 1.5, bottom: -7.4, brightness: 0.15 });
  return {
    name: 'Light',
    active: false,
    components: [writeGlowView('glow', glowAroundLamp, write)],
    children: [{ name: 'Shine', components: [writeGlowView('shine', glowToGround, write)] }],
  };
}

// Writes the mesh of a glow and returns the component that draws it.
function writeGlowView(name, mesh, write) {
  const file = `tracks/loose/${name}.mesh`;
  write(file, mesh.toFile());
  return { type: 'MeshView', mesh: file, materials: { light: 'materials/glow.json' }, isStatic: true, castsShadows: false };
}

// Makes a glow of two upright pictures that cross each other at the lamp. `top` and `bottom` are metres above the lamp.
function makeGlowMesh([x, y, z], { halfWidth, top, bottom, brightness }) {
  const mesh = new Mesh();
  const wholePicture = [0, 0, 1, 1];
  const corners = [[-halfWidth, bottom], [-halfWidth, top], [halfWidth, top], [halfWidth, bottom]]; // [along the picture, up]
  mesh.addTexturedFace('light', wholePicture, ...corners.map(([along, up]) => [x + along, y + up, z])); // picture along the x axis
  mesh.addTexturedFace('light', wholePicture, ...corners.map(([along, up]) => [x, y + up, z + along])); // picture along the z axis
  return mesh.coloured(() => shade(colour('#FFB765'), brightness));
}
