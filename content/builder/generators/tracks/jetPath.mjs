// Finds the path of the jet over a track: a closed line of points. The jet steers for one point after the other, again and again.
//
// The jet should fly towards the cars, so the path leads against the driving direction. It should also be low and close to the road,
// but keep clear of buildings and masts. JetPathFinder tries several simple paths, improves them by random changes and takes the
// best. Where buildings leave only a few gaps, the source of the track can define the path instead ("jet").
//
// Positions are [x, y, z] in metres. flight.mjs calculates where the jet flies on a path.
import { add, clamp, Random, scale, sub } from '../../lib/vector.mjs';
import { distancesDriven, drivers, recordsPerSecond } from './driver.mjs';
import { flightPositions } from './flight.mjs';

// The room that the jet needs, in metres
const freeRadius = 9;       // to its sides
const clearance = 5;        // above buildings and props
const minFlightHeight = 9;  // above the road
const minPointHeight = 14;  // of a point of the path above the road; the jet itself can fly lower

// Slow devices show fewer frames, and the jet then flies slightly differently. It must be clear of everything in all cases.
const frameTimes = [1 / 24, 1 / 37, 1 / 60]; // seconds

// The number of random changes that are tried, for each of the simple paths and then for the best one
const changesPerPath = 40;
const changesOfBestPath = 400;

// Drivers see the jet if it is within these limits. The ratios are metres to the side, or up, per metre ahead.
const minViewDistance = 8;
const maxViewDistance = 200;
const maxSideRatio = 0.8;
const maxUpRatio = 0.42;
const eyeHeight = 3; // metres above the road
const viewChecks = Array.from({ length: 12 }, (_, i) => (i + 1) / 13); // points of the line of sight, see Skyline.hides()
const takeOffDelays = [0, 2.5, 5]; // seconds from the start of the race to the take-off

export class JetPathFinder {
  #nearestRoads = new Map(); // results of #roadNear()

  // `start` is the index of the sample at the starting grid. `sourceFile` is the path of the file with the track's source.
  constructor({ line, start, skyline, source, sourceFile }) {
    this.line = line;
    this.sourceFile = sourceFile;
    this.start = start;
    this.skyline = skyline;
    this.source = source;
    this.random = new Random(`${source.seed} jet`);
  }

  // Returns the points of the path.
  findPath() {
    const definedPath = this.source.jet;
    if (definedPath) return this.#withBestStart(this.#raiseOverObstacles(definedPath));

    const simplePaths = [...this.#pathsAlongRoad(), ...this.#circlesAtRoad()];
    const candidates = simplePaths.map((path) => this.#improve(this.#aboveAllObstacles(path), changesPerPath));
    candidates.sort((a, b) => a.cost - b.cost);
    return this.#withBestStart(this.#improve(candidates[0].path, changesOfBestPath).path);
  }

  // ---- Simple paths, without heights ----

  // Returns paths that follow the whole road, against the driving direction. They differ in how much they cut its bends.
  #pathsAlongRoad() {
    const pointDistance = 50; // metres
    const smoothedSamples = [14, 26, 40]; // the more samples are averaged, the more the path cuts the bends
    const pointCount = Math.round(this.line.length / pointDistance);
    const xs = this.line.samples.map(({ at }) => at[0]);
    const zs = this.line.samples.map(({ at }) => at[2]);
    return smoothedSamples.map((sampleCount) => {
      const smoothedXs = this.line.smoothed(xs, sampleCount);
      const smoothedZs = this.line.smoothed(zs, sampleCount);
      return Array.from({ length: pointCount }, (_, i) => {
        const index = Math.round(((pointCount - 1 - i) * this.line.count) / pointCount); // backwards
        return [smoothedXs[index], 0, smoothedZs[index]];
      });
    });
  }

  // Returns circles that touch the road where the surroundings are lowest. On some tracks, high buildings leave no room for a path
  // along the whole road.
  #circlesAtRoad() {
    const circles = [];
    for (let i = 0; i < this.line.count; i += 6)
      for (const radius of [70, 90, 130, -70, -90, -130]) { // metres; negative for circles on the left side of the road
        const path = this.#circleAt(this.line.sample(i), radius);
        circles.push({ path, cost: this.#costOfCircle(path) });
      }
    circles.sort((a, b) => a.cost - b.cost);
    const differentCircles = circles.filter((_, i) => i % 4 === 0); // circles of similar cost are often almost the same
    return differentCircles.slice(0, 4).map(({ path }) => path);
  }

  // Returns a low cost if the obstacles below a circle are low and the road is near.
  #costOfCircle(path) {
    const obstacleHeights = path.map((point) => this.skyline.heightAround(point, 16) - this.#roadNear(point).height);
    const distances = path.map((point) => Math.min(this.#roadNear(point).distance, 100));
    const averageDistance = distances.reduce((sum, distance) => sum + distance, 0) / path.length;
    return Math.max(...obstacleHeights, minPointHeight) + averageDistance * 0.6;
  }

  // Returns a circle that touches the road at a sample. There, it leads against the driving direction.
  #circleAt({ at, forward, right }, radius) {
    const pointCount = 8;
    return Array.from({ length: pointCount }, (_, i) => {
      const angle = (i / pointCount) * Math.PI * 2;
      const ahead = scale(forward, -Math.sin(angle) * Math.abs(radius));
      const aside = scale(right, (1 - Math.cos(angle)) * radius);
      const [x, , z] = add(at, add(ahead, aside));
      return [x, 0, z];
    });
  }

  // ---- Heights ----

  // Returns the path at a single height, above everything that the jet passes.
  #aboveAllObstacles(path) {
    const positions = frameTimes.flatMap((frameTime) => flightPositions(path, frameTime));
    const highestObstacle = Math.max(...positions.map((position) => this.skyline.heightAround(position, freeRadius)));
    return path.map(([x, , z]) => [x, highestObstacle + clearance + 1, z]);
  }

  // Returns a path from the source of the track. Its points are raised where new buildings or props stand in the way.
  #raiseOverObstacles(definedPath) {
    let path = definedPath;
    let collisions = this.#collisionsOn(path);
    while (collisions.length) {
      const pointsToRaise = new Set(collisions.flatMap((position) => indicesOfNearestTwo(path, position)));
      path = path.map((point, i) => (pointsToRaise.has(i) ? add(point, [0, 2, 0]) : point));
      collisions = this.#collisionsOn(path);
    }
    if (path !== definedPath) this.#reportRaisedPath(path);
    return path;
  }

  #reportRaisedPath(path) {
    console.log(`content: on its path over ${this.source.name}, the jet would hit something. It now flies higher there, on this path:
  ${JSON.stringify(path)}
To keep this path or to define a better one, change "jet" in ${this.sourceFile}.`);
  }

  #collisionsOn(path) {
    const positions = frameTimes.flatMap((frameTime) => flightPositions(path, frameTime));
    return positions.filter((position) => this.#isTooLow(position));
  }

  // ---- Improvement ----

  // Tries random changes and keeps those that bring the jet closer to the road. Returns { path, cost }.
  #improve(path, changeCount) {
    let best = { path, cost: this.#costOf(path) };
    for (let i = 0; i < changeCount; i += 1) {
      const changeSize = 1 - (i / changeCount) * 0.8; // smaller and smaller
      const changedPath = this.#changeAtRandom(best.path, changeSize);
      const cost = this.#costOf(changedPath, best.cost);
      if (cost < best.cost) best = { path: changedPath, cost };
    }
    return best;
  }

  // Returns the path with one point moved. Up to two neighbours on each side move with it, but less.
  #changeAtRandom(path, changeSize) {
    const { random } = this;
    const movedPoint = random.integer(0, path.length - 1);
    const neighbourCount = random.integer(0, 2);
    const movesSideways = random.next() < 0.4;
    const moveX = movesSideways ? random.between(-25, 25) : 0;
    const moveY = random.between(-40, 20);
    const moveZ = movesSideways ? random.between(-25, 25) : 0;
    const move = [moveX, moveY, moveZ];

    return path.map((point, i) => {
      const pointsApart = Math.min(Math.abs(i - movedPoint), path.length - Math.abs(i - movedPoint));
      if (pointsApart > neighbourCount) return point;
      const shareOfMove = 1 - pointsApart / (neighbourCount + 1);
      const [x, y, z] = point.map((value, axis) => value + move[axis] * changeSize * shareOfMove);
      const minHeight = this.#roadNear([x, y, z]).height + minPointHeight;
      return [x, Math.max(y, minHeight), z];
    });
  }

  // Returns the average of #costOfPosition during the flight, or Infinity if the jet is too low anywhere. The frame rate with the highest
  // average counts. Stops early if the cost reaches `limit`. The result is then at least `limit`, but not exact.
  #costOf(path, limit = Infinity) {
    let cost = 0;
    for (const frameTime of frameTimes) {
      if (cost >= limit) return cost;
      const positions = flightPositions(path, frameTime);
      if (positions.some((position) => this.#isTooLow(position))) return Infinity;
      const average = positions.reduce((sum, position) => sum + this.#costOfPosition(position), 0) / positions.length;
      cost = Math.max(cost, average);
    }
    return cost;
  }

  // Returns true if the jet would be too close to the road or to something beside it.
  #isTooLow(position) {
    const minHeightAboveObstacles = this.skyline.heightAround(position, freeRadius) + clearance;
    const minHeightAboveRoad = this.#roadNear(position).height + minFlightHeight;
    return Math.max(minHeightAboveObstacles, minHeightAboveRoad) > position[1];
  }

  // Returns the height above the road, plus a part of the distance to its side.
  #costOfPosition(position) {
    const { height, distance } = this.#roadNear(position);
    const heightAboveRoad = Math.max(position[1] - height, minPointHeight);
    const distanceBesideRoad = clamp(distance - 25, 0, 60); // the first 25 metres cost nothing
    return heightAboveRoad + distanceBesideRoad * 0.6;
  }

  // Returns the height of the nearest point of the road, and the distance to it. Positions within the same 10 metres share a result,
  // because the search is slow.
  #roadNear([x, , z]) {
    const key = `${Math.round(x / 10)},${Math.round(z / 10)}`;
    if (!this.#nearestRoads.has(key)) {
      const { sample, distance } = this.line.nearest([x, 0, z]);
      this.#nearestRoads.set(key, { height: sample.at[1], distance });
    }
    return this.#nearestRoads.get(key);
  }

  // ---- The start of the path ----

  // Returns the same path, but it begins at the point from which drivers see the jet for the longest time during a race.
  #withBestStart(path) {
    const races = drivers.map((driver) => distancesDriven(this.line, this.start, driver));
    const variants = path.map((_, i) => [...path.slice(i), ...path.slice(0, i)]);
    const clearVariants = variants.filter((variant) => this.#costOf(variant) < Infinity);
    const ratedVariants = clearVariants.map((variant) => ({ variant, visibility: this.#visibilityOf(variant, races) }));
    ratedVariants.sort((a, b) => b.visibility - a.visibility);
    return ratedVariants[0].variant;
  }

  // Rates for how many seconds drivers see the jet. The driver who sees it least counts most.
  #visibilityOf(path, races) {
    const longestRace = races[0].length / recordsPerSecond; // the first driver is the slowest
    const jetPositions = flightPositions(path, frameTimes[0], longestRace);
    const secondsVisible = [];
    for (const distances of races)
      for (const delay of takeOffDelays) secondsVisible.push(this.#secondsVisible(jetPositions, distances, delay));
    const enoughSeconds = 8; // seeing the jet longer is no improvement
    const average = secondsVisible.reduce((sum, seconds) => sum + Math.min(seconds, enoughSeconds), 0) / secondsVisible.length;
    return Math.min(...secondsVisible) + average / 4;
  }

  // Returns for how many seconds of a race a driver sees the jet. `distances` is the result of distancesDriven().
  #secondsVisible(jetPositions, distances, takeOffDelay) {
    const takeOff = Math.floor(takeOffDelay * recordsPerSecond);
    const visiblePositions = jetPositions.filter((position, i) => {
      const hasFinished = takeOff + i >= distances.length;
      return !hasFinished && this.#isVisibleFrom(distances[takeOff + i], position);
    });
    return visiblePositions.length / recordsPerSecond;
  }

  // `distance` is how many metres the car has driven since the start.
  #isVisibleFrom(distance, jetPosition) {
    const { at, forward, right } = this.line.sample(this.start + Math.round(distance / this.line.step));
    const eye = add(at, [0, eyeHeight, 0]);
    const [x, up, z] = sub(jetPosition, eye);
    const ahead = x * forward[0] + z * forward[2];
    const aside = x * right[0] + z * right[2];
    const isNearEnough = ahead >= minViewDistance && ahead <= maxViewDistance;
    const isInPicture = Math.abs(aside) <= ahead * maxSideRatio && up <= ahead * maxUpRatio;
    return isNearEnough && isInPicture && !this.skyline.hides(eye, jetPosition, viewChecks);
  }
}

// Returns the indices of the two points of a path that are nearest to a position, as seen from above.
function indicesOfNearestTwo(path, [x, , z]) {
  const distances = path.map((point) => Math.hypot(point[0] - x, point[2] - z));
  return [...distances.keys()].sort((a, b) => distances[a] - distances[b]).slice(0, 2);
}
