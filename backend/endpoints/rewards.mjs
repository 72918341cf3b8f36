// Rewards for players who come back: the spin wheel, daily gifts, missions and achievements.
import { forPlayer } from '../accounts.mjs';
import { claimDay, keepWeek, showWeek } from '../dailyRewards.mjs';
import { once } from '../once.mjs';
import { showAchievements, showMissions } from '../progress.mjs';
import { whenWatched } from '../watched.mjs';
import { addWatchedSpin, rewardSpin, showWheel } from '../wheel.mjs';

whenWatched('spinwheel', addWatchedSpin);
whenWatched('daily_login_reward', keepWeek);

export default {
  'api/get_wheel_data': forPlayer((form, { account, baseUrl }) => showWheel(account, baseUrl)),
  'api/update_wheel_result': forPlayer(once(rewardSpin)),
  'api/get_dailyrewards': forPlayer((form, { account, baseUrl }) => showWeek(account, baseUrl)),
  'api/get_missions': forPlayer((form, { account }) => (form.mission_type === '1' ? showAchievements(account) : showMissions(account))),
  'api/claim_daily_rewards': forPlayer(once((form, { account }) => claimDay(account))),
};
