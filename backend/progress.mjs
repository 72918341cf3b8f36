// Counts what players do in races, and rewards it with daily missions and with achievements in three stages.
//
// An account contains:
//   tallies       everything that the player has ever done, by name
//   missions      { day, before, tracks, offered }: the tallies at the start of the day, the tracks driven today, and the numbers of the missions completed
//   achievements  the number of completed stages of each achievement
//
// The rewards are added to the account's `claims`, where they stay until the player claims them.
import { levelOf } from './leagues.mjs';
import { dayOf, secondsToMidnight } from './days.mjs';
import { afterRace } from './driven.mjs';
import { status } from './garage/offers.mjs';
import { bestRatingOf } from './profile.mjs';
import { modes } from './race/events.mjs';

const kinds = { mission: 2, achievement: 5 }; // numbers that the client sends to `claim_ut`
const missionsADay = 5;
const mostScored = 10_000; // points per race; a higher score can't be honest
const racesAlone = 0;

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

// ---- counting what players do ----

const scored = (points = 0) => Math.min(mostScored, Math.max(0, Math.round(Number(points) || 0)));

afterRace((account, { mode, track = '', place, isHome, scores: [drift, air, clean], counts }) => {
  missionsOf(account); // start a new day before its first race is counted
  const tallies = (account.tallies ??= {});
  const add = (name, count) => (tallies[name] = (tallies[name] ?? 0) + count);
  add('drift', scored(drift));
  add('air', scored(air));
  for (const [name, count] of Object.entries(counts)) add(name, count);
  if (!isHome) return;
  add('races', 1);
  if (place === 1) add('wins', 1);
  if (place <= 3) add('podiums', 1);
  if (mode !== racesAlone) add('online', 1);
  // The clean score starts at its maximum, and each near miss reduces it. Don't count it in eliminations, where a racer
  // who is out early would keep all of it.
  if (mode !== modes.elimination) add('clean', scored(clean));
  const road = track.slice(0, track.lastIndexOf(' ')); // the track's name without the time of day
  if (!account.missions.tracks.includes(road)) account.missions.tracks.push(road);
});

// For test scripts: adds something that the player has done today.
export function addTally(account, name, count) {
  missionsOf(account);
  account.tallies = { ...account.tallies, [name]: (account.tallies?.[name] ?? 0) + count };
}

// ---- missions ----

const missionId = (day, number) => `mission-${day}-${number}`;
const missionsOfDay = (day) => Array.from({ length: missionsADay }, (_, i) => (day * 3 + i) % pool.length).map((number) => ({ number, ...pool[number] }));

function missionsOf(account) {
  const day = dayOf();
  if (account.missions?.day === day) return account.missions;
  for (const number of account.missions?.offered ?? []) delete account.claims[missionId(account.missions.day, number)];
  return (account.missions = { day, before: { ...account.tallies }, tracks: [], offered: [] });
}

export function showMissions(account) {
  const today = missionsOf(account);
  const done = { ...account.tallies };
  for (const name of Object.keys(done)) done[name] -= today.before[name] ?? 0;
  done.tracks = today.tracks.length;
  const missions = missionsOfDay(today.day).map(({ number, of, count, zc, text }) => {
    const trans_id = missionId(today.day, number);
    const progress = Math.min(count, done[of] ?? 0);
    if (progress === count && !today.offered.includes(number)) {
      today.offered.push(number);
      account.claims[trans_id] = { kind: kinds.mission, zc };
    }
    return {
      id: number, mission: text, ut_bonus: zc, c_progress: progress, t_progress: count, p_percent: Math.floor((100 * progress) / count),
      end_time: secondsToMidnight(), btn_status: progress < count ? 1 : account.claims[trans_id] ? 2 : 3, trans_id,
    };
  });
  return { missions, end_time: secondsToMidnight() };
}

// ---- achievements ----

const countCars = ({ cars }) => cars.filter(({ unit_status: own }) => own === status.owned).length; // without cars on loan
const valueOf = (account, what) => (what === 'cars' ? countCars(account) : what === 'league' ? levelOf(bestRatingOf(account)) : (account.tallies?.[what] ?? 0));

function showAchievement(account, { of, title, text, stages }, id) {
  const stageId = (stage) => `achievement-${of}-${stage}`;
  const cur = valueOf(account, of);
  account.achievements ??= {};
  let done = account.achievements[of] ?? 0;
  const isWaiting = () => done > 0 && account.claims[stageId(done - 1)] !== undefined;
  if (!isWaiting() && cur >= stages[done]) {
    account.claims[stageId(done)] = { kind: kinds.achievement, ...stageRewards[done] };
    account.achievements[of] = done += 1;
  }
  const level = isWaiting() ? done - 1 : done;
  const { zc, li } = account.claims[stageId(level)] ?? stageRewards[Math.min(level, stages.length - 1)];
  const max = stages[Math.min(level, stages.length - 1)];
  return {
    id, title, sub_title: text, rewards: [{ t: 'ZC', v: String(zc) }, { t: 'LI', v: String(li) }], level, cur: Math.min(cur, max),
    max, btn_status: isWaiting() ? 1 : 0, trans_id: stageId(level),
  };
}
export const showAchievements = (account) => ({ achievements: achievements.map((one, id) => showAchievement(account, one, id)) });

export const hasRewards = (account) =>
  showMissions(account).missions.some(({ btn_status }) => btn_status === 2) || showAchievements(account).achievements.some(({ btn_status }) => btn_status === 1);
