// Rocks of the desert. See ../props.mjs for the coordinates that all props use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';

const redRocks = ['#C7643F', '#B5533A', '#D57A4A'].map(colour);
const paleRock = colour('#EBA468');
const ledgeColour = colour('#E2935A');

// Makes a boulder beside the road.
export function makeRockMesh(random) {
  const radius = random.between(0.9, 2.6);
  const height = random.between(0.9, 2.6);
  return makeLayeredRockMesh({ random, radius, height, layerCount: 2 });
}

// Makes a table mountain for the distance.
export function makeMesaMesh(random) {
  const radius = random.between(22, 46);
  const height = random.between(26, 62);
  return makeLayeredRockMesh({ random, radius, height, layerCount: 6 });
}

// Makes a high, narrow rock.
export function makeNeedleMesh(random) {
  const radius = random.between(4, 7);
  const height = random.between(18, 32);
  return makeLayeredRockMesh({ random, radius, height, layerCount: 7 });
}

// Makes a rock of red and pale layers by turns. It gets narrower towards the top, and pale layers are a little narrower than red ones.
function makeLayeredRockMesh({ random, radius, height, layerCount }) {
  const mesh = new Mesh();
  const sides = 9;
  const unevenness = Array.from({ length: sides }, () => random.between(0.78, 1.2)); // a factor for each corner of the outline
  const outlineAt = (size, y) => circlePoints(radius * size, sides, y).map(([x, , z], i) => [x * unevenness[i], y, z * unevenness[i]]);

  // Sizes are fractions of `radius`.
  let bottom = -4;
  let bottomSize = 1.3;
  for (let layer = 0; layer < layerCount; layer += 1) {
    const isPale = layer % 2 === 1;
    const top = (height * (layer + 1)) / layerCount;
    const narrowing = (0.32 * (layer + 1)) / layerCount;
    const topSize = 1.12 - narrowing - (isPale ? 0.07 : 0);
    const layerColour = isPale ? paleRock : random.pick(redRocks);
    mesh.addLoft('building', layerColour, [outlineAt(bottomSize, bottom), outlineAt(topSize, top)], { topColour: ledgeColour });
    bottom = top;
    bottomSize = topSize - 0.04;
  }
  return mesh;
}

// Makes a natural arch that spans a road of `width` metres.
export function makeRockArchMesh(random, width = 30) {
  const sectionCount = 12;
  const foot = -3;
  const archHeight = 11; // from the foot to the highest point of the underside

  // The four corners of a section through the arch. `part` is 0 at one foot of the arch and 1 at the other foot.
  // The first two corners belong to the underside.
  const sectionAt = (part) => {
    const angle = Math.PI * part;
    const thickness = 3.2 + 2.4 * Math.abs(Math.cos(angle)) + random.between(-0.5, 0.5); // the arch is thickest at its feet
    const pointAt = (out, z) => [-Math.cos(angle) * (width / 2 + out), foot + Math.sin(angle) * (archHeight + out), z];
    return [
      pointAt(0, -thickness * 0.8),
      pointAt(0, thickness * 0.8),
      pointAt(thickness, thickness * 0.6),
      pointAt(thickness * 1.15, -thickness * 0.5),
    ];
  };

  const mesh = new Mesh();
  const sections = Array.from({ length: sectionCount + 1 }, (_, i) => sectionAt(i / sectionCount));
  for (let i = 0; i < sectionCount; i += 1) {
    const start = sections[i];
    const end = sections[i + 1];
    for (let corner = 0; corner < 4; corner += 1) {
      const nextCorner = (corner + 1) % 4;
      const isUnderside = corner === 0;
      const rockColour = shade(redRocks[(i + corner) % redRocks.length], isUnderside ? 0.8 : 1);
      mesh.addTwoSidedFace('building', rockColour, start[corner], end[corner], end[nextCorner], start[nextCorner]);
    }
  }
  return mesh;
}
