// The friends namespace: who is logged in is registered; there are no friends yet, so that all lists are empty.
const lists = ['get_frds', 'find_players', 'notifications', 'blocklist', 'friend_request', 'search', 'mm_friends', 'mm_find_players', 'chat'];
const actions = ['request', 'cancel', 'accept', 'remove', 'block', 'invite', 'invite_reject', 'report_player'];

export function greetFriend(socket, accounts) {
  const isKnown = accounts.whoHas(socket.handshake.headers.authorization)?.login.isActive === true;
  socket.emit('register', isKnown ? 1 : 0);
  if (!isKnown) return;
  socket.emit('nc', 0);
  socket.on('error', () => {}); // a message may be called so, too
  socket.onAny((event, ...values) => {
    const reply = values.at(-1);
    if (typeof reply !== 'function') return;
    if (lists.includes(event)) reply({ load_more: 0, end_index: 0, data: [] });
    else if (actions.includes(event)) reply(true);
    else if (event === 'send_msg') reply(Date.now());
    else if (event === 'unblock') reply(0);
  });
}
