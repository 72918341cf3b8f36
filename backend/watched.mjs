// Rewards for watching advertisements. Each feature that offers one registers its reward under the `source` that the
// client sends:
//
//     whenWatched('spinwheel', (form, { account }) => ({ ... }));
const answers = new Map();

export function whenWatched(source, answer) {
  if (answers.has(source)) throw new Error(`two places reward advertisements of ${source}`);
  answers.set(source, answer);
}

export const rewardWatched = (form, context) =>
  answers.get(String(form.source ?? ''))?.(form, context) ?? { response_code: 0, popup_title: 'REWARD', msg: 'This reward is no longer available.' };
