// Invitations to private races. A player has at most one from each host.
export class Invitations {
  #byPlayer = new Map(); // account -> [{ host, room }], where `host` is the account that has sent the invitation

  constructor(relations) {
    this.relations = relations;
  }

  #allFor(account) {
    return this.#byPlayer.get(account) ?? [];
  }
  // Returns the invitations that the player can still accept. A player who is in the room needs no invitation.
  openFor(account) {
    const isInRoom = (room) => room.racers.some((racer) => racer.account === account);
    const isOpen = ({ host, room }) => room.lobby.isOpen && !isInRoom(room) && !this.relations.isBlockedBetween(account, host);
    return this.#allFor(account).filter(isOpen);
  }

  add(account, host, room) {
    const others = this.#allFor(account).filter((invitation) => invitation.room !== room && invitation.host !== host);
    this.#byPlayer.set(account, [...others, { host, room }]);
  }
  remove(account, code) {
    this.#byPlayer.set(account, this.#allFor(account).filter(({ room }) => room.code !== code));
  }

  // Removes the invitations that can no longer be accepted. Returns them: [{ account, host, room }, ...].
  removeClosed() {
    const closed = [];
    for (const [account, invitations] of this.#byPlayer) {
      const open = this.openFor(account);
      if (open.length > 0) this.#byPlayer.set(account, open);
      else this.#byPlayer.delete(account);
      const closedHere = invitations.filter(({ room }) => !open.some((invitation) => invitation.room === room));
      closed.push(...closedHere.map(({ host, room }) => ({ account, host, room })));
    }
    return closed;
  }
}
