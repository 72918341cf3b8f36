import { add, dot, scale, sub } from '../../lib/vector.mjs';

// Ways across the inside of a bend: the verge there reaches as far as the straight line from one end to the other, and
// drivers who come along that side are led over it. What stands between it and the road is up to the source.

const lane = 5.5; // m that it is driven on to both sides of its line
const round = (value) => Math.round(value * 1000) / 1000;
const wayOf = (side) => (side === 'left' ? -1 : 1);

// The ends of its line, at the road's edge.
const endsOf = (line, { side, from, to }) => [from, to].map((place) => {
  const sample = line.sample(line.index(place));
  return line.beside(sample, wayOf(side) * sample.half);
});

// Metres that a verge needs, by side and sample.
export function shortcutWidths(line, { shortcuts = [] }) {
  const widths = { left: [], right: [] };
  for (const shortcut of shortcuts) {
    const [start, end] = endsOf(line, shortcut);
    const [dx, , dz] = sub(end, start);
    for (let i = 0; i < line.count; i += 1) {
      if (!line.isWithin(i, shortcut.from, shortcut.to)) continue;
      const { at, half, right } = line.sample(i);
      const [x, , z] = scale(right, wayOf(shortcut.side));
      const away = ((start[0] - at[0]) * dz - (start[2] - at[2]) * dx) / (x * dz - z * dx); // along the sample's right to the line
      widths[shortcut.side][i] = away - half + lane;
    }
  }
  return widths;
}

// What leads drivers over them: an object where they turn off, and one where they are back. `circuit`: what they go by.
export function shortcutTriggers(line, { shortcuts = [] }, circuit) {
  const turnOff = 10; // m before its beginning
  return shortcuts.flatMap((shortcut, i) => {
    const sample = line.sample(line.index(shortcut.from) - Math.round(turnOff / line.step));
    const way = wayOf(shortcut.side);
    const last = line.sample(line.index(shortcut.to));
    const end = line.beside(last, way * last.half * 0.6);
    const distances = circuit.children.map(({ position }) => Math.hypot(position[0] - end[0], position[2] - end[2]));
    const nextIndex = distances.indexOf(Math.min(...distances));
    if (distances[nextIndex] > 17) throw new Error(`the shortcut from "${shortcut.from}" ends too far from where drivers go on`);
    const heading = (Math.atan2(sample.forward[0], sample.forward[2]) * 180) / Math.PI;
    return [
      { name: `ShortcutEnd_${i}`, position: end.map(round) },
      {
        name: `Shortcut_${i}`, position: line.beside(sample, (way * sample.half) / 2 + way, 1).map(round), rotation: [0, round(heading), 0],
        components: [{ type: 'BoxCollider', isTrigger: true, size: [sample.half - 2, 4, 4].map(round) }, { type: 'TriggerWayPoint', laneToWork: `../${circuit.name}`, endPoint: `../ShortcutEnd_${i}`, nextIndex }],
      },
    ];
  });
}

// The same for what has to keep clear of one.
export const isOnShortcut = (line, { shortcuts = [] }, place) => shortcuts.some((shortcut) => {
  const [start, end] = endsOf(line, shortcut);
  const way = sub(end, start), length = Math.hypot(way[0], way[2]);
  const along = dot(sub(place, start), way) / length, middle = add(start, scale(way, along / length));
  return along > -lane && along < length + lane && Math.hypot(place[0] - middle[0], place[2] - middle[2]) < lane;
});
