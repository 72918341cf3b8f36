// Endpoints to register, log in, log out and delete an account.
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { offerBonusCar } from '../garage/offers.mjs';
import { idempotent } from '../idempotent.mjs';
import { faultOfName } from '../profile.mjs';
import { earn } from '../purse.mjs';
import { redeemReferralCode, referralBonus } from '../referrals.mjs';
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

// Players of the earlier game get a reward, once per account.
const earlierGameReward = 500; // ZC

// The client sends the progress with the first login on the device.
const hasPlayedEarlierGame = ({ dn_data: progress }) => String(progress).includes('"data"');

// Rewards the player if they have played the earlier game. `guest` is the guest's account, if the player has just
// changed from it to this one.
function rewardEarlierGame(account, form, guest) {
  if (account.hasEarlierGame) return; // the reward has already been paid or offered
  const hasPlayed = hasPlayedEarlierGame(form);
  const hasPlayedAsGuest = guest?.hasEarlierGame === true;
  if (hasPlayed) earn(account, 'ZC', earlierGameReward); // at once, because the client has already announced the reward
  else if (hasPlayedAsGuest) account.earlierGameReward = earlierGameReward; // the player has to claim it
  account.hasEarlierGame = hasPlayed || hasPlayedAsGuest;
}

const canClaimEarlierGameReward = (account) => account.earlierGameReward > 0;

// ---- logging in ----

const emailFrom = (form) => String(form.email_id ?? '').trim().toLowerCase();
const isEmail = (text) => text.length <= 254 && /^[\w.+-]+@[\w-]+(\.[\w-]+)+$/.test(text);

// Returns the reply to a login. The client shows the reward for the earlier game if `dn_claim_pop` is Y.
const loginReply = (account, form, token) => ({
  dn_claim_pop: yesNo(hasPlayedEarlierGame(form) || canClaimEarlierGameReward(account)),
  token,
  gid: `g${account.number}`,
  r_bonus: referralBonus,
  game_tips: tips,
  cs_name_screen: yesNo(!account.nickname),
});

function playAsGuest(form, { accounts }) {
  const device = form.device_id;
  if (!device) return errorReply('Your device could not be recognised. Please register or log in.');
  const existingAccount = accounts.find(({ guestDevice }) => guestDevice === device);
  const account = existingAccount ?? accounts.create({ guestDevice: device });
  rewardEarlierGame(account, form);
  const token = accounts.logIn(account, device);
  return loginReply(account, form, token);
}

const invalidEmailReply = errorReply('Please enter a valid email address.');

function sendRegistrationPassword(form, { accounts }) {
  const email = emailFrom(form);
  if (!isEmail(email)) return invalidEmailReply;
  if (accounts.findByEmail(email)) return errorReply('This address already has an account. Please log in.');
  return accounts.passwords.send(form.device_id, email, { isResend: form.resend_otp === 'Y' });
}

function sendLoginPassword(form, { accounts }) {
  const email = emailFrom(form);
  if (!isEmail(email)) return invalidEmailReply;
  if (!accounts.findByEmail(email)) return errorReply('There is no account with this address. Please register.');
  return accounts.passwords.send(form.device_id, email, { isResend: form.resend_otp === 'Y' });
}

// Sends a password to a guest who wants to register. If the address already has an account, the password lets the guest
// change to that one. Otherwise they keep their own.
function sendVerificationPassword(form, { accounts, account }) {
  const email = emailFrom(form);
  if (!isEmail(email)) return invalidEmailReply;
  if (account.email) return errorReply('This account is already verified.');
  const hasAccount = accounts.findByEmail(email) !== undefined;
  const reply = accounts.passwords.send(form.device_id, email, { purpose: { guest: account.id } });
  return { ...reply, login: yesNo(hasAccount) };
}

// Logs the player in with a one-time password. This is the last step for new players, known players and guests.
function logInWithPassword(form, { accounts }) {
  const device = form.device_id;
  const email = emailFrom(form);
  const { error, purpose } = accounts.passwords.check(device, email, form.otp);
  if (error) return error;
  const guest = purpose.guest ? accounts.find(({ id }) => id === purpose.guest) : undefined;
  const account = accounts.findByEmail(email) ?? guest ?? accounts.create({ email });
  rewardEarlierGame(account, form, guest);
  const isInUseElsewhere = accounts.isInUseElsewhere(account, device);
  const token = accounts.logIn(account, device, { isActive: !isInUseElsewhere, email });
  return { ...loginReply(account, form, token), ...otherDeviceReply(isInUseElsewhere) };
}

// Returns the part of a reply that says whether the account is in use on another device.
const otherDeviceReply = (isInUseElsewhere) => ({
  od_login: yesNo(isInUseElsewhere),
  msg: isInUseElsewhere ? 'Your account is in use on another device. Continue here?' : '',
});

// Saves the name and the referral code of a new player. Registered players are then offered a car.
function saveNameAndReferralCode(form, { accounts, account }) {
  const nickname = String(form.nickname ?? '').trim();
  const fault = faultOfName(nickname);
  if (fault) return errorReply(fault);
  const isCodeAccepted = !form.r_code || redeemReferralCode(accounts, account, form.r_code);
  if (!isCodeAccepted) return { ...errorReply("This referral code doesn't exist."), response_code: 2 };

  const isNewPlayer = !account.nickname || account.isOffered; // an offered player may not have seen the offer yet
  const getsOffer = isNewPlayer && account.email !== '';
  account.nickname = nickname;
  const reply = { msg: `Welcome, ${nickname}!`, landing: { type: 3 } };
  return getsOffer ? { ...reply, ...offerBonusCar(account) } : reply;
}

// ---- deleting an account ----

const deletedReply = { msg: 'Your account has been deleted.' };

// Passwords for deletions are sent for this name instead of a device, so that they can't be used to log in.
const deletionKeyOf = (account) => `delete ${account.id}`;

function sendDeletionPassword(form, { accounts, account }) {
  if (!account.email) return errorReply("Guests don't need a one-time password.");
  return accounts.passwords.send(deletionKeyOf(account), account.email);
}

// Guests don't need a password.
function deleteAccount(form, { accounts, account, data: dataFolder }) {
  if (account.email) {
    const { error } = accounts.passwords.check(deletionKeyOf(account), account.email, form.otp);
    if (error) return error;
  }
  accounts.remove(account);
  removeUploads(dataFolder, account);
  return deletedReply;
}
const deleteAccountOfPlayer = forPlayer(idempotent(deleteAccount));

// If the reply gets lost, the client repeats the request. The account no longer exists then, so send the same reply again.
function deleteAccountOrRepeatReply(form, context) {
  const isAlreadyDeleted = context.accounts.wasAccountRemoved(context.headers.authorization);
  return isAlreadyDeleted ? deletedReply : deleteAccountOfPlayer(form, context);
}

// ---- other endpoints ----

// Takes the account over from another device. Only its owner can do that, because the login token is sent only after the
// right one-time password.
function takeOverAccount(form, { accounts, account, login }) {
  return { token: accounts.logIn(account, login.device) };
}

function describeLogin(form, { account, login }) {
  return {
    game_tips: tips,
    g_u: yesNo(!account.email),
    r_bonus: referralBonus,
    l_code: account.nickname ? 0 : 1,
    dn_claim_pop: yesNo(canClaimEarlierGameReward(account)),
    ...otherDeviceReply(!login.isActive),
  };
}

function claimEarlierGameReward(form, { account }) {
  earn(account, 'ZC', account.earlierGameReward ?? 0);
  delete account.earlierGameReward;
  return {};
}

function logOut(form, { accounts, account, login }) {
  accounts.logOut(account, login);
  return {};
}

export default {
  'api/play_as_guest': playAsGuest,
  'api/register_user': sendRegistrationPassword,
  'api/login_user': sendLoginPassword,
  'api/guest_otp': forPlayer(sendVerificationPassword),
  'api/validate_otp': logInWithPassword,
  'api/update_otherdevicelogin': forPlayer(takeOverAccount, { allowInactiveLogin: true }),
  'api/check_logindetails': forPlayer(describeLogin, { allowInactiveLogin: true }),
  'api/update_referralandnickname': forPlayer(idempotent(saveNameAndReferralCode)),
  'api/dunemarr_claim': forPlayer(claimEarlierGameReward),
  'api/logout': forPlayer(idempotent(logOut), { allowInactiveLogin: true }),
  'api/account_delete_request': forPlayer(sendDeletionPassword),
  'api/account_delete_confirm': deleteAccountOrRepeatReply,
};
