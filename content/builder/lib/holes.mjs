// Finds holes in shapes. From outside, players should only see the fronts of surfaces. Backs are invisible, so where a back is the nearest
// surface, players look into the shape or through it. Either a surface is missing there, or it faces inwards.
import { doubleAreaOf, forEachPixelOf } from './pixels.mjs';
import { add, dot, length, mix, scale, sub, yaw } from './vector.mjs';

const pictureWidth = 128;   // pixels; pictures are square, and just large enough for the shape
const minDistance = 0.005;  // metres by which a back has to be nearer than any front, because many surfaces touch each other

// The camera looks at the shape from eight sides. `turn` is its direction in degrees clockwise from +z, and `pitch` how far it looks down.
const views = Array.from({ length: 8 }, (_, i) => ({ turn: 7 + i * 45, pitch: i % 2 === 0 ? 8 : 40 }));

// Throws an error if a shape has a hole. `name` is what the message calls the shape.
//   ground     holes below this y don't count
//   minPixels  smaller holes don't count; the shape itself is about 100 pixels wide
export function checkForHoles(name, { polygons }, { ground = 0, minPixels = 3 } = {}) {
  if (polygons.length === 0) return;
  const box = boxAround(polygons);
  for (const view of views) {
    const hole = findHole(polygons, cameraFor(view, box), { ground, minPixels });
    if (!hole) continue;
    const position = hole.map((value) => value.toFixed(2)).join(', ');
    throw new Error(`there is a hole in ${name} at [${position}]: a surface is missing, or faces inwards`);
  }
}

// Returns a point of the first hole that the camera sees, or undefined if there is none.
function findHole(polygons, camera, { ground, minPixels }) {
  const nearestFronts = new Float64Array(pictureWidth ** 2).fill(-Infinity);
  const nearestBacks = new Float64Array(pictureWidth ** 2).fill(-Infinity);
  for (const { points, isTwoSided } of polygons) {
    const corners = points.map(camera.project);
    for (let i = 2; i < corners.length; i += 1) {
      const triangle = [corners[0], corners[i - 1], corners[i]];
      const isFront = isTwoSided || doubleAreaOf(triangle) > 0;
      drawNearness(triangle, isFront ? nearestFronts : nearestBacks, ground);
    }
  }

  const showsBack = (pixel) => nearestBacks[pixel] > nearestFronts[pixel] + minDistance;
  let firstPixel;
  let pixelCount = 0;
  for (let pixel = 0; pixel < nearestBacks.length; pixel += 1) {
    // Single pixels and thin lines are only rounding errors at the edge of a surface.
    const isInHole = showsBack(pixel) && showsBack(pixel + 1) && showsBack(pixel + pictureWidth) && showsBack(pixel + pictureWidth + 1);
    if (!isInHole) continue;
    firstPixel ??= pixel;
    pixelCount += 1;
  }
  if (pixelCount < minPixels) return undefined;
  return camera.pointAt(firstPixel % pictureWidth, Math.floor(firstPixel / pictureWidth), nearestBacks[firstPixel]);
}

// Stores how near a triangle is to the camera, in each pixel where nothing else is nearer. The part below the ground is left out.
function drawNearness(triangle, nearest, ground) {
  const [a, b, c] = triangle;
  forEachPixelOf(triangle, (x, y, valueHere) => {
    const isBelowGround = valueHere(a.height, b.height, c.height) < ground;
    if (isBelowGround) return;
    const pixel = y * pictureWidth + x;
    nearest[pixel] = Math.max(nearest[pixel], valueHere(a.nearness, b.nearness, c.nearness));
  });
}

// ---- The camera ----

// Returns the middle of the smallest box around all points, and the radius of a ball around the box.
function boxAround(polygons) {
  const low = [Infinity, Infinity, Infinity];
  const high = [-Infinity, -Infinity, -Infinity];
  for (const { points } of polygons)
    for (const point of points)
      for (let axis = 0; axis < 3; axis += 1) {
        low[axis] = Math.min(low[axis], point[axis]);
        high[axis] = Math.max(high[axis], point[axis]);
      }
  return { middle: mix(low, high, 0.5), radius: length(sub(high, low)) / 2 };
}

// Returns a camera without perspective:
//   project(point)            returns the position in the picture, the `height` of the point, and its `nearness` to the camera in metres
//   pointAt(x, y, nearness)   returns the point that is seen at a position
function cameraFor({ turn, pitch }, { middle, radius }) {
  const sin = Math.sin((pitch * Math.PI) / 180);
  const cos = Math.cos((pitch * Math.PI) / 180);
  const right = yaw([1, 0, 0], turn);
  const down = yaw([0, -cos, -sin], turn);
  const towardsCamera = yaw([0, sin, -cos], turn);

  const centre = pictureWidth / 2;
  const pixelsPerMetre = (centre - 2) / radius;
  return {
    project(point) {
      const fromMiddle = sub(point, middle);
      return {
        x: centre + dot(fromMiddle, right) * pixelsPerMetre,
        y: centre + dot(fromMiddle, down) * pixelsPerMetre,
        height: point[1],
        nearness: dot(fromMiddle, towardsCamera),
      };
    },
    pointAt(x, y, nearness) {
      const across = scale(right, (x - centre) / pixelsPerMetre);
      const downwards = scale(down, (y - centre) / pixelsPerMetre);
      return add(add(middle, scale(towardsCamera, nearness)), add(across, downwards));
    },
  };
}
