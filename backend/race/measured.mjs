// What clients measure during a race: counts for the achievements, and progress in the missions.
import { clamp } from '../../content/builder/lib/vector.mjs';

// The client's number for each count -> the account's tally, and what the client has to count: { kind: measure }.
const asked = { 1: ['nitrous', { 4: 3 }], 2: ['boosts', { 5: 2 }] }; // uses of nitrous, and boost pads that were hit
const longest = 3600; // seconds of progress in a mission
const mostMeasured = 200; // per race; a higher count can't be honest

export const toMeasure = Object.fromEntries(Object.entries(asked).map(([id, [, what]]) => [id, what]));

function read(text) {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    return {};
  }
}

export function readMeasured(text) {
  const values = read(text);
  return Object.fromEntries(Object.entries(asked).map(([id, [tally]]) => [tally, clamp(Math.trunc(Number(values[id])) || 0, 0, mostMeasured)]));
}

// Returns the numbers of the completed missions. The client reports them like this: [{ i: 0, drift: { completed: 1 } },
// ...].
export function missionsDone(text, count) {
  const rows = read(text);
  const isDone = ({ i, ...kinds }) => Number.isInteger(i) && i >= 0 && i < count && Object.keys(kinds).length > 0 && Object.values(kinds).every((kind) => kind?.completed === 1);
  return new Set(Array.isArray(rows) ? rows.filter((row) => row && isDone(row)).map(({ i }) => i) : []);
}

// Returns the progress in each mission, by number. This is the format for a client that returns to the race: { 0: {
// drift: { progress: 2.5 } }, ... }.
export function missionsTold(text, missions) {
  const rows = read(text);
  const told = {};
  for (const { i, ...kinds } of Array.isArray(rows) ? rows.filter(Boolean) : []) {
    if (!Number.isInteger(i) || !missions[i]) continue;
    const known = Object.keys(missions[i]).filter((kind) => kinds[kind]);
    told[i] = Object.fromEntries(known.map((kind) => [kind, kinds[kind].completed === 1 ? { co: 1 } : { progress: clamp(Number(kinds[kind].progress) || 0, 0, longest) }]));
  }
  return told;
}
