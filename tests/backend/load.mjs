// Measures how long the race server takes to forward positions.
//
//   node tests/backend/load.mjs [ROOMS] [SECONDS]
//
// In each room, five simulated racers send the positions of their cars as often as the game does. Each message contains the
// time at which it was sent. The racer who receives the message calculates the delay from this time.
import { fork } from 'node:child_process';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { post, Racer, sleep } from './racer.mjs';
import { startBackend } from './start.mjs';

const thisFile = fileURLToPath(import.meta.url);
const racersPerRoom = 5;
const roomsPerProcess = 10; // a single process would be too slow to simulate the racers of all rooms

// Returns the current time in units of 10 µs. All processes use the same clock. The time starts again at 0 every 100 seconds,
// because the server accepts at most eight digits for the ping.
const currentTime = () => Math.round((performance.timeOrigin + performance.now()) * 100) % 10_000_000;

// A simulated racer who measures how long the positions of opponents were delayed.
class TimedRacer extends Racer {
  isMeasuring = false;
  delays = []; // milliseconds

  // The server forwards each racer's ping to the opponents. This racer reports the current time instead of the ping, so that the
  // opponents know when the message was sent.
  ping() {
    return currentTime();
  }

  onOpponentMoved(text) {
    if (!this.isMeasuring) return;
    const pingField = 6;
    const sentAt = Number(text.split('|')[pingField]);
    this.delays.push((currentTime() - sentAt) / 100);
  }
}

// Simulates `racerCount` racers, and measures the delays for some seconds. Sends the delays to the main process, in milliseconds.
// `firstNumber` is the number in the name of the first racer.
async function measureDelaysOfRacers(backend, firstNumber, racerCount, seconds) {
  const racers = Array.from({ length: racerCount }, (_, i) => new TimedRacer(backend, `Racer ${firstNumber + i}`));
  for (const racer of racers) {
    await racer.logIn();
    await racer.start();
  }
  const introBegins = 'si';
  await Promise.all(racers.map((racer) => racer.until(introBegins, 120)));
  await sleep(5); // Wait until all racers are driving.
  for (const racer of racers) racer.isMeasuring = true;
  await sleep(seconds);
  process.send(racers.flatMap((racer) => racer.delays));
}

// Starts a process that calls `measureDelaysOfRacers` with these arguments. Returns the delays that the process has measured.
function measureDelaysInNewProcess(...values) {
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
    const firstNumber = measurements.length * 1000; // the processes use different numbers, so that all racers have different names
    measurements.push(measureDelaysInNewProcess(backend, firstNumber, racersPerRoom * roomsOfProcess, seconds));
  }
  const delaysByProcess = await Promise.all(measurements);
  const delays = delaysByProcess.flat().sort((a, b) => a - b);
  server.kill();
  fs.rmSync(dataFolder, { recursive: true, force: true });

  // Returns the delay that is longer than this share of all delays. With a share of 0.5, the result is the median.
  const delayQuantile = (share) => delays[Math.floor(delays.length * share)].toFixed(2);
  console.log(`${roomCount} rooms, ${Math.round(delays.length / seconds)} positions forwarded per second. ` +
    `Delay in ms: median ${delayQuantile(0.5)}, 99 % below ${delayQuantile(0.99)}, maximum ${delayQuantile(0.999999)}`);
}

const [firstArgument, ...otherArguments] = process.argv.slice(2);
if (firstArgument === 'race') { // `measureDelaysInNewProcess` has started this process.
  const [backend, ...numbers] = otherArguments;
  await measureDelaysOfRacers(backend, ...numbers.map(Number));
} else {
  const [roomCount = 50, seconds = 20] = process.argv.slice(2);
  await measureServer(Number(roomCount), Number(seconds));
}
