// Things that belong to the race: grandstand, start gate, arches, barriers and ramps. See ../props.mjs for the coordinates that all props use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour } from '../../../lib/vector.mjs';
import { brightColours, orange, purple, red, steel, teal, white, yellow } from '../palette.mjs';
import { banner, poster } from '../posters.mjs';
import { addBox, around, centred, uprightRectangle } from '../shapes.mjs';

// ---- Grandstand ----

const skinColours = ['#8A5A3C', '#F1C7A0', '#C68B5E'];

// Makes a grandstand: seven rows of people on steps, a back wall, a roof, and three posters below the first row.
export function makeGrandstandMesh(random) {
  const mesh = new Mesh();
  const x = centred(15);
  const [right, left] = x; // as seen from the road
  addSpectatorRows(random, mesh, x);

  // Back wall, and the posts in front of it
  const backZ = -4.6;
  const postZ = -4.2;
  addBox(mesh, 'building', teal, { x, y: [-1, 8.6], z: [backZ, backZ + 0.3] });
  for (const postX of [right + 0.3, -5, 5, left - 0.3]) mesh.addBeam('building', white, [postX, 0, postZ], [postX, 8.5, postZ], 0.3);

  // The roof rises towards the road.
  const roofRear = { y: 8.3, z: backZ };
  const roofFront = { y: 9.5, z: 3.5 };
  mesh.addTwoSidedFace(
    'building', orange,
    [right, roofRear.y, roofRear.z], [right, roofFront.y, roofFront.z], [left, roofFront.y, roofFront.z], [left, roofRear.y, roofRear.z],
  );

  // Posters on the front of the first row
  const posterDistance = 10;
  const posterWidth = 8;
  for (let i = 0; i < 3; i += 1) {
    const posterLeft = left - i * posterDistance - 1;
    const posterRight = posterLeft - posterWidth;
    mesh.addTexturedFace('poster', poster(i * 2), ...uprightRectangle({ x: [posterRight, posterLeft], y: [-0.35, 0.85], z: 3.06 }));
  }
  return mesh;
}

// Adds the steps, and the people on them. About a quarter of the seats are empty.
function addSpectatorRows(random, mesh, [right, left]) {
  const rowCount = 7;
  const stepDepth = 0.95;
  const seatWidth = 0.8;
  for (let row = 0; row < rowCount; row += 1) {
    const stepTop = 0.9 + row * 0.6;
    const stepFront = 3 - row * stepDepth;
    const stepColour = row % 2 ? colour('#E8E2EE') : colour('#D2CCDD');
    addBox(mesh, 'building', stepColour, { x: [right, left], y: [-1, stepTop], z: [stepFront - stepDepth, stepFront] }, { bottom: false });
    for (let seatX = right + 0.6; seatX < left; seatX += seatWidth) {
      const isEmpty = random.chance(0.25);
      if (!isEmpty) addSpectator(random, mesh, [seatX, stepTop, stepFront - 0.4]);
    }
  }
}

// Adds a flat spectator who looks at the road: a shirt and a head. Some of them jump.
function addSpectator(random, mesh, [seatX, floor, z]) {
  const shirtColour = random.pick(brightColours);
  const x = seatX + random.between(-0.15, 0.15);
  const jumpHeight = random.chance(0.2) ? 0.25 : 0;
  const shirt = { bottom: floor + jumpHeight, top: floor + 0.65 + jumpHeight };
  const head = { bottom: floor + 0.68 + jumpHeight, top: floor + 0.95 + jumpHeight };

  const [shirtBottomRight, shirtBottomLeft] = around(x, 0.22); // the shirt is a little wider at its bottom
  const [shirtTopRight, shirtTopLeft] = around(x, 0.2);
  mesh.addTwoSidedFace(
    'building', shirtColour,
    [shirtBottomLeft, shirt.bottom, z], [shirtTopLeft, shirt.top, z], [shirtTopRight, shirt.top, z], [shirtBottomRight, shirt.bottom, z],
  );
  const skinColour = colour(random.pick(skinColours));
  mesh.addTwoSidedFace('building', skinColour, ...uprightRectangle({ x: around(x, 0.12), y: [head.bottom, head.top], z }));
}

// ---- Over the road ----

// Makes the start gate: two lattice towers, a beam with a banner on both sides, and five green start lights below the beam.
// `width` is the distance between the towers. The front of the gate faces the cars that come.
export function makeStartGateMesh(random, width = 26) {
  const mesh = new Mesh();
  for (const towerX of centred(width / 2))
    for (const z of [-0.7, 0.7]) addLattice(mesh, towerX, z);

  const beamBottom = 6.2;
  addBox(mesh, 'building', steel, { x: centred(width / 2 + 0.9), y: [beamBottom, 8.7], z: centred(0.8) });
  const frontBanner = uprightRectangle({ x: centred(10), y: [6.35, 8.55], z: 0.84 });
  const rearBanner = frontBanner.map(([x, y, z]) => [-x, y, -z]);
  for (const corners of [frontBanner, rearBanner]) mesh.addTexturedFace('poster', banner, ...corners);

  for (let i = 0; i < 5; i += 1) {
    const x = -2.4 + i * 1.2;
    addBox(mesh, 'building', steel, { x: around(x, 0.42), y: [5.1, beamBottom], z: [0.2, 0.7] }); // housing
    mesh.addFace('light', colour('#35F08A'), ...uprightRectangle({ x: around(x, 0.28), y: [5.35, 5.95], z: 0.72 }));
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
export function makeBalloonArchMesh(random, width = 17) {
  const mesh = new Mesh();
  const archColour = random.pick([teal, orange, purple]);
  const stripeCount = 11;
  const sides = 7; // of the tube that the arch consists of
  const tubeRadius = 1;
  const archHeight = 7.4; // to the middle of the tube
  // Returns the outline of the tube at an angle: 0 is at one foot of the arch, and pi at the other.
  const outlineAt = (angle) => circlePoints(tubeRadius, sides).map(([out, , z]) => {
    const x = -Math.cos(angle) * (width / 2 + tubeRadius + out);
    const isFoot = Math.sin(angle) < 0.01;
    const y = isFoot ? -2 : Math.sin(angle) * (archHeight + out) - 0.2; // the feet reach into sloping ground
    return [x, y, z];
  });

  for (let i = 0; i < stripeCount; i += 1) {
    const start = outlineAt((Math.PI * i) / stripeCount);
    const end = outlineAt((Math.PI * (i + 1)) / stripeCount);
    const stripeColour = i % 2 ? archColour : white;
    for (let side = 0; side < sides; side += 1) {
      const next = (side + 1) % sides;
      mesh.addFace('building', stripeColour, start[side], end[side], end[next], start[next]);
    }
  }
  return mesh;
}

// ---- On the road ----

// Makes a red and white barrier with a warning light. It stands on the road.
export function makeBarrierMesh() {
  const mesh = new Mesh();
  const footTop = 0.12;
  const boardTop = 0.95;
  const halfWidth = 0.6;
  const stripeWidth = 0.3;
  addBox(mesh, 'building', steel, { x: centred(halfWidth), y: [-0.1, footTop], z: centred(0.35) }, { bottom: false });
  for (let i = 0; i < 4; i += 1) {
    const start = -halfWidth + i * stripeWidth;
    const stripe = { x: [start, start + stripeWidth], y: [footTop, boardTop], z: centred(0.12) };
    addBox(mesh, 'building', i % 2 ? white : red, stripe, { bottom: false });
  }
  addBox(mesh, 'light', orange, { x: centred(0.1), y: [boardTop, 1.12], z: centred(0.08) }, { bottom: false }); // warning light
  return mesh;
}

export const usualRampSize = { width: 4.2, length: 13, height: 1.5 }; // metres

// Makes a ramp that covers one lane. Cars drive up it towards +z. `size` replaces parts of the usual size.
// `roadDrop` is how many metres the road falls from the lower end of the ramp to the upper one. The ramp reaches down that much further.
// Returns two meshes: `seen` is drawn, and `touched` is the surface that cars collide with.
export function makeRampMeshes(size, roadDrop = 0) {
  const { width, length, height } = { ...usualRampSize, ...size };
  const seen = new Mesh();
  const touched = new Mesh();
  const stripeCount = 6;
  const bottom = -0.2 - roadDrop;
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
    const slopeFrom = (y) => [[left, y, lower.z], [left, upper.y, upper.z], [right, upper.y, upper.z], [right, y, lower.z]];
    // Only the mesh that is drawn begins a little below the road. Otherwise, its thin edge would show where the road is uneven.
    const seenLower = i === 0 ? { ...lower, y: -0.05 } : lower;
    seen.addFace('building', i % 2 ? yellow : colour('#1B1D2B'), ...slopeFrom(seenLower.y));
    touched.addFace('ground', white, ...slopeFrom(lower.y));

    const seenWalls = sideWallsOfRamp({ left, right, bottom, lower: seenLower, upper });
    seen.addFace('building', orange, ...seenWalls.left);
    seen.addFace('building', orange, ...seenWalls.right);

    const lowerTouched = { y: touchedHeight(lower.y), z: lower.z };
    const upperTouched = { y: touchedHeight(upper.y), z: upper.z };
    const hasTouchedWalls = upperTouched.y > bottom;
    if (hasTouchedWalls) {
      const touchedWalls = sideWallsOfRamp({ left, right, bottom, lower: lowerTouched, upper: upperTouched });
      touched.addFace('ground', white, ...touchedWalls.left);
      touched.addFace('ground', white, ...touchedWalls.right);
    }
  }

  const upperEnd = (top) => [[right, bottom, length], [right, top, length], [left, top, length], [left, bottom, length]];
  seen.addFace('building', orange, ...upperEnd(height));
  touched.addFace('ground', white, ...upperEnd(touchedHeight(height)));
  return { seen, touched };
}

// Returns the corners of the side walls below one stripe, in the order that makes the walls visible from outside.
// `lower` and `upper` are the ends of the stripe: { y, z }.
function sideWallsOfRamp({ left, right, bottom, lower, upper }) {
  return {
    left: [[left, bottom, upper.z], [left, upper.y, upper.z], [left, lower.y, lower.z], [left, bottom, lower.z]],
    right: [[right, bottom, lower.z], [right, lower.y, lower.z], [right, upper.y, upper.z], [right, bottom, upper.z]],
  };
}
