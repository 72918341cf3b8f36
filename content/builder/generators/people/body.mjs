import { Mesh } from '../../lib/mesh.mjs';
import { along, colour, mix, scale, shade } from '../../lib/vector.mjs';

// The limbs of a person as meshes, each in its own frame (see skeleton.mjs). Their ends are round and reach into one
// another, so that joints stay closed however they bend.

const headSize = 1.16; // faces are read from a passing car
const dark = colour('#22202B'), white = colour('#F7F2EA');

// A ring of a limb: [height, half width, half depth, forward, look of what lies between it and the one below].
const ringOf = ([y, width, depth, z = 0], sides) => Array.from({ length: sides }, (_, i) => {
  const angle = ((i + 0.5) / sides) * Math.PI * 2;
  return [Math.sin(angle) * width, y, z + Math.cos(angle) * depth];
});
// Through rings from below to above; `keeps` leaves faces out by their middle.
function tube(mesh, look, rings, { sides = 8, closed = true, keeps = () => true } = {}) {
  const points = rings.map((ring) => ringOf(ring, sides));
  for (let level = 0; level + 1 < rings.length; level += 1)
    for (let i = 0; i < sides; i += 1) {
      const next = (i + 1) % sides;
      const face = [points[level][next], points[level + 1][next], points[level + 1][i], points[level][i]];
      if (keeps(face.reduce((sum, point) => sum.map((value, axis) => value + point[axis] / 4), [0, 0, 0]))) mesh.face('body', rings[level + 1][4] ?? look, ...face);
    }
  if (closed) mesh.face('body', rings.at(-1)[4] ?? look, ...points.at(-1)).face('body', rings[1][4] ?? look, ...[...points[0]].reverse());
  return mesh;
}

function hipsOf({ isWoman, bottom, top }) {
  const cloth = colour(bottom.colour), wide = isWoman ? 1.06 : 1;
  const mesh = tube(new Mesh(), cloth, [
    [-0.11, 0.07, 0.07, 0], [-0.05, 0.155 * wide, 0.105, -0.005], [0.03, 0.165 * wide, 0.115, -0.008], [0.1, 0.145 * wide, 0.1, 0], [0.17, 0.12, 0.085, 0, colour(top.colour)]]);
  if (/skirt|dress/.test(bottom.kind)) tube(mesh, cloth, [[-0.13, 0.205, 0.158, 0], [0.0, 0.188, 0.13, 0], [0.12, 0.145, 0.102, 0]], { closed: false });
  if (/shirt|hoodie|jacket/.test(top.kind)) tube(mesh, colour(top.colour), [[-0.02, 0.2 * wide, 0.142, -0.004], [0.08, 0.172 * wide, 0.122, 0], [0.17, 0.14, 0.1, 0]], { closed: false });
  return mesh;
}

function chestOf({ isWoman, skin, top }) {
  const cloth = colour(top.colour), second = colour(top.second ?? top.colour), bare = colour(skin);
  const [across, bust] = isWoman ? [0.92, 0.022] : [1, 0];
  const rings = [
    [-0.05, 0.125, 0.09, 0], [0.04, 0.132 * across, 0.094, 0.002], [0.16, 0.158 * across, 0.108 + bust * 0.4, 0.006 + bust * 0.5],
    [0.25, 0.172 * across, 0.113 + bust, 0.004 + bust * 0.6, top.kind === 'striped' ? second : cloth], [0.34, 0.176 * across, 0.1, 0], [0.395, 0.158 * across, 0.08, -0.004, top.kind === 'tank' ? bare : cloth],
    [0.435, 0.075, 0.064, -0.006, top.kind === 'tank' ? bare : cloth], [0.455, 0.052, 0.054, 0, bare], [0.53, 0.05, 0.052, 0.008, bare]];
  const mesh = tube(new Mesh(), cloth, rings);
  const front = (y) => along(rings.map(([up, , depth, z]) => [up, depth * Math.cos(Math.PI / 8) + z]), y) + 0.004;
  // Worn over or under the rest: from below to above, [height, half width].
  const strip = (look, places, out = 0) => places.slice(1).forEach(([high, wide], i) => {
    const [low, narrow] = places[i];
    mesh.face('body', look, [narrow, low, front(low) + out], [wide, high, front(high) + out], [-wide, high, front(high) + out], [-narrow, low, front(low) + out]);
  });
  if (top.kind === 'jacket') strip(second, [[-0.05, 0.035], [0.04, 0.035], [0.16, 0.038], [0.25, 0.042], [0.34, 0.046], [0.42, 0.05]]);
  if (top.kind === 'hoodie') tube(mesh, shade(cloth, 0.85), [[0.36, 0.11, 0.075, -0.07], [0.43, 0.115, 0.08, -0.075], [0.47, 0.08, 0.05, -0.06]]);
  if (top.kind === 'tank') for (const side of [-1, 1]) mesh.beam('body', cloth, [side * 0.09, 0.33, 0.093], [side * 0.085, 0.43, 0], 0.035).beam('body', cloth, [side * 0.085, 0.43, 0], [side * 0.09, 0.33, -0.093], 0.035);
  if (top.kind === 'suit') {
    strip(white, [[0.16, 0.002], [0.25, 0.018], [0.34, 0.036], [0.42, 0.046]]);
    strip(second, [[0.18, 0.006], [0.25, 0.011], [0.34, 0.012], [0.42, 0.014]], 0.004);
  }
  return mesh;
}

// ---- heads ----

const hairStyles = {
  short: (mesh, look) => cap(mesh, look, [[0.1, 0.074, 0.06, -0.033], [0.19, 0.085, 0.095, -0.006], [0.25, 0.079, 0.091, 0.001], [0.293, 0.047, 0.06, 0.002]], 0.22),
  long: (mesh, look) => cap(mesh, look, [[-0.1, 0.07, 0.03, -0.075], [-0.02, 0.098, 0.06, -0.05], [0.12, 0.098, 0.075, -0.03], [0.2, 0.092, 0.102, -0.008], [0.26, 0.084, 0.098, 0], [0.298, 0.05, 0.06, 0]], 0.212),
  bob: (mesh, look) => cap(mesh, look, [[0.03, 0.09, 0.07, -0.03], [0.12, 0.101, 0.08, -0.025], [0.2, 0.094, 0.102, -0.008], [0.26, 0.086, 0.098, 0], [0.298, 0.05, 0.06, 0]], 0.212),
  tail: (mesh, look) => {
    hairStyles.short(mesh, look);
    tube(mesh, look, [[-0.02, 0.012, 0.012, -0.17], [0.08, 0.034, 0.03, -0.165], [0.19, 0.03, 0.028, -0.135], [0.23, 0.022, 0.022, -0.1]], { sides: 6 });
  },
  bun: (mesh, look) => {
    hairStyles.short(mesh, look);
    tube(mesh, look, [[0.24, 0.02, 0.02, -0.08], [0.27, 0.045, 0.045, -0.08], [0.315, 0.045, 0.045, -0.075], [0.345, 0.02, 0.02, -0.07]], { sides: 6 });
  },
  curly: (mesh, look) => cap(mesh, look, [[0.08, 0.092, 0.07, -0.04], [0.17, 0.111, 0.11, -0.018], [0.255, 0.11, 0.113, -0.006], [0.31, 0.078, 0.08, -0.004], [0.33, 0.036, 0.036, -0.004]], 0.225),
  shaved: (mesh, look) => cap(mesh, look, [[0.13, 0.079, 0.07, -0.026], [0.2, 0.083, 0.096, -0.005], [0.25, 0.077, 0.091, 0], [0.283, 0.045, 0.055, 0]], 0.22),
  none: () => {},
};
// Hair lies round the skull and leaves the face free, up to a height.
const cap = (mesh, look, rings, hairline) => tube(mesh, look, rings, { closed: false, keeps: ([, y, z]) => z < 0.03 || y > hairline }).face('body', look, ...ringOf(rings.at(-1), 8));

const hats = {
  cap(mesh, look) {
    tube(mesh, look, [[0.2, 0.092, 0.106, 0], [0.26, 0.088, 0.1, 0], [0.305, 0.05, 0.06, -0.005]]);
    mesh.faceBoth('body', shade(look, 0.85), [-0.07, 0.212, 0.085], [-0.055, 0.2, 0.175], [0.055, 0.2, 0.175], [0.07, 0.212, 0.085]);
  },
  straw(mesh, look) {
    tube(mesh, look, [[0.215, 0.095, 0.105, 0, dark], [0.24, 0.094, 0.104, 0, dark], [0.31, 0.078, 0.086, 0]]);
    tube(mesh, shade(look, 0.95), [[0.198, 0.19, 0.2, 0], [0.222, 0.093, 0.103, 0]], { sides: 10 });
  },
  beanie(mesh, look) { tube(mesh, look, [[0.185, 0.093, 0.107, -0.002], [0.225, 0.096, 0.11, -0.002, shade(look, 0.8)], [0.29, 0.075, 0.085, -0.006], [0.33, 0.03, 0.035, -0.01]]); },
  helmet(mesh, look) {
    tube(mesh, look, [[-0.01, 0.078, 0.088, 0], [0.04, 0.108, 0.122, 0.005], [0.14, 0.117, 0.134, 0], [0.22, 0.103, 0.118, 0], [0.268, 0.055, 0.065, -0.005]]);
    tube(mesh, dark, [[0.09, 0.114, 0.132, 0.01], [0.135, 0.121, 0.14, 0.006], [0.18, 0.115, 0.13, 0.006]], { closed: false, keeps: ([, , z]) => z > 0.03 });
    mesh.face('body', white, [0.02, 0.196, 0.118], [0.02, 0.272, 0.02], [-0.02, 0.272, 0.02], [-0.02, 0.196, 0.118]);
  },
};

function headOf({ skin, isWoman, hair, hat, glasses, beard }) {
  const bare = colour(skin), mesh = new Mesh();
  if (hat?.kind === 'helmet') {
    hats.helmet(mesh, colour(hat.colour));
    return mesh;
  }
  const jaw = isWoman ? 0.9 : 1;
  tube(mesh, bare, [[0.015, 0.03 * jaw, 0.035, 0.035], [0.04, 0.055 * jaw, 0.06, 0.024], [0.09, 0.071 * jaw, 0.079, 0.012], [0.17, 0.079, 0.091, 0.002], [0.24, 0.072, 0.085, 0], [0.28, 0.04, 0.05, 0]]);
  // Flat on the face, which looks ahead with one of the head's eight sides.
  const onFace = (look, x, y, halfWidth, halfHeight, z) => mesh.face('body', look, [x + halfWidth, y - halfHeight, z], [x + halfWidth, y + halfHeight, z], [x - halfWidth, y + halfHeight, z], [x - halfWidth, y - halfHeight, z]);
  const brow = hair.colour ? shade(colour(hair.colour), 0.8) : shade(bare, 0.45);
  for (const side of [-1, 1]) {
    onFace(white, side * 0.031, 0.148, 0.0145, 0.0095, 0.0895);
    onFace(dark, side * 0.029, 0.148, 0.0075, 0.0095, 0.091);
    onFace(brow, side * 0.032, 0.172, 0.017, isWoman ? 0.003 : 0.0045, 0.0895);
    mesh.box('body', shade(bare, 0.95), [side * 0.08 - 0.009, 0.115, -0.015], [side * 0.08 + 0.009, 0.165, 0.015]);
  }
  onFace(shade(mix(bare, colour('#C8413C'), isWoman ? 0.75 : 0.35), 0.9), 0, 0.074, isWoman ? 0.018 : 0.021, 0.0045, 0.0885);
  const nose = [[-0.012, 0.1, 0.085], [0, 0.145, 0.087], [0.012, 0.1, 0.085], [0, 0.102, 0.109]];
  mesh.face('body', shade(bare, 0.97), nose[3], nose[1], nose[0]).face('body', bare, nose[2], nose[1], nose[3]).face('body', shade(bare, 0.8), nose[2], nose[3], nose[0]);
  if (beard) tube(mesh, colour(hair.colour), [[0.005, 0.035, 0.042, 0.037], [0.035, 0.06, 0.067, 0.026], [0.085, 0.076, 0.083, 0.014], [0.12, 0.078, 0.083, 0.006]], { keeps: ([x, y, z]) => z > 0.0 && (y < 0.06 || Math.abs(x) > 0.03), closed: false });
  hairStyles[hair.style](mesh, hair.colour && colour(hair.colour));
  if (hat) hats[hat.kind](mesh, colour(hat.colour));
  if (glasses) {
    for (const side of [-1, 1]) {
      onFace(dark, side * 0.033, 0.148, 0.026, 0.016, 0.0975);
      mesh.beam('body', dark, [side * 0.06, 0.152, 0.092], [side * 0.085, 0.152, 0], 0.007);
    }
    onFace(dark, 0, 0.153, 0.01, 0.004, 0.097);
  }
  return mesh;
}

// ---- arms and legs, of the right side ----

const sleeves = { short: [0.17, 0], none: [0, 0], long: [1, 1] };
const sleeveOf = (kind) => sleeves[{ tank: 'none', tshirt: 'short', striped: 'short', shirt: 'short' }[kind] ?? 'long'];

function armOf({ isWoman, skin, top }) {
  const cloth = colour(top.colour), bare = colour(skin), thick = isWoman ? 0.84 : 1;
  const [sleeve] = sleeveOf(top.kind);
  const covers = (y) => (sleeve && -y <= sleeve ? cloth : bare);
  const wide = (y) => (sleeve && -y <= sleeve ? 1.12 : 1) * thick;
  const ring = (y, radius, look = covers(y)) => [y, radius * wide(y), radius * wide(y) * 1.04, 0, look];
  const edge = sleeve && sleeve < 1 ? [ring(-0.171, 0.04), ring(-0.169, 0.044, bare)] : [ring(-0.17, 0.042)];
  return tube(new Mesh(), cloth, [ring(-0.305, 0.022), ring(-0.28, 0.036), ...edge, ring(-0.08, 0.047), ring(-0.02, 0.05), ring(0.022, 0.04), ring(0.04, 0.018)], { sides: 6 });
}

function forearmOf({ isWoman, skin, top, gloves }, side) {
  const bare = colour(gloves ?? skin), thick = isWoman ? 0.84 : 1;
  const cloth = sleeveOf(top.kind)[1] ? colour(top.colour) : colour(skin);
  const wide = sleeveOf(top.kind)[1] ? 1.15 : 1;
  const ring = (y, radius, look = cloth) => [y, radius * thick * (look === cloth ? wide : 1), radius * thick * (look === cloth ? wide : 1), 0, look];
  const mesh = tube(new Mesh(), cloth, [ring(-0.24, 0.026), ring(-0.2, 0.029), ring(-0.07, 0.04), ring(0, 0.038), ring(0.03, 0.022)], { sides: 6 });
  // The palm looks inwards; fingers lie together, half closed.
  tube(mesh, bare, [[-0.4, 0.011, 0.022, 0.022], [-0.36, 0.015, 0.034, 0.012], [-0.295, 0.017, 0.037, 0.004], [-0.25, 0.019, 0.025, 0], [-0.22, 0.022, 0.024, 0]], { sides: 6 });
  mesh.beam('body', bare, [-side * 0.006, -0.275, 0.028], [-side * 0.022, -0.325, 0.056], 0.019);
  return mesh;
}

function legOf({ isWoman, skin, bottom }) {
  const bare = colour(skin), cloth = colour(bottom.colour), wide = isWoman ? 1.02 : 1;
  const lower = bottom.kind === 'trousers' ? cloth : bare;
  if (/skirt|dress/.test(bottom.kind)) // each leg carries its half, which goes with it when she sits
    return tube(tube(new Mesh(), bare, [[-0.475, 0.03, 0.032, 0.006], [-0.43, 0.05, 0.054, 0.004], [-0.2, 0.07, 0.075]], { closed: false }), cloth, [[-0.31, 0.128, 0.15, 0.005], [-0.15, 0.118, 0.135, 0], [0, 0.1, 0.11, 0], [0.06, 0.05, 0.06, 0]]);
  const hem = bottom.kind === 'shorts' ? [[-0.301, 0.058, 0.063, 0, bare], [-0.299, 0.074, 0.08, 0, bare]] : [[-0.3, 0.063, 0.068, 0, lower]];
  return tube(new Mesh(), cloth, [[-0.475, 0.03, 0.032, 0.006, lower], [-0.43, 0.05, 0.054, 0.004, lower], ...hem, [-0.12, 0.081 * wide, 0.09, 0, cloth], [0, 0.086 * wide, 0.098, -0.006, cloth], [0.06, 0.05, 0.06, 0, cloth]]);
}

function shinOf({ skin, bottom, boots }) {
  const look = bottom.kind === 'trousers' ? colour(bottom.colour) : colour(skin), wide = bottom.kind === 'trousers' ? 1.14 : 1;
  const foot = boots ? colour(boots) : look;
  return tube(new Mesh(), look, [[-0.41, 0.038 * wide, 0.042 * wide, -0.004, foot], [-0.3, 0.041 * wide, 0.044 * wide, -0.006, foot], [-0.13, 0.051 * wide, 0.058 * wide, -0.012, look], [0, 0.049 * wide, 0.053 * wide, 0.002, look], [0.04, 0.03, 0.034, 0.004, look]], { sides: 6 });
}

function footOf({ shoes }) {
  const look = colour(shoes), sole = shade(white, 0.92);
  const ring = (y, heel, toe, half) => [[-half * 0.75, y, heel], [-half * 0.8, y, heel + 0.08], [-half, y, toe - 0.08], [-half * 0.55, y, toe], [half * 0.55, y, toe], [half, y, toe - 0.08], [half * 0.8, y, heel + 0.08], [half * 0.75, y, heel]];
  return new Mesh().loft('body', sole, [ring(-0.08, -0.068, 0.19, 0.046), ring(-0.06, -0.072, 0.194, 0.049)], { top: false, bottom: true })
    .loft('body', look, [ring(-0.06, -0.07, 0.19, 0.047), ring(-0.025, -0.066, 0.165, 0.043), ring(0.015, -0.056, 0.075, 0.036)]);
}

function phone() { return new Mesh().box('body', dark, [-0.045, -0.385, 0.012], [-0.033, -0.285, 0.082]).face('body', colour('#9FD8FF'), [-0.0455, -0.292, 0.018], [-0.0455, -0.292, 0.076], [-0.0455, -0.378, 0.076], [-0.0455, -0.378, 0.018]); }

// By limb.
export function bodyOf(look) {
  const meshes = { Hips: hipsOf(look), Chest: chestOf(look), Head: headOf(look).placed((point) => scale(point, headSize)) };
  const [arm, leg, shin, foot] = [armOf(look), legOf(look), shinOf(look), footOf(look)];
  for (const [side, x] of [['Left', -1], ['Right', 1]])
    Object.assign(meshes, { [`Arm${side}`]: arm, [`Forearm${side}`]: forearmOf(look, x), [`Leg${side}`]: leg, [`Shin${side}`]: shin, [`Foot${side}`]: foot });
  if (!look.isRider) meshes.ForearmRight.append(phone());
  return meshes;
}

// From afar, and for shadows: hips, chest, head and hanging arms in one piece on the chest.
export function farBodyOf({ skin, top, bottom, hair, hat, isWoman }) {
  const [bare, cloth] = [colour(skin), colour(top.colour)];
  const crown = colour(hat?.colour ?? hair.colour ?? skin);
  const mesh = tube(new Mesh(), cloth, [
    [-0.24, 0.1, 0.09, 0, colour(bottom.colour)], [-0.08, 0.165, 0.115, 0, colour(bottom.colour)], [0.04, 0.135, 0.095, 0, cloth], [0.3, 0.178, 0.112, 0, cloth], [0.42, 0.12, 0.075, 0, cloth]], { sides: 6 });
  tube(mesh, bare, [[0.42, 0.05, 0.05, 0, bare], [0.52, 0.07, 0.08, 0.01, bare], [0.64, 0.086, 0.098, 0, bare], [0.74, 0.06, 0.07, 0, crown]], { sides: 6 });
  if (isWoman) tube(mesh, crown, [[0.42, 0.08, 0.03, -0.07], [0.66, 0.09, 0.05, -0.05]], { sides: 6 });
  const sleeve = sleeveOf(top.kind)[1] ? cloth : bare;
  for (const side of [-1, 1]) mesh.beam('body', sleeve, [side * 0.2, 0.38, 0], [side * 0.25, -0.1, 0.05], 0.075);
  return mesh;
}

// With its foot.
export function farShinOf({ skin, bottom, shoes }) {
  const look = colour(bottom.kind === 'trousers' ? bottom.colour : skin);
  return tube(new Mesh(), look, [[-0.4, 0.04, 0.04], [0.03, 0.05, 0.055]], { sides: 5, closed: false }).box('body', colour(shoes), [-0.045, -0.49, -0.07], [0.045, -0.39, 0.18], { bottom: false });
}
