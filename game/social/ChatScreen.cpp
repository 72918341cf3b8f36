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

static bool IsSame(const ChatMessageDetails& a, const ChatMessageDetails& b) { return a.t == b.t && a.mine == b.mine && a.m == b.m; }

void ChatScreen::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("msgInputField", msgInputField)("playerNameText", playerNameText)("active_statusImage", active_statusImage);
    fields("active_StatusText", active_StatusText)("customMsgButtonObj", customMsgButtonObj);
    fields("predefinedMsgsDropdown", predefinedMsgsDropdown)("chatBoxSB", chatBoxSB);
    fields.Operation("OnClick_SendMessageButton", &ChatScreen::OnClick_SendMessageButton, this);
    fields.Operation("OnSelectPredefinedMessage", &ChatScreen::OnSelectPredefinedMessage, this);
}

void ChatScreen::Created() {
    FriendsScreen::RemoveSpaces(*msgInputField);
    msgInputField->changed.Add(this, [this](const std::string&) { OfferPhrases(); });
}

// ---- opening and closing ----

void ChatScreen::Show(const FriendInfo& info) {
    Hide();
    friend_UserId = info.user_id;
    if (std::exchange(draftFor, friend_UserId) != friend_UserId) msgInputField->SetText("");
    OfferPhrases();
    constexpr Colour green{0, 1, 0, 1}, grey{0.5f, 0.5f, 0.5f, 1};
    active_statusImage->SetColour(info.active_status != 0 ? green : grey);
    active_StatusText->SetText(info.active_status != 0 ? "   Online" : "   Offline");
    playerNameText->SetText(LiteralText(info.name));
    object.SetActive(true);
}

// In the place of the button that sends what the player has written.
void ChatScreen::OfferPhrases() {
    const std::vector<std::string>& phrases = GameDataManager::instance->chatMessages;
    const bool offers = !phrases.empty() && msgInputField->Text().empty();
    customMsgButtonObj->SetActive(!offers);
    predefinedMsgsDropdown->object.SetActive(offers);
    if (phrases.empty() || !predefinedMsgsDropdown->Options().empty()) return;
    predefinedMsgsDropdown->AddOptions({"..."});
    predefinedMsgsDropdown->AddOptions(phrases);
}

void ChatScreen::Hide() {
    // Who comes back begins with the latest messages, and scrolls for the others again.
    constexpr size_t kept = 100;
    const auto open = cachedChatInfo.find(friend_UserId);
    if (open != cachedChatInfo.end() && open->second.chatInfo.size() > kept) {
        open->second.chatInfo.resize(kept);
        open->second.startIndex = std::min(open->second.startIndex, int(kept));
        open->second.loadMore = true;
    }
    friend_UserId = -1;
    pageCover.Hide();
    object.SetActive(false);
}

void ChatScreen::Clear() { cachedChatInfo.clear(); }

void ChatScreen::Reload() {
    if (!object.IsActive()) return Clear();
    std::erase_if(cachedChatInfo, [this](const auto& kept) { return kept.first != friend_UserId; });
    constexpr bool hasCover = false; // nobody has asked for it
    if (cachedChatInfo[friend_UserId].fetchedFromServer) CatchUp();
    else FetchPage(hasCover);
}

void ChatScreen::CatchUp() {
    const auto onPage = WhileAlive(this, [this, userId = friend_UserId](const Friends_ListData<ChatMessageDetails>& page) {
        if (friend_UserId != userId) return;
        CachedChat& chat = cachedChatInfo[userId];
        const size_t before = chat.chatInfo.size();
        for (const ChatMessageDetails& message : page.data) Keep(chat, message);
        const bool hasGap = page.load_more == 1 && chat.chatInfo.size() == before + page.data.size(); // more have come than a page holds
        if (hasGap) {
            chat.chatInfo.resize(page.data.size());
            chat.startIndex = int(page.data.size());
            chat.loadMore = true;
        }
        Draw();
    });
    MySocketManager::instance->GetFriendsList<ChatMessageDetails>("chat", onPage, {}, {friend_UserId, 0});
}

void ChatScreen::Open() {
    if (cachedChatInfo[friend_UserId].fetchedFromServer) Draw();
    else FetchPage();
}

void ChatScreen::Draw() {
    const CachedChat& chat = cachedChatInfo[friend_UserId];
    chatBoxSB->Loadtext(chat.chatInfo);
    chatBoxSB->ToggleScrollListener(chat.loadMore);
}

// ---- what came ----

// The same message can come twice: the pages shift with each new one.
bool ChatScreen::Keep(CachedChat& chat, const ChatMessageDetails& message) {
    const auto isNewer = [](const ChatMessageDetails& one, int64_t time) { return one.t > time; };
    auto place = std::lower_bound(chat.chatInfo.begin(), chat.chatInfo.end(), message.t, isNewer);
    for (auto one = place; one != chat.chatInfo.end() && one->t == message.t; ++one)
        if (IsSame(*one, message)) return false;
    chat.chatInfo.insert(place, message);
    return true;
}

void ChatScreen::GetNewLoadedChatData() { FetchPage(); }

void ChatScreen::FetchPage(bool hasCover) {
    const int userId = friend_UserId, start = cachedChatInfo[userId].startIndex;
    if (hasCover) pageCover.Show();
    const auto onPage = WhileAlive(this, [this, userId, start](const Friends_ListData<ChatMessageDetails>& page) {
        if (friend_UserId == userId) pageCover.Hide();
        CachedChat& chat = cachedChatInfo[userId];
        if (chat.startIndex != start) return; // it was forgotten meanwhile
        for (const ChatMessageDetails& message : page.data) Keep(chat, message);
        chat.startIndex += int(page.data.size());
        chat.loadMore = page.load_more == 1;
        chat.fetchedFromServer = true;
        if (friend_UserId == userId) Draw();
    });
    const auto onFailure = WhileAlive(this, [this, userId] {
        if (friend_UserId == userId) pageCover.Hide();
        OfferToAskAgain(userId, [this, userId] {
            if (friend_UserId == userId) FetchPage();
        });
    });
    MySocketManager::instance->GetFriendsList<ChatMessageDetails>("chat", onPage, onFailure, {userId, start});
}

void ChatScreen::OfferToAskAgain(int userId, Action retry) {
    if (friend_UserId == userId) OfferToRetry(this, FindScreen<Screen_Base>(ScreenName::FriendsScreen), std::move(retry));
}

void ChatScreen::OnReceiveMessageFromFriend(int userId, const ChatMessageDetails& message) {
    const auto chat = cachedChatInfo.find(userId);
    if (chat == cachedChatInfo.end()) return; // it comes with the first page
    Keep(chat->second, message);
    if (friend_UserId == userId && chat->second.fetchedFromServer) Draw();
}

void ChatScreen::GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const {
    const auto known = cachedChatInfo.find(userId);
    if (known == cachedChatInfo.end()) return;
    chat.load_more = known->second.loadMore ? 1 : 0;
    chat.end_index = known->second.startIndex;
    for (const auto& [m, t, mine] : known->second.chatInfo) chat.data.push_back({m, t, 1 - mine});
}

// ---- sending ----

void ChatScreen::OnClick_SendMessageButton() {
    if (const std::string text = msgInputField->Text(); !text.empty()) Send(friend_UserId, text, LatestTime());
}

void ChatScreen::OnSelectPredefinedMessage() {
    if (predefinedMsgsDropdown->Value() <= 0) return;
    msgInputField->SetText(predefinedMsgsDropdown->ChosenText());
    OnClick_SendMessageButton();
    predefinedMsgsDropdown->SetValue(0);
}

int64_t ChatScreen::LatestTime() const {
    const auto chat = cachedChatInfo.find(friend_UserId);
    if (chat == cachedChatInfo.end() || !chat->second.fetchedFromServer) return std::numeric_limits<int64_t>::max();
    return chat->second.chatInfo.empty() ? 0 : chat->second.chatInfo.front().t;
}

void ChatScreen::Send(int userId, const std::string& text, int64_t since) {
    ScreensManager::instance->ShowLoading(true);
    const auto onSent = WhileAlive(this, [this, userId, text](bool, const int64_t& time) {
        if (time > 0) OnSent(userId, {text, time, 1});
        else OnRefused(userId);
    });
    const auto onFailure = WhileAlive(this, [this, userId, text, since] {
        ScreensManager::instance->HideLoading();
        OfferToAskAgain(userId, [this, userId, text, since] { SendUnlessItArrived(userId, text, since); });
    });
    constexpr uint8_t noRetry = 0;
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<int64_t>("send_msg", onSent, onFailure, noRetry, {userId, text});
}

// Perhaps only the answer was lost. The friend must not read it twice.
void ChatScreen::SendUnlessItArrived(int userId, const std::string& text, int64_t since) {
    ScreensManager::instance->ShowLoading(true);
    const auto onLatest = WhileAlive(this, [this, userId, text, since](const Friends_ListData<ChatMessageDetails>& page) {
        const auto isIt = [&](const ChatMessageDetails& message) { return message.mine == 1 && message.m == text && message.t > since; };
        const auto arrived = std::ranges::find_if(page.data, isIt);
        if (arrived == page.data.end()) Send(userId, text, since);
        else OnSent(userId, *arrived);
    });
    const auto onFailure = WhileAlive(this, [this, userId, text, since] {
        ScreensManager::instance->HideLoading();
        OfferToAskAgain(userId, [this, userId, text, since] { SendUnlessItArrived(userId, text, since); });
    });
    MySocketManager::instance->GetFriendsList<ChatMessageDetails>("chat", onLatest, onFailure, {userId, 0});
}

void ChatScreen::OnSent(int userId, const ChatMessageDetails& message) {
    ScreensManager::instance->HideLoading();
    Keep(cachedChatInfo[userId], message);
    if (friend_UserId != userId) return;
    // The next message may follow in the field already.
    if (const std::string text = msgInputField->Text(); text.starts_with(message.m)) msgInputField->SetText(text.substr(message.m.size()));
    Draw();
    chatBoxSB->SendMessage();
}

// Only friends write to each other, and this one has ended that.
void ChatScreen::OnRefused(int userId) {
    ScreensManager::instance->HideLoading();
    if (friend_UserId != userId) return;
    const std::string text = playerNameText->Text() + " is no longer your friend. Your message was not sent.";
    msgInputField->SetText("");
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->OnClickChatCloseButton();
    PopupManager::instance->ShowPopup(text, "ALERT", "OK");
}

} // namespace zento
