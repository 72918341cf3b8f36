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
#include "game/race/hud/GameHud_Training.h"
#include "game/race/result/TraningModeResultScreen.h"

// The tutorial for the menus. It shows the garage, leads the player to their first race, and after this race to their first multiplayer race.
namespace zento {

static MainScreen* Menu() { return FindScreen<MainScreen>(ScreenName::MainMenu); }
static Garage_CarSelection* Garage() { return FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection); }
static GameModesSelections* GameModes() { return FindScreen<GameModesSelections>(ScreenName::GameModesSelectionScreen); }

// Returns true if the screen is open and nothing covers it.
static bool IsFullyVisible(ScreenName name) {
    const Screen_Base* screen = FindScreen<Screen_Base>(name);
    const bool isOpen = screen && screen->isActive && screen->object.IsActive() && ScreensManager::instance->currentScreen == name;
    if (!isOpen) return false;
    const bool isMessageOpen = PopupManager::instance && PopupManager::instance->isActive();
    const bool isLoading = ScreensManager::instance->GetMiniOrFullLoadingShowing() != 0;
    const MainScreen* menu = Menu();
    const bool isMenuPanelOpen = menu && menu->HasOpenPanel();
    return !isMessageOpen && !isLoading && !isMenuPanelOpen;
}

// The player can't touch the screen during the delay. If another screen opens anyway, the routine starts again.
Routine OnBoardingController::ShowPanelOver(ScreenName screen, float delay, FindControl findControl) {
    const std::function<bool()> isVisible = [screen] { return IsFullyVisible(screen); };
    do {
        SetActive(blockerImg_GO, false);
        co_await Until(isVisible);
        SetActive(blockerImg_GO, true);
        co_await RealSeconds(delay);
    } while (!isVisible() || !findControl());
    PointAt(findControl());
    ShowPanel(true);
    OnBoardingScreenFadeIn();
}

// ---- before the first race ----

Routine OnBoardingController::DelayAndEnableStartLandingScreenFlow() {
    if (isGamePlayToLandingScreen) ShowHint("You can switch <color=#E5AD0F>GAME MODES</color> here.", Arrow::Right);
    else if (isGarageToLandingScreen) ShowHint("Let’s start your first race!", Arrow::Right);
    else ShowHint("Welcome to <color=#E5AD0F>ZENTO!</color> \nLet’s show you around!", Arrow::Right);

    const FindControl findControl = [this]() -> const SceneObject* {
        const MainScreen* menu = Menu();
        if (isGamePlayToLandingScreen) return menu->MultiplayerTab();
        if (isGarageToLandingScreen) return menu->RaceButton();
        return menu->GarageButton();
    };
    constexpr float delay = 0.5f; // seconds
    Routine showPanel = ShowPanelOver(ScreenName::MainMenu, delay, findControl);
    co_await std::move(showPanel);
    Menu()->ChooseGameMode(GameMode::SINGLERACE);
    if (!isGamePlayToLandingScreen) Log("entry", "garage");
}

// Stores the step with which the tutorial continues when the main menu is next shown. The step is also known after a restart of the game.
void OnBoardingController::StoreNextStep(OnBoardingFlow step) {
    isGamePlayToLandingScreen = step == OnBoardingFlow::RaceModeForMultiPlayerBtn;
    isGarageToLandingScreen = step == OnBoardingFlow::LandingScreenRaceBtn;
    Preferences::SetInt(nextStepKey, int(step));
}

void OnBoardingController::LandingScreenFlow() {
    const auto currentStep = OnBoardingFlow(selection_Index);
    // Increment first. The functions below may open a screen that starts another part of the tutorial and sets selection_Index.
    ++selection_Index;
    switch (currentStep) {
    case OnBoardingFlow::LandingScreenGarageBtn: VisitGarage(); break;
    case OnBoardingFlow::NonTradableCars: ShowTradableCars(); break;
    case OnBoardingFlow::TradableCars: ShowBackButton(); break;
    case OnBoardingFlow::GarageBack: LeaveGarage(); break;
    case OnBoardingFlow::LandingScreenRaceBtn: OpenGameModes(); break;
    case OnBoardingFlow::RaceModeStartBtnForSinglePlayer: StartFirstRace(); break;
    case OnBoardingFlow::RaceModeForMultiPlayerBtn: ChooseMultiplayer(); break;
    case OnBoardingFlow::RaceBtn: EndMenuTutorial(); break;
    default: --selection_Index; break; // this step isn't part of the menus, so stay there
    }
}

void OnBoardingController::VisitGarage() {
    ShowHint("To get you started, here is your Free Car.", Arrow::Down);
    SetActive(gotItBtn_GO, true);
    highlightedControl = nullptr; // the garage highlights the car when its list has been loaded
    const FindControl findCar = [this] { return highlightedControl ? &highlightedControl->object : nullptr; };
    constexpr float delay = 0.5f; // seconds
    ShowPanelLater(ShowPanelOver(ScreenName::Garage_CarSelection, delay, findCar));
    if (Garage_CarSelection* garage = Garage()) garage->OnBoardingBlockerStatus(true);
    if (MainScreen* menu = Menu()) menu->OpenGarage();
    Log("garage", "start");
}

void OnBoardingController::ShowTradableCars() {
    ShowHint("You can view your <color=#E5AD0F>TRADABLE CARS</color> here", Arrow::Left);
    if (const Garage_CarSelection* garage = Garage()) PointAt(garage->TradableTab());
    Log("garage_nontradable_cars", "start");
}

void OnBoardingController::ShowBackButton() {
    SetActive(gotItBtn_GO, false);
    ShowHint("Press to go back", Arrow::Left);
    if (const MainScreen* menu = Menu()) PointAt(menu->OptionsButton());
    Log("garage_tradable_cars", "start");
}

void OnBoardingController::LeaveGarage() {
    StoreNextStep(OnBoardingFlow::LandingScreenRaceBtn);
    ShowPanel(false);
    Log("garage_back", "clicked");
    Garage_CarSelection* garage = Garage();
    if (!garage) return;
    garage->OnBoardingBlockerStatus(false);
    garage->DeviceBack(); // opens the main menu, which continues the tutorial
}

void OnBoardingController::OpenGameModes() {
    ShowHint("This is <color=#E5AD0F>GAME MODE</color> selection screen.\nLet’s start your first <color=#E5AD0F>SINGLE PLAYER RACE.</color>", Arrow::Down);
    const FindControl findRaceButton = [] { return GameModes() ? GameModes()->TrainingRaceButton() : nullptr; };
    constexpr float delay = 0.2f; // seconds
    ShowPanelLater(ShowPanelOver(ScreenName::GameModesSelectionScreen, delay, findRaceButton));
    GameManager::_gameMode = GameMode::SINGLERACE;
    if (MainScreen* menu = Menu()) menu->OnClick_RaceButton();
    Log("game_modes", "start");
}

void OnBoardingController::StartFirstRace() {
    ShowPanel(false);
    HideHighlight();
    if (GameModesSelections* gameModes = GameModes()) gameModes->OnClick_OnBoardingRaceBtnForSinglePlayer();
    Log("gameplay_singleplayer", "start");
}

// ---- after the first race ----

// Called as soon as the result is stored. The player may close the game without pressing CONTINUE.
void OnBoardingController::OnFirstRaceFinished() { StoreNextStep(OnBoardingFlow::RaceModeForMultiPlayerBtn); }

void OnBoardingController::StartResultScreenFlow() {
    ShowHint("Great job!\nPress <color=#E5AD0F>CONTINUE</color>", Arrow::Right);
    const FindControl findContinueButton = []() -> const SceneObject* {
        const auto* result = FindScreen<TraningModeResultScreen>(ScreenName::TrainingModeResultScreen);
        return result ? result->ContinueButton() : nullptr;
    };
    constexpr float delay = 0;
    ShowPanelLater(ShowPanelOver(ScreenName::TrainingModeResultScreen, delay, findContinueButton));
    Log("result_continue", "start");
}

void OnBoardingController::ResultFlow() {
    if (selection_Index != int(OnBoardingFlow::TrainingRaceResultContinueBtn)) return;
    ShowPanel(false);
    if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->Continue();
    Log("gameplay_multiplayer", "start");
}

void OnBoardingController::ChooseMultiplayer() {
    ShowHint("Start your first <color=#E5AD0F>MULTIPLAYER RACE</color>", Arrow::Right);
    if (MainScreen* menu = Menu()) {
        menu->ChooseGameMode(GameMode::QUICKRACE);
        PointAt(menu->RaceButton());
    }
    Log("global_match", "start");
}

void OnBoardingController::EndMenuTutorial() {
    ShowPanel(false);
    GameDataManager& data = *GameDataManager::instance;
    data.playerData->_isOnBoardingComplete = true;
    data.saveData();
    GameManager::_gameMode = GameMode::QUICKRACE;
    if (MainScreen* menu = Menu()) menu->OnClick_RaceButton();
    Log("game_modes", "start");
}

} // namespace zento
