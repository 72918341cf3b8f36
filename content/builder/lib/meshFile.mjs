// Writes the polygons of a Mesh (mesh.mjs) as a mesh file. engine/render/MeshData.h describes the format.
import { MeshoptSimplifier } from 'meshoptimizer';
import { areaOf, fanOf, hasColourPerCorner, normalOf, trianglesOf, withoutGaps } from './polygons.mjs';
import { add, clamp, dot, length, normalize, scale } from './vector.mjs';

await MeshoptSimplifier.ready;

const formatVersion = 1;

// A vertex in the file: three floats for the position, three for the normal, two for the uv, and four bytes for the colour.
const vertexSize = 36;
const colourOffset = 32;

// Returns the bytes of the file. Mesh.toFile describes the options.
export function meshFileOf(polygons, { crease, uv, reach, tolerance, shading }) {
  const isSimplified = tolerance > 0;
  const faces = (isSimplified ? withoutGaps(polygons) : polygons)
    .map((polygon) => ({ ...polygon, normal: normalOf(polygon.points) }))
    .filter(({ normal }) => length(normal) > 0.5); // polygons without area have no normal
  const facesAtPoints = crease > 0 ? groupByPoint(faces) : null; // only smooth normals need it

  const vertices = new VertexList();
  const indicesOfSlots = new Map();
  for (const face of faces) {
    const normals = normalsAtCorners(face, facesAtPoints, crease);
    const corners = face.points.map((_, corner) => vertices.add(vertexOf(face, corner, normals[corner], uv)));
    const triangles = isSimplified ? trianglesOf(face.points, face.normal) : fanOf(face.points);
    if (!indicesOfSlots.has(face.slot)) indicesOfSlots.set(face.slot, []);
    indicesOfSlots.get(face.slot).push(...triangles.flat().map((i) => corners[i]));
  }

  const mesh = { vertices: vertices.list, indicesOfSlots };
  const finished = isSimplified ? simplifiedMesh(mesh, tolerance, shading) : mesh;
  return meshFileBytes([...finished.vertices, ...reach.map(unusedVertexAt)], finished.indicesOfSlots);
}

// ---- Vertices ----

// A list of vertices, each as the bytes that are written to the file. Corners with the same bytes share a vertex.
class VertexList {
  list = [];
  indexOfBytes = new Map();

  // Returns the index of the vertex.
  add(vertex) {
    const key = vertex.toString('latin1');
    if (!this.indexOfBytes.has(key)) {
      this.indexOfBytes.set(key, this.list.length);
      this.list.push(vertex);
    }
    return this.indexOfBytes.get(key);
  }
}

// Returns the normal at each corner of a face.
function normalsAtCorners(face, facesAtPoints, crease) {
  if (face.normals) return face.normals.map((normal) => roundedNormal(normal, 1024));
  if (crease === 0) return face.points.map(() => roundedNormal(face.normal, 64));
  return face.points.map((point) => roundedNormal(smoothNormal(face, facesAtPoints.get(pointKey(point)), crease), 64));
}

// Returns the average normal of the faces that meet at a corner of `face`. Faces don't count if the angle between them and this face is
// larger than `crease`, in degrees.
function smoothNormal(face, facesAtCorner, crease) {
  const minCosine = Math.cos((crease * Math.PI) / 180);
  const smoothFaces = facesAtCorner.filter((other) => dot(other.normal, face.normal) >= minCosine);
  const weightedNormals = smoothFaces.map((other) => scale(other.normal, areaOf(other.points))); // large faces count more
  return normalize(weightedNormals.reduce(add));
}

// Returns a map from the key of each point to the faces that have a corner there.
function groupByPoint(faces) {
  const facesAtPoints = new Map();
  for (const face of faces)
    for (const key of new Set(face.points.map(pointKey))) {
      if (!facesAtPoints.has(key)) facesAtPoints.set(key, []);
      facesAtPoints.get(key).push(face);
    }
  return facesAtPoints;
}

// Returns a text that is usually the same for points that are closer than half a millimetre.
const pointKey = (point) => point.map((value) => Math.round(value * 2000)).join();

function vertexOf(face, corner, normal, uvOf) {
  const point = face.points[corner];
  const uv = face.uvs?.[corner] ?? uvOf(point, normal);
  const [red, green, blue, alpha = 1] = hasColourPerCorner(face) ? face.colour[corner] : face.colour;

  const vertex = Buffer.alloc(vertexSize);
  writeFloats(vertex, [...point, ...normal, ...uv]);
  [red, green, blue, alpha].forEach((part, i) => vertex.writeUInt8(Math.round(clamp(part, 0, 1) * 255), colourOffset + i));
  return vertex;
}

// Rounds a normal to multiples of 1 / `steps`. Neighbouring faces with almost the same normal can then share vertices.
const roundedNormal = (normal, steps) => normal.map((part) => Math.round(part * steps) / steps);

// Returns a vertex that no triangle uses. It only makes the bounds of the mesh larger.
function unusedVertexAt(point) {
  const vertex = Buffer.alloc(vertexSize);
  writeFloats(vertex, point);
  return vertex;
}

function writeFloats(vertex, values) {
  values.forEach((value, i) => vertex.writeFloatLE(value + 0, i * 4)); // + 0 turns -0 into 0, whose bytes are different
}

// ---- Simplifying ----

// Returns the mesh with fewer triangles, and without the vertices that are then unused. Mesh.toFile describes `tolerance` and `shading`.
function simplifiedMesh({ vertices, indicesOfSlots }, tolerance, shading) {
  const positions = new Float32Array(vertices.flatMap((vertex) => readFloats(vertex, 0, 3)));
  const attributes = new Float32Array(vertices.flatMap(attributesOf));
  // If an attribute changes by 1, this counts as much as if the vertex had moved by the attribute's weight in metres.
  const normalWeight = tolerance * shading;
  const uvWeight = 0.5;
  const colourWeight = tolerance * 10;
  const weights = [...Array(3).fill(normalWeight), ...Array(2).fill(uvWeight), ...Array(4).fill(colourWeight)];

  const lockedVertices = null; // all vertices may disappear
  const minIndexCount = 0; // only `tolerance` limits how much is removed
  const options = ['ErrorAbsolute', 'PreserveFolds']; // without the second one, narrow strips at the edge of a surface can become holes
  const fewerIndices = new Map();
  for (const [slot, indices] of indicesOfSlots) {
    const [result] = MeshoptSimplifier.simplifyWithAttributes(
      new Uint32Array(indices), positions, 3, attributes, weights.length, weights,
      lockedVertices, minIndexCount, tolerance, options);
    fewerIndices.set(slot, [...result]);
  }
  return withoutUnusedVertices(vertices, fewerIndices);
}

// Returns the nine numbers of a vertex that aren't its position: three for the normal, two for the uv, and four for the colour.
function attributesOf(vertex) {
  const normalAndUv = readFloats(vertex, 3, 5);
  const colour = [...vertex.subarray(colourOffset)].map((part) => part / 255);
  return [...normalAndUv, ...colour];
}

function withoutUnusedVertices(vertices, indicesOfSlots) {
  const usedIndices = [...new Set([...indicesOfSlots.values()].flat())];
  const newIndexOf = new Map(usedIndices.map((oldIndex, newIndex) => [oldIndex, newIndex]));
  return {
    vertices: usedIndices.map((index) => vertices[index]),
    indicesOfSlots: new Map([...indicesOfSlots].map(([slot, indices]) => [slot, indices.map((index) => newIndexOf.get(index))])),
  };
}

// Returns some of the floats of a vertex, beginning with number `first`.
const readFloats = (vertex, first, count) => Array.from({ length: count }, (_, i) => vertex.readFloatLE((first + i) * 4));

// ---- The file ----

function meshFileBytes(vertices, indicesOfSlots) {
  const slots = [...indicesOfSlots].flatMap(([slot, indices]) => [
    uint32(Buffer.byteLength(slot)), Buffer.from(slot),
    uint32(indices.length), Buffer.from(new Uint32Array(indices).buffer),
  ]);
  return Buffer.concat([
    Buffer.from('ZMSH'), uint32(formatVersion), uint32(vertices.length), uint32(indicesOfSlots.size),
    ...vertices,
    ...slots,
  ]);
}

function uint32(value) {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value);
  return bytes;
}
