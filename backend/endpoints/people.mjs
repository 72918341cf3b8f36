// Leaderboards, referral codes and reports about other players. For friends, see race/friends.mjs.
import { selectedCarOf } from '../accounts.mjs';
import { badgeOf } from '../cars.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { leagueLevelOf } from '../leagues.mjs';
import { shownNameOf } from '../profile.mjs';
import { eventIdOf } from '../race/events.mjs';
import { redeemReferralCode, referralBonus, referredPlayerCount, unclaimedReferralBonus } from '../referrals.mjs';
import { findByRacerKey, storeReport } from '../reports.mjs';
import { boardKinds, pointsText } from '../standings.mjs';
import { roundStates, sponsors } from '../tournaments.mjs';

// ---- leaderboards ----

const rowsShown = 10;

// Returns a row of a leaderboard for the client. `board` is one of Leaderboards.boardsFor, and `racer` a row of its table.
function describeRow(board, racer) {
  const { rank, name, account, entry } = racer;
  const prize = board.prizes[rank - 1];
  return {
    p: rank,
    n: name,
    l: leagueLevelOf(account?.rating),
    batch_id: badgeOf(account && selectedCarOf(account)),
    s: String(entry.points),
    r_v: prize ? String(prize) : '',
    r_t: prize ? board.currency : '',
  };
}

// Returns ten rows with the player in the middle. Near the start or end of the table, the player is further up or down.
function rowsAround(rows, playerIndex) {
  const lastStart = rows.length - rowsShown;
  const start = Math.max(0, Math.min(playerIndex - rowsShown / 2, lastStart));
  return rows.slice(start, start + rowsShown);
}

// Returns the time from now to another time, before or after it.
function durationFromNowText(time) {
  const milliseconds = Math.abs(time - Date.now());
  const minutes = Math.max(1, Math.round(milliseconds / 60_000));
  if (minutes < 2 * 60) return `${minutes} MIN`;
  if (minutes < 2 * 24 * 60) return `${Math.round(minutes / 60)} HOURS`;
  return `${Math.round(minutes / (24 * 60))} DAYS`;
}

function describeBoard(board, type) {
  const { id, title, state, start, end, prizes } = board;
  const secondsToEnd = Math.max(0, Math.ceil((end - Date.now()) / 1000));
  return {
    type: Number(type) || 0,
    info: state === roundStates.over ? 'Nobody scored any points.' : 'Nobody has scored here yet. Be the first!',
    d_txt: `${pointsText} The top ${prizes.length} on the leaderboard win prizes.`,
    heading: 'LEADERBOARD',
    n: title,
    i_d: String(id),
    e_time: secondsToEnd,
    lb_dur: state === roundStates.upcoming ? `STARTS IN ${durationFromNowText(start)}` : `ENDED ${durationFromNowText(end)} AGO`,
    event_id: id,
    sponsors,
  };
}

// Returns the player's own row, which is shown even if they have no points.
function describePlayerRow(board, account, rankedRacer) {
  const unrankedRacer = { rank: 0, name: shownNameOf(account), account, entry: { points: 0, wins: 0 } };
  const racer = rankedRacer ?? unrankedRacer;
  const row = describeRow(board, racer);
  return { ...row, l: String(row.l), w: String(racer.entry.wins) };
}

// Finds the leaderboard with this id. If it is the id of an event, or of a leaderboard that is no longer listed, returns the
// event's current leaderboard. Otherwise returns the first one.
function findBoard(boards, id) {
  return boards.find((board) => board.id === id) ?? boards.find(({ eventId }) => eventId === eventIdOf(id)) ?? boards[0];
}

function openLeaderboard({ lb_id: boardId, lb_type: type, mode }, { account, races: { leaderboards } }) {
  leaderboards.payPrizes();
  const kind = Number(mode) === boardKinds.mega ? boardKinds.mega : boardKinds.daily;
  const boards = leaderboards.boardsFor(account, kind);
  const board = findBoard(boards, Number(boardId));
  const table = board.table();
  const rows = table.map((racer) => describeRow(board, racer));
  const playerIndex = table.findIndex((racer) => racer.account === account);
  const isPlayerBelowWinners = playerIndex >= rowsShown;
  return {
    winners: rows.slice(0, rowsShown),
    position_list: isPlayerBelowWinners ? rowsAround(rows, playerIndex) : [],
    current_player: describePlayerRow(board, account, table[playerIndex]),
    event_names: boards.map(({ id, title, state }) => ({ event_id: id, event_name: title, t_state: state })),
    lb: describeBoard(board, type),
  };
}

// ---- referral codes ----

// Returns the text for a player who has redeemed a code.
function redeemedTextFor({ friendGetsBonus }) {
  if (friendGetsBonus) return `Thank you! You get ${referralBonus} ZC now, and your friend after your next race.`;
  return `Thank you! You and your friend get ${referralBonus} ZC each.`;
}

function describeReferrals(form, { accounts, account }) {
  const bonus = unclaimedReferralBonus(account);
  const { referralCode, referredBy } = account;
  return {
    r_code: referralCode,
    r_count: String(referredPlayerCount(accounts, account)),
    r_bonus: `${referralBonus} ZC`,
    c_bonus: bonus.zc,
    note: 'Your friends can enter your code when they choose a name, or later under INVITE in their main menu. ' +
      'You get your bonus after their next race. Each player can redeem one code.',
    share_text: `Race with me in Zento! Use my code ${referralCode}, and we both get ${referralBonus} ZC:`,
    is_redeemed: referredBy ? 'Y' : 'N',
    msg: referredBy ? redeemedTextFor(account) : '',
    trans_id: bonus.id,
  };
}

function redeemCode(form, { accounts, account }) {
  const isRedeemed = redeemReferralCode(accounts, account, form.r_code);
  return isRedeemed ? { msg: redeemedTextFor(account) } : errorReply("This referral code doesn't exist.");
}

// ---- reports ----

function reportPlayer(form, { accounts, account }) {
  const findReported = ({ token }) => findByRacerKey(accounts, token);
  const isStored = storeReport(accounts, account, form.report ?? '', findReported);
  return isStored ? {} : errorReply('This player could not be found.');
}

export default {
  'api/get_leaderboard': forPlayer(openLeaderboard),
  'api/get_myreferraldetails': forPlayer(describeReferrals),
  'api/redeem_referralcode': forPlayer(redeemCode),
  'api/report_player': forPlayer(reportPlayer),
};
