#include "game/social/ChatBoxSB.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "game/social/ChatScreen.h"

#include <ctime>

namespace zento {

static const RegisterComponent<ChatBoxSB> chatBox("ChatBoxSB");

void ChatBoxSB::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("chatTxt", chatTxt)("scrollRect", scrollRect)("charPerLine", charPerLine)("chatScreen", chatScreen);
}

// ---- a single message ----

// Returns the rectangle around the marked text, relative to the label's pivot.
static Rect MarkedArea(const Label& label) {
    const std::vector<TextLayout::Mark>& marks = label.ShownLayout().marks;
    const Vector2 origin = label.TextOrigin();
    Vector2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const auto& [area, colour] : marks) {
        low = {std::min(low.x, area.x), std::min(low.y, area.y)};
        high = {std::max(high.x, area.x + area.width), std::max(high.y, area.y + area.height)};
    }
    return {origin.x + low.x, origin.y + low.y, high.x - low.x, high.y - low.y};
}

static std::string TimeOfDayText(int64_t milliseconds) {
    const std::time_t seconds = milliseconds / 1000;
    std::tm localTime{};
    ::localtime_r(&seconds, &localTime);
    const char* format = localTime.tm_hour < 12 ? "%I:%M am" : "%I:%M pm";
    char text[16];
    std::strftime(text, sizeof text, format, &localTime);
    return text;
}

std::string ChatBoxSB::HighlightChatText(const std::string& text, const std::string& time, bool isMine, int fillers) const {
    const std::string side = isMine ? "right" : "left";
    const std::string otherSide = isMine ? "left" : "right";
    // The mark is invisible. MakeBubble reads its size and puts the coloured background there.
    const std::string mark = "<mark=#00000000 padding='22,22,5,5'>";
    const std::string timeLine = "<size=18><align=" + side + ">" + time + "<line-height=1.3em></size>";
    const bool fitsInOneLine = int(DecodeUtf8(text).size()) <= charPerLine;
    if (fitsInOneLine)
        return "\n" + mark + "<align=" + side + "><line-height=1.1em>" + LiteralText(text) + "</align></mark><line-height=0.5em><br>\n" + timeLine;

    // Every line is stretched to the full width. The invisible letters fill the last line, so that its words aren't spread far apart.
    std::string filler;
    for (int i = 0; i < fillers; ++i) filler += " a";
    return "\n<align=flush><margin-" + otherSide + "=5em>" + mark + "<line-height=1.1em>" + LiteralText(text) + "<color=#FF000000>" + filler +
           "</color></mark></margin></align><line-height=0.5em><br>\n" + timeLine;
}

float ChatBoxSB::SetMessageText(Label& label, const ChatMessageDetails& message, int fillers) const {
    label.SetText(HighlightChatText(message.m, TimeOfDayText(message.t), message.mine == 1, fillers));
    return label.PreferredHeight(label.GetUiRect().Width());
}

// Returns how many invisible letters fit into the last line. Letters differ in width, so this has to be tried out.
int ChatBoxSB::CountFittingFillers(Label& label, const ChatMessageDetails& message) const {
    const float heightWithoutFillers = SetMessageText(label, message, 0);
    int fittingFillers = 0;
    int tooManyFillers = charPerLine;
    while (tooManyFillers - fittingFillers > 1) {
        const int triedFillers = (fittingFillers + tooManyFillers) / 2;
        const bool addsLine = SetMessageText(label, message, triedFillers) > heightWithoutFillers;
        if (addsLine) tooManyFillers = triedFillers;
        else fittingFillers = triedFillers;
    }
    return fittingFillers;
}

ChatBoxSB::Bubble ChatBoxSB::MakeBubble(const ChatMessageDetails& message) const {
    SceneObject& bubble = World::Copy(*chatTxt->object.Parent(), &scrollRect->Content()->object);
    bubble.SetActive(true);

    auto& label = *bubble.Find("Text")->Get<Label>();
    const bool hasSeveralLines = int(DecodeUtf8(message.m).size()) > charPerLine;
    const int fillers = hasSeveralLines ? CountFittingFillers(label, message) : 0;
    const float height = SetMessageText(label, message, fillers);
    UiRect* rect = UiRect::On(bubble);
    rect->SetHeight(height);

    constexpr Colour ownColour{229 / 255.0f, 173 / 255.0f, 15 / 255.0f, 0.4f};
    constexpr Colour friendColour{11 / 255.0f, 227 / 255.0f, 241 / 255.0f, 0.3f};
    auto& background = *bubble.Find("Ground")->Get<Picture>();
    const Rect area = MarkedArea(label);
    background.SetColour(message.mine == 1 ? ownColour : friendColour);
    background.GetUiRect().SetSize({area.width, area.height});
    background.transform.SetLocalPosition(label.transform.LocalPosition() + Vector3{area.x, area.y, 0});
    return {message, rect};
}

// ---- the list of messages ----

void ChatBoxSB::Loadtext(const std::vector<ChatMessageDetails>& chat) {
    constexpr float maxScrollAtNewest = 40; // units; a player who has scrolled further is reading older messages
    UiRect& content = *scrollRect->Content();
    const bool isAtNewest = bubbles.empty() || -content.AnchoredPosition().y < maxScrollAtNewest;

    const float heightAddedBelow = UpdateBubbles(chat);
    ArrangeBubbles();
    if (isAtNewest) {
        SendMessage();
        return;
    }
    // New messages move the older ones up. Scroll by the same distance, so that the player can go on reading.
    content.SetAnchoredPosition(content.AnchoredPosition() - Vector2{0, heightAddedBelow});
    ShowBubblesInView();
}

float ChatBoxSB::UpdateBubbles(const std::vector<ChatMessageDetails>& chat) {
    const auto hasBubbleAt = [this](size_t index, const ChatMessageDetails& message) {
        if (index >= bubbles.size()) return false;
        const ChatMessageDetails& shownMessage = bubbles[index].message;
        return shownMessage.t == message.t && shownMessage.mine == message.mine && shownMessage.m == message.m;
    };
    float heightAddedBelow = 0;
    bool isBelowExistingBubbles = true;
    for (size_t index = 0; index < chat.size(); ++index) {
        if (hasBubbleAt(index, chat[index])) {
            isBelowExistingBubbles = false;
            continue;
        }
        bubbles.insert(bubbles.begin() + std::ptrdiff_t(index), MakeBubble(chat[index]));
        if (isBelowExistingBubbles) heightAddedBelow += bubbles[index].rect->Height();
    }

    // Bubbles of messages that are no longer in the chat have moved to the end.
    for (size_t index = chat.size(); index < bubbles.size(); ++index) World::Destroy(&bubbles[index].rect->object);
    bubbles.resize(chat.size());
    return heightAddedBelow;
}

void ChatBoxSB::ArrangeBubbles() {
    float height = 0;
    for (Bubble& bubble : bubbles) {
        // `bottom` is 0 in a new bubble, so the lowest bubble always has to be placed.
        const bool mustMove = bubble.bottom != height || height == 0;
        bubble.bottom = height;
        if (mustMove) bubble.rect->SetAnchoredPosition({0, height});
        height += bubble.rect->Height();
    }
    scrollRect->Content()->SetHeight(height);
}

void ChatBoxSB::ShowBubblesInView() {
    constexpr float margin = 200; // units; bubbles this close to the view are active, too, because they may scroll into view in the next frame
    const float viewBottom = -scrollRect->Content()->AnchoredPosition().y - margin;
    const float viewTop = viewBottom + scrollRect->Viewport()->Height() + 2 * margin;
    for (const Bubble& bubble : bubbles) {
        const float bubbleTop = bubble.bottom + bubble.rect->Height();
        bubble.rect->object.SetActive(bubble.bottom < viewTop && bubbleTop > viewBottom);
    }
}

void ChatBoxSB::SendMessage() {
    scrollRect->StopMoving();
    scrollRect->Content()->SetAnchoredPosition({});
    ShowBubblesInView();
}

void ChatBoxSB::OnScroll(Vector2 position) {
    ShowBubblesInView();
    constexpr float nearOldest = 0.95f; // the scroll position is 1 at the oldest message
    if (!canRequestOlder || position.y <= nearOldest) return;
    canRequestOlder = false;
    chatScreen->GetNewLoadedChatData();
}

void ChatBoxSB::Activated() { scrollRect->changed.Add(this, &ChatBoxSB::OnScroll); }

void ChatBoxSB::Deactivated() {
    scrollRect->changed.Remove(this);
    for (const Bubble& bubble : bubbles)
        if (bubble.rect) World::Destroy(&bubble.rect->object);
    bubbles.clear();
}

} // namespace zento
