// Makes the convex meshes with which a car collides.
import { Mesh } from '../../lib/mesh.mjs';
import { lineOf } from './body/surface.mjs';
import { white } from './palette.mjs';

// Returns the hull of the body up to the shoulders.
export function bodyHullOf({ body }) {
  const corners = [0.14, 0.32, 0.68, 0.86]; // positions on a feature line, from the rear to the front
  const sill = body[0];
  const side = body[2];
  const shoulder = body.at(-2);
  const [, shoulderHeight] = lineOf(shoulder)(0.7);
  const rings = [ringAlong(sill, corners, 0.25), ringAlong(side, corners, 0.52), ringAlong(shoulder, corners, shoulderHeight, 0.02)];
  return new Mesh().addLoft('hull', white, rings, { bottom: true });
}

// Returns the hull from the lower edge of the windows to the roof.
export function cabinHullOf({ cabin, height }) {
  const lowestLine = cabin.lines[0];
  const [, windowFoot] = lineOf(lowestLine)(0.7);
  const lowerRing = ringAlong(lowestLine, [0.2, 0.35, 0.65, 0.8], windowFoot - 0.05);
  const roofRing = ringAlong(cabin.lines.at(-1), [0.25, 0.75], height - 0.04);
  const doubledRoofRing = roofRing.flatMap((point) => [point, point]); // both rings need the same number of points
  return new Mesh().addLoft('hull', white, [lowerRing, doubledRoofRing], { bottom: true });
}

// Returns points all around the car at a height. They lie `inset` metres inside of a feature line.
function ringAlong(line, positions, height, inset = 0) {
  const right = positions.map(lineOf(line)).map(([x, , z]) => [x - inset, height, z]);
  const left = right.map(([x, y, z]) => [-x, y, z]).reverse();
  return [...right, ...left].reverse();
}
