import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { carPitch, corridor, findRoute } from './railwayRoute.mjs';
import { trains } from './train.mjs';

// The railway of a track: viaducts and banks, bridges over the road, a station, tunnels at both ends, and its train. The
// pieces are shaped with the rails at height 0 and along z.

const looks = {
  CITY: { stone: '#D8C3B8', trim: '#F2E6DC', bank: '#6FB653', steel: '#1CA898', accent: '#FF6B2C' },
  DESERT: { stone: '#D9A374', trim: '#F0CDA0', bank: '#D8A868', steel: '#B8483C', accent: '#FFC93C' },
};
const gravel = colour('#8C8494'), sleeper = colour('#5E4A44'), rail = colour('#C8CCDC'), dark = colour('#10121E'), warm = colour('#FFE0A0'), navy = colour('#1E2547');
const bedHalf = 2.6;       // m
const bay = 14;            // m, of an arch with its pier
const lowBank = 4.5;       // m up to which the line stands on a bank
const tracksWithTrain = [2, 3];

export class Railway {
  constructor(line, source, sideAt, ground) {
    Object.assign(this, { source, sideAt, looks: Object.fromEntries(Object.entries(looks[source.race.map]).map(([name, hex]) => [name, colour(hex)])) });
    this.hasStation = source.race.number === 3;
    if (!tracksWithTrain.includes(source.race.number)) return;
    this.route = findRoute(line, source, ground);
    if (!this.route) console.log(`content: ${source.name} has no place for a railway`);
  }

  // What nothing else may stand on.
  spots() {
    if (!this.route) return [];
    const { pointAt, begin, end, turn, platform } = this.route;
    const spot = (from, to, width) => {
      const [x, z] = pointAt((from + to) / 2);
      return { x, z, turn, width, depth: to - from };
    };
    return [spot(begin, end, corridor * 2), ...(this.hasStation ? [spot(...platform, corridor * 2 + 6)] : [])];
  }

  isNear(place, radius) { return Boolean(this.route) && Math.abs(this.route.across(place)) < radius + corridor; }

  build(meshAt) {
    if (!this.route) return;
    const { crossings, mouths, rails, pointAt, turn } = this.route;
    const put = (t, mesh) => {
      const [x, z] = pointAt(t);
      meshAt(x, z).append(mesh.standing([x, rails, z], turn));
    };
    const bridges = crossings.map(({ t, sample }) => {
      const room = Math.max(...['left', 'right'].map((side) => this.sideAt(sample.index, side).reach)) + 2.5;
      return [t - room, t + room];
    }).sort((a, b) => a[0] - b[0]);
    let from = mouths[0];
    for (const [start, end] of [...bridges, [mouths[1], mouths[1]]]) {
      const bays = Math.max(1, Math.round((start - from) / bay));
      const length = (start - from) / bays;
      for (let i = 0; i < bays; i += 1) put(from + (i + 0.5) * length, this.#stretch(from + i * length, length));
      if (end > start) put((start + end) / 2, this.#bridge((end - start) / 2, this.#drop(start), this.#drop(end)));
      from = end;
    }
    put(mouths[0], this.#mouth(mouths[0], -1).standing([0, 0, 0], 180));
    put(mouths[1], this.#mouth(mouths[1], 1));
    if (this.hasStation) put((this.route.platform[0] + this.route.platform[1]) / 2, this.#station());
  }

  #drop(t) { return this.route.rails - this.route.heightAt(t); }

  #bed(length) {
    const mesh = new Mesh().box('building', gravel, [-bedHalf, -0.55, -length / 2], [bedHalf, -0.2, length / 2], { bottom: false });
    for (let z = -length / 2 + 0.7; z < length / 2; z += 1.4) mesh.face('building', sleeper, [-1.25, -0.17, z - 0.2], [-1.25, -0.17, z + 0.2], [1.25, -0.17, z + 0.2], [1.25, -0.17, z - 0.2]);
    for (const x of [-0.72, 0.72]) mesh.box('building', rail, [x - 0.06, -0.18, -length / 2], [x + 0.06, 0, length / 2], { bottom: false });
    return mesh;
  }

  // A piece of open line: a bank, or an arch between two half piers.
  #stretch(from, length) {
    const mesh = this.#bed(length);
    const { stone, trim, bank } = this.looks;
    const drops = [this.#drop(from), this.#drop(from + length)];
    const z = length / 2;
    if (Math.max(...drops) < lowBank) {
      const foot = (drop) => [bedHalf + Math.max(drop, 0.4) * 0.8 + 0.6, -Math.max(drop, 0.4) - 0.8];
      const [[x0, y0], [x1, y1]] = drops.map(foot);
      const side = new Mesh().face('building', bank, [x0, y0, -z], [bedHalf, -0.4, -z], [bedHalf, -0.4, z], [x1, y1, z]);
      return mesh.append(side.withMirror());
    }
    const [outside, pier, steps] = [bedHalf + 0.35, 1.1, 8];
    const [radius, crown, foot] = [z - pier, -1.5, -Math.max(...drops) - 2];
    const arch = Array.from({ length: steps + 1 }, (_, i) => {
      const angle = Math.PI * (i / steps);
      return [crown - radius + Math.sin(angle) * radius, -Math.cos(angle) * radius];
    });
    const side = new Mesh();
    arch.slice(1).forEach(([y, at], i) => {
      const [before, start] = arch[i];
      side.face('building', stone, [outside, before, start], [outside, -0.5, start], [outside, -0.5, at], [outside, y, at]);
      mesh.face('building', shade(stone, 0.72), [-outside, before, start], [outside, before, start], [outside, y, at], [-outside, y, at]);
    });
    for (const way of [-1, 1]) {
      const [inner, end] = [way * radius, way * z];
      const [low, high] = [Math.min(inner, end), Math.max(inner, end)];
      side.face('building', stone, [outside, foot, low], [outside, -0.5, low], [outside, -0.5, high], [outside, foot, high]);
      const springing = crown - radius;
      const wall = [[-outside, foot, inner], [-outside, springing, inner], [outside, springing, inner], [outside, foot, inner]];
      mesh.face('building', shade(stone, 0.84), ...(way > 0 ? wall : wall.reverse()));
    }
    side.box('building', trim, [outside - 0.35, -0.5, -z], [outside + 0.2, 0.55, z]);
    return mesh.append(side.withMirror());
  }

  // Steel trusses on two towers, with the road below.
  #bridge(half, ...drops) {
    const mesh = this.#bed(half * 2);
    const { steel, accent, stone, trim } = this.looks;
    const [x, high, low] = [bedHalf + 0.5, 4.9, -0.9];
    mesh.box('building', shade(steel, 0.6), [-bedHalf, low, -half], [bedHalf, -0.55, half], { top: false });
    const panels = Math.max(2, Math.round(half / 3) * 2);
    const at = (i) => -half + (i / panels) * half * 2;
    const side = new Mesh().box('building', steel, [x - 0.2, low, -half], [x + 0.2, 0.45, half]).beam('building', steel, [x, high, at(1)], [x, high, at(panels - 1)], 0.45);
    side.beam('building', steel, [x, 0.3, -half], [x, high, at(1)], 0.42).beam('building', steel, [x, 0.3, half], [x, high, at(panels - 1)], 0.42);
    for (let i = 1; i < panels; i += 1) {
      side.beam('building', shade(steel, 0.92), [x, 0.3, at(i)], [x, high, at(i)], 0.26);
      if (i < panels - 1) side.beam('building', shade(steel, 0.86), [x, i < panels / 2 ? high : 0.3, at(i)], [x, i < panels / 2 ? 0.3 : high, at(i + 1)], 0.24);
    }
    for (let z = -half * 0.55, i = 0; z < half * 0.55; z += 1.2, i += 1) side.face('building', i % 2 ? accent : navy, [x + 0.23, low + 0.05, z], [x + 0.23, low + 0.55, z + 0.4], [x + 0.23, low + 0.55, z + 1.6], [x + 0.23, low + 0.05, z + 1.2]);
    side.box('light', accent, [x + 0.2, 0.25, -half * 0.9], [x + 0.26, 0.37, half * 0.9]);
    mesh.append(side.withMirror());
    for (let i = 1; i < panels; i += 2) mesh.beam('building', steel, [-x, high, at(i)], [x, high, at(i)], 0.3);
    [-1, 1].forEach((way, i) => {
      const end = way * (half - 0.9);
      mesh.box('building', stone, [-x - 0.5, -drops[i] - 2.5, end - 1.3], [x + 0.5, low - 0.35, end + 1.3], { bottom: false });
      mesh.box('building', trim, [-x - 0.8, low - 0.35, end - 1.6], [x + 0.8, low, end + 1.6]);
    });
    return mesh;
  }

  // A tunnel that begins before the hill is high enough for one. It leads on along z.
  #mouth(t, outwards) {
    const { stone, trim } = this.looks;
    const [x, high, thick] = [3.2, 5.6, 1.1];
    let length = 12;
    while (this.#drop(t + outwards * length) > -high - 2.5 && length < 170) length += 6;
    const mesh = new Mesh();
    for (const side of [-1, 1]) mesh.box('building', stone, [Math.min(side * x, side * (x + thick)), -9, 0], [Math.max(side * x, side * (x + thick)), high, length], { bottom: false });
    mesh.box('building', stone, [-x - thick, high, 0], [x + thick, high + 1, length], { topColour: shade(stone, 1.05) }).box('building', trim, [-x - thick - 0.5, high + 0.9, -0.5], [x + thick + 0.5, high + 1.6, 0.9]);
    for (const side of [-1, 1]) mesh.box('building', trim, [side * (x + thick) - 0.5, -9, -0.5], [side * (x + thick) + 0.5, high + 0.9, 0.7], { bottom: false });
    return mesh.face('light', dark, [-x, -0.6, 1.4], [-x, high, 1.4], [x, high, 1.4], [x, -0.6, 1.4]);
  }

  #station() {
    const { platform: [from, to], rails } = this.route;
    const { stone, trim, steel } = this.looks;
    const half = (to - from) / 2;
    const [near, far, floor] = [1.75, 6, 0.95];
    const mesh = new Mesh().box('building', stone, [near, -0.9, -half], [far, floor, half], { topColour: trim });
    mesh.box('building', colour('#FFD84A'), [near, floor, -half], [near + 0.25, floor + 0.02, half], { bottom: false });
    for (let z = -half + 4; z < half; z += 12) {
      const drop = rails - this.route.heightAt((from + to) / 2 + z);
      mesh.box('building', shade(stone, 0.9), [4.4, -drop - 2, z - 0.6], [5.6, -0.9, z + 0.6], { bottom: false, top: false });
    }
    const roof = half * 0.7;
    for (let z = -roof + 1; z < roof; z += 6.5) mesh.beam('building', steel, [4.8, floor, z], [4.8, 4.7, z], 0.22).beam('building', steel, [4.8, 4.3, z], [2.4, 4.9, z], 0.16);
    mesh.face('building', steel, [1.9, 5.1, -roof], [1.9, 5.1, roof], [6.1, 4.6, roof], [6.1, 4.6, -roof]).face('building', shade(steel, 0.7), [6.1, 4.55, -roof], [6.1, 4.55, roof], [1.9, 5.05, roof], [1.9, 5.05, -roof]);
    mesh.box('light', warm, [3.2, 4.6, -roof + 1], [3.4, 4.7, roof - 1]).box('building', navy, [6, floor, -half], [6.12, 2.1, half]);
    for (let z = -roof + 4; z < roof; z += 10) mesh.box('building', colour('#B9764C'), [5.2, floor + 0.4, z], [5.8, floor + 0.5, z + 2.4]);
    return mesh;
  }

  // The train and the waypoints of its line, for the race.
  objects() {
    if (!this.route) return [];
    const { pointAt, rails, waypoints, turn, speed } = this.route;
    const round = (value) => Math.round(value * 1000) / 1000;
    const at = (t) => {
      const [x, z] = pointAt(t);
      return [x, rails, z].map(round);
    };
    const cars = trains[this.source.race.map].map((_, i) => ({
      name: `Car_${i}`, template: `tracks/train/${this.source.race.map}_${i}.json`, position: at(waypoints[3] - 1 - i * carPitch), rotation: [0, round(turn), 0],
    }));
    const line = waypoints.map((t, i) => ({ name: `Waypoint_${i}`, position: at(t) }));
    return [{
      name: 'Train', components: [{
        type: 'TrainMovement', movementSpeed: round(speed), waypoints: line.map(({ name }) => `Line/${name}`), trains: cars.map(({ name }) => name),
      }],
      children: [...cars, { name: 'Line', children: line }],
    }];
  }
}

export function writeTrains(write) {
  for (const [map, cars] of Object.entries(trains))
    cars.forEach((mesh, i) => {
      const file = `tracks/train/${map}_${i}`;
      write(`${file}.mesh`, mesh.toFile());
      write(`${file}.json`, JSON.stringify({
        name: 'Car', components: [{ type: 'MeshView', mesh: `${file}.mesh`, materials: Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`])) }],
      }));
    });
}
