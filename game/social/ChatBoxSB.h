#pragma once
#include "game/Game.h"
#include "game/multiplayer/FriendRecords.h"

namespace zento {

class ChatScreen;

// Draws a conversation: each message is a label of its own, so that a long one costs only what is in view.
class ChatBoxSB : public Component {
public:
    void Loadtext(const std::vector<ChatMessageDetails>& chat); // the newest first
    std::string HighlightChatText(const std::string& text, const std::string& time, bool isMine, int fillers) const;
    void ToggleScrollListener(bool isOn); // asks for older messages at the upper end
    void SendMessage();                   // to the newest one

    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    struct Bubble {
        ChatMessageDetails message;
        Ref<UiRect> rect;
    };
    Bubble MakeBubble(const ChatMessageDetails& message) const;
    void Arrange();
    void OnScroll(Vector2 position);

    Ref<Label> chatTxt; // copied for each message, with its ground
    Ref<ScrollView> scrollRect;
    int charPerLine = 38;
    Ref<ChatScreen> chatScreen;
    std::vector<Bubble> bubbles; // the newest first
};

} // namespace zento
