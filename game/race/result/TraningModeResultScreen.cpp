/*
 * Presents the end of a single-player race, saves its result and starts the next race. Show hands
 * a story level over to ShowStory; for a training race it first reads the ranking from the HUD,
 * which sets playerRank, and the later steps take a rank of 1 as a win and anything else as a
 * loss. The number of attempts and the positions in the lists of texts and sprites are kept in
 * GameManager, so they outlast this screen. The result may already have been saved at the finish,
 * and isResultStored prevents a second save.
 */
#include "game/race/result/TraningModeResultScreen.h"

#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/OnBoardingController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/race/start/SinglePlayerStart.h"
#include "game/shop/AdsManager.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace zento {

static const RegisterComponent<TraningModeResultScreen> traningModeResultScreen("TraningModeResultScreen");

// The texts are shown in turn, one after each race.
static constexpr std::array win_text{"AWESOME !",  "WELL PLAYED !", "GOOD JOB !", "WELL DONE !", "GREAT JOB !", "SUCCESS !",
                                     "CONGRATS !", "YOU DID IT !",  "SUPERB !",   " AMAZING !",  "KUDOS !",     "FANTASTIC !"};
static constexpr std::array loss_text{
    "NICE TRY !", "TRY AGAIN !", "BETTER LUCK NEXT TIME !", "YOU CAN DO IT, TRY AGAIN !", "JUST DO IT !", "YOU WILL DO IT, TRY AGAIN !"};
static constexpr const char* trainingSession = "SINGLE PLAYER LEVEL";

void TraningModeResultScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("playerResultContainers", playerResultContainers)("highlightedColor", highlightedColor);
    fields("winSprites", winSprites)("lossSprites", lossSprites)("trainingMode_Img", trainingMode_Img)("showText", showText)("victory", victory);
    fields("currentSession", currentSession)("nextBtn_Text", nextBtn_Text)("nextBtn_GO", nextBtn_GO)("continueBtn_Transform", continueBtn_Transform)(
        "trackName_Text", trackName_Text)("finishTime_Text", finishTime_Text);
    fields("storyGO", storyGO)("nonStoryGO", nonStoryGO)("objectivesGO", objectivesGO)("objectiveText", objectiveText)("lvlText", lvlText);
    fields("starsImg", starsImg)("checkBox", checkBox)("starAchieved", starAchieved)("storyButtons", storyButtons);
    fields("rewardsImg", rewardsImg)("rewardsText", rewardsText)("rewardsSprite", rewardsSprite);
    fields.Operation("OnClick_Retry", &TraningModeResultScreen::OnClick_Retry, this)
        .Operation("OnClick_Continue", &TraningModeResultScreen::OnClick_Continue, this);
    fields.Operation("TrainingModeContinueBtnOnclick", &TraningModeResultScreen::TrainingModeContinueBtnOnclick, this);
    fields.Operation("NextSessionBtnOnclick", &TraningModeResultScreen::NextSessionBtnOnclick, this);
}

static GameHud_Training* Hud() { return FindScreen<GameHud_Training>(ScreenName::GameHudTraining); }

// ---- showing the result ----

void TraningModeResultScreen::Show() {
    const GameManager& game = *GameManager::instance;
    if (game.singlePlayerMode == int(SinglePlayerMode::Story)) {
        ShowStory();
        return;
    }
    // Clears the rank of the previous race. It stays 0 if there is no HUD or the local player has
    // no row, and the race is then treated as lost.
    playerRank = 0;
    if (const GameHud_Training* hud = Hud()) ShowRanking(*hud);
    CountAttempt();
    ShowEncouragement();
    ShowRaceTime();
    trackName_Text->SetText(game.displayMapName);
    Screen_Base::Show();
    AnimateRanking();

    StoreResult(playerRank); // does nothing if the result was already stored at the finish
    // This has to follow StoreResult. If the flag were cleared before, a result that was saved at
    // the finish would be saved again.
    isResultStored = false;  // for the next race
    GameDataManager::instance->SendPendingResults(true, {});
    ShowSession();
    ContinueOnboarding();
}

void TraningModeResultScreen::ShowRaceTime() {
    constexpr double roundingTolerance = 0.001; // the time is a multiple of 0.01 s, but the float can be slightly smaller
    // Example: 83.45 s is held as about 83.449997, which gives 8344.9997 hundredths. With the
    // tolerance, floor returns 8345 and the text is "01:23:45"; without it, the text would end in
    // 44. The last field is hundredths of a second, not frames or milliseconds.
    const double exactHundredths = double(GameManager::instance->overallTime) * 100;
    const int hundredths = int(std::lround(std::floor(exactHundredths + roundingTolerance)));
    char time[24];
    std::snprintf(time, sizeof time, "%02d:%02d:%02d", hundredths / 6000, hundredths / 100 % 60, hundredths % 100);
    finishTime_Text->SetText(time);
}

static void PopUpAfter(float delay, SceneObject* part) {
    constexpr float popUpTime = 0.25f; // seconds
    if (!part) return;
    // The part is shrunk at once, not when the tween starts, so it can't be seen during its delay.
    part->transform.SetLocalScale(0);
    TweenScale(part->transform, 1, popUpTime).DelayedBy(delay).Eased(Ease::OutBack).InRealTime();
}

// Lets the rows appear one by one, and then the encouragement.
void TraningModeResultScreen::AnimateRanking() {
    constexpr float delayPerPart = 0.06f; // seconds
    float delay = 0;
    for (const PlayerRankResults& row : playerResultContainers) {
        // The first row starts after 0.06 s, the second after 0.12 s, and so on; the encouragement
        // follows one step after the last row.
        delay += delayPerPart;
        PopUpAfter(delay, row.playerName->object.Parent());
    }
    if (trainingMode_Img) PopUpAfter(delay + delayPerPart, trainingMode_Img->object.Parent());
    constexpr int partyEffect = 2;
    if (playerRank == 1) celebration.Play(victory, object, partyEffect);
}

// After the first race, the only way on is to the main menu, where the onboarding continues.
void TraningModeResultScreen::ContinueOnboarding() {
    const Ref<OnBoardingController>& onboarding = GameManager::instance->onBoardingController;
    if (!onboarding || GameDataManager::instance->playerData->_isOnBoardingComplete) return;
    nextBtn_GO->SetActive(false);
    onboarding->SetOnBoardingCore(OnBoardingCoreFlow::ResultScreenFlow);
}

void TraningModeResultScreen::Hide(Action OnAnimComplete) {
    // ShowSession sets this text near the end of Show, so the old session's text is removed before
    // the screen opens again.
    currentSession->SetText("");
    Screen_Base::Hide(std::move(OnAnimComplete));
}

// Fills the rows, and sets playerRank.
void TraningModeResultScreen::ShowRanking(const GameHud_Training& hud) {
    for (size_t i = 0; i < playerResultContainers.size(); ++i) {
        const PlayerRankResults& row = playerResultContainers[i];
        const int rank = int(i) + 1;
        // Racers are looked up by rank, because the order of playerPositions isn't relied on. If
        // two racers have the same rank, the first one found gets the row. A rank that nobody
        // holds leaves the name empty and hides the parent of the rank label.
        const auto racer = std::ranges::find(hud.playerPositions, rank, [](const auto& candidate) { return candidate->currentRank; });
        const bool hasRacer = racer != hud.playerPositions.end();
        row.playerName->SetText(hasRacer ? LiteralText((*racer)->playerName) : "");
        row.playerRank->object.Parent()->SetActive(hasRacer);
        // The HUD's local racer is recognised by the id "0".
        const bool isLocalPlayer = hasRacer && (*racer)->playerId == "0";
        if (!isLocalPlayer) continue;
        playerRank = rank;
        for (const auto& label : {row.playerName, row.playerRank}) label->SetColour(highlightedColor);
        if (row.highlightedImage) row.highlightedImage->SetActive(true);
    }
}

// Replaces an index outside the list with 0. A negative index becomes a huge number in the cast,
// so one comparison covers both ends. For an empty list the result is also 0, so the caller must
// check for that before it reads an element.
static size_t ValidIndex(int index, size_t count) { return size_t(index) < count ? size_t(index) : 0; }
// Wraps around at the end: with 12 texts, 10 leads to 11 and 11 leads to 0. An index that is out
// of range counts as 0 and leads to 1; an empty list gives 0.
static int NextIndex(int index, size_t count) {
    const size_t next = ValidIndex(index, count) + 1;
    return next < count ? int(next) : 0;
}

void TraningModeResultScreen::CountAttempt() {
    GameManager& game = *GameManager::instance;
    const bool hasWon = playerRank == 1;
    game.currentSessionAttempts = hasWon ? 0 : game.currentSessionAttempts + 1;
}

void TraningModeResultScreen::ShowEncouragement() {
    GameManager& game = *GameManager::instance;
    const bool hasWon = playerRank == 1;
    nextBtn_Text->SetText(hasWon ? "NEXT RACE" : "RACE AGAIN");

    using Texts = std::span<const char* const>;
    // The two arrays differ in length and therefore in type, so both are converted to a span
    // before one is chosen.
    const Texts texts = hasWon ? Texts(win_text) : Texts(loss_text);
    // A reference, so that the step below advances the counter in GameManager. Wins and losses
    // have separate counters, and a loss doesn't skip a praise.
    int& textIndex = hasWon ? game.winText_index : game.lossText_index;
    showText->SetText(texts[ValidIndex(textIndex, texts.size())]);
    textIndex = NextIndex(textIndex, texts.size());

    const std::vector<Asset<Sprite>>& sprites = hasWon ? winSprites : lossSprites;
    int& spriteIndex = hasWon ? game.winSprite_index : game.lossSprite_index;
    if (!sprites.empty() && trainingMode_Img) trainingMode_Img->SetSprite(sprites[ValidIndex(spriteIndex, sprites.size())].value);
    // Texts and sprites advance independently, so their pairing changes if the lists differ in
    // length.
    spriteIndex = NextIndex(spriteIndex, sprites.size());
}

void TraningModeResultScreen::ShowSession() {
    GameManager& game = *GameManager::instance;
    const std::string number = std::to_string(game.currentSessionNumber);
    const bool hasWon = playerRank == 1;
    // Winning session 7 shows "SINGLE PLAYER LEVEL #7 COMPLETED" and logs "completed_session_7".
    currentSession->SetText(std::string(trainingSession) + " #" + number + (hasWon ? " COMPLETED" : " FAILED"));
    game.FirebaseLogEvent("zen_gameplay", "singleplayer", (hasWon ? "completed_session_" : "failed_session_") + number);
}

// ---- saving the result ----

void TraningModeResultScreen::StoreResult(int rank) {
    // The first call for a race decides which rank is saved. If that was the call at the finish,
    // the one from Show changes nothing.
    if (isResultStored) return;
    isResultStored = true;
    const GameManager& game = *GameManager::instance;
    if (game.singlePlayerMode == int(SinglePlayerMode::Story)) {
        StoreLevelResult(rank);
        return;
    }
    // The request id is created here and saved with the form, so it belongs to the result and not
    // to a single attempt to send it.
    FormFields form{{"type", "1"},
                    {"position", std::to_string(rank)},
                    {"track", game.map_name + "_" + std::to_string(game.trackID)},
                    {"request_id", NetworkManager::NewRequestId()}};
    constexpr size_t maxEmptyLength = 3; // without any progress, missionsData is empty or "[]"
    if (missionsData.size() > maxEmptyLength) form.emplace_back("missions", missionsData);
    GameDataManager::StoreTrainingResult(form);
    const Ref<OnBoardingController>& onboarding = game.onBoardingController;
    if (onboarding && !GameDataManager::instance->playerData->_isOnBoardingComplete) onboarding->OnFirstRaceFinished();
}

// ---- buttons ----

void TraningModeResultScreen::TrainingModeContinueBtnOnclick() {
    ShowInterstitialAd();
    GameManager::instance->FirebaseLogEvent("zen_game_result", "training", "continue");
    if (GameHud_Training* hud = Hud()) hud->Continue();
}

void TraningModeResultScreen::NextSessionBtnOnclick() {
    ShowInterstitialAd();
    GameManager::instance->FirebaseLogEvent("zen_game_result", "training", "next_session");
    ScreensManager::instance->ShowLoading(true);
    // Both callbacks look up the HUD when they run instead of capturing a pointer, because it may
    // no longer exist by then.
    const auto restartRace = [] {
        if (GameHud_Training* hud = Hud()) hud->Restart();
    };
    const auto loadNewRace = [] {
        if (GameHud_Training* hud = Hud()) hud->ReloadScene();
    };
    GameDataManager& data = *GameDataManager::instance;
    const bool hasWon = playerRank == 1;
    // After a loss or an unknown rank, the same race is restarted. After a win, data for a new
    // race is requested first and the scene is then reloaded. This matches the button's text from
    // ShowEncouragement.
    if (!hasWon) {
        data.RaceAgain(restartRace);
        return;
    }
    const auto retry = [this] { NextSessionBtnOnclick(); };
    // Registered before the request starts, so that a timeout can already run this method again.
    if (NetworkManager* network = NetworkManager::instance) network->RegisterTimeOutErrorCallbacks(this, retry, nullptr);
    data.GetTrainingModeAPI(loadNewRace);
}

} // namespace zento
