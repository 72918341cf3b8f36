import { circle, Mesh } from '../../lib/mesh.mjs';
import { colour } from '../../lib/vector.mjs';
import { hull } from './hull.mjs';

const white = colour('#F4F1EA'), navy = colour('#1E2547'), orange = colour('#FF6B2C'), glass = colour('#10141F');

export const arms = [[-1, 1], [1, 1], [-1, -1], [1, -1]].map(([x, z]) => [x * 0.62, 0.16, z * 0.62]);

// A camera drone, wider than real ones so that it is seen; +z is ahead.
export function drone() {
  const mesh = new Mesh();
  hull(mesh, [[-0.5, 0.12, 0.08], [-0.3, 0.26, 0.14], [0.25, 0.28, 0.15], [0.5, 0.12, 0.08]], 8, (level, side) => ['body', side > 2 && side < 6 ? navy : white]);
  for (const [x, y, z] of arms) {
    mesh.beam('body', white, [x * 0.3, 0.02, z * 0.3], [x, 0.05, z], 0.08);
    mesh.loft('body', navy, [circle(0.08, 8, 0, [x, z]), circle(0.07, 8, y - 0.02, [x, z])], { bottom: true });
    mesh.box('light', z > 0 ? colour('#2FE6A0') : colour('#FF4050'), [x - 0.05, -0.05, z - 0.05], [x + 0.05, 0, z + 0.05]);
    mesh.beam('body', orange, [x * 0.45, 0, z * 0.45], [x * 0.6, -0.3, z * 0.6], 0.04);
  }
  return mesh.box('body', navy, [-0.1, -0.28, 0.2], [0.1, -0.1, 0.42]).box('body', glass, [-0.07, -0.25, 0.42], [0.07, -0.13, 0.46]);
}

// Two blades, and the shimmer of their round.
export function propeller() {
  const mesh = new Mesh();
  for (const way of [-1, 1]) mesh.faceBoth('body', navy, [0, 0, -0.035], [way * 0.36, 0.02, -0.045], [way * 0.36, 0, 0.03], [0, 0, 0.035]);
  return mesh.faceBoth('blur', [1, 1, 1, 0.16], ...circle(0.37, 14, 0.01));
}
