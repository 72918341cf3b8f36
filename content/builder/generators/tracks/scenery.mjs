// Places buildings and props along a track, so that they don't stand in each other's way or on the road.
//
// The source of a track lists what to place. addBuildingsAndProps() places it in this order:
//   landmarks  single things at a given position, see #placeLandmark
//   rows       houses side by side behind the barrier, see #placeRow
//   stands     props at regular distances along the road, see #placeStands
//   fill       areas with as many buildings or props as fit in, see #fillArea
// buildings.mjs, landmarks.mjs, props.mjs and moving.mjs define the shapes.
import { checkForHoles } from '../../lib/holes.mjs';
import { Mesh, normalOf } from '../../lib/mesh.mjs';
import { add, dot, length, Random, scale, sub, yaw } from '../../lib/vector.mjs';
import { buildings } from './buildings.mjs';
import { footprintBlocksView, footprintCorners, footprintsOverlap } from './footprints.mjs';
import { landmarks } from './landmarks.mjs';
import { bases } from './moving.mjs';
import { props as commonProps } from './props.mjs';
import { headingOf, signOf } from './units.mjs';

const props = { ...commonProps, ...landmarks, ...bases };

// These props become loose objects if "stands" places them between the road and the barrier. The values are their names in loose.mjs.
const looseKindOfProp = {
  lamp: 'lamp', desertLamp: 'desertLamp', parasol: 'umbrella', cone: 'cone', flag: 'flag', tree: 'tree', palm: 'palm',
};
const softKinds = new Set(['parasol', 'scrub']); // cars drive over them
const rockKinds = new Set(['cliff', 'mesa', 'needle', 'rock', 'rockArch']); // no cactus grows out of them
const smallRockKinds = new Set(['needle', 'rock']); // they never stand in the other rocks
const kindsThatMayOverlap = new Set([...rockKinds, ...softKinds, 'cactus', 'tree', 'palm', 'pine']); // other props must not

// What a prop must not stand in. This is for wide props, such as billboards, because the room that is reserved for each prop is too small
// for them.
const solidKinds = ['building', 'container', 'cabin', 'pipes', 'digger', 'heap'];
const kindsToAvoid = {
  container: solidKinds, cabin: solidKinds, pipes: solidKinds, digger: solidKinds, heap: solidKinds,
  tank: ['building', 'tank', 'pipes', 'container'],
  board: ['building', 'pipes', 'pole'],
  pole: ['board'],
  bench: ['board'],
  tree: ['board'], palm: ['board'], pine: ['board'],
};

// All lengths are metres.
const freeHeight = 4.5;           // above the road, for cars to pass below props
const bumperHeights = [0.3, 1.3]; // lowest and highest height at which cars hit things, above the ground
const maxGapInPost = 0.4;         // parts of a prop that are closer to each other share a collision box
const lampReach = 2.5;            // from the foot of a lamp to the point below its light

export class Scenery {
  #occupied = [];   // footprints of everything that needs room on the ground
  #buildings = [];  // { footprint, opaqueTop, mesh, targetMesh }, see #addBuilding
  #wideProps = [];  // { kind, footprint } of the props in kindsToAvoid
  #rocks = [];      // footprints of all rocks, each with the `kind` of the rock
  #smallRocks = []; // { mesh, position }, see #addSmallRocksAndCacti
  #cacti = [];      // { mesh, position }
  #solidProps = []; // { kind, position, parts } of the props that must not overlap; `parts` are the footprints of what stands on the ground
  #widestVerge;     // metres; the largest width in "sides" of the source. Verges with a shortcut can be wider.

  // Results for other generators
  lamps = [];  // positions of the light on the road, see lampLight.mjs: { index, sign, across }
  moving = []; // bases of moving objects, see moving.mjs: { kind, position, heading, size, options, lamp }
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

  // Places everything that the source of the track lists, and adds it to the meshes.
  addBuildingsAndProps() {
    const { seed, landmarks: singleThings = [], stands = [], rows = [], fill = [] } = this.source;
    for (const landmark of singleThings) this.#placeLandmark(landmark);
    rows.forEach((row, i) => this.#placeRow(row, new Random(`${seed} row ${i}`)));
    stands.forEach((stand, i) => this.#placeStands(stand, new Random(`${seed} stand ${i}`)));
    fill.forEach((area, i) => this.#fillArea(area, new Random(`${seed} fill ${i}`)));
    this.#addSmallRocksAndCacti();

    // This has to be the last step, because any building can hide a part of another one.
    for (const building of this.#buildings) building.targetMesh.append(this.#withoutHiddenDetails(building));
    this.#checkNothingOverlaps();
  }

  // ---- The four lists in the source of a track ----

  // Places a single thing. Its position is either `at`, a point [x, z] of the map, or `by`, a place along the road.
  //   across   metres to the right of the middle of the road, together with `by`
  //   turn     degrees clockwise; at 0, the thing faces the cars that come if its position is `by`, otherwise it faces north
  //   clear    metres on each side of the thing that stay free of later buildings, and of later props behind the barriers. Long things have a
  //            list instead: the metres to their left and right, and those to their front and rear.
  //   y        height of its origin, together with `at`; on the ground if not set
  #placeLandmark({ kind, at, by, across = 0, turn = 0, size = 1, clear = 0, y, options }) {
    const random = new Random(`${this.source.seed} ${kind} ${at ?? by}`);
    const { position, heading } = by ? this.#placementBesideRoad(by, across, turn) : this.#placementOnMap(at, y, turn);
    const [x, , z] = position;
    if (Array.isArray(clear)) this.#occupied.push({ x, z, turn: heading, width: clear[0] * 2, depth: clear[1] * 2 });
    else if (clear) this.#occupied.push({ x, z, turn: 0, width: clear * 2, depth: clear * 2 });
    this.#addProp(kind, makePropMesh(kind, random, options).placedAt(position, heading, size), position, heading);
    if (kind in bases) this.moving.push({ kind, position, heading, size, options });
  }

  #placementBesideRoad(by, across, turn) {
    const sample = this.line.sample(this.line.index(by));
    const towardsCars = headingOf(scale(sample.forward, -1));
    return { position: this.line.beside(sample, across, 0), heading: turn + towardsCars };
  }

  #placementOnMap([x, z], y, turn) {
    return { position: [x, y ?? this.ground.surface(x, z), z], heading: turn };
  }

  // Returns the length of the road from the place `from` to the place `to`, in metres. It is 0 if both are the same.
  #roadLength(from, to) {
    return (this.line.distance(to) - this.line.distance(from) + this.line.length) % this.line.length;
  }

  // Returns the sample of the centre line at a distance in metres.
  #sampleAtDistance(distance) {
    return this.line.sample(Math.round(distance / this.line.step));
  }

  // Places buildings side by side behind the barrier, from the place `from` to the place `to`. Their fronts face the road.
  // `setback` is their distance from the strip of ground behind the barrier. `gap` is the distance between them. Both are in metres.
  #placeRow({ side, from, to, kinds, setback = 0, gap = 0 }, random) {
    const rowStart = this.line.distance(from);
    const rowLength = this.#roadLength(from, to);
    let metresFilled = 0; // from the start of the row
    while (metresFilled < rowLength) {
      const kind = buildings[random.pick(kinds)];
      const width = random.between(...kind.width);
      const depth = random.between(...kind.depth);
      const sample = this.#sampleAtDistance(rowStart + metresFilled + width / 2);
      const footprint = this.#footprintBehindBarrier(sample, side, { setback, width, depth });
      if (this.#occupyIfFree(footprint)) {
        const groundHeight = Math.max(this.#heightAtBarrier(sample, side), this.ground.surface(footprint.x, footprint.z));
        this.#addBuilding(footprint, kind.makeMesh(random, { width, depth }), groundHeight);
        metresFilled += width + gap + random.between(0.1, 0.6);
      } else {
        metresFilled += 4; // try again a little further along the road
      }
    }
  }

  // Returns the footprint of a building that faces the road at a sample.
  #footprintBehindBarrier(sample, side, { setback, width, depth }) {
    const sign = signOf(side);
    const { reach } = this.sideAt(sample.index, side);
    const [x, , z] = this.line.beside(sample, sign * (reach + setback + depth / 2));
    const towardsRoad = headingOf(scale(sample.right, -sign));
    return { x, z, turn: towardsRoad, width, depth };
  }

  // Returns the height of the ground just behind the barrier.
  #heightAtBarrier(sample, side) {
    const { reach } = this.sideAt(sample.index, side);
    const [, height] = this.line.beside(sample, signOf(side) * reach);
    return height;
  }

  // Places props along the road, from the place `from` to the place `to`. If both are the same, it is the whole lap.
  //   kinds   one of them is chosen at random for each prop
  //   every   metres along the road from one prop to the next
  //   out     metres from the road's edge, for props between the road and the barrier
  //   behind  metres from the strip of ground behind the barrier, for all other props
  //   spread  metres by which the positions differ at random
  #placeStands(stands, random) {
    const { side, from, to, every } = stands;
    const start = this.line.distance(from);
    const stretchLength = this.#roadLength(from, to) || this.line.length;
    const sideNames = side === 'both' ? ['left', 'right'] : [side];
    for (const sideName of sideNames)
      for (let s = every / 2; s < stretchLength; s += every) this.#placeStand(stands, sideName, start + s, random);
  }

  // Places one of the props of #placeStands, if there is room. `distance` is in metres along the road.
  #placeStand({ kind, kinds = [kind], out, behind, spread = 0, turn = 0, options }, sideName, distance, random) {
    const isBehindBarrier = behind !== undefined;
    const sign = signOf(sideName);
    const sample = this.#sampleAtDistance(distance + random.between(-spread, spread));
    const { reach } = this.sideAt(sample.index, sideName);
    const fromMiddle = isBehindBarrier ? reach + behind + random.between(0, spread) : sample.half + out;
    const across = sign * fromMiddle;
    const position = this.#reserveStand(sample, across, isBehindBarrier);
    if (!position) return;

    const towardsRoad = headingOf(scale(sample.right, -sign));
    const lamp = { index: sample.index, sign, across: across - sign * lampReach };
    this.#addStand(random, random.pick(kinds), { position, heading: towardsRoad + turn, options, lamp, isBehindBarrier });
  }

  // Returns the position for a prop beside a sample, or undefined if there is no room. Behind the barrier, the position is also reserved.
  #reserveStand(sample, across, isBehindBarrier) {
    const positionOnVerge = this.line.beside(sample, across, 0.05);
    const [x, , z] = positionOnVerge;
    if (this.#isKeptFree({ x, z, turn: 0, width: 4, depth: 4 })) return undefined;
    if (!isBehindBarrier) return positionOnVerge;
    const isReserved = this.#occupyIfFree({ x, z, turn: 0, width: 2.5, depth: 2.5 });
    return isReserved ? [x, this.ground.surface(x, z), z] : undefined;
  }

  // Adds one of the props of #placeStands, as a loose object if it can be one. `lamp` is where the light falls if the prop is a lamp.
  #addStand(random, kind, { position, heading, options, lamp, isBehindBarrier }) {
    const hasMovingPart = kind in bases;
    const isLoose = !isBehindBarrier && kind in looseKindOfProp;
    if (kind === 'lamp') this.lamps.push(lamp);
    if (isLoose) {
      // The moving part of a desert lamp is its bulb. Other loose objects have no such part.
      const light = hasMovingPart ? this.#pathOfNextMovingPart(kind) : undefined;
      this.loose.push({ kind: looseKindOfProp[kind], position, turn: heading, light });
    } else {
      const foot = kind === 'board' ? this.#raisedToBarrier(position) : position;
      this.#addProp(kind, makePropMesh(kind, random, options).placedAt(foot, heading), foot, heading);
    }
    if (hasMovingPart) this.moving.push({ kind, position, heading, size: 1, options, lamp });
  }

  // Returns the position of a billboard, raised to the ground at the barrier if it is lower. Otherwise, the barrier would hide the lower part of
  // the poster.
  #raisedToBarrier([x, y, z]) {
    const { sample, across } = this.line.nearest([x, y, z]);
    return [x, Math.max(y, this.#heightAtBarrier(sample, across < 0 ? 'left' : 'right')), z];
  }

  // Returns the path of the object that moving.mjs will make for the next base of a kind. It numbers the objects of each kind.
  // Call this before the base is added to `moving`.
  #pathOfNextMovingPart(kind) {
    const number = this.moving.filter((base) => base.kind === kind).length;
    return `/Moving/${kind}_${number}`;
  }

  // Fills an area with buildings or props in an uneven grid. If there is no room for one, it is left out.
  //   every   metres between two grid lines
  //   chance  probability from 0 to 1 that a point of the grid gets a building or prop
  //   isFar   see makeTowerMesh() in buildings.mjs
  //   floors  lowest and highest number of floors, for buildings
  #fillArea({ area: [west, south, east, north], kinds, every, isFar = false, chance = 1, floors }, random) {
    for (let gridX = west; gridX < east; gridX += every)
      for (let gridZ = south; gridZ < north; gridZ += every) {
        const kind = random.pick(kinds);
        const x = gridX + random.between(-0.3, 0.3) * every;
        const z = gridZ + random.between(-0.3, 0.3) * every;
        const turn = Math.round(random.between(-8, 8)) + 90 * random.integer(0, 3); // about parallel to the grid
        if (random.chance(chance)) this.#placeInArea(kind, { x, z, turn }, { isFar, floors }, random);
      }
  }

  // Places one of the buildings or props of #fillArea, if there is room.
  #placeInArea(kind, { x, z, turn }, { isFar, floors }, random) {
    const propSize = { width: [3, 3], depth: [3, 3] }; // ranges, like those of buildings
    const isBuilding = kind in buildings;
    const sizeRanges = isBuilding ? buildings[kind] : propSize;
    const width = random.between(...sizeRanges.width);
    const depth = random.between(...sizeRanges.depth);
    const footprint = { x, z, turn, width, depth };
    const margin = isBuilding ? 3 : 0.5;
    if (!this.#occupyIfFree(footprint, margin)) return;

    const groundHeight = this.ground.surface(x, z);
    if (isBuilding) {
      const floorCount = floors ? random.integer(...floors) : undefined; // if undefined, the building chooses it
      const mesh = buildings[kind].makeMesh(random, { width, depth, isFar, floors: floorCount });
      this.#addBuilding(footprint, mesh, groundHeight);
    } else {
      const position = [x, groundHeight, z];
      this.#addProp(kind, makePropMesh(kind, random).placedAt(position, turn), position, turn);
    }
  }

  // ---- Buildings ----

  // Adds a building. addBuildingsAndProps() puts it into its target mesh at the end.
  #addBuilding(footprint, mesh, groundHeight) {
    const { x, z, turn } = footprint;
    const height = Math.max(...mesh.polygons.flatMap(({ points }) => points.map((point) => point[1])));
    this.#buildings.push({
      footprint,
      opaqueTop: groundHeight + height * 0.5, // the building hides others up to here; many buildings are narrower further up
      mesh: mesh.placedAt([x, groundHeight, z], turn),
      targetMesh: this.meshAt(x, z),
    });
  }

  // Returns the mesh of a building without the details that can't be seen from the road.
  #withoutHiddenDetails(building) {
    const { polygons } = building.mesh;
    const visible = new Mesh();
    visible.polygons.push(...polygons.filter(({ isDetail }) => !isDetail));
    for (const details of groupsOfDetails(polygons)) {
      const isVisible = this.#isGroupSeenFromRoad(details, building);
      if (isVisible) visible.polygons.push(...details);
    }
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
      const isHidden = () => otherBuildings.some(({ footprint, opaqueTop }) => footprintBlocksView(footprint, opaqueTop, point, camera));
      if (facesCamera && !isHidden()) return true;
    }
    return false;
  }

  // ---- Props ----

  // Adds a prop, unless it reaches into an area that has to stay free, or into something that it has to avoid. Throws an error if the prop
  // stands in the road or floats above the ground.
  #addProp(kind, mesh, position, turn) {
    const points = mesh.polygons.flatMap((polygon) => polygon.points);
    if (this.#isKeptFree(footprintAround(points))) return;
    if (kind in kindsToAvoid && !this.#occupyAsWideProp(kind, footprintOfProp(points, position, turn))) return;

    const [x, , z] = position;
    const radius = Math.max(...points.map((point) => Math.hypot(point[0] - x, point[2] - z)));
    const { sample, distance } = this.line.nearest([x, 0, z]);
    const mayReachOverRoad = radius > distance - sample.half;
    if (mayReachOverRoad) this.#checkRoadIsFree(kind, points, position);

    const parts = footprintsAtBumperHeight(mesh, position, turn);
    const mayReachOverBarrier = distance - radius < sample.half + this.#widestVerge;
    if (mayReachOverBarrier && !softKinds.has(kind)) this.#addCollisionBoxes(parts, position, turn);
    if (rockKinds.has(kind)) this.#rocks.push(...parts.map((footprint) => ({ ...footprint, kind })));
    if (!kindsThatMayOverlap.has(kind)) this.#solidProps.push({ kind, position, parts });
    if (kind === 'board') this.boards.push({ place: position, turn });
    const meshOnLand = kind === 'mesa' ? this.#withFootOnLand(mesh) : mesh;
    this.#addPropMesh(kind, meshOnLand, position);
  }

  // Adds the mesh of a prop to the scenery. Small rocks and cacti are only collected, and #addSmallRocksAndCacti() adds them later.
  #addPropMesh(kind, mesh, position) {
    const [x, , z] = position;
    this.#checkFootIsInGround(kind, mesh, position);
    if (kind === 'cactus') this.#cacti.push({ mesh, position });
    else if (smallRockKinds.has(kind)) this.#smallRocks.push({ mesh, position });
    else this.meshAt(x, z).append(mesh);
  }

  // Remembers where a wide prop stands, so that later props can avoid it. Returns false if the prop itself would stand in something that it
  // has to avoid.
  #occupyAsWideProp(kind, footprint) {
    const buildings = this.#buildings.map((building) => ({ kind: 'building', footprint: building.footprint }));
    const obstacles = [...buildings, ...this.#wideProps].filter((other) => kindsToAvoid[kind].includes(other.kind));
    if (obstacles.some((other) => footprintsOverlap(footprint, other.footprint, 0))) return false;
    this.#wideProps.push({ kind, footprint });
    return true;
  }

  // Returns the mesh of a mountain with a foot that follows the slope of the land. On a steep hill, one side of it would float otherwise.
  #withFootOnLand(mesh) {
    const depth = 4; // metres from the land down to the foot
    const footHeight = Math.min(...mesh.polygons.flatMap(({ points }) => points.map((point) => point[1])));
    const isFoot = (y) => y < footHeight + 0.01;
    return mesh.transformed(([x, y, z]) => [x, isFoot(y) ? Math.min(y, this.ground.surface(x, z) - depth) : y, z]);
  }

  // Adds all small rocks and cacti that have been placed. Leaves out those in a rock, because only a corner of them would be visible.
  // Call this when all rocks have been placed.
  #addSmallRocksAndCacti() {
    const largeRocks = this.#rocks.filter(({ kind }) => !smallRockKinds.has(kind));
    const addIfOutside = ({ mesh, position: [x, , z] }, rocks, size) => {
      const footprint = { x, z, turn: 0, width: size, depth: size };
      const isInRock = rocks.some((rock) => footprintsOverlap(footprint, rock, 0));
      if (!isInRock) this.meshAt(x, z).append(mesh);
    };
    for (const smallRock of this.#smallRocks) addIfOutside(smallRock, largeRocks, 0.1); // its edge may touch a large rock
    for (const cactus of this.#cacti) addIfOutside(cactus, this.#rocks, 2);
  }

  // Throws an error if a point of a prop is on the road, but not so high that cars pass below it.
  #checkRoadIsFree(kind, points, position) {
    for (const point of points) {
      const { sample, distance } = this.line.nearest(point);
      const aboveRoad = point[1] - sample.at[1];
      const isInTheWay = distance < sample.half && aboveRoad > 0.3 && aboveRoad < freeHeight;
      if (!isInTheWay) continue;
      throw new Error(`${nameInErrors(kind, position)} stands in the road, ${Math.round(sample.s)} m after its first corner`);
    }
  }

  // Throws an error if the foot of a prop ends above the ground. This happens on slopes.
  #checkFootIsInGround(kind, mesh, position) {
    const points = mesh.polygons.flatMap((polygon) => polygon.points);
    const lowest = points.reduce((height, [, y]) => Math.min(height, y), Infinity);
    const hangsInTheAir = lowest > position[1] + 1; // like a balloon
    if (hangsInTheAir) return;
    for (const [x, y, z] of points) {
      const isFoot = y < lowest + 0.3;
      if (!isFoot || this.ground.isWater(x, z, 1)) continue;
      const gap = y - this.#visibleGroundAt(x, z);
      if (gap > 0.1) throw new Error(`${nameInErrors(kind, position)} ends ${gap.toFixed(1)} m above the ground`);
    }
  }

  // Returns the height of the ground as players see it. Near the road, this is the road with its verges, which hide the land.
  #visibleGroundAt(x, z) {
    const land = this.ground.surface(x, z);
    const { sample, distance, across } = this.line.nearest([x, 0, z]);
    const { reach } = this.sideAt(sample.index, across < 0 ? 'left' : 'right');
    if (distance > reach) return land;
    const [, verge] = this.line.beside(sample, across);
    return Math.max(land, verge);
  }

  // Throws an error if two solid things stand in each other. This compares their parts at the height of a car's bumper.
  #checkNothingOverlaps() {
    const margin = -0.1; // metres; things may touch
    const areOverlapping = (a, b) => a.parts.some((partOfA) => b.parts.some((partOfB) => footprintsOverlap(partOfA, partOfB, margin)));

    const buildings = this.#buildings.map(({ footprint }) => {
      const { x, z } = footprint;
      return { kind: 'building', position: [x, 0, z], parts: [footprint] };
    });
    const things = [...buildings, ...this.#solidProps];
    things.forEach((thing, i) => {
      const obstacle = things.slice(0, i).find((other) => areOverlapping(other, thing));
      if (!obstacle) return;
      throw new Error(`${nameInErrors(thing.kind, thing.position)} stands in ${nameInErrors(obstacle.kind, obstacle.position)}`);
    });
  }

  // Adds a collision box for each part of a prop that cars can hit without driving through the barrier.
  #addCollisionBoxes(parts, position, turn) {
    const boxHeight = 4; // more than a car needs, because the camera collides with the boxes, too
    for (const { x, z, width, depth } of parts) {
      const foot = [x, position[1], z];
      const { sample, distance, across } = this.line.nearest(foot);
      const toEdge = Math.min(width, depth) / 2; // the middle of a wide part can be behind the barrier, and its edge in front
      const barrierDistance = sample.half + this.sideAt(sample.index, across < 0 ? 'left' : 'right').width;
      const isBehindBarrier = distance - toEdge > barrierDistance;
      if (isBehindBarrier) continue;
      const middle = add(foot, [0, boxHeight / 2 - 0.3, 0]); // the box begins a little below the ground
      this.posts.push({ place: middle, turn, size: [Math.max(width, 0.2), boxHeight, Math.max(depth, 0.2)] });
    }
  }

  // ---- Room on the ground ----

  #isKeptFree(footprint) {
    return this.keptFree.some((other) => footprintsOverlap(footprint, other, 0));
  }

  // Reserves a footprint if it is on dry land, behind the barriers of the road, and `margin` metres away from everything else.
  // Returns true if it was reserved.
  #occupyIfFree(footprint, margin = 0.1) {
    const isInWater = footprintCorners(footprint, 0).some(([x, z]) => this.ground.isWater(x, z, 1.5));
    if (isInWater || this.#isOnRoad(footprint)) return false;
    const isOccupied = this.#occupied.some((other) => footprintsOverlap(footprint, other, margin));
    if (isOccupied) return false;
    this.#occupied.push(footprint);
    return true;
  }

  // Returns true if a footprint covers a part of the road, or of what runs along it. The strip behind the barrier counts, too.
  #isOnRoad({ x, z, turn, width, depth }) {
    const maxDistance = 40; // metres; parts of the road that are further away aren't checked
    return this.line.samples.some((sample) => {
      // The middle of the road in coordinates of the footprint, and its distance from the nearest side of the footprint
      const [offsetX, , offsetZ] = yaw([sample.at[0] - x, 0, sample.at[2] - z], -turn);
      const outsideX = Math.max(0, Math.abs(offsetX) - width / 2);
      const outsideZ = Math.max(0, Math.abs(offsetZ) - depth / 2);
      const distance = Math.hypot(outsideX, outsideZ);
      if (distance > maxDistance) return false;

      const across = (x - sample.at[0]) * sample.right[0] + (z - sample.at[2]) * sample.right[2];
      const { reach } = this.sideAt(sample.index, across < 0 ? 'left' : 'right');
      return distance < reach - 0.3;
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

// Returns what error messages call a prop or a building, such as "the crane at [25, 60]".
const nameInErrors = (kind, [x, , z]) => `the ${kind} at [${Math.round(x)}, ${Math.round(z)}]`;

// Returns the mesh of a prop, a landmark, or the base of a moving object.
function makePropMesh(kind, random, options) {
  if (!props[kind]) throw new Error(`there is no "${kind}"`);
  return props[kind](random, options);
}

// Throws an error if a prop or a building has a hole. This examines one of each kind.
export function checkPropsAndBuildings() {
  for (const kind of Object.keys(props)) checkForHoles(`the ${kind}`, makePropMesh(kind, new Random(kind)));
  for (const [kind, { width: [width], depth: [depth], makeMesh }] of Object.entries(buildings))
    checkForHoles(`the ${kind}`, makeMesh(new Random(kind), { width, depth }));
}

// Returns the footprint that contains all points, with its sides along the axes.
const footprintAround = (points) => toFootprint(extentOf(points), [0, 0, 0], 0);

// Returns the footprint of a prop at a position. Its sides are parallel to those of the prop.
function footprintOfProp(points, position, turn) {
  const pointsFromMiddle = points.map((point) => yaw(sub(point, position), -turn));
  return toFootprint(extentOf(pointsFromMiddle), position, turn);
}

// Returns the footprint of a prop, or of a part of it. The first argument says how far it extends from the middle of the prop.
function toFootprint({ x: [left, right], z: [back, front] }, position, turn) {
  const [x, , z] = add(yaw([(left + right) / 2, 0, (back + front) / 2], turn), position);
  return { x, z, turn, width: right - left, depth: front - back };
}

// ---- Parts that cars can hit ----

// Returns the footprints of the separate parts of a prop at the height of a car's bumper.
function footprintsAtBumperHeight(mesh, position, turn) {
  return partsAtBumperHeight(mesh, position, turn).map((part) => toFootprint(part, position, turn));
}

// Returns the separate parts of a prop at the height of a car's bumper, such as the posts of a billboard.
// Each is { x: [left, right], z: [back, front] }, in metres from the middle of the prop.
function partsAtBumperHeight(mesh, position, turn) {
  const [lowest, highest] = bumperHeights;
  let parts = [];
  for (const { points } of mesh.polygons) {
    const pointsFromMiddle = points.map((point) => yaw(sub(point, position), -turn));
    const pointsAtBumper = cornersBetweenHeights(pointsFromMiddle, lowest, highest);
    if (!pointsAtBumper.length) continue;
    const newPart = extentOf(pointsAtBumper);

    // Join the new part with all parts that are close to it.
    const isCloseToNewPart = (other) => areRangesClose(newPart.x, other.x) && areRangesClose(newPart.z, other.z);
    const partsToJoin = [newPart, ...parts.filter(isCloseToNewPart)];
    const joinedPart = { x: rangeOf(partsToJoin.flatMap(({ x }) => x)), z: rangeOf(partsToJoin.flatMap(({ z }) => z)) };
    parts = [...parts.filter((other) => !isCloseToNewPart(other)), joinedPart];
  }
  return parts;
}

const rangeOf = (values) => [Math.min(...values), Math.max(...values)];
const extentOf = (points) => ({ x: rangeOf(points.map(([x]) => x)), z: rangeOf(points.map(([, , z]) => z)) });
const areRangesClose = ([lowA, highA], [lowB, highB]) => lowA < highB + maxGapInPost && highA > lowB - maxGapInPost;

// Returns the corners of the part of a polygon that lies between two heights.
function cornersBetweenHeights(points, low, high) {
  const corners = points.filter(([, y]) => y >= low && y <= high);
  points.forEach((start, i) => {
    const end = points[(i + 1) % points.length];
    for (const height of [low, high]) {
      const edgeCrossesHeight = (start[1] - height) * (end[1] - height) < 0;
      if (!edgeCrossesHeight) continue;
      const share = (height - start[1]) / (end[1] - start[1]);
      corners.push(add(start, scale(sub(end, start), share)));
    }
  });
  return corners;
}
