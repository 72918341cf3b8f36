// A request whose answer got lost comes again with the same `request_id`. It then gets the same answer, and nothing is
// paid or granted twice:
//
//     'api/claim': forPlayer(once((form, { account }) => ...))
//     'api/buy': forPlayer(sell((form, { account }) => ...))
//
// When the player gives it up instead, its id stands in `given_up` of every request until one of them is answered.
const remembered = 20; // the latest of each account
const longestId = 64;
const purchase = 'purchase';

const cancelled = { response_code: 0, msg: 'Your request was cancelled. Please try again.' };
const alreadyDone = (use) => ({ response_code: 0, was_done: 0, popup_title: 'INFO', msg: `Your last ${use} went through before you cancelled.` });

const answerTo = (account, id) => account.answered?.find((one) => one.id === id);
const remember = (account, answers) =>
  (account.answered = [...(account.answered ?? []).filter((one) => !answers.includes(one)), ...answers].slice(-remembered));

// `answer` may not wait for anything: what is given up is done by then, or not begun. If it uses something up, `use` is what
// players call it: who does not know yet that the last one was made is told so, and makes no other.
export const once = (answer, use) => (form, context) => {
  const { account, doneUnseen } = context;
  const id = String(form.request_id ?? '');
  if (!id) return answer(form, context);
  if (id.length > longestId) return { response_code: 0, msg: 'This request has no proper id.' };
  const before = answerTo(account, id);
  if (before) return before.reply;
  const balances = { ...account.balances };
  const reply = use && doneUnseen.some((one) => one.use === use) ? alreadyDone(use) : answer(form, context);
  const isFree = use === purchase && Object.entries(balances).every(([name, balance]) => account.balances[name] >= balance);
  remember(account, [{ id, reply, use: isFree ? undefined : use }]);
  return reply;
};

// For what costs something.
export const sell = (answer) => once(answer, purchase);

// What has not been done by now must not be done when it arrives later. Returns what has.
export function settle(account, givenUp = '') {
  const ids = givenUp.split(',').filter((id) => id && id.length <= longestId);
  if (!ids.length) return [];
  const settled = ids.slice(-remembered).map((id) => answerTo(account, id) ?? { id, reply: cancelled });
  remember(account, settled);
  return settled.filter(({ reply }) => reply.response_code !== 0);
}
