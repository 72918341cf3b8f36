// Players can invite others with a referral code. Each player can redeem one code, and can then claim a bonus. The friend who
// has invited them can claim the same bonus after the invited player's next race. Otherwise, players could collect bonuses by
// creating new accounts and inviting them.
import { randomUUID } from 'node:crypto';
import { onRaceFinished } from './finishedRaces.mjs';

export const referralBonus = 250; // ZC; the first multiplayer race earns the same amount
const claimKind = 1; // the client's number for this kind of reward

// Returns the bonus that the player can claim, as { id, zc }. Without a bonus, the id is empty and `zc` is 0.
export function unclaimedReferralBonus(account) {
  const found = Object.entries(account.claims).find(([, { kind }]) => kind === claimKind);
  if (!found) return { id: '', zc: 0 };
  const [id, { zc }] = found;
  return { id, zc };
}

// Adds a bonus that the player can claim. Several bonuses are claimed together.
function addReferralBonus(account) {
  const { id: previousId, zc: previousBonus } = unclaimedReferralBonus(account);
  const id = previousId || `referral-${randomUUID()}`;
  account.claims[id] = { kind: claimKind, zc: previousBonus + referralBonus };
}

// Redeems a referral code. Returns false if the code doesn't exist, or if it is the player's own.
export function redeemReferralCode(accounts, account, code) {
  if (account.referredBy) return true; // the client has repeated the request because the reply got lost
  const wantedCode = String(code).trim().toUpperCase();
  const friend = accounts.find((other) => other !== account && other.referralCode === wantedCode);
  if (!friend) return false;
  account.referredBy = friend.id;
  account.friendGetsBonus = true;
  addReferralBonus(account);
  return true;
}

// From now on, gives friends their bonus when a player whom they have invited finishes a race.
export function rewardFriendsAfterRaces(accounts) {
  onRaceFinished((account, { hasFinished }) => {
    if (!hasFinished || !account.friendGetsBonus) return;
    delete account.friendGetsBonus;
    const friend = accounts.find(({ id }) => id === account.referredBy);
    if (!friend) return; // they have deleted their account
    addReferralBonus(friend);
    accounts.save(friend);
  });
}

// Returns the number of players who have redeemed this player's code.
export const referredPlayerCount = (accounts, account) => accounts.filter(({ referredBy }) => referredBy === account.id).length;
