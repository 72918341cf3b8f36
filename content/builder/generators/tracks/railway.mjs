// Builds the railway of a track: open line, bridges over the road, a tunnel at each end, and its train.
//
// Only some tracks have one. railwayRoute.mjs finds its line, and railwayParts.mjs makes the shapes.
// `t` is a position on the railway: metres along its line.
import { bridge, openLine, railwayColours, station, tunnel, tunnelTop } from './railwayParts.mjs';
import { corridor, findRoute } from './railwayRoute.mjs';
import { trains } from './train.mjs';
import { carriageDistance, tracksWithTrain, trackWithStation } from './trainTimetable.mjs';

const pieceLength = 14; // metres; the exact length of the pieces of open line depends on the distance between two bridges

const roundToMillimetres = (value) => Math.round(value * 1000) / 1000;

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
    const footprintBetween = (from, to, width) => {
      const [x, z] = pointAt((from + to) / 2);
      return { x, z, turn, width, depth: to - from };
    };
    const wholeLine = footprintBetween(begin, end, corridor * 2);
    return this.hasStation ? [wholeLine, footprintBetween(...platform, corridor * 2 + 6)] : [wholeLine];
  }

  // Returns true if something at this point with this radius would be too close to the line.
  isNear(point, radius) {
    return Boolean(this.#route) && Math.abs(this.#route.across(point)) < radius + corridor;
  }

  // ---- Shapes ----

  // Adds the shapes. `meshAt(x, z)` returns the mesh that scenery at this position belongs to.
  build(meshAt) {
    if (!this.#route) return;
    const [firstMouth, lastMouth] = this.#route.mouths;
    let from = firstMouth;
    for (const { start, end } of this.#bridges()) {
      this.#addOpenLine(meshAt, from, start);
      this.#add(meshAt, (start + end) / 2, bridge(this.colours, end - start, this.#landDepth(start), this.#landDepth(end)));
      from = end;
    }
    this.#addOpenLine(meshAt, from, lastMouth);

    const firstTunnel = tunnel(this.colours, this.#visibleLengthOfTunnel(firstMouth, -1));
    const lastTunnel = tunnel(this.colours, this.#visibleLengthOfTunnel(lastMouth, 1));
    this.#add(meshAt, firstMouth, firstTunnel.standing([0, 0, 0], 180));
    this.#add(meshAt, lastMouth, lastTunnel);
    if (this.hasStation) this.#addStation(meshAt);
  }

  #add(meshAt, t, mesh) {
    const { pointAt, rails, turn } = this.#route;
    const [x, z] = pointAt(t);
    meshAt(x, z).append(mesh.standing([x, rails, z], turn));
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

  #addOpenLine(meshAt, from, to) {
    const count = Math.max(1, Math.round((to - from) / pieceLength));
    const length = (to - from) / count;
    for (let i = 0; i < count; i += 1) {
      const start = from + i * length;
      this.#add(meshAt, from + (i + 0.5) * length, openLine(this.colours, length, this.#landDepth(start), this.#landDepth(start + length)));
    }
  }

  // Returns how long a tunnel is until the hill covers it. `outwards` is 1 or -1, the direction from the mouth into the hill.
  #visibleLengthOfTunnel(mouth, outwards) {
    const cover = 1.5;
    const maxLength = 170;
    let length = 12;
    while (this.#landDepth(mouth + outwards * length) > -tunnelTop - cover && length < maxLength) length += 6;
    return length;
  }

  #addStation(meshAt) {
    const [begin, end] = this.#route.platform;
    const middle = (begin + end) / 2;
    this.#add(meshAt, middle, station(this.colours, end - begin, (z) => this.#landDepth(middle + z)));
  }

  // ---- Train ----

  // Returns the nodes for the race: the train and the waypoints that it drives along.
  nodes() {
    if (!this.#route) return [];
    const { pointAt, rails, waypoints, turn, speed } = this.#route;
    const { map } = this.source.race;
    const positionAt = (t) => {
      const [x, z] = pointAt(t);
      return [x, rails, z].map(roundToMillimetres);
    };
    const front = waypoints[3] - 1; // the train drives to waypoint 3 first
    const carriages = trains[map].map((_, i) => ({
      name: `Car_${i}`,
      template: `${fileOfCarriage(map, i)}.json`,
      position: positionAt(front - i * carriageDistance),
      rotation: [0, roundToMillimetres(turn), 0],
    }));
    const waypointNodes = waypoints.map((t, i) => ({ name: `Waypoint_${i}`, position: positionAt(t) }));
    return [{
      name: 'Train',
      components: [{
        type: 'TrainMovement',
        movementSpeed: roundToMillimetres(speed),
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
