#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/Screen_Base.h"
#include "game/economy/SpinVictory_container.h"

namespace zento {

class GameHud_Training;
struct ResponseData;

// Closes a race by oneself: the places and the time of a training race, the stars of a story level, and the way on.
class TraningModeResultScreen : public Screen_Base {
public:
    struct PlayerRankResults { // a line
        Ref<Label> playerName, playerRank;
        Ref<SceneObject> highlightedImage;
        void Describe(Fields& fields) { fields("playerName", playerName)("playerRank", playerRank)("highlightedImage", highlightedImage); }
    };
    std::string missionsData; // JSON, of the race's missions as they ended
    int playerRank = 0;       // 0: not found

    const SceneObject* ContinueButton() const { return continueBtn_Transform; }
    void SetFinalMissionsData(const std::string& json) { missionsData = json; }
    void StoreResult(int place); // as the line is crossed: the game may be closed before this is shown

    void TrainingModeContinueBtnOnclick();
    void NextSessionBtnOnclick();
    void OnClick_Retry();
    void OnClick_Continue(bool isHome);

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void Describe(Fields& fields) override;
    void Destroyed() override { starSequence.Stop(); }

private:
    void ShowPlaces(const GameHud_Training& hud);
    void ShowEncouragement();
    void ShowSession();
    void ShowTour();
    void PresentPlaces();

    // StoryResult.cpp
    void ShowStory();
    void StoreLevelResult(int place);
    void ReportLevel(); // again, if the player wants to, when it does not arrive
    void OnLevelReported(const ResponseData& reply);
    static int* StoredStars(); // of the level, on this device; none when the map does not know it
    static void StoreStars(int stars);
    void ShowStoryResult(bool hasBalances);
    void SetRewardValue(const std::string& type, int value, size_t line);
    void PlayStars(int gained);

    bool isResultStored = false;                           // the result that is to be shown
    std::vector<PlayerRankResults> playerResultContainers; // by place
    Colour highlightedColor;
    std::vector<Asset<Sprite>> winSprites, lossSprites;
    Asset<Template> victory; // over the result of who has won
    Celebration celebration;
    Ref<SceneObject> nextBtn_GO, continueBtn_Transform;
    Ref<Picture> trainingMode_Img;
    Ref<Label> showText, currentSession, nextBtn_Text, trackName_Text, finishTime_Text;

    Ref<SceneObject> storyGO, nonStoryGO;
    std::vector<Ref<SceneObject>> objectivesGO, storyButtons;
    std::vector<Ref<Label>> objectiveText, rewardsText;
    std::vector<Ref<Picture>> starsImg, checkBox, rewardsImg;
    std::vector<Asset<Sprite>> rewardsSprite; // ZC, QP, XP, LI
    Asset<Sprite> starAchieved;
    Ref<Label> lvlText;
    int oldStars = 0;  // of the level, before this race
    Value levelReport; // as it is kept
    Sequence starSequence;
};

} // namespace zento
