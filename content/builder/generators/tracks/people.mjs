import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, sub } from '../../lib/vector.mjs';
import { props } from './props.mjs';
import { vergeHeight } from './road.mjs';

// Where people are beside a track, and what for: the places of CharacterHandler, with benches and towels.

const [strolls, talks, doesAny, sunbathes, sits] = [0, 1, 2, 3, 4]; // CharacterHandler.characterType
const most = 25;          // places; the game leaves some of them empty
const groups = 13;        // along a lap
const strollLength = 12;  // m
const [straight, calm] = [1 / 90, 1 / 55]; // bends that who walks straight on stays beside, and that nobody flies out of
const fromBarrier = 0.75; // m

const degrees = (x, z) => (Math.atan2(x, z) * 180) / Math.PI;
const round = (value) => Math.round(value * 1000) / 1000;

// What a group does: who it is, as [metres along the road, towards the road, turn from looking at the road, type].
const scenes = {
  stroller: [[0, 0, 0, strolls]],
  couple: [[0, 0, 0, strolls], [0, 0.85, 0, strolls]],
  talk: [[-0.5, 0.2, 90, talks], [0.5, 0.25, -90, talks]],
  threesome: [[-0.55, 0.1, 80, talks], [0.55, 0.1, -80, talks], [0, 1, 180, talks]],
  alone: [[0, 0, 0, doesAny]],
  bench: [[-0.45, -0.15, 0, sits], [0.45, -0.15, 0, sits]],
  beach: [[-1.9, 0.6, 0, sunbathes], [-0.4, 0.9, 0, sunbathes], [1.6, 0.5, 0, sunbathes]],
};
const usual = ['stroller', 'couple', 'talk', 'alone', 'bench', 'stroller', 'talk', 'threesome'];

export function placePeople({ line, source, sideAt, posts, start, way }) {
  const random = new Random(`${source.seed} people`);
  const isAtSea = ([x, , z]) => source.water.some(([x0, z0, x1, z1]) => x > x0 - 40 && x < x1 + 40 && z > z0 - 40 && z < z1 + 40);
  const isFree = ([x, , z]) => posts.every(({ place, size }) => Math.hypot(place[0] - x, place[2] - z) > Math.hypot(size[0], size[2]) / 2 + 0.45);
  const besideRoad = (index, side, fromEnd) => {
    const sample = line.sample(index), { rule, width } = sideAt(index, side < 0 ? 'left' : 'right');
    return line.beside(sample, side * (sample.half + width - fromEnd), vergeHeight(rule) + 0.01);
  };

  // Where a group finds room: the places of its people, or nothing.
  const settle = (index, side, scene) => {
    const sample = line.sample(index);
    const along = scale(sample.forward, side), towards = scale(sample.right, -side);
    const steps = Math.round(strollLength / 2 / line.step);
    const places = scenes[scene].map(([ahead, out, turn, type]) => {
      const ends = type === strolls ? [-steps, steps].map((k) => besideRoad(index + k, side, fromBarrier + out)) : [];
      const foot = besideRoad(index, side, fromBarrier + out);
      return { at: ends.length ? scale(add(...ends), 0.5) : add(foot, scale(along, ahead)), ends, type, turn: degrees(towards[0], towards[2]) + turn };
    });
    const stands = places.flatMap(({ at, ends }) => [at, ...ends, ...(ends.length ? [0.25, 0.75].map((t) => add(scale(ends[0], 1 - t), scale(ends[1], t))) : [])]);
    return stands.every(isFree) ? places : undefined;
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
  const stretch = line.length / groups;
  for (let group = 0; group < groups && slots.length < most; group += 1) {
    const from = (group + random.between(0.1, 0.5)) * stretch;
    const found = find(from, from + stretch, 'beach') ?? find(from, from + stretch, random.pick(usual));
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
    if (found.scene === 'bench') {
      const [first, second] = found.places;
      furniture.push({ template: 'tracks/bench.json', name: `Bench_${furniture.length}`, position: scale(add(first.at, second.at), 0.5).map(round), rotation: [0, round(first.turn), 0] });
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
    name: 'Bench', tag: 'Walls', layer: 'WallCollider', components: [view('bench'), { type: 'BoxCollider', centre: [0, 0.45, -0.36], size: [2, 0.9, 0.1], friction: 0.15 }],
  }));
  write('tracks/towel.mesh', towel.toFile());
  write('tracks/towel.json', JSON.stringify({ name: 'Towel', components: [{ ...view('towel'), castsShadows: false }] }));
}
