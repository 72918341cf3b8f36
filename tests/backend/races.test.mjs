// Tests whole races on the real backend. The clients are simulated, and many races run at the same time.
//   node --test tests/backend/races.test.mjs
import assert from 'node:assert/strict';
import { once } from 'node:events';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, describe, it } from 'node:test';
import { post, Racer, sleep } from './racer.mjs';
import { startBackend } from './start.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-races-'));
const racers = []; // all simulated clients; they are disconnected after the last test
let address;
let backend;

// Tests run at the same time, so they use different events. Only players of the same event race against each other.
const events = {
  quick: 11,
  interrupted: 12,
  relaunch: 13,
  hostile: 14,
  elimination: 15,
  battle: 16,
  bots: 17,
  lobby: 18,
  away: 19,
  leaver: 20,
  leftAfterFinish: 21,
  lastFinisher: 22,
  late: 23,
  slow: 24,
  tunnel: 25,
};
const [quickMode, eliminationMode] = [1, 5];
const finished = 13; // status of a client whose player has finished and waits for the result
const privateRaces = 3; // section of the game-mode screen
const joinRoom = 1; // index of "join a room" in the list of private races

const callAdmin = (endpoint, fields) => post(`${address}/admin/${endpoint}`, fields);

// Logs in a simulated client. If `event` is given, the client also joins a race of this event. `options` are passed to the
// constructor of Racer. `options.headers` are sent to the race server.
async function startRacer(name, event, options) {
  const racer = await new Racer(address, name, { pace: 2, ...options }).logIn();
  racers.push(racer);
  if (event) {
    const { events: [{ rd }] } = await racer.ask('get_racemodes', { sec: 0 });
    const mode = event === events.elimination ? eliminationMode : quickMode;
    const details = { ...rd, event_id: event, name_space: `/race-${event}`, mode };
    racer.connect(details, { event_id: event, unit_id: racer.car, car_type: 1, mode, ...options?.headers });
  }
  return racer;
}

// Waits until the condition is true, but not longer than `maxSeconds`.
async function waitUntil(condition, maxSeconds = 60) {
  const interval = 0.02; // seconds
  for (let seconds = 0; seconds < maxSeconds; seconds += interval) {
    if (await condition()) return;
    await sleep(interval);
  }
}
const waitForFinish = (racer) => waitUntil(() => racer.status === finished);

const initialBalance = 1000; // ZC of a new player
const balanceOf = async (racer) => (await racer.ask('get_dashboarddetails')).coin_bal.zc_balance;
const cardCountsOf = async (racer) => Object.values((await racer.ask('get_racemodes', { sec: 0 })).pucount);
const getCar = async (racer) => (await racer.ask('get_garagedetails', { asset_type: 1 })).car_details;
const haveAllFinished = (result) => result.every(({ ft: finishTime }) => finishTime > 20);

describe('races', { concurrency: true }, () => {
  before(async () => {
    [address, backend] = await startBackend(dataFolder);
    // The races begin as soon as all players are there. On a busy machine, the second player may need a minute to log in.
    const common = { size: 2, laps: 1, wait: 120, intro: 1, bots: 0, map: 'CITY_NOON', track: '0_1' };
    for (const event of Object.values(events)) await callAdmin('race', { ...common, event });
    await callAdmin('race', { event: events.elimination, size: 3, mode: eliminationMode, time: 32 });
    await callAdmin('race', { event: events.quick, size: 3, bots: 1, wait: 10, pace: 2 });
    await callAdmin('race', { event: events.bots, size: 5, bots: 4, wait: 3 });
    await callAdmin('race', { mostPing: 60_000 }); // Accept slow connections, because the machine may be busy.
    await callAdmin('race', { event: events.slow, patience: 5 });
    await callAdmin('race', { event: events.tunnel, patience: 0.5 });
    await callAdmin('race', { event: events.leaver, size: 3, bots: 2, wait: 2, pace: 0.5 });
  });
  after(async () => {
    for (const racer of racers) racer.leave();
    backend.kill();
    await once(backend, 'exit'); // The backend may write files until its process has ended.
    fs.rmSync(dataFolder, { recursive: true, force: true });
  });

  it('two players and a bot can finish a race, and their results and rewards agree with their accounts', async () => {
    const ann = await startRacer('Ann', events.quick);
    const ben = await startRacer('Ben', events.quick, { headers: { selected_pu: 'ib|it' } });
    const [{ result, jo: joinOrder }] = await ann.until('fr', 90);
    await ben.until('fr');

    // Check the result.
    assert.equal(joinOrder, ann.jo);
    assert.deepEqual(result.map(({ r: rank }) => rank), ['1', '2', '3']);
    assert.ok(haveAllFinished(result));
    const finishTimes = result.map(({ ft: finishTime }) => finishTime);
    const shortestFirst = [...finishTimes].sort((a, b) => a - b);
    assert.deepEqual(finishTimes, shortestFirst);
    const ownRow = result.find((row) => row.jo === ann.jo);
    assert.ok(Math.abs(ownRow.ft - ann.time) < 0.01, 'the finish time is the one that the client has measured');

    // Check the rewards.
    const { e_car_xp: cardCount, b_p_cards: cards, e_zc: prize, lr: luckRewards } = ownRow;
    assert.ok(cardCount > 0, 'a top-three finish wins blueprint cards');
    assert.equal(cards.length, cardCount);
    const firstRaceBonus = 250; // ZC
    assert.deepEqual(luckRewards[0], { img: 0, value: `${firstRaceBonus} ZC` });
    const { coin_bal, last_session } = await ann.ask('get_dashboarddetails');
    assert.equal(coin_bal.zc_balance, initialBalance + prize + firstRaceBonus);
    assert.equal(last_session, undefined);
    const { achievements } = await ann.ask('get_missions', { mission_type: 1 });
    const progressIn = (title) => achievements.find((achievement) => achievement.title === title).cur;
    assert.deepEqual([progressIn('To the letter'), progressIn('Afterburner')], [1, 7], 'the counts that the client has reported');

    // Check how much the race has worn out the cars.
    const { repair, level } = await getCar(ann);
    assert.ok(repair.b.v > 0);
    assert.equal(ownRow.b_rp, 100 - repair.b.v);
    assert.equal(ownRow.car_c_xp, level.cur_bp);
    assert.equal(ownRow.car_max_xp, level.max_bp);
    const { repair: protectedCar } = await getCar(ben);
    assert.deepEqual([protectedCar.b.v, protectedCar.t.v], [0, 0], 'the cards protect the body and the tyres');

    // Check the messages that Ann has received during the race.
    const ownRecords = [...ann.racers.values()].filter(({ i_p: isPlayer }) => isPlayer);
    assert.equal(ann.racers.size, 3);
    assert.equal(ownRecords.length, 1);
    const opponents = [...ann.racers.keys()].filter((joinOrderOfRacer) => joinOrderOfRacer !== ann.jo).sort();
    assert.deepEqual([...ann.places.keys()].sort(), opponents, 'a client receives only the positions of its opponents');
    const reportedFinishers = ann.received('rc').map(([finisher]) => finisher);
    assert.deepEqual(reportedFinishers.sort(), opponents);
    assert.equal(ann.received('sr').length, 0, 'this message would start the race again');
  });

  // ---- lost connections ----

  it('a player can finish a race although the connection breaks in each of its phases', async () => {
    const messages = ['rg', 'mf', 'cl', 'si', 'ic', 'up', 'rc'];
    for (const cutAt of messages) await callAdmin('lines', { player: 'Cut', cutAt });
    const ann = await startRacer('Cut', events.interrupted);
    const ben = await startRacer('Whole', events.interrupted);

    await ann.until('fr', 90);
    const [{ result }] = await ben.until('fr');

    assert.equal(result.length, 2);
    assert.ok(haveAllFinished(result));
    const reconnections = ann.received('ur').length;
    // On a busy machine, two messages in a row may break the same connection.
    assert.ok(reconnections >= messages.length / 2, `reconnected ${reconnections} times`);
    assert.ok(ben.received('or').length >= 3, 'the opponent is notified when the player returns');
    assert.equal(ben.received('rc').length, 1);
  });

  it('a player whose game was closed during a race can continue it where their car was', async () => {
    const ann = await startRacer('Killed', events.relaunch);
    const ben = await startRacer('Waits', events.relaunch);
    await ann.until('osr', 40);
    const chargePickup = 20;
    assert.equal(await ann.socket.emitWithAck('pu', 'Charge', chargePickup, 0), chargePickup);
    const secondsDriven = 6;
    await sleep(secondsDriven);
    ann.kill();
    await ben.until('od');

    const restarted = await startRacer('Killed');
    restarted.distance = ann.distance;
    // Cut the connection before the client receives the data of the race.
    for (const fault of [{ delay: 50 }, { cutAt: 'gr' }]) await callAdmin('lines', { player: 'Killed', ...fault });
    await restarted.resume();

    // Check the state of the race that the restarted client has received.
    const [raceTime, secondsLeft, , data] = await restarted.until('sr');
    const secondsOnClock = raceTime - secondsLeft;
    const secondsSinceStart = (performance.now() - ann.startedAt) / 1000;
    assert.ok(secondsOnClock >= secondsDriven && secondsOnClock < secondsSinceStart + 1, 'the race clock has continued');
    const [joinOrder, positionText] = data.p.split('|');
    const position = positionText.split(',').map(Number); // metres
    const lastPosition = ben.places.get(ann.jo).split('|')[1].split(',').map((millimetres) => millimetres / 1000);
    assert.equal(Number(joinOrder), ann.jo);
    const isAtLastPosition = position.every((metres, axis) => Math.abs(metres - lastPosition[axis]) < 0.01);
    assert.ok(isAtLastPosition, 'the car is where the opponent last saw it');
    // The server waits only 0.7 seconds for the positions of the traffic. Ask again if the opponent was too slow.
    for (let tries = 0; !restarted.loaded.tfd.pos && tries < 5; tries += 1) {
      restarted.loaded = JSON.parse(await restarted.socket.emitWithAck('cl', true));
    }
    assert.equal(restarted.loaded.tfd.pos.length, 1, 'the positions of the traffic come from the opponent');

    // Finish the race.
    await ben.until('or');
    const [{ result }] = await restarted.until('fr', 60);
    assert.ok(haveAllFinished(result));
    assert.equal((await getCar(restarted)).charge.cur_chrg, 5, 'the charge from the track replaces the one that the race has used');
    assert.equal((await restarted.ask('get_dashboarddetails')).last_session, undefined);

    // If the game is closed again before the player has seen the result, they can return for it.
    restarted.kill();
    await sleep(10.5);
    const restartedAgain = await startRacer('Killed');
    await restartedAgain.resume();
    await restartedAgain.until('fr');
  });

  it('a player who returns after an opponent has finished cannot begin the race, and gets their cards back', async () => {
    const ann = await startRacer('Home', events.late, { pace: 3 });
    const ben = await startRacer('Late', events.late, { intro: 60, headers: { selected_pu: 'nt|us' } });
    await ben.until('si', 40);
    ben.kill();

    const restarted = await startRacer('Late');
    restarted.onWholeRaceReceived = async (data) => {
      await waitForFinish(ann);
      Racer.prototype.onWholeRaceReceived.call(restarted, data);
    };
    await restarted.resume();

    assert.deepEqual(await restarted.until('cc', 60), ['This race is over.']);
    assert.deepEqual(await cardCountsOf(restarted), [3, 3, 3, 3, 3]);
  });

  it('a race continues while the last racer has reconnected and loads it again', async () => {
    const ann = await startRacer('Fast', events.slow, { pace: 3 });
    const ben = await startRacer('Loads', events.slow, { pace: 1 });
    await waitForFinish(ann);
    ben.kill();

    const restarted = await startRacer('Loads', undefined, { pace: 3 });
    restarted.onWholeRaceReceived = async (data) => {
      await sleep(7); // The server only waits 5 seconds for a disconnected racer.
      Racer.prototype.onWholeRaceReceived.call(restarted, data);
    };
    await restarted.resume();

    const [{ result }] = await restarted.until('fr', 90);
    assert.ok(haveAllFinished(result));
  });

  it('a race continues while the only remaining racer is disconnected', async () => {
    const ann = await startRacer('Gives up', events.tunnel);
    const ben = await startRacer('Tunnel', events.tunnel);
    await Promise.all([ann, ben].map((racer) => racer.until('osr', 40)));
    ann.leave();
    await ben.until('od');
    ben.kill();
    await sleep(1.5);

    const restarted = await (await startRacer('Tunnel')).resume();

    await restarted.until('sr'); // The server sends this message only while the race is running.
  });

  it('a player who returns is informed about hits, and the opponent sees their car again', async () => {
    await callAdmin('account', { 'car.wp_id': 2 }); // rockets for all guests
    const ann = await startRacer('Stays', events.away);
    const ben = await startRacer('Away', events.away, { intro: 1 });
    const seesBen = async () => {
      ann.places.delete(ben.jo);
      await waitUntil(() => ann.places.has(ben.jo), 5);
      return ann.places.has(ben.jo);
    };

    // Ben's countdown ends while his connection transmits no messages.
    await ben.until('si', 40);
    await callAdmin('lines', { player: 'Away', silence: 2 });
    await ben.until('ur');
    assert.ok(await seesBen(), 'the car moves');

    // Ann hits Ben while his connection transmits no messages.
    clearInterval(ben.timer);
    await callAdmin('lines', { player: 'Away', silence: 2 });
    await ann.socket.emitWithAck('weapon_emit', 'shot');
    ann.socket.emit('weapon_impact', ben.id);
    await ben.until('ur', 10, 2);
    await ben.until('weapon_impact', 10, 2 + 2); // Each time Ben reconnects, the server sends the health of both racers.
    const latestHealths = ben.received('weapon_impact').slice(-2);
    const ownHealth = latestHealths.find(([joinOrder]) => joinOrder === ben.jo);
    assert.deepEqual(ownHealth, [ben.jo, 75]);
    assert.ok(await seesBen(), 'the car stands still');
  });

  // ---- leaving ----

  it('a player who leaves after the finish keeps the rewards of the race', async () => {
    const ann = await startRacer('Leaver', events.leaver, { pace: 3 });
    await waitForFinish(ann);

    await ann.socket.emitWithAck('qt', 1);

    const [firstPrize, firstRaceBonus] = [300, 250]; // ZC
    const { coin_bal, last_session } = await ann.ask('get_dashboarddetails');
    assert.equal(coin_bal.zc_balance, initialBalance + firstPrize + firstRaceBonus);
    assert.equal(last_session, undefined);
  });

  it('the last finisher gets the result instead of leaving, and players who left can ask if the race is still running', async () => {
    const ann = await startRacer('Quick', events.lastFinisher, { pace: 3 });
    const ben = await startRacer('Next', events.lastFinisher, { pace: 2 });
    const isRaceRunning = async () => (await ann.ask('get_currentut')).left_race;

    await waitForFinish(ann);
    await ann.socket.emitWithAck('qt', 1);
    assert.equal(await isRaceRunning(), 1);

    await waitForFinish(ben);
    await ben.socket.emitWithAck('qt', 1);
    assert.equal(ben.received('fr').length, 1);
    assert.equal(await isRaceRunning(), 0);
  });

  it('a player who returns still sees an opponent who has finished and left in the table, but not their car', async () => {
    const ann = await startRacer('Early', events.leftAfterFinish, { pace: 3 });
    const ben = await startRacer('Slow', events.leftAfterFinish, { pace: 0.3 });
    await ben.until('rc', 60);
    await ann.socket.emitWithAck('qt', 1);
    ben.kill();

    const restarted = await (await startRacer('Slow')).resume();
    await restarted.until('sr');

    assert.ok(restarted.racers.get(ann.jo)?.rc_t > 0);
    assert.deepEqual(restarted.received('od')[0], [ann.jo, 1]);
  });

  it('a player whose game was closed in the lobby can join another race at once', async () => {
    const ann = await startRacer('Restless', events.lobby);
    await ann.until('rg');
    ann.kill();

    const restarted = await startRacer('Restless', events.lobby);
    await startRacer('Patient', events.lobby);

    await restarted.until('mf');
  });

  // ---- invalid messages ----

  it('invalid messages neither reach the opponents nor finish the race, and only logged-in players can connect', async () => {
    const ann = await startRacer('Honest', events.hostile);
    const eve = await startRacer('Eve', events.hostile);
    await eve.until('si', 40);
    await sleep(1);
    const messageCount = ann.log.length;

    const { socket } = eve;
    const eveState = `${eve.jo}|3805,3400,-53922|0,359926,0|0|4|2|20|1|1|5000.5`;
    const invalidStates = [
      '',
      'x',
      null,
      { toString: 1 },
      'y'.repeat(5000),
      `${eve.jo}|`,
      `${eve.jo}|1,2`,
      eveState.replace(/^\d+/, ann.jo), // Eve sends a position for Ann's car.
      eveState.replace('3805', '99999999'), // The position is outside of the map.
      eveState.replace('|4|', '|4000|'), // The car is too fast.
    ];
    const onReply = () => {};
    const invalidMessages = [
      ...invalidStates.map((state) => ['up', state]),
      ['upe', eveState, 1], // This message is only allowed in elimination races.
      ['rc', -5, 0, 0, 0, ''], // The finish time is negative.
      ['rc', 1, 0, 0, 0, '', onReply], // Nobody can finish after one second.
      ['lc', 3, 1, onReply], // Eve begins lap 3, but the race has only one lap.
      ['error', 'x'],
      ['constructor', 1],
      ['cl'], // This message needs a value and a function for the reply, but has neither.
      ['mf', 'OTHERS', onReply], // The code belongs to another room.
    ];
    for (let i = 0; i < 20; i += 1) {
      for (const message of invalidMessages) socket.emit(...message);
      await sleep(0.05);
    }
    socket.emit('ms', 'z'.repeat(200_000), () => {}); // the message is too long, so the server closes the connection
    await eve.until('ur');

    const expectedMessages = ['od', 'or', 'osr', 'tfd']; // These messages are about lost connections, starts and traffic.
    const messagesSince = ann.log.slice(messageCount).map(([event]) => event);
    const otherMessages = messagesSince.filter((event) => !expectedMessages.includes(event));
    assert.deepEqual(otherMessages, []);
    const [{ result }] = await ann.until('fr', 90);
    assert.equal(result.length, 2);
    assert.ok(haveAllFinished(result), 'racers can only finish by driving');

    const stranger = new Racer(address, 'Nobody');
    racers.push(stranger);
    stranger.connect(ann.details, { event_id: 1 });
    const [refusal] = await stranger.until('error');
    assert.equal(refusal.message, 'Authentication');
  });

  // ---- other modes ----

  it('an elimination removes the racer in last place each time, and the winner is first in the result', async () => {
    const [first, second, third] = await Promise.all([
      startRacer('First', events.elimination, { pace: 2 }),
      startRacer('Second', events.elimination, { pace: 1.6 }),
      startRacer('Third', events.elimination, { pace: 0.6 }),
    ]);
    await second.until('osr', 40);
    await callAdmin('lines', { cut: 1, player: 'Second' });

    const [{ result }] = await first.until('fr', 70);

    assert.deepEqual(result.map(({ n: name }) => name), ['First', 'Second', 'Third']);
    for (const racer of [first, second, third]) assert.equal(racer.received('erc').length, 1, `${racer.name} gets the outcome once`);
    const eliminated = first.received('rc').map(([joinOrder]) => joinOrder);
    assert.deepEqual(eliminated, [third.jo, second.jo]);
    const [[ranking]] = first.received('erc');
    assert.deepEqual(ranking.map(({ jo }) => jo), [first.jo, second.jo, third.jo]);
    assert.ok(first.distances[second.jo] > 1000);

    // The server announces each of the two eliminations once. The racer `second` has reconnected, and gets one announcement again.
    assert.equal(first.received('set').length, 2);
    assert.equal(second.received('set').length, 2 + 1);
  });

  it('the server counts ammunition, hits and pickups, so that nobody gets more than there is', async () => {
    await callAdmin('account', { 'car.wp_id': 2 }); // rockets for all guests
    const [ann, ben] = [await startRacer('Armed', events.battle), await startRacer('Target', events.battle)];
    await Promise.all([ann, ben].map((racer) => racer.until('si', 40)));
    await ben.until('osr');
    const ask = (racer, ...message) => racer.socket.emitWithAck(...message);
    assert.deepEqual(ann.loaded.hl, { c_h: [100, 100], m_h: 100 });

    // Ann has 24 rockets. She tries to shoot 25 times, and the last attempt has no effect.
    const rocketCount = 24;
    for (let attempt = 1; attempt <= rocketCount + 1; attempt += 1) {
      const { avl_ammo: reserve, b_inmag: loaded } = JSON.parse(await ask(ann, 'weapon_emit', `shot ${attempt}`));
      const rocketsLeft = Math.max(0, rocketCount - attempt);
      assert.deepEqual({ reserve, loaded }, { reserve: rocketsLeft, loaded: rocketsLeft > 0 ? 1 : 0 }, `attempt ${attempt}`);
    }
    await ben.until('weapon_fired', 5, rocketCount);
    const expectedShots = Array.from({ length: rocketCount }, (_, i) => [ann.jo, `shot ${i + 1}`]);
    assert.deepEqual(ben.received('weapon_fired').map(([joinOrder, shot]) => [joinOrder, shot]), expectedShots);

    // The fourth hit destroys Ben's car. The fifth hit has no effect, because a car is protected for a while after it was
    // destroyed. Ben reports a hit, too, but the server ignores it because he hasn't fired.
    for (let i = 0; i < 5; i += 1) ann.socket.emit('weapon_impact', ben.id);
    ben.socket.emit('weapon_impact', ann.id);
    assert.deepEqual(await ben.until('respawn'), [ben.jo, 100]);
    for (const racer of [ben, ann]) await ask(racer, 'lt', 1); // When the server replies, all earlier messages have arrived.
    assert.deepEqual(ann.received('weapon_impact'), [75, 50, 25, 0].map((health) => [ben.jo, health]));

    const notTaken = -1;
    const pickups = [
      { pickup: ['Bomb', 11, 1], reply: 11 },
      { pickup: ['Bomb', 11, 1], reply: notTaken },
      { pickup: ['ZC', 40, 0], reply: 40 },
      { pickup: ['ZC', 40, 0], reply: notTaken },
      { pickup: ['ZC', 40, 7], reply: notTaken }, // Slot 7 doesn't exist.
      { pickup: ['Box', 31, 0], reply: notTaken }, // Ann needs the key to open the box.
      { pickup: ['Key', 30, 0], reply: 30 },
      { pickup: ['Box', 31, 0], reply: 31 },
      { pickup: ['Boost', 2, 2], reply: 2 },
      { pickup: ['Boost', 2, 2], reply: 2 }, // A boost pad can be used several times.
      { pickup: ['__proto__', 1, 0], reply: notTaken },
    ];
    const replies = [];
    for (const { pickup } of pickups) replies.push(await ask(ann, 'pu', ...pickup));
    assert.deepEqual(replies, pickups.map(({ reply }) => reply));
    assert.equal(await ask(ben, 'pu', 'Key', 30, 0), notTaken, 'there is one key for all racers');
    assert.equal(await ask(ben, 'pu', 'ZC', 40, 0), 40, 'there are coins for each racer');
    assert.deepEqual(ben.received('pu').slice(0, 2), [[ann.jo, 11, 'Bomb', 1], [ann.jo, 40, 'ZC', 0]]);
  });

  it('four bots start and drive on, even if the player sends no distance or an invalid one', async () => {
    const ann = await startRacer('Alone', events.bots);
    await ann.until('osr', 40, 4);

    const stateWithoutDistance = `${ann.jo}|3805,3400,-53922|0,359926,0|0|4|2|20|1|1`;
    for (const state of [stateWithoutDistance, `${stateWithoutDistance}|.`]) ann.socket.emit('up', state);

    const distances = () => [...ann.places.values()].map((record) => Number(record.split('|').at(-1)) / 1000);
    const areDriving = () => distances().length === 4 && distances().every((distance) => distance > 15);
    await waitUntil(areDriving, 20);
    assert.ok(areDriving(), `the bots have driven ${distances()} m`);
  });

  // ---- logins ----

  it('the connections of a player are closed when they log in on another device or delete their account', async () => {
    const oldDevice = await startRacer('Old');
    const friends = await oldDevice.meetFriends();
    await oldDevice.start({ section: privateRaces, headers: { action: 'create', m_p: 2 } });
    await oldDevice.until('pr');
    await callAdmin('account', { name: 'Old', device: 'new' });
    await oldDevice.until('cc');
    await friends.until('register');
    await waitUntil(() => !oldDevice.friends.connected && !oldDevice.socket.connected, 10);
    assert.deepEqual([oldDevice.friends.connected, oldDevice.socket.connected], [false, false]);

    const deleted = await startRacer('Gone', events.hostile);
    await deleted.until('rg');
    await deleted.ask('account_delete_confirm');
    await deleted.until('cc');
    assert.equal((await deleted.ask('get_dashboarddetails')).status, 'UA');

    const form = new FormData();
    form.set('device_id', new Blob(['x'.repeat(5000)]), 'id'); // The field contains a file instead of a text.
    assert.equal((await fetch(`${address}/api/play_as_guest`, { method: 'POST', body: form })).status, 400);
  });

  it('clients are told when their race was lost with the server, and find another lobby after a restart', async () => {
    // The backend uses this port, and its race server uses the next one. Each run of the tests gets different ports. They are
    // below 32768, because the system may give higher ports to other programs while the backend restarts.
    const port = 20_000 + (process.pid % 6000) * 2;
    const start = () => startBackend(`${dataFolder}/other`, port);
    let [otherAddress, otherBackend] = await start();
    const stop = async () => {
      const wasRunning = otherBackend.kill();
      if (wasRunning) await once(otherBackend, 'exit');
    };
    const restart = async () => {
      await stop();
      [otherAddress, otherBackend] = await start();
    };

    try {
      const ann = await new Racer(otherAddress, 'Ann').logIn();
      racers.push(ann);
      await ann.start();
      await ann.until('mt');
      await restart();
      await ann.until('si', 40); // The restart has closed Ann's lobby. Her client has found another lobby, and the race begins.
      await restart();
      assert.equal((await ann.until('cc'))[0], 'This race is over.');
    } finally {
      await stop();
    }
  });

  // ---- private races ----

  it('bets and cards are returned to a player who leaves before the race has begun', async () => {
    const host = await startRacer('Rich', undefined, { intro: 20 });
    const guest = await startRacer('Richer', undefined, { intro: 20 });
    const bet = { b_amt: 100, b_cur: 'ZC' };
    await host.start({ section: privateRaces, headers: { action: 'create', m_p: 2, ...bet, selected_pu: 'nt|us' } });
    const [code] = await host.until('pr');
    await guest.start({ section: privateRaces, place: joinRoom, headers: { action: 'join', roomid: code, ...bet } });
    await guest.until('mf');
    const balanceAfterBet = initialBalance - bet.b_amt;
    assert.equal(await balanceOf(host), balanceAfterBet);
    assert.equal(await balanceOf(guest), balanceAfterBet);
    assert.deepEqual(await cardCountsOf(host), [3, 3, 2, 2, 3], 'two cards are in use');

    // The host leaves the room.
    host.leave();
    await waitUntil(async () => (await balanceOf(host)) >= initialBalance, 10);
    assert.equal(await balanceOf(host), initialBalance);
    assert.equal(await balanceOf(guest), balanceAfterBet);
    assert.deepEqual(await cardCountsOf(host), [3, 3, 3, 3, 3]);

    // The guest gets the bet back by entering another room, and can then use all of it again.
    guest.kill();
    const restarted = await startRacer('Richer');
    const highestBet = { b_amt: initialBalance, b_cur: 'ZC' };
    await restarted.start({ section: privateRaces, headers: { action: 'create', m_p: 2, ...highestBet } });
    await restarted.until('pr');
    assert.equal(await balanceOf(host), initialBalance);
    assert.equal(await balanceOf(restarted), initialBalance);
  });

  it('players can join a private room with its code if they agree to the bet, and it gets a new host when the host leaves', async () => {
    const join = (racer, headers) => racer.start({ section: privateRaces, place: joinRoom, headers: { action: 'join', ...headers } });
    const bet = { b_amt: 100, b_cur: 'ZC' };
    const host = await startRacer('Host');
    await host.start({ section: privateRaces, headers: { action: 'create', m_p: 3, ...bet, pu: 'true' } });
    const [code] = await host.until('pr');

    // Players need the code, and have to agree to the bet.
    const stranger = await join(await startRacer('Stranger'), { roomid: 'NOROOM' });
    await stranger.until('re');
    stranger.leave();
    for (const agreedBet of [{}, { ...bet, b_amt: 50 }]) {
      const player = await join(await startRacer('Unasked'), { roomid: code, ...agreedBet });
      assert.deepEqual(await player.until('error'), [{ message: 'Bet', data: '100 ZC' }]);
      player.leave();
    }
    const guest = await join(await startRacer('Guest'), { roomid: code.toLowerCase(), ...bet });
    assert.deepEqual((await guest.until('mt'))[0].n, ['Host', 'Guest']);

    // The guest becomes the host when the host loses the connection.
    host.kill();
    const [{ n: names }, newHostId] = await guest.until('hst_chned');
    assert.deepEqual([names, newHostId], [['Guest'], guest.id]);
    const hostsFriends = await host.meetFriends();
    await guest.meetFriends();
    const [{ user_id: guestNumber }] = (await hostsFriends.ask('search', 0, 'Guest')).data;
    const invite = () => hostsFriends.ask('invite', guestNumber, code, 60);
    assert.equal(await invite(), false, 'the former host is not in the room');
    await join(host, { roomid: code, ...bet });
    await guest.until('mt', 10, guest.received('mt').length + 1);
    assert.equal(await invite(), true, 'the former host can invite players again, because their screen still offers it');

    // The former host leaves. The other players still find a race.
    host.leave();
    for (const name of ['Guest 2', 'Guest 3']) await join(await startRacer(name), { roomid: code, ...bet });
    await guest.until('mf');
    assert.equal((await host.ask('get_dashboarddetails')).last_session, undefined);
    const latePlayer = await join(await startRacer('Too late'), { roomid: code });
    assert.deepEqual(await latePlayer.until('re'), ['The race has started without you.']);

    await host.start({ section: privateRaces, headers: { action: 'create', m_p: 3 } });
    assert.deepEqual(await host.until('pr', 30, 2), [code], "the host's next room has the same code, because friends may have it");
  });

  it('friends can write to each other and invite each other to a private race, but not players who have blocked them', async () => {
    const relations = { requestSent: 1, requestReceived: 2, friend: 3, invitation: 4, invitationOver: 8 };
    const players = await Promise.all(['Fay', 'Gil', 'Hal'].map((name) => startRacer(name)));
    const [fay, gil, hal] = await Promise.all(players.map((player) => player.meetFriends()));
    const [fayRacer, gilRacer] = players;
    // The friends server returns its lists in pages. The following functions return the first page.
    const firstPage = async (player, list, ...values) => (await player.ask(list, ...values, 0)).data;
    const notificationsOf = (player) => firstPage(player, 'notifications');
    const chatOf = (player, friendNumber) => firstPage(player, 'chat', friendNumber);

    // Search for players by name and by number.
    const search = async (text) => (await fay.ask('search', 0, text)).data[0]?.user_id;
    const gilNumber = await search('gil');
    const halNumber = await search('hal');
    assert.equal(await search(`#${gilNumber}`), gilNumber);
    assert.equal(await search(`Gil #${gilNumber}`), gilNumber);
    assert.equal(await search('#1'), undefined);
    assert.deepEqual(await fay.ask('view_details', 1), {}, 'a player without an account has an empty profile');

    // Fay sends Gil a friend request, and he accepts it.
    const relationToGil = async () => (await fay.ask('view_details', gilNumber)).connection_status;
    assert.equal(await fay.ask('request', gilNumber), true);
    const [[request]] = await gil.until('friend_notification');
    const fayNumber = request.user_id;
    assert.equal(request.connection_status, relations.requestReceived);
    assert.equal(await relationToGil(), relations.requestSent);
    assert.deepEqual(await gil.until('nc'), [1], 'one notification');
    assert.equal(await hal.ask('accept', fayNumber), false, 'there is no request to accept');
    assert.equal(await gil.ask('accept', fayNumber), true);
    assert.equal(await relationToGil(), relations.friend);
    assert.deepEqual(await notificationsOf(gil), []);

    // Gil writes a message to Fay.
    const invalidText = 'half a pair: \ud83d';
    assert.equal(await gil.ask('send_msg', fayNumber, invalidText), undefined, 'an invalid text is answered, but not stored');
    const sentAt = await gil.ask('send_msg', fayNumber, 'Race?');
    assert.ok(sentAt > 0);
    const chat = (await chatOf(fay, gilNumber)).map(({ m: text, mine: isOwn }) => ({ text, isOwn }));
    assert.deepEqual(chat, [{ text: 'Race?', isOwn: 0 }]);

    // Gil and Hal become friends by sending each other a request.
    assert.equal(await gil.ask('request', halNumber), true);
    assert.equal(await hal.ask('request', gilNumber), true);
    const [[newFriend]] = await hal.until('friend_notification', 2);
    assert.equal(newFriend.connection_status, relations.friend);

    // Fay creates a private race, and sees which players she can invite.
    await fayRacer.start({ section: privateRaces, headers: { action: 'create', m_p: 3 } });
    const [code] = await fayRacer.until('pr');
    const namesIn = async (list) => (await firstPage(fay, list)).map(({ name }) => name);
    assert.deepEqual(await namesIn('mm_friends'), ['Gil']);
    assert.ok((await namesIn('mm_find_players')).includes('Hal'));

    // Fay invites Gil.
    const invite = (player, number) => player.ask('invite', number, code, 60);
    assert.equal(await invite(fay, gilNumber), true);
    assert.equal(await invite(hal, gilNumber), false, 'only the host can invite players');
    const [invitation] = await notificationsOf(gil);
    assert.equal(invitation.connection_status, relations.invitation);
    assert.deepEqual([invitation.roomid, invitation.name], [code, 'Fay']);

    // The invitation stays in Gil's list until he has entered the room.
    const notificationCount = async () => (await gil.until('nc'))[0];
    const details = await gil.ask('join', code);
    assert.equal(await notificationCount(), 1);
    assert.equal((await notificationsOf(gil)).length, 1);
    gilRacer.connect(details, { action: 'join', roomid: code });
    const [room] = await gilRacer.until('mt');
    assert.deepEqual(room.n, ['Fay', 'Gil']);
    await waitUntil(async () => (await notificationCount()) === 0, 4);
    assert.equal(await notificationCount(), 0);
    assert.deepEqual(await notificationsOf(gil), []);
    const [[lastNotification]] = await gil.until('friend_notification');
    assert.equal(lastNotification.connection_status, relations.invitationOver);

    // Hal blocks Fay, who can no longer write to him or invite him.
    const notSent = 0; // If a message can't be sent, the reply is 0. Otherwise, the reply is the time of the message.
    assert.equal(await hal.ask('block', fayNumber), true);
    assert.equal(await fay.ask('send_msg', halNumber, 'Hello?'), notSent, 'only friends can write to each other');
    assert.deepEqual(await chatOf(hal, fayNumber), []);
    assert.equal(await invite(fay, halNumber), false);
    assert.equal(await fay.ask('request', halNumber), false);
    assert.deepEqual(await namesIn('mm_find_players'), []);
  });
});
