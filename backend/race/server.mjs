// The race server. It accepts the connections of players who want to race, and finds a room for them.
//
// Races have a port of their own. The reason is that the client sends the same headers for all sockets to one address,
// and races need special ones. The friends server can be reached on both ports.
import http from 'node:http';
import { Server } from 'socket.io';
import { selectedCarOf } from '../accounts.mjs';
import { cardNames } from '../cards.mjs';
import { Leaderboards } from '../leaderboards.mjs';
import { shownNameOf } from '../profile.mjs';
import { racerKey } from '../reports.mjs';
import { Tournaments } from '../tournaments.mjs';
import { answersOf, bringBack, status } from './answers.mjs';
import { Events, modes } from './events.mjs';
import { Friends } from './friends.mjs';
import { Lines } from './lines.mjs';
import { Room } from './room.mjs';
import { Seat } from './seat.mjs';
import { canBet, giveStakesBack } from './stakes.mjs';
import { listen } from './wire.mjs';

const options = { transports: ['websocket'], serveClient: false, pingInterval: 4000, pingTimeout: 4000, maxHttpBufferSize: 100_000 };

// Returns the message for a player who can't enter a private room. `rooms` are the rooms with the code that they have
// entered.
function whyClosed(rooms, headers) {
  const wasThere = headers.reconnect === 'true';
  const hasBegun = ({ state, seats }) => (state === 'LOBBY' ? seats.length > 1 : state !== 'DONE' || wasThere);
  if (rooms.some(hasBegun)) return 'The race has started without you.';
  if (wasThere) return 'The room has closed because there were not enough racers.';
  return headers.b_amt ? 'This room is no longer open.' : 'There is no open room with this ID. Check it with your friend.';
}

export class RaceServer {
  events = new Events();
  rooms = new Set();
  #seats = new Map(); // account id -> the player's seat
  // account id -> code of the last private room that the player hosted; the next one gets the same code, because friends
  // may have it
  #codes = new Map();
  #http = http.createServer((request, response) => response.writeHead(404).end());

  constructor(accounts, restServer) {
    this.accounts = accounts;
    const isRaced = (id) => [...this.rooms].some(({ event, state, isOver }) => event.id === id && state !== 'DONE' && !isOver);
    this.tournaments = new Tournaments(accounts, this.events, isRaced);
    this.leaderboards = new Leaderboards(accounts, this.tournaments);
    this.lines = new Lines();
    for (const account of accounts.filter(({ bets }) => bets)) giveStakesBack(account, accounts); // their races ended when the server stopped
    this.friends = new Friends(accounts, this);
    for (const [server, hasRaces] of [[this.#http, true], [restServer, false]]) {
      const io = new Server(server, options);
      io.engine.on('connection', (line) => this.lines.add(line));
      io.of('/friends').on('connection', (socket) => this.friends.welcome(socket));
      if (hasRaces) io.of(/^\/race-\d{1,9}$/).on('connection', (socket) => this.#welcome(socket));
    }
  }

  listen(port, host) {
    return new Promise((resolve, reject) => {
      this.#http.once('error', reject);
      this.#http.listen(port, host, resolve);
    });
  }

  // Returns how a client connects to an event. `baseUrl` is the address that it uses for the other endpoints.
  details({ id, mode, title }, baseUrl) {
    const url = new URL(baseUrl);
    url.port = this.#http.address().port;
    return { event_id: id, m_url: url.origin, name_space: `/race-${id}`, mode, title };
  }

  // Returns the room of a race that the player hasn't finished. If it is too late to begin the race, a disconnected
  // player leaves the room and gets their bet back.
  unfinishedRaceOf(account) {
    const seat = this.#seats.get(account.id);
    if (!seat) return undefined;
    const { room, isHere, resultAt, canHear } = seat;
    const isTooLate = room.isTooLateFor(seat);
    if (isTooLate && !isHere) room.leave(seat);
    return room.state === 'LOBBY' || isTooLate || (resultAt && canHear) ? undefined : room;
  }

  // True if a race that counts for the player goes on without them.
  goesOnWithout(account) {
    return [...this.rooms].some(({ state, seats }) => state === 'RACING' && seats.some((seat) => seat.account === account && seat.takesPart && !seat.isHere));
  }

  // ---- connecting to a race ----

  #welcome(socket) {
    const { headers } = socket.handshake;
    const refuse = (message, data) => {
      socket.emit('error', { message, data });
      setTimeout(() => socket.disconnect(), 5000);
    };
    const who = this.accounts.whoHas(headers.authorization);
    if (!who?.login.isActive) return refuse('Authentication', 'Please log in again.');
    const { account } = who;
    const event = this.events.find(Number(socket.nsp.name.slice('/race-'.length)));
    if (!event) return refuse('Info', 'This race is no longer available.');

    const name = shownNameOf(account);
    this.lines.name(socket.conn, name);
    const sit = (seat) => {
      seat.takeLine(socket);
      Object.assign(answers, answersOf(seat.room, seat));
    };
    const takeNewSeat = () => {
      const before = this.#seats.get(account.id);
      if (before && !before.takesPart) before.room.leave(before); // this may close the old room, and returns what the player has staked there
      const { room, refusal } = this.#findRoom(event, headers, account);
      if (refusal) return refusal(socket);
      const car = account.cars.find((one) => one.unit_id === headers.unit_id) ?? selectedCarOf(account);
      const selected = (headers.selected_pu ?? '').split('|').filter((card) => cardNames.includes(card)).slice(0, 2);
      const seat = new Seat({ account, room, name, id: racerKey(account), car, selected, isPremium: account.isPremium });
      before?.room.leave(before);
      this.#seats.set(account.id, seat);
      sit(seat);
      room.join(seat);
      return undefined;
    };
    // Lets the player continue the race that they haven't finished.
    const goOn = (answer) => {
      const seat = this.#seats.get(account.id);
      // the game has been restarted, so its old connection is lost, even if that hasn't been noticed yet
      if (seat && seat.socket !== socket) seat.room.loseLine(seat);
      if (!this.unfinishedRaceOf(account)) return refuse('Info', 'This race is over.');
      answer();
      sit(seat);
      seat.canHear = true;
      if (seat.room.state === 'LOADING') seat.room.comeBack(seat);
      return bringBack(seat.room, seat, status.atGate);
    };
    const answers = {
      lt: (values, reply) => reply(1),
      gr: ([ping], reply) => {
        if (ping > event.mostPing) return reply('Your connection is too slow for a race right now.');
        if (headers.continue === 'true') return goOn(() => reply('Y'));
        reply('Y');
        return takeNewSeat();
      },
      // Reconnects a client that has no seat. It lost the connection before it got one, or was away from the lobby for
      // too long. The lobby may still be open.
      ur: ([told], reply) => {
        const answer = () => reply({ d: [], l_c: [] });
        if (headers.continue === 'true') return goOn(answer); // the connection was lost again before the client received the race
        if (told > status.registered) return void socket.emit('cc', 'This race is over.');
        answer();
        return takeNewSeat();
      },
    };
    listen(socket, name, answers);
    const forget = this.accounts.watch(who, () => {
      socket.emit('cc', 'You are no longer logged in on this device.');
      socket.disconnect();
    });
    socket.on('disconnect', (reason) => {
      forget();
      this.#onDisconnect(account, socket, reason);
    });

    const seat = this.#seats.get(account.id);
    if (seat && headers.continue !== 'true' && headers.reconnect === 'true') sit(seat);
  }

  #onDisconnect(account, socket, reason) {
    const seat = this.#seats.get(account.id);
    if (seat?.socket !== socket) return;
    if (reason === 'client namespace disconnect') seat.room.leave(seat);
    else seat.room.loseLine(seat);
  }
  #forget(seat) {
    if (seat.account && this.#seats.get(seat.account.id) === seat) this.#seats.delete(seat.account.id);
  }

  #findRoom(event, headers, account) {
    const refusal = (...message) => ({ refusal: (socket) => void socket.emit(...message) });
    if (headers.unit_id && !account.cars.some((car) => car.unit_id === headers.unit_id))
      return refusal('error', { message: 'carsoldout', data: 'You no longer have this car.|E|1' });
    const complaint = this.tournaments.refusal(account, event);
    if (complaint) return refusal('error', { message: 'Info', data: complaint });
    const isPrivate = event.mode === modes.private;
    if (isPrivate && headers.action === 'join') {
      const rooms = [...this.rooms].filter(({ code }) => code === String(headers.roomid).toUpperCase());
      const room = rooms.find(({ hasSpace }) => hasSpace);
      if (!room) return refusal('re', whyClosed(rooms, headers));
      if (!room.bet) return { room };
      const { amount, currency } = room.bet;
      if (!canBet(account, room.bet)) return refusal('error', { message: 'Info', data: `You need ${amount} ${currency} to join this room.` });
      const hasAgreed = Number(headers.b_amt) === amount && headers.b_cur === currency;
      return hasAgreed ? { room } : refusal('error', { message: 'Bet', data: `${amount} ${currency}` });
    }
    const open = !isPrivate && [...this.rooms].find((room) => room.event.id === event.id && room.hasSpace);
    if (open) return { room: open };
    const bet = isPrivate && Number(headers.b_amt) > 0 ? { amount: Number(headers.b_amt), currency: headers.b_cur || 'ZC' } : undefined;
    if (bet && !canBet(account, bet)) return refusal('error', { message: 'Info', data: "You don't have enough for this bet. Choose a lower one." });
    const size = isPrivate ? Math.min(Math.max(Math.trunc(Number(headers.m_p)) || event.size, 2), 10) : event.size;
    const code = isPrivate ? this.#codes.get(account.id) : undefined;
    const isTaken = [...this.rooms].some((room) => room.state === 'LOBBY' && room.code === code); // a room of another host has this code now
    const room = new Room(event, this.accounts, {
      size,
      bet,
      code: isTaken ? undefined : code,
      ...(isPrivate && headers.pu === 'false' && { hasPickups: false }),
      onHost: (seat) => isPrivate && this.#codes.set(seat.account.id, room.code),
      onLeave: (seat) => this.#forget(seat),
      onEmpty: () => {
        this.rooms.delete(room);
        for (const seat of room.seats) this.#forget(seat);
      },
    });
    this.rooms.add(room);
    return { room };
  }
}
