// The race server. It accepts the connections of players who want to race, and knows all rooms.
//
// Races have a port of their own. The reason is that the client sends the same headers for all sockets to one address,
// and races need special ones. The friends server can be reached on both ports.
import http from 'node:http';
import { Server } from 'socket.io';
import { Leaderboards } from '../leaderboards.mjs';
import { shownNameOf } from '../profile.mjs';
import { Tournaments } from '../tournaments.mjs';
import { ConnectionFaults } from './connectionFaults.mjs';
import { Events } from './events.mjs';
import { Friends } from './friends.mjs';
import { Matchmaking } from './matchmaking.mjs';
import { RaceConnection, refuse } from './raceConnection.mjs';
import { isTooLateFor } from './returning.mjs';
import { returnStakes } from './stakes.mjs';

const socketOptions = {
  transports: ['websocket'],
  serveClient: false,
  pingInterval: 4000, // milliseconds
  pingTimeout: 4000,
  maxHttpBufferSize: 100_000, // bytes; a client that sends a longer message is disconnected
};
const raceNamespace = /^\/race-\d{1,9}$/; // with the number of the event

export class RaceServer {
  events = new Events();
  rooms = new Set();
  racers = new Map(); // account id -> the player's racer, while they are in a room
  connectionFaults = new ConnectionFaults();
  #httpServer = http.createServer((request, response) => response.writeHead(404).end());

  // `restServer` is the HTTP server of the other endpoints.
  constructor(accounts, restServer) {
    this.accounts = accounts;
    this.tournaments = new Tournaments(accounts, this.events, (eventId) => this.#isRaceRunning(eventId));
    this.leaderboards = new Leaderboards(accounts, this.tournaments);
    this.matchmaking = new Matchmaking({
      accounts,
      tournaments: this.tournaments,
      rooms: this.rooms,
      onLeave: (racer) => this.#removeRacer(racer),
    });
    // The races of these players ended when the server stopped.
    for (const account of accounts.filter(({ bets }) => bets)) returnStakes(account, accounts);
    this.friends = new Friends(accounts, this);
    const raceSockets = this.#acceptFriends(this.#httpServer);
    raceSockets.of(raceNamespace).on('connection', (socket) => this.#acceptRacer(socket));
    this.#acceptFriends(restServer);
  }

  // Lets clients connect to the friends server on this HTTP server. Returns the socket server.
  #acceptFriends(httpServer) {
    const socketServer = new Server(httpServer, socketOptions);
    socketServer.engine.on('connection', (connection) => this.connectionFaults.add(connection));
    socketServer.of('/friends').on('connection', (socket) => this.friends.accept(socket));
    return socketServer;
  }

  #acceptRacer(socket) {
    const session = this.accounts.findSession(socket.handshake.headers.authorization);
    if (!session?.login.isActive) {
      refuse(socket, 'Authentication', 'Please log in again.');
      return;
    }
    const event = this.events.find(Number(socket.nsp.name.slice('/race-'.length)));
    if (!event) {
      refuse(socket, 'Info', 'This race is no longer available.');
      return;
    }
    this.connectionFaults.setPlayer(socket.conn, shownNameOf(session.account));
    new RaceConnection(this, socket, session, event).start();
  }

  listen(port, host) {
    return new Promise((resolve, reject) => {
      this.#httpServer.once('error', reject);
      this.#httpServer.listen(port, host, resolve);
    });
  }

  // Returns how a client connects to an event, as the client's MultiplayerRaceDetails. `baseUrl` is the address that the
  // client uses for the other endpoints.
  connectionDetails({ id, mode, title }, baseUrl) {
    const url = new URL(baseUrl);
    url.port = this.#httpServer.address().port;
    return { event_id: id, m_url: url.origin, name_space: `/race-${id}`, mode, title };
  }

  // ---- the players' races ----

  // Returns the room of a race that the player hasn't finished, or undefined. If it is too late to begin the race, a
  // disconnected player leaves the room and gets their bet back.
  unfinishedRaceOf(account) {
    const racer = this.racers.get(account.id);
    if (!racer) return undefined;
    const { room } = racer;
    const isTooLate = isTooLateFor(racer, room);
    if (isTooLate && !racer.isPresent) room.remove(racer);
    const hasResult = racer.resultSentAt !== undefined && racer.canReceive;
    return room.state === 'LOBBY' || isTooLate || hasResult ? undefined : room;
  }

  // True if a race that counts for the player is running without them.
  isRaceRunningWithout(account) {
    const isAbsentRacer = (racer) => racer.account === account && racer.hasStarted && !racer.isPresent;
    return [...this.rooms].some(({ state, racers }) => state === 'RACING' && racers.some(isAbsentRacer));
  }

  #isRaceRunning(eventId) {
    return [...this.rooms].some(({ event, state, lobby }) => event.id === eventId && state !== 'DONE' && !lobby.isExpired);
  }

  #removeRacer(racer) {
    const isCurrent = racer.account && this.racers.get(racer.account.id) === racer;
    if (isCurrent) this.racers.delete(racer.account.id);
  }
}
