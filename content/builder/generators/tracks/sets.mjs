import { circle, Mesh } from '../../lib/mesh.mjs';
import { colour, Random } from '../../lib/vector.mjs';

// What the races on a track add to it, by the number of the race's track: the lanes of the traffic, and things beside
// the road. Even numbers go the other way round.
const lane = 3.4;        // m from the middle of the road
const teal = colour('#1CC8B7'), orange = colour('#FF6B2C'), white = colour('#F4EFE6');

// Blown up, over the whole road.
function arch(width, look) {
  const mesh = new Mesh();
  const steps = 11;
  const rings = Array.from({ length: steps + 1 }, (_, i) => {
    const angle = (Math.PI * i) / steps;
    return circle(1, 7).map(([across, , z]) => [-Math.cos(angle) * (width / 2 + 1 + across), Math.sin(angle) * (7.4 + across) - 0.2, z]);
  });
  for (let i = 0; i < steps; i += 1)
    for (let k = 0; k < 7; k += 1) mesh.face('building', i % 2 ? look : white, rings[i][(k + 1) % 7], rings[i + 1][(k + 1) % 7], rings[i + 1][k], rings[i][k]);
  return mesh;
}

function cone() {
  const mesh = new Mesh().box('building', orange, [-0.3, 0, -0.3], [0.3, 0.06, 0.3], { bottom: false });
  const radius = (y) => 0.22 - y * 0.2;
  for (const [from, to, look] of [[0.06, 0.35, orange], [0.35, 0.6, white], [0.6, 0.9, orange]])
    mesh.loft('building', look, [circle(radius(from), 7, from), circle(radius(to), 7, to)]);
  return mesh;
}

// The points that a race is followed by: more than 60 a lap, the last one at the finish line, each facing the next.
const slots = 6; // the same line for each, so far

function racePoints(line, start, way, round, degrees) {
  const count = Math.max(66, Math.round(line.length / 20));
  const points = Array.from({ length: count }, (_, i) => {
    const sample = line.sample(start + way * Math.round((i * line.count) / count));
    const [x, , z] = sample.forward;
    return { name: `TrackPoint_${i}`, position: sample.at.map(round), rotation: [0, degrees(Math.atan2(x * way, z * way)), 0] };
  });
  return {
    name: 'Points',
    components: [{
      type: 'TrackDataStorage',
      trackpointsSlot: Array.from({ length: slots }, (_, slot) => ({ slotGO: `Slot_${slot + 1}`, trackpoints: points.map(({ name }) => `Slot_${slot + 1}/${name}`) })),
    }],
    children: Array.from({ length: slots }, (_, slot) => ({ name: `Slot_${slot + 1}`, children: points })),
  };
}

export function buildSets(source, line, folder, write) {
  const round = (value) => Math.round(value * 1000) / 1000;
  const degrees = (radians) => round((radians * 180) / Math.PI);
  for (let number = 1; number <= source.raceTracks; number += 1) {
    const way = number % 2 ? 1 : -1;
    const start = line.index(source.start) + Math.round(((number - 1) * line.count) / source.raceTracks);
    const places = (name, across) => {
      const count = Math.round(line.length / 24);
      return { name, children: Array.from({ length: count }, (_, i) => {
        const sample = line.sample(start + way * Math.round((i * line.count) / count));
        const [x, , z] = sample.forward;
        return { name: `WayPoint_${i}`, position: line.beside(sample, across * way).map(round), rotation: [0, degrees(Math.atan2(x * way, z * way)), 0] };
      }) };
    };
    write(`${folder}/sets/traffic_${number}.json`, JSON.stringify({
      name: `Track_${number}_Set`, children: [places('RacingLine', 0), places('RightLane', lane), places('LeftLane', -lane)],
    }));

    const random = new Random(`${source.seed} race ${number}`);
    const mesh = new Mesh();
    for (let s = 90; s < line.length - 60; s += 230) {
      const sample = line.sample(start + Math.round(s / line.step));
      const turn = degrees(Math.atan2(sample.forward[0], sample.forward[2]));
      if (Math.abs(sample.curve) < 0.004) mesh.append(arch(sample.half * 2 + 3, random.pick([teal, orange])).standing(sample.at, turn));
      for (let i = 1; i < 9; i += 1) {
        const beside = line.sample(sample.index + i * 2);
        for (const side of [-1, 1]) mesh.append(cone().standing(line.beside(beside, side * (beside.half + 1.6), 0.03), turn));
      }
    }
    write(`${folder}/sets/props_${number}.mesh`, mesh.toFile());
    write(`${folder}/sets/props_${number}.json`, JSON.stringify({
      name: `Track_${number}_Props`, components: [{ type: 'MeshView', mesh: `${folder}/sets/props_${number}.mesh`, isStatic: true, materials: { building: 'tracks/materials/building.json' } }],
      children: [racePoints(line, start, way, round, degrees)],
    }));
  }
}
