// Players invite others with a code. Whoever comes by it redeems it once, and both can then claim a bonus.
import { randomUUID } from 'node:crypto';

export const referralBonus = 250; // ZC; the first race against others brings as much
const claimKind = 1; // of rewards, as the client counts

export const bonusOf = (account) => Object.entries(account.claims).find(([, { kind }]) => kind === claimKind) ?? ['', { zc: 0 }];

function addBonus(account) {
  const [id, { zc }] = bonusOf(account);
  account.claims[id || `referral-${randomUUID()}`] = { kind: claimKind, zc: zc + referralBonus };
}

// False when there is no such code.
export function redeem(accounts, account, code) {
  if (account.referredBy) return true; // asked again after a lost reply
  const friend = accounts.find((one) => one !== account && one.referralCode === String(code).trim().toUpperCase());
  if (!friend) return false;
  account.referredBy = friend.id;
  for (const one of [account, friend]) addBonus(one);
  accounts.save(friend);
  return true;
}

export const friendsBy = (accounts, account) => accounts.filter(({ referredBy }) => referredBy === account.id).length;
