// One-time passwords, with which players prove that an e-mail address is theirs. This backend sends no real mail: the
// passwords are logged.
import { createHash, randomInt } from 'node:crypto';
import { errorReply } from './forPlayer.mjs';
import { HourlyLimit } from './hourlyLimit.mjs';

const maxResends = 3; // of a password, after the first one
const secondsToResend = 30;
const passwordLifetime = 10 * 60_000; // milliseconds
const resendLifetime = 60 * 60_000; // milliseconds after a password expires in which the player can still ask for another one
const repeatLifetime = 5 * 60_000; // milliseconds for which a correct password is accepted again, in case the reply got lost
const maxMails = 100; // stored for tests

// Limits per e-mail address and hour. They count all devices together, so that changing the device doesn't give an
// attacker more guesses.
const maxWrongTries = 10;
const maxMailsSent = 10;

const hashOf = (text) => createHash('sha256').update(text).digest('base64url');
const keyOf = (device, email) => `${device} ${email}`;
const randomPassword = () => String(randomInt(1_000_000)).padStart(6, '0');

export class OneTimePasswords {
  mails = []; // the latest mails, for tests: { to, password }
  nextPassword; // set by tests; otherwise passwords are random
  #sent = new Map(); // by device and e-mail address: { password, end, resendsLeft, purpose }, with the end in milliseconds
  #wrongTries = new HourlyLimit(maxWrongTries);
  #mailsSent = new HourlyLimit(maxMailsSent);

  // Creates and sends a password. Returns the reply to the client. `check` returns `purpose` when the player enters the
  // right password. The purpose stays the same when the player asks for another password with `isResend`.
  send(device, email, { isResend = false, purpose = {} } = {}) {
    const key = keyOf(device, email);
    const previous = isResend ? this.#sent.get(key) : undefined;
    if (isResend && !previous) return errorReply('Please go back and enter your email address again.');
    if (previous?.resendsLeft === 0) return errorReply("We can't send any more one-time passwords. Please go back and start again.");
    if (this.#mailsSent.isReached(email)) return errorReply('Too many one-time passwords were sent to this address. Please try again in an hour.');
    this.#mailsSent.recordUse(email);
    this.#removeExpired();

    const password = this.nextPassword ?? randomPassword();
    this.#sent.set(key, {
      password: hashOf(password),
      end: Date.now() + passwordLifetime,
      resendsLeft: previous ? previous.resendsLeft - 1 : maxResends,
      purpose: previous?.purpose ?? purpose,
    });
    this.mails = [...this.mails, { to: email, password }].slice(-maxMails);
    console.log(`backend: mail to ${email}: your one-time password is ${password}`);
    return { otp_retry: maxResends, otp_expiry: secondsToResend, msg: `We've sent a one-time password to ${email}.` };
  }

  #removeExpired() {
    const latestEnd = Date.now() - resendLifetime;
    for (const [key, { end }] of this.#sent) {
      if (end < latestEnd) this.#sent.delete(key);
    }
  }

  // Returns { purpose } if the password is right. Otherwise returns { error }, the reply that tells the player why it was
  // refused.
  check(device, email, password) {
    const sent = this.#sent.get(keyOf(device, email));
    const isExpired = !sent || sent.end < Date.now();
    if (isExpired) return { error: errorReply('This one-time password has expired. Please request a new one.') };
    if (this.#wrongTries.isReached(email)) return { error: errorReply('Too many wrong one-time passwords. Please try again in an hour.') };
    const isRight = hashOf(String(password)) === sent.password;
    if (!isRight) {
      this.#wrongTries.recordUse(email);
      return { error: errorReply('Wrong one-time password. Please try again.') };
    }
    sent.end = Math.min(sent.end, Date.now() + repeatLifetime);
    return { purpose: sent.purpose };
  }

  // Resets the hourly limits for this e-mail address.
  resetLimits(email) {
    this.#wrongTries.reset(email);
    this.#mailsSent.reset(email);
  }
}
