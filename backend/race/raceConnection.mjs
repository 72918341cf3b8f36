// The connection of a client that wants to race, until the player is in a room. From then on, the client's messages are
// handled by racerMessages.mjs.
//
// The client sends the header `reconnect` after a lost connection, and `continue` after a restart of the game.
import { selectedCarOf } from '../accounts.mjs';
import { cardNames } from '../cards.mjs';
import { shownNameOf } from '../profile.mjs';
import { racerKey } from '../reports.mjs';
import { clientStatus, handleMessages, toClient } from './messages.mjs';
import { Racer } from './racer.mjs';
import { racerHandlersFor } from './racerMessages.mjs';
import { bringClientUpToDate } from './returning.mjs';

const maxCards = 2; // power-up cards that a player can take into a race

export class RaceConnection {
  // `session` is the player's { account, login }, see Accounts.
  constructor(raceServer, socket, session, event) {
    this.raceServer = raceServer;
    this.socket = socket;
    this.session = session;
    this.account = session.account;
    this.event = event;
    this.headers = socket.handshake.headers;
    this.continuesRace = this.headers.continue === 'true';
    // When the player enters a room, most of these handlers are replaced.
    this.handlers = {
      lt: (values, reply) => reply(1),
      gr: ([ping], reply) => this.#handleJoinRequest(ping, reply),
      ur: ([status], reply) => this.#handleReconnect(status, reply),
    };
  }

  startHandlingMessages() {
    const { socket } = this;
    handleMessages(socket, shownNameOf(this.account), this.handlers);
    const stopWatching = this.raceServer.accounts.watchLogin(this.session, () => {
      socket.emit(toClient.raceClosed, 'You are no longer logged in on this device.');
      socket.disconnect();
    });
    socket.on('disconnect', (reason) => {
      stopWatching();
      this.#handleDisconnect(reason);
    });
    const isReconnecting = this.headers.reconnect === 'true' && !this.continuesRace;
    if (isReconnecting && this.#racer) this.#connectTo(this.#racer);
  }

  // The player's racer, or undefined if they aren't in a room.
  get #racer() {
    return this.raceServer.racers.get(this.account.id);
  }

  #handleJoinRequest(ping, reply) {
    if (ping > this.event.mostPing) {
      reply('Your connection is too slow for a race right now.');
      return;
    }
    const sendAcceptance = () => reply('Y');
    if (this.continuesRace) this.#continueRace(sendAcceptance);
    else {
      sendAcceptance();
      this.#joinRoom();
    }
  }

  // Reconnects a client whose player isn't in a room. It lost the connection before it got into one, or was away from the
  // lobby for too long. The lobby may still be open.
  #handleReconnect(status, reply) {
    const sendAcceptance = () => reply({ d: [], l_c: [] });
    // A client that continues a race may have lost the connection again before it received the race.
    if (this.continuesRace) this.#continueRace(sendAcceptance);
    else if (status > clientStatus.inLobby) this.socket.emit(toClient.raceClosed, 'This race is over.');
    else {
      sendAcceptance();
      this.#joinRoom();
    }
  }

  #joinRoom() {
    const previousRacer = this.#racer;
    // This may close the old room, and returns what the player has staked there.
    if (previousRacer && !previousRacer.hasStarted) previousRacer.room.removeRacer(previousRacer);
    const { room, refusal } = this.raceServer.matchmaking.findOrCreateRoom(this.account, this.event, this.headers);
    if (refusal) {
      this.socket.emit(...refusal);
      return;
    }
    previousRacer?.room.removeRacer(previousRacer);

    const racer = this.#createRacer(room);
    this.raceServer.racers.set(this.account.id, racer);
    this.#connectTo(racer);
    room.lobby.join(racer);
  }

  #createRacer(room) {
    const { account, headers } = this;
    const wantedCards = (headers.selected_pu ?? '').split('|');
    return new Racer({
      account,
      room,
      name: shownNameOf(account),
      id: racerKey(account),
      car: account.cars.find((car) => car.unit_id === headers.unit_id) ?? selectedCarOf(account),
      selectedCards: wantedCards.filter((name) => cardNames.includes(name)).slice(0, maxCards),
      isPremium: account.isPremium,
    });
  }

  // Lets the player continue the race that they haven't finished. `sendAcceptance` is called if there is one.
  #continueRace(sendAcceptance) {
    const racer = this.#racer;
    // The game has been restarted, so its old connection is lost, even if that hasn't been noticed yet.
    if (racer && racer.socket !== this.socket) racer.room.handleDisconnect(racer);
    const canContinue = racer !== undefined && this.raceServer.unfinishedRaceOf(this.account) !== undefined;
    if (!canContinue) {
      refuseConnection(this.socket, 'Info', 'This race is over.');
      return;
    }

    const { room } = racer;
    sendAcceptance();
    this.#connectTo(racer);
    racer.canReceive = true;
    if (room.state === 'LOADING') room.handleRacerReturned(racer);
    bringClientUpToDate(room, racer, clientStatus.connected);
  }

  // From now on, this connection belongs to the racer.
  #connectTo(racer) {
    racer.replaceSocket(this.socket);
    Object.assign(this.handlers, racerHandlersFor(racer.room, racer));
  }

  #handleDisconnect(reason) {
    const racer = this.#racer;
    const isInUse = racer?.socket === this.socket;
    if (!isInUse) return;
    const hasLeft = reason === 'client namespace disconnect';
    if (hasLeft) racer.room.removeRacer(racer);
    else racer.room.handleDisconnect(racer);
  }
}

// Tells the client why the player can't race, and closes the connection soon after.
export function refuseConnection(socket, title, text) {
  socket.emit(toClient.refused, { message: title, data: text });
  setTimeout(() => socket.disconnect(), 5000);
}
