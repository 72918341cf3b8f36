#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

class GameHud_Training;

// Closes a training race: the places, the time, and the way on.
class TraningModeResultScreen : public Screen_Base {
public:
    struct PlayerRankResults { // a line
        Ref<Label> playerName, playerRank;
        Ref<SceneObject> highlightedImage;
        void Describe(Fields& fields) { fields("playerName", playerName)("playerRank", playerRank)("highlightedImage", highlightedImage); }
    };
    std::string missionsData; // JSON, of the race's missions as they ended
    int playerRank = 0;       // 0: not found

    void SetFinalMissionsData(const std::string& json) { missionsData = json; }
    void TrainingModeContinueBtnOnclick();
    void NextSessionBtnOnclick();

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void Describe(Fields& fields) override;

private:
    void ShowPlaces(const GameHud_Training& hud);
    void ShowEncouragement();
    void ShowSession();
    void SendResult();

    std::vector<PlayerRankResults> playerResultContainers; // by place
    Colour highlightedColor;
    std::vector<Asset<Sprite>> winSprites, lossSprites;
    Ref<Picture> trainingMode_Img;
    Ref<Label> showText, currentSession, nextBtn_Text, trackName_Text, finishTime_Text;
};

} // namespace zento
