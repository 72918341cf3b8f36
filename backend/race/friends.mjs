// The friends server: lists of players, friend requests, chats, and invitations to private races.
import { selectedCarOf } from '../accounts.mjs';
import { badgeOf } from '../cars.mjs';
import { leagueName, levelOf } from '../leagues.mjs';
import { avatarOf, pictureOf, shownNameOf } from '../profile.mjs';
import { keepReport, racerOf } from '../reports.mjs';
import { modes } from './events.mjs';
import { Relations, status } from './relations.mjs';
import { winsOf } from './results.mjs';
import { forms, listen } from './wire.mjs';

const pageSize = 20;
const messagesInPage = 50;
const toAnswer = 20_000; // milliseconds; the client may be busy loading
const tellsAgain = 5000; // milliseconds until messages are sent again that a client couldn't announce
const tabs = { friends: 0, notifications: 2, chat: 3 }; // in the client's friends screen

const isReplay = (key) => key.startsWith('r-'); // computer opponents have such keys

const page = (list, start, size = pageSize) => {
  const from = Math.max(0, start);
  const data = list.slice(from, from + size);
  return { load_more: from + data.length < list.length ? 1 : 0, end_index: from + data.length, data };
};

export class Friends {
  #sockets = new Map(); // account id -> sockets of its clients
  #invitations = new Map(); // account -> [{ host, room }], at most one from each host
  #busy = new Set(); // accounts whose clients couldn't announce a message

  constructor(accounts, races) {
    Object.assign(this, { accounts, races, relations: new Relations(accounts) });
    setInterval(() => this.#endInvitations(), 1000).unref();
    setInterval(() => this.#tellBusy(), tellsAgain).unref();
  }

  welcome(socket) {
    const who = this.accounts.whoHas(socket.handshake.headers.authorization);
    const isKnown = who?.login.isActive === true;
    socket.emit('register', isKnown ? 1 : 0);
    if (!isKnown) return;
    const { account } = who;
    const sockets = this.#sockets.get(account.id) ?? new Set();
    this.#sockets.set(account.id, sockets.add(socket));
    const forget = this.accounts.watch(who, () => {
      socket.emit('register', 0);
      socket.disconnect();
    });
    socket.on('disconnect', () => {
      forget();
      if (sockets.delete(socket) && sockets.size === 0) this.#sockets.delete(account.id);
    });
    this.#tellCount(account);
    listen(socket, shownNameOf(account), this.#answersFor(account, socket), forms.friends);
    this.#tellUnheard(account);
  }

  #tell(account, ...message) {
    for (const socket of this.#sockets.get(account.id) ?? []) socket.emit(...message);
  }
  #tellCount(account) {
    this.#tell(account, 'nc', this.#notificationsOf(account).length);
  }
  #notify(account, other, changes) {
    this.#tell(account, 'friend_notification', [{ ...this.#infoFor(account, other), ...changes }]);
    this.#tellCount(account);
  }

  // ---- chat messages, which are announced to the player once ----

  // Sends a chat message to a player. During a race, the client can't announce it. It replies so, and gets the message
  // again later. If there is no reply although the client is connected, the message counts as announced.
  #tellMessage(account, friend, { m: msg, t }) {
    const news = { ...this.#infoFor(account, friend), msg_type: 1, msg, t, nav_key: tabs.chat };
    for (const socket of this.#sockets.get(account.id) ?? [])
      socket.timeout(toAnswer).emit('friend_notification', [news], (error, isAnnounced) => {
        if (error ? socket.connected : isAnnounced) this.relations.hear(account, friend.number, t);
        else this.#busy.add(account);
      });
  }
  #tellUnheard(account) {
    for (const [friend, message] of this.relations.unheard(account)) this.#tellMessage(account, friend, message);
  }
  #tellBusy() {
    const accounts = [...this.#busy];
    this.#busy.clear();
    for (const account of accounts) this.#tellUnheard(account);
  }

  // For tests: returns the chat with another player as the client has stored it.
  heldChat(account, number) {
    const [socket] = this.#sockets.get(account.id) ?? [];
    return socket?.timeout(5000).emitWithAck('get_chat', number);
  }

  // ---- players as the client lists them ----

  #isOnline(account) {
    return this.#sockets.has(account.id);
  }
  #infoFor(account, other) {
    const avatar = avatarOf(other);
    return {
      name: shownNameOf(other),
      user_id: other.number,
      level: other.level,
      pic_id: '',
      pic_url: pictureOf(avatar),
      a_car_type: avatar.car_type,
      active_status: this.#isOnline(other) ? 1 : 0,
      connection_status: this.relations.between(account, other),
      roomid: '',
      is_b: this.relations.hasBlocked(account, other) ? 1 : 0,
      msg_type: 0,
      msg: '',
      t: 0,
      show: '',
      nav_key: tabs.friends,
    };
  }
  #friendsOf(account) {
    const friends = this.relations.findAll(this.relations.of(account).friends);
    return friends.sort((a, b) => this.#isOnline(b) - this.#isOnline(a)); // players who are online come first
  }
  #strangersTo(account, isWanted) {
    const isStranger = (other) => other !== account && !this.relations.areApart(account, other) && this.relations.between(account, other) !== status.friend;
    return this.accounts.filter((other) => isStranger(other) && isWanted(other));
  }
  #invitationsOf(account) {
    const isOpen = ({ host, room }) => room.hasSpace && !room.seats.some((seat) => seat.account === account) && !this.relations.areApart(account, host);
    return (this.#invitations.get(account) ?? []).filter(isOpen);
  }
  #notificationsOf(account) {
    const invitations = this.#invitationsOf(account).map(({ host, room }) => ({ ...this.#infoFor(account, host), ...this.#invitation(room) }));
    const requests = this.relations.findAll(this.relations.of(account).requests).map((other) => this.#infoFor(account, other));
    return [...invitations, ...requests];
  }
  #invitation({ code, bet }) {
    const stake = bet ? ` (bet: ${bet.amount} ${bet.currency})` : '';
    return { connection_status: status.receiveInvite, roomid: code, msg: `Invited you to a private race${stake}`, nav_key: tabs.notifications };
  }
  #profileFor(account, other) {
    const { name, pic_id, pic_url, a_car_type, user_id, connection_status, is_b, active_status } = this.#infoFor(account, other);
    const is_rep = (other.reports ?? []).some(({ by }) => by === account.number);
    const record = { l: other.level, ...winsOf(other), ln: leagueName(levelOf(other.rating)), batch_id: badgeOf(selectedCarOf(other)) };
    return { name, pic_id, pic_url, a_car_type, ...record, is_rep, c_rep: 1, is_nft: 0, user_id, connection_status, is_b, a_s: active_status };
  }

  // ---- invitations ----

  #invite(account, other, code) {
    const room = [...this.races.rooms].find((one) => one.code === code && one.hasSpace);
    if (!room?.letsInvite(account) || this.relations.areApart(account, other) || !this.#isOnline(other)) return false;
    const others = (this.#invitations.get(other) ?? []).filter((one) => one.room !== room && one.host !== account);
    this.#invitations.set(other, [...others, { host: account, room }]);
    this.#notify(other, account, this.#invitation(room));
    return true;
  }
  #forgetInvitation(account, code) {
    this.#invitations.set(account, (this.#invitations.get(account) ?? []).filter(({ room }) => room.code !== code));
    this.#tellCount(account);
  }
  // Ends invitations to rooms that have filled, started or closed, because nobody else informs the invited players. A
  // player who has a seat in the room needs no invitation either.
  #endInvitations() {
    for (const [account, invitations] of this.#invitations) {
      const open = this.#invitationsOf(account);
      if (open.length) this.#invitations.set(account, open);
      else this.#invitations.delete(account);
      for (const { host, room } of invitations)
        if (!open.some((one) => one.room === room)) this.#notify(account, host, { ...this.#invitation(room), connection_status: status.inviteOver });
    }
  }
  // Returns how to reach the room. Whether it is still open is checked when the player connects.
  #join(account, code, baseUrl) {
    const event = this.#invitationsOf(account).find(({ room }) => room.code === code)?.room.event ?? this.races.events.ofMode(modes.private);
    return this.races.details(event, baseUrl);
  }

  // ---- requests from the client ----

  #answersFor(account, socket) {
    const { relations } = this;
    const baseUrl = `http://${socket.handshake.headers.host}`;
    // Answers requests for the pages of a list. The order stays the same until the first page is requested again, even if
    // players go online or offline.
    const list = (find) => {
      let listed = [];
      return ([start, ...values], reply) => {
        if (start <= 0 || !listed.length) listed = find(...values);
        const { data, ...rest } = page(listed, start);
        reply({ ...rest, data: data.map((other) => this.#infoFor(account, other)) });
      };
    };
    // Answers requests that change the relation to another player. That player is notified.
    const change = (act) => ([number], reply) => {
      const other = relations.find(number);
      const isDone = other !== undefined && other !== account && act.call(relations, account, other);
      reply(isDone);
      if (!isDone) return;
      this.#notify(other, account, { nav_key: relations.between(other, account) === status.requestReceived ? tabs.notifications : tabs.friends });
      // the client only expects to have sent a request, so it must be notified as well
      const haveBothAsked = act === relations.request && relations.between(account, other) === status.friend;
      if (haveBothAsked) this.#notify(account, other, { nav_key: tabs.friends });
      else this.#tellCount(account);
    };
    // True if the player's name contains the text, or if it is their number. The number can also be written as the client
    // shows it: "#242574915" or "Ann #242574915".
    const isNamed = (text) => (other) =>
      shownNameOf(other).toLowerCase().includes(text.toLowerCase()) || String(other.number) === /(?:^|#)(\d+)$/.exec(text.trim())?.[1];
    return {
      get_frds: list(() => this.#friendsOf(account)),
      mm_friends: list(() => this.#friendsOf(account)),
      find_players: list(() => this.#strangersTo(account, () => true)),
      mm_find_players: list(() => this.#strangersTo(account, (other) => this.#isOnline(other))),
      search: list((text) => (text ? this.accounts.filter((other) => other !== account && !relations.hasBlocked(other, account) && isNamed(text)(other)) : [])),
      blocklist: list(() => relations.findAll(relations.of(account).blocked)),
      friend_request: list(() => relations.findAll(relations.of(account).requests)),
      notifications: ([start], reply) => reply(page(this.#notificationsOf(account), start)),

      request: change(relations.request),
      accept: change(relations.accept),
      cancel: change(relations.part),
      remove: change(relations.part),
      block: change(relations.block),
      unblock: ([number], reply) => {
        const other = relations.find(number);
        if (other) relations.unblock(account, other);
        reply(other ? relations.between(account, other) : status.none);
      },

      chat: ([number, start], reply) => {
        reply(page(relations.chat(account, number), start, messagesInPage));
        relations.hear(account, number);
      },
      send_msg: ([number, text], reply) => {
        const other = relations.find(number);
        // 0 instead of a time: the message wasn't sent
        if (!text || !other || relations.between(account, other) !== status.friend) return void reply(0);
        const t = relations.write(account, other, text);
        reply(t);
        this.#tellMessage(other, account, { m: text, t });
        return undefined;
      },

      invite: ([number, code], reply) => {
        const other = relations.find(number);
        reply(other !== undefined && other !== account && this.#invite(account, other, code));
      },
      join: ([code], reply) => reply(this.#join(account, code, baseUrl)),
      invite_reject: ([code], reply) => {
        this.#forgetInvitation(account, code);
        reply(true);
      },

      report_player: ([text], reply) => reply(keepReport(this.accounts, account, text, ({ user_id }) => relations.find(Number(user_id)))),
      view_details: ([number], reply) => this.#showProfile(account, relations.find(number), reply),
      view_details_report: ([key], reply) => (isReplay(key) ? void reply({}) : this.#showProfile(account, racerOf(this.accounts, key), reply)),
    };
  }
  #showProfile(account, other, reply) {
    if (!other) return 'a player who is not there';
    reply(this.#profileFor(account, other));
    return undefined;
  }
}
