import { Mesh } from '../../lib/mesh.mjs';
import { colour, mixNumber } from '../../lib/vector.mjs';
import { bodyOf } from '../cars/body.mjs';
import { cushion, fittingsOf } from '../cars/details.mjs';
import { finderOf, lineOf } from '../cars/surface.mjs';

// The bodies of what drives about, of the same sheet metal as the players' cars but with fewer lines in it.

// Lengths in metres; the ground is at 0 and the middle between the axles at z = 0.
//   mass         kg; light ones, so that they also back up a hill
//   belt         height of the lower edge of the windows
//   nose, tail   how high bonnet and boot end; boot: where it begins
//   cabin        from z to z at the belt; lean: how far its ends lean in
//   square       how square the corners are; above 10 it is a box
//   side         the side windows, from z to z at the belt; posts: places of what stands between them
//   lamps        [x from, x to, y from, y to] of one in front and one behind
//   bed, panels  an open bed, and closed sides, from z to z
//   body, hold   driver's house and the box behind it, from z to z; holdHeight: its top
export const shapes = {
  hatch: {
    mass: 750, length: 3.9, width: 1.74, belt: 0.92, height: 1.46, nose: 0.74, tail: 0.9, cabin: [-1.84, 0.98], lean: [0.34, 0.8], axles: [-1.2, 1.25],
    side: [-1.45, 0.62], posts: [-0.36], lamps: [[0.4, 0.74, 0.54, 0.68], [0.56, 0.8, 0.62, 0.88]],
  },
  sedan: {
    mass: 900, length: 4.6, width: 1.82, belt: 0.92, height: 1.42, nose: 0.73, tail: 0.96, cabin: [-1.62, 1.0], lean: [0.78, 0.92], axles: [-1.35, 1.4],
    side: [-1.2, 0.62], posts: [-0.3], lamps: [[0.44, 0.8, 0.55, 0.66], [0.36, 0.82, 0.7, 0.83]], boot: -1.6,
  },
  suv: {
    mass: 1000, length: 4.6, width: 1.92, belt: 1.1, height: 1.78, nose: 0.98, tail: 1.08, cabin: [-2.16, 1.04], lean: [0.24, 0.6], axles: [-1.35, 1.4], wheel: 0.4, square: 9,
    side: [-1.9, 0.68], posts: [-0.98, -0.16], lamps: [[0.5, 0.84, 0.74, 0.89], [0.68, 0.9, 0.74, 1.06]],
  },
  pickup: {
    mass: 1000, length: 5.2, width: 1.95, belt: 1.12, height: 1.8, nose: 1.0, tail: 1.1, cabin: [-0.72, 1.24], lean: [0.14, 0.64], axles: [-1.6, 1.6], wheel: 0.41, square: 9,
    side: [-0.5, 0.86], posts: [0.16], lamps: [[0.5, 0.85, 0.76, 0.92], [0.72, 0.9, 0.74, 1.04]], bed: [-2.44, -0.84],
  },
  van: {
    mass: 1050, length: 5, width: 1.98, belt: 1.25, height: 2.2, nose: 1.06, tail: 1.24, cabin: [-2.42, 2.06], lean: [0.06, 0.94], axles: [-1.5, 1.55], wheel: 0.36, square: 12,
    side: [0.42, 1.62], posts: [], lamps: [[0.52, 0.84, 0.76, 0.96], [0.78, 0.93, 0.8, 1.2]], panels: [-2.1, 0.3],
  },
  truck: {
    mass: 1150, length: 7.4, width: 2.3, belt: 1.5, height: 2.55, nose: 1.44, tail: 1.46, cabin: [1.95, 3.66], lean: [0.04, 0.34], axles: [-2.2, 2.5], wheel: 0.48, square: 14,
    side: [2.24, 3.3], posts: [], lamps: [[0.66, 1.0, 0.72, 0.9], [0.68, 1.02, 0.89, 1.03]], body: [1.86, 3.7], hold: [-3.65, 1.72], holdHeight: 3.3,
  },
  bus: {
    mass: 1200, length: 10.2, width: 2.5, belt: 1.35, height: 2.85, nose: 1.33, tail: 1.33, cabin: [-5.03, 5.06], lean: [0.06, 0.24], axles: [-2.9, 3.2], wheel: 0.5, square: 16,
    side: [-4.7, 4.6], posts: [-3.4, -2.1, -0.8, 0.5, 1.8, 3.1], lamps: [[0.74, 1.08, 0.62, 0.8], [0.96, 1.16, 0.8, 1.2]],
  },
};

const isBox = ({ square = 7 }) => square > 10;
const lowOf = ({ wheel = 0.34 }) => wheel * 0.62; // where the body begins
const sillOf = ({ belt }) => belt + 0.04;
const topOf = (shape) => shape.height - (isBox(shape) ? 0.26 : 0.13); // of the windows
// Where the cabin ends at some height: in front (way 1) or behind (-1).
const edgeOf = ({ belt, height, cabin: [rear, front], lean }, y, way) => {
  const share = (y - belt) / (height - belt);
  return way > 0 ? front - lean[1] * share : rear + lean[0] * share;
};

function bodyLines(shape) {
  const { length, width, belt, nose, tail, cabin: [rear, front], square = 7, boot, body: [back, ahead] = [-length / 2, length / 2] } = shape;
  const [half, low, box] = [width / 2, lowOf(shape), isBox(shape)];
  const deck = [[back, tail], ...(boot ? [[boot, belt + 0.02]] : []), [(rear + front) / 2, belt], [front - 0.1, mixNumber(belt, nose, 0.16)], [ahead - 0.1, nose]];
  const upTo = (share) => deck.map(([z, y]) => [z, mixNumber(low + 0.15, y, share)]);
  const taper = box ? 0.02 : 0.07;
  const line = (y, out, inFront, behind, more) => ({
    y, x: [[back, out - taper * 0.8], [(back + ahead) / 2, out], [ahead, out - taper]], front: ahead - inFront, rear: back + behind,
    frontBow: box ? 0.1 : 0.2, rearBow: box ? 0.03 : 0.1, corner: square, steps: 2, ...more,
  });
  return {
    body: [
      line(low, half - 0.1, 0.08, 0.06, { slot: 'dark', steps: 1 }),
      line(low + 0.15, half - 0.03, 0, 0),
      line(upTo(0.5), half - 0.015, 0, 0),
      line(upTo(0.84), half, 0.04, 0.02, { sharp: true }),
      line(upTo(1), half - (box ? 0.03 : 0.07), box ? 0.05 : 0.16, 0.06),
    ],
    top: { crown: [[back, 0.01], [front, 0.03], [ahead, 0.02]] },
  };
}

function cabinOf(shape) {
  const { length, width, belt, height, square = 7, body: [back, ahead] = [-length / 2, length / 2] } = shape;
  const box = isBox(shape), taper = box ? 0.02 : 0.09;
  const line = (share, inwards, more) => {
    const y = mixNumber(belt - 0.03, height - 0.035, share), out = width / 2 - inwards;
    return {
      y, x: [[back, out - taper * 0.8], [(back + ahead) / 2, out], [ahead, out - taper]], front: edgeOf(shape, y, 1), rear: edgeOf(shape, y, -1),
      frontBow: box ? 0.1 : 0.26 - 0.08 * share, rearBow: box ? 0.03 : 0.1, corner: square, steps: 2, ...more,
    };
  };
  const [foot, middle, eaves, roof] = box ? [0.04, 0.05, 0.08, 0.16] : [0.1, 0.14, 0.22, 0.32];
  return { lines: [line(0, foot, { steps: 3 }), line(0.5, middle), line(0.86, eaves), line(1, roof)], crown: 0.03 };
}

function glassOf(shape) {
  const { width, belt, height, side, posts, hold } = shape;
  const [sill, top, box] = [sillOf(shape), topOf(shape), isBox(shape)];
  const leaning = (z, way) => z + (edgeOf(shape, top, way) - edgeOf(shape, belt, way));
  const pane = width / 2 - (box ? 0.16 : 0.23);
  return {
    side: [[side[1], sill, 0.04], [side[0], sill, 0.06], [leaning(side[0], -1), top, 0.08], [leaning(side[1], 1), top, 0.08]],
    pillar: posts.map((z) => [[z, belt], [z + (box ? 0 : -0.04), height]]),
    front: [[0, sill], [pane, sill + 0.01], [pane - (box ? 0.02 : 0.1), top + 0.02], [0, top + 0.03]],
    ...(!hold && { rear: [[0, sill + 0.04], [pane - 0.04, sill + 0.04], [pane - (box ? 0.06 : 0.14), top], [0, top + 0.01]] }),
  };
}

// Lamps, grille, bumpers and the bed.
function cutsOf(shape) {
  const { width, lamps: [head, tail], hold, bed } = shape;
  const [half, low] = [width / 2, lowOf(shape)];
  const lamp = ([x0, x1, y0, y1], slot, rear) => ({
    points: [[x0, y0], [x1, y0 + 0.01], [x1, y1], [x0 + 0.03, y1 - 0.01]], rear, inset: 0.025, round: 0.03, colour: rear ? [1.6, 0.25, 0.35] : 1.4,
    inlays: [{ points: [[x0 + 0.03, y0 + 0.025], [x1 - 0.03, y0 + 0.03], [x1 - 0.03, y1 - 0.025], [x0 + 0.05, y1 - 0.03]], slot, round: 0.02, far: true }],
  });
  const across = (from, to, out, up = out) => [[-0.05, from], [out, from], [up, to], [-0.05, to]];
  return [
    lamp(head, 'lamp', false), ...(hold ? [] : [lamp(tail, 'tail', true)]),
    { points: across(head[2], head[3] - 0.02, head[0] - 0.06), inset: 0.03, colour: 0.7 },
    { points: across(low + 0.12, low + 0.24, half * 0.6, half * 0.55), inset: 0.03, colour: 0.5 },
    ...(hold ? [] : [{ points: across(low + 0.1, low + 0.21, half * 0.7, half * 0.64), rear: true, colour: 1 }]),
    ...(bed ? [{ view: 'top', points: across(bed[0], bed[1], half - 0.16), inset: [0, -0.42, 0], round: 0.02, colour: 1.6, wall: 1.2 }] : []),
  ];
}

// Around doors and tailgate.
function seamsOf(shape) {
  const { belt, height, side, posts, panels, hold, lamps: [, [besideLamp]] } = shape;
  const low = lowOf(shape), gate = besideLamp - 0.06;
  const upright = (z, top = belt + 0.01) => ({ points: [[z, top], [z, low + 0.2]], width: 0.016 });
  const behind = (points, width = 0.016) => ({ view: 'front', rear: true, points, width });
  const doors = hold ? [side[0] - 0.05] : [side[1] + 0.02, ...posts.slice(isBox(shape) ? -1 : 0)];
  return [
    ...doors.map((z) => upright(z)),
    ...(panels ? [...panels.map((z) => upright(z, height - 0.2)), behind([[0, height - 0.15], [0, low + 0.26]], 0.024)] : []),
    ...(gate > 0.4 && !isBox(shape) ? [behind([[gate, belt + 0.02], [gate - 0.04, low + 0.3], [-0.02, low + 0.29]])] : []),
  ];
}

// As the generator of the players' cars reads a car.
function carOf(shape) {
  const { length, width, belt, axles, wheel = 0.34, side } = shape;
  const box = isBox(shape);
  return {
    finest: 0.5, halfWidth: width / 2, halfLength: length / 2, columns: box ? 22 : 26, cabinColumns: box ? 18 : 22, floor: lowOf(shape), flare: box ? [0, 0] : [0.04, 0.04],
    wheels: { front: axles[1], rear: axles[0], track: width - 0.22, radius: wheel, width: 0.22 }, arch: 0.05,
    ...bodyLines(shape), cabin: cabinOf(shape), glass: glassOf(shape), cuts: cutsOf(shape), seams: seamsOf(shape),
    fittings: { mirror: [width / 2 - 0.1, belt + 0.08, side[1] - 0.05], wipers: false },
  };
}

// The box of a truck, on its frame.
function holdOf({ width, length, hold, holdHeight, axles, wheel, lamps: [, [x0, x1, y0, y1]] }, near = true) {
  const [half, end] = [width / 2, length / 2];
  const [middle, long, floor] = [(hold[0] + hold[1]) / 2, hold[1] - hold[0], wheel * 2 + 0.12];
  const tall = holdHeight - floor;
  const mesh = new Mesh();
  if (near) mesh.append(cushion('second', [1, 1, 1], [0, floor + tall / 2, middle], [width, tall, long], { round: 0.05 }));
  else mesh.box('second', [1, 1, 1], [-half, floor, hold[0]], [half, holdHeight, hold[1]]).box('dark', [1, 1, 1], [-0.5, floor - 0.4, hold[0]], [0.5, floor, hold[1] + 0.6]);
  const part = (slot, shade, at, size, round = 0.01) => mesh.append(cushion(slot, [shade, shade, shade], at, size, { round }));
  for (const x of [-1, 1]) part('tail', 1, [(x * (x0 + x1)) / 2, (y0 + y1) / 2, -end - 0.01], [x1 - x0, y1 - y0, 0.06], 0.02);
  if (!near) return mesh;
  part('dark', 1.4, [0, floor - 0.1, middle], [width - 0.3, 0.2, long - 0.05], 0.02);
  part('dark', 1, [0, floor - 0.34, middle + 0.4], [0.8, 0.34, long + 0.7], 0.02);
  part('dark', 1, [0, floor + tall / 2, hold[0]], [0.02, tall - 0.12, 0.03], 0.005); // between its doors
  part('dark', 1.8, [0, 0.62, -end + 0.1], [width - 0.2, 0.14, 0.1], 0.02);
  for (const x of [-1, 1]) {
    const guarded = axles[1] - axles[0] - wheel * 3.6; // keeps others from under it
    part('dark', 1.8, [x * (half - 0.06), 0.68, (axles[0] + axles[1]) / 2 + 0.1], [0.04, 0.36, guarded]);
    part('dark', 1.4, [x * 0.6, 0.8, -end + 0.12], [0.08, 0.4, 0.06]);
    part('dark', 1.2, [x * (half - 0.22), floor - 0.36, axles[0] - wheel * 1.35], [0.4, 0.5, 0.03]); // mud flap
    part('dark', 2, [x * half * 0.45, floor + tall / 2, hold[0] - 0.01], [0.035, tall - 0.2, 0.04]); // bolt of a door
  }
  return mesh;
}

const roofRack = ({ width, height, cabin: [rear, front], lean }) => {
  const [half, middle] = [width / 2, (rear + lean[0] + front - lean[1]) / 2];
  const mesh = new Mesh();
  for (const x of [-1, 1]) mesh.append(cushion('dark', [2, 2, 2], [x * (half - 0.36), height + 0.05, middle], [0.035, 0.035, 1.5], { round: 0.01 }));
  return { mesh, middle, top: height + 0.07 };
};

// Paint is white here: a shape is made once for all that have it.
export function shellOf(name) {
  const shape = shapes[name];
  const car = carOf(shape);
  const half = bodyOf(car, car.finest);
  const find = finderOf(half);
  const rear = shape.hold ? shape.hold[1] : -Infinity; // there its wheels stand free
  half.polygons = half.polygons.filter(({ slot, points }) => slot !== 'interior' && points.some(([, , z]) => z > rear));
  const extra = fittingsOf(car, false);
  const mesh = new Mesh().append(half, extra.half).withMirror().append(extra.whole);
  if (shape.hold) mesh.append(holdOf(shape));
  const plate = (y, way) => {
    const z = find('front', [0.02, y], way)[2] + 0.012 * way;
    const points = [[-0.26, y - 0.06, z], [-0.26, y + 0.06, z], [0.26, y + 0.06, z], [0.26, y - 0.06, z]];
    mesh.face('plate', [1, 1, 1], ...(way > 0 ? points.reverse() : points));
  };
  plate(car.floor + 0.3, 1);
  if (!shape.hold) plate((car.floor + shape.tail) * 0.5 + 0.06, -1);
  return mesh;
}

// The same with a tenth of the faces: nothing is cut into it.
export function farShellOf(name) {
  const shape = shapes[name];
  const { body, cabin, halfWidth: half } = carOf(shape);
  const { axles, wheel = 0.34, side, panels, hold, lamps } = shape;
  const mesh = new Mesh();
  const turns = [0, 0.2, 0.25, 0.3, 0.5, 0.7, 0.75, 0.8, 1];
  const stack = (lines, slotOf) => {
    const rings = lines.map((line) => turns.map(lineOf(line)));
    mesh.sheet(rings, (row, column) => [slotOf(row, column), [1, 1, 1]]);
    mesh.face('paint', [1, 1, 1], ...rings.at(-1), [0, rings.at(-1)[0][1], rings.at(-1)[0][2]]);
  };
  stack(body, (row) => (row ? 'paint' : 'dark'));
  const before = mesh.polygons.length;
  const windows = ['rear', 'rear', null, 'side', 'side', null, 'front', 'front'].map((place) => place && !(hold && place === 'rear') && !(panels && place === 'side'));
  stack(cabin.lines, (row, column) => (row < 2 && windows[column] ? 'glass' : 'paint'));
  mesh.polygons.slice(before).forEach((polygon) => { polygon.isCabin = true; });
  for (const z of axles) {
    const arch = Array.from({ length: 7 }, (_, i) => [half + 0.008, wheel + Math.sin((Math.PI * i) / 6) * wheel * 1.16, z - Math.cos((Math.PI * i) / 6) * wheel * 1.16]);
    if (!hold || z > side[0]) mesh.face('dark', [0.4, 0.4, 0.4], ...arch.reverse());
  }
  lamps.forEach(([x0, x1, y0, y1], isRear) => {
    if (hold && isRear) return; // on its box
    const way = isRear ? -1 : 1;
    const outline = Array.from({ length: 60 }, (_, i) => lineOf(body[3])(isRear ? i / 150 : 1 - i / 150)); // from the middle to the side
    const at = (x) => (outline.find(([out]) => out >= x) ?? outline.at(-1))[2];
    const points = [[x0, y0], [x0, y1], [x1, y1], [x1, y0]].map(([x, y]) => [x, y, at(x) + 0.07 * way]);
    mesh.face(isRear ? 'tail' : 'lamp', [1, 1, 1], ...(isRear ? points : points.reverse()));
  });
  mesh.withMirror();
  if (hold) mesh.append(holdOf(shape, false));
  return mesh;
}

// In the colours of one vehicle: `second` is that of its roof or box.
export function paintedShell(shell, { shape, paint, second = paint, extras = [] }) {
  const [look, other, rubber] = [colour(paint), colour(second), [0.105, 0.113, 0.16]];
  const times = (a, b) => a.map((value, i) => Math.min(1, value * (b[i] ?? 1)));
  const colours = { paint: look, second: other, dark: rubber, chrome: [0.75, 0.78, 0.86], glass: colour('#18203F'), plate: colour('#F4EFE6') };
  const slots = { second: 'paint', chrome: 'paint', dark: 'body', plate: 'body' };
  const mesh = new Mesh().append(shell);
  if (extras.includes('rack')) {
    const { mesh: rack, middle, top } = roofRack(shapes[shape]);
    mesh.append(rack, cushion('luggage', colour('#1CC8B7'), [-0.2, top + 0.13, middle - 0.2], [0.52, 0.26, 0.66], { round: 0.04 }), cushion('luggage', colour('#FFC93C'), [0.28, top + 0.1, middle], [0.3, 0.2, 0.85], { round: 0.04 }));
  }
  if (extras.includes('taxi')) mesh.append(cushion('lamp', [1, 1, 1], [0, shapes[shape].height + 0.07, -0.1], [0.6, 0.16, 0.2], { round: 0.04, taper: 0.85 }));
  mesh.polygons = mesh.polygons.map((polygon) => {
    const { slot, isCabin } = polygon;
    const base = slot === 'paint' && isCabin ? other : colours[slot];
    const tint = base ? (Array.isArray(polygon.colour[0]) ? polygon.colour.map((one) => times(one, base)) : times(polygon.colour, base)) : polygon.colour;
    return { ...polygon, slot: slots[slot] ?? (slot === 'luggage' ? 'body' : slot), colour: tint };
  });
  return mesh;
}
