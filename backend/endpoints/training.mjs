// Training races: one session after another, each on the next track.
import fs from 'node:fs';
import { forPlayer, selectedCarOf } from '../accounts.mjs';
import { missions } from '../missions.mjs';
import { raceDriven } from '../driven.mjs';
import { places } from '../places.mjs';

const names = ['Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana'];
const lanes = [0, 1, 0, 1, 0, 1];
const motorbikes = [12, 11]; // one a race, never the first on the lane: all opponents come upon that at once

// A level counts with the best stars so far, and grants what the new ones are worth: the first entry is the third star's.
const story = JSON.parse(fs.readFileSync(new URL('../../content/story/story.json', import.meta.url), 'utf8')).data;
const zcOf = ({ rewardsValues: { m_enums: names, m_values: values } }) => values[names.indexOf('ZC')] ?? 0;

function takeStoryResult(form, account) {
  const [chapter, level, star] = [form.chapter - 1, form.level - 1, Number(form.star)];
  const details = story[chapter]?.lvlDetails[level];
  if (!details || ![0, 1, 2, 3].includes(star)) return { response_code: 0, popup_title: 'STORY', msg: 'There is no such level.' };
  account.story ??= [];
  while (account.story.length <= chapter) account.story.push(story[account.story.length].lvlDetails.map(() => 0));
  const before = account.story[chapter][level];
  if (star <= before) return {};
  account.story[chapter][level] = star;
  const won = details.isBossLvl ? details.starData.slice(0, star === 3 ? 1 : 0) : details.starData.slice(before, star);
  account.balances.zc += won.reduce((sum, entry) => sum + zcOf(entry), 0);
  return {};
}

export default {
  'api/get_trainingmode': forPlayer((form, { account }) => {
    if (!account.cars.some((car) => car.unit_id === form.unit_id)) return { response_code: 2, msg: 'This car is not yours any more.' };
    const done = account.trainingResults?.length ?? 0;
    const { map, track, title } = places[done % places.length];
    return {
      map: `${map}_${track}`,
      map_name: title,
      lap_count: form.ob === '1' ? 1 : 2, // the first race is a short one
      s_id: done,
      last_selectedcar: form.unit_id,
      traffic_data: lanes.map((l, i) => ({ i: i === 3 ? motorbikes[done % 2] : 1 + ((done + i) % 3), l })),
      missions: missions[done % missions.length],
      names: [0, 1, 2, 3].map((i) => names[(done + i) % names.length]),
    };
  }),

  'api/trainingmode_result': forPlayer((form, { account }) => {
    if (form.type === '2') return takeStoryResult(form, account);
    if (form.type !== '1') return {};
    account.trainingResults = [...(account.trainingResults ?? []), Number(form.position)];
    const { title } = places[(account.trainingResults.length - 1) % places.length];
    raceDriven(account, { mode: 0, event: 0, track: title, place: Number(form.position), racers: 5, time: null, car: selectedCarOf(account) });
    return {};
  }),

  'api/get_storymode_progress': forPlayer((form, { account }) => ({
    story_mode: (account.story ?? []).map((data, i) => ({ chapter: i + 1, data })),
  })),
};
