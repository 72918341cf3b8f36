// Landmarks of the track "Canyon". See ../landmarks.mjs for the coordinates that all landmarks use.
import { Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';

// The layers of rock, from the lowest to the highest.
const layerColours = ['#B5533A', '#E2935A', '#C7643F', '#EBA468', '#A94A38'].map(colour);
const topColour = colour('#E2935A');

// Makes a piece of the canyon's wall, about 30 metres wide. It leans back, and each layer of rock has a narrow ledge on top.
export function cliff(random, { height = random.between(18, 34) } = {}) {
  const ledgeDepth = 0.9;
  const layerCount = layerColours.length;

  // The front is not flat: it is divided into columns with different z. They are in order from right to left, as seen from the road.
  const columns = [-15, -8, -1, 7, 15].map((x) => ({ x, z: random.between(-2.5, 1.5) }));
  const pairs = columns.slice(1).map((column, i) => [columns[i], column]);
  const rightEnd = columns[0];
  const leftEnd = columns.at(-1);

  // These return a point at the lower edge of a layer. The top of the cliff is the lower edge of layer number `layerCount`.
  const heightOf = (layer) => (layer === 0 ? -5 : (height * layer) / layerCount);
  const widened = (x, layer) => x * (1 + layer * 0.01);
  const frontAt = (layer, { x, z }, ledge = 0) => [widened(x, layer), heightOf(layer), z - layer * 1.7 + ledge];
  const backAt = (layer, { x }) => [widened(x, layer), heightOf(layer), -18 + layer];

  const mesh = new Mesh();
  layerColours.forEach((layerColour, layer) => {
    const above = layer + 1;
    for (const [right, left] of pairs) {
      const frontColour = shade(layerColour, random.between(0.93, 1.05));
      const ledgeColour = shade(layerColour, 1.12);
      mesh.addFace('building', frontColour, frontAt(layer, left), frontAt(above, left, ledgeDepth), frontAt(above, right, ledgeDepth), frontAt(layer, right));
      mesh.addFace('building', ledgeColour, frontAt(above, left, ledgeDepth), frontAt(above, left), frontAt(above, right), frontAt(above, right, ledgeDepth));
    }
    // Both ends and the back
    mesh.addFace('building', layerColour, backAt(layer, rightEnd), frontAt(layer, rightEnd), frontAt(above, rightEnd), backAt(above, rightEnd));
    mesh.addFace('building', layerColour, frontAt(layer, leftEnd), backAt(layer, leftEnd), backAt(above, leftEnd), frontAt(above, leftEnd));
    mesh.addFace('building', layerColour, backAt(layer, rightEnd), backAt(above, rightEnd), backAt(above, leftEnd), backAt(layer, leftEnd));
  });
  for (const [right, left] of pairs)
    mesh.addFace('building', topColour, backAt(layerCount, right), frontAt(layerCount, right), frontAt(layerCount, left), backAt(layerCount, left));
  return mesh;
}
