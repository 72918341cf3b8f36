// Builds the object trees of the templates for cars and wheels. The game finds most objects by their names, so these can't be
// changed here alone.
//
// Coordinates are metres: x right, y up from the road, z forward.

// ---- parts of a model ----

// Returns the path of the material for a slot of a mesh.
export const materialOf = (slot) => (slot === 'spoiler' ? 'resources/Materials/Spoiler.json' : `cars/materials/${slot}.json`);

// Makes the objects that show the meshes of a car or wheel, and collects them for its levels of detail.
// `save(name, mesh)` writes a mesh and returns the path of its file.
export class Model {
  levels = [[], [], []]; // paths of the objects to show: nearby, further away, and far away

  constructor(save) { this.save = save; }

  // Saves a mesh and returns the component that shows it.
  view(name, mesh, settings = {}) {
    const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, materialOf(slot)]));
    return { type: 'MeshView', mesh: this.save(name, mesh), materials, ...settings };
  }

  // Returns an object that shows a mesh. `path` is the path of its parent. Without a `level` of detail, the object is always
  // visible. All other fields are settings of the MeshView.
  part(path, { name, mesh, level, ...settings }, filePrefix = path.replaceAll('/', '_')) {
    if (level !== undefined) this.levels[level].push(`${path}/${name}`);
    return { name, components: [this.view(`${filePrefix}_${name}`, mesh, settings)] };
  }

  // Returns an object with several parts as its children. `path` is its own path.
  group(path, parts, more = {}) {
    return { name: path.split('/').at(-1), children: parts.map((part) => this.part(path, part)), ...more };
  }

  // Returns the component that switches between the levels of detail. Each level has a minimum size of the model on the
  // screen, as a fraction of the screen's height.
  lodGroup(minSizes = [0.3, 0.15, 0.03]) {
    return { type: 'LodGroup', levels: this.levels.map((views, i) => ({ height: minSizes[i], views })) };
  }
}

// ---- wheels ----

const wheelModel = { radius: 0.34, width: 0.25 };

// Rotations in degrees: rear right, rear left, front right, front left. The wheel model faces left, so the wheels on the right
// are turned round. Two wheels are also upside down, so that all brakes are on the inner sides of the axles.
const wheelRotations = [[180, 180, 0], [0, 0, 0], [0, 180, 0], [180, 0, 0]];

// Returns the four objects that mark the positions of the wheels. `track` is the distance between the left and the right wheel.
export function wheelPlaces({ front, rear, track, radius, width = 0.25, rearRadius = radius, rearWidth = width, rearTrack = track }) {
  return wheelRotations.map((rotation, i) => {
    const isRear = i < 2;
    const side = i % 2 ? -1 : 1;
    const wheel = isRear ? { z: rear, radius: rearRadius, width: rearWidth, track: rearTrack } : { z: front, radius, width, track };
    const radiusScale = wheel.radius / wheelModel.radius;
    return {
      name: `Wheel_${i}`,
      position: [side * wheel.track / 2, wheel.radius, wheel.z],
      rotation,
      scale: [wheel.width / wheelModel.width, radiusScale, radiusScale],
    };
  });
}

// Returns the template of a wheel. `meshes` has three levels of detail for each of its parts.
export function wheelOf(save, meshes) {
  const model = new Model(save);
  const partsOf = (name) => meshes[name].map((mesh, level) => ({ name: `${name}_LOD${level}`, mesh, level, castsShadows: false }));

  const tyre = model.group('RotatingObjects/Wheel_Tire', partsOf('Wheel_Tire'));
  const rim = model.group('RotatingObjects/Wheel_Rim', partsOf('Wheel_Rim'));
  const [nearBrake, middleBrake, farBrake] = partsOf('Wheel_BrakePad');
  const brake = model.group('Wheel_BrakePad', [nearBrake, middleBrake, { ...farBrake, level: undefined }]);
  brake.children[2].active = false; // brakes are too small to be seen from far away
  // The strip has to come last: cars/index.mjs removes the last part for wheels without a strip.
  const strip = model.group('RotatingObjects/Wheel_Rim_Strip', partsOf('Wheel_Rim_Strip'));

  const levelLists = Object.fromEntries(model.levels.map((paths, lodLevel) => [`Lod_${lodLevel}`, paths]));
  return {
    name: 'Car_Wheel', layer: 'Car',
    components: [{ type: 'Lod_Reference', ...levelLists }, model.lodGroup([0.35, 0.25, 0.05]), { type: 'AddLod' }],
    children: [{ name: 'RotatingObjects', children: [tyre, rim, strip] }, brake],
  };
}

// ---- texts and bars at the car ----

const textObject = (name, position, settings) => ({
  name, position,
  components: [{ type: 'WorldText', facesCamera: false, isInFront: true, ...settings }],
});

// Shows the duration of a drift or jump. There is one text on each side of the car, below the height of the roof, so that it
// doesn't hide the road ahead. The game shows one of them.
function scoreDisplay({ halfWidth, height }) {
  const makeSide = (name, side) => ({
    name, position: [side * (halfWidth + 0.75), height - 0.62, 0],
    children: [textObject('Name', [0, 0.33, 0], { height: 0.25, colour: '#FFC93C' }), textObject('Value', [0, 0, 0], { height: 0.33 })],
  });
  const displayObj = ['Left', 'Right'].map((name) => ({ parent: name, name: `${name}/Name`, value: `${name}/Value` }));
  return {
    name: 'ScoreDisplay',
    components: [{ type: 'ScoreDisplay', displayObj }],
    children: [makeSide('Left', -1), makeSide('Right', 1)],
  };
}

export const captionSize = [2, 0.4]; // metres

// Shows a short text that praises a stunt. The object turns around once. The text can be read after half a turn, so it starts
// facing away from the camera.
export function commentary(plateMesh) {
  const plate = {
    name: 'Plate', position: [0, 0, 0.02],
    components: [{
      type: 'MeshView', mesh: plateMesh, castsShadows: false, receivesShadows: false, materials: { plate: 'cars/materials/caption.json' },
    }],
  };
  const textSettings = { height: 0.22, outline: 0, hasMarkup: false };
  const shadow = textObject('Shadow', [0.012, -0.012, 0.01], textSettings);
  const text = textObject('Text', [0, 0, 0], textSettings);
  return {
    name: 'CarCommentary',
    components: [{ type: 'InGameCommentry', commentaryText: 'Turned/Text', shadowText: 'Turned/Shadow', bg: 'Turned/Plate' }],
    children: [{ name: 'Turned', rotation: [0, 180, 0], children: [plate, shadow, text] }],
  };
}

export const healthWidth = 1.3; // metres; width of the health bar

// The health bar above the car of an opponent. The game scales the object `Level`, whose origin is at the left end of the bar.
function healthBar({ height }) {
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

// ---- the whole car ----

// Returns two templates without wheels: `model` for looking at, and `car` for driving.
//   id        number of the car
//   car       record from source/cars/
//   model     the Model that made `body`
//   body      object with all visible parts of the body
//   settings  CarSettings component
export function carOf(id, car, model, body, settings) {
  const name = `BaseCar_${id}`;
  const lodGroup = model.lodGroup();
  const wheelPositions = { name: 'WheelPositions', children: wheelPlaces(car.wheels) };
  return {
    model: { name, components: [lodGroup], children: [body, blobShadow(id, car), wheelPositions] },
    car: {
      name, tag: 'Player', layer: 'Car',
      components: [
        { type: 'RigidBody', mass: car.mass ?? 1500, centreOfMass, angularDrag: 0.4, isInterpolated: true, isContinuous: true },
        settings,
        lodGroup,
      ],
      children: [
        body,
        blobShadow(id, car, { staysOnGround: true }),
        wheelPositions,
        { name: 'WheelModels', children: [0, 1, 2, 3].map((i) => ({ name: `Wheel_${i}` })) },
        colliders(id),
        { name: 'CenterOfMass', position: centreOfMass },
        nearMissZone(car),
        shield(car),
        { name: 'CrossHairRange', active: false, position: [0, 0.6, car.halfLength] },
        { name: 'CarLocalVolume' },
        scoreDisplay(car),
        healthBar(car),
      ],
    },
  };
}

const centreOfMass = [0, 0.5, 0.05];

// The soft shadow below the car. `staysOnGround` is true if the car can jump.
function blobShadow(id, { halfWidth, halfLength }, { staysOnGround = false } = {}) {
  const margin = 0.5; // the image of the shadow is this much larger than the car on each side
  const decal = {
    type: 'Decal', size: [(halfWidth + margin) * 2, (halfLength + margin) * 2],
    colour: [0.02, 0.02, 0.08, 0.85], material: `cars/shadows/${id}.json`,
  };
  return { name: 'BlobShadowProjector', position: [0, 0.03, 0], components: staysOnGround ? [decal, { type: 'GroundShadow' }] : [decal] };
}

function colliders(id) {
  const collider = (name, meshName) => ({
    name, tag: 'Player', layer: 'Car',
    components: [{ type: 'MeshCollider', mesh: `cars/meshes/${id}/${meshName}.mesh`, isConvex: true, friction: 0.1 }],
  });
  return { ...collider('BaseCar_Collider', 'Collider'), children: [collider('Cabin', 'ColliderCabin')] };
}

// The zone around the car in which traffic vehicles count as near misses.
function nearMissZone({ halfWidth, halfLength }) {
  const zone = { type: 'BoxCollider', isTrigger: true, centre: [0, 0.8, 0], size: [halfWidth * 2 + 2.2, 1.6, halfLength * 2 + 1.5] };
  return { name: 'NearMissCheck', components: [zone, { type: 'NearMissCheck' }] };
}

const shield = ({ halfWidth, halfLength, height }) => ({
  name: 'Shield', active: false, position: [0, height / 2, 0],
  components: [{
    type: 'MeshView', mesh: 'cars/meshes/shared/shield.mesh', castsShadows: false, materials: { shield: 'cars/materials/shield.json' },
  }],
  scale: [halfWidth + 0.7, height * 0.95, halfLength + 0.7],
});
