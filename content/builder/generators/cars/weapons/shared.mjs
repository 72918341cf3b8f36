// What several weapons on the cars have in common: colours, simple shapes, meshes at three levels of detail, and the
// crosshair.
import { roundedBox, tube } from '../details.mjs';
import { lod } from '../lod.mjs';

export const darkMetal = [0.09, 0.095, 0.13];
export const brightMetal = [0.74, 0.76, 0.82];
export const orange = [0.95, 0.44, 0.12];

// Layers of the objects that explosions affect.
export const blastLayers = ['Car', 'TrafficVehicle', 'Bots', 'Arrows', 'RoadBlocks', 'Default'];

// ---- shapes ----

// Returns a box with soft edges. `round` is the radius of the edges. `taper` is the width of the top as a fraction of the
// width of the bottom.
export const block = (colour, { centre, size, round, taper }) => roundedBox('weapon', colour, { centre, size, round, taper });

// Returns a round rod. Its thickness can change from `radius` at the start to `endRadius`.
export const rod = (colour, { from, to, radius, endRadius = radius, sides }) =>
  tube('weapon', colour, { points: [from, to], radii: [radius, endRadius], sides });

// Returns a round rod that points forward, along +z, from `rear` to `front`. `x` and `y` are the position of its axis.
export const forwardRod = (colour, { x = 0, y, rear, front, radius, frontRadius = radius, sides }) =>
  rod(colour, { from: [x, y, rear], to: [x, y, front], radius, endRadius: frontRadius, sides });

// ---- objects of the weapon's template ----

// Saves a mesh and returns the component that shows it. `saveMesh(name, mesh)` returns the path of the file.
export const meshView = (saveMesh, name, mesh, settings) =>
  ({ type: 'MeshView', mesh: saveMesh(name, mesh), materials: { weapon: 'cars/materials/weapon.json' }, ...settings });

// Returns three objects that show the same part of a weapon: from nearby (_LOD0), from further away (_LOD1) and from far
// away (_LOD2). `makeMesh(lodLevel)` returns the mesh for one of them.
export const objectsAtAllLevels = (saveMesh, name, makeMesh) => [0, 1, 2].map((lodLevel) => {
  const objectName = `${name}_LOD${lodLevel}`;
  const view = meshView(saveMesh, objectName, makeMesh(lodLevel), { castsShadows: lodLevel === lod.near });
  return { name: objectName, components: [view] };
});

// Returns a list for each level of detail, with the paths of the objects that are shown at that level. It finds those from
// objectsAtAllLevels(), also among the children of `objects`.
export const pathsByLod = (objects) => [0, 1, 2].map((lodLevel) => pathsAtLevel(objects, lodLevel));
const pathsAtLevel = (objects, lodLevel) => objects.flatMap(({ name, children = [] }) => {
  if (name.endsWith(`_LOD${lodLevel}`)) return [name];
  return pathsAtLevel(children, lodLevel).map((path) => `${name}/${path}`);
});

export const crossHair = {
  name: 'CrossHair', active: false,
  components: [
    { type: 'UiRect', anchor: 'centre', size: [84, 84] },
    { type: 'Picture', catchesPointer: false, colour: '#FFB030', sprite: 'ui/race/sight.png' },
    { type: 'GunTarget', crossHair: '.' },
  ],
};
