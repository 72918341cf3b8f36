// Tools for the programs in this folder, which play the game with several clients at the same time. Each client is the real
// game, with its own data folder. All of them use the same local backend.
//
// At its end, each program calls `runModes`. Each program has these options:
//   --out DIR   folder for screenshots and logs; build/play/PROGRAM if not given
//   --built     don't build the game first
import { spawn } from 'node:child_process';
import fs from 'node:fs';
import net from 'node:net';
import os from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const program = path.basename(process.argv[1]);
const callerFolder = process.cwd();
process.chdir(fileURLToPath(new URL('../..', import.meta.url)));

// ---- options ----

const commandLine = process.argv.slice(2); // `takeOption` and `takeSwitch` remove the options. Only the names of modes remain.

// Removes an option and its value from the command line. Returns the value.
export function takeOption(name, defaultValue) {
  const position = commandLine.indexOf(`--${name}`);
  if (position < 0) return defaultValue;
  const [, value] = commandLine.splice(position, 2);
  return value;
}

// Removes an option without a value from the command line. Returns true if the command line contained the option.
function takeSwitch(name) {
  const position = commandLine.indexOf(`--${name}`);
  const isGiven = position >= 0;
  if (isGiven) commandLine.splice(position, 1);
  return isGiven;
}

const givenOutFolder = takeOption('out');
const outFolder = givenOutFolder ? path.resolve(callerFolder, givenOutFolder) : path.resolve('build/play', program);
const isGameBuilt = takeSwitch('built');
// This folder contains a data folder for each player and one for the backend.
const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), `zento-${program}-`));

// ---- time and messages ----

export const sleep = (seconds) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

// Prints the texts. The line begins with the number of seconds since this program was started.
const startedAt = Date.now();
export const printWithTime = (...texts) => console.log(`${Math.round((Date.now() - startedAt) / 1000)} s`.padStart(6), ...texts);

// ---- processes ----

const runningProcesses = new Set();
const writtenLogFiles = new Set(); // the log files that this run has written; log files of earlier runs are replaced

// Starts a program in the background, and saves its output in LOG_NAME.txt. The result is the child process with two more members:
//   text    everything that the program has printed so far
//   ended   a promise that resolves to the exit code, or to the name of the signal that has ended the program
function startProcess(logName, command, ...values) {
  // `detached` makes the program the leader of a process group. `killProcess` can then stop everything that it has started, too.
  const child = spawn(command, values, { detached: true, stdio: ['ignore', 'pipe', 'pipe'] });
  const logFile = path.join(outFolder, `${logName}.txt`);
  if (!writtenLogFiles.has(logFile)) fs.rmSync(logFile, { force: true });
  writtenLogFiles.add(logFile);

  child.text = '';
  for (const stream of [child.stdout, child.stderr])
    stream.on('data', (output) => {
      child.text += output;
      fs.appendFileSync(logFile, output);
    });
  runningProcesses.add(child);
  child.ended = new Promise((resolve) => {
    child.on('close', (code, signal) => {
      runningProcesses.delete(child);
      resolve(code ?? signal);
    });
  });
  return child;
}

// Kills a program that `startProcess` has started, and everything that the program has started.
export async function killProcess(child) {
  try {
    process.kill(-child.pid, 'SIGKILL');
  } catch {} // the process has already ended
  await child.ended;
}

async function killAllAndDeleteData() {
  await Promise.all([...runningProcesses].map((child) => killProcess(child)));
  fs.rmSync(dataFolder, { recursive: true, force: true });
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => killAllAndDeleteData().then(() => process.exit(130)));

// ---- the backend ----

function findFreePort() {
  return new Promise((resolve) => {
    const server = net.createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });
}

export const backend = {
  // Starts the backend. After the backend was killed, this function can start it again with the same ports and data.
  async start() {
    this.ports ??= ['--port', `${await findFreePort()}`, '--race-port', `${await findFreePort()}`];
    this.process = startProcess('backend', 'node', 'backend/server.mjs', ...this.ports, '--data', path.join(dataFolder, 'backend'));
    while (!/http:\S+\s/.test(this.process.text)) {
      if (!runningProcesses.has(this.process)) throw new Error(`the backend does not start: ${this.process.text}`);
      await sleep(0.05);
    }
    this.url = /http:\S+/.exec(this.process.text)[0];
  },

  // Sends a request to an endpoint for tests, and returns the reply. backend/admin.mjs lists the endpoints.
  async callAdmin(endpoint, fields) {
    const reply = await fetch(`${this.url}/admin/${endpoint}`, fields && { method: 'POST', body: new URLSearchParams(fields) });
    if (!reply.ok) throw new Error(`/admin/${endpoint}: ${await reply.text()}`);
    return reply.json();
  },

  // Waits until `condition(room)` returns true for the newest room of the race server.
  async waitForRoom(condition, seconds = 200) {
    for (const end = Date.now() + seconds * 1000; Date.now() < end; await sleep(0.2)) {
      const rooms = await this.callAdmin('rooms');
      const newestRoom = rooms.at(-1);
      if (newestRoom && condition(newestRoom)) return;
    }
    throw new Error(`no race has reached this state: ${condition}`);
  },
};

// The numbers of the server's events (backend/race/events.mjs), for the field `event` of `setUpShortRaces`.
export const eventIds = { quickRace: 1, privateRace: 3, elimination: 5, battle: 6 };

// Makes the races of an event short. Two players race against each other, without computer opponents. `fields` can replace these settings.
export async function setUpShortRaces(fields) {
  // Empty the batteries of all cars, so that players win no blueprint cards. Players would have to turn over the cards after the race.
  await backend.callAdmin('account', { 'car.charge.cur_chrg': 0 });
  await backend.callAdmin('race', { map: 'CITY_NOON', track: '3_1', laps: 1, bots: 0, size: 2, wait: 120, ...fields });
}

// ---- steps of players ----

// A step is a command that `startClient` gives to the game. engine/app/PlayDriver.h describes the commands. If the name of a constant or
// function begins with `step`, it only contains or returns steps. After a screen has opened, a short `sleep` lets its animation end.
// The parameter `shot` is the beginning of the names of screenshots.

export const stepsToLogIn = (name) => `
wait Start/Content/Guest 60
sleep 0.7
click Start/Content/Guest
wait Name/Content/Nickname 20
sleep 0.7
type Name/Content/Nickname ${name}
sleep 0.3
click Name/Content/Submit`;

// Waits for the main menu. After these steps, the computer drives the player's car in all races.
export const stepsToLetComputerDrive = `
wait Race/Start 180
set GameManager isAiControlled true
sleep 1`;

// Opens the game-mode screen. The screen shows the tab that the player used last.
export const stepsToOpenRaceModes = `
click Race/Start
wait Row/Multiplayer 20
sleep 1.5`;

// Enters a multiplayer race. `mode` is the name of the race on the game-mode screen, such as QuickRace.
export const stepsToEnterRace = (mode) => `${stepsToOpenRaceModes}
click ${mode}/Race
wait PowerupSelection 20
sleep 1
click Safe/Race`;

export const stepsToOpenPrivateRaces = `${stepsToOpenRaceModes}
click Row/Private
sleep 1.5`;

// Waits until opponents have been found and the race begins.
export const stepsToWaitForStart = (shot) => `
wait Banner/Searching 60
sleep 1.2
screenshot ${shot}-matchmaking
wait GameHudMultiplayer 200
sleep 1
screenshot ${shot}-start`;

export const stepsToWaitForResult = (shot) => `
wait ResultScreen 300
sleep 3
screenshot ${shot}-result`;

// Returns from the result of a race to the main menu.
export const stepsToReturnToMenu = `
wait Bar/Home 40
sleep 1.5
click Bar/Home
wait Race/Start 60
sleep 1`;

// Waits until `count` clients have reached this meeting point. A program can wait there, too, by calling
// backend.callAdmin('meet', { name: meetingPoint, count }). It then counts as one of the clients.
export const stepToMeet = (meetingPoint, count = 2) => `post /admin/meet name=${meetingPoint} count=${count}`;

// Returns the steps of one player, Ann or Ben. Each phase contains the steps that the two players do at the same time:
//   { Ann: steps, Ben: steps, meetAt: 'found' }
// The next phase begins when both players have reached the meeting point `meetAt`. The last phase needs no meeting point.
export const stepsInPhases = (phases, player) =>
  phases.map((phase) => [phase[player], phase.meetAt ? stepToMeet(phase.meetAt) : []]);

// ---- the clients ----

const displays = new Map(); // player's name -> display

// Returns the number of the player's display, such as ":5". Starts a display if the player doesn't have one yet.
async function getDisplay(name) {
  if (!displays.has(name)) {
    const server = startProcess(`${name}-display`, 'Xvfb', '-displayfd', '1', '-screen', '0', '1280x720x24', '-nolisten', 'tcp', '-noreset');
    while (!/^\d+$/m.test(server.text)) await sleep(0.05);
    displays.set(name, `:${/^\d+$/m.exec(server.text)[0]}`);
  }
  return displays.get(name);
}

// Returns the options as they are written on a command line: { size: '800x450', headless: true } becomes --size 800x450 --headless.
const toCommandLineArguments = (options) =>
  Object.entries(options).flatMap(([name, value]) => (value === true ? [`--${name}`] : [`--${name}`, value]));

// Starts a client that plays these steps and then quits. `steps` is a list of texts and of other lists. Each text contains one or more
// commands. `options` are command-line options of the game, such as { size: '800x450' }.
export async function startClient(name, steps, options = {}) {
  const script = path.join(outFolder, `${name}.script`);
  fs.writeFileSync(script, [steps, 'quit', ''].flat(Infinity).join('\n'));

  const environment = ['SDL_VIDEODRIVER=x11', 'ALSOFT_DRIVERS=null'];
  if (!options.headless) environment.push(`DISPLAY=${await getDisplay(name)}`);
  const defaultOptions = {
    script, out: path.join(outFolder, name), data: path.join(dataFolder, name), backend: backend.url,
    size: '800x450', remember: 'WelcomeScreen=0',
  };
  // If an option is given twice, the game uses the second value. Only for --remember, the game uses both values.
  const gameArguments = [...toCommandLineArguments(defaultOptions), ...toCommandLineArguments(options)];
  return startProcess(name, 'env', ...environment, 'build/release/zento', ...gameArguments);
}

// Returns the steps to log in. If the player has already had a client, returns no steps: the new client uses the same data folder, and is
// still logged in.
export function stepsToLogInIfNew(name) {
  const isNewPlayer = !fs.existsSync(path.join(dataFolder, name));
  return isNewPlayer ? stepsToLogIn(name) : [];
}

// Starts a client for Ann and one for Ben. `stepsAfterLogin(name)` returns what the player does after logging in.
export async function startAnnAndBen(stepsAfterLogin) {
  const clients = {};
  for (const name of ['Ann', 'Ben'])
    clients[name] = await startClient(name, [stepsToLogInIfNew(name), stepsToLetComputerDrive, stepsAfterLogin(name)]);
  return clients;
}

// Waits until all clients have ended, and prints whether they have succeeded. If a client fails, this function stops the other
// clients, and the program ends with an error. `clients` is an object such as { Ann: client, Ben: client }.
export async function checkThatClientsSucceed(clients) {
  const allClients = Object.values(clients);
  const stopAllAfterFailure = (code) => {
    if (code !== 0) allClients.forEach((client) => killProcess(client));
  };
  for (const client of allClients) client.ended.then(stopAllAfterFailure);

  for (const [name, client] of Object.entries(clients)) {
    const code = await client.ended;
    const failures = client.text.split('\n').filter((line) => /^(FAIL|error:)/.test(line));
    printWithTime(name, code === 0 ? 'has succeeded' : `has failed (${code})`, ...failures.map((line) => `\n        ${line}`));
    if (code !== 0) process.exitCode = 1;
  }
}

// ---- the program ----

const modeTimeLimit = 3000; // seconds

// Plays the modes that are given on the command line, one after the other. If no mode is given, plays `defaultModes`. `modes` is an
// object that contains an async function for each mode.
export async function runModes(modes, defaultModes) {
  try {
    const unknownMode = commandLine.find((word) => !Object.hasOwn(modes, word));
    if (unknownMode) throw new Error(`there is no mode ${unknownMode}, but ${Object.keys(modes).join(', ')}`);
    if (!givenOutFolder) fs.rmSync(outFolder, { recursive: true, force: true }); // a folder that the user has chosen may contain other files
    fs.mkdirSync(outFolder, { recursive: true });
    if (!isGameBuilt) await buildGame();
    await backend.start();

    const chosenModes = commandLine.length ? commandLine : defaultModes;
    for (const mode of chosenModes) {
      printWithTime(`== ${mode}`);
      await backend.callAdmin('reset', {});
      const timeout = sleep(modeTimeLimit).then(() => Promise.reject(new Error(`${mode} does not come to an end`)));
      await Promise.race([modes[mode](), timeout]);
    }
  } catch (error) {
    printWithTime(error.message);
    process.exitCode = 1;
  }
  await killAllAndDeleteData();
  process.exit(); // don't wait for anything that is still running
}

async function buildGame() {
  const build = startProcess('build', 'bash', '-c', '. scripts/set-up.sh; set -e; set_up; build release zento');
  if (await build.ended !== 0) throw new Error('the game is not built; see build.txt');
}
