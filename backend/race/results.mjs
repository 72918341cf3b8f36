// Pays the rewards of a race to its racers, and creates the rows of the result screen.
import { highestLevel } from '../carAttributes.mjs';
import { badgeOf } from '../cars.mjs';
import { blueprintOf } from '../crates.mjs';
import { reportRace } from '../finishedRaces.mjs';
import { sendBetMessage, sendFirstRaceMessage } from '../inbox.mjs';
import { enterSeason, leagueLevelOf, leagueName, ratingChange } from '../leagues.mjs';
import { drawLuckRewards } from '../luck.mjs';
import { avatarOf, earnXp, pictureOf, recordOf, xpOf, xpPerLevel } from '../profile.mjs';
import { earn } from '../purse.mjs';
import { referralBonus } from '../referrals.mjs';
import { strengthAfterRace } from './bots.mjs';
import { modes } from './events.mjs';
import { sortedByRank } from './rules.mjs';
import { returnStakes } from './stakes.mjs';
import { secondsSince } from './times.mjs';

const maxResults = 100; // stored per account
const minDistance = 100; // metres; a racer who has driven less hasn't really raced

// Ranks the racers, and adds the rewards to their accounts. Returns { racer, row } for each racer, the winner first. `row` is
// the client's ResultEachPlayerData.
export function payRewards(room, accounts) {
  const playersWithoutStart = room.racers.filter((racer) => racer.account && !racer.hasStarted);
  for (const { account } of playersWithoutStart) returnStakes(account, accounts, [room.stakesId]);
  const ranking = rankingOf(room);
  const race = {
    room,
    accounts,
    ranking,
    bet: betOutcome(ranking, room, accounts),
    lead: leadOfWinner(ranking, room),
  };
  return ranking.map((standing) => ({ racer: standing.racer, row: payRacer(standing, race) }));
}

// ---- ranks ----

// Returns the standing of each racer: { racer, rank, hasFinished }. `hasFinished` is true if the rank counts as a finish.
function rankingOf(room) {
  const isElimination = room.event.mode === modes.elimination;
  const ranked = isElimination ? rankedByElimination(room) : sortedByRank(room.racers);
  return ranked.map((racer, i) => {
    // In an elimination, racers get a finish time even if they are out before they have moved. Except for the winner, it
    // counts only after a minimum distance.
    const wasOutAtStart = isElimination && i > 0 && racer.distance < minDistance;
    return { racer, rank: i + 1, hasFinished: racer.hasStarted && racer.finishTime !== undefined && !wasOutAtStart };
  });
}

// The racer who was eliminated last is the winner. Racers who have left before they were eliminated come last.
function rankedByElimination({ racers, eliminated }) {
  const latestEliminatedFirst = [...eliminated].reverse();
  const notEliminated = racers.filter((racer) => !eliminated.includes(racer));
  return [...latestEliminatedFirst, ...sortedByRank(notEliminated)];
}

// Returns how much faster the winner was than the best computer opponent assigned to them: 0.1 is 10 %. Returns 0 if a
// player came second.
function leadOfWinner([first, second], room) {
  const winner = first.racer;
  const hasBeatenBot = winner.finishTime !== undefined && second?.racer.isBot;
  if (!hasBeatenBot) return 0;
  const rivals = room.racers.filter(({ rival }) => rival === winner);
  if (rivals.length === 0) return 0;
  const bestRivalSpeed = Math.max(...rivals.map((rival) => averageSpeedOf(rival, room)));
  return averageSpeedOf(winner, room) / bestRivalSpeed - 1;
}

// Computer opponents may have driven faster or slower than usual to stay near a player. The time that they gained or lost by
// that doesn't count.
function averageSpeedOf(racer, room) {
  const isAtFinish = racer.finishTime !== undefined && !room.elimination;
  const distance = isAtFinish ? room.raceLength : racer.distance;
  const seconds = racer.finishTime ?? secondsSince(room.clock.startedAt);
  const secondsGained = racer.driver?.rubberBand.secondsGained ?? 0;
  return distance / (seconds + secondsGained);
}

// ---- the bet ----

// Returns { winner, prize, bettors }. Players who couldn't pay the bet can't win it, and neither can a player whose
// account has been deleted. If none of the others has finished, `winner` isn't set, and each player gets their own bet back.
function betOutcome(ranking, { bet, stakesId }, accounts) {
  const hasPaidBet = ({ account }) => account?.bets?.[stakesId]?.amount > 0;
  const hasAccount = (racer) => accounts.find((account) => account === racer.account) !== undefined;
  const bettors = ranking.map(({ racer }) => racer).filter(hasPaidBet);
  const winner = bettors.find((racer) => racer.finishTime !== undefined && hasAccount(racer));
  return { winner, prize: bettors.length * bet?.amount, bettors };
}

function amountFromBet(racer, { winner, prize, bettors }, { bet }) {
  if (racer === winner) return prize;
  const getsBetBack = winner === undefined && bettors.includes(racer);
  return getsBetBack ? bet.amount : 0;
}

// ---- rewards ----

function xpForRace(rank, hasFinished) {
  if (!hasFinished) return 10;
  return 120 - 20 * Math.min(rank, 5);
}

// Returns the coins that a racer has won: { ZC, QP, LI }.
function coinsWon({ racer, rank, hasFinished }, { room, bet }) {
  const prize = hasFinished ? (room.event.prizes[rank - 1] ?? 0) : 0;
  const { zc: collectedZc = 0, earnedQp: collectedQp = 0 } = racer.collected;
  const coins = { ZC: prize + collectedZc, QP: collectedQp, LI: 0 };
  const fromBet = amountFromBet(racer, bet, room);
  if (fromBet > 0) coins[room.bet.currency] += fromBet;
  return coins;
}

// Pays the rewards of one racer. Returns their row for the result screen. Computer opponents, and players who haven't
// started, get only the row.
function payRacer(standing, race) {
  const { racer, rank, hasFinished } = standing;
  const { account } = racer;
  if (account) enterSeason(account);
  const isPaid = account !== undefined && racer.hasStarted;
  const before = {
    level: account?.level ?? 1,
    xp: xpOf(account ?? {}),
    rating: account?.rating ?? 0,
    blueprints: blueprintCountFor(racer.car, account),
  };
  const rewards = {
    coins: coinsWon(standing, race),
    xp: racer.hasStarted ? xpForRace(rank, hasFinished) : 0,
    rating: isPaid ? ratingChange(rank, hasFinished, before.rating) : 0,
    luck: [],
  };
  if (isPaid) rewards.luck = addRaceToAccount(standing, rewards, race);
  return resultRow(racer, rank, before, rewards);
}

// Returns the account's record of the racer's car. Returns undefined for computer opponents, and if the player no longer has
// the car.
const carInAccount = ({ account, car }) => account?.cars.find(({ unit_id: id }) => id === car.unit_id);

// Adds the rewards and the result to the player's account. Returns the additional rewards for the result screen:
// [{ img, value }, ...].
function addRaceToAccount(standing, rewards, race) {
  const { racer, rank, hasFinished } = standing;
  const { account } = racer;
  const { room, accounts, bet, lead } = race;
  account.rating = (account.rating ?? 0) + rewards.rating;
  account.strength = strengthAfterRace(account.strength ?? 0, rank, hasFinished, lead);
  for (const [currency, amount] of Object.entries(rewards.coins)) earn(account, currency, amount);
  delete account.bets?.[room.stakesId];
  const hasMissedBetPrize = racer === bet.winner && !racer.isPresent;
  if (hasMissedBetPrize) sendBetMessage(account, { title: room.event.title, prize: bet.prize, currency: room.bet.currency });
  earnXp(account, rewards.xp);
  const car = carInAccount(racer);
  if (car) car.races_held += 1;
  storeResult(standing, rewards, room);
  reportRaceOf(standing, car, race);

  const luck = hasFinished ? payFirstRaceBonus(racer) : [];
  if (car && hasFinished) luck.push(...drawLuckRewards(account, car));
  accounts.save(account);
  return luck;
}

// Adds the race to the list of past races in the player's account.
function storeResult({ racer, rank }, { coins, rating }, { event, track }) {
  const { account } = racer;
  const result = {
    event: event.id,
    mode: event.mode,
    track: track.title,
    place: rank,
    time: racer.finishTime ?? null,
    hasGivenUp: racer.hasGivenUp,
    at: Date.now(),
    zc: coins.ZC,
    rated: rating,
    rating: account.rating,
  };
  account.results = [...(account.results ?? []), result].slice(-maxResults);
}

// Reports the race to the modules that react to it, such as the missions and the leaderboards.
function reportRaceOf({ racer, rank, hasFinished }, car, { room: { event, track }, ranking }) {
  const hasRaced = hasFinished || racer.distance >= minDistance;
  reportRace(racer.account, {
    mode: event.mode,
    event: event.id,
    track: track.title,
    rank,
    racerCount: ranking.length,
    hasFinished,
    car,
    cards: racer.selectedCards,
    scores: racer.scores,
    counts: hasRaced ? { ...racer.measuredCounts, missions: racer.completedMissions.size } : {},
    collected: racer.collected,
    bots: botStandingsIn(ranking),
  });
}

function botStandingsIn(ranking) {
  const bots = ranking.filter(({ racer }) => racer.isBot);
  return bots.map(({ racer, rank, hasFinished }) => ({ name: racer.name, rank, hasFinished }));
}

// Pays the bonus for the first multiplayer race that the player finishes. The login screen promises it. Returns the bonus
// for the result screen.
function payFirstRaceBonus({ account, isPresent }) {
  if (account.hasRaced) return [];
  account.hasRaced = true;
  earn(account, 'ZC', referralBonus);
  if (!isPresent) sendFirstRaceMessage(account, referralBonus);
  return [{ img: 0, value: `${referralBonus} ZC` }];
}

// ---- the result screen ----

// Returns the number of the player's blueprint cards for this car's model. They are needed for the car's next level.
const blueprintCountFor = (car, account) => account?.blueprints?.[car.b_car_id] ?? 0;

// Returns the number of multiplayer races won, and their share in per cent.
export function winRecordOf(account) {
  const { races, wins } = recordOf(account);
  const percentage = races > 0 ? Math.round((100 * wins) / races) : 0;
  return { w: wins, wr: percentage };
}

// `before` contains values of the account before the race.
function resultRow(racer, rank, before, rewards) {
  const { account, finishTime, scores } = racer;
  const car = carInAccount(racer) ?? racer.car;
  const blueprints = blueprintCountFor(car, account);
  const blueprintsWon = blueprints - before.blueprints;
  const leagueLevel = leagueLevelOf(before.rating + rewards.rating);
  const drift = Math.round(scores.drift);
  const airborne = Math.round(scores.airborne);
  const scoreForRank = finishTime === undefined ? 0 : Math.max(0, 1200 - rank * 200);
  const isTimedOut = finishTime === undefined && !racer.hasGivenUp; // gets no rank, however far ahead
  const levelAfter = Math.max(before.level, 1 + Math.floor((before.xp + rewards.xp) / xpPerLevel));
  return {
    jo: racer.joinOrder,
    n: racer.name,
    r: isTimedOut ? 'TIME\nOUT' : String(rank),
    ft: finishTime ?? -2,
    s: String(scoreForRank + drift * 3 + airborne * 3),
    t: racer.id,
    pi: pictureOf(account ? avatarOf(account) : racer.car),
    pic_url: pictureOf(racer.car),
    l: before.level,
    cl: leagueLevel,
    pl: leagueLevelOf(before.rating),
    ln: leagueName(leagueLevel),
    dp: drift,
    np: Math.round(scores.clean),
    ap: airborne,
    xpp: rewards.xp,
    xp: before.xp,
    pmixp: (before.level - 1) * xpPerLevel,
    pmxp: before.level * xpPerLevel,
    mxp: levelAfter * xpPerLevel,
    rrp: rewards.rating,
    rr: before.rating,
    zc: account?.balances.zc ?? 0,
    e_zc: rewards.coins.ZC,
    qp: account ? account.balances.earnedQp + account.balances.marketQp : 0,
    e_qp: rewards.coins.QP,
    is_nft: 0,
    batch_id: badgeOf(car),
    a_car_type: car.car_type,
    car_l: car.level.c_lvl,
    car_c_xp: Math.min(car.level.max_bp, blueprints),
    car_min_xp: 0,
    car_max_xp: car.level.max_bp,
    car_max_l: highestLevel,
    e_car_xp: blueprintsWon,
    b_p_cards: Array(blueprintsWon).fill(blueprintOf(car.b_car_id)),
    ...(rewards.luck.length > 0 && { lr: rewards.luck }),
    b_rp: 100 - car.repair.b.v, // remaining condition in per cent
    t_rp: 100 - car.repair.t.v,
    c_cr: `${car.charge.cur_chrg}/${car.charge.max_chrg}`,
    user_id: account?.number ?? 0,
    is_b: 0,
    ...winRecordOf(account),
  };
}
