// Where can be raced: `map` and `track` as the client loads them, the track's number from 0 and its slot from 1.
export const places = [
  { map: 'CITY_NOON', track: '0_1', title: 'DOWNTOWN NOON' },
  { map: 'CITY_EVENING', track: '1_2', title: 'BAYSIDE EVENING' },
  { map: 'DESERT_NOON', track: '0_1', title: 'ROUTE-46 NOON' },
  { map: 'CITY_NOON', track: '2_3', title: 'CONSTRUCTION NOON' },
  { map: 'DESERT_EVENING', track: '1_2', title: 'DEPOT EVENING' },
  { map: 'CITY_EVENING', track: '3_1', title: 'PARK STREET EVENING' },
  { map: 'DESERT_NOON', track: '2_3', title: 'CANYON NOON' },
  { map: 'CITY_NIGHT', track: '0_2', title: 'DOWNTOWN NIGHT' },
  { map: 'DESERT_NIGHT', track: '1_3', title: 'DEPOT NIGHT' },
  { map: 'CITY_NIGHT', track: '1_1', title: 'BAYSIDE NIGHT' },
  { map: 'CITY_NIGHT', track: '3_2', title: 'PARK STREET NIGHT' },
  { map: 'DESERT_NIGHT', track: '2_1', title: 'CANYON NIGHT' },
  { map: 'CITY_NIGHT', track: '2_1', title: 'CONSTRUCTION NIGHT' },
  { map: 'DESERT_NIGHT', track: '0_3', title: 'ROUTE-46 NIGHT' },
];
