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
import { arcadeMastTop, bases, desertLampBulb, desertLampMiddle, pumpHub, turbineHub } from './moving/bases.mjs';
import { buildBeach } from './moving/beach.mjs';
import { arcadeBanner, armJoints, pumpRotor, swarm, turbineRotor } from './moving/machines.mjs';
import { teal } from './palette.mjs';

export { bases };

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

const roundToMillimetres = (point) => point.map((value) => Math.round(value * 1000) / 1000);

// Writes the meshes of all moving objects, and returns their node "Moving".
// `stood` are the bases that the scenery has placed: { kind, place, heading, size, options, lamp }.
// `arrows` is a mesh with the arrows of all boards in bends.
export function movingOf({ source, line, sideAt, stood, arrows, folder, write }) {
  return new MovingObjects({ source, line, sideAt, folder, write }).build(stood, arrows);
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

  build(stood, arrows) {
    // Returns the nodes of all objects of a kind. scenery.mjs relies on their names.
    const nodesOf = (kind, buildNode) => stood.filter((base) => base.kind === kind).map((base, i) => ({ ...buildNode(base, i), name: `${kind}_${i}` }));

    // The order of the kinds matters, because all of them share one sequence of random numbers.
    const windTurbines = nodesOf('windTurbine', (base) => this.#windTurbine(base));
    const windPumps = nodesOf('windPump', (base) => this.#windPump(base));
    const arcadeSigns = nodesOf('arcadeSign', (base) => this.#arcadeSign(base));
    const robotArms = nodesOf('robotArm', (base) => this.#robotArm(base));
    const drones = nodesOf('drones', (base, i) => this.#drones(base, i));
    const desertLamps = nodesOf('desertLamp', (base, i) => this.#desertLamp(base, i));

    const hasRotatingObjects = windTurbines.length + windPumps.length + arcadeSigns.length > 0;
    const rotation = { // the component that turns them
      type: 'DesertPropsRotation',
      windMillfan: windTurbines.map(({ name }) => name),
      woodenWindMillFan: windPumps.map(({ name }) => name),
      arcadeBanner: arcadeSigns[0]?.name, // it can only turn one sign
    };
    return {
      name: 'Moving',
      components: hasRotatingObjects ? [rotation] : [],
      children: [
        ...windTurbines, ...windPumps, ...arcadeSigns, ...robotArms, ...drones, ...desertLamps,
        ...(arrows.polygons.length ? [this.#runningLight('arrows', arrows, 'ArrowMovements')] : []),
        ...(this.source.trails ? [this.#runningLight('trail', trailMesh(this.source, this.line, this.sideAt), 'EVTrackTrailEffect')] : []),
        ...(this.source.beach ? [this.#beach()] : []),
      ],
    };
  }

  // ---- Kinds of objects ----

  // Each of these functions returns the node of the moving part of a base.

  #windTurbine(base) {
    const angleOfRotor = this.random.integer(0, 119); // degrees; after 120, the three blades are in the same position again
    return { ...this.#sharedView('turbine', turbineRotor), position: pointOn(base, turbineHub), rotation: [0, base.heading, angleOfRotor], scale: base.size };
  }

  #windPump(base) {
    return { ...this.#sharedView('pump', pumpRotor), position: pointOn(base, pumpHub), rotation: [0, base.heading - 90, 0], scale: base.size };
  }

  #arcadeSign(base) {
    return { ...this.#buildView('arcade', arcadeBanner(this.random)), position: pointOn(base, arcadeMastTop), rotation: [0, base.heading, 0], scale: base.size };
  }

  // The joints are nested: each one moves together with the joint before it.
  #robotArm(base) {
    const [turntable, arm, hook] = armJoints.map(({ name, position, makeMesh }) => ({ ...this.#sharedView(`arm_${name}`, makeMesh), name, position }));
    return {
      position: roundToMillimetres(base.place),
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

  #drones(base, i) {
    const view = this.#buildView(`swarm_${i}`, swarm(this.random, base.options), { castsShadows: false });
    return {
      position: roundToMillimetres(base.place),
      components: [{ type: 'DroneRotation', _movingObjs: 'Swarm', _pivotObject: 'Pivot' }],
      children: [{ ...view, name: 'Swarm' }, { name: 'Pivot' }],
    };
  }

  // A desert lamp is dark until the player's car comes close. The mesh of its bulb and of the light on the road is in coordinates of the
  // track, so the object itself has no position.
  #desertLamp(base, i) {
    const triggerSize = [70, 12, 70];
    const light = this.#desertLampLight(base);
    return {
      components: [
        { type: 'BoxCollider', isTrigger: true, centre: roundToMillimetres(add(base.place, [0, 3, 0])), size: triggerSize },
        { type: 'StreetLampDesert' },
      ],
      children: [{
        ...this.#buildView(`lamp_${i}`, light, { castsShadows: false }),
        name: 'Lamp',
        active: false,
        children: [{
          name: 'Glow',
          position: pointOn(base, desertLampMiddle),
          components: [{ type: 'Decal', facesCamera: true, size: [2, 2], colour: '#FFB76590', material: 'materials/glow.json' }],
        }],
      }],
    };
  }

  #beach() {
    const { source, line, sideAt } = this;
    return buildBeach({ source, line, sideAt, buildView: (name, mesh) => this.#buildView(name, mesh) });
  }

  #desertLampLight(base) {
    const lightOnRoad = new Mesh();
    addLampLight(lightOnRoad, this.line, this.sideAt, base.lamp);
    // This material is brighter than that of lamps which are always on.
    for (const polygon of lightOnRoad.polygons) polygon.slot = 'lampLightNear';
    return desertLampBulb().placedAt(base.place, base.heading).append(lightOnRoad);
  }

  // ---- Views ----

  // Writes a mesh and returns a node that draws it. `settings` are additional fields of its component.
  #buildView(name, mesh, settings = {}) {
    const file = `${this.folder}/moving/${name}.mesh`;
    this.write(file, mesh.toFile());
    const materials = Object.fromEntries(mesh.slots().map((slot) => [slot, `tracks/materials/${slot}.json`]));
    return { name, components: [{ type: 'MeshView', mesh: file, materials, ...settings }] };
  }

  // Returns a node that draws a mesh which several objects use. The mesh is only written once.
  #sharedView(name, makeMesh) {
    if (!this.#sharedViews.has(name)) this.#sharedViews.set(name, this.#buildView(name, makeMesh()));
    return this.#sharedViews.get(name);
  }

  // Returns a node that draws a mesh whose picture moves. `type` is the component that moves the picture.
  #runningLight(name, mesh, type) {
    const view = this.#buildView(name, mesh, { castsShadows: false });
    return { ...view, components: [...view.components, { type }] };
  }
}

// Returns where a point of a base is on the track. `point` is in metres from the foot of the base, before the base is scaled.
function pointOn({ place, heading, size }, point) {
  return roundToMillimetres(add(place, yaw(scale(point, size), heading)));
}

// ---- Light that runs along barriers ----

// Makes the strips of light that the source of a track lists as "trails".
function trailMesh(source, line, sideAt) {
  const pictureLength = 12; // metres of barrier that the picture covers
  const [bottom, top] = [0.76, 0.98]; // metres above the road
  const mesh = new Mesh();
  for (const { side, from, to } of source.trails) {
    const sign = side === 'left' ? -1 : 1;
    const first = line.index(from);
    const sampleCount = (line.index(to) - first + line.count) % line.count;
    const pointAt = (i, height) => { // `i` counts the samples from the start of the strip
      const sample = line.sample(first + i);
      const across = sign * (sample.half + sideAt(first + i, side).width + 0.03);
      return line.beside(sample, across, height);
    };
    for (let i = 0; i < sampleCount; i += 1) {
      const start = (i * line.step) / pictureLength;
      const end = ((i + 1) * line.step) / pictureLength;
      mesh.addFace('trail', teal, pointAt(i, bottom), pointAt(i, top), pointAt(i + 1, top), pointAt(i + 1, bottom));
      mesh.polygons.at(-1).uvs = [[start, 1], [start, 0], [end, 0], [end, 1]];
    }
  }
  return mesh;
}

// ---- Pictures ----

// Returns a PNG. `shapes` are SVG elements, and sizes are pixels.
function drawPicture(width, height, shapes) {
  return new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${shapes}</svg>`).render().asPng();
}

// Returns the picture of an arrow to the right, on a dark board.
export const drawArrow = () => drawPicture(128, 128, `<rect width="128" height="128" fill="#141731"/>
  <path d="M14 14H52L96 64L52 114H14L58 64Z" fill="#FFB02E"/><path d="M74 14H88L128 60V68L88 114H74L118 64Z" fill="#FF5A2C"/>`);

// Returns the picture of the running light: a strip that gets brighter towards its right end.
export const drawTrail = () => drawPicture(256, 16, `<defs><linearGradient id="a"><stop offset="0" stop-color="#000"/><stop offset="0.55" stop-color="#444"/><stop offset="0.9" stop-color="#FFF"/><stop offset="0.94" stop-color="#000"/></linearGradient></defs>
  <rect width="256" height="16" fill="#000"/><rect y="2" width="256" height="12" fill="url(#a)"/>`);
