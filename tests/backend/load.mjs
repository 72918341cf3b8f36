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
const currentTime = () => Math.round((performance.timeOrigin + performance.now()) * 100) % 10_000_000;

// Sends the time instead of its ping, and measures how old the positions of opponents are.
class TimedRacer extends Racer {
  isMeasuring = false;
  delays = []; // milliseconds

  ping() {
    return currentTime();
  }

  on_up(text) {
    if (!this.isMeasuring) return;
    const pingField = 6;
    const sentAt = Number(text.split('|')[pingField]);
    this.delays.push((currentTime() - sentAt) / 100);
  }
}

// Runs in a process of its own. Races with `racerCount` racers, measures for this many seconds, and sends all delays to the main process.
async function measureDelaysOfRacers(backend, firstNumber, racerCount, seconds) {
  const racers = Array.from({ length: racerCount }, (_, i) => new TimedRacer(backend, `Racer ${firstNumber + i}`));
  for (const racer of racers) {
    await racer.logIn();
    await racer.start();
  }
  const introBegins = 'si';
  await Promise.all(racers.map((racer) => racer.until(introBegins, 120)));
  await sleep(5); // until all of them drive
  for (const racer of racers) racer.isMeasuring = true;
  await sleep(seconds);
  process.send(racers.flatMap((racer) => racer.delays));
}

// Starts a process that runs `measureDelaysOfRacers` with these arguments. Returns the delays.
function measureInNewProcess(...values) {
  return new Promise((resolve) => {
    const child = fork(thisFile, ['race', ...values]);
    child.on('message', (delays) => {
      resolve(delays);
      child.kill();
    });
  });
}

// Starts a backend, lets racers drive in all rooms, and prints how long positions were delayed.
async function measureServer(roomCount, seconds) {
  const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-load-'));
  const [backend, server] = await startBackend(dataFolder);
  await post(`${backend}/admin/race`, { bots: 0, wait: 90, intro: 1, laps: 3, map: 'CITY_NOON', track: '0_1' });

  const measurements = []; // a promise for the delays of each process
  for (let firstRoom = 0; firstRoom < roomCount; firstRoom += roomsPerProcess) {
    const roomsOfProcess = Math.min(roomsPerProcess, roomCount - firstRoom);
    const firstNumber = measurements.length * 1000; // gives each racer another name
    measurements.push(measureInNewProcess(backend, firstNumber, racersPerRoom * roomsOfProcess, seconds));
  }
  const delaysByProcess = await Promise.all(measurements);
  const delays = delaysByProcess.flat().sort((a, b) => a - b);
  server.kill();
  fs.rmSync(dataFolder, { recursive: true, force: true });

  const delayAt = (share) => delays[Math.floor(delays.length * share)].toFixed(2); // this share of the delays is shorter
  console.log(`${roomCount} rooms, ${Math.round(delays.length / seconds)} positions forwarded per second. ` +
    `Delay in ms: median ${delayAt(0.5)}, 99 % below ${delayAt(0.99)}, maximum ${delayAt(0.999999)}`);
}

const [firstArgument, ...otherArguments] = process.argv.slice(2);
if (firstArgument === 'race') { // started by measureInNewProcess
  const [backend, ...numbers] = otherArguments;
  await measureDelaysOfRacers(backend, ...numbers.map(Number));
} else {
  const [roomCount = 50, seconds = 20] = process.argv.slice(2);
  await measureServer(Number(roomCount), Number(seconds));
}
