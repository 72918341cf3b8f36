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
import { RaceConnection, refuseConnection } from './raceConnection.mjs';
import { isTooLateToStart } from './returning.mjs';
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
      onLeave: (racer) => this.#forgetRacer(racer),
    });
    this.#returnStakesOfLostRaces();
    this.friends = new Friends(accounts, this);
    const raceSockets = this.#startFriendsServer(this.#httpServer);
    raceSockets.of(raceNamespace).on('connection', (socket) => this.#handleRaceConnection(socket));
    this.#startFriendsServer(restServer);
  }

  // Returns the stakes of the races that were running when the server stopped.
  #returnStakesOfLostRaces() {
    const accountsWithStakes = this.accounts.filter(({ bets }) => bets);
    for (const account of accountsWithStakes) returnStakes(account, this.accounts);
  }

  // Lets clients connect to the friends server on this HTTP server. Returns the socket server.
  #startFriendsServer(httpServer) {
    const socketServer = new Server(httpServer, socketOptions);
    socketServer.engine.on('connection', (connection) => this.connectionFaults.interceptMessages(connection));
    socketServer.of('/friends').on('connection', (socket) => this.friends.handleConnection(socket));
    return socketServer;
  }

  #handleRaceConnection(socket) {
    const session = this.accounts.findSession(socket.handshake.headers.authorization);
    if (!session?.login.isActive) {
      refuseConnection(socket, 'Authentication', 'Please log in again.');
      return;
    }
    const eventId = Number(socket.nsp.name.slice('/race-'.length));
    const event = this.events.find(eventId);
    if (!event) {
      refuseConnection(socket, 'Info', 'This race is no longer available.');
      return;
    }
    this.connectionFaults.setPlayer(socket.conn, shownNameOf(session.account));
    const connection = new RaceConnection(this, socket, session, event);
    connection.startHandlingMessages();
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

  // Returns the room of a race whose result the player hasn't received, or undefined. If it is too late to begin the race, a
  // disconnected player leaves the room and gets their bet back.
  unfinishedRaceOf(account) {
    const racer = this.racers.get(account.id);
    if (!racer) return undefined;
    const { room } = racer;
    if (isTooLateToStart(racer, room)) {
      if (!racer.isPresent) room.removeRacer(racer);
      return undefined;
    }
    const hasResult = racer.resultSentAt !== undefined && racer.canReceive;
    const isUnfinished = room.state !== 'LOBBY' && !hasResult;
    return isUnfinished ? room : undefined;
  }

  // True if a race that counts for the player is running without them.
  isRaceRunningWithout(account) {
    const isAbsentRacer = (racer) => racer.account === account && racer.hasStarted && !racer.isPresent;
    return [...this.rooms].some(({ state, racers }) => state === 'RACING' && racers.some(isAbsentRacer));
  }

  #isRaceRunning(eventId) {
    const isRunning = ({ state, lobby }) => state !== 'DONE' && !lobby.isExpired;
    return [...this.rooms].some((room) => room.event.id === eventId && isRunning(room));
  }

  // Call this when a racer has left their room. The player may have a new racer already.
  #forgetRacer(racer) {
    const isCurrent = racer.account && this.racers.get(racer.account.id) === racer;
    if (isCurrent) this.racers.delete(racer.account.id);
  }
}
