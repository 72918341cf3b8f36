// The colours that buildings and props share. Each is [red, green, blue] from 0 to 1.
import { colour } from '../../lib/vector.mjs';

export const white = colour('#EEE5DC');
export const red = colour('#F0384B');
export const orange = colour('#FF6B2C');
export const yellow = colour('#FFC93C');
export const teal = colour('#1CC8B7');
export const blue = colour('#3F6FD9');
export const purple = colour('#7A5BE0');
export const pink = colour('#E98BA6');
export const brightColours = [red, teal, orange, yellow, blue, purple, white]; // for flags, clothes, containers and the like

export const steel = colour('#3B3F5E');
export const concrete = colour('#BDB3B8');
export const rust = colour('#B5533A');

export const warmLight = colour('#FFE0A0');    // lamps and lit windows
export const warningLight = colour('#FF3B3B'); // red lights on high buildings

// The materials "window" and "water" have a colour of their own. White leaves it as it is.
export const glass = [1, 1, 1];
export const water = [1, 1, 1];
