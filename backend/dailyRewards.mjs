// Daily gifts. Each day the player returns, they get the next gift of the week. A player who misses one day can watch an
// advertisement to continue the week. After more than one missed day, the week starts again.
//
// account.daily is { claimed, last, seen }: the number of gifts claimed this week, and the day of the last one. `seen` is
// set only while `last` is in the future. It is the day on which we noticed that.
import { giveCards } from './cards.mjs';
import { giveRandomBlueprint } from './crates.mjs';
import { dayOf, possibleStartDaysOfAd, secondsToMidnight, updateSeenDay } from './days.mjs';
import { balancesOf, errorReply } from './forPlayer.mjs';
import { currencyNumberOf, earn } from './purse.mjs';

const animations = { coins: 0, party: 1, blueprints: 2, stars: 3 };
// Each gift consists of coins, power-up cards or blueprint cards.
const week = [
  { coins: ['ZC', 300], img: 'zc-1' },
  { coins: ['LI', 5], img: 'li-1' },
  { cards: ['nt', 2], text: '2 FULL NITROUS', img: 'card-nt', animation: animations.party },
  { coins: ['ZC', 800], img: 'zc-2' },
  { blueprints: 2, text: '2 BLUEPRINTS', img: 'crate-2', animation: animations.blueprints },
  { coins: ['LI', 15], img: 'li-2' },
  { coins: ['ZC', 3000], img: 'zc-3' },
];

// ---- the player's progress in the week ----

// Returns { next, canClaim, hasMissedDay }: the index of the next gift of the week, and whether the player can claim it.
// `hasMissedDay` is true if exactly one day was missed.
function progressInWeek({ daily }, today = dayOf()) {
  if (!daily) return { next: 0, canClaim: true, hasMissedDay: false }; // the player has never claimed a gift
  updateSeenDay(daily, daily.last);
  const { claimed } = daily;
  const dayOfLastGift = daily.seen ?? daily.last;
  const daysSinceGift = today - dayOfLastGift;

  const hasClaimedToday = daysSinceGift <= 0;
  if (hasClaimedToday) return { next: claimed, canClaim: false, hasMissedDay: false };
  const isNewWeek = claimed === week.length || daysSinceGift > 2;
  if (isNewWeek) return { next: 0, canClaim: true, hasMissedDay: false };
  const hasMissedDay = daysSinceGift === 2;
  return { next: claimed, canClaim: !hasMissedDay, hasMissedDay };
}

// True if the client should show the daily gifts when the game starts. On their first day, new players don't see them until
// they have finished the tutorial and driven a multiplayer race.
export function shouldShowDailyGifts(account) {
  const { canClaim, hasMissedDay } = progressInWeek(account);
  if (!canClaim && !hasMissedDay) return false;
  const isFirstDay = dayOf(account.created ?? 0) >= dayOf();
  const hasFinishedTutorial = account.onboarding === '' && account.record?.races > 0;
  return !isFirstDay || hasFinishedTutorial;
}

// ---- what the client shows ----

export function describeDailyGifts(account, baseUrl) {
  const progress = progressInWeek(account);
  const { next, canClaim, hasMissedDay } = progress;
  const nextGift = week[next]; // undefined if the player has claimed the last gift of the week today
  const [currency, amount = 0] = nextGift?.coins ?? [];
  const hasClaimedToday = !canClaim && !hasMissedDay;
  const dayNumber = hasClaimedToday ? next : next + 1;
  return {
    img_url: `${baseUrl}/content/pictures/shop/`,
    daily_rewards: {
      next_reward: secondsToMidnight(),
      week_reset: '',
      c_day: `DAY ${dayNumber} OF ${week.length}`,
      claim: canClaim ? 'Y' : 'N',
      show_ad: hasMissedDay ? 'Y' : 'N',
      animation_id: nextGift?.animation ?? animations.coins,
      r_value: amount,
      r_type: currencyNumberOf(currency),
      data: week.map((gift, i) => describeGift(gift, i, progress)),
    },
  };
}

// How the client shows a gift: the text of its button, and its state.
const giftLooks = {
  claimed: { btn: 'CLAIMED', r_status: 1, c_status: 0 },
  today: { btn: 'TODAY', r_status: 2, c_status: 2 },
  tomorrow: { btn: 'TOMORROW', r_status: 3, c_status: 2 },
  later: { btn: '', r_status: 3, c_status: 2 },
};

function describeGift({ coins, text, img }, i, progress) {
  const reward = text ?? `${coins[1]} ${coins[0]}`;
  return { day: i + 1, reward, img: `${img}.png`, ...giftLooks[giftStateOf(i, progress)] };
}
function giftStateOf(i, { next, canClaim, hasMissedDay }) {
  if (i < next) return 'claimed';
  if (i > next) return 'later';
  return canClaim || hasMissedDay ? 'today' : 'tomorrow';
}

// ---- claiming ----

export function claimDailyGift(account) {
  const { next, canClaim, hasMissedDay } = progressInWeek(account);
  if (hasMissedDay) return errorReply('You missed this gift. Tap CATCH UP to get it.');
  if (!canClaim) return errorReply("You have already claimed today's gift.");
  const balancesWithoutGift = balancesOf(account); // the client adds the gift
  account.daily = { claimed: next + 1, last: dayOf() };
  return { coin_bal: balancesWithoutGift, ...grantGift(account, week[next]) };
}

// Gives the player a gift. Returns the members of the reply that describe it, if there are any.
function grantGift(account, { coins, cards, blueprints }) {
  if (coins) {
    const [currency, amount] = coins;
    earn(account, currency, amount);
  }
  if (cards) {
    const [name, count] = cards;
    giveCards(account, name, count);
  }
  if (!blueprints) return {};
  return { bp: Array.from({ length: blueprints }, () => giveRandomBlueprint(account)) };
}

// Lets the player continue the week after an advertisement.
export function continueWeekAfterAd(form, { account }) {
  const hasMissedDay = possibleStartDaysOfAd().some((day) => progressInWeek(account, day).hasMissedDay);
  if (form.reward !== 'retain_day' || !hasMissedDay) return errorReply("You haven't missed a day.");
  account.daily.last = dayOf() - 1;
  return {};
}

// For test scripts: as if the player had claimed this many gifts, the last one `daysAgo` days ago.
export function setClaimedGifts(account, claimed, daysAgo = 1) {
  account.daily = { claimed, last: dayOf() - daysAgo };
  account.created = 0;
}
