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

static const std::string title = "Downloading Assets";

void PreDownloadingScreen::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("downloadProgressGO", downloadProgressGO)("downloadingPBar", downloadingPBar)("tipsTitleTxt", tipsTitleTxt);
    fields("tipsDescTxt", tipsDescTxt)("bg_AspectRatio", bg_AspectRatio);
}

void PreDownloadingScreen::Created() {
    if (!GameManager::instance) return;
    GameManager::instance->OnResolutionChange.Add(this, &PreDownloadingScreen::OnResolutionChangeCallback);
    OnResolutionChangeCallback(GameManager::instance->Device_IsTab);
}

void PreDownloadingScreen::Destroyed() {
    if (GameManager::instance) GameManager::instance->OnResolutionChange.Remove(this, &PreDownloadingScreen::OnResolutionChangeCallback);
}

void PreDownloadingScreen::OnResolutionChangeCallback(bool isTablet) {
    const bool isWide = isTablet || (GameManager::instance && GameManager::instance->Device_IsTab);
    if (bg_AspectRatio) bg_AspectRatio->SetRatio(isWide ? 2 : 1);
}

// ---- content by key ----

void PreDownloadingScreen::ShowPreDownloading(const std::vector<std::string>& assetKeys, Action onSuccessAction, Progress onChangeProgressAction,
                                              Action onRetryAction) {
    AddressableManager* content = AddressableManager::Instance();
    if (!content) return LogError("PreDownloadingScreen: there is no AddressableManager to download with.");
    ShowPanel();
    const Ref<PreDownloadingScreen> screen = this;
    const auto fail = [=](const std::string& message) {
        if (screen) screen->ShowFailure(message, onRetryAction);
    };
    const auto finish = [=] {
        if (screen) screen->Finish(onSuccessAction);
    };
    const auto progress = [=](int64_t total, int64_t downloaded, float percent) {
        if (onChangeProgressAction) onChangeProgressAction(total, downloaded, percent);
        if (screen) screen->ShowProgress(total, downloaded, percent);
    };
    StartRoutine(content->GetFileSize(assetKeys, [=, content = Ref(content)](int64_t size) {
        if (size == 0) return finish();
        screen->ShowProgressGroup();
        if (size > 0 && content) content->DownloadDependencies(assetKeys, finish, progress, fail);
        else fail(AddressableManager::downloadFailed);
    }));
}

// ---- the store's asset packs ----

void PreDownloadingScreen::ShowPreDownloading(Action onSuccessAction, Action onRetryAction) {
    AddressableManager* content = AddressableManager::Instance();
    if (!content) return LogError("PreDownloadingScreen: there is no AddressableManager to download with.");
    ShowPanel();
    const Ref<PreDownloadingScreen> screen = this;
    const auto log = [](const std::string& status) {
        if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_game_assets", "download_status", status);
    };
    const auto ready = [=](bool isComplete) {
        if (!screen) return;
        if (isComplete) screen->Finish(onSuccessAction);
        else screen->ShowProgressGroup();
    };
    const auto progress = [screen](uint64_t total, float downloaded, float fraction) {
        if (screen && total) screen->ShowProgress(int64_t(total), int64_t(downloaded), fraction);
    };
    const auto fail = [=](const std::string& message) {
        log("failed");
        if (!screen) return;
        screen->ShowFailure(message, [=] {
            if (onRetryAction) onRetryAction();
            log("retry");
        });
    };
    content->CheckAndClearOldAddressablesData([=, content = Ref(content)] {
        if (content) content->CheckAndDownloadCustomAssetPack(ready, progress, fail);
    });
}

// ---- what is shown ----

void PreDownloadingScreen::ShowPanel() {
    if (downloadingPBar) downloadingPBar->SetValue(0);
    object.SetActive(true);
}

void PreDownloadingScreen::ShowProgressGroup() {
    if (ScreensManager::instance) ScreensManager::instance->HideLoading();
    if (downloadProgressGO) downloadProgressGO->SetActive(true);
    tips.Stop();
    tips = StartRoutine(DisplayTips());
}

void PreDownloadingScreen::ShowProgress(int64_t total, int64_t downloaded, float fraction) {
    if (downloadingPBar) downloadingPBar->SetValue(fraction);
    if (tipsTitleTxt) tipsTitleTxt->SetText(title + " (" + AddressableManager::SizeToString(downloaded) + "/" + AddressableManager::SizeToString(total) + ")");
}

// Hidden first: what follows may show the panel again.
void PreDownloadingScreen::Finish(Action onSuccess) {
    tips.Stop();
    if (downloadProgressGO) downloadProgressGO->SetActive(false);
    object.SetActive(false);
    if (onSuccess) onSuccess();
}

void PreDownloadingScreen::ShowFailure(const std::string& message, Action onRetry) {
    if (tipsTitleTxt) tipsTitleTxt->SetText(message);
    if (!PopupManager::instance) return LogError("PreDownloadingScreen: there is no message box to offer a retry in.");
    PopupManager::instance->ShowPopup(this, message, "ALERT", "Ok", "", false, [this, onRetry = std::move(onRetry)] {
        if (downloadingPBar) downloadingPBar->SetValue(0);
        if (tipsTitleTxt) tipsTitleTxt->SetText(title);
        if (onRetry) onRetry();
    });
}

Routine PreDownloadingScreen::DisplayTips() {
    const auto all = []() -> const std::vector<GameTips>& {
        static const std::vector<GameTips> none;
        return GameDataManager::instance ? GameDataManager::instance->gameTipsArray : none;
    };
    size_t index = all().empty() ? 0 : size_t(Random::Range(0, int(all().size())));
    while (downloadProgressGO && downloadProgressGO->IsActive() && !all().empty()) {
        index %= all().size(); // the list may have changed
        if (tipsDescTxt) tipsDescTxt->SetText(all()[index++].desc);
        co_await RealSeconds(10);
    }
}

} // namespace zento
