// Makes the roadworks of a track: a row of barriers closes the left side of the road, and all cars drive past on the right.
//
// The row begins at the left edge of the road, slants towards the middle, runs along the free part and slants back to the edge.
// The source of a track lists the places ("roadworks"). "Right" and "ahead" refer to the direction of the race. All lengths are metres.
import { mixNumber } from '../../lib/vector.mjs';

const closedLength = 18;      // of the part of the row that runs along the road
const taperLength = 14;       // of the slanting parts before and after it
const freeFrom = -2;          // the free part begins 2 metres to the left of the road's middle and reaches to the right edge
const detourLength = 46;      // before and after the middle of the roadworks, where cars keep to the free part
const oneWayLength = 150;     // where traffic drives in one direction at a time; long, so that waiting vehicles don't block the free part
const barrierSpacing = 1.9;
const edgeDistance = 0.6;     // from the edge of the road to the first barriers
const freeDistance = 0.75;    // from the free part to the barriers beside it

const halfLength = closedLength / 2 + taperLength; // from the middle of the roadworks to both ends of the row

// Returns true if a sample is less than `maxDistance` metres before or after the middle of any roadworks.
function isNearRoadworks(line, roadworks, index, maxDistance) {
  return roadworks.some((place) => Math.abs(line.signedDistance(line.index(place), index)) < maxDistance);
}

// Returns where cars drive at roadworks, in metres to the right of the middle. Returns 0 elsewhere.
export function freeLane(line, { roadworks = [] }, sample) {
  if (!isNearRoadworks(line, roadworks, sample.index, detourLength)) return 0;
  return (freeFrom + sample.half) / 2; // the middle of the free part
}

// Returns true at roadworks, and within `margin` metres of their barriers.
export function isAtRoadworks(line, { roadworks = [] }, index, margin = 0) {
  return isNearRoadworks(line, roadworks, index, halfLength + margin);
}

// Returns the barriers of all roadworks. `nodeAt(name, index, across)` returns a node on the road.
export function roadworksBarriers(line, { roadworks = [] }, nodeAt) {
  const gapCount = Math.round((2 * halfLength) / barrierSpacing);
  const barriers = [];
  roadworks.forEach((place, site) => {
    for (let i = 0; i <= gapCount; i += 1) {
      const ahead = -halfLength + (i * 2 * halfLength) / gapCount; // from the middle of the roadworks
      const { index, across, turn } = positionInRow(line, place, ahead);
      const node = nodeAt(`Works_${site}_${i}`, index, across);
      barriers.push({ ...node, rotation: [0, node.rotation[1] + turn, 0], template: 'tracks/barrier.json' });
    }
  });
  return barriers;
}

// Returns where a barrier stands that is `ahead` metres from the middle of the roadworks.
// `turn` is in degrees: at 0, the barrier stands across the road, and at 90 along it.
function positionInRow(line, place, ahead) {
  const index = line.index(place) + Math.round(ahead / line.step);
  const firstAcross = -line.sample(index).half + edgeDistance;
  const lastAcross = freeFrom - freeDistance;
  const closedShare = Math.min((halfLength - Math.abs(ahead)) / taperLength, 1); // 0 at the edge of the road, 1 at the free part
  const slant = ahead < 0 ? 55 : -55;
  return { index, across: mixNumber(firstAcross, lastAcross, closedShare), turn: closedShare === 1 ? 90 : slant };
}

// Returns the areas in which the traffic of both directions takes turns.
export function roadworksZones(line, { roadworks = [] }, nodeAt) {
  return roadworks.map((place, site) => {
    const index = line.index(place);
    const width = 2 * line.sample(index).half + 2;
    return {
      ...nodeAt(`OneWay_${site}`, index),
      components: [
        { type: 'BoxCollider', isTrigger: true, centre: [0, 2, 0], size: [width, 16, oneWayLength] },
        { type: 'CustomizedVehicleControl' },
      ],
    };
  });
}
