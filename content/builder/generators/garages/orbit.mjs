// Makes the garage "orbit": the hangar of a space station, with a planet outside. index.mjs explains the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, dot, mix, Random, scale, shade, sub } from '../../lib/vector.mjs';
import { poster } from '../tracks/posters.mjs';
import { addBox, around, centred, uprightRectangle } from '../tracks/shapes.mjs';
import {
  arcPoints, discPoints, makeFlatFloorMesh, makeNeonTubeMesh, makeReflectionMesh, navy, orange, steel, teal, white, yellow,
} from './shared.mjs';

export function makeOrbitMeshes() {
  const hall = makeHangarMesh();
  const reflection = makeReflectionMesh(hall, 0.6);
  // The window is dark in the reflection. Otherwise, the lower part of the planet would shine through the transparent floor.
  reflection.addFace('light', colour('#05060F'), ...uprightRectangle({ x: centred(12), y: [-9, 0], z: -14.6 }));
  return {
    View: makePlanetViewMesh(),
    Hall: hall,
    Marks: makeLaneMarksMesh(),
    Mirror: reflection,
    Floor: makeFlatFloorMesh('wet', [0.8, 0.85, 1], { halfWidth: 12, depth: 14.2 }),
    Stars: makeStarsMesh(new Random('orbit')),
  };
}

// ---- the view into space ----

// Returns the planet with its atmosphere, and its moon.
function makePlanetViewMesh() {
  const radius = 92;
  const centre = [-14, -80, -165];
  const moon = discPoints({ centre: [24, 26, -150], radius: 3, sides: 28 });
  const view = new Mesh().append(makePlanetSurfaceMesh(centre, radius), makeAtmosphereMesh(centre, radius));
  return view.addFace('light', colour('#C9C3D6'), ...moon);
}

// Returns the part of the planet that is visible from the hangar. Sine waves draw its land and clouds.
function makePlanetSurfaceMesh(centre, radius) {
  const pointAt = (latitudeDegrees, longitudeDegrees) => {
    const [latitude, longitude] = [latitudeDegrees, longitudeDegrees].map((degrees) => (degrees * Math.PI) / 180);
    return add(centre, [
      Math.sin(longitude) * Math.cos(latitude) * radius,
      Math.sin(latitude) * radius,
      Math.cos(longitude) * Math.cos(latitude) * radius,
    ]);
  };
  const toSun = [0.7, 0.64, 0.3];
  const step = 2; // degrees
  const surface = new Mesh();
  for (let latitude = 18; latitude < 90; latitude += step)
    for (let longitude = -64; longitude < 64; longitude += step) {
      const corners = [
        pointAt(latitude, longitude),
        pointAt(latitude + step, longitude),
        pointAt(latitude + step, longitude + step),
        pointAt(latitude, longitude + step),
      ];
      const normal = scale(sub(corners[0], centre), 1 / radius);
      const sunlight = Math.max(0.08, dot(normal, toSun)); // a little light remains on the night side
      surface.addTwoSidedFace('light', shade(planetColourAt(normal), sunlight), ...corners);
    }
  return surface;
}

// Returns the colour of the planet in a direction from its centre, before lighting. Sums of sine waves give clouds and coasts irregular
// shapes. The factors have no other meaning: larger ones make smaller shapes.
function planetColourAt([x, y, z]) {
  const cloudDensity = Math.sin(x * 14 + z * 9 + Math.sin(z * 17) * 1.4) + Math.sin(y * 31 + x * 6) * 0.6;
  if (cloudDensity > 1.05) return colour('#EAF1FF');

  const altitude = Math.sin(x * 9 + Math.sin(y * 7) * 1.6) + Math.sin(z * 11 + x * 4) + Math.sin((x + z) * 23) * 0.35;
  if (altitude > 1.2) return colour('#C9A765'); // desert
  if (altitude > 0.75) return colour('#3F9A5E'); // forest
  if (altitude > 0.45) return colour('#35A0D8'); // shallow water
  return colour('#1F6CC4'); // deep water
}

// Returns a blue glow along the edge of the planet. It fades out towards space.
function makeAtmosphereMesh(centre, radius) {
  const glow = [0.12, 0.34, 0.6];
  const invisible = [0, 0, 0];
  const colours = [glow, invisible, invisible, glow]; // of the corners of each piece
  const [inner, outer] = [radius * 0.98, radius * 1.08];
  const firstAngle = 30; // degrees above the horizontal, on the left side of the screen
  const step = 1.1;      // degrees
  const pieceCount = 95;
  const pointAt = (degrees, distance) => {
    const angle = (degrees * Math.PI) / 180;
    return add(centre, [Math.cos(angle) * distance, Math.sin(angle) * distance, -8]);
  };
  const air = new Mesh();
  for (let i = 0; i < pieceCount; i += 1) {
    const start = firstAngle + i * step;
    const end = firstAngle + (i + 1) * step;
    air.addTwoSidedFace('beam', colours, pointAt(start, inner), pointAt(start, outer), pointAt(end, outer), pointAt(end, inner));
  }
  return air;
}

// Returns stars at random positions on an upright plane behind the planet.
function makeStarsMesh(random) {
  const starCount = 240;
  const z = -190;
  const mesh = new Mesh();
  for (let i = 0; i < starCount; i += 1) {
    const x = random.between(-75, 75);
    const y = random.between(-10, 60);
    const halfSize = random.between(0.08, 0.24);
    const starColour = random.pick([white, colour('#BFD2FF'), colour('#FFE3C4')]);
    mesh.addFace('light', starColour, ...uprightRectangle({ x: around(x, halfSize), y: around(y, halfSize), z }));
  }
  return mesh;
}

// ---- the hangar ----

const girderColour = colour('#5661B8');
const hullColours = ['#39407F', '#313774'].map(colour);

// Returns the vaulted hall, the window at its end, the crates at its sides, and a poster on its left wall.
function makeHangarMesh() {
  const hall = makeHangarVaultMesh();
  addWindowFrame(hall);
  addCrates(hall);

  const posterX = 7.9;
  const [bottom, top] = [2.3, 3.9];
  const [near, far] = [-4.4, -7.6]; // z
  return hall.addTexturedFace('poster', poster(2), [posterX, bottom, near], [posterX, top, near], [posterX, top, far], [posterX, bottom, far]);
}

// Returns the curved walls of the hall. They have a girder and a neon tube at the end of each section.
function makeHangarVaultMesh() {
  const sectionCount = 5;
  const sectionLength = 4; // metres
  const wallRadius = 8.4;
  // Returns the points of a cross-section, from the floor on the left to the floor on the right. It is wider than a circle.
  const archAt = (z, radius) => {
    const arc = arcPoints({ centre: [0, 0.4], z, radius, fromAngle: -8, toAngle: 188, steps: 14 });
    return arc.map(([x, y]) => [x * 1.25, Math.max(0, y), z]);
  };

  const hall = new Mesh();
  for (let section = 0; section < sectionCount; section += 1) {
    const near = 6 - section * sectionLength;
    const far = 2 - section * sectionLength;
    const isLastSection = section === sectionCount - 1;
    const wallEnd = isLastSection ? far - 0.8 : far; // behind the last girder, so that there is no gap between the wall and the window
    const nearArch = archAt(near, wallRadius);
    const farArch = archAt(wallEnd, wallRadius);
    nearArch.slice(1).forEach((corner, i) => {
      const panelColour = hullColours[(section + i) & 1];
      hall.addFace('building', panelColour, farArch[i], nearArch[i], corner, farArch[i + 1]);
    });

    const girder = archAt(far, 8.1);
    girder.slice(1).forEach((corner, i) => {
      const previousCorner = girder[i];
      const extended = 1.015; // each beam reaches a little past both corners, because there would be notches between the beams otherwise
      const start = mix(corner, previousCorner, extended);
      const end = mix(previousCorner, corner, extended);
      hall.addBeam('building', girderColour, start, end, 0.34);
    });
    const neonTube = archAt(2.2 - section * sectionLength, 7.85); // a little in front of the girder
    hall.append(makeNeonTubeMesh(section % 2 ? teal : orange, neonTube, 0.07));
  }
  return hall;
}

// Adds the wall below the window at the end of the hall, and the bars of the window.
function addWindowFrame(hall) {
  const wallTop = 0.9;
  addBox(hall, 'building', hullColours[1], { x: centred(12), y: [0, wallTop], z: [-14.4, -14] });
  addBox(hall, 'light', teal, { x: centred(10.2), y: [wallTop, 0.98], z: [-14.2, -14.05] }); // strip of light on the wall, up to the girder
  for (const barX of [-5.2, 0, 5.2]) addBox(hall, 'building', girderColour, { x: around(barX, 0.14), y: [wallTop, 9], z: [-14.3, -14.1] });
}

// Adds crates on both sides of the hall, each with two straps around it.
function addCrates(hall) {
  const violet = colour('#8A5BD1');
  const crates = [
    { x: -7.6, z: -7, size: 1.5, crateColour: orange },
    { x: -8.4, z: -9.2, size: 1.2, crateColour: violet },
    { x: -6.6, z: -8.9, size: 0.9, crateColour: teal },
    { x: 7.7, z: -8.4, size: 1.6, crateColour: yellow },
    { x: 6.4, z: -9.6, size: 1, crateColour: steel },
  ];
  for (const { x, z, size, crateColour } of crates) {
    const half = size / 2;
    addBox(hall, 'building', crateColour, { x: around(x, half), y: [0, size], z: around(z, half) });

    const strapX = [x - half - 0.02, x + half + 0.02];
    const strapZ = [z - half - 0.02, z + half + 0.02];
    for (const share of [0.2, 0.8]) // of the crate's height
      addBox(hall, 'building', navy, { x: strapX, y: around(size * share, 0.04), z: strapZ });
  }
}

// Returns the dashed yellow lines on both sides of the podium.
function makeLaneMarksMesh() {
  const dashLength = 0.8;
  const dashDistance = 1.6;
  const height = 0.02;
  const marks = new Mesh();
  for (let front = 6; front > -13; front -= dashDistance)
    for (const lineX of [-5, 5]) {
      const back = front - dashLength;
      const [right, left] = around(lineX, 0.12);
      marks.addFace('light', yellow, [right, height, back], [right, height, front], [left, height, front], [left, height, back]);
    }
  return marks;
}
