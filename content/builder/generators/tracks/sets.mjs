import { add } from '../../lib/vector.mjs';
import { ambience } from './ambience.mjs';
import { RaceLayout, slots } from './raceLayout.mjs';

// What a race loads: the track with the points and checkpoints of the race, and the set of what its drivers go by
// (see raceLayout.mjs).

// The middle of the track's picture, which is that of its lap, on the screen of those who wait for the others.
const onWaitingScreen = [0, 0];

// Each slot has its own barriers on the road, and a line that leads around them.
function racePoints(layout) {
  const children = Array.from({ length: slots }, (_, slot) => {
    const narrows = layout.narrows(slot);
    return { name: `Slot_${slot + 1}`, children: [...layout.trackPoints(narrows), { name: 'Modifiers', children: layout.barriers(narrows) }] };
  });
  return {
    name: 'Points',
    components: [{
      type: 'TrackDataStorage', preResultUIMapAnchorPosition: onWaitingScreen,
      trackpointsSlot: children.map(({ name, children: own }) => ({
        slotGO: name, trackpoints: own.slice(0, -1).map((point) => `${name}/${point.name}`), trackModifiersGO: `${name}/Modifiers`,
      })),
    }],
    children,
  };
}

function trackSet(layout, sideAt, posts) {
  const parked = layout.parkedCars(sideAt, layout.source.parkedCars);
  const circuits = layout.circuits();
  const taken = [...posts, ...parked.children.map(({ position }) => ({ place: position, size: [2, 2, 4.5] }))];
  return {
    name: `Track_${layout.number}_Set`,
    components: [{
      type: 'TrackSet', forwardCircuit: 'ForwardCircuit', backwardCircuit: 'BackwardCircuit', botCircuit: 'BotCircuit',
      staticTrafficVehicleSet: 'ParkedCars', characterSet: 'Characters', characterSlots: ['Characters/Slots'],
    }],
    children: [...circuits, ...layout.triggers(circuits), parked, layout.characters(sideAt, taken)],
  };
}

// Where objects stand, and their children about them, whatever they are grouped in.
const placesOf = (nodes, from = [0, 0, 0]) => nodes.flatMap(({ position, children = [] }) => {
  const place = add(from, position ?? [0, 0, 0]);
  return position ? [place, ...placesOf(children, place)] : placesOf(children, place);
});

// Tells where something stands beside the road, and on it. `posts`: what stands there already; `surroundings`: what else
// the race has beside and over the road.
export function buildSets(source, line, sideAt, posts, folder, write, surroundings) {
  const layout = new RaceLayout(source, line);
  const complaints = layout.complaints();
  if (complaints.length) throw new Error(complaints.join('; '));
  const set = trackSet(layout, sideAt, posts);
  write(`${folder}/set.json`, JSON.stringify(set));
  write(`${folder}/race.json`, JSON.stringify({
    template: `${folder}/track.json`, name: `Track_${layout.number}_Props`,
    children: [racePoints(layout), layout.aiWayPoints(), ...layout.pickups(), { name: 'Roadworks', children: layout.roadworks() }, ambience(source, line, sideAt), { name: 'CheckPoints', children: [layout.checkPoints()] }, ...surroundings],
  }));
  const barriers = Array.from({ length: slots }, (_, slot) => layout.barriers(layout.narrows(slot))).flat();
  return { beside: placesOf(set.children.filter(({ name }) => /^(ParkedCars|Characters)$/.test(name))), onRoad: placesOf([...layout.pickups(), ...layout.roadworks(), ...barriers]) };
}
