import { circle, Mesh } from '../lib/mesh.mjs';
import { colour, mix, Random, shade, yaw } from '../lib/vector.mjs';
import { props } from './tracks/props.mjs';

// The quay of the main menu, around the podium at the origin. The city lies towards -x and -z, the sea behind.

const stone = colour('#CDB9C4');
const coping = colour('#F2E4DA');
const wood = ['#B9764C', '#C78557', '#AD6B46', '#D0915F'].map(colour);
const navy = colour('#1E2547');
const steel = colour('#3B3F5E');
const orange = colour('#FF6B2C');
const teal = colour('#2FE6D2');
const warm = colour('#FFE0A0');
const white = colour('#F4ECE4');

const half = 15; // m from the middle to the quay's edges
const podiumHeight = 0.5;

function quay() {
  const random = new Random('quay');
  const mesh = new Mesh();
  mesh.box('building', stone, [-half, -6, -half], [half, -0.35, half], { bottom: false });
  mesh.box('building', coping, [-half - 0.35, -0.35, -half - 0.35], [half + 0.35, 0, half + 0.35], { topColour: coping });
  const edge = half - 0.85; // the joints between the boards are dark
  mesh.face('building', colour('#70422F'), [-edge, 0.01, -edge], [-edge, 0.01, edge], [edge, 0.01, edge], [edge, 0.01, -edge]);
  const board = 1.1;
  for (let x = -half + 0.8; x < half - 1; x += board) {
    let from = -half + 0.8;
    while (from < half - 0.8) {
      const to = Math.min(half - 0.8, from + random.between(4, 8));
      const look = shade(random.pick(wood), random.between(0.92, 1.05));
      mesh.face('building', look, [x + 0.03, 0.02, from], [x + 0.03, 0.02, to - 0.05], [x + board - 0.03, 0.02, to - 0.05], [x + board - 0.03, 0.02, from]);
      from = to;
    }
  }
  ring(mesh, 4.6, 5.1, 0.04, (i) => (i % 2 ? white : orange), 48);
  for (const way of [-1, 1]) for (let at = -12; at <= 12; at += 6) for (const along of [0, 1]) {
    const place = along ? [way * (half - 0.2), 0, at] : [at, 0, way * (half - 0.2)];
    mesh.append(new Mesh().loft('building', steel, [circle(0.2, 8, 0), circle(0.15, 8, 0.45), circle(0.27, 8, 0.5), circle(0.27, 8, 0.62)]).moved(place));
  }
  return mesh;
}

export function ring(mesh, inner, outer, y, look, sides, slot = 'building') {
  const [small, large] = [circle(inner, sides, y), circle(outer, sides, y)];
  small.forEach((point, i) => {
    const next = (i + 1) % sides;
    mesh.face(slot, look(i), point, large[i], large[next], small[next]);
  });
  return mesh;
}

// What stands on the quay: away from the middle, so that the camera can go round the car.
function furniture() {
  const random = new Random('furniture');
  const mesh = new Mesh();
  const posts = [[-13.6, -13.6], [-13.6, 0], [-13.6, 13.6], [0, -13.6], [13.6, -13.6], [13.6, 13.6], [0, 13.6], [13.6, 0]];
  const post = ([x, z]) => mesh.append(new Mesh().loft('building', navy, [circle(0.3, 8, 0), circle(0.22, 8, 0.5), circle(0.09, 8, 0.7), circle(0.07, 8, 5.6)], { top: false })
    .loft('light', warm, [circle(0.14, 8, 5.6), circle(0.3, 8, 5.85), circle(0.3, 8, 6.15), circle(0.12, 8, 6.4)], { bottom: true }).moved([x, 0, z]));
  posts.forEach(post);
  const corners = [[-13.6, 13.6], [-13.6, 0], [-13.6, -13.6], [0, -13.6], [13.6, -13.6]];
  for (let i = 0; i + 1 < corners.length; i += 1) garland(mesh, corners[i], corners[i + 1]);

  for (const [x, z, size] of [[-11.6, -7.5, 0.95], [-7.5, -11.6, 1.1], [-12, 6.5, 1.05], [7, -12, 0.9], [11.8, 7, 1], [7, 11.8, 0.9]]) {
    mesh.append(new Mesh().loft('building', white, [circle(0.85, 8, 0), circle(1.1, 8, 0.8), circle(0.95, 8, 0.8), circle(0.95, 8, 0.7)], { topColour: colour('#6B4336') }).moved([x, 0, z]));
    mesh.append(props.palm(random).standing([x, 0.7, z], random.between(0, 360), size * 0.8));
  }
  for (const [x, z, turn] of [[-12.6, -3.6, 90], [-3.6, -12.6, 0], [3.4, -12.6, 0]]) mesh.append(props.bench(random).standing([x, 0, z], turn, 1.15));
  for (const [x, z, turn] of [[11, -10.5, 300], [9.6, -12, 330]]) mesh.append(props.parasol(random).standing([x, 0, z], turn));
  for (const [x, z] of [[-10.2, 11.8], [-11.3, 12.4], [-10.8, 10.6]]) tyres(mesh, x, z, random.integer(2, 4));
  for (const [x, z, turn] of [[-33, 9, 150], [-38, -27, 215], [10, -36, 120], [22, 6, 10], [4, 24, 250]]) mesh.append(props.boat(random).standing([x, -2.2, z], turn));
  return mesh;
}

export function tyres(mesh, x, z, count) {
  for (let i = 0; i < count; i += 1)
    mesh.append(new Mesh().loft('building', i % 2 ? colour('#F0384B') : white, [circle(0.38, 10, i * 0.27), circle(0.44, 10, i * 0.27 + 0.06), circle(0.44, 10, i * 0.27 + 0.2), circle(0.38, 10, i * 0.27 + 0.26)], { topColour: colour('#2A2D45') }).moved([x, 0, z]));
}

// Bulbs on a cable that hangs between two posts.
export function garland(mesh, from, to, height = 5.5) {
  const count = 14;
  const at = (i) => {
    const t = i / count;
    return [...mix([from[0], height, from[1]], [to[0], height, to[1]], t)].map((part, axis) => (axis === 1 ? part - Math.sin(t * Math.PI) * 1.3 : part));
  };
  for (let i = 0; i < count; i += 1) {
    mesh.beam('building', navy, at(i), at(i + 1), 0.03);
    if (i === 0) continue;
    const [x, y, z] = at(i);
    mesh.box('light', [warm, orange, teal][i % 3], [x - 0.08, y - 0.24, z - 0.08], [x + 0.08, y - 0.06, z + 0.08]);
  }
}

function podium() {
  const mesh = new Mesh();
  const sides = 48;
  mesh.loft('building', navy, [circle(3.15, sides, 0), circle(3.15, sides, 0.12), circle(2.95, sides, 0.2), circle(2.95, sides, podiumHeight)], { top: false });
  mesh.loft('light', orange, [circle(2.98, sides, 0.26), circle(2.98, sides, 0.36)], { top: false });
  ring(mesh, 2.74, 2.95, podiumHeight, () => colour('#E9ECF8'), sides);
  ring(mesh, 2.66, 2.74, podiumHeight, () => teal, sides, 'light');
  const tones = [colour('#46549A'), colour('#3D4A8C')];
  ring(mesh, 0, 2.66, podiumHeight, (i) => tones[Math.floor(i / 4) % 2], sides, 'gloss');
  return mesh;
}

// ---- what moves in the sky and at sea; +z is ahead ----

function balloon([first, second]) {
  const mesh = new Mesh();
  const rings = [[1.6, -5], [4.2, -2], [5.6, 1.4], [5.2, 4], [3.4, 6], [1, 7]].map(([radius, y]) => circle(radius, 12, y));
  for (let level = 0; level + 1 < rings.length; level += 1) rings[level].forEach((point, i) => {
    const next = (i + 1) % 12;
    mesh.face('building', level === 2 ? white : i % 2 ? first : second, rings[level][next], rings[level + 1][next], rings[level + 1][i], point);
  });
  mesh.face('building', first, ...rings.at(-1));
  for (const [x, z] of [[-0.8, -0.8], [-0.8, 0.8], [0.8, 0.8], [0.8, -0.8]]) mesh.beam('building', navy, [x, -7.6, z], [x * 1.5, -4.9, z * 1.5], 0.08);
  return mesh.box('building', colour('#A9714B'), [-0.9, -9, -0.9], [0.9, -7.6, 0.9]).box('light', warm, [-0.25, -6.6, -0.25], [0.25, -6, 0.25]);
}

function plane(look) {
  const mesh = new Mesh();
  const hull = [[-9, 0.3], [-6, 1], [3, 1.2], [7, 0.9], [9, 0.2]].map(([z, radius]) => circle(radius, 8).map(([x, , y]) => [x, y, z]));
  hull.slice(1).forEach((ring, level) => ring.forEach((point, i) => mesh.faceBoth('building', i > 3 ? look : white, hull[level][i], point, ring[(i + 1) % 8], hull[level][(i + 1) % 8])));
  for (const way of [-1, 1]) {
    mesh.faceBoth('building', white, [0, -0.2, 2.5], [way * 10, 0.4, -2.5], [way * 10, 0.4, -4], [0, -0.2, -1.2]);
    mesh.faceBoth('building', look, [0, 0.4, -6.5], [way * 3.6, 0.6, -8.6], [way * 3.6, 0.6, -9.4], [0, 0.4, -8.8]);
    mesh.box('light', way > 0 ? teal : colour('#FF5060'), [way * 10 - 0.2, 0.3, -3.4], [way * 10 + 0.2, 0.6, -3]);
  }
  return mesh.faceBoth('building', look, [0, 0.6, -6], [0, 3.8, -8.8], [0, 3.8, -9.8], [0, 0.4, -8.8]);
}

// Planes come turned round, so that they fly towards -z; the last two cross the view. [colour, own turn in degrees]
const planeLooks = [['#FF6B2C', 0], ['#1CC8B7', 0], ['#F0384B', 135], ['#3F6FD9', 135]];
const planeWays = [[[-150, 44, 120], [-150, 60, -520]], [[-55, 40, -20], [-55, 70, -560]], [[70, 52, -340], [-340, 52, 70]]];
const balloonPlaces = [[-55, 46, -140], [-150, 62, -120], [-120, 36, -35], [95, 52, 110]];
const flockArcs = [[185, 235, 46], [200, 260, 70], [215, 280, 34], [10, 80, 55]]; // from and to, in degrees, and m from the middle

// What a plane leaves in the evening's air.
const wake = {
  name: 'Wake', position: [0, 0, -9],
  components: [
    { type: 'Trail', time: 9, spacing: 2, width: 2.2, widthOverTime: { keys: [{ time: 0, value: 0.3 }, { time: 1, value: 1.6 }] }, colourOverTime: ['#FFE9DDB0', '#FFD9CC70', '#FFD0C000'], material: 'materials/smoke.json' },
    { type: 'TrailRendererNoStretch', tileAmount: 0.3 },
  ],
};

// Birds on their way round the podium, against the clock.
function flock(random, [from, to, radius]) {
  return {
    name: 'Flock',
    children: Array.from({ length: random.integer(7, 11) }, () => {
      const [angle, away] = [random.between(from, to), radius * random.between(0.85, 1.2)];
      const [x, , z] = yaw([0, 0, away], angle);
      return { template: 'sets/landing/bird.json', name: 'Bird', position: [x, random.between(8, 17), z], rotation: [0, angle - 90, 12], set: { 'WingBeat.beats': random.between(1.1, 1.9) } };
    }),
  };
}

const wing = (way) => new Mesh().faceBoth('building', white, [0, 0, 0.22], [way * 0.5, 0.06, 0.2], [way * 1.05, 0, -0.2], [way * 0.45, 0.02, -0.14], [0, 0, -0.16]);
const bird = () => new Mesh().box('building', white, [-0.08, -0.08, -0.35], [0.08, 0.07, 0.3]).box('building', orange, [-0.03, -0.03, 0.3], [0.03, 0.03, 0.42]);

const tower = () => new Mesh().loft('building', white, [circle(1.5, 8, -4), circle(0.8, 8, 46)]).box('building', white, [-1, 46, -2.4], [1, 48, 2]);
function rotor() {
  const mesh = new Mesh().box('building', orange, [-0.8, -0.8, 0], [0.8, 0.8, 1.2]);
  for (const turn of [0, 120, 240]) {
    const at = (along, side) => {
      const angle = (turn * Math.PI) / 180;
      return [Math.sin(angle) * along + Math.cos(angle) * side, Math.cos(angle) * along - Math.sin(angle) * side, 0.6];
    };
    mesh.faceBoth('building', white, at(0.5, -0.6), at(5, -1.3), at(20, -0.3), at(20, 0.2), at(0.5, 0.6));
    mesh.faceBoth('building', orange, at(20, -0.3), at(22, -0.15), at(22, 0.15), at(20, 0.2));
  }
  return mesh;
}

// Its poster is the server's.
function billboard(view, write) {
  const [x, low, high, half] = [-14.7, 2.1, 4.7, 2.6];
  const stand = new Mesh().box('building', navy, [x - 0.16, low - 0.12, -half - 0.12], [x, high + 0.12, half + 0.12]);
  for (const z of [-1.7, 1.7]) stand.box('building', steel, [x - 0.14, 0, z - 0.09], [x - 0.02, low, z + 0.09]);
  for (const z of [-1.6, 0, 1.6]) stand.box('light', warm, [x + 0.3, high + 0.2, z - 0.2], [x + 0.5, high + 0.27, z + 0.2]).beam('building', steel, [x, high + 0.1, z], [x + 0.4, high + 0.22, z], 0.05);
  const face = [[low, -half], [high, -half], [high, half], [low, half]].map(([y, z]) => [x + 0.03, y, z]);
  write('sets/landing/poster.mesh', new Mesh().picture('poster', [0, 0, 1, 1], ...face).toFile());
  const poster = { type: 'MeshView', mesh: 'sets/landing/poster.mesh', material: 'materials/poster_3.json', castsShadows: false, receivesShadows: false };
  return { name: 'LandingScene', position: [0, 0, -3.6], children: [view('Stand', stand), { name: 'BillboardPoster', components: [poster] }] };
}

// What turns the quay into a party, for a car that is given away.
function party() {
  const random = new Random('party');
  const mesh = new Mesh();
  const looks = ['#FF6B2C', '#1CC8B7', '#FFC93C', '#F0384B', '#8A5BD1', '#3F6FD9'].map(colour);
  for (const turn of [45, 225]) { // the carpet
    const strip = (look, wide, y) => new Mesh().face('building', look, [-wide, y, 3.2], [-wide, y, 13.5], [wide, y, 13.5], [wide, y, 3.2]);
    mesh.append(strip(colour('#FFC93C'), 1.55, 0.05).standing([0, 0, 0], turn), strip(colour('#D92B4B'), 1.35, 0.06).standing([0, 0, 0], turn));
    mesh.append(arch(looks).standing(turn === 45 ? [7.2, 0, 7.2] : [-7.2, 0, -7.2], turn));
  }
  for (const [x, z] of [[-8.2, 3.2], [-3.4, 8.4], [8.3, -3], [3.2, -8.6], [-8, -1.2], [0.6, 9]]) {
    const [large, small] = [random.between(1, 1.4), random.between(0.6, 0.8)];
    const [first, second] = [random.integer(0, 5), random.integer(0, 5)];
    mesh.append(present(large, looks[first], looks[(first + 2) % 6]).standing([x, 0, z], random.between(0, 90)));
    mesh.append(present(small, looks[second], looks[(second + 1) % 6]).standing([x + 1.25, 0, z + 0.3], random.between(0, 90)));
    mesh.append(present(small * 0.8, looks[(second + 3) % 6], colour('#F4ECE4')).standing([x, large * 0.86, z], random.between(0, 90)));
  }
  for (const [x, z] of [[-6.2, 6.2], [6.2, -6.2], [-9.6, 0.8], [1.8, -9.8], [9.8, 0.4], [-0.9, 10]]) balloons(mesh, random, looks, x, z);
  return mesh;
}

function present(size, paper, ribbon) {
  const [side, top, band] = [size / 2, size * 0.86, size * 0.09];
  const mesh = new Mesh().box('building', paper, [-side, 0, -side], [side, top * 0.78, side]);
  mesh.box('building', shade(paper, 1.1), [-side * 1.08, top * 0.78, -side * 1.08], [side * 1.08, top, side * 1.08]);
  mesh.box('building', ribbon, [-band, 0, -side * 1.1], [band, top * 1.01, side * 1.1]).box('building', ribbon, [-side * 1.1, 0, -band], [side * 1.1, top * 1.01, band]);
  for (const way of [-1, 1]) mesh.faceBoth('building', ribbon, [0, top, 0], [way * side * 0.55, top + size * 0.3, -band * 1.5], [way * side * 0.75, top + size * 0.16, band * 1.5], [0, top, band]);
  return mesh;
}

function balloons(mesh, random, looks, x, z) {
  for (let i = 0; i < 6; i += 1) {
    const at = [x + random.between(-0.9, 0.9), random.between(2.6, 4.4), z + random.between(-0.9, 0.9)];
    const look = looks[(i + Math.abs(Math.round(x))) % looks.length];
    const rings = [[0.05, -0.5], [0.3, -0.25], [0.41, 0.08], [0.3, 0.36], [0.1, 0.48]].map(([radius, y]) => circle(radius, 8, y));
    mesh.append(new Mesh().loft('building', look, rings).moved(at)).beam('building', white, [x, 0.1, z], [at[0], at[1] - 0.5, at[2]], 0.02);
  }
  mesh.box('building', navy, [x - 0.16, 0, z - 0.16], [x + 0.16, 0.22, z + 0.16]);
}

function arch(looks) {
  const mesh = new Mesh();
  const [count, radius] = [18, 2.6];
  const at = (i) => [-Math.cos((i / count) * Math.PI) * radius, 2 + Math.sin((i / count) * Math.PI) * radius, 0];
  for (const x of [-radius, radius]) mesh.box('building', navy, [x - 0.22, 0, -0.22], [x + 0.22, 2, 0.22]);
  for (let i = 0; i < count; i += 1) {
    mesh.beam('building', looks[i % 2 ? 3 : 2], at(i), at(i + 1), 0.42);
    const [x, y] = at(i + 0.5);
    for (const z of [-0.3, 0.3]) mesh.box('light', i % 2 ? teal : warm, [x - 0.09, y - 0.09, z - 0.07], [x + 0.09, y + 0.09, z + 0.07]);
  }
  return mesh;
}

// Writes meshes into a folder of sets/, and gives the objects that show them.
export const viewsIn = (folder, write) => (name, mesh, more = {}, settings = {}) => {
  const file = `sets/${folder}/${name}.mesh`;
  write(file, mesh.toFile());
  const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`]));
  return { name, ...more, components: [{ type: 'MeshView', mesh: file, materials, ...settings }] };
};

export async function build(write) {
  const view = viewsIn('landing', write);
  write('sets/landing/quay.json', JSON.stringify({ name: 'Quay', children: [view('Ground', quay()), view('Furniture', furniture())] }, null, 1));
  const colours = [['#F0384B', '#FFC93C'], ['#1CC8B7', '#3F6FD9'], ['#8A5BD1', '#FF6B2C'], ['#3F6FD9', '#FFC93C']].map((pair) => pair.map(colour));
  const sea = [[150, 210, 215], [205, 160, 235], [230, -140, 300], [285, -85, 290]].map(([x, z, turn], i) => ({
    ...view('Tower', tower()), name: `Turbine${i}`, position: [x, 0, z], rotation: [0, turn, 0], children: [view('Rotor', rotor(), { position: [0, 47, 2] })],
  }));
  const flying = (name, tree) => {
    write(`sets/landing/${name}.json`, JSON.stringify(tree, null, 1));
    return `sets/landing/${name}.json`;
  };
  const planes = planeLooks.map(([look, turn], i) => flying(`plane_${i}`, {
    name: 'Plane', children: [{ ...view(`Plane${i}`, plane(colour(look)), { rotation: [0, turn, 0] }), children: [wake] }],
  }));
  const beak = view('Bird', bird()), wings = [view('Left', wing(-1)), view('Right', wing(1))];
  flying('bird', { ...beak, components: [...beak.components, { type: 'WingBeat' }], children: wings });
  const flocks = flockArcs.map((arc, i) => flying(`flock_${i}`, flock(new Random(`flock ${i}`), arc)));
  const balloons = colours.map((pair, i) => flying(`balloon_${i}`, view(`Balloon${i}`, balloon(pair))));
  const places = (name, list) => list.map((position, i) => ({ name: `${name}${i}`, position }));
  const pathsOf = (name, list) => list.map((_, i) => `${name}${i}`);
  write('sets/landing/set.json', JSON.stringify({
    name: 'LandingSet',
    components: [{
      type: 'PropsRotation', turbineFan: sea.map(({ name }) => `${name}/Rotor`), planes, birdsGO: flocks, hotAirBalloons: balloons,
      planeStartPos: pathsOf('PlaneStart', planeWays), planeEndPos: pathsOf('PlaneEnd', planeWays), hotAirBalloonPos: pathsOf('BalloonPlace', balloonPlaces),
    }],
    children: [...sea, ...places('PlaneStart', planeWays.map(([from]) => from)), ...places('PlaneEnd', planeWays.map(([, to]) => to)), ...places('BalloonPlace', balloonPlaces)],
  }, null, 1));
  write('sets/landing/billboard.json', JSON.stringify(billboard(view, write), null, 1));
  write('sets/landing/party.json', JSON.stringify(view('Party', party()), null, 1));
  const stage = view('Podium', podium());
  const ground = { type: 'BoxCollider', size: [5.8, podiumHeight * 2, 5.8] }; // the shown car stands on its wheels
  write('sets/landing/podium.json', JSON.stringify({ ...stage, tag: 'Podium', components: [...stage.components, ground] }, null, 1));
}
