// Tests that the content builder reports what players would see as a fault.
//   node --test tests/content/builder.test.mjs
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CentreLine } from '../../content/builder/generators/tracks/centreLine.mjs';
import { Ground } from '../../content/builder/generators/tracks/ground.mjs';
import { makeSideAt } from '../../content/builder/generators/tracks/road.mjs';
import { Scenery } from '../../content/builder/generators/tracks/scenery.mjs';
import { checkForHoles } from '../../content/builder/lib/holes.mjs';
import { circlePoints, Mesh } from '../../content/builder/lib/mesh.mjs';

const white = [1, 1, 1];

test('holes in shapes are reported', () => {
  const box = (faces) => new Mesh().addBox('body', white, [-1, -1, -1], [1, 2, 1], faces);
  const rings = [circlePoints(1, 8, 0), circlePoints(1, 8, 3)];
  const reversedRings = rings.map((ring) => [...ring].reverse());
  const tubeWithHollow = new Mesh()
    .addLoft('body', white, rings, { top: false })
    .addLoft('body', white, [rings[1], circlePoints(0.8, 8, 3), circlePoints(0.8, 8, 1)], { facesInwards: true });
  const insideOut = new Mesh();
  insideOut.polygons = box().polygons.map((polygon) => ({ ...polygon, points: [...polygon.points].reverse() }));
  const withoutOneSide = box();
  withoutOneSide.polygons.shift();

  const goodShapes = {
    box: box(),
    'box that is only open below the ground': box({ bottom: false }),
    tube: new Mesh().addLoft('body', white, rings),
    'tube with reversed rings': new Mesh().addLoft('body', white, reversedRings),
    'tube with a hollow': tubeWithHollow,
    flag: new Mesh().addTwoSidedFace('body', white, [0, 0, 0], [0, 1, 0], [1, 1, 0.2], [1, 0, 0]),
  };
  const faultyShapes = { 'box without a top': box({ top: false }), 'box without one side': withoutOneSide, 'box that is inside out': insideOut };
  for (const [name, mesh] of Object.entries(goodShapes)) checkForHoles(name, mesh);
  for (const [name, mesh] of Object.entries(faultyShapes))
    assert.throws(() => checkForHoles(name, mesh), { message: RegExp(`^there is a hole in ${name} at`) });
});

// Places landmarks and rows of houses on a small track: a rectangle of level road.
function placeScenery({ landmarks, rows }) {
  const source = {
    seed: 'test', points: { A: [0, 0, 40], B: [0, 400, 40], C: [300, 400, 40], D: [300, 0, 40] },
    heights: [['A', 5]], width: 14, banking: 0, raised: [], water: [],
    sides: [{ side: 'both', from: 'A', to: 'A', verge: 'grass', width: 3, barrier: 'rail' }],
    landmarks, rows,
  };
  const line = new CentreLine(source);
  const sideAt = makeSideAt(line, source);
  const mesh = new Mesh();
  new Scenery(line, source, sideAt, new Ground(line, source, sideAt), () => mesh).addBuildingsAndProps();
}

test('things that float, or stand in the road or in each other, are reported', () => {
  const tower = { kind: 'clockTower', at: [150, 200] };
  const bridge = { kind: 'elevatedRailway', by: 'A+200' };
  const houses = [{ side: 'left', from: 'A+60', to: 'B-60', kinds: ['house'] }];
  placeScenery({ landmarks: [tower, { ...tower, at: [150, 230] }, { kind: 'hotAirBalloon', at: [80, 200] }], rows: houses });

  const faults = [
    { landmarks: [{ ...tower, y: 20 }], message: /^the clockTower at \[150, 200\] ends .* m above the ground/ },
    { landmarks: [{ ...tower, at: [0, 200] }], message: /^the clockTower at \[0, 200\] stands in the road/ },
    { landmarks: [tower, { ...tower, at: [154, 200] }], message: /^the clockTower at \[154, 200\] stands in the clockTower at \[150, 200\]/ },
    { landmarks: [bridge], rows: houses, message: /^the elevatedRailway at .* stands in the building at/ },
  ];
  for (const { message, ...source } of faults) assert.throws(() => placeScenery(source), { message });
});
