import { clamp } from '../../lib/vector.mjs';

// Where the jet really flies: it steers for one waypoint after the other, late and ever harder, as AirPlaneController does.

const [pace, pickUp] = [30, 10]; // m/s, and more of them a second after the start
const degrees = (radians) => (radians * 180) / Math.PI;
const turned = (a, b, angle) => [a * Math.cos(angle) - b * Math.sin(angle), a * Math.sin(angle) + b * Math.cos(angle)];

// Critically damped easing, as the engine has it.
function ease(value, target, velocity, time, step) {
  const omega = 2 / Math.max(time, 1e-4), x = omega * step;
  const kept = 1 / (1 + x + 0.48 * x * x + 0.235 * x * x * x);
  const change = value - target, pull = (velocity + omega * change) * step;
  return [target + (change + pull) * kept, (velocity - omega * pull) * kept];
}

// Gives its places, one a third of a second, as long as a race lasts. `frame`: seconds.
export function fly(path, frame, seconds = 180) {
  let [at, next] = [path[0], 0];
  let [yaw, turning, pitch, nodding] = [0, 0, 0, 0];
  const seen = (point) => {
    const [dx, dy, dz] = point.map((value, axis) => value - at[axis]);
    const [x, ahead] = turned(dx, dz, (yaw * Math.PI) / 180);
    const [z, y] = turned(ahead, dy, (pitch * Math.PI) / 180);
    return [x, y, z];
  };
  const bearing = (point) => {
    const [x, , z] = seen(point);
    return degrees(Math.atan2(x, z));
  };
  const choose = () => {
    const [first, second] = [1, 2].map((way) => (next + way) % path.length);
    next = Math.abs(bearing(path[second])) > Math.abs(bearing(path[first])) ? first : second;
  };
  choose();
  yaw = degrees(Math.atan2(path[next][0] - at[0], path[next][2] - at[2]));
  const places = [];
  const seldom = Math.round(1 / 3 / frame);
  for (let i = 0; i * frame < seconds; i += 1) {
    const speed = Math.min(pace, pickUp * frame * (i + 1));
    const time = (Math.min(Math.hypot(path[next][0] - at[0], path[next][2] - at[2]), 100) / speed) * 1.25;
    const [x, y, z] = seen(path[next]);
    [yaw, turning] = ease(yaw, yaw + degrees(Math.atan2(x, z)), turning, time, frame);
    [pitch, nodding] = ease(pitch, clamp(pitch - degrees(Math.atan2(y, Math.abs(z))), -45, 45), nodding, time, frame);
    const [heading, dive] = [yaw, pitch].map((angle) => (angle * Math.PI) / 180);
    const way = [Math.sin(heading) * Math.cos(dive), -Math.sin(dive), Math.cos(heading) * Math.cos(dive)];
    at = at.map((value, axis) => value + way[axis] * speed * frame);
    const nose = 9.4; // m before its middle
    if (seen(path[next])[2] < 20 + nose && Math.hypot(path[next][0] - at[0], path[next][2] - at[2]) < 50) choose();
    if (i % seldom === 0) places.push(at);
  }
  return places;
}
