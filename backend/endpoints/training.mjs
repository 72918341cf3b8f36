// Training races and the story. When a player wins a training race, the next one is on another track.
import fs from 'node:fs';
import { forPlayer, selectedCarOf } from '../accounts.mjs';
import { missions } from '../missions.mjs';
import { missionsDone } from '../race/measured.mjs';
import { raceDriven } from '../driven.mjs';
import { once } from '../once.mjs';
import { places, titleOf, trackOf } from '../places.mjs';
import { earnXp } from '../profile.mjs';
import { earn } from '../purse.mjs';

const names = ['Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana'];
const racers = 5;
const xpOfLevel = 30; // experience points for winning a training race
const lanes = [0, 1, 0, 1, 0, 1];
const motorbikes = [12, 11]; // one per race; never the first vehicle in its lane, because all opponents reach that one at the same time

const policeFrom = 3; // races won; from then on there is one police car per race, far from the start
const vehicleAt = (i, done) => {
  if (i === 3) return motorbikes[done % 2];
  return i === 5 && done >= policeFrom ? 20 + (done % 3) : 1 + ((done + i) % 3);
};

// A story level counts with the most stars that the player has achieved. Each new star pays its own reward. Boss levels
// have one reward, for the third star.
const story = JSON.parse(fs.readFileSync(new URL('../../content/story/story.json', import.meta.url), 'utf8')).data;
const worthOf = (entries, reward) => entries.reduce((sum, { rewardsValues: { m_enums: names, m_values: values } }) => sum + (values[names.indexOf(reward)] ?? 0), 0);

// Returns the player's rank, or undefined if it isn't valid.
function placeIn({ position }) {
  const place = Number(position);
  return Number.isInteger(place) && place >= 1 && place <= racers ? place : undefined;
}

// Returns the title of the track that was driven. The player may have chosen another track than the planned one, for
// example "CITY_2". It is driven at the planned time of day.
function trackIn({ track = '' }, level) {
  const [place, number = ''] = track.split('_');
  const map = `${place}_${level.map.split('_')[1]}`;
  return trackOf(map, number) ? titleOf(map, number) : level.title;
}

function takeStoryResult(form, account) {
  const [chapter, level, star] = [form.chapter - 1, form.level - 1, Number(form.star)];
  const details = story[chapter]?.lvlDetails[level];
  if (!details || ![0, 1, 2, 3].includes(star)) return { response_code: 0, popup_title: 'STORY', msg: 'This level is not available.' };
  const { map, trackID } = details.trackData;
  const track = titleOf(map, String(trackID.slice('TRACK_'.length) - 1));
  const place = placeIn(form); // undefined if the level ended before the finish
  raceDriven(account, { mode: 0, event: 0, track, place, racers, car: place && selectedCarOf(account), wears: false });
  account.story ??= [];
  while (account.story.length <= chapter) account.story.push(story[account.story.length].lvlDetails.map(() => 0));
  const before = account.story[chapter][level];
  if (star <= before) return {};
  account.story[chapter][level] = star;
  const won = details.isBossLvl ? details.starData.slice(0, star === 3 ? 1 : 0) : details.starData.slice(before, star);
  earn(account, 'ZC', worthOf(won, 'ZC'));
  earnXp(account, worthOf(won, 'XP'));
  return {};
}

// The number of training races won. Each win opens the next one.
const levelsWon = ({ trainings }) => trainings?.won ?? 0;

export default {
  'api/get_trainingmode': forPlayer((form, { account }) => {
    if (!account.cars.some((car) => car.unit_id === form.unit_id)) return { response_code: 2, msg: 'You no longer have this car.' };
    const done = levelsWon(account);
    account.trainingWon = false;
    account.trainingCar = form.unit_id; // the player may have selected another car, or may do so before the result arrives
    const { map, track, title } = places[done % places.length];
    return {
      map: `${map}_${track}`,
      map_name: title,
      lap_count: form.ob === '1' ? 1 : 2, // a new player's first race is short
      s_id: done,
      last_selectedcar: form.unit_id,
      traffic_data: lanes.map((l, i) => ({ i: vehicleAt(i, done), l })),
      missions: missions[done % missions.length],
      names: [0, 1, 2, 3].map((i) => names[(done + i) % names.length]),
    };
  }),

  'api/trainingmode_result': forPlayer(once((form, { account }) => {
    if (form.type === '2') return takeStoryResult(form, account);
    if (form.type !== '1') return {};
    const place = placeIn(form);
    if (!place) return { response_code: 0, msg: 'This result could not be saved.' };
    if (account.trainingWon) return {}; // each level can be won only once
    const won = levelsWon(account);
    const track = trackIn(form, places[won % places.length]);
    const done = missionsDone(form.missions, missions[won % missions.length].length).size;
    account.trainingWon = place === 1;
    account.trainings = { driven: (account.trainings?.driven ?? 0) + 1, won: won + account.trainingWon };
    if (account.trainingWon) earnXp(account, xpOfLevel);
    const car = account.cars.find((one) => one.unit_id === account.trainingCar);
    raceDriven(account, { mode: 0, event: 0, track, place, racers, car, counts: { missions: done } });
    return {};
  })),

  'api/get_storymode_progress': forPlayer((form, { account }) => ({
    story_mode: (account.story ?? []).map((data, i) => ({ chapter: i + 1, data })),
  })),
};
