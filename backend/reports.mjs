// Players can report other players. Reports are stored in the account of the reported player, only the latest from each
// reporter.
const maxReports = 50; // per account

// Stores a report, which is a text with JSON. `findReported(report)` returns the account that the report names. Returns
// false if the report is malformed, or if the reported player doesn't exist or is the reporter.
export function storeReport(accounts, reporter, text, findReported) {
  const report = parseReport(text);
  const reported = report && findReported(report);
  if (!reported || reported === reporter) return false;
  const otherReports = (reported.reports ?? []).filter(({ by }) => by !== reporter.number);
  reported.reports = [...otherReports, { by: reporter.number, at: Date.now(), text }].slice(-maxReports);
  accounts.save(reported);
  return true;
}

// Returns undefined if the text isn't valid JSON.
function parseReport(text) {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    return undefined;
  }
}

// Returns the key that identifies a player in the result of a race.
export const racerKey = ({ number }) => `p-${number}`;
export const findByRacerKey = (accounts, key) => accounts.find((account) => racerKey(account) === key);
