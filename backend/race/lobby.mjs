// The lobby of a room, where players wait for others. The race is found when the room is full or the waiting time is over.
// Computer opponents take free places, and give them up to players who join later.
import { botNamesForRoom, makeBot } from './bots.mjs';
import { modes } from './events.mjs';
import { extraScoreInterval, toClient } from './messages.mjs';
import { secondsUntil, timeAfter } from './times.mjs';

const lastEntry = 1.5; // seconds before the end of the waiting time; later, nobody can join
const registerTimeout = 8; // seconds
// A client gives up when its own countdown ends. It gets this many seconds more, so that the race is found before that.
const extraClientTime = 3;

export class Lobby {
  isExpired = false; // true if there were too few racers when the waiting time was over
  host; // the player who may invite others to a private room
  #creator; // the first host
  #hostsSoFar = new Set(); // accounts; the clients of former hosts continue to offer invitations

  // `onNewHost(racer)` is called when a player becomes the host.
  constructor(room, onNewHost) {
    this.room = room;
    this.onNewHost = onNewHost;
    const { event, size } = room;
    this.botNames = botNamesForRoom();
    this.waitsUntil = timeAfter(Date.now(), event.wait);
    room.runAfter(event.wait, () => this.#endWaiting());
    const botCount = Math.min(event.bots, size - 1);
    for (let i = 0; i < botCount; i += 1) {
      const joinsAfter = event.wait * (0.2 + 0.7 * Math.random()); // seconds
      room.runAfter(joinsAfter, () => this.#addBotIfNotFull());
    }
  }

  get #isFull() {
    return this.room.racers.length >= this.room.size;
  }
  get #players() {
    return this.room.racers.filter((racer) => !racer.isBot);
  }
  get #isPrivate() {
    return this.room.event.mode === modes.private;
  }

  // True if another player can join.
  get isOpen() {
    const isWaiting = this.room.state === 'LOBBY' && !this.isExpired;
    const hasTimeLeft = secondsUntil(this.waitsUntil) > lastEntry;
    const hasSeatForPlayer = this.#players.length < this.room.size; // bots give up their seats
    return isWaiting && hasTimeLeft && hasSeatForPlayer;
  }

  // ---- joining ----

  async join(racer) {
    if (this.#isFull) this.#removeLastBot();
    this.room.racers.push(racer);
    if (!this.host) {
      this.#creator = racer;
      this.#setHost(racer);
    }
    this.removeDisconnected();
    await this.registerClient(racer);
  }
  #removeLastBot() {
    const { racers } = this.room;
    const index = racers.findLastIndex((racer) => racer.isBot);
    racers.splice(index, 1);
  }

  // Registers the client in the lobby. The client ignores further messages until it has answered this one.
  async registerClient(racer) {
    const { size, bet, event } = this.room;
    const secondsLeft = Math.max(0, Math.ceil(secondsUntil(this.waitsUntil)));
    const lobby = {
      c: size,
      t: secondsLeft + extraClientTime,
      // the client shows these names in the next free place in quick succession, as if it were choosing an opponent
      n: this.#isPrivate ? [] : this.botNames,
      e_fee_txt: bet ? `BET ${bet.amount} ${bet.currency}` : 'FREE ENTRY',
    };
    const answer = await racer.request(registerTimeout, toClient.joinedRoom, racer.id, lobby, extraScoreInterval);
    if (answer && !racer.hasLeft) this.completeRegistration(racer);
  }

  // Call this when a client is in the lobby. Sends it what it needs to know there.
  completeRegistration(racer) {
    if (this.#isPrivate) this.#sendCodeAndHost(racer);
    racer.isRegistered = true;
    const wasRaceFound = this.room.state === 'LOADING'; // before the client had answered
    if (wasRaceFound) this.room.sendRaceFound(racer);
    this.#handleRacersChanged();
  }

  // Sends the code of a private room to its creator, and notifies the host that they are the host.
  #sendCodeAndHost(racer) {
    const isCreator = racer === this.#creator;
    if (isCreator) racer.send(toClient.roomCode, this.room.code);
    // The creator's client knows who the host is when it joins, but not after a lost connection.
    const knowsHost = isCreator && !racer.isRegistered;
    if (racer === this.host && !knowsHost) racer.send(toClient.newHost, this.#racerCountAndNames(), racer.id);
  }

  // Returns the number and the names of the racers in the room, as the client's MMData.
  #racerCountAndNames() {
    const { racers } = this.room;
    return { c: racers.length, n: racers.map((racer) => racer.name) };
  }

  // Call this after each change to the racers in the room. If the room is full, the race is found after one second.
  #handleRacersChanged() {
    if (this.room.state !== 'LOBBY') return;
    const registered = this.room.racers.filter((racer) => racer.isRegistered);
    for (const racer of registered) racer.send(toClient.playersInRoom, this.#racerCountAndNames());
    if (!this.#isFull) return;
    this.room.runAfter(1, () => {
      if (this.#isFull) this.#endWaiting();
    });
  }

  #addBotIfNotFull() {
    const { state, racers } = this.room;
    if (state !== 'LOBBY' || this.#isFull) return;
    const takenNames = racers.map((racer) => racer.name);
    const name = this.botNames.find((botName) => !takenNames.includes(botName));
    const playerCars = this.#players.map((player) => player.car);
    racers.push(makeBot(name, playerCars));
    this.#handleRacersChanged();
  }

  // Finds the race, or lets the room expire if there are too few racers.
  #endWaiting() {
    this.removeDisconnected({ isWaitingOver: true }); // this may close the room
    if (this.room.state !== 'LOBBY') return;
    this.#fillWithBots();
    if (this.room.racers.length >= 2) this.room.startLoading();
    else this.isExpired = true; // the client notices when its own countdown ends
  }
  #fillWithBots() {
    const { racers, event } = this.room;
    const botCount = () => racers.filter((racer) => racer.isBot).length;
    while (!this.#isFull && botCount() < event.bots) this.#addBotIfNotFull();
  }

  // ---- leaving ----

  // Removes players who have been disconnected for too long, so that the others don't wait for them. If all players are
  // disconnected, the room stays open until it is full or the waiting time is over: they may be sending its code to
  // friends.
  removeDisconnected({ isWaitingOver = this.isExpired } = {}) {
    if (this.room.state !== 'LOBBY') return;
    const players = this.#players;
    const disconnected = players.filter((player) => !player.isPresent && !player.isReconnecting);
    const areAllDisconnected = disconnected.length === players.length;
    if (areAllDisconnected && !isWaitingOver) return;
    for (const player of disconnected) this.room.removeRacer(player);
  }

  // Call this after a racer has been removed from the room.
  handleRacerLeft(racer) {
    if (racer === this.host) this.#replaceHost();
    this.#handleRacersChanged();
  }

  // ---- the host ----

  #setHost(racer) {
    this.host = racer;
    if (!racer) return;
    this.#hostsSoFar.add(racer.account);
    this.onNewHost(racer);
  }
  #replaceHost() {
    const players = this.#players;
    const newHost = players.find((player) => player.isPresent) ?? players[0];
    this.#setHost(newHost); // undefined if no player is left
    if (newHost && this.#isPrivate) this.room.sendToAll(toClient.newHost, this.#racerCountAndNames(), newHost.id);
  }

  // True if this player may invite others to the room.
  canInvite(account) {
    return this.#isPrivate && this.room.hasPlayer(account) && this.#hostsSoFar.has(account);
  }
}
