#include "engine/app/App.h"
#include "engine/object/Template.h"
#include "engine/ui/ScrollView.h"
#include "game/social/ChatBoxSB.h"

#include <benchmark/benchmark.h>

namespace zento {

constexpr float frameLength = 0.02f; // s

// A chat with many messages, as the friends screen shows it.
struct LongChat {
    std::vector<ChatMessageDetails> messages; // from newest to oldest
    SceneObject* root = nullptr;
    ChatBoxSB* chatBox = nullptr;

    explicit LongChat(int messageCount) {
        App::Start({});
        root = Template::FromJson(json, "benchmark")->Instantiate();
        chatBox = root->Get<ChatBoxSB>();
        for (int i = messageCount; i > 0; --i) AddMessage("I was faster than you in the last bend, number " + std::to_string(i), i, i % 2);
        chatBox->Loadtext(messages);
        App::Frame(frameLength);
    }
    ~LongChat() { App::Stop(); }

    // Adds a message, which must be older than the others. `mine` is 1 if the player has written it, and 0 if the friend has.
    void AddMessage(const std::string& text, int seconds, int mine) { messages.push_back({.m = text, .t = seconds * 1000, .mine = mine}); }

    static constexpr const char* json = R"({
        "name": "Chat",
        "components": [
            {"type": "Canvas", "referenceSize": [1920, 1080]},
            {"type": "ChatBoxSB", "scrollRect": "List", "chatTxt": "List/Content/Message/Text"}
        ],
        "children": [{
            "name": "List",
            "components": [{"type": "UiRect", "size": [900, 600]}, {"type": "UiMask"}, {"type": "ScrollView", "content": "Content"}],
            "children": [{
                "name": "Content",
                "components": [{"type": "UiRect", "anchorMin": [0, 0], "anchorMax": [1, 0], "pivot": [0.5, 0], "size": [0, 100]}],
                "children": [{
                    "name": "Message",
                    "active": false,
                    "components": [{"type": "UiRect", "anchor": "stretchBottom", "size": [0, 60]}],
                    "children": [
                        {"name": "Ground", "components": [{"type": "UiRect", "pivot": [0, 0]}, {"type": "Picture", "radius": 18}]},
                        {
                            "name": "Text",
                            "components": [
                                {"type": "UiRect", "anchor": "stretch", "margins": [24, 0, 24, 0]},
                                {"type": "Label", "size": 32, "isWrapped": true, "verticalAlign": "top"}
                            ]
                        }
                    ]
                }]
            }]
        }]
    })";
};

// Measures a frame in which the chat scrolls a little.
static void ScrollChat(benchmark::State& state) {
    const LongChat chat(int(state.range(0)));
    auto& scrollView = *chat.root->Find("List")->Get<ScrollView>();
    float position = 0; // 0 to 1
    for (auto _ : state) {
        position = position < 0.9f ? position + 0.001f : 0;
        scrollView.SetVerticalPosition(position);
        App::Frame(frameLength);
    }
}
BENCHMARK(ScrollChat)->Arg(50)->Arg(2000)->Unit(benchmark::kMillisecond);

// Measures how long it takes to add a page of older messages to a chat.
static void ShowOlderMessages(benchmark::State& state) {
    constexpr int messagesPerPage = 50;
    for (auto _ : state) {
        state.PauseTiming();
        LongChat chat(int(state.range(0)));
        for (int i = 0; i < messagesPerPage; ++i)
            chat.AddMessage("An older message, which is long enough for two lines, number " + std::to_string(i), -i, i % 2);
        state.ResumeTiming();
        chat.chatBox->Loadtext(chat.messages);
    }
}
BENCHMARK(ShowOlderMessages)->Arg(2000)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace zento
