import { Mesh } from '../../lib/mesh.mjs';
import { colour } from '../../lib/vector.mjs';
import { fin, hull } from './hull.mjs';

const white = colour('#F4F1EA'), orange = colour('#FF6B2C'), navy = colour('#1E2547'), steel = colour('#6A7090'), flame = colour('#FFD9A0'), glass = colour('#22305E');

// A display jet, 17 m long; +z is ahead.
export function jet() {
  const mesh = new Mesh();
  const body = [[-7.6, 1.15, 0.62], [-4, 1.35, 0.8], [0, 1.25, 0.85], [3, 0.95, 0.85], [6, 0.62, 0.62, -0.1], [8, 0.3, 0.3, -0.22], [9.4, 0.04, 0.04, -0.3]];
  hull(mesh, body, 12, (level, side) => ['body', level > 4 ? orange : side > 4 && side < 9 ? steel : white]);
  hull(mesh, [[0.6, 0.1, 0.1, 0.85], [1.8, 0.5, 0.5, 0.95], [3.4, 0.52, 0.5, 0.85], [5.4, 0.1, 0.1, 0.5]], 10, () => ['body', glass]);
  const half = new Mesh();
  fin(half, 'body', white, [[1, -0.1, 2.6], [6.6, -0.05, -3.6], [6.6, -0.05, -5], [1, -0.1, -5.4]]);
  fin(half, 'body', orange, [[5, -0.02, -2], [6.7, -0.02, -3.6], [6.7, -0.02, -5.05], [5, -0.02, -5.15]], [0, 0.16, 0]);
  fin(half, 'body', white, [[0.8, 0.1, 5], [2.7, 0.15, 3.6], [2.7, 0.15, 2.9], [0.8, 0.1, 3.4]], [0, 0.08, 0]);
  fin(half, 'body', navy, [[0.95, 0.5, -4], [1.7, 3.2, -6.9], [1.7, 3.2, -8], [0.95, 0.5, -7.6]], [0.12, 0, 0]);
  fin(half, 'body', orange, [[1.55, 2.6, -6.3], [1.72, 3.25, -6.95], [1.72, 3.25, -8.05], [1.55, 2.6, -7.95]], [0.16, 0, 0]);
  half.box('body', navy, [0.75, -0.75, 1.2], [1.6, 0.1, 3.4]);
  half.append(hull(new Mesh(), [[-8.5, 0.42, 0.42], [-7.4, 0.56, 0.56]], 10, () => ['body', steel]).moved([0.58, 0, 0]));
  half.append(hull(new Mesh(), [[-8.56, 0.34, 0.34], [-8.5, 0.36, 0.36]], 10, () => ['light', flame]).moved([0.58, 0, 0]));
  mesh.append(half.withMirror());
  return mesh.box('light', colour('#2FE6A0'), [6.5, -0.1, -4], [6.75, 0.1, -3.6]).box('light', colour('#FF4050'), [-6.75, -0.1, -4], [-6.5, 0.1, -3.6]);
}
