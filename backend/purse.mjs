// Changes the balances of players when they pay or earn something. A currency is given by name, or by the number that the
// client uses: 1 ZC, 2 QP, 3 LI.
const currencyNames = { 1: 'ZC', 2: 'QP', 3: 'LI' };
export const nameOf = (currency) => currencyNames[currency] ?? currency;
export const numberOf = (name) => Number(Object.keys(currencyNames).find((number) => currencyNames[number] === name) ?? 0);

// The balances for each currency, in the order in which they are spent. Earned coins are added to the last one.
const balanceNames = { ZC: ['zc'], LI: ['li'], QP: ['marketQp', 'earnedQp'] };

function checkAmount(currency, amount) {
  if (!Object.hasOwn(balanceNames, currency)) throw new Error(`there is no currency ${currency}`);
  if (!Number.isSafeInteger(amount) || amount < 0) throw new Error(`${amount} is no amount of ${currency}`);
}

export function canPay({ balances }, currency, amount) {
  const name = nameOf(currency);
  checkAmount(name, amount);
  const total = balanceNames[name].reduce((sum, balance) => sum + balances[balance], 0);
  return total >= amount;
}

// Takes the amount from the player's balance. Returns false and takes nothing if the balance is too low.
export function pay(account, currency, amount) {
  if (!canPay(account, currency, amount)) return false;
  let amountLeft = amount;
  for (const balance of balanceNames[nameOf(currency)]) {
    const paid = Math.min(account.balances[balance], amountLeft);
    account.balances[balance] -= paid;
    amountLeft -= paid;
  }
  return true;
}

export function earn(account, currency, amount) {
  const name = nameOf(currency);
  checkAmount(name, amount);
  account.balances[balanceNames[name].at(-1)] += amount;
}
