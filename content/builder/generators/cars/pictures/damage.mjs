// Draws the damage of the paint and of the windows.
import { Random } from '../../../lib/vector.mjs';
import { draw, linePath, repeat } from './drawing.mjs';
import { liverySize } from './liveries.mjs';

// Draws dents and scratches on a transparent ground. The picture covers the car like a livery, and lies over the paint.
export function drawDamagedPaint() {
  const random = new Random('damage');
  const scratches = repeat(130, () => scratchShape(random));
  const dents = repeat(34, () => dentShape(random));
  const dentGradient = `
    <defs>
      <radialGradient id="dent">
        <stop offset="0" stop-color="#15161C" stop-opacity="0.75"/>
        <stop offset="0.7" stop-color="#2A2622" stop-opacity="0.45"/>
        <stop offset="1" stop-color="#2A2622" stop-opacity="0"/>
      </radialGradient>
    </defs>`;
  return draw(dentGradient + dents + scratches, liverySize);
}

// Returns a slightly bent scratch at a random position.
function scratchShape(random) {
  const [width, height] = liverySize;
  const x = random.between(0, width);
  const y = random.between(0, height);
  const length = random.between(20, 130);
  const bend = random.between(-12, 12);
  const colour = random.pick(['#D8DAE0', '#23242C', '#8A8C96']);
  const lineWidth = random.between(1.2, 4.5);
  const opacity = random.between(0.6, 1).toFixed(2);
  return linePath(`M${x} ${y}q${length / 2} ${bend} ${length} ${bend * 0.4}`, colour, lineWidth, `opacity="${opacity}"`);
}

// Returns an oval dent at a random position.
function dentShape(random) {
  const [width, height] = liverySize;
  const x = random.between(0, width);
  const y = random.between(0, height);
  const radiusX = random.between(18, 70);
  const radiusY = random.between(10, 38);
  return `<ellipse cx="${x}" cy="${y}" rx="${radiusX}" ry="${radiusY}" fill="url(#dent)"/>`;
}

// Draws cracks in the windows. They start at three points where the glass was hit.
export function drawBrokenGlass() {
  const random = new Random('glass');
  const hitPoints = [[330, 300], [720, 190], [560, 420]];
  const crackCount = 17;
  const fullTurn = 6.283; // radians
  const hits = hitPoints.map(([x, y]) => {
    const cracks = Array.from({ length: crackCount }, (_, i) => crackShape(random, [x, y], (i / crackCount) * fullTurn));
    const rings = [26, 55, 92].map((radius) => crackedRingShape(random, [x, y], radius));
    return `${cracks.join('')}${rings.join('')}<circle cx="${x}" cy="${y}" r="9" fill="#FFFFFF"/>`;
  });
  return draw(`<rect width="1024" height="512" fill="#3A3E46" fill-opacity="0.62"/>${hits.join('')}`, [1024, 512]);
}

// Returns a crack that runs outwards in about this direction. It consists of five straight lines.
function crackShape(random, [startX, startY], direction) {
  let x = startX;
  let y = startY;
  let angle = direction + random.between(-0.15, 0.15);
  let path = `M${x} ${y}`;
  const sectionCount = 5;
  for (let i = 0; i < sectionCount; i += 1) {
    angle += random.between(-0.3, 0.3);
    const distance = random.between(16, 52);
    x += Math.cos(angle) * distance;
    y += Math.sin(angle) * distance;
    path += `L${x.toFixed(1)} ${y.toFixed(1)}`;
  }
  return linePath(path, '#FFFFFF', random.between(1.5, 3.5));
}

// Returns an uneven ring that connects the cracks.
function crackedRingShape(random, [centreX, centreY], radius) {
  const sides = 13;
  const points = Array.from({ length: sides + 1 }, (_, i) => {
    const angle = (i / sides) * 6.28;
    const x = centreX + Math.cos(angle) * radius * random.between(0.85, 1.1);
    const y = centreY + Math.sin(angle) * radius * random.between(0.85, 1.1);
    return `${x.toFixed(1)} ${y.toFixed(1)}`;
  });
  return linePath(`M${points.join('L')}`, '#E8EEF6', 1.6, 'opacity="0.8"');
}
