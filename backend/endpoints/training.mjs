// Training races and the story. When a player wins a training race, the next one is on another track.
import fs from 'node:fs';
import { selectedCarOf } from '../accounts.mjs';
import { reportRace } from '../finishedRaces.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { once } from '../once.mjs';
import { earnXp } from '../profile.mjs';
import { earn } from '../purse.mjs';
import { completedMissionsIn } from '../race/measured.mjs';
import { missionGroups } from '../raceMissions.mjs';
import { findTrackSource, raceTracks, trackTitle } from '../raceTracks.mjs';

const racerCount = 5;
const singlePlayer = { mode: 0, event: 0, racerCount }; // members of the race for `reportRace`

// Returns the player's rank, or undefined if it isn't valid.
function rankFrom({ position }) {
  const rank = Number(position);
  return Number.isInteger(rank) && rank >= 1 && rank <= racerCount ? rank : undefined;
}

// ---- training races ----

const opponentNames = ['Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana'];
const xpForWin = 30;

// The number of training races won. Each win opens the next race.
const racesWon = ({ trainings }) => trainings?.won ?? 0;
const entryOf = (list, i) => list[i % list.length];

// The traffic vehicles of a race, by their lanes
const vehicleLanes = [0, 1, 0, 1, 0, 1];
// There is one motorbike per race. It is never the first vehicle in its lane, because all opponents reach that one at the
// same time.
const motorbikes = [12, 11];
const firstPoliceRace = 3; // from then on there is one police car per race, far from the start
function vehicleModel(i, raceNumber) {
  if (i === 3) return entryOf(motorbikes, raceNumber);
  const isPoliceCar = i === 5 && raceNumber >= firstPoliceRace;
  return isPoliceCar ? 20 + (raceNumber % 3) : 1 + ((raceNumber + i) % 3);
}

function showTrainingRace(form, { account }) {
  if (!account.cars.some((car) => car.unit_id === form.unit_id)) return { ...errorReply('You no longer have this car.'), response_code: 2 };
  const raceNumber = racesWon(account);
  account.trainingWon = false;
  account.trainingCar = form.unit_id; // the player may have selected another car, or may do so before the result arrives
  const { map, track, title } = entryOf(raceTracks, raceNumber);
  return {
    map: `${map}_${track}`,
    map_name: title,
    lap_count: form.ob === '1' ? 1 : 2, // a new player's first race is short
    s_id: raceNumber,
    last_selectedcar: form.unit_id,
    traffic_data: vehicleLanes.map((lane, i) => ({ i: vehicleModel(i, raceNumber), l: lane })),
    missions: entryOf(missionGroups, raceNumber),
    names: [0, 1, 2, 3].map((i) => entryOf(opponentNames, raceNumber + i)),
  };
}

// Returns the title of the track that was driven. The player may have chosen another track than the planned one, for
// example "CITY_2". It is driven at the planned time of day.
function drivenTrackTitle({ track = '' }, plannedTrack) {
  const [place, number = ''] = track.split('_');
  const timeOfDay = plannedTrack.map.split('_')[1];
  const map = `${place}_${timeOfDay}`;
  return findTrackSource(map, number) ? trackTitle(map, number) : plannedTrack.title;
}

function saveTrainingResult(form, account) {
  const rank = rankFrom(form);
  if (!rank) return errorReply('This result could not be saved.');
  if (account.trainingWon) return {}; // each race can be won only once
  const raceNumber = racesWon(account);
  const missions = entryOf(missionGroups, raceNumber);
  const hasWon = rank === 1;
  account.trainingWon = hasWon;
  account.trainings = { driven: (account.trainings?.driven ?? 0) + 1, won: raceNumber + (hasWon ? 1 : 0) };
  if (hasWon) earnXp(account, xpForWin);
  reportRace(account, {
    ...singlePlayer,
    track: drivenTrackTitle(form, entryOf(raceTracks, raceNumber)),
    rank,
    car: account.cars.find((car) => car.unit_id === account.trainingCar),
    counts: { missions: completedMissionsIn(form.missions, missions.length).size },
  });
  return {};
}

// ---- the story ----

// A level counts with the most stars that the player has achieved. Each new star pays its own reward. Boss levels have one
// reward, for the third star. account.story contains a list of stars for each chapter, by level.
const chapters = JSON.parse(fs.readFileSync(new URL('../../content/story/story.json', import.meta.url), 'utf8')).data;

// Returns the sum of a kind of reward, "ZC" or "XP".
function sumOfRewards(stars, kind) {
  const amounts = stars.map(({ rewardsValues: { m_enums: kinds, m_values: values } }) => values[kinds.indexOf(kind)] ?? 0);
  return amounts.reduce((sum, amount) => sum + amount, 0);
}

function saveStoryResult(form, account) {
  const chapter = form.chapter - 1;
  const level = form.level - 1;
  const stars = Number(form.star);
  const details = chapters[chapter]?.lvlDetails[level];
  if (!details || ![0, 1, 2, 3].includes(stars)) return { response_code: 0, popup_title: 'STORY', msg: 'This level is not available.' };
  reportStoryRace(form, account, details);
  addMissingChapters(account, chapter);
  const previousStars = account.story[chapter][level];
  if (stars <= previousStars) return {};
  account.story[chapter][level] = stars;
  const bossReward = details.starData.slice(0, stars === 3 ? 1 : 0);
  const newStars = details.isBossLvl ? bossReward : details.starData.slice(previousStars, stars);
  earn(account, 'ZC', sumOfRewards(newStars, 'ZC'));
  earnXp(account, sumOfRewards(newStars, 'XP'));
  return {};
}

function reportStoryRace(form, account, { trackData: { map, trackID } }) {
  const trackNumber = trackID.slice('TRACK_'.length) - 1;
  const rank = rankFrom(form); // undefined if the level ended before the finish
  const car = rank && selectedCarOf(account);
  reportRace(account, { ...singlePlayer, track: trackTitle(map, String(trackNumber)), rank, car, wearsCar: false });
}

function addMissingChapters(account, chapter) {
  account.story ??= [];
  while (account.story.length <= chapter) account.story.push(chapters[account.story.length].lvlDetails.map(() => 0));
}

export default {
  'api/get_trainingmode': forPlayer(showTrainingRace),

  'api/trainingmode_result': forPlayer(once((form, { account }) => {
    if (form.type === '1') return saveTrainingResult(form, account);
    return form.type === '2' ? saveStoryResult(form, account) : {};
  })),

  'api/get_storymode_progress': forPlayer((form, { account }) => ({
    story_mode: (account.story ?? []).map((stars, i) => ({ chapter: i + 1, data: stars })),
  })),
};
