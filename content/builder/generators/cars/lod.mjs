// The levels of detail (LOD) of an object. They are part of its name, such as Rack_LOD0.
export const lod = { near: 0, middle: 1, far: 2 };
