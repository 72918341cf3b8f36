// Writes the files that the other modules of this folder make.
import { lod } from './lod.mjs';

export class Output {
  // `write(path, content)` adds a file to the game's content.
  constructor(write) { this.write = write; }

  writeJson(path, value) { this.write(path, JSON.stringify(value, null, 1)); }

  // The game loads a template by its name.
  writeTemplate(name, tree) { this.writeJson(`cars/templates/${name}.json`, tree); }

  // Returns a function save(name, mesh) that writes a mesh to a folder in cars/meshes/ and returns the path of the file.
  // `uvFunctions` has a function for each slot with a picture. It returns the position on the picture for a point and its normal.
  meshSaver(folder, uvFunctions = {}) {
    return (name, mesh) => {
      const path = `cars/meshes/${folder}/${name}.mesh`;
      this.write(path, meshFileBytes(name, mesh, uvFunctions));
      return path;
    };
  }
}

// The colours of polygons in the slot "dark" are multiplied with this one. The material itself is white.
const darkColour = [0.105, 0.113, 0.16];
const darkened = (colour) => darkColour.map((part, i) => colour[i] * part);

// Returns the bytes of a mesh file, without the faces that make no visible difference. This depends on the first slot of the mesh, and on
// the level of detail in its name, such as "_LOD1". Meshes without a level in their name are for a car nearby.
function meshFileBytes(name, mesh, uvFunctions) {
  const lodLevel = Number(name.match(/_LOD(\d)/)?.[1] ?? 0);
  const [slot] = mesh.slots();
  const coloured = mesh.coloured((colour, polygon) => (polygon.slot === 'dark' ? darkened(colour) : colour));
  // Without normals of their own, the walls of grilles and intakes are shaded together with the surfaces around them.
  if (slot === 'dark' && lodLevel === lod.near) coloured.polygons.forEach((polygon) => { polygon.normals = undefined; });

  const isDim = ['dark', 'tire', 'interior'].includes(slot);
  const { tolerance, shading } = (isDim ? simplificationOfDimParts : usualSimplification)[lodLevel];
  return coloured.toFile({
    crease: 40,
    uv: uvFunctions[slot],
    reach: name.endsWith('Wheel_Tire_LOD0') ? wheelBounds : [],
    tolerance: Math.min(tolerance, maxTolerances[slot] ?? Infinity),
    shading,
  });
}

// How much the shape may change at each level of detail, see Mesh.toFile(). The tolerance is half a pixel nearby, and a whole one further
// away. Nobody notices small changes on parts that are nearly black, or behind dark glass.
const usualSimplification = [
  { tolerance: 0.0025, shading: 12 },
  { tolerance: 0.014, shading: 10 },
  { tolerance: 0.03, shading: 6 },
];
const simplificationOfDimParts = [
  { tolerance: 0.005, shading: 4 },
  { tolerance: 0.014, shading: 2 },
  { tolerance: 0.03, shading: 1 },
];

// Maximum tolerance in metres for slots with thin parts. Otherwise, distant wheels would lose their thinnest spokes, and the strip around the
// rim would be wide in some places and missing in others.
const maxTolerances = { rim: 0.014, 'rim-strip': 0.003 };

// The game hides a model when it looks smaller than a certain size. The bounds of a wheel are enlarged to nearly the size of a car, because
// the wheels would disappear long before their car otherwise.
const wheelBounds = [[0, 0, -1.5], [0, 0, 1.5]];
