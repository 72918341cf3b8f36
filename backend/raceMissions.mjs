// The missions of single-player and multiplayer races. Each race uses one of these groups of three. The client's missions
// tracker defines the format, and creates the text of each mission from these values.
export const missionGroups = [
  [{ speed: { s: 150 } }, { drift: { t: 6, c: 1 } }, { near_miss: { c: 3 } }],
  [{ pos: { r: 3, t: 20, cs: 1 } }, { air_borne: { t: 2, c: 1 } }, { obs: { c: 3, t: 45 } }],
  [{ play: {} }, { speed: { s: 180 } }, { drift: { t: 3, cs: 1, c: 1 } }],
];
