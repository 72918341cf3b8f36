// Places the advertising posters on the billboards beside a track. The server chooses their pictures.
//
// The server has one list of pictures for all tracks of a map, see backend/endpoints/remoteconfig.mjs. The name of a poster contains its
// format and the number of its picture in that list, for example "Poster_800x400_1". Lengths are metres.
import { Mesh } from '../../lib/mesh.mjs';
import { roundToThousandths, toRadians } from './units.mjs';

const posterCount = 20; // length of the server's list
const posterHeight = 3.8;
const middleHeight = 5.05; // of a poster above the foot of its billboard
const outOfBillboard = 0.19; // from the middle of the billboard to the poster

const widths = { '512x512': 3.8, '512x1024': 1.9, '800x400': 8 };
const formats = Object.keys(widths);

// What the billboards show, in turn: one wide poster, another one, and three narrow posters side by side. `x` is the distance from
// the middle of the billboard. The server's list has the same order of formats.
const gap = 0.05;
const narrowX = widths['512x512'] / 2 + widths['512x1024'] / 2 + gap;
const billboardLayouts = [
  [{ format: '800x400', x: 0 }],
  [{ format: '800x400', x: 0 }],
  [{ format: '512x1024', x: -narrowX }, { format: '512x512', x: 0 }, { format: '512x1024', x: narrowX }],
];

const meshFile = (format) => `tracks/adPoster_${format}.mesh`;

// Writes one mesh for each format.
export function writePosterMeshes(write) {
  const bottom = middleHeight - posterHeight / 2;
  const top = middleHeight + posterHeight / 2;
  const z = outOfBillboard;
  for (const [format, width] of Object.entries(widths)) {
    const x = width / 2;
    const mesh = new Mesh().addTexturedFace('poster', [0, 0, 1, 1], [x, bottom, z], [x, top, z], [-x, top, z], [-x, bottom, z]);
    write(meshFile(format), mesh.toFile());
  }
}

// Returns the nodes "Day" and "Night" with the posters of a track. `billboards` are all those of the scenery: { place, turn }.
export function adPosterNodes(line, billboards) {
  const posters = chooseBillboards(line, billboards).flatMap(postersOn).slice(0, posterCount);
  const children = posters.map(({ format, position, turn }, i) => ({
    name: `Poster_${format}_${i + 1}`,
    position: position.map(roundToThousandths),
    rotation: [0, Math.round(turn * 10) / 10, 0],
    components: [{
      type: 'MeshView',
      mesh: meshFile(format),
      material: `materials/poster_${formats.indexOf(format) + 1}.json`,
      castsShadows: false,
      receivesShadows: false,
    }],
  }));
  return ['Day', 'Night'].map((name) => ({ name, active: false, children })); // the game shows one of them
}

// Returns as many billboards as the posters need, spread evenly over the lap.
function chooseBillboards(line, billboards) {
  const inOrder = billboards.map((billboard) => ({ ...billboard, s: line.nearest(billboard.place).sample.s })).sort((a, b) => a.s - b.s);
  const count = Math.min(countNeededBillboards(), inOrder.length);
  return Array.from({ length: count }, (_, i) => inOrder[Math.floor((i * inOrder.length) / count)]);
}

// Returns how many billboards are needed to show all posters.
function countNeededBillboards() {
  let billboardCount = 0;
  let postersWithRoom = 0;
  while (postersWithRoom < posterCount) {
    postersWithRoom += layoutOf(billboardCount).length;
    billboardCount += 1;
  }
  return billboardCount;
}

const layoutOf = (billboardIndex) => billboardLayouts[billboardIndex % billboardLayouts.length];

// Returns the posters on one billboard.
function postersOn({ place: [x, y, z], turn }, billboardIndex) {
  const angle = toRadians(turn);
  return layoutOf(billboardIndex).map(({ format, x: aside }) => ({
    format,
    turn,
    position: [x + Math.cos(angle) * aside, y, z - Math.sin(angle) * aside],
  }));
}
