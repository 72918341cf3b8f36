// Draws meshes as small pictures with a transparent background, for shop, garage and login screen.
//
// The camera looks towards +z and down at an angle. There is no perspective. The light is that of a low evening sun on the left.
import { createRequire } from 'node:module';
import { normalOf } from './mesh.mjs';
import { doubleAreaOf, forEachPixelOf } from './pixels.mjs';
import { fanOf, hasColourPerCorner } from './polygons.mjs';
import { add, clamp, colour, dot, mix, normalize, scale } from './vector.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

const cameraPitch = Math.asin(0.552); // radians. The road on the login screen has the same slope.
const toCamera = [0, Math.sin(cameraPitch), -Math.cos(cameraPitch)];
const toSun = normalize([-0.75, 0.55, -0.35]);
const sunlight = scale(colour('#FFD9A8'), 1.2);
const shadowLight = scale(colour('#6A5FA6'), 1.2);
const sky = colour('#C4CCFF');

// Colours of the parts of cars. Other slots are white. Polygons can tint them.
const slotColours = {
  paint: '#FF5A1F', glass: '#1B2548', dark: '#1B1D2B', lamp: '#FFF4D6',
  tail: '#D9142C', plate: '#F7F2E4', rim: '#D5DAE8', chrome: '#C7CDE0', strip: '#FFF4D6', spoiler: '#23252F',
};
const glowingSlots = ['lamp', 'strip', 'tail'];

// Each pixel is the average of 4 by 4 samples, which makes edges smooth.
const samplesPerPixel = 4; // in each direction

// Returns the bytes of a PNG file that is just large enough for the mesh. Besides the usual fields, polygons can have:
//   paintAt   function that returns the colour at a position [u, v]. The polygon needs `uvs` for it.
//   gloss     from 0 to 1: how much the surface reflects the sky, like car paint
export function drawMesh(mesh, pixelsPerMetre) {
  const triangles = mesh.polygons.flatMap((polygon) => projectedTriangles(polygon, pixelsPerMetre * samplesPerPixel));
  const frame = frameAround(triangles);
  return averageToPng(drawTriangles(triangles, frame), frame);
}

// ---- Colours ----

// Returns a function that turns the colour of a surface with this normal into the colour that the camera sees.
function lightingFunctionFor(normal, gloss) {
  const sunShare = clamp(dot(normal, toSun) * 0.9 + 0.25, 0, 1);
  const light = mix(shadowLight, sunlight, sunShare);
  const reflection = skyReflection(normal, gloss);
  return (surfaceColour) => {
    const brightestPart = Math.max(...surfaceColour, 0.01);
    return surfaceColour.map((part, i) => {
      const tint = 0.3 + (0.7 * part) / brightestPart; // paint tints its reflections
      const reflectedPart = sky[i] * reflection * tint;
      return clamp(part * light[i] * (1 - reflection * 0.6) + reflectedPart, 0, 1);
    });
  };
}

// Returns how much of the sky a surface reflects. It is more if the surface is seen from the side, and if the reflected direction points
// upwards.
function skyReflection(normal, gloss) {
  const facing = clamp(dot(normal, toCamera), 0, 1);
  const reflectedHeight = 2 * facing * normal[1] - toCamera[1]; // y of the reflected direction
  const reflectance = 0.2 + 0.5 * (1 - facing) ** 3;
  const skyBrightness = clamp(reflectedHeight * 2 + 0.5, 0.4, 1);
  return gloss * reflectance * skyBrightness;
}

// Returns a function that returns the colour of a polygon at a uv, as the camera sees it.
function colourFunctionFor(polygon) {
  const { points, normals, paintAt, gloss = 0 } = polygon;
  const normal = normals ? normalize(normals.reduce(add)) : normalOf(points);
  const applyLight = lightingFunctionFor(normal, gloss);
  if (paintAt) return (uv) => applyLight(paintAt(uv));

  const sameColourEverywhere = colourOf(polygon, applyLight);
  return () => sameColourEverywhere;
}

// Returns the colour that the camera sees on a polygon without `paintAt`.
function colourOf(polygon, applyLight) {
  const tint = hasColourPerCorner(polygon) ? polygon.colour[0] : polygon.colour;
  const slotColour = slotColours[polygon.slot] ? colour(slotColours[polygon.slot]) : [1, 1, 1];
  const surfaceColour = slotColour.map((part, i) => part * tint[i]);
  return glowingSlots.includes(polygon.slot) ? surfaceColour : applyLight(surfaceColour);
}

// ---- Triangles ----

// Divides a polygon into triangles, as the camera sees them. Each triangle has three corners, and a function that returns its colour at a
// uv. Corners have their position in samples: x to the right, y down. `nearness` is in metres, and highest next to the camera.
function projectedTriangles(polygon, samplesPerMetre) {
  const { points, uvs, paintAt } = polygon;
  const corners = points.map(([x, y, z], i) => ({
    x: x * samplesPerMetre,
    y: -(z * Math.sin(cameraPitch) + y * Math.cos(cameraPitch)) * samplesPerMetre,
    nearness: y * Math.sin(cameraPitch) - z * Math.cos(cameraPitch),
    uv: paintAt ? uvs[i] : [0, 0], // only `paintAt` needs it
  }));
  const colourAt = colourFunctionFor(polygon);
  return fanOf(corners).map((triangle) => ({ corners: triangle.map((i) => corners[i]), colourAt }));
}

// Returns the part of the plane that the picture shows: its upper left corner in samples, and its size in pixels.
function frameAround(triangles) {
  const corners = triangles.flatMap((triangle) => triangle.corners);
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  const left = Math.floor(Math.min(...xs)) - samplesPerPixel;
  const top = Math.floor(Math.min(...ys)) - samplesPerPixel;
  const width = Math.ceil((Math.max(...xs) - left) / samplesPerPixel) + 1;
  const height = Math.ceil((Math.max(...ys) - top) / samplesPerPixel) + 1;
  return { left, top, width, height };
}

// Returns the colour of each sample, row by row. Samples beside the mesh stay undefined.
function drawTriangles(triangles, { left, top, width, height }) {
  const samplesPerRow = width * samplesPerPixel;
  const sampleCount = samplesPerRow * height * samplesPerPixel;
  const nearnessOfSamples = new Float32Array(sampleCount).fill(-Infinity); // of the nearest triangle that has been drawn there
  const colours = new Array(sampleCount);
  for (const { corners, colourAt } of triangles) {
    const isSeenFromBehind = doubleAreaOf(corners) <= 0;
    if (isSeenFromBehind) continue;
    const [a, b, c] = corners;
    forEachPixelOf(corners, (x, y, valueHere) => {
      const sample = (y - top) * samplesPerRow + x - left;
      const nearness = valueHere(a.nearness, b.nearness, c.nearness);
      const isHidden = nearness <= nearnessOfSamples[sample];
      if (isHidden) return;
      nearnessOfSamples[sample] = nearness;
      colours[sample] = colourAt([valueHere(a.uv[0], b.uv[0], c.uv[0]), valueHere(a.uv[1], b.uv[1], c.uv[1])]);
    });
  }
  return colours;
}

// ---- Pixels ----

// Each pixel has the average colour of its samples. Pixels at the edge of the mesh are partly transparent.
function averageToPng(sampleColours, { width, height }) {
  const png = new PNG({ width, height });
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      const filledSamples = samplesOfPixel(sampleColours, x, y, width).filter(Boolean);
      if (filledSamples.length === 0) continue; // the pixel stays transparent
      const average = scale(filledSamples.reduce(add), 1 / filledSamples.length);
      const opacity = filledSamples.length / samplesPerPixel ** 2;
      png.data.set([...average, opacity].map((part) => Math.round(part * 255)), (y * width + x) * 4);
    }
  return PNG.sync.write(png);
}

function samplesOfPixel(sampleColours, x, y, width) {
  const samples = [];
  for (let row = y * samplesPerPixel; row < (y + 1) * samplesPerPixel; row += 1) {
    const start = (row * width + x) * samplesPerPixel;
    samples.push(...sampleColours.slice(start, start + samplesPerPixel));
  }
  return samples;
}
