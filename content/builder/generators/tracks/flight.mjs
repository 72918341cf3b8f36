// Calculates where the jet really flies on a path.
//
// The jet steers late and makes wide turns, so it misses most points of its path. AirPlaneController in the game does the same:
// if something changes there, it has to change here, too. Positions are [x, y, z] in metres, angles are in degrees.
import { clamp, sub } from '../../lib/vector.mjs';
import { recordsPerSecond } from './driver.mjs';
import { headingOf, toDegrees, toRadians } from './units.mjs';

const maxSpeed = 30; // m/s
const acceleration = 10; // m/s²
const maxPitch = 45;
const noseDistance = 9.4; // metres from the middle of the jet to its nose
const raceDuration = 180; // seconds

// Returns a two-dimensional vector [a, b], turned from `a` towards `b` by an angle in radians.
const turned = (a, b, angle) => [a * Math.cos(angle) - b * Math.sin(angle), a * Math.sin(angle) + b * Math.cos(angle)];

const horizontalDistance = (a, b) => Math.hypot(b[0] - a[0], b[2] - a[2]);

// Moves a value smoothly towards its target in about `smoothTime` seconds. Does the same as SmoothDamp in engine/math/Scalar.h.
// Returns the new value, and the velocity at which it changes.
function smoothDamp({ value, velocity }, target, smoothTime, frameTime) {
  const omega = 2 / Math.max(smoothTime, 1e-4);
  const x = omega * frameTime;
  const decay = 1 / (1 + x + 0.48 * x * x + 0.235 * x * x * x);
  const distance = value - target;
  const step = (velocity + omega * distance) * frameTime;
  return { value: target + (distance + step) * decay, velocity: (velocity - omega * step) * decay };
}

class Jet {
  constructor(path) {
    this.path = path;
    this.position = path[0];
    this.yaw = { value: 0, velocity: 0 };
    this.pitch = { value: 0, velocity: 0 }; // positive when the nose points down
    this.targetIndex = 0; // of the point that the jet steers for
    this.chooseNextTarget();
    this.yaw.value = headingOf(sub(this.target(), this.position));
  }

  target() {
    return this.path[this.targetIndex];
  }

  // Returns a point as the jet sees it: [metres to the right, up, ahead].
  localPositionOf(point) {
    const [x, y, z] = sub(point, this.position);
    const [right, levelAhead] = turned(x, z, toRadians(this.yaw.value));
    const [ahead, up] = turned(levelAhead, y, toRadians(this.pitch.value));
    return [right, up, ahead];
  }

  // Returns the horizontal angle between "straight ahead" and a point. It is positive if the point is to the right.
  angleTo(point) {
    const [right, , ahead] = this.localPositionOf(point);
    return toDegrees(Math.atan2(right, ahead));
  }

  // Chooses the next point of the path. Skips that point if the one after it is closer to straight ahead.
  chooseNextTarget() {
    const next = (this.targetIndex + 1) % this.path.length;
    const afterNext = (this.targetIndex + 2) % this.path.length;
    const isNextStraighter = Math.abs(this.angleTo(this.path[afterNext])) > Math.abs(this.angleTo(this.path[next]));
    this.targetIndex = isNextStraighter ? next : afterNext;
  }

  steer(speed, frameTime) {
    const maxDistance = 100; // metres; distant targets make the jet turn more slowly, but only up to this distance
    const distance = Math.min(horizontalDistance(this.position, this.target()), maxDistance);
    const smoothTime = (distance / speed) * 1.25;
    const [, up, ahead] = this.localPositionOf(this.target());
    const targetYaw = this.yaw.value + this.angleTo(this.target());
    const targetPitch = clamp(this.pitch.value - toDegrees(Math.atan2(up, Math.abs(ahead))), -maxPitch, maxPitch);
    this.yaw = smoothDamp(this.yaw, targetYaw, smoothTime, frameTime);
    this.pitch = smoothDamp(this.pitch, targetPitch, smoothTime, frameTime);
  }

  moveForward(speed, frameTime) {
    const yaw = toRadians(this.yaw.value);
    const pitch = toRadians(this.pitch.value);
    const direction = [Math.sin(yaw) * Math.cos(pitch), -Math.sin(pitch), Math.cos(yaw) * Math.cos(pitch)];
    this.position = this.position.map((value, axis) => value + direction[axis] * speed * frameTime);
  }

  hasReachedTarget() {
    const maxDistanceAhead = 20; // metres in front of the nose
    const maxDistance = 50; // metres
    const [, , ahead] = this.localPositionOf(this.target());
    return ahead < maxDistanceAhead + noseDistance && horizontalDistance(this.position, this.target()) < maxDistance;
  }
}

// Returns the positions of the jet after it has taken off at the first point of the path, about `recordsPerSecond` for each second.
// `frameTime` is the duration of a frame in seconds. At low frame rates, the jet flies slightly differently.
export function flightPositions(path, frameTime, seconds = raceDuration) {
  const jet = new Jet(path);
  const framesPerRecord = Math.round(1 / recordsPerSecond / frameTime);
  const positions = [];
  for (let frame = 0; frame * frameTime < seconds; frame += 1) {
    const speed = Math.min(maxSpeed, acceleration * frameTime * (frame + 1));
    jet.steer(speed, frameTime);
    jet.moveForward(speed, frameTime);
    if (jet.hasReachedTarget()) jet.chooseNextTarget();
    if (frame % framesPerRecord === 0) positions.push(jet.position);
  }
  return positions;
}
