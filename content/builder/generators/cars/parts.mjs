import { circle, Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { cushion, tube } from './details.mjs';
import { smooth } from './smoothing.mjs';

// Add-ons that are fitted to each base car. `find` looks up places on its body (finderOf).
const white = [1, 1, 1];
const mirrored = (mesh) => new Mesh().append(mesh).withMirror();

// A wing: a profile from [x] to the other side, with ends a little lower.
function wing(slot, colour, [y, z], half, depth, thick, { droop = 0.02, pitch = 8, sections = 6 } = {}) {
  const angle = (pitch * Math.PI) / 180;
  const ring = (x) => {
    const drop = droop * (x / half) ** 2;
    return [[-0.5, 0.0], [-0.3, 0.5], [0.1, 0.62], [0.5, 0.1], [0.1, -0.18], [-0.3, -0.2]].map(([a, b]) => {
      const [back, up] = [a * depth, b * thick];
      return [x, y - drop + up * Math.cos(angle) - back * Math.sin(angle), z + back * Math.cos(angle) + up * Math.sin(angle)];
    });
  };
  const rings = Array.from({ length: sections + 1 }, (_, i) => ring(-half + (2 * half * i) / sections));
  const mesh = new Mesh();
  for (let i = 0; i < sections; i += 1) rings[i].forEach((point, k) => {
    const next = (k + 1) % 6;
    mesh.face(slot, colour, point, rings[i][next], rings[i + 1][next], rings[i + 1][k]);
  });
  mesh.face(slot, colour, ...rings[0]).face(slot, colour, ...[...rings.at(-1)].reverse());
  return smooth(facingOut(mesh), 50);
}
// Closed shapes may be made in either direction: their volume tells which way is out.
export function facingOut(mesh) {
  const volume = mesh.polygons.reduce((sum, { points: [a, ...rest] }) => sum + rest.slice(1).reduce((part, c, i) => {
    const b = rest[i];
    return part + a[0] * (b[1] * c[2] - b[2] * c[1]) - a[1] * (b[0] * c[2] - b[2] * c[0]) + a[2] * (b[0] * c[1] - b[1] * c[0]);
  }, 0), 0);
  if (volume < 0) mesh.polygons.forEach((polygon) => polygon.points.reverse());
  return mesh;
}

export function spoilers(car, find) {
  const { z, half } = car.spoiler;
  const deck = (x, back = 0) => find('top', [x, z + back])[1];
  const strut = (x, top, size = 0.016) => facingOut(new Mesh().loft('spoiler', [0.35, 0.35, 0.38], [[deck(x) - 0.03, 0.1], [top + 0.01, 0.05]].map(([y, long]) => [[x - size / 2, y, z - long], [x - size / 2, y, z + long * 0.6], [x + size / 2, y, z + long * 0.6], [x + size / 2, y, z - long]]), { bottom: true }));
  const plate = (x, y, tall, long) => cushion('spoiler', white, [x, y, z - 0.02], [0.02, tall, long], { round: 0.006 });
  const high = deck(half * 0.55) + (car.spoiler.high ?? 0.2);
  const lip = () => wing('spoiler', white, [Math.max(deck(0), deck(half * 0.8)) + 0.035, z - 0.04], half * 0.97, 0.2, 0.06, { droop: Math.max(0, deck(0) - deck(half * 0.9)) + 0.005, pitch: 14 });
  return [
    lip,
    (far) => { const made = wing('spoiler', white, [high, z - 0.04], half, 0.3, 0.045, { droop: -0.01, pitch: 9, sections: far ? 2 : 8 }); if (!far) made.append(mirrored(strut(half * 0.55, high)), mirrored(plate(half, high, 0.1, 0.3))); return made; },
    (far) => {
      const made = wing('spoiler', white, [high + 0.06, z - 0.06], half * 1.05, 0.26, 0.04, { droop: -0.02, pitch: 12, sections: far ? 2 : 8 });
      if (!far) made.append(wing('spoiler', [0.5, 0.5, 0.55], [high - 0.07, z + 0.02], half * 1.03, 0.2, 0.035, { pitch: 6, droop: -0.02 }), mirrored(strut(half * 0.45, high + 0.05)), mirrored(plate(half * 1.05, high, 0.22, 0.3)));
      return made;
    },
  ];
}

export function roofRails(car, find) {
  const [front, rear] = car.roof; // z of its ends
  const x = car.cabin.lines.at(-1).x;
  const half = (Array.isArray(x) ? Math.max(...x.map(([, value]) => value)) : x) * 0.96;
  const at = (side, z, up = 0) => { const found = find('top', [side, z]); return [side, found[1] + up, z]; };
  const places = [0, 0.12, 0.5, 0.88, 1].map((share) => front + (rear - front) * share);
  const bar = () => mirrored(tube('spoiler', white, places.map((z, i) => at(half, z, i % 4 ? 0.05 : -0.01)), 0.014, 6));
  const cross = (z) => tube('spoiler', white, [-half, 0, half].map((side) => [side, at(half, z, 0.055)[1] + (side ? 0 : Math.max(0, at(0, z)[1] - at(half, z)[1])), z]), 0.013, 6);
  return [
    bar,
    (far) => { const made = bar(); if (!far) made.append(cross(places[1]), cross(places[3]), cushion('spoiler', [0.4, 0.4, 0.44], [0, at(0, places[2])[1] + 0.13, places[2]], [half * 1.3, 0.15, Math.abs(front - rear) * 0.9], { round: 0.05, taper: 0.86 })); return made; },
  ];
}

export function sideSkirts(car, find) {
  const { wheels, halfWidth } = car;
  const [rear, front] = [wheels.rear + (wheels.rearRadius ?? wheels.radius) + 0.09, wheels.front - wheels.radius - 0.09];
  const y = 0.19;
  const blade = (out, slope = 0.03) => {
    const ring = (at, grow) => [[0.72, at, rear], [0.72, at, front], [halfWidth - 0.06 + out * 0.4 + grow, at, front], [halfWidth - 0.02 + out + grow, at, (rear + front) / 2 - 0.3], [halfWidth + out * 1.1 + grow, at, rear]];
    return mirrored(facingOut(new Mesh().loft('spoiler', white, [ring(y - slope, 0), ring(y, 0.004)], { bottom: true })));
  };
  const fin = (z) => mirrored(cushion('spoiler', [0.6, 0.6, 0.64], [halfWidth + 0.03, y + 0.05, z], [0.016, 0.12, 0.16], { round: 0.006 }));
  return [() => blade(0.02), (far) => { const made = blade(0.05, 0.025); if (!far) made.append(fin(rear + 0.12), fin(rear + 0.36)); return made; }];
}

// A round lamp that faces forward: its housing and its glowing pane.
function lamp([x, y, z], size) {
  const turn = (mesh) => mesh.placed(([a, b, c]) => [x + c, y + b, z + a]);
  const turned = (slot, colour, profile) => { const mesh = new Mesh().turned(slot, colour, profile, 12); return smooth(turn(mesh).placed((point) => point), 40); };
  const housing = turned('spoiler', [0.45, 0.45, 0.5], [[-0.07, 0], [-0.06, size * 0.7], [0, size], [0.012, size * 0.97], [0.006, size * 0.84]].reverse());
  const pane = turned('lamp', white, [[0.004, size * 0.85], [0.008, 0]]);
  // x and z changed places, so the faces lie on their other sides.
  for (const mesh of [housing, pane]) mesh.polygons.forEach((polygon) => { polygon.points.reverse(); polygon.normals = undefined; });
  return { housing: smooth(housing, 40), pane: smooth(pane, 40) };
}

export function focusLights(car, find) {
  const made = (places, size) => {
    const lamps = places.map((place) => lamp(place, size));
    return { glow: new Mesh().append(...lamps.map(({ pane }) => pane)), body: new Mesh().append(...lamps.map(({ housing }) => housing)) };
  };
  const nose = (x, y) => add(find('front', [x, y]), [0, 0, 0.05]);
  const bumper = made([-1, 1].flatMap((side) => [0.16, 0.34].map((x) => { const [, y, z] = nose(x, car.lampHeight); return [x * side, y, z]; })), 0.07);
  const roofZ = car.roof[0] - 0.05;
  const roofY = find('top', [0.2, roofZ])[1] + 0.07;
  const bar = made([-0.39, -0.13, 0.13, 0.39].map((x) => [x, roofY, roofZ]), 0.065);
  bar.body.append(tube('spoiler', white, [[-0.5, roofY - 0.05, roofZ - 0.04], [0.5, roofY - 0.05, roofZ - 0.04]], 0.018, 6));
  return [bumper, bar];
}

// Armour: rough steel plates with rivets. Each gives the mesh, near or simple.
const steel = [0.36, 0.38, 0.43], rust = [0.44, 0.3, 0.22], warning = [0.95, 0.72, 0.12], black = [0.12, 0.12, 0.15];
const spike = (base, tip, size) => { const made = tube('armour', [0.75, 0.76, 0.8], [base, tip], [size, 0.003], 5); return made; };
export function frontArmour(car, find) {
  const tall = car.lampHeight / 0.48;
  const z = find('front', [0, car.lampHeight])[2] + 0.09;
  const half = car.halfWidth * 0.82;
  const plate = (near) => {
    const mesh = new Mesh();
    for (const side of [-1, 1]) {
      // A plough in slanting stripes.
      const corner = (share, y) => [half * share * side, y - share * 0.03, z + (y < 0.4 * tall ? 0.2 : 0.07) - share * 0.3];
      for (let i = 0; i < 5; i += 1) {
        const [from, to] = [i / 5, (i + 1) / 5];
        const lean = (share) => Math.min(1, Math.max(0, share + (share > 0 && share < 1 ? 0.08 : 0)));
        const plate = [corner(from, 0.24 * tall), corner(lean(from), 0.52 * tall), corner(lean(to), 0.52 * tall), corner(to, 0.24 * tall)];
        mesh.append(facingOut(new Mesh().loft('armour', i % 2 ? black : warning, [plate.map(([x, y, at]) => [x, y, at - 0.045]), plate], { bottom: true })));
      }
      if (near) for (const share of [0.3, 0.7]) { const at = corner(share, 0.39 * tall); mesh.append(spike(at, add(at, [side * share * 0.06, 0.01, 0.2]), 0.03)); }
    }
    if (near) for (const y of [0.62 * tall, 0.7 * tall]) mesh.append(tube('armour', steel, [[-half, y, z - 0.26], [-half * 0.6, y, z - 0.02], [half * 0.6, y, z - 0.02], [half, y, z - 0.26]], 0.022, 6));
    return mesh;
  };
  return [plate];
}
export function backArmour(car, find) {
  const z = find('front', [0, 0.5], -1)[2] - 0.06;
  const half = car.halfWidth * 0.86;
  return [(near) => {
    const mesh = new Mesh().append(cushion('armour', steel, [0, 0.36, z], [half * 2, 0.2, 0.06], { round: 0.015 }), cushion('armour', rust, [0, 0.66, z - 0.02], [half * 1.7, 0.08, 0.05], { round: 0.015 }));
    if (near) {
      for (const x of [-0.62, -0.3, 0.3, 0.62]) mesh.append(tube('armour', steel, [[x, 0.3, z - 0.05], [x, 0.72, z - 0.05]], 0.022, 6));
      for (const x of [-0.46, 0, 0.46]) mesh.append(spike([x, 0.36, z - 0.02], [x, 0.37, z - 0.2], 0.03));
    }
    return mesh;
  }];
}
// Saw blades that stick out of the sills, three a side, with the places of their hubs.
export function sideBlades({ wheels, halfWidth }) {
  const [teeth, radius, thick] = [12, 0.21, 0.016];
  const ring = (y) => Array.from({ length: teeth * 2 }, (_, i) => {
    const [angle, out] = [((i - (i % 2) * 0.7) / (teeth * 2)) * Math.PI * 2, i % 2 ? radius * 0.8 : radius];
    return [Math.sin(angle) * out, y, Math.cos(angle) * out];
  });
  const mesh = facingOut(new Mesh().loft('armour', [0.8, 0.82, 0.88], [ring(-thick), ring(thick)], { bottom: true })).append(tube('armour', rust, [[0, -0.035, 0], [0, 0.035, 0]], 0.06, 8));
  const [rear, front] = [wheels.rear + 0.75, wheels.front - 0.75];
  const places = [1, -1].flatMap((side) => [0, 0.5, 1].map((part) => [side * (halfWidth + 0.03), 0.36, rear + (front - rear) * part]));
  return { mesh, places };
}

export function sideArmour(car) {
  const { wheels, halfWidth } = car;
  const [rear, front] = [wheels.rear + 0.46, wheels.front - 0.46];
  const plates = (near) => {
    const half = new Mesh();
    const count = 3;
    for (let i = 0; i < count; i += 1) {
      const long = (front - rear) / count;
      half.append(cushion('armour', i % 2 ? rust : steel, [halfWidth + 0.005, 0.45 + (i % 2) * 0.02, rear + long * (i + 0.5)], [0.045, 0.32, long * 0.96], { round: 0.012 }));
      if (near) for (const y of [0.34, 0.57]) half.append(cushion('armour', [0.72, 0.73, 0.78], [halfWidth + 0.03, y, rear + long * (i + 0.2)], [0.012, 0.03, 0.03], { round: 0.006 }));
    }
    if (near) half.append(tube('armour', steel, [[halfWidth - 0.02, 0.7, rear], [halfWidth + 0.04, 0.7, rear + 0.1], [halfWidth + 0.04, 0.7, front - 0.1], [halfWidth - 0.02, 0.7, front]], 0.02, 6));
    return mirrored(half);
  };
  return [plates, plates]; // the second has blades
}

// Things to put on a car for fun, standing on their origin, and where: on the roof, the bonnet, the boot, the nose, the tail.
export const ball = (colour, at, radius, sides = 10, slot = 'accessory') => smooth(facingOut(new Mesh().turned(slot, colour, Array.from({ length: 7 }, (_, i) => [Math.cos((i / 6) * Math.PI) * radius, Math.sin((i / 6) * Math.PI) * radius]), sides)).placed((point) => add(point, at)), 80);
const gold = [0.96, 0.74, 0.22], pink = [0.95, 0.42, 0.55], red = [0.9, 0.2, 0.22], night = [0.1, 0.11, 0.16], cream = [0.96, 0.93, 0.86], teal = [0.11, 0.78, 0.72];
const ringOf = (inner, outer) => {
  const mesh = new Mesh();
  const [small, large] = [circle(inner, 24), circle(outer, 24)];
  small.forEach((point, i) => mesh.faceBoth('accessory', i % 3 ? gold : cream, point, large[i], large[(i + 1) % 24], small[(i + 1) % 24]));
  return mesh;
};

export const accessories = {
  c1: { // roof
    Crown: () => {
      const ring = (y, size, up = 0) => Array.from({ length: 16 }, (_, i) => [Math.sin((i / 16) * 6.2832) * size, y + (i % 4 === 0 ? up : i % 4 === 2 ? -up * 0.4 : 0), Math.cos((i / 16) * 6.2832) * size]);
      const mesh = new Mesh().loft('accessory', gold, [ring(0, 0.2), ring(0.07, 0.21), ring(0.2, 0.25, 0.1)], { top: false });
      mesh.append(new Mesh().loft('accessory', [0.75, 0.52, 0.12], [ring(0, 0.19), ring(0.2, 0.24, 0.1)], { top: false }).placed((point) => point).coloured((colour) => colour));
      mesh.polygons.slice(-16).forEach((polygon) => polygon.points.reverse());
      for (let i = 0; i < 4; i += 1) mesh.append(ball(i % 2 ? red : teal, [Math.sin(i * 1.5708) * 0.25, 0.31, Math.cos(i * 1.5708) * 0.25], 0.03, 6));
      return mesh;
    },
    Fin: () => facingOut(new Mesh().loft('accessory', [0.42, 0.5, 0.62], [[0, 0.05, 0.3], [0.16, 0.035, 0.19], [0.32, 0.012, 0.05]].map(([y, x, z], i) => [[-x, y, -z - i * 0.06], [0, y, -z * 1.2 - i * 0.06], [x, y, -z - i * 0.06], [x * 0.3, y, z - i * 0.12], [-x * 0.3, y, z - i * 0.12]]))),
    Duck: () => new Mesh().append(ball([1, 0.82, 0.2], [0, 0.13, 0], 0.16), ball([1, 0.82, 0.2], [0, 0.33, 0.08], 0.11), cushion('accessory', [1, 0.5, 0.12], [0, 0.31, 0.2], [0.1, 0.035, 0.1], { round: 0.015 }), ball(night, [0.06, 0.37, 0.16], 0.018, 6), ball(night, [-0.06, 0.37, 0.16], 0.018, 6), cushion('accessory', [1, 0.82, 0.2], [0, 0.2, -0.17], [0.12, 0.05, 0.12], { round: 0.02, pitch: -40 })),
    // What moves has its pieces apart, and what moves them.
    Saturn: () => ({
      animation: { type: 'SaturnAnimation', saturn_Transform: 'Planet', saturnRing_Transform: 'Ring' },
      pieces: {
        Stand: { mesh: tube('accessory', [0.8, 0.8, 0.85], [[0, 0, 0], [0, 0.2, 0]], 0.014, 6) },
        Planet: { position: [0, 0.38, 0], mesh: ball([0.95, 0.62, 0.3], [0, 0, 0], 0.17, 14).coloured((colour, { points }) => (Math.abs(points[0][1] * 22) % 2 < 1 ? colour : [0.98, 0.8, 0.5])).append(ball(red, [0.13, 0.03, 0.08], 0.035, 6)) },
        Ring: { position: [0, 0.38, 0], rotation: [0, 0, 16], mesh: ringOf(0.22, 0.34) },
      },
    }),
    Saucer: () => ({
      animation: { type: 'AccessoriesAnimation', accessoriesGO_Transform: 'Saucer' },
      pieces: {
        Saucer: { position: [0, 0.42, 0], mesh: facingOut(new Mesh().loft('accessory', [0.72, 0.75, 0.85], [[0.08, -0.07], [0.3, -0.01], [0.3, 0.015], [0.12, 0.07]].map(([radius, y]) => circle(radius, 16, y)), { bottom: true }))
          .append(ball(teal, [0, 0.07, 0], 0.12, 10), ...[0, 1, 2, 3, 4, 5].map((i) => ball(i % 2 ? gold : red, [Math.sin(i * 1.0472) * 0.25, -0.03, Math.cos(i * 1.0472) * 0.25], 0.025, 6))) },
      },
    }),
  },
  c2: { // bonnet
    Blower: () => {
      const mesh = new Mesh().append(cushion('accessory', [0.62, 0.64, 0.7], [0, 0.07, 0], [0.3, 0.16, 0.38], { round: 0.03 }), cushion('accessory', [0.8, 0.82, 0.88], [0, 0.2, 0], [0.34, 0.13, 0.26], { round: 0.03 }));
      for (const x of [-0.1, 0, 0.1]) mesh.append(cushion('accessory', night, [x, 0.2, 0.13], [0.08, 0.08, 0.02], { round: 0.02 }));
      for (const x of [-0.17, 0.17]) for (const z of [-0.12, 0, 0.12]) mesh.append(tube('accessory', [0.85, 0.86, 0.9], [[x, 0.05, z], [x * 1.5, 0.1, z], [x * 1.75, 0.06, z - 0.05]], 0.018, 6));
      return mesh;
    },
    Star: () => {
      const ring = (z, size) => Array.from({ length: 10 }, (_, i) => { const r = i % 2 ? size * 0.42 : size; return [Math.sin(i * 0.62832) * r, 0.13 + Math.cos(i * 0.62832) * r, z]; });
      return new Mesh().append(facingOut(new Mesh().loft('accessory', gold, [ring(-0.015, 0.09), ring(0.015, 0.09)], { bottom: true })), tube('accessory', [0.8, 0.8, 0.85], [[0, 0, 0], [0, 0.06, 0]], 0.012, 6));
    },
  },
  c3: { // boot
    Key: () => {
      const mesh = tube('accessory', [0.8, 0.82, 0.88], [[0, 0, 0], [0, 0.26, 0]], 0.028, 8);
      for (const side of [-1, 1]) mesh.append(tube('accessory', gold, Array.from({ length: 11 }, (_, i) => [side * (0.13 + Math.cos((i / 10) * 6.2832) * 0.12), 0.36 + Math.sin((i / 10) * 6.2832) * 0.1, 0]), 0.03, 6));
      return mesh;
    },
    Flag: () => {
      const mesh = tube('accessory', [0.85, 0.86, 0.9], [[0, 0, 0], [0, 0.95, 0]], 0.009, 5);
      const points = Array.from({ length: 7 }, (_, i) => [Math.sin(i * 1.1) * 0.035, 0, -i * 0.085]);
      for (let i = 0; i < 6; i += 1) for (let row = 0; row < 4; row += 1) {
        const [a, b] = [points[i], points[i + 1]];
        const y = 0.6 + row * 0.085;
        mesh.faceBoth('accessory', (i + row) % 2 ? night : cream, [a[0], y, a[2]], [a[0], y + 0.085, a[2]], [b[0], y + 0.085, b[2]], [b[0], y, b[2]]);
      }
      return mesh;
    },
    Starwing: () => {
      const panel = (side, wide) => facingOut(new Mesh().loft('accessory', wide ? red : [0.24, 0.26, 0.4], [-0.012, 0.012].map((y) => [[0, y, -0.13], [0, y, 0.13], [side * 0.34, y + 0.07, 0.02], [side * 0.34, y + 0.07, -0.15]]), { bottom: true }))
        .append(tube('accessory', gold, [[side * 0.34, 0.07, -0.15], [side * 0.34, 0.07, 0.02]], 0.014, 6));
      return {
        animation: {
          type: 'StarwingAnimation', StarwingLeft0_Transform: 'Left0', StarwingLeft1_Transform: 'Left1', StarwingRight0_Transform: 'Right0', StarwingRight1_Transform: 'Right1',
          StarwingLeft0_TargetPos: -0.22, StarwingLeft1_TargetPos: -0.46,
        },
        pieces: {
          Body: { mesh: cushion('accessory', [0.24, 0.26, 0.4], [0, 0.07, 0], [0.34, 0.12, 0.34], { round: 0.04 }) },
          Left0: { position: [-0.02, 0.1, 0], mesh: panel(-1, false) }, Left1: { position: [-0.04, 0.115, -0.02], mesh: panel(-1, true) },
          Right0: { position: [0.02, 0.1, 0], mesh: panel(1, false) }, Right1: { position: [0.04, 0.115, -0.02], mesh: panel(1, true) },
        },
      };
    },
  },
  c4: { // nose
    Horns: () => { const mesh = cushion('accessory', [0.35, 0.2, 0.12], [0, 0.04, 0], [0.3, 0.09, 0.08], { round: 0.03 }); for (const s of [-1, 1]) mesh.append(tube('accessory', cream, [[0.12 * s, 0.04, 0], [0.34 * s, 0.04, 0.03], [0.5 * s, 0.14, 0.08], [0.54 * s, 0.3, 0.13]], [0.045, 0.042, 0.028, 0.004], 8)); return mesh; },
    RedNose: () => ball(red, [0, 0.06, 0.06], 0.13, 14),
  },
  c5: { // tail
    Cans: () => { const mesh = new Mesh(); [[-0.3, -0.4, teal], [-0.1, -0.62, red], [0.12, -0.5, gold], [0.33, -0.7, [0.75, 0.77, 0.82]]].forEach(([x, z, colour]) => mesh.append(tube('accessory', colour, [[x - 0.05, 0.04, z], [x + 0.05, 0.04, z + 0.03]], 0.036, 8), tube('accessory', night, [[x, 0.06, z], [x * 0.6, 0.22, 0]], 0.004, 3))); return mesh; },
    Tail: () => tube('accessory', pink, Array.from({ length: 14 }, (_, i) => [Math.sin(i * 0.95) * 0.07, 0.08 + i * 0.012 + Math.cos(i * 0.95) * 0.07, -i * 0.022]), 0.024, 6),
  },
};
