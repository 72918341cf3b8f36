// The tracks that players race on. To add one, see `listedTracks`.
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

// The tracks of races against other players and of training races, in the order in which they are raced.
//   map, number   as in `race` in the track's source file
//   timeOfDay     NOON, EVENING or NIGHT
//   slot          1 to 3: the variant of the track; they differ in their barriers
const listedTracks = [
  { map: 'CITY', timeOfDay: 'NOON', number: 1, slot: 1 },
  { map: 'CITY', timeOfDay: 'EVENING', number: 2, slot: 2 },
  { map: 'DESERT', timeOfDay: 'NOON', number: 1, slot: 1 },
  { map: 'CITY', timeOfDay: 'NOON', number: 3, slot: 3 },
  { map: 'DESERT', timeOfDay: 'EVENING', number: 2, slot: 2 },
  { map: 'CITY', timeOfDay: 'EVENING', number: 4, slot: 1 },
  { map: 'DESERT', timeOfDay: 'NOON', number: 3, slot: 3 },
  { map: 'CITY', timeOfDay: 'NIGHT', number: 1, slot: 2 },
  { map: 'DESERT', timeOfDay: 'NIGHT', number: 2, slot: 3 },
  { map: 'CITY', timeOfDay: 'NIGHT', number: 2, slot: 1 },
  { map: 'CITY', timeOfDay: 'NIGHT', number: 4, slot: 2 },
  { map: 'DESERT', timeOfDay: 'NIGHT', number: 3, slot: 1 },
  { map: 'CITY', timeOfDay: 'NIGHT', number: 3, slot: 1 },
  { map: 'DESERT', timeOfDay: 'NIGHT', number: 1, slot: 3 },
  { map: 'DESERT', timeOfDay: 'EVENING', number: 3, slot: 2 },
];

// The same tracks as the client names them: { map, track, title }, for example { map: 'CITY_NOON', track: '0_1', ... }.
// `track` is the number of the track on this map, from 0, and its slot.
export const raceTracks = listedTracks.map(({ map: place, timeOfDay, number, slot }) => {
  const map = `${place}_${timeOfDay}`;
  const track = `${number - 1}_${slot}`;
  if (!findTrackSource(map, track)) throw new Error(`backend/raceTracks.mjs: content/source/tracks has no track ${number} of ${place}`);
  return { map, track, title: trackTitle(map, track) };
});
