import { circle, Mesh } from '../lib/mesh.mjs';
import { add, colour, mix, Random, scale, shade, yaw } from '../lib/vector.mjs';
import { garland, tyres, viewsIn } from './landing.mjs';
import { poster } from './tracks/posters.mjs';
import { props } from './tracks/props.mjs';

// Builds the surroundings of the garages that players can buy, and the chip that upgrades a car.
//
// The car turns on a podium at the origin. The camera always looks from +z towards -z, so each garage is a stage set that
// is only seen from the front. The camera sees about 12 m in width at the podium, and 25 m in width 20 m behind it.
// Each garage function returns its meshes by name. Its parts are built from back to front.
//
// Coordinates are in metres: x right, y up, z towards the camera. Materials: "light" glows, "building" is lit by the sun.

const navy = colour('#12162E');
const steel = colour('#4A4F7A');
const white = colour('#F4F1E8');
const orange = colour('#FF6B2C');
const teal = colour('#2FE6D2');
const yellow = colour('#FFC93C');
const pink = colour('#FF4F9A');
const warm = colour('#FFE0A0');
const violet = colour('#8A5BD1');
const signalRed = colour('#E6472E');

// ---- shared parts ----

// Returns a flat floor around the podium. It reaches `depth` metres behind the podium.
function floorOf(slot, tint, { halfWidth = 40, depth = 120 } = {}) {
  const front = 20;
  return new Mesh().face(slot, tint, [-halfWidth, 0, -depth], [-halfWidth, 0, front], [halfWidth, 0, front], [halfWidth, 0, -depth]);
}

// Returns an upside-down, darker copy of the mesh below the floor. Seen through a transparent floor, it looks like a reflection.
function reflectionOf(mesh, brightness = 0.55) {
  const gap = 0.01; // metres below the floor
  const darken = (tint) => {
    const hasColourPerCorner = Array.isArray(tint[0]);
    return hasColourPerCorner ? tint.map((corner) => shade(corner, brightness)) : shade(tint, brightness);
  };
  return mesh.placed(([x, y, z]) => [x, -Math.max(0, y) - gap, z], true).coloured(darken);
}

// Returns a glowing tube that runs through the points.
function neonTube(tint, points, thickness = 0.07) {
  const mesh = new Mesh();
  points.slice(1).forEach((point, i) => mesh.beam('light', tint, points[i], point, thickness));
  return mesh;
}

// Returns points on an upright arc that faces the camera. Angles are in degrees, counter-clockwise from the right.
function arcPoints({ centre: [x, y], z, radius, fromAngle, toAngle, steps }) {
  return Array.from({ length: steps + 1 }, (_, i) => {
    const angle = ((fromAngle + ((toAngle - fromAngle) * i) / steps) * Math.PI) / 180;
    return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius, z];
  });
}

// Returns the outline of an upright disc that faces the camera.
const discPoints = ({ centre: [centreX, centreY, z], radius, sides }) =>
  circle(radius, sides).map(([x, , y]) => [x + centreX, y + centreY, z]).reverse();

// ---- rooftop: a helipad above a city at night ----

function rooftop() {
  const backdrop = new Mesh().append(citySkyline(new Random('rooftop')), rooftopSigns());
  backdrop.face('light', colour('#FFF3D0'), ...discPoints({ centre: [22, 36, -150], radius: 7, sides: 40 })); // moon
  const roof = roofEdge();
  return {
    Back: backdrop,
    Roof: roof,
    Marks: helipadRings(),
    Mirror: reflectionOf(new Mesh().append(backdrop, roof)),
    Floor: floorOf('wet', [0.55, 0.6, 1]),
  };
}

// Returns four rows of houses, the nearest first. Houses further away are wider and taller, and have larger windows.
function citySkyline(random) {
  const rows = [
    { z: -34, minHeight: 9, maxHeight: 17, wall: '#232A66' },
    { z: -58, minHeight: 14, maxHeight: 30, wall: '#1C2258' },
    { z: -92, minHeight: 22, maxHeight: 48, wall: '#171C4C' },
    { z: -140, minHeight: 30, maxHeight: 70, wall: '#13183F' },
  ];
  const streetLevel = -14; // The helipad, at height 0, is on a roof 14 m above the street.
  const city = new Mesh();
  rows.forEach(({ z, minHeight, maxHeight, wall }, row) => {
    const halfWidth = 16 + row * 14;
    let left = -halfWidth;
    while (left < halfWidth) {
      const width = random.between(3, 6) * (1 + row * 0.35);
      const isBehindCar = Math.abs(left) < 5 + row * 2;
      const top = random.between(minHeight, maxHeight) * (isBehindCar ? 0.62 : 1) + streetLevel;
      const tint = shade(colour(wall), random.between(0.85, 1.2));
      city.box('light', tint, [left, -20, z - 4], [left + width, top, z]);
      city.append(litWindows(random, { left, width, top, z, row }));
      if (random.chance(0.3)) city.append(roofMast(tint, { x: left + width / 2, roofHeight: top, front: z }));

      const gap = random.between(0, 1.2);
      left += width + gap;
    }
  });
  return city;
}

// Returns the lit windows of one house. `row` counts the rows of houses from the nearest, 0.
function litWindows(random, { left, width, top, z, row }) {
  const size = 0.5 + row * 0.28;
  const front = z + 0.15 + row * 0.2; // The distance from the wall grows with the row, to prevent flickering far away.
  const brightness = 1 - row * 0.17;
  const tints = [warm, yellow, colour('#9FC4FF'), pink];
  const windows = new Mesh();
  for (let y = top - size; y > -1; y -= size * 1.5)
    for (let x = left + size * 0.6; x < left + width - size; x += size * 1.35) {
      const isLit = random.chance(0.42);
      if (!isLit) continue;
      const tint = shade(random.pick(tints), brightness);
      const right = x + size * 0.7;
      const bottom = y - size * 0.8;
      windows.face('light', tint, [right, bottom, front], [right, y, front], [x, y, front], [x, bottom, front]);
    }
  return windows;
}

// Returns a mast with a red warning light on its tip. It is 2 m behind the front of its house.
function roofMast(tint, { x, roofHeight, front }) {
  return new Mesh()
    .beam('light', tint, [x, roofHeight, front - 2], [x, roofHeight + 4, front - 2], 0.12)
    .box('light', colour('#FF5060'), [x - 0.2, roofHeight + 4, front - 2.2], [x + 0.2, roofHeight + 4.4, front - 1.8]);
}

// Returns the neon signs on the nearest houses: a Z in a ring on the left, and three arrows in a frame on the right.
function rooftopSigns() {
  const z = -33.6;
  const ring = arcPoints({ centre: [-8.5, 4.4], z, radius: 1.5, fromAngle: 0, toAngle: 360, steps: 24 });
  const letterZ = [[-9.2, 3.7, z], [-7.8, 3.7, z], [-9.2, 5.1, z], [-7.8, 5.1, z]];
  const frame = [[7.4, 2.6, z], [10.4, 2.6, z], [10.4, 4.4, z], [7.4, 4.4, z], [7.4, 2.6, z]];
  const signs = new Mesh().append(neonTube(pink, ring, 0.14), neonTube(teal, letterZ, 0.16), neonTube(yellow, frame, 0.13));
  for (const i of [0, 1, 2]) {
    const arrow = [[7.9 + i * 0.8, 3, z], [8.3 + i * 0.8, 3.5, z], [7.9 + i * 0.8, 4, z]];
    signs.append(neonTube(orange, arrow, 0.13));
  }
  return signs;
}

// Returns the parapet and railing at the far edge of the helipad, with an air conditioner on each side.
function roofEdge() {
  const edge = -11; // z of the parapet's front
  const roof = new Mesh();
  roof.box('building', colour('#2A2F66'), [-30, 0, edge - 0.5], [30, 0.7, edge]); // parapet
  roof.box('light', teal, [-30, 0.7, edge - 0.3], [30, 0.78, edge - 0.1]); // strip of light on the parapet
  for (let x = -28; x <= 28; x += 4) roof.box('building', steel, [x - 0.05, 0.7, edge - 0.25], [x + 0.05, 1.6, edge - 0.15]); // posts
  roof.beam('building', steel, [-30, 1.6, edge - 0.2], [30, 1.6, edge - 0.2], 0.08); // handrail

  for (const x of [-8, 8]) {
    roof.box('building', colour('#343A7A'), [x - 1.6, 0, edge + 0.4], [x + 1.6, 2.1, edge + 3]); // air conditioner
    roof.box('building', navy, [x - 1.3, 0.3, edge + 3], [x + 1.3, 1.8, edge + 3.04]); // its air inlet
    for (let slat = 0; slat < 5; slat += 1)
      roof.box('building', steel, [x - 1.3, 0.45 + slat * 0.28, edge + 3.02], [x + 1.3, 0.55 + slat * 0.28, edge + 3.1]);
  }
  return roof;
}

// Returns the two rings that are painted around the podium.
function helipadRings() {
  const sides = 64;
  const marks = new Mesh();
  const paintRing = (innerRadius, outerRadius, tint) => {
    const inner = circle(innerRadius, sides, 0.02);
    const outer = circle(outerRadius, sides, 0.02);
    inner.forEach((point, i) => {
      const next = (i + 1) % sides;
      marks.face('light', tint, point, outer[i], outer[next], inner[next]);
    });
  };
  paintRing(5.2, 5.45, shade(yellow, 0.8));
  paintRing(6.6, 6.68, shade(teal, 0.7));
  return marks;
}

// ---- canyon: a filling station among red rocks, at noon ----

function canyon() {
  const stop = new Mesh().append(
    fillingStation().standing([4.2, 0, -11], 12),
    roadSign().standing([-5.6, 0, -12.5], 8),
    trailer().standing([-11, 0, -17], 22));
  tyres(stop, 9.4, -8.5, 3);
  tyres(stop, 10.2, -9, 2);
  return { Land: desert(new Random('canyon')), Stop: stop };
}

// Returns the sand, with rocks and plants on it.
function desert(random) {
  const land = new Mesh();
  const sand = ['#F0B878', '#E9AC6B'].map(colour);
  const tile = 12; // metres
  for (let column = -5; column < 5; column += 1)
    for (let row = -8; row < 2; row += 1) {
      const [left, right] = [column * tile, (column + 1) * tile];
      const [back, front] = [row * tile, (row + 1) * tile];
      land.face('building', sand[(column + row) & 1], [left, 0, back], [left, 0, front], [right, 0, front], [right, 0, back]);
    }

  const mesas = [
    { x: -26, z: -78, turn: 20, size: 0.55 },
    { x: 20, z: -88, turn: 140, size: 0.6 },
    { x: 38, z: -70, turn: 250, size: 0.45 },
    { x: -4, z: -110, turn: 80, size: 0.62 },
  ];
  for (const { x, z, turn, size } of mesas) land.append(props.mesa(random).standing([x, -1, z], turn, size));

  const rockNeedles = [{ x: -11.5, z: -30, size: 0.8 }, { x: 13, z: -36, size: 0.7 }];
  for (const { x, z, size } of rockNeedles) land.append(props.needle(random).standing([x, -0.5, z], random.between(0, 360), size));

  const cacti = [{ x: -7.5, z: -6 }, { x: -9.4, z: -14 }, { x: 9.6, z: -15.5 }, { x: -15, z: -24 }, { x: 12.5, z: -22 }];
  for (const { x, z } of cacti) land.append(props.cactus(random).standing([x, 0, z], random.between(0, 360), random.between(0.8, 1.15)));

  for (let i = 0; i < 16; i += 1) {
    const x = random.between(-20, 20);
    const z = random.between(-34, -6);
    const isOnPodium = Math.hypot(x, z) <= 6;
    if (isOnPodium) continue;
    const makePlantOrStone = i % 3 ? props.scrub : props.rock;
    land.append(makePlantOrStone(random).standing([x, 0, z], random.between(0, 360), random.between(0.25, 0.6)));
  }
  return land;
}

// Returns a roof on two columns with two petrol pumps below it.
function fillingStation() {
  const station = new Mesh();
  station.box('building', colour('#D9D2C4'), [-6.4, 0, -2.2], [6.4, 0.16, 2.2]); // kerb
  station.box('building', white, [-6, 3.6, -2.2], [6, 4.2, 2.2], { topColour: signalRed }); // roof
  station.box('building', signalRed, [-6.03, 3.72, -2.23], [6.03, 4.06, 2.23]); // stripe around the roof
  for (const x of [-4.6, 4.6]) station.box('building', white, [x - 0.16, 0, -0.16], [x + 0.16, 3.6, 0.16]); // columns

  for (const x of [-2.2, 0.6]) {
    station.box('building', colour('#1CA79C'), [x - 0.45, 0.16, -0.35], [x + 0.45, 1.8, 0.35]); // pump
    station.box('building', white, [x - 0.36, 1.05, 0.35], [x + 0.36, 1.6, 0.38]); // its front plate
    station.box('building', navy, [x - 0.28, 1.25, 0.38], [x + 0.28, 1.5, 0.4]); // its display
    const globe = new Mesh().loft('building', signalRed, [circle(0.34, 16, 1.8), circle(0.34, 16, 2.3)]);
    station.append(globe.moved([x, 0, 0]));
  }
  return station;
}

// Returns a board with a glowing Z on a post.
function roadSign() {
  const letterZ = [[0.9, 5.2, 0.18], [-0.9, 5.2, 0.18], [0.9, 4.5, 0.18], [-0.9, 4.5, 0.18]];
  return new Mesh()
    .box('building', colour('#7B4B3A'), [-0.12, 0, -0.12], [0.12, 5.6, 0.12])
    .box('building', signalRed, [-1.5, 4.1, -0.12], [1.5, 5.6, 0.12])
    .append(neonTube(white, letterZ, 0.16));
}

// Returns a silver caravan with rounded ends. Its long side faces the camera.
function trailer() {
  const sections = [{ x: 3, radius: 0.95 }, { x: 2.6, radius: 1.2 }, { x: -2.6, radius: 1.2 }, { x: -3, radius: 0.95 }];
  const rings = sections.map(({ x, radius }) => circle(radius, 14).map(([across, , up]) => [x, 1.75 + up * 0.95, across]));
  const mesh = new Mesh();
  mesh.loft('building', colour('#DCE1E8'), rings, { bottom: true });
  mesh.box('building', colour('#4BA3C7'), [-1.6, 1.7, 1.1], [-0.2, 2.3, 1.22]); // window
  mesh.box('building', signalRed, [0.7, 0.9, 1.12], [1.5, 2.4, 1.22]); // door

  const wheelProfile = [[-0.12, 0.01], [-0.12, 0.36], [0.12, 0.36], [0.12, 0.01]]; // [along the axle, radius]
  for (const wheelX of [-0.5, 0.5]) {
    const wheel = new Mesh().turned('building', navy, wheelProfile, 12);
    mesh.append(wheel.placed(([alongAxle, y, z]) => [z + wheelX, y + 0.36, alongAxle + 1]));
  }
  return mesh;
}

// ---- studio: an endless wall for taking pictures of cars, with lamps ----

function studio() {
  const shapes = studioShapes();
  const kit = new Mesh().append(studioLamp().standing([-5.9, 0, -6.4], 50), studioLamp().standing([5.9, 0, -6.2], -48));
  kit.box('building', navy, [3.6, 0, -8.8], [4.5, 0.5, -8.1]); // two cases on top of each other
  kit.box('building', orange, [3.7, 0.5, -8.7], [4.4, 0.9, -8.2]);
  return {
    Set: studioWall(),
    Shapes: shapes,
    Kit: kit,
    Mirror: reflectionOf(new Mesh().append(shapes, kit), 0.95),
    Floor: floorOf('polish', [1, 0.98, 0.95], { halfWidth: 26, depth: 10 }),
  };
}

// Returns the floor and the back wall. A quarter circle joins them, so that no edge is visible.
function studioWall() {
  const bendRadius = 6;
  const bend = Array.from({ length: 9 }, (_, i) => {
    const angle = ((i + 1) / 9) * 1.5708;
    return { z: -10 - Math.sin(angle) * bendRadius, y: 6 - Math.cos(angle) * bendRadius };
  });
  const profile = [{ z: 20, y: 0 }, { z: -10, y: 0 }, ...bend, { z: -16, y: 18 }];
  const tintAt = (y) => mix(colour('#B39C98'), colour('#B86A58'), Math.min(1, y / 13));
  const wall = new Mesh();
  profile.slice(1).forEach((far, i) => {
    const near = profile[i];
    const tints = [tintAt(near.y), tintAt(near.y), tintAt(far.y), tintAt(far.y)];
    wall.face('light', tints, [26, near.y, near.z], [-26, near.y, near.z], [-26, far.y, far.z], [26, far.y, far.z]);
  });
  return wall;
}

// Returns the decoration in front of the wall: a large sun, a row of rising bars on the left, and dots on the right.
function studioShapes() {
  const shapes = new Mesh();
  const addDisc = (radius, tint, centre) => shapes.face('light', tint, ...discPoints({ centre, radius, sides: 64 }));
  addDisc(5.2, colour('#E8552A'), [0, 3.9, -14.6]);
  addDisc(4.3, colour('#F0703C'), [0, 3.9, -14.5]);
  for (let i = 0; i < 9; i += 1) {
    const tint = i % 2 ? colour('#1CC8B7') : navy;
    shapes.box('light', tint, [-11.8 + i * 0.42, 0.05, -11.5 - i * 0.18], [-11.55 + i * 0.42, 2.2 + i * 0.55, -11.3 - i * 0.18]);
  }
  for (let column = 0; column < 7; column += 1)
    for (let row = 0; row < 5; row += 1) addDisc(0.16, navy, [8.6 + column * 0.6, 1.6 + row * 0.6, -13.8]);
  return shapes;
}

// Returns a large flat lamp on a stand with three legs. It shines towards +z.
function studioLamp() {
  const lamp = new Mesh();
  lamp.beam('building', navy, [0, 0, 0], [0, 4.4, 0], 0.06); // stand
  lamp.box('building', navy, [-1.15, 3.3, -0.35], [1.15, 5.3, 0]); // housing
  lamp.box('light', colour('#FFFDF4'), [-1.05, 3.4, 0], [1.05, 5.2, 0.05]); // glowing front
  for (const angle of [0, 120, 240]) lamp.beam('building', navy, [0, 0.7, 0], yaw([0.8, 0.03, 0], angle), 0.05); // legs
  return lamp;
}

// ---- lodge: a cabin at a frozen lake, under northern lights ----

function lodge() {
  const random = new Random('lodge');
  const land = new Mesh().append(
    mountains(random, { z: -150, minHeight: 16, maxHeight: 34, rock: colour('#2A3A7E'), snow: colour('#9FB6E8'), halfWidth: 90 }),
    mountains(random, { z: -95, minHeight: 7, maxHeight: 17, rock: colour('#22306C'), snow: colour('#8AA3DC'), halfWidth: 60 }),
    pineForest(random),
    snowyShore(),
    logCabin().standing([6.4, 0.5, -17], -16));

  // A chain of lights hangs between two posts on the shore.
  const rightPost = [2.6, -14.2]; // x, z
  const leftPost = [-5.6, -15.4];
  garland(land, rightPost, leftPost, 3.6);
  for (const [x, z] of [rightPost, leftPost]) land.box('building', colour('#5E3B2A'), [x - 0.07, 0, z - 0.07], [x + 0.07, 3.7, z + 0.07]);

  return { Land: land, Aurora: northernLights(), Mirror: reflectionOf(land, 0.7), Floor: floorOf('wet', [0.75, 0.9, 1]) };
}

// Returns a row of peaks with snow on their tops. Each slope has a lighter and a darker face.
function mountains(random, { z, minHeight, maxHeight, rock, snow, halfWidth }) {
  const range = new Mesh();
  let previousPeak;
  for (let x = -halfWidth; x <= halfWidth; x += halfWidth / 9) {
    const peak = [x, random.between(minHeight, maxHeight), z];
    if (previousPeak) {
      const [previousX, previousHeight] = previousPeak;
      const valley = [(previousX + x) / 2, Math.min(previousHeight, peak[1]) * 0.55, z + 2];
      range.faceBoth('light', rock, [previousX, 0, z], previousPeak, valley, [x, 0, z]);
      range.faceBoth('light', shade(rock, 0.86), valley, peak, [x, 0, z]);

      const snowRight = add(previousPeak, [halfWidth / 40, -previousHeight * 0.22, 0.1]);
      const snowLeft = add(previousPeak, [-halfWidth / 40, -previousHeight * 0.2, 0.1]);
      range.faceBoth('light', snow, previousPeak, snowRight, snowLeft);
    }
    previousPeak = peak;
  }
  return range;
}

// Returns the pines behind the lake. An aisle between them, which widens with the distance, keeps the mountains in view.
function pineForest(random) {
  const forest = new Mesh();
  for (let i = 0; i < 52; i += 1) {
    const x = random.between(-26, 26);
    const z = random.between(-52, -19);
    const hidesMountains = Math.abs(x + 1.5) < 2.5 - z * 0.08;
    if (hidesMountains) continue;
    forest.append(props.pine(random).standing([x, 0.2, z], random.between(0, 360), random.between(0.65, 1.1)));
  }
  const nearPines = [{ x: -9.5, z: -11 }, { x: -11.8, z: -13 }, { x: 11.6, z: -12.5 }];
  for (const { x, z } of nearPines) forest.append(props.pine(random).standing([x, 0, z], random.between(0, 360), 0.75));
  return forest;
}

// Returns the snow behind the lake, and the bank that leads up to it.
function snowyShore() {
  const snow = ['#C9DAF5', '#B7CBEE'].map(colour);
  const shoreline = Array.from({ length: 23 }, (_, i) => ({ x: -33 + i * 3, z: -13.5 - Math.sin(i * 0.9) * 1.3 + Math.abs(i - 11) * 0.25 }));
  const shore = new Mesh();
  shoreline.slice(1).forEach((right, i) => {
    const left = shoreline[i];
    const [topLeft, topRight] = [left, right].map(({ x, z }) => [x, 0.5, z - 1]);
    shore.face('building', snow[i % 2], topLeft, topRight, [right.x, 0.6, -70], [left.x, 0.6, -70]);
    shore.face('building', shade(snow[0], 0.92), [left.x, -0.05, left.z], [right.x, -0.05, right.z], topRight, topLeft);
  });
  return shore;
}

// Returns a log cabin whose door faces +z.
function logCabin() {
  const logTint = colour('#8A5A3C');
  const darkWood = colour('#5E3B2A');
  const logHeight = 0.34;
  const front = 1.8; // z of the front wall
  const cabin = new Mesh();
  for (let i = 0; i < 7; i += 1)
    cabin.box('building', i % 2 ? logTint : shade(logTint, 0.88), [-2.6, i * logHeight, -front], [2.6, (i + 1) * logHeight, front]);
  for (const side of [-1, 1]) // snowy halves of the roof
    cabin.faceBoth('building', colour('#E4EEFF'), [-3, 2.2, side * 2.3], [-3, 4.1, 0], [3, 4.1, 0], [3, 2.2, side * 2.3]);
  for (const x of [-2.6, 2.6]) cabin.faceBoth('building', logTint, [x, 2.35, -front], [x, 4, 0], [x, 2.35, front]); // gables

  for (const left of [-1.7, 0.9]) {
    cabin.box('light', colour('#FFC766'), [left, 0.95, front], [left + 0.9, 1.75, 1.84]); // window
    cabin.box('building', darkWood, [left + 0.42, 0.95, 1.84], [left + 0.48, 1.75, 1.88]); // its bar
  }
  cabin.box('building', darkWood, [-0.45, 0, front], [0.45, 1.8, 1.86]); // door
  cabin.box('building', colour('#7A7F9A'), [1.4, 3.2, -0.9], [2, 4.9, -0.3]); // chimney
  return cabin;
}

// Returns three wavy curtains of light. They are brightest at their lower edge and fade out towards the top.
function northernLights() {
  const curtains = [
    { z: -165, height: 46, tint: '#1E9C74', phase: 0, lowerEdge: 24 },
    { z: -168, height: 58, tint: '#2A6FB0', phase: 1.7, lowerEdge: 28 },
    { z: -171, height: 40, tint: '#7A3FA8', phase: 3.1, lowerEdge: 40 },
  ];
  const stripWidth = 5; // metres
  const invisible = [0, 0, 0];
  const aurora = new Mesh();
  for (const { z, height, tint, phase, lowerEdge } of curtains) {
    const pointAt = (x) => [x, lowerEdge + Math.sin(x * 0.045 + phase) * 8 + Math.sin(x * 0.13 + phase) * 3, z];
    const tintAt = (x) => {
      const strength = 0.35 + 0.65 * Math.abs(Math.sin(x * 0.085 + phase * 2));
      return scale(colour(tint), strength * 0.2);
    };
    for (let left = -110; left < 110; left += stripWidth) {
      const right = left + stripWidth;
      const [bottomLeft, bottomRight] = [pointAt(left), pointAt(right)];
      const [topLeft, topRight] = [bottomLeft, bottomRight].map((point) => add(point, [0, height, 0]));
      aurora.faceBoth('beam', [tintAt(left), invisible, invisible, tintAt(right)], bottomLeft, topLeft, topRight, bottomRight);
    }
  }
  return aurora;
}

// ---- orbit: the hangar of a space station, with a planet outside ----

function orbit() {
  const hall = hangar();
  return {
    View: planetView(),
    Hall: hall,
    Marks: laneMarks(),
    Mirror: reflectionOf(hall, 0.6),
    Floor: floorOf('wet', [0.8, 0.85, 1], { halfWidth: 12, depth: 14.2 }),
    Stars: stars(new Random('orbit')),
  };
}

// Returns the planet with its atmosphere, and its moon.
function planetView() {
  const radius = 92;
  const centre = [-14, -80, -165];
  const view = new Mesh().append(planetSurface(centre, radius), atmosphere(centre, radius));
  return view.face('light', colour('#C9C3D6'), ...discPoints({ centre: [24, 26, -150], radius: 3, sides: 28 }));
}

// Returns the part of the planet that is visible from the hangar. Sine waves draw its land and clouds.
function planetSurface(centre, radius) {
  const pointAt = (latitudeDegrees, longitudeDegrees) => {
    const [latitude, longitude] = [latitudeDegrees, longitudeDegrees].map((degrees) => (degrees * Math.PI) / 180);
    return add(centre, [
      Math.sin(longitude) * Math.cos(latitude) * radius,
      Math.sin(latitude) * radius,
      Math.cos(longitude) * Math.cos(latitude) * radius,
    ]);
  };
  const toSun = [0.7, 0.64, 0.3];
  const step = 2; // degrees
  const surface = new Mesh();
  for (let latitude = 18; latitude < 90; latitude += step)
    for (let longitude = -64; longitude < 64; longitude += step) {
      const corners = [
        pointAt(latitude, longitude),
        pointAt(latitude + step, longitude),
        pointAt(latitude + step, longitude + step),
        pointAt(latitude, longitude + step),
      ];
      const normal = scale(add(corners[0], scale(centre, -1)), 1 / radius);
      const sunlight = Math.max(0.08, normal[0] * toSun[0] + normal[1] * toSun[1] + normal[2] * toSun[2]);
      surface.faceBoth('light', shade(planetTint(normal), sunlight), ...corners);
    }
  return surface;
}

// Returns the colour of the planet in a direction from its centre, before lighting.
function planetTint([x, y, z]) {
  const cloudDensity = Math.sin(x * 14 + z * 9 + Math.sin(z * 17) * 1.4) + Math.sin(y * 31 + x * 6) * 0.6;
  if (cloudDensity > 1.05) return colour('#EAF1FF');

  const altitude = Math.sin(x * 9 + Math.sin(y * 7) * 1.6) + Math.sin(z * 11 + x * 4) + Math.sin((x + z) * 23) * 0.35;
  if (altitude > 1.2) return colour('#C9A765'); // desert
  if (altitude > 0.75) return colour('#3F9A5E'); // forest
  if (altitude > 0.45) return colour('#35A0D8'); // shallow water
  return colour('#1F6CC4'); // deep water
}

// Returns a blue glow along the edge of the planet. It fades out towards space.
function atmosphere(centre, radius) {
  const glow = [0.12, 0.34, 0.6];
  const invisible = [0, 0, 0];
  const air = new Mesh();
  for (let i = 0; i < 60; i += 1) {
    const [from, to] = [i, i + 1].map((segment) => ((57 + segment * 1.1) * Math.PI) / 180);
    const pointAt = (angle, distance) => add(centre, [Math.cos(angle) * distance, Math.sin(angle) * distance, -8]);
    const [inner, outer] = [radius * 0.98, radius * 1.08];
    air.faceBoth('beam', [glow, invisible, invisible, glow], pointAt(from, inner), pointAt(from, outer), pointAt(to, outer), pointAt(to, inner));
  }
  return air;
}

// Returns the vaulted hall, the window at its end, the crates at its sides, and a poster on its right wall.
function hangar() {
  const girder = colour('#5661B8');
  const hullTints = ['#39407F', '#313774'].map(colour);
  const sectionLength = 4; // metres
  // Points of the vault's cross-section, from the floor on the right to the floor on the left.
  const archAt = (z, radius) =>
    arcPoints({ centre: [0, 0.4], z, radius, fromAngle: -8, toAngle: 188, steps: 14 }).map(([x, y, depth]) => [x * 1.25, Math.max(0, y), depth]);

  const hall = new Mesh();
  for (let section = 0; section < 5; section += 1) {
    const nearArch = archAt(6 - section * sectionLength, 8.4);
    const farArch = archAt(2 - section * sectionLength, 8.4);
    nearArch.slice(1).forEach((corner, i) => hall.face('building', hullTints[(section + i) & 1], nearArch[i], farArch[i], farArch[i + 1], corner));

    const rib = archAt(2 - section * sectionLength, 8.1);
    rib.slice(1).forEach((corner, i) => hall.beam('building', girder, rib[i], corner, 0.34));
    hall.append(neonTube(section % 2 ? teal : orange, archAt(2.2 - section * sectionLength, 7.85), 0.07));
  }

  hall.box('building', hullTints[1], [-12, 0, -14.4], [12, 0.9, -14]); // wall below the window
  hall.box('light', teal, [-12, 0.9, -14.2], [12, 0.98, -14.05]); // strip of light on the wall
  for (const x of [-5.2, 0, 5.2]) hall.box('building', girder, [x - 0.14, 0.9, -14.3], [x + 0.14, 9, -14.1]); // window bars

  const crates = [
    { x: -7.6, z: -7, size: 1.5, tint: orange },
    { x: -8.4, z: -9.2, size: 1.2, tint: violet },
    { x: -6.6, z: -8.9, size: 0.9, tint: teal },
    { x: 7.7, z: -8.4, size: 1.6, tint: yellow },
    { x: 6.4, z: -9.6, size: 1, tint: steel },
  ];
  for (const { x, z, size, tint } of crates) {
    hall.box('building', tint, [x - size / 2, 0, z - size / 2], [x + size / 2, size, z + size / 2]);
    for (const strap of [0.2, 0.8]) // share of the crate's height
      hall.box('building', navy, [x - size / 2 - 0.02, size * strap - 0.04, z - size / 2 - 0.02], [x + size / 2 + 0.02, size * strap + 0.04, z + size / 2 + 0.02]);
  }
  return hall.picture('poster', poster(2), [7.9, 2.3, -4.4], [7.9, 3.9, -4.4], [7.9, 3.9, -7.6], [7.9, 2.3, -7.6]);
}

// Returns the dashed yellow lines on both sides of the podium.
function laneMarks() {
  const marks = new Mesh();
  for (let front = 6; front > -13; front -= 1.6)
    for (const x of [-5, 5]) {
      const back = front - 0.8;
      marks.face('light', yellow, [x - 0.12, 0.02, back], [x - 0.12, 0.02, front], [x + 0.12, 0.02, front], [x + 0.12, 0.02, back]);
    }
  return marks;
}

// Returns stars at random positions on an upright plane behind the planet.
function stars(random) {
  const z = -190;
  const mesh = new Mesh();
  for (let i = 0; i < 240; i += 1) {
    const x = random.between(-75, 75);
    const y = random.between(-10, 60);
    const size = random.between(0.08, 0.24); // half the width
    const tint = random.pick([white, colour('#BFD2FF'), colour('#FFE3C4')]);
    mesh.face('light', tint, [x + size, y - size, z], [x + size, y + size, z], [x - size, y + size, z], [x - size, y - size, z]);
  }
  return mesh;
}

// ---- the chip that upgrades a car ----

// Returns a square microchip that lies flat, with seven pins on each side.
function chip() {
  const mesh = new Mesh();
  mesh.box('chip', colour('#1FBFAE'), [-0.17, -0.02, -0.17], [0.17, 0.02, 0.17]); // board
  mesh.box('chip', colour('#12303C'), [-0.11, 0.02, -0.11], [0.11, 0.045, 0.11]); // housing
  mesh.box('chip', colour('#F4FFFD'), [-0.045, 0.045, -0.045], [0.045, 0.052, 0.045]); // mark on the housing
  for (const angle of [0, 90, 180, 270])
    for (let i = -3; i <= 3; i += 1) {
      const pin = new Mesh().box('chip', yellow, [i * 0.045 - 0.011, -0.012, 0.17], [i * 0.045 + 0.011, 0.006, 0.22]);
      mesh.append(pin.standing([0, 0, 0], angle));
    }
  return mesh;
}

// ---- writing the files ----

const garages = { rooftop, canyon, studio, lodge, orbit };

// Materials of the transparent floors. All other materials are shared with the tracks.
const floorMaterials = { wet: 'sets/garages/wet.json', polish: 'sets/garages/polish.json' };

const shadowCasters = ['Kit', 'Stop', 'Roof'];

export async function build(write) {
  write(floorMaterials.wet, JSON.stringify({ shader: 'glass', _BaseColor: '#141A449C', _Smoothness: 0.8, keywords: ['NO_SHADOW'] }));
  write(floorMaterials.polish, JSON.stringify({ shader: 'glass', _BaseColor: '#F3EDE6D0', _Smoothness: 0.3 }));
  write('sets/garages/chip.mesh', chip().toFile());
  for (const [name, makeMeshes] of Object.entries(garages)) {
    const view = viewsIn(`garages/${name}`, write);
    const children = Object.entries(makeMeshes()).map(([part, mesh]) => {
      const node = view(part, mesh, {}, { castsShadows: shadowCasters.includes(part) });
      const [meshView] = node.components;
      const materials = Object.fromEntries(Object.entries(meshView.materials).map(([slot, material]) => [slot, floorMaterials[slot] ?? material]));
      return { ...node, components: [{ ...meshView, materials }] };
    });
    write(`sets/garages/${name}.json`, JSON.stringify({ name: 'Place', children }, null, 1));
  }
}
