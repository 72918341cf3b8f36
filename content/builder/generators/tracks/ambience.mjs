import { add, dot, normalize, scale, sub } from '../../lib/vector.mjs';

// What is heard along a track: zones over a stretch of the road, each with the sounds of what lies beside it.

const stretch = 210;  // m of road; a sound in the middle is faint at both ends
const beside = 25;    // m to both sides
const nearWater = 70; // m

const sounds = {
  crowd: ['Conversation1', 'Conversation2', 'Conversation3'], sea: ['Beach1', 'Beach2', 'SeaGulls'], works: ['Construction1', 'Construction2'],
  park: ['Birds'], city: ['CityAmbience1', 'CityAmbience2'],
};
// By what grows or lies beside the road.
const ofVerges = {
  CITY: { grass: 'park', sand: 'sea', gravel: 'city', pavement: 'city', promenade: 'city', deck: 'city' },
  DESERT: { gravel: 'works', sand: 'park' },
};
const worksites = ['crane', 'towerCrane', 'silos', 'fuelStation', 'chimney'];

const round = (value) => Math.round(value * 1000) / 1000;

function isAtWater(source, [x, , z]) {
  return source.water.some(([x0, z0, x1, z1]) => Math.hypot(Math.max(x0 - x, 0, x - x1), Math.max(z0 - z, 0, z - z1)) < nearWater);
}

function themeOf(line, source, sideAt, index, samples) {
  const { landmarks = [] } = source;
  const isHere = ({ by }) => by && samples.includes(line.sample(line.index(by)));
  if (landmarks.some((landmark) => landmark.kind === 'grandstand' && isHere(landmark))) return 'crowd';
  if (source.loose?.includes('works') || landmarks.some((landmark) => worksites.includes(landmark.kind) && isHere(landmark))) return 'works';
  if (source.race.map === 'CITY' && isAtWater(source, line.sample(index).at)) return 'sea';
  return ofVerges[source.race.map][sideAt(index, 'left').rule.verge];
}

export function ambience(source, line, sideAt) {
  const count = Math.round(line.length / stretch);
  const children = [];
  for (let i = 0; i < count; i += 1) {
    const [from, to] = [i, i + 1].map((end) => Math.round((end * line.count) / count));
    const samples = Array.from({ length: to - from + 1 }, (_, k) => line.sample(from + k));
    const theme = themeOf(line, source, sideAt, Math.round((from + to) / 2), samples);
    if (!theme) continue;
    // A box along the way from one end to the other that holds all of the road.
    const way = normalize(sub(samples.at(-1).at, samples[0].at).map((part, axis) => (axis === 1 ? 0 : part)));
    const right = [way[2], 0, -way[0]];
    const [along, across, up] = [way, right, [0, 1, 0]].map((axis) => samples.map(({ at }) => dot(at, axis))).map((values) => [Math.min(...values), Math.max(...values)]);
    const middle = ([low, high]) => (low + high) / 2;
    const centre = add(add(scale(way, middle(along)), scale(right, middle(across))), [0, middle(up) + 4, 0]);
    children.push({
      name: `Zone_${i}_${theme}`, position: centre.map(round), rotation: [0, round((Math.atan2(way[0], way[2]) * 180) / Math.PI), 0],
      components: [
        { type: 'BoxCollider', isTrigger: true, size: [across[1] - across[0] + beside, up[1] - up[0] + 16, along[1] - along[0]].map(round) },
        { type: 'AmbientSoundManager', sound: sounds[theme] },
      ],
    });
  }
  return { name: 'Ambience', children };
}
