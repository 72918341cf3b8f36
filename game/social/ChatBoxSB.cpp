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

// ---- a message ----

// What the marks of a text lie behind, seen from its pivot.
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

static std::string TimeText(int64_t milliseconds) {
    const std::time_t time = milliseconds / 1000;
    std::tm local{};
    ::localtime_r(&time, &local);
    char text[16];
    std::strftime(text, sizeof text, local.tm_hour < 12 ? "%I:%M am" : "%I:%M pm", &local);
    return text;
}

std::string ChatBoxSB::HighlightChatText(const std::string& text, const std::string& time, bool isMine, int fillers) const {
    const std::string side = isMine ? "right" : "left", otherSide = isMine ? "left" : "right";
    // The mark only says where the bubble is; its colour is that of a picture with round corners.
    const std::string mark = "<mark=#00000000 padding='22,22,5,5'>", timeLine = "<size=18><align=" + side + ">" + time + "<line-height=1.3em></size>";
    if (int(DecodeUtf8(text).size()) <= charPerLine)
        return "\n" + mark + "<align=" + side + "><line-height=1.1em>" + LiteralText(text) + "</align></mark><line-height=0.5em><br>\n" + timeLine;

    // Invisible letters fill the last line, whose words would be torn apart.
    std::string filler;
    for (int i = 0; i < fillers; ++i) filler += " a";
    return "\n<align=flush><margin-" + otherSide + "=5em>" + mark + "<line-height=1.1em>" + LiteralText(text) + "<color=#FF000000>" + filler +
           "</color></mark></margin></align><line-height=0.5em><br>\n" + timeLine;
}

ChatBoxSB::Bubble ChatBoxSB::MakeBubble(const ChatMessageDetails& message) const {
    constexpr Colour mine{229 / 255.0f, 173 / 255.0f, 15 / 255.0f, 0.4f}, theirs{11 / 255.0f, 227 / 255.0f, 241 / 255.0f, 0.3f};
    SceneObject& made = World::Copy(*chatTxt->object.Parent(), &scrollRect->Content()->object);
    made.SetActive(true);
    auto& label = *made.Find("Text")->Get<Label>();
    const auto heightWith = [&](int fillers) {
        label.SetText(HighlightChatText(message.m, TimeText(message.t), message.mine == 1, fillers));
        return label.PreferredHeight(label.GetUiRect().Width());
    };
    // As many as the last line has room for: letters are of any width.
    const float height = heightWith(0);
    int fillers = 0;
    if (int(DecodeUtf8(message.m).size()) > charPerLine) {
        for (int tooMany = charPerLine; tooMany - fillers > 1;) {
            const int tried = (fillers + tooMany) / 2;
            (heightWith(tried) > height ? tooMany : fillers) = tried;
        }
        heightWith(fillers);
    }
    UiRect* rect = UiRect::On(made);
    rect->SetHeight(height);

    auto& ground = *made.Find("Ground")->Get<Picture>();
    const Rect area = MarkedArea(label);
    ground.SetColour(message.mine == 1 ? mine : theirs);
    ground.GetUiRect().SetSize({area.width, area.height});
    ground.transform.SetLocalPosition(label.transform.LocalPosition() + Vector3{area.x, area.y, 0});
    return {message, rect};
}

// ---- the conversation ----

void ChatBoxSB::Loadtext(const std::vector<ChatMessageDetails>& chat) {
    const auto isShownAt = [&](size_t place, const ChatMessageDetails& message) {
        if (place >= bubbles.size()) return false;
        const ChatMessageDetails& shown = bubbles[place].message;
        return shown.t == message.t && shown.mine == message.mine && shown.m == message.m;
    };
    constexpr float restsBelow = 40; // units; whoever has scrolled further reads older messages
    UiRect& content = *scrollRect->Content();
    const bool rests = bubbles.empty() || -content.AnchoredPosition().y < restsBelow;
    float cameBelow = 0;
    bool isBelow = true;
    for (size_t place = 0; place < chat.size(); ++place) {
        if (isShownAt(place, chat[place])) isBelow = false;
        else {
            bubbles.insert(bubbles.begin() + std::ptrdiff_t(place), MakeBubble(chat[place]));
            if (isBelow) cameBelow += bubbles[place].rect->Height();
        }
    }
    for (size_t place = chat.size(); place < bubbles.size(); ++place) World::Destroy(&bubbles[place].rect->object);
    bubbles.resize(chat.size());
    Arrange();
    if (rests) return SendMessage();
    content.SetAnchoredPosition(content.AnchoredPosition() - Vector2{0, cameBelow});
    ShowWhatIsInView();
}

void ChatBoxSB::Arrange() {
    float height = 0;
    for (Bubble& bubble : bubbles) {
        if (std::exchange(bubble.below, height) != height || height == 0) bubble.rect->SetAnchoredPosition({0, height});
        height += bubble.rect->Height();
    }
    scrollRect->Content()->SetHeight(height);
}

void ChatBoxSB::ShowWhatIsInView() {
    constexpr float margin = 200; // units, for the next frames
    const float from = -scrollRect->Content()->AnchoredPosition().y - margin, to = from + scrollRect->Viewport()->Height() + 2 * margin;
    for (const Bubble& bubble : bubbles) bubble.rect->object.SetActive(bubble.below < to && bubble.below + bubble.rect->Height() > from);
}

void ChatBoxSB::SendMessage() {
    scrollRect->StopMoving();
    scrollRect->Content()->SetAnchoredPosition({});
    ShowWhatIsInView();
}

void ChatBoxSB::OnScroll(Vector2 position) {
    ShowWhatIsInView();
    constexpr float nearTheTop = 0.95f;
    if (position.y > nearTheTop && std::exchange(asksForOlder, false)) chatScreen->GetNewLoadedChatData();
}

void ChatBoxSB::Activated() { scrollRect->changed.Add(this, &ChatBoxSB::OnScroll); }

void ChatBoxSB::Deactivated() {
    scrollRect->changed.Remove(this);
    for (const Bubble& bubble : bubbles)
        if (bubble.rect) World::Destroy(&bubble.rect->object);
    bubbles.clear();
}

} // namespace zento
