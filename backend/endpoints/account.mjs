// Endpoints to register, log in, log out and delete an account.
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { offerBonusCar } from '../garage/offers.mjs';
import { once } from '../once.mjs';
import { faultOfName } from '../profile.mjs';
import { earn } from '../purse.mjs';
import { redeemCode, referralBonus } from '../referrals.mjs';
import { removeUploads } from '../uploads.mjs';

const tips = [
  { title: 'KEYS', desc: 'Drive with W A S D or the arrow keys. Space is the handbrake, and R puts you back on the road.' },
  { title: 'DRIFT', desc: 'Pull the handbrake as you enter a bend, and steer hard.' },
  { title: 'NITROUS', desc: 'Long drifts and near misses fill your nitrous. With a full tank, tap nitrous twice (or press N twice) for a longer boost.' },
  { title: 'BATTERY', desc: 'Only a charged car wins blueprint cards. Each race uses one charge, and your car regains one every half hour.' },
  { title: 'MYSTERY BOX', desc: 'Pick up the key, and a mystery box appears further on, with a present or a bomb inside.' },
  { title: 'WEAPONS', desc: 'Knocked out? You come back behind a shield, and nothing can hurt you for a while.' },
];
const yesNo = (isTrue) => (isTrue ? 'Y' : 'N');

// ---- progress in the earlier game ----

// Rewards players of the earlier game. The client sends their progress in that game with the first login on the device.
// It has already announced the reward by then, so the reward is paid at once. If a guest changes to another account, they
// claim the reward there.
const earlierGameReward = 500; // ZC

// `guest` is the guest's account, if the player has just changed from it to this one. Returns the part of the reply that
// announces the reward.
function rewardEarlierGame(account, { dn_data: progress }, guest) {
  const hasPlayed = String(progress).includes('"data"');
  if (!account.hasEarlierGame) {
    if (hasPlayed) earn(account, 'ZC', earlierGameReward);
    else if (guest?.hasEarlierGame) account.earlierGameReward = earlierGameReward;
    account.hasEarlierGame = hasPlayed || guest?.hasEarlierGame === true;
  }
  return { dn_claim_pop: yesNo(hasPlayed || account.earlierGameReward) };
}

// ---- logging in ----

const emailFrom = (form) => String(form.email_id ?? '').trim().toLowerCase();
const isEmail = (text) => text.length <= 254 && /^[\w.+-]+@[\w-]+(\.[\w-]+)+$/.test(text);

const loginReply = (account, token) => ({
  token,
  gid: `g${account.number}`,
  r_bonus: referralBonus,
  game_tips: tips,
  cs_name_screen: yesNo(!account.nickname),
});

function playAsGuest(form, { accounts }) {
  const device = form.device_id;
  if (!device) return errorReply('Your device could not be recognised. Please register or log in.');
  const account = accounts.find(({ guestDevice }) => guestDevice === device) ?? accounts.create({ guestDevice: device });
  return { ...rewardEarlierGame(account, form), ...loginReply(account, accounts.logIn(account, device, true)) };
}

// Sends a one-time password to register or to log in.
const passwordRequest = ({ isRegistering }) => (form, { accounts }) => {
  const email = emailFrom(form);
  if (!isEmail(email)) return errorReply('Please enter a valid e-mail address.');
  const hasAccount = accounts.findByEmail(email) !== undefined;
  if (isRegistering && hasAccount) return errorReply('This address already has an account. Please log in.');
  if (!isRegistering && !hasAccount) return errorReply('There is no account with this address. Please register.');
  return accounts.passwords.send(form.device_id, email, { isResend: form.resend_otp === 'Y' });
};

// Verifies a guest's e-mail address. If the address already has an account, the guest changes to that one. Otherwise they
// keep their own.
function verifyGuest(form, { accounts, account }) {
  const email = emailFrom(form);
  if (!isEmail(email)) return errorReply('Please enter a valid e-mail address.');
  if (account.email) return errorReply('This account is already verified.');
  const hasAccount = accounts.findByEmail(email) !== undefined;
  return { ...accounts.passwords.send(form.device_id, email, { purpose: { guest: account.id } }), login: yesNo(hasAccount) };
}

// Logs the player in with a one-time password. This is the last step for new players, known players and guests.
function logInWithPassword(form, { accounts }) {
  const device = form.device_id;
  const email = emailFrom(form);
  const { error, purpose } = accounts.passwords.check(device, email, form.otp);
  if (error) return error;
  const guest = purpose.guest && accounts.find(({ id }) => id === purpose.guest);
  const account = accounts.findByEmail(email) ?? (guest || accounts.create({ email }));
  const isInUseElsewhere = accounts.isInUseElsewhere(account, device);
  return {
    ...rewardEarlierGame(account, form, guest),
    ...loginReply(account, accounts.logIn(account, device, !isInUseElsewhere, email)),
    ...otherDeviceReply(isInUseElsewhere),
  };
}

const otherDeviceReply = (isInUseElsewhere) => ({
  od_login: yesNo(isInUseElsewhere),
  msg: isInUseElsewhere ? 'Your account is in use on another device. Continue here?' : '',
});

// Saves the name and the referral code of a new player. Registered players are then offered a car.
function chooseName(form, { accounts, account }) {
  const nickname = String(form.nickname ?? '').trim();
  const fault = faultOfName(nickname);
  if (fault) return errorReply(fault);
  if (form.r_code && !redeemCode(accounts, account, form.r_code)) return { ...errorReply("This referral code doesn't exist."), response_code: 2 };
  const isNewPlayer = !account.nickname || account.isOffered; // an offered player may not have seen the offer yet
  account.nickname = nickname;
  return { msg: `Welcome, ${nickname}!`, landing: { type: 3 }, ...(isNewPlayer && account.email && offerBonusCar(account)) };
}

// ---- deleting an account ----

const deletedReply = { msg: 'Your account has been deleted.' };
const deviceForDeletion = (account) => `delete ${account.id}`; // so that these passwords can't be used to log in

function requestDeletion(form, { accounts, account }) {
  if (!account.email) return errorReply("You don't need a password as a guest.");
  return accounts.passwords.send(deviceForDeletion(account), account.email);
}

const deleteAccount = forPlayer(once((form, { accounts, account, data }) => {
  const { error } = account.email ? accounts.passwords.check(deviceForDeletion(account), account.email, form.otp) : {};
  if (error) return error;
  accounts.remove(account);
  removeUploads(data, account);
  return deletedReply;
}));

export default {
  'api/play_as_guest': playAsGuest,
  'api/register_user': passwordRequest({ isRegistering: true }),
  'api/login_user': passwordRequest({ isRegistering: false }),
  'api/guest_otp': forPlayer(verifyGuest),
  'api/validate_otp': logInWithPassword,

  // Takes the account over from another device. Only its owner can do that, because the login token is sent only after
  // the right one-time password.
  'api/update_otherdevicelogin': forPlayer(
    (form, { accounts, account, login }) => ({ token: accounts.logIn(account, login.device, true) }),
    { isAnywhere: true },
  ),

  'api/check_logindetails': forPlayer(
    (form, { account, login }) => ({
      game_tips: tips,
      g_u: yesNo(!account.email),
      r_bonus: referralBonus,
      l_code: account.nickname ? 0 : 1,
      dn_claim_pop: yesNo(account.earlierGameReward),
      ...otherDeviceReply(!login.isActive),
    }),
    { isAnywhere: true },
  ),

  'api/update_referralandnickname': forPlayer(once(chooseName)),

  'api/dunemarr_claim': forPlayer((form, { account }) => {
    earn(account, 'ZC', account.earlierGameReward ?? 0);
    delete account.earlierGameReward;
    return {};
  }),

  'api/logout': forPlayer(
    once((form, { accounts, account, login }) => {
      accounts.logOut(account, login);
      return {};
    }),
    { isAnywhere: true },
  ),

  'api/account_delete_request': forPlayer(requestDeletion),
  'api/account_delete_confirm'(form, context) {
    const isRepeated = context.accounts.wasRemoved(context.headers.authorization);
    return isRepeated ? deletedReply : deleteAccount(form, context);
  },
};
