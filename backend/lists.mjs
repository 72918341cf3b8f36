// Sends long lists to the client in pages. For the next page, the client sends the `end_index` of the last one as
// `start_index`.
const perPage = 15;

// Returns one page: { rows, load_more, end_index }. Without `start`, this is the first one.
export function pageOf(list, start) {
  const from = Math.max(0, Math.trunc(Number(start)) || 0);
  const end = from + perPage;
  return { rows: list.slice(from, end), load_more: end < list.length ? 'Y' : 'N', end_index: String(Math.min(end, list.length)) };
}

const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
export const dateOf = (time) => {
  const at = new Date(time);
  return `${at.getDate()} ${months[at.getMonth()]} ${at.getFullYear()}`;
};
export const timeOf = (time) => new Date(time).toTimeString().slice(0, 5);
