#pragma once
#include "engine/ui/Label.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/RaceState.h"
#include "game/race/PlayerPosition.h"

#include <array>

namespace zento {

// The screen of a race by oneself: instruments, places, and the pause menu.
class GameHud_Training : public Screen_Base {
public:
    int playerRank = 4; // 1 is the first
    std::vector<std::shared_ptr<PlayerPosition>> playerPositions;
    std::array<Ref<SceneObject>, 5> playerNames; // labels over the bots' cars, by join order

    void InitMiniMapAndSorting(); // at the start of the race
    void ResetToNormalSize() {}   // the rows of the ranking

    void OnClickPause();
    void Resume();
    void OpenSettings();
    void Restart();
    void ReloadScene();
    void Exit();     // leaves the race
    void Continue(); // leaves after the result
    void Respawn();

    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;
    void Frame() override;
    void Destroyed() override;

private:
    void Leave();
    void ShowPausePanel(bool isShown);
    Ref<Label> speedText, lapText, timeText;
    Ref<SceneObject> wrongWay, pausePanel;
    bool gameIsPasused = false;
    GameStatus _tempGameStatus = GameStatus::None; // before the pause
    float delayScoreTime = 0;
};

} // namespace zento
