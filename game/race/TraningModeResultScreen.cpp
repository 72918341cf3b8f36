/*
 * Shows the outcome of a training race, hands the result over for sending and leads on to the next
 * race. Show finds the player's place first, because the texts, the celebration, the stored result
 * and the session line depend on playerRank; story levels take their own path from the start.
 * StoreResult may run before Show, and isResultStored keeps the same result from being stored
 * twice. The buttons act through the training HUD, which is looked up at the moment it is needed.
 */
#include "game/race/TraningModeResultScreen.h"

#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/menus/OnBoardingController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/GameHud_Training.h"
#include "game/race/SinglePlayerStart.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace zento {

static const RegisterComponent<TraningModeResultScreen> traningModeResultScreen("TraningModeResultScreen");

// Both lists may grow or shrink: ShowEncouragement takes the sizes from the arrays and restarts at
// 0 when a saved index no longer fits.
static constexpr std::array win_text{"AWESOME !",  "WELL PLAYED !", "GOOD JOB !", "WELL DONE !", "GREAT JOB !", "SUCCESS !",
                                     "CONGRATS !", "YOU DID IT !",  "SUPERB !",   " AMAZING !",  "KUDOS !",     "FANTASTIC !"};
static constexpr std::array loss_text{
    "NICE TRY !", "TRY AGAIN !", "BETTER LUCK NEXT TIME !", "YOU CAN DO IT, TRY AGAIN !", "JUST DO IT !", "YOU WILL DO IT, TRY AGAIN !"};
constexpr const char* trainingSession = "SINGLE PLAYER LEVEL";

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

// ---- what is shown ----

void TraningModeResultScreen::Show() {
    const GameManager& game = *GameManager::instance;
    if (game.singlePlayerMode == int(SinglePlayerMode::Story)) return ShowStory();
    // ShowPlaces sets this only if it finds the player, so the rank of an earlier race must not
    // remain. With 0 the race counts as lost below.
    playerRank = 0;
    if (const GameHud_Training* hud = Hud()) ShowPlaces(*hud);
    ShowEncouragement();
    // As a float, 83.45 is held as slightly less, so times 100 it gives about 8344.9997. The added
    // 0.001 keeps floor from dropping to 8344. 8345 hundredths are then 1 minute, 83 % 60 = 23
    // seconds and 45 hundredths: 01:23:45.
    const int hundredths = int(std::lround(std::floor(double(game.overallTime) * 100 + 0.001)));
    char time[24];
    std::snprintf(time, sizeof time, "%02d:%02d:%02d", hundredths / 6000, hundredths / 100 % 60, hundredths % 100);
    finishTime_Text->SetText(time);
    trackName_Text->SetText(game.displayMapName);
    Screen_Base::Show();
    PresentPlaces();
    // Does nothing if the result was already stored at the finish. The flag is cleared right
    // after, so that the next race can store its own, and sending starts only once this result has
    // been handed over.
    StoreResult(playerRank);
    isResultStored = false;
    GameDataManager::instance->SendPendingResults(true, {});
    ShowSession();
    ShowTour();
}

// The places come one after the other, then the cheer.
void TraningModeResultScreen::PresentPlaces() {
    constexpr float apart = 0.06f, seconds = 0.25f;
    const auto popUp = [](SceneObject* part, float after) {
        if (!part) return;
        // Shrunk to nothing at once, since the tween starts only after its delay and the part
        // would be visible until then.
        part->transform.SetLocalScale(0);
        TweenScale(part->transform, 1, seconds).DelayedBy(after).Eased(Ease::OutBack).InRealTime();
    };
    float after = 0;
    // The delay grows before each use: four lines start at 0.06, 0.12, 0.18 and 0.24 s, and the
    // picture follows at 0.30 s.
    for (const PlayerRankResults& line : playerResultContainers) popUp(line.playerName->object.Parent(), after += apart);
    if (trainingMode_Img) popUp(trainingMode_Img->object.Parent(), after + apart);
    constexpr int party = 2;
    if (playerRank == 1) celebration.Play(victory, object, party);
}

// The first result leads back to the menu, where the tour goes on.
void TraningModeResultScreen::ShowTour() {
    const Ref<OnBoardingController>& tour = GameManager::instance->onBoardingController;
    if (!tour || GameDataManager::instance->playerData->_isOnBoardingComplete) return;
    nextBtn_GO->SetActive(false);
    tour->SetOnBoardingCore(OnBoardingCoreFlow::ResultScreenFlow);
}

void TraningModeResultScreen::Hide(Action OnAnimComplete) {
    currentSession->SetText("");
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void TraningModeResultScreen::ShowPlaces(const GameHud_Training& hud) {
    for (size_t i = 0; i < playerResultContainers.size(); ++i) {
        PlayerRankResults& line = playerResultContainers[i];
        // Line i belongs to place i + 1. The list need not be in order of rank; if two racers held
        // the same rank, the first in the list would be shown.
        const auto racer = std::ranges::find(hud.playerPositions, int(i) + 1, [](const auto& one) { return one->currentRank; });
        const bool isThere = racer != hud.playerPositions.end();
        line.playerName->SetText(isThere ? LiteralText((*racer)->playerName) : "");
        line.playerRank->object.Parent()->SetActive(isThere);
        // The racer with playerId "0" is taken as the local player: only this line is highlighted
        // and sets playerRank.
        if (!isThere || (*racer)->playerId != "0") continue;
        playerRank = (*racer)->currentRank;
        for (const auto& label : {line.playerName, line.playerRank}) label->SetColour(highlightedColor);
        if (line.highlightedImage) line.highlightedImage->SetActive(true);
    }
}

// The texts and pictures come one after the other, from race to race.
void TraningModeResultScreen::ShowEncouragement() {
    GameManager& game = *GameManager::instance;
    // Returns the entry for this race and stores the one for the next. Of 12 texts, index 11 is
    // used and 0 is stored; an index outside the list, negative ones included, starts again at 0.
    // An empty list gives 0 as well, which is why the sprite is checked against the size below.
    const auto next = [](int& index, size_t count) {
        const size_t at = size_t(index) < count ? size_t(index) : 0;
        index = at + 1 < count ? int(at) + 1 : 0;
        return at;
    };
    const bool hasWon = playerRank == 1;
    // Counts the lost attempts in a row; a win sets the count back.
    game.currentSessionAttempts = hasWon ? 0 : game.currentSessionAttempts + 1;
    nextBtn_Text->SetText(hasWon ? "NEXT RACE" : "RACE AGAIN");
    showText->SetText(hasWon ? win_text[next(game.winText_index, win_text.size())] : loss_text[next(game.lossText_index, loss_text.size())]);
    const auto& sprites = hasWon ? winSprites : lossSprites;
    const size_t sprite = next(hasWon ? game.winSprite_index : game.lossSprite_index, sprites.size());
    if (sprite < sprites.size() && trainingMode_Img) trainingMode_Img->SetSprite(sprites[sprite].value);
}

void TraningModeResultScreen::ShowSession() {
    GameManager& game = *GameManager::instance;
    const std::string number = std::to_string(game.currentSessionNumber);
    const bool hasWon = playerRank == 1;
    std::string line = trainingSession;
    // Session 7 reads "SINGLE PLAYER LEVEL #7 COMPLETED" after a win, and the logged event is
    // "completed_session_7".
    line.append(" #").append(number).append(hasWon ? " COMPLETED" : " FAILED");
    currentSession->SetText(line);
    game.FirebaseLogEvent("zen_gameplay", "singleplayer", (hasWon ? "completed_session_" : "failed_session_") + number);
}

// ---- what the backend hears ----

// The login may end, too, before an answer comes.
void TraningModeResultScreen::StoreResult(int place) {
    // The flag is set before the mode is looked at, so training races and story levels share the
    // guard. The place comes as an argument because playerRank is not known until Show has run.
    if (std::exchange(isResultStored, true)) return;
    const GameManager& game = *GameManager::instance;
    if (game.singlePlayerMode == int(SinglePlayerMode::Story)) return StoreLevelResult(place);
    // An empty JSON list or object, [] or {}, has only 2 characters and is left out of the form.
    constexpr size_t nothingTracked = 3; // characters
    FormFields form{{"type", "1"},
                    {"position", std::to_string(place)},
                    {"track", game.map_name + "_" + std::to_string(game.trackID)}, // the player may have chosen it
                    {"request_id", NetworkManager::NewRequestId()}};
    if (missionsData.size() > nothingTracked) form.emplace_back("missions", missionsData);
    GameDataManager::StoreTrainingResult(form);
    const Ref<OnBoardingController>& tour = game.onBoardingController;
    if (tour && !GameDataManager::instance->playerData->_isOnBoardingComplete) tour->OnFirstRaceFinished();
}

// ---- the way on ----

void TraningModeResultScreen::TrainingModeContinueBtnOnclick() {
    ShowInterstitialAd();
    GameManager::instance->FirebaseLogEvent("zen_game_result", "training", "continue");
    if (GameHud_Training* hud = Hud()) hud->Continue();
}

void TraningModeResultScreen::NextSessionBtnOnclick() {
    ShowInterstitialAd();
    GameManager::instance->FirebaseLogEvent("zen_game_result", "training", "next_session");
    ScreensManager::instance->ShowLoading(true);
    GameDataManager& data = *GameDataManager::instance;
    // Only a win leads to a new session. A loss, or a player who was not found (0), restarts the
    // race.
    if (playerRank != 1)
        return data.RaceAgain([] {
            if (GameHud_Training* hud = Hud()) hud->Restart();
        });
    // On a timeout the whole method runs again; playerRank is still 1 then, so it comes back to
    // this request. The callback is registered first, to be in place when the request starts.
    if (NetworkManager* network = NetworkManager::instance)
        network->RegisterTimeOutErrorCallbacks(
            this, [this] { NextSessionBtnOnclick(); }, nullptr);
    // The HUD is looked up when the answer arrives instead of being captured now, as it may be
    // gone by then.
    data.GetTrainingModeAPI([] {
        if (GameHud_Training* hud = Hud()) hud->ReloadScene();
    });
}

} // namespace zento
