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

bool IsOnboarding() { return GameDataManager::instance && !GameDataManager::instance->playerData->_isOnBoardingComplete; }

bool IsRacingOrMatchmaking() {
    const ScreenName current = ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None;
    return !IsOnboarding() && (ManageScenes::CurrentScene == Scenes::Game_Play || current == ScreenName::MatchMakingScreen);
}

// In one of its other views, or shown round there.
static bool IsGarageBusy() {
    const auto* garage = FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    if (ManageScenes::CurrentScene != Scenes::GarageScene || !garage) return false;
    return garage->m_GarageModeEnum != GarageModeEnum::DefaultView || !GameDataManager::instance->playerData->_isGarageOnBoardingComplete;
}

// The race that was chosen begins when all maps are there.
static bool IsDownloading() {
    const GameManager* game = GameManager::instance;
    return game && game->preDownloadingScreen && game->preDownloadingScreen->object.IsActive();
}

bool CanInterruptPlayer() {
    static constexpr std::array busy{ScreenName::None,
                                     ScreenName::LoginScreen,
                                     ScreenName::VerifyAccountPopUp,
                                     ScreenName::LoanOrFreeCarOptionScreen,
                                     ScreenName::MatchMakingScreen,
                                     ScreenName::CustomizableScreen,
                                     ScreenName::CoinAnimationScreen,
                                     ScreenName::CrateRewardScreen,
                                     ScreenName::ResultScreen, // over the menus, of a race that has ended meanwhile
                                     ScreenName::PlayerRankUpgradeScreen,
                                     ScreenName::PlayerLevelUpgradeScreen,
                                     ScreenName::PremiumPassRewardScreen};
    const ScreenName current = ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None;
    const bool isBoxOpen = PopupManager::instance && PopupManager::instance->isActive();
    return !IsOnboarding() && ManageScenes::CurrentScene != Scenes::Game_Play && !IsGarageBusy() && !IsDownloading() && !isBoxOpen && !Ads::IsShowing() &&
           std::ranges::find(busy, current) == busy.end();
}

bool CanOpenScreenNow() { return CanInterruptPlayer() && !ScreensManager::instance->isLoadingOpened; }

bool IsMainMenuIdle() {
    if (!CanOpenScreenNow() || ScreensManager::instance->currentScreen != ScreenName::MainMenu) return false;
    const auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    return !menu || !menu->HasOpenPanel();
}

} // namespace zento
