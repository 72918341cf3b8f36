// Counts what players do in races, and rewards it with daily missions and with achievements in three stages.
//
// An account contains:
//   tallies       everything that the player has ever done, by name
//   missions      { day, before, tracks, offered }: the tallies at the start of the day, the tracks driven today, and the
//                 numbers of the missions completed
//   achievements  the number of completed stages of each achievement
//
// The rewards are added to the account's `claims`, where they stay until the player claims them.
import { dayOf, secondsToMidnight } from './days.mjs';
import { afterRace } from './finishedRaces.mjs';
import { carStatus } from './garage/offers.mjs';
import { leagueLevelOf } from './leagues.mjs';
import { bestRatingOf } from './profile.mjs';
import { modes } from './race/events.mjs';

const claimKinds = { mission: 2, achievement: 5 }; // numbers that the client sends to `claim_ut`
const singlePlayerMode = 0;

// ---- counting what players do ----

const maxScore = 10_000; // points per race; a higher score can't be honest
const validScore = (points = 0) => Math.min(maxScore, Math.max(0, Math.round(Number(points) || 0)));

afterRace((account, { mode, track = '', rank, hasFinished, scores, counts }) => {
  const missions = missionsOfToday(account); // begin a new day before its first race is counted
  account.tallies ??= {};
  const add = (name, count) => {
    account.tallies[name] = (account.tallies[name] ?? 0) + count;
  };
  add('drift', validScore(scores.drift));
  add('air', validScore(scores.airborne));
  for (const [name, count] of Object.entries(counts)) add(name, count);
  if (!hasFinished) return;
  add('races', 1);
  if (rank === 1) add('wins', 1);
  if (rank <= 3) add('podiums', 1);
  if (mode !== singlePlayerMode) add('online', 1);
  // The clean score starts at its maximum, and each near miss reduces it. Don't count it in eliminations, where a racer
  // who is out early would keep all of it.
  if (mode !== modes.elimination) add('clean', validScore(scores.clean));
  const trackName = track.slice(0, track.lastIndexOf(' ')); // without the time of day
  if (!missions.tracks.includes(trackName)) missions.tracks.push(trackName);
});

// For test scripts: adds something that the player has done today.
export function addTally(account, name, count) {
  missionsOfToday(account);
  account.tallies = { ...account.tallies, [name]: (account.tallies?.[name] ?? 0) + count };
}

// ---- missions ----

const missionsPerDay = 5;
// The missions of each day are chosen from these, in this order. `of` is the name of the tally.
const pool = [
  { of: 'races', count: 3, zc: 150, text: 'Finish 3 races' },
  { of: 'podiums', count: 2, zc: 200, text: 'Finish in the top three twice' },
  { of: 'wins', count: 1, zc: 300, text: 'Win a race' },
  { of: 'drift', count: 150, zc: 200, text: 'Score 150 DRIFT points in multiplayer races' },
  { of: 'online', count: 2, zc: 250, text: 'Finish 2 multiplayer races' },
  { of: 'tracks', count: 3, zc: 250, text: 'Finish races on 3 different tracks' },
  { of: 'clean', count: 150, zc: 200, text: 'Score 150 CLEAN points in multiplayer races' },
  { of: 'races', count: 8, zc: 500, text: 'Finish 8 races' },
  { of: 'air', count: 50, zc: 250, text: 'Score 50 AIR points in multiplayer races' },
  { of: 'wins', count: 3, zc: 700, text: 'Win 3 races' },
];

const missionButtons = { inProgress: 1, claim: 2, claimed: 3 }; // states of the client's button
const missionId = (day, number) => `mission-${day}-${number}`;
const missionNumbersOf = (day) => Array.from({ length: missionsPerDay }, (_, i) => (day * 3 + i) % pool.length);

// Returns the account's record for today's missions. If a new day has begun, the unclaimed rewards of the previous one are
// removed.
function missionsOfToday(account) {
  const day = dayOf();
  const previous = account.missions;
  if (previous?.day === day) return previous;
  for (const number of previous?.offered ?? []) delete account.claims[missionId(previous.day, number)];
  account.missions = { day, before: { ...account.tallies }, tracks: [], offered: [] };
  return account.missions;
}

// Returns what the player has done today, by the name of the tally.
function talliesOfToday(account, { before, tracks }) {
  const tallies = Object.entries(account.tallies ?? {}).map(([name, count]) => [name, count - (before[name] ?? 0)]);
  return { ...Object.fromEntries(tallies), tracks: tracks.length };
}

// Returns today's missions for the client. The rewards of those that are completed can then be claimed.
export function showMissions(account) {
  const today = missionsOfToday(account);
  const tallies = talliesOfToday(account, today);
  const missions = missionNumbersOf(today.day).map((number) => showMission(account, today, number, tallies));
  return { missions, end_time: secondsToMidnight() };
}

function showMission(account, today, number, tallies) {
  const { of: tally, count, zc, text } = pool[number];
  const id = missionId(today.day, number);
  const progress = Math.min(count, tallies[tally] ?? 0);
  const isCompleted = progress === count;
  if (isCompleted && !today.offered.includes(number)) {
    today.offered.push(number);
    account.claims[id] = { kind: claimKinds.mission, zc };
  }
  const completedButton = account.claims[id] ? missionButtons.claim : missionButtons.claimed;
  return {
    id: number,
    mission: text,
    ut_bonus: zc,
    c_progress: progress,
    t_progress: count,
    p_percent: Math.floor((100 * progress) / count),
    end_time: secondsToMidnight(),
    btn_status: isCompleted ? completedButton : missionButtons.inProgress,
    trans_id: id,
  };
}

// ---- achievements ----

// Each stage is completed when the tally `of` reaches a number. The tallies of cars and leagues are calculated.
const achievements = [
  { of: 'races', title: 'On the road', text: 'Finish races', stages: [5, 50, 250] },
  { of: 'wins', title: 'First across', text: 'Win races', stages: [3, 25, 100] },
  { of: 'podiums', title: 'Champagne', text: 'Finish in the top three', stages: [5, 40, 200] },
  { of: 'online', title: 'Rivals', text: 'Finish multiplayer races', stages: [3, 30, 150] },
  { of: 'drift', title: 'Sideways', text: 'DRIFT points in multiplayer', stages: [200, 700, 2_000] },
  { of: 'air', title: 'Airborne', text: 'AIR points in multiplayer', stages: [100, 350, 1_000] },
  { of: 'clean', title: 'Safe distance', text: 'CLEAN points in multiplayer', stages: [200, 2_000, 10_000] },
  { of: 'missions', title: 'To the letter', text: 'Complete missions in races', stages: [5, 50, 250] },
  { of: 'nitrous', title: 'Afterburner', text: 'Use nitrous in multiplayer', stages: [20, 200, 2_000] },
  { of: 'boosts', title: 'Catapult', text: 'Hit boost pads in multiplayer', stages: [10, 100, 1_000] },
  { of: 'cars', title: 'Collector', text: 'Own cars', stages: [2, 5, 10] },
  { of: 'league', title: 'Climber', text: 'Climb the leagues', stages: [2, 6, 12] },
];
const stageRewards = [{ zc: 100, li: 1 }, { zc: 300, li: 3 }, { zc: 1000, li: 10 }];

const ownedCars = ({ cars }) => cars.filter((car) => car.unit_status === carStatus.owned); // without cars on loan

function achievementProgress(account, tally) {
  if (tally === 'cars') return ownedCars(account).length;
  if (tally === 'league') return leagueLevelOf(bestRatingOf(account));
  return account.tallies?.[tally] ?? 0;
}

const stageId = (tally, stage) => `achievement-${tally}-${stage}`;

// True if the player hasn't claimed the reward of the last completed stage.
function hasUnclaimedStage(account, tally) {
  const completedStages = account.achievements[tally] ?? 0;
  return completedStages > 0 && account.claims[stageId(tally, completedStages - 1)] !== undefined;
}

// Completes the next stage if the player has reached it. Its reward can then be claimed. Only one stage can wait to be
// claimed at a time.
function completeNextStage(account, { of: tally, stages }) {
  account.achievements ??= {};
  const stage = account.achievements[tally] ?? 0;
  if (hasUnclaimedStage(account, tally) || !(achievementProgress(account, tally) >= stages[stage])) return;
  account.claims[stageId(tally, stage)] = { kind: claimKinds.achievement, ...stageRewards[stage] };
  account.achievements[tally] = stage + 1;
}

function showAchievement(account, achievement, id) {
  const { of: tally, title, text, stages } = achievement;
  completeNextStage(account, achievement);
  const canClaim = hasUnclaimedStage(account, tally);
  const completedStages = account.achievements[tally] ?? 0;
  const shownStage = canClaim ? completedStages - 1 : completedStages;
  const lastStage = stages.length - 1;
  const target = stages[Math.min(shownStage, lastStage)];
  const { zc, li } = account.claims[stageId(tally, shownStage)] ?? stageRewards[Math.min(shownStage, lastStage)];
  return {
    id,
    title,
    sub_title: text,
    rewards: [{ t: 'ZC', v: String(zc) }, { t: 'LI', v: String(li) }],
    level: shownStage,
    cur: Math.min(achievementProgress(account, tally), target),
    max: target,
    btn_status: canClaim ? 1 : 0,
    trans_id: stageId(tally, shownStage),
  };
}
export const showAchievements = (account) => ({
  achievements: achievements.map((achievement, i) => showAchievement(account, achievement, i)),
});

// ---- rewards that can be claimed ----

const canClaimMission = (account) => showMissions(account).missions.some((mission) => mission.btn_status === missionButtons.claim);
const canClaimAchievement = (account) => showAchievements(account).achievements.some((achievement) => achievement.btn_status === 1);
export const hasRewards = (account) => canClaimMission(account) || canClaimAchievement(account);
