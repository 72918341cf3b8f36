// The lobby of a room, where players wait for others. The race is found when the room is full or the waiting time is over.
// Computer opponents take free places, and give them up to players who join later.
import { botNamesForRoom, makeBot } from './bots.mjs';
import { modes } from './events.mjs';
import { extraScoreInterval, toClient } from './messages.mjs';

const lastEntry = 1500; // milliseconds before the end of the waiting time; later, nobody can join
const registerTimeout = 8; // seconds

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
    this.waitsUntil = Date.now() + event.wait * 1000;
    room.runAfter(event.wait, () => this.#findRace());
    const botCount = Math.min(event.bots, size - 1);
    for (let i = 0; i < botCount; i += 1) {
      const joinsAfter = event.wait * (0.2 + 0.7 * Math.random()); // seconds
      room.runAfter(joinsAfter, () => this.#addBot());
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
    const isWaiting = this.room.state === 'LOBBY' && !this.isExpired && this.waitsUntil - Date.now() > lastEntry;
    return isWaiting && this.#players.length < this.room.size;
  }

  // ---- joining ----

  async join(racer) {
    const { racers } = this.room;
    if (this.#isFull) racers.splice(racers.findLastIndex(({ isBot }) => isBot), 1); // removes the last bot
    racers.push(racer);
    if (!this.host) {
      this.#creator = racer;
      this.#setHost(racer);
    }
    this.removeDisconnected();
    await this.register(racer);
  }

  // Registers the client in the lobby. The client ignores further messages until it has answered this one.
  async register(racer) {
    const { size, bet, event } = this.room;
    const secondsLeft = Math.max(0, Math.ceil((this.waitsUntil - Date.now()) / 1000));
    const lobby = {
      c: size,
      t: secondsLeft + 3,
      // the client shows these names in the free places one after another, as if many players were joining
      n: event.mode === modes.private ? [] : this.botNames,
      e_fee_txt: bet ? `BET ${bet.amount} ${bet.currency}` : 'FREE ENTRY',
    };
    const answer = await racer.request(registerTimeout, toClient.joinedRoom, racer.id, lobby, extraScoreInterval);
    if (answer && !racer.hasLeft) this.welcome(racer);
  }

  // Sends a registered client what it needs to know about the lobby.
  welcome(racer) {
    const isCreator = racer === this.#creator;
    if (this.#isPrivate && isCreator) racer.send(toClient.roomCode, this.room.code);
    // the creator's client knows who the host is when it joins, but not after a lost connection
    const knowsHost = isCreator && !racer.isRegistered;
    if (this.#isPrivate && racer === this.host && !knowsHost) racer.send(toClient.newHost, this.#playersInRoom(), racer.id);
    racer.isRegistered = true;
    if (this.room.state === 'LOADING') this.room.sendRaceFound(racer); // the race was found before the client had answered
    this.#sendPlayersInRoom();
  }

  #playersInRoom() {
    const { racers } = this.room;
    return { c: racers.length, n: racers.map((racer) => racer.name) };
  }

  // Call this after each change to the racers in the room. If the room is full, the race is found after one second.
  #sendPlayersInRoom() {
    if (this.room.state !== 'LOBBY') return;
    for (const racer of this.room.racers) if (racer.isRegistered) racer.send(toClient.playersInRoom, this.#playersInRoom());
    if (!this.#isFull) return;
    this.room.runAfter(1, () => {
      if (this.#isFull) this.#findRace();
    });
  }

  #addBot() {
    const { state, racers } = this.room;
    if (state !== 'LOBBY' || this.#isFull) return;
    const takenNames = racers.map((racer) => racer.name);
    const name = this.botNames.find((botName) => !takenNames.includes(botName));
    racers.push(makeBot(name, this.#players.map((player) => player.car)));
    this.#sendPlayersInRoom();
  }

  #findRace() {
    this.removeDisconnected(true); // this may close the room
    if (this.room.state !== 'LOBBY') return;
    const { racers, event } = this.room;
    while (!this.#isFull && racers.filter((racer) => racer.isBot).length < event.bots) this.#addBot();
    if (racers.length < 2) {
      this.isExpired = true; // there is no race; the client notices when its own countdown ends
      return;
    }
    this.room.startLoading();
  }

  // ---- leaving ----

  // Removes players who have been disconnected for too long, so that the others don't wait for them. If all players are
  // disconnected, the room stays open until the race is found: they may be sending its code to friends.
  removeDisconnected(isFindingRace = this.isExpired) {
    if (this.room.state !== 'LOBBY') return;
    const players = this.#players;
    const disconnected = players.filter((player) => !player.isPresent && !player.isReconnecting);
    if (disconnected.length === players.length && !isFindingRace) return;
    for (const player of disconnected) this.room.remove(player);
  }

  // Call this after a racer has been removed from the room.
  handleLeft(racer) {
    if (racer === this.host) this.#replaceHost();
    this.#sendPlayersInRoom();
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
    this.#setHost(players.find((player) => player.isPresent) ?? players[0]);
    if (this.host && this.#isPrivate) this.room.sendToAll(toClient.newHost, this.#playersInRoom(), this.host.id);
  }

  // True if this player may invite others to the room.
  canInvite(account) {
    const isInRoom = this.room.racers.some((racer) => racer.account === account);
    return this.#isPrivate && isInRoom && this.#hostsSoFar.has(account);
  }
}
