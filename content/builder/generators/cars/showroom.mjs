// A scene that shows a car from four sides at once: ./play --scene scenes/showroom_1.json. Name parts of the car and a
// livery in its tree to see them: {"template": "cars/templates/BaseCar_1_Spoilers_2.json"} below "BaseCar", and
// "cars/textures/BaseCar_1_Decals_3.png" as the _BaseMap of the paint.
export function showroomOf(id, { halfLength, height }, { evening = false, mounts = [], paint = 'cars/materials/paint.json', more = [] } = {}) {
  const far = halfLength / 2.2;
  const shadowDistance = 24; // m: no more than is seen, for sharp edges
  const camera = (name, position, rotation, viewport, fieldOfView) => ({
    name, position, rotation, components: [{ type: 'Camera', order: viewport[0] + viewport[1] ? 1 : 0, viewport, fieldOfView, nearDistance: 0.1, farDistance: 300, vignette: 0 }],
  });
  const light = evening
    ? { components: [{ type: 'Environment' }], children: [{ name: 'Sun', rotation: [14, 62, 0], components: [{ type: 'SunLight', shadowDistance }] }] }
    : {
      components: [{ type: 'Environment', zenith: [0.16, 0.36, 0.72], horizon: [0.72, 0.85, 0.95], sunGlow: [1, 0.97, 0.88], skyAmbient: [0.6, 0.68, 0.82], groundAmbient: [0.36, 0.36, 0.38] }],
      children: [{ name: 'Sun', rotation: [52, -120, 0], components: [{ type: 'SunLight', colour: [1, 0.96, 0.88], intensity: 1.35, shadowDistance }] }],
    };
  const view = (part) => `BaseCar/Body/${part}/MeshView.materials`;
  return {
    name: `Showroom_${id}`, buildIndex: 40 + id,
    objects: [
      { name: 'Light', ...light },
      { name: 'Floor', components: [{ type: 'MeshView', castsShadows: false, isStatic: true, mesh: 'cars/meshes/shared/floor.mesh', materials: { floor: 'cars/materials/floor.json' } }] },
      {
        template: `cars/templates/CarModel_${id}.json`, name: 'Car',
        set: Object.fromEntries(['Body_LOD0', 'Body_LOD1', 'Body_LOD2', 'Panels_LOD0', 'Panels_LOD1'].map((part) => [view(part), { paint }])),
        children: [{ name: 'Mounts', children: mounts.map((mount) => (typeof mount === 'string' ? { template: `cars/templates/${mount}.json` } : mount)) }],
      },
      camera('ThreeQuarter', [4.9 * far, 1.75, 5.6 * far], [9.5, 221.2, 0], [0, 0.5, 0.5, 0.5], 22),
      camera('Behind', [4.9 * far, 2.1, -5.6 * far], [11.5, -41.2, 0], [0.5, 0.5, 0.5, 0.5], 22),
      camera('Side', [11 * far, height / 2 + 0.1, 0], [0, -90, 0], [0, 0, 0.5, 0.5], 16),
      camera('Race', [0, 1.7, -4.5 - halfLength], [10, 0, 0], [0.5, 0, 0.5, 0.5], 32),
      ...more,
    ],
  };
}
