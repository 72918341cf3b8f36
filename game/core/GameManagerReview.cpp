#include "engine/data/Preferences.h"
#include "engine/time/LocalTime.h"
#include "game/core/GameManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/ScreensManager.h"

#include <charconv>

// When the player is asked to rate the game: after wins, or after some starts without any.
namespace zento {

static constexpr double daysOfPeace = 45;

void GameManager::InitializeReviewInfo() {
    winCount = Preferences::GetInt("WinCount");
    shouldAskForReview = Preferences::GetInt("ShouldAskForReview", 1);
    appLaunchCount = Preferences::GetInt("LaunchCount");
    if (std::exchange(isLaunchCounted, true)) return; // back from a race
    Preferences::SetInt("LaunchCount", ++appLaunchCount);
}

void GameManager::ShowReviewPopUpForAppLaunch() {
    if (appLaunchCount <= 2 || winCount > 2) return;
    appLaunchCount = winCount = 0;
    Preferences::SetInt("LaunchCount", 0);
    Preferences::SetInt("WinCount", 0);
    AskForReview();
}

void GameManager::ShowReviewPopUp() {
    if (winCount <= 2) return;
    winCount = 0;
    Preferences::SetInt("WinCount", 0);
    AskForReview();
}

void GameManager::AskForReview() { StartRoutine(AskForReviewLater()); }

static bool WasAskedLately() {
    const std::string stored = Preferences::GetText("LastRateAndReviewClicked");
    int64_t clicked = 0;
    if (std::from_chars(stored.data(), stored.data() + stored.size(), clicked).ec != std::errc()) return false;
    return double(TimeOfLocalHour(0, 0) - clicked) / 86400 < daysOfPeace;
}

// Whoever has gone on to a purchase or a race is asked when he is back.
static bool MayAsk() {
    if (IsMainMenuIdle()) return true;
    const ScreenName current = ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None;
    return CanOpenScreenNow() && (current == ScreenName::Garage_CarSelection || current == ScreenName::GameModesSelectionScreen);
}

Routine GameManager::AskForReviewLater() {
    co_await Seconds(1.2f);
    co_await Until(MayAsk);
    if (shouldAskForReview == 1 && !WasAskedLately()) ScreensManager::instance->ShowScreen(ScreenName::RateUsNowScreen);
}

} // namespace zento
