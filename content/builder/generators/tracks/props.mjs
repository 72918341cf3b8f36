// The props: things that stand beside the tracks. They are defined in props/, by subject. Things that were made for one track are in
// landmarks.mjs.
//
// Every prop is a function (random, options) that returns a mesh. Coordinates are metres: x to the right, y up, z forward. The
// origin is on the ground. The front faces +z, towards the road. Seen from the road, +x is therefore on the left. Parts below
// y = 0 are foundations for sloping ground.
import { cactus, palm, pine, scrub, tree } from './props/plants.mjs';
import { balloonArch, gate, grandstand } from './props/race.mjs';
import { mesa, needle, rock, rockArch } from './props/rocks.mjs';
import { boat, clockTower, crane, ferrisWheel, fountain, lighthouse, mast, pylon } from './props/sights.mjs';
import { bench, bendBoard, board, container, flag, lamp, parasol } from './props/street.mjs';

export { barrier, ramp } from './props/race.mjs'; // other generators place them

// The sources of the tracks use these names.
export const props = {
  lamp, palm, tree, pine, board, bendBoard, bench, flag, parasol, container, grandstand, gate,
  ferrisWheel, pylon, lighthouse, clockTower, fountain, mast, crane, boat,
  cactus, rock, mesa, needle, scrub, rockArch, balloonArch,
};
