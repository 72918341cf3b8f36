// The multiplayer races and tournaments that players can choose, and the tournaments' tables.
import { forPlayer } from '../accounts.mjs';
import { cardsOf } from '../cards.mjs';
import { sell } from '../once.mjs';
import { shownNameOf } from '../profile.mjs';
import { nameOf } from '../purse.mjs';
import { modes } from '../race/events.mjs';
import { pointsText } from '../standings.mjs';
import { sponsors, stateOf, states } from '../tournaments.mjs';

const details = ({ races, baseUrl }, event) => races.details(event, baseUrl);
const money = (number, currency) => `${number} ${nameOf(currency)}`;
const cupOf = ({ baseUrl }, { picture }) => `${baseUrl}/content/pictures/cups/${picture}.png`;
const agoOf = (time) => {
  const minutes = Math.floor((Date.now() - time) / 60_000);
  if (minutes < 120) return `${minutes} min ago`;
  return minutes < 2880 ? `${Math.floor(minutes / 60)} hours ago` : `${Math.floor(minutes / 1440)} days ago`;
};
const secondsTo = (time) => Math.max(0, Math.ceil((time - Date.now()) / 1000));

const race = (context, mode) => {
  const event = context.races.events.ofMode(mode);
  return { title: event.title, info: '', reward_info: event.prizes.slice(0, 3).map((zc) => money(zc, 'ZC')), rd: details(context, event) };
};

// ---- tournaments ----

const buttonOf = (state, isRegistered) => {
  if (state === states.over) return { btn_txt: 'COMPLETED', btn_disabled: true };
  if (!isRegistered) return { btn_txt: 'REGISTER', btn_disabled: false };
  return state === states.live ? { btn_txt: 'RACE NOW', btn_disabled: false } : { btn_txt: 'REGISTERED', btn_disabled: true };
};

function tournament(context, round) {
  const { races: { tournaments }, account } = context;
  const { id, event, start, end } = round;
  const state = stateOf(round);
  const isRegistered = Boolean(tournaments.entryOf(account, round));
  return {
    t_state: state,
    // Before the tournament starts, `e_time` is its whole duration. While it runs, it is the remaining time.
    t_time: { i_d: 'N', s_time: String(secondsTo(start)), e_time: state === states.over ? agoOf(end) : String(secondsTo(end) - secondsTo(start)) },
    timing: `${Math.round(event.lasts / 60)} MIN`,
    prize: money(event.table[0] ?? 0, 'ZC'),
    entry: event.fee ? money(event.fee, event.currency) : 'FREE',
    players: String(context.accounts.filter((one) => one.tournaments?.[id]).length),
    winners: String(event.table.length),
    races_available: 'NO LIMIT',
    entry_method: event.currency,
    entry_fee: isRegistered ? 0 : event.fee, // registered players have already paid
    reg: isRegistered || state === states.over ? 'N' : 'Y',
    registered: isRegistered,
    ...buttonOf(state, isRegistered),
    bg_img: event.picture,
    border: state === states.live ? 1 : 0,
    animation_id: state === states.live ? 1 : 0,
    lock: 'N',
    lock_txt: '',
    info: event.info,
    rd: details(context, { ...event, id }),
  };
}

const rewards = ({ event }) => event.table.map((value, i) => ({ p: String(i + 1), r_v: String(value), r_t: 'ZC' }));

const withRound = (answer) => (form, context) => {
  const round = context.races.tournaments.find(Number(form.event_id), context.account);
  return round ? answer(round, context) : { response_code: 0, msg: 'This tournament is no longer available.' };
};

function standing(round, { races: { tournaments }, account }) {
  const { races = 0, wins = 0, points = 0 } = tournaments.entryOf(account, round) ?? {};
  const rank = tournaments.table(round.id).find((row) => row.account === account)?.rank ?? 0;
  return { rank, races, wins, points, won: rank ? tournaments.winnings(round, rank) : 0 };
}

// Returns the tournament that the main menu announces. This is one that the player can race in now, or otherwise the next
// one to start.
export function upcomingTournament(context) {
  const { races: { tournaments }, account } = context;
  const isOn = (round) => stateOf(round) === states.live && Boolean(tournaments.entryOf(account, round));
  const [next] = tournaments
    .current()
    .filter((round) => stateOf(round) !== states.over)
    .sort((a, b) => isOn(b) - isOn(a) || stateOf(a) - stateOf(b) || a.start - b.start);
  if (!next) return {};
  const { t_state, t_time, rd } = tournament(context, next);
  const reg = tournaments.entryOf(account, next) ? 1 : 0;
  const txt = t_state === states.coming ? 'STARTS IN' : 'ENDS IN';
  return { event_id: next.id, reg, race_mode: rd.mode, t_img: cupOf(context, next.event), title: rd.title, t_title: 'TOURNAMENT', t_status: t_state, t_time: { ...t_time, txt }, rd };
}

// ---- the contents of each tab of the game-mode screen, in the order that the client expects ----

const sections = {
  0: (context) => ({
    events: [race(context, modes.quick), race(context, modes.elimination), ...context.races.tournaments.current().map((round) => tournament(context, round))],
  }),
  3: (context) => {
    const { title, ...offer } = race(context, modes.private);
    const room = { bet_amt: ['0 ZC', '100 ZC', '500 ZC', '1000 ZC'], max_players: [2, 3, 4, 5], ...offer };
    return { private_race: [{ title: 'CREATE A ROOM', ...room }, { title: 'JOIN A ROOM', ...room }] };
  },
  4: (context) => ({ events: context.races.tournaments.own(context.account).map((round) => tournament(context, round)) }),
  6: (context) => ({ arena: [race(context, modes.battle)] }),
};

export const lastSession = (account, { races, baseUrl }) => {
  const room = races.unfinishedRaceOf(account);
  return room && { last_session: { r_id: room.code, rd: races.details(room.event, baseUrl) } };
};

export default {
  'api/get_racemodes': forPlayer((form, context) => {
    const { account } = context;
    if (account.onboarding === 'Y' && account.trainings) account.onboarding = ''; // the last step of the tutorial
    const session = lastSession(account, context); // before the cards are counted, because it may give some back
    return { pucount: cardsOf(account), ...sections[Object.hasOwn(sections, form.sec) ? form.sec : 0](context), ...session };
  }),

  'api/tournaments_register': forPlayer(sell(withRound((round, context) => {
    const msg = context.races.tournaments.register(context.account, round);
    return msg ? { response_code: 0, msg } : { u_tour: upcomingTournament(context) };
  }))),

  'api/get_racemodes_info': forPlayer(withRound((round, context) => {
    const { event } = round;
    const { rank, races, wins, points, won } = standing(round, context);
    return {
      name: event.title,
      t_time: { i_d: 'N', r_time: secondsTo(round.end) },
      reward: rewards(round),
      info: event.info,
      note: `${pointsText} Any race that starts before the end counts.`,
      stats: { r: rank, t_r: races, t_w: wins, lb: points, w: String(won), r_t: 'ZC' },
    };
  })),

  'api/get_tournament_info': forPlayer(withRound((round, context) => {
    const { tournaments } = context.races;
    const { event } = round;
    const { rank, races, wins, points, won } = standing(round, context);
    const winners = tournaments.table(round.id).slice(0, 10).map(({ rank: p, name, account, entry }) => ({
      p, n: name, s: String(entry.points), c_p: account === context.account ? 'Y' : 'N', qp: tournaments.winnings(round, p),
    }));
    return {
      winners,
      player_stats: { p: rank, n: shownNameOf(context.account), rs: races, w: wins, s: points, qp: won },
      sponsors,
      event_name: event.title,
      t_state: stateOf(round),
      tour_dur: stateOf(round) === states.over ? 'ENDED' : `${Math.round(event.lasts / 60)} MIN`,
      e_time: secondsTo(round.end),
      d_txt: `The top ${event.table.length} win prizes at the end.`,
      tour_img: cupOf(context, event),
    };
  })),
};
