// Changes the balances of players when they pay or earn something. A currency is given by name, or by the number that the
// client uses: 1 ZC, 2 QP, 3 LI.
const names = { 1: 'ZC', 2: 'QP', 3: 'LI' };
export const nameOf = (currency) => names[currency] ?? currency;
export const numberOf = (name) => Number(Object.keys(names).find((number) => names[number] === name) ?? 0);

const held = { ZC: ['zc'], LI: ['li'], QP: ['marketQp', 'earnedQp'] }; // balances for each currency, in the order in which they are spent

function check(currency, amount) {
  if (!Object.hasOwn(held, currency)) throw new Error(`there is no currency ${currency}`);
  if (!Number.isSafeInteger(amount) || amount < 0) throw new Error(`${amount} is no amount of ${currency}`);
}

const balanceIn = ({ balances }, currency) => held[nameOf(currency)].reduce((sum, name) => sum + balances[name], 0);
export const canPay = (account, currency, amount) => {
  check(nameOf(currency), amount);
  return balanceIn(account, currency) >= amount;
};

// Takes the amount from the player's balance. Returns false and takes nothing if the balance is too low.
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
