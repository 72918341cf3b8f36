// Landmarks of the track "Canyon". See ../landmarks.mjs for the coordinates that all landmarks use.
import { Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';

// The layers of rock, from the lowest to the highest.
const layerColours = ['#B5533A', '#E2935A', '#C7643F', '#EBA468', '#A94A38'].map(colour);
const topColour = colour('#E2935A');

// Makes a piece of the canyon's wall, about 30 metres wide. It leans back, and each layer of rock has a narrow ledge on top.
export function makeCliffMesh(random, { height = random.between(18, 34) } = {}) {
  const layerCount = layerColours.length;

  // The front is not flat: it consists of panels between these corners. They are in order from right to left, as seen from the road.
  const corners = [-15, -8, -1, 7, 15].map((x) => ({ x, z: random.between(-2.5, 1.5) }));
  const panels = corners.slice(1).map((left, i) => ({ right: corners[i], left }));
  const rightEnd = corners[0];
  const leftEnd = corners.at(-1);

  // Returns three points at the lower edge of a layer: the front of the layer, the outer edge of the ledge below it, and the back of the cliff.
  // The top of the cliff is the lower edge of layer number `layerCount`.
  const edgeAt = (layer, corner) => {
    const x = corner.x * (1 + layer * 0.01); // the cliff gets a little wider towards its top
    const y = layer === 0 ? -5 : (height * layer) / layerCount;
    const frontZ = corner.z - layer * 1.7;
    return { front: [x, y, frontZ], ledge: [x, y, frontZ + 0.9], back: [x, y, -18 + layer] };
  };

  const mesh = new Mesh();
  layerColours.forEach((layerColour, layer) => {
    const ledgeColour = shade(layerColour, 1.12);
    for (const { right, left } of panels) {
      const frontColour = shade(layerColour, random.between(0.93, 1.05));
      const [lowerRight, upperRight] = [edgeAt(layer, right), edgeAt(layer + 1, right)];
      const [lowerLeft, upperLeft] = [edgeAt(layer, left), edgeAt(layer + 1, left)];
      mesh.addFace('building', frontColour, lowerLeft.front, upperLeft.ledge, upperRight.ledge, lowerRight.front);
      mesh.addFace('building', ledgeColour, upperLeft.ledge, upperLeft.front, upperRight.front, upperRight.ledge);
    }

    // Right end, left end and back
    const [lowerRight, upperRight] = [edgeAt(layer, rightEnd), edgeAt(layer + 1, rightEnd)];
    const [lowerLeft, upperLeft] = [edgeAt(layer, leftEnd), edgeAt(layer + 1, leftEnd)];
    mesh.addFace('building', layerColour, lowerRight.back, lowerRight.front, upperRight.ledge, upperRight.back);
    mesh.addFace('building', layerColour, lowerLeft.front, lowerLeft.back, upperLeft.back, upperLeft.ledge);
    mesh.addFace('building', layerColour, lowerRight.back, upperRight.back, upperLeft.back, lowerLeft.back);
  });

  for (const { right, left } of panels) { // top
    const rightEdge = edgeAt(layerCount, right);
    const leftEdge = edgeAt(layerCount, left);
    mesh.addFace('building', topColour, rightEdge.back, rightEdge.front, leftEdge.front, leftEdge.back);
  }
  return mesh;
}
