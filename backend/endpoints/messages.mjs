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
export function hasInboxNews(account) {
  const { messages = [] } = account;
  return messages.some((message) => isNew(message) || hasUnclaimedReward(account, message));
}

// True if the message's button can still be used: its reward hasn't been claimed yet, or its leaderboard still exists.
function isButtonUseful(message, context) {
  const { type, data } = message.action;
  const claimsReward = type === 'C';
  const opensLeaderboard = type === 'GN' && data.v === 'LB' && data.s;
  if (claimsReward) return hasUnclaimedReward(context.account, message);
  if (opensLeaderboard) return doesLeaderboardExist(data, context);
  return true;
}
function doesLeaderboardExist({ s: boardId, to: boardKind }, { account, races }) {
  const boards = races.leaderboards.boardsFor(account, Number(boardKind));
  return boards.some(({ id }) => id === Number(boardId));
}
const withoutButton = (message) => ({ ...message, action: { ...message.action, type: 'NONE' } });

// Returns a page of messages, the newest first. The next page starts after the last message of this one, even if
// messages have been deleted.
function openInbox(form, context) {
  const messages = context.account.messages ?? [];
  const lastShownId = Number(form.start_index) || Infinity;
  const remainingMessages = messages.filter(({ msg_id: id }) => id < lastShownId);
  const newestFirst = remainingMessages.sort((a, b) => b.msg_id - a.msg_id);
  const { rows: shownMessages, load_more } = pageOf(newestFirst);
  for (const message of messages) message.isSeen = true;
  return {
    inbox_list: shownMessages.map((message) => (isButtonUseful(message, context) ? message : withoutButton(message))),
    load_more,
    end_index: String(shownMessages.at(-1)?.msg_id ?? ''),
  };
}

function markAsReadOrDelete({ msg_id: messageId, msg_status: action }, { account }) {
  const message = account.messages?.find(({ msg_id: id }) => String(id) === messageId);
  if (!message) return {};
  if (action === 'R') message.is_read = 'Y';
  if (action === 'D') {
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
  const isFull = fs.existsSync(file) && fs.statSync(file).size > maxFileSize;
  if (isFull) fs.renameSync(file, `${file}.old`);
  const feedback = Object.fromEntries(feedbackFields.map((name) => [name, form[name] ?? '']));
  const line = JSON.stringify({ player: account.number, at: new Date().toISOString(), ...feedback });
  fs.appendFileSync(file, `${line}\n`, { mode: 0o600 });
  return {};
}

// ---- campaigns ----

const maxCampaigns = 50; // per account

// Stores that the player wants to be notified about a campaign.
function subscribeToCampaign({ camp_id: campaign }, { account }) {
  if (!campaign) return errorReply('This offer is no longer available.');
  const campaigns = new Set(account.campaigns).add(campaign);
  account.campaigns = [...campaigns].slice(-maxCampaigns);
  return {};
}

export default {
  'api/get_myinbox': forPlayer(openInbox),
  'api/update_messageread': forPlayer(markAsReadOrDelete),
  'api/save_feedback': forPlayer(storeFeedback),
  'api/notify_me': forPlayer(subscribeToCampaign),
};
