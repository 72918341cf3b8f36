// Makes the microchip that appears when a player upgrades a car.
import { Mesh } from '../../lib/mesh.mjs';
import { colour } from '../../lib/vector.mjs';
import { addBox, around, centred } from '../tracks/shapes.mjs';
import { yellow } from './shared.mjs';

// Returns a square microchip that lies flat, with seven pins on each side.
export function makeChipMesh() {
  const mesh = new Mesh();
  const boardHalfSize = 0.17;
  const boardTop = 0.02;
  const housingTop = 0.045;
  addBox(mesh, 'chip', colour('#1FBFAE'), { x: centred(boardHalfSize), y: [-boardTop, boardTop], z: centred(boardHalfSize) });
  addBox(mesh, 'chip', colour('#12303C'), { x: centred(0.11), y: [boardTop, housingTop], z: centred(0.11) });
  addBox(mesh, 'chip', colour('#F4FFFD'), { x: centred(0.045), y: [housingTop, 0.052], z: centred(0.045) }); // mark on the housing

  const pinDistance = 0.045;
  for (const angle of [0, 90, 180, 270])
    for (let i = -3; i <= 3; i += 1) { // 0 is the pin in the middle of the side
      const pin = new Mesh();
      addBox(pin, 'chip', yellow, { x: around(i * pinDistance, 0.011), y: [-0.012, 0.006], z: [boardHalfSize, 0.22] });
      mesh.append(pin.placedAt([0, 0, 0], angle));
    }
  return mesh;
}
