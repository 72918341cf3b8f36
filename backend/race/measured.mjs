// What clients measure during a race: counts for the achievements, and progress in the missions. Clients report both as
// JSON. Malformed parts of a report are ignored.
import { clamp } from '../../content/builder/lib/vector.mjs';

// The counts that the client has to measure. The keys are the client's numbers for the achievements.
//   tally     the name of the count in the account, see progress.mjs
//   measures  what the client has to count, as { type: value }, see its AchievementsTrackingScript
const counts = {
  1: { tally: 'nitrous', measures: { 4: 3 } }, // uses of nitrous; a double one counts as 3
  2: { tally: 'boosts', measures: { 5: 2 } }, // boost pads that were hit
};
const maxCount = 200; // per race; a higher count can't be honest
const maxMissionProgress = 3600; // seconds, or the number of hits or near misses

// Returns what the client has to measure, in its own format.
export const measuresForClient = Object.fromEntries(Object.entries(counts).map(([id, { measures }]) => [id, measures]));

function parseReport(report) {
  try {
    return JSON.parse(report) ?? {};
  } catch {
    return {};
  }
}

// Returns the counts by the name of their tally.
export function measuredCountsIn(report) {
  const reportedValues = parseReport(report);
  const countsByTally = {};
  for (const [id, { tally }] of Object.entries(counts)) {
    const count = Math.trunc(Number(reportedValues[id])) || 0;
    countsByTally[tally] = clamp(count, 0, maxCount);
  }
  return countsByTally;
}

// ---- missions, reported as [{ i: 0, drift: { completed: 1 } }, { i: 1, speed: { progress: 2.5 } }, ...] ----

function missionRowsIn(report) {
  const rows = parseReport(report);
  return Array.isArray(rows) ? rows.filter(Boolean) : [];
}

// Returns the numbers of the completed missions.
export function completedMissionsIn(report, missionCount) {
  const completed = new Set();
  for (const { i: number, ...goalsByKind } of missionRowsIn(report)) {
    const isKnown = Number.isInteger(number) && number >= 0 && number < missionCount;
    const goals = Object.values(goalsByKind);
    const isCompleted = goals.length > 0 && goals.every((goal) => goal?.completed === 1);
    if (isKnown && isCompleted) completed.add(number);
  }
  return completed;
}

// Returns the progress in each mission, by number. This is the format for a client that returns to the race:
// { 0: { drift: { co: 1 } }, 1: { speed: { progress: 2.5 } }, ... }.
export function missionProgressIn(report, missions) {
  const progressByNumber = {};
  for (const { i: number, ...goalsByKind } of missionRowsIn(report)) {
    const mission = Number.isInteger(number) ? missions[number] : undefined;
    if (!mission) continue;
    const reportedKinds = Object.keys(mission).filter((kind) => goalsByKind[kind]);
    progressByNumber[number] = Object.fromEntries(reportedKinds.map((kind) => [kind, progressForClient(goalsByKind[kind])]));
  }
  return progressByNumber;
}

const progressForClient = ({ completed, progress }) =>
  completed === 1 ? { co: 1 } : { progress: clamp(Number(progress) || 0, 0, maxMissionProgress) };
