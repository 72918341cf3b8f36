// Handles the requests that a client sends to the friends server. Their arguments are described in messages.mjs.
import { shownNameOf } from '../profile.mjs';
import { findByRacerKey, storeReport } from '../reports.mjs';
import { friendsTabs, InvalidMessage } from './messages.mjs';
import { relation } from './relations.mjs';

const playersPerPage = 20;
const messagesPerPage = 50;

const isBotKey = (key) => key.startsWith('r-');

// Returns the page that begins at this index, and what the client needs to request the next one.
function pageOf(list, start, size) {
  const first = Math.max(0, start);
  const data = list.slice(first, first + size);
  const end = first + data.length;
  return { load_more: end < list.length ? 1 : 0, end_index: end, data };
}

// Returns the handlers for one player's client, by message. `baseUrl` is the address that the client uses.
export function friendsHandlersFor(friends, account, baseUrl) {
  const { accounts, relations, invitations } = friends;

  // Returns the handler for a list of players. The order stays the same until the first page is requested again, even if
  // players go online or offline.
  const playerList = (findPlayers) => {
    let players = [];
    return ([start, ...values], reply) => {
      if (start <= 0 || players.length === 0) players = findPlayers(...values);
      const { data, ...page } = pageOf(players, start, playersPerPage);
      reply({ ...page, data: data.map((other) => friends.infoFor(account, other)) });
    };
  };

  // Returns the handler for a request that changes the relation to another player. That player is notified. `change(other)`
  // returns true if it has succeeded.
  const relationChange = (change, { isRequest = false } = {}) => ([number], reply) => {
    const other = relations.findPlayer(number);
    const isDone = other !== undefined && other !== account && change(other);
    reply(isDone);
    if (!isDone) return;
    const hasReceivedRequest = relations.relationTo(other, account) === relation.requestReceived;
    friends.notify(other, account, { nav_key: hasReceivedRequest ? friendsTabs.notifications : friendsTabs.friends });
    // If both players have sent a request, they are friends now. The client doesn't expect that, so it must be notified.
    const haveBothAsked = isRequest && relations.relationTo(account, other) === relation.friend;
    if (haveBothAsked) friends.notify(account, other, { nav_key: friendsTabs.friends });
    else friends.sendNotificationCount(account);
  };

  const findByText = (text) => {
    if (text === '') return [];
    return accounts.filter((other) => other !== account && !relations.hasBlocked(other, account) && matchesSearch(other, text));
  };

  const sendProfile = (other, reply) => {
    if (!other) throw new InvalidMessage('a player who is not there');
    reply(friends.profileFor(account, other));
  };

  return {
    // ---- lists of players ----
    get_frds: playerList(() => friends.friendsOf(account)),
    mm_friends: playerList(() => friends.friendsOf(account)),
    find_players: playerList(() => friends.strangersTo(account)),
    mm_find_players: playerList(() => friends.strangersTo(account).filter((other) => friends.isOnline(other))),
    search: playerList(findByText),
    blocklist: playerList(() => relations.findPlayers(relations.listsOf(account).blocked)),
    friend_request: playerList(() => relations.findPlayers(relations.listsOf(account).requests)),
    notifications: ([start], reply) => reply(pageOf(friends.notificationsOf(account), start, playersPerPage)),

    // ---- relations ----
    request: relationChange((other) => relations.request(account, other), { isRequest: true }),
    accept: relationChange((other) => relations.accept(account, other)),
    cancel: relationChange((other) => relations.separate(account, other)),
    remove: relationChange((other) => relations.separate(account, other)),
    block: relationChange((other) => relations.block(account, other)),
    unblock: ([number], reply) => {
      const other = relations.findPlayer(number);
      if (other) relations.unblock(account, other);
      reply(other ? relations.relationTo(account, other) : relation.none);
    },

    // ---- chats ----
    chat: ([number, start], reply) => {
      reply(pageOf(relations.messagesWith(account, number), start, messagesPerPage));
      relations.markAnnounced(account, number);
    },
    // The reply is the message's time, or 0 if it wasn't sent.
    send_msg: ([number, text], reply) => {
      const other = relations.findPlayer(number);
      const canSend = text !== '' && other !== undefined && relations.relationTo(account, other) === relation.friend;
      if (!canSend) {
        reply(0);
        return;
      }
      const time = relations.addMessage(account, other, text);
      reply(time);
      friends.announceMessage(other, account, { m: text, t: time });
    },

    // ---- invitations to private races ----
    invite: ([number, code], reply) => {
      const other = relations.findPlayer(number);
      reply(other !== undefined && other !== account && friends.invite(account, other, code));
    },
    join: ([code], reply) => reply(friends.connectionToRoom(account, code, baseUrl)),
    invite_reject: ([code], reply) => {
      invitations.remove(account, code);
      friends.sendNotificationCount(account);
      reply(true);
    },

    // ---- profiles and reports ----
    view_details: ([number], reply) => sendProfile(relations.findPlayer(number), reply),
    view_details_report: ([key], reply) => {
      if (isBotKey(key)) reply({}); // computer opponents have no profile
      else sendProfile(findByRacerKey(accounts, key), reply);
    },
    report_player: ([text], reply) => {
      const findReported = ({ user_id }) => relations.findPlayer(Number(user_id));
      reply(storeReport(accounts, account, text, findReported));
    },
  };
}

// True if the player's name contains the text, or if it is their number. The number can also be written as the client shows
// it: "#242574915" or "Ann #242574915".
function matchesSearch(account, text) {
  const number = /(?:^|#)(\d+)$/.exec(text.trim())?.[1];
  return shownNameOf(account).toLowerCase().includes(text.toLowerCase()) || String(account.number) === number;
}
