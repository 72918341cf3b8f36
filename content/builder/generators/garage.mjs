import { circle, Mesh } from '../lib/mesh.mjs';
import { colour, mix, Random, shade } from '../lib/vector.mjs';
import { garland, ring, tyres, viewsIn } from './landing.mjs';
import { poster } from './tracks/posters.mjs';
import { props } from './tracks/props.mjs';

// The garage that every player has: a workshop at the sea, with the podium in its middle. The camera goes round the car
// inside of it, so that all four sides are worth a look.

const half = 11; // m from the middle to the walls
const height = 6.4;

const navy = colour('#1E2547');
const wall = colour('#6B57B5');
const wainscot = colour('#3D3F8C');
const steel = colour('#4A4F7A');
const orange = colour('#FF6B2C');
const teal = colour('#1CC8B7');
const yellow = colour('#FFC93C');
const red = colour('#F0384B');
const white = colour('#F4ECE4');
const wood = colour('#B9764C');
const warm = colour('#FFE0A0');
const neon = colour('#2FE6D2');

function floor() {
  const mesh = new Mesh();
  const tones = ['#4B4A94', '#56549F'].map(colour);
  const size = 2.2;
  for (let x = -5; x < 5; x += 1) for (let z = -5; z < 5; z += 1) {
    const [x0, z0, x1, z1] = [x * size, z * size, (x + 1) * size, (z + 1) * size];
    mesh.face('building', tones[(x + z) & 1], [x0, 0, z0], [x0, 0, z1], [x1, 0, z1], [x1, 0, z0]);
  }
  ring(mesh, 4.5, 4.9, 0.015, (i) => (i % 2 ? white : orange), 48);
  // The way out, through the doors.
  for (const z of [-4.4, 4.4]) for (const edge of [-2, 2])
    mesh.face('building', yellow, [5.6, 0.012, z + edge - 0.08], [5.6, 0.012, z + edge + 0.08], [half, 0.012, z + edge + 0.08], [half, 0.012, z + edge - 0.08]);
  return mesh;
}

// A wall along z at x = half, seen from the middle. The others are turned copies.
function plainWall() {
  const mesh = new Mesh();
  mesh.box('building', wainscot, [half, 0, -half], [half + 0.3, 1.2, half], { topColour: orange });
  mesh.box('building', orange, [half + 0.02, 1.2, -half], [half + 0.3, 1.32, half]);
  mesh.box('building', wall, [half + 0.06, 1.32, -half], [half + 0.3, height, half]);
  for (const z of [-half + 0.25, half - 0.25]) mesh.box('building', navy, [half - 0.35, 0, z - 0.25], [half + 0.1, height, z + 0.25]);
  return mesh;
}

function doors() {
  const mesh = plainWall();
  for (const [z, look] of [[-4.4, teal], [4.4, orange]]) {
    mesh.box('building', navy, [half - 0.12, 0, z - 2.6], [half + 0.1, 4.5, z + 2.6]);
    for (let row = 0; row < 6; row += 1) {
      const [low, high] = [0.08 + row * 0.68, 0.72 + row * 0.68];
      mesh.box('building', shade(look, row % 2 ? 0.94 : 1), [half - 0.2, low, z - 2.3], [half, high, z + 2.3]);
      if (row === 3) for (const pane of [-1.6, -0.55, 0.5, 1.55]) mesh.box('light', warm, [half - 0.23, low + 0.14, z + pane - 0.4], [half, high - 0.14, z + pane + 0.4]);
    }
    mesh.box('light', neon, [half - 0.24, 4.56, z - 2.4], [half - 0.1, 4.66, z + 2.4]);
  }
  mesh.picture('poster', poster(1), [half - 0.05, 1.75, 1.25], [half - 0.05, 2.9, 1.25], [half - 0.05, 2.9, -1.25], [half - 0.05, 1.75, -1.25]);
  return mesh;
}

// The evening behind the panes is painted on a board.
function windows() {
  const mesh = new Mesh();
  const [sill, lintel] = [0.95, 5.3];
  mesh.box('building', wainscot, [half, 0, -half], [half + 0.5, sill, half], { topColour: white });
  mesh.box('building', wall, [half, lintel, -half], [half + 0.5, height, half]);
  const panes = 5;
  for (let i = 0; i <= panes; i += 1) {
    const z = -half + (i * 2 * half) / panes;
    mesh.box('building', navy, [half - 0.1, 0, z - 0.22], [half + 0.5, height, z + 0.22]);
    if (i < panes) mesh.box('building', navy, [half + 0.12, 3.9, z], [half + 0.24, 4, z + (2 * half) / panes]);
  }
  const far = half + 0.5;
  const sea = 2.1;
  const band = (low, high, lowLook, highLook) =>
    mesh.face('light', [lowLook, highLook, highLook, lowLook], [far, low, half], [far, high, half], [far, high, -half], [far, low, -half]);
  band(sill, sea, colour('#1F7F9E'), colour('#F0A080'));
  band(sea, 3.4, colour('#FFB070'), colour('#F2788A'));
  band(3.4, lintel, colour('#F2788A'), colour('#5A3F9E'));
  const place = (offset, [z, y]) => [far - offset, y, z];
  const disc = Array.from({ length: 24 }, (_, i) => [2.4 + Math.cos((i / 24) * Math.PI * 2) * 0.85, Math.max(sea, sea + 0.35 + Math.sin((i / 24) * Math.PI * 2) * 0.85)]);
  mesh.faceBoth('light', colour('#FFE9A8'), ...disc.map((point) => place(0.03, point)));
  const random = new Random('skyline');
  for (let z = -half; z < half; ) {
    const width = random.between(0.35, 0.9);
    if (Math.abs(z - 2.2) > 1.9) {
      const top = sea + random.between(0.25, 1.5) * Math.min(1, 0.35 + Math.abs(z - 2.2) / 9);
      const look = mix(colour('#8E4C9A'), colour('#5B3A8E'), random.next());
      mesh.faceBoth('light', look, ...[[z, sea], [z, top], [z + width, top], [z + width, sea]].map((point) => place(0.05, point)));
      for (let y = sea + 0.15; y < top - 0.15; y += 0.2) if (random.chance(0.5))
        mesh.faceBoth('light', warm, ...[[z + 0.1, y], [z + 0.1, y + 0.07], [z + 0.22, y + 0.07], [z + 0.22, y]].map((point) => place(0.07, point)));
    }
    z += width + random.between(0, 0.25);
  }
  for (let i = 0; i < 9; i += 1) {
    const [y, reach] = [sea - 0.12 - i * 0.12, 0.8 - i * 0.05 + random.between(-0.2, 0.2)];
    mesh.faceBoth('light', colour('#FFD79A'), ...[[2.4 - reach, y], [2.4 - reach, y + 0.04], [2.4 + reach, y + 0.04], [2.4 + reach, y]].map((point) => place(0.03, point)));
  }
  return mesh;
}

function wheel(mesh, [x, y, z], look) {
  const tyre = new Mesh().turned('building', colour('#23264A'), [[-0.13, 0.17], [-0.13, 0.33], [0.13, 0.33], [0.13, 0.17]], 12);
  const rim = new Mesh().turned('building', look, [[-0.1, 0.001], [-0.1, 0.18]], 6);
  mesh.append(tyre.append(rim).moved([x, y, z]));
}

// Shelves full of wheels, and two boards of the city's races.
function rack() {
  const mesh = plainWall();
  const looks = [orange, teal, white, yellow, red];
  for (const z of [-7.7, 7.7]) {
    for (const side of [-1.9, 1.9]) mesh.box('building', navy, [half - 0.75, 0, z + side - 0.06], [half - 0.05, 4, z + side + 0.06]);
    for (let shelf = 0; shelf < 4; shelf += 1) {
      const y = 0.25 + shelf * 1.05;
      mesh.box('building', orange, [half - 0.75, y - 0.08, z - 1.9], [half - 0.05, y, z + 1.9]);
      for (let i = 0; i < 5 && shelf < 3; i += 1) wheel(mesh, [half - 0.4, y + 0.34, z - 1.5 + i * 0.75], looks[(i + shelf * 2) % looks.length]);
    }
  }
  const frame = (z, number) => {
    mesh.box('building', navy, [half - 0.08, 2.25, z - 2.45], [half + 0.06, 4.65, z + 2.45]);
    mesh.picture('poster', poster(number), [half - 0.1, 2.35, z + 2.3], [half - 0.1, 4.55, z + 2.3], [half - 0.1, 4.55, z - 2.3], [half - 0.1, 2.35, z - 2.3]);
    mesh.box('light', warm, [half - 0.4, 4.78, z - 1.4], [half - 0.2, 4.86, z + 1.4]);
  };
  frame(-2.6, 0);
  frame(2.6, 3);
  return mesh;
}

// Where the work is done: benches, drawers, and tools on the wall.
function workshop() {
  const random = new Random('tools');
  const mesh = plainWall();
  for (const z of [-6.2, 1.2]) {
    mesh.box('building', wood, [half - 1.15, 0.95, z - 2.3], [half, 1.08, z + 2.3]);
    for (let i = 0; i < 4; i += 1) {
      const [from, to] = [z - 2.2 + i * 1.12, z - 1.15 + i * 1.12];
      mesh.box('building', i % 2 ? red : shade(red, 0.9), [half - 1.05, 0.08, from], [half, 0.95, to]);
      for (const y of [0.3, 0.55, 0.8]) mesh.box('building', white, [half - 1.09, y, from + 0.25], [half - 1.04, y + 0.05, to - 0.25]);
    }
    mesh.box('building', teal, [half - 0.04, 1.6, z - 2.2], [half + 0.07, 3.5, z + 2.2]);
    for (let at = z - 1.9; at < z + 1.9; at += 0.42) {
      const [top, reach] = [random.between(2.9, 3.25), random.between(0.5, 1.1)];
      const look = random.pick([white, yellow, orange, navy]);
      mesh.box('building', look, [half - 0.12, top - reach, at], [half - 0.04, top, at + 0.08]);
      mesh.box('building', look, [half - 0.13, top - 0.05, at - 0.06], [half - 0.04, top + 0.12, at + 0.14]);
    }
    mesh.box('light', neon, [half - 0.2, 3.75, z - 2.2], [half - 0.06, 3.85, z + 2.2]);
  }
  for (const [z, look] of [[-2.6, yellow], [5.1, teal], [6.4, orange]]) { // cupboards and a compressor
    mesh.box('building', look, [half - 0.9, 0, z - 0.58], [half, 2.6, z + 0.58]).box('building', navy, [half - 0.93, 0.1, z - 0.03], [half - 0.88, 2.5, z + 0.03]);
    for (const side of [-0.14, 0.14]) mesh.box('building', white, [half - 0.97, 1.2, z + side - 0.03], [half - 0.88, 1.5, z + side + 0.03]);
  }
  mesh.append(new Mesh().loft('building', red, [circle(0.5, 10, 0.15), circle(0.55, 10, 0.35), circle(0.55, 10, 1.5), circle(0.3, 10, 1.75)]).moved([half - 0.8, 0, 8.4]));
  return mesh;
}

function ceiling() {
  const mesh = new Mesh();
  mesh.box('building', colour('#2A2B63'), [-half, height, -half], [half, height + 0.2, half]);
  for (let x = -8.8; x <= 9; x += 4.4) mesh.box('building', navy, [x - 0.16, height - 0.45, -half], [x + 0.16, height, half]);
  const corners = circle(3.4, 6, height - 1);
  corners.forEach((corner, i) => mesh.beam('light', i % 2 ? warm : neon, corner, corners[(i + 1) % 6], 0.14).beam('building', navy, corner, [corner[0], height, corner[2]], 0.04));
  for (const z of [-7.6, 7.6]) for (const x of [-6.6, 0, 6.6]) mesh.box('building', navy, [x - 1.5, height - 0.72, z - 0.2], [x + 1.5, height - 0.6, z + 0.2]).box('light', white, [x - 1.4, height - 0.76, z - 0.1], [x + 1.4, height - 0.72, z + 0.1]);
  return mesh;
}

function furniture() {
  const random = new Random('garage');
  const mesh = new Mesh();
  for (const [x, z, count] of [[-8.9, 8.9, 4], [-7.9, 9.4, 3], [9.2, 0.4, 3], [9, -0.7, 2]]) tyres(mesh, x, z, count);
  for (const [x, z] of [[-9.4, -9.2], [9.3, 9.2]]) {
    mesh.append(new Mesh().loft('building', white, [circle(0.5, 8, 0), circle(0.7, 8, 0.7), circle(0.6, 8, 0.7), circle(0.6, 8, 0.6)], { topColour: colour('#6B4336') }).moved([x, 0, z]));
    mesh.append(props.palm(random).standing([x, 0.6, z], random.between(0, 360), 0.42));
  }
  for (const [x, z] of [[6.4, 2], [6.4, -2], [6.4, 6.8], [6.4, -6.8]]) {
    mesh.box('building', navy, [x - 0.24, 0, z - 0.24], [x + 0.24, 0.05, z + 0.24]);
    mesh.append(new Mesh().loft('building', orange, [circle(0.18, 8, 0.05), circle(0.12, 8, 0.3)], { top: false }).loft('building', white, [circle(0.12, 8, 0.3), circle(0.085, 8, 0.45)], { top: false }).loft('building', orange, [circle(0.085, 8, 0.45), circle(0.03, 8, 0.68)]).moved([x, 0, z]));
  }
  // A trolley with tools, where the last work was done.
  mesh.box('building', red, [-6.6, 0.2, -6.9], [-5.5, 1, -6.3]).box('building', steel, [-6.65, 1, -6.95], [-5.45, 1.06, -6.25]);
  for (const x of [-6.45, -5.65]) for (const z of [-6.8, -6.4]) mesh.box('building', navy, [x - 0.08, 0, z - 0.05], [x + 0.08, 0.2, z + 0.05]);
  const corners = [[-half + 0.4, -half + 0.4], [-half + 0.4, half - 0.4], [half - 0.4, half - 0.4], [half - 0.4, -half + 0.4]];
  corners.forEach((corner, i) => garland(mesh, corner, corners[(i + 1) % 4], 5.9));
  return mesh;
}

export async function build(write) {
  const view = viewsIn('garage', write);
  const room = { castsShadows: false }; // the light comes in through roof and walls
  const side = (name, mesh, turn) => view(name, mesh, { rotation: [0, turn, 0] }, room);
  const children = [
    view('Floor', floor(), {}, room), view('Ceiling', ceiling(), {}, room), side('Doors', doors(), 0), side('Workshop', workshop(), 90),
    side('Windows', windows(), 180), side('Rack', rack(), 270), view('Furniture', furniture()),
  ];
  write('sets/garage/garage.json', JSON.stringify({ name: 'Garage', children }, null, 1));
}
