// Makes it safe to repeat a request. If a reply gets lost, the client sends the request again with the same `request_id`.
// It then gets the stored reply, and nothing is paid or granted twice.
//
//     'api/claim': forPlayer(once((form, { account }) => ...))
//     'api/buy': forPlayer(sell((form, { account }) => ...))
//
// A player can also cancel a request whose reply hasn't arrived. The client then sends the request's id in the field
// `given_up` of its next requests, until one of them is answered. `settleCancelled` makes sure that a cancelled request
// does nothing if it arrives late.
//
// account.answered contains the latest requests: { id, reply, use }, see `once`.
const maxStoredReplies = 20; // per account
const maxIdLength = 64;
const purchase = 'purchase';

const cancelledReply = { response_code: 0, msg: 'Your request was cancelled. Please try again.' };
const tooLateReply = (use) => ({ response_code: 0, was_done: 0, popup_title: 'INFO', msg: `Your last ${use} went through before you cancelled.` });

const findRequest = (account, id) => account.answered?.find((request) => request.id === id);

function storeRequests(account, requests) {
  const others = (account.answered ?? []).filter((request) => !requests.includes(request));
  account.answered = [...others, ...requests].slice(-maxStoredReplies);
}

// Wraps an endpoint, so that it runs only once for each `request_id`. The endpoint must not be asynchronous: when a request
// is cancelled, it has either finished or not started.
//
// `use` is the player's word for something that uses up money or points, such as "purchase". A player may cancel a
// purchase that has already gone through. Their next purchase is then refused with a message that says so, because they
// may be trying to buy the same thing again.
export const once = (endpoint, use) => (form, context) => {
  const { account, cancelledTooLate } = context;
  const id = String(form.request_id ?? '');
  if (!id) return endpoint(form, context);
  if (id.length > maxIdLength) return { response_code: 0, msg: 'This request has no proper id.' };
  const previousRequest = findRequest(account, id);
  if (previousRequest) return previousRequest.reply;

  const balancesBefore = { ...account.balances };
  const mayBeRepeated = use && cancelledTooLate.some((request) => request.use === use);
  const reply = mayBeRepeated ? tooLateReply(use) : endpoint(form, context);
  const hasCostNothing = Object.entries(balancesBefore).every(([name, balance]) => account.balances[name] >= balance);
  const isFree = use === purchase && hasCostNothing;
  storeRequests(account, [{ id, reply, use: isFree ? undefined : use }]);
  return reply;
};

// Wraps an endpoint that costs the player something.
export const sell = (endpoint) => once(endpoint, purchase);

// Processes the ids of the requests that the player has cancelled, separated by commas. Requests that haven't arrived yet
// are blocked. Returns those that had already succeeded.
export function settleCancelled(account, idList = '') {
  const ids = idList.split(',').filter((id) => id && id.length <= maxIdLength);
  if (ids.length === 0) return [];
  const requests = ids.slice(-maxStoredReplies).map((id) => findRequest(account, id) ?? { id, reply: cancelledReply });
  storeRequests(account, requests);
  return requests.filter(({ reply }) => reply.response_code !== 0);
}
