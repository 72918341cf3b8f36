// The part of TraningModeResultScreen that shows the result of a story level. The result is saved on the device and sent to the backend first.
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/PendingResults.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/race/result/TraningModeResultScreen.h"
#include "game/race/start/CinematicScreening.h"
#include "game/race/story/StoryObjectiveTracking.h"

#include <algorithm>

namespace zento {

static const Colour cyan{0, 0.95f, 1, 1};
constexpr float pauseTime = 1; // seconds between two parts of the result

void TraningModeResultScreen::ShowStory() {
    nonStoryGO->SetActive(false);
    storyGO->SetActive(false); // shown again when the backend has answered
    Screen_Base::Show();
    StoreResult(0);         // does nothing if the result was already stored at the finish
    // Must come after StoreResult, which would otherwise store the same race a second time.
    isResultStored = false; // for the next race
    SendLevelResult();
}

// ---- saving the result ----

// The stars are saved at once, so that the player keeps them even if the game is closed or the backend can't be reached.
void TraningModeResultScreen::StoreLevelResult(int rank) {
    const auto story = StoryObjectiveTracking::instance;
    if (!story) return;
    // The request id is created here, once for each stored report. SendLevelResult reads the form
    // from the stored report, so a retry sends the same id again. Chapter and level count from 0
    // in the tracker and from 1 in the report.
    levelReport = PendingResults::Store({{"type", "2"},
                                         {"chapter", std::to_string(story->currentChapter + 1)},
                                         {"level", std::to_string(story->currentLevel + 1)},
                                         {"star", std::to_string(story->starsGained)},
                                         {"position", std::to_string(rank)},
                                         {"request_id", NetworkManager::NewRequestId()}});
    const int* storedStars = FindStoredStars();
    // Has to be read before StoreStars overwrites the value. oldStars is needed twice later: to
    // undo the saving if the backend refuses the result, and to work out which stars are new for
    // the reward.
    oldStars = storedStars ? *storedStars : 0;
    // A worse race doesn't lower the saved stars: with 2 saved and 1 gained, 2 remain.
    StoreStars(std::max(oldStars, story->starsGained));
}

// Sends the report that StoreLevelResult has stored. The reply leads to OnLevelResultSent. After a
// timeout the player can send again or leave, and leaving doesn't remove the report from
// PendingResults.
void TraningModeResultScreen::SendLevelResult() {
    const auto story = StoryObjectiveTracking::instance;
    NetworkManager* network = NetworkManager::instance;
    if (!story || !network) {
        OnClick_Continue(false);
        return;
    }
    ScreensManager::instance->ShowLoading(true);
    const auto retry = [this] { SendLevelResult(); };
    const auto leave = [this] { OnClick_Continue(false); };
    network->RegisterTimeOutErrorCallbacks(this, retry, leave);
    const auto onReply = [this](const ResponseData* reply) {
        // Any reply removes the report, even a refusal, so a refused result doesn't stay pending.
        PendingResults::Remove(levelReport);
        ScreensManager::instance->HideLoading();
        // The tracker can be gone by the time the reply arrives, and the functions called from
        // here read it.
        if (StoryObjectiveTracking::instance) OnLevelResultSent(*reply);
    };
    network->GetApiData(this, "trainingmode_result", PendingResults::ToForm(levelReport), onReply, {.isResentLater = true});
}

void TraningModeResultScreen::OnLevelResultSent(const ResponseData& reply) {
    const Value& body = reply.jObject;
    const bool isAccepted = body["response_code"].ToInt() == 1;
    if (!isAccepted) {
        // StoreLevelResult saved the new stars before the backend had agreed, so a refusal puts
        // the earlier number back.
        StoreStars(oldStars);
        const auto leave = [this] { OnClick_Continue(false); };
        constexpr bool showCloseButton = false;
        PopupManager::instance->ShowPopup(this, body["msg"].ToText(), body["popup_title"].ToText(), "GOT IT", {}, showCloseButton, leave);
        return;
    }
    GameDataManager::instance->SendPendingResults(true, {});
    const bool isBalanceUpdated = body["coin_bal"].IsObject(); // NetworkManager has already applied the new balance
    // The flag is handed on to ShowRewards, which must not add the reward to a balance that
    // already contains it.
    CallAfter(pauseTime, [this, isBalanceUpdated] { ShowDialogueAndResult(isBalanceUpdated); });
}

void TraningModeResultScreen::ShowDialogueAndResult(bool isBalanceUpdated) {
    const auto story = StoryObjectiveTracking::instance;
    // Checked again, because the race can be left during the pause before this call.
    if (!story) return;
    CinematicScreening* letterbox = GameManager::instance->cinematicScreening;
    // The dialogue after the race is left out if no star was gained, and the result is then shown
    // directly.
    const bool hasDialogue = letterbox && story->lvlDetails.storyDialogues.hasStory && story->starsGained > 0;
    if (!hasDialogue) {
        ShowStoryResult(isBalanceUpdated);
        return;
    }
    // The letterbox keeps this callback until the dialogue ends, so it is tied to the lifetime of
    // this screen.
    const auto showResult = WhileAlive(this, [this, isBalanceUpdated] { ShowStoryResult(isBalanceUpdated); });
    letterbox->ChangeScreenPos(ScreenPos::MID);
    letterbox->ShowStory(CinematicScreening::afterRace, showResult);
}

// Returns a pointer into the saved progress, so that StoreStars can write through it, or null if
// there is no entry for the level. The tracker must exist, which the callers check beforehand. Use
// the pointer at once, because resizing the vectors would make it invalid.
int* TraningModeResultScreen::FindStoredStars() {
    const auto story = StoryObjectiveTracking::instance;
    const auto progress = GameDataManager::instance->gameData->storyModeLvlData;
    if (!progress) return nullptr;
    const size_t chapter = size_t(story->currentChapter);
    const size_t level = size_t(story->currentLevel);
    // Negative numbers turn into huge ones in the conversion to size_t, so these comparisons
    // reject them too.
    const bool hasLevel = chapter < progress->stars.size() && level < progress->stars[chapter].size();
    return hasLevel ? &progress->stars[chapter][level] : nullptr;
}

// Writes the number as given, even if it is lower than the saved one, because the undo after a
// refusal depends on this. A caller that wants to keep the better result has to take the maximum
// itself.
void TraningModeResultScreen::StoreStars(int stars) {
    int* storedStars = FindStoredStars();
    if (!storedStars || *storedStars == stars) return;
    *storedStars = stars;
    GameDataManager::instance->gameData->SaveStoryModeData();
}

// ---- showing the result ----

void TraningModeResultScreen::ShowStoryResult(bool isBalanceUpdated) {
    const auto story = StoryObjectiveTracking::instance;
    if (!story) return;
    const StoryModeLevelDetails& level = story->lvlDetails;
    const int starsGained = story->starsGained;
    storyGO->SetActive(true);
    for (const Ref<SceneObject>& button : storyButtons) button->SetActive(false); // AnimateStars shows the buttons at the end
    lvlText->SetText("LEVEL " + std::to_string(story->currentChapter + 1) + " - " + std::to_string(story->currentLevel + 1));
    if (starsGained > 0) lvlText->SetColour(cyan);
    HideStars();
    ShowRewards(isBalanceUpdated);

    constexpr size_t bossObjective = 2; // a boss level has only one objective, which is shown in the last row
    for (size_t i = 0; i < objectivesGO.size(); ++i) {
        objectivesGO[i]->SetActive(!level.isBossLvl || i == bossObjective);
        // Row i shows target i, so the hardest one is at the top. On a boss level, rows 0 and 1
        // are hidden and row 2 shows target 0.
        objectiveText[i]->SetText(level.starData[level.isBossLvl ? 0 : i].objective());
    }
    // Moves the bars away from the middle position that ShowDialogueAndResult may have set.
    if (CinematicScreening* letterbox = GameManager::instance->cinematicScreening) letterbox->ChangeScreenPos(ScreenPos::OPEN);
    CallAfter(pauseTime, [this, starsGained] { AnimateStars(starsGained); });
}

// Sets the starting point for AnimateStars, which makes the images visible and brings both scales
// to 1: the stars shrink from 1.2 and the check marks grow from 0.8.
void TraningModeResultScreen::HideStars() {
    constexpr float starStartScale = 1.2f;
    constexpr float checkStartScale = 0.8f;
    for (size_t i = 0; i < starsImg.size(); ++i) {
        starsImg[i]->SetAlpha(0);
        starsImg[i]->transform.SetLocalScale(starStartScale);
        checkBox[i]->SetAlpha(0);
        checkBox[i]->transform.SetLocalScale(checkStartScale);
    }
}

void TraningModeResultScreen::ShowRewards(bool isBalanceUpdated) {
    const auto story = StoryObjectiveTracking::instance;
    // Both star counts are passed, so that a level driven again pays for the new stars: 1 star
    // before and 3 now leave two to be rewarded.
    const int zc = story->lvlDetails.RewardForNewStars(StoryRewardType::ZC, oldStars, story->starsGained);
    const int xp = story->lvlDetails.RewardForNewStars(StoryRewardType::XP, oldStars, story->starsGained);
    SetRewardValue("ZC", zc, 0);
    SetRewardValue("XP", xp, 1);
    if (zc > 0) rewardsText[0]->SetColour(cyan);
    if (xp > 0) rewardsText[1]->SetColour(cyan);
    const auto profile = GameDataManager::instance->profileDetails;
    constexpr bool isSilent = true; // doesn't notify the listeners of the balance
    // Adds the reward on the device if the reply brought no balance. Without the test of
    // isBalanceUpdated, the reward would be counted twice.
    if (zc > 0 && profile && !isBalanceUpdated) profile->UpdatePlayerUt(profile->ut_balance + float(zc), isSilent);
}

void TraningModeResultScreen::SetRewardValue(const std::string& type, int value, size_t line) {
    static constexpr std::array<const char*, 4> types{"ZC", "QP", "XP", "LI"}; // in the order of rewardsSprite
    const auto knownType = std::ranges::find(types, type);
    const bool isKnown = knownType != types.end();
    // The position in `types` is also the sprite index. For example, "XP" with value 50 gives
    // sprite 2 and the text "50 XP". An unknown type gets sprite 0 and the bare number.
    const size_t spriteIndex = isKnown ? size_t(knownType - types.begin()) : 0;
    rewardsText[line]->SetText(std::to_string(value) + (isKnown ? " " + type : ""));
    rewardsImg[line]->SetSprite(rewardsSprite[spriteIndex].value);
    rewardsImg[line]->SetColour(type == "XP" ? cyan : Colour::White());
}

// Shows the stars one by one. Each star also marks an objective, starting with the easiest one in the last row.
void TraningModeResultScreen::AnimateStars(int starsGained) {
    constexpr float starTime = 0.3f; // seconds
    // Stops an earlier run, which would otherwise change the same images at the same time.
    starSequence.Stop();
    starSequence = TweenSequence(this);
    for (size_t i = 0; i < starsImg.size(); ++i) {
        const bool isGained = int(i) < starsGained;
        if (isGained) starsImg[i]->SetSprite(starAchieved.value);
        checkBox[i]->object.SetActive(isGained);
        // Runs later, when the sequence reaches this star, so `i` and `isGained` are captured by
        // value. A star that wasn't gained also appears, but without the sound.
        const auto showStar = [this, i, isGained] {
            if (isGained) PlaySfx(SoundType::LevelUp);
            starsImg[i]->SetAlpha(1);
            checkBox[i]->SetAlpha(1);
        };
        starSequence.Call(showStar);
        // Append waits for the previous star, while Join runs alongside it, so star, check mark
        // and text change together.
        starSequence.Append(TweenScale(starsImg[i]->transform, 1, starTime)).Join(TweenScale(checkBox[i]->transform, 1, starTime));
        // Counts from the bottom. With three rows and 2 stars gained, star 0 marks row 2 and star
        // 1 marks row 1, while row 0, the hardest, keeps its colour.
        const size_t objectiveRow = objectiveText.size() - 1 - i;
        if (isGained) starSequence.Join(TweenColour(*objectiveText[objectiveRow], cyan, starTime));
    }
    const auto showButtons = [this] {
        for (const Ref<SceneObject>& button : storyButtons) button->SetActive(true);
    };
    // Comes last in the sequence, so the buttons can't be pressed while the stars are still
    // appearing.
    starSequence.Call(showButtons);
}

// ---- buttons ----

void TraningModeResultScreen::OnClick_Retry() {
    const auto restartRace = [] {
        // The HUD is looked up when the callback runs, because it may have gone since the button
        // was pressed.
        if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->Restart();
    };
    GameDataManager::instance->RaceAgainStory(restartRace);
}

// Leaves the race through the HUD. Without a HUD, GameManager ends the scene and `isHome` has no
// effect. SendLevelResult and a refused result also come here, with `isHome` false.
void TraningModeResultScreen::OnClick_Continue(bool isHome) {
    auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining);
    if (!hud) GameManager::instance->ExitFromGameScene();
    else if (isHome) hud->ExitToMainMenu();
    else hud->ExitToGameModes();
}

} // namespace zento
