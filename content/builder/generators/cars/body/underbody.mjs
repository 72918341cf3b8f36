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
  const rear = sill.rear + 0.08; // in the middle of the car
  const innerRear = rear + 0.05; // at innerX
  const frontEdgeAt = (x) => [x, y, sill.front - 0.08 - 0.15 * (x / innerX)];
  const [, , innerFront] = frontEdgeAt(innerX);

  const tunnel = [[0, y, rear], [tunnelX, y, rear], frontEdgeAt(tunnelX), frontEdgeAt(0)];
  const floor = [[tunnelX, y, rear], [innerX, y, innerRear], frontEdgeAt(innerX), frontEdgeAt(tunnelX)];
  bodyHalf.addFace('dark', tunnelColour, ...tunnel).addFace('dark', floorColour, ...floor);

  const sillLine = new SillLine(car);
  const stepCount = detail === 1 ? 2 : 1; // faces along each part of the sill
  addFloorBesideWheels(bodyHalf, car, { y, innerX, rear: innerRear, front: innerFront, sillLine, stepCount });
  addFloorBelowNose(bodyHalf, { innerX, frontEdgeAt, sillLine, stepCount });
  addRearWall(bodyHalf, sill, { lowerMiddle: [0, y, rear], lowerCorner: [innerX, y, innerRear], sillLine });
  if (detail === 1) addExhaustAndAxles(bodyHalf, car, { y, rear });
}

// The lower edge of the body on the right side of the car.
class SillLine {
  #car;
  #pointWithoutFlare;

  constructor(car) {
    this.#car = car;
    this.#pointWithoutFlare = makeFeatureLine(car.body[0]);
  }

  // `progress` is 0 in the middle of the rear and 1 in the middle of the front, see makeFeatureLine().
  pointAt(progress) { return flaredPoint(this.#pointWithoutFlare(progress), this.#car); }
  pointAtZ(z) { return this.pointAt(this.progressAtZ(z)); }

  // Finds the progress by halving the range, because z grows all the way from the rear to the front.
  progressAtZ(z) {
    let behind = 0;
    let ahead = 1;
    for (let i = 0; i < 16; i += 1) {
      const middle = (behind + ahead) / 2;
      const [, , middleZ] = this.#pointWithoutFlare(middle);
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

// Adds the floor between the front edge of the other faces and the sill.
function addFloorBelowNose(bodyHalf, { innerX, frontEdgeAt, sillLine, stepCount }) {
  const [, , cornerZ] = frontEdgeAt(innerX);
  const cornerProgress = sillLine.progressAtZ(cornerZ);
  const edgeBehind = ([x]) => frontEdgeAt(Math.min(x, innerX));
  for (let step = 0; step < stepCount; step += 1) {
    const outer = sillLine.pointAt(mixNumber(cornerProgress, 1, step / stepCount));
    const inner = sillLine.pointAt(mixNumber(cornerProgress, 1, (step + 1) / stepCount));
    bodyHalf.addFace('dark', floorColour, edgeBehind(inner), edgeBehind(outer), outer, inner);
  }
}

// Adds the wall from the rear edge of the floor up to the bumper. `lowerMiddle` and `lowerCorner` are the ends of that edge.
function addRearWall(bodyHalf, sill, { lowerMiddle, lowerCorner, sillLine }) {
  const wallColour = bluishGrey(0.25);
  const bumperY = curveThrough(sill.y)(sill.rear);
  const bumperZ = sill.rear + 0.05;
  const [innerX, , innerRear] = lowerCorner;
  const upperCorner = [innerX, bumperY, bumperZ + 0.05];
  bodyHalf.addFace('dark', wallColour, [0, bumperY, bumperZ], upperCorner, lowerCorner, lowerMiddle);
  bodyHalf.addFace('dark', wallColour, upperCorner, sillLine.pointAtZ(innerRear), lowerCorner);
}

// Adds simple boxes that hang below the floor. `y` is the height of the floor, and `rear` its rear end.
function addExhaustAndAxles(bodyHalf, car, { y, rear }) {
  // Only the lower face of a part has this colour. The sides are darker, because the sun would make them shine below the bumper.
  const addPart = (lowerColour, { halfWidth, height, from, to }) => {
    const outlineAt = (partY) => [[0, partY, from], [0, partY, to], [halfWidth, partY, to], [halfWidth, partY, from]];
    bodyHalf.addLoft('dark', tunnelColour, [outlineAt(y), outlineAt(y - height)], { topColour: lowerColour });
  };
  const [frontArch, rearArch] = archMeasuresOf(car);
  const silencerFront = rear + 0.28;
  addPart(exhaustColour, { halfWidth: 0.4, height: 0.05, from: rear + 0.06, to: silencerFront });
  addPart(exhaustColour, { halfWidth: 0.045, height: 0.04, from: silencerFront, to: frontArch.wheelZ });
  for (const { wheelZ } of [frontArch, rearArch])
    addPart(tunnelColour, { halfWidth: wallXOf(car) + 0.05, height: 0.03, from: wheelZ - 0.06, to: wheelZ + 0.06 });
}
