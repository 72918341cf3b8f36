// Loose objects of the beach. See ../loose.mjs for the coordinates that all loose objects use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { shade } from '../../../lib/vector.mjs';
import { addRoundShape, blue, brightColours, darkSteel, looseMaterial, orange, red, teal, violet, white, wood, yellow } from './parts.mjs';

// Makes a parasol with coloured and white stripes, and a short cloth that hangs down from its rim.
export function makeUmbrellaMesh(random) {
  const mesh = new Mesh();
  const sides = 8;
  const stripeColour = random.pick(brightColours);
  addRoundShape(mesh, 8, [ // foot and pole
    { height: 0, radius: 0.24, colour: darkSteel },
    { height: 0.07, radius: 0.22, colour: darkSteel },
    { height: 0.08, radius: 0.028, colour: white },
    { height: 2.42, radius: 0.024 },
  ]);

  const rim = circlePoints(1.35, sides, 1.95);
  const shoulder = circlePoints(0.8, sides, 2.28); // where the cloth bends
  const tip = [0, 2.46, 0];
  const hangingEdge = rim.map(([x, y, z]) => [x, y - 0.15, z]);
  for (let i = 0; i < sides; i += 1) {
    const next = (i + 1) % sides;
    const clothColour = i % 2 ? stripeColour : white;
    mesh.addTwoSidedFace(looseMaterial, clothColour, rim[next], shoulder[next], shoulder[i], rim[i]);
    mesh.addTwoSidedFace(looseMaterial, clothColour, shoulder[next], tip, shoulder[i]);
    mesh.addTwoSidedFace(looseMaterial, shade(clothColour, 0.88), hangingEdge[next], rim[next], rim[i], hangingEdge[i]);
  }
  return mesh;
}

// Makes a beach ball with stripes from its top to its bottom.
export function makeBallMesh(random) {
  const radius = 0.34;
  const sideCount = 12;
  const levelCount = 6;
  const stripeColours = [random.pick([red, orange]), white, blue, yellow, teal, white]; // each is two sides wide
  const pointAt = (side, level) => {
    const longitude = (side / sideCount) * Math.PI * 2;
    const latitude = (level / levelCount) * Math.PI; // 0 at the bottom
    const x = Math.sin(longitude) * Math.sin(latitude) * radius;
    const y = radius - Math.cos(latitude) * radius;
    const z = Math.cos(longitude) * Math.sin(latitude) * radius;
    return [x, y, z];
  };

  const mesh = new Mesh();
  for (let side = 0; side < sideCount; side += 1)
    for (let level = 0; level < levelCount; level += 1) {
      const lowerRight = pointAt(side + 1, level);
      const upperRight = pointAt(side + 1, level + 1);
      const upperLeft = pointAt(side, level + 1);
      const lowerLeft = pointAt(side, level);
      const stripeColour = stripeColours[Math.floor(side / 2)];
      const isLowest = level === 0;
      const isHighest = level === levelCount - 1;
      if (isLowest) mesh.addFace(looseMaterial, stripeColour, lowerRight, upperRight, upperLeft);       // triangle at the bottom
      else if (isHighest) mesh.addFace(looseMaterial, stripeColour, lowerRight, upperRight, lowerLeft); // triangle at the top
      else mesh.addFace(looseMaterial, stripeColour, lowerRight, upperRight, upperLeft, lowerLeft);
    }
  return mesh;
}

// Makes an upright swimming ring.
export function makeSwimmingRingMesh(random) {
  const tubeColour = random.pick([orange, teal, violet]);
  const ringRadius = 0.42; // from the middle of the ring to the middle of the tube
  const tubeRadius = 0.14;
  const segmentCount = 14; // around the ring
  const sideCount = 6; // around the tube
  const pointAt = (segment, side) => {
    const angle = (segment / segmentCount) * Math.PI * 2;
    const sideAngle = (side / sideCount) * Math.PI * 2;
    const distance = ringRadius + Math.cos(sideAngle) * tubeRadius; // from the middle of the ring
    const x = Math.sin(angle) * distance;
    const y = Math.cos(angle) * distance + ringRadius + tubeRadius; // the ring stands on the ground
    const z = Math.sin(sideAngle) * tubeRadius;
    return [x, y, z];
  };

  const mesh = new Mesh();
  for (let segment = 0; segment < segmentCount; segment += 1) {
    const segmentColour = segment % 4 < 2 ? tubeColour : white; // stripes of two segments; only the one at the top is wider
    for (let side = 0; side < sideCount; side += 1) {
      const corners = [pointAt(segment, side), pointAt(segment, side + 1), pointAt(segment + 1, side + 1), pointAt(segment + 1, side)];
      mesh.addFace(looseMaterial, segmentColour, ...corners);
    }
  }
  return mesh;
}

// Makes a deck chair of striped cloth in a wooden frame.
export function makeDeckChairMesh(random) {
  const mesh = new Mesh();
  const clothColour = random.pick(brightColours);
  const clothProfile = [{ y: 0.2, z: 0.62 }, { y: 0.26, z: 0.3 }, { y: 0.42, z: -0.1 }, { y: 0.98, z: -0.62 }]; // from the feet to the head
  for (let i = 0; i + 1 < clothProfile.length; i += 1) addStripedCloth(mesh, clothColour, clothProfile[i], clothProfile[i + 1]);

  // The frame consists of two crossed beams on each side.
  for (const x of [-0.3, 0.3]) {
    const backBeam = { frontFoot: [x, 0, 0.5], head: [x, 1, -0.64] };
    const seatBeam = { rearFoot: [x, 0, -0.5], front: [x, 0.6, 0.42] };
    mesh.addBeam(looseMaterial, wood, backBeam.frontFoot, backBeam.head, 0.045);
    mesh.addBeam(looseMaterial, wood, seatBeam.rearFoot, seatBeam.front, 0.045);
  }
  return mesh;
}

// Adds a flat piece of cloth with a white stripe in its middle. `lower` and `upper` are the positions of its edges: { y, z }.
function addStripedCloth(mesh, clothColour, lower, upper) {
  const halfWidth = 0.27;
  const stripeCount = 3;
  for (let stripe = 0; stripe < stripeCount; stripe += 1) {
    const right = -halfWidth + (stripe * halfWidth * 2) / stripeCount;
    const left = -halfWidth + ((stripe + 1) * halfWidth * 2) / stripeCount;
    const stripeColour = stripe === 1 ? white : clothColour;
    const corners = [[left, lower.y, lower.z], [left, upper.y, upper.z], [right, upper.y, upper.z], [right, lower.y, lower.z]];
    mesh.addTwoSidedFace(looseMaterial, stripeColour, ...corners);
  }
}

// Makes a surfboard that sticks upright in the sand. It has a white stripe in the middle.
export function makeSurfBoardMesh(random) {
  const boardColour = random.pick(brightColours);
  const outline = [ // from the lower end to the tip
    { y: 0, halfWidth: 0.17 },
    { y: 0.3, halfWidth: 0.24 },
    { y: 0.9, halfWidth: 0.28 },
    { y: 1.4, halfWidth: 0.25 },
    { y: 1.8, halfWidth: 0.15 },
    { y: 2.02, halfWidth: 0.02 },
  ];
  const stripes = [ // across the board: -1 and 1 are its edges, and 0 is its middle
    { from: -1, to: -0.2, stripeColour: boardColour },
    { from: -0.2, to: 0.2, stripeColour: white },
    { from: 0.2, to: 1, stripeColour: boardColour },
  ];

  // Returns a point on the front (`side` = 1) or the back (`side` = -1) of the board. `across` is a position like those of the stripes.
  const pointAt = ({ y, halfWidth }, across, side) => {
    const isEdge = Math.abs(across) > 0.9;
    const thickness = isEdge ? 0 : 0.045 * side; // the board is thickest in its middle
    const lean = -y * 0.08;
    return [halfWidth * (across * side), y, lean + thickness];
  };

  const mesh = new Mesh();
  for (let i = 0; i + 1 < outline.length; i += 1) {
    const lower = outline[i];
    const upper = outline[i + 1];
    for (const side of [1, -1])
      for (const { from, to, stripeColour } of stripes) {
        const corners = [pointAt(lower, to, side), pointAt(upper, to, side), pointAt(upper, from, side), pointAt(lower, from, side)];
        mesh.addFace(looseMaterial, stripeColour, ...corners);
      }
  }
  return mesh;
}
