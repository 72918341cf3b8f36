// Rewards for players who come back: the spin wheel, daily gifts, missions and achievements.
import { whenWatched } from '../adRewards.mjs';
import { claimDailyGift, continueWeekAfterAd, showWeek } from '../dailyRewards.mjs';
import { forPlayer } from '../forPlayer.mjs';
import { once } from '../once.mjs';
import { showAchievements, showMissions } from '../progress.mjs';
import { addSpinForAd, rewardSpin, showWheel } from '../wheel.mjs';

whenWatched('spinwheel', addSpinForAd);
whenWatched('daily_login_reward', continueWeekAfterAd);

export default {
  'api/get_wheel_data': forPlayer((form, { account, baseUrl }) => showWheel(account, baseUrl)),
  'api/update_wheel_result': forPlayer(once(rewardSpin)),
  'api/get_dailyrewards': forPlayer((form, { account, baseUrl }) => showWeek(account, baseUrl)),
  'api/claim_daily_rewards': forPlayer(once((form, { account }) => claimDailyGift(account))),
  'api/get_missions': forPlayer((form, { account }) => (form.mission_type === '1' ? showAchievements(account) : showMissions(account))),
};
