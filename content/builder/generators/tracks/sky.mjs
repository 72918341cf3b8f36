import { add, Random, scale } from '../../lib/vector.mjs';
import { JetPath } from './jetPath.mjs';
import { finishToStart, gridOf } from './grid.mjs';
import { trackPointCount } from './raceLayout.mjs';

// What flies over a track, and the weather beside it: the paths of jet, blimp and balloon as resources, and the objects
// of the race. Everything keeps clear of what stands on the track.

const cell = 8;      // m
const margin = 700;  // m around the road that are looked at

// The player's track points at which blimp and balloon set off, for each of their two ways, as the game has them.
const setOff = {
  CITY: [[[14, 4], [20, 68]], [[24, 16], [70, 38]], [[43, 95], [120, 63]], [[13, 42], [88, 58]]],
  DESERT: [[[40, 15], [80, 0]], [[0, 62], [2, 40]], [[0, 75], [54, 104]]],
};

const round = (value) => Math.round(value * 1000) / 1000;
const headingOf = ([x, , z]) => round((Math.atan2(x, z) * 180) / Math.PI);

// The highest point over each part of the land.
class Skyline {
  #tops = new Map();

  constructor(meshes, isNear) {
    for (const mesh of meshes)
      for (const { points } of mesh.polygons) {
        const [xs, ys, zs] = [0, 1, 2].map((axis) => points.map((point) => point[axis]));
        const [west, east, south, north, top] = [Math.min(...xs), Math.max(...xs), Math.min(...zs), Math.max(...zs), Math.max(...ys)];
        if (!isNear(west, south) && !isNear(east, north)) continue;
        for (let x = Math.floor(west / cell); x <= Math.floor(east / cell); x += 1)
          for (let z = Math.floor(south / cell); z <= Math.floor(north / cell); z += 1) {
            const key = `${x},${z}`;
            if (!(this.#tops.get(key) >= top)) this.#tops.set(key, top);
          }
      }
  }

  top([x, , z], radius = 0) {
    let most = 0;
    for (let i = Math.floor((x - radius) / cell); i <= Math.floor((x + radius) / cell); i += 1)
      for (let k = Math.floor((z - radius) / cell); k <= Math.floor((z + radius) / cell); k += 1) most = Math.max(most, this.#tops.get(`${i},${k}`) ?? 0);
    return most;
  }
  topAlong(from, to, radius) {
    const steps = Math.ceil(Math.hypot(to[0] - from[0], to[2] - from[2]) / cell) + 1;
    return Math.max(...Array.from({ length: steps + 1 }, (_, i) => this.top(from.map((value, axis) => value + ((to[axis] - value) * i) / steps), radius)));
  }
}

export class Sky {
  constructor(line, source, seen) {
    Object.assign(this, { line, source, random: new Random(`${source.seed} sky`), start: line.index(source.start) });
    const [xs, zs] = [0, 2].map((axis) => line.samples.map(({ at }) => at[axis]));
    const isNear = (x, z) => x > Math.min(...xs) - margin && x < Math.max(...xs) + margin && z > Math.min(...zs) - margin && z < Math.max(...zs) + margin;
    this.skyline = new Skyline([...seen].filter(([name]) => !/^(water|lights|night)/.test(name)).map(([, mesh]) => mesh), isNear);
  }

  #trackPoint(index) {
    const way = finishToStart + (index * (this.line.length - finishToStart)) / (trackPointCount(this.line) - 1);
    return this.line.sample(this.start + Math.round(way / this.line.step));
  }

  // ---- paths, as resources ----

  writePaths(write) {
    const { map, number } = this.source.race;
    const file = (folder, name) => `resources/DynamicObjects/${map}/${folder}/${name}_${number}.json`;
    write(file('JetReference', 'JetReferenceTrack'), JSON.stringify({ name: 'Path', children: new JetPath(this.line, gridOf(this.source, this.line), this.skyline, this.source).find().map((position, i) => ({ name: `Point_${i}`, position: position.map(round) })) }));
    const ways = setOff[map][number - 1] ?? [[10, 20], [40, 60]];
    write(file('BlimpReference', 'BlimpTrack'), JSON.stringify(this.#slots('BlimpSlotReference', 'blimp', ways.map(([point]) => this.#drift(point, { span: 150, room: 24, over: 14, rise: 0 })))));
    write(file('AirBallonReference', 'AirBallonTrack'), JSON.stringify(this.#slots('AirBallonSlotReference', 'airBallon', ways.map(([, point]) => this.#drift(point, { span: -90, room: 12, over: 8, rise: 20 })))));
  }

  #slots(type, name, ways) {
    const place = (which, i, position, rotation) => ({ name: `${which}_${i}`, position: position.map(round), rotation });
    return {
      name: 'Slots', components: [{ type, [`${name}StartPos`]: ways.map((_, i) => `Start_${i}`), [`${name}EndPos`]: ways.map((_, i) => `End_${i}`) }],
      children: ways.flatMap(({ from, to, heading }, i) => [place('Start', i, from, [0, heading, 0]), place('End', i, to, [0, heading, 0])]),
    };
  }

  // A way across what the player sees from a track point, over all that stands below it: near and low enough in the
  // picture, and where no house hides it.
  #drift(point, { span, room, over, rise }) {
    const { at, forward, right } = this.#trackPoint(point);
    const eye = add(at, [0, 3, 0]);
    let best;
    for (let ahead = 120; ahead <= 330; ahead += 30)
      for (const aside of [0, -50, 50, -100, 100]) {
        const middle = add(at, add(scale(forward, ahead), scale(right, aside)));
        const [from, to] = [-1, 1].map((side) => add(middle, scale(right, (side * span) / 2)));
        const height = Math.max(this.skyline.topAlong(from, to, room) + over, at[1] + 26);
        const steepness = (height + rise / 2 - eye[1]) / Math.hypot(ahead, aside);
        const cost = Math.max(0, steepness - 0.24) * 3 + ahead / 500 + Math.abs(aside) / ahead / 4 + (this.#sees(eye, [middle[0], height + rise / 2, middle[2]]) ? 0 : 1);
        if (!best || cost < best.cost) best = { cost, from: [from[0], height, from[2]], to: [to[0], height + rise, to[2]], heading: headingOf(right) };
      }
    return best;
  }
  #sees(eye, place) {
    return Array.from({ length: 20 }, (_, i) => (i + 1) / 22).every((way) => {
      const point = eye.map((value, axis) => value + (place[axis] - value) * way);
      return this.skyline.top(point) < point[1];
    });
  }

  // ---- objects of the race ----

  objects() {
    return [this.source.race.map === 'CITY' ? this.#fireworks() : this.#desertWeather()];
  }

  // Ahead of those who come to the end of a straight.
  #fireworks() {
    const places = Array.from({ length: 6 }, (_, i) => {
      const sample = this.line.sample(this.start + Math.round(((i + 0.6) * this.line.count) / 6));
      const place = add(sample.at, scale(sample.forward, 190));
      return { name: `Place_${i}`, position: [place[0], Math.max(this.skyline.top(place, 30), sample.at[1] + 20), place[2]].map(round) };
    });
    return { name: 'Fireworks', components: [{ type: 'CityVFX', fireWorks: places.map(({ name }) => name), fireWorksObj: 'tracks/effects/Fireworks.json' }], children: places };
  }

  #desertWeather() {
    const { number } = this.source.race;
    const storms = [0.2, 0.45, 0.7, 0.9].map((share, i) => {
      const sample = this.line.sample(this.start + Math.round(share * this.line.count));
      return { name: `Storm_${i}`, position: sample.at.map(round), rotation: [0, headingOf(sample.right), 0] };
    });
    const tornado = { name: 'Tornado', position: this.#openGround().map(round) };
    const slots = number <= 3 && { [`t${number}SandStorm`]: storms.map(({ name }) => name), [`t${number}Tornado`]: 'Tornado' };
    return {
      name: 'Weather', children: [...storms, tornado],
      components: [{ type: 'DesertVfx', SandStorm: 'tracks/effects/SandStorm.json', Tornado: 'tracks/effects/Tornado.json', amplitudeX: 16, amplitudeY: 9, omegaX: 0.31, omegaZ: 0.47, ...slots }],
    };
  }

  // The emptiest place that those on a straight have before them.
  #openGround() {
    let best;
    for (let i = 0; i < this.line.count; i += 6) {
      const { at, forward, right } = this.line.sample(i);
      for (const side of [-1, 1]) {
        const place = add(at, add(scale(forward, 150), scale(right, side * 40)));
        const { sample, distance } = this.line.nearest(place);
        const cost = (this.skyline.top(place, 30) - sample.at[1]) + Math.max(0, 60 - distance);
        if (!best || cost < best.cost) best = { cost, place: [place[0], sample.at[1] - 1, place[2]] };
      }
    }
    return best.place;
  }

  // Ahead of a place, and so far from every part of the road that nobody drives through the light.
  #besideRoads({ at, forward, right }) {
    const clear = 40; // m
    for (let ahead = 230; ahead > 0; ahead -= 30)
      for (const aside of [0, 60, -60, 120, -120]) {
        const place = add(at, add(scale(forward, ahead), scale(right, aside)));
        if (this.line.nearest(place).distance > clear) return place;
      }
    throw new Error('no place is free for a search light');
  }

  searchLights() {
    if (this.source.race.map !== 'CITY') return [];
    return [0.15, 0.4, 0.65, 0.88].map((share, i) => {
      const sample = this.line.sample(this.start + Math.round(share * this.line.count));
      const place = this.#besideRoads(sample);
      const lean = this.random.between(-150, -130); // it swings by 100 degrees, over the top
      return { name: `SearchLight_${i}`, template: 'tracks/searchLight.json', position: [place[0], this.skyline.top(place), place[2]].map(round), rotation: [round(lean), headingOf(sample.right), 0] };
    });
  }
}
