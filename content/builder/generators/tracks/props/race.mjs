// Things that belong to the race: grandstand, start gate, arches, barriers and ramps. See ../props.mjs for the coordinates that all props use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour } from '../../../lib/vector.mjs';
import { brightColours, orange, purple, red, steel, teal, white, yellow } from '../palette.mjs';
import { banner, poster } from '../posters.mjs';
import { addBox, around, centred } from '../shapes.mjs';

// ---- Grandstand ----

const skinColours = ['#8A5A3C', '#F1C7A0', '#C68B5E'];

// Makes a grandstand: seven rows of people on steps, a back wall, a roof, and three posters below the first row.
export function grandstand(random) {
  const mesh = new Mesh();
  const length = 30;
  const rowCount = 7;
  const stepDepth = 0.95;
  const x = centred(length / 2);
  const [end, otherEnd] = x;

  for (let row = 0; row < rowCount; row += 1) {
    const stepTop = 0.9 + row * 0.6;
    const stepFront = 3 - row * stepDepth;
    const stepColour = row % 2 ? colour('#E8E2EE') : colour('#D2CCDD');
    addBox(mesh, 'building', stepColour, { x, y: [-1, stepTop], z: [stepFront - stepDepth, stepFront] }, { bottom: false });
    for (let seat = end + 0.6; seat < otherEnd; seat += 0.8) {
      const isEmpty = random.chance(0.25);
      if (!isEmpty) addSpectator(random, mesh, [seat, stepTop, stepFront - 0.4]);
    }
  }

  // Back wall, the posts in front of it, and the roof
  addBox(mesh, 'building', teal, { x, y: [-1, 8.6], z: [-4.6, -4.3] });
  for (const postX of [end + 0.3, -5, 5, otherEnd - 0.3]) mesh.addBeam('building', white, [postX, 0, -4.2], [postX, 8.5, -4.2], 0.3);
  mesh.addTwoSidedFace('building', orange, [end, 8.3, -4.6], [end, 9.5, 3.5], [otherEnd, 9.5, 3.5], [otherEnd, 8.3, -4.6]);

  // Posters on the front of the first row
  for (let i = 0; i < 3; i += 1) {
    const left = otherEnd - i * 10 - 1;
    const right = left - 8;
    const [bottom, top, z] = [-0.35, 0.85, 3.06];
    mesh.addTexturedFace('poster', poster(i * 2), [left, bottom, z], [left, top, z], [right, top, z], [right, bottom, z]);
  }
  return mesh;
}

// Adds a flat spectator who looks at the road: a shirt and a head. Some of them jump.
function addSpectator(random, mesh, [seat, floor, z]) {
  const shirtColour = random.pick(brightColours);
  const x = seat + random.between(-0.15, 0.15);
  const jumpHeight = random.chance(0.2) ? 0.25 : 0;
  const shirtBottom = floor + jumpHeight;
  const shirtTop = floor + 0.65 + jumpHeight;
  const headBottom = floor + 0.68 + jumpHeight;
  const headTop = floor + 0.95 + jumpHeight;
  mesh.addFace('building', shirtColour, [x + 0.22, shirtBottom, z], [x + 0.2, shirtTop, z], [x - 0.2, shirtTop, z], [x - 0.22, shirtBottom, z]);
  mesh.addFace('building', colour(random.pick(skinColours)), [x + 0.12, headBottom, z], [x + 0.12, headTop, z], [x - 0.12, headTop, z], [x - 0.12, headBottom, z]);
}

// ---- Over the road ----

// Makes the start gate: two lattice towers, a beam with a banner on both sides, and five green start lights below the beam.
// `width` is the distance between the towers. The front of the gate faces the cars that come.
export function gate(random, width = 26) {
  const mesh = new Mesh();
  for (const x of centred(width / 2)) for (const z of [-0.7, 0.7]) addLattice(mesh, x, z);

  addBox(mesh, 'building', steel, { x: centred(width / 2 + 0.9), y: [6.2, 8.7], z: centred(0.8) });
  const bannerCorners = [[10, 6.35], [10, 8.55], [-10, 8.55], [-10, 6.35]]; // [x, y]
  for (const side of [1, -1]) mesh.addTexturedFace('poster', banner, ...bannerCorners.map(([x, y]) => [x * side, y, 0.84 * side]));

  for (let i = 0; i < 5; i += 1) {
    const x = -2.4 + i * 1.2;
    addBox(mesh, 'building', steel, { x: around(x, 0.42), y: [5.1, 6.2], z: [0.2, 0.7] });
    mesh.addFace('light', colour('#35F08A'), [x + 0.28, 5.35, 0.72], [x + 0.28, 5.95, 0.72], [x - 0.28, 5.95, 0.72], [x - 0.28, 5.35, 0.72]);
  }
  return mesh;
}

// Adds the front or the rear of a lattice tower: two upright beams with struts between them.
function addLattice(mesh, towerX, z) {
  const [beamX, otherBeamX] = around(towerX, 0.5);
  for (const x of [beamX, otherBeamX]) mesh.addBeam('building', orange, [x, -1, z], [x, 8.6, z], 0.25);
  for (let y = 0; y < 8; y += 2) mesh.addBeam('building', white, [beamX, y, z], [otherBeamX, y + 2, z], 0.12);
}

// Makes an inflated arch with coloured stripes that spans a road of `width` metres.
export function balloonArch(random, width = 17) {
  const mesh = new Mesh();
  const archColour = random.pick([teal, orange, purple]);
  const stripeCount = 11;
  const sides = 7; // of the tube that the arch consists of
  const tubeRadius = 1;
  const archHeight = 7.4; // to the middle of the tube
  const outlines = Array.from({ length: stripeCount + 1 }, (_, i) => {
    const angle = (Math.PI * i) / stripeCount;
    return circlePoints(tubeRadius, sides).map(([out, , z]) => [-Math.cos(angle) * (width / 2 + tubeRadius + out), Math.sin(angle) * (archHeight + out) - 0.2, z]);
  });
  for (let i = 0; i < stripeCount; i += 1)
    for (let side = 0; side < sides; side += 1) {
      const next = (side + 1) % sides;
      mesh.addFace('building', i % 2 ? archColour : white, outlines[i][next], outlines[i + 1][next], outlines[i + 1][side], outlines[i][side]);
    }
  return mesh;
}

// ---- On the road ----

// Makes a red and white barrier with a warning light. It stands on the road.
export function barrier() {
  const mesh = new Mesh();
  const halfWidth = 0.6;
  const stripeWidth = 0.3;
  addBox(mesh, 'building', steel, { x: centred(halfWidth), y: [-0.1, 0.12], z: centred(0.35) }, { bottom: false });
  for (let i = 0; i < 4; i += 1) {
    const start = -halfWidth + i * stripeWidth;
    addBox(mesh, 'building', i % 2 ? white : red, { x: [start, start + stripeWidth], y: [0.12, 0.95], z: centred(0.12) }, { bottom: false });
  }
  addBox(mesh, 'light', orange, { x: centred(0.1), y: [0.95, 1.12], z: centred(0.08) }, { bottom: false });
  return mesh;
}

// Makes a ramp that covers one lane. Cars drive up it towards +z.
// Returns two meshes: `seen` is drawn, and `touched` is the surface that cars collide with.
export function ramp({ width = 4.2, length = 13, height = 1.5 } = {}) {
  const seen = new Mesh();
  const touched = new Mesh();
  const stripeCount = 6;
  const bottom = -0.2;
  const [left, right] = centred(width / 2); // as seen by a driver

  // Returns where a stripe of the slope begins. The slope gets steeper towards its upper end.
  const startOfStripe = (i) => {
    const part = i / stripeCount; // 0 at the lower end of the ramp, 1 at the upper end
    return { y: height * part * part, z: part * length };
  };
  // A fast car sinks into the slope a little. Side walls as high as the slope would then stop it, so the walls that it touches are lower.
  const touchedHeight = (y) => Math.max(y - 0.4, bottom);

  for (let i = 0; i < stripeCount; i += 1) {
    const lower = startOfStripe(i);
    const upper = startOfStripe(i + 1);
    const slope = [[left, lower.y, lower.z], [left, upper.y, upper.z], [right, upper.y, upper.z], [right, lower.y, lower.z]];
    seen.addFace('building', i % 2 ? yellow : colour('#1B1D2B'), ...slope);
    touched.addFace('ground', white, ...slope);

    for (const x of [left, right]) {
      const sideWall = (lowerTop, upperTop) => {
        const corners = [[x, bottom, lower.z], [x, lowerTop, lower.z], [x, upperTop, upper.z], [x, bottom, upper.z]];
        return x === left ? corners.reverse() : corners;
      };
      seen.addFace('building', orange, ...sideWall(lower.y, upper.y));
      if (touchedHeight(upper.y) > bottom) touched.addFace('ground', white, ...sideWall(touchedHeight(lower.y), touchedHeight(upper.y)));
    }
  }

  const upperEnd = (top) => [[right, bottom, length], [right, top, length], [left, top, length], [left, bottom, length]];
  seen.addFace('building', orange, ...upperEnd(height));
  touched.addFace('ground', white, ...upperEnd(touchedHeight(height)));
  return { seen, touched };
}
