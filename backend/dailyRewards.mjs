// Daily gifts. Each day the player returns, they get the next gift of the week. A player who misses one day can watch an
// advertisement to continue the week. After more than one missed day, the week starts again.
//
// account.daily is { claimed, last, seen }: the number of gifts claimed this week, and the day of the last one. `seen` is
// set only while `last` is in the future. It is the day on which we noticed that.
import { giveCards } from './cards.mjs';
import { drawBlueprint } from './crates.mjs';
import { dayOf, possibleAdDays, secondsToMidnight } from './days.mjs';
import { balancesOf, errorReply } from './forPlayer.mjs';
import { earn, numberOf } from './purse.mjs';

const animations = { coins: 0, party: 1, blueprints: 2, stars: 3 };
// Each gift consists of coins, power-up cards or blueprint cards.
const week = [
  { coins: ['ZC', 300], img: 'zc-1' },
  { coins: ['LI', 5], img: 'li-1' },
  { cards: ['nt', 2], text: '2 NITROUS', img: 'card-nt', animation: animations.party },
  { coins: ['ZC', 800], img: 'zc-2' },
  { blueprints: 2, text: '2 BLUEPRINTS', img: 'crate-2', animation: animations.blueprints },
  { coins: ['LI', 15], img: 'li-2' },
  { coins: ['ZC', 3000], img: 'zc-3' },
];

// ---- the player's progress in the week ----

// Returns the day of the last gift. If that day is in the future, the clock was wrong when the gift was claimed. The
// player shouldn't have to wait until then, so use the day on which we noticed. `last` stays as it is, because the clock
// may be wrong now instead.
function dayOfLastGift(daily) {
  updateDayOfNotice(daily);
  return daily.seen ?? daily.last;
}
function updateDayOfNotice(daily) {
  const today = dayOf();
  if (daily.last > today) daily.seen = Math.min(daily.seen ?? Infinity, today);
  else delete daily.seen;
}

// Returns { next, canClaim, isMissed }: the index of the next gift of the week, and whether the player can claim it.
// `isMissed` is true if exactly one day was missed.
function progressInWeek({ daily }, today = dayOf()) {
  const claimed = daily?.claimed ?? 0;
  const daysSinceGift = daily ? today - dayOfLastGift(daily) : 1;
  if (daysSinceGift <= 0) return { next: claimed, canClaim: false, isMissed: false };
  const isNewWeek = claimed === week.length || daysSinceGift > 2;
  if (isNewWeek) return { next: 0, canClaim: true, isMissed: false };
  return { next: claimed, canClaim: daysSinceGift === 1, isMissed: daysSinceGift === 2 };
}

// True if the client should show the daily gifts when the game starts. On their first day, new players don't see them until
// they have finished the tutorial and a multiplayer race.
export function offersDailyReward(account) {
  const { canClaim, isMissed } = progressInWeek(account);
  const hasFinishedTutorial = account.onboarding === '' && account.record?.races > 0;
  const isFirstDay = dayOf(account.created ?? 0) >= dayOf();
  return (canClaim || isMissed) && (hasFinishedTutorial || !isFirstDay);
}

// ---- what the client shows ----

export function showWeek(account, baseUrl) {
  const progress = progressInWeek(account);
  const { coins = [], animation = animations.coins } = week[progress.next] ?? {};
  const isWaitingForGift = !progress.canClaim && !progress.isMissed; // the next one comes tomorrow
  const dayNumber = Math.min(week.length, isWaitingForGift ? progress.next : progress.next + 1) || 1;
  return {
    img_url: `${baseUrl}/content/pictures/shop/`,
    daily_rewards: {
      next_reward: secondsToMidnight(),
      week_reset: '',
      c_day: `DAY ${dayNumber} OF ${week.length}`,
      claim: progress.canClaim ? 'Y' : 'N',
      show_ad: progress.isMissed ? 'Y' : 'N',
      animation_id: animation,
      r_value: coins[1] ?? 0,
      r_type: numberOf(coins[0]),
      data: week.map((gift, i) => showGift(gift, i, progress)),
    },
  };
}

const giftStates = { claimed: 1, today: 2, locked: 3 };
const giftMarks = { claimed: 0, none: 2 };

function showGift({ coins, text, img }, i, { next, canClaim, isMissed }) {
  const gift = { day: i + 1, reward: text ?? `${coins[1]} ${coins[0]}`, img: `${img}.png` };
  if (i < next) return { ...gift, btn: 'CLAIMED', r_status: giftStates.claimed, c_status: giftMarks.claimed };
  const isToday = i === next && (canClaim || isMissed);
  if (isToday) return { ...gift, btn: 'TODAY', r_status: giftStates.today, c_status: giftMarks.none };
  return { ...gift, btn: i === next ? 'TOMORROW' : '', r_status: giftStates.locked, c_status: giftMarks.none };
}

// ---- claiming ----

export function claimDailyGift(account) {
  const { next, canClaim, isMissed } = progressInWeek(account);
  if (!canClaim) return errorReply(isMissed ? 'You missed this gift. Tap CATCH UP to get it.' : "You have already claimed today's gift.");
  const { coins, cards, blueprints = 0 } = week[next];
  const coin_bal = balancesOf(account); // without the gift, because the client adds it
  account.daily = { claimed: next + 1, last: dayOf() };
  if (coins) earn(account, ...coins);
  if (cards) giveCards(account, ...cards);
  if (blueprints === 0) return { coin_bal };
  return { coin_bal, bp: Array.from({ length: blueprints }, () => drawBlueprint(account)) };
}

// Lets the player continue the week after an advertisement.
export function continueWeekAfterAd(form, { account }) {
  const hasMissedDay = possibleAdDays().some((day) => progressInWeek(account, day).isMissed);
  if (form.reward !== 'retain_day' || !hasMissedDay) return errorReply("You haven't missed a day.");
  account.daily.last = dayOf() - 1;
  return {};
}

// For test scripts: as if the player had claimed this many gifts, the last one `daysAgo` days ago.
export function setClaimedGifts(account, claimed, daysAgo = 1) {
  account.daily = { claimed, last: dayOf() - daysAgo };
  account.created = 0;
}
