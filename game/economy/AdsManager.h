#pragma once
#include "engine/device/Ads.h"
#include "game/Game.h"

namespace zento {

// The one way to advertisements. It keeps one of each kind loaded, and holds to what the configuration allows.
class AdsManager : public Component {
public:
    static inline Ref<AdsManager> instance;
    using WatchDone = std::function<void(bool isRewarded)>;

    bool isRewardedVideoAvailableToShow = false;
    bool canShowAdsToThisUser = false; // those between screens; every reply with the player's entitlements says it
    Event<> callbackOnRewardedAdsAvailable, callbackOnRewardedAdsFailedToLoad;

    void InitializeAdSdk();                    // once
    void StartForNewcomer();                   // who is still shown round, and sees none but those that he asks for
    void ResetForNextPlayer();                 // the next one may be a newcomer
    void ShowRewardedAd(WatchDone onComplete); // a second call takes the place of the first, which hears nothing
    void ShowRewardedAd(const Object* owner, WatchDone onComplete) { ShowRewardedAd(WhileAlive(owner, std::move(onComplete))); }
    void ShowRewardedAdOrNotice(const Object* owner, Action onRewarded, Action onLeft = nullptr); // tells the player when there is nothing to watch
    void ShowInterstitialAd(Action callback = nullptr);                                           // called at once when none is due
    bool CanShowRewardedAds() const;
    bool IsRewardedAdLoading() const; // and an offer has to wait for it
    bool CanShowInterstitialAds() const;
    bool IsRewardedAdReadyToShow() const;
    void LoadRewardedAd();
    void LoadInterstitialAd();

    void Created() override;
    void FirstFrame() override;

private:
    void OnSdkInitialized();
    void InitializeInterstialAds();
    void InitializeRewardedAds();

    void OnRewardedAdLoadedEvent(const AdReport&);
    void OnRewardedAdFailedEvent(const AdReport&);
    void OnRewardedAdFailedToDisplayEvent(const AdReport&);
    void OnRewardedAdDisplayedEvent(const AdReport&);
    void OnRewardedAdClickedEvent(const AdReport&);
    void OnRewardedAdDismissedEvent(const AdReport&);
    void OnRewardedAdReceivedRewardEvent(const AdReport&);
    void OnInterstitialAdLoadedEvent(const AdReport&);
    void OnInterstitialAdFailedEvent(const AdReport&);
    void OnInterstitialAdFailedToDisplayEvent(const AdReport&);
    void OnInterstitialAdDisplayedEvent(const AdReport&);
    void OnInterstitialAdClickedEvent(const AdReport&);
    void OnInterstitialAdDismissedEvent(const AdReport&);
    void OnAdRevenuePaidEvent(const AdReport& report);

    double m_lastAdCompleteTime = 0;                                  // real seconds since the start, when one between screens was last asked for
    int m_totalInterstitialAdsCount = 0, m_totalRewardedAdsCount = 0; // of this run
    std::string sdkKey, rewardedUnit, interstitialUnit, platform;
    int interstitialRetryAttempt = 0, rewardedRetryAttempt = 0;
    Action onCompleteAdAction;
    WatchDone OnWatchAdComplete;
    bool wasShown = false;        // else there was none for OnWatchAdComplete
    bool isOnlyAsked = false;     // see StartForNewcomer
    bool showsWhenLoaded = false; // OnWatchAdComplete waits for one that is on its way
};

// Between two screens. What follows may wait until it is closed.
inline void ShowInterstitialAd(Action onDone = nullptr) {
    if (AdsManager::instance) AdsManager::instance->ShowInterstitialAd(std::move(onDone));
    else CallOnce(onDone);
}

} // namespace zento
