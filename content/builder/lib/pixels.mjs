// Finds the pixels that a triangle covers in a picture.

// Returns twice the area of a triangle in a picture whose y axis points down. It is negative if the corners are in anticlockwise order.
export const doubleAreaOf = ([a, b, c]) => (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

// Calls `draw(x, y, valueHere)` for each pixel that a triangle covers. The corners are { x, y } in pixels. `valueHere(atA, atB, atC)` returns
// the value that a quantity has at this pixel, if it has these values at the three corners.
export function forEachPixelOf(corners, draw) {
  const [a, b, c] = corners;
  const doubleArea = doubleAreaOf(corners);
  if (doubleArea === 0) return;

  let shareOfB = 0;
  let shareOfC = 0;
  const valueHere = (atA, atB, atC) => atA + (atB - atA) * shareOfB + (atC - atA) * shareOfC;

  const left = Math.floor(Math.min(a.x, b.x, c.x));
  const right = Math.max(a.x, b.x, c.x);
  const top = Math.floor(Math.min(a.y, b.y, c.y));
  const bottom = Math.max(a.y, b.y, c.y);
  for (let y = top; y <= bottom; y += 1)
    for (let x = left; x <= right; x += 1) {
      shareOfB = ((x - a.x) * (c.y - a.y) - (y - a.y) * (c.x - a.x)) / doubleArea;
      shareOfC = ((b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x)) / doubleArea;
      const isInside = shareOfB >= 0 && shareOfC >= 0 && shareOfB + shareOfC <= 1;
      if (isInside) draw(x, y, valueHere);
    }
}
