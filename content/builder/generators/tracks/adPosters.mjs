import { Mesh } from '../../lib/mesh.mjs';

// Posters on the boards beside a track whose pictures the server chooses, one list for all tracks of a map. The game finds
// them by their names, which tell the format and the place in that list.
const most = 20;
const format = '800x400';
const mesh = 'tracks/adPoster.mesh';

export const writePoster = (write) => write(mesh, new Mesh().picture('poster', [0, 0, 1, 1], [4, 3.15, 0.19], [4, 6.95, 0.19], [-4, 6.95, 0.19], [-4, 3.15, 0.19]).toFile());

// `boards`: where those of the scenery stand. The posters are spread over the lap.
export function adPosters(boards, line) {
  const inOrder = boards.map((board) => ({ ...board, s: line.nearest(board.place).sample.s })).sort((a, b) => a.s - b.s);
  const count = Math.min(most, inOrder.length);
  const children = Array.from({ length: count }, (_, i) => {
    const { place, turn } = inOrder[Math.floor((i * inOrder.length) / count)];
    return {
      name: `Poster_${format}_${i + 1}`, position: place.map((part) => Math.round(part * 1000) / 1000), rotation: [0, Math.round(turn * 10) / 10, 0],
      components: [{ type: 'MeshView', mesh, material: 'materials/poster_3.json', castsShadows: false, receivesShadows: false }],
    };
  });
  return ['Day', 'Night'].map((name) => ({ name, active: false, children })); // the game shows one of them
}
