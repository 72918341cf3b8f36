import { Mesh } from '../../lib/mesh.mjs';
import * as sample from './sample.mjs';
import { settingsOf, soundsOf } from './settings.mjs';
import { Model, carOf, wheelOf, without } from './templates.mjs';

// Makes the cars and what is mounted on them. Every file in cars/templates, cars/textures and cars/data is loaded by its
// name as the content key.
export const sources = ['source/cars'];

const json = (value) => JSON.stringify(value, null, 1);

function groupsOf(whole, groups) {
  return Object.fromEntries(Object.entries(groups).map(([name, slots]) => {
    const mesh = new Mesh();
    mesh.polygons = whole.polygons.filter(({ slot }) => slots.includes(slot));
    return [name, mesh];
  }));
}

export async function build(write, read) {
  await sample.build(write, read);
  const tuning = JSON.parse(read('source/cars/tuning.json'));
  const missing = JSON.parse(read('source/cars/missing-components.json'));
  const template = (name, tree) => write(`cars/templates/${name}.json`, json(without(missing, tree)));
  const saver = (folder) => (name, mesh, options = { crease: 30 }) => {
    const file = `cars/meshes/${folder}/${name}.mesh`;
    write(file, mesh.toFile(options));
    return file;
  };
  const levels = (mesh, name) => [0, 1, 2].map((level) => ({ name: `${name}_LOD${level}`, mesh, level }));

  template('CarSounds', soundsOf());
  template('CarCommentary', { name: 'CarCommentary' });
  write('cars/meshes/shield.mesh', new Mesh().turned('shield', [1, 1, 1], [[1, 0], [0.7, 0.7], [0, 1], [-0.7, 0.7], [-1, 0]].reverse(), 12).toFile({ crease: 90 }));

  const source = JSON.parse(read('source/cars/sample.json'));
  const car = { ...source, halfWidth: 0.92, halfLength: 2.16, height: 1.32 };
  const save = saver(1);
  const whole = groupsOf(sample.bodyOf(source), { paint: ['paint'], glass: ['glass'], dark: ['dark', 'rim'], plate: ['plate'], lamp: ['lamp'], tail: ['tail'] });
  const model = new Model(save);
  const block = (low, high, half, rear, front) => new Mesh().loft('hull', [1, 1, 1], [low, high].map((y) => [[-half, y, rear], [-half, y, front], [half, y, front], [half, y, rear]]), { bottom: true });
  save('Collider', block(0.25, 0.87, 0.9, -2.1, 2.1));
  save('ColliderCabin', block(0.84, 1.26, 0.65, -1.45, 0.55));
  const empty = () => new Mesh().face('dark', [1, 1, 1], [0, 0.4, 0], [0, 0.41, 0], [0.01, 0.4, 0]);
  const side = (sign) => { const mesh = new Mesh(); mesh.polygons = whole.lamp.polygons.filter(({ points }) => points[0][0] * sign > 0); return mesh; };
  const light = (mesh) => mesh.append(new Mesh().face('strip', [1, 1, 1], [0, 0.4, 0], [0, 0.41, 0], [0.01, 0.4, 0]));
  const extra = { name: 'Panels_LOD0', mesh: empty(), level: 0 };
  const body = {
    name: 'BaseCar',
    children: [
      model.group('BaseCar/Body', [...levels(whole.paint, 'Body'), extra, { ...extra, name: 'Panels_LOD1', level: 1 }]),
      model.group('BaseCar/GlassDark', levels(whole.glass, 'Glass')),
      model.group('BaseCar/Matte', levels(whole.dark, 'Matte')),
      model.group('BaseCar/Interior', [{ name: 'Interior_LOD0', mesh: empty(), level: 0 }]),
      {
        name: 'NumberPlate',
        children: [
          { name: 'NumberPlateText', position: [0, 0.5, -2.135], components: [{ type: 'WorldText', text: 'ZENTO', height: 0.11, colour: '#1B1D2B', outline: 0, facesCamera: false, hasMarkup: false }] },
          model.part('BaseCar/NumberPlate', { name: 'Plate_LOD0', mesh: whole.plate, level: 0 }),
        ],
      },
      model.group('BaseCar/Lights', [['Left_LOD0', light(side(-1)), 0], ['Right_LOD0', light(side(1)), 0], ['Both_LOD1', light(whole.lamp), 1], ['Both_LOD2', light(whole.lamp), 2]].map(([name, mesh, level]) => ({ name, mesh, level }))),
      model.part('BaseCar', { name: 'Zento_Logo', mesh: empty() }),
      { name: 'LightGlow', children: [model.part('BaseCar/LightGlow', { name: 'TailLight_Emission', mesh: whole.tail }), { name: 'HeadLight_Emission', active: false }] },
      { name: 'Lamps', active: false },
      model.group('BaseCar/Character', [{ name: 'Character_LOD0', mesh: empty() }]),
      { ...model.part('BaseCar', { name: 'Body_Invisible', mesh: whole.paint }), active: false },
      { ...model.part('BaseCar', { name: 'Body_Damage', mesh: empty() }), active: false },
      { name: 'AbilityHandler', position: [0, car.height, -0.4], children: [{ name: 'Mount' }] },
    ],
  };
  const made = carOf(1, car, model, body, settingsOf(1, car, tuning));
  template('BaseCar_1', made.car);
  write('cars/models/1.json', json(made.model));

  const turned = (mesh) => mesh.placed(([x, y, z]) => [-x, y, -z]);
  const wheel = { radius: 0.34, width: 0.25 };
  const three = (mesh) => [mesh, mesh, mesh];
  template('Car_Wheel_1', wheelOf(saver('wheel_1'), {
    Wheel_Tire: three(turned(sample.tireOf(wheel))), Wheel_Rim: three(turned(sample.rimOf(wheel))), Wheel_BrakePad: three(turned(sample.brakeOf(wheel))),
    Wheel_Rim_Strip: three(new Mesh().turned('strip', [1, 1, 1], [[-0.12, 0.245], [-0.127, 0.235]], 18)),
  }));
}
