// Draws what is on the road of the login screen: a car, and things beside the road.
//
// They are 3D models, seen from above at an angle (lib/modelPicture.mjs). On the screen, the road leads to the lower left.
// Lengths are metres, and the models stand on the ground at y = 0.
import { createRequire } from 'node:module';
import { Mesh, circlePoints } from '../lib/mesh.mjs';
import { drawMesh } from '../lib/modelPicture.mjs';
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
function ring({ radius, y, corners = 6, depth = 1 }) {
  return circlePoints(radius, corners, y).map(([x, height, z]) => [x, height, z * depth]);
}

function addPost(mesh, height) {
  return mesh.addLoft('', metal, [ring({ radius: 0.09, y: 0 }), ring({ radius: 0.05, y: height })]);
}

// ---- Things beside the road ----

function streetLampMesh() {
  const postHeight = 3.4;
  const overTheRoad = 135; // degrees
  const arm = new Mesh()
    .addBox('', metal, [-0.04, postHeight, -0.04], [0.04, postHeight + 0.08, 1.2])
    .addBox('lamp', [1, 1, 1], [-0.12, postHeight - 0.1, 0.7], [0.12, postHeight, 1.3]); // below the end of the arm
  return addPost(new Mesh(), postHeight).append(arm.placedAt([0, 0, 0], overTheRoad));
}

function lanternMesh() {
  const postHeight = 2.2;
  const lampTop = postHeight + 0.45;
  return addPost(new Mesh(), postHeight)
    .addBox('lamp', [1, 0.9, 0.7], [-0.2, postHeight, -0.2], [0.2, lampTop, 0.2])
    .addBox('', orange, [-0.27, lampTop, -0.27], [0.27, lampTop + 0.1, 0.27]);
}

function binMesh() {
  return new Mesh()
    .addLoft('', turquoise, [ring({ radius: 0.26, y: 0, corners: 8 }), ring({ radius: 0.33, y: 0.85, corners: 8 })])
    .addLoft('', yellow, [ring({ radius: 0.36, y: 0.85, corners: 8 }), ring({ radius: 0.3, y: 0.98, corners: 8 })]); // lid
}

function rockMesh() {
  return new Mesh().addLoft('', stone, [
    ring({ radius: 0.75, y: 0, corners: 7, depth: 0.8 }),
    ring({ radius: 0.7, y: 0.35, corners: 7, depth: 0.7 }),
    ring({ radius: 0.3, y: 0.75, corners: 7, depth: 0.8 }),
  ]);
}

function bushMesh() {
  const balls = [{ x: 0.5, z: 0.35, radius: 0.5 }, { x: -0.45, z: 0.2, radius: 0.6 }, { x: 0.1, z: -0.3, radius: 0.45 }];
  const mesh = new Mesh();
  for (const { x, z, radius } of balls) {
    const ball = new Mesh().addLoft('', leaves, [
      ring({ radius: radius * 0.7, y: 0, corners: 7 }),
      ring({ radius, y: radius * 0.5, corners: 7 }),
      ring({ radius: radius * 0.85, y: radius * 1.1, corners: 7 }),
      ring({ radius: radius * 0.35, y: radius * 1.5, corners: 7 }),
    ]);
    mesh.append(ball.moved([x, 0, z]));
  }
  return mesh;
}

// ---- Flat pictures ----

// Returns a white picture. `opacityAt(x, y)` is the opacity of a pixel, from 0 to 1.
function drawWhitePicture(width, height, opacityAt) {
  const png = new PNG({ width, height });
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      const opacity = Math.round(clamp(opacityAt(x, y), 0, 1) * 255);
      png.data.set([255, 255, 255, opacity], (y * width + x) * 4);
    }
  return PNG.sync.write(png);
}

// Returns the dashed line in the middle of the road.
function drawDashes() {
  const dashCount = 29;
  const dashLength = 25; // pixels
  const dashDistance = 50; // pixels from the start of a dash to the start of the next one
  const isInDash = (x, y) => x % dashDistance < dashLength && y > 3 && y < 12;
  return drawWhitePicture(dashCount * dashDistance, 16, (x, y) => (isInDash(x, y) ? 1 : 0));
}

// Returns a round spot of light that fades towards its edge.
function drawGlow() {
  const size = 128;
  const radius = size / 2;
  const centre = (size - 1) / 2;
  return drawWhitePicture(size, size, (x, y) => {
    const distance = Math.hypot(x - centre, y - centre);
    return distance < radius ? (1 - distance / radius) ** 2 : 0;
  });
}

export default async function writeLoginPictures(write, read) {
  const car = wholeCarMesh(JSON.parse(read('source/cars/2-coupe.json')));
  const models = {
    car: car.transformed((point) => yaw(point, towardsLowerLeft)),
    lamp: streetLampMesh(), boxLamp: lanternMesh(), bin: binMesh(), rock: rockMesh(), bush: bushMesh(),
  };
  for (const [name, model] of Object.entries(models)) write(`ui/pictures/login/${name}.png`, drawMesh(model, pixelsPerMetre));
  write('ui/pictures/login/dashes.png', drawDashes());
  write('ui/pictures/login/glow.png', drawGlow());
}
