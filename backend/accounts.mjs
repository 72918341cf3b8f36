// Who plays: accounts, their logins on devices, and one-time passwords.
//
// An account is in use on one device at a time. Logins of other devices stay known, so that they can take it back, but
// may do nothing else meanwhile.
import { createHash, randomBytes, randomInt, randomUUID } from 'node:crypto';
import path from 'node:path';
import { makeCar } from './cars.mjs';
import { asOffered, bringBonus } from './garage/offers.mjs';
import { firstMessages } from './inbox.mjs';
import { Limit } from './limit.mjs';
import { settle } from './once.mjs';
import { Records } from './records.mjs';

const resends = 3; // of a one-time password
const secondsToResend = 30;
const passwordLife = 10 * 60_000; // ms
const resendLife = 60 * 60_000; // ms after that for which another one can be sent in its place
const answerLife = 5 * 60_000; // ms for which a password that was right is right again: the answer may have got lost
// Of one address within an hour, whichever devices ask: who guesses must not start anew with each device or password.
const mostTries = 10;
const mostSends = 10;
const mostDevices = 5; // whose logins an account remembers
const mostUnused = 5; // tokens of each
const mostMails = 100;
const codeLength = 8; // of what players invite others with

const digest = (text) => createHash('sha256').update(text).digest('base64url');
const letters = (count) => Array.from({ length: count }, () => String.fromCharCode(65 + randomInt(26))).join('');
export const refuse = (msg) => ({ response_code: 0, msg });

export class Accounts {
  #records;
  #passwords = new Map(); // what was mailed, by device and address
  #wrongTries = new Limit(mostTries);
  #sends = new Limit(mostSends);
  mails = []; // the latest, for tests: { to, password }
  nextPassword; // given by a test
  #removedLogins = new Set(); // tokens of deleted accounts: the answer may have got lost
  #watches = new Map(); // account -> Set of { login, end }
  #prepared = []; // changes that tests want new accounts to have: { email, change }

  constructor(data, hasTour = false) {
    this.hasTour = hasTour;
    this.folder = data; // others keep their records beside the accounts
    this.#records = new Records(path.join(data, 'accounts'));
    for (const account of this.#records.all()) {
      account.cars = account.cars.map(makeCar).map(asOffered); // what earlier versions left out
      if (account.referralCode?.length !== codeLength) account.referralCode = letters(codeLength);
      const { trainingResults: places } = account; // as they were kept, without end
      if (places?.length) account.trainings = { driven: places.length, won: places.filter((place) => place === 1).length };
      delete account.trainingResults;
      if (account.guestDevice) for (const entry of Object.values(account.boards ?? {})) delete entry.won; // is paid once registered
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
      number: randomInt(100_000, 1_000_000_000), // shown to players
      email,
      guestDevice, // of a guest: where the account comes back
      nickname: '',
      created: Date.now(),
      onboarding: this.hasTour ? 'Y' : 'N',
      referralCode: letters(codeLength),
      logins: [],
      balances: { zc: 1000, li: 10, earnedQp: 0, marketQp: 0 },
      isPremium: false,
      hasNoAds: false,
      level: 1,
      messages: firstMessages(welcome), // of the inbox
      settings: { s: 1, m: 1, e_s: 1, t_c: 1, c_c: '' }, // t_c: steers by buttons, not by tilting
      cars: [car],
      selectedCar: car.unit_id,
      claims: { welcome }, // rewards that wait to be fetched
    };
    for (const { change } of this.#prepared.filter((one) => one.email === email)) change(account);
    this.save(account);
    return account;
  }

  // Changes the accounts with this address, and those that come to have it until the changes are forgotten.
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
  forgetPrepared(email) { // or all
    this.#prepared = this.#prepared.filter((one) => email !== undefined && one.email !== email);
  }

  // ---- logins ----

  isElsewhere(account, device) {
    return account.logins.some((login) => login.isActive && login.device !== device);
  }

  // The new token. Without `isActive` it serves only to take the account over. It may get lost on its way, or overtake one that
  // was asked for before: until one of them is first used, all hold, and a guest who verifies the address `email` stays one.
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

  // Calls `end` when the login may do nothing more, unless the function that this returns was called before.
  watch({ account, login }, end) {
    const watches = this.#watches.get(account) ?? new Set();
    const watch = { login, end };
    this.#watches.set(account, watches.add(watch));
    return () => watches.delete(watch) && watches.size === 0 && this.#watches.delete(account);
  }
  #tellEnded(account) {
    for (const { login, end } of [...(this.#watches.get(account) ?? [])]) if (!login.isActive || !account.logins.includes(login)) end();
  }

  // { account, login }, or nothing when the token is no good.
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

  // The reply. `purpose` comes back with the right password.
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

  // { purpose } when it is right, and otherwise the reply that says why not.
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

  // As if nobody had asked for passwords for this address yet.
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

let latestReply = 0; // ms
// Later than that of any reply before, also of those before a restart: on their way they can overtake each other.
const timeOfReply = () => (latestReply = Math.max(Date.now(), latestReply + 1));

// An endpoint for players who are logged in. It finds `account` in its context; what it changes there is saved, and the
// reply tells the balances, and when. With `isAnywhere`, also while the account is in use on another device.
export function forPlayer(answer, { isAnywhere = false } = {}) {
  return async (form, context) => {
    const who = context.accounts.whoHas(context.headers.authorization);
    if (!who) return { status: 'UA', msg: 'You have been logged out. Please log in again.' };
    if (!who.login.isActive && !isAnywhere) return { status: 'UA', msg: 'Your account is in use on another device.' };
    const { account } = who;
    context.races.tournaments.settle(account); // no reply may tell of a prize that is not in its balances
    const doneUnseen = settle(account, form.given_up);
    const reply = await answer(form, { ...context, ...who, doneUnseen });
    context.accounts.save(account);
    const user_settings = { is_premium: account.isPremium, no_ads: account.hasNoAds };
    return { told_at: timeOfReply(), coin_bal: balancesOf(account), user_settings, was_done: Number(doneUnseen.length > 0), ...reply };
  };
}
