#pragma once
#include "engine/time/Routine.h"
#include "game/core/ui/Screen_Base.h"

// What the core calls of shop and rewards. While the screen is missing, ScreensManager::GetScreen gives none.
namespace zento {

class AdsManager : public Component {
public:
    static inline Ref<AdsManager> instance;
    bool canShowAdsToThisUser = true;
    virtual void InitializeAdSdk() = 0; // once
    virtual void ShowRewardedAd(std::function<void(bool isWatched)> onDone) { onDone(false); }
    virtual void ShowInterstitialAd(Action onDone) { CallOnce(onDone); } // only if one is due
};

// Between two screens. What follows may wait until it is closed.
inline void ShowInterstitialAd(Action onDone = nullptr) {
    if (AdsManager::instance) AdsManager::instance->ShowInterstitialAd(std::move(onDone));
    else CallOnce(onDone);
}

// The posters of the world.
class ADPosterManager : public Component {
public:
    static inline Ref<ADPosterManager> instance;
    virtual Routine LandingScreenPoster() = 0; // fills those of the landing scene
    virtual void GameplayPoster() {}           // and of a race
    virtual void ReleaseAdPosters() {}
    virtual void ReleaseLandingScreenPoster() {}
};

class ProfileController : public Screen_Base {
public:
    virtual void ProfileDetailsAPI() = 0; // asks for the profile again
};

class SpinWheelScreen : public Screen_Base {
public:
    virtual bool isSpinning() const = 0;
};

} // namespace zento
