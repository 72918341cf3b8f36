// Rewards for watching advertisements. Each feature that offers one registers its reward under the `source` that the
// client sends:
//
//     registerAdReward('spinwheel', (form, { account }) => ({ ... }));
const rewards = new Map(); // source -> function that pays the reward and returns the reply

export function registerAdReward(source, payReward) {
  if (rewards.has(source)) throw new Error(`two places reward advertisements of ${source}`);
  rewards.set(source, payReward);
}

// Pays the reward for the advertisement that the player has watched.
export function payAdReward(form, context) {
  const payReward = rewards.get(String(form.source ?? ''));
  if (!payReward) return { response_code: 0, popup_title: 'REWARD', msg: 'This reward is no longer available.' };
  return payReward(form, context);
}
