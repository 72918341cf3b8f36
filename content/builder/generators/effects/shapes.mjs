// Small functions from which the particle effects are put together. They return the settings of the game's components, in
// the form that templates have.

// Returns a curve of straight lines through [time, value] points. For particles, the time runs from 0 at the start of a
// particle's life to 1 at its end.
export function curve(...points) {
  const slope = (from, to) => (from && to ? (to[1] - from[1]) / (to[0] - from[0]) : 0);
  const keys = points.map((point, i) => {
    const [time, value] = point;
    return { time, value, inTangent: slope(points[i - 1], point), outTangent: slope(point, points[i + 1]) };
  });
  return { keys };
}
export const fadeOut = curve([0, 1], [1, 0]);
export const fadeInAndOut = curve([0, 0], [0.25, 1], [1, 0]);

// Emits all particles at once: a random number from `minimum` to `maximum`, `time` seconds after the start.
export const burst = (minimum, maximum = minimum, time = 0) => ({ rate: 0, bursts: [{ time, minimum, maximum }] });

// Emits particles for `duration` seconds and then ends, instead of starting again.
export const once = (duration) => ({ duration, loops: false });

// Returns an object that emits particles. `settings` are those of the engine's ParticleEffect. If they are null, the object only
// groups its children. `placement` is the object's position and rotation. The effect doesn't start by itself, unless the settings
// say so.
export const particles = (name, settings, { children = [], ...placement } = {}) => ({
  name, ...placement,
  components: settings ? [{ type: 'ParticleEffect', playsWhenActivated: false, ...settings }] : [],
  children,
});

// Returns the effect with a component that lets the game use it again. The effect counts as finished when the particles of its
// top object have disappeared, so these have to stay longest.
export const reusable = (effect) => ({ ...effect, components: [...effect.components, { type: 'ParticlesItemPool' }] });
