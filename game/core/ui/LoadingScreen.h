#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

class LateFadeIn;

// The full-screen loading overlay. It has an animated bar, a line of text and a tip for players. Call ScreensManager::ShowLoading to show it. It fades out,
// because it would only flash if the game loads quickly.
class LoadingScreen : public Screen_Base {
public:
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override; // starts to fade out; the player can already use the screen behind the overlay
    void Frame() override;
    void OnReceiveMessage(const Parameters& _params) override; // parameters: the text to show
    void updateCustomTxt(const std::string& value);            // shows the text, followed by "..."
    void LoadingScreenAnimation();                             // restarts the animation of the bar, and shows a random tip if it is time for another one
    Routine DisplayTips();                                     // shows one tip after the other
    void OnResolutionChangeCallback(bool isTablet);
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void ShowTip(size_t index);
    void SetFadingOut(bool isFading); // true: the overlay lets clicks through, and the scene behind it is drawn again

    Ref<UiGroup> group;                         // everything that the overlay shows
    Ref<LateFadeIn> fadeIn;                     // disabled while the overlay fades out
    std::vector<Ref<Picture>> backgrounds;      // plain colours behind the picture; hidden while the overlay fades out
    std::vector<Ref<Picture>> loadingBar_Image; // segments of the bar, from left to right
    Ref<Label> tipsTitleTxt, tipsDescTxt, customLoadingTxt;
    Ref<AspectFitter> bg_AspectRatio;
    Sequence sq; // the animation of the bar
    bool isFadingOut = false;
    double hideTime = 0;   // real time at which the overlay began to fade out
    float alphaAtHide = 0; // 0: the overlay had not become visible yet
};

} // namespace zento
