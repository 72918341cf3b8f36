// Friends, friend requests, blocked players and chats. Players are identified by their player numbers. Relations are
// stored in the accounts, and each chat in a record of its own.
import path from 'node:path';
import { Records } from '../records.mjs';

// The relation to another player, as the client's FriendConnectionStatus.
export const relation = { none: 0, requestSent: 1, requestReceived: 2, friend: 3, invitationReceived: 4, invitationOver: 8 };

const maxMessages = 5000; // per chat
const maxFriends = 500;

const without = (numbers, removed) => numbers.filter((number) => number !== removed);
const chatIdOf = (numbers) => [...numbers].sort((a, b) => a - b).join('-');

export class Relations {
  // Each chat is { id, numbers, messages, unheard }:
  //   numbers   the player numbers of both players
  //   messages  { m, t, by }: text, time and the sender's number; the latest message is first
  //   unheard   time of the latest message that a player hasn't been notified about, by player number
  #chats;

  constructor(accounts) {
    this.accounts = accounts;
    this.#chats = new Records(path.join(accounts.folder, 'chats'));
    this.#removeChatsOfDeletedAccounts();
  }

  #removeChatsOfDeletedAccounts() {
    for (const chat of this.#chats.all()) {
      const players = this.findPlayers(chat.numbers);
      if (players.length < chat.numbers.length) this.#chats.remove(chat);
    }
  }

  findPlayer(number) {
    return this.accounts.find((account) => account.number === number);
  }
  findPlayers(numbers) {
    return numbers.map((number) => this.findPlayer(number)).filter(Boolean); // some players may have deleted their accounts
  }

  // Returns the player numbers of { friends, requests, blocked }. The requests are those that the player has received.
  socialListsOf(account) {
    account.social ??= { friends: [], requests: [], blocked: [] };
    return account.social;
  }
  hasBlocked(account, other) {
    return this.socialListsOf(account).blocked.includes(other.number);
  }
  // True if one of the players has blocked the other.
  isBlockedBetween(account, other) {
    return this.hasBlocked(account, other) || this.hasBlocked(other, account);
  }
  // Returns the relation from the point of view of `account`.
  relationTo(account, other) {
    const { friends, requests } = this.socialListsOf(account);
    if (friends.includes(other.number)) return relation.friend;
    if (requests.includes(other.number)) return relation.requestReceived;
    return this.socialListsOf(other).requests.includes(account.number) ? relation.requestSent : relation.none;
  }

  // ---- changes; except for `unblock`, they return true if the relation is now as requested ----

  sendFriendRequest(account, other) {
    if (this.isBlockedBetween(account, other)) return false;
    const current = this.relationTo(account, other);
    if (current === relation.friend) return true;
    if (current === relation.requestReceived) return this.acceptFriendRequest(account, other);
    const { requests } = this.socialListsOf(other);
    if (requests.length >= maxFriends) return false;
    if (!requests.includes(account.number)) requests.push(account.number);
    this.accounts.save(other);
    return true;
  }
  acceptFriendRequest(account, other) {
    const current = this.relationTo(account, other);
    if (current === relation.friend) return true;
    if (current !== relation.requestReceived) return false;
    const hasTooManyFriends = (player) => this.socialListsOf(player).friends.length >= maxFriends;
    if (hasTooManyFriends(account) || hasTooManyFriends(other)) return false;
    this.removeFriendAndRequests(account, other);
    this.socialListsOf(account).friends.push(other.number);
    this.socialListsOf(other).friends.push(account.number);
    this.accounts.save(account);
    this.accounts.save(other);
    return true;
  }
  removeFriendAndRequests(account, other) {
    this.#removeFromFriendsAndRequests(account, other.number);
    this.#removeFromFriendsAndRequests(other, account.number);
    this.accounts.save(account);
    this.accounts.save(other);
    return true;
  }
  #removeFromFriendsAndRequests(account, number) {
    const lists = this.socialListsOf(account);
    lists.friends = without(lists.friends, number);
    lists.requests = without(lists.requests, number);
  }
  block(account, other) {
    this.removeFriendAndRequests(account, other);
    const lists = this.socialListsOf(account);
    lists.blocked = [...without(lists.blocked, other.number), other.number];
    this.accounts.save(account);
    return true;
  }
  unblock(account, other) {
    const lists = this.socialListsOf(account);
    lists.blocked = without(lists.blocked, other.number);
    this.accounts.save(account);
  }

  // ---- chats ----

  #findChat(numbers) {
    const id = chatIdOf(numbers);
    return this.#chats.find((chat) => chat.id === id);
  }

  // Adds a message to the chat. Returns its time, which identifies it in the chat.
  addMessage(sender, receiver, text) {
    const numbers = [sender.number, receiver.number];
    const chat = this.#findChat(numbers) ?? { id: chatIdOf(numbers), numbers, messages: [] };
    const latestTime = chat.messages[0]?.t ?? 0;
    const time = Math.max(Date.now(), latestTime + 1); // each message has a different time
    const message = { m: text, t: time, by: sender.number };
    chat.messages = [message, ...chat.messages].slice(0, maxMessages);
    chat.unheard = { [receiver.number]: time }; // a player who answers has seen the earlier messages
    this.#chats.save(chat);
    return time;
  }
  // Returns the messages from the point of view of `account`, the latest first.
  messagesWith(account, otherNumber) {
    const messages = this.#findChat([account.number, otherNumber])?.messages ?? [];
    return messages.map(({ m, t, by }) => ({ m, t, mine: by === account.number ? 1 : 0 }));
  }

  // Returns the latest message of each friend that the player hasn't been notified about: { friend, message }.
  unannouncedMessages(account) {
    const unannounced = [];
    const chats = this.#chats.all().filter(({ unheard }) => unheard?.[account.number]);
    for (const { messages: [message] } of chats) {
      const sender = this.findPlayer(message.by);
      const isFromFriend = sender !== undefined && this.relationTo(account, sender) === relation.friend;
      if (isFromFriend) unannounced.push({ friend: sender, message });
    }
    return unannounced;
  }
  // Marks the other player's messages up to this time as announced.
  markMessagesAnnounced(account, senderNumber, until = Infinity) {
    const chat = this.#findChat([account.number, senderNumber]);
    const unannouncedTime = chat?.unheard?.[account.number];
    if (unannouncedTime === undefined || unannouncedTime > until) return;
    delete chat.unheard[account.number];
    this.#chats.save(chat);
  }
}
