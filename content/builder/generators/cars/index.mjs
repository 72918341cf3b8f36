// Makes the cars of content/source/cars/, and everything that can be mounted on them.
//
// To change …                              see …
//   the shape of a car                     the table at the top of body.mjs
//   wheels and rims                        wheels.mjs
//   seats and dashboard, the driver        interior.mjs, driver.mjs
//   spoilers, roof rails, skirts, lamps    parts.mjs
//   armour, accessories                    armour.mjs, accessories.mjs
//   weapons                                weapons.mjs
//   liveries and other pictures            liveries.mjs
//   sounds and handling                    settings.mjs
//   names and positions of objects         carModel.mjs, templates.mjs
//
// To add a car, copy the JSON file of the most similar one, and give it the next number. To look at a car, run
// ./play --scene scenes/showroom_NUMBER.json
import { Mesh } from '../../lib/mesh.mjs';
import { carFiles } from '../../lib/sources.mjs';
import { buildCar } from './carModel.mjs';
import { blaze, trails, tyreFire, underGlow, wheelShadow } from './templates/effects.mjs';
import * as liveries from './pictures/liveries.mjs';
import { buildMounts } from './templates/mounts.mjs';
import { Output } from './output.mjs';
import { white } from './palette.mjs';
import { buildParts } from './templates/parts.mjs';
import { soundsOf } from './templates/settings.mjs';
import { showroomOf } from './templates/showroom.mjs';
import { captionSize, commentary, healthWidth } from './templates/car.mjs';
import { buildRimLights, buildTestCar, buildWheels } from './templates/wheels.mjs';

export { figureOf } from './figure.mjs';

export const sources = ['source/cars', 'cars/materials/paint.json'];

export async function build(write, read) {
  const output = new Output(write);
  const readJson = (path) => JSON.parse(read(path));
  const tuning = readJson('source/cars/tuning.json');

  const cars = carFiles().map((file) => {
    const id = parseInt(file, 10);
    const car = readJson(`source/cars/${file}`);
    const { surfaceAt, tailLamps, model } = buildCar(id, car, output, tuning);
    buildParts(id, car, { surfaceAt, tailLamps }, output);
    buildShowroom(id, car, readJson('cars/materials/paint.json'), output);
    return { id, car, surfaceAt, model };
  });
  const firstWheel = buildWheels(output);
  buildRimLights(output);
  buildMounts(cars, output);
  const testCar = cars.find(({ id }) => id === 2);
  buildTestCar(testCar.car, testCar.model, firstWheel, output);

  buildSharedObjects(output);
  buildSharedPictures(output);
}

function buildShowroom(id, car, paint, output) {
  const paintFile = `cars/materials/showroom_${id}.json`;
  output.writeJson(paintFile, { ...paint, _BaseColor: car.colour });
  output.writeJson(`scenes/showroom_${id}.json`, showroomOf(id, car, paintFile));
}

// Writes what is the same for all cars: sounds, texts, bars and effects.
function buildSharedObjects(output) {
  const save = output.meshSaver('shared');
  output.writeTemplate('CarSounds', soundsOf());
  output.writeTemplate('CarSoundsGrowling', soundsOf({ growls: true }));

  const [halfWidth, halfHeight] = captionSize.map((size) => size / 2);
  const captionPlate = new Mesh().picture('plate', [0, 0, 1, 1],
    [-halfWidth, -halfHeight, 0], [-halfWidth, halfHeight, 0], [halfWidth, halfHeight, 0], [halfWidth, -halfHeight, 0]);
  output.writeTemplate('CarCommentary', commentary(save('caption', captionPlate)));

  const border = 0.025; // metres around the health bar
  save('HealthBack', bar('health-back', { left: -healthWidth / 2 - border, right: healthWidth / 2 + border, halfHeight: 0.075 }));
  save('HealthFill', bar('health', { left: 0, right: healthWidth, halfHeight: 0.05 })); // grows from its left end
  save('shield', new Mesh().turned('shield', white, [[1, 0], [0.7, 0.7], [0, 1], [-0.7, 0.7], [-1, 0]], 12));
  save('floor', new Mesh().face('floor', white, [-60, 0, -60], [-60, 0, 60], [60, 0, 60], [60, 0, -60])); // of the showrooms

  for (const effect of [tyreFire(), blaze(), trails(), underGlow()]) output.writeTemplate(effect.name, effect);
  output.writeJson('resources/WheelShadow/WheelShadow.json', wheelShadow());
}

function bar(slot, { left, right, halfHeight }) {
  return new Mesh().face(slot, white, [left, -halfHeight, 0], [left, halfHeight, 0], [right, halfHeight, 0], [right, -halfHeight, 0]);
}

function buildSharedPictures(output) {
  for (const design of [0, ...liveries.designIds]) output.write(`cars/textures/NT_Decals_${design}.png`, liveries.sharedLivery(design));
  output.write('cars/textures/winshieldDamage.png', liveries.brokenGlass());
  output.write('cars/textures/damage.png', liveries.damage());
  output.write('resources/NumberPlatePremium/NumberPlatePremium.png', liveries.premiumPlate());
  output.write('cars/textures/plate.png', liveries.plainPlate());
  output.write('cars/textures/caption.png', liveries.captionPlate());
  output.write('cars/textures/led.png', liveries.ledStrip());
}
