// Builds the railway of a track: open line, bridges over the road, a tunnel at each end, and its train.
//
// The second and the third track of each map have a railway if there is room for one. railwayRoute.mjs finds its line, railwayParts.mjs
// makes the shapes, and trainTimetable.mjs decides how fast the train drives and where it stops.
// `t` is a position on the railway: metres along its line.
import { bridge, openLine, railwayColours, station, tunnel, tunnelTop } from './railwayParts.mjs';
import { corridor, findRoute } from './railwayRoute.mjs';
import { trains } from './train.mjs';
import { carriageDistance, firstTarget, tracksWithTrain, trackWithStation } from './trainTimetable.mjs';
import { roundToThousandths } from './units.mjs';

const pieceLength = 14; // metres; the exact length of the pieces of open line depends on the distance between two bridges

export class Railway {
  #route; // see findRoute; undefined if the track has no railway

  constructor(line, source, sideAt, ground) {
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

  // Returns true if something at this point with this radius would be too close to the railway.
  isNear(point, radius) {
    return Boolean(this.#route) && Math.abs(this.#route.across(point)) < radius + corridor;
  }

  // ---- Shapes ----

  // Adds the shapes to the meshes of the track.
  build(meshes) {
    if (!this.#route) return;
    const [firstMouth, lastMouth] = this.#route.mouths;
    let openLineStart = firstMouth;
    for (const { start, end } of this.#bridges()) {
      this.#addOpenLine(meshes, openLineStart, start);
      this.#addPart(meshes, (start + end) / 2, bridge(this.colours, end - start, this.#landDepth(start), this.#landDepth(end)));
      openLineStart = end;
    }
    this.#addOpenLine(meshes, openLineStart, lastMouth);

    const firstTunnel = tunnel(this.colours, this.#visibleLengthOfTunnel(firstMouth, -1));
    const lastTunnel = tunnel(this.colours, this.#visibleLengthOfTunnel(lastMouth, 1));
    this.#addPart(meshes, firstMouth, firstTunnel.placedAt([0, 0, 0], 180));
    this.#addPart(meshes, lastMouth, lastTunnel);
    if (this.hasStation) this.#addStation(meshes);
  }

  // Adds one of the shapes from railwayParts.mjs.
  #addPart(meshes, t, part) {
    const { pointAt, rails, turn } = this.#route;
    const [x, z] = pointAt(t);
    meshes.sceneryAt(x, z).append(part.placedAt([x, rails, z], turn));
  }

  // Returns how far the land is below the rails.
  #landDepth(t) { return this.#route.rails - this.#route.heightAt(t); }

  // Returns where the bridges start and end, in their order along the railway.
  #bridges() {
    const bridges = this.#route.crossings.map(({ t, sample }) => {
      const halfLength = Math.max(this.sideAt(sample.index, 'left').reach, this.sideAt(sample.index, 'right').reach) + 2.5;
      return { start: t - halfLength, end: t + halfLength };
    });
    return bridges.sort((a, b) => a.start - b.start);
  }

  #addOpenLine(meshes, from, to) {
    const count = Math.max(1, Math.round((to - from) / pieceLength));
    const length = (to - from) / count;
    for (let i = 0; i < count; i += 1) {
      const start = from + i * length;
      const middle = from + (i + 0.5) * length;
      this.#addPart(meshes, middle, openLine(this.colours, length, this.#landDepth(start), this.#landDepth(start + length)));
    }
  }

  // Returns the length of a tunnel from its mouth to where the hill covers it, in metres. `outwards` is 1 or -1, the direction from the
  // mouth into the hill.
  #visibleLengthOfTunnel(mouth, outwards) {
    const cover = 1.5; // metres of land above the tunnel
    const maxLength = 170;
    let length = 12;
    while (this.#landDepth(mouth + outwards * length) > -tunnelTop - cover && length < maxLength) length += 6;
    return length;
  }

  #addStation(meshes) {
    const [begin, end] = this.#route.platform;
    const middle = (begin + end) / 2;
    this.#addPart(meshes, middle, station(this.colours, end - begin, (z) => this.#landDepth(middle + z)));
  }

  // ---- Train ----

  // Returns the nodes for the race: the train and the waypoints that it drives along.
  nodes() {
    if (!this.#route) return [];
    const { pointAt, rails, waypoints, turn, speed } = this.#route;
    const { map } = this.source.race;
    const positionAt = (t) => {
      const [x, z] = pointAt(t);
      return [x, rails, z].map(roundToThousandths);
    };
    const front = waypoints[firstTarget] - 1; // just before the waypoint that the train drives to first
    const carriages = trains[map].map((_, i) => ({
      name: `Car_${i}`,
      template: `${fileOfCarriage(map, i)}.json`,
      position: positionAt(front - i * carriageDistance),
      rotation: [0, roundToThousandths(turn), 0],
    }));
    const waypointNodes = waypoints.map((t, i) => ({ name: `Waypoint_${i}`, position: positionAt(t) }));
    return [{
      name: 'Train',
      components: [{
        type: 'TrainMovement',
        movementSpeed: roundToThousandths(speed),
        waypoints: waypointNodes.map(({ name }) => `Line/${name}`),
        trains: carriages.map(({ name }) => name),
      }],
      children: [...carriages, { name: 'Line', children: waypointNodes }],
    }];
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
