// Makes the confetti cannons beside the road, for the start of a race and for finishing it. They stand in pairs or in
// turn on both sides and shoot paper over the road.
//
// A group of cannons looks back along the road, towards the approaching cars: its +z axis points against the driving
// direction. In the city, the game places a group; on desert tracks, it has a fixed position. Lengths are in metres.
import { finishToStart } from '../tracks/grid.mjs';
import { burst, playOnce, particleObject } from './shapes.mjs';

const paperColours = ['#FF6B2C', '#1CC8B7', '#FFC93C', '#F0384B', '#8A5BD1', '#FFFFFF'];
const distanceFromMiddle = 8.5; // from the middle of the road to each cannon

// The group for the finish is 80 m past the finish line. The cannon nearest to the line comes first, and fires first.
const finishGroup = { pastFinishLine: 80, cannonPositions: [66, 54, 42, 30, 18, 6] };
// The group for the start is at the starting grid, with its cannons ahead of the cars.
const startGroup = { pastFinishLine: finishToStart, cannonPositions: [-16, -26] };

// Returns a cannon. `side` is 1 or -1, for the side of the road. `z` is the position along the road.
function confettiCannonObject(name, { side, z, playsWhenActivated }) {
  const paper = {
    ...playOnce(0.4), playsWhenActivated, maximum: 60, lifetime: [2.5, 4.5], speed: [12, 34], size: [0.2, 0.38], spin: [-500, 500],
    colours: paperColours, gravity: 0.3, drag: 1.9, emission: burst(50, 60),
    shape: { form: 'cone', angle: 17, radius: 0.2 }, material: 'materials/shard.json',
  };
  const flash = {
    ...playOnce(0.2), playsWhenActivated, lifetime: 0.16, speed: 0, size: 4, colours: ['#FFE9B0CC'], emission: burst(1),
    sizeOverLife: { keys: [{ time: 0, value: 0.4, outTangent: 2 }, { time: 1, value: 1 }] },
    alphaOverLife: { keys: [{ time: 0, value: 1, outTangent: -1 }, { time: 1, value: 0, inTangent: -1 }] },
    material: 'materials/glow.json',
  };
  const streamers = {
    ...playOnce(0.2), playsWhenActivated, lifetime: [0.5, 0.9], speed: [14, 20], size: [0.1, 0.16], stretch: 0.06, colours: paperColours.slice(0, 4),
    gravity: 0.8, drag: 1.2, emission: burst(8), shape: { form: 'cone', angle: 12, radius: 0.1 }, material: 'materials/glow.json',
  };
  return particleObject(name, paper, {
    position: [side * distanceFromMiddle, 0.4, z], rotation: [-62, side * -90, 0], // leans over the road
    children: [particleObject('Flash', flash), particleObject('Streamers', streamers)],
  });
}

// The game fires the cannons at the finish one by one. Those at the start fire as soon as they appear.
const finishCannonObjects = () => finishGroup.cannonPositions.map((z, i) => {
  const side = i % 2 ? 1 : -1; // in turn
  return confettiCannonObject(`Popper_${i}`, { side, z, playsWhenActivated: false });
});
const startCannonObjects = () => startGroup.cannonPositions.flatMap((z) => [
  confettiCannonObject(`Popper_${z}_-1`, { side: -1, z, playsWhenActivated: true }),
  confettiCannonObject(`Popper_${z}_1`, { side: 1, z, playsWhenActivated: true }),
]);

// Returns the position and the rotation [pitch, yaw, roll] of a group that looks back along the road.
function placementLookingBack({ at, forward: [x, y, z] }) {
  const toDegrees = (radians) => (radians * 180) / Math.PI;
  return { position: at, rotation: [toDegrees(Math.asin(y)), toDegrees(Math.atan2(-x, -z)), 0] };
}

// `desertRoads` has an entry for each desert track: its `trackNumber`, and `pointPastFinishLine(distance)`, which returns a point of the
// road and its direction.
export function celebrationEffects(desertRoads) {
  const effects = {
    'GameVFXs/CelebrationPoppersCity': particleObject('CelebrationPoppersCity', null, { children: finishCannonObjects() }),
    'GameVFXs/CelebrationPoppersCityStart': particleObject('CelebrationPoppersCityStart', null, { children: startCannonObjects() }),
  };
  for (const { trackNumber, pointPastFinishLine } of desertRoads) {
    const finishPlacement = placementLookingBack(pointPastFinishLine(finishGroup.pastFinishLine));
    effects[`GameVFXs/CelebrationPoppersDesert_Track_${trackNumber}`] =
      particleObject('CelebrationPoppersDesert', null, { ...finishPlacement, children: finishCannonObjects() });

    const startPlacement = placementLookingBack(pointPastFinishLine(startGroup.pastFinishLine));
    effects[`GameVFXs/CelebrationPoppersDesertStart_Track_${trackNumber}`] =
      particleObject('CelebrationPoppersDesertStart', null, { ...startPlacement, children: startCannonObjects() });
  }
  return effects;
}
