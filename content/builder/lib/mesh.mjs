// Shapes for the game, made of polygons. Points are [x, y, z] in metres: x to the right, y up, z forward.
//
// Polygons are convex. The corners of a polygon are in clockwise order as seen from its front; only the front is visible.
// Each polygon belongs to a slot: the name under which a scene chooses the material.
// A colour is [red, green, blue] or [red, green, blue, alpha] from 0 to 1. A polygon can have a list with a colour for each corner instead.
import { meshFileOf } from './meshFile.mjs';
import { hasColourPerCorner, normalOf, volumeInside } from './polygons.mjs';
import { add, cross, length, normalize, scale, sub, yaw } from './vector.mjs';

export { normalOf };

// The methods that add polygons return the mesh itself, so that calls can be chained.
export class Mesh {
  // Each polygon has `slot`, `colour` and `points`. `uvs` and `normals` are optional and have an entry for each point.
  // `isTwoSided` is true for both polygons of addTwoSidedFace(). Generators may add fields of their own.
  polygons = [];

  // ---- Adding polygons ----

  addFace(slot, colour, ...points) {
    this.polygons.push({ slot, colour, points });
    return this;
  }

  // Adds a polygon that is visible from both sides.
  addTwoSidedFace(slot, colour, ...points) {
    const front = { slot, colour, points, isTwoSided: true };
    this.polygons.push(front, turnedOver(front));
    return this;
  }

  // Adds a rectangle with a part of the material's picture. The part's borders are fractions of the picture's size.
  // The first corner is the lower left one.
  addTexturedFace(slot, [left, top, right, bottom], ...points) {
    const uvs = [[left, bottom], [left, top], [right, top], [right, bottom]];
    this.polygons.push({ slot, colour: [1, 1, 1], points, uvs });
    return this;
  }

  append(...meshes) {
    for (const mesh of meshes) for (const polygon of mesh.polygons) this.polygons.push(polygon);
    return this;
  }

  // Adds a surface through a grid of points[row][column]. As seen from the front, columns go to the right and rows go up.
  // `slotAndColourAt(row, column)` returns [slot, colour] for the cell above and to the right of that point, or nothing for a hole.
  // `uvs` is a grid like `points`.
  addSheet(points, slotAndColourAt, uvs) {
    const cornersOfCell = (grid, row, column) =>
      [grid[row][column], grid[row + 1][column], grid[row + 1][column + 1], grid[row][column + 1]];
    for (let row = 0; row + 1 < points.length; row += 1)
      for (let column = 0; column + 1 < points[row].length; column += 1) {
        const slotAndColour = slotAndColourAt(row, column);
        const isHole = !slotAndColour;
        if (isHole) continue;
        const [slot, colour] = slotAndColour;
        const polygon = { slot, colour, points: cornersOfCell(points, row, column) };
        if (uvs) polygon.uvs = cornersOfCell(uvs, row, column);
        this.polygons.push(polygon);
      }
    return this;
  }

  // Adds a box between two opposite corners. All coordinates of the first corner are lower.
  addBox(slot, colour, [left, lowest, rear], [right, highest, front], { bottom = true, top = true, topColour = colour } = {}) {
    const outlineAt = (y) => [[left, y, rear], [left, y, front], [right, y, front], [right, y, rear]];
    return this.addLoft(slot, colour, [outlineAt(lowest), outlineAt(highest)], { bottom, top, topColour });
  }

  // Adds a surface through rings of points, such as a tube. Unless the options say otherwise, it is closed at the last ring (`top`) and open
  // at the first one (`bottom`). All rings have the same number of points, and run in the same direction.
  // The surface faces outwards. For a hollow, set `facesInwards`.
  addLoft(slot, colour, rings, { bottom = false, top = true, topSlot = slot, topColour = colour, facesInwards = false } = {}) {
    const sides = [];
    for (let level = 0; level + 1 < rings.length; level += 1) {
      const lower = rings[level];
      const upper = rings[level + 1];
      lower.forEach((point, i) => {
        const next = (i + 1) % lower.length;
        sides.push([lower[next], upper[next], upper[i], point]);
      });
    }
    const topFace = rings.at(-1);
    const bottomFace = [...rings[0]].reverse();

    const volume = volumeInside([...sides, topFace, bottomFace]);
    const isInsideOut = facesInwards ? volume > 0 : volume < 0;
    const turned = (points) => (isInsideOut ? [...points].reverse() : points);
    for (const points of sides) this.addFace(slot, colour, ...turned(points));
    if (top) this.addFace(topSlot, topColour, ...turned(topFace));
    if (bottom) this.addFace(slot, colour, ...turned(bottomFace));
    return this;
  }

  // Adds a straight beam with a square cross-section. `from` and `to` are the centres of its ends.
  addBeam(slot, colour, from, to, thickness) {
    const direction = normalize(sub(to, from));
    const isUpright = Math.abs(direction[1]) > 0.9;
    const notParallel = isUpright ? [0, 0, 1] : [0, 1, 0]; // any direction that differs from the beam's
    const side = scale(normalize(cross(notParallel, direction)), thickness / 2);
    const up = scale(normalize(cross(direction, side)), thickness / 2);
    const cornersFromCentre = [add(side, up), sub(side, up), sub(scale(side, -1), up), sub(up, side)];
    const squareAround = (centre) => cornersFromCentre.map((corner) => add(centre, corner));

    const start = squareAround(from);
    const end = squareAround(to);
    start.forEach((point, i) => {
      const next = (i + 1) % 4;
      this.addFace(slot, colour, point, end[i], end[next], start[next]);
    });
    return this.addFace(slot, colour, ...start).addFace(slot, colour, ...[...end].reverse());
  }

  // Adds a round shape, like on a lathe: a profile of [x, radius] that is rotated about the x axis.
  // If the profile goes towards +x, the outside is visible. If it goes towards -x, the inside is.
  addLatheShape(slot, colour, profile, sides) {
    const lineAt = (side) => {
      const angle = (side / sides) * Math.PI * 2;
      return profile.map(([x, radius]) => [x, Math.cos(angle) * radius, Math.sin(angle) * radius]);
    };
    for (let side = 0; side < sides; side += 1) this.addSheet([lineAt(side), lineAt(side + 1)], () => [slot, colour]);
    return this;
  }

  // Adds a flat pane with a frame around it, such as a window. `points` are the outer corners of the frame.
  // `frame` and `pane` are [slot, colour]. The pane lies `depth` metres behind the outer edge of the frame. The border of a square frame is
  // `margin` metres wide. On other rectangles, the border is wider at the short sides, and narrower at the long ones.
  addFramedPane(frame, pane, margin, depth, ...points) {
    const centre = scale(points.reduce(add), 1 / points.length);
    const normal = normalOf(points);
    const diagonalMargin = margin * 1.4142; // from a right-angled corner of the frame to the pane's corner
    const paneCorners = points.map((point) => {
      const toCentre = sub(centre, point);
      const frameShare = Math.min(0.45, diagonalMargin / length(toCentre)); // leaves some of the pane if the window is small
      return sub(add(point, scale(toCentre, frameShare)), scale(normal, depth));
    });
    points.forEach((point, i) => {
      const next = (i + 1) % points.length;
      this.addFace(...frame, point, points[next], paneCorners[next], paneCorners[i]);
    });
    return this.addFace(...pane, ...paneCorners);
  }

  // Adds the mirror image of everything in the mesh, with left and right swapped.
  addMirrorImage() { return this.append(this.mirrored()); }

  // ---- Changed copies ----

  // Returns a copy in which each point is at the position that `place(point)` returns. Set `isMirrored` if this creates a mirror image.
  // Otherwise, the polygons of the copy would show their backs.
  transformed(place, isMirrored = false) {
    const copy = new Mesh();
    copy.polygons = this.polygons.map((polygon) => {
      const placed = { ...polygon, points: polygon.points.map((point) => place(point)) };
      if (polygon.normals)
        placed.normals = polygon.normals.map((normal, i) => {
          const placedTip = place(add(polygon.points[i], normal));
          return normalize(sub(placedTip, placed.points[i]));
        });
      return isMirrored ? turnedOver(placed) : placed;
    });
    return copy;
  }

  moved(offset) { return this.transformed((point) => add(point, offset)); }
  mirrored() { return this.transformed(([x, y, z]) => [-x, y, z], true); }

  // Returns a copy that is enlarged by the factor `size`, then rotated clockwise as seen from above, then moved to `position`.
  placedAt(position, degrees = 0, size = 1) { return this.transformed((point) => add(yaw(scale(point, size), degrees), position)); }

  // Returns a copy in which each polygon has the colour that `change(colour, polygon)` returns.
  coloured(change) {
    const copy = new Mesh();
    copy.polygons = this.polygons.map((polygon) => ({ ...polygon, colour: change(polygon.colour, polygon) }));
    return copy;
  }

  // ---- The result ----

  slots() { return [...new Set(this.polygons.map(({ slot }) => slot))]; }
  triangleCount() { return this.polygons.reduce((sum, polygon) => sum + polygon.points.length - 2, 0); }

  // Returns the bytes of the file that the game loads. The options are:
  //   crease     degrees. Where faces meet at a smaller angle, the edge between them looks round. Polygons with `normals` keep them.
  //   uv         function (point, normal) that returns the uv of polygons without `uvs`
  //   reach      points that the bounds of the mesh have to include, too
  //   tolerance  metres by which the shape may change to have fewer triangles; 0 leaves it as it is
  //   shading    how much a change of the normals counts when the shape is simplified. Higher numbers change them less.
  toFile({ crease = 0, uv = () => [0, 0], reach = [], tolerance = 0, shading = 12 } = {}) {
    return meshFileOf(this.polygons, { crease, uv, reach, tolerance, shading });
  }
}

// Returns the polygon with its front and back swapped.
function turnedOver(polygon) {
  const result = { ...polygon, points: [...polygon.points].reverse() };
  if (polygon.uvs) result.uvs = [...polygon.uvs].reverse();
  if (polygon.normals) result.normals = [...polygon.normals].reverse();
  if (hasColourPerCorner(polygon)) result.colour = [...polygon.colour].reverse();
  return result;
}

// Returns the corners of a horizontal regular polygon, clockwise as seen from above. The first one is at +z from the centre.
// `turn` rotates the polygon clockwise by this many sides: with 0.5, the middle of a side is at +z instead.
export function circlePoints(radius, sides, y = 0, [centreX, centreZ] = [0, 0], turn = 0) {
  return Array.from({ length: sides }, (_, i) => {
    const angle = ((i + turn) / sides) * Math.PI * 2;
    return [centreX + Math.sin(angle) * radius, y, centreZ + Math.cos(angle) * radius];
  });
}
