// Landmarks of the Canyon tracks. See ../landmarks.mjs for the coordinates that all landmarks use.
import { Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';

// The layers of rock, from the lowest to the highest.
const layerColours = ['#B5533A', '#E2935A', '#C7643F', '#EBA468', '#A94A38'].map(colour);
const topColour = colour('#E2935A');

// Makes a piece of the canyon's wall, about 30 metres wide. It leans back and has a narrow ledge on top of each layer of rock.
export function cliff(random, { height = random.between(18, 34) } = {}) {
  const ledgeDepth = 0.9;
  const layerCount = layerColours.length;

  // The front is not flat: it runs through these points, from right to left as seen from the road.
  const columns = [-15, -8, -1, 7, 15].map((x) => ({ x, z: random.between(-2.5, 1.5) }));
  const pairs = columns.slice(1).map((column, i) => [columns[i], column]);
  const firstColumn = columns[0];
  const lastColumn = columns.at(-1);

  // The corners of the rock at the lower edge of a layer. `layerCount` stands for the top of the cliff.
  const heightOf = (layer) => (layer === 0 ? -5 : (height * layer) / layerCount);
  const widened = (x, layer) => x * (1 + layer * 0.01);
  const frontAt = (layer, { x, z }, ledge = 0) => [widened(x, layer), heightOf(layer), z - layer * 1.7 + ledge];
  const backAt = (layer, { x }) => [widened(x, layer), heightOf(layer), -18 + layer];

  const mesh = new Mesh();
  layerColours.forEach((layerColour, layer) => {
    const next = layer + 1;
    for (const [a, b] of pairs) {
      const frontColour = shade(layerColour, random.between(0.93, 1.05));
      mesh.face('building', frontColour, frontAt(layer, b), frontAt(next, b, ledgeDepth), frontAt(next, a, ledgeDepth), frontAt(layer, a));
      mesh.face('building', shade(layerColour, 1.12), frontAt(next, b, ledgeDepth), frontAt(next, b), frontAt(next, a), frontAt(next, a, ledgeDepth));
    }
    // Both ends and the back
    mesh.face('building', layerColour, backAt(layer, firstColumn), frontAt(layer, firstColumn), frontAt(next, firstColumn), backAt(next, firstColumn));
    mesh.face('building', layerColour, frontAt(layer, lastColumn), backAt(layer, lastColumn), backAt(next, lastColumn), frontAt(next, lastColumn));
    mesh.face('building', layerColour, backAt(layer, firstColumn), backAt(next, firstColumn), backAt(next, lastColumn), backAt(layer, lastColumn));
  });
  for (const [a, b] of pairs) mesh.face('building', topColour, backAt(layerCount, a), frontAt(layerCount, a), frontAt(layerCount, b), backAt(layerCount, b));
  return mesh;
}
