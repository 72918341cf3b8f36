// Places the ambient sounds along a track, such as birds, the sea or a building site.
//
// The road is divided into stretches of the same length. Each one has a box with the sounds that fit its surroundings. The game plays one
// of them while the player's car is inside. Lengths are metres.
import { add, dot, normalize, scale, sub } from '../../lib/vector.mjs';
import { headingOf, roundToThousandths } from './units.mjs';

const stretchLength = 210; // the sound comes from the middle: if stretches were much longer, it would be too quiet at their ends
const maxDistanceToSea = 70;

// A box contains the line down the middle of its stretch. These lengths are added for the width of the road and for flying cars.
const extraWidth = 25;
const extraHeight = 16;

const soundsByTheme = {
  crowd: ['Conversation1', 'Conversation2', 'Conversation3'],
  sea: ['Beach1', 'Beach2', 'SeaGulls'],
  works: ['Construction1', 'Construction2'],
  park: ['Birds'],
  city: ['CityAmbience1', 'CityAmbience2'],
};

// The theme of a stretch without special surroundings depends on the verge to the left of its middle. Verges that aren't listed
// have no sounds.
const themeByVerge = {
  CITY: { grass: 'park', sand: 'sea', gravel: 'city', pavement: 'city', promenade: 'city', deck: 'city' },
  DESERT: { gravel: 'works', sand: 'park' },
};
const noisyLandmarks = ['crane', 'towerCrane', 'silos', 'fuelStation', 'chimney'];

// Returns the node "Ambience" of a race with one child for each stretch that has sounds.
export function ambienceNode(line, source, sideAt) {
  const stretchCount = Math.round(line.length / stretchLength);
  const startOfStretch = (i) => Math.round((i * line.count) / stretchCount); // index of its first sample
  const children = [];
  for (let i = 0; i < stretchCount; i += 1) {
    const first = startOfStretch(i);
    const last = startOfStretch(i + 1);
    const samples = Array.from({ length: last - first + 1 }, (_, k) => line.sample(first + k));
    const theme = themeOf(line, source, sideAt, samples, Math.round((first + last) / 2));
    if (theme) children.push(soundZoneNode(`Zone_${i}_${theme}`, samples, soundsByTheme[theme]));
  }
  return { name: 'Ambience', children };
}

// Returns the theme of a stretch of the road, or undefined if it has no sounds. `middle` is the index of the sample in its middle.
function themeOf(line, source, sideAt, samples, middle) {
  const { landmarks = [], race: { map } } = source;
  const landmarksHere = landmarks.filter(({ by }) => by && samples.includes(line.sample(line.index(by))));
  if (landmarksHere.some(({ kind }) => kind === 'grandstand')) return 'crowd';

  const isBuildingSite = source.loose?.includes('works') || landmarksHere.some(({ kind }) => noisyLandmarks.includes(kind));
  if (isBuildingSite) return 'works';

  if (map === 'CITY' && isNearWater(source, line.sample(middle).at)) return 'sea';
  return themeByVerge[map][sideAt(middle, 'left').rule.verge];
}

function isNearWater({ water }, [x, , z]) {
  return water.some(([west, south, east, north]) => {
    const distanceX = Math.max(west - x, 0, x - east);
    const distanceZ = Math.max(south - z, 0, z - north);
    return Math.hypot(distanceX, distanceZ) < maxDistanceToSea;
  });
}

// Returns a box that contains a stretch of the road. It is turned so that its z axis leads from one end of the stretch to the other.
function soundZoneNode(name, samples, sounds) {
  const [x, , z] = sub(samples.at(-1).at, samples[0].at);
  const forward = normalize([x, 0, z]);
  const right = [forward[2], 0, -forward[0]];
  const alongRoad = extentOf(samples, forward);
  const acrossRoad = extentOf(samples, right);
  const height = extentOf(samples, [0, 1, 0]);

  const centreOnGround = add(scale(forward, alongRoad.middle), scale(right, acrossRoad.middle));
  const centre = add(centreOnGround, [0, height.middle + 4, 0]);
  const size = [acrossRoad.size + extraWidth, height.size + extraHeight, alongRoad.size];
  return {
    name,
    position: centre.map(roundToThousandths),
    rotation: [0, roundToThousandths(headingOf(forward)), 0],
    components: [
      { type: 'BoxCollider', isTrigger: true, size: size.map(roundToThousandths) },
      { type: 'AmbientSoundManager', sound: sounds },
    ],
  };
}

// Returns how far the samples reach in the direction of an axis.
function extentOf(samples, axis) {
  const values = samples.map(({ at }) => dot(at, axis));
  const lowest = Math.min(...values);
  const highest = Math.max(...values);
  return { middle: (lowest + highest) / 2, size: highest - lowest };
}
