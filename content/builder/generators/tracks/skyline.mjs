// Stores how high the buildings, props and hills of a track reach, so that flying objects can keep clear of them.
//
// The land is divided into square cells. Each one stores the highest point of all polygons that reach into it.
// Positions are [x, y, z] in metres.
import { add, scale, sub } from '../../lib/vector.mjs';

const cellSize = 8; // metres

const cellOf = (value) => Math.floor(value / cellSize);

export class Skyline {
  #heights = new Map(); // the highest point of each cell, by "x,z" of the cell

  // `isFlownOver(x, z)` returns false for land that nothing flies over. Meshes are ignored there.
  constructor(meshes, isFlownOver) {
    for (const mesh of meshes)
      for (const { points } of mesh.polygons) this.#addPolygon(points, isFlownOver);
  }

  #addPolygon(points, isFlownOver) {
    const xs = points.map(([x]) => x);
    const zs = points.map(([, , z]) => z);
    const west = Math.min(...xs);
    const east = Math.max(...xs);
    const south = Math.min(...zs);
    const north = Math.max(...zs);
    if (!isFlownOver(west, south) && !isFlownOver(east, north)) return;

    const top = Math.max(...points.map(([, y]) => y));
    for (let x = cellOf(west); x <= cellOf(east); x += 1)
      for (let z = cellOf(south); z <= cellOf(north); z += 1) {
        const key = `${x},${z}`;
        const knownHeight = this.#heights.get(key) ?? -Infinity;
        if (top > knownHeight) this.#heights.set(key, top);
      }
  }

  // Returns the height of the highest point around a position, or 0 if everything is lower. Checks all cells that reach into a square of
  // `radius` metres around the position, so the point can be a little further away.
  heightAround([x, , z], radius = 0) {
    let highest = 0;
    for (let cellX = cellOf(x - radius); cellX <= cellOf(x + radius); cellX += 1)
      for (let cellZ = cellOf(z - radius); cellZ <= cellOf(z + radius); cellZ += 1) {
        const heightOfCell = this.#heights.get(`${cellX},${cellZ}`) ?? 0;
        highest = Math.max(highest, heightOfCell);
      }
    return highest;
  }

  // Returns the height of the highest point around the straight line between two positions, see heightAround().
  heightBetween(from, to, radius) {
    const stepCount = Math.ceil(Math.hypot(to[0] - from[0], to[2] - from[2]) / cellSize) + 1;
    const heights = Array.from({ length: stepCount + 1 }, (_, i) => {
      const position = from.map((value, axis) => value + ((to[axis] - value) * i) / stepCount);
      return this.heightAround(position, radius);
    });
    return Math.max(...heights);
  }

  // Returns true if something stands between the eye and the target. `shares` says which points of the line of sight are checked:
  // 0 is the eye, 1 is the target.
  hides(eye, target, shares) {
    const lineOfSight = sub(target, eye);
    return shares.some((share) => {
      const point = add(eye, scale(lineOfSight, share));
      return this.heightAround(point) >= point[1];
    });
  }
}
