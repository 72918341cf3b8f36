import { Mesh } from '../../lib/mesh.mjs';

// Posters on the boards beside a track whose pictures the server chooses, one list for all tracks of a map. The game finds
// them by their names, which tell the format and the place in that list.
const most = 20;
const middle = 5.05, wide = 4, half = 1.9; // m: of the boards

// How wide each format is, from its middle to both sides.
const formats = { '512x512': half, '512x1024': half / 2, '800x400': wide };
const meshOf = (format) => `tracks/adPoster_${format}.mesh`;

// What each board carries, again and again: [format, m from its middle]. The server's list has the same order.
const beside = half + half / 2 + 0.05;
const boardsCarry = [[['800x400', 0]], [['800x400', 0]], [['512x1024', -beside], ['512x512', 0], ['512x1024', beside]]];

export function writePoster(write) {
  for (const [format, x] of Object.entries(formats))
    write(meshOf(format), new Mesh().picture('poster', [0, 0, 1, 1], [x, middle - half, 0.19], [x, middle + half, 0.19], [-x, middle + half, 0.19], [-x, middle - half, 0.19]).toFile());
}

// `boards`: where those of the scenery stand. The posters are spread over the lap.
export function adPosters(boards, line) {
  const inOrder = boards.map((board) => ({ ...board, s: line.nearest(board.place).sample.s })).sort((a, b) => a.s - b.s);
  const carried = Array.from({ length: most }, (_, i) => boardsCarry[i % boardsCarry.length]);
  const needed = carried.findIndex((_, i) => carried.slice(0, i).flat().length >= most);
  const count = Math.min(needed, inOrder.length);
  const posters = Array.from({ length: count }, (_, i) => {
    const { place: [x, y, z], turn } = inOrder[Math.floor((i * inOrder.length) / count)];
    const angle = (turn * Math.PI) / 180;
    return carried[i].map(([format, aside]) => ({ format, turn, place: [x + Math.cos(angle) * aside, y, z - Math.sin(angle) * aside] }));
  }).flat().slice(0, most);
  const children = posters.map(({ format, turn, place }, i) => ({
    name: `Poster_${format}_${i + 1}`, position: place.map((part) => Math.round(part * 1000) / 1000), rotation: [0, Math.round(turn * 10) / 10, 0],
    components: [{ type: 'MeshView', mesh: meshOf(format), material: `materials/poster_${Object.keys(formats).indexOf(format) + 1}.json`, castsShadows: false, receivesShadows: false }],
  }));
  return ['Day', 'Night'].map((name) => ({ name, active: false, children })); // the game shows one of them
}
