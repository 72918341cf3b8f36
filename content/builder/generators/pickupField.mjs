import { circle, Mesh } from '../lib/mesh.mjs';
import { add, colour, Random, scale, shade, yaw } from '../lib/vector.mjs';
import { accessories } from './cars/parts.mjs';

// The scene pickup_field: a round course with crates of ammunition, crowns in its middle and lasers that sweep it. Also
// where crowns and crates lie there.

const middle = [-51, 0, 0];
const course = 44, width = 16; // m
const concrete = colour('#BDB3B8'), steel = colour('#3B3F5E'), orange = colour('#FF6B2C'), yellow = colour('#FFC93C'), teal = colour('#1CC8B7'), white = colour('#EEE5DC');
const json = (value) => JSON.stringify(value, null, 1);
const at = (degrees, away, up = 0) => yaw([0, up, away], degrees).map((value) => Math.round(value * 100) / 100);

function ground() {
  const mesh = new Mesh();
  const band = (inner, outer, looks, y = 0, sides = 96) => {
    const [small, large] = [circle(inner, sides, y), circle(outer, sides, y)];
    small.forEach((point, i) => mesh.face('ground', looks[Math.floor(i / 2) % looks.length], point, large[i], large[(i + 1) % sides], small[(i + 1) % sides]));
  };
  band(0.01, course - width / 2 - 1, [colour('#DDB87C'), colour('#D6B074')]);
  band(course - width / 2 - 1, course - width / 2, [orange, white]);
  band(course - width / 2, course + width / 2, [colour('#4A4C68'), colour('#474964')]);
  band(course + width / 2, course + width / 2 + 1, [white, orange]);
  band(course + width / 2 + 1, 400, [colour('#6FB653'), colour('#67AC4E')]);
  return mesh;
}

function crate() {
  const mesh = new Mesh().box('building', colour('#4E7B52'), [-0.7, 0, -0.5], [0.7, 0.8, 0.5]).box('building', colour('#5F9163'), [-0.75, 0.8, -0.55], [0.75, 1, 0.55]);
  for (const x of [-0.5, 0.35]) mesh.box('building', steel, [x, -0.01, -0.57], [x + 0.15, 1.02, 0.57]);
  for (const z of [-0.52, 0.5]) mesh.box('light', yellow, [-0.25, 0.3, z], [0.25, 0.55, z + 0.02]);
  return mesh;
}
const tower = () => new Mesh().loft('building', concrete, [circle(1.4, 8, -1), circle(1, 8, 0.5)]).loft('building', steel, [circle(0.4, 8, 0.5), circle(0.3, 8, 0.9)]);
const head = () => new Mesh().box('building', orange, [-0.4, -0.25, -0.6], [0.4, 0.3, 0.6]).box('light', teal, [-0.12, -0.1, 0.6], [0.12, 0.14, 0.75]);

export async function build(write) {
  const view = (name, mesh, more = {}) => {
    write(`sets/field/${name}.mesh`, mesh.toFile());
    const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, slot === 'accessory' ? 'cars/materials/accessory.json' : `tracks/materials/${slot}.json`]));
    return { type: 'MeshView', mesh: `sets/field/${name}.mesh`, materials, ...more };
  };
  const random = new Random('crowns');
  const tier = (name, count, away) => ({ name, positionNodeIndex: Array.from({ length: count }, (_, index) => ({ position: at((index / count) * 360 + random.between(-8, 8), away, 0.4), index })) });
  write('resources/CrownPosition.json', json({ positionList: [tier('First', 8, 7), tier('Second', 12, 17), tier('Third', 18, 27)] }));
  write('resources/AmmoPosition.json', json({ ammoVariation: [{ ammoSlots: Array.from({ length: 15 }, (_, i) => ({ ammoPos: [-3.5, 0, 3.5].map((across) => at(i * 24 + 12, course + across)) })) }] }));
  write('sets/field/crate.json', json({
    name: 'AmmoCrate', tag: 'PowerUps', components: [view('crate', crate()), { type: 'BoxCollider', isTrigger: true, centre: [0, 0.5, 0], size: [1.5, 1, 1.1] }, { type: 'AmmoPickUp' }],
  }));

  const crown = accessories.c1.Crown().placed((point) => scale(point, 2.4));
  const laser = (degrees) => ({
    name: 'LaserTower', position: add(middle, at(degrees, course - width / 2 - 3)),
    components: [view('tower', tower()), { type: 'DesertPropsRotation', arcadeBanner: 'Head' }],
    children: [{
      name: 'Head', position: [0, 1.15, 0], rotation: [0, degrees, 0],
      components: [view('head', head())],
      children: [
        { name: 'Laser', position: [0, 0, 0.8], components: [{ type: 'Beam', width: 0.14, endWidth: 0.1, colour: '#36FFE0', endColour: '#36FFE0' }, { type: 'LaserBeam', targetStrikeVfx: '../Strike' }] },
        { name: 'Strike', components: [{ type: 'ParticleEffect', effect: 'effects/sparks.json', playsWhenActivated: false }] },
      ],
    }],
  });
  const box = (name, tag, position, size, rotation = [0, 0, 0]) => ({ name, tag, position, rotation, components: [{ type: 'BoxCollider', size }] });
  const walls = Array.from({ length: 24 }, (_, i) => box(`Wall_${i}`, 'Walls', at(i * 15, course + width / 2 + 4, 1), [18, 4, 1], [0, i * 15, 0]));
  const rail = new Mesh();
  for (let i = 0; i < 96; i += 1) rail.beam('building', i % 4 < 2 ? teal : white, at(i * 3.75, course + width / 2 + 3.4, 0.6), at((i + 1) * 3.75, course + width / 2 + 3.4, 0.6), 0.5).beam('building', shade(steel, 1.3), at(i * 3.75, course + width / 2 + 3.4), at(i * 3.75, course + width / 2 + 3.4, 0.6), 0.2);
  write('scenes/pickup_field.json', json({
    name: 'PickupField', buildIndex: 21,
    objects: [
      { name: 'Evening', components: [{ type: 'Environment' }], children: [{ name: 'Sun', rotation: [25, 62, 0], components: [{ type: 'SunLight' }] }] },
      {
        name: 'Field', position: middle,
        children: [
          { name: 'Ground', components: [view('ground', ground())] }, { name: 'Rail', components: [view('rail', rail)] }, box('Floor', 'Road', [0, -5, 0], [800, 10, 800]), ...walls,
          { name: 'WayPoints', children: Array.from({ length: 24 }, (_, i) => ({ name: `WayPoint_${i}`, position: at(i * 15, course), rotation: [0, i * 15 + 90, 0] })) },
          {
            name: 'Crowns', components: [{ type: 'CrownHandler', crown: 'Crown' }],
            children: [{ name: 'Crown', active: false, components: [view('crown', crown), { type: 'RigidBody', mass: 5 }, { type: 'BoxCollider', centre: [0, 0.35, 0], size: [1.1, 0.7, 1.1] }, { type: 'CrownPickUp' }] }],
          },
          { name: 'Ammo', components: [{ type: 'AmmoHandler', ammoLootBox: 'sets/field/crate.json' }] },
          { name: 'Burst', position: [0, 0.4, 0], components: [{ type: 'ExplodeCrown', crownCount: 24 }] },
        ],
      },
      laser(60), laser(240),
      { template: 'cars/sample/car.json', name: 'Car', position: add(middle, [0, 0.3, course]), rotation: [0, 90, 0] },
      { name: 'Main Camera', components: [{ type: 'Camera', farDistance: 1200 }, { type: 'ChaseCamera', target: '/Car' }, { type: 'AudioListener' }] },
      { name: 'Drive', components: [{ type: 'AutoDriver', car: '/Car', wayPoints: '/Field/WayPoints' }, { type: 'DriveControls', car: '/Car', autoDriver: '.' }] },
    ],
  }));
}
