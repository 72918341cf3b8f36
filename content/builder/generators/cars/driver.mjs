// Makes the racing driver of a car, with both hands on the steering wheel.
//
// "seat" in the car's JSON file has the driver's position, see interior.mjs, and these colours:
//   suit, helmet
//   accent         for the gloves, and for the stripe on the helmet
import { Mesh } from '../../lib/mesh.mjs';
import { add, scale } from '../../lib/vector.mjs';
import { cushion, tube } from './details.mjs';
import { usualSeat } from './interior.mjs';
import { smooth } from './smoothing.mjs';

const visorColour = [0.06, 0.07, 0.12];

// The first argument is the content of the car's JSON file.
export function driverOf({ seat }, { isNear }) {
  const { x, y, z, belt, reach } = { ...usualSeat, ...seat };
  const { suit = [0.16, 0.3, 0.75], helmet = [0.96, 0.95, 0.92], accent = [0.95, 0.36, 0.14] } = seat;
  const fromSeat = (right, up, forward) => [-x + right, y + up, z + forward];

  const mesh = new Mesh().append(
    smooth(helmetOf(helmet, accent, isNear).moved(fromSeat(0, 0.56, -0.08)), 80),
    cushion('driver', suit, fromSeat(0, 0.2, -0.04), [0.4, 0.52, 0.22], { round: 0.07, pitch: -14, taper: 0.9 })); // chest
  for (const side of [-1, 1]) {
    const shoulder = fromSeat(side * 0.19, 0.38, -0.08);
    const elbow = fromSeat(side * 0.25, 0.19, 0.2);
    const hand = fromSeat(side * 0.165, belt + 0.02 - y, reach - 0.11);
    mesh.append(
      tube('driver', suit, [shoulder, elbow, hand], [0.062, 0.052, 0.036], 6),
      cushion('driver', accent, hand, [0.06, 0.09, 0.08], { round: 0.02 })); // glove
  }
  return mesh;
}

// Returns a helmet around the origin, with a visor at the front and a stripe from front to back.
function helmetOf(colour, stripeColour, isNear) {
  const radius = 0.135;
  const profileSteps = isNear ? 8 : 4;
  const profile = Array.from({ length: profileSteps + 1 }, (_, i) => {
    const angle = ((-90 + (180 * i) / profileSteps) * Math.PI) / 180;
    return [Math.sin(angle) * radius * 0.92, Math.cos(angle) * radius];
  });
  const chinHeight = -0.07; // below, the ball is flatter
  const shaped = ([x, y, z]) => [x, y * 1.03 - (y < chinHeight ? (y - chinHeight) * 0.4 : 0), z * 1.12];

  const colourOf = (_, { points }) => {
    const [x, y, z] = scale(points.reduce(add), 1 / points.length);
    const isVisor = z > 0.045 && y > -0.035 && y < 0.07;
    if (isVisor) return visorColour;
    return Math.abs(x) < 0.03 ? stripeColour : colour;
  };
  return new Mesh().addLatheShape('driver', colour, profile, isNear ? 12 : 8).transformed(shaped).coloured(colourOf);
}
