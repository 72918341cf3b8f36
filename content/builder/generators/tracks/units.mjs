// Conversions that many generators of the tracks need.
//
// Directions are [x, y, z]. Headings are degrees clockwise from +z, as seen from above.

export const toDegrees = (radians) => (radians * 180) / Math.PI;
export const toRadians = (degrees) => (degrees * Math.PI) / 180;

export const headingOf = ([x, , z]) => toDegrees(Math.atan2(x, z));

// Returns -1 for 'left' and 1 for 'right'. Distances across the road count to the right, so they are negative on its left side.
export const signOf = (side) => (side === 'left' ? -1 : 1);

// Rounds metres to millimetres, and degrees to thousandths. This keeps the files small.
export const roundToThousandths = (value) => Math.round(value * 1000) / 1000;
