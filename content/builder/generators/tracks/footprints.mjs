// Footprints: the rectangles on the ground that buildings and other things need.
// A footprint is { x, z, turn, width, depth }: its middle in metres, its turn in degrees clockwise, and its size in metres.
import { yaw } from '../../lib/vector.mjs';

// Returns the corners of a footprint as [x, z]. The footprint is first enlarged by `margin` metres on all four sides.
export function footprintCorners({ x, z, turn, width, depth }, margin) {
  return [[1, 1], [1, -1], [-1, -1], [-1, 1]].map(([sideX, sideZ]) => {
    const [offsetX, , offsetZ] = yaw([sideX * (width / 2 + margin), 0, sideZ * (depth / 2 + margin)], turn);
    return [x + offsetX, z + offsetZ];
  });
}

// Returns true if two footprints overlap, or are closer to each other than `margin`.
export function footprintsOverlap(a, b, margin) {
  const isFarAway = Math.hypot(a.x - b.x, a.z - b.z) > (a.width + a.depth + b.width + b.depth) / 2 + margin;
  if (isFarAway) return false;

  // Two rectangles are apart if there is a gap between them along the direction of one of their sides.
  const cornersOfA = footprintCorners(a, margin);
  const cornersOfB = footprintCorners(b, 0);
  const hasGapAlong = (turn) => {
    const [directionX, , directionZ] = yaw([0, 0, 1], turn);
    const positionsOf = (corners) => corners.map(([x, z]) => x * directionX + z * directionZ);
    const positionsOfA = positionsOf(cornersOfA);
    const positionsOfB = positionsOf(cornersOfB);
    return Math.max(...positionsOfA) <= Math.min(...positionsOfB) || Math.max(...positionsOfB) <= Math.min(...positionsOfA);
  };
  return ![a.turn, a.turn + 90, b.turn, b.turn + 90].some(hasGapAlong);
}

// Returns true if a building hides two points from each other. `top` is the y of its roof.
export function footprintBlocksView(footprint, top, from, to) {
  // The line of sight in coordinates of the footprint: its middle is the origin, and its sides are along the axes.
  const [start, end] = [from, to].map(([x, , z]) => yaw([x - footprint.x, 0, z - footprint.z], -footprint.turn));

  // Where the line enters and leaves the area above the footprint: 0 is the start of the line, and 1 its end.
  let entry = 0;
  let exit = 1;
  for (const { axis, halfSize } of [{ axis: 0, halfSize: footprint.width / 2 }, { axis: 2, halfSize: footprint.depth / 2 }]) {
    const distance = end[axis] - start[axis];
    const isParallelToSide = Math.abs(distance) < 1e-6;
    if (isParallelToSide) {
      const passesBeside = Math.abs(start[axis]) > halfSize;
      if (passesBeside) return false;
      continue;
    }
    const crossings = [(-halfSize - start[axis]) / distance, (halfSize - start[axis]) / distance];
    entry = Math.max(entry, Math.min(...crossings));
    exit = Math.min(exit, Math.max(...crossings));
  }
  const heightAt = (part) => from[1] + (to[1] - from[1]) * part;
  return entry < exit && Math.max(heightAt(entry), heightAt(exit)) < top;
}
