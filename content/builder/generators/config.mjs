// The usual way to drive, by kind of turn: what AI drivers do where nobody has shown them better. Each record has one
// sample for every percent of its zone. Offsets are seen from the middle of the lane, 1 being the inside of the turn.
const samples = 100;

// reach: how far to the sides the line goes; apex: where it touches the inside. The zone of a turn begins well before
// it. The driver itself brakes for it.
const turns = [
  { name: 'Straight', reach: 0 },
  { name: 'Kink', reach: 0.12, apex: 50 },
  { name: 'ConstantRadius', reach: 0.14, apex: 50 },
  { name: 'IncreasingRadius', reach: 0.14, apex: 35 },
  { name: 'DecreasingRadius', reach: 0.14, apex: 68 },
  { name: 'Hairpin', reach: 0.16, apex: 58 },
  { name: 'Sweeper', reach: 0.14, apex: 52 },
  { name: 'RightAngle', reach: 0.16, apex: 54 },
  { name: 'DualApex', reach: 0.12, apex: 30, secondApex: 74 },
  { name: 'Chicane', reach: 0.12, apex: 28, isMirrored: true },
  { name: 'MildBend', reach: 0.14, apex: 50 },
];

const bump = (at, centre, width) => Math.exp(-(((at - centre) / width) ** 2));

function offsetAt(turn, at) {
  if (!turn.reach) return 0;
  if (turn.isMirrored) return turn.reach * (bump(at, turn.apex, 18) - bump(at, 100 - turn.apex, 18));
  const inside = Math.max(bump(at, turn.apex, 20), turn.secondApex ? bump(at, turn.secondApex, 20) : 0);
  return turn.reach * (1.6 * inside - 0.6); // wide in, touching the inside, wide out
}

function record(turn) {
  const places = Array.from({ length: samples }, (_, at) => at);
  const offset = places.map((at) => Math.round(offsetAt(turn, at) * 100) / 100);
  return {
    segmentIndex: offset.map((value) => Math.min(9, Math.floor((value + 1) * 5))),
    drift: places.map(() => 0),
    accel: places.map(() => 1),
    brake: places.map(() => 0),
    offset,
    previousZoneType: 0,
    nextZoneType: 0,
  };
}

export async function build(write) {
  write('config/GameDataConfig.json', JSON.stringify({ playerPlaystyleAIData: turns.map(record) }));
}
