// Landmarks of the track "Depot", which leads through an industrial area. See ../landmarks.mjs for the coordinates that all landmarks use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade, yaw } from '../../../lib/vector.mjs';
import { blue, glass, orange, red, rust, steel, teal, warmLight, warningLight, white, yellow } from '../palette.mjs';
import { addBox, around, centred } from '../shapes.mjs';

// Makes a round storage tank with a coloured stripe, and stairs that wind around it.
export function makeTankMesh(random) {
  const mesh = new Mesh();
  const sides = 14;
  const radius = random.between(8, 12);
  const height = random.between(9, 14);
  const tankColour = random.pick([white, colour('#E8A15A'), teal, colour('#D8D3DE')]);
  mesh.addLoft('building', tankColour, [circlePoints(radius, sides, -4), circlePoints(radius, sides, height)], { top: false });
  mesh.addLoft('building', shade(tankColour, 0.85), [circlePoints(radius, sides, height), circlePoints(0.3, sides, height + 2)]); // roof

  const stripeRadius = radius + 0.08;
  const stripeColour = random.pick([red, orange, blue]);
  const stripeOutlines = [circlePoints(stripeRadius, sides, height * 0.62), circlePoints(stripeRadius, sides, height * 0.78)];
  mesh.addLoft('building', stripeColour, stripeOutlines, { top: false });

  // Flights of stairs on the outside. The first two are below y = 0, because the ground at the foot of the stairs can be lower.
  const flightCount = 6;
  const degreesPerFlight = 16;
  const startOfFlight = (flight) => yaw([0, (flight * height) / flightCount, radius + 0.1], flight * degreesPerFlight);
  for (let flight = -2; flight < flightCount; flight += 1)
    mesh.addBeam('building', steel, startOfFlight(flight), startOfFlight(flight + 1), 0.8);
  return mesh;
}

// Makes four silos in a row under one roof, with a lift tower at one end.
export function makeSilosMesh() {
  const mesh = new Mesh();
  const sides = 12;
  const siloTop = 44;
  for (let i = 0; i < 4; i += 1) {
    const middle = [-19.5 + i * 13, 0]; // [x, z]
    const siloColour = i % 2 ? white : colour('#F2D9B0');
    const stripeColour = i % 2 ? teal : orange;
    mesh.addLoft('building', siloColour, [circlePoints(6.8, sides, -4, middle), circlePoints(6.8, sides, siloTop, middle)]);
    mesh.addLoft('building', stripeColour, [circlePoints(6.9, sides, 32, middle), circlePoints(6.9, sides, 38, middle)], { top: false });
  }

  // Roof over all silos, with a strip of windows
  addBox(mesh, 'building', rust, { x: centred(27), y: [siloTop, 49], z: centred(4) });
  addBox(mesh, 'window', glass, { x: centred(26), y: [45.5, 47.5], z: centred(4.1) }, { top: false, bottom: false });

  addLiftTower(mesh);
  return mesh;
}

// Adds the lift tower with its roof, windows and antenna. It stands beside the last silo.
function addLiftTower(mesh) {
  const wallTop = 62;
  const roofTop = wallTop + 1;
  addBox(mesh, 'building', red, { x: [27, 36], y: [-4, wallTop], z: centred(5) });
  addBox(mesh, 'building', white, { x: [26.4, 36.6], y: [wallTop, roofTop], z: centred(5.6) });
  for (let bottom = 8; bottom < 60; bottom += 9)
    for (const wallZ of [-5.06, 5.06]) // a window on the rear and on the front
      addBox(mesh, 'light', warmLight, { x: [30, 33], y: [bottom, bottom + 2.4], z: around(wallZ, 0.03) });

  const antennaX = 31;
  const antennaTop = 76;
  mesh.addBeam('building', white, [antennaX, roofTop, 0], [antennaX, antennaTop, 0], 0.5);
  addBox(mesh, 'light', warningLight, { x: around(antennaX, 0.6), y: [antennaTop, antennaTop + 1.2], z: centred(0.6) });
}

// Makes a goods wagon on a piece of track, either with a tank or closed with a sliding door. The track lies along the x axis.
export function makeWagonMesh(random) {
  const wagonColour = random.pick([rust, blue, orange, teal, yellow, steel]);
  const chassisTop = 1.2;
  const mesh = new Mesh();
  addBox(mesh, 'building', steel, { x: centred(6.4), y: [0.7, chassisTop], z: centred(1.2) }); // chassis
  for (const wheelsX of [-4.6, 4.6])
    addBox(mesh, 'building', shade(steel, 0.6), { x: around(wheelsX, 1.3), y: [0.1, 0.8], z: centred(0.9) }, { top: false });
  for (const railZ of [-0.75, 0.75])
    addBox(mesh, 'building', rust, { x: centred(7), y: [-1, 0.12], z: around(railZ, 0.08) }, { bottom: false });

  const hasTank = random.chance(0.35);
  if (hasTank) {
    const profile = [[-5.8, 0], [-5.8, 1.4], [5.8, 1.4], [5.8, 0]]; // [x, radius]
    const tank = new Mesh().addLatheShape('building', wagonColour, profile, 8);
    return mesh.append(tank.moved([0, 2.6, 0]));
  }

  const box = { x: centred(6.2), y: [chassisTop, 4.2], z: centred(1.4) };
  addBox(mesh, 'building', wagonColour, box, { bottom: false, topColour: shade(wagonColour, 0.8) });
  for (const doorZ of [-1.44, 1.44]) // a sliding door on each side
    addBox(mesh, 'building', shade(wagonColour, 0.75), { x: centred(1.2), y: [1.3, 4], z: around(doorZ, 0.02) });
  return mesh;
}

// Makes a high chimney with red and white bands. It gets narrower towards the top.
export function makeChimneyMesh() {
  const mesh = new Mesh();
  const sides = 9;
  const bandCount = 6;
  const bandHeight = 10;
  const outlineBelow = (band) => circlePoints(3.4 - band * 0.3, sides, band * bandHeight - 4);
  for (let band = 0; band < bandCount; band += 1) {
    const isHighest = band === bandCount - 1;
    const bandColour = band % 2 ? white : red;
    mesh.addLoft('building', bandColour, [outlineBelow(band), outlineBelow(band + 1)], { top: isHighest, topColour: steel });
  }
  addBox(mesh, 'light', warningLight, { x: [1.6, 2.4], y: [54, 54.8], z: centred(0.4) }); // on the side, just below the top
  return mesh;
}

// Makes a bridge of steel beams that carries three pipes over the road.
// `width` is the distance between its legs beside the road. The beams and pipes reach 12 metres further on both sides. There, the pipes lead
// into the ground.
export function makePipeBridgeMesh(random, { width = 26 } = {}) {
  const halfWidth = width / 2;
  const end = halfWidth + 12;
  const frameBottom = 7;
  const frameTop = 9.5;
  const frameRear = -1.6;
  const frameFront = 1.6;

  const mesh = new Mesh();
  for (const x of [-end, -halfWidth, halfWidth, end]) // legs
    for (const z of [frameRear, frameFront]) mesh.addBeam('building', yellow, [x, -3, z], [x, frameTop, z], 0.45);
  for (const z of [frameRear, frameFront]) // beams across the road
    for (const y of [frameBottom, frameTop]) mesh.addBeam('building', yellow, [-end, y, z], [end, y, z], 0.4);

  // Struts that go up and down in the front of the frame
  const strutDistance = 5;
  for (let x = -halfWidth; x < halfWidth; x += strutDistance) {
    const strutTop = [x + strutDistance / 2, frameTop, frameFront];
    mesh.addBeam('building', yellow, [x, frameBottom, frameFront], strutTop, 0.2);
    mesh.addBeam('building', yellow, strutTop, [x + strutDistance, frameBottom, frameFront], 0.2);
  }

  const pipeHeight = 7.7;
  const pipeThickness = 0.7;
  for (const { z, pipeColour } of [{ z: -0.8, pipeColour: white }, { z: 0, pipeColour: orange }, { z: 0.8, pipeColour: teal }]) {
    mesh.addBeam('building', pipeColour, [-end, pipeHeight, z], [end, pipeHeight, z], pipeThickness);
    for (const x of [-end, end]) mesh.addBeam('building', pipeColour, [x, -3, z], [x, pipeHeight + pipeThickness / 2, z], pipeThickness);
  }
  addBox(mesh, 'light', warmLight, { x: centred(halfWidth), y: [6.7, 6.8], z: centred(0.2) }, { top: false }); // lights the road
  return mesh;
}
