// The multiplayer races and tournaments that players can choose, and the tournaments' tables.
import { cardsOf } from '../cards.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { sell } from '../once.mjs';
import { shownNameOf } from '../profile.mjs';
import { nameOf } from '../purse.mjs';
import { modes } from '../race/events.mjs';
import { pointsText } from '../standings.mjs';
import { roundStates, sponsors, stateOf } from '../tournaments.mjs';

const moneyText = (amount, currency) => `${amount} ${nameOf(currency)}`;
const minutesText = (seconds) => `${Math.round(seconds / 60)} MIN`;
const secondsUntil = (time) => Math.max(0, Math.ceil((time - Date.now()) / 1000));
function timeAgoText(time) {
  const minutes = Math.floor((Date.now() - time) / 60_000);
  if (minutes < 120) return `${minutes} min ago`;
  return minutes < 2880 ? `${Math.floor(minutes / 60)} hours ago` : `${Math.floor(minutes / 1440)} days ago`;
}

const cupPicture = (event, baseUrl) => `${baseUrl}/content/pictures/cups/${event.picture}.png`;

// Returns how the client connects to an event.
const connectionDetails = (event, { races, baseUrl }) => races.connectionDetails(event, baseUrl);

// Describes the event of a mode for the client.
function showRace(mode, context) {
  const event = context.races.events.findByMode(mode);
  return {
    title: event.title,
    info: '',
    reward_info: event.prizes.slice(0, 3).map((prize) => moneyText(prize, 'ZC')),
    rd: connectionDetails(event, context),
  };
}

// ---- tournaments; `round` is one of Tournaments.currentRounds ----

function tournamentButton(state, isRegistered) {
  if (state === roundStates.over) return { btn_txt: 'COMPLETED', btn_disabled: true };
  if (!isRegistered) return { btn_txt: 'REGISTER', btn_disabled: false };
  return state === roundStates.live ? { btn_txt: 'RACE NOW', btn_disabled: false } : { btn_txt: 'REGISTERED', btn_disabled: true };
}

// Describes a tournament for the client's list of races.
function showTournament(round, context) {
  const { accounts, races: { tournaments }, account } = context;
  const { id, event, start, end } = round;
  const state = stateOf(round);
  const isLive = state === roundStates.live;
  const isOver = state === roundStates.over;
  const isRegistered = tournaments.entryOf(account, round) !== undefined;
  return {
    t_state: state,
    // Before the tournament starts, `e_time` is its whole duration. While it runs, it is the remaining time.
    t_time: {
      i_d: 'N',
      s_time: String(secondsUntil(start)),
      e_time: isOver ? timeAgoText(end) : String(secondsUntil(end) - secondsUntil(start)),
    },
    timing: minutesText(event.lasts),
    prize: moneyText(event.table[0] ?? 0, 'ZC'),
    entry: event.fee ? moneyText(event.fee, event.currency) : 'FREE',
    players: String(accounts.filter((player) => player.tournaments?.[id]).length),
    winners: String(event.table.length),
    races_available: 'NO LIMIT',
    entry_method: event.currency,
    entry_fee: isRegistered ? 0 : event.fee, // registered players have already paid
    reg: isRegistered || isOver ? 'N' : 'Y',
    registered: isRegistered,
    ...tournamentButton(state, isRegistered),
    bg_img: event.picture,
    border: isLive ? 1 : 0,
    animation_id: isLive ? 1 : 0,
    lock: 'N',
    lock_txt: '',
    info: event.info,
    rd: connectionDetails({ ...event, id }, context),
  };
}

// Returns the tournament that the main menu announces. This is one that the player can race in now, or otherwise the next
// one to start.
export function upcomingTournament(context) {
  const { races: { tournaments }, account, baseUrl } = context;
  const isRegistered = (round) => tournaments.entryOf(account, round) !== undefined;
  const canRaceNow = (round) => stateOf(round) === roundStates.live && isRegistered(round);
  const rounds = tournaments.currentRounds().filter((round) => stateOf(round) !== roundStates.over);
  const [next] = rounds.sort((a, b) => canRaceNow(b) - canRaceNow(a) || stateOf(a) - stateOf(b) || a.start - b.start);
  if (!next) return {};
  const { t_state, t_time, rd } = showTournament(next, context);
  return {
    event_id: next.id,
    reg: isRegistered(next) ? 1 : 0,
    race_mode: rd.mode,
    t_img: cupPicture(next.event, baseUrl),
    title: rd.title,
    t_title: 'TOURNAMENT',
    t_status: t_state,
    t_time: { ...t_time, txt: t_state === roundStates.upcoming ? 'STARTS IN' : 'ENDS IN' },
    rd,
  };
}

// Wraps an endpoint about a tournament. The endpoint gets the round that the client has asked for.
const withRound = (endpoint) => (form, context) => {
  const round = context.races.tournaments.findRound(Number(form.event_id), context.account);
  return round ? endpoint(round, context) : errorReply('This tournament is no longer available.');
};

// Returns the player's result so far: { rank, races, wins, points, prize }. The rank is 0 if they aren't in the table.
function resultOf({ races: { tournaments }, account }, round) {
  const { races = 0, wins = 0, points = 0 } = tournaments.entryOf(account, round) ?? {};
  const rank = tournaments.table(round.id).find((row) => row.account === account)?.rank ?? 0;
  return { rank, races, wins, points, prize: rank > 0 ? tournaments.prizeFor(rank, round.event) : 0 };
}

function register(round, context) {
  const refusal = context.races.tournaments.register(context.account, round);
  return refusal ? errorReply(refusal) : { u_tour: upcomingTournament(context) };
}

// Describes a tournament that the player may enter.
function showTournamentInfo(round, context) {
  const { event } = round;
  const { rank, races, wins, points, prize } = resultOf(context, round);
  return {
    name: event.title,
    t_time: { i_d: 'N', r_time: secondsUntil(round.end) },
    reward: event.table.map((amount, i) => ({ p: String(i + 1), r_v: String(amount), r_t: 'ZC' })),
    info: event.info,
    note: `${pointsText} Any race that starts before the end counts.`,
    stats: { r: rank, t_r: races, t_w: wins, lb: points, w: String(prize), r_t: 'ZC' },
  };
}

const winnersShown = 10;

function showTournamentTable(round, context) {
  const { races: { tournaments }, account, baseUrl } = context;
  const { event } = round;
  const { rank, races, wins, points, prize } = resultOf(context, round);
  const winners = tournaments.table(round.id).slice(0, winnersShown);
  return {
    winners: winners.map((winner) => ({
      p: winner.rank,
      n: winner.name,
      s: String(winner.entry.points),
      c_p: winner.account === account ? 'Y' : 'N',
      qp: tournaments.prizeFor(winner.rank, event),
    })),
    player_stats: { p: rank, n: shownNameOf(account), rs: races, w: wins, s: points, qp: prize },
    sponsors,
    event_name: event.title,
    t_state: stateOf(round),
    tour_dur: stateOf(round) === roundStates.over ? 'ENDED' : minutesText(event.lasts),
    e_time: secondsUntil(round.end),
    d_txt: `The top ${event.table.length} win prizes at the end.`,
    tour_img: cupPicture(event, baseUrl),
  };
}

// ---- the game-mode screen ----

// The contents of each tab, in the order that the client expects.
const tabs = {
  0: (context) => ({
    events: [
      showRace(modes.quick, context),
      showRace(modes.elimination, context),
      ...context.races.tournaments.currentRounds().map((round) => showTournament(round, context)),
    ],
  }),
  3: (context) => {
    const { title, ...race } = showRace(modes.private, context);
    const room = { bet_amt: ['0 ZC', '100 ZC', '500 ZC', '1000 ZC'], max_players: [2, 3, 4, 5], ...race };
    return { private_race: [{ title: 'CREATE A ROOM', ...room }, { title: 'JOIN A ROOM', ...room }] };
  },
  4: (context) => ({ events: context.races.tournaments.roundsOf(context.account).map((round) => showTournament(round, context)) }),
  6: (context) => ({ arena: [showRace(modes.battle, context)] }),
};

function showRaceModes(form, context) {
  const { account } = context;
  if (account.onboarding === 'Y' && account.trainings) account.onboarding = ''; // the last step of the tutorial
  const session = lastSession(context); // before the cards are counted, because it may give some back
  const showTab = Object.hasOwn(tabs, form.sec) ? tabs[form.sec] : tabs[0];
  return { pucount: cardsOf(account), ...showTab(context), ...session };
}

// Returns how the client can return to a race that the player hasn't finished. Returns undefined if there is none.
export function lastSession({ account, races, baseUrl }) {
  const room = races.unfinishedRaceOf(account);
  return room && { last_session: { r_id: room.code, rd: races.connectionDetails(room.event, baseUrl) } };
}

export default {
  'api/get_racemodes': forPlayer(showRaceModes),
  'api/tournaments_register': forPlayer(sell(withRound(register))),
  'api/get_racemodes_info': forPlayer(withRound(showTournamentInfo)),
  'api/get_tournament_info': forPlayer(withRound(showTournamentTable)),
};
