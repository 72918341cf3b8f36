// Counts what players do in races, and rewards it with daily missions and with achievements in three stages.
//
// An account contains:
//   tallies       everything that the player has ever done, by name
//   missions      { day, before, tracks, offered, seen }: the tallies at the start of the day, the tracks driven today, and
//                 the numbers of the missions completed. `seen` is set only while `day` is in the future. It is the day on
//                 which we noticed that.
//   achievements  the number of completed stages of each achievement
//
// The rewards are added to the account's `claims`. Unclaimed rewards of missions are removed when a new day begins.
//
// The tallies, which missions and achievements refer to:
//   races, wins, podiums   races that the player has finished, won, or finished in the top three
//   online                 multiplayer races finished
//   drift, air, clean      points scored in multiplayer races
//   nitrous                uses of nitrous in multiplayer races; a double one counts as 3
//   boosts                 boost pads hit in multiplayer races
//   missions               missions completed during races
import { dayOf, secondsToMidnight, updateSeenDay } from './days.mjs';
import { onRaceFinished } from './finishedRaces.mjs';
import { carStatus } from './garage/offers.mjs';
import { leagueLevelOf } from './leagues.mjs';
import { bestRatingOf } from './profile.mjs';
import { modes } from './race/events.mjs';

const claimKinds = { mission: 2, achievement: 5 }; // numbers that the client sends to `claim_ut`
const singlePlayerMode = 0;

// ---- counting what players do ----

const maxScore = 10_000; // points per race; a higher score can't be honest

// Returns the score that a client has reported as a whole number, or 0 if it isn't a number.
function validScore(reportedScore) {
  const score = Math.round(Number(reportedScore) || 0);
  return Math.min(maxScore, Math.max(0, score));
}

onRaceFinished((account, { mode, track = '', rank, hasFinished, scores, counts }) => {
  const missions = getOrCreateMissionsOfToday(account); // do this before the first race of a new day is counted
  addToTally(account, 'drift', validScore(scores.drift));
  addToTally(account, 'air', validScore(scores.airborne));
  for (const [name, count] of Object.entries(counts)) addToTally(account, name, count);
  if (!hasFinished) return;

  addToTally(account, 'races', 1);
  if (rank === 1) addToTally(account, 'wins', 1);
  if (rank <= 3) addToTally(account, 'podiums', 1);
  if (mode !== singlePlayerMode) addToTally(account, 'online', 1);
  // The clean score starts at its maximum, and each near miss reduces it. Don't count it in eliminations, where a racer
  // who is out early would keep all of it.
  if (mode !== modes.elimination) addToTally(account, 'clean', validScore(scores.clean));

  const trackName = track.slice(0, track.lastIndexOf(' ')); // without the time of day
  if (!missions.tracks.includes(trackName)) missions.tracks.push(trackName);
});

function addToTally(account, name, count) {
  account.tallies ??= {};
  account.tallies[name] = (account.tallies[name] ?? 0) + count;
}

// For test scripts: adds something that the player has done today.
export function addToTallyOfToday(account, name, count) {
  getOrCreateMissionsOfToday(account);
  addToTally(account, name, count);
}

// ---- missions ----

// All missions. Each day, players get five of them. The next day, the first three of these are replaced by the next three of
// the list.
//
// Add new missions at the end: accounts refer to the missions of the day by their position in this list.
//   tally   what the player has to do, see the list at the top; "tracks" is the number of different tracks driven today
//   count   how often they have to do it on this day
//   zc      the reward
//   text    the text that the player sees
const missionPool = [
  { tally: 'races', count: 3, zc: 150, text: 'Finish 3 races' },
  { tally: 'podiums', count: 2, zc: 200, text: 'Finish in the top three twice' },
  { tally: 'wins', count: 1, zc: 300, text: 'Win a race' },
  { tally: 'drift', count: 150, zc: 200, text: 'Score 150 DRIFT points in multiplayer races' },
  { tally: 'online', count: 2, zc: 250, text: 'Finish 2 multiplayer races' },
  { tally: 'tracks', count: 3, zc: 250, text: 'Finish races on 3 different tracks' },
  { tally: 'clean', count: 150, zc: 200, text: 'Score 150 CLEAN points in multiplayer races' },
  { tally: 'races', count: 8, zc: 500, text: 'Finish 8 races' },
  { tally: 'air', count: 50, zc: 250, text: 'Score 50 AIR points in multiplayer races' },
  { tally: 'wins', count: 3, zc: 700, text: 'Win 3 races' },
];
const missionsPerDay = 5;

const missionButtons = { inProgress: 1, claim: 2, claimed: 3 }; // states of the client's button
const missionClaimId = (day, number) => `mission-${day}-${number}`;

// Returns the missions of a day, as positions in `missionPool`.
function missionNumbersOf(day) {
  const firstNumber = day * 3;
  return Array.from({ length: missionsPerDay }, (_, i) => (firstNumber + i) % missionPool.length);
}

// Returns the account's record for today's missions. If a new day has begun, creates the record, and removes the unclaimed
// rewards of the previous day.
function getOrCreateMissionsOfToday(account) {
  const day = dayOf();
  const previous = account.missions;
  if (previous) updateSeenDay(previous, previous.day);
  const isFromToday = previous && (previous.seen ?? previous.day) === day;
  if (isFromToday) return previous;
  for (const number of previous?.offered ?? []) delete account.claims[missionClaimId(previous.day, number)];
  account.missions = { day, before: { ...account.tallies }, tracks: [], offered: [] };
  return account.missions;
}

// Returns how often the player has done what the mission asks for. `today` is the account's record for today's missions.
function missionProgress(account, { before, tracks }, { tally, count }) {
  const total = account.tallies?.[tally] ?? 0;
  const doneToday = tally === 'tracks' ? tracks.length : total - (before[tally] ?? 0);
  return Math.min(count, doneToday);
}

// Adds the rewards of the missions that the player has completed today to their claims. Returns today's missions for the
// client.
export function completeAndDescribeMissions(account) {
  const today = getOrCreateMissionsOfToday(account);
  const numbers = missionNumbersOf(today.day);
  for (const number of numbers) completeMission(account, today, number);
  return { missions: numbers.map((number) => describeMission(account, today, number)), end_time: secondsToMidnight() };
}

// Does nothing if the mission isn't completed, or if its reward has already been added.
function completeMission(account, today, number) {
  const mission = missionPool[number];
  const isCompleted = missionProgress(account, today, mission) === mission.count;
  if (!isCompleted || today.offered.includes(number)) return;
  today.offered.push(number);
  account.claims[missionClaimId(today.day, number)] = { kind: claimKinds.mission, zc: mission.zc };
}

function describeMission(account, today, number) {
  const mission = missionPool[number];
  const { count, zc, text } = mission;
  const progress = missionProgress(account, today, mission);
  const claimId = missionClaimId(today.day, number);
  return {
    id: number,
    mission: text,
    ut_bonus: zc,
    c_progress: progress,
    t_progress: count,
    p_percent: Math.floor((100 * progress) / count),
    end_time: secondsToMidnight(),
    btn_status: missionButton(progress === count, account.claims[claimId] !== undefined),
    trans_id: claimId,
  };
}
function missionButton(isCompleted, canClaim) {
  if (!isCompleted) return missionButtons.inProgress;
  return canClaim ? missionButtons.claim : missionButtons.claimed;
}

// ---- achievements ----

// A stage is completed when the tally reaches its number in `stages`. The tallies "cars" and "league" are calculated.
const achievements = [
  { tally: 'races', title: 'On the road', text: 'Finish races', stages: [5, 50, 250] },
  { tally: 'wins', title: 'First to finish', text: 'Win races', stages: [3, 25, 100] },
  { tally: 'podiums', title: 'Champagne', text: 'Finish in the top three', stages: [5, 40, 200] },
  { tally: 'online', title: 'Rivals', text: 'Finish multiplayer races', stages: [3, 30, 150] },
  { tally: 'drift', title: 'Sideways', text: 'DRIFT points in multiplayer', stages: [200, 700, 2_000] },
  { tally: 'air', title: 'Airborne', text: 'AIR points in multiplayer', stages: [100, 350, 1_000] },
  { tally: 'clean', title: 'Safe distance', text: 'CLEAN points in multiplayer', stages: [200, 2_000, 10_000] },
  { tally: 'missions', title: 'To the letter', text: 'Complete missions in races', stages: [5, 50, 250] },
  { tally: 'nitrous', title: 'Afterburner', text: 'Use nitrous in multiplayer', stages: [20, 200, 2_000] },
  { tally: 'boosts', title: 'Catapult', text: 'Hit boost pads in multiplayer', stages: [10, 100, 1_000] },
  { tally: 'cars', title: 'Collector', text: 'Own cars', stages: [2, 5, 10] },
  { tally: 'league', title: 'Climber', text: 'Climb the leagues', stages: [2, 6, 12] },
];
const stageRewards = [{ zc: 100, li: 1 }, { zc: 300, li: 3 }, { zc: 1000, li: 10 }];
const lastStage = stageRewards.length - 1;

const achievementButtons = { inProgress: 0, claim: 1 }; // states of the client's button
const stageClaimId = (tally, stage) => `achievement-${tally}-${stage}`;

const ownedCars = ({ cars }) => cars.filter((car) => car.unit_status === carStatus.owned); // without cars on loan

function achievementProgress(account, tally) {
  if (tally === 'cars') return ownedCars(account).length;
  if (tally === 'league') return leagueLevelOf(bestRatingOf(account));
  return account.tallies?.[tally] ?? 0;
}

const completedStagesOf = (account, tally) => account.achievements[tally] ?? 0;

// True if the player hasn't claimed the reward of the last completed stage.
function hasUnclaimedStage(account, tally) {
  const lastCompletedStage = completedStagesOf(account, tally) - 1;
  return account.claims[stageClaimId(tally, lastCompletedStage)] !== undefined;
}

// Adds the rewards of the stages that the player has completed to their claims. Returns the achievements for the client.
export function completeAndDescribeAchievements(account) {
  account.achievements ??= {};
  for (const achievement of achievements) completeNextStage(account, achievement);
  return { achievements: achievements.map((achievement, id) => describeAchievement(account, achievement, id)) };
}

// Does nothing if the player hasn't reached the next stage. Only one stage can wait to be claimed at a time.
function completeNextStage(account, { tally, stages }) {
  const stage = completedStagesOf(account, tally);
  const isReached = stage < stages.length && achievementProgress(account, tally) >= stages[stage];
  if (!isReached || hasUnclaimedStage(account, tally)) return;
  account.claims[stageClaimId(tally, stage)] = { kind: claimKinds.achievement, ...stageRewards[stage] };
  account.achievements[tally] = stage + 1;
}

function describeAchievement(account, { tally, title, text, stages }, id) {
  const canClaim = hasUnclaimedStage(account, tally);
  const completedStages = completedStagesOf(account, tally);
  const level = canClaim ? completedStages - 1 : completedStages;
  const claimId = stageClaimId(tally, level);
  const stage = Math.min(level, lastStage); // after the last stage, its target and reward stay visible
  const { zc, li } = account.claims[claimId] ?? stageRewards[stage];
  return {
    id,
    title,
    sub_title: text,
    rewards: [{ t: 'ZC', v: String(zc) }, { t: 'LI', v: String(li) }],
    level,
    cur: Math.min(achievementProgress(account, tally), stages[stage]),
    max: stages[stage],
    btn_status: canClaim ? achievementButtons.claim : achievementButtons.inProgress,
    trans_id: claimId,
  };
}

// ---- rewards that can be claimed ----

// True if the player can claim the reward of a mission or an achievement. Those that they have just completed are included.
export function hasRewardToClaim(account) {
  const { missions } = completeAndDescribeMissions(account);
  const canClaimMission = missions.some((mission) => mission.btn_status === missionButtons.claim);
  if (canClaimMission) return true;
  const { achievements: described } = completeAndDescribeAchievements(account);
  return described.some((achievement) => achievement.btn_status === achievementButtons.claim);
}
