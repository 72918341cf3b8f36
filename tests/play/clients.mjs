// Starts the backend and several real clients for the programs in this folder. Each client has its own display and data
// folder. Screenshots and logs are saved in --out DIR, by default build/play/PROGRAM. With --built, the game isn't built
// first.
import { spawn } from 'node:child_process';
import fs from 'node:fs';
import net from 'node:net';
import os from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const program = path.basename(process.argv[1]);
const from = process.cwd();
process.chdir(fileURLToPath(new URL('../..', import.meta.url)));
const words = process.argv.slice(2);
export const option = (name, otherwise) => (words.includes(`--${name}`) ? words.splice(words.indexOf(`--${name}`), 2)[1] : otherwise);
const given = option('out');
export const out = given ? path.resolve(from, given) : path.resolve('build/play', program);
const isBuilt = words.includes('--built') && words.splice(words.indexOf('--built'), 1);
const data = fs.mkdtempSync(path.join(os.tmpdir(), `zento-${program}-`));
export const sleep = (seconds) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));
const startedAt = Date.now();
export const say = (...texts) => console.log(`${Math.round((Date.now() - startedAt) / 1000)} s`.padStart(6), ...texts);

// ---- processes ----

const running = new Set();
const logs = new Set(); // log files of this run

// Starts a program. Its output is saved in OUT/LOG.txt. It gets its own process group, so that `end` also stops the
// programs that it has started.
function start(log, command, ...values) {
  const child = spawn(command, values, { detached: true, stdio: ['ignore', 'pipe', 'pipe'] });
  const file = path.join(out, `${log}.txt`);
  if (!logs.has(file)) fs.rmSync(file, { force: true });
  logs.add(file);
  child.text = '';
  for (const stream of [child.stdout, child.stderr])
    stream.on('data', (piece) => {
      child.text += piece;
      fs.appendFileSync(file, piece);
    });
  running.add(child);
  child.ended = new Promise((resolve) => {
    child.on('close', (code, signal) => {
      running.delete(child);
      resolve(code ?? signal);
    });
  });
  return child;
}
export async function end(child, signal = 'SIGKILL') {
  try {
    process.kill(-child.pid, signal);
  } catch {} // the process has already ended
  await child.ended;
}
async function endAll() {
  await Promise.all([...running].map((child) => end(child)));
  fs.rmSync(data, { recursive: true, force: true });
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => endAll().then(() => process.exit(130)));

// ---- the backend ----

const freePort = () =>
  new Promise((resolve) => {
    const server = net.createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });

export const backend = {
  async start() {
    this.ports ??= ['--port', `${await freePort()}`, '--race-port', `${await freePort()}`]; // the backend keeps its ports after a restart
    this.process = start('backend', 'node', 'backend/server.mjs', ...this.ports, '--data', path.join(data, 'backend'));
    while (!/http:\S+\s/.test(this.process.text)) {
      if (!running.has(this.process)) throw new Error(`the backend does not start: ${this.process.text}`);
      await sleep(0.05);
    }
    this.url = /http:\S+/.exec(this.process.text)[0];
  },
  async admin(call, fields) {
    const reply = await fetch(`${this.url}/admin/${call}`, fields && { method: 'POST', body: new URLSearchParams(fields) });
    if (!reply.ok) throw new Error(`/admin/${call}: ${await reply.text()}`);
    return reply.json();
  },
  // Waits until the latest room fulfils the condition, and returns it.
  async room(isWanted, seconds = 200) {
    for (const latest = Date.now() + seconds * 1000; Date.now() < latest; await sleep(0.2)) {
      const room = (await this.admin('rooms')).at(-1);
      if (room && isWanted(room)) return room;
    }
    throw new Error(`no race gets as far as ${isWanted}`);
  },
};

// ---- the clients ----

// Script lines that lead from the main menu into a race. The game-mode screen opens with the tab that was used last.
export const openModes = 'click Race/Start\nwait Row/Multiplayer 20\nsleep 1.5';
export const choose = (race) => `${openModes}\nclick ${race}/Race\nwait PowerupSelection 20\nsleep 1\nclick Safe/Race`;
export const openPrivateRace = `${openModes}\nclick Row/Private\nsleep 1.5`;

export const ready = `
wait Race/Start 180
set GameManager isAiControlled true
sleep 1`;

export const logIn = (name) => `
wait Start/Content/Guest 60
sleep 0.7
click Start/Content/Guest
wait Name/Content/Nickname 20
sleep 0.7
type Name/Content/Nickname ${name}
sleep 0.3
click Name/Content/Submit`;

export const toTheGrid = (shot) => `
wait Banner/Searching 60
sleep 1.2
screenshot ${shot}-matchmaking
wait GameHudMultiplayer 200
sleep 1
screenshot ${shot}-start`;

export const toTheResult = (shot) => `
wait ResultScreen 300
sleep 3
screenshot ${shot}-result`;

export const goHome = `
wait Bar/Home 40
sleep 1.5
click Bar/Home
wait Race/Start 60
sleep 1`;

const displays = new Map(); // client's name -> its display
async function displayOf(name) {
  if (!displays.has(name)) {
    const server = start(`${name}-display`, 'Xvfb', '-displayfd', '1', '-screen', '0', '1280x720x24', '-nolisten', 'tcp', '-noreset');
    while (!/^\d+$/m.test(server.text)) await sleep(0.05);
    displays.set(name, `:${/^\d+$/m.exec(server.text)[0]}`);
  }
  return displays.get(name);
}

// Starts a client that plays these script lines, and then quits.
export async function play(name, ...steps) {
  const options = typeof steps[0] === 'object' ? steps.shift() : {}; // options for the game
  const script = path.join(out, `${name}.script`);
  fs.writeFileSync(script, [...steps, 'quit', ''].join('\n'));
  const environment = { ...(!options.headless && { DISPLAY: await displayOf(name) }), SDL_VIDEODRIVER: 'x11', ALSOFT_DRIVERS: 'null' };
  return start(name, 'env', ...Object.entries(environment).map(([key, value]) => `${key}=${value}`), 'build/release/zento',
    '--script', script, '--out', path.join(out, name), '--data', path.join(data, name), '--backend', backend.url, '--size', '800x450',
    '--remember', 'WelcomeScreen=0',
    ...Object.entries(options).flatMap(([key, value]) => (value === true ? [`--${key}`] : [`--${key}`, value])));
}

// Waits until all clients have ended. If one fails, the others are stopped.
export async function finish(clients) {
  const all = Object.values(clients);
  for (const client of all) client.ended.then((code) => code !== 0 && all.forEach((other) => end(other)));
  for (const [name, client] of Object.entries(clients)) {
    const code = await client.ended;
    const failures = client.text.split('\n').filter((line) => /^(FAIL|error:)/.test(line));
    say(name, code === 0 ? 'is home' : `has failed (${code})`, ...failures.map((line) => `\n        ${line}`));
    if (code !== 0) process.exitCode = 1;
  }
}
export const isNew = (name) => !fs.existsSync(path.join(data, name)); // true if the player hasn't logged in yet
export async function everybody(steps) {
  const clients = {};
  for (const [i, name] of ['Ann', 'Ben'].entries()) clients[name] = await play(name, isNew(name) ? logIn(name) : '', ready, ...steps(name, i));
  return clients;
}

// Sets up a short race without computer opponents. The cars aren't charged, so they win no blueprint cards that the
// player would have to turn over.
export async function event(fields) {
  await backend.admin('account', { 'car.charge.cur_chrg': 0 });
  await backend.admin('race', { map: 'CITY_NOON', track: '3_1', laps: 1, bots: 0, size: 2, wait: 120, ...fields });
}

const longest = 3000; // seconds per mode

// Plays the modes given on the command line. Without any, plays the modes in `inCI`.
export async function run(modes, inCI) {
  try {
    const unknown = words.find((word) => !Object.hasOwn(modes, word));
    if (unknown) throw new Error(`there is no mode ${unknown}, but ${Object.keys(modes).join(', ')}`);
    if (!given) fs.rmSync(out, { recursive: true, force: true }); // a folder that the user has chosen may contain other files
    fs.mkdirSync(out, { recursive: true });
    if (!isBuilt && await start('build', 'bash', '-c', '. scripts/set-up.sh; set -e; set_up; build release zento').ended) throw new Error('the game is not built; see build.txt');
    await backend.start();
    for (const mode of words.length ? words : inCI) {
      say(`== ${mode}`);
      await backend.admin('reset', {});
      const tooLong = sleep(longest).then(() => Promise.reject(new Error(`${mode} does not come to an end`)));
      await Promise.race([modes[mode](), tooLong]);
    }
  } catch (error) {
    say(error.message);
    process.exitCode = 1;
  }
  await endAll();
  process.exit(); // don't wait for anything that is still running
}
