// Players can invite others with a referral code. A new player can redeem one code. Both players can then claim a bonus.
import { randomUUID } from 'node:crypto';

export const referralBonus = 250; // ZC; the first multiplayer race earns the same amount
const claimKind = 1; // the client's number for this kind of reward

// Returns the bonus that the player can claim, as { id, zc }. Without a bonus, the id is empty and `zc` is 0.
export function unclaimedBonus(account) {
  const claim = Object.entries(account.claims).find(([, { kind }]) => kind === claimKind);
  return claim ? { id: claim[0], zc: claim[1].zc } : { id: '', zc: 0 };
}

// Several bonuses are claimed together.
function addBonus(account) {
  const { id, zc } = unclaimedBonus(account);
  account.claims[id || `referral-${randomUUID()}`] = { kind: claimKind, zc: zc + referralBonus };
}

// Redeems a referral code. Returns false if the code doesn't exist.
export function redeemCode(accounts, account, code) {
  if (account.referredBy) return true; // the client has repeated the request because the reply got lost
  const wantedCode = String(code).trim().toUpperCase();
  const friend = accounts.find((other) => other !== account && other.referralCode === wantedCode);
  if (!friend) return false;
  account.referredBy = friend.id;
  addBonus(account);
  addBonus(friend);
  accounts.save(friend);
  return true;
}

export const countReferred = (accounts, account) => accounts.filter(({ referredBy }) => referredBy === account.id).length;
