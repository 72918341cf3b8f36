// Makes a scene that shows all people and all their movements, for developers: ./play --scene scenes/people.json

// `personCount` is the number of people, `movementNames` are the names in movements.mjs.
// The upper half of the screen shows the people side by side, the lower half shows one person for each movement.
export function crowdSceneTemplate(personCount, movementNames) {
  const idle = movementNames.indexOf('Idle');
  const people = Array.from({ length: personCount }, (_, i) => ({
    template: `people/person_${i}.json`,
    name: `Person_${i}`,
    position: positionInRows(i, 10),
    rotation: [0, 180, 0],
    set: { 'Animator.state': idle },
  }));
  const performers = movementNames.map((name, i) => {
    const [x, , z] = positionInRows(i, 7);
    const personNumber = (i * 3) % personCount; // any person, but not the same one twice in a row
    return {
      template: `people/person_${personNumber}.json`,
      name,
      position: [x * 1.5, 0, 12 + z * 1.4],
      rotation: [0, 215, 0],
      set: { 'Animator.state': i },
    };
  });
  return {
    name: 'People',
    buildIndex: 60,
    objects: [
      light,
      ground,
      ...people,
      ...performers,
      cameraObject({ name: 'Looks', position: [0, 2, -10.5], rotation: [5.5, 0, 0], order: 0, viewport: [0, 0.5, 1, 0.5], fieldOfView: 17 }),
      cameraObject({ name: 'Movements', position: [0, 3.2, 1.2], rotation: [10.5, 0, 0], order: 1, viewport: [0, 0, 1, 0.5], fieldOfView: 24 }),
    ],
  };
}

// Returns a position in rows behind each other. Each row has `perRow` positions.
function positionInRows(i, perRow) {
  const column = i % perRow;
  const row = Math.floor(i / perRow);
  return [(column - (perRow - 1) / 2) * 1.05, 0, row * 1.6];
}

const light = {
  name: 'Light',
  components: [{
    type: 'Environment',
    zenith: [0.16, 0.36, 0.72],
    horizon: [0.72, 0.85, 0.95],
    sunGlow: [1, 0.97, 0.88],
    skyAmbient: [0.6, 0.68, 0.82],
    groundAmbient: [0.36, 0.36, 0.38],
  }],
  children: [{ name: 'Sun', rotation: [48, -150, 0], components: [{ type: 'SunLight', colour: [1, 0.96, 0.88], intensity: 1.35 }] }],
};

const ground = {
  name: 'Ground',
  components: [
    { type: 'MeshView', mesh: 'people/ground.mesh', materials: { body: 'materials/flat.json' } },
    { type: 'BoxCollider', centre: [0, -0.5, 0], size: [40, 1, 40] },
  ],
};

function cameraObject({ name, position, rotation, order, viewport, fieldOfView }) {
  return {
    name,
    position,
    rotation,
    components: [{ type: 'Camera', order, viewport, fieldOfView, nearDistance: 0.1, farDistance: 300, vignette: 0 }],
  };
}
