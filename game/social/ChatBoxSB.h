#pragma once
#include "game/Game.h"
#include "game/multiplayer/FriendRecords.h"

namespace zento {

class ChatScreen;

// Draws a conversation. Each message is an object of its own, which is active only in view: so long ones scroll as well as
// short ones.
class ChatBoxSB : public Component {
public:
    void Loadtext(const std::vector<ChatMessageDetails>& chat); // the newest first
    std::string HighlightChatText(const std::string& text, const std::string& time, bool isMine, int fillers) const;
    void ToggleScrollListener(bool isOn) { asksForOlder = isOn; } // at the upper end
    void SendMessage();                                           // to the newest one

    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    struct Bubble {
        ChatMessageDetails message;
        Ref<UiRect> rect;
        float below = 0; // the height of all newer ones
    };
    Bubble MakeBubble(const ChatMessageDetails& message) const;
    void Arrange();
    void ShowWhatIsInView();
    void OnScroll(Vector2 position);

    Ref<Label> chatTxt; // copied for each message, with its ground
    Ref<ScrollView> scrollRect;
    int charPerLine = 38;
    Ref<ChatScreen> chatScreen;
    std::vector<Bubble> bubbles; // the newest first
    bool asksForOlder = false;
};

} // namespace zento
