import { add, colour, Random, scale, shade } from '../../lib/vector.mjs';
import { finishToStart } from './grid.mjs';
import { jumpsOf } from './railwayRoute.mjs';

// The rock that a desert road runs through: a tunnel on a straight of the track, with lamps in it and a trigger at each mouth.

const length = 66;   // m
const room = 14;     // m before and after it
const clear = 8.5;   // m of height over the middle of the road
const widest = 17;   // m from the middle of the road to behind its barriers
const layers = ['#9C4A2E', '#D08A54', '#B5623A', '#DDA468'].map(colour);
const inside = colour('#8A5240'), warm = colour('#FFD890'), steel = colour('#5A6080');

export class Tunnel {
  constructor(line, source, sideAt, isFree) {
    Object.assign(this, { line, source, sideAt });
    if (source.race.map === 'DESERT') this.middle = this.#findPlace(isFree);
  }

  #reach(index) { return Math.max(...['left', 'right'].map((side) => this.sideAt(index, side).reach)); }

  // The straightest stretch that is neither near the start, a ramp, a landmark nor anything else.
  #findPlace(isFree) {
    const { line, source } = this;
    const start = line.index(source.start);
    const half = Math.round((length / 2 + room) / line.step);
    const places = (source.landmarks ?? []).map(({ at, by, across = 0, clear: size = 8 }) => ({ size: by ? 14 : size, at: at ? [at[0], 0, at[1]] : line.beside(line.sample(line.index(by)), across) }));
    const jumps = jumpsOf(line, source);
    let best;
    for (let i = Math.round((finishToStart + 170) / line.step); i < line.count - 130 / line.step; i += 3) {
      const samples = Array.from({ length: 2 * half + 1 }, (_, k) => line.sample(start + i + k - half));
      const bend = samples.reduce((sum, { curve }) => sum + Math.abs(curve) * line.step, 0);
      const reach = Math.max(...samples.map(({ index }) => this.#reach(index)));
      const climb = Math.max(...samples.map(({ at }) => at[1])) - Math.min(...samples.map(({ at }) => at[1]));
      const isJumpNear = jumps.some(({ at, far }) => (samples[half].s - at + 50 + line.length) % line.length < far + 85);
      if (bend > 0.12 || reach > widest || isJumpNear) continue;
      if (places.some(({ at, size }) => samples.some((sample) => Math.hypot(at[0] - sample.at[0], at[2] - sample.at[2]) < reach + size + 6))) continue;
      if (!samples.every(({ at }) => isFree(at, reach + 12))) continue;
      const cost = bend * 40 + reach + climb;
      if (!best || cost < best.cost) best = { cost, index: start + i };
    }
    return best?.index;
  }

  spots() {
    if (this.middle === undefined) return [];
    const { at, forward, index } = this.line.sample(this.middle);
    return [{ x: at[0], z: at[2], turn: (Math.atan2(forward[0], forward[2]) * 180) / Math.PI, width: (this.#reach(index) + 13) * 2, depth: length + 8 }];
  }

  // Rings of rock through the samples of the road: a smooth vault inside, and outside what wind has left.
  build(meshAt) {
    if (this.middle === undefined) return;
    const { line } = this;
    const random = new Random(`${this.source.seed} tunnel`);
    const [steps, arcs] = [8, 12];
    const half = length / 2 / line.step;
    const reach = Math.max(...Array.from({ length: 2 * Math.ceil(half) + 1 }, (_, k) => this.#reach(line.sample(this.middle + k - Math.ceil(half)).index)));
    const rings = Array.from({ length: steps + 1 }, (_, step) => {
      const sample = line.sample(this.middle + Math.round((step / steps - 0.5) * 2 * half));
      const isMouth = step === 0 || step === steps;
      const at = (out, up) => add(add(sample.at, scale(sample.right, out)), [0, up, 0]);
      const vault = [], rock = [];
      for (let i = 0; i <= arcs; i += 1) {
        const angle = Math.PI * (i / arcs);
        const [side, up] = [-Math.cos(angle), Math.sin(angle)];
        vault.push(at(side * reach, i % arcs ? 1.5 + clear * up ** 0.75 : -3));
        const swell = isMouth ? random.between(2.6, 4.2) : random.between(6, 12);
        rock.push(at(side * (reach + swell * (1.15 - 0.3 * up)), i % arcs ? 1.5 + (clear + swell) * up ** 0.55 : -3));
      }
      return { vault, rock, sample };
    });
    rings.slice(1).forEach((ring, k) => {
      const mesh = meshAt(ring.sample.at[0], ring.sample.at[2]);
      const before = rings[k];
      for (let i = 0; i < arcs; i += 1) {
        const level = Math.min(i, arcs - 1 - i);
        mesh.face('building', shade(inside, 0.8 + (k % 2) * 0.1), before.vault[i + 1], ring.vault[i + 1], ring.vault[i], before.vault[i]);
        mesh.face('building', shade(layers[level % layers.length], random.between(0.93, 1.05)), before.rock[i], ring.rock[i], ring.rock[i + 1], before.rock[i + 1]);
      }
      for (const side of [-1, 1]) { // lamps along both walls
        const [from, to] = [before, ring].map(({ sample }) => add(add(sample.at, scale(sample.right, side * (reach - 0.9))), [0, 5, 0]));
        mesh.beam('light', warm, from.map((value, axis) => value + (to[axis] - value) * 0.2), from.map((value, axis) => value + (to[axis] - value) * 0.7), 0.28);
        mesh.beam('building', steel, from, to, 0.12);
      }
    });
    for (const [ring, way] of [[rings[0], -1], [rings.at(-1), 1]]) {
      const mesh = meshAt(ring.sample.at[0], ring.sample.at[2]);
      for (let i = 0; i < arcs; i += 1) {
        const face = [ring.vault[i], ring.rock[i], ring.rock[i + 1], ring.vault[i + 1]];
        mesh.face('building', layers[(Math.min(i, arcs - 1 - i) + 1) % layers.length], ...(way < 0 ? face : face.reverse()));
      }
    }
  }

  triggers() {
    if (this.middle === undefined) return [];
    const half = Math.round(length / 2 / this.line.step);
    const mouth = (name, offset, isEnteringTunnel) => {
      const { at, forward, index } = this.line.sample(this.middle + offset);
      return {
        name, position: at, rotation: [0, (Math.atan2(forward[0], forward[2]) * 180) / Math.PI, 0],
        components: [{ type: 'BoxCollider', isTrigger: true, centre: [0, 4, 0], size: [this.#reach(index) * 2, 10, 2] }, { type: 'DesertTunnelTrigger', isEnteringTunnel }],
      };
    };
    return [mouth('TunnelEntry', -half, true), mouth('TunnelExit', half, false)];
  }
}
