import { doubleBarrel, freeGun } from './guns.mjs';
import { missiles, rockets, worldDomination } from './launchers.mjs';

// By the number that a car's record names.
export const weapons = { 1: missiles, 2: rockets, 3: worldDomination, 4: doubleBarrel, 5: freeGun };
