#include "engine/app/App.h"
#include "engine/object/Template.h"
#include "engine/ui/ScrollView.h"
#include "game/social/ChatBoxSB.h"

#include <benchmark/benchmark.h>

namespace zento {

constexpr int messagesInPage = 50;

// A chat as it is after so many messages.
struct LongChat {
    std::vector<ChatMessageDetails> messages;
    SceneObject* root = nullptr;
    ChatBoxSB* box = nullptr;

    explicit LongChat(int count) {
        App::Start({});
        root =
            Template::FromJson(
                R"({"name": "Chat", "components": [{"type": "Canvas", "referenceSize": [1920, 1080]}, {"type": "ChatBoxSB", "scrollRect": "List", "chatTxt": "List/Content/Message/Text"}],
            "children": [{"name": "List", "components": [{"type": "UiRect", "size": [900, 600]}, {"type": "UiMask"}, {"type": "ScrollView", "content": "Content"}], "children": [
                {"name": "Content", "components": [{"type": "UiRect", "anchorMin": [0, 0], "anchorMax": [1, 0], "pivot": [0.5, 0], "size": [0, 100]}], "children": [
                    {"name": "Message", "active": false, "components": [{"type": "UiRect", "anchor": "stretchBottom", "size": [0, 60]}], "children": [
                        {"name": "Ground", "components": [{"type": "UiRect", "pivot": [0, 0]}, {"type": "Picture", "radius": 18}]},
                        {"name": "Text", "components": [{"type": "UiRect", "anchor": "stretch", "margins": [24, 0, 24, 0]}, {"type": "Label", "size": 32, "isWrapped": true, "verticalAlign": "top"}]}
                    ]}]}]}]})",
                "benchmark")
                ->Instantiate();
        box = root->Get<ChatBoxSB>();
        for (int i = count; i > 0; --i) messages.push_back({"I was faster than you in the last bend, number " + std::to_string(i), i * 1000, i % 2});
        box->Loadtext(messages);
        App::Frame(0.02f);
    }
    ~LongChat() { App::Stop(); }
};

static void ScrollAChat(benchmark::State& state) {
    LongChat chat(int(state.range(0)));
    auto& list = *chat.root->Find("List")->Get<ScrollView>();
    float place = 0;
    for (auto _ : state) {
        list.SetVerticalPosition(place = place < 0.9f ? place + 0.001f : 0);
        App::Frame(0.02f);
    }
}
BENCHMARK(ScrollAChat)->Arg(50)->Arg(2000)->Unit(benchmark::kMillisecond);

static void ShowOlderMessages(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        LongChat chat(int(state.range(0)));
        for (int i = 0; i < messagesInPage; ++i)
            chat.messages.push_back({"An older message, which is long enough for two lines, number " + std::to_string(i), -i * 1000, i % 2});
        state.ResumeTiming();
        chat.box->Loadtext(chat.messages);
    }
}
BENCHMARK(ShowOlderMessages)->Arg(2000)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace zento
