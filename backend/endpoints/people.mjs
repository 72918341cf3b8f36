// Leaderboards, referral codes and reports about other players. For friends, see race/friends.mjs.
import { selectedCarOf } from '../accounts.mjs';
import { badgeOf } from '../cars.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { leagueLevelOf } from '../leagues.mjs';
import { shownNameOf } from '../profile.mjs';
import { countReferred, redeemCode, referralBonus, unclaimedBonus } from '../referrals.mjs';
import { findByRacerKey, storeReport } from '../reports.mjs';
import { boardKinds, pointsText } from '../standings.mjs';
import { roundStates, sponsors } from '../tournaments.mjs';

// ---- leaderboards ----

const rowsShown = 10;

// Returns a row for the client. `board` is one of Leaderboards.boardsFor, and the second argument an entry of its table.
function rowOf({ currency, prizes }, { rank, name, account, entry }) {
  const prize = prizes[rank - 1];
  return {
    p: rank,
    n: name,
    l: leagueLevelOf(account?.rating),
    batch_id: badgeOf(account && selectedCarOf(account)),
    s: String(entry.points),
    r_v: prize ? String(prize) : '',
    r_t: prize ? currency : '',
  };
}

// Returns ten rows with the player in the middle. Near the start or end of the table, the player is further up or down.
function rowsAround(rows, playerIndex) {
  const start = Math.max(0, Math.min(playerIndex - rowsShown / 2, rows.length - rowsShown));
  return rows.slice(start, start + rowsShown);
}

function durationText(minutes) {
  if (minutes < 120) return `${minutes} MIN`;
  return minutes < 2880 ? `${Math.round(minutes / 60)} HOURS` : `${Math.round(minutes / 1440)} DAYS`;
}

// Returns when a leaderboard starts or has ended, as text.
function timeTextOf({ start, end, state }) {
  const minutesTo = (time) => Math.max(1, Math.round(Math.abs(time - Date.now()) / 60_000));
  if (state === roundStates.upcoming) return `STARTS IN ${durationText(minutesTo(start))}`;
  return `ENDED ${durationText(minutesTo(end))} AGO`;
}

function showLeaderboard({ lb_id: boardId, lb_type: type, mode }, { account, races: { leaderboards } }) {
  leaderboards.payPrizes();
  const boards = leaderboards.boardsFor(account, Number(mode) === boardKinds.mega ? boardKinds.mega : boardKinds.daily);
  const board = boards.find(({ id }) => id === Number(boardId)) ?? boards[0];
  const table = board.table();
  const rows = table.map((racer) => rowOf(board, racer));
  const playerIndex = table.findIndex((racer) => racer.account === account);
  const rowWithoutPoints = rowOf(board, { rank: 0, name: shownNameOf(account), account, entry: { points: 0 } });
  const { l: leagueLevel, ...playerRow } = rows[playerIndex] ?? rowWithoutPoints;
  return {
    winners: rows.slice(0, rowsShown),
    position_list: playerIndex >= rowsShown ? rowsAround(rows, playerIndex) : [],
    current_player: { ...playerRow, l: String(leagueLevel), w: String(table[playerIndex]?.entry.wins ?? 0) },
    event_names: boards.map(({ id, title, state }) => ({ event_id: id, event_name: title, t_state: state })),
    lb: {
      type: Number(type) || 0,
      info: board.state === roundStates.over ? 'Nobody scored any points.' : 'Nobody has scored here yet. Be the first!',
      d_txt: `${pointsText} The top ${board.prizes.length} win prizes.`,
      heading: 'LEADERBOARD',
      n: board.title,
      i_d: String(board.id),
      e_time: Math.max(0, Math.ceil((board.end - Date.now()) / 1000)),
      lb_dur: timeTextOf(board),
      event_id: board.id,
      sponsors,
    },
  };
}

// ---- referral codes ----

const redeemedText = `Thank you! You and your friend get ${referralBonus} ZC each.`;

function showReferrals(form, { accounts, account }) {
  const bonus = unclaimedBonus(account);
  const { referralCode, referredBy } = account;
  return {
    r_code: referralCode,
    r_count: String(countReferred(accounts, account)),
    r_bonus: `${referralBonus} ZC`,
    c_bonus: bonus.zc,
    note: 'Your friend can enter the code here, or when choosing a name. Each player can redeem one code.',
    share_text: `Race with me in Zento! Use my code ${referralCode}, and we both get ${referralBonus} ZC:`,
    is_redeemed: referredBy ? 'Y' : 'N',
    msg: referredBy ? redeemedText : '',
    trans_id: bonus.id,
  };
}

export default {
  'api/get_leaderboard': forPlayer(showLeaderboard),

  'api/get_myreferraldetails': forPlayer(showReferrals),
  'api/redeem_referralcode': forPlayer((form, { accounts, account }) =>
    redeemCode(accounts, account, form.r_code) ? { msg: redeemedText } : errorReply("This referral code doesn't exist."),
  ),

  'api/report_player': forPlayer((form, { accounts, account }) => {
    const findReported = ({ token }) => findByRacerKey(accounts, token);
    const isStored = storeReport(accounts, account, form.report ?? '', findReported);
    return isStored ? {} : errorReply('This player could not be found.');
  }),
};
