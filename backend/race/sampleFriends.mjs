// Sample friends and a chat, for tests of long lists. The names and messages use many languages and scripts.
const names = [
  'Ann', 'Zoë', 'Łukasz', 'Ελένη', 'Дмитрий', 'Արամ', 'דניאל', 'محمد', 'आरव', 'প্রিয়া', 'กมล', '민준', 'さくら', '王小明', 'Ngọc Ánh', '<b>Bold</b>', 'Fast 🏎️💨',
  'WWWWWWWWWWWWWWWWWWWW', 'x',
];
const messages = [
  'Hi! One more race?', 'Sure 😀', 'I had you on the last bend, but then a bus turned up and everything went wrong, as usual.', '<size=200>big</size> <b>no</b>',
  'Гонка через пять минут, не опаздывай!', 'さくら通りでまた会いましょう。次は負けませんよ、本当に。', 'سباق آخر؟ أنا جاهز الآن', 'चलो, एक और रेस लगाते हैं! इस बार मैं जीतूँगा।', '👍', 'ok',
  'https://example.com/a/very/long/address/without/any/space/that/does/not/fit/into/one/line/at/all', 'שלום! מה שלומך?',
];
const pick = (list, i) => list[i % list.length];

export function befriendSamples(accounts, relations, name, count, chatLength) {
  const account = accounts.find((one) => one.nickname === name);
  if (!account) throw Object.assign(new Error(`there is no player ${name}`), { status: 400 });
  for (let i = 0; i < count; i += 1) {
    const other = accounts.create({ guestDevice: `sample-${i}` });
    other.nickname = i < names.length ? names[i] : `${pick(names, i)} ${i}`;
    other.level = 1 + (i % 60);
    relations.request(other, account);
    relations.accept(account, other);
    if (i === 0) for (let k = 0; k < chatLength; k += 1) relations.write(...(k % 3 ? [account, other] : [other, account]), `${pick(messages, k)} (${k + 1})`);
    relations.hear(account, other.number);
  }
}
