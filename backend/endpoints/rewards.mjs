// Rewards for players who come back: the spin wheel, daily gifts, missions and achievements.
import { registerAdReward } from '../adRewards.mjs';
import { claimDailyGift, continueWeekAfterAd, describeDailyGifts } from '../dailyRewards.mjs';
import { forPlayer } from '../forPlayer.mjs';
import { idempotent } from '../idempotent.mjs';
import { completeAndDescribeAchievements, completeAndDescribeMissions } from '../progress.mjs';
import { addSpinForAd, rewardSpin, showWheel } from '../wheel.mjs';

registerAdReward('spinwheel', addSpinForAd);
registerAdReward('daily_login_reward', continueWeekAfterAd);

// The client has one endpoint for missions and achievements.
function openMissions(form, { account }) {
  const wantsAchievements = form.mission_type === '1';
  return wantsAchievements ? completeAndDescribeAchievements(account) : completeAndDescribeMissions(account);
}

export default {
  'api/get_wheel_data': forPlayer((form, { account, baseUrl }) => showWheel(account, baseUrl)),
  'api/update_wheel_result': forPlayer(idempotent(rewardSpin)),
  'api/get_dailyrewards': forPlayer((form, { account, baseUrl }) => describeDailyGifts(account, baseUrl)),
  'api/claim_daily_rewards': forPlayer(idempotent((form, { account }) => claimDailyGift(account))),
  'api/get_missions': forPlayer(openMissions),
};
