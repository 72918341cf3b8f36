// Makes the fireworks over the tracks: rockets in five colours that burst one after the other, again and again.
//
// Lengths are in metres, times in seconds. A pair of numbers is a range from which each particle gets a random value.
import { Random } from '../../lib/vector.mjs';
import { burst, curve, fadeOut, particleObject } from '../effects/shapes.mjs';

const secondsBetweenRockets = 0.9;
const rocketColours = [['#FF5A1C', '#FFB020'], ['#10B8F0', '#40E8FF'], ['#FF2A70', '#FF70A8'], ['#50D820', '#C0F040'], ['#9040FF', '#D080FF']];
const glow = 'materials/glow.json';

export function fireworksObject() {
  const random = new Random('fireworks');
  const rockets = rocketColours.map((colours, i) => {
    const position = [random.between(-34, 34), random.between(22, 46), random.between(-16, 16)];
    return explodingRocketObject(`Rocket_${i}`, { colours, startDelay: i * secondsBetweenRockets, position });
  });
  return particleObject('Fireworks', null, { children: rockets });
}

function explodingRocketObject(name, { colours, startDelay, position }) {
  const timing = { playsWhenActivated: true, duration: rocketColours.length * secondsBetweenRockets, startDelay };
  const stars = {
    ...timing, maximum: 90,
    lifetime: [1.5, 2.5], speed: [34, 42], size: [1.3, 2], stretch: 0.13, colours, gravity: 0.28, drag: 0.85, emission: burst(64, 76),
    shape: { form: 'sphere', radius: 0.5, hollow: 1 }, alphaOverLife: curve([0, 1], [0.6, 0.9], [1, 0]),
    material: 'materials/puff.json', // keeps its colour in front of a bright sky; glow.json would turn white
  };
  const flash = {
    ...timing, maximum: 2,
    lifetime: 0.35, speed: 0, size: 44, colours: [`${colours[0]}90`], emission: burst(1), alphaOverLife: fadeOut, material: glow,
  };
  const core = {
    ...timing, maximum: 40,
    lifetime: [0.9, 1.5], speed: [12, 20], size: [1, 1.6], colours: ['#FFF0C0'], gravity: 0.25, drag: 1, emission: burst(24, 30),
    shape: { form: 'sphere', radius: 0.3 }, alphaOverLife: fadeOut, material: glow,
  };
  return particleObject(name, stars, { position, children: [particleObject('Flash', flash), particleObject('Core', core)] });
}
