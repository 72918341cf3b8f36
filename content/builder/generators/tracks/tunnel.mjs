// Builds the tunnel that the road of a desert track runs through: a rock over a straight, with lamps inside.
//
// The tunnel is made of rings that stand across the road, from one mouth to the other. Each ring has an inner outline, the vault, and an
// outer one, the rock. An outline is a list of points from the left foot over the top to the right foot.
import { add, colour, mix, Random, scale, shade } from '../../lib/vector.mjs';
import { finishToStart } from './grid.mjs';
import { findJumps } from './railwayRoute.mjs';
import { headingOf } from './units.mjs';

// All lengths are metres.
const tunnelLength = 66;
const vaultFoot = 1.5;        // height above the road at which the vault begins
const vaultHeight = 8.5;      // from there to its top
const footHeight = -3;        // the rock reaches below the land

// Where a tunnel can be
const maxTurn = 0.12;         // radians; how much the road may turn in the tunnel
const maxReach = 17;          // half the width of the road with everything that runs along it
const freeRoadAtMouths = 14;  // straight road before and after the tunnel
const freeAfterGrid = 170;    // from the starting grid to the middle of the tunnel
const freeBeforeFinish = 130; // from the middle of the tunnel to the finish line
const freeBeforeJump = 50;    // from the middle of the tunnel to the next ramp or bomb
const freeAfterLanding = 35;  // from where cars land to the middle of the tunnel

const ringCount = 9;
const sectionCount = 12; // of each ring, from its left foot to its right foot

const rockColours = ['#9C4A2E', '#D08A54', '#B5623A', '#DDA468'].map(colour); // layers from the bottom to the top
const vaultColour = colour('#8A5240');
const lampColour = colour('#FFD890');
const cableColour = colour('#5A6080');

export class Tunnel {
  #middle; // index of the sample in the middle of the tunnel; undefined if the track has no tunnel

  // `isFree(point, radius)` returns true if nothing else is around a point.
  constructor(line, source, sideAt, isFree) {
    this.line = line;
    this.source = source;
    this.sideAt = sideAt;
    if (source.race.map === 'DESERT') this.#middle = this.#findMiddle(isFree);
  }

  // Returns the footprints that nothing else may stand on, see footprints.mjs.
  footprints() {
    if (this.#middle === undefined) return [];
    const { at: [x, , z], forward, index } = this.line.sample(this.#middle);
    return [{ x, z, turn: headingOf(forward), width: (this.#reachAt(index) + 13) * 2, depth: tunnelLength + 8 }];
  }

  // Returns half the width of the road with everything that runs along it.
  #reachAt(index) { return Math.max(this.sideAt(index, 'left').reach, this.sideAt(index, 'right').reach); }

  // ---- Where the tunnel is ----

  // Returns the best index for the middle of the tunnel, or undefined if there is no room for one.
  #findMiddle(isFree) {
    const { line, source } = this;
    const landmarks = this.#findLandmarks();
    const jumps = findJumps(line, source);
    const finish = line.index(source.start);
    const firstOffset = Math.round((finishToStart + freeAfterGrid) / line.step); // in samples after the finish line
    const lastOffset = line.count - freeBeforeFinish / line.step;
    let best;
    for (let offset = firstOffset; offset < lastOffset; offset += 3) {
      const stretch = this.#stretchAround(finish + offset);
      if (stretch.turn > maxTurn || stretch.reach > maxReach || this.#isNearJump(stretch.middle, jumps)) continue;
      if (landmarks.some((landmark) => isLandmarkAt(landmark, stretch))) continue;
      if (!stretch.samples.every(({ at }) => isFree(at, stretch.reach + 12))) continue;
      const cost = stretch.turn * 40 + stretch.reach + stretch.climb;
      if (!best || cost < best.cost) best = { cost, index: finish + offset };
    }
    return best?.index;
  }

  // Returns the part of the road that a tunnel around a sample would need:
  //   samples  those of the centre line; `middle` is the one in the middle
  //   turn     how much the road turns, in radians
  //   reach    half of its largest width, with everything that runs along it
  //   climb    metres from its lowest to its highest point
  #stretchAround(index) {
    const { line } = this;
    const halfCount = Math.round((tunnelLength / 2 + freeRoadAtMouths) / line.step);
    const samples = Array.from({ length: 2 * halfCount + 1 }, (_, i) => line.sample(index + i - halfCount));
    const heights = samples.map(({ at }) => at[1]);
    return {
      samples,
      middle: samples[halfCount],
      turn: samples.reduce((sum, { curve }) => sum + Math.abs(curve) * line.step, 0),
      reach: Math.max(...samples.map((sample) => this.#reachAt(sample.index))),
      climb: Math.max(...heights) - Math.min(...heights),
    };
  }

  // Returns true if cars could fly against the rock, or jump inside the tunnel.
  #isNearJump(middle, jumps) {
    const { length } = this.line;
    return jumps.some(({ s, flight }) => (middle.s - s + freeBeforeJump + length) % length < freeBeforeJump + flight + freeAfterLanding);
  }

  // Returns the landmarks of the track: { point, radius }.
  #findLandmarks() {
    const { line, source } = this;
    return (source.landmarks ?? []).map(({ at, by, across = 0, clear = 8 }) => ({
      point: at ? [at[0], 0, at[1]] : line.beside(line.sample(line.index(by)), across),
      radius: by ? 14 : clear, // those at the road can reach over it
    }));
  }

  // ---- Shapes ----

  // Adds the shapes to the meshes of the track.
  build(meshes) {
    if (this.#middle === undefined) return;
    const random = new Random(`${this.source.seed} tunnel`);
    const halfCount = tunnelLength / 2 / this.line.step; // samples from the middle to a mouth
    const halfWidth = this.#maxReachWithin(Math.ceil(halfCount));
    const rings = Array.from({ length: ringCount }, (_, i) => {
      const part = i / (ringCount - 1); // 0 at the first mouth, 1 at the other
      const sample = this.line.sample(this.#middle + Math.round((part - 0.5) * 2 * halfCount));
      const isMouth = part === 0 || part === 1;
      return makeRing(random, sample, halfWidth, isMouth);
    });

    const meshAtRing = ({ sample }) => meshes.sceneryAt(sample.at[0], sample.at[2]);
    for (let i = 1; i < ringCount; i += 1) {
      const mesh = meshAtRing(rings[i]);
      addVaultAndRock(random, mesh, rings[i - 1], rings[i], i % 2 ? 0.8 : 0.9);
      for (const side of [-1, 1]) addLamp(mesh, rings[i - 1].sample, rings[i].sample, side * (halfWidth - 0.9));
    }
    addMouth(meshAtRing(rings[0]), rings[0], { isFirst: true });
    addMouth(meshAtRing(rings.at(-1)), rings.at(-1), { isFirst: false });
  }

  // Returns the largest result of #reachAt up to so many samples away from the middle of the tunnel.
  #maxReachWithin(sampleCount) {
    let reach = 0;
    for (let offset = -sampleCount; offset <= sampleCount; offset += 1) reach = Math.max(reach, this.#reachAt(this.#middle + offset));
    return reach;
  }

  // ---- Triggers ----

  // Returns the nodes for the race: a trigger at each mouth, which tells the game that a car enters or leaves the tunnel.
  nodes() {
    if (this.#middle === undefined) return [];
    const halfCount = Math.round(tunnelLength / 2 / this.line.step);
    return [
      this.#triggerAt(this.#middle - halfCount, { name: 'TunnelEntry', isEnteringTunnel: true }),
      this.#triggerAt(this.#middle + halfCount, { name: 'TunnelExit', isEnteringTunnel: false }),
    ];
  }

  #triggerAt(sampleIndex, { name, isEnteringTunnel }) {
    const { at, forward, index } = this.line.sample(sampleIndex);
    return {
      name,
      position: at,
      rotation: [0, headingOf(forward), 0],
      components: [
        { type: 'BoxCollider', isTrigger: true, centre: [0, 4, 0], size: [this.#reachAt(index) * 2, 10, 2] },
        { type: 'DesertTunnelTrigger', isEnteringTunnel },
      ],
    };
  }
}

function isLandmarkAt({ point, radius }, { samples, reach }) {
  return samples.some(({ at }) => Math.hypot(point[0] - at[0], point[2] - at[2]) < reach + radius + 6);
}

// Returns a ring around the road at a sample: { sample, inner, outer }. The rock is thinner at the mouths.
function makeRing(random, sample, halfWidth, isMouth) {
  const pointAt = (across, up) => add(add(sample.at, scale(sample.right, across)), [0, up, 0]);
  const inner = [];
  const outer = [];
  for (let i = 0; i <= sectionCount; i += 1) {
    const angle = Math.PI * (i / sectionCount);
    const side = -Math.cos(angle); // -1 on the left, 1 on the right
    const up = Math.sin(angle); // 0 at the feet, 1 at the top
    const isFoot = i === 0 || i === sectionCount;
    const thickness = isMouth ? random.between(2.6, 4.2) : random.between(6, 12);
    // Exponents below 1 make the sides steeper than those of a circle.
    const innerHeight = vaultFoot + vaultHeight * up ** 0.75;
    const outerHeight = vaultFoot + (vaultHeight + thickness) * up ** 0.55;
    inner.push(pointAt(side * halfWidth, isFoot ? footHeight : innerHeight));
    outer.push(pointAt(side * (halfWidth + thickness * (1.15 - 0.3 * up)), isFoot ? footHeight : outerHeight));
  }
  return { sample, inner, outer };
}

// Returns the number of the layer of rock that a section of a ring belongs to. The lowest sections on both sides have layer 0.
const layerOf = (section) => Math.min(section, sectionCount - 1 - section);
const colourOfLayer = (layer) => rockColours[layer % rockColours.length];

// Adds the vault and the rock between two rings.
function addVaultAndRock(random, mesh, previousRing, ring, vaultShade) {
  for (let i = 0; i < sectionCount; i += 1) {
    const rockColour = shade(colourOfLayer(layerOf(i)), random.between(0.93, 1.05));
    mesh.addFace('building', shade(vaultColour, vaultShade), previousRing.inner[i + 1], ring.inner[i + 1], ring.inner[i], previousRing.inner[i]);
    mesh.addFace('building', rockColour, previousRing.outer[i], ring.outer[i], ring.outer[i + 1], previousRing.outer[i + 1]);
  }
}

// Adds a lamp on a cable between two samples. `across` is its distance to the right of the middle of the road.
function addLamp(mesh, fromSample, toSample, across) {
  const height = 5;
  const [from, to] = [fromSample, toSample].map(({ at, right }) => add(add(at, scale(right, across)), [0, height, 0]));
  mesh.addBeam('light', lampColour, mix(from, to, 0.2), mix(from, to, 0.7), 0.28);
  mesh.addBeam('building', cableColour, from, to, 0.12);
}

// Closes the rock around a mouth, between the inner and the outer outline. `isFirst` is true where cars drive in.
function addMouth(mesh, { inner, outer }, { isFirst }) {
  for (let i = 0; i < sectionCount; i += 1) {
    const corners = [inner[i], outer[i], outer[i + 1], inner[i + 1]];
    mesh.addFace('building', colourOfLayer(layerOf(i) + 1), ...(isFirst ? corners : corners.reverse()));
  }
}
