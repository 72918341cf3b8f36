import { createRequire } from 'node:module';
import { circle, Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, shade, yaw } from '../../lib/vector.mjs';
import { lampLight } from './lampLight.mjs';
import { poster } from './posters.mjs';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// What moves beside a track. Each kind stands like any prop, see scenery.mjs: `bases` is what never moves of it, and drawn
// with the ground. The rest are objects of the track. A source also has
//   beach    { side, from, to }: where parasols and the like stand, laid out in another way for each race
//   trails   [{ side, from, to }]: walls that a strip of running light is on

const white = colour('#EEE5DC'), steel = colour('#3B3F5E'), wood = colour('#9A6648'), concrete = colour('#BDB3B8');
const red = colour('#F0384B'), orange = colour('#FF6B2C'), teal = colour('#1CC8B7'), yellow = colour('#FFC93C'), blue = colour('#3F6FD9');
const warm = colour('#FFE0A0'), beacon = colour('#FF3B3B');
const hub = { windTurbine: [0, 52.7, 3.1], windPump: [0, 13.2, 1.1] };

// ---- what stands ----

const windTurbine = () => new Mesh().loft('building', white, [circle(1.8, 7, -4), circle(1, 7, 52)])
  .box('building', white, [-1.3, 51.4, -3], [1.3, 54, 3]).box('light', beacon, [-0.4, 54, -0.4], [0.4, 54.7, 0.4]);

// Pumps the water of a ranch.
function windPump() {
  const mesh = new Mesh();
  const corner = (i, y) => [(i % 2 ? 1 : -1) * (1.9 - y * 0.125), y, (i > 1 ? 1 : -1) * (1.9 - y * 0.125)];
  for (const i of [0, 1, 2, 3]) {
    mesh.beam('building', wood, corner(i, -1), corner(i, 13), 0.24);
    const next = [1, 3, 0, 2][i];
    for (const y of [0.4, 4.4, 8.4]) mesh.beam('building', wood, corner(i, y), corner(next, y + 3.8), 0.12).beam('building', wood, corner(i, y + 4), corner(next, y + 4), 0.14);
  }
  mesh.box('building', steel, [-0.3, 12.9, -0.9], [0.3, 13.5, 0.9]).beam('building', wood, [0, 13.2, -0.8], [0, 13.2, -3.4], 0.12);
  mesh.faceBoth('building', red, [0, 12.4, -3], [0, 14, -3], [0, 14.4, -5], [0, 12, -5]);
  return mesh.loft('building', colour('#B9BED4'), [circle(2.1, 10, -0.5, [4.6, 0]), circle(2.1, 10, 1.3, [4.6, 0])], { topColour: colour('#4FB3C6') });
}

const arcadeSign = () => new Mesh().loft('building', concrete, [circle(1.6, 8, -2), circle(1.4, 8, 0.8)]).beam('building', steel, [0, 0.5, 0], [0, 9.2, 0], 0.5)
  .loft('light', orange, [circle(0.6, 8, 9), circle(0.6, 8, 9.3)]);

const robotArm = () => new Mesh().loft('building', concrete, [circle(2.6, 10, -2), circle(2.6, 10, 0.5)]).loft('building', steel, [circle(1.9, 12, 0.5), circle(1.7, 12, 1.6)])
  .loft('light', yellow, [circle(1.95, 12, 0.9), circle(1.95, 12, 1.05)], { top: false });

const drones = () => new Mesh();

// As any lamp, but dark.
function desertLamp() {
  const mesh = new Mesh().loft('building', wood, [circle(0.2, 6, -0.5), circle(0.13, 6, 6.6)], { top: false });
  mesh.beam('building', wood, [0, 6.3, -0.5], [0, 6.3, 2.6], 0.16).beam('building', wood, [0, 5, 0], [0, 6.3, 1.2], 0.1);
  return mesh.loft('building', steel, [circle(0.42, 8, 5.72, [0, 2.4]), circle(0.12, 8, 6.1, [0, 2.4])], { bottom: true }).beam('building', steel, [0, 6.05, 2.4], [0, 6.3, 2.4], 0.05);
}
const bulb = () => new Mesh().loft('light', warm, [circle(0.2, 8, 5.4, [0, 2.4]), circle(0.3, 8, 5.71, [0, 2.4])], { bottom: true });

export const bases = { windTurbine, windPump, arcadeSign, robotArm, drones, desertLamp };

// ---- what turns; a rotor's middle is at 0 ----

function turbineRotor() {
  const mesh = new Mesh().loft('building', white, [circle(0.9, 8), circle(0.3, 8, 1.1)].map((ring) => ring.map(([x, y, z]) => [x, z, y])).map((ring) => [...ring].reverse()));
  for (let blade = 0; blade < 3; blade += 1) {
    const angle = (blade * 120 * Math.PI) / 180;
    const at = (out, side, ahead = 0.5) => [Math.sin(angle) * out + Math.cos(angle) * side, Math.cos(angle) * out - Math.sin(angle) * side, ahead];
    mesh.faceBoth('building', white, at(0, -0.6), at(7, -1.7), at(27, 0), at(0, 0.8)).faceBoth('building', red, at(22, -0.5, 0.53), at(27, 0, 0.53), at(22, 0.3, 0.53));
  }
  return mesh;
}

// Its axle is the x axis.
function pumpRotor() {
  const mesh = new Mesh().box('building', steel, [-0.1, -0.2, -0.2], [0.25, 0.2, 0.2]);
  const count = 12;
  for (let i = 0; i < count; i += 1) {
    const at = (turn, out, x) => [x, Math.cos(((i + turn) / count) * Math.PI * 2) * out, Math.sin(((i + turn) / count) * Math.PI * 2) * out];
    mesh.faceBoth('building', i % 3 ? white : red, at(-0.2, 0.9, 0), at(-0.34, 2.7, 0), at(0.3, 2.7, 0.3), at(0.16, 0.9, 0.16));
    mesh.beam('building', steel, at(0, 1.9, 0.1), at(1, 1.9, 0.1), 0.06).beam('building', steel, [0.1, 0, 0], at(0, 2.5, 0.1), 0.05);
  }
  return mesh;
}

// Three boards round a mast, with a star on top.
function arcadeBanner(random) {
  const mesh = new Mesh();
  const [half, near] = [3.3, 1.95];
  for (let side = 0; side < 3; side += 1) {
    const board = new Mesh().box('building', steel, [-half - 0.1, 0, near - 0.25], [half + 0.1, 3.4, near]);
    board.picture('poster', poster(random.integer(0, 1) + side * 2), [half, 0.15, near + 0.03], [half, 3.25, near + 0.03], [-half, 3.25, near + 0.03], [-half, 0.15, near + 0.03]);
    for (let i = 0; i < 9; i += 1) for (const y of [-0.12, 3.52]) board.box('light', [orange, yellow, teal][i % 3], [-half + i * 0.8, y - 0.1, near - 0.1], [-half + i * 0.8 + 0.25, y + 0.1, near + 0.12]);
    mesh.append(board.standing([0, 0, 0], side * 120));
  }
  for (const z of [0.22, -0.22]) {
    const star = Array.from({ length: 10 }, (_, i) => [Math.sin((i / 5) * Math.PI) * (i % 2 ? 0.7 : 1.7), 5.4 + Math.cos((i / 5) * Math.PI) * (i % 2 ? 0.7 : 1.7), z]);
    star.forEach((point, i) => mesh.faceBoth('light', i % 2 ? yellow : orange, [0, 5.4, z * 2], point, star[(i + 1) % 10]));
  }
  return mesh;
}

// The arm of a workshop: each joint's mesh begins at it.
const armJoints = [
  { name: 'Base', position: [0, 1.6, 0], mesh: () => new Mesh().loft('building', orange, [circle(1.5, 10), circle(1.2, 10, 1.4)]).box('building', orange, [-0.9, 1, -0.7], [-0.45, 3, 0.7]).box('building', orange, [0.45, 1, -0.7], [0.9, 3, 0.7]).beam('building', steel, [-1.05, 2.4, 0], [1.05, 2.4, 0], 0.6) },
  { name: 'Hand', position: [0, 2.4, 0], mesh: () => new Mesh().beam('building', orange, [0, -0.4, 0], [0, 5, 0], 0.85).beam('building', steel, [-0.7, 5, 0], [0.7, 5, 0], 0.8).beam('building', orange, [0, 5, -0.8], [0, 5.4, 4.2], 0.62).box('building', steel, [-0.42, 4.5, -1.7], [0.42, 5.4, -0.7]).box('light', yellow, [-0.44, 2.2, -0.44], [0.44, 2.5, 0.44]) },
  { name: 'Hook', position: [0, 5.3, 4.2], mesh: () => new Mesh().beam('building', steel, [0, 0.2, 0], [0, -1.3, 0], 0.3).box('building', steel, [-0.9, -1.6, -0.25], [0.9, -1.3, 0.25]).box('building', red, [-0.9, -2.4, -0.2], [-0.7, -1.6, 0.2]).box('building', red, [0.7, -2.4, -0.2], [0.9, -1.6, 0.2]).box('building', teal, [-0.68, -2.9, -0.6], [0.68, -1.8, 0.6]) },
];

// All of a swarm in one shape.
function swarm(random, { count = 12, radius = 17, up = 24 } = {}) {
  const mesh = new Mesh();
  for (let i = 0; i < count; i += 1) {
    const drone = new Mesh().box('building', steel, [-0.45, -0.14, -0.6], [0.45, 0.16, 0.6]).box('light', [teal, orange, yellow][i % 3], [-0.3, -0.24, -0.45], [0.3, -0.14, 0.45]);
    for (const [x, z] of [[1, 1], [1, -1], [-1, 1], [-1, -1]]) drone.beam('building', white, [0, 0.05, 0], [x * 0.95, 0.12, z * 0.95], 0.1).loft('building', shade(steel, 1.6), [circle(0.6, 8, 0.2, [x * 0.95, z * 0.95]), circle(0.6, 8, 0.23, [x * 0.95, z * 0.95])], { bottom: true });
    const angle = (i / count) * 360;
    mesh.append(drone.standing(yaw([0, up + Math.sin(i * 2.1) * 4.5, radius * random.between(0.85, 1.15)], angle), angle + 90));
  }
  return mesh;
}

// ---- the beach ----

const beachThings = [
  ...[red, teal, yellow].map((look) => () => parasolOf(look)), ...[orange, blue, white].map((look) => () => towelOf(look)),
  ...[red, blue].map((look) => () => ballOf(look)), ...[teal, yellow].map((look) => () => boardOf(look)), () => castle(), () => coolBox(),
];
function parasolOf(look) {
  const mesh = new Mesh().beam('building', white, [0, -0.3, 0], [0, 2.5, 0], 0.08);
  const ring = circle(1.6, 8, 2.1);
  ring.forEach((point, i) => mesh.faceBoth('building', i % 2 ? white : look, ring[(i + 1) % 8], [0, 2.75, 0], point));
  for (const x of [-1, 1]) mesh.box('building', look, [x * 0.9 - 0.32, 0.28, -0.9], [x * 0.9 + 0.32, 0.36, 0.6]).beam('building', look, [x * 0.9, 0.32, 0.6], [x * 0.9, 0.95, 1.05], 0.6).box('building', wood, [x * 0.9 - 0.3, 0, -0.8], [x * 0.9 + 0.3, 0.28, -0.7]).box('building', wood, [x * 0.9 - 0.3, 0, 0.4], [x * 0.9 + 0.3, 0.28, 0.5]);
  return mesh;
}
const towelOf = (look) => [0, 1, 2, 3, 4].reduce((mesh, i) => mesh.box('building', i % 2 ? white : look, [-0.55, 0, -1 + i * 0.4], [0.55, 0.05, -0.6 + i * 0.4], { bottom: false }), new Mesh());
function ballOf(look) {
  const ring = (i) => circle(Math.sin((i / 5) * Math.PI) * 0.38 + 0.001, 8, 0.38 - Math.cos((i / 5) * Math.PI) * 0.38);
  const mesh = new Mesh();
  for (let i = 0; i < 5; i += 1) ring(i).forEach((point, k) => mesh.face('building', k % 2 ? white : look, ring(i)[(k + 1) % 8], ring(i + 1)[(k + 1) % 8], ring(i + 1)[k], point));
  return mesh;
}
function boardOf(look) {
  const outline = [[-0.3, 0], [-0.34, 0.9], [-0.2, 1.8], [0, 2.2], [0.2, 1.8], [0.34, 0.9], [0.3, 0]];
  return new Mesh().faceBoth('building', look, ...outline.map(([x, y]) => [x, y - 0.2, y * 0.1])).faceBoth('building', white, ...[[-0.08, 0], [-0.08, 1.9], [0.08, 1.9], [0.08, 0]].map(([x, y]) => [x, y - 0.2, y * 0.1 + 0.02]));
}
function castle() {
  const sand = colour('#E2BE84');
  const mesh = new Mesh().loft('building', sand, [circle(1, 8, -0.1), circle(0.75, 8, 0.4)]);
  for (const [x, z] of [[0.45, 0.45], [-0.45, 0.45], [0.45, -0.45], [-0.45, -0.45], [0, 0]]) mesh.loft('building', shade(sand, 0.94), [circle(0.2, 6, 0.35, [x, z]), circle(0.16, 6, 0.85, [x, z])]);
  return mesh.beam('building', wood, [0, 0.8, 0], [0, 1.4, 0], 0.03).faceBoth('building', red, [0, 1.15, 0], [0, 1.4, 0], [0.35, 1.27, 0]);
}
const coolBox = () => new Mesh().box('building', blue, [-0.4, 0, -0.25], [0.4, 0.4, 0.25]).box('building', white, [-0.42, 0.4, -0.27], [0.42, 0.52, 0.27]);

// Each way to lay the beach out is as good as the others: one thing in every stretch of it.
const layouts = 3;
function beachOf({ source, line, sideAt, view }) {
  const { side, from, to } = source.beach;
  const way = side === 'left' ? -1 : 1;
  const start = line.distance(from);
  const length = (line.distance(to) - start + line.length) % line.length;
  const placesOf = (layout) => {
    const random = new Random(`${source.seed} beach ${layout}`);
    const order = beachThings.map((_, i) => [random.next(), i]).sort((a, b) => a[0] - b[0]).map(([, i]) => i);
    return order.map((stretch, i) => {
      const sample = line.sample(Math.round((start + ((stretch + random.between(0.2, 0.8)) / order.length) * length) / line.step));
      const { width } = sideAt(sample.index, side);
      return { name: `Place_${i}`, position: rounded(line.beside(sample, way * (sample.half + random.between(width * 0.4, width - 2)), -0.04)) };
    });
  };
  const slots = Array.from({ length: layouts }, (_, i) => ({ name: `Layout_${i}`, children: placesOf(i) }));
  const random = new Random(`${source.seed} beach`);
  const props = beachThings.map((make, i) => ({ ...view(`beach_${i}`, make()), name: `Thing_${i}`, position: slots[0].children[i].position, rotation: [0, random.integer(0, 359), 0] }));
  return { name: 'Beach', components: [{ type: 'BeachProps', slots: slots.map(({ name }) => name), props: props.map(({ name }) => name) }], children: [...slots, ...props] };
}

// ---- light that runs along a wall ----

const trailLength = 12; // m of one picture
function trailOf({ source, line, sideAt }) {
  const mesh = new Mesh();
  for (const { side, from, to } of source.trails) {
    const way = side === 'left' ? -1 : 1;
    const [first, last] = [line.index(from), line.index(to)];
    const count = (last - first + line.count) % line.count;
    for (let i = 0; i < count; i += 1) {
      const ends = [i, i + 1].map((step) => {
        const sample = line.sample(first + step);
        const across = way * (sample.half + sideAt(first + step, side).width + 0.03);
        return [0.76, 0.98].map((up) => line.beside(sample, across, up));
      });
      const u = [i, i + 1].map((step) => (step * line.step) / trailLength);
      mesh.face('trail', teal, ends[0][0], ends[0][1], ends[1][1], ends[1][0]);
      mesh.polygons.at(-1).uvs = [[u[0], 1], [u[0], 0], [u[1], 0], [u[1], 1]];
    }
  }
  return mesh;
}

// ---- objects of a track ----

const rounded = (point) => point.map((value) => Math.round(value * 1000) / 1000);

// `stood`: what the scenery has placed of these kinds. `arrows`: the boards outside of bends.
export function movingOf({ source, line, sideAt, stood, arrows, folder, write }) {
  const view = (name, mesh, more = {}) => {
    write(`${folder}/moving/${name}.mesh`, mesh.toFile());
    return { name, components: [{ type: 'MeshView', mesh: `${folder}/moving/${name}.mesh`, materials: Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`])), ...more }] };
  };
  const running = (name, mesh, type) => {
    const made = view(name, mesh, { castsShadows: false });
    return { ...made, components: [...made.components, { type }] };
  };
  const random = new Random(`${source.seed} moving`);
  const once = new Map(); // views of what there is more than one of
  const shared = (name, make) => {
    if (!once.has(name)) once.set(name, view(name, make()));
    return once.get(name);
  };
  const on = ({ place, heading, size }, offset) => rounded(add(place, yaw(scale(offset, size), heading)));

  const makers = {
    windTurbine: (spot) => ({ ...shared('turbine', turbineRotor), position: on(spot, hub.windTurbine), rotation: [0, spot.heading, random.integer(0, 119)], scale: spot.size }),
    windPump: (spot) => ({ ...shared('pump', pumpRotor), position: on(spot, hub.windPump), rotation: [0, spot.heading - 90, 0], scale: spot.size }),
    arcadeSign: (spot) => ({ ...view('arcade', arcadeBanner(random)), position: on(spot, [0, 9.4, 0]), rotation: [0, spot.heading, 0], scale: spot.size }),
    robotArm: (spot) => {
      const [base, hand, hook] = armJoints.map(({ name, position, mesh }) => ({ ...shared(`arm_${name}`, mesh), name, position }));
      return {
        position: rounded(spot.place), rotation: [0, spot.heading, 0], scale: spot.size,
        components: [{ type: 'RobotArm', _baseJoint: 'Base', _handJoint: 'Base/Hand', _hookJoint: 'Base/Hand/Hook', _baseJointRotationValue: random.integer(-25, 25), _handJointRotationValue: random.integer(-40, 5) }],
        children: [{ ...base, children: [{ ...hand, children: [hook] }] }],
      };
    },
    drones: (spot, i) => ({
      position: rounded(spot.place), components: [{ type: 'DroneRotation', _movingObjs: 'Swarm', _pivotObject: 'Pivot' }],
      children: [{ ...view(`swarm_${i}`, swarm(random, spot.options), { castsShadows: false }), name: 'Swarm' }, { name: 'Pivot' }],
    }),
    // The light lies on the road as that of other lamps does, so it has no place of its own.
    desertLamp: (spot, i) => {
      const light = bulb().standing(spot.place, spot.heading);
      const onGround = new Mesh();
      lampLight(onGround, line, sideAt, spot.lamp);
      light.append(onGround);
      for (const polygon of onGround.polygons) polygon.slot = 'lampLightNear'; // brighter than that of lamps which always shine
      return {
        components: [{ type: 'BoxCollider', isTrigger: true, centre: rounded(add(spot.place, [0, 3, 0])), size: [70, 12, 70] }, { type: 'StreetLampDesert' }],
        children: [{
          ...view(`lamp_${i}`, light, { castsShadows: false }), name: 'Lamp', active: false,
          children: [{ name: 'Glow', position: on(spot, [0, 5.5, 2.4]), components: [{ type: 'Decal', facesCamera: true, size: [2, 2], colour: '#FFB76590', material: 'materials/glow.json' }] }],
        }],
      };
    },
  };
  const made = Object.fromEntries(Object.keys(makers).map((kind) => [kind, stood.filter((spot) => spot.kind === kind).map((spot, i) => ({ ...makers[kind](spot, i), name: `${kind}_${i}` }))]));
  const names = (kind) => made[kind].map(({ name }) => name);
  const turns = { windMillfan: names('windTurbine'), woodenWindMillFan: names('windPump'), arcadeBanner: names('arcadeSign')[0] };
  return {
    name: 'Moving',
    components: Object.values(turns).flat().some(Boolean) ? [{ type: 'DesertPropsRotation', ...turns }] : [],
    children: [
      ...Object.values(made).flat(),
      ...(arrows.polygons.length ? [running('arrows', arrows, 'ArrowMovements')] : []),
      ...(source.trails ? [running('trail', trailOf({ source, line, sideAt }), 'EVTrackTrailEffect')] : []),
      ...(source.beach ? [beachOf({ source, line, sideAt, view })] : []),
    ],
  };
}

const draw = (width, height, shapes) => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${shapes}</svg>`).render().asPng();

// One arrow to the right, of lamps on a dark board.
export const drawArrow = () => draw(128, 128, `<rect width="128" height="128" fill="#141731"/>
  <path d="M14 14H52L96 64L52 114H14L58 64Z" fill="#FFB02E"/><path d="M74 14H88L128 60V68L88 114H74L118 64Z" fill="#FF5A2C"/>`);
export const drawTrail = () => draw(256, 16, `<defs><linearGradient id="a"><stop offset="0" stop-color="#000"/><stop offset="0.55" stop-color="#444"/><stop offset="0.9" stop-color="#FFF"/><stop offset="0.94" stop-color="#000"/></linearGradient></defs>
  <rect width="256" height="16" fill="#000"/><rect y="2" width="256" height="12" fill="url(#a)"/>`);
