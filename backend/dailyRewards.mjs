// A gift for each day that a player comes, better from day to day, and a week of them after another. Who misses one day can
// keep the week by an advertisement; who misses more begins again.
//
// An account keeps { claimed, last }: how many days of the week it has had, and the day of the latest; and `seen` while that
// day lies ahead.
import { balancesOf, refuse } from './accounts.mjs';
import { giveCards } from './cards.mjs';
import { drawBlueprint } from './crates.mjs';
import { dayOf, daysOfAd, secondsToMidnight } from './days.mjs';
import { earn, numberOf } from './purse.mjs';

const looks = { coins: 0, party: 1, blueprints: 2, stars: 3 }; // how the client celebrates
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

// A day that lies ahead was given by a clock that was ahead, and the next gift must not wait until then: the day on which that
// is first seen counts in its place. But it may be now that the clock is behind, so the other one is kept.
function lastDayOf(daily) {
  if (daily.last > dayOf()) return (daily.seen = Math.min(daily.seen ?? Infinity, dayOf()));
  delete daily.seen;
  return daily.last;
}

// How the account stands: the day of the week that comes next, from 0, and what it can do about it.
function standingOf(account, today = dayOf()) {
  const { claimed = 0 } = account.daily ?? {};
  const last = account.daily && lastDayOf(account.daily);
  const away = last === undefined ? 1 : today - last; // days since the latest gift
  if (away <= 0) return { next: claimed, canClaim: false, isMissed: false };
  const isNewWeek = claimed === week.length || away > 2;
  return { next: isNewWeek ? 0 : claimed, canClaim: isNewWeek || away === 1, isMissed: !isNewWeek && away === 2 };
}
// New players have enough to see, until they have been shown round and have raced others.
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
  const coin_bal = balancesOf(account); // without the gift: the client counts it up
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

// For scripts: so many gifts were had, the latest so many days ago.
export function gaveDays(account, claimed, daysAgo = 1) {
  account.daily = { claimed, last: dayOf() - daysAgo };
  account.created = 0;
}
