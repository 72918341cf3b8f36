// What players pay with and earn, in the one place that changes balances. Currencies go by the numbers that the client
// sends and reads: 1 ZC, 2 QP, 3 LI, or by these names.
const names = { 1: 'ZC', 2: 'QP', 3: 'LI' };
export const nameOf = (currency) => names[currency] ?? currency;
export const numberOf = (name) => Number(Object.keys(names).find((number) => names[number] === name) ?? 0);

const held = { ZC: ['zc'], LI: ['li'], QP: ['marketQp', 'earnedQp'] }; // in the order in which they are spent

function check(currency, amount) {
  if (!Object.hasOwn(held, currency)) throw new Error(`there is no currency ${currency}`);
  if (!Number.isSafeInteger(amount) || amount < 0) throw new Error(`${amount} is no amount of ${currency}`);
}

const balanceIn = ({ balances }, currency) => held[nameOf(currency)].reduce((sum, name) => sum + balances[name], 0);
export const canPay = (account, currency, amount) => {
  check(nameOf(currency), amount);
  return balanceIn(account, currency) >= amount;
};

// False, and nothing is taken, when there is not enough.
export function pay(account, currency, amount) {
  if (!canPay(account, currency, amount)) return false;
  for (const name of held[nameOf(currency)]) {
    const taken = Math.min(account.balances[name], amount);
    account.balances[name] -= taken;
    amount -= taken;
  }
  return true;
}

export function earn(account, currency, amount) {
  check(nameOf(currency), amount);
  account.balances[held[nameOf(currency)].at(-1)] += amount;
}
