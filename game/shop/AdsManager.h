#pragma once
#include "engine/device/Ads.h"
#include "game/Game.h"

namespace zento {

// Loads and shows advertisements. There are two kinds: the player chooses to watch a rewarded ad, and gets something for it. An interstitial ad
// appears by itself between two screens. One ad of each kind is always kept loaded. The backend limits how many are shown.
class AdsManager : public Component {
public:
    static inline Ref<AdsManager> instance;
    using WatchDone = std::function<void(bool isRewarded)>; // false if the player left early, or if no ad could be shown

    bool isRewardedVideoAvailableToShow = false; // true if a rewarded ad has loaded and hasn't been shown yet
    bool canShowAdsToThisUser = false;           // false for players who have paid for "no ads"; they see no interstitial ads
    Event<> callbackOnRewardedAdsAvailable, callbackOnRewardedAdsFailedToLoad;

    // ---- start ----
    void InitializeAdSdk(); // starts the service if it isn't running yet, and allows interstitial ads
    // Starts the service without interstitial ads. Players who are still in the tutorial can watch rewarded ads, but aren't interrupted.
    void StartWithRewardedAdsOnly();
    // Turns interstitial ads off. They are allowed again when a player has logged in who has finished the tutorial.
    void ResetForNextPlayer();

    // ---- rewarded ads ----
    void ShowRewardedAd(WatchDone onComplete); // replaces an `onComplete` that hasn't been called yet
    void ShowRewardedAd(const Object* owner, WatchDone onComplete) { ShowRewardedAd(WhileAlive(owner, std::move(onComplete))); }
    // Calls `onRewarded` or `onNotRewarded`. If there is no ad to watch, it also tells the player.
    void ShowRewardedAdOrNotice(const Object* owner, Action onRewarded, Action onNotRewarded = nullptr);
    bool CanShowRewardedAds() const;  // false until an ad has loaded, and after the player has watched as many as the backend allows
    bool IsRewardedAdLoading() const; // true while a button that offers a rewarded ad has to wait for it
    bool IsRewardedAdReadyToShow() const;
    void LoadRewardedAd();

    // ---- interstitial ads ----
    void ShowInterstitialAd(Action callback = nullptr); // `callback` is called when the ad has closed, or immediately if none is shown
    bool CanShowInterstitialAds() const;
    void LoadInterstitialAd();

    void Created() override;
    void FirstFrame() override;

private:
    void OnSdkInitialized();
    void Listen(AdKind kind, AdEvent event, void (AdsManager::*handler)(const AdReport&));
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

    double m_lastAdCompleteTime = 0;                                  // when the last interstitial ad was requested, in real seconds since the start
    int m_totalInterstitialAdsCount = 0, m_totalRewardedAdsCount = 0; // ads shown since the game was started
    std::string sdkKey, rewardedUnit, interstitialUnit, platform;
    int interstitialRetryAttempt = 0, rewardedRetryAttempt = 0; // how often loading has failed in a row
    Action onCompleteAdAction;                                  // called when the interstitial ad has closed
    WatchDone OnWatchAdComplete;                                // called when the rewarded ad has closed or the player has earned the reward
    bool wasRewardedAdDisplayed = false;                        // false if there was no ad to show for the latest request
    bool hasRewardedAdsOnly = false;                            // true while the service runs without interstitial ads
    bool showsRewardedAdWhenLoaded = false;                     // true while the player waits for a rewarded ad to load
};

// Shows an interstitial ad if one is due. `onDone` is called when the ad has closed, or immediately if none is shown.
inline void ShowInterstitialAd(Action onDone = nullptr) {
    if (AdsManager::instance) AdsManager::instance->ShowInterstitialAd(std::move(onDone));
    else CallOnce(onDone);
}

} // namespace zento
