// Flames, trails and lights that hang on a car.
const curve = (...points) => ({ keys: points.map(([time, value]) => ({ time, value })) });
const particles = (name, settings, more = {}) => ({ name, ...more, components: [{ type: 'ParticleEffect', playsWhenActivated: false, ...settings }] });
const flame = {
  playsWhenActivated: true, // also when the car comes back into sight
  lifetime: [0.3, 0.6], speed: 0, size: [0.4, 0.8], angle: [-18, 18], maximum: 40, movesWithObject: true, colours: ['#FF8A2ED0', '#FF5A1ED0', '#FFB84AB0'],
  sizeOverLife: curve([0, 0.5], [0.3, 1], [1, 0.35]), alphaOverLife: curve([0, 0], [0.2, 1], [1, 0]), material: 'materials/flame.json',
};

export const tyreFire = () => ({
  ...particles('VFX_TyreFire', { emission: { isOn: false } }),
  children: [
    particles('Flame', { ...flame, emission: { rate: 60 }, shape: { form: 'sphere', radius: 0.3 }, velocity: { linear: [0, 1.2, 0] } }),
    particles('RoadSmoke', {
      lifetime: [0.6, 1.1], speed: [0.2, 0.7], size: [0.35, 0.6], maximum: 24, emission: { rate: 14 }, shape: { form: 'sphere', radius: 0.12, position: [0, -0.25, 0] }, gravity: -0.1,
      colours: ['#4A444480'], sizeOverLife: curve([0, 0.5], [1, 1.8]), alphaOverLife: curve([0, 0], [0.2, 1], [1, 0]), material: 'materials/smoke.json',
    }),
  ],
});

// Bonnet and grille on fire.
export const blaze = () => ({
  name: 'SpecialVFXBlazewheel',
  children: [
    particles('Bonnet', { ...flame, emission: { rate: 70 }, shape: { form: 'box', radius: 0.5, scale: [1.3, 0.06, 0.9] }, velocity: { linear: [0, 1, -1.4] } }, { position: [0, 1.08, 1.3] }),
    particles('Grille', { ...flame, emission: { rate: 50 }, shape: { form: 'box', radius: 0.5, scale: [1.3, 0.16, 0.04] }, velocity: { linear: [0, 1.2, 0] } }, { position: [0, 0.5, 2.45] }),
  ],
});

// Streaks of light that the tail draws along, and a glow that stays in the air behind. The game fits the box to the car.
const northern = ['#7A4BFF', '#2FE6C8', '#3F8BFF', '#FF5CC8'];
const faded = { colourOverLife: ['#FFFFFF00', '#FFFFFFE0', '#FFFFFF80', '#FFFFFF00'], material: 'materials/glow.json' };
export const trails = () => ({
  ...particles('CarTrails', {
    lifetime: [0.3, 0.5], speed: -11, size: [0.05, 0.1], stretch: 0.14, maximum: 60, emission: { rate: 90 }, movesWithObject: true,
    shape: { form: 'box', radius: 0.5, scale: [1.8, 1, 1] }, colours: northern, ...faded,
  }, { position: [0, 0.6, -1.4] }),
  children: [particles('Wake', {
    lifetime: [1, 1.6], speed: [0, 0.3], size: [0.5, 1.1], maximum: 70, emission: { rate: 0, ratePerMetre: 1 }, shape: { form: 'box', radius: 0.5, scale: [1.6, 0.6, 0.5] },
    colours: northern.map((colour) => `${colour}70`), ...faded,
  })],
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
  const shine = lamps.flatMap(([x, y, z]) => [x, -x].map((side) => [side, y, z + 0.14]));
  return {
    glow: { name: 'HeadLight_Emission', active: false, children: shine.map((position, i) => ({ name: `Shine_${i}`, position, components: [decal([0.6, 0.6], '#FFE9BE90', 'cars/materials/shine.json', { facesCamera: true })] })) },
    lamps: {
      name: 'Lamps', active: false, children: [
        { name: 'Beam', position: [0, 0.04, nose + 8.5], components: [decal([8, 18], '#FFD08A', 'cars/materials/beam.json')] },
        { name: 'Spot', position: [0, 0.7, nose], rotation: [2, 0, 0], components: [{ type: 'SpotLight' }] },
      ],
    },
  };
}
