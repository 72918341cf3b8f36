// Makes the storms of the desert: the sand storm and the tornado.
//
// Lengths are in metres, times in seconds. A pair of numbers is a range from which each particle gets a random value.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, Random } from '../../lib/vector.mjs';
import { curve, fadeInAndOut, particleObject } from '../effects/shapes.mjs';

// ---- the sand storm ----

// Clouds and grains of sand that blow across the road. The +z axis points in the direction of the wind. The renderer makes large
// particles more transparent when the camera comes close, so drivers can still see the road inside the storm.
export function sandStormObject() {
  const clouds = {
    playsWhenActivated: true,
    lifetime: [4, 5.5], alphaOverLife: fadeInAndOut, emission: { rate: 5 }, maximum: 26,
    size: [8, 13], speed: 0, spin: [-14, 14], colours: ['#DDA05AE0', '#C98B48E8', '#E8B678D8'],
    shape: { form: 'box', radius: 1, scale: [26, 2.5, 4], position: [0, 4, -26] },
    velocity: { linear: [0, 0.2, 11] }, sizeOverLife: curve([0, 0.7], [1, 1.4]), material: 'materials/smoke.json',
  };
  const grains = {
    playsWhenActivated: true, maximum: 90,
    lifetime: [1.2, 2], speed: 0, size: [0.05, 0.1], stretch: 0.07, colours: ['#F5D9A8C0', '#D9A66AC0'], emission: { rate: 50 },
    shape: { form: 'box', radius: 1, scale: [24, 1.6, 16], position: [0, 1.9, -16] },
    velocity: { linear: [0, 0.3, 24] }, alphaOverLife: fadeInAndOut, material: 'materials/spark.json',
  };
  return particleObject('SandStorm', clouds, { children: [particleObject('Grains', grains)] });
}

// ---- the tornado; its origin is on the ground ----

// Returns one of the layers of the funnel. The game turns the layers at different speeds. `widthFactor` multiplies their width.
// Stripes of different opacity make the turning visible.
export function funnelMesh({ seed, widthFactor }) {
  const sectionCount = 12;
  const sides = 18;
  const height = 30;
  const random = new Random(`funnel ${seed}`);
  const stripeOpacities = Array.from({ length: sides }, () => random.between(0.35, 1));
  const sandColours = [colour('#FFD08E'), colour('#E0A870')];

  // `section` counts the cross-sections from the ground, `side` the points around the funnel.
  const ringAt = (section) => {
    const share = section / sectionCount; // 0 on the ground, 1 at the top
    const radius = (0.9 + 7.5 * share ** 1.9) * widthFactor;
    const centreX = Math.sin(share * 5 + seed) * 0.9 * share; // The funnel isn't straight.
    const centreZ = Math.cos(share * 4 + seed) * 0.9 * share;
    const twist = share * 7; // in sides; the stripes wind around the funnel
    return Array.from({ length: sides }, (_, side) => {
      const angle = ((side + twist) / sides) * Math.PI * 2;
      return [Math.sin(angle) * radius + centreX, share * height, Math.cos(angle) * radius + centreZ];
    });
  };
  const colourAt = (section, side) => {
    const share = section / sectionCount;
    const fadeAtGround = Math.min(1, share * 6);
    const fadeAtTop = 1 - share ** 3;
    const opacity = fadeAtGround * fadeAtTop * stripeOpacities[side % sides];
    return [...sandColours[side % 2], 0.62 * opacity];
  };

  const mesh = new Mesh();
  for (let section = 0; section < sectionCount; section += 1) {
    const above = section + 1;
    const lowerRing = ringAt(section);
    const upperRing = ringAt(above);
    for (let side = 0; side < sides; side += 1) {
      const next = (side + 1) % sides;
      const colours = [colourAt(section, next), colourAt(above, next), colourAt(above, side), colourAt(section, side)];
      mesh.addFace('funnel', colours, lowerRing[next], upperRing[next], upperRing[side], lowerRing[side]);
    }
  }
  return mesh;
}

// Returns pieces of wood and stone that circle around the funnel.
export function debrisMesh() {
  const random = new Random('debris');
  const colours = ['#8A5A3C', '#B98A5C', '#6FB653', '#5A6080'].map(colour);
  const mesh = new Mesh();
  const pieceCount = 16;
  for (let i = 0; i < pieceCount; i += 1) {
    const height = random.between(1.5, 20);
    const funnelRadius = 2 + (height / 30) ** 1.6 * 9; // roughly, at this height
    const fromAxis = funnelRadius + random.between(0, 2.5);
    const halfWidth = random.between(0.1, 0.32);
    const corner = [halfWidth, halfWidth * 0.4, halfWidth * 1.8];
    const oppositeCorner = corner.map((value) => -value);
    const piece = new Mesh().addBox('body', random.pick(colours), oppositeCorner, corner);
    const turnedPiece = piece.placedAt([0, 0, fromAxis], random.between(0, 180));
    mesh.append(turnedPiece.placedAt([0, height, 0], random.between(0, 360))); // moved around the axis of the tornado
  }
  return mesh;
}

// Dust that the tornado whirls up from the ground.
export const tornadoDust = particleObject('Foot', {
  playsWhenActivated: true, movesWithObject: true, maximum: 16,
  lifetime: [0.9, 1.6], speed: [1, 3], size: [2.5, 4], spin: [-90, 90], colours: ['#D9AE7870', '#C6955E70'], emission: { rate: 9 },
  shape: { form: 'disc', radius: 2.5, hollow: 0.5 }, velocity: { linear: [0, 0, 1.2] },
  alphaOverLife: fadeInAndOut, material: 'materials/smoke.json',
}, { position: [0, 0.8, 0], rotation: [-90, 0, 0] });
