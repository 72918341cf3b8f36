// The multiplayer races and tournaments that players can choose, and the tournaments' tables.
import { cardsOf } from '../cards.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { idempotentPurchase } from '../idempotent.mjs';
import { shownNameOf } from '../profile.mjs';
import { currencyNameOf } from '../purse.mjs';
import { modes } from '../race/events.mjs';
import { pointsText } from '../standings.mjs';
import { roundStateOf, roundStates, sponsors } from '../tournaments.mjs';

const moneyText = (amount, currency) => `${amount} ${currencyNameOf(currency)}`;
const minutesText = (seconds) => `${Math.round(seconds / 60)} MIN`;
const secondsUntil = (time) => Math.max(0, Math.ceil((time - Date.now()) / 1000));
function timeAgoText(time) {
  const minutes = Math.max(1, Math.floor((Date.now() - time) / 60_000));
  if (minutes < 2 * 60) return `${minutes} min ago`;
  if (minutes < 2 * 24 * 60) return `${Math.floor(minutes / 60)} hours ago`;
  return `${Math.floor(minutes / (24 * 60))} days ago`;
}

const cupPicture = (event, baseUrl) => `${baseUrl}/content/pictures/cups/${event.picture}.png`;

// Describes the event of a mode for the client. `rd` says how to connect to it.
function describeRace(mode, { races, baseUrl }) {
  const event = races.events.findByMode(mode);
  return {
    title: event.title,
    info: '',
    reward_info: event.prizes.slice(0, 3).map((prize) => moneyText(prize, 'ZC')),
    rd: races.connectionDetails(event, baseUrl),
  };
}

// ---- tournaments; `round` is one of Tournaments.currentRounds ----

const isRegisteredFor = (round, { races, account }) => races.tournaments.entryOf(account, round) !== undefined;

function describeButton(state, isRegistered) {
  if (state === roundStates.over) return { btn_txt: 'COMPLETED', btn_disabled: true };
  if (!isRegistered) return { btn_txt: 'REGISTER', btn_disabled: false };
  if (state === roundStates.upcoming) return { btn_txt: 'REGISTERED', btn_disabled: true };
  return { btn_txt: 'RACE NOW', btn_disabled: false };
}

// Describes a tournament for the client's list of races.
function describeTournament(round, context) {
  const { accounts, races, baseUrl } = context;
  const { id, event, start, end } = round;
  const state = roundStateOf(round);
  const isLive = state === roundStates.live;
  const isOver = state === roundStates.over;
  const isRegistered = isRegisteredFor(round, context);
  const playerCount = accounts.filter(({ tournaments: entries }) => entries?.[id] !== undefined).length;
  // This is the remaining time while the tournament runs, and its whole duration before it starts.
  const secondsToRace = secondsUntil(end) - secondsUntil(start);
  return {
    t_state: state,
    t_time: {
      i_d: 'N',
      s_time: String(secondsUntil(start)),
      e_time: isOver ? timeAgoText(end) : String(secondsToRace),
    },
    timing: minutesText(event.lasts),
    prize: moneyText(event.table[0] ?? 0, 'ZC'),
    entry: event.fee ? moneyText(event.fee, event.currency) : 'FREE',
    players: String(playerCount),
    winners: String(event.table.length),
    races_available: 'NO LIMIT',
    entry_method: event.currency,
    entry_fee: isRegistered ? 0 : event.fee, // registered players have already paid
    reg: isRegistered || isOver ? 'N' : 'Y',
    registered: isRegistered,
    ...describeButton(state, isRegistered),
    bg_img: event.picture,
    border: isLive ? 1 : 0,
    animation_id: isLive ? 1 : 0,
    lock: 'N',
    lock_txt: '',
    info: event.info,
    rd: races.connectionDetails({ ...event, id }, baseUrl),
  };
}

// Returns the tournament that the main menu announces: one that the player can race in now, otherwise the next one to
// start, and otherwise one that the player can still register for.
function roundToAnnounce(context) {
  const now = Date.now();
  const rounds = context.races.tournaments.currentRounds(now).sort((a, b) => a.start - b.start);
  const liveRounds = rounds.filter((round) => roundStateOf(round, now) === roundStates.live);
  const upcomingRounds = rounds.filter((round) => roundStateOf(round, now) === roundStates.upcoming);
  const roundToRaceNow = liveRounds.find((round) => isRegisteredFor(round, context));
  return roundToRaceNow ?? upcomingRounds[0] ?? liveRounds[0];
}

// Describes the tournament for the main menu. Returns an empty object if there is none.
export function describeUpcomingTournament(context) {
  const round = roundToAnnounce(context);
  if (!round) return {};
  const { t_state, t_time, rd } = describeTournament(round, context);
  return {
    event_id: round.id,
    reg: isRegisteredFor(round, context) ? 1 : 0,
    race_mode: rd.mode,
    t_img: cupPicture(round.event, context.baseUrl),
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
function playerResultIn(round, { races: { tournaments }, account }) {
  const { races = 0, wins = 0, points = 0 } = tournaments.entryOf(account, round) ?? {};
  const row = tournaments.tableOf(round.id).find((anyRow) => anyRow.account === account);
  if (!row) return { rank: 0, races, wins, points, prize: 0 };
  const { rank } = row;
  return { rank, races, wins, points, prize: tournaments.prizeFor(rank, round.event) };
}

function registerForTournament(round, context) {
  const refusal = context.races.tournaments.register(context.account, round);
  return refusal ? errorReply(refusal) : { u_tour: describeUpcomingTournament(context) };
}

// Describes a tournament for the client's info panel: its prizes, and the player's result so far.
function describeTournamentForInfoPanel(round, context) {
  const { event } = round;
  const { rank, races, wins, points, prize } = playerResultIn(round, context);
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

function describeTournamentTable(round, context) {
  const { races: { tournaments }, account, baseUrl } = context;
  const { event } = round;
  const { rank, races, wins, points, prize } = playerResultIn(round, context);
  const winners = tournaments.tableOf(round.id).slice(0, winnersShown);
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
    t_state: roundStateOf(round),
    tour_dur: roundStateOf(round) === roundStates.over ? 'ENDED' : minutesText(event.lasts),
    e_time: secondsUntil(round.end),
    d_txt: `The top ${event.table.length} win prizes at the end.`,
    tour_img: cupPicture(event, baseUrl),
  };
}

// ---- the game-mode screen ----

// The functions that return the contents of the screen's tabs, by the number that the client sends.
const tabs = {
  0: describePublicRaces,
  3: describePrivateRaces,
  4: describeOwnTournaments,
  6: describeBattles,
};

function describePublicRaces(context) {
  const rounds = context.races.tournaments.currentRounds();
  const tournaments = rounds.map((round) => describeTournament(round, context));
  return { events: [describeRace(modes.quick, context), describeRace(modes.elimination, context), ...tournaments] };
}

function describePrivateRaces(context) {
  const { title, ...race } = describeRace(modes.private, context);
  const room = { bet_amt: ['0 ZC', '100 ZC', '500 ZC', '1000 ZC'], max_players: [2, 3, 4, 5], ...race };
  return { private_race: [{ title: 'CREATE A ROOM', ...room }, { title: 'JOIN A ROOM', ...room }] };
}

// The tournaments that the player has registered for.
function describeOwnTournaments(context) {
  const rounds = context.races.tournaments.roundsOf(context.account);
  return { events: rounds.map((round) => describeTournament(round, context)) };
}

function describeBattles(context) {
  return { arena: [describeRace(modes.battle, context)] };
}

function openRaceModes(form, context) {
  const { account } = context;
  if (account.onboarding === 'Y' && account.trainings) account.onboarding = ''; // the last step of the tutorial
  const unfinishedRace = describeUnfinishedRace(context); // before the cards are counted, because it may give some back
  const describeTab = Object.hasOwn(tabs, form.sec) ? tabs[form.sec] : describePublicRaces;
  return { pucount: cardsOf(account), ...describeTab(context), ...unfinishedRace };
}

// Returns how the client can return to a race that the player hasn't finished. Returns undefined if there is none.
export function describeUnfinishedRace({ account, races, baseUrl }) {
  const room = races.unfinishedRaceOf(account);
  if (!room) return undefined;
  return { last_session: { r_id: room.code, rd: races.connectionDetails(room.event, baseUrl) } };
}

export default {
  'api/get_racemodes': forPlayer(openRaceModes),
  'api/tournaments_register': forPlayer(idempotentPurchase(withRound(registerForTournament))),
  'api/get_racemodes_info': forPlayer(withRound(describeTournamentForInfoPanel)),
  'api/get_tournament_info': forPlayer(withRound(describeTournamentTable)),
};
