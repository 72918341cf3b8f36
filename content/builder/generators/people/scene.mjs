// Everybody in a row, and one of them doing everything there is to do: ./play --scene scenes/people.json
export function crowdScene(count, movements) {
  const inRows = (i, perRow) => [(i % perRow - (perRow - 1) / 2) * 1.05, 0, Math.floor(i / perRow) * 1.6];
  const camera = (name, position, rotation, order, viewport, fieldOfView = 24) => ({ name, position, rotation, components: [{ type: 'Camera', order, viewport, fieldOfView, nearDistance: 0.1, farDistance: 300, vignette: 0 }] });
  return {
    name: 'People', buildIndex: 60,
    objects: [
      {
        name: 'Light', components: [{ type: 'Environment', zenith: [0.16, 0.36, 0.72], horizon: [0.72, 0.85, 0.95], sunGlow: [1, 0.97, 0.88], skyAmbient: [0.6, 0.68, 0.82], groundAmbient: [0.36, 0.36, 0.38] }],
        children: [{ name: 'Sun', rotation: [48, -150, 0], components: [{ type: 'SunLight', colour: [1, 0.96, 0.88], intensity: 1.35 }] }],
      },
      { name: 'Ground', components: [{ type: 'MeshView', mesh: 'people/ground.mesh', materials: { body: 'materials/flat.json' } }, { type: 'BoxCollider', centre: [0, -0.5, 0], size: [40, 1, 40] }] },
      ...Array.from({ length: count }, (_, i) => ({ template: `people/person_${i}.json`, name: `Person_${i}`, position: inRows(i, 10), rotation: [0, 180, 0], set: { 'Animator.state': 2 } })),
      ...movements.map((movement, i) => ({
        template: `people/person_${(i * 3) % count}.json`, name: movement, position: [inRows(i, 7)[0] * 1.5, 0, 12 + inRows(i, 7)[2] * 1.4], rotation: [0, 215, 0], set: { 'Animator.state': i },
      })),
      camera('Looks', [0, 2, -10.5], [5.5, 0, 0], 0, [0, 0.5, 1, 0.5], 17),
      camera('Movements', [0, 3.2, 1.2], [10.5, 0, 0], 1, [0, 0, 1, 0.5], 24),
    ],
  };
}
