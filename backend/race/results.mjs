// Pays the rewards of a race to its racers, and creates the rows of the result screen.
import { badgeOf, highestLevel } from '../cars.mjs';
import { strengthAfter } from './bots.mjs';
import { inOrder } from './rules.mjs';
import { modes } from './events.mjs';
import { enterSeason, leagueName, levelOf, ratingFor } from '../leagues.mjs';
import { avatarOf, earnXp, levelXp, pictureOf, recordOf, xpOf } from '../profile.mjs';
import { blueprintOf } from '../crates.mjs';
import { raceDriven } from '../driven.mjs';
import { tellBet, tellFirstRace } from '../inbox.mjs';
import { drawLuck } from '../luck.mjs';
import { earn } from '../purse.mjs';
import { referralBonus } from '../referrals.mjs';
import { giveStakesBack } from './stakes.mjs';

const mostKept = 100; // per account
const leastDriven = 100; // metres; a racer who has driven less hasn't really raced

const xpFor = (place, isHome) => (isHome ? 120 - 20 * Math.min(place, 5) : 10);

// Returns the number of multiplayer races won, and their share in per cent.
export function winsOf(account) {
  const { races, wins } = recordOf(account);
  return { w: wins, wr: races ? Math.round((100 * wins) / races) : 0 };
}

// Pays the bonus for the first multiplayer race, which the login screen promises. Returns it for the result screen.
function payFirstRace({ account, isHere }) {
  if (account.hasRaced) return [];
  account.hasRaced = true;
  earn(account, 'ZC', referralBonus);
  if (!isHere) tellFirstRace(account, referralBonus);
  return [{ img: 0, value: `${referralBonus} ZC` }];
}

// Returns how much faster the winner was than the best computer opponent assigned to them: 0.1 is 10 %. The
// opponents may have driven faster than usual to stay near a player. The time that they gained by that doesn't count.
// Returns 0 if a player came second.
function leadOf(ranked, room) {
  const [first, second] = ranked;
  if (!second?.isBot || first.finish === undefined) return 0;
  const secondsOf = ({ finish, driver }) => (finish ?? (Date.now() - room.goAt) / 1000) + (driver?.company.hurried ?? 0);
  const speedOf = (seat) => (seat.finish === undefined || room.elimination ? seat.distance : room.raceLength) / secondsOf(seat);
  const rivals = ranked.filter(({ rival }) => rival === first);
  return rivals.length ? speedOf(first) / Math.max(...rivals.map(speedOf)) - 1 : 0;
}

// Ranks the racers, and adds the rewards to their accounts. Returns { seat, row } for each racer, in the order of their
// ranks.
export function settle(room, accounts) {
  const { event } = room;
  const isElimination = event.mode === modes.elimination;
  const ranked = isElimination ? [...room.eliminated].reverse().concat(inOrder(room.seats.filter((seat) => !room.eliminated.includes(seat)))) : inOrder(room.seats);
  for (const { account, takesPart } of room.seats) if (account && !takesPart) giveStakesBack(account, accounts, [room.stakesId]);
  const staked = ranked.filter(({ account }) => account?.bets?.[room.stakesId]?.amount > 0); // players who couldn't pay the bet can't win it
  const pot = staked.length * room.bet?.amount;
  // A player whose account has been deleted can't win the bet. If nobody has finished, each player gets their own bet
  // back.
  const betWinner = staked.find(({ finish, account }) => finish !== undefined && accounts.find((one) => one === account));
  // In an elimination, racers get a finish time even if they are out before they have moved. Except for the winner, it
  // counts only after a minimum distance.
  const cameHome = (seat, i) => seat.takesPart && seat.finish !== undefined && !(isElimination && i > 0 && seat.distance < leastDriven);
  const rivals = ranked.flatMap((seat, i) => (seat.isBot ? [{ name: seat.name, place: i + 1, isHome: cameHome(seat, i) }] : []));
  return ranked.map((seat, i) => {
    const isHome = cameHome(seat, i);
    const hasDriven = isHome || seat.distance >= leastDriven;
    const won = { ZC: (isHome ? (event.prizes[i] ?? 0) : 0) + (seat.won.zc ?? 0), QP: seat.won.earnedQp ?? 0, LI: 0 };
    if (seat === betWinner) won[room.bet.currency] += pot;
    else if (!betWinner && staked.includes(seat)) won[room.bet.currency] += room.bet.amount;
    const earned = seat.takesPart ? xpFor(i + 1, isHome) : 0;
    const { account } = seat;
    if (account) enterSeason(account);
    const level = account?.level ?? 1;
    const xp = xpOf(account ?? {}); // before the race
    const rating = account?.rating ?? 0; // before the race
    const rated = account && seat.takesPart ? ratingFor(i + 1, isHome, rating) : 0;
    const cards = cardsOf(account, seat.car); // before the race
    let luck = [];
    if (account && seat.takesPart) {
      account.rating = rating + rated;
      account.strength = strengthAfter(account.strength ?? 0, i + 1, isHome, leadOf(ranked, room));
      for (const [currency, amount] of Object.entries(won)) earn(account, currency, amount);
      delete account.bets?.[room.stakesId];
      if (seat === betWinner && !seat.isHere) tellBet(account, { title: event.title, prize: pot, currency: room.bet.currency });
      earnXp(account, earned);
      const car = account.cars.find((one) => one.unit_id === seat.car.unit_id);
      if (car) car.races_held += 1;
      const result = { event: event.id, mode: event.mode, track: room.track.title, place: i + 1, time: seat.finish ?? null, hasGivenUp: seat.hasGivenUp, at: Date.now(), zc: won.ZC, rated, rating: account.rating };
      account.results = [...(account.results ?? []), result].slice(-mostKept);
      const { mode, track, place } = result;
      const counts = hasDriven ? { ...seat.measured, missions: seat.missionsDone.size } : {};
      raceDriven(account, { mode, event: event.id, track, place, racers: ranked.length, isHome, car, cards: seat.selected, scores: seat.scores, counts, found: seat.won, rivals });
      if (isHome) luck = payFirstRace(seat);
      if (car && isHome) luck.push(...drawLuck(account, car));
      accounts.save(account);
    }
    return { seat, row: rowOf(seat, { place: i + 1, won, level, xp, earned, rating, rated, cards, luck }) };
  });
}

// Returns the player's blueprint cards for this car's model. They are needed for the car's next level.
const cardsOf = (account, car) => account?.blueprints?.[car.b_car_id] ?? 0;

function rowOf(seat, { place, won, level, xp, earned, rating, rated, cards, luck }) {
  const { account } = seat;
  const car = account?.cars.find((one) => one.unit_id === seat.car.unit_id) ?? seat.car;
  const cardsWon = cardsOf(account, car) - cards;
  const [drift, airborne, clean] = seat.scores.map((score) => Math.round(score));
  return {
    jo: seat.jo,
    n: seat.name,
    r: seat.finish === undefined && !seat.hasGivenUp ? 'TIME\nOUT' : String(place), // a racer whose time ran out gets no rank, however far ahead
    ft: seat.finish ?? -2,
    s: String((seat.finish === undefined ? 0 : Math.max(0, 1200 - place * 200)) + drift * 3 + airborne * 3),
    t: seat.id,
    pi: pictureOf(account ? avatarOf(account) : seat.car),
    pic_url: pictureOf(seat.car),
    l: level,
    cl: levelOf(rating + rated),
    pl: levelOf(rating),
    ln: leagueName(levelOf(rating + rated)),
    dp: drift,
    np: clean,
    ap: airborne,
    xpp: earned,
    xp,
    pmixp: (level - 1) * levelXp,
    pmxp: level * levelXp,
    mxp: Math.max(level, 1 + Math.floor((xp + earned) / levelXp)) * levelXp,
    rrp: rated,
    rr: rating,
    zc: account?.balances.zc ?? 0,
    e_zc: won.ZC,
    qp: account ? account.balances.earnedQp + account.balances.marketQp : 0,
    e_qp: won.QP,
    is_nft: 0,
    batch_id: badgeOf(car),
    a_car_type: car.car_type,
    car_l: car.level.c_lvl,
    car_c_xp: Math.min(car.level.max_bp, cardsOf(account, car)),
    car_min_xp: 0,
    car_max_xp: car.level.max_bp,
    car_max_l: highestLevel,
    e_car_xp: cardsWon,
    b_p_cards: Array(cardsWon).fill(blueprintOf(car.b_car_id)),
    ...(luck.length && { lr: luck }),
    b_rp: 100 - car.repair.b.v, // remaining condition in per cent
    t_rp: 100 - car.repair.t.v,
    c_cr: `${car.charge.cur_chrg}/${car.charge.max_chrg}`,
    user_id: account?.number ?? 0,
    is_b: 0,
    ...winsOf(account),
  };
}
