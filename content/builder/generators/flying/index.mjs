import { renderSigns } from '../tracks/posters.mjs';
import { balloon, blimp } from './airships.mjs';
import { arms, drone, propeller } from './drone.mjs';
import { jet } from './jet.mjs';
import { beam, debris, fireworks, funnel, sandStorm, tornadoFoot } from './weather.mjs';

// What moves in the sky over the tracks, and its weather.

const materials = {
  body: 'materials/flat.json', light: 'tracks/materials/light.json', advertisement: 'resources/DynamicObjects/advertisement.json', blur: 'tracks/materials/veil.json',
  funnel: 'tracks/materials/veil.json', beam: 'tracks/materials/beam.json',
};

const banner = ([name, line, ground, ink, accent]) => renderSigns(1024, 256, `<rect width="1024" height="256" fill="${ground}"/><path d="M0 0H96L36 256H0ZM1024 256H928L988 0H1024Z" fill="${accent}"/>
  <path d="M112 0H136L76 256H52ZM912 256H888L948 0H972Z" fill="${ink}" opacity="0.8"/><text x="512" y="158" font-size="168" fill="${ink}" text-anchor="middle">${name}</text>
  <text x="512" y="228" font-size="58" fill="${accent}" text-anchor="middle">${line}</text>`);

export async function build(write) {
  const view = (file, mesh, { crease = 38, ...settings } = {}) => {
    write(`${file}.mesh`, mesh.toFile({ crease }));
    return { type: 'MeshView', mesh: `${file}.mesh`, materials: Object.fromEntries(mesh.slots().map((slot) => [slot, materials[slot]])), ...settings };
  };
  const json = (file, tree) => write(`${file}.json`, JSON.stringify(tree));
  const flat = { castsShadows: false, receivesShadows: false };

  // ---- what the game makes ----
  const folder = 'resources/DynamicObjects';
  write(`${folder}/advertisement.png`, banner(['ZENTO', 'GRAND PRIX', '#12162E', '#FFFFFF', '#FF6B2C']));
  json(`${folder}/advertisement`, { shader: 'unlit', _BaseMap: `${folder}/advertisement.png` });
  json(`${folder}/Blimp`, { name: 'Blimp', components: [view(`${folder}/blimp`, blimp(), { crease: 50, receivesShadows: false })] });
  json(`${folder}/HotAirBalloon`, { name: 'HotAirBalloon', components: [view(`${folder}/balloon`, balloon(), { receivesShadows: false })] });
  json(`${folder}/Jet`, {
    name: 'Jet',
    components: [
      { type: 'AirPlaneController', jetParentTransform: 'Body', frontRefTransform: 'Nose', dustParticlesTransform: 'Dust' },
      { type: 'AudioSource', clip: 'sounds/world/jet.wav', output: 'audio/mixer.json#Ambient', playsAtStart: true, loop: true, spatialBlend: 1, minimumDistance: 40, maximumDistance: 260 },
    ],
    children: [
      { name: 'Body', components: [view(`${folder}/jet`, jet(), { receivesShadows: false })], children: [-6.6, 6.6].map((x, i) => ({
        name: `Trail_${i}`, position: [x, 0, -4.6], components: [{
          type: 'ParticleEffect', maximum: 40, lifetime: [1.1, 1.3], speed: 0, size: 0.5, colours: ['#FFFFFF60'], emission: { rate: 0, ratePerMetre: 0.75 }, shape: { form: 'point' },
          sizeOverLife: { keys: [{ time: 0, value: 0.7, outTangent: 1 }, { time: 1, value: 1.8 }] }, alphaOverLife: { keys: [{ time: 0, value: 1, outTangent: -1 }, { time: 1, value: 0, inTangent: -1 }] },
        }],
      })) },
      { name: 'Nose', position: [0, 0, 9.4] },
      { name: 'Dust', components: [{
        type: 'ParticleEffect', playsWhenActivated: false, maximum: 36, lifetime: [1, 1.7], speed: [1, 4], size: [2.2, 4], spin: [-40, 40], colours: ['#E8CFA870', '#D9BE9670'], emission: { rate: 20 },
        shape: { form: 'box', radius: 1, scale: [7, 0.5, 6], position: [0, -1.4, 0] }, velocity: { linear: [0, 1.6, 6] }, drag: 0.6, material: 'materials/smoke.json',
        alphaOverLife: { keys: [{ time: 0, value: 0, outTangent: 4 }, { time: 0.25, value: 1 }, { time: 1, value: 0, inTangent: -1.4 }] }, sizeOverLife: { keys: [{ time: 0, value: 0.6, outTangent: 1.4 }, { time: 1, value: 2 }] },
      }] },
    ],
  });

  // ---- what races have on their tracks ----
  json('tracks/drone', {
    name: 'Drone',
    components: [
      view('tracks/drone', drone(), flat),
      { type: 'DroneController', carRadius: 8, yOffset: 3.6, radiusSpeed: 90, layerMask: ['Default'], raycastRadius: 1.2, ...Object.fromEntries(arms.map((_, i) => [`propeller_${i + 1}`, `Propeller_${i + 1}`])) },
    ],
    children: arms.map((position, i) => ({ name: `Propeller_${i + 1}`, position, components: [view('tracks/propeller', propeller(), flat)] })),
  });
  json('tracks/searchLight', { name: 'SearchLight', components: [view('tracks/searchLight', beam(), flat), { type: 'LightBeam', time: 7 }] });
  json('tracks/effects/Fireworks', fireworks());
  json('tracks/effects/SandStorm', sandStorm());
  json('tracks/effects/Tornado', {
    name: 'Tornado',
    children: [
      ...[[1, 0.72, 190], [2, 1, 130], [3, 1.22, 80]].map(([seed, widen, pace]) => ({
        name: `Funnel_${seed}`, components: [view(`tracks/effects/funnel_${seed}`, funnel(seed, widen), flat), { type: 'Q_Rotator', rotSpeed: [0, pace, 0], randVariance: [0, 20, 0] }],
      })),
      { name: 'Debris', components: [view('tracks/effects/debris', debris(), flat), { type: 'Q_Rotator', rotSpeed: [0, 150, 0], randVariance: [0, 30, 0] }] },
      tornadoFoot,
    ],
  });

  // ---- what the server can have them show ----
  for (const [name, content] of [['blimp', ['KOLVA', 'COLD & LOUD'.replace('&', '&amp;'), '#F0384B', '#FFFFFF', '#FFC93C']], ['balloon', ['VELMO BAY', 'STAY FOR SUNSET', '#FFC93C', '#12162E', '#F0384B']]]) {
    write(`advertisements/${name}.png`, banner(content));
    json(`advertisements/${name}`, { shader: 'unlit', _BaseMap: `advertisements/${name}.png` });
  }
}
