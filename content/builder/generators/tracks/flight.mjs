// Where the jet really flies, seen from above: it steers for one waypoint after the other, late and ever harder, as
// AirPlaneController does. On a level path it keeps its height.

const pace = 30;   // m/s
const step = 1 / 30;
const degrees = (radians) => (radians * 180) / Math.PI;

// Critically damped easing, as the engine has it.
function ease(value, target, velocity, time) {
  const omega = 2 / Math.max(time, 1e-4), x = omega * step;
  const kept = 1 / (1 + x + 0.48 * x * x + 0.235 * x * x * x);
  const change = value - target, pull = (velocity + omega * change) * step;
  return [target + (change + pull) * kept, (velocity - omega * pull) * kept];
}

// `path`: [x, z], ...; gives the places of the first few rounds, one a third of a second.
export function fly(path, rounds = 3) {
  let [x, z] = path[0], next = 0, yaw = 0, turning = 0;
  const bearing = ([px, pz]) => {
    const angle = degrees(Math.atan2(px - x, pz - z)) - yaw;
    return angle - Math.round(angle / 360) * 360;
  };
  const choose = () => {
    const [first, second] = [1, 2].map((way) => (next + way) % path.length);
    next = Math.abs(bearing(path[second])) > Math.abs(bearing(path[first])) ? first : second;
  };
  choose();
  yaw = degrees(Math.atan2(path[next][0] - x, path[next][1] - z));
  const length = path.reduce((sum, [px, pz], i) => sum + Math.hypot(px - path.at(i - 1)[0], pz - path.at(i - 1)[1]), 0);
  const places = [];
  for (let i = 0; i * step * pace < length * rounds; i += 1) {
    const distance = Math.hypot(path[next][0] - x, path[next][1] - z);
    [yaw, turning] = ease(yaw, yaw + bearing(path[next]), turning, (Math.min(distance, 100) / pace) * 1.25);
    const angle = (yaw * Math.PI) / 180;
    x += Math.sin(angle) * pace * step;
    z += Math.cos(angle) * pace * step;
    const [dx, dz] = [path[next][0] - x, path[next][1] - z];
    if (dx * Math.sin(angle) + dz * Math.cos(angle) < 30 && Math.hypot(dx, dz) < 50) choose();
    if (i % 10 === 0) places.push([x, 0, z]);
  }
  return places;
}
