// Wraps the endpoints that need a logged-in player, and creates parts of their replies.
import { cancelRequests } from './idempotent.mjs';

// Wraps an endpoint that needs a logged-in player. The endpoint finds the player's `account` and `login` in its context,
// and its changes to the account are saved. The balances are added to the reply. With `allowInactiveLogin`, the endpoint
// also works while the account is in use on another device.
export function forPlayer(endpoint, { allowInactiveLogin = false } = {}) {
  return async (form, context) => {
    const session = context.accounts.findSession(context.headers.authorization);
    if (!session) return { status: 'UA', msg: 'You have been logged out. Please log in again.' };
    const { account, login } = session;
    if (!login.isActive && !allowInactiveLogin) return { status: 'UA', msg: 'Your account is in use on another device.' };

    // Pay tournament prizes first, so that the balances in the reply include every prize that the reply mentions.
    context.races.tournaments.payPrizes(account);
    const cancelledTooLate = cancelRequests(account, form.given_up);
    const reply = await endpoint(form, { ...context, account, login, cancelledTooLate });
    context.accounts.save(account);
    return {
      told_at: nextReplyTime(),
      coin_bal: balancesOf(account),
      user_settings: { is_premium: account.isPremium, no_ads: account.hasNoAds },
      was_done: cancelledTooLate.length > 0 ? 1 : 0,
      ...reply,
    };
  };
}

let latestReplyTime = 0; // milliseconds

// Returns a time that is later than that of every earlier reply. Replies can arrive out of order, and the client uses
// this time to ignore outdated balances.
function nextReplyTime() {
  latestReplyTime = Math.max(Date.now(), latestReplyTime + 1);
  return latestReplyTime;
}

export const balancesOf = ({ balances }) => ({
  zc_balance: balances.zc,
  li_balance: balances.li,
  qp_balance: balances.earnedQp + balances.marketQp,
  g_qp: balances.earnedQp,
  m_qp: balances.marketQp,
});

// Returns the reply that tells the player why a request was refused.
export const errorReply = (msg) => ({ response_code: 0, msg });
