// Draws the minimap of a race as three layers: the ground, the surroundings and the track. All tracks of a map share the ground.
//
// North (+z) is at the top, and the track is in the middle.
import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// `width` and `height` are the metres that the pictures show. RaceMiniMap has the same numbers.
const maps = {
  CITY: { width: 1431, height: 1182, land: '#2C3868', water: '#1A5C8C', park: '#2F7A62', road: '#5C6AA8' },
  DESERT: { width: 1721, height: 1722, land: '#6E4638', water: '#1A5C8C', park: '#7E6A3A', road: '#A87B62' },
};
const pixelsPerMetre = 0.85;

// Returns the position of the map's lower left corner in the world.
export function mapCorner(line, { race }) {
  const { width, height } = maps[race.map];
  const cornerOn = (axis, size) => {
    const values = line.samples.map(({ at }) => at[axis]);
    return Math.round((Math.min(...values) + Math.max(...values) - size) / 2);
  };
  return [cornerOn(0, width), 0, cornerOn(2, height)];
}

export function writeMinimap(line, source, write) {
  const { map, number } = source.race;
  const colours = maps[map];
  const plan = new Plan(line, source);
  const writePicture = (name, shapes) => {
    const file = `resources/Minimap/${map}/${name}`;
    write(`${file}.png`, plan.render(shapes));
    write(`${file}.json`, JSON.stringify({ texture: `${file}.png` }));
  };

  const lakes = (source.water ?? []).map((area) => plan.rectangleShape(area, colours.water));
  const parks = (source.parks ?? []).map((area) => plan.circleShape(area, colours.park));
  writePicture(`${map}_Overall`, [`<rect width="${plan.width}" height="${plan.height}" fill="${colours.land}"/>`]);
  writePicture(`surroundings_${number}`, [...lakes, ...parks, plan.roadShape(colours.road, 25)]);
  writePicture(`track_${number}`, [plan.roadShape('#12162E', 19), plan.roadShape('#FFFFFF', 12)]);
}

// Makes SVG shapes, and a picture of them. Positions and sizes are metres in the world.
class Plan {
  constructor(line, source) {
    const { width, height } = maps[source.race.map];
    const [left, , bottom] = mapCorner(line, source);
    this.left = left; // metres
    this.bottom = bottom; // metres
    this.width = Math.round(width * pixelsPerMetre);
    this.height = Math.round(height * pixelsPerMetre);
    this.roadPath = `M${line.samples.map(({ at: [x, , z] }) => `${this.#pixelX(x)} ${this.#pixelY(z)}`).join('L')}Z`;
  }

  #pixelX(x) {
    return ((x - this.left) * pixelsPerMetre).toFixed(1);
  }
  #pixelY(z) {
    return (this.height - (z - this.bottom) * pixelsPerMetre).toFixed(1);
  }

  rectangleShape([west, south, east, north], colour) {
    const size = `width="${(east - west) * pixelsPerMetre}" height="${(north - south) * pixelsPerMetre}"`;
    return `<rect x="${this.#pixelX(west)}" y="${this.#pixelY(north)}" ${size} fill="${colour}"/>`;
  }

  circleShape([x, z, radius], colour) {
    return `<circle cx="${this.#pixelX(x)}" cy="${this.#pixelY(z)}" r="${radius * pixelsPerMetre}" fill="${colour}"/>`;
  }

  // `lineWidth` is in pixels.
  roadShape(colour, lineWidth) {
    return `<path d="${this.roadPath}" fill="none" stroke-linejoin="round" stroke="${colour}" stroke-width="${lineWidth}"/>`;
  }

  // Returns a PNG with the shapes. Later shapes cover earlier ones.
  render(shapes) {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${this.width}" height="${this.height}">${shapes.join('')}</svg>`;
    return new Resvg(svg).render().asPng();
  }
}
