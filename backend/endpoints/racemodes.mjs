// The races against others that there are.
import { forPlayer } from '../accounts.mjs';
import { modes } from '../race/events.mjs';

// What each tab of the game-mode screen lists, in the order in which it takes them: a host's private race, then a guest's.
const sections = {
  0: { events: [modes.quick, modes.elimination, modes.tournament] },
  3: { private_race: [modes.private, modes.private] },
  4: { events: [modes.myTournaments] },
  6: { arena: [modes.battle] },
};

const offer = (event, rd) => (event.mode === modes.private ? privateOffer(event, rd) : {
  in_queue: 0,
  elimination_mode: event.mode === modes.elimination ? 'Y' : 'N',
  t_state: 2,
  t_time: { i_d: 'Y', s_time: '', e_time: '' },
  prize: `${event.prizes[0] ?? 0} ZC`,
  entry: 'FREE',
  players: `${event.size}`,
  entry_fee: 0,
  entry_method: 1,
  btn_txt: 'RACE',
  reg: 'N',
  btn_disabled: false,
  registered: true,
  reward_info: event.prizes.slice(0, 3).map((zc) => `${zc} ZC`),
  info: '',
  lock: 'N',
  rd,
});

const privateOffer = ({ title }, rd) => ({ title, info: '', bet_amt: ['0 ZC', '100 ZC', '500 ZC'], max_players: [2, 3, 4, 5], rd });

export const lastSession = (account, { races, baseUrl }) => {
  const event = races.unfinishedRaceOf(account);
  return event && { last_session: { rd: races.details(event, baseUrl) } };
};

export default {
  'api/get_racemodes': forPlayer((form, { account, races, baseUrl }) => {
    const [[list, wanted]] = Object.entries(sections[form.sec] ?? sections[0]);
    const events = wanted.map((mode) => races.events.ofMode(mode)).filter(Boolean);
    return {
      pucount: { ib: 3, it: 3, nt: 3, us: 3, nos: 3 },
      [list]: events.map((event) => offer(event, races.details(event, baseUrl))),
      ...lastSession(account, { races, baseUrl }),
    };
  }),
};
