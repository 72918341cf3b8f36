// Sample friends and a chat, for tests of long lists. The names and messages use many languages and scripts.
import { HttpError } from '../httpError.mjs';

const names = [
  'Ann', 'Zoë', 'Łukasz', 'Ελένη', 'Дмитрий', 'Արամ', 'דניאל', 'محمد', 'आरव', 'প্রিয়া', 'กมล', '민준', 'さくら', '王小明', 'Ngọc Ánh', '<b>Bold</b>', 'Fast 🏎️💨',
  'WWWWWWWWWWWWWWWWWWWW', 'x',
];
const messages = [
  'Hi! One more race?', 'Sure 😀', 'I had you on the last bend, but then a bus turned up and everything went wrong, as usual.', '<size=200>big</size> <b>no</b>',
  'Гонка через пять минут, не опаздывай!', 'さくら通りでまた会いましょう。次は負けませんよ、本当に。', 'سباق آخر؟ أنا جاهز الآن', 'चलो, एक और रेस लगाते हैं! इस बार मैं जीतूँगा।', '👍', 'ok',
  'https://example.com/a/very/long/address/without/any/space/that/does/not/fit/into/one/line/at/all', 'שלום! מה שלומך?',
];
const entryInTurn = (list, i) => list[i % list.length];

// Adds friends to the player with this name, and a chat with the first of them.
export function addSampleFriends(accounts, relations, { name, friendCount, messageCount }) {
  const account = accounts.findByNickname(name);
  if (!account) throw new HttpError(400, `there is no player ${name}`);
  for (let i = 0; i < friendCount; i += 1) {
    const friend = accounts.create({ guestDevice: `sample-${i}` });
    friend.nickname = i < names.length ? names[i] : `${entryInTurn(names, i)} ${i}`; // each name is different
    friend.level = 1 + (i % 60);
    relations.sendFriendRequest(friend, account);
    relations.acceptFriendRequest(account, friend);
    if (i === 0) addSampleChat(relations, account, friend, messageCount);
    relations.markMessagesAnnounced(account, friend.number);
  }
}

function addSampleChat(relations, account, friend, messageCount) {
  for (let i = 0; i < messageCount; i += 1) {
    const text = `${entryInTurn(messages, i)} (${i + 1})`;
    const isFromFriend = i % 3 === 0;
    if (isFromFriend) relations.addMessage(friend, account, text);
    else relations.addMessage(account, friend, text);
  }
}
