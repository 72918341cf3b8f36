// Finds a room for a player who wants to race, or creates one.
import { modes } from './events.mjs';
import { toClient } from './messages.mjs';
import { Room } from './room.mjs';
import { canBet } from './stakes.mjs';

const maxRoomSize = 10;

// A refusal is the message that tells the client why the player can't race.
const refuse = (event, value) => ({ refusal: [event, value] });
const refuseWithPopup = (title, text) => refuse(toClient.refused, { message: title, data: text });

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
  findRoom(account, event, headers) {
    const hasCar = !headers.unit_id || account.cars.some((car) => car.unit_id === headers.unit_id);
    if (!hasCar) return refuseWithPopup('carsoldout', 'You no longer have this car.|E|1');
    const tournamentRefusal = this.tournaments.refusal(account, event);
    if (tournamentRefusal) return refuseWithPopup('Info', tournamentRefusal);
    if (event.mode !== modes.private) return { room: this.#findOpenRoom(event) ?? this.#createRoom(event, { size: event.size }) };
    return headers.action === 'join' ? this.#joinPrivateRoom(account, headers) : this.#createPrivateRoom(account, event, headers);
  }

  #findOpenRoom(event) {
    return [...this.rooms].find((room) => room.event.id === event.id && room.lobby.isOpen);
  }

  #joinPrivateRoom(account, headers) {
    const code = String(headers.roomid).toUpperCase();
    const rooms = [...this.rooms].filter((room) => room.code === code);
    const room = rooms.find(({ lobby }) => lobby.isOpen);
    if (!room) return refuse(toClient.roomClosed, reasonForNoRoom(rooms, headers));
    if (!room.bet) return { room };
    const { amount, currency } = room.bet;
    if (!canBet(account, room.bet)) return refuseWithPopup('Info', `You need ${amount} ${currency} to join this room.`);
    const hasAgreed = Number(headers.b_amt) === amount && headers.b_cur === currency;
    return hasAgreed ? { room } : refuseWithPopup('Bet', `${amount} ${currency}`);
  }

  #createPrivateRoom(account, event, headers) {
    const amount = Number(headers.b_amt);
    const bet = amount > 0 ? { amount, currency: headers.b_cur || 'ZC' } : undefined;
    if (bet && !canBet(account, bet)) return refuseWithPopup('Info', "You don't have enough for this bet. Choose a lower one.");
    const wantedSize = Math.trunc(Number(headers.m_p)) || event.size;
    const room = this.#createRoom(event, {
      size: Math.min(Math.max(wantedSize, 2), maxRoomSize),
      bet,
      code: this.#reusableCode(account),
      hasPickups: headers.pu === 'false' ? false : undefined,
      onNewHost: (racer) => this.#lastCodes.set(racer.account.id, room.code),
    });
    return { room };
  }

  // Returns the code of the player's last room, because friends may have it. Returns undefined if there is none, or if a
  // room of another host has this code now.
  #reusableCode(account) {
    const code = this.#lastCodes.get(account.id);
    const isTaken = [...this.rooms].some((room) => room.state === 'LOBBY' && room.code === code);
    return isTaken ? undefined : code;
  }

  #createRoom(event, options) {
    const room = new Room(event, this.accounts, {
      ...options,
      onLeave: this.onLeave,
      onClose: () => {
        this.rooms.delete(room);
        for (const racer of room.racers) this.onLeave(racer);
      },
    });
    this.rooms.add(room);
    return room;
  }
}

// Returns why the player can't enter a private room. `rooms` are the rooms with the code that they have entered.
function reasonForNoRoom(rooms, headers) {
  const isReconnecting = headers.reconnect === 'true';
  const hasStarted = ({ state, racers }) => {
    if (state === 'LOBBY') return racers.length > 1;
    return state !== 'DONE' || isReconnecting;
  };
  if (rooms.some(hasStarted)) return 'The race has started without you.';
  if (isReconnecting) return 'The room has closed because there were not enough racers.';
  return headers.b_amt ? 'This room is no longer open.' : 'There is no open room with this ID. Check it with your friend.';
}
