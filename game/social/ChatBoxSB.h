#pragma once
#include "game/Game.h"
#include "game/multiplayer/FriendRecords.h"

namespace zento {

class ChatScreen;

// Draws the messages of a chat. Each message is a separate object. Only the messages in view are active, so that long chats scroll smoothly.
class ChatBoxSB : public Component {
public:
    void Loadtext(const std::vector<ChatMessageDetails>& chat); // shows these messages, which are sorted from newest to oldest
    // Returns the text of a message and its time, with markup. A message of several lines ends with `fillers` invisible letters.
    std::string HighlightChatText(const std::string& text, const std::string& time, bool isMine, int fillers) const;
    // While this is on, scrolling to the oldest message requests older messages and turns it off again.
    void ToggleScrollListener(bool isOn) { canRequestOlder = isOn; }
    void SendMessage(); // scrolls to the newest message; doesn't send anything

    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    struct Bubble {
        ChatMessageDetails message;
        Ref<UiRect> rect;
        float bottom = 0; // distance from the lower end of the chat, in units
    };
    Bubble MakeBubble(const ChatMessageDetails& message) const;
    float SetMessageText(Label& label, const ChatMessageDetails& message, int fillers) const; // returns the height of the text
    int CountFittingFillers(Label& label, const ChatMessageDetails& message) const;
    float UpdateBubbles(const std::vector<ChatMessageDetails>& chat); // returns the height of all bubbles that were added at the lower end
    void ArrangeBubbles();
    void ShowBubblesInView(); // activates the bubbles in view and deactivates the others
    void OnScroll(Vector2 position);

    Ref<Label> chatTxt; // text of the template for a bubble; its parent object is copied for each message
    Ref<ScrollView> scrollRect;
    int charPerLine = 38;
    Ref<ChatScreen> chatScreen;
    std::vector<Bubble> bubbles; // from newest to oldest
    bool canRequestOlder = false;
};

} // namespace zento
