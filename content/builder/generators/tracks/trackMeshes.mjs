// The meshes of one track, while it is being built.
//
// The track is drawn as many meshes, so that the game can skip those that are out of sight. Their names begin with one of these words:
//   chunk     about 100 metres of road, and the scenery close to it
//   far       scenery further away from the road, in squares
//   land      land around the track, in squares
//   horizon   all land further away
//   water     the surface of all water
//   lights    the light of lamps on the road
//   night     lights that are only on at night
// Cars collide with other meshes, the surfaces. There is one for each tag. It isn't divided, because fast cars would trip over the borders.
import { Mesh } from '../../lib/mesh.mjs';

// All lengths are metres.
const chunkLength = 100;
const squareSize = 220;
const maxDistanceOfChunk = 60; // from the road to the scenery in its chunk
const horizonDistance = 250;   // from the outermost parts of the road to the horizon

export class TrackMeshes {
  views = new Map();    // the meshes that are drawn, by name
  surfaces = new Map(); // the meshes that cars collide with, by tag
  #area;

  constructor(line) {
    this.line = line;
    this.#area = areaAround(line, horizonDistance);
  }

  // ---- Meshes that are drawn ----

  // Returns a mesh by its name. It is created when it is first used.
  viewMesh(name) {
    if (!this.views.has(name)) this.views.set(name, new Mesh());
    return this.views.get(name);
  }

  // These return the mesh for a sample of the centre line.
  chunkMeshAt(index) { return this.viewMesh(`chunk_${this.#chunkNumber(index)}`); }
  lampLightMeshAt(index) { return this.viewMesh(`lights_${this.#chunkNumber(index)}`); }
  nightLightMeshAt(index) { return this.viewMesh(`night_${this.#chunkNumber(index)}`); }

  // Returns the mesh for scenery at a position: a chunk near the road, otherwise a square.
  sceneryMeshAt(x, z) {
    const { sample, distance } = this.line.nearest([x, 0, z]);
    return distance < maxDistanceOfChunk ? this.chunkMeshAt(sample.index) : this.viewMesh(`far_${squareAt(x, z)}`);
  }

  landMeshAt(x, z) {
    const { west, south, east, north } = this.#area;
    const isAroundTrack = x > west && x < east && z > south && z < north;
    return this.viewMesh(isAroundTrack ? `land_${squareAt(x, z)}` : 'horizon');
  }

  #chunkNumber(index) {
    const chunkCount = Math.round(this.line.length / chunkLength);
    return Math.floor((this.line.sample(index).index / this.line.count) * chunkCount);
  }

  // Removes all faces with a material, and returns them as a mesh of their own.
  takeOut(material) {
    const taken = new Mesh();
    for (const mesh of this.views.values()) {
      taken.polygons.push(...mesh.polygons.filter(({ slot }) => slot === material));
      mesh.polygons = mesh.polygons.filter(({ slot }) => slot !== material);
    }
    return taken;
  }

  // ---- Meshes that cars collide with ----

  // Returns the mesh with a tag. It is created when it is first used.
  surfaceMesh(tag) {
    if (!this.surfaces.has(tag)) this.surfaces.set(tag, new Mesh());
    return this.surfaces.get(tag);
  }

  // ---- Files ----

  write(folder, write) {
    for (const [name, mesh] of this.views) write(viewFile(folder, name), mesh.toFile());
    for (const [tag, mesh] of this.surfaces) write(surfaceFile(folder, tag), mesh.toFile());
  }
}

export const viewFile = (folder, name) => `${folder}/${name}.mesh`;
export const surfaceFile = (folder, tag) => `${folder}/touch/${tag}.mesh`;

const squareAt = (x, z) => `${Math.floor(x / squareSize)}_${Math.floor(z / squareSize)}`;

// Returns the rectangle around the whole road, with a margin on all sides.
export function areaAround(line, margin) {
  const xs = line.samples.map(({ at }) => at[0]);
  const zs = line.samples.map(({ at }) => at[2]);
  return {
    west: Math.min(...xs) - margin,
    south: Math.min(...zs) - margin,
    east: Math.max(...xs) + margin,
    north: Math.max(...zs) + margin,
  };
}
