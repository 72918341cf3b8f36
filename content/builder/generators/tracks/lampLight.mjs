// Makes the patches of light below street lamps. A patch lies just above the road and the verge.
import { colour } from '../../lib/vector.mjs';

const lightColour = colour('#FFB765');
const reach = 8.5; // metres from the middle of a patch to its sides
const kerbWidth = 0.9; // metres

// Adds the patch of one lamp to a mesh. Its middle is at the sample `index`, `across` metres to the right of the middle of the road.
// `sign` is the side of the road where the lamp stands: -1 for the left, 1 for the right.
export function addLampLight(mesh, line, sideAt, { index, sign, across }) {
  const { half: halfRoad } = line.sample(index);
  const verge = sideAt(index, sign < 0 ? 'left' : 'right').rule.verge;
  const vergeHeight = verge === 'grass' ? 0.04 : 0.1; // metres above the road; sand and gravel are lower, so the patch floats above them
  const roadEdge = halfRoad - Math.abs(across);

  // The patch bends at the edge of the road and behind the kerb. `out` is the distance from its middle, towards the lamp.
  const columns = [
    { out: -reach, height: 0.02 },
    { out: roadEdge, height: 0.03 },
    { out: roadEdge + kerbWidth, height: vergeHeight + 0.03 },
    { out: reach, height: vergeHeight + 0.03 },
  ].map(({ out, height }) => ({ toRight: out * sign, height }));
  if (sign < 0) columns.reverse(); // a mesh expects them from left to right

  const samplesPerSide = Math.ceil(reach / line.step);
  const rows = Array.from({ length: 2 * samplesPerSide + 1 }, (_, i) => i - samplesPerSide); // samples before and after the middle
  const points = rows.map((row) => columns.map(({ toRight, height }) => line.beside(line.sample(index + row), across + toRight, height)));
  const positionInPicture = (metres) => 0.5 + metres / reach / 2; // 0 and 1 at the sides of the patch, 0.5 in its middle
  const uvs = rows.map((row) => columns.map(({ toRight }) => [positionInPicture(toRight), positionInPicture(row * line.step)]));
  mesh.addSheet(points, () => ['lampLight', lightColour], uvs);
}
