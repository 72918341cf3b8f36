// Whole races of clients against the real backend, side by side. Run by RaceServerTest.cpp, or: node --test tests/backend/
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, test } from 'node:test';
import { post, Racer, sleep } from './racer.mjs';

const events = { quick: 11, lost: 12, relaunch: 13, hostile: 14, elimination: 15 };
const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-races-'));
const racers = [];
let backend;
let server;

async function startServer(...ports) {
  server = spawn('node', ['backend/server.mjs', ...ports, '--data', data], { stdio: ['ignore', 'pipe', 'inherit'] });
  let text = '';
  for await (const piece of server.stdout) if (/http:\S+\n/.test((text += piece))) break;
  server.stdout.resume();
  backend = /http:\S+/.exec(text)[0];
}
const admin = (call, fields) => post(`${backend}/admin/${call}`, fields);
async function racer(name, event, options) {
  const one = await new Racer(backend, name, { pace: 2, ...options }).logIn();
  racers.push(one);
  if (event) {
    const { events: [{ rd }] } = await one.ask('get_racemodes', { sec: 0 });
    const details = { ...rd, event_id: event, name_space: `/race-${event}`, mode: event === events.elimination ? 5 : 1 };
    one.connect(details, { event_id: event, unit_id: one.car, car_type: 1, mode: details.mode });
  }
  return one;
}

before(async () => {
  await startServer('--port', '0');
  const common = { laps: 1, wait: 20, intro: 1, bots: 0, map: 'CITY_NOON', track: '0_1' };
  for (const [name, event] of Object.entries(events)) await admin('race', { ...common, event, size: name === 'elimination' ? 3 : 2 });
  await admin('race', { event: events.elimination, mode: 5, time: 24 });
  await admin('race', { event: events.quick, size: 3, bots: 1, wait: 3, pace: 2 });
});
after(() => {
  for (const one of racers) one.leave();
  server.kill();
  fs.rmSync(data, { recursive: true, force: true });
});

test('a race with a replay opponent, from the gate to the prize', async () => {
  const ann = await racer('Ann', events.quick);
  const ben = await racer('Ben', events.quick);
  const [{ result, jo }] = await ann.until('fr', 90);
  await ben.until('fr', 5);

  assert.equal(jo, ann.jo);
  assert.deepEqual(result.map(({ r }) => r), ['1', '2', '3']);
  assert.ok(result.every(({ ft }, i) => ft > 20 && (i === 0 || ft >= result[i - 1].ft)), 'all are home, in order');
  const own = result.find((row) => row.jo === ann.jo);
  assert.ok(Math.abs(own.ft - ann.time) < 0.01, 'the time is the client\'s own');
  const { coin_bal, last_session } = await ann.ask('get_dashboarddetails');
  assert.equal(coin_bal.zc_balance, 1000 + own.e_zc);
  assert.equal(last_session, undefined);

  assert.ok(ann.racers.size === 3 && [...ann.racers.values()].filter(({ i_p }) => i_p).length === 1);
  assert.ok(!ann.places.has(ann.jo) && ann.places.size === 2, 'places of the others only');
  assert.ok(!ann.received('rc').some(([one]) => one === ann.jo) && ann.received('rc').length === 2);
  assert.equal(ann.received('sr').length, 0, 'which would start the race again');
});
