import { RaceLayout } from './raceLayout.mjs';

// What a race loads: the track with the points and checkpoints of the race, and the set of what its drivers go by
// (see raceLayout.mjs).

// The same line for each slot, so far.
const slots = 6;

function racePoints(layout) {
  const points = layout.trackPoints();
  return {
    name: 'Points',
    components: [{
      type: 'TrackDataStorage',
      trackpointsSlot: Array.from({ length: slots }, (_, slot) => ({ slotGO: `Slot_${slot + 1}`, trackpoints: points.map(({ name }) => `Slot_${slot + 1}/${name}`) })),
    }],
    children: Array.from({ length: slots }, (_, slot) => ({ name: `Slot_${slot + 1}`, children: points })),
  };
}

function trackSet(layout, sideAt, cars) {
  return {
    name: `Track_${layout.number}_Set`,
    components: [{
      type: 'TrackSet', forwardCircuit: 'ForwardCircuit', backwardCircuit: 'BackwardCircuit', botCircuit: 'BotCircuit',
      staticTrafficVehicleSet: 'ParkedCars', characterSet: 'Characters', characterSlots: ['Characters/Slots'],
    }],
    children: [...layout.circuits(), layout.parkedCars(sideAt, cars), layout.characters(sideAt)],
  };
}

export function buildSets(source, line, sideAt, folder, write) {
  const layout = new RaceLayout(source, line);
  const complaints = layout.complaints();
  if (complaints.length) throw new Error(complaints.join('; '));
  write(`${folder}/set.json`, JSON.stringify(trackSet(layout, sideAt, source.parkedCars)));
  write(`${folder}/race.json`, JSON.stringify({
    template: `${folder}/track.json`, name: `Track_${layout.number}_Props`,
    children: [racePoints(layout), layout.aiWayPoints(), { name: 'CheckPoints', children: [layout.checkPoints()] }],
  }));
}
