// Endpoints to register, log in, log out and delete an account.
import { forPlayer, refuse } from '../accounts.mjs';
import { offerCar } from '../garage/offers.mjs';
import { once } from '../once.mjs';
import { faultOfName } from '../profile.mjs';
import { earn } from '../purse.mjs';
import { redeem, referralBonus } from '../referrals.mjs';
import { forgetUploads } from '../uploads.mjs';

const tips = [
  { title: 'KEYS', desc: 'Drive with W A S D or the arrow keys. Space is the handbrake, and R puts you back on the road.' },
  { title: 'DRIFT', desc: 'Pull the handbrake as you enter a bend, and steer hard.' },
  { title: 'NITROUS', desc: 'Long drifts and near misses fill your nitrous. With a full tank, tap nitrous twice (or press N twice) for a longer boost.' },
  { title: 'BATTERY', desc: 'Only a charged car wins blueprint cards. Each race uses one charge, and your car regains one every half hour.' },
  { title: 'MYSTERY BOX', desc: 'Pick up the key, and a mystery box appears further on, with a present or a bomb inside.' },
  { title: 'WEAPONS', desc: 'Knocked out? You come back behind a shield, and nothing can hurt you for a while.' },
];
const yesNo = (isTrue) => (isTrue ? 'Y' : 'N');

const addressOf = (form) => String(form.email_id ?? '').trim().toLowerCase();
const isAddress = (text) => text.length <= 254 && /^[\w.+-]+@[\w-]+(\.[\w-]+)+$/.test(text);

// Rewards players of the earlier game. The client sends their progress in that game with the first login on the device.
// It has already announced the reward by then, so the reward is paid at once. If a guest changes to another account, they
// claim the reward there.
const earlierGameReward = 500; // ZC
const takeEarlierGame = (account, { dn_data }, guest) => {
  const hasPlayed = String(dn_data).includes('"data"');
  if (!account.hasEarlierGame) {
    if (hasPlayed) earn(account, 'ZC', earlierGameReward);
    else if (guest?.hasEarlierGame) account.earlierGameReward = earlierGameReward;
    account.hasEarlierGame = hasPlayed || guest?.hasEarlierGame === true;
  }
  return { dn_claim_pop: yesNo(hasPlayed || account.earlierGameReward) };
};

const welcome = (account, token) => ({
  token,
  gid: `g${account.number}`,
  r_bonus: referralBonus,
  game_tips: tips,
  cs_name_screen: yesNo(!account.nickname),
});

const asksForPassword = (isNew) => (form, { accounts }) => {
  const email = addressOf(form);
  if (!isAddress(email)) return refuse('Please enter a valid e-mail address.');
  const account = accounts.find((one) => one.email === email);
  if (isNew && account) return refuse('This address already has an account. Please log in.');
  if (!isNew && !account) return refuse('There is no account with this address. Please register.');
  return accounts.sendPassword(form.device_id, email, form.resend_otp === 'Y', {});
};

const deleted = { msg: 'Your account has been deleted.' };
const deleteAccount = forPlayer(once((form, { accounts, account, data }) => {
  const { refusal } = account.email ? accounts.checkPassword(`delete ${account.id}`, account.email, form.otp) : {};
  if (refusal) return refusal;
  accounts.remove(account);
  forgetUploads(data, account);
  return deleted;
}));

export default {
  'api/play_as_guest': (form, { accounts }) => {
    if (!form.device_id) return refuse('Your device could not be recognised. Please register or log in.');
    const account = accounts.find((one) => one.guestDevice === form.device_id) ?? accounts.create({ guestDevice: form.device_id });
    return { ...takeEarlierGame(account, form), ...welcome(account, accounts.login(account, form.device_id, true)) };
  },
  'api/register_user': asksForPassword(true),
  'api/login_user': asksForPassword(false),

  // Verifies a guest's e-mail address. If the address already has an account, the guest changes to that one. Otherwise
  // they keep their own.
  'api/guest_otp': forPlayer((form, { accounts, account }) => {
    const email = addressOf(form);
    if (!isAddress(email)) return refuse('Please enter a valid e-mail address.');
    if (account.email) return refuse('This account is already verified.');
    const isKnown = accounts.find((one) => one.email === email) !== undefined;
    return { ...accounts.sendPassword(form.device_id, email, false, { guest: account.id }), login: yesNo(isKnown) };
  }),

  'api/validate_otp': (form, { accounts }) => {
    const email = addressOf(form);
    const { refusal, purpose } = accounts.checkPassword(form.device_id, email, form.otp);
    if (refusal) return refusal;
    const guest = purpose.guest && accounts.find((one) => one.id === purpose.guest);
    const account = accounts.find((one) => one.email === email) ?? (guest || accounts.create({ email }));
    const isElsewhere = accounts.isElsewhere(account, form.device_id);
    return {
      ...takeEarlierGame(account, form, guest),
      ...welcome(account, accounts.login(account, form.device_id, !isElsewhere, email)),
      od_login: yesNo(isElsewhere),
      msg: isElsewhere ? 'Your account is in use on another device. Continue here?' : '',
    };
  },

  // Takes the account over from another device. Only its owner can do that, because the login token is sent only after
  // the right one-time password.
  'api/update_otherdevicelogin': forPlayer((form, { accounts, account, login }) => ({ token: accounts.login(account, login.device, true) }), { isAnywhere: true }),

  'api/check_logindetails': forPlayer(
    (form, { account, login }) => ({
      game_tips: tips,
      g_u: yesNo(!account.email),
      r_bonus: referralBonus,
      l_code: account.nickname ? 0 : 1,
      dn_claim_pop: yesNo(account.earlierGameReward),
      od_login: yesNo(!login.isActive),
      msg: login.isActive ? '' : 'Your account is in use on another device. Continue here?',
    }),
    { isAnywhere: true },
  ),

  'api/update_referralandnickname': forPlayer(once((form, { accounts, account }) => {
    const nickname = String(form.nickname ?? '').trim();
    const fault = faultOfName(nickname);
    if (fault) return refuse(fault);
    if (form.r_code && !redeem(accounts, account, form.r_code)) return { ...refuse("This referral code doesn't exist."), response_code: 2 };
    const isNew = !account.nickname || account.isOffered; // an offered player may not have seen the offer yet
    account.nickname = nickname;
    return { msg: `Welcome, ${nickname}!`, landing: { type: 3 }, ...(isNew && account.email && offerCar(account)) };
  })),

  'api/dunemarr_claim': forPlayer((form, { account }) => {
    earn(account, 'ZC', account.earlierGameReward ?? 0);
    delete account.earlierGameReward;
    return {};
  }),
  'api/logout': forPlayer(
    once((form, { accounts, account, login }) => {
      accounts.logout(account, login);
      return {};
    }),
    { isAnywhere: true },
  ),

  'api/account_delete_request': forPlayer((form, { accounts, account }) =>
    account.email ? accounts.sendPassword(`delete ${account.id}`, account.email, false, {}) : refuse("You don't need a password as a guest."),
  ),
  'api/account_delete_confirm': (form, context) => (context.accounts.wasRemoved(context.headers.authorization) ? deleted : deleteAccount(form, context)),
};
