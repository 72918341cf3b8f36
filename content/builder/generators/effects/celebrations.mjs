import { finishToStart } from '../tracks/grid.mjs';
import { burst, once, part } from './shapes.mjs';

const colours = ['#FF6B2C', '#1CC8B7', '#FFC93C', '#F0384B', '#8A5BD1', '#FFFFFF'];
const roadside = 8.5; // m from the middle of the road

// A cannon of paper at the roadside, which leans over the road.
function popper(name, side, z, plays) {
  const settings = { playsWhenActivated: plays };
  return part(name, {
    ...once(0.4), ...settings, maximum: 60, lifetime: [2.5, 4.5], speed: [12, 34], size: [0.2, 0.38], spin: [-500, 500],
    colours, gravity: 0.3, drag: 1.9, emission: burst(50, 60), shape: { form: 'cone', angle: 17, radius: 0.2 }, material: 'materials/shard.json',
  }, {
    position: [side * roadside, 0.4, z], rotation: [-62, side * -90, 0],
    children: [
      part('Flash', { ...once(0.2), ...settings, lifetime: 0.16, speed: 0, size: 4, colours: ['#FFE9B0CC'], emission: burst(1), sizeOverLife: { keys: [{ time: 0, value: 0.4, outTangent: 2 }, { time: 1, value: 1 }] },
        alphaOverLife: { keys: [{ time: 0, value: 1, outTangent: -1 }, { time: 1, value: 0, inTangent: -1 }] }, material: 'materials/glow.json' }),
      part('Streamers', { ...once(0.2), ...settings, lifetime: [0.5, 0.9], speed: [14, 20], size: [0.1, 0.16], stretch: 0.06, colours: colours.slice(0, 4), gravity: 0.8, drag: 1.2,
        emission: burst(8), shape: { form: 'cone', angle: 12, radius: 0.1 }, material: 'materials/glow.json' }),
    ],
  });
}

// Where a race begins and a finish is celebrated: all looks back along the road, so that who drives comes from ahead. The
// finish has them between the line and a place so far past it, and the one nearest the line goes off first; the start has
// them before the grid. In the city the game puts them there; in the desert they stand there.
const finish = { past: 80, at: [66, 54, 42, 30, 18, 6] };
const atStart = { past: finishToStart, at: [-16, -26] };

const finishPoppers = () => finish.at.map((z, i) => popper(`Popper_${i}`, i % 2 ? 1 : -1, z, false));
const startPoppers = () => atStart.at.flatMap((z) => [-1, 1].map((side) => popper(`Popper_${z}_${side}`, side, z, true)));

// `desertTracks`: [number, a function from metres past the finish line to a sample of the road], ...
export function celebrations(desertTracks) {
  const lookingBack = ({ at, forward: [x, y, z] }) => ({ position: at, rotation: [Math.asin(y), Math.atan2(-x, -z), 0].map((angle) => (angle * 180) / Math.PI) });
  const all = {
    'GameVFXs/CelebrationPoppersCity': part('CelebrationPoppersCity', null, { children: finishPoppers() }),
    'GameVFXs/CelebrationPoppersCityStart': part('CelebrationPoppersCityStart', null, { children: startPoppers() }),
  };
  for (const [track, road] of desertTracks) {
    all[`GameVFXs/CelebrationPoppersDesert_Track_${track}`] = part('CelebrationPoppersDesert', null, { ...lookingBack(road(finish.past)), children: finishPoppers() });
    all[`GameVFXs/CelebrationPoppersDesertStart_Track_${track}`] = part('CelebrationPoppersDesertStart', null, { ...lookingBack(road(atStart.past)), children: startPoppers() });
  }
  return all;
}
