// Finds a room for a player who wants to race, or creates one.
import { modes } from './events.mjs';
import { toClient } from './messages.mjs';
import { Room } from './room.mjs';
import { canBet } from './stakes.mjs';

const maxRoomSize = 10;

// A refusal is the message that tells the client why the player can't race.
const refusalWith = (event, value) => ({ refusal: [event, value] });
const refusalWithPopup = (title, text) => refusalWith(toClient.refused, { message: title, data: text });

export class Matchmaking {
  #lastCodes = new Map(); // account id -> code of the last private room that the player hosted

  // `rooms` is the server's Set of rooms, in which new rooms are added. `onLeave(racer)` is called when a racer leaves a
  // room for good, or when the room closes.
  constructor({ accounts, tournaments, rooms, onLeave }) {
    this.accounts = accounts;
    this.tournaments = tournaments;
    this.rooms = rooms;
    this.onLeave = onLeave;
  }

  // Returns { room } or { refusal }. `headers` are those of the client's connection.
  findOrCreateRoom(account, event, headers) {
    const wantedCar = headers.unit_id;
    const hasCar = !wantedCar || account.cars.some((car) => car.unit_id === wantedCar);
    if (!hasCar) return refusalWithPopup('carsoldout', 'You no longer have this car.|E|1');
    const tournamentRefusal = this.tournaments.refusal(account, event);
    if (tournamentRefusal) return refusalWithPopup('Info', tournamentRefusal);

    if (event.mode === modes.private) {
      const hasCode = headers.action === 'join';
      return hasCode ? this.#findPrivateRoom(account, headers) : this.#createPrivateRoom(account, event, headers);
    }
    const room = this.#findOpenRoom(event) ?? this.#createRoom(event, { size: event.size });
    return { room };
  }

  #findOpenRoom(event) {
    return [...this.rooms].find((room) => room.event.id === event.id && room.lobby.isOpen);
  }

  // Finds the room with the code that the player has entered. If it has a bet, the client asks the player first, and then
  // connects again with that bet in its headers.
  #findPrivateRoom(account, headers) {
    const code = String(headers.roomid).toUpperCase();
    const rooms = [...this.rooms].filter((room) => room.code === code);
    const room = rooms.find(({ lobby }) => lobby.isOpen);
    if (!room) return refusalWith(toClient.roomClosed, whyNoRoomIsOpen(rooms, headers));
    if (!room.bet) return { room };

    const { amount, currency } = room.bet;
    if (!canBet(account, room.bet)) return refusalWithPopup('Info', `You need ${amount} ${currency} to join this room.`);
    const hasAgreedToBet = Number(headers.b_amt) === amount && headers.b_cur === currency;
    if (!hasAgreedToBet) return refusalWithPopup('Bet', `${amount} ${currency}`);
    return { room };
  }

  #createPrivateRoom(account, event, headers) {
    const amount = Number(headers.b_amt);
    const bet = amount > 0 ? { amount, currency: headers.b_cur || 'ZC' } : undefined;
    if (bet && !canBet(account, bet)) return refusalWithPopup('Info', "You don't have enough for this bet. Choose a lower one.");
    const wantedSize = Math.trunc(Number(headers.m_p)) || event.size;
    const room = this.#createRoom(event, {
      size: Math.min(Math.max(wantedSize, 2), maxRoomSize),
      bet,
      code: this.#reusableCodeOf(account),
      hasPickups: headers.pu === 'false' ? false : undefined,
      onNewHost: (racer) => this.#lastCodes.set(racer.account.id, room.code),
    });
    return { room };
  }

  // Returns the code of the player's last room, because friends may have it. Returns undefined if there is none, or if
  // players are waiting in a room with this code.
  #reusableCodeOf(account) {
    const code = this.#lastCodes.get(account.id);
    const isTaken = [...this.rooms].some((room) => room.state === 'LOBBY' && room.code === code);
    return isTaken ? undefined : code;
  }

  #createRoom(event, options) {
    const removeRoom = () => {
      this.rooms.delete(room);
      for (const racer of room.racers) this.onLeave(racer);
    };
    const room = new Room(event, this.accounts, { ...options, onLeave: this.onLeave, onClose: removeRoom });
    this.rooms.add(room);
    return room;
  }
}

// Returns why the player can't enter a private room. `rooms` are the rooms with the code that they have entered.
function whyNoRoomIsOpen(rooms, headers) {
  const isReconnecting = headers.reconnect === 'true';
  const isAboutToStart = rooms.some(({ state, racers }) => state === 'LOBBY' && racers.length > 1);
  const isRunning = rooms.some(({ state }) => state === 'LOADING' || state === 'RACING');
  const wasMissed = isReconnecting && rooms.some(({ state }) => state === 'DONE');
  if (isAboutToStart || isRunning || wasMissed) return 'The race has started without you.';
  if (isReconnecting) return 'The room has closed because there were not enough racers.';

  const hasAgreedToBet = Boolean(headers.b_amt); // the room was still open when the client asked the player
  return hasAgreedToBet ? 'This room is no longer open.' : 'There is no open room with this ID. Check it with your friend.';
}
