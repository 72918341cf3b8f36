#pragma once
#include "game/Game.h"

namespace zento {

// Downloads the content that all races need, and shows the progress and some tips. After a failure, the player can only try again.
class PreDownloadingScreen : public Component {
public:
    using Progress = std::function<void(int64_t totalBytes, int64_t downloadedBytes, float fraction)>;

    // Downloads content from the backend.
    void ShowPreDownloading(const std::vector<std::string>& assetKeys, Action onSuccessAction, Progress onChangeProgressAction, Action onRetryAction);
    // Downloads the packs of the app store.
    void ShowPreDownloading(Action onSuccessAction, Action onRetryAction);
    void OnResolutionChangeCallback(bool isTablet);
    Routine DisplayTips();

    void Created() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void ShowPanel();
    void ShowProgressAndTips();
    void ShowProgress(int64_t totalBytes, int64_t downloadedBytes, float fraction);
    void Finish(Action onSuccess); // hides the panel
    void ShowFailure(const std::string& message, Action onRetry);

    Ref<SceneObject> downloadProgressGO;
    Ref<Slider> downloadingPBar;
    Ref<Label> tipsTitleTxt, tipsDescTxt;
    Ref<AspectFitter> bg_AspectRatio;
    RoutineHandle tips; // runs DisplayTips()
};

} // namespace zento
