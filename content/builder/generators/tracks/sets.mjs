import { circle, Mesh } from '../../lib/mesh.mjs';
import { colour, Random } from '../../lib/vector.mjs';
import { RaceLayout } from './raceLayout.mjs';

// What the races on a track add to it, by the number of the race's track: what its drivers go by (see raceLayout.mjs),
// and things beside the road.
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

// The same line for each slot, so far.
const slots = 6;

function racePoints(layout) {
  const points = layout.trackPoints();
  return {
    name: 'Points',
    components: [{
      type: 'TrackDataStorage',
      trackpointsSlot: Array.from({ length: slots }, (_, slot) => ({ slotGO: `Slot_${slot + 1}`, trackpoints: points.map(({ name }) => `Slot_${slot + 1}/${name}`) })),
    }],
    children: Array.from({ length: slots }, (_, slot) => ({ name: `Slot_${slot + 1}`, children: points })),
  };
}

function trackSet(layout, sideAt, cars) {
  return {
    name: `Track_${layout.number}_Set`,
    components: [{
      type: 'TrackSet', forwardCircuit: 'ForwardCircuit', backwardCircuit: 'BackwardCircuit', botCircuit: 'BotCircuit',
      staticTrafficVehicleSet: 'ParkedCars', characterSet: 'Characters', characterSlots: ['Characters/Slots'],
    }],
    children: [...layout.circuits(), layout.parkedCars(sideAt, cars), layout.characters(sideAt)],
  };
}

// Gives the checkpoints of all races, which belong to the map.
export function buildSets(source, line, sideAt, folder, write) {
  const degrees = (radians) => Math.round((radians * 180000) / Math.PI) / 1000;
  const layouts = Array.from({ length: source.raceTracks }, (_, i) => new RaceLayout(source, line, i + 1));
  const complaints = layouts.flatMap((layout) => layout.complaints().map((sentence) => `race ${layout.number}: ${sentence}`));
  if (complaints.length) throw new Error(`${source.name}: ${complaints.join('; ')}`);
  for (const layout of layouts) {
    const { number, start } = layout;
    write(`${folder}/sets/traffic_${number}.json`, JSON.stringify(trackSet(layout, sideAt, source.parkedCars)));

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
      children: [racePoints(layout)],
    }));
  }
  return layouts.map((layout) => layout.checkPoints());
}
