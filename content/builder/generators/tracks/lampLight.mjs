// Makes the patches of light below street lamps. A patch lies just above the road and the verge.
import { colour } from '../../lib/vector.mjs';
import { vergeHeight } from './road.mjs';

const lightColour = colour('#FFB765');
const reach = 8.5; // metres from the middle of a patch to its sides
const kerbWidth = 0.9; // metres

// Adds the patch of one lamp to a mesh. Its middle is at the sample `index`, `across` metres to the right of the middle of the road.
// `sign` is the side of the road where the lamp stands: -1 for the left, 1 for the right.
export function addLampLight(mesh, line, sideAt, { index, sign, across }) {
  const { half: halfRoad } = line.sample(index);
  const { rule } = sideAt(index, sign < 0 ? 'left' : 'right');
  const columns = columnsOfPatch(sign, halfRoad - Math.abs(across), vergeHeight(rule));
  const positionInPicture = (metresFromMiddle) => 0.5 + metresFromMiddle / reach / 2; // 0 and 1 at the sides of the patch

  const points = [];
  const uvs = [];
  const samplesPerSide = Math.ceil(reach / line.step);
  for (let offset = -samplesPerSide; offset <= samplesPerSide; offset += 1) {
    const sample = line.sample(index + offset);
    points.push(columns.map(({ toRight, height }) => line.beside(sample, across + toRight, height)));
    uvs.push(columns.map(({ toRight }) => [positionInPicture(toRight), positionInPicture(offset * line.step)]));
  }
  mesh.addSheet(points, () => ['lampLight', lightColour], uvs);
}

// Returns the columns of points of a patch from left to right. `toRight` is the distance from its middle, and `height` that from the road.
// The patch bends at the edge of the road and behind the kerb. `roadEdge` is the distance from its middle to the edge, towards the lamp.
function columnsOfPatch(sign, roadEdge, heightOfVerge) {
  const fromRoadToLamp = [
    { toRight: -reach * sign, height: 0.02 },
    { toRight: roadEdge * sign, height: 0.03 },
    { toRight: (roadEdge + kerbWidth) * sign, height: heightOfVerge + 0.03 },
    { toRight: reach * sign, height: heightOfVerge + 0.03 },
  ];
  return sign < 0 ? fromRoadToLamp.reverse() : fromRoadToLamp;
}
