// The player's inbox, and the feedback that players send.
import fs from 'node:fs';
import path from 'node:path';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { hasUnclaimedReward } from '../inbox.mjs';
import { pageOf } from '../lists.mjs';

// ---- the inbox ----

// True for a message that has arrived since the player last opened the inbox. A reward counts as news until it is
// claimed.
const isNew = ({ is_read: isRead, isSeen }) => isRead.toUpperCase() === 'N' && !isSeen;
export const hasNews = (account) => (account.messages ?? []).some((message) => isNew(message) || hasUnclaimedReward(account, message));

// True if the message's button can still be used: its reward hasn't been claimed yet, or its leaderboard still exists.
function isButtonUseful(message, context) {
  const { type, data } = message.action;
  if (type === 'C') return hasUnclaimedReward(context.account, message);
  return type !== 'GN' || !opensOldLeaderboard(data, context);
}
function opensOldLeaderboard({ v: screen, s: boardId, to: boardKind }, { account, races }) {
  if (screen !== 'LB' || !boardId) return false;
  const boards = races.leaderboards.boardsFor(account, Number(boardKind));
  return !boards.some(({ id }) => id === Number(boardId));
}
const withoutButton = (message) => ({ ...message, action: { ...message.action, type: 'NONE' } });

// Returns the newest messages first. The next page starts after the last message of this one, even if messages have been
// deleted.
function showInbox(form, context) {
  const messages = context.account.messages ?? [];
  const lastShownId = Number(form.start_index) || Infinity;
  const remaining = messages.filter(({ msg_id: id }) => id < lastShownId).sort((a, b) => b.msg_id - a.msg_id);
  const { rows, load_more } = pageOf(remaining);
  for (const message of messages) message.isSeen = true;
  return {
    inbox_list: rows.map((message) => (isButtonUseful(message, context) ? message : withoutButton(message))),
    load_more,
    end_index: String(rows.at(-1)?.msg_id ?? ''),
  };
}

// Marks a message as read, or deletes it.
function updateMessage(form, { account }) {
  const message = account.messages?.find(({ msg_id: id }) => String(id) === form.msg_id);
  if (!message) return {};
  if (form.msg_status === 'R') message.is_read = 'Y';
  if (form.msg_status === 'D') {
    if (hasUnclaimedReward(account, message)) return errorReply('Claim the reward in this message first.');
    account.messages = account.messages.filter((other) => other !== message);
  }
  return {};
}

// ---- feedback ----

const minFeedbackLength = 11;
const maxFileSize = 16 << 20; // bytes; a larger file is renamed, and a new one is started
const feedbackFields = [
  'feedback', 'os_level', 'device_model', 'device_width', 'device_height', 'time_zone', 'network_type', 'ram', 'device_density',
  'cpu_model', 'cpu_core', 'gpu',
];

// Adds the feedback to a file, as one line of JSON.
function storeFeedback(form, { data: dataFolder, account }) {
  if ((form.feedback ?? '').trim().length < minFeedbackLength) return errorReply('Please tell us a little more.');
  const file = path.join(dataFolder, 'feedback.jsonl');
  if (fs.existsSync(file) && fs.statSync(file).size > maxFileSize) fs.renameSync(file, `${file}.old`);
  const feedback = Object.fromEntries(feedbackFields.map((name) => [name, form[name] ?? '']));
  const line = JSON.stringify({ player: account.number, at: new Date().toISOString(), ...feedback });
  fs.appendFileSync(file, `${line}\n`, { mode: 0o600 });
  return {};
}

const maxCampaigns = 50; // campaigns per account that the player wants to be notified about

export default {
  'api/get_myinbox': forPlayer(showInbox),
  'api/update_messageread': forPlayer(updateMessage),
  'api/save_feedback': forPlayer(storeFeedback),

  'api/notify_me': forPlayer((form, { account }) => {
    if (!form.camp_id) return errorReply('This offer is no longer available.');
    account.campaigns = [...new Set([...(account.campaigns ?? []), form.camp_id])].slice(-maxCampaigns);
    return {};
  }),
};
