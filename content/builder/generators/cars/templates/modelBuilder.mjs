// Makes the objects that show the meshes of cars, their wheels and their parts.

// Returns the path of a slot's material. Each polygon of a mesh belongs to a slot. Most slots have the same name as their material.
export const materialOf = (slot) => (slot === 'spoiler' ? 'resources/Materials/Spoiler.json' : `cars/materials/${slot}.json`);
const materialsOf = (mesh) => Object.fromEntries(mesh.slots().map((slot) => [slot, materialOf(slot)]));

// Saves a mesh and returns the component that shows it. `saveMesh(name, mesh)` writes a mesh and returns the path of its file, see
// Output.meshSaver(). `settings` are further fields of the component.
export const meshView = (saveMesh, name, mesh, settings) =>
  ({ type: 'MeshView', mesh: saveMesh(name, mesh), materials: materialsOf(mesh), ...settings });

// Does the same for a mesh without a shadow.
export const shadowlessView = (saveMesh, name, mesh) => ({
  type: 'MeshView', castsShadows: false, mesh: saveMesh(name, mesh), materials: materialsOf(mesh),
});

// Makes the objects of a model. It notes the path of each object that belongs to a level of detail. At the end, lodGroup() and
// lodReference() return components with these paths, so call them after all objects were made.
export class ModelBuilder {
  #pathsByLod = [[], [], []]; // paths of the objects to show: nearby, further away, and far away

  // For `saveMesh`, see meshView().
  constructor(saveMesh) { this.saveMesh = saveMesh; }

  // Returns an object that shows a mesh. `lodLevel` is its level of detail, or a list of levels. Without it, the levels of detail don't
  // affect the object. `filePrefix` is put before the usual name of the mesh file. All other fields are settings of the object's MeshView.
  makePart(parentPath, { name, mesh, lodLevel = [], filePrefix = '', ...settings }) {
    for (const level of [lodLevel].flat()) this.#pathsByLod[level].push(`${parentPath}/${name}`);
    const meshName = `${filePrefix}${parentPath.replaceAll('/', '_')}_${name}`;
    return { name, components: [meshView(this.saveMesh, meshName, mesh, settings)] };
  }

  // Returns an object with several parts as its children. `path` is the path of the group itself.
  makeGroup(path, parts) {
    const name = path.split('/').at(-1);
    return { name, children: parts.map((part) => this.makePart(path, part)) };
  }

  // Returns the component that switches between the levels of detail. Each level has a minimum size of the model on the screen, as a
  // fraction of the screen's height.
  lodGroup(minSizes = [0.3, 0.15, 0.03]) {
    return { type: 'LodGroup', levels: this.#pathsByLod.map((views, lodLevel) => ({ height: minSizes[lodLevel], views })) };
  }

  // Returns the component that lists the objects of each level. With it, the game adds them to the levels of detail of the car.
  lodReference() {
    const [near, middle, far] = this.#pathsByLod;
    return { type: 'Lod_Reference', Lod_0: near, Lod_1: middle, Lod_2: far };
  }
}
