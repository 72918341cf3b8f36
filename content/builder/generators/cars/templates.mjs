// Object trees of cars and wheels, with the names that the game looks for.

// Which material each slot of a mesh takes.
export const materialOf = (slot) => (slot === 'spoiler' ? 'resources/Materials/Spoiler.json' : `cars/materials/${slot}.json`);

// A part of a car: its meshes in the order of its children, each {name, mesh, level}; parts without a level are always
// shown. `save` writes the mesh and gives its path.
export class Model {
  constructor(save) { this.save = save; }
  levels = [[], [], []];

  view(name, mesh, more = {}) {
    return { type: 'MeshView', mesh: this.save(name, mesh), materials: Object.fromEntries(mesh.slots().map((slot) => [slot, materialOf(slot)])), ...more };
  }
  part(path, { name, mesh, level, ...more }, own = path.replaceAll('/', '_')) {
    if (level !== undefined) this.levels[level].push(`${path}/${name}`);
    return { name, components: [this.view(`${own}_${name}`, mesh, more)] };
  }
  group(path, parts, more = {}) {
    return { name: path.split('/').at(-1), children: parts.map((part) => this.part(path, part)), ...more };
  }
  lodGroup(heights = [0.3, 0.15, 0.03]) {
    return { type: 'LodGroup', levels: this.levels.map((views, i) => ({ height: heights[i], views })) };
  }
}

// Wheel models face left. Those on the right are turned round, and two of the four stand on their heads, so that the
// brakes of one axle lie on the same side of it.
const wheelTurns = [[180, 180, 0], [0, 0, 0], [0, 180, 0], [180, 0, 0]];
export function wheelPlaces({ front, rear, track, radius, width = 0.25, rearRadius = radius, rearWidth = width, rearTrack = track }) {
  return [0, 1, 2, 3].map((i) => {
    const isRear = i < 2;
    const size = isRear ? rearRadius : radius;
    const side = (i % 2 ? -1 : 1) * (isRear ? rearTrack : track) / 2;
    return { name: `Wheel_${i}`, position: [side, size, isRear ? rear : front], rotation: wheelTurns[i], scale: [(isRear ? rearWidth : width) / 0.25, size / 0.34, size / 0.34] };
  });
}

const caption = (name, position, text) => ({ name, position, components: [{ type: 'WorldText', facesCamera: false, isInFront: true, ...text }] });

// The time of a drift or a flight, left and right of the car and below its roof, where neither hides the road ahead.
function scoreDisplay({ halfWidth, height }) {
  const sides = ['Left', 'Right'];
  return {
    name: 'ScoreDisplay',
    components: [{ type: 'ScoreDisplay', displayObj: sides.map((side) => ({ parent: side, name: `${side}/Name`, value: `${side}/Value` })) }],
    children: sides.map((side, i) => ({
      name: side, position: [(i ? 1 : -1) * (halfWidth + 0.75), height - 0.62, 0],
      children: [caption('Name', [0, 0.33, 0], { height: 0.25, colour: '#FFC93C' }), caption('Value', [0, 0, 0], { height: 0.33 })],
    })),
  };
}

export const captionSize = [2, 0.4]; // m

// Praise for a stunt. It swings round and is read when it has turned half.
export const commentary = (plate) => ({
  name: 'CarCommentary',
  components: [{ type: 'InGameCommentry', commentaryText: 'Turned/Text', shadowText: 'Turned/Shadow', bg: 'Turned/Plate' }],
  children: [{
    name: 'Turned', rotation: [0, 180, 0],
    children: [
      { name: 'Plate', position: [0, 0, 0.02], components: [{ type: 'MeshView', mesh: plate, castsShadows: false, receivesShadows: false, materials: { plate: 'cars/materials/caption.json' } }] },
      caption('Shadow', [0.012, -0.012, 0.01], { height: 0.22, outline: 0, hasMarkup: false }), caption('Text', [0, 0, 0], { height: 0.22, outline: 0, hasMarkup: false }),
    ],
  }],
});

// Over the cars of opponents with a weapon. It is seen from behind, and grows from the left.
function healthBar({ height }) {
  const strip = (name, slot, z, more) => ({ name, position: [0, 0, z], components: [{ type: 'MeshView', mesh: `cars/meshes/shared/${name}.mesh`, castsShadows: false, receivesShadows: false, materials: { [slot]: `cars/materials/${slot}.json` } }], ...more });
  return {
    name: 'HealthBar', position: [0, height + 0.24, 0], components: [{ type: 'HealthBarHandler', enabled: false, healthBarGO: 'Bar', healthFillParent: 'Bar/Level', healthFillColor: 'Bar/Level/HealthFill' }],
    children: [{ name: 'Bar', active: false, children: [strip('HealthBack', 'health-back', 0), { name: 'Level', position: [-healthWidth / 2, 0, 0], children: [strip('HealthFill', 'health', -0.02)] }] }],
  };
}
export const healthWidth = 1.3; // m

// The model alone, to be looked at; and the car as the game builds on it.
export function carOf(id, car, model, body, settings) {
  const { wheels, halfWidth, halfLength, height } = car;
  const trigger = { type: 'BoxCollider', isTrigger: true, centre: [0, 0.8, 0], size: [halfWidth * 2 + 2.2, 1.6, halfLength * 2 + 1.5] };
  const solid = (mesh) => ({ type: 'MeshCollider', mesh, isConvex: true, friction: 0.1 });
  const components = [model.lodGroup()];
  const children = [
    body,
    {
      name: 'BlobShadowProjector', position: [0, 0.03, 0],
      components: [{ type: 'Decal', size: [(halfWidth + 0.5) * 2, (halfLength + 0.5) * 2], colour: [0.02, 0.02, 0.08, 0.85], material: `cars/shadows/${id}.json` }],
    },
    { name: 'WheelPositions', children: wheelPlaces(wheels) },
  ];
  const name = `BaseCar_${id}`;
  return {
    model: { name, components, children },
    car: {
      name, tag: 'Player', layer: 'Car',
      components: [
        { type: 'RigidBody', mass: car.mass ?? 1500, centreOfMass: [0, 0.5, 0.05], angularDrag: 0.4, isInterpolated: true, isContinuous: true },
        settings, ...components,
      ],
      children: [
        ...children.map((child) => (child.name === 'BlobShadowProjector' ? { ...child, components: [...child.components, { type: 'GroundShadow' }] } : child)),
        { name: 'WheelModels', children: [0, 1, 2, 3].map((i) => ({ name: `Wheel_${i}` })) },
        {
          name: 'BaseCar_Collider', tag: 'Player', layer: 'Car', components: [solid(`cars/meshes/${id}/Collider.mesh`)],
          children: [{ name: 'Cabin', tag: 'Player', layer: 'Car', components: [solid(`cars/meshes/${id}/ColliderCabin.mesh`)] }],
        },
        { name: 'CenterOfMass', position: [0, 0.5, 0.05] },
        { name: 'NearMissCheck', components: [trigger, { type: 'NearMissCheck' }] },
        { name: 'Shield', active: false, position: [0, height / 2, 0], components: [{ type: 'MeshView', mesh: 'cars/meshes/shared/shield.mesh', castsShadows: false, materials: { shield: 'cars/materials/shield.json' } }], scale: [halfWidth + 0.7, height * 0.95, halfLength + 0.7] },
        { name: 'CrossHairRange', active: false, position: [0, 0.6, halfLength] },
        { name: 'CarLocalVolume' },
        scoreDisplay(car),
        healthBar(car),
      ],
    },
  };
}

export function wheelOf(save, parts) {
  const groups = { Wheel_Tire: 'RotatingObjects/Wheel_Tire', Wheel_Rim: 'RotatingObjects/Wheel_Rim', Wheel_BrakePad: 'Wheel_BrakePad', Wheel_Rim_Strip: 'RotatingObjects/Wheel_Rim_Strip' };
  const model = new Model(save);
  const made = Object.fromEntries(Object.entries(groups).map(([name, path]) =>
    [name, model.group(path, parts[name].map((mesh, level) => ({ name: `${name}_LOD${level}`, mesh, level, castsShadows: false })))]));
  const { Wheel_BrakePad: brake, ...turning } = made;
  // Nobody sees the brakes of far cars.
  brake.children[2].active = false;
  model.levels[2] = model.levels[2].filter((view) => !view.includes('BrakePad'));
  const lists = Object.fromEntries(model.levels.map((views, level) => [`Lod_${level}`, views]));
  return {
    name: 'Car_Wheel', layer: 'Car',
    components: [{ type: 'Lod_Reference', ...lists }, model.lodGroup([0.35, 0.25, 0.05]), { type: 'AddLod' }],
    children: [{ name: 'RotatingObjects', children: Object.values(turning) }, brake],
  };
}
