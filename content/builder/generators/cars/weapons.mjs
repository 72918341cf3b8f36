// All weapons that can be mounted on a car. The keys are the weapon ids of the game and the backend (`wp_id`).
//   category      the accessories that have to make room for the weapon: 1 for those on the roof, 3 for those on the boot, see
//                 accessories.mjs. 5 means that the weapon has several pieces with categories of their own.
//   mounts        where its objects Piece_0, Piece_1, … are mounted; mountPositionsOf() in templates/mounts.mjs has the positions
//   makeTemplate  function that returns the contents of the weapon's template:
//                   weapon    settings of the component that controls the weapon
//                   children  its objects
//                   levels    paths of the objects for each level of detail
//                   rotation  in degrees; optional
import { doubleBarrel, freeGun } from './weapons/guns.mjs';
import { missiles } from './weapons/missiles.mjs';
import { rockets } from './weapons/rockets.mjs';
import { worldDomination } from './weapons/worldDomination.mjs';

export const weapons = { 1: missiles, 2: rockets, 3: worldDomination, 4: doubleBarrel, 5: freeGun };
