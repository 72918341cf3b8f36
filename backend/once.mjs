// A request whose answer got lost comes again with the same `request_id`. It then gets the same answer, and nothing is
// paid or granted twice:
//
//     'api/claim': forPlayer(once((form, { account }) => ...))
//     'api/buy': forPlayer(sell((form, { account }) => ...))
//
// When the player gives it up instead, its id stands in `given_up` of every request until one of them is answered.
const remembered = 20; // the latest of each account
const longestId = 64;

const cancelled = { response_code: 0, msg: 'This was cancelled. Please try again.' };
const alreadyBought = { response_code: 0, was_done: 0, popup_title: 'INFO', msg: 'Your last purchase went through before you cancelled.' };

const answerTo = (account, id) => account.answered?.find((one) => one.id === id);
const remember = (account, answers) =>
  (account.answered = [...(account.answered ?? []).filter((one) => !answers.includes(one)), ...answers].slice(-remembered));

// `answer` may not wait for anything: what is given up is done by then, or not begun.
export const once = (answer, isSale = false) => (form, context) => {
  const { account, doneUnseen } = context;
  const id = String(form.request_id ?? '');
  if (!id) return answer(form, context);
  if (id.length > longestId) return { response_code: 0, msg: 'This request has no proper id.' };
  const before = answerTo(account, id);
  if (before) return before.reply;
  const balances = { ...account.balances };
  const reply = isSale && doneUnseen.some((one) => one.isSale) ? alreadyBought : answer(form, context);
  const hasPaid = Object.entries(balances).some(([name, balance]) => account.balances[name] < balance);
  remember(account, [{ id, reply, isSale: hasPaid }]);
  return reply;
};

// For what costs something. Who does not know yet that the last purchase was made is told so, and pays for no other.
export const sell = (answer) => once(answer, true);

// What has not been done by now must not be done when it arrives later. Returns what has.
export function settle(account, givenUp = '') {
  const ids = givenUp.split(',').filter((id) => id && id.length <= longestId);
  if (!ids.length) return [];
  const settled = ids.slice(-remembered).map((id) => answerTo(account, id) ?? { id, reply: cancelled });
  remember(account, settled);
  return settled.filter(({ reply }) => reply.response_code !== 0);
}
