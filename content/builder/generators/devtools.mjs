import { createRequire } from 'node:module';
import { circle, Mesh } from '../lib/mesh.mjs';
import { colour, Random, shade, yaw } from '../lib/vector.mjs';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// What stands in the developers' scenes: a yard, and plain bodies to throw, load and look at.

const white = [1, 1, 1], orange = colour('#FF6B2C'), yellow = colour('#FFC93C'), teal = colour('#1CC8B7'), red = colour('#F0384B');
const steel = colour('#3B3F5E'), concrete = colour('#BDB3B8');

function yard() {
  const mesh = new Mesh(), tile = 5, reach = 14;
  for (let x = -reach; x < reach; x += 1)
    for (let z = -reach; z < reach; z += 1) {
      const [left, near] = [x * tile, z * tile];
      mesh.face('ground', colour((x + z) % 2 ? '#565A7C' : '#50536F'), [left, 0, near], [left, 0, near + tile], [left + tile, 0, near + tile], [left + tile, 0, near]);
    }
  const edge = reach * tile, far = 500, grass = colour('#6FB653');
  for (const turn of [0, 90, 180, 270]) {
    const at = (x, z) => yaw([x, -0.02, z], turn);
    mesh.face('ground', grass, at(-edge, edge), at(-far, far), at(far, far), at(edge, edge));
  }
  const random = new Random('yard');
  for (let degrees = 0; degrees < 360; degrees += 9) {
    const [wide, high] = [random.between(5, 9), random.between(4, 16)];
    const wall = [orange, yellow, teal, red, concrete][random.integer(0, 4)];
    const block = new Mesh().box('building', wall, [-wide / 2, 0, -4], [wide / 2, high, 4], { bottom: false, topColour: shade(wall, 1.15) });
    mesh.append(block.standing(yaw([0, 0, 104], degrees), degrees));
  }
  return mesh;
}

const cube = () => new Mesh().box('body', white, [-0.5, -0.5, -0.5], [0.5, 0.5, 0.5]);
// Half spheres at both ends of a middle of this length.
function capsule(middle) {
  const rings = [];
  for (let angle = -85; angle <= 85; angle += 10) {
    const [up, out] = [Math.sin((angle * Math.PI) / 180) / 2, Math.cos((angle * Math.PI) / 180) / 2];
    rings.push(circle(out, 24, up + (Math.sign(angle) * middle) / 2));
  }
  return new Mesh().loft('body', white, rings, { bottom: true });
}
const onSides = ([x, y, z], [nx, ny]) => (Math.abs(ny) > 0.7 ? [x + 0.5, 0.5 - z] : Math.abs(nx) > 0.7 ? [z + 0.5, 0.5 - y] : [x + 0.5, 0.5 - y]);
const around = (height) => ([x, y, z]) => [x * Math.sign(z || 1) + 0.5, 0.5 - y / height];

const pole = (radius, from, to, look) => new Mesh().loft('body', look, [circle(radius, 12, from), circle(radius, 12, to)]);
const lying = (mesh) => mesh.placed(([x, y, z]) => [x, -z, y]); // what stood up now points ahead
const barrel = () => lying(pole(0.28, -0.4, 1.8, steel).append(pole(0.36, 1.8, 2.1, orange)));
const stand = () => new Mesh().loft('body', concrete, [circle(1.5, 8, 0), circle(1.1, 8, 0.5)]).append(pole(0.4, 0.5, 1.2, steel));
function target() {
  const mesh = pole(0.1, 0, 1.3, steel);
  [[1, red], [0.72, white], [0.42, red]].forEach(([radius, look], i) => mesh.append(lying(pole(radius, -0.08 - i * 0.02, 0.08 + i * 0.02, look)).moved([0, 2, 0])));
  return mesh;
}
const board = () => new Mesh().picture('board', [0, 0, 1, 1], [-3.2, -1.8, 0], [-3.2, 1.8, 0], [3.2, 1.8, 0], [3.2, -1.8, 0]);
const post = () => new Mesh().box('body', steel, [-3.5, -2.1, 0.05], [3.5, 2.1, 0.35]).box('body', steel, [-0.3, -6, 0.1], [0.3, -2, 0.3]);
const fin = () => new Mesh().loft('body', steel, [[0.9, 0], [0.7, 0.5], [0.3, 1]].map(([long, up]) => [[-0.08, up, -long], [0, up, long - up * 1.2], [0.08, up, -long]]), { bottom: true });

const pictures = {
  Decals_1: '<rect width="256" height="256" fill="#FF6B2C"/><path d="M0 60h256v34H0zm0 60h256v16H0zm0 40h256v34H0z" fill="#FFF3E0"/>',
  Decals_2: '<rect width="256" height="256" fill="#12162E"/><path d="M0 0h64v64H0zM128 0h64v64h-64zM64 64h64v64H64zM192 64h64v64h-64zM0 128h64v64H0zM128 128h64v64h-64zM64 192h64v64H64zM192 192h64v64h-64z" fill="#FFC93C"/>',
  Decals_3: '<rect width="256" height="256" fill="#1CC8B7"/><path d="M150 20 70 140h52l-20 96 88-126h-54z" fill="#FFFFFF"/>',
};

export async function build(write) {
  const bodies = { yard: [yard()], barrel: [barrel(), { crease: 40 }], stand: [stand()], target: [target(), { crease: 40 }], board: [board()], post: [post()], fin: [fin()] };
  for (const [name, [mesh, options]] of Object.entries(bodies)) write(`devtools/meshes/${name}.mesh`, mesh.toFile(options));
  write('devtools/meshes/cube.mesh', cube().toFile({ uv: onSides }));
  write('devtools/meshes/sphere.mesh', capsule(0).toFile({ crease: 60, uv: around(1) }));
  write('devtools/meshes/capsule.mesh', capsule(1).toFile({ crease: 60, uv: around(2) }));
  for (const [name, picture] of Object.entries(pictures))
    write(`devtools/models/${name}.png`, new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">${picture}</svg>`).render().asPng());
}
