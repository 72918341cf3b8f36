#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "game/core/ManageScenes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace zento {

// Acts out how players come together for a race, and goes there.
class Timer : public Component {
public:
    float currentTime = 1; // s
    int addedPlayer = 1;
    Ref<Label> Player, TimerText;
    Ref<SceneObject> InQueue, MatchFound, stopBtn;
    std::string gamePlayScene; // its name

    void Frame() override {
        constexpr float foundAt = 12, raceAt = 14;
        ShowTime();
        if (currentTime <= raceAt) currentTime += Time::Delta();
        constexpr float joinedAt[] = {0, 3, 6, 8, 12};
        addedPlayer = int(std::count_if(std::begin(joinedAt), std::end(joinedAt), [this](float moment) { return currentTime >= moment; }));
        Player->SetText(std::to_string(addedPlayer) + "/5");
        if (currentTime >= foundAt) {
            InQueue->SetActive(false);
            MatchFound->SetActive(true);
            stopBtn->SetActive(false);
        }
        if (currentTime < raceAt) return;
        ManageScenes::LoadScene_GamePlayScene(gamePlayScene);
        SetEnabled(false);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("currentTime", currentTime)("Player", Player)("TimerText", TimerText)("InQueue", InQueue)("MatchFound", MatchFound);
        fields("stopBtn", stopBtn)("gamePlayScene", gamePlayScene);
    }

private:
    void ShowTime() {
        const int seconds = int(std::lround(currentTime));
        char text[16];
        std::snprintf(text, sizeof text, "%02d:%02d", seconds / 100, seconds % 100);
        TimerText->SetText(text);
    }
};
static const RegisterComponent<Timer> timer("Timer");

} // namespace zento
