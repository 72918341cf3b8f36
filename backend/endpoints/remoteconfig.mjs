// The client's first request. The reply contains the addresses that it needs for everything else.
import fs from 'node:fs';
import path from 'node:path';

// ---- advertising posters ----

// `cat` is a poster's format and `mat` the number of its picture, see content/builder/generators/advertisements.mjs. The
// boards beside the tracks need the formats in this order, see tracks/adPosters.mjs there.
const boardFormats = [3, 3, 2, 1, 2];
const boardCount = 20;
const picturesPerFormat = 6;

// Returns the posters beside the tracks of a map. `firstPicture` makes the maps differ.
const trackPosters = (firstPicture) =>
  Array.from({ length: boardCount }, (_, i) => {
    const format = boardFormats[i % boardFormats.length];
    const picture = 1 + ((i + firstPicture) % picturesPerFormat);
    return { cat: format, mat: format * 100 + picture };
  });
const posters = { CITY: trackPosters(0), DESERT: trackPosters(2), LS: [{ cat: 3, mat: 304 }] };

const chatPhrases = [
  'Hello!', 'One more race?', 'Join my private race!', 'Good luck!', 'Well driven!', 'That was close!', 'Nice car!', 'Wait for me!', 'Give me five minutes.',
  "I'll get you next time!", 'Thank you!', 'See you later!',
];

// Returns a number that falls whenever a picture has been built anew. Clients then delete the pictures that they have
// stored.
function pictureVersion(contentFolder) {
  const folder = path.join(contentFolder, 'pictures');
  const files = fs.existsSync(folder) ? fs.readdirSync(folder, { recursive: true }) : [];
  const times = files.map((file) => fs.statSync(path.join(folder, file)).mtimeMs);
  const newestTime = Math.max(0, ...times);
  const newestMinute = Math.floor(newestTime / 60_000);
  return -newestMinute;
}

function describeConfiguration(form, { baseUrl, content: contentFolder }) {
  const catalogUrl = `${baseUrl}/content/catalog.json`;
  return {
    api_base_url: `${baseUrl}/api`,
    mp_base_url: baseUrl,
    fl_namespace: '/friends',
    note: 'Tap REGISTER to get a free car!',
    img_cache_expiry: pictureVersion(contentFolder),
    p_url: `${baseUrl}/pages/privacy.html`,
    profile_pic: `${baseUrl}/content/pictures/`,
    decal_url: catalogUrl,
    banner: catalogUrl,
    leaderboard_url: catalogUrl,
    spin_wheel: catalogUrl,
    chat_msgs: chatPhrases,
    send_track_points: 'Y',
    upload_ai_data: 'Y',
    ads: { version: 1, ads: posters },
    flying_obj_ads: { version: 1, blimp: 'Blimp_Kolva', baloon: 'Balloon_Velmo' },
    ADS_SETTINGS: { ENABLE_ADS: true, ADS_DURATION: 180, MAX_ADS: 5, MAX_REWARDED_ADS: 100, MEDIATION: 0 },
  };
}

export default {
  'api/get_remoteconfig': describeConfiguration,
};
