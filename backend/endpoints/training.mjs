// Training races and the story. When a player wins a training race, the next one is on another track.
import fs from 'node:fs';
import { selectedCarOf } from '../accounts.mjs';
import { reportRace } from '../finishedRaces.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { idempotent } from '../idempotent.mjs';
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
  const isValid = Number.isInteger(rank) && rank >= 1 && rank <= racerCount;
  return isValid ? rank : undefined;
}

// ---- training races ----

const opponentNames = ['Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana'];
const xpForWin = 30;

// Returns the number of the player's next training race, from 0. Each win opens the next one.
const nextRaceNumberOf = ({ trainings }) => trainings?.won ?? 0;

// Returns an entry of a list, which starts again after its end.
const entryAt = (list, i) => list[i % list.length];

// ---- the traffic: models 1 to 3 are cars, 11 and 12 motorbikes, and 20 to 22 police cars ----

const cars = [1, 2, 3];
const motorbikes = [12, 11];
const policeCars = [20, 21, 22];
const lanes = [0, 1, 0, 1, 0, 1]; // of the vehicles, in the order in which racers reach them
// There is one motorbike per race. It is never the first vehicle in its lane, because all opponents reach that one at the
// same time.
const motorbikeIndex = 3;
const policeIndex = 5;
const firstRaceWithPolice = 3;

function trafficModelOf(i, raceNumber) {
  if (i === motorbikeIndex) return entryAt(motorbikes, raceNumber);
  if (i === policeIndex && raceNumber >= firstRaceWithPolice) return entryAt(policeCars, raceNumber);
  return entryAt(cars, raceNumber + i);
}

// ---- starting and finishing a training race ----

function startTrainingRace(form, { account }) {
  const { unit_id: carId } = form;
  const isFirstRace = form.ob === '1'; // of a new player
  const hasCar = account.cars.some((car) => car.unit_id === carId);
  if (!hasCar) return { ...errorReply('You no longer have this car.'), response_code: 2 };
  account.trainingWon = false;
  account.trainingCar = carId; // the player may have selected another car, or may do so before the result arrives

  const raceNumber = nextRaceNumberOf(account);
  const { map, track, title } = entryAt(raceTracks, raceNumber);
  return {
    map: `${map}_${track}`,
    map_name: title,
    lap_count: isFirstRace ? 1 : 2,
    s_id: raceNumber,
    last_selectedcar: carId,
    traffic_data: lanes.map((lane, i) => ({ i: trafficModelOf(i, raceNumber), l: lane })),
    missions: entryAt(missionGroups, raceNumber),
    names: [0, 1, 2, 3].map((i) => entryAt(opponentNames, raceNumber + i)),
  };
}

// Returns the title of the track that was driven. The player may have chosen another track than the planned one, for
// example "CITY_2". It is driven at the planned time of day.
function drivenTrackTitle({ track = '' }, plannedTrack) {
  const [place, trackNumber = ''] = track.split('_');
  const timeOfDay = plannedTrack.map.split('_')[1];
  const map = `${place}_${timeOfDay}`;
  const isKnownTrack = findTrackSource(map, trackNumber) !== undefined;
  return isKnownTrack ? trackTitle(map, trackNumber) : plannedTrack.title;
}

function saveTrainingResult(form, account) {
  const rank = rankFrom(form);
  if (!rank) return errorReply('This result could not be saved.');
  if (account.trainingWon) return {}; // each race can be won only once
  const raceNumber = nextRaceNumberOf(account);
  const missions = entryAt(missionGroups, raceNumber);
  const hasWon = rank === 1;
  const { driven = 0, won = 0 } = account.trainings ?? {};
  account.trainings = { driven: driven + 1, won: hasWon ? won + 1 : won };
  account.trainingWon = hasWon;
  if (hasWon) earnXp(account, xpForWin);
  reportRace(account, {
    ...singlePlayer,
    track: drivenTrackTitle(form, entryAt(raceTracks, raceNumber)),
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

// Returns the data of the stars that the player is rewarded for. `stars` and `previousStars` are their numbers.
function rewardedStars({ isBossLvl, starData }, stars, previousStars) {
  if (!isBossLvl) return starData.slice(previousStars, stars);
  return stars === 3 ? [starData[0]] : [];
}

// Returns the sum of the rewards of one kind, "ZC" or "XP".
function sumOfRewards(starData, kind) {
  const rewards = starData.map(({ rewardsValues: { m_enums: kinds, m_values: amounts } }) => amounts[kinds.indexOf(kind)] ?? 0);
  return rewards.reduce((sum, amount) => sum + amount, 0);
}

function saveStoryResult(form, account) {
  const chapter = form.chapter - 1;
  const level = form.level - 1;
  const stars = Number(form.star);
  const levelData = chapters[chapter]?.lvlDetails[level];
  const isValid = levelData !== undefined && [0, 1, 2, 3].includes(stars);
  if (!isValid) return { response_code: 0, popup_title: 'STORY', msg: 'This level is not available.' };
  reportStoryRace(form, account, levelData);

  addMissingChapters(account, chapter);
  const previousStars = account.story[chapter][level];
  if (stars <= previousStars) return {};
  account.story[chapter][level] = stars;
  const newStars = rewardedStars(levelData, stars, previousStars);
  earn(account, 'ZC', sumOfRewards(newStars, 'ZC'));
  earnXp(account, sumOfRewards(newStars, 'XP'));
  return {};
}

function reportStoryRace(form, account, { trackData: { map, trackID } }) {
  const trackNumber = trackID.slice('TRACK_'.length) - 1;
  const rank = rankFrom(form); // undefined if the level ended before the finish
  const car = rank ? selectedCarOf(account) : undefined;
  reportRace(account, { ...singlePlayer, track: trackTitle(map, String(trackNumber)), rank, car, wearsCar: false });
}

// Adds the chapters up to this one to the account, without stars.
function addMissingChapters(account, lastChapter) {
  account.story ??= [];
  for (let chapter = account.story.length; chapter <= lastChapter; chapter += 1) {
    const { lvlDetails: levels } = chapters[chapter];
    account.story.push(levels.map(() => 0));
  }
}

function describeStoryProgress(form, { account }) {
  const { story = [] } = account;
  return { story_mode: story.map((stars, i) => ({ chapter: i + 1, data: stars })) };
}

// ---- results ----

function saveResult(form, { account }) {
  if (form.type === '1') return saveTrainingResult(form, account);
  if (form.type === '2') return saveStoryResult(form, account);
  return {};
}

export default {
  'api/get_trainingmode': forPlayer(startTrainingRace),
  'api/trainingmode_result': forPlayer(idempotent(saveResult)),
  'api/get_storymode_progress': forPlayer(describeStoryProgress),
};
