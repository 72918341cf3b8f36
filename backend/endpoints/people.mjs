// Leaderboards, referral codes and reports about other players. For friends, see race/friends.mjs.
import { forPlayer, selectedCarOf } from '../accounts.mjs';
import { badgeOf } from '../cars.mjs';
import { levelOf } from '../leagues.mjs';
import { shownNameOf } from '../profile.mjs';
import { bonusOf, friendsBy, redeem, referralBonus } from '../referrals.mjs';
import { keepReport, racerOf } from '../reports.mjs';
import { kinds, pointsText } from '../standings.mjs';
import { sponsors, states } from '../tournaments.mjs';

const listed = 10;

// ---- leaderboards ----

const rowOf = ({ currency, prizes }, { rank, name, account, entry }) => {
  const prize = prizes[rank - 1];
  return {
    p: rank, n: name, l: levelOf(account?.rating), batch_id: badgeOf(account && selectedCarOf(account)), s: String(entry.points),
    r_v: prize ? String(prize) : '', r_t: prize ? currency : '',
  };
};

// Returns ten rows with the player in the middle. Near the start or end of the table, the player is further up or down.
const around = (rows, place) => {
  const from = Math.max(0, Math.min(place - listed / 2, rows.length - listed));
  return rows.slice(from, from + listed);
};

function timeOf({ start, end, state }) {
  const minutes = (time) => Math.max(1, Math.round(Math.abs(time - Date.now()) / 60_000));
  const inWords = (count) => (count < 120 ? `${count} MIN` : count < 2880 ? `${Math.round(count / 60)} HOURS` : `${Math.round(count / 1440)} DAYS`);
  return state === states.coming ? `STARTS IN ${inWords(minutes(start))}` : `ENDED ${inWords(minutes(end))} AGO`;
}

function leaderboard({ lb_id, lb_type, mode }, { account, races: { leaderboards } }) {
  leaderboards.settle();
  const boards = leaderboards.all(Number(mode) === kinds.mega ? kinds.mega : kinds.daily, account);
  const board = boards.find(({ id }) => id === Number(lb_id)) ?? boards[0];
  const table = board.table();
  const rows = table.map((racer) => rowOf(board, racer));
  const own = table.findIndex((racer) => racer.account === account);
  const { l, ...player } = rows[own] ?? { ...rowOf(board, { rank: 0, name: shownNameOf(account), account, entry: { points: 0 } }) };
  return {
    winners: rows.slice(0, listed),
    position_list: own >= listed ? around(rows, own) : [],
    current_player: { ...player, l: String(l), w: String(table[own]?.entry.wins ?? 0) },
    event_names: boards.map(({ id, title, state }) => ({ event_id: id, event_name: title, t_state: state })),
    lb: {
      type: Number(lb_type) || 0,
      info: board.state === states.over ? 'Nobody scored any points.' : 'Nobody has scored here yet. Be the first!',
      d_txt: `${pointsText} The top ${board.prizes.length} win prizes.`,
      heading: 'LEADERBOARD',
      n: board.title,
      i_d: String(board.id),
      e_time: Math.max(0, Math.ceil((board.end - Date.now()) / 1000)),
      lb_dur: timeOf(board),
      event_id: board.id,
      sponsors,
    },
  };
}

const redeemed = `Thank you! You and your friend get ${referralBonus} ZC each.`;

export default {
  'api/get_leaderboard': forPlayer(leaderboard),

  // ---- referral codes ----

  'api/get_myreferraldetails': forPlayer((form, { accounts, account }) => {
    const [trans_id, { zc }] = bonusOf(account);
    return {
      r_code: account.referralCode,
      r_count: String(friendsBy(accounts, account)),
      r_bonus: `${referralBonus} ZC`,
      c_bonus: zc,
      note: 'Your friend can enter the code here, or when choosing a name. Each player can redeem one code.',
      share_text: `Race with me in Zento! Use my code ${account.referralCode}, and we both get ${referralBonus} ZC:`,
      is_redeemed: account.referredBy ? 'Y' : 'N',
      msg: account.referredBy ? redeemed : '',
      trans_id,
    };
  }),
  'api/redeem_referralcode': forPlayer((form, { accounts, account }) =>
    redeem(accounts, account, form.r_code) ? { msg: redeemed } : { response_code: 0, msg: "This referral code doesn't exist." },
  ),

  // ---- reports ----

  'api/report_player': forPlayer((form, { accounts, account }) =>
    keepReport(accounts, account, form.report ?? '', ({ token }) => racerOf(accounts, token)) ? {} : { response_code: 0, msg: 'This player could not be found.' },
  ),
};
