// Makes it safe to repeat a request. If a reply gets lost, the client sends the request again with the same `request_id`.
// It then gets the stored reply, and nothing is paid or granted twice.
//
//     'api/claim': forPlayer(once((form, { account }) => ...))
//     'api/buy': forPlayer(sell((form, { account }) => ...))
//
// A player can also cancel a request whose reply hasn't arrived. The client then sends the request's id in the field
// `given_up` of its next requests, until one of them is answered. `settle` makes sure that a cancelled request does
// nothing if it arrives late.
const remembered = 20; // requests per account whose replies are stored
const longestId = 64;
const purchase = 'purchase';

const cancelled = { response_code: 0, msg: 'Your request was cancelled. Please try again.' };
const alreadyDone = (use) => ({ response_code: 0, was_done: 0, popup_title: 'INFO', msg: `Your last ${use} went through before you cancelled.` });

const answerTo = (account, id) => account.answered?.find((one) => one.id === id);
const remember = (account, answers) =>
  (account.answered = [...(account.answered ?? []).filter((one) => !answers.includes(one)), ...answers].slice(-remembered));

// Wraps an endpoint's function `answer`, so that it runs only once for each `request_id`. `answer` must not be
// asynchronous: when a request is cancelled, it has either finished or not started.
//
// `use` is the player's word for something that uses up money or points, such as "purchase". A player may cancel a
// purchase that has already gone through. Their next purchase is then refused with a message that says so, because they
// may be trying to buy the same thing again.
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

// Wraps an endpoint that costs the player something.
export const sell = (answer) => once(answer, purchase);

// Processes the ids of the requests that the player has cancelled. Requests that haven't arrived yet are blocked. Returns
// those that had already succeeded.
export function settle(account, givenUp = '') {
  const ids = givenUp.split(',').filter((id) => id && id.length <= longestId);
  if (!ids.length) return [];
  const settled = ids.slice(-remembered).map((id) => answerTo(account, id) ?? { id, reply: cancelled });
  remember(account, settled);
  return settled.filter(({ reply }) => reply.response_code !== 0);
}
