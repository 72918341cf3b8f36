// Flames, trails and lights that hang on a car.
const curve = (...points) => ({ keys: points.map(([time, value]) => ({ time, value })) });
const particles = (name, settings, more = {}) => ({ name, ...more, components: [{ type: 'ParticleEffect', playsWhenActivated: false, ...settings }] });
const flame = {
  lifetime: [0.22, 0.42], speed: [0.5, 1.2], size: [0.16, 0.3], maximum: 40, colourOverLife: ['#FFF3B0', '#FF9A2E', '#E6361ECC', '#5A140800'],
  sizeOverLife: curve([0, 0.6], [0.3, 1], [1, 0.2]), material: 'materials/glow.json',
};

export const tyreFire = () => ({
  ...particles('VFX_TyreFire', { emission: { isOn: false } }),
  children: [
    particles('Flame', { ...flame, movesWithObject: false, emission: { rate: 60 }, shape: { form: 'sphere', radius: 0.2 }, gravity: -0.25 }),
    particles('RoadSmoke', {
      lifetime: [0.6, 1.1], speed: [0.2, 0.7], size: [0.35, 0.6], maximum: 30, emission: { rate: 16 }, shape: { form: 'sphere', radius: 0.12, position: [0, -0.25, 0] }, gravity: -0.12,
      colourOverLife: ['#3A302C90', '#4A444470', '#60606000'], sizeOverLife: curve([0, 0.5], [1, 1.8]), material: 'materials/puff.json',
    }),
  ],
});

// Bonnet and grille on fire.
export const blaze = () => ({
  name: 'SpecialVFXBlazewheel',
  children: [
    particles('Bonnet', { ...flame, emission: { rate: 70 }, maximum: 60, shape: { form: 'box', scale: [1.0, 0.02, 0.7] }, gravity: -0.35, movesWithObject: true }, { position: [0, 0.88, 1.25], rotation: [-90, 0, 0] }),
    particles('Grille', { ...flame, emission: { rate: 45 }, shape: { form: 'box', scale: [1.0, 0.16, 0.02] }, gravity: -0.35, movesWithObject: true }, { position: [0, 0.42, 2.1] }),
  ],
});

// Two bands of light from the tail.
export const trails = () => ({
  ...particles('CarTrails', { emission: { isOn: false } }, { position: [0, 0.62, -2.0], rotation: [0, 180, 0] }),
  children: [-0.68, 0.68].map((x, i) => particles(i ? 'Right' : 'Left', {
    lifetime: [0.35, 0.45], speed: [0, 0.1], size: [0.11, 0.13], maximum: 160, emission: { rate: 0, ratePerMetre: 5 }, shape: { form: 'point' },
    colourOverLife: ['#FF5A3CE0', '#FF2F4BA0', '#C81E6E00'], sizeOverLife: curve([0, 1], [1, 0.3]), material: 'materials/glow.json',
  }, { position: [x, 0, 0] })),
});

const decal = (size, colour, material, more = {}) => ({ type: 'Decal', size, colour, material, ...more });
export const underGlow = () => ({ name: 'UnderGlowLight', position: [0, 0.04, 0], components: [decal([3.4, 6], '#FFFFFF', 'cars/materials/under-glow.json')] });

// Wheel places may stand on their heads: one spot lies on the road, the other in the wheel arch.
export const wheelShadow = () => ({
  name: 'WheelShadow',
  children: [-0.325, 0.325].map((y, i) => ({ name: i ? 'Upper' : 'Lower', position: [0, y, 0], components: [decal([0.4, 0.62], [0.02, 0.02, 0.06, 0.75], 'cars/materials/wheel-shadow.json')] })),
});

// The shine of head lamps, and what they light on the road. `lamps` are places on the right.
export function headLights(lamps, nose) {
  const shine = lamps.flatMap(([x, y, z]) => [x, -x].map((side) => [side, y, z + 0.06]));
  return {
    glow: { name: 'HeadLight_Emission', active: false, children: shine.map((position, i) => ({ name: `Shine_${i}`, position, components: [decal([0.75, 0.75], '#FFE9BEA0', 'cars/materials/shine.json', { facesCamera: true })] })) },
    lamps: { name: 'Lamps', active: false, children: [-0.55, 0.55].map((x, i) => ({ name: `Beam_${i}`, position: [x * 1.3, 0.04, nose + 4.6], components: [decal([3.4, 8.5], '#FFE2A060', 'cars/materials/beam.json')] })) },
  };
}
