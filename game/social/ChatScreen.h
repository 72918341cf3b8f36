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

// The private chat with a friend, inside the friends screen.
class ChatScreen : public Component {
public:
    int Friend() const { return friend_UserId; } // below 0: none
    void Show(const FriendInfo& info);
    void Hide();
    bool IsWaiting() const { return pageCover.IsShown(); }
    void OnClick_SendMessageButton();
    void OnSelectPredefinedMessage();
    void OnReceiveMessageFromFriend(int userId, const ChatMessageDetails& message);
    void GetNewLoadedChatData();                                                // older messages
    void GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const; // as the friend sees it
    void Clear();                                                               // forgets all chats
    void Reload();                                                              // asks for the open one anew, and forgets the others

    void Created() override;
    void Activated() override { Open(); }
    void Describe(Fields& fields) override;

private:
    using Messages = std::vector<ChatMessageDetails>; // the newest first
    struct CachedChat {
        int startIndex = 0; // how many the server has sent
        bool loadMore = false, fetchedFromServer = false;
        Messages chatInfo;
    };
    static bool Keep(CachedChat& chat, const ChatMessageDetails& message); // false: it was there
    void OfferPhrases();
    void Open();
    void Draw();
    void FetchPage(bool hasCover = true);
    void CatchUp();                                 // with what was written while the line was lost
    void OfferToAskAgain(int userId, Action retry); // unless that chat is closed
    int64_t LatestTime() const;
    // `since`: the time of the latest message when the player sent this one.
    void Send(int userId, const std::string& text, int64_t since);
    void SendUnlessItArrived(int userId, const std::string& text, int64_t since);
    void OnSent(int userId, const ChatMessageDetails& message);
    void OnRefused(int userId);

    Ref<InputField> msgInputField;
    Ref<Label> playerNameText, active_StatusText;
    Ref<Picture> active_statusImage;
    Ref<SceneObject> customMsgButtonObj;
    Ref<DropDown> predefinedMsgsDropdown;
    Ref<ChatBoxSB> chatBoxSB;
    std::map<int, CachedChat> cachedChatInfo; // by friend
    WaitingCover pageCover;
    int friend_UserId = -1;
    int draftFor = -1; // whom the text in the input is for
};

} // namespace zento
