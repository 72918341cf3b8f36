// Makes the microchip that appears when a player upgrades a car.
import { Mesh } from '../../lib/mesh.mjs';
import { colour } from '../../lib/vector.mjs';
import { yellow } from './shared.mjs';

// Returns a square microchip that lies flat, with seven pins on each side.
export function chip() {
  const mesh = new Mesh();
  mesh.addBox('chip', colour('#1FBFAE'), [-0.17, -0.02, -0.17], [0.17, 0.02, 0.17]); // board
  mesh.addBox('chip', colour('#12303C'), [-0.11, 0.02, -0.11], [0.11, 0.045, 0.11]); // housing
  mesh.addBox('chip', colour('#F4FFFD'), [-0.045, 0.045, -0.045], [0.045, 0.052, 0.045]); // mark on the housing
  for (const angle of [0, 90, 180, 270])
    for (let i = -3; i <= 3; i += 1) {
      const pin = new Mesh().addBox('chip', yellow, [i * 0.045 - 0.011, -0.012, 0.17], [i * 0.045 + 0.011, 0.006, 0.22]);
      mesh.append(pin.placedAt([0, 0, 0], angle));
    }
  return mesh;
}
