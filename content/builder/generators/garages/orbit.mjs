// Makes the garage "orbit": the hangar of a space station, with a planet outside. index.mjs explains the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, shade } from '../../lib/vector.mjs';
import { poster } from '../tracks/posters.mjs';
import { arcPoints, discPoints, flatFloor, navy, neonTube, orange, reflectionOf, steel, teal, white, yellow } from './shared.mjs';

export function orbit() {
  const hall = hangar();
  return {
    View: planetView(),
    Hall: hall,
    Marks: laneMarks(),
    Mirror: reflectionOf(hall, 0.6),
    Floor: flatFloor('wet', [0.8, 0.85, 1], { halfWidth: 12, depth: 14.2 }),
    Stars: stars(new Random('orbit')),
  };
}

// ---- the view into space ----

// Returns the planet with its atmosphere, and its moon.
function planetView() {
  const radius = 92;
  const centre = [-14, -80, -165];
  const view = new Mesh().append(planetSurface(centre, radius), atmosphere(centre, radius));
  return view.addFace('light', colour('#C9C3D6'), ...discPoints({ centre: [24, 26, -150], radius: 3, sides: 28 }));
}

// Returns the part of the planet that is visible from the hangar. Sine waves draw its land and clouds.
function planetSurface(centre, radius) {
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
      const normal = scale(add(corners[0], scale(centre, -1)), 1 / radius);
      const sunlight = Math.max(0.08, normal[0] * toSun[0] + normal[1] * toSun[1] + normal[2] * toSun[2]);
      surface.addTwoSidedFace('light', shade(planetColour(normal), sunlight), ...corners);
    }
  return surface;
}

// Returns the colour of the planet in a direction from its centre, before lighting.
function planetColour([x, y, z]) {
  const cloudDensity = Math.sin(x * 14 + z * 9 + Math.sin(z * 17) * 1.4) + Math.sin(y * 31 + x * 6) * 0.6;
  if (cloudDensity > 1.05) return colour('#EAF1FF');

  const altitude = Math.sin(x * 9 + Math.sin(y * 7) * 1.6) + Math.sin(z * 11 + x * 4) + Math.sin((x + z) * 23) * 0.35;
  if (altitude > 1.2) return colour('#C9A765'); // desert
  if (altitude > 0.75) return colour('#3F9A5E'); // forest
  if (altitude > 0.45) return colour('#35A0D8'); // shallow water
  return colour('#1F6CC4'); // deep water
}

// Returns a blue glow along the edge of the planet. It fades out towards space.
function atmosphere(centre, radius) {
  const glow = [0.12, 0.34, 0.6];
  const invisible = [0, 0, 0];
  const air = new Mesh();
  for (let i = 0; i < 60; i += 1) {
    const [from, to] = [i, i + 1].map((segment) => ((57 + segment * 1.1) * Math.PI) / 180);
    const pointAt = (angle, distance) => add(centre, [Math.cos(angle) * distance, Math.sin(angle) * distance, -8]);
    const [inner, outer] = [radius * 0.98, radius * 1.08];
    air.addTwoSidedFace('beam', [glow, invisible, invisible, glow], pointAt(from, inner), pointAt(from, outer), pointAt(to, outer), pointAt(to, inner));
  }
  return air;
}

// Returns stars at random positions on an upright plane behind the planet.
function stars(random) {
  const z = -190;
  const mesh = new Mesh();
  for (let i = 0; i < 240; i += 1) {
    const x = random.between(-75, 75);
    const y = random.between(-10, 60);
    const size = random.between(0.08, 0.24); // half the width
    const starColour = random.pick([white, colour('#BFD2FF'), colour('#FFE3C4')]);
    mesh.addFace('light', starColour, [x + size, y - size, z], [x + size, y + size, z], [x - size, y + size, z], [x - size, y - size, z]);
  }
  return mesh;
}

// ---- the hangar ----

const girderColour = colour('#5661B8');
const hullColours = ['#39407F', '#313774'].map(colour);

// Returns the vaulted hall, the window at its end, the crates at its sides, and a poster on its left wall.
function hangar() {
  const hall = vault();
  addWindowFrame(hall);
  addCrates(hall);
  return hall.addTexturedFace('poster', poster(2), [7.9, 2.3, -4.4], [7.9, 3.9, -4.4], [7.9, 3.9, -7.6], [7.9, 2.3, -7.6]);
}

// Returns the curved walls of the hall. They have a girder and a neon tube at the end of each section.
function vault() {
  const sectionLength = 4; // metres
  // Returns the points of a cross-section, from the floor on the left to the floor on the right.
  const archAt = (z, radius) =>
    arcPoints({ centre: [0, 0.4], z, radius, fromAngle: -8, toAngle: 188, steps: 14 }).map(([x, y, depth]) => [x * 1.25, Math.max(0, y), depth]);

  const hall = new Mesh();
  for (let section = 0; section < 5; section += 1) {
    const nearArch = archAt(6 - section * sectionLength, 8.4);
    const farArch = archAt(2 - section * sectionLength, 8.4);
    nearArch.slice(1).forEach((corner, i) => {
      hall.addFace('building', hullColours[(section + i) & 1], nearArch[i], farArch[i], farArch[i + 1], corner);
    });

    const girder = archAt(2 - section * sectionLength, 8.1);
    girder.slice(1).forEach((corner, i) => hall.addBeam('building', girderColour, girder[i], corner, 0.34));
    hall.append(neonTube(section % 2 ? teal : orange, archAt(2.2 - section * sectionLength, 7.85), 0.07));
  }
  return hall;
}

// Adds the wall below the window at the end of the hall, and the bars of the window.
function addWindowFrame(hall) {
  hall.addBox('building', hullColours[1], [-12, 0, -14.4], [12, 0.9, -14]); // wall
  hall.addBox('light', teal, [-12, 0.9, -14.2], [12, 0.98, -14.05]); // strip of light on the wall
  for (const x of [-5.2, 0, 5.2]) hall.addBox('building', girderColour, [x - 0.14, 0.9, -14.3], [x + 0.14, 9, -14.1]); // window bars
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
    hall.addBox('building', crateColour, [x - half, 0, z - half], [x + half, size, z + half]);
    for (const share of [0.2, 0.8]) { // of the crate's height
      const strapHeight = size * share;
      hall.addBox('building', navy, [x - half - 0.02, strapHeight - 0.04, z - half - 0.02], [x + half + 0.02, strapHeight + 0.04, z + half + 0.02]);
    }
  }
}

// Returns the dashed yellow lines on both sides of the podium.
function laneMarks() {
  const marks = new Mesh();
  for (let front = 6; front > -13; front -= 1.6)
    for (const x of [-5, 5]) {
      const back = front - 0.8;
      marks.addFace('light', yellow, [x - 0.12, 0.02, back], [x - 0.12, 0.02, front], [x + 0.12, 0.02, front], [x + 0.12, 0.02, back]);
    }
  return marks;
}
