// Makes shortcuts: on the inside of a bend, the verge is so wide that cars can drive straight across it.
//
// The source of a track lists them as { side, from, to }. `from` and `to` are the places where the shortcut leaves the road and comes
// back to it. All lengths are metres.
import { add, dot, scale, sub } from '../../lib/vector.mjs';
import { headingOf, roundToThousandths, signOf } from './units.mjs';

const halfWidth = 5.5; // from the middle of a shortcut to its sides
const maxDistanceToWayPoint = 17; // from the end of a shortcut to the lane of the bots

// Returns the points at the edge of the road where a shortcut begins and ends.
function endsOf(line, { side, from, to }) {
  return [from, to].map((place) => {
    const sample = line.sample(line.index(place));
    return line.beside(sample, signOf(side) * sample.half);
  });
}

// Returns how wide the verges must be for the shortcuts: { left, right }. Each is a list with a width for each sample, which is 0 where
// there is no shortcut.
export function shortcutWidths(line, { shortcuts = [] }) {
  const widths = { left: new Array(line.count).fill(0), right: new Array(line.count).fill(0) };
  for (const { side, from, to } of shortcuts) {
    const [start, end] = endsOf(line, { side, from, to });
    for (const sample of line.samples) {
      if (!line.isWithin(sample.index, from, to)) continue;
      const outwards = scale(sample.right, signOf(side));
      const middleToShortcut = distanceToLine(sample.at, outwards, { start, end }); // from the middle of the road
      widths[side][sample.index] = middleToShortcut - sample.half + halfWidth;
    }
  }
  return widths;
}

// Returns the distance from a point to the line through `start` and `end`, measured in the given direction. Heights are ignored.
function distanceToLine(point, direction, { start, end }) {
  const [lineX, , lineZ] = sub(end, start);
  const [toStartX, , toStartZ] = sub(start, point);
  const [directionX, , directionZ] = direction;
  return (toStartX * lineZ - toStartZ * lineX) / (directionX * lineZ - directionZ * lineX);
}

// Returns the objects that lead bots over the shortcuts: a trigger before each shortcut, and a point at its end.
// `circuit` is the lane of the bots.
export function shortcutTriggers(line, { shortcuts = [] }, circuit) {
  return shortcuts.flatMap((shortcut, i) => {
    const endPoint = exitPointOf(line, shortcut);
    const nextWayPoint = nearestWayPoint(circuit, endPoint);
    const isFarFromLane = nextWayPoint.distance > maxDistanceToWayPoint;
    if (isFarFromLane) throw new Error(`the shortcut from "${shortcut.from}" ends too far from where drivers go on`);

    const end = { name: `ShortcutEnd_${i}`, position: endPoint.map(roundToThousandths) };
    const component = {
      type: 'TriggerWayPoint',
      laneToWork: `../${circuit.name}`,
      endPoint: `../${end.name}`,
      nextIndex: nextWayPoint.index,
    };
    return [end, shortcutTrigger(line, shortcut, `Shortcut_${i}`, component)];
  });
}

// Returns the point where cars are back on the road.
function exitPointOf(line, { side, to }) {
  const sample = line.sample(line.index(to));
  return line.beside(sample, signOf(side) * sample.half * 0.6);
}

function nearestWayPoint(circuit, [x, , z]) {
  const distances = circuit.children.map(({ position }) => Math.hypot(position[0] - x, position[2] - z));
  const distance = Math.min(...distances);
  return { index: distances.indexOf(distance), distance };
}

// Returns the trigger before a shortcut, with the component that reacts to bots. It covers the side of the road next to the shortcut.
function shortcutTrigger(line, { side, from }, name, component) {
  const distanceBefore = 10; // metres before the shortcut begins
  const sample = line.sample(line.index(from) - Math.round(distanceBefore / line.step));
  const sign = signOf(side);
  return {
    name,
    position: line.beside(sample, (sign * sample.half) / 2 + sign, 1).map(roundToThousandths),
    rotation: [0, roundToThousandths(headingOf(sample.forward)), 0],
    components: [
      { type: 'BoxCollider', isTrigger: true, size: [sample.half - 2, 4, 4].map(roundToThousandths) },
      component,
    ],
  };
}

// Returns true if an object at this position would stand on a shortcut.
export function isOnShortcut(line, { shortcuts = [] }, position) {
  return shortcuts.some((shortcut) => {
    const [start, end] = endsOf(line, shortcut);
    const startToEnd = sub(end, start);
    const length = Math.hypot(startToEnd[0], startToEnd[2]);
    const along = dot(sub(position, start), startToEnd) / length; // from the start, in the direction of the shortcut
    const nearestPoint = add(start, scale(startToEnd, along / length));
    const distanceFromMiddle = Math.hypot(position[0] - nearestPoint[0], position[2] - nearestPoint[2]);
    const isBetweenEnds = along > -halfWidth && along < length + halfWidth;
    return isBetweenEnds && distanceFromMiddle < halfWidth;
  });
}
