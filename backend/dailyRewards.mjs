// Daily gifts. Each day the player returns, they get the next gift of the week. A player who misses one day can watch an
// advertisement to continue the week. After more than one missed day, the week starts again.
//
// account.daily is { claimed, last, seen }: the number of gifts claimed this week, and the day of the last one. `seen` is
// set only while `last` is in the future. It is the day on which we noticed that.
import { balancesOf, refuse } from './accounts.mjs';
import { giveCards } from './cards.mjs';
import { drawBlueprint } from './crates.mjs';
import { dayOf, daysOfAd, secondsToMidnight } from './days.mjs';
import { earn, numberOf } from './purse.mjs';

const looks = { coins: 0, party: 1, blueprints: 2, stars: 3 }; // animations that the client plays
const week = [
  { gives: ['ZC', 300], img: 'zc-1' },
  { gives: ['LI', 5], img: 'li-1' },
  { cards: ['nt', 2], text: '2 NITROUS', img: 'card-nt', look: looks.party },
  { gives: ['ZC', 800], img: 'zc-2' },
  { blueprints: 2, text: '2 BLUEPRINTS', img: 'crate-2', look: looks.blueprints },
  { gives: ['LI', 15], img: 'li-2' },
  { gives: ['ZC', 3000], img: 'zc-3' },
];
const states = { done: 1, today: 2, locked: 3 };
const marks = { claimed: 0, none: 2 };

// Returns the day of the last gift. If that day is in the future, the clock was wrong when the gift was claimed. The
// player shouldn't have to wait until then, so use the day on which we noticed. `last` stays as it is, because the clock
// may be wrong now instead.
function lastDayOf(daily) {
  if (daily.last > dayOf()) return (daily.seen = Math.min(daily.seen ?? Infinity, dayOf()));
  delete daily.seen;
  return daily.last;
}

// Returns `next`, the index of the next gift of the week, `canClaim`, and `isMissed`: true if exactly one day was missed.
function standingOf(account, today = dayOf()) {
  const { claimed = 0 } = account.daily ?? {};
  const last = account.daily && lastDayOf(account.daily);
  const away = last === undefined ? 1 : today - last; // days since the last gift
  if (away <= 0) return { next: claimed, canClaim: false, isMissed: false };
  const isNewWeek = claimed === week.length || away > 2;
  return { next: isNewWeek ? 0 : claimed, canClaim: isNewWeek || away === 1, isMissed: !isNewWeek && away === 2 };
}
// On their first day, new players aren't offered the gift until they have finished the tutorial and a multiplayer race.
export function offersDailyReward(account) {
  const { canClaim, isMissed } = standingOf(account);
  const isSettled = account.onboarding === '' && account.record?.races > 0;
  return (canClaim || isMissed) && (isSettled || dayOf(account.created ?? 0) < dayOf());
}

function slotOf({ gives, text, img }, day, { next, canClaim, isMissed }) {
  const isDone = day < next;
  const isToday = day === next && (canClaim || isMissed);
  return {
    day: day + 1,
    reward: text ?? `${gives[1]} ${gives[0]}`,
    img: `${img}.png`,
    btn: isDone ? 'CLAIMED' : day === next ? (isToday ? 'TODAY' : 'TOMORROW') : '',
    r_status: isDone ? states.done : isToday ? states.today : states.locked,
    c_status: isDone ? marks.claimed : marks.none,
  };
}

export function showWeek(account, baseUrl) {
  const standing = standingOf(account);
  const { gives = [], look = looks.coins } = week[standing.next] ?? {};
  return {
    img_url: `${baseUrl}/content/pictures/shop/`,
    daily_rewards: {
      next_reward: secondsToMidnight(),
      week_reset: '',
      c_day: `DAY ${Math.min(week.length, standing.next + (standing.canClaim || standing.isMissed ? 1 : 0)) || 1} OF ${week.length}`,
      claim: standing.canClaim ? 'Y' : 'N',
      show_ad: standing.isMissed ? 'Y' : 'N',
      animation_id: look,
      r_value: gives[1] ?? 0,
      r_type: numberOf(gives[0]),
      data: week.map((gift, day) => slotOf(gift, day, standing)),
    },
  };
}

export function claimDay(account) {
  const { next, canClaim, isMissed } = standingOf(account);
  if (!canClaim) return refuse(isMissed ? 'You missed this gift. Tap CATCH UP to get it.' : "You have already claimed today's gift.");
  const { gives, cards, blueprints = 0 } = week[next];
  const coin_bal = balancesOf(account); // without the gift, because the client adds it
  account.daily = { claimed: next + 1, last: dayOf() };
  if (gives) earn(account, ...gives);
  if (cards) giveCards(account, ...cards);
  return { coin_bal, ...(blueprints && { bp: Array.from({ length: blueprints }, () => drawBlueprint(account)) }) };
}

export function keepWeek(form, { account }) {
  if (form.reward !== 'retain_day' || !daysOfAd().some((day) => standingOf(account, day).isMissed)) return refuse("You haven't missed a day.");
  account.daily.last = dayOf() - 1;
  return {};
}

// For test scripts: as if the player had claimed this many gifts, the last one `daysAgo` days ago.
export function gaveDays(account, claimed, daysAgo = 1) {
  account.daily = { claimed, last: dayOf() - daysAgo };
  account.created = 0;
}
