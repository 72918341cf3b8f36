import { circle, Mesh } from '../lib/mesh.mjs';
import { add, colour, mix, Random, scale, shade, yaw } from '../lib/vector.mjs';
import { garland, tyres, viewsIn } from './landing.mjs';
import { poster } from './tracks/posters.mjs';
import { props } from './tracks/props.mjs';

// The places that players can buy for their cars. There the car turns on its podium, in the origin, and the camera stays
// at +z: each is a stage that is seen from there with a long lens, some 12 m wide at the podium and 25 m wide 20 m behind.

const navy = colour('#12162E');
const steel = colour('#4A4F7A');
const white = colour('#F4F1E8');
const orange = colour('#FF6B2C');
const teal = colour('#2FE6D2');
const yellow = colour('#FFC93C');
const pink = colour('#FF4F9A');
const warm = colour('#FFE0A0');
const violet = colour('#8A5BD1');

const floorOf = (slot, look, half = 40, depth = 120) => new Mesh().face(slot, look, [-half, 0, -depth], [-half, 0, 20], [half, 0, 20], [half, 0, -depth]);
// What a wet or polished floor shows of all this. The floor over it has to be see-through.
const reflected = (mesh, strength = 0.55) => mesh.placed(([x, y, z]) => [x, -Math.max(0, y) - 0.01, z], true).coloured((look) => (Array.isArray(look[0]) ? look.map((one) => shade(one, strength)) : shade(look, strength)));

// A tube of light along points.
function neon(mesh, look, points, thickness = 0.07) {
  points.slice(1).forEach((point, i) => mesh.beam('light', look, points[i], point, thickness));
  return mesh;
}
const bow = (radius, from, to, z, steps = 36, [x, y] = [0, 0]) =>
  Array.from({ length: steps + 1 }, (_, i) => {
    const turn = ((from + ((to - from) * i) / steps) * Math.PI) / 180;
    return [x + Math.cos(turn) * radius, y + Math.sin(turn) * radius, z];
  });

// A helipad above a city at night.
function rooftop() {
  const random = new Random('rooftop');
  const back = new Mesh();
  const rows = [[-34, 9, 17, '#232A66'], [-58, 14, 30, '#1C2258'], [-92, 22, 48, '#171C4C'], [-140, 30, 70, '#13183F']];
  rows.forEach(([z, low, high, look], row) => {
    const reach = 16 + row * 14;
    for (let x = -reach; x < reach; ) {
      const [wide, top] = [random.between(3, 6) * (1 + row * 0.35), random.between(low, high) * (Math.abs(x) < 5 + row * 2 ? 0.62 : 1) - 14];
      const tone = shade(colour(look), random.between(0.85, 1.2));
      back.box('light', tone, [x, -20, z - 4], [x + wide, top, z]);
      const [pane, front] = [0.5 + row * 0.28, z + 0.15 + row * 0.2]; // clear of the wall, also for far eyes
      for (let y = top - pane; y > -1; y -= pane * 1.5) for (let at = x + pane * 0.6; at < x + wide - pane; at += pane * 1.35)
        if (random.chance(0.42)) back.face('light', shade(random.pick([warm, yellow, colour('#9FC4FF'), pink]), 1 - row * 0.17), [at + pane * 0.7, y - pane * 0.8, front], [at + pane * 0.7, y, front], [at, y, front], [at, y - pane * 0.8, front]);
      if (random.chance(0.3)) back.beam('light', tone, [x + wide / 2, top, z - 2], [x + wide / 2, top + 4, z - 2], 0.12).box('light', colour('#FF5060'), [x + wide / 2 - 0.2, top + 4, z - 2.2], [x + wide / 2 + 0.2, top + 4.4, z - 1.8]);
      x += wide + random.between(0, 1.2);
    }
  });
  // Signs on the nearest roofs, and the moon.
  neon(back, pink, bow(1.5, 0, 360, -33.6, 24, [-8.5, 4.4]), 0.14);
  neon(back, teal, [[-9.2, 3.7, -33.6], [-7.8, 3.7, -33.6], [-9.2, 5.1, -33.6], [-7.8, 5.1, -33.6]], 0.16);
  neon(back, yellow, [[7.4, 2.6, -33.6], [10.4, 2.6, -33.6], [10.4, 4.4, -33.6], [7.4, 4.4, -33.6], [7.4, 2.6, -33.6]], 0.13);
  for (const i of [0, 1, 2]) neon(back, orange, [[7.9 + i * 0.8, 3, -33.6], [8.3 + i * 0.8, 3.5, -33.6], [7.9 + i * 0.8, 4, -33.6]], 0.13);
  const moon = circle(7, 40).map(([x, , y]) => [x + 22, y + 36, -150]);
  back.face('light', colour('#FFF3D0'), ...moon.reverse());

  const roof = new Mesh();
  const edge = -11;
  roof.box('building', colour('#2A2F66'), [-30, 0, edge - 0.5], [30, 0.7, edge]).box('light', teal, [-30, 0.7, edge - 0.3], [30, 0.78, edge - 0.1]);
  for (let x = -28; x <= 28; x += 4) roof.box('building', steel, [x - 0.05, 0.7, edge - 0.25], [x + 0.05, 1.6, edge - 0.15]);
  roof.beam('building', steel, [-30, 1.6, edge - 0.2], [30, 1.6, edge - 0.2], 0.08);
  for (const side of [-1, 1]) {
    roof.box('building', colour('#343A7A'), [side * 8 - 1.6, 0, edge + 0.4], [side * 8 + 1.6, 2.1, edge + 3]).box('building', navy, [side * 8 - 1.3, 0.3, edge + 3], [side * 8 + 1.3, 1.8, edge + 3.04]);
    for (let i = 0; i < 5; i += 1) roof.box('building', steel, [side * 8 - 1.3, 0.45 + i * 0.28, edge + 3.02], [side * 8 + 1.3, 0.55 + i * 0.28, edge + 3.1]);
  }
  const marks = new Mesh();
  const ring = (inner, outer, look) => circle(inner, 64, 0.02).forEach((point, i, small) => {
    const large = circle(outer, 64, 0.02);
    marks.face('light', look, point, large[i], large[(i + 1) % 64], small[(i + 1) % 64]);
  });
  ring(5.2, 5.45, shade(yellow, 0.8));
  ring(6.6, 6.68, shade(teal, 0.7));
  return { Back: back, Roof: roof, Marks: marks, Mirror: reflected(new Mesh().append(back, roof)), Floor: floorOf('wet', [0.55, 0.6, 1]) };
}

// A filling station among red rocks, at noon.
function canyon() {
  const random = new Random('canyon');
  const land = new Mesh();
  const sand = ['#F0B878', '#E9AC6B'].map(colour);
  for (let x = -5; x < 5; x += 1) for (let z = -8; z < 2; z += 1) {
    const [x0, z0, x1, z1] = [x * 12, z * 12, (x + 1) * 12, (z + 1) * 12];
    land.face('building', sand[(x + z) & 1], [x0, 0, z0], [x0, 0, z1], [x1, 0, z1], [x1, 0, z0]);
  }
  for (const [x, z, turn, size] of [[-26, -78, 20, 0.55], [20, -88, 140, 0.6], [38, -70, 250, 0.45], [-4, -110, 80, 0.62]]) land.append(props.mesa(random).standing([x, -1, z], turn, size));
  for (const [x, z, size] of [[-11.5, -30, 0.8], [13, -36, 0.7]]) land.append(props.needle(random).standing([x, -0.5, z], random.between(0, 360), size));
  for (const [x, z] of [[-7.5, -6], [-9.4, -14], [9.6, -15.5], [-15, -24], [12.5, -22]]) land.append(props.cactus(random).standing([x, 0, z], random.between(0, 360), random.between(0.8, 1.15)));
  for (let i = 0; i < 16; i += 1) {
    const [x, z] = [random.between(-20, 20), random.between(-34, -6)];
    if (Math.hypot(x, z) > 6) land.append((i % 3 ? props.scrub : props.rock)(random).standing([x, 0, z], random.between(0, 360), random.between(0.25, 0.6)));
  }

  const stop = new Mesh();
  const at = [4.2, 0, -11];
  const own = new Mesh();
  own.box('building', colour('#D9D2C4'), [-6.4, 0, -2.2], [6.4, 0.16, 2.2]);
  own.box('building', white, [-6, 3.6, -2.2], [6, 4.2, 2.2], { topColour: colour('#E6472E') }).box('building', colour('#E6472E'), [-6.03, 3.72, -2.23], [6.03, 4.06, 2.23]);
  for (const x of [-4.6, 4.6]) own.box('building', white, [x - 0.16, 0, -0.16], [x + 0.16, 3.6, 0.16]);
  for (const x of [-2.2, 0.6]) {
    own.box('building', colour('#1CA79C'), [x - 0.45, 0.16, -0.35], [x + 0.45, 1.8, 0.35]).box('building', white, [x - 0.36, 1.05, 0.35], [x + 0.36, 1.6, 0.38]).box('building', navy, [x - 0.28, 1.25, 0.38], [x + 0.28, 1.5, 0.4]);
    own.append(new Mesh().loft('building', colour('#E6472E'), [circle(0.34, 16, 1.8), circle(0.34, 16, 2.3)]).moved([x, 0, 0]));
  }
  stop.append(own.standing(at, 12));
  const sign = new Mesh().box('building', colour('#7B4B3A'), [-0.12, 0, -0.12], [0.12, 5.6, 0.12]).box('building', colour('#E6472E'), [-1.5, 4.1, -0.12], [1.5, 5.6, 0.12]);
  neon(sign, white, [[0.9, 5.2, 0.18], [-0.9, 5.2, 0.18], [0.9, 4.5, 0.18], [-0.9, 4.5, 0.18]], 0.16);
  stop.append(sign.standing([-5.6, 0, -12.5], 8));
  const trailer = new Mesh();
  const body = [[-3, 0.95], [-2.6, 1.2], [2.6, 1.2], [3, 0.95]].map(([x, size]) => circle(size, 14).map(([a, , b]) => [x, 1.75 + b * 0.95, a]));
  trailer.loft('building', colour('#DCE1E8'), body.reverse(), { bottom: true }).box('building', colour('#4BA3C7'), [-1.6, 1.7, 1.1], [-0.2, 2.3, 1.22]).box('building', colour('#E6472E'), [0.7, 0.9, 1.12], [1.5, 2.4, 1.22]);
  for (const x of [-0.5, 0.5]) trailer.append(new Mesh().turned('building', navy, [[-0.12, 0.01], [-0.12, 0.36], [0.12, 0.36], [0.12, 0.01]], 12).placed(([a, b, c]) => [c + x, b + 0.36, a + 1]));
  stop.append(trailer.standing([-11, 0, -17], 22));
  tyres(stop, 9.4, -8.5, 3);
  tyres(stop, 10.2, -9, 2);
  return { Land: land, Stop: stop };
}

// A studio for pictures: one endless white wall, and the lamps.
function studio() {
  const set = new Mesh();
  const profile = [[20, 0], [-10, 0], ...Array.from({ length: 9 }, (_, i) => [-10 - Math.sin(((i + 1) / 9) * 1.5708) * 6, 6 - Math.cos(((i + 1) / 9) * 1.5708) * 6]), [-16, 18]];
  const tone = (y) => mix(colour('#B39C98'), colour('#B86A58'), Math.min(1, y / 13));
  profile.slice(1).forEach(([z, y], i) => {
    const [nearZ, nearY] = profile[i];
    set.face('light', [tone(nearY), tone(nearY), tone(y), tone(y)], [26, nearY, nearZ], [-26, nearY, nearZ], [-26, y, z], [26, y, z]);
  });
  const shapes = new Mesh();
  const disc = (radius, look, x, y, z) => shapes.face('light', look, ...circle(radius, 64).map(([a, , b]) => [a + x, b + y, z]).reverse());
  disc(5.2, colour('#E8552A'), 0, 3.9, -14.6);
  disc(4.3, colour('#F0703C'), 0, 3.9, -14.5);
  for (let i = 0; i < 9; i += 1) shapes.box('light', i % 2 ? colour('#1CC8B7') : colour('#12162E'), [-11.8 + i * 0.42, 0.05, -11.5 - i * 0.18], [-11.55 + i * 0.42, 2.2 + i * 0.55, -11.3 - i * 0.18]);
  for (let i = 0; i < 7; i += 1) for (let k = 0; k < 5; k += 1) disc(0.16, navy, 8.6 + i * 0.6, 1.6 + k * 0.6, -13.8);
  const kit = new Mesh();
  const soft = (x, z, turn) => {
    const lamp = new Mesh().beam('building', navy, [0, 0, 0], [0, 4.4, 0], 0.06).box('building', navy, [-1.15, 3.3, -0.35], [1.15, 5.3, 0]).box('light', colour('#FFFDF4'), [-1.05, 3.4, 0], [1.05, 5.2, 0.05]);
    for (const leg of [0, 120, 240]) lamp.beam('building', navy, [0, 0.7, 0], add([0, 0, 0], yaw([0.8, 0.03, 0], leg)), 0.05);
    kit.append(lamp.standing([x, 0, z], turn));
  };
  soft(-5.9, -6.4, 50);
  soft(5.9, -6.2, -48);
  kit.box('building', navy, [3.6, 0, -8.8], [4.5, 0.5, -8.1]).box('building', orange, [3.7, 0.5, -8.7], [4.4, 0.9, -8.2]);
  return { Set: set, Shapes: shapes, Kit: kit, Mirror: reflected(new Mesh().append(shapes, kit), 0.95), Floor: floorOf('polish', [1, 0.98, 0.95], 26, 10) };
}

// A cabin at a frozen lake, under northern lights.
function lodge() {
  const random = new Random('lodge');
  const land = new Mesh();
  const snow = ['#C9DAF5', '#B7CBEE'].map(colour);
  const ridge = (z, low, high, look, cap, reach) => {
    let before;
    for (let x = -reach; x <= reach; x += reach / 9) {
      const peak = [x, random.between(low, high), z];
      if (before) {
        const middle = [(before[0] + x) / 2, Math.min(before[1], peak[1]) * 0.55, z + 2];
        land.faceBoth('light', look, [before[0], 0, z], before, middle, [x, 0, z]).faceBoth('light', shade(look, 0.86), middle, peak, [x, 0, z]);
        land.faceBoth('light', cap, before, add(before, [reach / 40, -before[1] * 0.22, 0.1]), add(before, [-reach / 40, -before[1] * 0.2, 0.1]));
      }
      before = peak;
    }
  };
  ridge(-150, 16, 34, colour('#2A3A7E'), colour('#9FB6E8'), 90);
  ridge(-95, 7, 17, colour('#22306C'), colour('#8AA3DC'), 60);
  for (let i = 0; i < 52; i += 1) {
    const [x, z] = [random.between(-26, 26), random.between(-52, -19)];
    if (Math.abs(x + 1.5) < 2.5 - z * 0.08) continue; // the view to the mountains
    land.append(props.pine(random).standing([x, 0.2, z], random.between(0, 360), random.between(0.65, 1.1)));
  }
  for (const [x, z] of [[-9.5, -11], [-11.8, -13], [11.6, -12.5]]) land.append(props.pine(random).standing([x, 0, z], random.between(0, 360), 0.75));
  const shore = Array.from({ length: 23 }, (_, i) => [-33 + i * 3, -13.5 - Math.sin(i * 0.9) * 1.3 + Math.abs(i - 11) * 0.25]);
  shore.slice(1).forEach(([x, z], i) => {
    const [fromX, fromZ] = shore[i];
    land.face('building', snow[i % 2], [fromX, 0.5, fromZ - 1], [x, 0.5, z - 1], [x, 0.6, -70], [fromX, 0.6, -70].map(Number)).face('building', shade(snow[0], 0.92), [fromX, -0.05, fromZ], [x, -0.05, z], [x, 0.5, z - 1], [fromX, 0.5, fromZ - 1]);
  });
  const cabin = new Mesh();
  const [log, dark] = [colour('#8A5A3C'), colour('#5E3B2A')];
  for (let i = 0; i < 7; i += 1) cabin.box('building', i % 2 ? log : shade(log, 0.88), [-2.6, i * 0.34, -1.8], [2.6, (i + 1) * 0.34, 1.8]);
  for (const side of [-1, 1]) cabin.faceBoth('building', colour('#E4EEFF'), [-3, 2.2, side * 2.3], [-3, 4.1, 0], [3, 4.1, 0], [3, 2.2, side * 2.3]);
  for (const x of [-2.6, 2.6]) cabin.faceBoth('building', log, [x, 2.35, -1.8], [x, 4, 0], [x, 2.35, 1.8]);
  for (const x of [-1.7, 0.9]) cabin.box('light', colour('#FFC766'), [x, 0.95, 1.8], [x + 0.9, 1.75, 1.84]).box('building', dark, [x + 0.42, 0.95, 1.84], [x + 0.48, 1.75, 1.88]);
  cabin.box('building', dark, [-0.45, 0, 1.8], [0.45, 1.8, 1.86]).box('building', colour('#7A7F9A'), [1.4, 3.2, -0.9], [2, 4.9, -0.3]);
  land.append(cabin.standing([6.4, 0.5, -17], -16));
  garland(land, [2.6, -14.2], [-5.6, -15.4], 3.6);
  for (const [x, z] of [[2.6, -14.2], [-5.6, -15.4]]) land.box('building', dark, [x - 0.07, 0, z - 0.07], [x + 0.07, 3.7, z + 0.07]);

  // Curtains of light: bright below, gone above.
  const aurora = new Mesh();
  for (const [z, height, look, phase, y] of [[-165, 46, '#1E9C74', 0, 24], [-168, 58, '#2A6FB0', 1.7, 28], [-171, 40, '#7A3FA8', 3.1, 40]]) {
    const at = (x) => [x, y + Math.sin(x * 0.045 + phase) * 8 + Math.sin(x * 0.13 + phase) * 3, z];
    for (let x = -110; x < 110; x += 5) {
      const [from, to] = [at(x), at(x + 5)];
      const strength = (place) => 0.35 + 0.65 * Math.abs(Math.sin(place * 0.085 + phase * 2));
      const [a, b] = [x, x + 5].map((place) => scale(colour(look), strength(place) * 0.2));
      aurora.faceBoth('beam', [a, [0, 0, 0], [0, 0, 0], b], from, add(from, [0, height, 0]), add(to, [0, height, 0]), to);
    }
  }
  return { Land: land, Aurora: aurora, Mirror: reflected(land, 0.7), Floor: floorOf('wet', [0.75, 0.9, 1]) };
}

// The hangar of a station in orbit.
function orbit() {
  const random = new Random('orbit');
  const view = new Mesh();
  const [radius, centre] = [92, [-14, -80, -165]];
  const point = (tilt, turn) => {
    const [a, b] = [tilt, turn].map((degrees) => (degrees * Math.PI) / 180);
    return add(centre, [Math.sin(b) * Math.cos(a) * radius, Math.sin(a) * radius, Math.cos(b) * Math.cos(a) * radius]);
  };
  const toSun = [0.7, 0.64, 0.3];
  const step = 2;
  for (let tilt = 18; tilt < 90; tilt += step) for (let turn = -64; turn < 64; turn += step) {
    const corners = [point(tilt, turn), point(tilt + step, turn), point(tilt + step, turn + step), point(tilt, turn + step)];
    const [x, y, z] = scale(add(corners[0], scale(centre, -1)), 1 / radius);
    const land = Math.sin(x * 9 + Math.sin(y * 7) * 1.6) + Math.sin(z * 11 + x * 4) + Math.sin((x + z) * 23) * 0.35;
    const cloud = Math.sin(x * 14 + z * 9 + Math.sin(z * 17) * 1.4) + Math.sin(y * 31 + x * 6) * 0.6;
    const look = cloud > 1.05 ? colour('#EAF1FF') : land > 0.75 ? colour(land > 1.2 ? '#C9A765' : '#3F9A5E') : colour(land > 0.45 ? '#35A0D8' : '#1F6CC4');
    view.faceBoth('light', shade(look, Math.max(0.08, x * toSun[0] + y * toSun[1] + z * toSun[2])), ...corners);
  }
  for (let i = 0; i < 60; i += 1) { // its breath of air
    const [a, b] = [i, i + 1].map((place) => ((57 + place * 1.1) * Math.PI) / 180);
    const rim = (turn, size) => add(centre, [Math.cos(turn) * size, Math.sin(turn) * size, -8]);
    view.faceBoth('beam', [[0.12, 0.34, 0.6], [0, 0, 0], [0, 0, 0], [0.12, 0.34, 0.6]], rim(a, radius * 0.98), rim(a, radius * 1.08), rim(b, radius * 1.08), rim(b, radius * 0.98));
  }
  const moon = circle(3, 28).map(([x, , y]) => [x + 24, y + 26, -150]);
  view.face('light', colour('#C9C3D6'), ...moon.reverse());

  const hall = new Mesh();
  const hull = ['#39407F', '#313774'].map(colour);
  const arch = (z, size) => bow(size, -8, 188, z, 14, [0, 0.4]).map(([x, y, depth]) => [x * 1.25, Math.max(0, y), depth]);
  for (let i = 0; i < 5; i += 1) {
    const [near, far] = [arch(6 - i * 4, 8.4), arch(2 - i * 4, 8.4)];
    near.slice(1).forEach((corner, k) => hall.face('building', hull[(i + k) & 1], near[k], far[k], far[k + 1], corner));
    const rib = arch(2 - i * 4, 8.1);
    rib.slice(1).forEach((corner, k) => hall.beam('building', colour('#5661B8'), rib[k], corner, 0.34));
    neon(hall, i % 2 ? teal : orange, arch(2.2 - i * 4, 7.85), 0.07);
  }
  hall.box('building', hull[1], [-12, 0, -14.4], [12, 0.9, -14]).box('light', teal, [-12, 0.9, -14.2], [12, 0.98, -14.05]);
  for (const x of [-5.2, 0, 5.2]) hall.box('building', colour('#5661B8'), [x - 0.14, 0.9, -14.3], [x + 0.14, 9, -14.1]);
  for (const [x, z, size, look] of [[-7.6, -7, 1.5, orange], [-8.4, -9.2, 1.2, violet], [-6.6, -8.9, 0.9, teal], [7.7, -8.4, 1.6, yellow], [6.4, -9.6, 1, steel]]) {
    hall.box('building', look, [x - size / 2, 0, z - size / 2], [x + size / 2, size, z + size / 2]);
    for (const y of [0.2, 0.8]) hall.box('building', navy, [x - size / 2 - 0.02, size * y - 0.04, z - size / 2 - 0.02], [x + size / 2 + 0.02, size * y + 0.04, z + size / 2 + 0.02]);
  }
  hall.picture('poster', poster(2), [7.9, 2.3, -4.4], [7.9, 3.9, -4.4], [7.9, 3.9, -7.6], [7.9, 2.3, -7.6]);
  const marks = new Mesh();
  for (let z = 6; z > -13; z -= 1.6) for (const x of [-5, 5]) marks.face('light', yellow, [x - 0.12, 0.02, z - 0.8], [x - 0.12, 0.02, z], [x + 0.12, 0.02, z], [x + 0.12, 0.02, z - 0.8]);
  return { View: view, Hall: hall, Marks: marks, Mirror: reflected(hall, 0.6), Floor: floorOf('wet', [0.8, 0.85, 1], 12, 14.2), Stars: stars(random) };
}

function stars(random) {
  const mesh = new Mesh();
  for (let i = 0; i < 240; i += 1) {
    const [x, y, size] = [random.between(-75, 75), random.between(-10, 60), random.between(0.08, 0.24)];
    mesh.face('light', random.pick([white, colour('#BFD2FF'), colour('#FFE3C4')]), [x + size, y - size, -190], [x + size, y + size, -190], [x - size, y + size, -190], [x - size, y - size, -190]);
  }
  return mesh;
}

// What makes a car cleverer.
function chip() {
  const mesh = new Mesh().box('chip', colour('#1FBFAE'), [-0.17, -0.02, -0.17], [0.17, 0.02, 0.17]).box('chip', colour('#12303C'), [-0.11, 0.02, -0.11], [0.11, 0.045, 0.11]).box('chip', colour('#F4FFFD'), [-0.045, 0.045, -0.045], [0.045, 0.052, 0.045]);
  for (const side of [0, 90, 180, 270]) for (let i = -3; i <= 3; i += 1) mesh.append(new Mesh().box('chip', yellow, [i * 0.045 - 0.011, -0.012, 0.17], [i * 0.045 + 0.011, 0.006, 0.22]).standing([0, 0, 0], side));
  return mesh;
}

const own = { wet: 'sets/garages/wet.json', polish: 'sets/garages/polish.json' };

export async function build(write) {
  write(own.wet, JSON.stringify({ shader: 'glass', _BaseColor: '#141A449C', _Smoothness: 0.8, keywords: ['NO_SHADOW'] }));
  write(own.polish, JSON.stringify({ shader: 'glass', _BaseColor: '#F3EDE6D0', _Smoothness: 0.3 }));
  write('sets/garages/chip.mesh', chip().toFile());
  for (const [name, make] of Object.entries({ rooftop, canyon, studio, lodge, orbit })) {
    const view = viewsIn(`garages/${name}`, write);
    const children = Object.entries(make()).map(([part, mesh]) => {
      const shown = view(part, mesh, {}, { castsShadows: ['Kit', 'Stop', 'Roof'].includes(part) });
      for (const slot of Object.keys(shown.components[0].materials)) shown.components[0].materials[slot] = own[slot] ?? shown.components[0].materials[slot];
      return shown;
    });
    write(`sets/garages/${name}.json`, JSON.stringify({ name: 'Place', children }, null, 1));
  }
}
