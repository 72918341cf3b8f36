// Closes the body of a car from below. Players see the underside when a car is thrown into the air or rolls over.
//
// `floor` in the car's JSON file is the height of the underside. It is 0.19 metres by default.
import { mixNumber } from '../../../lib/vector.mjs';
import { bluishGrey } from '../palette.mjs';
import { curveThrough, makeFeatureLine } from './surface.mjs';
import { archMeasuresOf, flaredPoint, wallXOf } from './wheelArches.mjs';

// All parts belong to the slot "dark". It multiplies their colours with a very dark one, so these are brighter than white.
const floorColour = [3.6, 3.5, 2.8];
const tunnelColour = [1.5, 1.5, 1.3];
const exhaustColour = [6.5, 6.2, 4.8];

// `bodyHalf` is the right half of the body. The exhaust and the axles are only added if `detail` is 1.
export function addUnderbody(bodyHalf, car, detail) {
  const { floor: y = 0.19, body: [sill] } = car;
  const tunnelX = 0.13;
  const innerX = Math.min(wallXOf(car), 0.66); // between the left and the right wheels
  const rear = sill.rear + 0.08;
  const frontEdgeAt = (x) => [x, y, sill.front - 0.08 - 0.15 * (x / innerX)];

  const tunnel = [[0, y, rear], [tunnelX, y, rear], frontEdgeAt(tunnelX), frontEdgeAt(0)];
  const floor = [[tunnelX, y, rear], [innerX, y, rear + 0.05], frontEdgeAt(innerX), frontEdgeAt(tunnelX)];
  bodyHalf.addFace('dark', tunnelColour, ...tunnel).addFace('dark', floorColour, ...floor);

  const sillLine = new SillLine(car);
  const stepCount = detail === 1 ? 2 : 1; // faces along each part of the sill
  const [, , frontZ] = frontEdgeAt(innerX);
  addFloorBesideWheels(bodyHalf, car, { y, innerX, rear: rear + 0.05, front: frontZ, sillLine, stepCount });
  addFloorBelowNose(bodyHalf, { innerX, frontEdgeAt, sillLine, stepCount });

  // The wall from the floor up to the rear bumper
  const bumperY = curveThrough(sill.y)(sill.rear);
  const bumperZ = sill.rear + 0.05;
  const upperCorner = [innerX, bumperY, bumperZ + 0.05];
  const lowerCorner = [innerX, y, rear + 0.05];
  bodyHalf.addFace('dark', bluishGrey(0.25), [0, bumperY, bumperZ], upperCorner, lowerCorner, [0, y, rear]);
  bodyHalf.addFace('dark', bluishGrey(0.25), upperCorner, sillLine.pointAtZ(rear + 0.05), lowerCorner);

  if (detail === 1) addExhaustAndAxles(bodyHalf, car, { y, rear });
}

// The lower edge of the body on the right side of the car.
class SillLine {
  #car;
  #pointAt;

  constructor(car) {
    this.#car = car;
    this.#pointAt = makeFeatureLine(car.body[0]);
  }

  // `position` is 0 in the middle of the rear and 1 in the middle of the front, see makeFeatureLine().
  pointAt(position) { return flaredPoint(this.#pointAt(position), this.#car); }
  pointAtZ(z) { return this.pointAt(this.positionAtZ(z)); }

  positionAtZ(z) {
    let behind = 0;
    let ahead = 1;
    for (let i = 0; i < 16; i += 1) {
      const middle = (behind + ahead) / 2;
      const [, , middleZ] = this.#pointAt(middle);
      if (middleZ < z) behind = middle;
      else ahead = middle;
    }
    return ahead;
  }
}

// Adds the floor between `innerX` and the sill: behind, between and ahead of the wheels.
function addFloorBesideWheels(bodyHalf, car, { y, innerX, rear, front, sillLine, stepCount }) {
  const [frontWheel, rearWheel] = archMeasuresOf(car).map(({ wheelZ, wheelRadius }) => {
    const halfLength = wheelRadius + 0.04;
    return { rear: wheelZ - halfLength, front: wheelZ + halfLength };
  });
  const sections = [[rear, rearWheel.rear], [rearWheel.front, frontWheel.rear], [frontWheel.front, front]];
  for (const [from, to] of sections) {
    if (from >= to) continue;
    for (let step = 0; step < stepCount; step += 1) {
      const stepRear = mixNumber(from, to, step / stepCount);
      const stepFront = mixNumber(from, to, (step + 1) / stepCount);
      bodyHalf.addFace('dark', floorColour,
        [innerX, y, stepRear], sillLine.pointAtZ(stepRear), sillLine.pointAtZ(stepFront), [innerX, y, stepFront]);
    }
  }
}

// Adds the floor between the front edge of the other plates and the sill.
function addFloorBelowNose(bodyHalf, { innerX, frontEdgeAt, sillLine, stepCount }) {
  const [, , cornerZ] = frontEdgeAt(innerX);
  const corner = sillLine.positionAtZ(cornerZ);
  const edgeBehind = ([x]) => frontEdgeAt(Math.min(x, innerX));
  for (let step = 0; step < stepCount; step += 1) {
    const outer = sillLine.pointAt(mixNumber(corner, 1, step / stepCount));
    const inner = sillLine.pointAt(mixNumber(corner, 1, (step + 1) / stepCount));
    bodyHalf.addFace('dark', floorColour, edgeBehind(inner), edgeBehind(outer), outer, inner);
  }
}

// Adds simple boxes that hang below the floor. `y` is the height of the floor, and `rear` its rear end.
function addExhaustAndAxles(bodyHalf, car, { y, rear }) {
  // Only their lower faces have the given colour. The others are darker, because the sun would make them shine below the bumper.
  const addPart = (colour, { halfWidth, height, from, to }) => {
    const outlineAt = (partY) => [[0, partY, from], [0, partY, to], [halfWidth, partY, to], [halfWidth, partY, from]];
    bodyHalf.addLoft('dark', tunnelColour, [outlineAt(y), outlineAt(y - height)], { topColour: colour });
  };
  const [frontArch, rearArch] = archMeasuresOf(car);
  const silencerFront = rear + 0.28;
  addPart(exhaustColour, { halfWidth: 0.4, height: 0.05, from: rear + 0.06, to: silencerFront });
  addPart(exhaustColour, { halfWidth: 0.045, height: 0.04, from: silencerFront, to: frontArch.wheelZ });
  for (const { wheelZ } of [frontArch, rearArch])
    addPart(tunnelColour, { halfWidth: wallXOf(car) + 0.05, height: 0.03, from: wheelZ - 0.06, to: wheelZ + 0.06 });
}
