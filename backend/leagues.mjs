// Races against others raise a player's rank rating, and through it the league: each has four levels but the last.
const perLevel = 100;
const highest = 16;
const names = ['ROOKIE', 'STREET', 'PRO', 'MASTER', 'LEGEND'];
const ratingByPlace = [30, 20, 10, 0]; // and below: what is lost
const lost = -10;

export const levelOf = (rating = 0) => Math.min(highest, Math.floor(rating / perLevel));
export const leagueName = (level) => names[Math.floor(level / 4)];

// What a place brings; nobody falls below nothing.
export const ratingFor = (place, isHome, before = 0) => Math.max(-before, isHome ? (ratingByPlace[place - 1] ?? lost) : lost);

const level = (id) => ({ id, d_rr: `${id * perLevel} RR` });

// The tables of the profile's season.
export const leagues = names.map((l_name, i) => ({ l_name, levels: [0, 1, 2, 3].map((k) => i * 4 + k).filter((id) => id <= highest).map(level) }));
export const premiumLeagues = [0, 1, 2, 3].map((i) => ({ levels: [1, 5, 9, 13].slice(i).map(level) }));
