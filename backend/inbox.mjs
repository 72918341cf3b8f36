// The messages in a player's inbox. For what a message's button does, see `type` in the client's InboxAction.
import { dateText } from './lists.mjs';

// Creates a message with these members. `at` is its time in milliseconds.
export const makeMessage = ({ id, at = Date.now(), action = {}, ...members }) => ({
  msg_id: id,
  date: dateText(at),
  subtitle: 'From the Zento team',
  desc: '',
  is_read: 'N',
  action: { type: 'NONE', btn_txt: '', ...action, data: { to: '', s: '', v: '', c_bonus: 0, ...action.data } },
  btn: { cs_back: 'Y', cs_delete: 'Y', cs_action: 'N' },
  ...members,
});

// True if the message contains a reward that the player hasn't claimed yet.
export const hasUnclaimedReward = ({ claims }, { action }) => action.type === 'C' && Object.hasOwn(claims, action.data.v);

const maxMessages = 100; // per player; older ones are deleted unless they contain an unclaimed reward

// Adds a message to the player's inbox. `message` contains the members for `makeMessage`, without the id.
export function sendMessage(account, message) {
  const previousMessages = account.messages ?? [];
  const highestId = Math.max(0, ...previousMessages.map(({ msg_id: id }) => id));
  const messages = [...previousMessages, makeMessage({ id: highestId + 1, ...message })];

  const olderMessages = messages.slice(0, -maxMessages);
  const olderRewards = olderMessages.filter((olderMessage) => hasUnclaimedReward(account, olderMessage));
  account.messages = [...olderRewards, ...messages.slice(-maxMessages)];
}

const ordinals = { 1: '1st', 2: '2nd', 3: '3rd' };

// Informs a player that they have won a leaderboard prize. The message's button opens the leaderboard with the id
// `boardId`. `boardKind` is one of the kinds in standings.mjs.
export function sendPrizeMessage(account, { title, rank, prize, currency, boardId, boardKind }) {
  sendMessage(account, {
    title: `${title}: ${prize} ${currency} for you`,
    subtitle: 'The results are in',
    desc: `You came ${ordinals[rank] ?? `${rank}th`} on the leaderboard. Your prize of ${prize} ${currency} has been paid out.`,
    action: { type: 'GN', btn_txt: 'LEADERBOARD', data: { v: 'LB', s: String(boardId), to: String(boardKind) } },
  });
}

// Informs a player that they have won a bet, if they left before the result was shown.
export function sendBetMessage(account, { title, prize, currency }) {
  sendMessage(account, {
    title: `${title}: ${prize} ${currency} for you`,
    subtitle: 'The results are in',
    desc: `You won the race and the bet. ${prize} ${currency} has been added to your balance.`,
  });
}

// Informs a player about the bonus for their first multiplayer race, if they left before the result was shown.
export function sendFirstRaceMessage(account, bonus) {
  sendMessage(account, {
    title: `Your first race: ${bonus} ZC for you`,
    subtitle: 'As promised',
    desc: `You finished your first multiplayer race. ${bonus} ZC has been added to your balance.`,
  });
}

// Returns the messages for a new player. `welcomeGift` is the gift that they can claim in one of them.
export const messagesForNewPlayer = (welcomeGift) => [
  makeMessage({
    id: 1,
    title: 'Race with friends',
    subtitle: 'The more, the merrier',
    desc: 'Every race is better with a friend on the grid. Tell yours about the city, the desert and the long straight in between.',
    action: { type: 'SH', btn_txt: 'SHARE', data: { v: 'Come and race me in Zento!' } },
  }),
  makeMessage({
    id: 2,
    title: 'Your garage is open',
    subtitle: 'Tune, repair, customise',
    desc: "Your first car is waiting in the garage. Give it its own number plate, look after its tyres, and see what else is for sale. You'll feel every upgrade from the first bend.",
    action: { type: 'GN', btn_txt: 'GARAGE', data: { v: 'GRG' } },
  }),
  makeMessage({
    id: 3,
    title: 'A welcome gift',
    subtitle: `${welcomeGift.zc} ZC for you`,
    desc: `Welcome to Zento! Here's ${welcomeGift.zc} ZC for your first upgrades. Drive well, and there's more where that came from.`,
    action: { type: 'C', btn_txt: 'CLAIM', data: { v: 'welcome', c_bonus: welcomeGift.zc } },
  }),
];
