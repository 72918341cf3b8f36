/*
 * Keeps one rewarded and one interstitial ad loaded through the ad service, and decides whether a
 * request to show one is granted. Created reads the keys, FirstFrame subscribes to the service's
 * start, and OnSdkInitialized then attaches the event handlers and requests the first ads. From
 * there the events drive everything: a failed load is tried again after a growing delay, and a
 * closed ad or one that couldn't be displayed is replaced by a new load. A caller's callback is
 * stored while its ad is pending, and CallOnce uses it up, so that later events of the same ad
 * don't report twice.
 */
#include "game/shop/AdsManager.h"

#include "engine/device/Analytics.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/config/GameConfigSO.h"

#include <cmath>

namespace zento {

static const RegisterComponent<AdsManager> adsManager("AdsManager");

static void LogAdEvent(const char* parameter, const char* value) {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_ads", parameter, value);
}
static void LogRewardedAd(const char* value) { LogAdEvent("on_rewarded_ad", value); }
static void LogInterstitialAd(const char* value) { LogAdEvent("on_interstitial_ad", value); }

// Read again at every check, so a changed limit counts from the next request on. Without a
// GameDataManager, the defaults of AdsSettings apply.
static AdsSettings Settings() { return GameDataManager::instance ? GameDataManager::instance->adsSettings : AdsSettings(); }

// Returns the seconds to wait before loading is tried again. They double with each failure, up to 64.
static float RetryDelay(int failureCount) { return std::exp2(float(std::min(6, failureCount))); }

// ---- start ----

void AdsManager::Created() {
    // A second instance stops here and reads no configuration.
    if (!RegisterSingleton(*this, instance)) return;
    const auto configValue = [](const char* key) { return GameConfigSO::Instance().GetConfigProperty(key).value_or(""); };
    sdkKey = configValue("ADS_KEY");
    rewardedUnit = configValue("ADS_REWARDED_UNIT");
    interstitialUnit = configValue("ADS_INTERSTITIAL_UNIT");
    platform = configValue("ADS_PLATFORM");
}

void AdsManager::FirstFrame() { Ads::started.Add(this, &AdsManager::OnSdkInitialized); }

void AdsManager::InitializeAdSdk() {
    // Cleared even if the service already runs. This is how a change from rewarded ads only to
    // both kinds takes effect without a restart.
    hasRewardedAdsOnly = false;
    if (Ads::IsStarted()) return;
    LogAdEvent("initialize", "started");
    Ads::SetKey(sdkKey);
    Ads::Start();
}

void AdsManager::StartWithRewardedAdsOnly() {
    if (Ads::IsStarted() || !Settings().enable_ads) return;
    InitializeAdSdk();
    // Must come after InitializeAdSdk, which clears this flag.
    hasRewardedAdsOnly = true;
}

void AdsManager::ResetForNextPlayer() {
    canShowAdsToThisUser = false;
    // Must stay false while the service isn't running. Otherwise, ShowRewardedAd would wait for an ad that never loads.
    hasRewardedAdsOnly = Ads::IsStarted();
}

// The handlers are attached before the first load of their kind, so that its result can't be
// missed. Interstitial ads are loaded even while only rewarded ads are allowed;
// CanShowInterstitialAds is what holds them back.
void AdsManager::OnSdkInitialized() {
    LogAdEvent("initialize", "completed");
    Ads::ShowDebugOverlay(false);
    Listen(AdKind::Rewarded, AdEvent::Loaded, &AdsManager::OnRewardedAdLoadedEvent);
    Listen(AdKind::Rewarded, AdEvent::LoadFailed, &AdsManager::OnRewardedAdFailedEvent);
    Listen(AdKind::Rewarded, AdEvent::DisplayFailed, &AdsManager::OnRewardedAdFailedToDisplayEvent);
    Listen(AdKind::Rewarded, AdEvent::Displayed, &AdsManager::OnRewardedAdDisplayedEvent);
    Listen(AdKind::Rewarded, AdEvent::Clicked, &AdsManager::OnRewardedAdClickedEvent);
    Listen(AdKind::Rewarded, AdEvent::Hidden, &AdsManager::OnRewardedAdDismissedEvent);
    Listen(AdKind::Rewarded, AdEvent::RewardReceived, &AdsManager::OnRewardedAdReceivedRewardEvent);
    Listen(AdKind::Interstitial, AdEvent::RevenuePaid, &AdsManager::OnAdRevenuePaidEvent);
    Listen(AdKind::Rewarded, AdEvent::RevenuePaid, &AdsManager::OnAdRevenuePaidEvent);
    InitializeInterstialAds();
    InitializeRewardedAds();
}

void AdsManager::Listen(AdKind kind, AdEvent event, void (AdsManager::*handler)(const AdReport&)) { Ads::EventFor(kind, event).Add(this, handler); }

void AdsManager::InitializeInterstialAds() {
    Listen(AdKind::Interstitial, AdEvent::Loaded, &AdsManager::OnInterstitialAdLoadedEvent);
    Listen(AdKind::Interstitial, AdEvent::LoadFailed, &AdsManager::OnInterstitialAdFailedEvent);
    Listen(AdKind::Interstitial, AdEvent::DisplayFailed, &AdsManager::OnInterstitialAdFailedToDisplayEvent);
    Listen(AdKind::Interstitial, AdEvent::Displayed, &AdsManager::OnInterstitialAdDisplayedEvent);
    Listen(AdKind::Interstitial, AdEvent::Clicked, &AdsManager::OnInterstitialAdClickedEvent);
    Listen(AdKind::Interstitial, AdEvent::Hidden, &AdsManager::OnInterstitialAdDismissedEvent);
    LoadInterstitialAd();
}

void AdsManager::InitializeRewardedAds() {
    if (Ads::IsStarted()) LoadRewardedAd();
}

// ---- rewarded ads ----

bool AdsManager::CanShowRewardedAds() const { return isRewardedVideoAvailableToShow && m_totalRewardedAdsCount < Settings().max_rewarded_ads; }
// Also true while an ad is on the screen and during the delay after a failed load, because the
// flag only returns to true with the next loaded ad.
bool AdsManager::IsRewardedAdLoading() const { return Ads::IsStarted() && !isRewardedVideoAvailableToShow; }
// Asks the service itself, whereas isRewardedVideoAvailableToShow is kept up to date by the
// events. ShowRewardedAd needs both to agree.
bool AdsManager::IsRewardedAdReadyToShow() const { return Ads::IsStarted() && Ads::IsReady(AdKind::Rewarded, rewardedUnit); }

// Covers the screen while the player waits for an ad. Otherwise they could start a race, and the ad would open there.
static void ShowLoadingOverlay() {
    if (ScreensManager::instance) ScreensManager::instance->ShowLoading(true);
}
static void HideLoadingOverlay() {
    if (ScreensManager::instance) ScreensManager::instance->HideLoading();
}

// A request ends in one of three ways: it waits for an ad that is loading, it is refused at once
// with false, or the ad is shown and its events give the answer. The callback is stored first
// because all three need it.
void AdsManager::ShowRewardedAd(WatchDone onComplete) {
    OnWatchAdComplete = std::move(onComplete);
    wasRewardedAdDisplayed = false;
    StartWithRewardedAdsOnly();

    // During the tutorial, the ad may still be loading. The player waits for it, unless loading has already failed.
    const bool hasLoadingFailed = rewardedRetryAttempt > 0;
    // Evaluated after StartWithRewardedAdsOnly, which may just have set hasRewardedAdsOnly. If the
    // service has only now been started, no ad is ready and the failure count is 0, so the player
    // waits. After one failed load the count is 1, and the request is refused below instead,
    // although another load is already planned.
    showsRewardedAdWhenLoaded = hasRewardedAdsOnly && !IsRewardedAdReadyToShow() && !hasLoadingFailed;
    if (showsRewardedAdWhenLoaded) {
        ShowLoadingOverlay();
        return;
    }
    if (!CanShowRewardedAds() || !IsRewardedAdReadyToShow()) {
        CallOnce(OnWatchAdComplete, false);
        return;
    }
    LogRewardedAd("show_request");
    // Counted when the ad is requested. A request that had to wait returns above, and is counted
    // when OnRewardedAdLoadedEvent repeats it.
    ++m_totalRewardedAdsCount;
    Ads::Show(AdKind::Rewarded, rewardedUnit);
}

// `onRewarded` is called without a check, so it must not be empty; `onNotRewarded` may be.
void AdsManager::ShowRewardedAdOrNotice(const Object* owner, Action onRewarded, Action onNotRewarded) {
    ShowRewardedAd(owner, [this, onRewarded = std::move(onRewarded), onNotRewarded = std::move(onNotRewarded)](bool isRewarded) {
        if (isRewarded) {
            onRewarded();
            return;
        }
        if (onNotRewarded) onNotRewarded();
        // Separates the two meanings of false: a player who closed a displayed ad early needs no
        // notice, but one who saw no ad does.
        if (!wasRewardedAdDisplayed) PopupManager::instance->ShowPopup("No Ads available", "INFO", "OK");
    });
}

void AdsManager::LoadRewardedAd() {
    LogRewardedAd("load_request");
    isRewardedVideoAvailableToShow = false;
    Ads::Load(AdKind::Rewarded, rewardedUnit);
}

void AdsManager::OnRewardedAdLoadedEvent(const AdReport&) {
    LogRewardedAd("loaded");
    rewardedRetryAttempt = 0;
    // Must be set before ShowRewardedAd is called below, because CanShowRewardedAds refuses the ad
    // otherwise.
    isRewardedVideoAvailableToShow = true;
    callbackOnRewardedAdsAvailable.Raise();
    if (!showsRewardedAdWhenLoaded) return;
    showsRewardedAdWhenLoaded = false;
    HideLoadingOverlay();
    // Takes the waiting callback out of the member and passes it through the whole request again,
    // so the limit and the readiness are checked now.
    ShowRewardedAd(std::exchange(OnWatchAdComplete, nullptr));
}

void AdsManager::OnRewardedAdFailedEvent(const AdReport&) {
    LogRewardedAd("failed");
    // Raised before the delay is calculated: the first failure waits 2 seconds, the third 8, and
    // from the sixth on it is 64.
    ++rewardedRetryAttempt;
    CallAfter(RetryDelay(rewardedRetryAttempt), [this] { LoadRewardedAd(); });
    callbackOnRewardedAdsFailedToLoad.Raise();
    // A waiting player is released at the first failure, and isn't kept behind the overlay until
    // the next attempt.
    if (!showsRewardedAdWhenLoaded) return;
    showsRewardedAdWhenLoaded = false;
    HideLoadingOverlay();
    CallOnce(OnWatchAdComplete, false);
}

void AdsManager::OnRewardedAdFailedToDisplayEvent(const AdReport&) {
    LogRewardedAd("display_failed");
    LoadRewardedAd();
    CallOnce(OnWatchAdComplete, false);
}

void AdsManager::OnRewardedAdDisplayedEvent(const AdReport&) {
    LogRewardedAd("displayed");
    wasRewardedAdDisplayed = true;
    isRewardedVideoAvailableToShow = false;
}

void AdsManager::OnRewardedAdClickedEvent(const AdReport&) { LogRewardedAd("clicked"); }

void AdsManager::OnRewardedAdDismissedEvent(const AdReport&) {
    LogRewardedAd("dismissed");
    CallOnce(OnWatchAdComplete, false); // does nothing if the player has earned the reward
    LoadRewardedAd();
}

// Answers the request while the ad may still be open. The next ad is loaded when this one is
// dismissed.
void AdsManager::OnRewardedAdReceivedRewardEvent(const AdReport&) {
    LogRewardedAd("shown");
    CallOnce(OnWatchAdComplete, true);
}

// ---- interstitial ads ----

bool AdsManager::CanShowInterstitialAds() const {
    const AdsSettings settings = Settings();
    const bool isAllowed = canShowAdsToThisUser && !hasRewardedAdsOnly && m_totalInterstitialAdsCount < settings.max_ads;
    // The pause is counted from the request of the last ad. With an ads_duration of 60 and an ad
    // requested at second 100, the next one is possible after second 160. As the time starts at 0,
    // the first ad has to wait for the same pause.
    return isAllowed && Time::RealNow() > m_lastAdCompleteTime + settings.ads_duration;
}

void AdsManager::ShowInterstitialAd(Action callback) {
    if (!CanShowInterstitialAds() || !Ads::IsStarted() || !Ads::IsReady(AdKind::Interstitial, interstitialUnit)) {
        CallOnce(callback);
        return;
    }
    LogInterstitialAd("show_request");
    ++m_totalInterstitialAdsCount;
    m_lastAdCompleteTime = Time::RealNow();
    if (callback) onCompleteAdAction = std::move(callback);
    Ads::Show(AdKind::Interstitial, interstitialUnit);
}

void AdsManager::LoadInterstitialAd() {
    LogInterstitialAd("load_request");
    Ads::Load(AdKind::Interstitial, interstitialUnit);
}

void AdsManager::OnInterstitialAdLoadedEvent(const AdReport&) {
    LogInterstitialAd("loaded");
    interstitialRetryAttempt = 0;
}

void AdsManager::OnInterstitialAdFailedEvent(const AdReport&) {
    LogInterstitialAd("failed");
    ++interstitialRetryAttempt;
    CallAfter(RetryDelay(interstitialRetryAttempt), [this] { LoadInterstitialAd(); });
    CallOnce(onCompleteAdAction);
}

// Calls the stored action just as a dismissal does, so the caller goes on even though no ad
// appeared.
void AdsManager::OnInterstitialAdFailedToDisplayEvent(const AdReport&) {
    LogInterstitialAd("display_failed");
    LoadInterstitialAd();
    CallOnce(onCompleteAdAction);
}

void AdsManager::OnInterstitialAdDisplayedEvent(const AdReport&) { LogInterstitialAd("displayed"); }
void AdsManager::OnInterstitialAdClickedEvent(const AdReport&) { LogInterstitialAd("clicked"); }

void AdsManager::OnInterstitialAdDismissedEvent(const AdReport&) {
    LogInterstitialAd("ad dismissed");
    LoadInterstitialAd();
    CallOnce(onCompleteAdAction);
}

// ---- both kinds ----

void AdsManager::OnAdRevenuePaidEvent(const AdReport& report) {
    Analytics::Record("ad_impression", {{"ad_platform", platform},
                                        {"ad_source", report.network},
                                        {"ad_unit_name", report.unit},
                                        {"ad_format", report.format},
                                        {"value", report.revenue},
                                        {"currency", "USD"}});
}

} // namespace zento
