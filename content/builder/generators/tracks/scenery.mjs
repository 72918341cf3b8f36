// Places buildings and props along a track, so that they don't stand in each other's way or on the road.
//
// The source of a track lists what to place. Scenery.build() places it in this order:
//   landmarks  single things at a given position, see #placeLandmark
//   rows       houses side by side behind the barrier, see #placeRow
//   stands     props at regular distances along the road, see #placeStands
//   fill       areas with as many buildings or props as fit in, see #fillArea
// buildings.mjs, landmarks.mjs, props.mjs and moving.mjs define the shapes.
import { Mesh, normalOf } from '../../lib/mesh.mjs';
import { add, dot, length, Random, scale, sub, yaw } from '../../lib/vector.mjs';
import { buildings } from './buildings.mjs';
import { blocksView, cornersOf, overlaps } from './footprints.mjs';
import { landmarks } from './landmarks.mjs';
import { bases } from './moving.mjs';
import { props as commonProps } from './props.mjs';

const props = { ...commonProps, ...landmarks, ...bases };

// These props become loose objects if they stand between the road and the barrier. The values are their names in loose.mjs.
const looseKinds = { lamp: 'lamp', desertLamp: 'desertLamp', parasol: 'umbrella', cone: 'cone', flag: 'flag', tree: 'tree', palm: 'palm' };
const softKinds = new Set(['parasol', 'scrub']); // cars drive over them

// All lengths are metres.
const freeHeight = 4.5;           // above the road, for cars to pass below props
const bumperHeights = [0.3, 1.3]; // lowest and highest height at which cars hit things, above the ground
const maxGapInPost = 0.4;         // parts of a prop that are closer to each other share a collision box
const lampReach = 2.5;            // from the foot of a lamp to the point below its light

const headingOf = (x, z) => (Math.atan2(x, z) * 180) / Math.PI; // degrees
const signOf = (side) => (side === 'left' ? -1 : 1);

export class Scenery {
  #occupied = [];  // footprints of everything that needs room on the ground
  #buildings = []; // { footprint, opaqueTop, mesh, targetMesh }, see #addBuilding
  #widestVerge;    // metres from the road to the barrier, where the verge is widest

  // Results for other generators
  lamps = [];  // positions of the light on the road, see lampLight.mjs: { index, sign, across }
  moving = []; // bases of moving objects, see moving.mjs: { kind, place, heading, size, options, lamp }
  loose = [];  // loose objects, see loose.mjs: { kind, position, turn, light }; `light` is the path of an object that goes out with it
  posts = [];  // collision boxes of what stands close to the road: { place, turn, size }
  boards = []; // billboards: { place, turn }

  // `meshAt(x, z)` returns the mesh that scenery at this position belongs to. `keptFree` are footprints where nothing may stand.
  constructor(line, source, sideAt, ground, meshAt, keptFree = []) {
    this.line = line;
    this.source = source;
    this.sideAt = sideAt;
    this.ground = ground;
    this.meshAt = meshAt;
    this.keptFree = keptFree;
    this.#occupied.push(...keptFree);
    this.#widestVerge = Math.max(...source.sides.map(({ width }) => width));
  }

  build() {
    const { seed, landmarks: singleThings = [], stands = [], rows = [], fill = [] } = this.source;
    for (const landmark of singleThings) this.#placeLandmark(landmark);
    rows.forEach((row, i) => this.#placeRow(row, new Random(`${seed} row ${i}`)));
    stands.forEach((stand, i) => this.#placeStands(stand, new Random(`${seed} stand ${i}`)));
    fill.forEach((area, i) => this.#fillArea(area, new Random(`${seed} fill ${i}`)));

    // This has to be the last step, because any building can hide a part of another one.
    for (const building of this.#buildings) building.targetMesh.append(this.#withoutHiddenDetails(building));
  }

  // ---- The four lists in the source of a track ----

  // Places a single thing. Its position is either `at`, a point [x, z] of the map, or `by`, a place along the road. In that case,
  // `across` is its distance from the middle of the road, in metres to the right.
  //   turn   degrees clockwise; at 0, the thing faces the cars that come if its position is `by`, otherwise it faces north
  //   clear  radius in metres around the thing that stays free of everything that is placed later
  //   y      height of its origin; on the ground if not set
  #placeLandmark({ kind, at, by, across = 0, turn = 0, size = 1, clear = 0, y, options }) {
    const random = new Random(`${this.source.seed} ${kind} ${at ?? by}`);
    let place;
    let heading = turn;
    if (by) {
      const sample = this.line.sample(this.line.index(by));
      place = this.line.beside(sample, across, 0);
      heading += headingOf(-sample.forward[0], -sample.forward[2]); // towards the cars that come
    } else {
      place = [at[0], y ?? this.ground.surface(...at), at[1]];
    }
    if (clear) this.#occupied.push({ x: place[0], z: place[2], turn: 0, width: clear * 2, depth: clear * 2 });
    this.#addProp(kind, makeProp(kind, random, options).placedAt(place, heading, size), place, heading);
    if (kind in bases) this.moving.push({ kind, place, heading, size, options });
  }

  // Places buildings side by side behind the barrier, from the place `from` to the place `to`. Their fronts face the road.
  // `setback` is their distance from the strip of ground behind the barrier. `gap` is the distance between them. Both are in metres.
  #placeRow({ side, from, to, kinds, setback = 0, gap = 0 }, random) {
    const sign = signOf(side);
    const start = this.line.distance(from);
    const rowLength = (this.line.distance(to) - start + this.line.length) % this.line.length;
    let s = 0; // metres from the start of the row
    while (s < rowLength) {
      const kind = buildings[random.pick(kinds)];
      const width = random.between(...kind.width);
      const depth = random.between(...kind.depth);
      const sample = this.line.sample(Math.round((start + s + width / 2) / this.line.step));
      const { reach } = this.sideAt(sample.index, side);
      const [x, , z] = this.line.beside(sample, sign * (reach + setback + depth / 2));
      const footprint = { x, z, turn: headingOf(-sign * sample.right[0], -sign * sample.right[2]), width, depth };
      if (!this.#occupyIfFree(footprint)) {
        s += 4; // try again a little further along the road
        continue;
      }
      const heightAtBarrier = this.line.beside(sample, sign * reach)[1];
      const foot = Math.max(heightAtBarrier, this.ground.surface(x, z));
      this.#addBuilding(footprint, kind.make(random, { width, depth }), foot);
      s += width + gap + random.between(0.1, 0.6);
    }
  }

  // Places props along the road, from the place `from` to the place `to`. If both are the same, it is the whole lap.
  //   kinds   one of them is chosen at random for each prop
  //   every   metres along the road from one prop to the next
  //   out     metres from the road's edge, for props between the road and the barrier
  //   behind  metres from the strip of ground behind the barrier, for all other props
  //   spread  metres by which the positions differ at random
  #placeStands({ side, from, to, kind, kinds = [kind], every, out, behind, spread = 0, turn = 0, options }, random) {
    const start = this.line.distance(from);
    const stretchLength = (this.line.distance(to) - start + this.line.length) % this.line.length || this.line.length;
    const isBehindBarrier = behind !== undefined;
    for (const oneSide of side === 'both' ? ['left', 'right'] : [side]) {
      const sign = signOf(oneSide);
      for (let s = every / 2; s < stretchLength; s += every) {
        const sample = this.line.sample(Math.round((start + s + random.between(-spread, spread)) / this.line.step));
        const { reach } = this.sideAt(sample.index, oneSide);
        const across = sign * (isBehindBarrier ? reach + behind + random.between(0, spread) : sample.half + out);
        let place = this.line.beside(sample, across, 0.05);
        const [x, , z] = place;
        if (this.#isKeptFree({ x, z, turn: 0, width: 4, depth: 4 })) continue;
        if (isBehindBarrier) {
          if (!this.#occupyIfFree({ x, z, turn: 0, width: 2.5, depth: 2.5 })) continue;
          place = [x, this.ground.surface(x, z), z];
        }
        const heading = headingOf(-sign * sample.right[0], -sign * sample.right[2]) + turn;
        const lamp = { index: sample.index, sign, across: across - sign * lampReach };
        this.#addStand(random, random.pick(kinds), { place, heading, options, lamp, isBehindBarrier });
      }
    }
  }

  // Adds one of the props of #placeStands, as a loose object if it can be one. `lamp` is where the light falls if the prop is a lamp.
  #addStand(random, kind, { place, heading, options, lamp, isBehindBarrier }) {
    const hasMovingPart = kind in bases;
    const isLoose = !isBehindBarrier && kind in looseKinds;
    if (kind === 'lamp') this.lamps.push(lamp);
    if (isLoose) {
      const light = hasMovingPart && this.#pathOfNextMovingPart(kind); // the bulb of a desert lamp; other loose objects have no such part
      this.loose.push({ kind: looseKinds[kind], position: place, turn: heading, light });
    } else {
      this.#addProp(kind, makeProp(kind, random, options).placedAt(place, heading), place, heading);
    }
    if (hasMovingPart) this.moving.push({ kind, place, heading, size: 1, options, lamp });
  }

  // Returns the path of the object that moving.mjs will make for the next base of a kind. It numbers the objects of each kind.
  #pathOfNextMovingPart(kind) {
    const number = this.moving.filter((base) => base.kind === kind).length;
    return `/Moving/${kind}_${number}`;
  }

  // Fills an area with buildings or props in an uneven grid. If there is no room for one, it is left out.
  //   every   metres between two grid lines
  //   chance  probability from 0 to 1 that a point of the grid gets a building or prop
  //   isFar   see tower() in buildings.mjs
  //   floors  lowest and highest number of floors, for buildings
  #fillArea({ area: [west, south, east, north], kinds, every, isFar = false, chance = 1, floors }, random) {
    for (let gridX = west; gridX < east; gridX += every)
      for (let gridZ = south; gridZ < north; gridZ += every) {
        const kind = random.pick(kinds);
        const position = {
          x: gridX + random.between(-0.3, 0.3) * every,
          z: gridZ + random.between(-0.3, 0.3) * every,
          turn: Math.round(random.between(-8, 8)) + 90 * random.integer(0, 3),
        };
        if (!random.chance(chance)) continue;

        const isBuilding = kind in buildings;
        const { width: widths, depth: depths } = buildings[kind] ?? { width: [3, 3], depth: [3, 3] };
        const size = { width: random.between(...widths), depth: random.between(...depths) };
        const footprint = { ...position, ...size };
        if (!this.#occupyIfFree(footprint, isBuilding ? 3 : 0.5)) continue;

        const y = this.ground.surface(position.x, position.z);
        if (isBuilding) {
          const mesh = buildings[kind].make(random, { ...size, isFar, ...(floors && { floors: random.integer(...floors) }) });
          this.#addBuilding(footprint, mesh, y);
        } else {
          const place = [position.x, y, position.z];
          this.#addProp(kind, makeProp(kind, random).placedAt(place, position.turn), place);
        }
      }
  }

  // ---- Buildings ----

  // Adds a building. `foot` is the height of the ground at its position. build() puts it into its target mesh at the end.
  #addBuilding(footprint, mesh, foot) {
    const { x, z, turn } = footprint;
    const height = Math.max(...mesh.polygons.flatMap(({ points }) => points.map((point) => point[1])));
    this.#buildings.push({
      footprint,
      opaqueTop: foot + height * 0.5, // the building hides others up to here; many buildings are narrower further up
      mesh: mesh.placedAt([x, foot, z], turn),
      targetMesh: this.meshAt(x, z),
    });
  }

  // Returns the mesh of a building without the details that can't be seen from the road.
  #withoutHiddenDetails(building) {
    const { polygons } = building.mesh;
    const visible = new Mesh();
    visible.polygons.push(...polygons.filter(({ isDetail }) => !isDetail));
    for (const group of groupsOfDetails(polygons)) if (this.#isGroupSeenFromRoad(group, building)) visible.polygons.push(...group);
    return visible;
  }

  // Returns true if the highest part of a group of details can be seen from any part of the road. All of them face the same way.
  #isGroupSeenFromRoad(details, building) {
    const normal = normalOf(details[0].points);
    const points = details.flatMap((polygon) => polygon.points);
    const middle = scale(points.reduce(add), 1 / points.length);
    const top = Math.max(...points.map((point) => point[1]));
    const testedPoint = add([middle[0], top, middle[2]], scale(normal, 0.3)); // a little in front of the wall
    return this.#isSeenFromRoad(testedPoint, normal, building);
  }

  // Returns true if a point of a building can be seen from any part of the road. `normal` is the direction that the surface faces.
  #isSeenFromRoad(point, normal, ownBuilding) {
    const cameraHeight = 4;
    const maxDistance = 800;
    const otherBuildings = this.#buildings.filter((building) => building !== ownBuilding);
    for (let i = 0; i < this.line.count; i += 4) {
      const camera = add(this.line.samples[i].at, [0, cameraHeight, 0]);
      const toCamera = sub(camera, point);
      const facesCamera = dot(toCamera, normal) > 0 && length(toCamera) < maxDistance;
      const isHidden = () => otherBuildings.some(({ footprint, opaqueTop }) => blocksView(footprint, opaqueTop, point, camera));
      if (facesCamera && !isHidden()) return true;
    }
    return false;
  }

  // ---- Props ----

  // Adds a prop, unless it reaches into an area that has to stay free. Throws an error if cars would drive through it.
  #addProp(kind, mesh, place, turn = 0) {
    const [x, , z] = place;
    const points = mesh.polygons.flatMap((polygon) => polygon.points);
    if (this.#isKeptFree(footprintOf(points))) return;

    const radius = Math.max(...points.map((point) => Math.hypot(point[0] - x, point[2] - z)));
    const { sample, distance } = this.line.nearest([x, 0, z]);
    const mayReachOverRoad = radius > distance - sample.half;
    if (mayReachOverRoad) this.#checkRoadIsFree(kind, points, place);
    const mayReachOverBarrier = distance - radius < sample.half + this.#widestVerge;
    if (mayReachOverBarrier && !softKinds.has(kind)) this.#addCollisionBoxes(mesh, place, turn);
    this.meshAt(x, z).append(mesh);
    if (kind === 'board') this.boards.push({ place, turn });
  }

  // Throws an error if a point of a prop is on the road, but not so high that cars pass below it.
  #checkRoadIsFree(kind, points, [x, , z]) {
    for (const point of points) {
      const { sample, distance } = this.line.nearest(point);
      const aboveRoad = point[1] - sample.at[1];
      const isInTheWay = distance < sample.half && aboveRoad > 0.3 && aboveRoad < freeHeight;
      if (isInTheWay) throw new Error(`the ${kind} at [${Math.round(x)}, ${Math.round(z)}] stands in the road, ${Math.round(sample.s)} m after its first corner`);
    }
  }

  // Adds a collision box for each part of a prop that cars can hit without driving through the barrier.
  #addCollisionBoxes(mesh, place, turn) {
    for (const { x: [left, right], z: [back, front] } of partsAtBumperHeight(mesh, place, turn)) {
      const foot = add(yaw([(left + right) / 2, 0, (back + front) / 2], turn), place);
      const { sample, distance, across } = this.line.nearest(foot);
      const reach = Math.min(right - left, front - back) / 2; // the middle of a wide part can be behind the barrier, and its edge in front
      const barrierDistance = sample.half + this.sideAt(sample.index, across < 0 ? 'left' : 'right').width;
      const isBehindBarrier = distance - reach > barrierDistance;
      if (isBehindBarrier) continue;
      const height = 4; // more than a car needs, because the camera collides with the boxes, too
      this.posts.push({ place: add(foot, [0, height / 2 - 0.3, 0]), turn, size: [Math.max(right - left, 0.2), height, Math.max(front - back, 0.2)] });
    }
  }

  // ---- Room on the ground ----

  #isKeptFree(footprint) {
    return this.keptFree.some((other) => overlaps(footprint, other, 0));
  }

  // Reserves a footprint if it is on dry land, behind the barriers of the road, and `margin` metres away from everything else.
  // Returns true if it was reserved.
  #occupyIfFree(footprint, margin = 0.1) {
    const isInWater = cornersOf(footprint, 0).some(([x, z]) => this.ground.isWater(x, z, 1.5));
    if (isInWater || this.#isOnRoad(footprint) || this.#occupied.some((other) => overlaps(footprint, other, margin))) return false;
    this.#occupied.push(footprint);
    return true;
  }

  // Returns true if a footprint reaches over the barrier of any part of the road.
  #isOnRoad({ x, z, turn, width, depth }) {
    const maxDistance = 40; // metres; parts of the road that are further away aren't checked
    return this.line.samples.some((sample) => {
      const [offsetX, , offsetZ] = yaw([sample.at[0] - x, 0, sample.at[2] - z], -turn);
      const distance = Math.hypot(Math.max(0, Math.abs(offsetX) - width / 2), Math.max(0, Math.abs(offsetZ) - depth / 2));
      if (distance > maxDistance) return false;
      const across = (x - sample.at[0]) * sample.right[0] + (z - sample.at[2]) * sample.right[2];
      return distance < this.sideAt(sample.index, across < 0 ? 'left' : 'right').reach - 0.3;
    });
  }
}

// Returns the details of a building in groups. The details of a group face the same way, and are within 10 metres of height.
function groupsOfDetails(polygons) {
  const groups = new Map();
  for (const polygon of polygons.filter(({ isDetail }) => isDetail)) {
    const direction = normalOf(polygon.points).map((part) => Math.round(part * 10));
    const level = Math.floor(polygon.points[0][1] / 10);
    const key = [...direction, level].join();
    if (!groups.has(key)) groups.set(key, []);
    groups.get(key).push(polygon);
  }
  return groups.values();
}

// Returns the mesh of a prop, a landmark, or the base of a moving object.
function makeProp(kind, random, options) {
  if (!props[kind]) throw new Error(`there is no "${kind}"`);
  return props[kind](random, options);
}

// Returns the footprint that contains all points, with its sides along the axes.
function footprintOf(points) {
  const [xs, zs] = [0, 2].map((axis) => points.map((point) => point[axis]));
  const [west, east, south, north] = [Math.min(...xs), Math.max(...xs), Math.min(...zs), Math.max(...zs)];
  return { x: (west + east) / 2, z: (south + north) / 2, turn: 0, width: east - west, depth: north - south };
}

// ---- Parts that cars can hit ----

// Returns the separate parts of a prop at the height of a car's bumper, such as the posts of a billboard.
// Each is { x: [left, right], z: [back, front] }, in metres from the middle of the prop.
function partsAtBumperHeight(mesh, place, turn) {
  let parts = [];
  for (const { points } of mesh.polygons) {
    const ownPoints = points.map((point) => yaw(sub(point, place), -turn));
    const pointsAtBumper = pointsBetween(ownPoints, ...bumperHeights);
    if (!pointsAtBumper.length) continue;
    const part = { x: rangeOf(pointsAtBumper.map((point) => point[0])), z: rangeOf(pointsAtBumper.map((point) => point[2])) };
    const touching = parts.filter((other) => isNear(part.x, other.x) && isNear(part.z, other.z));
    const joined = [part, ...touching];
    parts = parts.filter((other) => !touching.includes(other));
    parts.push({ x: rangeOf(joined.flatMap(({ x }) => x)), z: rangeOf(joined.flatMap(({ z }) => z)) });
  }
  return parts;
}

const rangeOf = (values) => [Math.min(...values), Math.max(...values)];
const isNear = ([lowA, highA], [lowB, highB]) => lowA < highB + maxGapInPost && highA > lowB - maxGapInPost;

// Returns the corners of the part of a polygon that lies between two heights.
function pointsBetween(points, low, high) {
  const corners = points.filter(([, y]) => y >= low && y <= high);
  points.forEach((from, i) => {
    const to = points[(i + 1) % points.length];
    for (const y of [low, high]) {
      const isCrossing = (from[1] - y) * (to[1] - y) < 0;
      if (isCrossing) corners.push(add(from, scale(sub(to, from), (y - from[1]) / (to[1] - from[1]))));
    }
  });
  return corners;
}
