// Measures how long the race server takes to forward positions.
//
//   node tests/backend/load.mjs [ROOMS] [SECONDS]
//
// In each room, five racers send positions as often as the game does. Each position contains the time at which it was
// sent. The measured delay therefore includes the transmission in both directions, the server, and the processes of the
// racers.
import { fork } from 'node:child_process';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { post, Racer, sleep } from './racer.mjs';
import { startBackend } from './start.mjs';

const self = fileURLToPath(import.meta.url);
const roomsOfProcess = 10;
const clock = () => Math.round((performance.timeOrigin + performance.now()) * 100) % 10_000_000; // in units of 10 µs

class TimedRacer extends Racer {
  delays = [];
  ping() {
    return clock();
  }
  on_up(text) {
    if (this.isCounting) this.delays.push((clock() - Number(text.split('|')[6])) / 100);
  }
}

async function race(backend, first, count, seconds) {
  const racers = Array.from({ length: count }, (_, i) => new TimedRacer(backend, `Racer ${first + i}`));
  for (const racer of racers) await (await racer.logIn()).start();
  await Promise.all(racers.map((racer) => racer.until('si', 120)));
  await sleep(5);
  for (const racer of racers) racer.isCounting = true;
  await sleep(seconds);
  process.send(racers.flatMap((racer) => racer.delays));
}

async function measure(rooms, seconds) {
  const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-load-'));
  const [backend, server] = await startBackend(data);
  await post(`${backend}/admin/race`, { bots: 0, wait: 90, intro: 1, laps: 3, map: 'CITY_NOON', track: '0_1' });
  const lists = await Promise.all(
    Array.from({ length: Math.ceil(rooms / roomsOfProcess) }, (_, i) => new Promise((resolve) => {
      const count = 5 * Math.min(roomsOfProcess, rooms - i * roomsOfProcess);
      const child = fork(self, ['race', backend, i * 1000, count, seconds]);
      child.on('message', (delays) => {
        resolve(delays);
        child.kill();
      });
    })),
  );
  server.kill();
  fs.rmSync(data, { recursive: true, force: true });
  const delays = lists.flat().sort((a, b) => a - b);
  const at = (share) => delays[Math.floor(delays.length * share)].toFixed(2);
  console.log(`${rooms} rooms, ${Math.round(delays.length / seconds)} places a second passed on; delay in ms: half ${at(0.5)}, 99 % ${at(0.99)}, longest ${at(0.999999)}`);
}

const [first, ...rest] = process.argv.slice(2);
if (first === 'race') await race(rest[0], ...rest.slice(1).map(Number));
else await measure(Number(first ?? 50), Number(rest[0] ?? 20));
