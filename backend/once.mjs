// A request whose answer got lost comes again with the same `request_id`. It then gets the same answer, and nothing is
// paid or granted twice:
//
//     'api/buy': forPlayer(once((form, { account }) => ...))
const remembered = 20; // the latest of each account
const longestId = 64;

const remember = (account, id, reply) => (account.answered = [...(account.answered ?? []), { id, reply }].slice(-remembered));
const replyTo = (account, id) => account.answered?.find((one) => one.id === id)?.reply;

export const once = (answer) => async (form, context) => {
  const id = String(form.request_id ?? '');
  if (!id) return answer(form, context);
  if (id.length > longestId) return { response_code: 0, msg: 'This request has no proper id.' };
  const { account } = context;
  const before = replyTo(account, id);
  if (before) return before;
  const reply = await answer(form, context);
  remember(account, id, reply);
  return reply;
};

// The player does not wait for the answer any more: what has not been done by now must not be done when it arrives later.
// Tells whether it has been done.
export function giveUp(account, id) {
  const before = id && replyTo(account, id);
  if (before) return before.response_code !== 0;
  if (id && id.length <= longestId) remember(account, id, { response_code: 0, msg: 'This was cancelled. Please try again.' });
  return false;
}
