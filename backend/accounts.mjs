// Player accounts and their logins on devices.
//
// An account can be used on only one device at a time. The other devices stay logged in, but all they can do is take the
// account over again or log out.
import { createHash, randomBytes, randomInt, randomUUID } from 'node:crypto';
import path from 'node:path';
import { makeCar } from './cars.mjs';
import { giveBonusCar, updateToOffer } from './garage/offers.mjs';
import { messagesForNewPlayer } from './inbox.mjs';
import { OneTimePasswords } from './oneTimePasswords.mjs';
import { Records } from './records.mjs';

const maxDevices = 5; // logged-in devices per account
const maxUnusedLogins = 5; // per device
const referralCodeLength = 8;

const hashOf = (token) => createHash('sha256').update(token).digest('base64url');
const randomLetters = (count) => Array.from({ length: count }, () => String.fromCharCode(65 + randomInt(26))).join('');

export class Accounts {
  passwords = new OneTimePasswords();
  #records;
  // Hashed login tokens of deleted accounts. If the client repeats its request to delete the account, it still gets a
  // success.
  #tokensOfRemovedAccounts = new Set();
  #watchers = new Map(); // account -> Set of { login, onEnd }, see `watchLogin`
  #preparedChanges = []; // changes that tests have prepared for new accounts: { email, change }

  // `folder` is where the accounts are stored. Other modules store their data there, too. `hasTour` is true if new players
  // get the tutorial.
  constructor(folder, hasTour = false) {
    this.hasTour = hasTour;
    this.folder = folder;
    this.#records = new Records(path.join(folder, 'accounts'));
    for (const account of this.#records.all()) updateStoredAccount(account);
  }

  find(condition) {
    return this.#records.find(condition);
  }
  findByEmail(email) {
    return this.find((account) => account.email === email);
  }
  findByNickname(nickname) {
    return this.find((account) => account.nickname === nickname);
  }
  filter(condition) {
    return this.#records.all().filter(condition);
  }
  save(account) {
    this.#records.save(account);
  }

  create({ email = '', guestDevice = '' }) {
    const car = makeCar({ unit_id: `u-${randomUUID()}` });
    const welcomeGift = { kind: 3, zc: 500 };
    const account = {
      id: randomUUID(),
      number: randomInt(100_000, 1_000_000_000), // the player number that other players see
      email,
      guestDevice, // id of the device on which a guest plays; empty for registered players
      nickname: '',
      created: Date.now(),
      onboarding: this.hasTour ? 'Y' : 'N',
      referralCode: randomLetters(referralCodeLength),
      logins: [], // { device, token, isActive, isNew, email }; the token is hashed
      balances: { zc: 1000, li: 10, earnedQp: 0, marketQp: 0 },
      isPremium: false,
      hasNoAds: false,
      level: 1,
      messages: messagesForNewPlayer(welcomeGift), // the inbox
      settings: { s: 1, m: 1, e_s: 1, t_c: 1, c_c: '' }, // t_c: 1 steers with buttons, not by tilting the device
      cars: [car],
      selectedCar: car.unit_id,
      claims: { welcome: welcomeGift }, // rewards that the player can claim
    };
    for (const prepared of this.#preparedChanges) {
      if (prepared.email === email) prepared.change(account);
    }
    this.save(account);
    return account;
  }

  remove(account) {
    this.#records.remove(account);
    for (const { token } of account.logins) this.#tokensOfRemovedAccounts.add(token);
    account.logins = [];
    this.#notifyEndedLogins(account);
  }
  wasAccountRemoved(token) {
    return this.#tokensOfRemovedAccounts.has(hashOf(String(token)));
  }

  // ---- changes by tests ----

  // Calls `change(account)` for each account that meets the condition, and saves these accounts.
  changeMatching(condition, change) {
    for (const account of this.filter(condition)) {
      change(account);
      this.save(account);
    }
  }
  // Changes the accounts with this e-mail address. Accounts that are created with it later are changed, too, until
  // `forgetPreparedChanges` is called.
  changeCurrentAndFuture(email, change) {
    this.#preparedChanges.push({ email, change });
    this.changeMatching((account) => account.email === email, change);
  }
  // Forgets the changes prepared for this e-mail address.
  forgetPreparedChanges(email) {
    this.#preparedChanges = this.#preparedChanges.filter((prepared) => prepared.email !== email);
  }
  forgetAllPreparedChanges() {
    this.#preparedChanges = [];
  }

  // ---- logins ----

  isInUseElsewhere(account, device) {
    return account.logins.some((login) => login.isActive && login.device !== device);
  }

  // Returns a new login token. If `isActive` is false, the player must first take the account over from another device.
  //
  // Replies with tokens can get lost or arrive out of order. The latest new tokens of a device are therefore all
  // valid until one of them is first used. Only then does a guest who has verified an e-mail address become a registered
  // player.
  logIn(account, device, { isActive = true, email = account.email } = {}) {
    const token = randomBytes(32).toString('base64url');
    account.logins = loginsToKeep(account.logins, device);
    if (isActive) {
      for (const login of account.logins) login.isActive = login.device === device;
    }
    account.logins.push({ device, token: hashOf(token), isActive, isNew: true, email });
    this.save(account);
    this.#notifyEndedLogins(account);
    return token;
  }

  logOut(account, login) {
    account.logins = account.logins.filter(({ device }) => device !== login.device);
    this.save(account);
    this.#notifyEndedLogins(account);
  }

  // Returns the session that belongs to a login token: { account, login }. Returns undefined if the token isn't valid.
  findSession(token) {
    if (!token) return undefined;
    const hash = hashOf(token);
    const hasThisToken = (login) => login.token === hash;
    const account = this.find(({ logins }) => logins.some(hasThisToken));
    if (!account) return undefined;
    const login = account.logins.find(hasThisToken);
    if (login.isNew) this.#completeFirstUse(account, login);
    return { account, login };
  }

  // Called when a login is first used. The device's other logins end.
  #completeFirstUse(account, login) {
    // Only a guest who has verified a new address has a login with an address that no account has yet.
    const isNewAddress = this.findByEmail(login.email) === undefined;
    if (isNewAddress) registerGuest(account, login.email);
    delete login.isNew;
    delete login.email;
    account.logins = account.logins.filter((other) => other === login || other.device !== login.device);
    this.save(account);
    this.#notifyEndedLogins(account);
  }

  // Calls `onEnd` when this login may no longer be used, for example because the player has logged out. Returns a function
  // that stops watching.
  watchLogin({ account, login }, onEnd) {
    const watchers = this.#watchers.get(account) ?? new Set();
    const watcher = { login, onEnd };
    watchers.add(watcher);
    this.#watchers.set(account, watchers);
    return () => {
      const wasWatching = watchers.delete(watcher);
      if (wasWatching && watchers.size === 0) this.#watchers.delete(account);
    };
  }
  #notifyEndedLogins(account) {
    const watchers = [...(this.#watchers.get(account) ?? [])]; // a copy, because `onEnd` can remove watchers
    for (const { login, onEnd } of watchers) {
      const canBeUsed = login.isActive && account.logins.includes(login);
      if (!canBeUsed) onEnd();
    }
  }
}

export const selectedCarOf = (account) => account.cars.find((car) => car.unit_id === account.selectedCar);

// Returns the logins that stay when a player logs in on a device. On this device, these are the login that is in use and the
// latest unused ones. Of the other devices, only those on which the player logged in last stay logged in.
function loginsToKeep(logins, device) {
  const devicesLatestFirst = logins.map((login) => login.device).reverse();
  const otherDevices = new Set(devicesLatestFirst.filter((other) => other !== device));
  const latestDevices = [...otherDevices].slice(0, maxDevices - 1);

  const unusedLogins = logins.filter((login) => login.device === device && login.isNew);
  const latestUnusedLogins = unusedLogins.slice(-(maxUnusedLogins - 1));

  return logins.filter((login) => {
    if (login.device !== device) return latestDevices.includes(login.device);
    return !login.isNew || latestUnusedLogins.includes(login);
  });
}

function registerGuest(account, email) {
  account.email = email;
  account.guestDevice = '';
  if (account.nickname) giveBonusCar(account);
}

// Brings an account up to date that was stored by an earlier version.
function updateStoredAccount(account) {
  account.cars = account.cars.map(makeCar).map(updateToOffer); // add what earlier versions didn't store
  if (account.referralCode?.length !== referralCodeLength) account.referralCode = randomLetters(referralCodeLength);

  // Earlier versions stored the rank in every training race.
  const { trainingResults: ranks } = account;
  if (ranks?.length) account.trainings = { driven: ranks.length, won: ranks.filter((rank) => rank === 1).length };
  delete account.trainingResults;

  // Guests get leaderboard prizes only after they register, so their results count as unpaid.
  if (account.guestDevice) {
    for (const entry of Object.values(account.boards ?? {})) delete entry.won;
  }
}
