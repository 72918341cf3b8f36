// The tracks that are raced, in this order. `map` is the city or desert at a time of day, as the client names it. `track`
// is the number of the track on this map, from 0, and its slot.
import fs from 'node:fs';
import { trackFiles } from '../content/builder/lib/sources.mjs';

const sources = new URL('../content/source/tracks/', import.meta.url);
const tracks = trackFiles().map((file) => JSON.parse(fs.readFileSync(new URL(file, sources), 'utf8')));

// Returns the source data of a track, or undefined if there is no such track.
export const trackOf = (map, track) => tracks.find(({ race }) => race.map === map.split('_')[0] && race.number === Number(track.split('_')[0]) + 1);

export const titleOf = (map, track) => `${trackOf(map, track)?.name ?? ''} ${map.split('_')[1]}`.toUpperCase();

export const places = [
  ['CITY_NOON', '0_1'],
  ['CITY_EVENING', '1_2'],
  ['DESERT_NOON', '0_1'],
  ['CITY_NOON', '2_3'],
  ['DESERT_EVENING', '1_2'],
  ['CITY_EVENING', '3_1'],
  ['DESERT_NOON', '2_3'],
  ['CITY_NIGHT', '0_2'],
  ['DESERT_NIGHT', '1_3'],
  ['CITY_NIGHT', '1_1'],
  ['CITY_NIGHT', '3_2'],
  ['DESERT_NIGHT', '2_1'],
  ['CITY_NIGHT', '2_1'],
  ['DESERT_NIGHT', '0_3'],
  ['DESERT_EVENING', '2_2'],
].map(([map, track]) => {
  if (!trackOf(map, track)) throw new Error(`backend/places.mjs: content/source/tracks has no track ${track} of ${map}`);
  return { map, track, title: titleOf(map, track) };
});
