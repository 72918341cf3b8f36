// Players can invite others with a referral code. A new player can redeem one code. Both players can then claim a bonus.
import { randomUUID } from 'node:crypto';

export const referralBonus = 250; // ZC; the first multiplayer race earns the same amount
const claimKind = 1; // the client's number for this kind of reward

export const bonusOf = (account) => Object.entries(account.claims).find(([, { kind }]) => kind === claimKind) ?? ['', { zc: 0 }];

function addBonus(account) {
  const [id, { zc }] = bonusOf(account);
  account.claims[id || `referral-${randomUUID()}`] = { kind: claimKind, zc: zc + referralBonus };
}

// Redeems a referral code. Returns false if the code doesn't exist.
export function redeem(accounts, account, code) {
  if (account.referredBy) return true; // the client has repeated the request because the reply got lost
  const friend = accounts.find((one) => one !== account && one.referralCode === String(code).trim().toUpperCase());
  if (!friend) return false;
  account.referredBy = friend.id;
  for (const one of [account, friend]) addBonus(one);
  accounts.save(friend);
  return true;
}

export const friendsBy = (accounts, account) => accounts.filter(({ referredBy }) => referredBy === account.id).length;
