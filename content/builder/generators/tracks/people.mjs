import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, sub, yaw } from '../../lib/vector.mjs';
import { props } from './props.mjs';
import { vergeHeight, wallFriction } from './road.mjs';

// Where people are beside a track, and what for: the places of CharacterHandler, with benches and towels.

const [strolls, talks, doesAny, sunbathes, sits] = [0, 1, 2, 3, 4]; // CharacterHandler.characterType
const most = 25;          // places; the game leaves some of them empty
const groups = 16;        // along a lap
const atStart = [[12, 30], [25, 50], [45, 80]]; // m after the grid, where everybody looks before the race: a group each
const strollLength = 12;  // m
const [straight, calm] = [1 / 90, 1 / 55]; // bends that who walks straight on stays beside, and that nobody flies out of
const fromBarrier = 0.75; // m; who stays there is hardly seen from a car, so most stand further in
const fromRoad = 1.5;     // m

const degrees = (x, z) => (Math.atan2(x, z) * 180) / Math.PI;
const round = (value) => Math.round(value * 1000) / 1000;

// What a group does: who it is, as [metres along the road, towards the road, turn from looking at the road, type].
const scenes = {
  stroller: [[0, 0, 0, strolls]],
  couple: [[0, 0, 0, strolls], [0, 0.85, 0, strolls]],
  talk: [[-0.5, 0.2, 90, talks], [0.5, 0.25, -90, talks]],
  alone: [[0, 0, 0, doesAny]],
  bench: [[-0.45, -0.15, 0, sits], [0.45, -0.15, 0, sits]],
  reader: [[-0.45, -0.15, 0, sits]],
  beach: [[-1.9, 0.6, 0, sunbathes], [-0.4, 0.9, 0, sunbathes], [1.6, 0.5, 0, sunbathes]],
};
// Few together: there are only so many, and a street should never look deserted.
const usual = ['stroller', 'alone', 'stroller', 'talk', 'alone', 'reader', 'stroller', 'bench', 'couple'];

export function placePeople({ line, source, sideAt, posts, start, way }) {
  const random = new Random(`${source.seed} people`);
  const isAtSea = ([x, , z]) => source.water.some(([x0, z0, x1, z1]) => x > x0 - 40 && x < x1 + 40 && z > z0 - 40 && z < z1 + 40);
  const taken = [...posts];
  const isFree = ([x, , z]) => taken.every(({ place, size }) => Math.hypot(place[0] - x, place[2] - z) > Math.hypot(size[0], size[2]) / 2 + 0.45);
  const besideRoad = (index, side, fromEnd) => {
    const sample = line.sample(index), { rule, width } = sideAt(index, side < 0 ? 'left' : 'right');
    return line.beside(sample, side * (sample.half + width - fromEnd), vergeHeight(rule) + 0.01);
  };

  // Where a group finds room: the places of its people, or nothing.
  const settle = (index, side, scene) => {
    const sample = line.sample(index);
    const reach = Math.max(...scenes[scene].map(([, out]) => out));
    const { width } = sideAt(index, side < 0 ? 'left' : 'right');
    const gap = /bench|reader|beach/.test(scene) ? fromBarrier : Math.max(fromBarrier, Math.min(width * 0.5, width - fromRoad - reach));
    const along = scale(sample.forward, side), towards = scale(sample.right, -side);
    const steps = Math.round(strollLength / 2 / line.step);
    const places = scenes[scene].map(([ahead, out, turn, type]) => {
      const ends = type === strolls ? [-steps, steps].map((k) => besideRoad(index + k, side, gap + out)) : [];
      const foot = besideRoad(index, side, gap + out);
      return { at: ends.length ? scale(add(...ends), 0.5) : add(foot, scale(along, ahead)), ends, type, turn: degrees(towards[0], towards[2]) + turn };
    });
    const stands = places.flatMap(({ at, ends }) => [at, ...ends, ...(ends.length ? [0.25, 0.75].map((t) => add(scale(ends[0], 1 - t), scale(ends[1], t))) : [])]);
    if (!stands.every(isFree)) return undefined;
    taken.push(...stands.map((place) => ({ place, size: [2, 2, 2] })));
    return places;
  };

  // The first place in a stretch of the lap, on either side, that suits a group.
  const find = (from, to, scene) => {
    const first = random.pick([-1, 1]);
    for (let s = from; s < to; s += 6)
      for (const side of [first, -first]) {
        const index = start + way * Math.round(s / line.step);
        const { rule, width } = sideAt(index, side < 0 ? 'left' : 'right');
        const limit = scenes[scene][0][3] === strolls ? straight : calm;
        const isBeach = rule.verge === 'sand' && width >= 5 && isAtSea(besideRoad(index, side, fromBarrier));
        const isSafe = width >= 4 && rule.barrier !== 'tires' && [-4, 0, 4].every((k) => Math.abs(line.sample(index + k).curve) < limit);
        const places = (scene === 'beach' ? isBeach : isSafe) && settle(index, side, scene);
        if (places) return { scene, places };
      }
    return undefined;
  };

  const [slots, furniture] = [[], []];
  const stretches = Array.from({ length: groups }, (_, i) => [i + random.between(0.1, 0.5), i + 1.3].map((part) => (part * line.length) / groups));
  stretches[0][0] = atStart.at(-1)[1];
  for (const [from, to] of [...atStart, ...stretches]) {
    const found = slots.length < most && (find(from, to, 'beach') ?? find(from, to, random.pick(usual)));
    if (!found) continue;
    found.places.forEach(({ at, ends, type, turn }) => {
      const name = `Slot_${slots.length}`;
      const slot = {
        name, position: at.map(round), rotation: [0, ends.length ? 0 : round(turn), 0], components: [{ type: 'CharacterHandler', characterType: type }],
        children: ends.map((end, i) => ({ name: `End_${i}`, position: sub(end, at).map(round) })),
      };
      if (type === sunbathes) slots.unshift(slot); // the first ones are most often taken
      else slots.push(slot);
      if (type === sunbathes) furniture.push({ template: 'tracks/towel.json', name: `Towel_${furniture.length}`, position: at.map(round), rotation: [0, round(turn), 0] });
    });
    const [sitter] = found.places;
    if (sitter.type === sits) {
      const middle = add(sitter.at, yaw([-0.45, 0, 0], sitter.turn));
      furniture.push({ template: 'tracks/bench.json', name: `Bench_${furniture.length}`, position: middle.map(round), rotation: [0, round(sitter.turn), 0] });
    }
  }
  return { name: 'Characters', children: [{ name: 'Slots', children: slots }, { name: 'Furniture', children: furniture }] };
}

// What they sit and lie on, in the frame of who does.
export function buildFurniture(write) {
  const bench = props.bench().moved([0, 0, -0.09]);
  const towel = new Mesh();
  const looks = ['#F7F2EA', '#1CC8B7'].map(colour);
  for (let i = 0; i < 8; i += 1) towel.face('building', looks[i % 2], [-0.42, 0.025, -0.95 + i * 0.25], [-0.42, 0.025, -0.7 + i * 0.25], [0.42, 0.025, -0.7 + i * 0.25], [0.42, 0.025, -0.95 + i * 0.25]);
  const view = (name) => ({ type: 'MeshView', mesh: `tracks/${name}.mesh`, materials: { building: 'tracks/materials/building.json' }, isStatic: true });
  write('tracks/bench.mesh', bench.toFile());
  write('tracks/bench.json', JSON.stringify({
    name: 'Bench', tag: 'Walls', layer: 'WallCollider', components: [view('bench'), { type: 'BoxCollider', centre: [0, 0.45, -0.36], size: [2, 0.9, 0.1], friction: wallFriction }],
  }));
  write('tracks/towel.mesh', towel.toFile());
  write('tracks/towel.json', JSON.stringify({ name: 'Towel', components: [{ ...view('towel'), castsShadows: false }] }));
}
