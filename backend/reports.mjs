// Players can report other players. Reports are stored in the account of the reported player, only the latest from each
// reporter.
const mostReports = 50; // per account

// Stores a report. Returns false if it is malformed, or if the reported player doesn't exist. `find` returns the account
// that the report names.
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

// The key that identifies a player in the result of a race.
export const racerKey = ({ number }) => `p-${number}`;
export const racerOf = (accounts, key) => accounts.find((one) => racerKey(one) === key);
