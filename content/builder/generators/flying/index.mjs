// Makes the aircraft and the weather over the tracks: a blimp, a balloon, a jet, a drone, searchlights, fireworks and storms.
import { checkForHoles } from '../../lib/holes.mjs';
import { renderSigns } from '../tracks/posters.mjs';
import { balloonMesh, blimpMesh } from './airships.mjs';
import { droneMesh, propellerMesh, propellerPositions } from './drone.mjs';
import { fireworksObject } from './fireworks.mjs';
import { jetMesh } from './jet.mjs';
import { searchLampMesh, searchLightMesh } from './searchLight.mjs';
import { debrisMesh, funnelMesh, sandStormObject, tornadoDust } from './storms.mjs';

const dynamicObjects = 'resources/DynamicObjects'; // the game loads these objects by their names

export default async function writeFlyingObjects(write) {
  writeAirships(write);
  writeJet(write);
  writeDrone(write);
  writeSearchLight(write);
  writeJson(write, 'tracks/effects/Fireworks', fireworksObject());
  writeJson(write, 'tracks/effects/SandStorm', sandStormObject());
  writeTornado(write);
}

// ---- files ----

const writeJson = (write, path, content) => write(`${path}.json`, JSON.stringify(content));

const materials = {
  body: 'materials/flat.json',
  light: 'tracks/materials/light.json',
  advertisement: `${dynamicObjects}/advertisement.json`,
  blur: 'tracks/materials/veil.json',
  funnel: 'tracks/materials/funnel.json',
  beam: 'tracks/materials/beam.json',
};
const transparentSlots = ['blur', 'funnel', 'beam'];

// Writes a mesh and returns the component that shows it. Edges of more than `crease` degrees stay sharp.
function writeMeshView(write, path, mesh, { crease = 38, ...settings } = {}) {
  const isSolid = !mesh.slots().some((slot) => transparentSlots.includes(slot));
  if (isSolid) checkForHoles(path, mesh, { ground: -Infinity });
  write(`${path}.mesh`, mesh.toFile({ crease }));
  const usedMaterials = Object.fromEntries(mesh.slots().map((slot) => [slot, materials[slot]]));
  return { type: 'MeshView', mesh: `${path}.mesh`, materials: usedMaterials, ...settings };
}
const withoutShadows = { castsShadows: false, receivesShadows: false };

// ---- blimp and balloon ----

function writeAirships(write) {
  const blimpView = writeMeshView(write, `${dynamicObjects}/blimp`, blimpMesh(), { crease: 50, receivesShadows: false });
  const balloonView = writeMeshView(write, `${dynamicObjects}/balloon`, balloonMesh(), { receivesShadows: false });
  writeJson(write, `${dynamicObjects}/Blimp`, { name: 'Blimp', components: [blimpView] });
  writeJson(write, `${dynamicObjects}/HotAirBalloon`, { name: 'HotAirBalloon', components: [balloonView] });

  writeAdvertisement(write, `${dynamicObjects}/advertisement`, {
    title: 'ZENTO', slogan: 'GRAND PRIX', background: '#12162E', titleColour: '#FFFFFF', accentColour: '#FF6B2C',
  });
  // The backend can choose these advertisements instead.
  writeAdvertisement(write, 'advertisements/blimp', {
    title: 'KOLVA', slogan: 'COLD &amp; LOUD', background: '#F0384B', titleColour: '#FFFFFF', accentColour: '#FFC93C',
  });
  writeAdvertisement(write, 'advertisements/balloon', {
    title: 'VELMO BAY', slogan: 'STAY FOR SUNSET', background: '#FFC93C', titleColour: '#12162E', accentColour: '#F0384B',
  });
}

// Writes the picture of an advertisement, and its material.
function writeAdvertisement(write, path, { title, slogan, background, titleColour, accentColour }) {
  const slantingEnds = 'M0 0H96L36 256H0ZM1024 256H928L988 0H1024Z';
  const stripesBesideEnds = 'M112 0H136L76 256H52ZM912 256H888L948 0H972Z';
  const picture = renderSigns(1024, 256, `
    <rect width="1024" height="256" fill="${background}"/>
    <path d="${slantingEnds}" fill="${accentColour}"/>
    <path d="${stripesBesideEnds}" fill="${titleColour}" opacity="0.8"/>
    <text x="512" y="158" font-size="168" fill="${titleColour}" text-anchor="middle">${title}</text>
    <text x="512" y="228" font-size="58" fill="${accentColour}" text-anchor="middle">${slogan}</text>`);
  write(`${path}.png`, picture);
  writeJson(write, path, { shader: 'unlit', _BaseMap: `${path}.png` });
}

// ---- jet ----

function writeJet(write) {
  const jetView = writeMeshView(write, `${dynamicObjects}/jet`, jetMesh(), { receivesShadows: false });
  writeJson(write, `${dynamicObjects}/Jet`, {
    name: 'Jet',
    components: [
      { type: 'AirPlaneController', jetParentTransform: 'Body', frontRefTransform: 'Nose', dustParticlesTransform: 'Dust' },
      {
        type: 'AudioSource', clip: 'sounds/world/jet.wav', output: 'audio/mixer.json#Ambient',
        playsAtStart: true, loop: true, spatialBlend: 1, minimumDistance: 40, maximumDistance: 260,
      },
    ],
    children: [
      { name: 'Body', components: [jetView], children: [wingTipTrailObject('Trail_0', -6.6), wingTipTrailObject('Trail_1', 6.6)] },
      { name: 'Nose', position: [0, 0, 9.4] },
      { name: 'Dust', components: [jetDust] },
    ],
  });
}

const wingTipTrailObject = (name, x) => ({
  name, position: [x, 0, -4.6],
  components: [{
    type: 'ParticleEffect', maximum: 40,
    lifetime: [1.1, 1.3], speed: 0, size: 0.5, colours: ['#FFFFFF60'], emission: { rate: 0, ratePerMetre: 0.75 }, shape: { form: 'point' },
    sizeOverLife: { keys: [{ time: 0, value: 0.7, outTangent: 1 }, { time: 1, value: 1.8 }] },
    alphaOverLife: { keys: [{ time: 0, value: 1, outTangent: -1 }, { time: 1, value: 0, inTangent: -1 }] },
  }],
});

// Dust that the jet whirls up when it passes just ahead of the player's car. The game attaches it to the car.
const jetDust = {
  type: 'ParticleEffect', playsWhenActivated: false, maximum: 36,
  lifetime: [1, 1.7], speed: [1, 4], size: [2.2, 4], spin: [-40, 40], colours: ['#E8CFA870', '#D9BE9670'], emission: { rate: 20 },
  shape: { form: 'box', radius: 1, scale: [7, 0.5, 6], position: [0, -1.4, 0] }, velocity: { linear: [0, 1.6, 6] }, drag: 0.6,
  material: 'materials/smoke.json',
  alphaOverLife: { keys: [{ time: 0, value: 0, outTangent: 4 }, { time: 0.25, value: 1 }, { time: 1, value: 0, inTangent: -1.4 }] },
  sizeOverLife: { keys: [{ time: 0, value: 0.6, outTangent: 1.4 }, { time: 1, value: 2 }] },
};

// ---- drone, searchlight and tornado ----

function writeDrone(write) {
  const droneView = writeMeshView(write, 'tracks/drone', droneMesh(), withoutShadows);
  const propellerView = writeMeshView(write, 'tracks/propeller', propellerMesh(), withoutShadows);
  writeJson(write, 'tracks/drone', {
    name: 'Drone',
    components: [
      droneView,
      {
        type: 'DroneController', carRadius: 8, yOffset: 3.6, radiusSpeed: 90, layerMask: ['Default'], raycastRadius: 1.2,
        propeller_1: 'Propeller_1', propeller_2: 'Propeller_2', propeller_3: 'Propeller_3', propeller_4: 'Propeller_4',
      },
    ],
    children: propellerPositions.map((position, i) => ({ name: `Propeller_${i + 1}`, position, components: [propellerView] })),
  });
}

function writeSearchLight(write) {
  const beamView = writeMeshView(write, 'tracks/searchLight', searchLightMesh(), withoutShadows);
  const lampView = writeMeshView(write, 'tracks/searchLamp', searchLampMesh(), withoutShadows);
  writeJson(write, 'tracks/searchLight', {
    name: 'SearchLight',
    components: [beamView, { type: 'LightBeam', time: 7 }],
    children: [{ name: 'Lamp', components: [lampView] }],
  });
}

function writeTornado(write) {
  // Each layer of the funnel turns at its own speed, in degrees per second.
  const layers = [{ widthFactor: 0.72, speed: 190 }, { widthFactor: 1, speed: 130 }, { widthFactor: 1.22, speed: 80 }];
  const rotator = (speed, variance) => ({ type: 'Q_Rotator', rotSpeed: [0, speed, 0], randVariance: [0, variance, 0] });
  const funnelObjects = layers.map(({ widthFactor, speed }, i) => {
    const number = i + 1;
    const layerView = writeMeshView(write, `tracks/effects/funnel_${number}`, funnelMesh({ seed: number, widthFactor }), withoutShadows);
    return { name: `Funnel_${number}`, components: [layerView, rotator(speed, 20)] };
  });
  const debrisView = writeMeshView(write, 'tracks/effects/debris', debrisMesh(), withoutShadows);
  writeJson(write, 'tracks/effects/Tornado', {
    name: 'Tornado',
    children: [...funnelObjects, { name: 'Debris', components: [debrisView, rotator(150, 30)] }, tornadoDust],
  });
}
