// What players report about others. It is kept with the account that it is about: the latest of each reporter.
const mostReports = 50; // that an account remembers

// False when it is no report, or nobody is there whom it is about. `find` gives the account that the report names.
export function keepReport(accounts, by, text, find) {
  let report;
  try {
    report = JSON.parse(text);
  } catch {
    return false;
  }
  const other = find(report ?? {});
  if (!other || other === by) return false;
  other.reports = [...(other.reports ?? []).filter((one) => one.by !== by.number), { by: by.number, at: Date.now(), text }].slice(-mostReports);
  accounts.save(other);
  return true;
}

// A racer goes by this key in the race's result.
export const racerKey = ({ number }) => `p-${number}`;
export const racerOf = (accounts, key) => accounts.find((one) => racerKey(one) === key);
