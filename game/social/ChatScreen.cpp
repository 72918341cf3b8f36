/*
 * Runs the chat with one friend at a time and caches the messages of each chat, from newest to
 * oldest, in cachedChatInfo. Pages from the server, live messages and sent messages all pass
 * through AddMessage into the cache, and ShowMessages hands the cached chat to ChatBoxSB.
 * friend_UserId is the open chat, or -1 if none is open. Replies arrive later, when another chat
 * may be open, so each callback remembers its user id and compares it with friend_UserId before it
 * touches the view. Show only fills in the header; ShowOrFetchMessages has to follow to bring up
 * the messages.
 */
#include "game/social/ChatScreen.h"

#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Picture.h"
#include "game/core/GameDataManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/social/ChatBoxSB.h"
#include "game/social/FriendsScreen.h"

#include <algorithm>
#include <limits>

namespace zento {

static const RegisterComponent<ChatScreen> chatScreen("ChatScreen");

// Messages have no id here, so time, side and text together identify one.
static bool IsSameMessage(const ChatMessageDetails& a, const ChatMessageDetails& b) { return a.t == b.t && a.mine == b.mine && a.m == b.m; }

void ChatScreen::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("msgInputField", msgInputField)("playerNameText", playerNameText)("active_statusImage", active_statusImage);
    fields("active_StatusText", active_StatusText)("customMsgButtonObj", customMsgButtonObj);
    fields("predefinedMsgsDropdown", predefinedMsgsDropdown)("chatBoxSB", chatBoxSB);
    fields.Operation("OnClick_SendMessageButton", &ChatScreen::OnClick_SendMessageButton, this);
    fields.Operation("OnSelectPredefinedMessage", &ChatScreen::OnSelectPredefinedMessage, this);
}

void ChatScreen::Created() {
    FriendsScreen::RejectExtraSpaces(*msgInputField);
    msgInputField->changed.Add(this, [this](const std::string&) { UpdatePhrasesMenu(); });
}

// ---- opening and closing ----

void ChatScreen::Show(const FriendInfo& info) {
    // Must come before friend_UserId changes, because Hide shortens the cached chat of the friend
    // who was shown until now.
    Hide();
    friend_UserId = info.user_id;
    // draftFriendId survives Hide, unlike friend_UserId. Unsent text is therefore still there when
    // the same friend's chat is opened again, but never appears in another friend's chat.
    const bool isDraftForOtherFriend = draftFriendId != friend_UserId;
    draftFriendId = friend_UserId;
    if (isDraftForOtherFriend) msgInputField->SetText("");
    UpdatePhrasesMenu();

    constexpr Colour green{0, 1, 0, 1}, grey{0.5f, 0.5f, 0.5f, 1};
    const bool isOnline = info.active_status != 0;
    active_statusImage->SetColour(isOnline ? green : grey);
    active_StatusText->SetText(isOnline ? "   Online" : "   Offline");
    playerNameText->SetText(LiteralText(info.name));
    object.SetActive(true);
}

// Shows the menu of ready-made phrases instead of the send button while the input field is empty.
void ChatScreen::UpdatePhrasesMenu() {
    const std::vector<std::string>& phrases = GameDataManager::instance->chatMessages;
    const bool showsMenu = !phrases.empty() && msgInputField->Text().empty();
    customMsgButtonObj->SetActive(!showsMenu);
    predefinedMsgsDropdown->object.SetActive(showsMenu);

    // The options are filled in once. If there are no phrases yet, a later call tries again.
    const bool needsOptions = !phrases.empty() && predefinedMsgsDropdown->Options().empty();
    if (!needsOptions) return;
    // Has to be the first option, because OnSelectPredefinedMessage takes index 0 to mean that
    // nothing is selected.
    predefinedMsgsDropdown->AddOptions({"..."}); // shown while no phrase is selected
    predefinedMsgsDropdown->AddOptions(phrases);
}

void ChatScreen::Hide() {
    // Keep only the latest messages of a long chat. Older ones are loaded again when the player scrolls to them.
    constexpr size_t maxKeptMessages = 100;
    const auto openChat = cachedChatInfo.find(friend_UserId);
    if (openChat != cachedChatInfo.end() && openChat->second.chatInfo.size() > maxKeptMessages) {
        CachedChat& chat = openChat->second;
        chat.chatInfo.resize(maxKeptMessages);
        // startIndex counts only messages from the server's pages, not live ones, so it can be
        // smaller than the number kept. With 20 from a page and 90 live ones it stays 20. The next
        // page then overlaps the kept messages, and AddMessage drops the duplicates.
        chat.startIndex = std::min(chat.startIndex, int(maxKeptMessages));
        chat.loadMore = true;
    }
    friend_UserId = -1;
    // The reply to a pending request no longer hides the cover once its chat is closed, so it is
    // hidden here.
    pageCover.Hide();
    object.SetActive(false);
}

void ChatScreen::Clear() { cachedChatInfo.clear(); }

// Messages may have been missed while the connection was down. Other chats are dropped and fetched
// afresh when they are opened, while the open one is kept and brought up to date.
void ChatScreen::ReloadAfterReconnect() {
    if (!object.IsActive()) {
        Clear();
        return;
    }
    std::erase_if(cachedChatInfo, [this](const auto& cachedChat) { return cachedChat.first != friend_UserId; });
    if (cachedChatInfo[friend_UserId].fetchedFromServer) FetchMissedMessages();
    else FetchPage(LoadingCover::Hidden); // the player hasn't requested anything, so don't block the screen
}

void ChatScreen::FetchMissedMessages() {
    const auto onPage = WhileAlive(this, [this, userId = friend_UserId](const Friends_ListData<ChatMessageDetails>& page) {
        if (friend_UserId != userId) return;
        CachedChat& chat = cachedChatInfo[userId];
        const size_t previousCount = chat.chatInfo.size();
        for (const ChatMessageDetails& message : page.data) AddMessage(chat, message);

        // If the whole page is new, more messages may be missing before it. Then remove all older messages, so that the chat has no gap. They are
        // loaded again when the player scrolls to them.
        const bool isWholePageNew = chat.chatInfo.size() == previousCount + page.data.size();
        // With 40 cached messages and a page of 20, a total of 60 means that the page doesn't
        // touch the older ones. A total of 59 means that one message was known already, so the
        // page joins up with them.
        const bool hasGap = page.load_more == 1 && isWholePageNew;
        if (hasGap) {
            chat.chatInfo.resize(page.data.size());
            chat.startIndex = int(page.data.size());
            chat.loadMore = true;
        }
        ShowMessages();
    });
    // Index 0 requests the latest page. No failure handler is passed, so the chat stays as it is
    // if this fails.
    MySocketManager::instance->GetFriendsList<ChatMessageDetails>("chat", onPage, {}, {friend_UserId, 0});
}

void ChatScreen::ShowOrFetchMessages() {
    // The lookup creates an empty entry for a new chat. From then on, OnReceiveMessageFromFriend
    // stores live messages in it, even before the first page arrives.
    if (cachedChatInfo[friend_UserId].fetchedFromServer) ShowMessages();
    else FetchPage();
}

void ChatScreen::ShowMessages() {
    const CachedChat& chat = cachedChatInfo[friend_UserId];
    chatBoxSB->Loadtext(chat.chatInfo);
    // ChatBoxSB turns its listener off when it requests older messages. It is turned on again here
    // once they are shown, but only if the server has more.
    chatBoxSB->ToggleScrollListener(chat.loadMore);
}

// ---- receiving messages ----

// The server can send the same message twice, because each new message moves the older ones to a later position in its list.
void ChatScreen::AddMessage(CachedChat& chat, const ChatMessageDetails& message) {
    const auto isNewer = [](const ChatMessageDetails& cachedMessage, int64_t time) { return cachedMessage.t > time; };
    // Finds the first message that isn't newer. With the times 90, 70, 70, 50 and a new message of
    // 70, this is index 1. The loop then compares both messages of 70, and a different text is
    // inserted before them.
    const auto position = std::lower_bound(chat.chatInfo.begin(), chat.chatInfo.end(), message.t, isNewer);
    for (auto cachedMessage = position; cachedMessage != chat.chatInfo.end() && cachedMessage->t == message.t; ++cachedMessage)
        if (IsSameMessage(*cachedMessage, message)) return;
    chat.chatInfo.insert(position, message);
}

void ChatScreen::GetNewLoadedChatData() { FetchPage(); }

void ChatScreen::FetchPage(LoadingCover loadingCover) {
    const int userId = friend_UserId;
    const int startIndex = cachedChatInfo[userId].startIndex;
    if (loadingCover == LoadingCover::Shown) pageCover.Show();
    const auto onPage = WhileAlive(this, [this, userId, startIndex](const Friends_ListData<ChatMessageDetails>& page) {
        // Comes before the check for outdated replies, so that a discarded reply doesn't leave the
        // cover on the screen.
        if (friend_UserId == userId) pageCover.Hide();
        CachedChat& chat = cachedChatInfo[userId];
        // If a page was requested at 250 and the chat was then cut to 100 messages, adding the
        // page would leave a gap from 100 to 250. If the same page was requested twice, the first
        // reply moves startIndex and the second is dropped.
        const bool isOutdated = chat.startIndex != startIndex; // the cached chat has changed since the request
        if (isOutdated) return;
        for (const ChatMessageDetails& message : page.data) AddMessage(chat, message);
        // Counts the whole page, including duplicates that AddMessage skipped, because the index
        // is a position in the server's list.
        chat.startIndex += int(page.data.size());
        chat.loadMore = page.load_more == 1;
        // Set for an empty page, too, so that a chat without messages isn't requested each time it
        // is opened.
        chat.fetchedFromServer = true;
        if (friend_UserId == userId) ShowMessages();
    });
    const Action retry = [this, userId] {
        if (friend_UserId == userId) FetchPage();
    };
    const auto onFailure = WhileAlive(this, [this, userId, retry] {
        if (friend_UserId == userId) pageCover.Hide();
        OfferRetryIfOpen(userId, retry);
    });
    MySocketManager::instance->GetFriendsList<ChatMessageDetails>("chat", onPage, onFailure, {userId, startIndex});
}

void ChatScreen::OfferRetryIfOpen(int userId, Action retry) {
    if (friend_UserId == userId) OfferToRetry(this, FindScreen<Screen_Base>(ScreenName::FriendsScreen), std::move(retry));
}

void ChatScreen::OnReceiveMessageFromFriend(int userId, const ChatMessageDetails& message) {
    const auto cachedChat = cachedChatInfo.find(userId);
    if (cachedChat == cachedChatInfo.end()) return; // the first page from the server will contain the message
    AddMessage(cachedChat->second, message);
    // Before the first page has arrived, the message is only stored. The page's reply then shows
    // both.
    if (friend_UserId == userId && cachedChat->second.fetchedFromServer) ShowMessages();
}

// Appends the cached chat to `chat` as the friend sees it, with the two sides swapped. If nothing
// is cached, `chat` stays unchanged.
void ChatScreen::GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const {
    const auto cachedChat = cachedChatInfo.find(userId);
    if (cachedChat == cachedChatInfo.end()) return;
    chat.load_more = cachedChat->second.loadMore ? 1 : 0;
    chat.end_index = cachedChat->second.startIndex;
    for (const ChatMessageDetails& message : cachedChat->second.chatInfo) {
        const int isFromFriend = 1 - message.mine;
        chat.data.push_back({.m = message.m, .t = message.t, .mine = isFromFriend});
    }
}

// ---- sending messages ----

void ChatScreen::OnClick_SendMessageButton() {
    const std::string text = msgInputField->Text();
    // The time is taken before sending, so that a retry can tell this message from an earlier one
    // with the same text.
    if (!text.empty()) Send(friend_UserId, text, LatestMessageTime());
}

void ChatScreen::OnSelectPredefinedMessage() {
    constexpr int nothingSelected = 0; // the option "..."
    if (predefinedMsgsDropdown->Value() <= nothingSelected) return;
    // The phrase takes the same path as typed text, so OnSent removes it from the field again.
    msgInputField->SetText(predefinedMsgsDropdown->ChosenText());
    OnClick_SendMessageButton();
    predefinedMsgsDropdown->SetValue(nothingSelected);
}

int64_t ChatScreen::LatestMessageTime() const {
    const auto chat = cachedChatInfo.find(friend_UserId);
    // The latest time isn't known yet. With the maximum, no message counts as newer, so a retry
    // sends the text again instead of mistaking an old message for it.
    if (chat == cachedChatInfo.end() || !chat->second.fetchedFromServer) return std::numeric_limits<int64_t>::max();
    return chat->second.chatInfo.empty() ? 0 : chat->second.chatInfo.front().t;
}

void ChatScreen::Send(int userId, const std::string& text, int64_t previousTime) {
    ScreensManager::instance->ShowLoading(true);
    const auto onReply = WhileAlive(this, [this, userId, text](bool, const int64_t& time) {
        // The reply is the time the server gave the message, and 0 or less means that it was
        // refused. The message is cached with this time, so that AddMessage recognises it when a
        // page contains it.
        const bool isAccepted = time > 0;
        if (isAccepted) OnSent(userId, {text, time, 1});
        else OnRefused(userId);
    });
    // Goes through SendAgainIfLost instead of Send, because a failure doesn't tell whether the
    // message arrived. previousTime is passed on unchanged, so it still dates from before the
    // first attempt.
    const Action retry = [this, userId, text, previousTime] { SendAgainIfLost(userId, text, previousTime); };
    const auto onFailure = WhileAlive(this, [this, userId, retry] {
        ScreensManager::instance->HideLoading();
        OfferRetryIfOpen(userId, retry);
    });
    constexpr uint8_t noRetry = 0;
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<int64_t>("send_msg", onReply, onFailure, noRetry, {userId, text});
}

// The message may have arrived, and only the server's reply was lost. Looks for the message in the chat first, so that the friend doesn't get
// it twice.
void ChatScreen::SendAgainIfLost(int userId, const std::string& text, int64_t previousTime) {
    ScreensManager::instance->ShowLoading(true);
    const auto onLatestMessages = WhileAlive(this, [this, userId, text, previousTime](const Friends_ListData<ChatMessageDetails>& page) {
        // If previousTime is 500 and the page has the same text at 300 and at 620, only the one at
        // 620 is the lost message.
        const auto isSentMessage = [&](const ChatMessageDetails& message) { return message.mine == 1 && message.m == text && message.t > previousTime; };
        const auto sentMessage = std::ranges::find_if(page.data, isSentMessage);
        if (sentMessage == page.data.end()) Send(userId, text, previousTime);
        else OnSent(userId, *sentMessage);
    });
    // If the search itself fails, the retry searches again. Nothing is sent until the server has
    // shown that the message is missing.
    const Action retry = [this, userId, text, previousTime] { SendAgainIfLost(userId, text, previousTime); };
    const auto onFailure = WhileAlive(this, [this, userId, retry] {
        ScreensManager::instance->HideLoading();
        OfferRetryIfOpen(userId, retry);
    });
    MySocketManager::instance->GetFriendsList<ChatMessageDetails>("chat", onLatestMessages, onFailure, {userId, 0});
}

void ChatScreen::OnSent(int userId, const ChatMessageDetails& message) {
    ScreensManager::instance->HideLoading();
    // Stored even if the player has left the chat in the meantime. Only the steps after the next
    // line need it to be open.
    AddMessage(cachedChatInfo[userId], message);
    if (friend_UserId != userId) return;
    // The player may have typed more text after the sent message. Remove only the sent message.
    const std::string text = msgInputField->Text();
    // If "hi" was sent and the field now contains "hi there", " there" remains. If the player has
    // changed the beginning, the text is left alone.
    if (text.starts_with(message.m)) msgInputField->SetText(text.substr(message.m.size()));
    ShowMessages();
    // Loadtext keeps the position of a player who is reading older messages, so this scrolls down
    // to the message just sent.
    chatBoxSB->SendMessage();
}

// The server only refuses a message if the two players are no longer friends.
void ChatScreen::OnRefused(int userId) {
    ScreensManager::instance->HideLoading();
    if (friend_UserId != userId) return;
    // Built before the chat is closed, while the label still shows this friend's name.
    const std::string text = playerNameText->Text() + " is no longer your friend. Your message was not sent.";
    // Otherwise the refused text would be kept as a draft for this friend.
    msgInputField->SetText("");
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->OnClickChatCloseButton();
    PopupManager::instance->ShowPopup(text, "ALERT", "OK");
}

} // namespace zento
