// Writes the two files that a race needs in addition to the track itself:
//   race.json  the track with its track points, checkpoints, pickups and barriers
//   set.json   the lanes of computer-controlled vehicles, parked cars and people
// raceLayout.mjs calculates where everything is.
import { add, scale } from '../../lib/vector.mjs';
import { ambienceNode } from './ambience.mjs';
import { RaceLayout, slots as slotCount } from './raceLayout.mjs';

// Writes both files. `posts` are things that stand beside the road already: { place, size }. `otherNodes` are further nodes for race.json.
// Returns { beside, onRoad }: the positions of what this function has placed beside the road and on it.
export function writeRaceFiles({ line, source, sideAt, posts, otherNodes, folder, write }) {
  const layout = new RaceLayout(source, line);
  const complaints = layout.complaints();
  if (complaints.length) throw new Error(complaints.join('; '));

  const parkedCars = layout.parkedCars(sideAt, source.parkedCars);
  const parkedCarBoxes = parkedCars.children.map(({ position }) => ({ place: position, size: [2, 2, 4.5] }));
  const people = layout.characters(sideAt, [...posts, ...parkedCarBoxes]);
  write(`${folder}/set.json`, JSON.stringify(trackSetTemplate(layout, parkedCars, people)));

  const slots = Array.from({ length: slotCount }, (_, slot) => nodesOfSlot(layout, slot));
  const pickups = layout.pickups();
  const roadworks = layout.roadworks();
  write(`${folder}/race.json`, JSON.stringify({
    template: `${folder}/track.json`,
    name: `Track_${layout.number}_Props`,
    children: [
      racePointsNode(slots),
      layout.aiWayPoints(),
      ...pickups,
      { name: 'Roadworks', children: roadworks },
      ambienceNode(line, source, sideAt),
      { name: 'CheckPoints', children: [layout.checkPoints()] },
      ...otherNodes,
    ],
  }));

  const barriers = slots.flatMap((slot) => slot.barriers);
  return {
    beside: [...positionsOf([parkedCars, people]), ...middlesOfWalks(people)],
    onRoad: positionsOf([...pickups, ...roadworks, ...barriers]),
  };
}

// ---- set.json ----

function trackSetTemplate(layout, parkedCars, people) {
  const circuits = layout.circuits();
  return {
    name: `Track_${layout.number}_Set`,
    components: [{
      type: 'TrackSet',
      forwardCircuit: 'ForwardCircuit',
      backwardCircuit: 'BackwardCircuit',
      botCircuit: 'BotCircuit',
      staticTrafficVehicleSet: 'ParkedCars',
      characterSet: 'Characters',
      characterSlots: ['Characters/Slots'],
    }],
    children: [...circuits, ...layout.triggers(circuits), parkedCars, people],
  };
}

// ---- race.json ----

// Returns the nodes of one slot. Each slot has its own barriers on the road, and track points that lead around them.
function nodesOfSlot(layout, slot) {
  const barrierGroups = layout.barrierGroups(slot);
  return { name: `Slot_${slot + 1}`, trackPoints: layout.trackPoints(barrierGroups), barriers: layout.barriers(barrierGroups) };
}

function racePointsNode(slots) {
  const trackpointsSlot = slots.map(({ name, trackPoints }) => ({
    slotGO: name,
    trackpoints: trackPoints.map((point) => `${name}/${point.name}`),
    trackModifiersGO: `${name}/Modifiers`,
  }));
  const children = slots.map(({ name, trackPoints, barriers }) => {
    const modifiers = { name: 'Modifiers', children: barriers };
    return { name, children: [...trackPoints, modifiers] };
  });
  return {
    name: 'Points',
    components: [{
      type: 'TrackDataStorage',
      preResultUIMapAnchorPosition: [0, 0], // of the map on the screen where players wait for the results
      trackpointsSlot,
    }],
    children,
  };
}

// ---- Positions ----

// Returns the points halfway from the slot of each stroller to both ends of the walk.
function middlesOfWalks(people) {
  const slots = people.children.find(({ name }) => name === 'Slots').children;
  return slots.flatMap(({ position, children: ends }) => ends.map((end) => add(position, scale(end.position, 0.5))));
}

// Returns the positions of all nodes and their children, however they are grouped. Nodes without a position only group others.
function positionsOf(nodes, parentPosition = [0, 0, 0]) {
  return nodes.flatMap(({ position, children = [] }) => {
    if (!position) return positionsOf(children, parentPosition);
    const worldPosition = add(parentPosition, position);
    return [worldPosition, ...positionsOf(children, worldPosition)];
  });
}
