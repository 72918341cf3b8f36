/*
 * Decides from the current state of the game whether the player may be interrupted. The checks
 * build on each other: CanInterruptPlayer rules out the tutorial, races, a busy garage, downloads,
 * message boxes, ads and a list of screens; CanOpenScreenNow adds the loading overlay, and
 * IsMainMenuIdle adds the main menu. No result is stored, so an answer holds only for the moment
 * of the call and has to be requested again after a wait.
 */
#include "game/core/ui/AtRest.h"

#include "engine/device/Ads.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/PreDownloadingScreen.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"

#include <algorithm>
#include <array>

namespace zento {

// Without a ScreensManager the result is None, which CanInterruptPlayer treats as a screen that
// must not be interrupted.
static ScreenName CurrentScreen() { return ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None; }
static bool IsInRace() { return ManageScenes::CurrentScene == Scenes::Game_Play; }
static bool IsMessageBoxOpen() { return PopupManager::instance && PopupManager::instance->isActive(); }

// Returns false as long as there is no GameDataManager.
bool IsOnboarding() { return GameDataManager::instance && !GameDataManager::instance->playerData->_isOnBoardingComplete; }

bool IsRacingOrMatchmaking() { return !IsOnboarding() && (IsInRace() || CurrentScreen() == ScreenName::MatchMakingScreen); }

// Returns true if the garage shows a special view, such as the upgrades, or is introduced to a new player.
static bool IsGarageBusy() {
    const auto* garage = FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    // The view matters only while the garage scene is current and its screen can be found;
    // otherwise the garage isn't busy.
    if (ManageScenes::CurrentScene != Scenes::GarageScene || !garage) return false;
    return garage->m_GarageModeEnum != GarageModeEnum::DefaultView || !GameDataManager::instance->playerData->_isGarageOnBoardingComplete;
}

// The screen is active from the start of the size check until the download succeeds, so waiting
// for a retry counts as well.
static bool IsDownloadingMaps() {
    const GameManager* game = GameManager::instance;
    return game && game->preDownloadingScreen && game->preDownloadingScreen->object.IsActive();
}

bool CanInterruptPlayer() {
    // The player has to finish these screens first, or has just won something.
    static constexpr std::array uninterruptibleScreens{ScreenName::None,
                                                       ScreenName::LoginScreen,
                                                       ScreenName::VerifyAccountPopUp,
                                                       ScreenName::LoanOrFreeCarOptionScreen,
                                                       ScreenName::MatchMakingScreen,
                                                       ScreenName::CustomizableScreen,
                                                       ScreenName::CoinAnimationScreen,
                                                       ScreenName::CrateRewardScreen,
                                                       ScreenName::ResultScreen, // can open over the menus if the race is over before the player reconnects
                                                       ScreenName::PlayerRankUpgradeScreen,
                                                       ScreenName::PlayerLevelUpgradeScreen,
                                                       ScreenName::PremiumPassRewardScreen};
    if (IsOnboarding() || IsInRace()) return false;
    if (IsGarageBusy() || IsDownloadingMaps()) return false;
    if (IsMessageBoxOpen() || Ads::IsShowing()) return false;
    // Screens that aren't listed may be interrupted, so a new screen that the player has to finish
    // must be added to the list.
    return std::ranges::find(uninterruptibleScreens, CurrentScreen()) == uninterruptibleScreens.end();
}

// The instance needs no check of its own: without it, CurrentScreen() returns None,
// CanInterruptPlayer() is false and the right side isn't evaluated.
bool CanOpenScreenNow() { return CanInterruptPlayer() && !ScreensManager::instance->isLoadingOpened; }

bool IsMainMenuIdle() {
    if (!CanOpenScreenNow() || CurrentScreen() != ScreenName::MainMenu) return false;
    const auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    // If the MainScreen component can't be found, no panel can be open, and the menu counts as
    // idle.
    return !menu || !menu->HasOpenPanel();
}

} // namespace zento
