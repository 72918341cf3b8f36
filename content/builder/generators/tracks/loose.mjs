import { circle, Mesh } from '../../lib/mesh.mjs';
import { add, colour, scale, shade, yaw } from '../../lib/vector.mjs';
import { bases } from './moving.mjs';
import { banner as grandPrix, poster, posterCount } from './posters.mjs';
import { props } from './props.mjs';

// What flies when a car hits it. Each stands on its origin and looks towards +z. All have one material, whose picture
// is that of the posters, and some a part that shines.

const slot = 'prop';
const [white, black, steel, darkSteel] = ['#F4EFE6', '#24273A', '#9AA1BD', '#3B3F5E'].map(colour);
const [red, orange, yellow, teal, blue, violet, wood] = ['#F0384B', '#FF6B2C', '#FFC93C', '#1CC8B7', '#3F6FD9', '#7A5BE0', '#C98A4B'].map(colour);
const bold = [red, teal, orange, yellow, blue, violet];

// Upright and round: [height, radius, colour from here upwards].
function round(mesh, sides, levels, at = [0, 0]) {
  levels.slice(1).forEach(([top, wide], i) => {
    const [bottom, narrow, look] = levels[i];
    const isLast = i === levels.length - 2;
    mesh.loft(slot, look, [circle(narrow, sides, bottom, at), circle(wide, sides, top, at)], { top: isLast && wide > 0.01 });
  });
  return mesh;
}

function cone() {
  const mesh = new Mesh().box(slot, black, [-0.21, 0, -0.21], [0.21, 0.04, 0.21], { bottom: false });
  return round(mesh, 10, [[0.04, 0.165, orange], [0.28, 0.115, white], [0.42, 0.088, orange], [0.52, 0.068, white], [0.6, 0.052, orange], [0.74, 0.026]]);
}

function pillarCone() {
  return round(new Mesh(), 8, [[0, 0.2, black], [0.06, 0.17, black], [0.07, 0.055, orange], [0.5, 0.055, white], [0.64, 0.055, orange], [0.76, 0.055, white], [0.9, 0.055, orange], [1.02, 0.045]]);
}

// Planks with slanting stripes between two trestles.
function trestle() {
  const mesh = new Mesh();
  for (const [low, high] of [[0.72, 0.98], [0.34, 0.52]]) {
    mesh.box(slot, white, [-0.95, low, -0.025], [0.95, high, 0.025]);
    for (const side of [1, -1])
      for (let x = -0.9; x < 0.7; x += 0.36) {
        const lean = (high - low) * 0.6;
        const quad = [[x + 0.18, low], [x + 0.18 + lean, high], [x + lean, high], [x, low]].map(([u, v]) => [u * side, v, 0.029 * side]);
        mesh.face(slot, red, ...quad);
      }
  }
  for (const x of [-0.72, 0.72]) for (const z of [-0.3, 0.3]) mesh.beam(slot, steel, [x, 0, z], [x, 0.96, z * 0.12], 0.055);
  for (const x of [-0.72, 0.72]) round(mesh, 8, [[0.98, 0.05, black], [1.02, 0.08, yellow], [1.16, 0.075]], [x, 0]);
  return mesh;
}

// Of plastic, filled with water, as they stand in rows along a building site.
function plasticBarrier(random, look = random.pick([red, white])) {
  const end = (x) => [[0.28, 0], [0.28, 0.14], [0.15, 0.42], [0.1, 0.86], [-0.1, 0.86], [-0.15, 0.42], [-0.28, 0.14], [-0.28, 0]].map(([z, y]) => [x, y, z]);
  const [left, right] = [end(-0.72), end(0.72)];
  const mesh = new Mesh();
  for (let i = 0; i < 7; i += 1) mesh.face(slot, i === 3 ? shade(look, 1.1) : look, right[i], right[i + 1], left[i + 1], left[i]);
  mesh.face(slot, shade(look, 0.9), ...[...right].reverse()).face(slot, shade(look, 0.9), ...left);
  for (const side of [1, -1]) for (const x of [-0.36, 0.36]) mesh.face(slot, shade(look, 0.6), ...[[x + 0.14, 0.03], [x + 0.14, 0.13], [x - 0.14, 0.13], [x - 0.14, 0.03]].map(([u, v]) => [u * side, v, 0.285 * side]));
  return mesh;
}

function wheelieBin(random) {
  const look = random.pick(['#2E8F63', '#3F6FD9', '#55597A', '#D9A02E'].map(colour));
  const ring = (half, deep, y) => [[-half, y, -deep], [-half, y, deep], [half, y, deep], [half, y, -deep]];
  const mesh = new Mesh().loft(slot, look, [ring(0.22, 0.24, 0.08), ring(0.29, 0.33, 0.98)], { bottom: true });
  mesh.loft(slot, shade(look, 0.75), [ring(0.32, 0.36, 0.98), ring(0.31, 0.35, 1.03), ring(0.2, 0.22, 1.1)], { bottom: true });
  mesh.beam(slot, black, [-0.26, 0.95, -0.41], [0.26, 0.95, -0.41], 0.045);
  for (const x of [-0.25, 0.25]) mesh.append(new Mesh().turned(slot, black, [[0.035, 0], [0.035, 0.11], [-0.035, 0.11], [-0.035, 0]], 10).moved([x, 0.11, -0.24]));
  return mesh.face(slot, white, [0.13, 0.55, 0.293], [0.13, 0.75, 0.315], [-0.13, 0.75, 0.315], [-0.13, 0.55, 0.293]);
}

function streetBin() {
  const mesh = round(new Mesh(), 12, [[0, 0.24, darkSteel], [0.08, 0.27, teal], [0.62, 0.29, white], [0.7, 0.29, teal], [0.78, 0.29, black], [0.79, 0.2]]);
  for (const x of [-0.23, 0.23]) mesh.beam(slot, darkSteel, [x, 0.78, 0], [x, 1, 0], 0.04);
  return round(mesh, 12, [[0.98, 0.31, darkSteel], [1.04, 0.28, darkSteel], [1.1, 0.08]]);
}

function postBox() {
  const mesh = round(new Mesh(), 14, [[0, 0.27, black], [0.16, 0.25, red], [1.22, 0.25, red], [1.26, 0.3, red], [1.33, 0.3, red], [1.42, 0.2, red], [1.46, 0.06]]);
  mesh.box(slot, black, [-0.13, 1.08, 0.2], [0.13, 1.13, 0.256]);
  return mesh.box(slot, white, [-0.11, 0.74, 0.2], [0.11, 0.96, 0.254]).box(slot, yellow, [-0.06, 0.52, 0.2], [0.06, 0.56, 0.262]);
}

// Boards around a frame.
function crate(random, size) {
  const look = shade(wood, random.between(0.88, 1.12));
  const half = size / 2;
  const corner = (x, y, z) => [x * half, half + y * half, z * half];
  const side = new Mesh().inset([slot, look], [slot, shade(look, 0.72)], size * 0.11, size * 0.035, corner(1, -1, 1), corner(1, 1, 1), corner(-1, 1, 1), corner(-1, -1, 1));
  side.face(slot, look, ...[[0.62, -0.79], [0.79, -0.62], [-0.62, 0.79], [-0.79, 0.62]].map(([x, y]) => corner(x, y, 0.965)));
  const mesh = new Mesh();
  for (let turn = 0; turn < 4; turn += 1) mesh.append(side.standing([0, 0, 0], turn * 90));
  const lid = [corner(-1, 1, -1), corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1)];
  return mesh.inset([slot, look], [slot, shade(look, 0.8)], size * 0.11, size * 0.03, ...lid).face(slot, shade(look, 0.7), corner(-1, -1, -1), corner(1, -1, -1), corner(1, -1, 1), corner(-1, -1, 1));
}

function umbrella(random) {
  const [first, second] = [random.pick(bold), white];
  const mesh = round(new Mesh(), 8, [[0, 0.24, darkSteel], [0.07, 0.22, darkSteel], [0.08, 0.028, white], [2.42, 0.024]]);
  const [rim, shoulder, tip] = [circle(1.35, 8, 1.95), circle(0.8, 8, 2.28), [0, 2.46, 0]];
  rim.forEach((point, i) => {
    const [next, look] = [(i + 1) % 8, i % 2 ? first : second];
    const hem = [rim[next], point].map(([x, y, z]) => [x, y - 0.15, z]);
    mesh.faceBoth(slot, look, rim[next], shoulder[next], shoulder[i], point).faceBoth(slot, look, shoulder[next], tip, shoulder[i]).faceBoth(slot, shade(look, 0.88), hem[0], rim[next], point, hem[1]);
  });
  return mesh;
}

// A board of two faces, as it stands before a shop.
function signBoard(random) {
  const mesh = new Mesh();
  const first = random.integer(0, posterCount - 1);
  [0, 180].forEach((turn, i) => {
    const at = (x, y, out = 0) => yaw([x, y, 0.34 - y * 0.29 + out], turn);
    mesh.face(slot, darkSteel, at(0.5, 0.02), at(0.5, 1.12), at(-0.5, 1.12), at(-0.5, 0.02)).face(slot, black, at(-0.5, 0.02, -0.02), at(-0.5, 1.12, -0.02), at(0.5, 1.12, -0.02), at(0.5, 0.02, -0.02));
    mesh.picture(slot, poster((first + i) % posterCount), at(0.45, 0.46, 0.008), at(0.45, 0.92, 0.008), at(-0.45, 0.92, 0.008), at(-0.45, 0.46, 0.008));
    mesh.face(slot, yellow, at(0.45, 0.16, 0.008), at(0.45, 0.38, 0.008), at(-0.45, 0.38, 0.008), at(-0.45, 0.16, 0.008));
  });
  return mesh;
}

function ball(random) {
  const [radius, sides, levels] = [0.34, 12, 6];
  const looks = [random.pick([red, orange]), white, blue, yellow, teal, white];
  const at = (side, level) => {
    const [turn, rise] = [(side / sides) * Math.PI * 2, (level / levels) * Math.PI];
    return [Math.sin(turn) * Math.sin(rise) * radius, radius - Math.cos(rise) * radius, Math.cos(turn) * Math.sin(rise) * radius];
  };
  const mesh = new Mesh();
  for (let side = 0; side < sides; side += 1)
    for (let level = 0; level < levels; level += 1) {
      const quad = [at(side + 1, level), at(side + 1, level + 1), at(side, level + 1), at(side, level)];
      mesh.face(slot, looks[(side >> 1) % looks.length], ...(level === 0 ? quad.slice(0, 3) : level === levels - 1 ? [quad[0], quad[1], quad[3]] : quad));
    }
  return mesh;
}

// A swimming ring that leans back a little.
function tube(random) {
  const [look, wide, thick, sides] = [random.pick([orange, teal, violet]), 0.42, 0.14, 14];
  const at = (i, k) => {
    const [turn, around] = [(i / sides) * Math.PI * 2, (k / 6) * Math.PI * 2];
    const out = wide + Math.cos(around) * thick;
    return [Math.sin(turn) * out, Math.cos(turn) * out + wide + thick, Math.sin(around) * thick];
  };
  const mesh = new Mesh();
  for (let i = 0; i < sides; i += 1) for (let k = 0; k < 6; k += 1) mesh.face(slot, i % 4 < 2 ? look : white, at(i, k), at(i, k + 1), at(i + 1, k + 1), at(i + 1, k));
  return mesh;
}

function chair(random) {
  const look = random.pick(bold);
  const mesh = new Mesh().box(slot, look, [-0.23, 0.43, -0.22], [0.23, 0.47, 0.24]);
  for (const [low, high] of [[0.6, 0.7], [0.76, 0.9]]) mesh.box(slot, look, [-0.22, low, -0.25], [0.22, high, -0.22]);
  for (const x of [-0.2, 0.2]) mesh.beam(slot, white, [x * 1.1, 0, 0.24], [x, 0.45, 0.2], 0.035).beam(slot, white, [x * 1.1, 0, -0.28], [x, 0.92, -0.24], 0.035);
  return mesh;
}

function deckChair(random) {
  const look = random.pick(bold);
  const mesh = new Mesh();
  const cloth = [[0.2, 0.62], [0.26, 0.3], [0.42, -0.1], [0.98, -0.62]]; // height and how far to the front
  const half = 0.27;
  for (let i = 0; i + 1 < cloth.length; i += 1) {
    const [[y, z], [nextY, nextZ]] = [cloth[i], cloth[i + 1]];
    for (let k = 0; k < 3; k += 1) {
      const [from, to] = [-half + k * half * 2 / 3, -half + (k + 1) * half * 2 / 3];
      mesh.faceBoth(slot, k === 1 ? white : look, [to, y, z], [to, nextY, nextZ], [from, nextY, nextZ], [from, y, z]);
    }
  }
  for (const x of [-0.3, 0.3]) mesh.beam(slot, wood, [x, 0, 0.5], [x, 1, -0.64], 0.045).beam(slot, wood, [x, 0, -0.5], [x, 0.6, 0.42], 0.045);
  return mesh;
}

// It sticks in the sand.
function surfBoard(random) {
  const [look, stripe] = [random.pick(bold), white];
  const shape = [[0, 0.17], [0.3, 0.24], [0.9, 0.28], [1.4, 0.25], [1.8, 0.15], [2.02, 0.02]];
  const mesh = new Mesh();
  const at = (i, x, z) => [shape[i][1] * x, shape[i][0], z * (i === shape.length - 1 ? 0.2 : 1) - shape[i][0] * 0.08];
  for (let i = 0; i + 1 < shape.length; i += 1)
    for (const side of [1, -1])
      for (const [from, to, paint] of [[-1, -0.2, look], [-0.2, 0.2, stripe], [0.2, 1, look]]) {
        const quad = [at(i, to * side, 0), at(i + 1, to * side, 0), at(i + 1, from * side, 0), at(i, from * side, 0)];
        const bulge = (x) => 0.045 * side * (Math.abs(x) > 0.9 ? 0 : 1);
        mesh.face(slot, paint, ...quad.map(([x, y, z], k) => [x, y, z + bulge(k < 2 ? to : from)]));
      }
  return mesh;
}

function banner(random) {
  const mesh = new Mesh();
  const picture = random.chance(0.4) ? grandPrix : poster(random.integer(0, posterCount - 1));
  const isLong = picture === grandPrix;
  const [half, low, high] = isLong ? [2.6, 0.55, 1.2] : [1.5, 0.35, 1.85];
  for (const x of [-half, half]) mesh.beam(slot, white, [x, 0, 0], [x, high + 0.15, 0], 0.07).box(slot, darkSteel, [x - 0.16, 0, -0.28], [x + 0.16, 0.06, 0.28], { bottom: false });
  for (const side of [1, -1]) mesh.picture(slot, picture, ...[[half, low], [half, high], [-half, high], [-half, low]].map(([x, y]) => [x * side, y, 0.02 * side]));
  return mesh;
}

// A white tank in a cage, on a pallet.
function waterTank() {
  const mesh = new Mesh().box(slot, wood, [-0.6, 0.1, -0.5], [0.6, 0.15, 0.5]);
  for (const x of [-0.5, 0, 0.5]) mesh.box(slot, shade(wood, 0.7), [x - 0.08, 0, -0.5], [x + 0.08, 0.1, 0.5], { bottom: false, top: false });
  const ring = (half, deep, y) => [[-half, y, -deep], [-half, y, deep], [half, y, deep], [half, y, -deep]];
  mesh.loft(slot, colour('#D7EEF5'), [ring(0.55, 0.45, 0.15), ring(0.55, 0.45, 0.72)], { top: false }).loft(slot, white, [ring(0.55, 0.45, 0.72), ring(0.55, 0.45, 1.06), ring(0.48, 0.38, 1.12)]);
  round(mesh, 8, [[1.12, 0.12, blue], [1.18, 0.12]]);
  for (const y of [0.34, 0.62, 0.9]) for (const z of [-0.48, 0.48]) mesh.beam(slot, steel, [-0.58, y, z], [0.58, y, z], 0.03);
  for (const y of [0.34, 0.62, 0.9]) for (const x of [-0.58, 0.58]) mesh.beam(slot, steel, [x, y, -0.48], [x, y, 0.48], 0.03);
  for (const x of [-0.58, -0.2, 0.2, 0.58]) for (const z of [-0.48, 0.48]) mesh.beam(slot, steel, [x, 0.15, z], [x, 1.1, z], 0.03);
  return mesh;
}

function oilCan(random) {
  const look = random.pick([red, blue, teal, yellow, colour('#55597A')]);
  const rib = shade(look, 0.7);
  const mesh = round(new Mesh(), 14, [[0, 0.3, rib], [0.03, 0.29, look], [0.27, 0.29, rib], [0.29, 0.305, rib], [0.31, 0.29, white], [0.56, 0.29, rib], [0.58, 0.305, rib], [0.6, 0.29, look], [0.85, 0.29, rib], [0.88, 0.3, rib], [0.881, 0.27, look], [0.86, 0.26]]);
  return round(mesh, 6, [[0.86, 0.035, black], [0.885, 0.035]], [0.14, 0.05]);
}

// A prop of the scenery as one that flies.
function unfastened(mesh) {
  mesh.polygons = mesh.polygons.map((polygon) => (polygon.slot === 'building' ? { ...polygon, slot } : polygon));
  return mesh;
}

function trafficSignal() {
  const mesh = round(new Mesh(), 8, [[0, 0.16, darkSteel], [0.3, 0.15, darkSteel], [0.34, 0.065, darkSteel], [3.3, 0.055]]);
  mesh.box(slot, black, [-0.2, 2.3, 0.06], [0.2, 3.36, 0.3]);
  for (const side of [1, -1]) mesh.face(slot, white, ...[[0.25, 2.25], [0.25, 3.41], [-0.25, 3.41], [-0.25, 2.25]].map(([x, y]) => [x * side, y, 0.06 + 0.01 * side]));
  [[3.18, red], [2.83, yellow], [2.48, colour('#35F08A')]].forEach(([y, look], i) => {
    const lens = circle(0.12, 10).map(([x, , z]) => [x, y + z, 0.31]).reverse();
    mesh.face(i === 2 ? 'light' : slot, i === 2 ? look : shade(look, 0.45), ...lens);
    mesh.box(slot, black, [-0.15, y + 0.11, 0.3], [0.15, y + 0.14, 0.46]);
  });
  return mesh.box(slot, yellow, [-0.08, 1.05, 0.04], [0.08, 1.3, 0.14]);
}

function popperTube() {
  const barrel = round(new Mesh(), 10, [[0, 0.13, violet], [0.24, 0.14, yellow], [0.32, 0.14, violet], [0.6, 0.16, yellow], [0.68, 0.175, yellow], [0.681, 0.13, black], [0.5, 0.1]]);
  return barrel.placed(([x, y, z]) => [x, 0.24 + y * 0.92 - z * 0.38, y * 0.38 + z * 0.92]);
}
function popperStand() {
  const mesh = new Mesh().box(slot, darkSteel, [-0.3, 0, -0.25], [0.3, 0.08, 0.25], { bottom: false });
  for (const x of [-0.2, 0.2]) mesh.beam(slot, steel, [x, 0.08, 0], [x, 0.5, 0.05], 0.05);
  return mesh;
}
function popperRibbons(random) {
  const mesh = new Mesh();
  for (let i = 0; i < 14; i += 1) {
    const way = yaw([0, 1, 0.35], random.between(0, 360)), look = bold[i % bold.length];
    let at = [0, 0.86, 0.27];
    for (let k = 0; k < 4; k += 1) {
      const next = add(at, add(scale(way, 0.13), [random.between(-0.06, 0.06), -0.045 * k, random.between(-0.06, 0.06)]));
      mesh.faceBoth(slot, look, at, next, add(next, [0.035, 0, 0.02]), add(at, [0.035, 0, 0.02]));
      at = next;
    }
  }
  return mesh;
}

const heavy = ['MetalImpactLight1', 'MetalImpactLight2', 'MetalImpactLight3'];

// `mass` in kg; `isLight`: never stops a car; `looks`: how many of them differ; `sounds`: of a hit, and what is heard
// beneath; `room`: m around it that it needs, `reach`: and from trees and the like; `foot`: m that it is wide where cars
// touch it; `shines`: where its light is. `parts` instead of `make`: it breaks into these, each [shape, its size, place,
// turn].
export const kinds = {
  cone: { room: 0.25, type: 'TrafficCone', make: cone, mass: 9, isLight: true, sounds: [['ConeHit']] },
  pillarCone: { room: 0.25, type: 'PillarCone', make: pillarCone, mass: 8, isLight: true, sounds: [['ConeHit', 'PlasticCanHit']] },
  trestle: { room: 0.7, type: 'RoadBarrier', make: trestle, mass: 12, isLight: true, sounds: [['RoadBarrier', 'WoodImpact2']] },
  plasticBarrier: { room: 0.7, type: 'RoadBarrier', make: plasticBarrier, looks: 2, mass: 40, sounds: [['RoadBarrier'], ['PlasticCanHit']] },
  wheelieBin: { room: 0.35, type: 'TrashBin', make: wheelieBin, looks: 3, mass: 14, isLight: true, sounds: [['PlasticCanHit', 'BoxHit']] },
  streetBin: { type: 'TrashBin', make: streetBin, mass: 25, sounds: [['IronHit'], ['PlasticCanHit']] },
  postBox: { type: 'PostBox', make: postBox, mass: 60, sounds: [['IronHit'], heavy] },
  crates: {
    room: 0.9, type: 'Crate', looks: 2, mass: 9, isLight: true, sounds: [['WoodImpact1', 'WoodImpact2', 'WoodImpact3'], ['Box']],
    parts: [[crate, 0.8, [-0.43, 0, 0], 4], [crate, 0.8, [0.42, 0, 0.04], -7], [crate, 0.66, [-0.03, 0.8, 0], 18]],
  },
  umbrella: { foot: 0.5, reach: 1.7, type: 'Umbrella', make: umbrella, looks: 3, mass: 7, isLight: true, sounds: [['BannerHit1', 'BannerHit2']] },
  signBoard: { type: 'SighBoard', make: signBoard, looks: 3, mass: 9, isLight: true, sounds: [['WoodImpact1', 'BoxHit']] },
  ball: { room: 0.35, type: 'Ball', make: ball, looks: 2, mass: 5, isLight: true, isRound: true, sounds: [['BallImpact']] },
  tube: { type: 'Tube', make: tube, looks: 2, mass: 5, isLight: true, sounds: [['SoftImpact2', 'BallImpact']] },
  chair: { room: 0.4, type: 'Chair', make: chair, looks: 2, mass: 5, isLight: true, sounds: [['PlasticCanHit', 'WoodImpact3']] },
  deckChair: { room: 0.45, type: 'Chair', make: deckChair, looks: 2, mass: 6, isLight: true, sounds: [['WoodImpact2', 'WoodImpact3']] },
  surfBoard: { room: 0.35, type: 'SurfBoat', make: surfBoard, looks: 3, mass: 6, isLight: true, sounds: [['SoftImpact2', 'WoodImpact1']] },
  banner: { room: 1.6, type: 'Banner', make: banner, looks: 4, mass: 8, isLight: true, sounds: [['BannerHit1', 'BannerHit2']] },
  waterTank: { room: 0.7, type: 'WaterTank', make: waterTank, mass: 70, sounds: [['PlasticCanHit'], heavy] },
  oilCan: { room: 0.33, type: 'OilCan', make: oilCan, looks: 3, mass: 16, isLight: true, sounds: [['OilCanHit'], heavy] },
  lamp: { room: 0.4, type: 'StreetLamp', make: () => unfastened(props.lamp()), mass: 80, foot: 0.3, shines: [0, 7.4, 2.5], sounds: [['IronHit'], ['TrafficLightsHit']] },
  desertLamp: { room: 0.4, type: 'StreetLamp', make: () => unfastened(bases.desertLamp()), mass: 80, foot: 0.3, sounds: [['WoodImpact1'], ['TrafficLightsHit']] },
  tree: { room: 1, type: 'Any', make: (random) => unfastened(props.tree(random)), looks: 8, mass: 120, foot: 0.3, sounds: [['WoodImpact1', 'WoodImpact2'], ['SoftImpact2']] },
  palm: { room: 1, type: 'Any', make: (random) => unfastened(props.palm(random)), looks: 6, mass: 120, foot: 0.3, sounds: [['WoodImpact1', 'WoodImpact2'], ['SoftImpact2']] },
  flag: { room: 0.4, type: 'Banner', make: (random) => unfastened(props.flag(random)), looks: 4, mass: 8, isLight: true, foot: 0.3, sounds: [['BannerHit1', 'BannerHit2']] },
  trafficSignal: { type: 'TrafficSignal', make: trafficSignal, mass: 50, foot: 0.4, sounds: [['TrafficLightsHit'], heavy] },
  popper: {
    type: 'CelebrationPoppers', mass: 8, isLight: true, sounds: [['PlasticCanHit', 'BoxHit']],
    parts: [[popperRibbons, 0, [0, 0, 0], 0], [popperTube, 0, [0, 0, 0], 0], [popperStand, 0, [0, 0, 0], 0]],
  },
};
