// Makes the objects that show the meshes of cars, their wheels and their parts.

// Returns the path of a slot's material. Each polygon of a mesh belongs to a slot. Most slots have the same name as their material.
export const materialOf = (slot) => (slot === 'spoiler' ? 'resources/Materials/Spoiler.json' : `cars/materials/${slot}.json`);
const materialsOf = (mesh) => Object.fromEntries(mesh.slots().map((slot) => [slot, materialOf(slot)]));

// Returns the component that shows a mesh without a shadow. `saveMesh` comes from Output.meshSaver().
export const shadowlessView = (saveMesh, name, mesh) => ({
  type: 'MeshView', castsShadows: false, mesh: saveMesh(name, mesh), materials: materialsOf(mesh),
});

// Makes the objects of a model, and remembers which of them the game shows at each level of detail.
export class ModelBuilder {
  pathsByLod = [[], [], []]; // paths of the objects to show: nearby, further away, and far away

  // `saveMesh(name, mesh)` writes a mesh and returns the path of its file, see Output.meshSaver().
  constructor(saveMesh) { this.saveMesh = saveMesh; }

  // Saves a mesh and returns the component that shows it.
  view(name, mesh, settings = {}) {
    return { type: 'MeshView', mesh: this.saveMesh(name, mesh), materials: materialsOf(mesh), ...settings };
  }

  // Returns an object that shows a mesh. Without a `lodLevel`, the levels of detail don't affect the object. All other fields are
  // settings of its MeshView.
  part(parentPath, { name, mesh, lodLevel, ...settings }) {
    if (lodLevel !== undefined) this.pathsByLod[lodLevel].push(`${parentPath}/${name}`);
    return { name, components: [this.view(`${parentPath.replaceAll('/', '_')}_${name}`, mesh, settings)] };
  }

  // Returns an object with several parts as its children. `path` is the path of the group itself.
  group(path, parts) {
    return { name: path.split('/').at(-1), children: parts.map((part) => this.part(path, part)) };
  }

  // Returns the component that switches between the levels of detail. Call this after all parts were made. Each level has a minimum
  // size of the model on the screen, as a fraction of the screen's height.
  lodGroup(minSizes = [0.3, 0.15, 0.03]) {
    return { type: 'LodGroup', levels: this.pathsByLod.map((views, lodLevel) => ({ height: minSizes[lodLevel], views })) };
  }
}
