// Draws what cars reflect during a race: sky, buildings or rocks, and ground, for each map and time of day.
//
// A picture consists of six square sides, see EnvironmentSettings::reflections. They show simple surroundings that are not those of the
// real track. `Surroundings` returns the colour in any direction, and drawSide() asks it for every pixel.
// Headings are degrees clockwise from +z, elevations are degrees above the horizon.
import { createRequire } from 'node:module';
import { clamp, colour, cross, dot, mix, normalize, Random, shade, smoothstep } from '../lib/vector.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

const sideSize = 128; // pixels
const sides = [
  { forward: [1, 0, 0], up: [0, 1, 0] }, // right
  { forward: [-1, 0, 0], up: [0, 1, 0] }, // left
  { forward: [0, 1, 0], up: [0, 0, 1] }, // up
  { forward: [0, -1, 0], up: [0, 0, -1] }, // down
  { forward: [0, 0, 1], up: [0, 1, 0] }, // front
  { forward: [0, 0, -1], up: [0, 1, 0] }, // back
];

const houseColours = ['#F0384B', '#FF6B2C', '#FFC93C', '#1CC8B7', '#3F6FD9', '#7A5BE0', '#EEE5DC'];
const rockColours = ['#B8643C', '#C97C4A', '#A4542F'];
const litWindow = colour('#FFE7A8');

// The fields from 0 to 1:
//   wallBrightness  of houses and rocks
//   haze            how much of the horizon's colour lies over them
//   litWindows      share of the windows with light
//   clouds          how visible the clouds are
const pictures = {
  CITY_NOON: {
    zenith: '#1F62D0', horizon: '#CDEBFA', sunGlow: '#FFFDF0', sun: { elevation: 58, heading: 220 }, road: '#4C4C60', land: '#9DB77A',
    walls: houseColours, wallBrightness: 1, haze: 0.12, litWindows: 0.1, clouds: 0.8,
  },
  CITY_EVENING: {
    zenith: '#5A5CC0', horizon: '#FFC08A', sunGlow: '#FFE08A', sun: { elevation: 21, heading: 242 }, road: '#3E3550', land: '#8C6A80',
    walls: houseColours, wallBrightness: 0.75, haze: 0.3, litWindows: 0.45, clouds: 0.45,
  },
  CITY_NIGHT: {
    zenith: '#080D30', horizon: '#3A3C86', sunGlow: '#AEB9FF', sun: { elevation: 34, heading: 242 }, road: '#17162C', land: '#25264C',
    walls: houseColours, wallBrightness: 0.2, haze: 0.2, litWindows: 0.6, clouds: 0,
  },
  DESERT_NOON: {
    zenith: '#2272D0', horizon: '#FBE8C4', sunGlow: '#FFFBE8', sun: { elevation: 56, heading: 215 }, road: '#5A5058', land: '#E0B070',
    walls: rockColours, wallBrightness: 1, haze: 0.2, clouds: 0.35,
  },
  DESERT_EVENING: {
    zenith: '#6A489E', horizon: '#FFA468', sunGlow: '#FFD070', sun: { elevation: 14, heading: 230 }, road: '#453048', land: '#B0604A',
    walls: rockColours, wallBrightness: 0.65, haze: 0.3, clouds: 0.4,
  },
};

const toRadians = (degrees) => (degrees * Math.PI) / 180;
const toDegrees = (radians) => (radians * 180) / Math.PI;

// ---- Houses and rocks ----

// The minimum and maximum of the widths and heights of houses and rocks, in degrees. The near row comes first.
const houseRows = [{ width: [10, 22], height: [7, 24], isFar: false }, { width: [6, 12], height: [9, 17], isFar: true }];
const rockRows = [{ width: [14, 34], height: [3, 12], isFar: false }, { width: [10, 22], height: [6, 20], isFar: true }];

// Returns a row of houses or rocks all around, with gaps. `from` and `to` are the headings at which a house begins and ends. `variant` is a
// random number that decides on its colour, and on which windows are lit.
function makeRow(random, { width, height, isFar }, maxGap) {
  const row = [];
  let from = 0;
  while (from < 360) {
    const to = Math.min(from + random.between(...width), 360);
    if (random.chance(0.65)) row.push({ from, to, height: random.between(...height), variant: random.integer(0, 99), isFar });
    from = to + random.between(0, maxGap);
  }
  return row;
}

class Surroundings {
  constructor(name, picture) {
    const [map] = name.split('_');
    this.isCity = map === 'CITY';
    const random = new Random(`${map} reflections`); // the same houses at all times of day
    const rows = this.isCity ? houseRows : rockRows;
    const maxGap = this.isCity ? 4 : 12; // degrees
    this.housesOrRocks = rows.flatMap((row) => makeRow(random, row, maxGap));

    this.zenith = colour(picture.zenith);
    this.horizon = colour(picture.horizon);
    this.sunGlow = colour(picture.sunGlow);
    this.road = colour(picture.road);
    this.land = colour(picture.land);
    this.walls = picture.walls.map((hex) => mix(shade(colour(hex), picture.wallBrightness), this.horizon, picture.haze));
    this.litWindows = picture.litWindows;
    this.clouds = picture.clouds;

    const elevation = toRadians(picture.sun.elevation);
    const heading = toRadians(picture.sun.heading);
    this.sunDirection = [Math.sin(heading) * Math.cos(elevation), Math.sin(elevation), Math.cos(heading) * Math.cos(elevation)];
  }

  // Returns the colour that one sees in a direction.
  colourAt(direction) {
    const elevation = toDegrees(Math.asin(clamp(direction[1], -1, 1)));
    const heading = (toDegrees(Math.atan2(direction[0], direction[2])) + 360) % 360;
    if (elevation < 0) return mix(this.land, this.road, smoothstep(-5, -16, elevation)); // the car stands on the road

    const houseOrRock = this.#findHouseOrRock(heading, elevation);
    if (!houseOrRock) return this.#skyColour(direction, heading, elevation);
    return this.isCity ? this.#houseColour(houseOrRock, heading, elevation) : this.#rockColour(houseOrRock, elevation);
  }

  // Returns the nearest house or rock in a direction, or undefined if there is only sky.
  #findHouseOrRock(heading, elevation) {
    const inset = this.isCity ? 0 : elevation * 0.35; // rocks are narrower at the top
    return this.housesOrRocks.find(({ from, to, height }) => {
      const isBetweenSides = heading >= from + inset && heading < to - inset;
      return isBetweenSides && elevation < height;
    });
  }

  #wallColour({ variant, isFar }) {
    return mix(this.walls[variant % this.walls.length], this.horizon, isFar ? 0.35 : 0);
  }

  // Rocks have light and dark layers.
  #rockColour(rock, elevation) {
    const isDarkLayer = Math.floor(elevation / 2.4 + rock.variant) % 2;
    return shade(this.#wallColour(rock), isDarkLayer ? 0.86 : 1.06);
  }

  #houseColour(house, heading, elevation) {
    const { from, to, height, variant } = house;
    const windowDistance = 3.6; // degrees from one window to the next
    const storeyHeight = 4.2; // degrees
    const frame = 1.2; // degrees of wall between windows, and at the edges of a house
    const sillHeight = 1.6; // degrees of wall below each window
    const wall = this.#wallColour(house);
    const isInWindowColumn = (heading - from) % windowDistance > frame && heading < to - frame;
    const isInWindowRow = elevation % storeyHeight > sillHeight && elevation < height - frame;
    if (!isInWindowColumn || !isInWindowRow) return wall;

    const column = Math.floor((heading - from) / windowDistance);
    const storey = Math.floor(elevation / storeyHeight);
    const windowNumber = (column * 7 + storey * 13 + variant * 5) % 20; // looks random
    const isLit = windowNumber < this.litWindows * 20;
    return isLit ? litWindow : shade(wall, 0.5);
  }

  #skyColour(direction, heading, elevation) {
    const clearSky = mix(this.horizon, this.zenith, smoothstep(-12, 62, elevation));
    const cloudColour = mix(this.sunGlow, this.horizon, 0.3);
    const sky = mix(clearSky, cloudColour, this.#cloudCover(toRadians(heading), elevation));

    const towardsSun = clamp(dot(direction, this.sunDirection), 0, 1);
    const glow = towardsSun ** 9 * 0.6;
    const disc = smoothstep(0.985, 0.992, towardsSun);
    return mix(sky, this.sunGlow, clamp(glow + disc, 0, 1));
  }

  // Returns the opacity of the clouds. Overlapping waves give them their shape. There are none at the horizon and at the zenith.
  #cloudCover(heading, elevation) {
    const windingWaves = Math.sin(heading * 6 + Math.sin(elevation * 0.16) * 2);
    const slantingWaves = Math.sin(heading * 3 - elevation * 0.21);
    const smallWaves = Math.sin(elevation * 0.5 + heading * 10) * 0.4;
    const cloudiness = smoothstep(0.7, 1.7, windingWaves + slantingWaves + smallWaves);
    const fadeToHorizon = smoothstep(8, 24, elevation);
    const fadeToZenith = smoothstep(84, 64, elevation);
    return cloudiness * this.clouds * fadeToHorizon * fadeToZenith;
  }
}

// ---- Pictures ----

export default async function writeReflectionPictures(write) {
  for (const [name, picture] of Object.entries(pictures)) {
    const surroundings = new Surroundings(name, picture);
    const png = new PNG({ width: sideSize * sides.length, height: sideSize, colorType: 2 });
    sides.forEach((side, i) => drawSide(png, i * sideSize, side, surroundings));
    write(`resources/reflections/${name}.png`, PNG.sync.write(png, { colorType: 2 }));
  }
}

// Draws one side into the picture. Its first column is `left`.
function drawSide(png, left, { forward, up }, surroundings) {
  const right = cross(up, forward);
  const colourAt = (x, y) => { // pixels from the upper left corner of the side
    const across = (x / sideSize) * 2 - 1;
    const down = (y / sideSize) * 2 - 1;
    const direction = forward.map((part, axis) => part + right[axis] * across - up[axis] * down);
    return surroundings.colourAt(normalize(direction));
  };
  for (let y = 0; y < sideSize; y += 1)
    for (let x = 0; x < sideSize; x += 1) {
      // The average of four points makes edges smooth.
      const average = averageOf([
        colourAt(x + 0.25, y + 0.25), colourAt(x + 0.75, y + 0.25), colourAt(x + 0.25, y + 0.75), colourAt(x + 0.75, y + 0.75),
      ]);
      const [red, green, blue] = average.map((part) => clamp(Math.round(part * 255), 0, 255));
      const opaque = 255;
      png.data.set([red, green, blue, opaque], (y * png.width + left + x) * 4);
    }
}

const averageOf = (colours) => [0, 1, 2].map((part) => colours.reduce((sum, one) => sum + one[part], 0) / colours.length);
