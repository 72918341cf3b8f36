// Long lists go to the client page by page. It asks with the `start_index` that came as `end_index` of the page before.
const perPage = 15;

// { rows, load_more, end_index }. The first page begins at 0, or without a start.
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
