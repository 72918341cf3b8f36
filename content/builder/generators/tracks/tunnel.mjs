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
const vaultFoot = 1.5;        // height above the road at which the curve of the vault begins
const vaultHeight = 8.5;      // from there to the top of the vault
const footHeight = -3;        // the rock reaches below the land

// Where a tunnel can be
const maxTurn = 0.12;         // radians; how much the road may turn in the tunnel and at its mouths
const maxReach = 17;          // from the middle of the road to the end of everything that runs along it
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
    return [{ x, z, turn: headingOf(forward), width: (this.#widerReachAt(index) + 13) * 2, depth: tunnelLength + 8 }];
  }

  // Returns the distance from the middle of the road to the end of everything that runs along it, on the wider side.
  #widerReachAt(index) { return Math.max(this.sideAt(index, 'left').reach, this.sideAt(index, 'right').reach); }

  // ---- Where the tunnel is ----

  // Returns the best index for the middle of the tunnel, or undefined if there is no room for one.
  #findMiddle(isFree) {
    const { line, source } = this;
    const obstacles = { landmarks: this.#findLandmarks(), jumps: findJumps(line, source), isFree };
    const finish = line.index(source.start);
    const firstIndex = finish + Math.round((finishToStart + freeAfterGrid) / line.step);
    const endIndex = finish + line.count - freeBeforeFinish / line.step;

    let bestStretch;
    for (let index = firstIndex; index < endIndex; index += 3) {
      const stretch = this.#stretchAround(index);
      const isBetter = bestStretch === undefined || stretch.cost < bestStretch.cost;
      if (isBetter && this.#hasRoom(stretch, obstacles)) bestStretch = stretch;
    }
    return bestStretch?.middle.index;
  }

  // Returns the part of the road that a tunnel around a sample would need:
  //   samples  those of the centre line; `middle` is the one in the middle
  //   turn     how much the road turns, in radians
  //   reach    the largest distance from the middle of the road to the end of everything that runs along it
  //   cost     low if the road is straight, narrow and level there
  #stretchAround(index) {
    const { line } = this;
    const halfCount = Math.round((tunnelLength / 2 + freeRoadAtMouths) / line.step);
    const samples = Array.from({ length: 2 * halfCount + 1 }, (_, i) => line.sample(index + i - halfCount));
    const turn = samples.reduce((sum, { curve }) => sum + Math.abs(curve) * line.step, 0);
    const reach = Math.max(...samples.map((sample) => this.#widerReachAt(sample.index)));
    const heights = samples.map(({ at }) => at[1]);
    const climb = Math.max(...heights) - Math.min(...heights);
    return { samples, middle: samples[halfCount], turn, reach, cost: turn * 40 + reach + climb };
  }

  #hasRoom(stretch, { landmarks, jumps, isFree }) {
    if (stretch.turn > maxTurn || stretch.reach > maxReach) return false;
    if (jumps.some((jump) => this.#isNearJump(stretch.middle, jump))) return false;
    if (landmarks.some((landmark) => isLandmarkAt(landmark, stretch))) return false;
    return stretch.samples.every(({ at }) => isFree(at, stretch.reach + 12));
  }

  // Returns true if cars could fly against the rock, or jump inside the tunnel. `middle` is the sample in the middle of the tunnel.
  #isNearJump(middle, { s, flight }) {
    // The middle of the tunnel can't be on this stretch, which begins before the jump and ends after the landing.
    const stretchStart = s - freeBeforeJump;
    const stretchLength = freeBeforeJump + flight + freeAfterLanding;
    return (middle.s - stretchStart + this.line.length) % this.line.length < stretchLength;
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

  // Adds the rock, the vault and the lamps to the meshes of the track.
  addShapes(meshes) {
    if (this.#middle === undefined) return;
    const random = new Random(`${this.source.seed} tunnel`);
    const halfCount = tunnelLength / 2 / this.line.step; // samples from the middle to a mouth
    const halfWidth = this.#widestReachWithin(Math.ceil(halfCount));
    const rings = Array.from({ length: ringCount }, (_, i) => {
      const part = i / (ringCount - 1); // 0 at the first mouth, 1 at the other
      const sample = this.line.sample(this.#middle + Math.round((part - 0.5) * 2 * halfCount));
      const isMouth = part === 0 || part === 1;
      return makeRing(random, sample, halfWidth, isMouth);
    });

    const meshAtRing = ({ sample }) => meshes.sceneryMeshAt(sample.at[0], sample.at[2]);
    for (let i = 1; i < ringCount; i += 1) {
      const previousRing = rings[i - 1];
      const ring = rings[i];
      const mesh = meshAtRing(ring);
      const vaultShade = i % 2 ? 0.8 : 0.9;
      addVaultAndRock(random, mesh, previousRing, ring, vaultShade);
      for (const side of [-1, 1]) addLamp(mesh, previousRing.sample, ring.sample, side * (halfWidth - 0.9));
    }
    addMouth(meshAtRing(rings[0]), rings[0], { isFirst: true });
    addMouth(meshAtRing(rings.at(-1)), rings.at(-1), { isFirst: false });
  }

  // Returns the largest result of #widerReachAt up to so many samples away from the middle of the tunnel.
  #widestReachWithin(sampleCount) {
    let widestReach = 0;
    for (let offset = -sampleCount; offset <= sampleCount; offset += 1) {
      const reach = this.#widerReachAt(this.#middle + offset);
      widestReach = Math.max(widestReach, reach);
    }
    return widestReach;
  }

  // ---- Triggers ----

  // Returns a trigger for each mouth. During a race, it tells the game that the player's car enters or leaves the tunnel.
  triggerNodes() {
    if (this.#middle === undefined) return [];
    const halfCount = Math.round(tunnelLength / 2 / this.line.step);
    return [
      this.#triggerNodeAt(this.#middle - halfCount, { name: 'TunnelEntry', isEnteringTunnel: true }),
      this.#triggerNodeAt(this.#middle + halfCount, { name: 'TunnelExit', isEnteringTunnel: false }),
    ];
  }

  #triggerNodeAt(sampleIndex, { name, isEnteringTunnel }) {
    const { at, forward, index } = this.line.sample(sampleIndex);
    return {
      name,
      position: at,
      rotation: [0, headingOf(forward), 0],
      components: [
        { type: 'BoxCollider', isTrigger: true, centre: [0, 4, 0], size: [this.#widerReachAt(index) * 2, 10, 2] },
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
    const outerHalfWidth = halfWidth + thickness * (1.15 - 0.3 * up); // the rock is thicker at its feet than at the top
    // Exponents below 1 make the sides steeper than those of a circle.
    const innerHeight = vaultFoot + vaultHeight * up ** 0.75;
    const outerHeight = vaultFoot + (vaultHeight + thickness) * up ** 0.55;
    inner.push(pointAt(side * halfWidth, isFoot ? footHeight : innerHeight));
    outer.push(pointAt(side * outerHalfWidth, isFoot ? footHeight : outerHeight));
  }
  return { sample, inner, outer };
}

// Returns the number of the layer of rock that a section of a ring belongs to. The lowest sections on both sides have layer 0.
const layerOf = (section) => Math.min(section, sectionCount - 1 - section);
const colourOfLayer = (layer) => rockColours[layer % rockColours.length];

// Adds the vault and the rock between two rings.
function addVaultAndRock(random, mesh, previousRing, ring, vaultShade) {
  for (let i = 0; i < sectionCount; i += 1) {
    const next = i + 1;
    const rockColour = shade(colourOfLayer(layerOf(i)), random.between(0.93, 1.05));
    const vault = [previousRing.inner[next], ring.inner[next], ring.inner[i], previousRing.inner[i]];
    const rock = [previousRing.outer[i], ring.outer[i], ring.outer[next], previousRing.outer[next]];
    mesh.addFace('building', shade(vaultColour, vaultShade), ...vault);
    mesh.addFace('building', rockColour, ...rock);
  }
}

// Adds a lamp on a cable between two samples. `across` is its distance to the right of the middle of the road.
function addLamp(mesh, fromSample, toSample, across) {
  const height = 5;
  const cableEndAt = ({ at, right }) => add(add(at, scale(right, across)), [0, height, 0]);
  const from = cableEndAt(fromSample);
  const to = cableEndAt(toSample);
  mesh.addBeam('light', lampColour, mix(from, to, 0.2), mix(from, to, 0.7), 0.28);
  mesh.addBeam('building', cableColour, from, to, 0.12);
}

// Closes the rock around a mouth, between the inner and the outer outline. `isFirst` is true where cars drive in.
function addMouth(mesh, { inner, outer }, { isFirst }) {
  for (let i = 0; i < sectionCount; i += 1) {
    // Seen from outside the tunnel, sections run clockwise around the first mouth, and anticlockwise around the other one.
    const [from, to] = isFirst ? [i, i + 1] : [i + 1, i];
    mesh.addFace('building', colourOfLayer(layerOf(i) + 1), inner[from], outer[from], outer[to], inner[to]);
  }
}
