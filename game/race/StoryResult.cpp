// The result screen after a story level: it tells the backend, and shows stars and rewards.
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/PendingResults.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/CinematicScreening.h"
#include "game/race/GameHud_Training.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/race/TraningModeResultScreen.h"

#include <algorithm>

namespace zento {

static const Colour cyan{0, 0.95f, 1, 1};
constexpr int afterTheRace = 1; // of the dialogues

void TraningModeResultScreen::ShowStory() {
    nonStoryGO->SetActive(false);
    storyGO->SetActive(false); // until the backend knows
    Screen_Base::Show();
    StoreResult(0);
    isResultStored = false;
    // Sends the report that StoreLevelResult has put into levelReport, so the storing has to come
    // before.
    ReportLevel();
}

// Whatever becomes of the report, and of the game, the stars are won: the map has them now, and the backend will.
void TraningModeResultScreen::StoreLevelResult(int place) {
    const auto story = StoryObjectiveTracking::instance;
    if (!story) return;
    // Chapter and level go out counted from 1. The request id is made once, here, so each repeated
    // sending of this report carries the same one.
    levelReport = PendingResults::Store({{"type", "2"},
                                         {"chapter", std::to_string(story->currentChapter + 1)},
                                         {"level", std::to_string(story->currentLevel + 1)},
                                         {"star", std::to_string(story->starsGained)},
                                         {"position", std::to_string(place)},
                                         {"request_id", NetworkManager::NewRequestId()}});
    const int* stored = StoredStars();
    // Kept from before the new stars are stored: the rewards are the difference to it, and a
    // refused report goes back to it.
    oldStars = stored ? *stored : 0;
    // A worse run takes nothing away: 1 star after an earlier 3 leaves 3.
    StoreStars(std::max(oldStars, story->starsGained));
}

void TraningModeResultScreen::ReportLevel() {
    const auto story = StoryObjectiveTracking::instance;
    NetworkManager* network = NetworkManager::instance;
    // With nothing to report, or no way to do so, the screen is left instead of waiting for a
    // reply.
    if (!story || !network) return OnClick_Continue(false);
    ScreensManager::instance->ShowLoading(true); // the picture is closed
    // Trying again sends the same stored report; giving up leaves the screen but does not remove
    // the report.
    network->RegisterTimeOutErrorCallbacks(
        this, [this] { ReportLevel(); }, [this] { OnClick_Continue(false); });
    const auto onReply = [this](const ResponseData* reply) {
        // Any reply settles the report, a refusal too, so it is taken off the pending ones before
        // the reply is judged.
        PendingResults::Remove(levelReport);
        ScreensManager::instance->HideLoading();
        // The tracking may have been cleared while the request was under way.
        if (StoryObjectiveTracking::instance) OnLevelReported(*reply);
    };
    network->GetApiData(this, "trainingmode_result", PendingResults::ToForm(levelReport), onReply, {.isResentLater = true});
}

void TraningModeResultScreen::OnLevelReported(const ResponseData& reply) {
    const Value& body = reply.jObject;
    if (body["response_code"].ToInt() != 1) {
        // Refused: the stars that were stored in advance are taken back before the message is
        // shown.
        StoreStars(oldStars);
        const auto leave = [this] { OnClick_Continue(false); };
        return PopupManager::instance->ShowPopup(this, body["msg"].ToText(), body["popup_title"].ToText(), "GOT IT", {}, false, leave);
    }
    // The backend has just answered, so this is a good moment for the results still waiting from
    // before.
    GameDataManager::instance->SendPendingResults(true, {});
    // Only this one fact is taken along, because the reply is a reference that need not outlive
    // this call.
    CallAfter(1, [this, hasBalances = body["coin_bal"].IsObject()] {
        // Fetched anew, since the race may have been left during the second of waiting.
        const auto driven = StoryObjectiveTracking::instance;
        if (!driven) return;
        // Used either at once or when the dialogues are over, and by then the screen may be gone.
        const auto showResult = WhileAlive(this, [this, hasBalances] { ShowStoryResult(hasBalances); });
        CinematicScreening* bars = GameManager::instance->cinematicScreening;
        // The closing dialogues are for a level that was won; without a star, or without a story,
        // the result follows directly.
        if (!bars || !driven->lvlDetails.storyDialogues.hasStory || driven->starsGained == 0) return showResult();
        bars->ChangeScreenPos(ScreenPos::MID);
        bars->ShowStory(afterTheRace, showResult);
    });
}

// The tracking must exist. Null means that the progress has no such level. The pointer leads into
// the progress's own list, so use it at once: resizing or replacing the progress makes it invalid.
int* TraningModeResultScreen::StoredStars() {
    const auto story = StoryObjectiveTracking::instance;
    const auto progress = GameDataManager::instance->gameData->storyModeLvlData;
    const size_t chapter = size_t(story->currentChapter), level = size_t(story->currentLevel);
    return progress && chapter < progress->stars.size() && level < progress->stars[chapter].size() ? &progress->stars[chapter][level] : nullptr;
}

void TraningModeResultScreen::StoreStars(int stars) {
    int* stored = StoredStars();
    // Nothing is written to storage when the number stays the same.
    if (!stored || *stored == stars) return;
    *stored = stars;
    GameDataManager::instance->gameData->SaveStoryModeData();
}

// ---- what is shown ----

void TraningModeResultScreen::ShowStoryResult(bool hasBalances) {
    const auto story = StoryObjectiveTracking::instance;
    if (!story) return;
    const StoryModeLevelDetails& level = story->lvlDetails;
    const int gained = story->starsGained;
    storyGO->SetActive(true);
    for (const Ref<SceneObject>& button : storyButtons) button->SetActive(false); // until the stars are there: who taps on would miss them
    lvlText->SetText("LEVEL " + std::to_string(story->currentChapter + 1) + " - " + std::to_string(story->currentLevel + 1));
    if (gained > 0) lvlText->SetColour(cyan);
    // Start values for PlayStars: both are invisible, the stars slightly too large and the boxes
    // slightly too small, and both then move to scale 1.
    for (size_t i = 0; i < starsImg.size(); ++i) {
        starsImg[i]->SetAlpha(0);
        starsImg[i]->transform.SetLocalScale(1.2f);
        checkBox[i]->SetAlpha(0);
        checkBox[i]->transform.SetLocalScale(0.8f);
    }

    // The map already has the new stars, so the old ones must come from oldStars; otherwise a
    // first win would look like a repeat.
    const int zc = level.RewardFor(StoryRewardType::ZC, oldStars, gained), xp = level.RewardFor(StoryRewardType::XP, oldStars, gained);
    SetRewardValue("ZC", zc, 0);
    SetRewardValue("XP", xp, 1);
    if (zc > 0) rewardsText[0]->SetColour(cyan);
    if (xp > 0) rewardsText[1]->SetColour(cyan);
    const auto profile = GameDataManager::instance->profileDetails;
    if (zc > 0 && profile && !hasBalances) profile->UpdatePlayerUt(profile->ut_balance + float(zc), true); // else the reply's balance has it already

    for (size_t i = 0; i < objectivesGO.size(); ++i) {
        // A boss has a single objective, its first entry, and shows it in the last line. That is
        // also the line PlayStars colours for the first star.
        objectivesGO[i]->SetActive(!level.isBossLvl || i == 2);
        objectiveText[i]->SetText(level.starData[level.isBossLvl ? 0 : i].objective());
    }
    if (CinematicScreening* bars = GameManager::instance->cinematicScreening) bars->ChangeScreenPos(ScreenPos::OPEN);
    CallAfter(1, [this, gained] { PlayStars(gained); });
}

// The order of the names must match rewardsSprite, and it differs from that of StoryRewardType. XP
// with 50 reads "50 XP" and takes picture 2; an unknown type shows the bare number with picture 0.
void TraningModeResultScreen::SetRewardValue(const std::string& type, int value, size_t line) {
    static constexpr std::array<const char*, 4> types{"ZC", "QP", "XP", "LI"}; // as the pictures
    const auto known = std::ranges::find(types, type);
    const bool isKnown = known != types.end();
    rewardsText[line]->SetText(std::to_string(value) + (isKnown ? " " + type : ""));
    rewardsImg[line]->SetSprite(rewardsSprite[isKnown ? size_t(known - types.begin()) : 0].value);
    rewardsImg[line]->SetColour(type == "XP" ? cyan : Colour::White());
}

// One after the other; the easiest objective stands last.
void TraningModeResultScreen::PlayStars(int gained) {
    constexpr float seconds = 0.3f;
    starSequence.Stop();
    starSequence = TweenSequence(this);
    for (size_t i = 0; i < starsImg.size(); ++i) {
        const bool isGained = int(i) < gained;
        // Can be set ahead of the animation because the star is still invisible.
        if (isGained) starsImg[i]->SetSprite(starAchieved.value);
        checkBox[i]->object.SetActive(isGained);
        // Stars that were not gained appear as well, with their former picture and without the
        // sound.
        starSequence.Call([this, i, isGained] {
            if (isGained) PlaySfx(SoundType::LevelUp);
            starsImg[i]->SetAlpha(1);
            checkBox[i]->SetAlpha(1);
        });
        // Each star waits for the one before it, so three take 0.9 s.
        starSequence.Append(TweenScale(starsImg[i]->transform, 1, seconds)).Join(TweenScale(checkBox[i]->transform, 1, seconds));
        // Counted from the end: with 2 stars and three texts, the last text turns cyan first, then
        // the middle one, and the hardest keeps its colour.
        if (isGained) starSequence.Join(TweenColour(*objectiveText[objectiveText.size() - 1 - i], cyan, seconds));
    }
    // The last step gives back the buttons that ShowStoryResult has hidden.
    starSequence.Call([this] {
        for (const Ref<SceneObject>& button : storyButtons) button->SetActive(true);
    });
}

// ---- the way on ----

void TraningModeResultScreen::OnClick_Retry() {
    // The restart waits for the callback, so the race does not begin before RaceAgainStory lets
    // it.
    GameDataManager::instance->RaceAgainStory([] {
        if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->Restart();
    });
}

void TraningModeResultScreen::OnClick_Continue(bool isHome) {
    // The race's own screen handles the leaving when it is there; isHome matters only in that
    // case.
    if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) return isHome ? hud->ExitToMainMenu() : hud->ExitToGameModes();
    GameManager::instance->ExitFromGameScene();
}

} // namespace zento
