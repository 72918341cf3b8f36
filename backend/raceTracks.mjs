// The tracks that players race on.
import fs from 'node:fs';
import { trackFiles } from '../content/builder/lib/sources.mjs';

const sourceFolder = new URL('../content/source/tracks/', import.meta.url);
const sources = trackFiles().map((file) => JSON.parse(fs.readFileSync(new URL(file, sourceFolder), 'utf8')));

// Returns the source data of a track, or undefined if there is no such track. `map` is the city or desert at a time of
// day, for example "CITY_NOON". `track` begins with the number of the track on this map, from 0.
export function findTrackSource(map, track) {
  const place = map.split('_')[0];
  const number = Number(track.split('_')[0]) + 1;
  return sources.find(({ race }) => race.map === place && race.number === number);
}

export function trackTitle(map, track) {
  const name = findTrackSource(map, track)?.name ?? '';
  const timeOfDay = map.split('_')[1];
  return `${name} ${timeOfDay}`.toUpperCase();
}

// The tracks in the order in which they are raced: { map, track, title }. `track` is the number of the track on this map,
// from 0, and its slot.
export const raceTracks = [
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
  if (!findTrackSource(map, track)) throw new Error(`backend/raceTracks.mjs: content/source/tracks has no track ${track} of ${map}`);
  return { map, track, title: trackTitle(map, track) };
});
