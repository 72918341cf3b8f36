// The things on a beach, such as parasols and towels. There are several layouts, and the race server chooses one for each race.
// Coordinates are metres: x to the right, y up, z forward. The origin of each thing is on the ground.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, Random, shade } from '../../../lib/vector.mjs';
import { blue, orange, red, teal, white, yellow } from '../palette.mjs';
import { addBox, around, centred } from '../shapes.mjs';
import { roundToThousandths, signOf } from '../units.mjs';

const wood = colour('#9A6648');
const sand = colour('#E2BE84');

// ---- Shapes ----

// Makes a striped parasol with a deck chair on each side.
function makeParasolMesh(stripeColour) {
  const mesh = new Mesh();
  const sides = 8;
  const rim = circlePoints(1.6, sides, 2.1);
  const tip = [0, 2.75, 0];
  mesh.addBeam('building', white, [0, -0.3, 0], [0, 2.5, 0], 0.08); // pole
  rim.forEach((point, i) => {
    const nextPoint = rim[(i + 1) % sides];
    mesh.addTwoSidedFace('building', i % 2 ? white : stripeColour, nextPoint, tip, point);
  });
  for (const x of [-0.9, 0.9]) addDeckChair(mesh, x, stripeColour);
  return mesh;
}

// Adds a deck chair that faces -z. `x` is its middle.
function addDeckChair(mesh, x, clothColour) {
  const seatBottom = 0.28;
  const backrest = { bottom: [x, 0.32, 0.6], top: [x, 0.95, 1.05] };
  addBox(mesh, 'building', clothColour, { x: around(x, 0.32), y: [seatBottom, 0.36], z: [-0.9, 0.6] }); // seat
  mesh.addBeam('building', clothColour, backrest.bottom, backrest.top, 0.6);
  for (const legZ of [[-0.8, -0.7], [0.4, 0.5]]) addBox(mesh, 'building', wood, { x: around(x, 0.3), y: [0, seatBottom], z: legZ });
}

// Makes a towel with five stripes.
function makeTowelMesh(stripeColour) {
  const mesh = new Mesh();
  const stripeWidth = 0.4;
  for (let i = 0; i < 5; i += 1) {
    const start = -1 + i * stripeWidth;
    const stripe = { x: centred(0.55), y: [0, 0.05], z: [start, start + stripeWidth] };
    addBox(mesh, 'building', i % 2 ? white : stripeColour, stripe, { bottom: false });
  }
  return mesh;
}

// Makes a ball with stripes from its top to its bottom.
function makeBallMesh(stripeColour) {
  const mesh = new Mesh();
  const radius = 0.38;
  const levelCount = 5;
  const sides = 8;
  const outlineAt = (level) => {
    const angle = (level / levelCount) * Math.PI; // 0 at the bottom
    return circlePoints(Math.sin(angle) * radius + 0.001, sides, radius - Math.cos(angle) * radius);
  };
  for (let level = 0; level < levelCount; level += 1) {
    const lower = outlineAt(level);
    const upper = outlineAt(level + 1);
    for (let side = 0; side < sides; side += 1) {
      const next = (side + 1) % sides;
      mesh.addFace('building', side % 2 ? white : stripeColour, lower[next], upper[next], upper[side], lower[side]);
    }
  }
  return mesh;
}

// Makes a surfboard that sticks in the sand and leans a little.
function makeSurfboardMesh(boardColour) {
  const mesh = new Mesh();
  const outline = [[-0.3, 0], [-0.34, 0.9], [-0.2, 1.8], [0, 2.2], [0.2, 1.8], [0.34, 0.9], [0.3, 0]]; // [x, y]
  const stripe = [[-0.08, 0], [-0.08, 1.9], [0.08, 1.9], [0.08, 0]];
  const lean = 0.1; // metres along z for each metre of height
  const buriedLength = 0.2;
  const placeInSand = ([x, y]) => [x, y - buriedLength, y * lean];
  const placeInFrontOfBoard = ([x, y]) => [x, y - buriedLength, y * lean + 0.02];
  mesh.addTwoSidedFace('building', boardColour, ...outline.map(placeInSand));
  mesh.addTwoSidedFace('building', white, ...stripe.map(placeInFrontOfBoard));
  return mesh;
}

// Makes a sandcastle with five towers and a flag.
function makeSandcastleMesh() {
  const mesh = new Mesh();
  mesh.addLoft('building', sand, [circlePoints(1, 8, -0.1), circlePoints(0.75, 8, 0.4)]); // base
  const towerMiddles = [[0.45, 0.45], [-0.45, 0.45], [0.45, -0.45], [-0.45, -0.45], [0, 0]]; // [x, z]
  for (const middle of towerMiddles)
    mesh.addLoft('building', shade(sand, 0.94), [circlePoints(0.2, 6, 0.35, middle), circlePoints(0.16, 6, 0.85, middle)]);

  const poleTop = [0, 1.4, 0];
  const flagTip = [0.35, 1.27, 0];
  mesh.addBeam('building', wood, [0, 0.8, 0], poleTop, 0.03);
  mesh.addTwoSidedFace('building', red, [0, 1.15, 0], poleTop, flagTip);
  return mesh;
}

// Makes a box for cold drinks.
function makeCoolBoxMesh() {
  const mesh = new Mesh();
  addBox(mesh, 'building', blue, { x: centred(0.4), y: [0, 0.4], z: centred(0.25) });      // box
  addBox(mesh, 'building', white, { x: centred(0.42), y: [0.4, 0.52], z: centred(0.27) }); // lid
  return mesh;
}

// Returns the meshes of all things on a beach.
const makeBeachThingMeshes = () => [
  ...[red, teal, yellow].map(makeParasolMesh),
  ...[orange, blue, white].map(makeTowelMesh),
  ...[red, blue].map(makeBallMesh),
  ...[teal, yellow].map(makeSurfboardMesh),
  makeSandcastleMesh(),
  makeCoolBoxMesh(),
];

// ---- Layouts ----

const layoutCount = 3;

// Returns the node of the beach. It contains all things, and the layouts with their possible positions.
// `writeView(name, mesh)` writes a mesh and returns the node that draws it.
export function buildBeach({ source, line, sideAt, writeView }) {
  const meshes = makeBeachThingMeshes();
  const layouts = [];
  for (let i = 0; i < layoutCount; i += 1)
    layouts.push({ name: `Layout_${i}`, children: positionNodesOfLayout(i, meshes.length, { source, line, sideAt }) });

  const firstLayout = layouts[0]; // the game moves the things if the race server has chosen another layout
  const random = new Random(`${source.seed} beach`);
  const things = meshes.map((mesh, i) => ({
    ...writeView(`beach_${i}`, mesh),
    name: `Thing_${i}`,
    position: firstLayout.children[i].position,
    rotation: [0, random.integer(0, 359), 0],
  }));
  return {
    name: 'Beach',
    components: [{ type: 'BeachProps', slots: layouts.map(({ name }) => name), props: things.map(({ name }) => name) }],
    children: [...layouts, ...things],
  };
}

// Returns a node for the position of each thing in a layout. The beach is divided into as many stretches as there are things, and each
// stretch gets one of them.
function positionNodesOfLayout(layoutIndex, thingCount, { source, line, sideAt }) {
  const { side, from, to } = source.beach;
  const sign = signOf(side);
  const start = line.distance(from); // metres along the road
  const length = (line.distance(to) - start + line.length) % line.length;
  const random = new Random(`${source.seed} beach ${layoutIndex}`);

  return shuffledIndices(thingCount, random).map((stretch, i) => {
    const alongRoad = start + ((stretch + random.between(0.2, 0.8)) / thingCount) * length; // metres
    const sample = line.sample(Math.round(alongRoad / line.step));
    const { width } = sideAt(sample.index, side);
    const fromRoad = random.between(width * 0.4, width - 2); // metres
    const position = line.beside(sample, sign * (sample.half + fromRoad), -0.04);
    return { name: `Place_${i}`, position: position.map(roundToThousandths) };
  });
}

function shuffledIndices(count, random) {
  const entries = Array.from({ length: count }, (_, index) => ({ index, order: random.next() }));
  return entries.sort((a, b) => a.order - b.order).map(({ index }) => index);
}
