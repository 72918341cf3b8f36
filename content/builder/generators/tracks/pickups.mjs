// Where a track has its pickups: each kind is spread over the lap, at the nearest place that suits it.

export const rampSize = { width: 3.6, length: 7.5 };
const apart = 22;            // m between two pickups
const [early, late] = [90, 40]; // m after the start and before the finish that stay free
const degrees = (radians) => (radians * 180) / Math.PI;
const round = (value) => Math.round(value * 1000) / 1000;

// `at`: shares of the lap. `bend`: most degrees that the road may turn on the way from `before` to `after` metres.
// `across`: 0 in the middle of the road to 1 at its edge, on one side and the other by turns. `needed`: how many there have
// to be; all, unless given.
const kinds = {
  boosts: { at: [0.08, 0.32, 0.56, 0.8], before: 10, after: 110, bend: 28, across: 0.65 },
  changers: { at: [0.24, 0.67], before: 10, after: 60, bend: 20, across: 0.65 },
  draggers: { at: [0.47, 0.74, 0.15], before: 90, after: 20, bend: 14, across: 0.85, needed: 1 }, // seen from far off
  bombs: { at: [0.36, 0.61, 0.92], before: 60, after: 15, bend: 12, across: 0.75 },
  keys: { at: [0.43], before: 10, after: 20, bend: 15, across: 0.4 },
  boxes: { at: [0.53], before: 15, after: 20, bend: 12, across: 0.3 },
  nitrousOne: { at: [0.12, 0.28, 0.45, 0.59, 0.77], across: 0.45 }, nitrousTwo: { at: [0.38, 0.95], across: 0.6 },
  utilityToken: { at: [0.5, 0.17], across: 0.5, needed: 1 }, charge: { at: [0.34, 0.86], across: 0.5, needed: 1 },
  repair: { at: [0.64, 0.26], across: 0.5, needed: 1 }, code: { at: [0.71, 0.41], across: 0.5, needed: 1 }, qPToken: { at: [0.84, 0.58], across: 0.5, needed: 1 },
};
// Who takes a ramp at full speed lands up to `flight` metres on and cannot steer before: there the road is free, and straight
// for as long, or at least for the shorter way that most fly.
export const ramps = { at: [0.4, 0.88], before: 25, flight: 130, shortFlight: 110, bend: 11 };
export const pads = ['boosts', 'draggers', 'changers', 'ramps', 'bombs'];
const tokens = ['utilityToken', 'charge', 'repair', 'code', 'qPToken'];
const nitrous = ['nitrousOne', 'nitrousTwo'];
const liked = ['boosts', 'changers', 'ramps']; // by drivers

// A teleport has a stretch of so many metres, with bends that turn by so many degrees at most: whoever steers by the points
// of the lap then has all that were left out behind. It leads over the end of it, by no more than can be made up for.
const stretch = { longest: 240, shortest: 90, bend: 75 };
const leap = { longest: 150, wanted: 110, shortest: 80 }; // m
const besideOthers = 9; // m along the road between the way in and what lies to its sides

// By kind: metres after the start, and metres to the right of the middle.
export function placePickups({ line, source, start, lap, isClosed }) {
  const sampleAt = (s) => line.sample(start + Math.round(s / line.step));
  const turn = (from, to) => {
    let sum = 0;
    for (let s = from; s < to; s += line.step) sum += Math.abs(sampleAt(s).curve) * line.step;
    return degrees(sum);
  };
  const startsAt = start * line.step;
  const jumps = (source.ramps ?? []).map(({ at }) => (line.distance(at) - startsAt + 2 * line.length) % line.length);
  const taken = [];
  const isFree = (s, isRamp, space = apart) => taken.every((other) => Math.abs(other.s - s) > (isRamp && other.isRamp ? ramps.flight : isRamp || other.isRamp ? 55 : space)) &&
    !isClosed(start + Math.round(s / line.step)) && jumps.every((jump) => s < jump - (isRamp ? 90 : 25) || s > jump + (isRamp ? 60 : 45));
  const isLandedOn = (s) => [...jumps, ...taken.filter((other) => other.isRamp).map((ramp) => ramp.s)].some((jump) => s > jump && s < jump + ramps.flight);
  const nearest = (share, suits) => {
    let best;
    for (let s = early; s < lap - late; s += 4) if ((!best || Math.abs(s - share * lap) < Math.abs(best - share * lap)) && suits(s)) best = s;
    return best;
  };
  const placedAt = (s, across) => ({ s, across: across * (sampleAt(s).half - rampSize.width / 2 - 0.4) });

  const isGoodForTeleport = (s) => isFree(s) && turn(s - 12, s + 40) <= 15;
  const findStretch = () => {
    for (let length = stretch.longest; length >= stretch.shortest; length -= 10)
      for (let s = 3 * early; s + length < lap - late; s += 4)
        if (isGoodForTeleport(s) && isGoodForTeleport(s + length) && turn(s, s + length) <= stretch.bend) return [s, s + length];
    throw new Error('there is no place for a teleport');
  };
  const [begin, end] = findStretch();
  taken.push({ s: begin }, { s: end });

  // Cars run wide to the other side.
  const insideOfLastBend = (s) => {
    while (Math.abs(sampleAt(s).curve) < 1 / 200) s -= line.step;
    return Math.sign(sampleAt(s).curve);
  };

  const placedRamps = ramps.at.slice(0, source.race.ramps).flatMap((share, i) => {
    const withStraight = (metres) => nearest(share, (s) => isFree(s, true) && turn(s - ramps.before, s + metres) <= ramps.bend);
    const onLongStraight = withStraight(ramps.flight), best = onLongStraight ?? withStraight(ramps.shortFlight);
    if (!best) return [];
    taken.push({ s: best, isRamp: true });
    // Who lands in a bend meets its wall less steeply from the outside.
    return [placedAt(best, onLongStraight ? (i % 2 ? -1 : 1) : -Math.sign(sampleAt(best + ramps.flight).curve))];
  });

  const placed = Object.fromEntries(Object.entries(kinds).map(([name, { at, before = 8, after = 8, bend = 15, across, needed = at.length }]) => {
    const isHarm = name === 'bombs' || name === 'draggers';
    const places = at.slice(0, source.race[name]).flatMap((share, i) => {
      const best = nearest(share, (s) => isFree(s) && !(isHarm && isLandedOn(s)) && turn(s - before, s + after) <= bend);
      if (!best && i >= needed) return [];
      if (!best) throw new Error(`there is no place for the ${name}`);
      taken.push({ s: best });
      const side = name === 'draggers' ? insideOfLastBend(best) : (i + name.length) % 2 ? 1 : -1;
      return [placedAt(best, side * across)];
    });
    return [name, places];
  }));

  const isEntrance = (s) => isFree(s, false, besideOthers) && turn(s - 30, s + 10) <= 25;
  const missed = (s) => Math.abs(end - s - leap.wanted);
  let entrance = begin;
  for (let s = end - leap.longest; s <= end - leap.shortest; s += 2) if (missed(s) < missed(entrance) && isEntrance(s)) entrance = s;
  return { ...placed, ramps: placedRamps, teleports: [entrance, end].map((s) => ({ s, across: 0 })) };
}

export function pickupsOf({ line, source, start }, placed) {
  // On the road's surface, with a look against the driving direction unless it is turned.
  const slot = (name, { s, across }, turned = 180) => {
    const sample = line.sample(start + Math.round(s / line.step));
    const [x, y, z] = sample.forward;
    const way = turned ? 1 : -1;
    return {
      name, position: line.beside(sample, across).map(round),
      rotation: [degrees(Math.asin(y)) * way, degrees(Math.atan2(x, z)) + turned, degrees(Math.atan(sample.bank)) * way].map(round),
    };
  };
  const slotsOf = (name) => placed[name].map((place, i) => slot(`${name}_${i}`, place));
  const paths = (names) => Object.fromEntries(names.map((name) => [name, placed[name].map((_, i) => `${name}_${i}`)]));
  const advantageousPowerupsInOrder = liked.flatMap((name) => placed[name].map(({ s }, i) => ({ s, path: `${name}_${i}` }))).sort((a, b) => a.s - b.s).map(({ path }) => path);
  return [
    {
      name: 'Pickups',
      components: [{
        type: 'SlotReferenceContainer', ...paths([...pads, ...tokens]), mysteryBox: 'MysteryBox/Box', mysteryBoxKey: 'MysteryBox/Key',
        teleportsEnterance: 'Teleports/Entrance', teleportsExit: 'Teleports/Exit', advantageousPowerupsInOrder,
      }],
      children: [
        ...[...pads, ...tokens].flatMap(slotsOf),
        { name: 'MysteryBox', children: [slot('Box', placed.boxes[0]), slot('Key', placed.keys[0])] },
        { name: 'Teleports', children: [slot('Entrance', placed.teleports[0]), slot('Exit', placed.teleports[1], 0)] },
      ],
    },
    {
      name: `${source.race.map}_Nitrous_Track${source.race.number}`,
      components: [{ type: 'NitrousPickupHandler', ...paths(nitrous) }], children: nitrous.flatMap(slotsOf),
    },
  ];
}
