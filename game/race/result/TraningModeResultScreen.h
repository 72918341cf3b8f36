#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/Screen_Base.h"
#include "game/rewards/SpinVictory_container.h"

namespace zento {

class GameHud_Training;
struct ResponseData;

// The result of a single-player race. After a training race, it shows the ranking and the time. After a story level, it shows the stars and
// the rewards.
class TraningModeResultScreen : public Screen_Base {
public:
    // One row of the ranking.
    struct PlayerRankResults {
        Ref<Label> playerName, playerRank;
        Ref<SceneObject> highlightedImage;
        void Describe(Fields& fields) { fields("playerName", playerName)("playerRank", playerRank)("highlightedImage", highlightedImage); }
    };
    std::string missionsData; // the progress of the missions at the end of the race, as JSON
    int playerRank = 0;       // from 1; 0: unknown

    const SceneObject* ContinueButton() const { return continueBtn_Transform; }
    void SetFinalMissionsData(const std::string& json) { missionsData = json; }
    // Saves the result on the device until the backend has received it. Call this at the finish, because the player may close the game before
    // the screen opens.
    void StoreResult(int rank);

    void TrainingModeContinueBtnOnclick();
    void NextSessionBtnOnclick();
    void OnClick_Retry();
    void OnClick_Continue(bool isHome); // true: opens the main menu; false: opens the selection of game modes

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void Describe(Fields& fields) override;
    void Destroyed() override { starSequence.Stop(); }

private:
    // ---- TraningModeResultScreen.cpp ----
    void ShowRanking(const GameHud_Training& hud);
    void ShowRaceTime();
    void CountAttempt(); // counts the races that the player has lost in a row
    void ShowEncouragement();
    void ShowSession();
    void ContinueOnboarding();
    void AnimateRanking();

    // ---- StoryResult.cpp ----
    void ShowStory();
    void StoreLevelResult(int rank);
    void SendLevelResult();
    void OnLevelResultSent(const ResponseData& reply);
    void ShowDialogueAndResult(bool isBalanceUpdated);
    void ShowStoryResult(bool isBalanceUpdated);
    void HideStars();
    void ShowRewards(bool isBalanceUpdated);
    void SetRewardValue(const std::string& type, int value, size_t line);
    void AnimateStars(int starsGained);
    static int* FindStoredStars(); // the level's stars on this device; returns null if the story progress doesn't contain the level
    static void StoreStars(int stars);

    // ---- training races ----
    bool isResultStored = false;                           // true if the result of the current race was already saved
    std::vector<PlayerRankResults> playerResultContainers; // the ranking, from the first rank
    Colour highlightedColor;                               // for the texts in the player's own row
    std::vector<Asset<Sprite>> winSprites, lossSprites;
    Asset<Template> victory; // the effect for a winner
    Celebration celebration;
    Ref<SceneObject> nextBtn_GO, continueBtn_Transform;
    Ref<Picture> trainingMode_Img;
    Ref<Label> showText; // praises or encourages the player
    Ref<Label> currentSession, nextBtn_Text, trackName_Text, finishTime_Text;

    // ---- story levels ----
    Ref<SceneObject> storyGO, nonStoryGO; // contain the widgets for a story level and for a training race
    std::vector<Ref<SceneObject>> objectivesGO, storyButtons;
    std::vector<Ref<Label>> objectiveText, rewardsText;
    std::vector<Ref<Picture>> starsImg, checkBox, rewardsImg;
    std::vector<Asset<Sprite>> rewardsSprite; // ZC, QP, XP, LI
    Asset<Sprite> starAchieved;
    Ref<Label> lvlText;
    int oldStars = 0;  // the level's stars before this race
    Value levelReport; // the result, as PendingResults has saved it
    Sequence starSequence;
};

} // namespace zento
