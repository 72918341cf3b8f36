/*
 * Counts launches and wins in the preferences and opens the rating screen when enough of them have
 * come together. InitializeReviewInfo() has to run first, because the other methods compare the
 * counters that it loads. Both ShowReviewPopUp methods reset their counters and then start the
 * same routine, which waits for a suitable screen and makes the final checks.
 */
#include "engine/data/Preferences.h"
#include "engine/time/LocalTime.h"
#include "game/core/GameManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/ScreensManager.h"

#include <charconv>

// Asks the player to rate the game: after three wins, or after three launches with fewer wins.
namespace zento {

static constexpr int launchesBeforeAsking = 3, winsBeforeAsking = 3;

void GameManager::InitializeReviewInfo() {
    winCount = Preferences::GetInt("WinCount");
    shouldAskForReview = Preferences::GetInt("ShouldAskForReview", 1);
    appLaunchCount = Preferences::GetInt("LaunchCount");
    // A second call reloads the counters but doesn't count the same launch twice.
    if (isLaunchCounted) return;
    isLaunchCounted = true;
    ++appLaunchCount;
    Preferences::SetInt("LaunchCount", appLaunchCount);
}

void GameManager::ShowReviewPopUpForAppLaunch() {
    // With three or more wins, the request is left to ShowReviewPopUp(), and the launch counter
    // keeps its value.
    if (appLaunchCount < launchesBeforeAsking || winCount >= winsBeforeAsking) return;
    appLaunchCount = 0;
    winCount = 0;
    Preferences::SetInt("LaunchCount", 0);
    Preferences::SetInt("WinCount", 0);
    AskForReview();
}

// Resets the wins but not the launches, so the launches so far still count towards
// ShowReviewPopUpForAppLaunch().
void GameManager::ShowReviewPopUp() {
    if (winCount < winsBeforeAsking) return;
    winCount = 0;
    Preferences::SetInt("WinCount", 0);
    AskForReview();
}

void GameManager::AskForReview() { StartRoutine(AskForReviewWhenPossible()); }

static bool WasAskedRecently() {
    constexpr double minDaysBetweenRequests = 45, secondsPerDay = 86400;
    const std::string lastRequest = Preferences::GetText("LastRateAndReviewClicked"); // in seconds since 1970, or empty
    int64_t lastRequestTime = 0;
    const auto result = std::from_chars(lastRequest.data(), lastRequest.data() + lastRequest.size(), lastRequestTime);
    // An empty text can't be parsed, so a player who has no stored request counts as not asked
    // recently.
    const bool isTimeKnown = result.ec == std::errc();
    const int64_t startOfToday = TimeOfLocalHour(0, 0);
    // Measured from the start of today, not from now. After a request at 18:00, the difference is
    // 44.25 days on the 45th day after it and 45.25 on the 46th, so the player can be asked again
    // from the 46th day.
    return isTimeKnown && double(startOfToday - lastRequestTime) / secondsPerDay < minDaysBetweenRequests;
}

// The rating screen may open over the main menu, the garage and the selection of game modes.
static bool CanAskForReviewNow() {
    if (IsMainMenuIdle()) return true;
    const ScreenName currentScreen = ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None;
    return CanOpenScreenNow() && (currentScreen == ScreenName::Garage_CarSelection || currentScreen == ScreenName::GameModesSelectionScreen);
}

Routine GameManager::AskForReviewWhenPossible() {
    co_await Seconds(1.2f);
    co_await Until(CanAskForReviewNow);
    // Checked after the wait, which can be long. The counters were already reset, so a request
    // that is refused here needs new wins or launches before the next attempt.
    if (shouldAskForReview == 1 && !WasAskedRecently()) ScreensManager::instance->ShowScreen(ScreenName::RateUsNowScreen);
}

} // namespace zento
