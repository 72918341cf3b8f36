// A request whose answer got lost comes again with the same `request_id`. It then gets the same answer, and nothing is
// paid or granted twice:
//
//     'api/buy': forPlayer(once((form, { account }) => ...))
const remembered = 20; // the latest of each account
const longestId = 64;

export const once = (answer) => async (form, context) => {
  const id = String(form.request_id ?? '');
  if (!id) return answer(form, context);
  if (id.length > longestId) return { response_code: 0, msg: 'This request has no proper id.' };
  const { account } = context;
  const before = account.answered?.find((one) => one.id === id);
  if (before) return before.reply;
  const reply = await answer(form, context);
  account.answered = [...(account.answered ?? []), { id, reply }].slice(-remembered);
  return reply;
};
