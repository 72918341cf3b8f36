// Makes the convex meshes with which a car collides.
import { Mesh } from '../../lib/mesh.mjs';
import { makeFeatureLine } from './body/surface.mjs';
import { white } from './palette.mjs';

// Returns the hull of the body up to the shoulders.
export function bodyHullMesh({ body }) {
  const corners = [0.14, 0.32, 0.68, 0.86]; // positions on each line
  const sill = body[0];
  const side = body[2];
  const shoulder = body.at(-2);
  const shoulderPointAt = makeFeatureLine(shoulder);
  const [, shoulderHeight] = shoulderPointAt(0.7); // on the side, closer to the front end than to the middle
  const rings = [
    ringAlong(sill, corners, { height: 0.25 }),
    ringAlong(side, corners, { height: 0.52 }),
    ringAlong(shoulder, corners, { height: shoulderHeight, inset: 0.02 }),
  ];
  return new Mesh().addLoft('hull', white, rings, { bottom: true });
}

// Returns the hull from the lower edge of the windows to the roof.
export function cabinHullMesh({ cabin, height }) {
  const lowestLine = cabin.lines[0];
  const lowestPointAt = makeFeatureLine(lowestLine);
  const [, windowFoot] = lowestPointAt(0.7); // on the side, closer to the front end than to the middle
  const lowerRing = ringAlong(lowestLine, [0.2, 0.35, 0.65, 0.8], { height: windowFoot - 0.05 });
  const roofRing = ringAlong(cabin.lines.at(-1), [0.25, 0.75], { height: height - 0.04 });
  const doubledRoofRing = roofRing.flatMap((point) => [point, point]); // both rings need the same number of points
  return new Mesh().addLoft('hull', white, [lowerRing, doubledRoofRing], { bottom: true });
}

// Returns points all around the car at a height. They lie `inset` metres inside of a feature line. `positions` are those of the points on
// the right half of the line, from 0 at the rear to 1 at the front.
function ringAlong(line, positions, { height, inset = 0 }) {
  const pointAt = makeFeatureLine(line);
  const right = positions.map((position) => {
    const [x, , z] = pointAt(position);
    return [x - inset, height, z];
  });
  const left = right.map(([x, y, z]) => [-x, y, z]).reverse();
  return [...right, ...left].reverse();
}
