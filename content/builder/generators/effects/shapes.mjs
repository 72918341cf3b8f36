// Small functions from which the particle effects are put together. They return the settings of the game's components, in
// the form that templates have.

// Returns a curve of straight lines through [time, value] points. For particles, the time runs from 0 at the start of a
// particle's life to 1 at its end.
export function curve(...points) {
  // Returns the slope of the line from one point to the next.
  const slopeAfter = (i) => {
    const isBetweenPoints = i >= 0 && i + 1 < points.length;
    if (!isBetweenPoints) return 0;
    const [startTime, startValue] = points[i];
    const [endTime, endValue] = points[i + 1];
    return (endValue - startValue) / (endTime - startTime);
  };
  return { keys: points.map(([time, value], i) => ({ time, value, inTangent: slopeAfter(i - 1), outTangent: slopeAfter(i) })) };
}
export const fadeOut = curve([0, 1], [1, 0]);
export const fadeInAndOut = curve([0, 0], [0.25, 1], [1, 0]);

// Emits all particles at once: a random number from `minimum` to `maximum`, `delay` seconds after the start.
export const burst = (minimum, maximum = minimum, { delay = 0 } = {}) => ({ rate: 0, bursts: [{ time: delay, minimum, maximum }] });

// Emits particles for `duration` seconds and then ends, instead of starting again.
export const playOnce = (duration) => ({ duration, loops: false });

// Returns an object that emits particles. `settings` are those of the engine's ParticleEffect. If they are null, the object only
// groups its children. `placement` is the object's position and rotation. The effect doesn't start by itself, unless the settings
// say so.
export const particleObject = (name, settings, { children = [], ...placement } = {}) => ({
  name, ...placement,
  components: settings ? [{ type: 'ParticleEffect', playsWhenActivated: false, ...settings }] : [],
  children,
});

// Returns the effect with a component that lets the game use it again. The effect counts as finished when the particles of its
// top object have disappeared, so these have to stay longest.
export const reusable = (effect) => ({ ...effect, components: [...effect.components, { type: 'ParticlesItemPool' }] });
