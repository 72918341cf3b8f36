// The player's inbox, and the feedback that players send.
import fs from 'node:fs';
import path from 'node:path';
import { forPlayer, refuse } from '../accounts.mjs';
import { holdsReward } from '../inbox.mjs';
import { pageOf } from '../lists.mjs';

const mostCampaigns = 50; // campaigns per account that the player wants to be notified about
const largestFeedback = 16 << 20; // bytes; a larger file is renamed, and a new one is started
// True for a message that has arrived since the player last opened the inbox. A reward counts as news until it is
// claimed.
const isNews = ({ is_read, isSeen }) => is_read.toUpperCase() === 'N' && !isSeen;
export const hasNews = (account) => (account.messages ?? []).some((message) => isNews(message) || holdsReward(account, message));

// Returns a message as the client should show it. Its button is removed if the reward has been claimed or the leaderboard
// no longer exists.
function shown(message, { account, races }) {
  const { action } = message;
  const isForgotten = ({ v, s: board, to: kind }) => v === 'LB' && board && !races.leaderboards.all(Number(kind), account).some(({ id }) => id === Number(board));
  const isGone = action.type === 'C' ? !holdsReward(account, message) : action.type === 'GN' && isForgotten(action.data);
  return isGone ? { ...message, action: { ...action, type: 'NONE' } } : message;
}

const feedbackFields = ['feedback', 'os_level', 'device_model', 'device_width', 'device_height', 'time_zone', 'network_type', 'ram', 'device_density', 'cpu_model', 'cpu_core', 'gpu'];

export default {
  // Returns the newest messages first. The next page starts after the last message of this one, even if messages have
  // been deleted.
  'api/get_myinbox': forPlayer((form, { account, races }) => {
    const before = Number(form.start_index) || Infinity;
    const left = (account.messages ?? []).filter(({ msg_id }) => msg_id < before).sort((a, b) => b.msg_id - a.msg_id);
    const { rows, load_more } = pageOf(left);
    for (const message of account.messages ?? []) message.isSeen = true;
    return { inbox_list: rows.map((message) => shown(message, { account, races })), load_more, end_index: String(rows.at(-1)?.msg_id ?? '') };
  }),

  'api/update_messageread': forPlayer((form, { account }) => {
    const message = account.messages?.find(({ msg_id }) => String(msg_id) === form.msg_id);
    if (form.msg_status === 'R' && message) message.is_read = 'Y';
    if (form.msg_status !== 'D' || !message) return {};
    if (holdsReward(account, message)) return refuse('Claim the reward in this message first.');
    account.messages = account.messages.filter((one) => one !== message);
    return {};
  }),

  'api/notify_me': forPlayer((form, { account }) => {
    if (!form.camp_id) return { response_code: 0, msg: 'This offer is no longer available.' };
    account.campaigns = [...new Set([...(account.campaigns ?? []), form.camp_id])].slice(-mostCampaigns);
    return {};
  }),

  // Adds the feedback to a file, as one line of JSON.
  'api/save_feedback': forPlayer((form, { data, account }) => {
    if ((form.feedback ?? '').trim().length <= 10) return { response_code: 0, msg: 'Please tell us a little more.' };
    const file = path.join(data, 'feedback.jsonl');
    if (fs.existsSync(file) && fs.statSync(file).size > largestFeedback) fs.renameSync(file, `${file}.old`);
    const said = Object.fromEntries(feedbackFields.map((name) => [name, form[name] ?? '']));
    fs.appendFileSync(file, `${JSON.stringify({ player: account.number, at: new Date().toISOString(), ...said })}\n`, { mode: 0o600 });
    return {};
  }),
};
