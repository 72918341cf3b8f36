// Who is whose friend, who has asked to be, who is blocked, and what friends write each other. Players are known to each
// other by their numbers; all is kept in their accounts.
export const status = { none: 0, requestSent: 1, requestReceived: 2, friend: 3, receiveInvite: 4 };

const mostMessages = 100; // of a chat
const mostFriends = 500;

const without = (list, number) => list.filter((one) => one !== number);

export class Relations {
  constructor(accounts) {
    this.accounts = accounts;
  }

  find(number) {
    return this.accounts.find((one) => one.number === number);
  }
  findAll(numbers) {
    return numbers.map((number) => this.find(number)).filter(Boolean); // some may have deleted their accounts
  }
  of(account) {
    return (account.social ??= { friends: [], requests: [], blocked: [], chats: {} });
  }
  hasBlocked(account, other) {
    return this.of(account).blocked.includes(other.number);
  }
  areApart(account, other) {
    return this.hasBlocked(account, other) || this.hasBlocked(other, account);
  }
  // As the account sees the other.
  between(account, other) {
    if (this.of(account).friends.includes(other.number)) return status.friend;
    if (this.of(account).requests.includes(other.number)) return status.requestReceived;
    return this.of(other).requests.includes(account.number) ? status.requestSent : status.none;
  }

  // ---- changes: true when it is so now ----

  request(account, other) {
    if (this.areApart(account, other) || this.between(account, other) === status.friend) return false;
    if (this.between(account, other) === status.requestReceived) return this.accept(account, other);
    const { requests } = this.of(other);
    if (requests.length >= mostFriends) return false;
    if (!requests.includes(account.number)) requests.push(account.number);
    this.accounts.save(other);
    return true;
  }
  accept(account, other) {
    if (this.between(account, other) !== status.requestReceived) return false;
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

  // ---- chats: the latest message first ----

  write(account, other, m) {
    const t = Date.now();
    for (const [one, { number }, mine] of [[account, other, 1], [other, account, 0]]) {
      const { chats } = this.of(one);
      chats[number] = [{ m, t, mine }, ...(chats[number] ?? [])].slice(0, mostMessages);
    }
    this.#save(account, other);
    return t;
  }
  chat(account, number) {
    return this.of(account).chats[number] ?? [];
  }

  #save(...changed) {
    for (const account of changed) this.accounts.save(account);
  }
}
