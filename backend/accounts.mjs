// Player accounts, their logins on devices, and one-time passwords.
//
// An account can be used on only one device at a time. The other devices stay logged in, but all they can do is take the
// account over again.
import { createHash, randomBytes, randomInt, randomUUID } from 'node:crypto';
import path from 'node:path';
import { makeCar } from './cars.mjs';
import { asOffered, bringBonus } from './garage/offers.mjs';
import { firstMessages } from './inbox.mjs';
import { Limit } from './limit.mjs';
import { settle } from './once.mjs';
import { Records } from './records.mjs';

const resends = 3; // of a one-time password, after the first one
const secondsToResend = 30;
const passwordLife = 10 * 60_000; // milliseconds
const resendLife = 60 * 60_000; // milliseconds after a password expires in which the player can still ask for another one
const answerLife = 5 * 60_000; // milliseconds for which a correct password is accepted again, in case the reply got lost
// Limits per e-mail address and hour. They count all devices together, so that changing the device doesn't give an
// attacker more guesses.
const mostTries = 10;
const mostSends = 10;
const mostDevices = 5; // logged-in devices per account
const mostUnused = 5; // unused login tokens per device
const mostMails = 100;
const codeLength = 8; // of a referral code

const digest = (text) => createHash('sha256').update(text).digest('base64url');
const letters = (count) => Array.from({ length: count }, () => String.fromCharCode(65 + randomInt(26))).join('');
export const refuse = (msg) => ({ response_code: 0, msg });

export class Accounts {
  #records;
  #passwords = new Map(); // one-time passwords that were sent, by device and e-mail address
  #wrongTries = new Limit(mostTries);
  #sends = new Limit(mostSends);
  mails = []; // the latest mails, for tests: { to, password }
  nextPassword; // set by tests; otherwise passwords are random
  #removedLogins = new Set(); // hashed login tokens of deleted accounts: if the client repeats its request to delete, it still gets a success
  #watches = new Map(); // account -> Set of { login, end }, see `watch`
  #prepared = []; // changes that tests have prepared for new accounts: { email, change }

  constructor(data, hasTour = false) {
    this.hasTour = hasTour;
    this.folder = data; // other modules store their data in this folder, too
    this.#records = new Records(path.join(data, 'accounts'));
    for (const account of this.#records.all()) {
      account.cars = account.cars.map(makeCar).map(asOffered); // add what earlier versions didn't store
      if (account.referralCode?.length !== codeLength) account.referralCode = letters(codeLength);
      const { trainingResults: places } = account; // earlier versions stored the result of every training race
      if (places?.length) account.trainings = { driven: places.length, won: places.filter((place) => place === 1).length };
      delete account.trainingResults;
      // Guests get leaderboard prizes only after they register, so their results count as unpaid.
      if (account.guestDevice) for (const entry of Object.values(account.boards ?? {})) delete entry.won;
    }
  }

  find(fits) {
    return this.#records.find(fits);
  }
  filter(fits) {
    return this.#records.all().filter(fits);
  }
  save(account) {
    this.#records.save(account);
  }
  remove(account) {
    this.#records.remove(account);
    for (const { token } of account.logins) this.#removedLogins.add(token);
    account.logins = [];
    this.#tellEnded(account);
  }

  wasRemoved(token) {
    return this.#removedLogins.has(digest(String(token)));
  }

  create({ email = '', guestDevice = '' }) {
    const car = makeCar({ unit_id: `u-${randomUUID()}` });
    const welcome = { kind: 3, zc: 500 };
    const account = {
      id: randomUUID(),
      number: randomInt(100_000, 1_000_000_000), // the player number that other players see
      email,
      guestDevice, // id of the device on which a guest plays; empty for registered players
      nickname: '',
      created: Date.now(),
      onboarding: this.hasTour ? 'Y' : 'N',
      referralCode: letters(codeLength),
      logins: [],
      balances: { zc: 1000, li: 10, earnedQp: 0, marketQp: 0 },
      isPremium: false,
      hasNoAds: false,
      level: 1,
      messages: firstMessages(welcome), // the inbox
      settings: { s: 1, m: 1, e_s: 1, t_c: 1, c_c: '' }, // t_c: 1 steers with buttons, not by tilting the device
      cars: [car],
      selectedCar: car.unit_id,
      claims: { welcome }, // rewards that the player can claim
    };
    for (const { change } of this.#prepared.filter((one) => one.email === email)) change(account);
    this.save(account);
    return account;
  }

  // Changes the accounts with this e-mail address. Accounts that are registered with it later are changed, too, until
  // `forgetPrepared` is called.
  prepare(email, change) {
    this.#prepared.push({ email, change });
    this.change((account) => account.email === email, change);
  }
  change(fits, change) {
    for (const account of this.#records.all().filter(fits)) {
      change(account);
      this.save(account);
    }
  }
  // Forgets the changes prepared for this e-mail address, or all of them if there is no address.
  forgetPrepared(email) {
    this.#prepared = this.#prepared.filter((one) => email !== undefined && one.email !== email);
  }

  // ---- logins ----

  isElsewhere(account, device) {
    return account.logins.some((login) => login.isActive && login.device !== device);
  }

  // Returns a new login token. If `isActive` is false, the token can only be used to take the account over from another
  // device.
  //
  // Replies with tokens can get lost or arrive out of order. All new tokens of a device are therefore valid until one of
  // them is first used. Only then does a guest who has verified an e-mail address become a registered player.
  login(account, device, isActive, email = account.email) {
    const token = randomBytes(32).toString('base64url');
    const others = [...new Set(account.logins.map((login) => login.device).reverse())].filter((one) => one !== device).slice(0, mostDevices - 1);
    const unused = account.logins.filter((login) => login.device === device && login.isNew).slice(1 - mostUnused);
    account.logins = account.logins.filter((login) => (login.device === device ? !login.isNew || unused.includes(login) : others.includes(login.device)));
    if (isActive) for (const login of account.logins) login.isActive = login.device === device;
    account.logins.push({ device, token: digest(token), isActive, isNew: true, email });
    this.save(account);
    this.#tellEnded(account);
    return token;
  }
  logout(account, login) {
    account.logins = account.logins.filter(({ device }) => device !== login.device);
    this.save(account);
    this.#tellEnded(account);
  }
  #begin(account, login) {
    if (!this.find(({ email }) => email === login.email)) {
      Object.assign(account, { email: login.email, guestDevice: '' });
      if (account.nickname) bringBonus(account);
    }
    for (const settled of ['isNew', 'email']) delete login[settled];
    account.logins = account.logins.filter((one) => one === login || one.device !== login.device);
    this.save(account);
    this.#tellEnded(account);
  }

  // Calls `end` when this login may no longer be used, for example because the player has logged out. Returns a function
  // that stops watching.
  watch({ account, login }, end) {
    const watches = this.#watches.get(account) ?? new Set();
    const watch = { login, end };
    this.#watches.set(account, watches.add(watch));
    return () => watches.delete(watch) && watches.size === 0 && this.#watches.delete(account);
  }
  #tellEnded(account) {
    for (const { login, end } of [...(this.#watches.get(account) ?? [])]) if (!login.isActive || !account.logins.includes(login)) end();
  }

  // Returns { account, login } for a login token, or undefined if the token isn't valid.
  whoHas(token) {
    if (!token) return undefined;
    const wanted = digest(token);
    const account = this.find((one) => one.logins.some((login) => login.token === wanted));
    if (!account) return undefined;
    const login = account.logins.find((one) => one.token === wanted);
    if (login.isNew) this.#begin(account, login);
    return { account, login };
  }

  // ---- one-time passwords ----

  // Creates a one-time password and returns the reply to the client. The password is logged, because this backend sends
  // no real mail. `checkPassword` returns `purpose` when the player enters the right password.
  sendPassword(device, email, isResend, purpose) {
    const key = `${device} ${email}`;
    const before = isResend ? this.#passwords.get(key) : undefined;
    if (isResend && !before) return refuse('Please go back and enter your e-mail address again.');
    if (before?.resendsLeft === 0) return refuse("We can't send any more passwords. Please go back and start again.");
    if (this.#sends.isReached(email)) return refuse('Too many passwords were sent to this address. Please try again in an hour.');
    this.#sends.count(email);
    for (const [old, { end }] of this.#passwords) if (end < Date.now() - resendLife) this.#passwords.delete(old);
    const password = this.nextPassword ?? String(randomInt(1_000_000)).padStart(6, '0');
    this.#passwords.set(key, {
      password: digest(password),
      end: Date.now() + passwordLife,
      resendsLeft: before ? before.resendsLeft - 1 : resends,
      purpose: before?.purpose ?? purpose,
    });
    this.mails = [...this.mails, { to: email, password }].slice(-mostMails);
    console.log(`backend: mail to ${email}: your one-time password is ${password}`);
    return { otp_retry: resends, otp_expiry: secondsToResend, msg: `We've sent a one-time password to ${email}.` };
  }

  // Returns { purpose } if the password is right. Otherwise returns { refusal }, the reply that tells the player why it
  // was refused.
  checkPassword(device, email, password) {
    const key = `${device} ${email}`;
    const sent = this.#passwords.get(key);
    if (!sent || sent.end < Date.now()) return { refusal: refuse('This password has expired. Please request a new one.') };
    if (this.#wrongTries.isReached(email)) return { refusal: refuse('Too many wrong passwords. Please try again in an hour.') };
    if (digest(String(password)) !== sent.password) {
      this.#wrongTries.count(email);
      return { refusal: refuse('Wrong password. Please try again.') };
    }
    sent.end = Math.min(sent.end, Date.now() + answerLife);
    return { purpose: sent.purpose };
  }

  // Resets the hourly limits for this e-mail address.
  forgetTries(email) {
    this.#wrongTries.forget(email);
    this.#sends.forget(email);
  }
}

export const selectedCarOf = (account) => account.cars.find((car) => car.unit_id === account.selectedCar);

export const balancesOf = ({ balances }) => ({
  zc_balance: balances.zc,
  li_balance: balances.li,
  qp_balance: balances.earnedQp + balances.marketQp,
  g_qp: balances.earnedQp,
  m_qp: balances.marketQp,
});

let latestReply = 0; // milliseconds
// Returns a time that is later than that of every earlier reply. Replies can arrive out of order, and the client uses
// this time to ignore outdated balances.
const timeOfReply = () => (latestReply = Math.max(Date.now(), latestReply + 1));

// Wraps an endpoint that needs a logged-in player. The endpoint finds the player's `account` in its context, and its
// changes to the account are saved. The balances are added to the reply. With `isAnywhere`, the endpoint also works while
// the account is in use on another device.
export function forPlayer(answer, { isAnywhere = false } = {}) {
  return async (form, context) => {
    const who = context.accounts.whoHas(context.headers.authorization);
    if (!who) return { status: 'UA', msg: 'You have been logged out. Please log in again.' };
    if (!who.login.isActive && !isAnywhere) return { status: 'UA', msg: 'Your account is in use on another device.' };
    const { account } = who;
    // Pay tournament prizes first, so that the balances in the reply include every prize that the reply mentions.
    context.races.tournaments.settle(account);
    const doneUnseen = settle(account, form.given_up);
    const reply = await answer(form, { ...context, ...who, doneUnseen });
    context.accounts.save(account);
    const user_settings = { is_premium: account.isPremium, no_ads: account.hasNoAds };
    return { told_at: timeOfReply(), coin_bal: balancesOf(account), user_settings, was_done: Number(doneUnseen.length > 0), ...reply };
  };
}
