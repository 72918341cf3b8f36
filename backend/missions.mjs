// Three for each race: by kind what is asked for, as the client's missions tracker reads it.
export const missions = [
  [{ speed: { s: 150 } }, { drift: { t: 6, c: 1 } }, { near_miss: { c: 3 } }],
  [{ pos: { r: 3, t: 20, cs: 1 } }, { air_borne: { t: 2, c: 1 } }, { obs: { c: 2, o: [15, 16], t: 60 } }],
  [{ play: {} }, { speed: { s: 180 } }, { drift: { t: 2, cs: 1, c: 2 } }],
];
