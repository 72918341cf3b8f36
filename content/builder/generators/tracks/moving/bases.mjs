// The parts of moving objects that stand still. machines.mjs makes the parts that move.
// Coordinates are metres: x to the right, y up, z forward. Like a prop, each base has its origin on the ground and faces +z.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour } from '../../../lib/vector.mjs';
import { concrete, orange, red, steel, warmLight, warningLight, white, yellow } from '../palette.mjs';
import { addBox, around, centred } from '../shapes.mjs';

const wood = colour('#9A6648');

// Where the moving parts are fixed on their bases: [x, y, z]
export const turbineHub = [0, 52.7, 3.1];
export const pumpHub = [0, 13.2, 1.1];
export const arcadeMastTop = [0, 9.4, 0];
export const desertLampMiddle = [0, 5.5, 2.4]; // of the bulb

// Makes the tower of a wind turbine, with the housing of its generator.
function makeWindTurbineTowerMesh() {
  const mesh = new Mesh();
  const [, hubHeight] = turbineHub;
  const housingBottom = hubHeight - 1.3;
  const housingTop = hubHeight + 1.3;
  mesh.addLoft('building', white, [circlePoints(1.8, 7, -4), circlePoints(1, 7, hubHeight - 0.7)]); // tower
  addBox(mesh, 'building', white, { x: centred(1.3), y: [housingBottom, housingTop], z: centred(3) });
  addBox(mesh, 'light', warningLight, { x: centred(0.4), y: [housingTop, housingTop + 0.7], z: centred(0.4) });
  return mesh;
}

// Makes the wooden tower of a wind pump on a ranch, with its vane, and a round water tank beside it.
function makeWindPumpTowerMesh() {
  const mesh = new Mesh();
  addWoodenTower(mesh);
  addWindVane(mesh);

  const tankMiddle = [4.6, 0]; // [x, z]
  const tankOutlines = [circlePoints(2.1, 10, -1.5, tankMiddle), circlePoints(2.1, 10, 1.3, tankMiddle)];
  const waterColour = colour('#4FB3C6');
  mesh.addLoft('building', colour('#B9BED4'), tankOutlines, { topColour: waterColour });
  return mesh;
}

// Adds the gearbox on top of the tower, and behind it the red vane that turns the pump into the wind. A rod joins them.
function addWindVane(mesh) {
  const [, axleHeight] = pumpHub;
  const rod = { front: [0, axleHeight, -0.8], rear: [0, axleHeight, -3.4] };
  const vane = { // an upright board, higher at its rear end
    lowerFront: [0, 12.4, -3],
    upperFront: [0, 14, -3],
    upperRear: [0, 14.4, -5],
    lowerRear: [0, 12, -5],
  };
  addBox(mesh, 'building', steel, { x: centred(0.3), y: around(axleHeight, 0.3), z: centred(0.9) }); // gearbox
  mesh.addBeam('building', wood, rod.front, rod.rear, 0.12);
  mesh.addTwoSidedFace('building', red, vane.lowerFront, vane.upperFront, vane.upperRear, vane.lowerRear);
}

// Adds four legs that lean towards each other, with struts between them on three levels.
function addWoodenTower(mesh) {
  // Each leg with the next one around the tower. The numbers are the sides of the tower on which a leg stands: [x, z].
  const legsWithNeighbours = [
    { leg: [-1, -1], neighbour: [1, -1] },
    { leg: [1, -1], neighbour: [1, 1] },
    { leg: [-1, 1], neighbour: [-1, -1] },
    { leg: [1, 1], neighbour: [-1, 1] },
  ];
  const pointOnLeg = ([sideX, sideZ], height) => {
    const halfWidth = 1.9 - height * 0.125;
    return [sideX * halfWidth, height, sideZ * halfWidth];
  };
  for (const { leg, neighbour } of legsWithNeighbours) {
    mesh.addBeam('building', wood, pointOnLeg(leg, -1), pointOnLeg(leg, 13), 0.24);
    for (const bottom of [0.4, 4.4, 8.4]) {
      mesh.addBeam('building', wood, pointOnLeg(leg, bottom), pointOnLeg(neighbour, bottom + 3.8), 0.12);   // diagonal strut
      mesh.addBeam('building', wood, pointOnLeg(leg, bottom + 4), pointOnLeg(neighbour, bottom + 4), 0.14); // level strut
    }
  }
}

// Makes the mast of an arcade's sign.
function makeArcadeMastMesh() {
  const mesh = new Mesh();
  const mast = { bottom: [0, 0.5, 0], top: [0, 9.2, 0] };
  mesh.addLoft('building', concrete, [circlePoints(1.6, 8, -2), circlePoints(1.4, 8, 0.8)]); // foot
  mesh.addBeam('building', steel, mast.bottom, mast.top, 0.5);
  mesh.addLoft('light', orange, [circlePoints(0.6, 8, 9), circlePoints(0.6, 8, 9.3)]);       // ring of light at the top
  return mesh;
}

// Makes the foot of a robot arm.
function makeRobotArmFootMesh() {
  const mesh = new Mesh();
  const foundationTop = 0.5;
  mesh.addLoft('building', concrete, [circlePoints(2.6, 10, -2), circlePoints(2.6, 10, foundationTop)]);
  mesh.addLoft('building', steel, [circlePoints(1.9, 12, foundationTop), circlePoints(1.7, 12, 1.6)]);        // foot
  mesh.addLoft('light', yellow, [circlePoints(1.95, 12, 0.9), circlePoints(1.95, 12, 1.05)], { top: false }); // ring of light around it
  return mesh;
}

// A swarm of drones has no part that stands still.
function makeDronesBaseMesh() {
  return new Mesh();
}

// Makes a wooden lamp post. Its bulb is a separate object, because it is switched on when the player's car comes close.
function makeDesertLampPostMesh() {
  const mesh = new Mesh();
  const armHeight = 6.3;
  const arm = { rear: [0, armHeight, -0.5], front: [0, armHeight, 2.6] };
  const armSupport = { bottom: [0, 5, 0], top: [0, armHeight, 1.2] }; // leans forwards from the post to the arm
  mesh.addLoft('building', wood, [circlePoints(0.2, 6, -0.5), circlePoints(0.13, 6, 6.6)]); // post
  mesh.addBeam('building', wood, arm.rear, arm.front, 0.16);
  mesh.addBeam('building', wood, armSupport.bottom, armSupport.top, 0.1);

  // The lampshade hangs from the arm by a short rod.
  const [x, , z] = desertLampMiddle;
  const lampshadeOutlines = [circlePoints(0.42, 8, 5.72, [x, z]), circlePoints(0.12, 8, 6.1, [x, z])];
  mesh.addLoft('building', steel, lampshadeOutlines, { bottom: true });
  mesh.addBeam('building', steel, [x, 6.05, z], [x, armHeight, z], 0.05);
  return mesh;
}

// Makes the bulb of the desert lamp.
export function makeDesertLampBulbMesh() {
  const [x, , z] = desertLampMiddle;
  return new Mesh().addLoft('light', warmLight, [circlePoints(0.2, 8, 5.4, [x, z]), circlePoints(0.3, 8, 5.71, [x, z])], { bottom: true });
}

// The sources of the tracks use these names.
export const bases = {
  windTurbine: makeWindTurbineTowerMesh,
  windPump: makeWindPumpTowerMesh,
  arcadeSign: makeArcadeMastMesh,
  robotArm: makeRobotArmFootMesh,
  drones: makeDronesBaseMesh,
  desertLamp: makeDesertLampPostMesh,
};
