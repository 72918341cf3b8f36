// Divides a lap into zones: bends, and the straights between them. The zone of a bend begins a little before the bend.
// The game uses the zones when the computer drives the player's own car, see TrackSplitTurnData.
//
// Curvatures are 1 / radius in metres, and positive in bends to the right. Positions are metres after the first way point.
import { toDegrees } from './units.mjs';

const minCurvature = 1 / 400; // of a bend; everything else is straight
const lengthBeforeBend = 40; // metres before a bend that belong to its zone
const lengthAfterBend = 10; // metres

const isSameDirection = (curvature, otherCurvature) => Math.sign(curvature) === Math.sign(otherCurvature);

// Returns the zones as TrackSplitTurnData describes them. `wayPoints` are the positions of the way points. `curves` are the curvatures
// of the road, one every `step` metres.
export function splitIntoZones(wayPoints, curves, step) {
  const zones = [];
  for (const { turnType, isRightTurn, endWaypointIndex } of findZoneEnds(wayPoints, curves, step)) {
    const startWaypointIndex = zones.at(-1)?.endWaypointIndex ?? 0;
    const isEmpty = endWaypointIndex <= startWaypointIndex;
    if (!isEmpty) zones.push({ turnType, startWaypointIndex, endWaypointIndex, isRightTurn });
  }
  return zones;
}

// Returns the zones in their order, without their starts: each begins where the one before it ends. A zone is empty if it would end before
// that.
function findZoneEnds(wayPoints, curves, step) {
  const straight = { turnType: 'Straight', isRightTurn: true };
  const zones = [];
  const bends = joinCloseBends(findBends(curves, step));
  bends.forEach((bend, i) => {
    const startOfZone = bend.from - lengthBeforeBend;
    const nextBend = bends[i + 1];
    const startOfNextZone = nextBend ? Math.max(bend.to, nextBend.from - lengthBeforeBend) : Infinity;
    const endOfZone = Math.min(bend.to + lengthAfterBend, startOfNextZone);
    zones.push({ ...straight, endWaypointIndex: nearestIndex(wayPoints, startOfZone) });
    zones.push({ turnType: bend.turnType, isRightTurn: bend.curve > 0, endWaypointIndex: nearestIndex(wayPoints, endOfZone) });
  });
  zones.push({ ...straight, endWaypointIndex: wayPoints.length - 1 });
  return zones;
}

// Returns the index of the way point that is nearest to a position.
function nearestIndex(wayPoints, position) {
  const distances = wayPoints.map((wayPoint) => Math.abs(wayPoint - position));
  return distances.indexOf(Math.min(...distances));
}

// Returns the bends as { from, to, angle, curve }: where they begin and end, how far they turn in degrees, and their curvature where they
// are sharpest.
function findBends(curves, step) {
  const bends = [];
  let bend; // the one that the road is in; undefined on straights
  for (const [i, curve] of curves.entries()) {
    const isStraight = Math.abs(curve) < minCurvature;
    if (isStraight) {
      bend = undefined;
      continue;
    }

    const isNewBend = !bend || !isSameDirection(bend.curve, curve);
    if (isNewBend) {
      bend = { from: i * step, angle: 0, curve };
      bends.push(bend);
    }
    bend.to = (i + 1) * step;
    bend.angle += toDegrees(Math.abs(curve) * step);
    const isSharper = Math.abs(curve) > Math.abs(bend.curve);
    if (isSharper) bend.curve = curve;
  }
  return bends;
}

// Returns the bends with their `turnType`. Two bends that are close together become one, unless one of them hardly turns.
function joinCloseBends(bends) {
  const maxDistance = 25; // metres between them
  const minAngle = 20; // degrees that each of them turns
  const result = [];
  for (const bend of bends) {
    const previous = result.at(-1);
    const isCloseToPrevious = previous && bend.from - previous.to < maxDistance;
    const isPair = isCloseToPrevious && !previous.isJoined && Math.min(previous.angle, bend.angle) > minAngle;
    if (isPair) {
      previous.to = bend.to;
      previous.isJoined = true;
      previous.turnType = isSameDirection(previous.curve, bend.curve) ? 'DualApex' : 'Chicane';
    } else {
      result.push({ ...bend, turnType: turnTypeOf(bend) });
    }
  }
  return result;
}

function turnTypeOf({ angle, curve }) {
  const radius = 1 / Math.abs(curve);
  if (angle < 12) return 'Kink';
  if (angle < 40) return 'MildBend';
  if (radius >= 60) return 'Sweeper';
  if (angle >= 130) return 'Hairpin';
  return angle >= 70 && angle <= 110 ? 'RightAngle' : 'ConstantRadius';
}
