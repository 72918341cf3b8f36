#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// The full loading overlay: a moving bar, a line of text and a tip. Shown through ScreensManager::ShowLoading.
class LoadingScreen : public Screen_Base {
public:
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void OnReceiveMessage(const Parameters& _params) override; // [text]
    void updateCustomTxt(const std::string& value);
    void LoadingScreenAnimation(); // from the start, with another tip
    Routine DisplayTips();
    void OnResolutionChangeCallback(bool isTablet);
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void ShowTip(size_t index);
    std::vector<Ref<Picture>> loadingBar_Image;
    Ref<Label> tipsTitleTxt, tipsDescTxt, customLoadingTxt;
    Ref<AspectFitter> bg_AspectRatio;
    Sequence sq;
};

} // namespace zento
