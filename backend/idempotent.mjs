// Makes endpoints idempotent: if the client sends a request twice, nothing is paid or granted twice. The client does that
// when a reply gets lost. Both requests have the same `request_id`, and the second one gets the stored reply.
//
//     'api/claim': forPlayer(idempotent((form, { account }) => ...))
//     'api/buy': forPlayer(idempotentPurchase((form, { account }) => ...))
//
// A player can also cancel a request whose reply hasn't arrived. The client then sends the request's id in the field
// `given_up` of its next requests, until one of them is answered. `cancelRequests` makes sure that a cancelled request does
// nothing if it arrives late.
//
// account.answered contains the latest requests: { id, reply, use }, where `use` is the `expense` of `idempotent`.
const maxStoredReplies = 20; // per account
const maxIdLength = 64;
const purchase = 'purchase';

const cancelledReply = { response_code: 0, msg: 'Your request was cancelled. Please try again.' };
const tooLateReply = (expense) => ({
  response_code: 0,
  was_done: 0,
  popup_title: 'INFO',
  msg: `Your last ${expense} went through before you cancelled.`,
});

const findRequest = (account, id) => account.answered?.find((request) => request.id === id);

function storeRequests(account, requests) {
  const others = (account.answered ?? []).filter((request) => !requests.includes(request));
  account.answered = [...others, ...requests].slice(-maxStoredReplies);
}

// Wraps an endpoint, so that it runs only once for each `request_id`. The endpoint must not be asynchronous: when a request
// is cancelled, it has either finished or not started.
//
// `expense` is the player's word for something that uses up money or points, such as "purchase". A player may cancel a
// purchase that has already gone through. If their next request is another purchase, it is refused with a message that says
// so, because they may be trying to buy the same thing again.
export const idempotent = (endpoint, expense) => (form, context) => {
  const { account, cancelledTooLate } = context;
  const id = String(form.request_id ?? '');
  if (!id) return endpoint(form, context);
  if (id.length > maxIdLength) return { response_code: 0, msg: 'This request has no proper id.' };
  const previousRequest = findRequest(account, id);
  if (previousRequest) return previousRequest.reply;

  const mayBeSecondTry = expense !== undefined && cancelledTooLate.some((request) => request.use === expense);
  const balancesBefore = { ...account.balances };
  const reply = mayBeSecondTry ? tooLateReply(expense) : endpoint(form, context);
  const wasFree = expense === purchase && !hasPaid(account, balancesBefore);
  storeRequests(account, [{ id, reply, use: wasFree ? undefined : expense }]);
  return reply;
};

const hasPaid = ({ balances }, balancesBefore) => Object.keys(balancesBefore).some((name) => balances[name] < balancesBefore[name]);

// Wraps an endpoint that costs the player coins.
export const idempotentPurchase = (endpoint) => idempotent(endpoint, purchase);

// Cancels the requests with these ids, which are separated by commas. If a request hasn't arrived yet, it will do nothing.
// Returns the requests that had already succeeded.
export function cancelRequests(account, idList = '') {
  const ids = idList.split(',').filter((id) => id !== '' && id.length <= maxIdLength);
  if (ids.length === 0) return [];
  const requests = ids.slice(-maxStoredReplies).map((id) => findRequest(account, id) ?? { id, reply: cancelledReply });
  storeRequests(account, requests);
  return requests.filter(({ reply }) => reply.response_code !== 0);
}
