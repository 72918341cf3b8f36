// Tests whole races of simulated clients on the real backend, many of them at the same time. It is run by
// RaceServerTest.cpp, or directly:
//   node --test tests/backend/races.test.mjs
import assert from 'node:assert/strict';
import { once } from 'node:events';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, describe, it } from 'node:test';
import { Accounts, selectedCarOf } from '../../backend/accounts.mjs';
import '../../backend/progress.mjs'; // counts the races
import { Elimination } from '../../backend/race/elimination.mjs';
import { Events } from '../../backend/race/events.mjs';
import { settle } from '../../backend/race/results.mjs';
import { finishTimeOf, follow, inOrder } from '../../backend/race/rules.mjs';
import { Seat } from '../../backend/race/seat.mjs';
import { takeStakes } from '../../backend/race/stakes.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';
import { post, Racer, sleep } from './racer.mjs';
import { startBackend } from './start.mjs';

const events = { quick: 11, lost: 12, relaunch: 13, hostile: 14, elimination: 15, battle: 16, crowd: 17, lobby: 18, away: 19, leaver: 20, gone: 21, last: 22, late: 23, slow: 24, tunnel: 25 };
const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-races-'));
const racers = [];
let backend;
let server;

const admin = (call, fields) => post(`${backend}/admin/${call}`, fields);
async function racer(name, event, options) {
  const one = await new Racer(backend, name, { pace: 2, ...options }).logIn();
  racers.push(one);
  if (event) {
    const { events: [{ rd }] } = await one.ask('get_racemodes', { sec: 0 });
    const details = { ...rd, event_id: event, name_space: `/race-${event}`, mode: event === events.elimination ? 5 : 1 };
    one.connect(details, { event_id: event, unit_id: one.car, car_type: 1, mode: details.mode, ...options?.headers });
  }
  return one;
}

describe('races', { concurrency: true }, () => {
  before(async () => {
    [backend, server] = await startBackend(data);
    const common = { laps: 1, wait: 20, intro: 1, bots: 0, map: 'CITY_NOON', track: '0_1' };
    for (const [name, event] of Object.entries(events)) await admin('race', { ...common, event, size: name === 'elimination' ? 3 : 2 });
    await admin('race', { event: events.elimination, mode: 5, time: 32 });
    await admin('race', { event: events.quick, size: 3, bots: 1, wait: 10, pace: 2 });
    await admin('race', { event: events.crowd, size: 5, bots: 4, wait: 3 });
    await admin('race', { mostPing: 60_000 }); // on a busy machine, all connections are slow
    await admin('race', { event: events.slow, patience: 5 });
    await admin('race', { event: events.tunnel, patience: 0.5 });
    await admin('race', { event: events.leaver, size: 3, bots: 2, wait: 2, pace: 0.5 });
  });
  after(async () => {
    for (const one of racers) one.leave();
    server.kill();
    await once(server, 'exit'); // the backend still writes files until then
    fs.rmSync(data, { recursive: true, force: true });
  });

  it('a race with a replay opponent, from the gate to the prize', async () => {
    const ann = await racer('Ann', events.quick);
    const ben = await racer('Ben', events.quick, { headers: { selected_pu: 'ib|it' } });
    const [{ result, jo }] = await ann.until('fr', 90);
    await ben.until('fr');

    assert.equal(jo, ann.jo);
    assert.deepEqual(result.map(({ r }) => r), ['1', '2', '3']);
    assert.ok(result.every(({ ft }, i) => ft > 20 && (i === 0 || ft >= result[i - 1].ft)), 'all are home, in order');
    const own = result.find((row) => row.jo === ann.jo);
    assert.ok(Math.abs(own.ft - ann.time) < 0.01, 'the time is the client\'s own');
    assert.ok(own.e_car_xp > 0 && own.b_p_cards.length === own.e_car_xp, 'a card of the car for the podium');
    const { coin_bal, last_session } = await ann.ask('get_dashboarddetails');
    assert.deepEqual(own.lr[0], { img: 0, value: '250 ZC' }, 'for the first race');
    assert.equal(coin_bal.zc_balance, 1000 + own.e_zc + 250);
    assert.equal(last_session, undefined);
    const { car_details: car } = await ann.ask('get_garagedetails', { asset_type: 1 });
    assert.ok(own.b_rp < 100 && own.b_rp === 100 - car.repair.b.v && own.car_c_xp === car.level.cur_bp && own.car_max_xp === car.level.max_bp);
    const { car_details: { repair } } = await ben.ask('get_garagedetails', { asset_type: 1 });
    assert.deepEqual([repair.b.v, repair.t.v], [0, 0], 'both guards were on');
    const { achievements } = await ann.ask('get_missions', { mission_type: 1 });
    const done = (title) => achievements.find((one) => one.title === title).cur;
    assert.deepEqual([done('To the letter'), done('Afterburner')], [1, 7], 'what the client has measured');

    assert.ok(ann.racers.size === 3 && [...ann.racers.values()].filter(({ i_p }) => i_p).length === 1);
    assert.ok(!ann.places.has(ann.jo) && ann.places.size === 2, 'places of the others only');
    assert.ok(!ann.received('rc').some(([one]) => one === ann.jo) && ann.received('rc').length === 2);
    assert.equal(ann.received('sr').length, 0, 'which would start the race again');
  });

  it('goes on over lines that break at every step', async () => {
    const cuts = ['rg', 'mf', 'cl', 'si', 'ic', 'up', 'rc'];
    for (const cutAt of cuts) await admin('lines', { player: 'Cut', cutAt });
    const ann = await racer('Cut', events.lost);
    const ben = await racer('Whole', events.lost);
    await ann.until('fr', 90);
    const [{ result }] = await ben.until('fr');
    assert.deepEqual(result.map(({ ft }) => ft > 20), [true, true]);
    assert.ok(ann.received('ur').length >= cuts.length - 2, `came back ${ann.received('ur').length} times`);
    assert.ok(ben.received('or').length >= 3, 'the other heard of the returns');
    assert.equal(ben.received('rc').length, 1);
  });

  it('takes back a player whose game was closed', async () => {
    const ann = await racer('Killed', events.relaunch);
    const ben = await racer('Waits', events.relaunch);
    await ann.until('osr', 40);
    assert.equal(await ann.socket.emitWithAck('pu', 'Charge', 20, 0), 20);
    await sleep(6);
    ann.kill();
    await ben.until('od');
    const back = await racer('Killed');
    back.distance = ann.distance;
    // the connection is lost before the client receives the race
    for (const fault of [{ delay: 50 }, { cutAt: 'gr' }]) await admin('lines', { player: 'Killed', ...fault });
    await back.resume();
    const [raceTime, left, , data] = await back.until('sr');
    const driven = (performance.now() - ann.startedAt) / 1000;
    assert.ok(raceTime - left >= 6 && raceTime - left < driven + 1, 'the clock has gone on');
    const [jo, position] = data.p.split('|');
    const last = ben.places.get(ann.jo).split('|')[1].split(',');
    assert.equal(Number(jo), ann.jo);
    assert.ok(position.split(',').every((value, i) => Math.abs(value - last[i] / 1000) < 0.01), 'in metres where it was');
    // the server waits only 0.7 seconds for the other client's answer
    for (let tries = 0; !back.loaded.tfd.pos && tries < 5; tries += 1) back.loaded = JSON.parse(await back.socket.emitWithAck('cl', true));
    assert.equal(back.loaded.tfd.pos.length, 1, 'the traffic comes from the other');
    await ben.until('or');
    const [{ result }] = await back.until('fr', 60);
    assert.ok(result.every(({ ft }) => ft > 20));
    const { car_details: car } = await back.ask('get_garagedetails', { asset_type: 1 });
    assert.equal(car.charge.cur_chrg, 5, 'a battery makes up for the race');
    assert.equal((await back.ask('get_dashboarddetails')).last_session, undefined);

    back.kill(); // the player hasn't seen the result yet
    await sleep(10.5);
    await (await (await racer('Killed')).resume()).until('fr');
  });

  it('begins for nobody when others are home, and gives back what was staked', async () => {
    const [ann, ben] = [await racer('Home', events.late, { pace: 3 }), await racer('Late', events.late, { intro: 60, headers: { selected_pu: 'nt|us' } })];
    await ben.until('si', 40);
    ben.kill();
    const back = await racer('Late');
    back.on_srt = async (data) => {
      for (let tries = 0; ann.status !== 13 && tries < 3000; tries += 1) await sleep(0.02);
      Racer.prototype.on_srt.call(back, data);
    };
    await back.resume();
    assert.deepEqual(await back.until('cc', 60), ['This race is over.']);
    assert.deepEqual(Object.values((await back.ask('get_racemodes', { sec: 0 })).pucount), [3, 3, 3, 3, 3]);
  });

  it('waits for who is back and loads the race anew when all others are home', async () => {
    const [ann, ben] = [await racer('Fast', events.slow, { pace: 3 }), await racer('Loads', events.slow, { pace: 1 })];
    for (let tries = 0; ann.status !== 13 && tries < 3000; tries += 1) await sleep(0.02);
    ben.kill();
    const back = await racer('Loads', undefined, { pace: 3 });
    back.on_srt = async (data) => {
      await sleep(7);
      Racer.prototype.on_srt.call(back, data);
    };
    await back.resume();
    const [{ result }] = await back.until('fr', 90);
    assert.ok(result.every(({ ft }) => ft > 20));
  });

  it('goes on while the line of the last one is lost, when the others have given up', async () => {
    const [ann, ben] = [await racer('Gives up', events.tunnel), await racer('Tunnel', events.tunnel)];
    await Promise.all([ann, ben].map((one) => one.until('osr', 40)));
    ann.leave();
    await ben.until('od');
    ben.kill();
    await sleep(1.5);
    const back = await (await racer('Tunnel')).resume();
    await back.until('sr'); // the race is still running
  });

  it('tells who comes back what has happened, and the others of him', async () => {
    await admin('account', { 'car.wp_id': 2 }); // rockets for all guests
    const [ann, ben] = [await racer('Stays', events.away), await racer('Away', events.away, { intro: 1 })];
    await ben.until('si', 40);
    await admin('lines', { player: 'Away', silence: 2 }); // Away's countdown ends while the connection is silent
    await ben.until('ur');
    const sees = async () => {
      ann.places.delete(ben.jo);
      for (let tries = 0; !ann.places.has(ben.jo) && tries < 250; tries += 1) await sleep(0.02);
      return ann.places.has(ben.jo);
    };
    assert.ok(await sees(), 'he drives');

    clearInterval(ben.timer);
    await admin('lines', { player: 'Away', silence: 2 });
    await ann.socket.emitWithAck('weapon_emit', 'shot');
    ann.socket.emit('weapon_impact', ben.id);
    await ben.until('ur', 10, 2);
    await ben.until('weapon_impact', 10, 4); // after each return, the client receives the health of both racers
    assert.deepEqual(ben.received('weapon_impact').at(ben.jo - 2), [ben.jo, 75]);
    assert.ok(await sees(), 'he stands there');
  });

  it('keeps what was driven by a racer who leaves after the finish', async () => {
    const ann = await racer('Leaver', events.leaver, { pace: 3 });
    for (let tries = 0; ann.status !== 13 && tries < 3000; tries += 1) await sleep(0.02);
    await ann.socket.emitWithAck('qt', 1);
    const { coin_bal, last_session } = await ann.ask('get_dashboarddetails');
    assert.deepEqual([coin_bal.zc_balance, last_session], [1550, undefined]);
  });

  it('sends the result at once to who would leave when all are home, and tells others when theirs is there', async () => {
    const [ann, ben] = [await racer('Quick', events.last, { pace: 3 }), await racer('Next', events.last, { pace: 2 })];
    const isHome = async (one) => {
      for (let tries = 0; one.status !== 13 && tries < 3000; tries += 1) await sleep(0.02);
    };
    await isHome(ann);
    await ann.socket.emitWithAck('qt', 1);
    assert.equal((await ann.ask('get_currentut')).left_race, 1);
    await isHome(ben);
    await ben.socket.emitWithAck('qt', 1);
    assert.equal(ben.received('fr').length, 1);
    assert.equal((await ann.ask('get_currentut')).left_race, 0);
  });

  it('keeps who has finished and left in the table of who comes back', async () => {
    const ann = await racer('Early', events.gone, { pace: 3 });
    const ben = await racer('Slow', events.gone, { pace: 0.3 });
    await ben.until('rc', 60);
    await ann.socket.emitWithAck('qt', 1);
    ben.kill();
    const back = await (await racer('Slow')).resume();
    await back.until('sr');
    assert.ok(back.racers.get(ann.jo)?.rc_t > 0);
    assert.deepEqual(back.received('od')[0], [ann.jo, 1], 'without a car');
  });

  it('finds a race for a player who left the lobby and is back at once', async () => {
    const ann = await racer('Restless', events.lobby);
    await ann.until('rg');
    ann.kill();
    const back = await racer('Restless', events.lobby);
    await racer('Patient', events.lobby);
    await back.until('mf');
  });

  it('keeps a hostile racer from the others', async () => {
    const ann = await racer('Honest', events.hostile);
    const eve = await racer('Eve', events.hostile);
    await eve.until('si', 40);
    await sleep(1);
    const { socket } = eve;
    const own = `${eve.jo}|`;
    const place = '3805,3400,-53922|0,359926,0|0|4|2|20|1|1|5000.5';
    const before = ann.log.length;
    for (let i = 0; i < 20; i += 1) {
      for (const text of ['', 'x', null, `${ann.jo}|${place}`, own, `${own}${place.replace('3805', '99999999')}`, `${own}${place.replace('|4|', '|4000|')}`, `${own}1,2`, 'y'.repeat(5000)])
        socket.emit('up', text);
      socket.emit('up', { toString: 1 });
      socket.emit('upe', `${own}${place}`, 1);
      socket.emit('rc', -5, 0, 0, 0, '');
      socket.emit('rc', 1, 0, 0, 0, '', () => {});
      socket.emit('lc', 3, 1, () => {});
      socket.emit('error', 'x');
      socket.emit('constructor', 1);
      socket.emit('cl');
      socket.emit('mf', 'OTHERS', () => {});
      await sleep(0.05);
    }
    socket.emit('ms', 'z'.repeat(200_000), () => {}); // the message is too long, so the server closes the connection
    await eve.until('ur');
    assert.deepEqual(ann.log.slice(before).map(([event]) => event).filter((event) => !['od', 'or', 'osr', 'tfd'].includes(event)), []);
    const [{ result }] = await ann.until('fr', 90);
    assert.equal(result.length, 2);
    assert.ok(result.every(({ ft }) => ft > 20), 'no finish but by driving');

    const nobody = new Racer(backend, 'Nobody');
    racers.push(nobody);
    nobody.connect(ann.details, { event_id: 1 });
    assert.equal((await nobody.until('error'))[0].message, 'Authentication');
  });

  it('lets the last one go at each elimination', async () => {
    const [ann, ben, eli] = await Promise.all([['First', 2], ['Second', 1.6], ['Third', 0.6]].map(([name, pace]) => racer(name, events.elimination, { pace })));
    await ben.until('osr', 40);
    await admin('lines', { cut: 1, player: 'Second' });
    const [{ result }] = await ann.until('fr', 70);
    assert.deepEqual(result.map(({ n }) => n), ['First', 'Second', 'Third']);
    assert.deepEqual([ann, ben, eli].map((one) => one.received('erc').length), [1, 1, 1]);
    assert.deepEqual(ann.received('rc').map(([jo]) => jo), [eli.jo, ben.jo]);
    assert.deepEqual(ann.received('erc')[0][0].map(({ jo }) => jo), [ann.jo, ben.jo, eli.jo]);
    assert.ok(ann.distances[ben.jo] > 1000);
    assert.deepEqual([ann, ben].map((one) => one.received('set').length), [2, 3], 'who was away is told again who is next');
  });

  it('lets the leader win an elimination that ends before its time', () => {
    const seats = [{ distance: 700 }, { distance: 900 }, { distance: 800 }, { distance: 950, hasLeft: true }];
    const room = { seats, eliminated: [], raceTime: 100, goAt: Date.now() - 30_000, tell() {} };
    new Elimination(room).end();
    assert.deepEqual(room.eliminated.map(({ distance }) => distance), [700, 800, 900]);
  });

  it('lets who is left in the countdown win an elimination when it begins', () => {
    const room = { state: 'RACING', seats: [{ distance: 0, send() {} }, { hasLeft: true }], eliminated: [], raceTime: 100, tell() {}, tellOthers() {}, after() {} };
    const elimination = new Elimination(room);
    elimination.check();
    assert.deepEqual(room.eliminated, []);
    room.goAt = Date.now();
    elimination.start();
    assert.deepEqual(room.eliminated, [room.seats[0]]);
  });

  it('tells when the next one is out, also when only its own drivers are left', () => {
    const [player, ...bots] = [{}, { isBot: true }, { isBot: true }, { isBot: true }];
    const nextOf = (eliminated) => new Elimination({ seats: [player, ...bots], eliminated, raceTime: 102, goAt: Date.now() - 30_000, tell() {} }).next;
    assert.deepEqual([nextOf([]), nextOf([bots[0]]), nextOf([player])], [72, 42, 67]);
  });

  it('keeps count of rounds, hits and what lies on the track', async () => {
    await admin('account', { 'car.wp_id': 2 }); // rockets for all guests
    const [ann, ben] = [await racer('Armed', events.battle), await racer('Target', events.battle)];
    await Promise.all([ann, ben].map((one) => one.until('si', 40)));
    await ben.until('osr');
    const ask = (one, ...message) => one.socket.emitWithAck(...message);
    assert.deepEqual(ann.loaded.hl, { c_h: [100, 100], m_h: 100 });

    const shots = [];
    for (let i = 0; i < 25; i += 1) shots.push(JSON.parse(await ask(ann, 'weapon_emit', `shot ${i}`)));
    assert.deepEqual(shots.map(({ avl_ammo, b_inmag }) => [avl_ammo, b_inmag]), [...Array.from({ length: 23 }, (_, i) => [23 - i, 1]), [0, 0], [0, 0]]);
    await ben.until('weapon_fired', 5, 24);
    assert.deepEqual(ben.received('weapon_fired').map(([jo, text]) => [jo, text]), Array.from({ length: 24 }, (_, i) => [ann.jo, `shot ${i}`]));
    // the last hit does nothing, because the car is protected after a knockout
    for (let i = 0; i < 5; i += 1) ann.socket.emit('weapon_impact', ben.id);
    ben.socket.emit('weapon_impact', ann.id); // Ben hasn't fired, so this hit doesn't count
    assert.deepEqual(await ben.until('respawn'), [ben.jo, 100]);
    for (const one of [ben, ann]) await ask(one, 'lt', 1); // after this reply, all earlier messages have arrived
    assert.deepEqual(ann.received('weapon_impact'), [75, 50, 25, 0].map((left) => [ben.jo, left]));

    const pickups = [['Bomb', 11, 1], ['Bomb', 11, 1], ['ZC', 40, 0], ['ZC', 40, 0], ['ZC', 40, 7], ['Box', 31, 0], ['Key', 30, 0], ['Box', 31, 0], ['Boost', 2, 2], ['Boost', 2, 2], ['__proto__', 1, 0]];
    const taken = [];
    for (const pickup of pickups) taken.push(await ask(ann, 'pu', ...pickup));
    assert.deepEqual(taken, [11, -1, 40, -1, -1, -1, 30, 31, 2, 2, -1]);
    assert.equal(await ask(ben, 'pu', 'Key', 30, 0), -1, 'there is one for all');
    assert.equal(await ask(ben, 'pu', 'ZC', 40, 0), 40, 'there is one for each');
    assert.deepEqual(ben.received('pu').slice(0, 2), [[ann.jo, 11, 'Bomb', 1], [ann.jo, 40, 'ZC', 0]]);
  });

  it('tells of all racers, also when all are told of at once', async () => {
    const ann = await racer('Alone', events.crowd);
    await ann.until('osr', 40, 4);
    // the position has no valid distance; the others must drive on anyway
    ann.socket.emit('up', `${ann.jo}|3805,3400,-53922|0,359926,0|0|4|2|20|1|1|.`);
    const distances = () => [...ann.places.values()].map((text) => Number(text.split('|').at(-1)) / 1000);
    const areOff = () => distances().length === 4 && distances().every((distance) => distance > 15);
    for (let tries = 0; !areOff() && tries < 1000; tries += 1) await sleep(0.02);
    assert.ok(areOff(), `they came ${distances()} m far`);
  });

  it('believes the places, not what a racer counts', () => {
    const { line } = pickTrack({ map: 'CITY_NOON', track: '0_1' });
    const room = { track: { line }, raceLength: line.raceLength(2), raceTime: 300 };
    const now = Date.now();
    // `stall` is the number of seconds by which the connection delays the last positions.
    const drive = (speed, seconds, told, stall = 0) => {
      const seat = { distance: 0, startedAt: now - (seconds + stall) * 1000 };
      for (let time = 0; time <= seconds; time += 0.15) {
        const distance = speed * time;
        const place = { ...line.placeAt(distance, () => 3, 0), at: stall && time > seconds - 1 ? now : seat.startedAt + time * 1000, distance: told(distance) };
        follow(seat, place, room);
        seat.place = place;
      }
      return seat;
    };
    const stands = drive(0, 60, () => 9000);
    assert.ok(Math.abs(stands.distance) < 5 && finishTimeOf(60, stands, room) === undefined);
    const seconds = room.raceLength / 40 + 0.3;
    for (const stall of [0, 1, 4]) {
      const isHome = drive(40, seconds, (distance) => distance, stall);
      assert.ok(Math.abs(isHome.distance - 40 * seconds) < 12, `${isHome.distance} m instead of ${40 * seconds}`);
      const [honest, early] = [0, 5.5].map((won) => finishTimeOf(seconds - 0.3 - won, isHome, room));
      assert.equal(honest, seconds - 0.3);
      assert.ok(early > honest - (stall ? 1.4 : 0.8));
    }
  });

  it('ends what an account does where it is not logged in any more, and forgets it when it is deleted', async () => {
    const old = await racer('Old');
    const friends = await old.meetFriends();
    await old.start({ section: 3, headers: { action: 'create', m_p: 2 } });
    await old.until('pr');
    await admin('account', { name: 'Old', device: 'new' });
    await old.until('cc');
    await friends.until('register');
    for (let tries = 0; (old.friends.connected || old.socket.connected) && tries < 500; tries += 1) await sleep(0.02);
    assert.deepEqual([old.friends.connected, old.socket.connected], [false, false]);

    const gone = await racer('Gone', events.hostile);
    await gone.until('rg');
    await gone.ask('account_delete_confirm');
    await gone.until('cc');
    assert.equal((await gone.ask('get_dashboarddetails')).status, 'UA');
    const form = new FormData();
    form.set('device_id', new Blob(['x'.repeat(5000)]), 'id');
    assert.equal((await fetch(`${backend}/api/play_as_guest`, { method: 'POST', body: form })).status, 400);
  });

  it('gives bets and cards back to who leaves a race that has not begun', async () => {
    const [host, guest] = [await racer('Rich', undefined, { intro: 20 }), await racer('Richer', undefined, { intro: 20 })];
    await host.start({ section: 3, headers: { action: 'create', m_p: 2, b_amt: 100, b_cur: 'ZC', selected_pu: 'nt|us' } });
    const [code] = await host.until('pr');
    await guest.start({ section: 3, place: 1, headers: { action: 'join', roomid: code, b_amt: 100, b_cur: 'ZC' } });
    await guest.until('mf');
    const balance = async (one) => (await one.ask('get_dashboarddetails')).coin_bal.zc_balance;
    const cards = async () => Object.values((await host.ask('get_racemodes', { sec: 0 })).pucount);
    assert.deepEqual([await balance(host), await balance(guest), await cards()], [900, 900, [3, 3, 2, 2, 3]]);
    host.leave();
    for (let tries = 0; (await balance(host)) < 1000 && tries < 500; tries += 1) await sleep(0.02);
    assert.deepEqual([await balance(host), await balance(guest), await cards()], [1000, 900, [3, 3, 3, 3, 3]]);
    guest.kill();
    const again = await racer('Richer');
    await again.start({ section: 3, headers: { action: 'create', m_p: 2, b_amt: 1000, b_cur: 'ZC' } });
    await again.until('pr'); // the bet was returned, so the player can use all of it again
    assert.deepEqual([await balance(host), await balance(again)], [1000, 1000]);
  });

  it('gives the bet to the best of those who staked it and raced', () => {
    const accounts = new Accounts(`${data}/bets`);
    const seats = [0, 500, 500, 500, 500].map((zc, jo) => {
      const account = accounts.create({ email: `${jo}@example.com` });
      account.hasRaced = true;
      account.balances.zc = zc;
      return new Seat({ account, car: selectedCarOf(account), jo, startedAt: 1, finish: 60 + jo });
    });
    const [, deleted, , , neverStarted] = seats;
    const room = { event: new Events().ofMode(3), seats, bet: { amount: 100, currency: 'ZC' }, track: { title: 'Quay' } };
    takeStakes(room, accounts);
    accounts.remove(deleted.account);
    Object.assign(neverStarted, { startedAt: 0, finish: undefined });
    const rows = settle(room, accounts).map(({ row }) => row);
    assert.deepEqual(seats.map(({ account }) => account.balances.zc), [0, 400, 700, 400, 500]);
    assert.deepEqual(rows.map(({ e_zc }) => e_zc), [0, 0, 300, 0, 0]);
  });

  it('lets nobody win when the clock runs out for all', () => {
    const accounts = new Accounts(`${data}/clock`);
    const seats = [900, 700].map((distance, jo) => {
      const account = accounts.create({ email: `${jo}@example.com` });
      return new Seat({ account, car: selectedCarOf(account), jo, startedAt: 1, distance, isTimedOut: true });
    });
    const before = seats.map(({ account }) => account.balances.zc);
    const room = { event: new Events().ofMode(3), seats, bet: { amount: 100, currency: 'ZC' }, track: { title: 'Quay' } };
    takeStakes(room, accounts);
    const rows = settle(room, accounts).map(({ row }) => row);
    assert.deepEqual(rows.map(({ r, w }) => [Number(r) > 0, w]), [[false, 0], [false, 0]]);
    assert.deepEqual(seats.map(({ account }) => account.balances.zc), before);
  });

  it('counts nothing for who was put out on the grid', () => {
    const accounts = new Accounts(`${data}/grid`);
    const seats = [2000, 900, 0].map((distance, jo) => {
      const account = accounts.create({ email: `${jo}@example.com` });
      return new Seat({ account, car: selectedCarOf(account), jo, startedAt: 1, distance, finish: 90 - 30 * jo, missionsDone: new Set([0]) });
    });
    settle({ event: { ...new Events().ofMode(5), prizes: [0, 0, 50] }, seats, eliminated: [...seats].reverse(), track: { title: 'Quay' } }, accounts);
    assert.deepEqual(seats.map(({ account }) => account.hasRaced === true), [true, true, false]);
    assert.deepEqual(seats.map(({ account }) => account.tallies.missions ?? 0), [1, 1, 0]);
    assert.equal(seats[2].account.balances.zc, 1000);
  });

  it('places nobody who left before those who drove on', () => {
    const seats = [{ isHere: false, distance: 900 }, { isHere: true, distance: 300 }, { isHere: false, distance: 2000, finish: 61 }, { isHere: true, distance: 2000, finish: 60 }, { isHere: true, distance: 500 }, { isHere: false, hasLeft: true, distance: 950 }];
    assert.deepEqual(inOrder(seats.map((seat, jo) => ({ jo, hasLeft: false, ...seat }))).map(({ jo }) => jo), [3, 2, 4, 1, 0, 5]);
  });

  it('opens private rooms by their code, and gives them another host', async () => {
    const host = await racer('Host');
    await host.start({ section: 3, headers: { action: 'create', m_p: 3, b_amt: 100, b_cur: 'ZC', pu: 'true' } });
    const [code] = await host.until('pr');
    const stranger = await (await racer('Stranger')).start({ section: 3, place: 1, headers: { action: 'join', roomid: 'NOROOM' } });
    await stranger.until('re');
    stranger.leave();
    const bet = { b_amt: 100, b_cur: 'ZC' };
    for (const agreed of [{}, { ...bet, b_amt: 50 }]) {
      const unasked = await (await racer('Unasked')).start({ section: 3, place: 1, headers: { action: 'join', roomid: code, ...agreed } });
      assert.deepEqual(await unasked.until('error'), [{ message: 'Bet', data: '100 ZC' }]);
      unasked.leave();
    }
    const guest = await (await racer('Guest')).start({ section: 3, place: 1, headers: { action: 'join', roomid: code.toLowerCase(), ...bet } });
    assert.deepEqual((await guest.until('mt'))[0].n, ['Host', 'Guest']);
    host.kill();
    const [{ n }, id] = await guest.until('hst_chned');
    assert.deepEqual([n, id], [['Guest'], guest.id]);
    const hostsFriends = await host.meetFriends();
    await guest.meetFriends();
    const [{ user_id }] = (await hostsFriends.ask('search', 0, 'Guest')).data;
    const invites = () => hostsFriends.ask('invite', user_id, code, 60);
    assert.equal(await invites(), false, 'he has left');
    await host.start({ section: 3, place: 1, headers: { action: 'join', roomid: code, ...bet } });
    await guest.until('mt', 10, guest.received('mt').length + 1);
    assert.equal(await invites(), true, 'his screen still offers it');
    host.leave();
    for (const name of ['Guest 2', 'Guest 3']) await (await racer(name)).start({ section: 3, place: 1, headers: { action: 'join', roomid: code, ...bet } });
    await guest.until('mf');
    assert.equal((await host.ask('get_dashboarddetails')).last_session, undefined, 'it is not his race');
    const late = await (await racer('Too late')).start({ section: 3, place: 1, headers: { action: 'join', roomid: code } });
    assert.deepEqual(await late.until('re'), ['The race has started without you.']);
    await host.start({ section: 3, headers: { action: 'create', m_p: 3 } });
    assert.deepEqual(await host.until('pr', 30, 2), [code], 'friends may have it');
  });

  it('lets friends invite each other to a private room', async () => {
    const players = await Promise.all(['Fay', 'Gil', 'Hal'].map((name) => racer(name)));
    const [fay, gil, hal] = await Promise.all(players.map((one) => one.meetFriends()));
    const number = async (of) => (await fay.ask('search', 0, of)).data[0]?.user_id;
    const [gilNumber, halNumber] = [await number('gil'), await number('hal')];
    assert.deepEqual([await number(`#${gilNumber}`), await number(`Gil #${gilNumber}`), await number('#1')], [gilNumber, gilNumber, undefined], 'as it is shown');
    const status = async (of) => (await fay.ask('view_details', of)).connection_status;

    assert.equal(await fay.ask('request', gilNumber), true);
    const [[{ user_id: fayNumber, connection_status }]] = await gil.until('friend_notification');
    assert.deepEqual([connection_status, await status(gilNumber), (await gil.until('nc'))[0]], [2, 1, 1]);
    assert.equal(await hal.ask('accept', fayNumber), false, 'nobody has asked for that');
    assert.equal(await gil.ask('accept', fayNumber), true);
    assert.deepEqual([await status(gilNumber), (await gil.ask('notifications', 0)).data.length], [3, 0]);
    assert.equal(await gil.ask('send_msg', fayNumber, 'half a pair: \ud83d'), undefined, 'is answered, but not written');
    assert.ok((await gil.ask('send_msg', fayNumber, 'Race?')) > 0);
    assert.deepEqual((await fay.ask('chat', gilNumber, 0)).data.map(({ m, mine }) => [m, mine]), [['Race?', 0]]);

    assert.deepEqual([await gil.ask('request', halNumber), await hal.ask('request', gilNumber)], [true, true]);
    assert.equal((await hal.until('friend_notification', 2))[0][0].connection_status, 3, 'both have asked');

    await players[0].start({ section: 3, headers: { action: 'create', m_p: 3 } });
    const [code] = await players[0].until('pr');
    const counts = async () => [(await gil.until('nc'))[0], (await gil.ask('notifications', 0)).data.length];
    const names = async (list) => (await fay.ask(list, 0)).data.map(({ name }) => name);
    assert.deepEqual([await names('mm_friends'), (await names('mm_find_players')).includes('Hal')], [['Gil'], true]);
    assert.deepEqual([await fay.ask('invite', gilNumber, code, 60), await hal.ask('invite', gilNumber, code, 60)], [true, false], 'the host invites');
    const [invitation] = (await gil.ask('notifications', 0)).data;
    assert.deepEqual([invitation.connection_status, invitation.roomid, invitation.name], [4, code, 'Fay']);
    const details = await gil.ask('join', code);
    assert.deepEqual(await counts(), [1, 1], 'he has no seat yet');
    players[1].connect(details, { action: 'join', roomid: code });
    assert.deepEqual((await players[1].until('mt'))[0].n, ['Fay', 'Gil']);
    for (let tries = 0; (await counts())[0] && tries < 200; tries += 1) await sleep(0.02);
    assert.deepEqual([await counts(), (await gil.until('friend_notification'))[0][0].connection_status], [[0, 0], 8], 'he hears that it is over');

    assert.equal(await hal.ask('block', fayNumber), true);
    assert.equal(await fay.ask('send_msg', halNumber, 'Hello?'), 0, 'only friends write to each other');
    assert.deepEqual((await hal.ask('chat', fayNumber, 0)).data, []);
    assert.deepEqual([await fay.ask('invite', halNumber, code, 60), await fay.ask('request', halNumber), await names('mm_find_players')], [false, false, []]);
  });

  it('tells a racer whose race is gone with the server', async () => {
    // An even port, different for each run. The next port is for the race server. The system may give higher ports to
    // other connections while the backend restarts.
    const port = 20_000 + (process.pid % 6000) * 2;
    const start = () => startBackend(`${data}/other`, port);
    let [address, other] = await start();
    const end = async () => {
      if (other.kill()) await once(other, 'exit'); // otherwise the process has already ended
    };
    try {
      const ann = await new Racer(address, 'Ann').logIn();
      racers.push(ann);
      await ann.start();
      await ann.until('mt');
      await end();
      [address, other] = await start();
      await ann.until('si', 40); // the lobby was lost, and the client found another one
      await end();
      [address, other] = await start();
      assert.equal((await ann.until('cc'))[0], 'This race is over.');
    } finally {
      await end();
    }
  });
});
