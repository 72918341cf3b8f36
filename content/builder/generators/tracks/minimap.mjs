import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// The pictures of a race's map, seen from above with north up. What they cover is fixed: the race counts on it.
const maps = {
  CITY: { size: [1431, 1182], land: '#2C3868', water: '#1A5C8C', park: '#2F7A62', road: '#5C6AA8' },
  DESERT: { size: [1721, 1722], land: '#6E4638', water: '#1A5C8C', park: '#7E6A3A', road: '#A87B62' },
};
const scale = 0.85; // pixels a metre

// Its lower left corner in the world, so that the track lies in the middle.
export function mapCorner({ race }, line) {
  const { size } = maps[race.map];
  return [0, 1, 2].map((axis) => {
    if (axis === 1) return 0;
    const values = line.samples.map(({ at }) => at[axis]);
    return Math.round((Math.min(...values) + Math.max(...values) - size[axis / 2]) / 2);
  });
}

export function buildMap(source, line, write) {
  const { map, number } = source.race;
  const { size, land, water, park, road } = maps[map];
  const [left, , bottom] = mapCorner(source, line);
  const [width, height] = size.map((metres) => Math.round(metres * scale));
  const x = (metres) => ((metres - left) * scale).toFixed(1);
  const y = (metres) => (height - (metres - bottom) * scale).toFixed(1);
  const way = `<path d="M${line.samples.map(({ at }) => `${x(at[0])} ${y(at[2])}`).join('L')}Z" fill="none" stroke-linejoin="round"`;
  const picture = (file, content) => {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`;
    const folder = `resources/Minimap/${map}`;
    write(`${folder}/${file}.png`, new Resvg(svg).render().asPng());
    write(`${folder}/${file}.json`, JSON.stringify({ texture: `${folder}/${file}.png` }));
  };
  const lakes = (source.water ?? []).map(([x0, z0, x1, z1]) =>
    `<rect x="${x(x0)}" y="${y(z1)}" width="${(x1 - x0) * scale}" height="${(z1 - z0) * scale}" fill="${water}"/>`);
  const parks = (source.parks ?? []).map(([px, pz, radius]) => `<circle cx="${x(px)}" cy="${y(pz)}" r="${radius * scale}" fill="${park}"/>`);
  // The ground is that of all tracks of the map; each lays its own surroundings over it, and its line over these.
  picture(`${map}_Overall`, `<rect width="${width}" height="${height}" fill="${land}"/>`);
  picture(`surroundings_${number}`, `${lakes.join('')}${parks.join('')}${way} stroke="${road}" stroke-width="25"/>`);
  picture(`track_${number}`, `${way} stroke="#12162E" stroke-width="19"/>${way} stroke="#FFFFFF" stroke-width="12"/>`);
}
