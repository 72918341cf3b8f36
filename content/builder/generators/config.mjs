// Makes records of how to drive through each kind of turn (PlayerPlaystyleAIData). AI drivers use them on tracks where no player's
// driving has been recorded. The records only choose the position on the road: AI drivers brake for turns by themselves.
const sampleCount = 100; // one for each percent of the way through the turn
const segmentCount = 10; // the road is divided into this many lanes

// The index in this list is the number of the turn type (TurnTypes in game/drivers/WaypointsDataHandler.h).
//   reach        how far the driver moves to the sides. 1 is the edge of the road.
//   apex         the sample at which the driver is closest to the inner edge
//   secondApex   set if the turn has two of them
//   isChicane    true if the driver moves to one side first, and then to the other
const turnTypes = [
  { name: 'Straight', reach: 0 },
  { name: 'Kink', reach: 0.12, apex: 50 },
  { name: 'ConstantRadius', reach: 0.14, apex: 50 },
  { name: 'IncreasingRadius', reach: 0.14, apex: 35 },
  { name: 'DecreasingRadius', reach: 0.14, apex: 68 },
  { name: 'Hairpin', reach: 0.16, apex: 58 },
  { name: 'Sweeper', reach: 0.14, apex: 52 },
  { name: 'RightAngle', reach: 0.16, apex: 54 },
  { name: 'DualApex', reach: 0.12, apex: 30, secondApex: 74 },
  { name: 'Chicane', reach: 0.12, apex: 28, isChicane: true },
  { name: 'MildBend', reach: 0.14, apex: 50 },
];

// Returns 1 at the apex, and less the further the sample is away from it. `width` is the number of samples after which it is about a third.
const closenessToApex = (apex, sample, width) => Math.exp(-(((sample - apex) / width) ** 2));

// Returns the distance from the middle of the road: 1 is the inner edge of the turn, and -1 the outer edge.
function offsetFromMiddleAt({ reach, apex, secondApex, isChicane }, sample) {
  if (reach === 0) return 0;
  if (isChicane) {
    const oppositeApex = sampleCount - apex; // on the other side of the road
    return reach * (closenessToApex(apex, sample, 18) - closenessToApex(oppositeApex, sample, 18));
  }
  const apexes = secondApex ? [apex, secondApex] : [apex];
  const closeness = Math.max(...apexes.map((oneApex) => closenessToApex(oneApex, sample, 20)));
  return reach * (1.6 * closeness - 0.6); // start and end on the outside
}

// Returns the number of the lane at a distance from the middle of the road.
function laneAt(offset) {
  const shareOfWidth = (offset + 1) / 2; // 0 at the outer edge of the turn, 1 at the inner edge
  return Math.min(segmentCount - 1, Math.floor(shareOfWidth * segmentCount));
}

function drivingRecordOf(turnType) {
  const filledWith = (value) => new Array(sampleCount).fill(value);
  const offset = Array.from({ length: sampleCount }, (_, sample) => Math.round(offsetFromMiddleAt(turnType, sample) * 100) / 100);
  return {
    segmentIndex: offset.map(laneAt),
    drift: filledWith(0),
    accel: filledWith(1),
    brake: filledWith(0),
    offset,
    previousZoneType: 0,
    nextZoneType: 0,
  };
}

export default async function writeDrivingRecords(write) {
  write('config/GameDataConfig.json', JSON.stringify({ playerPlaystyleAIData: turnTypes.map(drivingRecordOf) }));
}
