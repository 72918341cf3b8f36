#pragma once
#include "game/Game.h"
#include "game/multiplayer/FriendRecords.h"
#include "game/social/ConnectionBox.h"

#include <map>

namespace engine {
class DropDown;
}

namespace zento {

class ChatBoxSB;

// The private chat with a friend. It is a part of the friends screen. Caches the messages of each friend until the friends screen closes.
class ChatScreen : public Component {
public:
    int FriendId() const { return friend_UserId; } // -1 while no chat is open
    void Show(const FriendInfo& info);
    void Hide();
    bool IsWaiting() const { return pageCover.IsShown(); } // true while the player waits for messages to load
    void OnClick_SendMessageButton();
    void OnSelectPredefinedMessage();
    void OnReceiveMessageFromFriend(int userId, const ChatMessageDetails& message);
    void GetNewLoadedChatData(); // requests the next page of older messages
    // Adds the cached messages of a chat to `chat`. They are marked from the friend's point of view: `mine` is 1 if the friend wrote the message.
    void GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const;
    void Clear();                // removes all chats from the cache
    void ReloadAfterReconnect(); // updates the open chat from the server and removes all others from the cache

    void Created() override;
    void Activated() override { ShowOrFetchMessages(); }
    void Describe(Fields& fields) override;

private:
    struct CachedChat {
        int startIndex = 0;    // number of messages that the server has sent; the next page starts there
        bool loadMore = false; // true if the server has older messages
        bool fetchedFromServer = false;
        std::vector<ChatMessageDetails> chatInfo; // from newest to oldest
    };

    static void AddMessage(CachedChat& chat, const ChatMessageDetails& message); // does nothing if the chat already contains the message
    void UpdatePhrasesMenu();
    void ShowOrFetchMessages(); // shows the cached messages, or requests the first page
    void ShowMessages();
    void FetchPage(LoadingCover loadingCover = LoadingCover::Shown);
    void FetchMissedMessages();                      // requests the messages that were written while the connection was lost
    void OfferRetryIfOpen(int userId, Action retry); // does nothing if the chat with this friend has been closed
    int64_t LatestMessageTime() const;               // the maximum value if the messages haven't been loaded yet

    // `previousTime` is the time of the latest message when the player pressed the send button.
    void Send(int userId, const std::string& text, int64_t previousTime);
    void SendAgainIfLost(int userId, const std::string& text, int64_t previousTime);
    void OnSent(int userId, const ChatMessageDetails& message);
    void OnRefused(int userId);

    Ref<InputField> msgInputField;
    Ref<Label> playerNameText, active_StatusText;
    Ref<Picture> active_statusImage;
    Ref<SceneObject> customMsgButtonObj; // the send button
    Ref<DropDown> predefinedMsgsDropdown;
    Ref<ChatBoxSB> chatBoxSB;
    std::map<int, CachedChat> cachedChatInfo; // by the friend's user ID
    WaitingCover pageCover;
    int friend_UserId = -1; // -1 while no chat is open
    int draftFriendId = -1; // the friend that the text in the input field is meant for
};

} // namespace zento
