// Builds the railway of a track: open line, bridges over the road, a tunnel at each end, and its train.
//
// The second and the third track of each map have a railway if there is room for one. railwayRoute.mjs finds its line, railwayParts.mjs
// makes the shapes, and trainTimetable.mjs decides how fast the train drives and where it stops.
// `t` is a position on the railway: metres along its line.
import { add, yaw } from '../../lib/vector.mjs';
import { bridgeMesh, openLineMesh, railwayColours, stationMesh, tower, tunnelMesh, tunnelTop } from './railwayParts.mjs';
import { corridor, findRoute } from './railwayRoute.mjs';
import { trains } from './train.mjs';
import { carriageDistance, firstTarget, tracksWithTrain, trackWithStation } from './trainTimetable.mjs';
import { roundToThousandths } from './units.mjs';

const pieceLength = 14; // metres; the exact length of the pieces of open line depends on the distance between two bridges

export class Railway {
  #route; // see findRoute; undefined if the track has no railway

  constructor(line, source, sideAt, ground) {
    this.line = line;
    this.source = source;
    this.sideAt = sideAt;
    this.colours = railwayColours[source.race.map];
    this.hasStation = source.race.number === trackWithStation;
    if (!tracksWithTrain.includes(source.race.number)) return;
    this.#route = findRoute(line, source, ground);
    if (!this.#route) console.log(`content: ${source.name} has no place for a railway`);
  }

  // Returns the footprints that nothing else may stand on, see footprints.mjs.
  footprints() {
    if (!this.#route) return [];
    const { pointAt, begin, end, turn, platform } = this.#route;
    const footprintBetween = ([from, to], width) => {
      const [x, z] = pointAt((from + to) / 2);
      return { x, z, turn, width, depth: to - from };
    };
    const wholeLine = footprintBetween([begin, end], corridor * 2);
    if (!this.hasStation) return [wholeLine];
    return [wholeLine, footprintBetween(platform, corridor * 2 + 6)];
  }

  // Returns true if something at this point with this radius would be too close to the railway, or to the straight line beyond its ends.
  isNear(point, radius) {
    return Boolean(this.#route) && Math.abs(this.#route.across(point)) < radius + corridor;
  }

  // ---- Shapes ----

  // Adds the line, its bridges, tunnels and station to the meshes of the track.
  addShapes(meshes) {
    if (!this.#route) return;
    const [firstMouth, lastMouth] = this.#route.mouths;
    let openLineStart = firstMouth;
    for (const { start, end } of this.#findBridges()) {
      this.#addOpenLine(meshes, openLineStart, start);
      const size = { length: end - start, startDepth: this.#landDepthAt(start), endDepth: this.#landDepthAt(end) };
      this.#addPart(meshes, (start + end) / 2, bridgeMesh(this.colours, size));
      openLineStart = end;
    }
    this.#addOpenLine(meshes, openLineStart, lastMouth);

    const firstTunnel = tunnelMesh(this.colours, this.#visibleLengthOfTunnel(firstMouth, -1));
    const lastTunnel = tunnelMesh(this.colours, this.#visibleLengthOfTunnel(lastMouth, 1));
    this.#addPart(meshes, firstMouth, firstTunnel.placedAt([0, 0, 0], 180));
    this.#addPart(meshes, lastMouth, lastTunnel);
    if (this.hasStation) this.#addStation(meshes);
  }

  // Adds one of the shapes from railwayParts.mjs.
  #addPart(meshes, t, part) {
    const { pointAt, rails, turn } = this.#route;
    const [x, z] = pointAt(t);
    meshes.sceneryMeshAt(x, z).append(part.placedAt([x, rails, z], turn));
  }

  // Returns how far the land is below the rails.
  #landDepthAt(t) { return this.#route.rails - this.#route.heightAt(t); }

  // Returns where the bridges start and end, in their order along the railway.
  #findBridges() {
    const bridges = this.#route.crossings.map(({ t }) => ({ start: this.#findEndOfBridge(t, -1), end: this.#findEndOfBridge(t, 1) }));
    return bridges.sort((a, b) => a.start - b.start);
  }

  // Returns where a bridge ends. Its tower has to stand behind the barrier of the road, or cars would drive through it.
  // `crossing` is where the bridge crosses the middle of the road. `direction` is 1 or -1 along the railway.
  #findEndOfBridge(crossing, direction) {
    const step = 0.5; // metres
    let frontOfTower = crossing;
    while (!this.#isBehindBarrier(frontOfTower)) frontOfTower += direction * step;
    return frontOfTower + direction * (tower.middle + tower.halfLength);
  }

  // Returns true if a tower with its front at `t` would be behind the barrier of the road.
  #isBehindBarrier(t) {
    const { pointAt, turn } = this.#route;
    const [x, z] = pointAt(t);
    return [-tower.halfWidth, 0, tower.halfWidth].every((right) => {
      const pointOfFront = add([x, 0, z], yaw([right, 0, 0], turn));
      const { sample, distance, across } = this.line.nearest(pointOfFront);
      return distance > this.sideAt(sample.index, across < 0 ? 'left' : 'right').reach;
    });
  }

  #addOpenLine(meshes, from, to) {
    const count = Math.max(1, Math.round((to - from) / pieceLength));
    const length = (to - from) / count;
    for (let i = 0; i < count; i += 1) {
      const start = from + i * length;
      const middle = from + (i + 0.5) * length;
      const size = { length, startDepth: this.#landDepthAt(start), endDepth: this.#landDepthAt(start + length) };
      this.#addPart(meshes, middle, openLineMesh(this.colours, size));
    }
  }

  // Returns the length of a tunnel from its mouth to where the hill covers it, in metres. `outwards` is 1 or -1, the direction from the
  // mouth into the hill.
  #visibleLengthOfTunnel(mouth, outwards) {
    const cover = 1.5; // metres of land above the tunnel
    const maxLength = 170;
    const isVisibleAt = (metresFromMouth) => this.#landDepthAt(mouth + outwards * metresFromMouth) > -tunnelTop - cover;
    let length = 12;
    while (length < maxLength && isVisibleAt(length)) length += 6;
    return length;
  }

  #addStation(meshes) {
    const [begin, end] = this.#route.platform;
    const middle = (begin + end) / 2;
    const landDepthAt = (z) => this.#landDepthAt(middle + z); // `z` is measured from the middle of the platform
    this.#addPart(meshes, middle, stationMesh(this.colours, end - begin, landDepthAt));
  }

  // ---- Train ----

  // Returns the nodes for the race: the train and the waypoints that it drives along.
  trainNodes() {
    if (!this.#route) return [];
    const carriages = this.#carriageNodes();
    const waypoints = this.#route.waypoints.map((t, i) => ({ name: `Waypoint_${i}`, position: this.#positionAt(t) }));
    return [{
      name: 'Train',
      components: [{
        type: 'TrainMovement',
        movementSpeed: roundToThousandths(this.#route.speed),
        waypoints: waypoints.map(({ name }) => `Line/${name}`),
        trains: carriages.map(({ name }) => name),
      }],
      children: [...carriages, { name: 'Line', children: waypoints }],
    }];
  }

  #carriageNodes() {
    const { waypoints, turn } = this.#route;
    const { map } = this.source.race;
    const front = waypoints[firstTarget] - 1; // just before the waypoint that the train drives to first
    return trains[map].map((_, i) => ({
      name: `Car_${i}`,
      template: `${fileOfCarriage(map, i)}.json`,
      position: this.#positionAt(front - i * carriageDistance),
      rotation: [0, roundToThousandths(turn), 0],
    }));
  }

  #positionAt(t) {
    const [x, z] = this.#route.pointAt(t);
    return [x, this.#route.rails, z].map(roundToThousandths);
  }
}

// ---- Files of the trains ----

const fileOfCarriage = (map, i) => `tracks/train/${map}_${i}`;

// Writes the mesh and the template of each carriage. All tracks of a map share them.
export function writeTrains(write) {
  for (const [map, carriages] of Object.entries(trains))
    carriages.forEach((mesh, i) => {
      const file = fileOfCarriage(map, i);
      const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`]));
      write(`${file}.mesh`, mesh.toFile());
      write(`${file}.json`, JSON.stringify({ name: 'Car', components: [{ type: 'MeshView', mesh: `${file}.mesh`, materials }] }));
    });
}
