// Where can be raced: `map` and `track` as the client loads them, the track's number from 0 and its slot from 1.
export const places = [
  { map: 'CITY_NOON', track: '0_1', title: 'DOWNTOWN NOON' },
  { map: 'CITY_EVENING', track: '1_2', title: 'BAYSIDE EVENING' },
  { map: 'DESERT_NOON', track: '0_1', title: 'ROUTE-46 NOON' },
  { map: 'CITY_NOON', track: '2_3', title: 'CONSTRUCTION NOON' },
  { map: 'DESERT_EVENING', track: '1_2', title: 'DEPOT EVENING' },
  { map: 'CITY_EVENING', track: '3_1', title: 'PARK STREET EVENING' },
  { map: 'DESERT_NOON', track: '2_3', title: 'CANYON NOON' },
];
