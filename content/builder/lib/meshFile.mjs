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
  const normalAt = crease > 0 ? smoothNormals(faces, crease) : (face) => face.normal;

  const vertices = new VertexList();
  const indicesOfSlots = new Map();
  for (const face of faces) {
    const corners = face.points.map((point, i) => vertices.add(vertexOf(face, i, normalAt, uv)));
    const triangles = isSimplified ? trianglesOf(face.points, face.normal) : fanOf(face.points);
    if (!indicesOfSlots.has(face.slot)) indicesOfSlots.set(face.slot, []);
    indicesOfSlots.get(face.slot).push(...triangles.flat().map((i) => corners[i]));
  }

  const mesh = { vertices: vertices.list, indicesOfSlots };
  const finished = isSimplified ? simplified(mesh, tolerance, shading) : mesh;
  return bytesOf([...finished.vertices, ...reach.map(unusedVertexAt)], finished.indicesOfSlots);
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

// Returns a function (face, corner) that calculates the normal at a corner of a face. The result is the average of the normals of all
// faces that meet there. Faces don't count if the angle between them and this face is larger than `crease`, in degrees.
function smoothNormals(faces, crease) {
  const minCosine = Math.cos((crease * Math.PI) / 180);
  const positionKey = (point) => point.map((value) => Math.round(value * 2000)).join(); // rounds to half a millimetre
  const facesAt = new Map();
  for (const face of faces)
    for (const key of new Set(face.points.map(positionKey))) {
      if (!facesAt.has(key)) facesAt.set(key, []);
      facesAt.get(key).push(face);
    }
  return (face, corner) => {
    const smoothFaces = facesAt.get(positionKey(face.points[corner])).filter((other) => dot(other.normal, face.normal) >= minCosine);
    return normalize(smoothFaces.map((other) => scale(other.normal, areaOf(other.points))).reduce(add)); // large faces count more
  };
}

function vertexOf(face, corner, normalAt, uvOf) {
  const point = face.points[corner];
  const normal = face.normals ? rounded(face.normals[corner], 1024) : rounded(normalAt(face, corner), 64);
  const uv = face.uvs?.[corner] ?? uvOf(point, normal);
  const [red, green, blue, alpha = 1] = hasColourPerCorner(face) ? face.colour[corner] : face.colour;

  const vertex = Buffer.alloc(vertexSize);
  writeFloats(vertex, [...point, ...normal, ...uv]);
  [red, green, blue, alpha].forEach((part, i) => vertex.writeUInt8(Math.round(clamp(part, 0, 1) * 255), colourOffset + i));
  return vertex;
}

// Rounds a normal to multiples of 1 / `steps`. Neighbouring faces with almost the same normal can then share vertices.
const rounded = (normal, steps) => normal.map((part) => Math.round(part * steps) / steps);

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
function simplified({ vertices, indicesOfSlots }, tolerance, shading) {
  const positions = new Float32Array(vertices.flatMap((vertex) => readFloats(vertex, 0, 3)));
  const attributes = new Float32Array(vertices.flatMap(attributesOf));
  // If an attribute changes by 1, this counts as much as if the vertex had moved by the attribute's weight in metres.
  const normalWeight = tolerance * shading;
  const uvWeight = 0.5;
  const colourWeight = tolerance * 10;
  const weights = [...Array(3).fill(normalWeight), ...Array(2).fill(uvWeight), ...Array(4).fill(colourWeight)];

  const fewerIndices = new Map();
  for (const [slot, indices] of indicesOfSlots) {
    const [result] = MeshoptSimplifier.simplifyWithAttributes(
      new Uint32Array(indices), positions, 3, attributes, weights.length, weights, null, 0, tolerance, ['ErrorAbsolute']);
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

function bytesOf(vertices, indicesOfSlots) {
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
