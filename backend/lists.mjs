// Sends long lists to the client in pages. For the next page, the client sends the `end_index` of the last one as
// `start_index`.
const rowsPerPage = 15;

// Returns one page: { rows, load_more, end_index }. Without `startIndex`, this is the first one.
export function pageOf(list, startIndex) {
  const requestedStart = Math.trunc(Number(startIndex)) || 0; // 0 if it isn't a number
  const start = Math.max(0, requestedStart);
  const end = start + rowsPerPage;
  const hasMore = end < list.length;
  return { rows: list.slice(start, end), load_more: hasMore ? 'Y' : 'N', end_index: String(Math.min(end, list.length)) };
}

const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

// Return the date and the time of day as text.
export function dateText(time) {
  const date = new Date(time);
  return `${date.getDate()} ${months[date.getMonth()]} ${date.getFullYear()}`;
}
export const timeText = (time) => new Date(time).toTimeString().slice(0, 5);
