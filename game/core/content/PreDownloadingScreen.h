#pragma once
#include "game/Game.h"

namespace zento {

// Brings the content that every race needs onto the device, and shows how far it is. It never gives up: a failure
// offers to try again.
class PreDownloadingScreen : public Component {
public:
    using Progress = std::function<void(int64_t totalBytes, int64_t downloadedBytes, float percent)>;

    void ShowPreDownloading(const std::vector<std::string>& assetKeys, Action onSuccessAction, Progress onChangeProgressAction, Action onRetryAction);
    void ShowPreDownloading(Action onSuccessAction, Action onRetryAction); // the store's asset packs
    void OnResolutionChangeCallback(bool isTablet);
    Routine DisplayTips();

    void Created() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void ShowPanel();
    void ShowProgressGroup();
    void ShowProgress(int64_t total, int64_t downloaded, float fraction);
    void Finish(Action onSuccess);
    void ShowFailure(const std::string& message, Action onRetry);

    Ref<SceneObject> downloadProgressGO;
    Ref<Slider> downloadingPBar;
    Ref<Label> tipsTitleTxt, tipsDescTxt;
    Ref<AspectFitter> bg_AspectRatio;
    RoutineHandle tips;
};

} // namespace zento
