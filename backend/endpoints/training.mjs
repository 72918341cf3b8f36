// Training races: one session after another, each on the next track, with the count kept for every device.
import fs from 'node:fs';
import path from 'node:path';

const places = [
  ['CITY_NOON_0_1', 'DOWNTOWN NOON'],
  ['CITY_EVENING_1_2', 'BAYSIDE EVENING'],
  ['DESERT_NOON_0_1', 'ROUTE-46 NOON'],
  ['CITY_NOON_2_3', 'CONSTRUCTION NOON'],
  ['DESERT_EVENING_1_2', 'DEPOT EVENING'],
  ['CITY_EVENING_3_1', 'PARK STREET EVENING'],
  ['DESERT_NOON_2_3', 'CANYON NOON'],
];
const names = ['Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana'];
const lanes = [0, 1, 0, 1, 0, 1];

const fileOf = (data) => path.join(data, 'training.json');
const readAll = (data) => (fs.existsSync(fileOf(data)) ? JSON.parse(fs.readFileSync(fileOf(data), 'utf8')) : {});

export default {
  'api/get_trainingmode': (form, { data }) => {
    const done = readAll(data)[form.device_id ?? '']?.length ?? 0;
    const [map, map_name] = places[done % places.length];
    return {
      map,
      map_name,
      lap_count: 2,
      s_id: done,
      last_selectedcar: form.unit_id ?? '',
      traffic_data: lanes.map((l, i) => ({ i: 1 + (done + i) % 3, l })),
      names: [0, 1, 2, 3].map((i) => names[(done + i) % names.length]),
    };
  },
  'api/trainingmode_result': (form, { data }) => {
    const all = readAll(data);
    const device = form.device_id ?? '';
    all[device] = [...(all[device] ?? []), { type: form.type, position: Number(form.position), at: new Date().toISOString() }];
    fs.writeFileSync(fileOf(data), JSON.stringify(all));
    return {};
  },
};
