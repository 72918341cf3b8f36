// Draws the clouds of each map as a panorama of the sky, see EnvironmentSettings::clouds. White parts are lit by the sun, darker
// ones are in the shade.
//
// There are two kinds of clouds: heaps consist of many balls, veils are thin and further up.
// Headings and elevations are in degrees, all other measures are in pixels.
import { createRequire } from 'node:module';
import { Random } from '../lib/vector.mjs';

const require = createRequire(import.meta.url);
const { Resvg } = require('@resvg/resvg-js');
const { PNG } = require('pngjs');

const cloudCounts = { CITY: { heaps: 34, veils: 9 }, DESERT: { heaps: 15, veils: 20 } };

const width = 2048;
const height = 512;
const margin = 64; // on the left and right; blurring needs it, and afterwards it is cut off
const drawnWidth = width + margin * 2;
const pixelsPerDegree = width / 360; // of heading

// The panorama ends at the horizon. The sky dome maps its rows to the sine of the elevation.
const rowAt = (elevation) => height * (1 - Math.sin((elevation * Math.PI) / 180));

// A cloud at the edge of the panorama continues on the other side, so each one is drawn three times.
const repeatedHeadings = (heading) => [heading, heading - 360, heading + 360];

export default async function writeCloudPictures(write) {
  for (const [map, counts] of Object.entries(cloudCounts)) write(`resources/clouds/${map}.png`, drawClouds(map, counts));
}

function drawClouds(map, { heaps: heapCount, veils: veilCount }) {
  const random = new Random(`${map} clouds`);
  const veils = Array.from({ length: veilCount }, (_, i) => {
    const heading = ((i + random.next()) * 360) / veilCount;
    const elevation = random.between(12, 48);
    return veilShapes(random, heading, elevation);
  });
  const heapElevations = [3, 9, 5, 17]; // in turn, so that low and high clouds are side by side
  const heapPositions = Array.from({ length: heapCount }, (_, i) => {
    const heading = ((i + random.next() * 0.8) * 360) / heapCount;
    const elevation = heapElevations[i % heapElevations.length] + random.between(-1, 3);
    return { heading, elevation };
  });
  heapPositions.sort((a, b) => a.elevation - b.elevation); // low clouds are far away, so they are drawn first
  const heaps = heapPositions.map(({ heading, elevation }) => heapShapes(random, heading, elevation));
  return renderPanorama(veils, heaps);
}

// Returns a heap as SVG: many round heads. `elevation` is the height of the lowest heads in degrees.
// The whole cloud becomes darker towards the bottom, and each head also has a light and a dark side.
function heapShapes(random, heading, elevation) {
  const averageWidth = 9 + elevation * 0.62; // degrees; higher clouds are nearer and look larger
  const cloudWidth = random.between(0.6, 1.3) * averageWidth * pixelsPerDegree;
  const cloudHeight = cloudWidth * random.between(0.24, 0.38);
  const heads = headsOfHeap(random, cloudWidth, cloudHeight);

  const gradientName = `cloud${Math.round(heading * 10)}x${Math.round(elevation * 10)}`; // no other cloud has this name
  const gradient = `
    <linearGradient id="${gradientName}" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="${-cloudHeight * 1.1}" y2="${cloudHeight * 0.2}">
      <stop offset="0" stop-color="#FFFFFF"/>
      <stop offset="1" stop-color="#7A7A7A"/>
    </linearGradient>`;
  const headShapes = heads.map(({ x, y, radius }) => {
    const ellipse = `cx="${x}" cy="${y}" rx="${radius * 1.12}" ry="${radius}"`;
    return `<ellipse ${ellipse} fill="url(#${gradientName})"/><ellipse ${ellipse} fill="url(#head)"/>`;
  });
  // The sky dome shows low parts of the panorama flatter than they are drawn here, so the cloud is stretched.
  const copies = repeatedHeadings(heading).map((copyHeading) =>
    `<g transform="translate(${copyHeading * pixelsPerDegree} ${rowAt(elevation)}) scale(1 1.35)">${headShapes.join('')}</g>`);
  return gradient + copies.join('');
}

// Returns the round heads of a heap in the order of drawing: { x, y, radius }. x is 0 in the middle of the heap. y counts downwards and is
// 0 for the lowest heads.
function headsOfHeap(random, cloudWidth, cloudHeight) {
  const headCount = 22;
  const heads = Array.from({ length: headCount }, (_, i) => {
    const across = (i + 0.5) / (headCount / 2) - 1; // from -1 at the left end to 1 at the right end
    const thickness = 1 - across * across; // of the cloud: 1 in the middle, 0 at the ends
    return {
      x: across * cloudWidth * 0.55,
      y: -random.between(0, 0.75) * cloudHeight * thickness,
      radius: cloudHeight * (0.16 + 0.34 * thickness) * random.between(0.6, 1.15),
    };
  });
  return heads.sort((a, b) => a.y - b.y); // lower heads are in front of higher ones
}

// Returns a veil as SVG: a few long, transparent strokes.
function veilShapes(random, heading, elevation) {
  const strokeCount = 5;
  let strokes = '';
  for (let i = 0; i < strokeCount; i += 1) {
    const x = random.between(-16, 16) * pixelsPerDegree;
    const y = random.between(-9, 9);
    const radiusX = random.between(10, 34) * pixelsPerDegree;
    const radiusY = random.between(1.5, 5);
    const opacity = random.between(0.2, 0.55);
    strokes += `<ellipse cx="${x}" cy="${y}" rx="${radiusX}" ry="${radiusY}" fill="#FFFFFF" opacity="${opacity}"/>`;
  }
  const copies = repeatedHeadings(heading).map((copyHeading) =>
    `<g transform="translate(${copyHeading * pixelsPerDegree} ${rowAt(elevation)}) rotate(-2)">${strokes}</g>`);
  return copies.join('');
}

const blurFilter = (name, deviation) => `
  <filter id="${name}" filterUnits="userSpaceOnUse" x="${-margin}" y="0" width="${drawnWidth}" height="${height}">
    <feGaussianBlur stdDeviation="${deviation}"/>
  </filter>`;

// Returns the panorama as PNG, with blurred veils behind sharper heaps.
function renderPanorama(veils, heaps) {
  // From the light side of a head to its dark side
  const headGradient = `
    <linearGradient id="head" x1="0.3" y1="0" x2="0.65" y2="1">
      <stop offset="0" stop-color="#FFFFFF" stop-opacity="0.75"/>
      <stop offset="0.45" stop-color="#FFFFFF" stop-opacity="0"/>
      <stop offset="0.55" stop-color="#404040" stop-opacity="0"/>
      <stop offset="1" stop-color="#404040" stop-opacity="0.3"/>
    </linearGradient>`;
  const svg = `
    <svg xmlns="http://www.w3.org/2000/svg" width="${drawnWidth}" height="${height}" viewBox="${-margin} 0 ${drawnWidth} ${height}">
      <defs>
        ${headGradient}
        ${blurFilter('slightBlur', '0.7')}
        ${blurFilter('strongBlur', '5 2.5')}
      </defs>
      <g filter="url(#strongBlur)">${veils.join('')}</g>
      <g filter="url(#slightBlur)" opacity="0.94">${heaps.join('')}</g>
    </svg>`;

  const withMargins = PNG.sync.read(Buffer.from(new Resvg(svg).render().asPng()));
  const panorama = new PNG({ width, height });
  PNG.bitblt(withMargins, panorama, margin, 0, width, height);
  return PNG.sync.write(panorama);
}
