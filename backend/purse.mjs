// Changes the balances of players when they pay or earn something. A currency is given by its name or by its number in the
// client.
const currencyNumbers = { ZC: 1, QP: 2, LI: 3 };

// Returns the client's number for a currency, or 0 if there is no such currency.
export const currencyNumberOf = (name) => (Object.hasOwn(currencyNumbers, name) ? currencyNumbers[name] : 0);

export function currencyNameOf(nameOrNumber) {
  const names = Object.keys(currencyNumbers);
  return names.find((name) => currencyNumbers[name] === Number(nameOrNumber)) ?? nameOrNumber;
}

// The balances for each currency, in the order in which they are spent. Earned coins are added to the last one.
const balanceNames = { ZC: ['zc'], LI: ['li'], QP: ['marketQp', 'earnedQp'] };

// Throws an error if the currency or the amount isn't valid.
function checkAmount(currency, amount) {
  if (!Object.hasOwn(balanceNames, currency)) throw new Error(`there is no currency ${currency}`);
  if (!Number.isSafeInteger(amount) || amount < 0) throw new Error(`${amount} is no amount of ${currency}`);
}

export function canPay({ balances }, currency, amount) {
  const currencyName = currencyNameOf(currency);
  checkAmount(currencyName, amount);
  const total = balanceNames[currencyName].reduce((sum, balanceName) => sum + balances[balanceName], 0);
  return total >= amount;
}

// Takes the amount from the player's balance. Returns false and takes nothing if the balance is too low.
export function pay(account, currency, amount) {
  if (!canPay(account, currency, amount)) return false;
  let amountLeft = amount;
  for (const balanceName of balanceNames[currencyNameOf(currency)]) {
    const paid = Math.min(account.balances[balanceName], amountLeft);
    account.balances[balanceName] -= paid;
    amountLeft -= paid;
  }
  return true;
}

export function earn(account, currency, amount) {
  const currencyName = currencyNameOf(currency);
  checkAmount(currencyName, amount);
  const balanceName = balanceNames[currencyName].at(-1);
  account.balances[balanceName] += amount;
}
