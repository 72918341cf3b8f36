import { Mesh } from '../../lib/mesh.mjs';
import { add, along, clamp, mixNumber, normalize, scale, sub } from '../../lib/vector.mjs';

// Makes the meshes of cars/NAME/ from source/cars/NAME.json. Curves are lists of [z, value], from the rear to the front:
//   wheels   where they are and how large; arch: radius of the cut-out
//   plan     the widest outline seen from above, [x, z] of the right half from the rear to the nose
//   rows     five lines around the body, from the sill to the edge of bonnet and boot: height over z, and how far they
//            lie within the plan at the sides and at both ends
//   bonnet, cabin   crown: m that the middle is higher; belt and roof: half width at the lower and upper edge of the windows
export const sources = ['source/cars'];

const white = [1, 1, 1];
const paint = ['paint', white];
const dark = ['dark', white];

// The body's outline from the middle of the rear, round the right side, to the middle of the front. A station for each
// corner of the plan and several along each wheel arch, where the lower edge follows the wheel.
function stationsOf(car) {
  const { wheels, plan } = car;
  const stations = plan.map(([x, z]) => ({ x, z, arch: 0 }));
  const side = plan.filter(([x]) => x > 0.8).sort((a, b) => a[1] - b[1]).map(([x, z]) => [z, x]);
  for (const centre of [wheels.rear, wheels.front]) {
    for (const angle of [180, 155, 128, 104, 76, 52, 25, 0]) {
      const turn = (angle * Math.PI) / 180;
      const z = centre + Math.cos(turn) * wheels.arch;
      stations.push({ x: along(side, z) + 0.022, z, arch: angle % 180 ? wheels.radius + Math.sin(turn) * wheels.arch : 0.001 });
    }
  }
  const half = stations.length;
  const order = ({ x, z }) => (x > 0.8 ? z : Math.sign(z) * (4 - x));
  stations.sort((a, b) => order(a) - order(b));
  stations.forEach((station, i) => {
    const before = stations[Math.max(0, i - 1)];
    const after = stations[Math.min(half - 1, i + 1)];
    const [alongX, , alongZ] = normalize([after.x - before.x, 0, after.z - before.z]);
    station.outward = i === 0 || i === half - 1 ? [0, 0, Math.sign(station.z)] : normalize([alongZ, 0, -alongX]);
  });
  return stations;
}

function bodyPoint(car, station, row) {
  const { height, side, front, rear } = car.rows[row];
  const end = station.outward[2];
  const inset = mixNumber(side, end > 0 ? front : rear, clamp(Math.abs(end) * 1.3 - 0.15, 0, 1));
  let y = along(height, station.z);
  if (station.arch > 0.01) y = row === 0 ? station.arch : Math.max(y, station.arch + row * 0.034);
  return sub([station.x, y, station.z], scale(station.outward, inset)).map((value, axis) => (axis === 0 && station.x === 0 ? 0 : value));
}

export function bodyOf(car) {
  const half = new Mesh();
  const across = new Mesh(); // what both sides share
  const { wheels } = car;
  const stations = stationsOf(car);
  const rows = car.rows.map((_, row) => stations.map((station) => bodyPoint(car, station, row)));
  const top = rows.at(-1);
  const last = stations.length - 1;

  // The ends are more than sheet metal: panes from one column to another in a row, [row, first, last, frame, pane, margin, depth].
  const panes = [
    [1, last - 2, last, paint, dark, 0.028, 0.05],
    [1, last - 3, last - 2, paint, dark, 0.04, 0.04],
    [2, last - 2, last, dark, dark, 0.015, 0.015],
    [2, last - 4, last - 2, dark, ['lamp', white], 0.014, 0.012],
    [2, 0, 1, dark, dark, 0.014, 0.012],
    [2, 1, 4, dark, ['tail', white], 0.014, 0.012],
  ];
  const isPane = (row, column) => panes.some(([at, from, to]) => row === at && column >= from && column < to);
  half.sheet(rows, (row, column) => {
    if (isPane(row, column)) return null;
    const isArch = stations[column].arch > 0.01 || stations[column + 1].arch > 0.01;
    return row === 0 && !isArch ? dark : paint;
  });
  for (const [row, from, to, ...look] of panes) {
    // What reaches the middle has no frame there, so it is made across it.
    const [lower, upper] = [rows[row], rows[row + 1]].map((points) => points.slice(from, to + 1));
    if (from > 0 && to < last) half.insetRow(...look, lower, upper);
    else across.insetRow(...look, ...[lower, upper].map((points) => {
      const others = points.filter(([x]) => x > 0).map(([x, y, z]) => [-x, y, z]).reverse();
      return to === last ? [...points, ...others] : [...others, ...points];
    }));
  }

  // Wheel wells: a strip from the arch inwards, closed by a wall.
  const wall = wheels.track / 2 - wheels.width / 2 - 0.09;
  for (const centre of [wheels.rear, wheels.front]) {
    const arch = rows[0].filter((_, i) => stations[i].arch > 0 && Math.abs(stations[i].z - centre) < wheels.arch + 0.01);
    const inner = arch.map(([, y, z]) => [wall, y, z]);
    half.sheet([inner, arch], () => ['dark', [0.4, 0.4, 0.4]]);
    half.face('dark', [0.3, 0.3, 0.3], ...inner);
  }
  const floor = 0.19;
  half.face('dark', [0.3, 0.3, 0.3], [0, floor, -2.0], [wall, floor, -2.0], [wall, floor, 2.0], [0, floor, 2.0]);
  half.face('dark', [0.6, 0.6, 0.6], [0, floor, -1.9], [0, 0.4, -2], [wall, 0.4, -1.95], [wall, floor, -1.9]);
  const sill = stations.filter(({ z, x }) => x > 0.8 && z >= wheels.rear + wheels.arch - 0.01 && z <= wheels.front - wheels.arch + 0.01);
  half.face('dark', [0.3, 0.3, 0.3], [wall, floor, sill[0].z], [0.86, floor, sill[0].z], [0.86, floor, sill.at(-1).z], [wall, floor, sill.at(-1).z]);

  // Bonnet: across from the edge of the wing to the middle, from the nose to the windscreen.
  const nose = [last - 3, last - 2, last - 1, last].map((i) => top[i]);
  const wing = top.filter((_, i) => i <= last - 3 && stations[i].z > 0.5);
  const { crown, bulge } = car.bonnet;
  const bonnet = wing.map((edge, i) => {
    if (i === wing.length - 1) return nose;
    const forward = clamp((1.9 - edge[2]) / 0.5, 0, 1);
    return [edge, [edge[0] * 0.74, edge[1] + crown * 0.6 * forward, edge[2]], [edge[0] * 0.42, edge[1] + (crown * 0.6 + bulge) * forward, edge[2]], [0, edge[1] + (crown + bulge) * forward, edge[2]]];
  });
  half.sheet(bonnet.map((row) => [...row].reverse()), () => paint);

  // Shoulder and boot lip, up to below the cabin.
  const shoulder = top.filter((_, i) => i <= last - 3 && stations[i].z < 0.6);
  half.sheet([shoulder, shoulder.map(([x, y, z]) => [Math.min(x, 0.62) * 0.95, y + 0.01, Math.max(z, -1.6)])], () => paint);

  addCabin(car, half, across);
  addDetails(car, half, across);
  return half.withMirror().append(across);
}

function addCabin(car, half, across) {
  const { belt, roof, roofHeight, windows, screenBulge, hatchBulge, crown } = car.cabin;
  const glass = ['glass', white];
  const beltHeight = car.rows.at(-1).height;
  const low = belt.map(([z, x]) => [x, along(beltHeight, z) - 0.012, z]);
  const high = roof.map(([z, x]) => [x, along(roofHeight, z), z]);
  half.sheet([low.map(([x, y, z]) => [x, y - 0.05, z]), low], () => paint);
  for (let i = 0; i + 1 < low.length; i += 1) {
    if (windows.includes(i)) half.insetRow(dark, glass, 0.022, 0.01, [low[i], low[i + 1]], [high[i], high[i + 1]]);
    else half.sheet([[low[i], low[i + 1]], [high[i], high[i + 1]]], () => paint);
  }

  // Screens, bent outwards in the middle.
  const bow = ([x, y, z], bulge, up) => {
    const rest = [[x, y, z], [x * 0.55, y + up * 0.7, z + bulge * 0.72], [0, y + up, z + bulge]];
    return [...rest, [-x * 0.55, ...rest[1].slice(1)], [-x, y, z]];
  };
  const screen = [bow(low.at(-1), screenBulge, 0.03), bow(high.at(-1), 0.1, crown)];
  const hatch = [bow(low[0], -hatchBulge, 0.01).reverse(), bow(high[0], -0.06, crown).reverse()];
  across.insetRow(paint, glass, 0.035, 0.008, ...screen);
  across.insetRow(paint, glass, 0.05, 0.008, ...hatch);
  across.sheet([screen[0].map(([x, y, z]) => [x, y - 0.08, z + 0.05]), screen[0]], () => dark); // where the wipers lie
  across.sheet([hatch[0].map(([x, y, z]) => [x, y - 0.12, z]), hatch[0]], () => paint);
  const roofRows = high.map((edge, i) => (i === 0 ? [...hatch[1]].reverse() : i === high.length - 1 ? screen[1] : bow(edge, 0, crown)));
  across.sheet(roofRows.map((row) => [...row].reverse()), () => paint);
}

function addDetails(car, half, across) {
  const onSide = (z, row, out = 0) => add(bodyPoint(car, { x: 0.9, z, arch: 0, outward: [1, 0, 0] }, row), [out, 0, 0]);
  // Door: seams, handle, mirror.
  const [front, rear, gap, lift] = [0.56, -0.6, 0.009, 0.003];
  for (const z of [front, rear])
    half.sheet([1, 2, 3, 4].map((row) => [onSide(z - gap, row, lift), onSide(z + gap, row, lift)]), () => ['dark', white]);
  half.box('dark', white, [0.86, 0.775, -0.5], [0.905, 0.8, -0.3]);
  const mirror = (z, grow) => [[0.83, 0.9, z], [0.83, 0.96, z], [1.0, 0.985 + grow, z - 0.02], [1.03, 0.93, z - 0.03], [0.99, 0.885 - grow, z - 0.02]];
  const [back, nose] = [mirror(0.5, 0.012), mirror(0.6, -0.02)];
  half.face('dark', white, ...back);
  back.forEach((point, i) => half.face(...paint, nose[i], nose[(i + 1) % 5], back[(i + 1) % 5], point));
  half.face(...paint, ...[...nose].reverse());

  // Splitter, side blade and diffuser: what keeps the car on the road.
  half.loft('dark', white, [0.125, 0.155].map((y) => [[0, y, 1.7], [0, y, 2.205], [0.4, y, 2.175], [0.72, y, 2.07], [0.9, y, 1.8], [0.88, y, 1.69]]));
  half.loft('dark', white, [0.15, 0.185].map((y) => [[0.8, y, -0.9], [0.8, y, 0.9], [0.9, y, 0.9], [0.925, y, -0.9]]), { bottom: true });
  for (const x of [0.12, 0.36]) half.box('dark', white, [x - 0.012, 0.24, -2.05], [x + 0.012, 0.3, -1.75]);
  half.append(new Mesh().turned('rim', [0.7, 0.7, 0.75], [[0.05, 0.036], [0.05, 0.046], [-0.16, 0.046]], 8).placed(([x, y, z]) => [0.56 + z, 0.275 + y, -2.04 - x], false));

  const plate = (y, z, way) => across.sheet([-1, 1].map((up) => [-0.26, 0.26].map((x) => [x * way, y + up * 0.055, z - up * 0.006 * way])), () => ['plate', white]);
  plate(0.5, -2.118, 1);
  plate(0.36, 2.18, -1);
  const aerial = [[0, 1.28, -1.0], [0, 1.385, -1.2], [0, 1.28, -1.24]];
  const foot = [0.022, 1.28, -1.2];
  half.face('dark', white, aerial[0], foot, aerial[1]).face('dark', white, aerial[1], foot, aerial[2]);
}

// A wing that goes on where the roof ends.
export function spoilerOf(car) {
  const mesh = new Mesh();
  const [z, x] = car.cabin.roof[0];
  const y = along(car.cabin.roofHeight, z) + 0.004;
  const ring = (sink) => [[-x - 0.02, y - sink, z + 0.1], [-x * 0.5, y + 0.045 - sink, z + 0.06], [0, y + 0.055 - sink, z + 0.05], [x * 0.5, y + 0.045 - sink, z + 0.06], [x + 0.02, y - sink, z + 0.1],
    [x + 0.05, y - 0.012 - sink * 0.7, z - 0.17], [x * 0.5, y + 0.035 - sink * 0.7, z - 0.24], [0, y + 0.045 - sink * 0.7, z - 0.25], [-x * 0.5, y + 0.035 - sink * 0.7, z - 0.24], [-x - 0.05, y - 0.012 - sink * 0.7, z - 0.17]];
  const [low, high] = [ring(0.045), ring(0)];
  for (const [level, flip] of [[high, false], [low, true]])
    for (let i = 0; i < 4; i += 1) {
      const cell = [level[i], level[i + 1], level[8 - i], level[9 - i]];
      mesh.face(flip ? 'dark' : 'paint', white, ...(flip ? cell.reverse() : cell));
    }
  return mesh.loft('paint', white, [low, high], { top: false });
}

export const tireOf = ({ radius, width }) => {
  const half = width / 2;
  const wall = radius * 0.7;
  return new Mesh()
    .turned('tire', white, [[half - 0.03, wall], [half, wall + 0.03], [half, radius - 0.035], [half - 0.025, radius]].reverse(), 18)
    .turned('tire', [0.8, 0.8, 0.8], [[half - 0.025, radius], [-half + 0.025, radius]].reverse(), 18)
    .turned('tire', white, [[-half + 0.025, radius], [-half, radius - 0.035], [-half, wall]].reverse(), 18);
};

export function rimOf({ radius, width }) {
  const mesh = new Mesh();
  const outer = radius * 0.71;
  const face = width / 2 - 0.02;
  const silver = ['rim', white];
  mesh.turned(...silver, [[face - 0.16, outer - 0.012], [face - 0.01, outer - 0.03], [face + 0.008, outer - 0.022], [face - 0.004, outer + 0.002]], 18);
  const spokes = 5;
  const point = (angle, distance, x) => [x, Math.cos(angle) * distance, Math.sin(angle) * distance];
  for (let i = 0; i < spokes; i += 1)
    for (const side of [-0.2, 0.2]) {
      const angle = (i / spokes) * Math.PI * 2;
      const near = angle + side * 0.9, far = angle + side * 1.25;
      const rail = (turn, sink) => [point(near + turn * 1.6, 0.05, face - 0.022 - sink), point(far + turn * 0.5, outer - 0.024, face - sink)];
      const [left, right, leftBack, rightBack] = [rail(-0.12, 0), rail(0.12, 0), rail(-0.14, 0.03), rail(0.14, 0.03)];
      mesh.sheet([right, left], () => silver);
      mesh.sheet([left, leftBack], () => ['rim', [0.55, 0.55, 0.6]]).sheet([rightBack, right], () => ['rim', [0.55, 0.55, 0.6]]);
    }
  mesh.turned(...silver, [[face - 0.05, 0.066], [face - 0.012, 0.06], [face - 0.004, 0.03], [face - 0.004, 0]], 10);
  return mesh;
}

export function brakeOf({ radius, width }) {
  const disc = width / 2 - 0.085;
  const mesh = new Mesh().turned('rim', [0.45, 0.45, 0.5], [[disc, radius * 0.52], [disc, 0]].reverse(), 16).turned('dark', [0.5, 0.5, 0.5], [[disc - 0.02, radius * 0.69], [disc - 0.02, 0]].reverse(), 12);
  return mesh.box('brake', white, [disc - 0.01, -0.075, -radius * 0.6], [disc + 0.03, 0.075, -radius * 0.36]);
}

export async function build(write, read) {
  for (const file of ['sample.json']) {
    const car = JSON.parse(read(`source/cars/${file}`));
    const save = (name, mesh, options) => write(`cars/${file.replace('.json', '')}/${name}.mesh`, mesh.toFile(options));
    // Each group of parts that is painted, lit or exchanged by itself is a file.
    const groups = { body: ['paint'], glass: ['glass'], matte: ['dark', 'rim'], plate: ['plate'], headlights: ['lamp'], taillights: ['tail'] };
    const whole = bodyOf(car);
    for (const [name, slots] of Object.entries(groups)) {
      const group = new Mesh();
      group.polygons = whole.polygons.filter(({ slot }) => slots.includes(slot));
      save(name, group, { crease: 16 });
    }
    save('spoiler', spoilerOf(car), { crease: 16 });
    save('tire', tireOf(car.wheels), { crease: 40 });
    save('rim', rimOf(car.wheels));
    save('brake', brakeOf(car.wheels));
  }
}
