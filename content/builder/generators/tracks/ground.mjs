// Makes the land around a track, and the water in it.
//
// The land is a grid of points. Near the road, it is about as high as the road, and far away, there are hills. Lakes and the sea are
// rectangles that are cut out of the land. Coordinates are metres: x to the east, y up, z to the north.
import { add, clamp, colour, length, mix, mixNumber, Random, shade, smoothstep, sub } from '../../lib/vector.mjs';
import { water as waterColour } from './palette.mjs';

// "land" in the source of a track can replace these colours.
const usualColours = { paving: '#B7A3AE', grass: '#6DB452', meadow: '#A5BE55', hill: '#3F8F73', sand: '#F0CD8A' };
const quayColour = colour('#D8C9C4');

// All lengths are metres.
export const waterLevel = -2.2;
const quayFoot = -4;
const levelFarAway = 4;            // height of the land between the track and the hills
const gridStep = 14;               // distance between grid lines near the road
const gridStepGrowth = 1.35;       // away from the road, each step is so many times as long as the one before
const horizon = 1700;              // from the origin to the end of the land
const middleOfTracks = [190, 0, 0]; // most tracks are around this point

// Inside this rectangle, lakes and the sea are made of many small faces that glitter.
const shore = { west: -420, south: -620, east: 340, north: 700, faceSize: 20 };
const seaHorizon = 2600;

export class Ground {
  #colours;
  #hasSea; // true if there is a sea, which is always in the west
  #samplesOnGround; // every second sample of the centre line, without those on bridges; the land takes its height from them
  #xs; // positions of the grid lines, from west to east
  #zs; // from south to north
  #points; // [column][row], each [x, y, z]

  constructor(line, source, sideAt) {
    this.line = line;
    this.sideAt = sideAt;
    this.water = source.water;
    this.parks = source.parks ?? [];
    this.seed = source.seed;
    this.#hasSea = source.water.some(([west]) => west < -1000);
    const hexColours = Object.entries({ ...usualColours, ...source.land });
    this.#colours = Object.fromEntries(hexColours.map(([name, hex]) => [name, colour(hex)]));

    const isOnBridge = ({ index }) => source.raised.some(([from, to]) => line.isWithin(index, from, to));
    this.#samplesOnGround = line.samples.filter((sample) => sample.index % 2 === 0 && !isOnBridge(sample));

    const roadXs = line.samples.map(({ at: [x] }) => x);
    const roadZs = line.samples.map(({ at: [, , z] }) => z);
    const waterXs = this.water.flatMap(([west, , east]) => [west, east]);
    const waterZs = this.water.flatMap(([, south, , north]) => [south, north]);
    this.#xs = gridLines(roadXs, waterXs);
    this.#zs = gridLines(roadZs, waterZs);
    this.#points = this.#xs.map((x) => this.#zs.map((z) => this.#pointOfLand(x, z)));
  }

  // Returns true if a point is in the water or less than `margin` metres away from it.
  isWater(x, z, margin = 0) {
    const isNear = (position, low, high) => position > low - margin && position < high + margin;
    return this.water.some(([west, south, east, north]) => isNear(x, west, east) && isNear(z, south, north));
  }

  // ---- Heights ----

  // Returns the height of the land as it is drawn.
  surface(x, z) {
    const column = this.#xs.findIndex((gridX) => gridX > x) - 1;
    const row = this.#zs.findIndex((gridZ) => gridZ > z) - 1;
    const [southWest, northWest, northEast, southEast] = this.#cornersOfCell(column, row);
    const eastwards = (x - southWest[0]) / (southEast[0] - southWest[0]); // 0 at the cell's west edge, 1 at its east edge
    const northwards = (z - southWest[2]) / (northWest[2] - southWest[2]);
    const [sw, nw, ne, se] = [southWest[1], northWest[1], northEast[1], southEast[1]]; // heights of the corners

    // A cell consists of two triangles, see #trianglesOfCell.
    if (isCutToNorthEast(column, row)) {
      const isInNorthWest = northwards > eastwards;
      if (isInNorthWest) return sw + (nw - sw) * northwards + (ne - nw) * eastwards;
      return sw + (se - sw) * eastwards + (ne - se) * northwards;
    }
    const isInSouthWest = eastwards + northwards < 1;
    if (isInSouthWest) return sw + (nw - sw) * northwards + (se - sw) * eastwards;
    return ne + (nw - ne) * (1 - eastwards) + (se - ne) * (1 - northwards);
  }

  #pointOfLand(x, z) { return [x, Math.min(this.#naturalHeight(x, z), this.#maxHeightNearRoad(x, z)), z]; }

  // Returns the height of the land before #maxHeightNearRoad() limits it. Near the road, it is the average height of the road, in which the
  // closest parts count most. Hills begin further away.
  #naturalHeight(x, z) {
    let weightedSum = 0;
    let weightSum = 0;
    let leastSquare = Infinity;
    for (const { at } of this.#samplesOnGround) {
      const square = (at[0] - x) ** 2 + (at[2] - z) ** 2 + 1; // never 0, because it is a divisor
      const weight = 1 / (square * square);
      weightedSum += at[1] * weight;
      weightSum += weight;
      leastSquare = Math.min(leastSquare, square);
    }
    const roadDistance = Math.sqrt(leastSquare);
    const roadHeight = weightedSum / weightSum;
    const farness = smoothstep(90, 260, roadDistance); // 0 up to 90 metres from the road, 1 from 260 metres on
    const levelLand = mixNumber(roadHeight, levelFarAway, farness);

    const hillShare = smoothstep(210, 620, roadDistance); // 0 near the road
    const landShare = this.#hasSea ? smoothstep(-20, 240, x) : 1; // 0 in the sea, where there are no hills
    return levelLand + hillShare * hillHeightAt(x, z) * landShare;
  }

  // Returns how high the land may be, so that it doesn't cover the road and its verges. Points up to one grid step away from them are
  // limited, too: otherwise the slope between two points could cover a part of the road.
  #maxHeightNearRoad(x, z) {
    const maxDistance = 65; // from the middle of the road; the land further away is never limited
    const halfRoad = 9; // about half the width of the road
    let maxHeight = Infinity;
    for (const sample of this.line.samples) {
      const offsetX = x - sample.at[0];
      const offsetZ = z - sample.at[2];
      const distance = Math.hypot(offsetX, offsetZ);
      if (distance > maxDistance) continue;
      const isLeft = offsetX * sample.right[0] + offsetZ * sample.right[2] < 0;
      const { reach } = this.sideAt(sample.index, isLeft ? 'left' : 'right');
      if (distance >= reach + gridStep) continue;
      const lowestEdge = sample.at[1] - Math.abs(sample.bank) * halfRoad; // the road slopes to one side in bends
      maxHeight = Math.min(maxHeight, lowestEdge - 0.3);
    }
    return maxHeight;
  }

  // ---- Cells of the grid ----

  // Returns the corners clockwise as seen from above: south-west, north-west, north-east, south-east.
  #cornersOfCell(column, row) {
    const westernPoints = this.#points[column];
    const easternPoints = this.#points[column + 1];
    return [westernPoints[row], westernPoints[row + 1], easternPoints[row + 1], easternPoints[row]];
  }

  #trianglesOfCell(column, row) {
    const [southWest, northWest, northEast, southEast] = this.#cornersOfCell(column, row);
    if (isCutToNorthEast(column, row)) return [[southWest, northWest, northEast], [southWest, northEast, southEast]];
    return [[southWest, northWest, southEast], [northWest, northEast, southEast]];
  }

  // Adds the land and the water to the meshes of the track.
  addLandAndWater(meshes) {
    this.#addLand(meshes);
    if (this.water.length) this.#addWater(meshes.viewMesh('water'));
  }

  // ---- Land ----

  #addLand(meshes) {
    const random = new Random(`${this.seed} land`);
    for (let column = 0; column + 1 < this.#xs.length; column += 1)
      for (let row = 0; row + 1 < this.#zs.length; row += 1) {
        const cell = {
          x: (this.#xs[column] + this.#xs[column + 1]) / 2,
          z: (this.#zs[row] + this.#zs[row + 1]) / 2,
          width: this.#xs[column + 1] - this.#xs[column],
          depth: this.#zs[row + 1] - this.#zs[row],
          corners: this.#cornersOfCell(column, row),
        };
        if (this.isWater(cell.x, cell.z)) continue;
        const mesh = meshes.landMeshAt(cell.x, cell.z);
        const landColour = this.#landColour(cell.x, cell.corners[0][1], cell.z);
        for (const triangle of this.#trianglesOfCell(column, row))
          mesh.addFace('ground', shade(landColour, random.between(0.96, 1.04)), ...triangle);
        this.#addQuays(mesh, cell);
      }
  }

  // Adds a wall along each edge of a cell that has water on its other side. `x` and `z` are the middle of the cell.
  #addQuays(mesh, { x, z, width, depth, corners: [southWest, northWest, northEast, southEast] }) {
    const edges = [
      { from: southWest, to: northWest, east: -1, north: 0 },
      { from: northWest, to: northEast, east: 0, north: 1 },
      { from: northEast, to: southEast, east: 1, north: 0 },
      { from: southEast, to: southWest, east: 0, north: -1 },
    ];
    const footBelow = ([pointX, , pointZ]) => [pointX, quayFoot, pointZ];
    for (const { from, to, east, north } of edges) {
      const pointBehindEdge = [x + (east * (width + 1)) / 1.9, z + (north * (depth + 1)) / 1.9]; // a little more than half a cell away
      if (this.isWater(...pointBehindEdge)) mesh.addFace('ground', quayColour, footBelow(to), to, from, footBelow(from));
    }
  }

  // Returns the colour of the land: that of a town near the road, and that of the countryside further away.
  #landColour(x, y, z) {
    const { paving, grass, meadow, hill, sand } = this.#colours;
    const isInPark = this.parks.some(([parkX, parkZ, radius]) => Math.hypot(x - parkX, z - parkZ) < radius);
    if (isInPark) return grass;

    const { sample, distance, across } = this.line.nearest([x, 0, z]);
    const { verge } = this.sideAt(sample.index, across < 0 ? 'left' : 'right').rule;
    const isBeach = verge === 'sand' && distance < 75;
    if (isBeach) return sand;

    const town = verge === 'grass' ? grass : paving;
    const farness = smoothstep(500, 1500, length(sub([x, 0, z], middleOfTracks)));
    const hillShare = clamp(y / 110 + farness * 0.6, 0, 1); // high and far away land looks like hills
    const countryside = mix(meadow, hill, hillShare);
    const countrysideShare = smoothstep(95, 190, distance); // 0 up to 95 metres from the middle of the road, 1 from 190 metres on
    return mix(town, countryside, countrysideShare);
  }

  // ---- Water ----

  // Adds the surface of lakes and of the sea.
  #addWater(mesh) {
    const random = new Random(`${this.seed} water`);
    const points = pointsOfWater(random);
    const randomShade = () => shade(waterColour, random.between(0.86, 1));
    for (let column = 0; column + 1 < points.length; column += 1)
      for (let row = 0; row + 1 < points[column].length; row += 1) {
        const corners = [points[column][row], points[column][row + 1], points[column + 1][row + 1], points[column + 1][row]];
        if (!corners.some(([x, , z]) => this.isWater(x, z, 12))) continue;
        mesh.addFace('water', randomShade(), corners[0], corners[1], corners[2]);
        mesh.addFace('water', randomShade(), corners[0], corners[2], corners[3]);
      }
    if (this.#hasSea) addOpenSea(mesh);
  }
}

// Returns the height of the hills far away from the road. Long and short waves make them uneven.
function hillHeightAt(x, z) {
  const averageHeight = 95;
  const longWaves = Math.sin(x * 0.0071 + 1.3) * Math.cos(z * 0.0063);
  const shortWaves = Math.sin(x * 0.017 + z * 0.013);
  return averageHeight + 60 * (longWaves + 0.5 * shortWaves);
}

// Every cell is cut into two triangles. Returns true if the cut runs to the north-east, and false if it runs to the north-west.
// Neighbouring cells differ, so that the land has no visible direction.
const isCutToNorthEast = (column, row) => (column + row) % 2 === 1;

// Returns the positions of the grid lines along one axis. They are evenly spaced around the road and further apart towards the
// horizon. The edges of water get a line, too, unless they are beyond the horizon.
function gridLines(roadPositions, waterEdges) {
  const margin = 70; // metres around the road
  const first = Math.min(...roadPositions) - margin;
  const last = Math.max(...roadPositions) + margin;
  const linesAtRoad = [];
  for (let position = first; position <= last; position += gridStep) linesAtRoad.push(position);
  const lines = [...linesAtRoad, ...linesToHorizon(linesAtRoad[0], -1), ...linesToHorizon(linesAtRoad.at(-1), 1)];

  const edges = waterEdges.filter((edge) => Math.abs(edge) < horizon);
  const isClearOfEdges = (position) => edges.every((edge) => Math.abs(edge - position) > 4);
  return [...lines.filter(isClearOfEdges), ...edges].sort((a, b) => a - b);
}

// Returns the positions of the lines between the outermost one at the road and the horizon. `direction` is -1 or 1.
function linesToHorizon(outermostLine, direction) {
  const lines = [];
  let position = outermostLine;
  let step = gridStep;
  while (position * direction < horizon) {
    step *= gridStepGrowth;
    position += step * direction;
    lines.push(position);
  }
  return lines;
}

// Returns the points of the water near the shore: [column][row]. Small random waves make it glitter.
// The outermost points have no waves, because the flat water of the open sea begins there.
function pointsOfWater(random) {
  const columnCount = Math.round((shore.east - shore.west) / shore.faceSize);
  const rowCount = Math.round((shore.north - shore.south) / shore.faceSize);
  const columns = [];
  for (let column = 0; column <= columnCount; column += 1) {
    const points = [];
    for (let row = 0; row <= rowCount; row += 1) {
      const point = [shore.west + column * shore.faceSize, waterLevel, shore.south + row * shore.faceSize];
      const isOutermost = column === 0 || row === 0 || column === columnCount || row === rowCount;
      const wave = isOutermost ? [0, 0, 0] : [random.between(-6, 6), random.between(-0.3, 0.3), random.between(-6, 6)];
      points.push(add(point, wave));
    }
    columns.push(points);
  }
  return columns;
}

// Adds flat water from the shore to the horizon, in the west, north and south.
function addOpenSea(mesh) {
  const addSheet = ({ west, south, east, north }) => mesh.addFace('water', shade(waterColour, 0.93),
    [west, waterLevel, south], [west, waterLevel, north], [east, waterLevel, north], [east, waterLevel, south]);
  addSheet({ west: -seaHorizon, south: -seaHorizon, east: shore.west, north: seaHorizon });
  addSheet({ west: shore.west, south: shore.north, east: 0, north: seaHorizon });
  addSheet({ west: shore.west, south: -seaHorizon, east: 0, north: shore.south });
}
