// Handles the requests that a client sends to the friends server. Their arguments are described in messages.mjs.
import { shownNameOf } from '../profile.mjs';
import { findByRacerKey, storeReport } from '../reports.mjs';
import { friendsTabs } from './messages.mjs';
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
  function playerListHandler(findPlayers) {
    let players = [];
    return ([start, ...searchValues], reply) => {
      const isFirstPage = start <= 0 || players.length === 0;
      if (isFirstPage) players = findPlayers(...searchValues);
      const page = pageOf(players, start, playersPerPage);
      reply({ ...page, data: page.data.map((other) => friends.friendInfoFor(account, other)) });
    };
  }

  // Returns the handler for a request that changes the relation to another player. `change(other)` returns true if it has
  // succeeded. Then the other player is notified, and `updateOwnClient(other)` is called.
  function relationChangeHandler(change, updateOwnClient = () => friends.sendNotificationCount(account)) {
    return ([number], reply) => {
      const other = relations.findPlayer(number);
      const isDone = other !== undefined && other !== account && change(other);
      reply(isDone);
      if (!isDone) return;
      const hasReceivedRequest = relations.relationTo(other, account) === relation.requestReceived;
      friends.notifyAbout(other, account, { nav_key: hasReceivedRequest ? friendsTabs.notifications : friendsTabs.friends });
      updateOwnClient(other);
    };
  }

  // If both players have sent a request, they are friends now. The client doesn't expect that, so it must be notified.
  function updateOwnClientAfterRequest(other) {
    const areFriends = relations.relationTo(account, other) === relation.friend;
    if (areFriends) friends.notifyAbout(account, other, { nav_key: friendsTabs.friends });
    else friends.sendNotificationCount(account);
  }

  function findPlayersByText(text) {
    if (text === '') return [];
    const canBeFound = (other) => other !== account && !relations.hasBlocked(other, account);
    return accounts.filter((other) => canBeFound(other) && matchesSearch(other, text));
  }

  // Replies with an empty profile if there is no such player, for example because they have deleted their account.
  function replyWithProfile(other, reply) {
    reply(other ? friends.profileFor(account, other) : {});
  }

  return {
    // ---- lists of players ----
    get_frds: playerListHandler(() => friends.friendsOf(account)),
    mm_friends: playerListHandler(() => friends.friendsOf(account)),
    find_players: playerListHandler(() => friends.possibleFriendsOf(account)),
    mm_find_players: playerListHandler(() => friends.possibleFriendsOf(account).filter((other) => friends.isOnline(other))),
    search: playerListHandler(findPlayersByText),
    blocklist: playerListHandler(() => relations.findPlayers(relations.socialListsOf(account).blocked)),
    friend_request: playerListHandler(() => relations.findPlayers(relations.socialListsOf(account).requests)),
    notifications: ([start], reply) => reply(pageOf(friends.notificationsOf(account), start, playersPerPage)),

    // ---- relations ----
    request: relationChangeHandler((other) => relations.sendFriendRequest(account, other), updateOwnClientAfterRequest),
    accept: relationChangeHandler((other) => relations.acceptFriendRequest(account, other)),
    cancel: relationChangeHandler((other) => relations.removeFriendAndRequests(account, other)),
    remove: relationChangeHandler((other) => relations.removeFriendAndRequests(account, other)),
    block: relationChangeHandler((other) => relations.block(account, other)),
    unblock: ([number], reply) => {
      const other = relations.findPlayer(number);
      if (other) relations.unblock(account, other);
      reply(other ? relations.relationTo(account, other) : relation.none);
    },

    // ---- chats ----
    chat: ([number, start], reply) => {
      reply(pageOf(relations.messagesWith(account, number), start, messagesPerPage));
      relations.markMessagesAnnounced(account, number);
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
      const isOtherPlayer = other !== undefined && other !== account;
      reply(isOtherPlayer && friends.inviteToRoom(account, other, code));
    },
    join: ([code], reply) => reply(friends.connectionDetailsForRoom(account, code, baseUrl)),
    invite_reject: ([code], reply) => {
      invitations.remove(account, code);
      friends.sendNotificationCount(account);
      reply(true);
    },

    // ---- profiles and reports ----
    view_details: ([number], reply) => replyWithProfile(relations.findPlayer(number), reply),
    view_details_report: ([key], reply) => {
      if (isBotKey(key)) reply({}); // computer opponents have no profile
      else replyWithProfile(findByRacerKey(accounts, key), reply);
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
  const nameMatches = shownNameOf(account).toLowerCase().includes(text.toLowerCase());
  const number = /(?:^|#)(\d+)$/.exec(text.trim())?.[1];
  return nameMatches || String(account.number) === number;
}
