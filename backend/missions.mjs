// Three for each race, alone or against others: by kind what is asked for, as the client's missions tracker reads it, which
// makes the text of these values.
export const missions = [
  [{ speed: { s: 150 } }, { drift: { t: 6, c: 1 } }, { near_miss: { c: 3 } }],
  [{ pos: { r: 3, t: 20, cs: 1 } }, { air_borne: { t: 2, c: 1 } }, { obs: { c: 3, t: 45 } }],
  [{ play: {} }, { speed: { s: 180 } }, { drift: { t: 3, cs: 1, c: 1 } }],
];
