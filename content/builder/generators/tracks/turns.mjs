// Splits a lap into zones by the shape of the road, for the driver of the player's own car: each bend with the way into
// it, and the straights between them.

const [approach, exit] = [40, 10];  // m of a bend's zone before and after it
const flattest = 1 / 400;           // of what counts as a bend
const closeTogether = 25;           // m between two bends that are driven as one
const degrees = (radians) => (radians * 180) / Math.PI;

function bendsOf(curves, step) { // curves: one a sample of the lap, positive to the right
  const bends = [];
  curves.forEach((curve, i) => {
    if (Math.abs(curve) < flattest) return;
    const last = bends.at(-1);
    const goesOn = last && last.to === i * step && Math.sign(last.curve) === Math.sign(curve);
    const bend = goesOn ? last : { from: i * step, angle: 0, curve: 0 };
    bend.to = (i + 1) * step;
    bend.angle += degrees(Math.abs(curve) * step);
    bend.curve = Math.abs(curve) > Math.abs(bend.curve) ? curve : bend.curve;
    if (!goesOn) bends.push(bend);
  });
  return bends;
}

function shapeOf({ angle, curve }) {
  const radius = 1 / Math.abs(curve);
  if (angle < 12) return 'Kink';
  if (angle < 40) return 'MildBend';
  if (radius >= 60) return 'Sweeper';
  if (angle >= 130) return 'Hairpin';
  return angle >= 70 && angle <= 110 ? 'RightAngle' : 'ConstantRadius';
}

function joined(bends) {
  const zones = [];
  for (const bend of bends) {
    const last = zones.at(-1);
    const isPair = last && !last.isJoined && bend.from - last.to < closeTogether && Math.min(last.angle, bend.angle) > 20;
    if (!isPair) {
      zones.push({ ...bend, turnType: shapeOf(bend) });
      continue;
    }
    const isSameWay = Math.sign(last.curve) === Math.sign(bend.curve);
    Object.assign(last, { to: bend.to, isJoined: true, turnType: isSameWay ? 'DualApex' : 'Chicane' });
  }
  return zones;
}

// `places`: metres from the first way point to each, in order.
export function splitIntoZones(places, curves, step) {
  const nearest = (at) => places.reduce((best, place, i) => (Math.abs(place - at) < Math.abs(places[best] - at) ? i : best), 0);
  const zones = [];
  const last = places.length - 1;
  let reached = 0;
  const add = (turnType, end, isRightTurn) => {
    if (end > reached) zones.push({ turnType, startWaypointIndex: reached, endWaypointIndex: end, isRightTurn });
    reached = Math.max(reached, end);
  };
  joined(bendsOf(curves, step)).forEach((bend, i, all) => {
    const next = all[i + 1];
    add('Straight', nearest(bend.from - approach), true);
    const end = Math.min(bend.to + exit, next ? Math.max(bend.to, next.from - approach) : Infinity);
    add(bend.turnType, Math.min(nearest(end), last), bend.curve > 0);
  });
  add('Straight', last, true);
  return zones;
}
