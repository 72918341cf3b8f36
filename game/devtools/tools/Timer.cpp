#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "game/core/ManageScenes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace zento {

// Imitates the search for opponents: five players join one after the other, and then the race scene is loaded.
class Timer : public Component {
public:
    float currentTime = 1; // seconds since the search began
    int addedPlayer = 1;   // number of players who have joined
    Ref<Label> Player, TimerText;
    Ref<SceneObject> InQueue;    // shown during the search
    Ref<SceneObject> MatchFound; // shown when all players have joined
    Ref<SceneObject> stopBtn;
    std::string gamePlayScene; // name of the race scene

    void Frame() override {
        // All times are in seconds.
        constexpr float joinTimes[] = {0, 3, 6, 8, 12};
        constexpr float matchFoundTime = 12, raceTime = 14;
        ShowTime();
        if (currentTime <= raceTime) currentTime += Time::Delta();
        const auto hasJoined = [this](float joinTime) { return currentTime >= joinTime; };
        addedPlayer = int(std::count_if(std::begin(joinTimes), std::end(joinTimes), hasJoined));
        Player->SetText(std::to_string(addedPlayer) + "/5");
        if (currentTime >= matchFoundTime) {
            InQueue->SetActive(false);
            MatchFound->SetActive(true);
            stopBtn->SetActive(false);
        }
        if (currentTime < raceTime) return;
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
        // The digits before the colon are hundreds of seconds, not minutes. The search never takes that long.
        const int seconds = int(std::lround(currentTime));
        char text[16];
        std::snprintf(text, sizeof text, "%02d:%02d", seconds / 100, seconds % 100);
        TimerText->SetText(text);
    }
};
static const RegisterComponent<Timer> timer("Timer");

} // namespace zento
