import { Mesh } from '../../lib/mesh.mjs';
import { colour, Random } from '../../lib/vector.mjs';
import { burst, comesAndGoes, curve, fades, part } from '../effects/shapes.mjs';

// Fireworks, storms and search lights.

const plays = { playsWhenActivated: true };
const rocketColours = [['#FF5A1C', '#FFB020'], ['#10B8F0', '#40E8FF'], ['#FF2A70', '#FF70A8'], ['#50D820', '#C0F040'], ['#9040FF', '#D080FF']];

// Rockets burst one after the other, again and again.
export function fireworks() {
  const random = new Random('fireworks');
  const duration = 4.5;
  return part('Fireworks', null, {
    children: rocketColours.map((colours, i) => {
      const settings = { ...plays, duration, startDelay: i * 0.9, maximum: 90 };
      const glow = 'materials/glow.json';
      return part(`Rocket_${i}`, {
        ...settings, lifetime: [1.5, 2.5], speed: [34, 42], size: [1.3, 2], stretch: 0.13, colours, gravity: 0.28, drag: 0.85, emission: burst(64, 76), shape: { form: 'sphere', radius: 0.5, hollow: 1 },
        alphaOverLife: curve([0, 1], [0.6, 0.9], [1, 0]), material: 'materials/puff.json', // which keeps its colour before a bright sky
      }, {
        position: [random.between(-34, 34), random.between(22, 46), random.between(-16, 16)],
        children: [
          part('Flash', { ...settings, maximum: 2, lifetime: 0.35, speed: 0, size: 44, colours: [`${colours[0]}90`], emission: burst(1), alphaOverLife: fades, material: glow }),
          part('Core', { ...settings, maximum: 40, lifetime: [0.9, 1.5], speed: [12, 20], size: [1, 1.6], colours: ['#FFF0C0'], gravity: 0.25, drag: 1, emission: burst(24, 30), shape: { form: 'sphere', radius: 0.3 }, alphaOverLife: fades, material: glow }),
        ],
      });
    }),
  });
}

// Sand that is driven across the road. The object looks where the wind goes.
export function sandStorm() {
  const veil = { ...plays, lifetime: [4, 5.5], alphaOverLife: comesAndGoes, emission: { rate: 5 } };
  return part('SandStorm', {
    ...veil, maximum: 26, size: [8, 13], speed: 0, spin: [-14, 14], colours: ['#E8BC8240', '#D9A66A48', '#F0CD9A38'], shape: { form: 'box', radius: 1, scale: [26, 2.5, 4], position: [0, 4, -26] },
    velocity: { linear: [0, 0.2, 11] }, sizeOverLife: curve([0, 0.7], [1, 1.4]), material: 'materials/smoke.json',
  }, {
    children: [part('Grains', {
      ...plays, maximum: 90, lifetime: [1.2, 2], speed: 0, size: [0.05, 0.1], stretch: 0.07, colours: ['#F5D9A8C0', '#D9A66AC0'], emission: { rate: 50 }, shape: { form: 'box', radius: 1, scale: [24, 1.6, 16], position: [0, 1.9, -16] },
      velocity: { linear: [0, 0.3, 24] }, alphaOverLife: comesAndGoes, material: 'materials/spark.json',
    })],
  });
}

// ---- the tornado ----

// A sleeve of the funnel, streaked so that it is seen to turn.
export function funnel(seed, widen) {
  const random = new Random(`funnel ${seed}`);
  const [levels, sides, height] = [12, 18, 30];
  const mesh = new Mesh();
  const streaks = Array.from({ length: sides }, () => random.between(0.35, 1));
  const sand = [colour('#D9AE78'), colour('#B98A5C')];
  const ring = (level) => {
    const way = level / levels, radius = (0.9 + 7.5 * way ** 1.9) * widen;
    const lean = [Math.sin(way * 5 + seed) * 0.9 * way, Math.cos(way * 4 + seed) * 0.9 * way];
    return Array.from({ length: sides }, (_, i) => {
      const angle = ((i + way * 7) / sides) * Math.PI * 2;
      return [Math.sin(angle) * radius + lean[0], way * height, Math.cos(angle) * radius + lean[1]];
    });
  };
  const lookAt = (level, i) => {
    const way = level / levels, solid = Math.min(1, way * 6) * (1 - way ** 3) * streaks[i % sides];
    return [...sand[i % 2], 0.62 * solid];
  };
  for (let level = 0; level < levels; level += 1) {
    const [low, high] = [ring(level), ring(level + 1)];
    for (let i = 0; i < sides; i += 1) {
      const next = (i + 1) % sides;
      mesh.face('funnel', [lookAt(level, next), lookAt(level + 1, next), lookAt(level + 1, i), lookAt(level, i)], low[next], high[next], high[i], low[i]);
    }
  }
  return mesh;
}

export function debris() {
  const random = new Random('debris');
  const mesh = new Mesh();
  const looks = ['#8A5A3C', '#B98A5C', '#6FB653', '#5A6080'].map(colour);
  for (let i = 0; i < 16; i += 1) {
    const y = random.between(1.5, 20), radius = 2 + (y / 30) ** 1.6 * 9 + random.between(0, 2.5), size = random.between(0.1, 0.32);
    mesh.append(new Mesh().box('body', random.pick(looks), [-size, -size * 0.4, -size * 1.8], [size, size * 0.4, size * 1.8]).standing([0, 0, radius], random.between(0, 180)).standing([0, y, 0], random.between(0, 360)));
  }
  return mesh;
}

export const tornadoFoot = part('Foot', {
  ...plays, movesWithObject: true, maximum: 16, lifetime: [0.9, 1.6], speed: [1, 3], size: [2.5, 4], spin: [-90, 90], colours: ['#D9AE7870', '#C6955E70'], emission: { rate: 9 }, shape: { form: 'disc', radius: 2.5, hollow: 0.5 },
  velocity: { linear: [0, 0, 1.2] }, alphaOverLife: comesAndGoes, material: 'materials/smoke.json',
}, { position: [0, 0.8, 0], rotation: [-90, 0, 0] });

// ---- the search light: a beam along z ----

export function beam() {
  const mesh = new Mesh();
  const [sides, length] = [14, 150];
  const at = (i, radius, z) => [Math.sin((i / sides) * Math.PI * 2) * radius, Math.cos((i / sides) * Math.PI * 2) * radius, z];
  const light = (alpha) => [0.85, 0.93, 1, alpha];
  for (const [from, to] of [[0, 0.35], [0.35, 1]]) {
    const [near, far] = [from, to].map((way) => [0.9 + way * 7, way * length, light(0.16 * (1 - way) ** 1.3)]);
    for (let i = 0; i < sides; i += 1) mesh.face('beam', [near[2], far[2], far[2], near[2]], at(i, near[0], near[1]), at(i, far[0], far[1]), at(i + 1, far[0], far[1]), at(i + 1, near[0], near[1]));
  }
  return mesh;
}
