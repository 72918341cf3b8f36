// Invitations to private races. A player has at most one from each host.
export class Invitations {
  #byPlayer = new Map(); // account -> [{ host, room }], where `host` is the account that has sent the invitation

  constructor(relations) {
    this.relations = relations;
  }

  #invitationsFor(account) {
    return this.#byPlayer.get(account) ?? [];
  }
  // Returns the invitations that the player can still accept.
  openInvitationsFor(account) {
    return this.#invitationsFor(account).filter((invitation) => this.#canAccept(account, invitation));
  }
  #canAccept(account, { host, room }) {
    return room.lobby.isOpen && !room.hasPlayer(account) && !this.relations.isBlockedBetween(account, host);
  }

  add(account, host, room) {
    const others = this.#invitationsFor(account).filter((invitation) => invitation.room !== room && invitation.host !== host);
    this.#byPlayer.set(account, [...others, { host, room }]);
  }
  remove(account, code) {
    this.#byPlayer.set(account, this.#invitationsFor(account).filter(({ room }) => room.code !== code));
  }

  // Removes the invitations that can no longer be accepted. Returns them: [{ account, host, room }, ...].
  removeClosed() {
    const closed = [];
    for (const [account, invitations] of [...this.#byPlayer]) {
      const open = this.openInvitationsFor(account);
      if (open.length > 0) this.#byPlayer.set(account, open);
      else this.#byPlayer.delete(account);

      const closedForPlayer = invitations.filter((invitation) => !open.includes(invitation));
      for (const { host, room } of closedForPlayer) closed.push({ account, host, room });
    }
    return closed;
  }
}
