// Makes the roadworks of a track: barriers close the left half of the road, and all cars drive on the right half.
//
// The source of a track lists the places ("roadworks"). "Right" and "ahead" refer to the direction of the race. All lengths are metres.

const closedLength = 18;      // where the barriers close the whole left half
const taperLength = 14;       // before and after the closed part; there, the barriers lead from the edge of the road to its middle
const freeFrom = -2;          // left end of the free part; counts to the right from the middle of the road
const detourLength = 46;      // before and after the middle of the roadworks, where cars keep to the free part
const oneWayLength = 150;     // where traffic drives in one direction at a time; long, so that waiting vehicles don't block the free part
const barrierSpacing = 1.9;
const edgeDistance = 0.6;     // from the edge of the road to the first barriers
const freeDistance = 0.75;    // from the free part to the barriers beside it

// Returns how far a sample is after a place, or a negative number if it is before the place. Takes the shorter way around the lap.
function metresPast(line, sample, place) {
  const samplesPast = ((sample.index - line.index(place) + line.count * 1.5) % line.count) - line.count / 2;
  return samplesPast * line.step;
}

// Returns where cars drive at roadworks, in metres to the right of the middle. Returns 0 elsewhere.
export function freeLane(line, { roadworks = [] }, sample) {
  const isAtDetour = roadworks.some((place) => Math.abs(metresPast(line, sample, place)) < detourLength);
  return isAtDetour ? (freeFrom + sample.half) / 2 : 0;
}

// Returns true at roadworks, and within `margin` metres of their barriers.
export function isAtRoadworks(line, { roadworks = [] }, index, margin = 0) {
  const sample = line.sample(index);
  return roadworks.some((place) => Math.abs(metresPast(line, sample, place)) < closedLength / 2 + taperLength + margin);
}

// Returns the barriers of all roadworks. `nodeAt(name, index, across)` returns a node on the road.
export function roadworksBarriers(line, { roadworks = [] }, nodeAt) {
  const halfLength = closedLength / 2 + taperLength;
  const barrierCount = Math.round((2 * halfLength) / barrierSpacing);
  return roadworks.flatMap((place, site) => Array.from({ length: barrierCount + 1 }, (_, i) => {
    const ahead = -halfLength + (i * 2 * halfLength) / barrierCount; // from the middle of the roadworks
    const index = line.index(place) + Math.round(ahead / line.step);
    const { half } = line.sample(index);
    const closedShare = Math.min((halfLength - Math.abs(ahead)) / taperLength, 1); // 0 at the edge of the road, 1 at the free part
    const across = -half + edgeDistance + closedShare * (freeFrom - freeDistance + half - edgeDistance);
    const node = nodeAt(`Works_${site}_${i}`, index, across);
    return { ...node, rotation: [0, node.rotation[1] + barrierTurn(ahead, closedShare), 0], template: 'tracks/barrier.json' };
  }));
}

// Returns how far a barrier is turned, in degrees. At 90, it stands along the road.
function barrierTurn(ahead, closedShare) {
  if (closedShare === 1) return 90;
  return ahead < 0 ? 55 : -55;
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
