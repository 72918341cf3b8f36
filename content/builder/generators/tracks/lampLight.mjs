import { colour, mixNumber } from '../../lib/vector.mjs';

const warm = colour('#FFB765');
const reach = 8.5; // m around the middle of a spot

// The light of a lamp on road and verge, as a sheet that lies on both: its texture area is the spot's square.
// `across` is the middle, `way` the side of the road that the lamp stands on, -1 left or 1 right.
export function lampLight(mesh, line, sideAt, { index, way, across }) {
  const { half } = line.sample(index);
  const rise = sideAt(index, way < 0 ? 'left' : 'right').rule.verge === 'grass' ? 0.04 : 0.1;
  const out = [-reach, half - Math.abs(across), half - Math.abs(across) + 0.9, reach].map((metres) => metres * way);
  const ups = [0.02, 0.03, rise + 0.03, rise + 0.03];
  const columns = way < 0 ? [3, 2, 1, 0] : [0, 1, 2, 3];
  const steps = Math.ceil(reach / line.step);
  const rows = Array.from({ length: 2 * steps + 1 }, (_, i) => i - steps);
  const points = rows.map((row) => columns.map((column) => line.beside(line.sample(index + row), across + out[column], ups[column])));
  const uvs = rows.map((row) => columns.map((column) => [0.5 + out[column] / reach / 2, mixNumber(0.5, 1, (row * line.step) / reach)]));
  mesh.sheet(points, () => ['lampLight', warm], uvs);
}
