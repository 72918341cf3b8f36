// Makes the cars of content/source/cars/, and everything that can be mounted on them.
//
// To change …                              see …
//   the body of a car                      body.mjs; a table there leads to each part of the body
//   mirrors, exhausts, sills, wipers       fittings.mjs
//   seats and dashboard, the driver        interior.mjs, driver.mjs
//   wheels and rims                        wheels.mjs
//   spoilers, roof rails, skirts, lamps    parts.mjs
//   armour                                 armour.mjs
//   accessories, such as the duck          accessories.mjs
//   weapons                                weapons.mjs, and the folder weapons/
//   liveries and all other pictures        pictures/
//   how cars drive and sound               templates/settings.mjs, templates/sounds.mjs
//   where things are mounted on a car      templates/mounts.mjs
//   other objects that the game loads      the other files of templates/, and carModel.mjs for the body
//
// To add a car, copy the JSON file of the most similar one, and give it the next number. To look at a car, run
// ./play --scene scenes/showroom_NUMBER.json
//
// The fields of such a JSON file. All positions are metres: x to the right from the middle of the car, y up from the road, z forward.
//   body, top, cabin, glass, cuts, seams   shape of the body, see body.mjs
//   fittings, seat                         see fittings.mjs, interior.mjs and driver.mjs
//   halfWidth, halfLength, height          size of the car
//   wheels        { front, rear, track, radius, width }: z of both axles, distance between the left and the right wheel, and size of
//                 the wheels. `rearTrack`, `rearRadius` and `rearWidth` replace the values for the rear axle. `arch` and `rearArch`
//                 are the gaps between the tyres and the body, see body/wheelArches.mjs.
//   rim           number of the rim, see wheels.mjs
//   colour        paint of the car in its showroom, which is the scene for looking at it. Players choose their own paint.
//   badges        height of the badge on the nose, and of the one on the tail
//   lampHeight    height of the headlamps. Things that are mounted on the nose use it, too.
//   roof          z of the front and of the rear end of the roof, for everything that is mounted there
//   spoiler       see parts.mjs; `boot` is z of what is mounted on the boot
//   mass          kilograms
//   tuning        how the car drives: changes to tuning.json
//   gearChanges   speeds at which the sound of the engine changes gears, see templates/settings.mjs
//   growls        true for the second kind of simple engine sounds, see templates/sounds.mjs
//   category      the kind of car that players read
import { carFiles } from '../../lib/sources.mjs';
import { writeCar } from './carModel.mjs';
import { Output } from './output.mjs';
import { drawBrokenGlass, drawDamagedPaint } from './pictures/damage.mjs';
import { drawBeam, drawLedStrip } from './pictures/lights.mjs';
import { designIds, drawModelLivery, drawSharedLivery } from './pictures/liveries.mjs';
import { drawCaptionPlate, drawNumberPlate, drawPremiumNumberPlate } from './pictures/plates.mjs';
import { drawFootprint } from './pictures/shadow.mjs';
import { writeShieldMesh } from './templates/car.mjs';
import { writeDisplays } from './templates/displays.mjs';
import { writeEffects } from './templates/effects.mjs';
import { writeMounts } from './templates/mounts.mjs';
import { writeParts } from './templates/parts.mjs';
import { writeShowroom, writeShowroomFloor } from './templates/showroom.mjs';
import { writeSounds } from './templates/sounds.mjs';
import { writeRimLights, writeTestCar, writeWheels } from './templates/wheels.mjs';

export { wholeCarMesh } from './figure.mjs';

export const sources = ['source/cars', 'cars/materials/paint.json'];

const testCarId = 2; // the car of the test drive

export default async function writeCars(write, read) {
  const output = new Output(write);
  const readJson = (path) => JSON.parse(read(path));
  const tuning = readJson('source/cars/tuning.json');
  const paint = readJson('cars/materials/paint.json');

  const cars = [];
  for (const file of carFiles()) {
    const id = parseInt(file, 10); // the name begins with the number of the car
    const car = readJson(`source/cars/${file}`);
    const { surfaceAt, tailLamps, model } = writeCar(id, car, tuning, output);
    writeParts(id, car, { surfaceAt, tailLamps }, output);
    writeCarPictures(id, car, output);
    writeShowroom(id, car, paint, output);
    cars.push({ id, car, surfaceAt, model });
  }
  writeMounts(cars, output);

  const firstWheel = writeWheels(output);
  writeRimLights(output);
  const testCar = cars.find(({ id }) => id === testCarId);
  writeTestCar(testCar.car, testCar.model, firstWheel, output);

  // What is the same for all cars
  writeSounds(output);
  writeDisplays(output);
  writeEffects(output);
  writeShieldMesh(output);
  writeShowroomFloor(output);
  writeSharedPictures(output);
}

function writeCarPictures(id, car, output) {
  for (const design of [0, ...designIds]) output.write(`cars/textures/BaseCar_${id}_Decals_${design}.png`, drawModelLivery(id, design));
  output.write(`cars/textures/Projector_Shadow_${id}.png`, drawFootprint(car, { blur: 0.11, growth: 0.03 }));
  output.write(`cars/textures/Projector_${id}.png`, drawFootprint(car, { blur: 0.16, growth: 0.1, opacity: 0.5 })); // light below the car
}

function writeSharedPictures(output) {
  for (const design of [0, ...designIds]) output.write(`cars/textures/NT_Decals_${design}.png`, drawSharedLivery(design));
  output.write('cars/textures/winshieldDamage.png', drawBrokenGlass());
  output.write('cars/textures/damage.png', drawDamagedPaint());
  output.write('resources/NumberPlatePremium/NumberPlatePremium.png', drawPremiumNumberPlate());
  output.write('cars/textures/plate.png', drawNumberPlate());
  output.write('cars/textures/caption.png', drawCaptionPlate());
  output.write('cars/textures/led.png', drawLedStrip());
  output.write('cars/textures/Beam.png', drawBeam());
}
