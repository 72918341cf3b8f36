// Makes the texts and bars that are shown beside and above a car in a race.
import { Mesh } from '../../../lib/mesh.mjs';
import { white } from '../palette.mjs';

// Writes the caption, and the meshes of the health bar.
export function writeDisplays(output) {
  const saveMesh = output.meshSaver('shared');
  output.writeTemplate('CarCommentary', captionTemplate(saveMesh('caption', captionPlateMesh())));

  const border = 0.025; // metres around the health bar
  const halfBackWidth = healthWidth / 2 + border;
  saveMesh('HealthBack', barMesh('health-back', { left: -halfBackWidth, right: halfBackWidth, halfHeight: 0.075 }));
  saveMesh('HealthFill', barMesh('health', { left: 0, right: healthWidth, halfHeight: 0.05 }));
}

const textObject = (name, position, settings) => ({
  name, position,
  components: [{ type: 'WorldText', facesCamera: false, isInFront: true, ...settings }],
});

// ---- texts about drifts, jumps and near misses ----

// Returns the object for texts such as "DRIFT 1.50 SEC". There is one text on each side of the car, and the game shows one of them.
// They are lower than the roof, because they would hide the road ahead otherwise. They are above the caption, which can be visible as well.
export function scoreDisplayObject({ halfWidth, height }) {
  const valueY = Math.max(height - 0.62, captionY + captionSize.height / 2 + 0.2);
  const textsBesideCar = (name, side) => ({
    name, position: [side * (halfWidth + 0.75), valueY, 0],
    children: [textObject('Name', [0, 0.33, 0], { height: 0.25, colour: '#FFC93C' }), textObject('Value', [0, 0, 0], { height: 0.33 })],
  });
  const displayObj = ['Left', 'Right'].map((name) => ({ parent: name, name: `${name}/Name`, value: `${name}/Value` }));
  return {
    name: 'ScoreDisplay',
    components: [{ type: 'ScoreDisplay', displayObj }],
    children: [textsBesideCar('Left', -1), textsBesideCar('Right', 1)],
  };
}

// ---- caption that praises a stunt ----

export const captionSize = { width: 2, height: 0.4 }; // metres
export const captionY = 0.25; // height of its middle above the road, in metres

// Returns the object with the caption. The game turns it around once. The text can be read after half a turn, so it faces away from the
// camera at first. `plateMesh` is the path of the mesh behind the text.
function captionTemplate(plateMesh) {
  const plate = {
    name: 'Plate', position: [0, 0, 0.02],
    components: [{
      type: 'MeshView', mesh: plateMesh, castsShadows: false, receivesShadows: false, materials: { plate: 'cars/materials/caption.json' },
    }],
  };
  const textSettings = { height: 0.2, outline: 0, hasMarkup: false };
  const textX = 0.05; // to the right of the plate's middle, because the plate has a stripe at its left end
  const shadow = textObject('Shadow', [textX + 0.012, -0.012, 0.01], textSettings);
  const text = textObject('Text', [textX, 0, 0], textSettings);
  return {
    name: 'CarCommentary',
    components: [{ type: 'InGameCommentry', commentaryText: 'Turned/Text', shadowText: 'Turned/Shadow', bg: 'Turned/Plate' }],
    children: [{ name: 'Turned', rotation: [0, 180, 0], children: [plate, shadow, text] }],
  };
}

function captionPlateMesh() {
  const right = captionSize.width / 2;
  const top = captionSize.height / 2;
  return new Mesh().addTexturedFace('plate', [0, 0, 1, 1], [-right, -top, 0], [-right, top, 0], [right, top, 0], [right, -top, 0]);
}

// ---- health bar above an opponent's car ----

const healthWidth = 1.3; // metres

// Returns the object with the health bar. The game scales its child `Level` to the opponent's health. The origin of `Level` is at the
// left end of the bar, so the bar gets shorter from the right.
export function healthBarObject({ height }) {
  const strip = (name, slot, z) => ({
    name, position: [0, 0, z],
    components: [{
      type: 'MeshView', mesh: `cars/meshes/shared/${name}.mesh`, castsShadows: false, receivesShadows: false,
      materials: { [slot]: `cars/materials/${slot}.json` },
    }],
  });
  const level = { name: 'Level', position: [-healthWidth / 2, 0, 0], children: [strip('HealthFill', 'health', -0.02)] };
  return {
    name: 'HealthBar', position: [0, height + 0.24, 0],
    components: [{
      type: 'HealthBarHandler', enabled: false, healthBarGO: 'Bar', healthFillParent: 'Bar/Level', healthFillColor: 'Bar/Level/HealthFill',
    }],
    children: [{ name: 'Bar', active: false, children: [strip('HealthBack', 'health-back', 0), level] }],
  };
}

function barMesh(slot, { left, right, halfHeight }) {
  return new Mesh().addFace(slot, white, [left, -halfHeight, 0], [left, halfHeight, 0], [right, halfHeight, 0], [right, -halfHeight, 0]);
}
