// Makes the particle effects, lights and shadows that belong to a car.
//
// Coordinates are metres: x right, y up, z forward. The origin is on the road below the middle of the car, unless a comment says
// otherwise.

export function writeEffects(output) {
  const templates = [tyreFireTemplate(), bodyFireTemplate(), trailsTemplate(), underGlowTemplate()];
  for (const template of templates) output.writeTemplate(template.name, template);
  output.writeJson('resources/WheelShadow/WheelShadow.json', wheelShadowTemplate());
}

// Returns a curve through [time, value] points that starts and ends softly at each point. For particles, time runs from 0 at the start of a
// particle's life to 1 at its end.
const softCurve = (...points) => ({ keys: points.map(([time, value]) => ({ time, value })) });
const comesAndGoes = softCurve([0, 0], [0.2, 1], [1, 0]);

const particleObject = (name, settings, placement = {}) =>
  ({ name, ...placement, components: [{ type: 'ParticleEffect', playsWhenActivated: false, ...settings }] });
const decalComponent = (size, colour, material, settings = {}) => ({ type: 'Decal', size, colour, material, ...settings });

// ---- fire ----

const flame = {
  playsWhenActivated: true, // also when the car comes back into view
  lifetime: [0.3, 0.6], speed: 0, size: [0.4, 0.8], angle: [-18, 18], maximum: 40, movesWithObject: true,
  colours: ['#FF8A2ED0', '#FF5A1ED0', '#FFB84AB0'],
  sizeOverLife: softCurve([0, 0.5], [0.3, 1], [1, 0.35]), alphaOverLife: comesAndGoes, material: 'materials/flame.json',
};

// Returns flames around a tyre. The origin is in the middle of the wheel.
function tyreFireTemplate() {
  const flames = particleObject('Flame', {
    ...flame, emission: { rate: 60 }, shape: { form: 'sphere', radius: 0.3 }, velocity: { linear: [0, 1.2, 0] },
  });
  const smoke = particleObject('RoadSmoke', {
    lifetime: [0.6, 1.1], speed: [0.2, 0.7], size: [0.35, 0.6], maximum: 24, emission: { rate: 14 },
    shape: { form: 'sphere', radius: 0.12, position: [0, -0.25, 0] }, gravity: -0.1,
    colours: ['#4A444480'], sizeOverLife: softCurve([0, 0.5], [1, 1.8]), alphaOverLife: comesAndGoes, material: 'materials/smoke.json',
  });
  return { ...particleObject('VFX_TyreFire', { emission: { isOn: false } }), children: [flames, smoke] };
}

// Returns flames on the bonnet and in front of the grille.
function bodyFireTemplate() {
  const onBonnet = {
    ...flame, emission: { rate: 70 },
    shape: { form: 'box', radius: 0.5, scale: [1.3, 0.06, 0.9] }, velocity: { linear: [0, 1, -1.4] },
  };
  const atGrille = {
    ...flame, emission: { rate: 50 },
    shape: { form: 'box', radius: 0.5, scale: [1.3, 0.16, 0.04] }, velocity: { linear: [0, 1.2, 0] },
  };
  const bonnetFlames = particleObject('Bonnet', onBonnet, { position: [0, 1.08, 1.3] });
  const grilleFlames = particleObject('Grille', atGrille, { position: [0, 0.5, 2.45] });
  return { name: 'SpecialVFXBlazewheel', children: [bonnetFlames, grilleFlames] };
}

// ---- trails ----

// Returns streaks of light behind the car, and a glow that stays in the air. The game fits the box in which the streaks begin to the car.
function trailsTemplate() {
  const colours = ['#7A4BFF', '#2FE6C8', '#3F8BFF', '#FF5CC8'];
  const appearance = { colourOverLife: ['#FFFFFF00', '#FFFFFFE0', '#FFFFFF80', '#FFFFFF00'], material: 'materials/glow.json' };
  const streaks = {
    lifetime: [0.3, 0.5], speed: -11, size: [0.05, 0.1], stretch: 0.14, maximum: 60, emission: { rate: 90 }, movesWithObject: true,
    shape: { form: 'box', radius: 0.5, scale: [1.8, 1, 1] }, colours, ...appearance,
  };
  const glow = {
    lifetime: [1, 1.6], speed: [0, 0.3], size: [0.5, 1.1], maximum: 70, emission: { rate: 0, ratePerMetre: 1 },
    shape: { form: 'box', radius: 0.5, scale: [1.6, 0.6, 0.5] }, colours: colours.map((colour) => `${colour}70`), ...appearance,
  };
  return { ...particleObject('CarTrails', streaks, { position: [0, 0.6, -1.4] }), children: [particleObject('Wake', glow)] };
}

// ---- lights and shadows on the road ----

const underGlowTemplate = () => ({
  name: 'UnderGlowLight', position: [0, 0.04, 0],
  components: [decalComponent([3.4, 6], '#FFFFFF', 'cars/materials/under-glow.json')],
});

// Returns the shadow of a wheel. The origin is in the middle of the wheel. Two of the four wheels are upside down, so there is a shadow
// both below and above the wheel. One of them lies on the road, and the other one is hidden in the wheel arch.
function wheelShadowTemplate() {
  const shadowAt = (name, y) => ({
    name, position: [0, y, 0],
    components: [decalComponent([0.4, 0.62], [0.02, 0.02, 0.06, 0.75], 'cars/materials/wheel-shadow.json')],
  });
  return { name: 'WheelShadow', children: [shadowAt('Lower', -0.325), shadowAt('Upper', 0.325)] };
}

// Returns two objects: `glow` is the shine around the headlamps, and `lamps` is the light that they throw on the road.
// The arguments are the position of the right headlamp, and the z position of the car's front end.
export function headLightObjects([lampX, lampY, lampZ], noseZ) {
  const shineAt = (name, x) => ({
    name, position: [x, lampY, lampZ + 0.14],
    components: [decalComponent([0.6, 0.6], '#FFE9BE90', 'cars/materials/shine.json', { facesCamera: true, isLamp: true })],
  });
  return {
    glow: { name: 'HeadLight_Emission', active: false, children: [shineAt('Shine_0', lampX), shineAt('Shine_1', -lampX)] },
    lamps: {
      name: 'Lamps', active: false,
      children: [
        {
          name: 'Beam', position: [0, 0.04, noseZ + 8.5],
          components: [decalComponent([8, 18], '#FFD08A', 'cars/materials/beam.json'), { type: 'GroundShadow' }],
        },
        { name: 'Spot', position: [0, 0.7, noseZ], rotation: [2, 0, 0], components: [{ type: 'SpotLight' }] },
      ],
    },
  };
}
