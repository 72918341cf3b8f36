import { Mesh } from '../../lib/mesh.mjs';
import { colour, Random, shade } from '../../lib/vector.mjs';
import { kinds } from './loose.mjs';
import { whiteSpot } from './posters.mjs';

// Makes tracks/loose/KIND_LOOK.json from the kinds: what is seen of it, what is touched, how it flies and sounds.

const materials = (mesh) => Object.fromEntries(mesh.slots().map((slot) => [slot, slot === 'prop' ? 'tracks/materials/prop.json' : `tracks/materials/${slot}.json`]));
const round = (value) => Math.round(value * 1000) / 1000;

function boxOf(mesh) {
  const points = mesh.polygons.flatMap((polygon) => polygon.points);
  const [low, high] = [Math.min, Math.max].map((end) => [0, 1, 2].map((axis) => end(...points.map((point) => point[axis]))));
  return { centre: low.map((value, axis) => round((value + high[axis]) / 2)), size: low.map((value, axis) => round(high[axis] - value)) };
}

// At night: a glow around the lamp, and its light in the air below.
function lightOf([x, y, z], write) {
  const warm = colour('#FFB765');
  const glow = (half, top, bottom, strength) => {
    const mesh = new Mesh();
    for (const [dx, dz] of [[1, 0], [0, 1]]) mesh.picture('light', [0, 0, 1, 1], ...[[-half, bottom], [-half, top], [half, top], [half, bottom]].map(([out, up]) => [x + out * dx, y + up, z + out * dz]));
    return mesh.coloured(() => shade(warm, strength));
  };
  const view = (name, mesh) => {
    write(`tracks/loose/${name}.mesh`, mesh.toFile());
    return [{ type: 'MeshView', mesh: `tracks/loose/${name}.mesh`, materials: { light: 'materials/glow.json' }, isStatic: true, castsShadows: false }];
  };
  return { name: 'Light', active: false, components: view('glow', glow(1.1, 1.1, -1.1, 0.9)), children: [{ name: 'Shine', components: view('shine', glow(3.2, 1.5, -7.4, 0.15)) }] };
}

function partsOf(kind, name, random, write) {
  return kind.parts.map(([make, size, position, turn], i) => {
    const mesh = make(random, size);
    return { mesh, node: { name: `Part_${i}`, position, rotation: [0, turn, 0], components: [viewOf(`${name}_${i}`, mesh, write), { type: 'BoxCollider', enabled: false, ...boxOf(mesh) }] } };
  });
}

function viewOf(name, mesh, write) {
  write(`tracks/loose/${name}.mesh`, mesh.toFile({ crease: 35, uv: () => whiteSpot }));
  return { type: 'MeshView', mesh: `tracks/loose/${name}.mesh`, materials: materials(mesh), isStatic: true };
}

function templateOf(kind, name, write) {
  const random = new Random(name);
  const parts = kind.parts && partsOf(kind, name, random, write);
  const mesh = parts ? new Mesh().append(...parts.map(({ mesh: part, node }) => part.standing(node.position, node.rotation[1]))) : kind.make(random);
  const { centre, size } = boxOf(mesh);
  const [width, height, length] = size;
  if (kind.foot) {
    centre[0] = centre[2] = 0;
    size[0] = size[2] = kind.foot;
  }
  const [primary, secondary = []] = kind.sounds;
  const flying = parts?.map(({ node }) => node.name).slice(kind.type === 'CelebrationPoppers' ? 1 : 0); // whose ribbons vanish
  return {
    name, tag: 'Obstacle',
    components: [
      ...(parts ? [] : [viewOf(name, mesh, write)]),
      kind.isRound ? { type: 'SphereCollider', centre, radius: height / 2, bounce: 0.8, isTrigger: true } : { type: 'BoxCollider', centre, size, friction: 0.4, isTrigger: true },
      { type: 'HitSoundManager', soundPrimary: primary, soundSecondary: secondary, aicarType: 'obstacle' },
      {
        type: 'InteractableObjectsCollisionController', _interactableType: kind.type, rigidbodyMass: kind.mass, isLightWeight: kind.isLight ?? false,
        vehicleWidth: width, vehicleLength: length, vehicleHeight: height,
        ...(parts && { shouldScatter: true, scatteredBoxes: flying, scatterObjects: flying }), ...(kind.shines && { hasEmission: true, emissionLight: 'Light' }),
      },
    ],
    children: [...(parts ? parts.map(({ node }) => node) : []), ...(kind.shines ? [lightOf(kind.shines, write)] : [])],
  };
}

export function buildLoose(write) {
  for (const [name, kind] of Object.entries(kinds))
    for (let look = 1; look <= (kind.looks ?? 1); look += 1) write(`tracks/loose/${name}_${look}.json`, JSON.stringify(templateOf(kind, `${name}_${look}`, write)));
}
