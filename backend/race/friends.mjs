// The friends server: lists of players, friend requests, chats, and invitations to private races. The requests of the
// clients are handled by friendsMessages.mjs.
import { selectedCarOf } from '../accounts.mjs';
import { badgeOf } from '../cars.mjs';
import { leagueLevelOf, leagueName } from '../leagues.mjs';
import { avatarOf, pictureOf, shownNameOf } from '../profile.mjs';
import { modes } from './events.mjs';
import { friendsHandlersFor } from './friendsMessages.mjs';
import { Invitations } from './invitations.mjs';
import { friendsMessageTypes, friendsTabs, handleMessages } from './messages.mjs';
import { relation, Relations } from './relations.mjs';
import { winRecordOf } from './results.mjs';

const answerTimeout = 20_000; // milliseconds; the client may be busy loading
const retryInterval = 5000; // milliseconds; messages that a client couldn't announce are then sent again
const invitationCheckInterval = 1000; // milliseconds

export class Friends {
  #sockets = new Map(); // account id -> the Set of sockets of its clients
  #busyAccounts = new Set(); // accounts whose clients couldn't announce a message

  constructor(accounts, races) {
    this.accounts = accounts;
    this.races = races;
    this.relations = new Relations(accounts);
    this.invitations = new Invitations(this.relations);
    setInterval(() => this.#removeClosedInvitations(), invitationCheckInterval).unref();
    setInterval(() => this.#retryAnnouncements(), retryInterval).unref();
  }

  // ---- connections ----

  handleConnection(socket) {
    const session = this.accounts.findSession(socket.handshake.headers.authorization);
    const isLoggedIn = session?.login.isActive === true;
    socket.emit('register', isLoggedIn ? 1 : 0);
    if (!isLoggedIn) return;

    const { account } = session;
    this.#addSocket(account, socket);
    const stopWatching = this.accounts.watchLogin(session, () => {
      socket.emit('register', 0);
      socket.disconnect();
    });
    socket.on('disconnect', () => {
      stopWatching();
      this.#removeSocket(account, socket);
    });
    this.sendNotificationCount(account);
    const baseUrl = `http://${socket.handshake.headers.host}`;
    handleMessages(socket, shownNameOf(account), friendsHandlersFor(this, account, baseUrl), friendsMessageTypes);
    this.#announceNewMessages(account);
  }

  #addSocket(account, socket) {
    const sockets = this.#sockets.get(account.id) ?? new Set();
    sockets.add(socket);
    this.#sockets.set(account.id, sockets);
  }
  #removeSocket(account, socket) {
    const sockets = this.#sockets.get(account.id);
    sockets?.delete(socket);
    if (sockets?.size === 0) this.#sockets.delete(account.id);
  }
  #socketsOf(account) {
    return [...(this.#sockets.get(account.id) ?? [])];
  }
  isOnline(account) {
    return this.#sockets.has(account.id);
  }

  // ---- notifications ----

  #sendToClientsOf(account, event, value) {
    for (const socket of this.#socketsOf(account)) socket.emit(event, value);
  }
  sendNotificationCount(account) {
    this.#sendToClientsOf(account, 'nc', this.notificationsOf(account).length);
  }
  // Notifies a player about another one. `changes` replace members of the FriendInfo.
  notifyAbout(account, other, changes) {
    const info = { ...this.friendInfoFor(account, other), ...changes };
    this.#sendToClientsOf(account, 'friend_notification', [info]);
    this.sendNotificationCount(account);
  }

  // ---- chat messages, which are announced to the player once ----

  // Sends a chat message to a player. During matchmaking and races, the client can't announce it. It replies so, and gets
  // the message again later. If there is no reply although the client is connected, the message counts as announced.
  announceMessage(account, friend, { m: text, t: time }) {
    const notification = { ...this.friendInfoFor(account, friend), msg_type: 1, msg: text, t: time, nav_key: friendsTabs.chat };
    for (const socket of this.#socketsOf(account)) {
      const handleReply = (timeoutError, isAnnounced) => {
        const hasIgnoredMessage = timeoutError && socket.connected;
        if (isAnnounced || hasIgnoredMessage) this.relations.markMessagesAnnounced(account, friend.number, time);
        else this.#busyAccounts.add(account);
      };
      socket.timeout(answerTimeout).emit('friend_notification', [notification], handleReply);
    }
  }
  #announceNewMessages(account) {
    for (const { friend, message } of this.relations.unannouncedMessages(account)) this.announceMessage(account, friend, message);
  }
  #retryAnnouncements() {
    const accounts = [...this.#busyAccounts];
    this.#busyAccounts.clear();
    for (const account of accounts) this.#announceNewMessages(account);
  }

  // For tests: returns the messages that the client has loaded from the chat with another player.
  storedChat(account, number) {
    const [socket] = this.#socketsOf(account);
    return socket?.timeout(5000).emitWithAck('get_chat', number);
  }

  // ---- players as the client shows them ----

  // Returns another player as the client's FriendInfo.
  friendInfoFor(account, other) {
    const avatar = avatarOf(other);
    return {
      name: shownNameOf(other),
      user_id: other.number,
      level: other.level,
      pic_id: '',
      pic_url: pictureOf(avatar),
      a_car_type: avatar.car_type,
      active_status: this.isOnline(other) ? 1 : 0,
      connection_status: this.relations.relationTo(account, other),
      roomid: '',
      is_b: this.relations.hasBlocked(account, other) ? 1 : 0,
      msg_type: 0,
      msg: '',
      t: 0,
      show: '',
      nav_key: friendsTabs.friends,
    };
  }

  // Returns another player as the client's OpponentProfileInfo.
  profileFor(account, other) {
    const info = this.friendInfoFor(account, other);
    return {
      name: info.name,
      pic_id: info.pic_id,
      pic_url: info.pic_url,
      a_car_type: info.a_car_type,
      l: other.level,
      ...winRecordOf(other),
      ln: leagueName(leagueLevelOf(other.rating)),
      batch_id: badgeOf(selectedCarOf(other)),
      is_rep: (other.reports ?? []).some(({ by }) => by === account.number),
      c_rep: 1,
      is_nft: 0,
      user_id: info.user_id,
      connection_status: info.connection_status,
      is_b: info.is_b,
      a_s: info.active_status,
    };
  }

  friendsOf(account) {
    const friends = this.relations.findPlayers(this.relations.socialListsOf(account).friends);
    return friends.sort((a, b) => this.isOnline(b) - this.isOnline(a)); // players who are online come first
  }
  // Returns the players who are not friends of this one. Leaves out players if one of the two has blocked the other.
  possibleFriendsOf(account) {
    const canBecomeFriend = (other) => {
      if (other === account || this.relations.isBlockedBetween(account, other)) return false;
      return this.relations.relationTo(account, other) !== relation.friend;
    };
    return this.accounts.filter(canBecomeFriend);
  }

  // Returns the open invitations and the friend requests.
  notificationsOf(account) {
    const invitations = this.invitations.openInvitationsFor(account);
    const requests = this.relations.findPlayers(this.relations.socialListsOf(account).requests);
    return [
      ...invitations.map(({ host, room }) => ({ ...this.friendInfoFor(account, host), ...invitationInfo(room) })),
      ...requests.map((other) => this.friendInfoFor(account, other)),
    ];
  }

  // ---- invitations ----

  // Invites another player to the room with this code. Returns false if that isn't possible.
  inviteToRoom(account, other, code) {
    const room = [...this.races.rooms].find((openRoom) => openRoom.code === code && openRoom.lobby.isOpen);
    if (!room?.lobby.canInvite(account)) return false;
    const canReceive = !this.relations.isBlockedBetween(account, other) && this.isOnline(other);
    if (!canReceive) return false;
    this.invitations.add(other, account, room);
    this.notifyAbout(other, account, invitationInfo(room));
    return true;
  }
  // Removes the invitations that can no longer be accepted, for example because the race has started. Informs the invited
  // players, because nobody else does.
  #removeClosedInvitations() {
    for (const { account, host, room } of this.invitations.removeClosed())
      this.notifyAbout(account, host, { ...invitationInfo(room), connection_status: relation.invitationOver });
  }
  // Returns how to connect to the room. Whether it is still open is checked when the player connects.
  connectionDetailsForRoom(account, code, baseUrl) {
    const invitation = this.invitations.openInvitationsFor(account).find(({ room }) => room.code === code);
    const event = invitation?.room.event ?? this.races.events.findByMode(modes.private);
    return this.races.connectionDetails(event, baseUrl);
  }
}

// Returns the members of the FriendInfo that describe an invitation.
function invitationInfo({ code, bet }) {
  const betText = bet ? ` (bet: ${bet.amount} ${bet.currency})` : '';
  return {
    connection_status: relation.invitationReceived,
    roomid: code,
    msg: `Invited you to a private race${betText}`,
    nav_key: friendsTabs.notifications,
  };
}
