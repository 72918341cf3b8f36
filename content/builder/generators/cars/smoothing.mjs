// Makes the flat faces of a mesh look like one curved surface.
import { areaOf, normalOf } from '../../lib/polygons.mjs';
import { add, dot, length, normalize, scale, sub } from '../../lib/vector.mjs';

// Gives each corner of the mesh a normal, so that its faces look like one smooth surface. Edges stay visible if they are
// sharper than `creaseAngle` degrees, or lie between two smoothing groups. Polygons that have normals already keep them.
// Call this before cutting anything out of the mesh.
export function smooth(mesh, creaseAngle = 50) {
  mesh.polygons = mesh.polygons.map(withoutRepeatedPoints).filter(({ points }) => points.length > 2);
  const faces = mesh.polygons.map((polygon) => ({ polygon, normal: normalOf(polygon.points), area: areaOf(polygon.points) }));
  const facesAt = facesByPosition(faces);
  const minDot = Math.cos((creaseAngle * Math.PI) / 180);

  for (const { polygon, normal } of faces) {
    if (polygon.normals) continue;
    const isSmoothTo = (other) => other.polygon.smoothingGroup === polygon.smoothingGroup && dot(other.normal, normal) >= minDot;
    polygon.normals = polygon.points.map((point) => {
      const facesAround = facesAt.get(positionKey(point)).filter(isSmoothTo);
      return averageNormal(point, normal, facesAround);
    });
  }
  return mesh;
}

function withoutRepeatedPoints(polygon) {
  const points = polygon.points.filter((point, i, all) => {
    const nextPoint = all[(i + 1) % all.length];
    return length(sub(point, nextPoint)) > 1e-5;
  });
  return { ...polygon, points };
}

// Points that are closer than half a millimetre usually have the same key.
const positionKey = (point) => point.map((value) => Math.round(value * 2000)).join();

// Returns the faces that meet at each position, by its key.
function facesByPosition(faces) {
  const result = new Map();
  for (const face of faces) {
    const keys = new Set(face.polygon.points.map(positionKey));
    for (const key of keys) {
      if (!result.has(key)) result.set(key, []);
      result.get(key).push(face);
    }
  }
  return result;
}

// Returns the average of the faces' normals. Large faces count more. `ownNormal` is that of the face whose corner is at this point.
function averageNormal(point, ownNormal, faces) {
  const [sumX, sumY, sumZ] = faces.map((face) => scale(face.normal, face.area)).reduce(add, [0, 0, 0]);
  // Only the right half of a car body is made, and then mirrored. In the middle of the car, the normals must not lean to one side, or
  // there would be an edge between the two halves.
  const continuesOnLeftHalf = Math.abs(point[0]) < 1e-4 && Math.abs(ownNormal[0]) < 0.7;
  const sum = [continuesOnLeftHalf ? 0 : sumX, sumY, sumZ];
  return length(sum) ? normalize(sum) : ownNormal;
}

// Returns the polygon with one normal for all of its corners, so that it looks flat.
export function withFlatNormals(polygon) {
  const normal = normalOf(polygon.points);
  return { ...polygon, normals: polygon.points.map(() => normal) };
}
