// From the first look at the menu to the first race, its result, and the first race against others.
#include "engine/data/Preferences.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/GameModesSelections.h"
#include "game/menus/MainScreen.h"
#include "game/menus/OnBoardingController.h"
#include "game/race/GameHud_Training.h"
#include "game/race/TraningModeResultScreen.h"

namespace zento {

static MainScreen* Menu() { return FindScreen<MainScreen>(ScreenName::MainMenu); }
static Garage_CarSelection* Garage() { return FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection); }
static GameModesSelections* GameModes() { return FindScreen<GameModesSelections>(ScreenName::GameModesSelectionScreen); }

static bool IsSeen(ScreenName name) {
    const Screen_Base* screen = FindScreen<Screen_Base>(name);
    const MainScreen* menu = Menu();
    const bool isBoxOpen = PopupManager::instance && PopupManager::instance->isActive();
    return ScreensManager::instance->currentScreen == name && screen && screen->isActive && screen->object.IsActive() && !isBoxOpen &&
           ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0 && !(menu && menu->HasOpenPanel());
}

// Nobody leaves the screen by a touch in the moment before the panel; whoever is elsewhere all the same finds it on coming back.
Routine OnBoardingController::ShowPanelOver(ScreenName screen, float delay, std::function<const SceneObject*()> findControl) {
    const std::function<bool()> isThere = [screen] { return IsSeen(screen); };
    do {
        SetActive(blockerImg_GO, false);
        co_await Until(isThere);
        SetActive(blockerImg_GO, true);
        co_await RealSeconds(delay);
    } while (!isThere() || !findControl());
    PointAt(findControl());
    ShowPanel(true);
    OnBoardingScreenFadeIn();
}

// ---- in the main menu ----

Routine OnBoardingController::DelayAndEnableStartLandingScreenFlow() {
    if (isGamePlayToLandingScreen) ShowHint("You can switch <color=#E5AD0F>GAME MODES</color> here.", Arrow::Right);
    else if (isGarageToLandingScreen) ShowHint("Let’s start your first race!", Arrow::Right);
    else ShowHint("Welcome to <color=#E5AD0F>ZENTO!</color> \nLet’s show you around!", Arrow::Right);

    Routine panel = ShowPanelOver(ScreenName::MainMenu, 0.5f, [this]() -> const SceneObject* {
        const MainScreen* menu = Menu();
        return isGamePlayToLandingScreen ? menu->MultiplayerTab() : isGarageToLandingScreen ? menu->RaceButton() : menu->GarageButton();
    });
    co_await std::move(panel);
    Menu()->ChooseGameMode(GameMode::SINGLERACE);
    if (!isGamePlayToLandingScreen) Log("entry", "garage");
}

void OnBoardingController::GoOnLaterAt(OnBoardingFlow step) {
    isGamePlayToLandingScreen = step == OnBoardingFlow::RaceModeForMultiPlayerBtn;
    isGarageToLandingScreen = step == OnBoardingFlow::LandingScreenRaceBtn;
    Preferences::SetInt(nextStepKey, int(step));
}

void OnBoardingController::LandingScreenFlow() {
    // What a step opens may begin a tour anew, and with it the count.
    switch (OnBoardingFlow(selection_Index++)) {
    case OnBoardingFlow::LandingScreenGarageBtn: return VisitGarage();
    case OnBoardingFlow::NonTradableCars:
        ShowHint("You can view your <color=#E5AD0F>TRADABLE CARS</color> here", Arrow::Left);
        if (const Garage_CarSelection* garage = Garage()) PointAt(garage->TradableTab());
        return Log("garage_nontradable_cars", "start");
    case OnBoardingFlow::TradableCars:
        SetActive(gotItBtn_GO, false);
        ShowHint("Press to go back", Arrow::Left);
        if (const MainScreen* menu = Menu()) PointAt(menu->OptionsButton());
        return Log("garage_tradable_cars", "start");
    case OnBoardingFlow::GarageBack: return LeaveGarage();
    case OnBoardingFlow::LandingScreenRaceBtn: return OpenGameModes();
    case OnBoardingFlow::RaceModeStartBtnForSinglePlayer: return StartFirstRace();
    case OnBoardingFlow::RaceModeForMultiPlayerBtn: return ChooseMultiplayer();
    case OnBoardingFlow::RaceBtn: return Finish();
    default: --selection_Index;
    }
}

void OnBoardingController::VisitGarage() {
    ShowHint("To get you started, here is your Free Car.", Arrow::Down);
    SetActive(gotItBtn_GO, true); // there is nothing to press but to read on
    control = nullptr;            // the garage points at the car when its list is there
    WaitFor(ShowPanelOver(ScreenName::Garage_CarSelection, 0.5f, [this] { return control ? &control->object : nullptr; }));
    if (Garage_CarSelection* garage = Garage()) garage->OnBoardingBlockerStatus(true);
    if (MainScreen* menu = Menu()) menu->OpenGarage();
    Log("garage", "start");
}

void OnBoardingController::LeaveGarage() {
    GoOnLaterAt(OnBoardingFlow::LandingScreenRaceBtn);
    ShowPanel(false);
    Log("garage_back", "clicked");
    Garage_CarSelection* garage = Garage();
    if (!garage) return;
    garage->OnBoardingBlockerStatus(false);
    garage->DeviceBack(); // the menu goes on with the tour when it is there
}

void OnBoardingController::OpenGameModes() {
    ShowHint("This is <color=#E5AD0F>GAME MODE</color> selection screen.\nLet’s start your first <color=#E5AD0F>SINGLE PLAYER RACE.</color>", Arrow::Down);
    WaitFor(ShowPanelOver(ScreenName::GameModesSelectionScreen, 0.2f, [] { return GameModes() ? GameModes()->TrainingRaceButton() : nullptr; }));
    GameManager::_gameMode = GameMode::SINGLERACE;
    if (MainScreen* menu = Menu()) menu->OnClick_RaceButton();
    Log("game_modes", "start");
}

void OnBoardingController::StartFirstRace() {
    ShowPanel(false);
    HideCircle();
    if (GameModesSelections* modes = GameModes()) modes->OnClick_OnBoardingRaceBtnForSinglePlayer();
    Log("gameplay_singleplayer", "start");
}

void OnBoardingController::ChooseMultiplayer() {
    ShowHint("Start your first <color=#E5AD0F>MULTIPLAYER RACE</color>", Arrow::Right);
    if (MainScreen* menu = Menu()) {
        menu->ChooseGameMode(GameMode::QUICKRACE);
        PointAt(menu->RaceButton());
    }
    Log("global_match", "start");
}

void OnBoardingController::Finish() {
    ShowPanel(false);
    GameDataManager& data = *GameDataManager::instance;
    data.playerData->_isOnBoardingComplete = true;
    data.saveData();
    GameManager::_gameMode = GameMode::QUICKRACE;
    if (MainScreen* menu = Menu()) menu->OnClick_RaceButton();
    Log("game_modes", "start");
}

// ---- after the first race ----

// Whichever way the player leaves, and whenever.
void OnBoardingController::OnFirstRaceFinished() { GoOnLaterAt(OnBoardingFlow::RaceModeForMultiPlayerBtn); }

void OnBoardingController::StartResultScreenFlow() {
    ShowHint("Great job!\nPress <color=#E5AD0F>CONTINUE</color>", Arrow::Right);
    const auto continueButton = []() -> const SceneObject* {
        const auto* result = FindScreen<TraningModeResultScreen>(ScreenName::TrainingModeResultScreen);
        return result ? result->ContinueButton() : nullptr;
    };
    WaitFor(ShowPanelOver(ScreenName::TrainingModeResultScreen, 0, continueButton));
    Log("result_continue", "start");
}

void OnBoardingController::ResultFlow() {
    if (selection_Index != int(OnBoardingFlow::TrainingRaceResultContinueBtn)) return;
    ShowPanel(false);
    if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->Continue();
    Log("gameplay_multiplayer", "start");
}

} // namespace zento
