/*
 * Runs the full-screen loading overlay: Show builds the endless bar animation and cancels a
 * fade-out that is still marked as running, and Hide only starts the fade, which Frame then
 * carries out in real time before it deactivates the object. SetFadingOut switches everything that
 * differs between the two states. Tips come from the GameDataManager, and the proportions of the
 * background follow the GameManager.
 */
#include "game/core/ui/LoadingScreen.h"

#include "engine/math/Random.h"
#include "engine/render/Renderer.h"
#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiGroup.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LateFadeIn.h"

namespace zento {

// Empty as long as there is no GameDataManager. Callers must check for that before they use the
// size as a divisor.
static const std::vector<GameTips>& Tips() {
    static const std::vector<GameTips> noTips;
    return GameDataManager::instance ? GameDataManager::instance->gameTipsArray : noTips;
}

void LoadingScreen::Created() {
    if (GameManager* manager = GameManager::instance) {
        manager->OnResolutionChange.Add(this, &LoadingScreen::OnResolutionChangeCallback);
        // The event only reports later changes, so apply the current state now.
        OnResolutionChangeCallback(manager->Device_IsTab);
    }
    Screen_Base::Created();
}

// The overlay covers the 3D scene. The renderer saves time by drawing the scene less often.
void LoadingScreen::Activated() { Renderer::SetSceneCovered(true); }
void LoadingScreen::Deactivated() { Renderer::SetSceneCovered(false); }

void LoadingScreen::OnResolutionChangeCallback(bool isTablet) {
    const GameManager* manager = GameManager::instance;
    if (!manager || !bg_AspectRatio) return;
    constexpr float tabletRatio = 2;
    const bool usesTabletRatio = isTablet || manager->Device_IsTab;
    bg_AspectRatio->SetRatio(usesTabletRatio ? tabletRatio : manager->aspectScaleable);
}

void LoadingScreen::Show() {
    constexpr float fadeSeconds = 0.3f;
    sq.Stop();
    sq = TweenSequence(this);
    // All segments become invisible at time 0 of each pass, and then appear one after the other.
    // With four segments, a pass takes 1.2 s.
    for (const Ref<Picture>& segment : loadingBar_Image)
        if (segment) sq.Insert(0, TweenAlpha(*segment, 0, 0));
    for (const Ref<Picture>& segment : loadingBar_Image)
        if (segment) sq.Append(TweenAlpha(*segment, 1, fadeSeconds).Eased(Ease::Linear));
    sq.Repeat(endless);
    // An overlay that is still active, for example while it fades out, keeps its tip.
    if (!object.IsActive()) LoadingScreenAnimation();
    // Frame leaves the flag set when the fade ends, so this also restores an overlay that has been
    // hidden completely. Otherwise Frame would go on fading it out.
    if (isFadingOut) SetFadingOut(false);
    Screen_Base::Show();
}

void LoadingScreen::LoadingScreenAnimation() {
    sq.Restart();
    if (Tips().empty()) return;
    // The overlay often opens several times in a row, and each scene has its own. Keep the tip until the player has had time to read it.
    constexpr double minSecondsPerTip = 5;
    // Static, so that the overlays of all scenes share the tip and its time.
    static double nextTipTime = 0; // earliest real time for another tip
    static size_t tip = 0;
    const bool isTimeForNextTip = Time::RealNow() >= nextTipTime;
    if (isTimeForNextTip) {
        tip = size_t(Random::Range(0, int(Tips().size())));
        nextTipTime = Time::RealNow() + minSecondsPerTip;
    }
    ShowTip(tip % Tips().size()); // the number of tips may have changed
}

void LoadingScreen::ShowTip(size_t index) {
    if (tipsTitleTxt) tipsTitleTxt->SetText(Tips()[index].title);
    if (tipsDescTxt) tipsDescTxt->SetText(Tips()[index].desc);
}

void LoadingScreen::Hide(Action OnAnimComplete) {
    sq.Stop();
    hideTime = Time::RealNow();
    // The fade starts from the current alpha, so an overlay that is only half visible does not
    // flash up first.
    alphaAtHide = group->GetAlpha();
    SetFadingOut(true);
    // Runs at once, not when the fade has ended.
    CallOnce(OnAnimComplete);
}

void LoadingScreen::SetFadingOut(bool isFading) {
    isFadingOut = isFading;
    // LateFadeIn raises an alpha in every frame, which must not happen while Frame lowers it.
    fadeIn->SetEnabled(!isFading);
    group->SetBlocksPointers(!isFading);
    for (const Ref<Picture>& background : backgrounds) background->SetEnabled(!isFading); // they would be visible through the fading picture
    Renderer::SetSceneCovered(!isFading);
}

void LoadingScreen::Frame() {
    constexpr float fadeSeconds = 0.2f;
    if (!isFadingOut) return;
    // The speed is constant: from 1 the fade takes 0.2 s, from 0.5 only 0.1 s. From 0, the next
    // call of Frame deactivates the object.
    const float alpha = alphaAtHide - float(Time::RealNow() - hideTime) / fadeSeconds;
    if (alpha > 0) group->SetAlpha(alpha);
    else object.SetActive(false);
}

void LoadingScreen::OnReceiveMessage(const Parameters& _params) {
    // Without a parameter, the previous text stays.
    if (_params.empty() || _params[0].IsEmpty()) return;
    const std::string text = ParameterAt<std::string>(_params, 0);
    updateCustomTxt(text.empty() ? "Loading" : text);
}

void LoadingScreen::updateCustomTxt(const std::string& value) {
    if (customLoadingTxt) customLoadingTxt->SetText(value + "...");
}

Routine LoadingScreen::DisplayTips() {
    constexpr float secondsPerTip = 0.6f;
    if (Tips().empty()) co_return;
    size_t index = size_t(Random::Range(0, int(Tips().size())));
    // Starts at a random tip and continues in order. The list is checked again after each wait,
    // because an empty one would make the modulo below divide by zero.
    while (object.IsActive() && !Tips().empty()) {
        index %= Tips().size(); // the number of tips may have changed
        ShowTip(index);
        ++index;
        co_await RealSeconds(secondsPerTip);
    }
}

void LoadingScreen::Destroyed() { sq.Stop(); }

void LoadingScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("group", group)("fadeIn", fadeIn)("backgrounds", backgrounds)("loadingBar_Image", loadingBar_Image)("tipsTitleTxt", tipsTitleTxt)("tipsDescTxt",
                                                                                                                                             tipsDescTxt);
    fields("customLoadingTxt", customLoadingTxt)("bg_AspectRatio", bg_AspectRatio);
}

static const RegisterComponent<LoadingScreen> loadingScreen("LoadingScreen");

} // namespace zento
