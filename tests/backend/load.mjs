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

const thisFile = fileURLToPath(import.meta.url);
const racersPerRoom = 5;
const roomsPerProcess = 10; // the racers run in several processes, because a single one would be too slow

// Returns the time in units of 10 µs. All processes use the same clock. It starts again at 0 every 100 seconds, because
// positions have no room for larger numbers.
const clock = () => Math.round((performance.timeOrigin + performance.now()) * 100) % 10_000_000;

// Sends the time instead of its ping, and measures how old the positions of opponents are.
class TimedRacer extends Racer {
  isMeasuring = false;
  delays = []; // milliseconds

  ping() {
    return clock();
  }

  on_up(text) {
    if (!this.isMeasuring) return;
    const sentAt = Number(text.split('|')[6]); // the field for the ping
    this.delays.push((clock() - sentAt) / 100);
  }
}

// Runs in a process of its own: races with `count` racers, and sends all delays to the main process.
async function race(backend, firstNumber, count, seconds) {
  const racers = Array.from({ length: count }, (_, i) => new TimedRacer(backend, `Racer ${firstNumber + i}`));
  for (const racer of racers) await (await racer.logIn()).start();
  await Promise.all(racers.map((racer) => racer.until('si', 120)));
  await sleep(5);
  for (const racer of racers) racer.isMeasuring = true;
  await sleep(seconds);
  process.send(racers.flatMap((racer) => racer.delays));
}

// Starts a process that runs `race` with these arguments. Returns the delays.
function raceInProcess(...values) {
  return new Promise((resolve) => {
    const child = fork(thisFile, ['race', ...values]);
    child.on('message', (delays) => {
      resolve(delays);
      child.kill();
    });
  });
}

async function measure(roomCount, seconds) {
  const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-load-'));
  const [backend, server] = await startBackend(dataFolder);
  await post(`${backend}/admin/race`, { bots: 0, wait: 90, intro: 1, laps: 3, map: 'CITY_NOON', track: '0_1' });

  const processes = [];
  for (let firstRoom = 0; firstRoom < roomCount; firstRoom += roomsPerProcess) {
    const rooms = Math.min(roomsPerProcess, roomCount - firstRoom);
    const firstNumber = processes.length * 1000; // gives each racer another name
    processes.push(raceInProcess(backend, firstNumber, racersPerRoom * rooms, seconds));
  }
  const delays = (await Promise.all(processes)).flat().sort((a, b) => a - b);
  server.kill();
  fs.rmSync(dataFolder, { recursive: true, force: true });

  const delayAt = (share) => delays[Math.floor(delays.length * share)].toFixed(2);
  console.log(`${roomCount} rooms, ${Math.round(delays.length / seconds)} positions forwarded per second. ` +
    `Delay in ms: median ${delayAt(0.5)}, 99 % below ${delayAt(0.99)}, maximum ${delayAt(0.999999)}`);
}

const words = process.argv.slice(2);
if (words[0] === 'race') { // started by raceInProcess
  const [, backend, ...numbers] = words;
  await race(backend, ...numbers.map(Number));
} else {
  const [roomCount = 50, seconds = 20] = words;
  await measure(Number(roomCount), Number(seconds));
}
