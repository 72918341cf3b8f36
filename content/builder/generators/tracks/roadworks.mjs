// Where a lane is dug up: barriers lead everybody to the right half of the road, and the traffic of both directions takes
// turns there.

const length = 18;      // m that are closed
const taper = 14;       // m on which the barriers reach in from the edge
const edge = -2;        // m to the right of the middle, from where the road is free
const shifted = 46;     // m to each side on which the traffic drives on the free half
const zone = 150;       // m in which one vehicle drives at a time: those who wait don't stand in the way
const besideBarrier = 1.5;

const metresPast = (line, sample, at) => ((sample.index - line.index(at) + line.count * 1.5) % line.count - line.count / 2) * line.step;

// Metres to the right of the middle that everybody is led there, and 0 elsewhere.
export const freeLane = (line, { roadworks = [] }, sample) => (
  roadworks.some((at) => Math.abs(metresPast(line, sample, at)) < shifted) ? (edge + sample.half) / 2 : 0
);

export const isAtRoadworks = (line, { roadworks = [] }, index, room = 0) => roadworks.some((at) => Math.abs(metresPast(line, line.sample(index), at)) < length / 2 + taper + room);

// `place(name, index, across)` makes an object on the road.
export function roadworksBarriers(line, { roadworks = [] }, place) {
  const every = 1.9; // m
  return roadworks.flatMap((at, site) => {
    const end = length / 2 + taper;
    const count = Math.round((2 * end) / every);
    return Array.from({ length: count + 1 }, (_, i) => {
      const s = -end + (i * 2 * end) / count;
      const index = line.index(at) + Math.round(s / line.step);
      const { half } = line.sample(index);
      const reach = Math.min((end - Math.abs(s)) / taper, 1);
      const node = place(`Works_${site}_${i}`, index, -half + 0.6 + reach * (edge - besideBarrier / 2 + half - 0.6));
      const turn = reach === 1 ? 90 : s < 0 ? 55 : -55; // along the road, and slanting at its ends
      return { ...node, rotation: [0, node.rotation[1] + turn, 0], template: 'tracks/barrier.json' };
    });
  });
}

export function roadworksZones(line, { roadworks = [] }, place) {
  return roadworks.map((at, site) => ({
    ...place(`OneWay_${site}`, line.index(at)),
    components: [{ type: 'BoxCollider', isTrigger: true, centre: [0, 2, 0], size: [2 * line.sample(line.index(at)).half + 2, 16, zone] }, { type: 'CustomizedVehicleControl' }],
  }));
}
