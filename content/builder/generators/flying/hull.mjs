// A skin round the z axis through rings of [z, half width, half height, metres up]; `look(level, side)` gives the slot and
// colour of a face. Sides are counted clockwise from the top as seen from behind.
export function hull(mesh, rings, sides, look) {
  const points = rings.map(([z, wide, high, up = 0]) => Array.from({ length: sides }, (_, i) => {
    const angle = ((i - 0.5) / sides) * Math.PI * 2;
    return [Math.sin(angle) * wide, up + Math.cos(angle) * high, z];
  }));
  for (let level = 0; level + 1 < points.length; level += 1)
    for (let i = 0; i < sides; i += 1) {
      const next = (i + 1) % sides;
      mesh.face(...look(level, i), points[level][i], points[level + 1][i], points[level + 1][next], points[level][next]);
    }
  mesh.face(...look(points.length - 2, 0), ...points.at(-1));
  return mesh.face(...look(0, 0), ...[...points[0]].reverse());
}

// A flat part with a front and a back, `thick` metres through; +x, +y or whatever its points span.
export function fin(mesh, slot, look, points, thick = [0, 0.12, 0]) {
  const [front, back] = [0.5, -0.5].map((way) => points.map((point) => point.map((value, axis) => value + thick[axis] * way)));
  mesh.faceBoth(slot, look, ...front).faceBoth(slot, look, ...back);
  front.forEach((point, i) => {
    const next = (i + 1) % front.length;
    mesh.faceBoth(slot, look, point, front[next], back[next], back[i]);
  });
  return mesh;
}
