// The colours and shapes that several garages share. index.mjs explains the coordinates.
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';

export const navy = colour('#12162E');
export const steel = colour('#4A4F7A');
export const white = colour('#F4F1E8');
export const signalRed = colour('#E6472E');

// Colours of lights. Some things have them, too.
export const orange = colour('#FF6B2C');
export const teal = colour('#2FE6D2');
export const yellow = colour('#FFC93C');
export const pink = colour('#FF4F9A');
export const warmLight = colour('#FFE0A0');

// Returns a flat floor around the podium. It reaches `depth` metres behind the podium.
export function makeFlatFloorMesh(material, floorColour, { halfWidth = 40, depth = 120 } = {}) {
  const back = -depth;
  const front = 20; // behind the camera
  return new Mesh().addFace(material, floorColour, [-halfWidth, 0, back], [-halfWidth, 0, front], [halfWidth, 0, front], [halfWidth, 0, back]);
}

// Returns an upside-down, darker copy of the mesh below the floor. Seen through a transparent floor, it looks like a reflection.
export function makeReflectionMesh(mesh, brightness = 0.55) {
  const gap = 0.01; // metres below the floor
  const darken = (faceColour) => {
    const hasColourPerCorner = Array.isArray(faceColour[0]);
    return hasColourPerCorner ? faceColour.map((corner) => shade(corner, brightness)) : shade(faceColour, brightness);
  };
  return mesh.transformed(([x, y, z]) => [x, -Math.max(0, y) - gap, z], true).coloured(darken);
}

// Returns a glowing tube that runs through the points.
export function makeNeonTubeMesh(tubeColour, points, thickness = 0.07) {
  const mesh = new Mesh();
  points.slice(1).forEach((point, i) => mesh.addBeam('light', tubeColour, points[i], point, thickness));
  return mesh;
}

// Returns points on an upright arc that faces the camera. An angle of 0 degrees is on the left, 90 at the top, and 180 on the right.
export function arcPoints({ centre: [x, y], z, radius, fromAngle, toAngle, steps }) {
  return Array.from({ length: steps + 1 }, (_, i) => {
    const angle = ((fromAngle + ((toAngle - fromAngle) * i) / steps) * Math.PI) / 180;
    return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius, z];
  });
}

// Returns the outline of an upright disc that faces the camera.
export const discPoints = ({ centre: [centreX, centreY, z], radius, sides }) =>
  circlePoints(radius, sides).map(([x, , y]) => [x + centreX, y + centreY, z]).reverse();
