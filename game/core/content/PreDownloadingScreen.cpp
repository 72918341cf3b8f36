/*
 * Shows a panel with a progress bar and changing tips while AddressableManager downloads content,
 * either by keys from the backend or as store packs. Both ShowPreDownloading functions open the
 * panel and hand over callbacks that lead back here. Success ends in Finish, which hides the panel
 * before it calls the caller's action. Failure ends in ShowFailure, whose message box runs the
 * caller's retry action; starting another download is left to that action. The tips run in a
 * routine of their own, held in the member tips.
 */
#include "game/core/content/PreDownloadingScreen.h"

#include "engine/data/Log.h"
#include "engine/math/Random.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Slider.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

static const RegisterComponent<PreDownloadingScreen> preDownloadingScreen("PreDownloadingScreen");

static const std::string defaultTitle = "Downloading Assets";

void PreDownloadingScreen::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("downloadProgressGO", downloadProgressGO)("downloadingPBar", downloadingPBar)("tipsTitleTxt", tipsTitleTxt);
    fields("tipsDescTxt", tipsDescTxt)("bg_AspectRatio", bg_AspectRatio);
}

void PreDownloadingScreen::Created() {
    if (!GameManager::instance) return;
    GameManager::instance->OnResolutionChange.Add(this, &PreDownloadingScreen::OnResolutionChangeCallback);
    // Sets the ratio for the current device right away, without waiting for a change of
    // resolution.
    OnResolutionChangeCallback(GameManager::instance->Device_IsTab);
}

void PreDownloadingScreen::Destroyed() {
    if (GameManager::instance) GameManager::instance->OnResolutionChange.Remove(this, &PreDownloadingScreen::OnResolutionChangeCallback);
}

void PreDownloadingScreen::OnResolutionChangeCallback(bool isTablet) {
    // Either source is enough: if isTablet is false but Device_IsTab is true, the ratio is still
    // 2.
    const bool isWide = isTablet || (GameManager::instance && GameManager::instance->Device_IsTab);
    if (bg_AspectRatio) bg_AspectRatio->SetRatio(isWide ? 2 : 1);
}

// ---- downloading content from the backend ----

void PreDownloadingScreen::ShowPreDownloading(const std::vector<std::string>& assetKeys, Action onSuccessAction, Progress onChangeProgressAction,
                                              Action onRetryAction) {
    AddressableManager* content = AddressableManager::Instance();
    if (!content) return LogError("PreDownloadingScreen: there is no AddressableManager to download with.");
    ShowPanel();
    const auto onDownloaded = WhileAlive(this, [this, onSuccessAction] { Finish(onSuccessAction); });
    const auto onFailed = WhileAlive(this, [this, onRetryAction](const std::string& message) { ShowFailure(message, onRetryAction); });
    // Unlike the other two callbacks, this one isn't tied to the screen as a whole: the caller
    // still gets the progress if the screen is gone, and only the display is skipped.
    const auto onProgress = [onChangeProgressAction, screen = Ref(this)](int64_t totalBytes, int64_t downloadedBytes, float fraction) {
        if (onChangeProgressAction) onChangeProgressAction(totalBytes, downloadedBytes, fraction);
        if (screen) screen->ShowProgress(totalBytes, downloadedBytes, fraction);
    };
    const auto onSizeKnown = [=, this, content = Ref(content)](int64_t missingBytes) {
        // If nothing is missing, the panel closes again before the progress and the tips are
        // shown.
        if (missingBytes == 0) return onDownloaded();
        ShowProgressAndTips();
        // A negative size is treated as a failure, as is a manager that no longer exists.
        if (missingBytes > 0 && content) content->DownloadDependencies(assetKeys, onDownloaded, onProgress, onFailed);
        else onFailed(AddressableManager::downloadFailed);
    };
    StartRoutine(content->GetFileSize(assetKeys, onSizeKnown));
}

// ---- downloading packs from the app store ----

static void LogDownloadStatus(const std::string& status) {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_game_assets", "download_status", status);
}

void PreDownloadingScreen::ShowPreDownloading(Action onSuccessAction, Action onRetryAction) {
    AddressableManager* content = AddressableManager::Instance();
    if (!content) return LogError("PreDownloadingScreen: there is no AddressableManager to download with.");
    ShowPanel();
    // Receives false when a download is about to begin and true when the packs are ready. If no
    // pack is missing, only true arrives.
    const auto onReady = WhileAlive(this, [this, onSuccessAction](bool isComplete) {
        if (isComplete) Finish(onSuccessAction);
        else ShowProgressAndTips();
    });
    const auto onProgress = WhileAlive(this, [this](uint64_t totalBytes, float downloadedBytes, float fraction) {
        // Without a total size there is nothing useful to display, so the bar and the title stay
        // as they are.
        if (totalBytes != 0) ShowProgress(int64_t(totalBytes), int64_t(downloadedBytes), fraction);
    });
    const auto retry = [onRetryAction] {
        if (onRetryAction) onRetryAction();
        LogDownloadStatus("retry");
    };
    // The failure is logged even if the screen no longer exists; only the message needs the
    // screen.
    const auto onFailed = [retry, screen = Ref(this)](const std::string& message) {
        LogDownloadStatus("failed");
        if (screen) screen->ShowFailure(message, retry);
    };
    const auto startDownload = [=, content = Ref(content)] {
        if (content) content->CheckAndDownloadCustomAssetPack(onReady, onProgress, onFailed);
    };
    // The download is passed on as a callback, so that it starts only when the manager calls it in
    // the course of clearing old data.
    content->CheckAndClearOldAddressablesData(startDownload);
}

// ---- the panel ----

void PreDownloadingScreen::ShowPanel() {
    if (downloadingPBar) downloadingPBar->SetValue(0);
    object.SetActive(true);
}

void PreDownloadingScreen::ShowProgressAndTips() {
    if (ScreensManager::instance) ScreensManager::instance->HideLoading();
    // Has to be active before the routine starts, because the loop in DisplayTips ends when it
    // finds this object inactive.
    if (downloadProgressGO) downloadProgressGO->SetActive(true);
    // Otherwise a second call, for example after a retry, would leave two routines writing to the
    // same label.
    tips.Stop();
    tips = StartRoutine(DisplayTips());
}

void PreDownloadingScreen::ShowProgress(int64_t totalBytes, int64_t downloadedBytes, float fraction) {
    if (downloadingPBar) downloadingPBar->SetValue(fraction);
    if (!tipsTitleTxt) return;
    // The downloaded size comes first in the text, although the total comes first in the
    // parameters.
    const std::string sizes = AddressableManager::SizeToString(downloadedBytes) + "/" + AddressableManager::SizeToString(totalBytes);
    tipsTitleTxt->SetText(defaultTitle + " (" + sizes + ")");
}

void PreDownloadingScreen::Finish(Action onSuccess) {
    tips.Stop();
    if (downloadProgressGO) downloadProgressGO->SetActive(false);
    object.SetActive(false);
    if (onSuccess) onSuccess(); // after hiding the panel, because this call can start the next download
}

// The panel stays open behind the message box. Without a PopupManager, the message appears only in
// the title and no retry is offered.
void PreDownloadingScreen::ShowFailure(const std::string& message, Action onRetry) {
    if (tipsTitleTxt) tipsTitleTxt->SetText(message);
    if (!PopupManager::instance) return LogError("PreDownloadingScreen: there is no message box to offer a retry in.");
    // The bar and the title are reset before onRetry is called, so that they don't overwrite what
    // a new download displays.
    const auto retry = [this, onRetry = std::move(onRetry)] {
        if (downloadingPBar) downloadingPBar->SetValue(0);
        if (tipsTitleTxt) tipsTitleTxt->SetText(defaultTitle);
        if (onRetry) onRetry();
    };
    PopupManager::instance->ShowPopup(this, message, "ALERT", "Ok", "", false, retry);
}

// The empty list is static because the function returns a reference, which must stay valid after
// the return.
static const std::vector<GameTips>& AllTips() {
    static const std::vector<GameTips> noTips;
    return GameDataManager::instance ? GameDataManager::instance->gameTipsArray : noTips;
}

Routine PreDownloadingScreen::DisplayTips() {
    constexpr float secondsPerTip = 10;
    // Only the first tip is random; the others follow in the order of the list. With 4 tips and a
    // start at index 2, the order is 2, 3, 0, 1.
    size_t index = AllTips().empty() ? 0 : size_t(Random::Range(0, int(AllTips().size())));
    // The list is checked again after each wait, because the modulo below would divide by zero if
    // it had become empty.
    while (downloadProgressGO && downloadProgressGO->IsActive() && !AllTips().empty()) {
        index %= AllTips().size(); // the backend can replace the list while it is shown
        if (tipsDescTxt) tipsDescTxt->SetText(AllTips()[index].desc);
        ++index;
        co_await RealSeconds(secondsPerTip);
    }
}

} // namespace zento
