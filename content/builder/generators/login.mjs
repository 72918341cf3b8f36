// Draws what is on the road of the login screen: a car, and things beside the road.
//
// They are 3D models, seen from above at an angle (lib/modelPicture.mjs). On the screen, the road leads to the lower left.
// Lengths are metres, and the models stand on the ground at y = 0.
import { createRequire } from 'node:module';
import { Mesh, circlePoints } from '../lib/mesh.mjs';
import { toPng } from '../lib/modelPicture.mjs';
import { clamp, colour, yaw } from '../lib/vector.mjs';
import { wholeCarMesh } from './cars/index.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

export const sources = ['source/cars'];

// If you change the size of a picture, also change it in content/ui/screens/LoginScreen.json. The sizes there are half of those in pixels.
const pixelsPerMetre = 150;
const towardsLowerLeft = 225; // degrees

const metal = colour('#58608C');
const turquoise = colour('#1CC8B7');
const yellow = colour('#FFC93C');
const orange = colour('#FF6B2C');
const stone = colour('#8A83B8');
const leaves = colour('#2FA36B');

// Returns a horizontal ring with few corners, at the height `y`. `depth` is its size along z, compared with its size along x.
function ring(radius, y, corners = 6, depth = 1) {
  return circlePoints(radius, corners, y).map(([x, height, z]) => [x, height, z * depth]);
}

function addPost(mesh, height) {
  return mesh.addLoft('', metal, [ring(0.09, 0), ring(0.05, height)]);
}

// ---- Things beside the road ----

function streetLamp() {
  const postHeight = 3.4;
  const overTheRoad = 135; // degrees
  const arm = new Mesh()
    .addBox('', metal, [-0.04, postHeight, -0.04], [0.04, postHeight + 0.08, 1.2])
    .addBox('lamp', [1, 1, 1], [-0.12, postHeight - 0.1, 0.7], [0.12, postHeight, 1.3]);
  return addPost(new Mesh(), postHeight).append(arm.placedAt([0, 0, 0], overTheRoad));
}

function lantern() {
  const postHeight = 2.2;
  const lampTop = postHeight + 0.45;
  return addPost(new Mesh(), postHeight)
    .addBox('lamp', [1, 0.9, 0.7], [-0.2, postHeight, -0.2], [0.2, lampTop, 0.2])
    .addBox('', orange, [-0.27, lampTop, -0.27], [0.27, lampTop + 0.1, 0.27]);
}

function bin() {
  return new Mesh()
    .addLoft('', turquoise, [ring(0.26, 0, 8), ring(0.33, 0.85, 8)])
    .addLoft('', yellow, [ring(0.36, 0.85, 8), ring(0.3, 0.98, 8)]); // lid
}

function rock() {
  return new Mesh().addLoft('', stone, [ring(0.75, 0, 7, 0.8), ring(0.7, 0.35, 7, 0.7), ring(0.3, 0.75, 7, 0.8)]);
}

function bush() {
  const ball = (x, z, radius) => {
    const rings = [
      ring(radius * 0.7, 0, 7), ring(radius, radius * 0.5, 7), ring(radius * 0.85, radius * 1.1, 7), ring(radius * 0.35, radius * 1.5, 7),
    ];
    return new Mesh().addLoft('', leaves, rings).moved([x, 0, z]);
  };
  return new Mesh().append(ball(0.5, 0.35, 0.5), ball(-0.45, 0.2, 0.6), ball(0.1, -0.3, 0.45));
}

// ---- Flat pictures ----

// Returns a white picture. `opacityAt(x, y)` is the opacity of a pixel, from 0 to 1.
function whitePicture(width, height, opacityAt) {
  const png = new PNG({ width, height });
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      const opacity = Math.round(clamp(opacityAt(x, y), 0, 1) * 255);
      png.data.set([255, 255, 255, opacity], (y * width + x) * 4);
    }
  return PNG.sync.write(png);
}

// Returns the dashed line in the middle of the road.
function dashes() {
  const dashCount = 29;
  const dashLength = 25; // pixels
  const dashDistance = 50; // pixels from the start of a dash to the start of the next one
  const isInDash = (x, y) => x % dashDistance < dashLength && y > 3 && y < 12;
  return whitePicture(dashCount * dashDistance, 16, (x, y) => (isInDash(x, y) ? 1 : 0));
}

// Returns a round spot of light that fades towards its edge.
function glow() {
  const size = 128;
  const radius = size / 2;
  const centre = (size - 1) / 2;
  return whitePicture(size, size, (x, y) => {
    const distance = Math.hypot(x - centre, y - centre);
    return distance < radius ? (1 - distance / radius) ** 2 : 0;
  });
}

export async function build(write, read) {
  const car = wholeCarMesh(JSON.parse(read('source/cars/2-coupe.json')));
  const models = {
    car: car.transformed((point) => yaw(point, towardsLowerLeft)),
    lamp: streetLamp(), boxLamp: lantern(), bin: bin(), rock: rock(), bush: bush(),
  };
  for (const [name, model] of Object.entries(models)) write(`ui/pictures/login/${name}.png`, toPng(model, pixelsPerMetre));
  write('ui/pictures/login/dashes.png', dashes());
  write('ui/pictures/login/glow.png', glow());
}
