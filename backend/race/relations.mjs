// Friends, friend requests, blocked players and chats. Players are identified by their player numbers. Relations are
// stored in the accounts, and each chat in a record of its own.
import path from 'node:path';
import { Records } from '../records.mjs';

export const status = { none: 0, requestSent: 1, requestReceived: 2, friend: 3, receiveInvite: 4, inviteOver: 8 };

const mostMessages = 5000; // per chat
const mostFriends = 500;

const without = (list, number) => list.filter((one) => one !== number);

const chatIdOf = (...numbers) => numbers.sort((a, b) => a - b).join('-');

export class Relations {
  // { id, numbers, messages, unheard }. The messages are { m, t, by }, the latest first. `unheard` contains the time of
  // the latest message that a player hasn't been notified about, by player number.
  #chats;

  constructor(accounts) {
    this.accounts = accounts;
    this.#chats = new Records(path.join(accounts.folder, 'chats'));
    for (const chat of this.#chats.all()) if (this.findAll(chat.numbers).length < chat.numbers.length) this.#chats.remove(chat);
  }

  find(number) {
    return this.accounts.find((one) => one.number === number);
  }
  findAll(numbers) {
    return numbers.map((number) => this.find(number)).filter(Boolean); // some players may have deleted their accounts
  }
  of(account) {
    return (account.social ??= { friends: [], requests: [], blocked: [] });
  }
  hasBlocked(account, other) {
    return this.of(account).blocked.includes(other.number);
  }
  areApart(account, other) {
    return this.hasBlocked(account, other) || this.hasBlocked(other, account);
  }
  // Returns the relation from the point of view of `account`.
  between(account, other) {
    if (this.of(account).friends.includes(other.number)) return status.friend;
    if (this.of(account).requests.includes(other.number)) return status.requestReceived;
    return this.of(other).requests.includes(account.number) ? status.requestSent : status.none;
  }

  // ---- changes; each returns true if the relation is now as requested ----

  request(account, other) {
    if (this.areApart(account, other)) return false;
    if (this.between(account, other) === status.friend) return true;
    if (this.between(account, other) === status.requestReceived) return this.accept(account, other);
    const { requests } = this.of(other);
    if (requests.length >= mostFriends) return false;
    if (!requests.includes(account.number)) requests.push(account.number);
    this.accounts.save(other);
    return true;
  }
  accept(account, other) {
    if (this.between(account, other) !== status.requestReceived) return this.between(account, other) === status.friend;
    if ([account, other].some((one) => this.of(one).friends.length >= mostFriends)) return false;
    this.part(account, other);
    this.of(account).friends.push(other.number);
    this.of(other).friends.push(account.number);
    this.#save(account, other);
    return true;
  }
  part(account, other) {
    for (const [one, { number }] of [[account, other], [other, account]]) {
      const social = this.of(one);
      social.friends = without(social.friends, number);
      social.requests = without(social.requests, number);
    }
    this.#save(account, other);
    return true;
  }
  block(account, other) {
    this.part(account, other);
    this.of(account).blocked = [...without(this.of(account).blocked, other.number), other.number];
    this.accounts.save(account);
    return true;
  }
  unblock(account, other) {
    this.of(account).blocked = without(this.of(account).blocked, other.number);
    this.accounts.save(account);
  }

  // ---- chats ----

  write(account, other, m) {
    const numbers = [account.number, other.number];
    const chat = this.#chatOf(...numbers) ?? { id: chatIdOf(...numbers), numbers, messages: [] };
    const t = Math.max(Date.now(), (chat.messages[0]?.t ?? 0) + 1); // each message in a chat has a different time
    chat.messages = [{ m, t, by: account.number }, ...chat.messages].slice(0, mostMessages);
    chat.unheard = { [other.number]: t }; // a player who answers has seen the earlier messages
    this.#chats.save(chat);
    return t;
  }
  // Returns the messages from the point of view of `account`.
  chat(account, number) {
    const messages = this.#chatOf(account.number, number)?.messages ?? [];
    return messages.map(({ m, t, by }) => ({ m, t, mine: by === account.number ? 1 : 0 }));
  }

  // Returns the latest message of each friend that the player hasn't been notified about: [[friend, { m, t }], ...].
  unheard(account) {
    const chats = this.#chats.all().filter(({ unheard }) => unheard?.[account.number]);
    const latest = chats.map(({ messages: [message] }) => [this.find(message.by), message]);
    return latest.filter(([friend]) => friend && this.between(account, friend) === status.friend);
  }
  // Marks the other player's messages up to this time as announced.
  hear(account, number, until = Infinity) {
    const chat = this.#chatOf(account.number, number);
    if (!(chat?.unheard?.[account.number] <= until)) return;
    delete chat.unheard[account.number];
    this.#chats.save(chat);
  }
  #chatOf(...numbers) {
    const id = chatIdOf(...numbers);
    return this.#chats.find((one) => one.id === id);
  }

  #save(...changed) {
    for (const account of changed) this.accounts.save(account);
  }
}
