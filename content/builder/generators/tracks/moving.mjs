// Makes the objects beside a track that move or change during a race: wind turbines, signs that turn, robot arms, drones, desert lamps,
// running lights, and the things on a beach.
//
// Most of them consist of two parts. scenery.mjs places the parts that stand still (`bases`) like any prop. This file makes an object
// for each part that moves. The source of a track can also have
//   beach   { side, from, to }: a stretch with parasols and the like, see moving/beach.mjs
//   trails  [{ side, from, to }]: barriers that a strip of light runs along
import { createRequire } from 'node:module';
import { Mesh } from '../../lib/mesh.mjs';
import { add, Random, scale, yaw } from '../../lib/vector.mjs';
import { addLampLight } from './lampLight.mjs';
import { arcadeMastTop, bases, desertLampMiddle, makeDesertLampBulbMesh, pumpHub, turbineHub } from './moving/bases.mjs';
import { buildBeach } from './moving/beach.mjs';
import { armJoints, makeArcadeBannerMesh, makeDroneSwarmMesh, makePumpRotorMesh, makeTurbineRotorMesh } from './moving/machines.mjs';
import { teal } from './palette.mjs';
import { roundToThousandths, signOf } from './units.mjs';

export { bases };

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// Writes the meshes of all moving objects, and returns their node "Moving".
// `placedBases` are the bases that the scenery has placed: { kind, position, heading, size, options, lamp }.
// `arrows` is a mesh with the arrows of all boards in bends.
export function buildMovingObjects({ source, line, sideAt, placedBases, arrows, folder, write }) {
  return new MovingObjects({ source, line, sideAt, folder, write }).buildNode(placedBases, arrows);
}

class MovingObjects {
  #sharedViews = new Map(); // the nodes that draw meshes which several objects use, by name

  constructor({ source, line, sideAt, folder, write }) {
    this.source = source;
    this.line = line;
    this.sideAt = sideAt;
    this.folder = folder;
    this.write = write;
    this.random = new Random(`${source.seed} moving`);
  }

  buildNode(placedBases, arrows) {
    // Returns the nodes of all objects of a kind. scenery.mjs relies on their names.
    const nodesOf = (kind, buildObjectNode) => {
      const basesOfKind = placedBases.filter((base) => base.kind === kind);
      return basesOfKind.map((base, i) => ({ ...buildObjectNode(base, i), name: `${kind}_${i}` }));
    };

    // The order of the kinds matters, because all of them share one sequence of random numbers.
    const windTurbines = nodesOf('windTurbine', (base) => this.#buildWindTurbineNode(base));
    const windPumps = nodesOf('windPump', (base) => this.#buildWindPumpNode(base));
    const arcadeSigns = nodesOf('arcadeSign', (base) => this.#buildArcadeSignNode(base));
    const robotArms = nodesOf('robotArm', (base) => this.#buildRobotArmNode(base));
    const drones = nodesOf('drones', (base, i) => this.#buildDronesNode(base, i));
    const desertLamps = nodesOf('desertLamp', (base, i) => this.#buildDesertLampNode(base, i));

    const hasRotatingObjects = windTurbines.length + windPumps.length + arcadeSigns.length > 0;
    const rotationComponent = {
      type: 'DesertPropsRotation',
      windMillfan: windTurbines.map(({ name }) => name),
      woodenWindMillFan: windPumps.map(({ name }) => name),
      arcadeBanner: arcadeSigns[0]?.name, // it can only turn one sign
    };
    return {
      name: 'Moving',
      components: hasRotatingObjects ? [rotationComponent] : [],
      children: [
        ...windTurbines, ...windPumps, ...arcadeSigns, ...robotArms, ...drones, ...desertLamps,
        ...this.#buildRunningLights(arrows),
        ...(this.source.beach ? [this.#buildBeach()] : []),
      ],
    };
  }

  // Returns the nodes of the arrows and of the light along the barriers, if the track has them. Their pictures move.
  #buildRunningLights(arrows) {
    const { source, line, sideAt } = this;
    const nodes = [];
    if (arrows.polygons.length) nodes.push(this.#buildMovingPicture('arrows', arrows, 'ArrowMovements'));
    if (source.trails) {
      const trails = makeTrailMesh(source.trails, line, sideAt);
      nodes.push(this.#buildMovingPicture('trail', trails, 'EVTrackTrailEffect'));
    }
    return nodes;
  }

  // ---- Kinds of objects ----

  // Each of these functions returns the node of the moving part of a base.

  #buildWindTurbineNode(base) {
    const angleOfRotor = this.random.integer(0, 119); // degrees; after 120, the three blades are in the same position again
    const rotor = this.#writeSharedView('turbine', makeTurbineRotorMesh);
    return { ...rotor, position: positionOnBase(base, turbineHub), rotation: [0, base.heading, angleOfRotor], scale: base.size };
  }

  #buildWindPumpNode(base) {
    const rotor = this.#writeSharedView('pump', makePumpRotorMesh);
    return { ...rotor, position: positionOnBase(base, pumpHub), rotation: [0, base.heading - 90, 0], scale: base.size };
  }

  #buildArcadeSignNode(base) {
    const banner = this.#writeView('arcade', makeArcadeBannerMesh(this.random));
    return { ...banner, position: positionOnBase(base, arcadeMastTop), rotation: [0, base.heading, 0], scale: base.size };
  }

  // The joints are nested: each one moves together with the joint before it.
  #buildRobotArmNode(base) {
    const jointNodes = armJoints.map(({ name, position, makeMesh }) => {
      const view = this.#writeSharedView(`arm_${name}`, makeMesh);
      return { ...view, name, position };
    });
    const [turntable, arm, hook] = jointNodes;
    return {
      position: roundPoint(base.position),
      rotation: [0, base.heading, 0],
      scale: base.size,
      components: [{
        type: 'RobotArm',
        _baseJoint: 'Base',
        _handJoint: 'Base/Hand',
        _hookJoint: 'Base/Hand/Hook',
        _baseJointRotationValue: this.random.integer(-25, 25),
        _handJointRotationValue: this.random.integer(-40, 5),
      }],
      children: [{ ...turntable, children: [{ ...arm, children: [hook] }] }],
    };
  }

  #buildDronesNode(base, i) {
    const view = this.#writeView(`swarm_${i}`, makeDroneSwarmMesh(this.random, base.options), { castsShadows: false });
    return {
      position: roundPoint(base.position),
      components: [{ type: 'DroneRotation', _movingObjs: 'Swarm', _pivotObject: 'Pivot' }],
      children: [{ ...view, name: 'Swarm' }, { name: 'Pivot' }],
    };
  }

  // A desert lamp is only on while the player's car is close. The mesh of its bulb and of the light on the road is in coordinates of the
  // track, so the object itself has no position.
  #buildDesertLampNode(base, i) {
    const triggerSize = [70, 12, 70];
    const light = this.#makeDesertLampLightMesh(base);
    return {
      components: [
        { type: 'BoxCollider', isTrigger: true, centre: roundPoint(add(base.position, [0, 3, 0])), size: triggerSize },
        { type: 'StreetLampDesert' },
      ],
      children: [{
        ...this.#writeView(`lamp_${i}`, light, { castsShadows: false }),
        name: 'Lamp',
        active: false,
        children: [{
          name: 'Glow',
          position: positionOnBase(base, desertLampMiddle),
          components: [{ type: 'Decal', facesCamera: true, size: [2, 2], colour: '#FFB76590', material: 'materials/glow.json' }],
        }],
      }],
    };
  }

  #buildBeach() {
    const { source, line, sideAt } = this;
    return buildBeach({ source, line, sideAt, writeView: (name, mesh) => this.#writeView(name, mesh) });
  }

  #makeDesertLampLightMesh(base) {
    const lightOnRoad = new Mesh();
    addLampLight(lightOnRoad, this.line, this.sideAt, base.lamp);
    // This material is brighter than that of lamps which are always on.
    for (const polygon of lightOnRoad.polygons) polygon.slot = 'lampLightNear';
    return makeDesertLampBulbMesh().placedAt(base.position, base.heading).append(lightOnRoad);
  }

  // ---- Views ----

  // Writes a mesh and returns a node that draws it. `settings` are additional fields of its component.
  #writeView(name, mesh, settings = {}) {
    const file = `${this.folder}/moving/${name}.mesh`;
    this.write(file, mesh.toFile());
    const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`]));
    return { name, components: [{ type: 'MeshView', mesh: file, materials, ...settings }] };
  }

  // Returns a node that draws a mesh which several objects use. The mesh is only written once.
  #writeSharedView(name, makeMesh) {
    if (!this.#sharedViews.has(name)) this.#sharedViews.set(name, this.#writeView(name, makeMesh()));
    return this.#sharedViews.get(name);
  }

  // Returns a node that draws a mesh whose picture moves. `type` is the component that moves the picture.
  #buildMovingPicture(name, mesh, type) {
    const view = this.#writeView(name, mesh, { castsShadows: false });
    return { ...view, components: [...view.components, { type }] };
  }
}

const roundPoint = (point) => point.map(roundToThousandths);

// Returns where a point of a base is on the track. `point` is in metres from the foot of the base, before the base is scaled.
function positionOnBase({ position, heading, size }, point) {
  return roundPoint(add(position, yaw(scale(point, size), heading)));
}

// ---- Light that runs along barriers ----

// Makes the strips of light that the source of a track lists as "trails".
function makeTrailMesh(trails, line, sideAt) {
  const mesh = new Mesh();
  for (const trail of trails) addTrail(mesh, line, sideAt, trail);
  return mesh.coloured(() => teal);
}

function addTrail(mesh, line, sideAt, { side, from, to }) {
  const pictureLength = 12; // metres of barrier that the picture covers
  const bottom = 0.76; // metres above the road
  const top = 0.98;
  const first = line.index(from);
  const sampleCount = (line.index(to) - first + line.count) % line.count;
  const pointAt = (i, height) => { // `i` counts the samples from the start of the strip
    const sample = line.sample(first + i);
    const fromMiddle = sample.half + sideAt(first + i, side).width + 0.03;
    return line.beside(sample, signOf(side) * fromMiddle, height);
  };
  for (let i = 0; i < sampleCount; i += 1) {
    const pictureLeft = (i * line.step) / pictureLength;
    const pictureRight = ((i + 1) * line.step) / pictureLength;
    const corners = [pointAt(i, bottom), pointAt(i, top), pointAt(i + 1, top), pointAt(i + 1, bottom)];
    mesh.addTexturedFace('trail', [pictureLeft, 0, pictureRight, 1], ...corners);
  }
}

// ---- Pictures ----

// Returns a PNG. `shapes` are SVG elements, and sizes are pixels.
function drawPicture(width, height, shapes) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${shapes}</svg>`;
  return new Resvg(svg).render().asPng();
}

// Returns the picture of a wide and a narrow arrow on a dark board. Both point to the right.
export function drawArrow() {
  const board = '<rect width="128" height="128" fill="#141731"/>';
  const arrow = '<path d="M14 14H52L96 64L52 114H14L58 64Z" fill="#FFB02E"/>';
  const narrowArrow = '<path d="M74 14H88L128 60V68L88 114H74L118 64Z" fill="#FF5A2C"/>';
  return drawPicture(128, 128, board + arrow + narrowArrow);
}

// Returns the picture of the running light: a strip that gets brighter towards its right end, and is dark at the very end.
export function drawTrail() {
  const brightness = [
    { offset: 0, colour: '#000' },
    { offset: 0.55, colour: '#444' },
    { offset: 0.9, colour: '#FFF' },
    { offset: 0.94, colour: '#000' },
  ];
  const stops = brightness.map(({ offset, colour }) => `<stop offset="${offset}" stop-color="${colour}"/>`).join('');
  const gradient = `<defs><linearGradient id="trail">${stops}</linearGradient></defs>`;
  const background = '<rect width="256" height="16" fill="#000"/>';
  const strip = '<rect y="2" width="256" height="12" fill="url(#trail)"/>';
  return drawPicture(256, 16, gradient + background + strip);
}
