/*
 * Starts the advertising SDK, keeps an interstitial and a rewarded ad loading, and decides whether
 * one may be shown. Created reads the keys, FirstFrame listens for the start, and InitializeAdSdk
 * causes it; OnSdkInitialized then attaches the handlers and asks for the first ads. A caller's
 * callback is stored when an ad is requested, and the handlers answer it when the ad is closed,
 * rewarded or fails. Each of these outcomes also leads to the next load, at once or after a delay.
 */
#include "game/economy/AdsManager.h"

#include "engine/device/Analytics.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/config/GameConfigSO.h"

#include <cmath>

namespace zento {

static void Note(const char* parameter, const char* value) {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_ads", parameter, value);
}
static void NoteRewarded(const char* value) { Note("on_rewarded_ad", value); }
static void NoteInterstitial(const char* value) { Note("on_interstitial_ad", value); }

static AdsSettings Settings() { return GameDataManager::instance ? GameDataManager::instance->adsSettings : AdsSettings(); }
// The wait doubles with each failure in a row and stops growing at the sixth: 2 seconds after the
// first, 8 after the third, 64 from the sixth on.
static float SecondsToRetry(int failures) { return std::exp2(float(std::min(6, failures))); }

void AdsManager::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    const auto setting = [](const char* key) { return GameConfigSO::Instance().GetConfigProperty(key).value_or(""); };
    sdkKey = setting("ADS_KEY");
    rewardedUnit = setting("ADS_REWARDED_UNIT");
    interstitialUnit = setting("ADS_INTERSTITIAL_UNIT");
    platform = setting("ADS_PLATFORM");
}

// InitializeAdSdk must not start the SDK before this has run, or OnSdkInitialized could miss the
// event and no ad would be loaded.
void AdsManager::FirstFrame() { Ads::started.Add(this, &AdsManager::OnSdkInitialized); }

void AdsManager::InitializeAdSdk() {
    // Cleared even if the SDK already runs: a newcomer's session becomes an ordinary one through
    // this call.
    isOnlyAsked = false;
    if (Ads::IsStarted()) return;
    Note("initialize", "started");
    // The SDK needs its key before it starts.
    Ads::SetKey(sdkKey);
    Ads::Start();
}

void AdsManager::OnSdkInitialized() {
    Note("initialize", "completed");
    Ads::ShowDebugOverlay(false);
    const auto listen = [this](AdEvent event, void (AdsManager::*handler)(const AdReport&)) { Ads::EventFor(AdKind::Rewarded, event).Add(this, handler); };
    listen(AdEvent::Loaded, &AdsManager::OnRewardedAdLoadedEvent);
    listen(AdEvent::LoadFailed, &AdsManager::OnRewardedAdFailedEvent);
    listen(AdEvent::DisplayFailed, &AdsManager::OnRewardedAdFailedToDisplayEvent);
    listen(AdEvent::Displayed, &AdsManager::OnRewardedAdDisplayedEvent);
    listen(AdEvent::Clicked, &AdsManager::OnRewardedAdClickedEvent);
    listen(AdEvent::Hidden, &AdsManager::OnRewardedAdDismissedEvent);
    listen(AdEvent::RewardReceived, &AdsManager::OnRewardedAdReceivedRewardEvent);
    for (const AdKind kind : {AdKind::Interstitial, AdKind::Rewarded}) Ads::EventFor(kind, AdEvent::RevenuePaid).Add(this, &AdsManager::OnAdRevenuePaidEvent);
    // The loads come last, when the handlers for their results are attached.
    InitializeInterstialAds();
    InitializeRewardedAds();
}

void AdsManager::InitializeInterstialAds() {
    const auto listen = [this](AdEvent event, void (AdsManager::*handler)(const AdReport&)) { Ads::EventFor(AdKind::Interstitial, event).Add(this, handler); };
    listen(AdEvent::Loaded, &AdsManager::OnInterstitialAdLoadedEvent);
    listen(AdEvent::LoadFailed, &AdsManager::OnInterstitialAdFailedEvent);
    listen(AdEvent::DisplayFailed, &AdsManager::OnInterstitialAdFailedToDisplayEvent);
    listen(AdEvent::Displayed, &AdsManager::OnInterstitialAdDisplayedEvent);
    listen(AdEvent::Clicked, &AdsManager::OnInterstitialAdClickedEvent);
    listen(AdEvent::Hidden, &AdsManager::OnInterstitialAdDismissedEvent);
    LoadInterstitialAd();
}

void AdsManager::InitializeRewardedAds() {
    if (Ads::IsStarted()) LoadRewardedAd();
}

void AdsManager::StartForNewcomer() {
    if (Ads::IsStarted() || !Settings().enable_ads) return;
    InitializeAdSdk();
    // Has to follow InitializeAdSdk, which clears the flag.
    isOnlyAsked = true;
}

void AdsManager::ResetForNextPlayer() {
    canShowAdsToThisUser = false;
    // With the SDK running, StartForNewcomer returns early and could not set the flag, so it is
    // set here. Otherwise it stays false until one of the two starting methods decides. The counts
    // of ads shown are not reset and go on for the next player.
    isOnlyAsked = Ads::IsStarted();
}

// While one is on its way, nobody shall go into a race, where it would open.
static void ShowWaiting(bool isWaiting) {
    ScreensManager* screens = ScreensManager::instance;
    if (!screens) return;
    if (isWaiting) screens->ShowLoading(true);
    else screens->HideLoading();
}

// ---- showing ----

bool AdsManager::CanShowRewardedAds() const { return isRewardedVideoAvailableToShow && m_totalRewardedAdsCount < Settings().max_rewarded_ads; }
// Also true while an ad is on display and during the wait after a failed load, since the flag is
// false then too.
bool AdsManager::IsRewardedAdLoading() const { return Ads::IsStarted() && !isRewardedVideoAvailableToShow; }
// Asks the SDK itself, whereas isRewardedVideoAvailableToShow is what the events have told;
// ShowRewardedAd wants both to agree.
bool AdsManager::IsRewardedAdReadyToShow() const { return Ads::IsStarted() && Ads::IsReady(AdKind::Rewarded, rewardedUnit); }

// The gap is counted from the last request. With ads_duration 60 and a request at second 100, the
// next may come after second 160. As the time starts at 0, none is shown in the first 60 seconds
// of the run either.
bool AdsManager::CanShowInterstitialAds() const {
    const AdsSettings settings = Settings();
    return canShowAdsToThisUser && !isOnlyAsked && m_totalInterstitialAdsCount < settings.max_ads &&
           Time::RealNow() > m_lastAdCompleteTime + settings.ads_duration;
}

void AdsManager::ShowRewardedAd(WatchDone onComplete) {
    OnWatchAdComplete = std::move(onComplete);
    wasShown = false;
    StartForNewcomer();
    // Waiting is for a player who sees ads on request alone, and while no load has failed since
    // the last success. After a failure the retry may be up to 64 seconds away, so he gets his
    // answer at once instead.
    showsWhenLoaded = isOnlyAsked && !IsRewardedAdReadyToShow() && rewardedRetryAttempt == 0;
    if (showsWhenLoaded) return ShowWaiting(true);
    if (!CanShowRewardedAds() || !IsRewardedAdReadyToShow()) {
        CallOnce(OnWatchAdComplete, false);
        return;
    }
    NoteRewarded("show_request");
    // Counted when requested, so an ad that then fails to display still uses up one of
    // max_rewarded_ads.
    ++m_totalRewardedAdsCount;
    Ads::Show(AdKind::Rewarded, rewardedUnit);
}

void AdsManager::ShowRewardedAdOrNotice(const Object* owner, Action onRewarded, Action onLeft) {
    ShowRewardedAd(owner, [this, onRewarded = std::move(onRewarded), onLeft = std::move(onLeft)](bool isRewarded) {
        if (isRewarded) return onRewarded();
        if (onLeft) onLeft();
        // wasShown tells an ad left early from one that never appeared; the notice is for the
        // latter, and comes after onLeft.
        if (!wasShown) PopupManager::instance->ShowPopup("No Ads available", "INFO", "OK");
    });
}

void AdsManager::ShowInterstitialAd(Action callback) {
    if (!CanShowInterstitialAds() || !Ads::IsStarted() || !Ads::IsReady(AdKind::Interstitial, interstitialUnit)) {
        CallOnce(callback);
        return;
    }
    NoteInterstitial("show_request");
    ++m_totalInterstitialAdsCount;
    // Set before the ad opens, so its own length counts towards the gap to the next one.
    m_lastAdCompleteTime = Time::RealNow();
    if (callback) onCompleteAdAction = std::move(callback);
    Ads::Show(AdKind::Interstitial, interstitialUnit);
}

void AdsManager::LoadRewardedAd() {
    NoteRewarded("load_request");
    // Stays false until the loaded event, so no offer relies on an ad that is still on its way.
    isRewardedVideoAvailableToShow = false;
    Ads::Load(AdKind::Rewarded, rewardedUnit);
}

void AdsManager::LoadInterstitialAd() {
    NoteInterstitial("load_request");
    Ads::Load(AdKind::Interstitial, interstitialUnit);
}

// ---- what the service tells ----

void AdsManager::OnRewardedAdLoadedEvent(const AdReport&) {
    NoteRewarded("loaded");
    rewardedRetryAttempt = 0;
    isRewardedVideoAvailableToShow = true;
    callbackOnRewardedAdsAvailable.Raise();
    // Clearing the flag while reading it makes sure that one waiting request opens one ad.
    if (!std::exchange(showsWhenLoaded, false)) return;
    ShowWaiting(false);
    // The callback is taken out first, because ShowRewardedAd stores its argument in the same
    // member. The checks run again there, so a player at his limit still gets false.
    ShowRewardedAd(std::exchange(OnWatchAdComplete, nullptr));
}

void AdsManager::OnRewardedAdFailedEvent(const AdReport&) {
    NoteRewarded("failed");
    // The count goes up before the delay is worked out, so the first retry comes after 2 seconds.
    // It goes back to zero when a load succeeds.
    CallAfter(SecondsToRetry(++rewardedRetryAttempt), [this] { LoadRewardedAd(); });
    callbackOnRewardedAdsFailedToLoad.Raise();
    if (!std::exchange(showsWhenLoaded, false)) return;
    ShowWaiting(false);
    CallOnce(OnWatchAdComplete, false);
}

void AdsManager::OnRewardedAdFailedToDisplayEvent(const AdReport&) {
    NoteRewarded("display_failed");
    LoadRewardedAd();
    // wasShown is still false if the ad never appeared, which lets ShowRewardedAdOrNotice tell the
    // player.
    CallOnce(OnWatchAdComplete, false);
}

void AdsManager::OnRewardedAdDisplayedEvent(const AdReport&) {
    NoteRewarded("displayed");
    wasShown = true;
    isRewardedVideoAvailableToShow = false;
}

void AdsManager::OnRewardedAdClickedEvent(const AdReport&) { NoteRewarded("clicked"); }

void AdsManager::OnRewardedAdDismissedEvent(const AdReport&) {
    NoteRewarded("dismissed");
    // Relies on CallOnce using up the callback: after a reward nothing is left to call, so false
    // reaches a player who closed the ad without one. If the reward came after the dismissal, it
    // would be too late.
    CallOnce(OnWatchAdComplete, false);
    LoadRewardedAd();
}

void AdsManager::OnRewardedAdReceivedRewardEvent(const AdReport&) {
    NoteRewarded("shown");
    CallOnce(OnWatchAdComplete, true);
}

void AdsManager::OnInterstitialAdLoadedEvent(const AdReport&) {
    NoteInterstitial("loaded");
    interstitialRetryAttempt = 0;
}

void AdsManager::OnInterstitialAdFailedEvent(const AdReport&) {
    NoteInterstitial("failed");
    CallAfter(SecondsToRetry(++interstitialRetryAttempt), [this] { LoadInterstitialAd(); });
    // Whoever still waits for an interstitial goes on now and not after the retry.
    CallOnce(onCompleteAdAction);
}

void AdsManager::OnInterstitialAdFailedToDisplayEvent(const AdReport&) {
    NoteInterstitial("display_failed");
    LoadInterstitialAd();
    CallOnce(onCompleteAdAction);
}

void AdsManager::OnInterstitialAdDisplayedEvent(const AdReport&) { NoteInterstitial("displayed"); }
void AdsManager::OnInterstitialAdClickedEvent(const AdReport&) { NoteInterstitial("clicked"); }

void AdsManager::OnInterstitialAdDismissedEvent(const AdReport&) {
    NoteInterstitial("ad dismissed");
    // The next ad is requested before the caller goes on to its next screen.
    LoadInterstitialAd();
    CallOnce(onCompleteAdAction);
}

// Serves both kinds of ad; the format and unit in the report tell them apart.
void AdsManager::OnAdRevenuePaidEvent(const AdReport& report) {
    Analytics::Record("ad_impression", {{"ad_platform", platform},
                                        {"ad_source", report.network},
                                        {"ad_unit_name", report.unit},
                                        {"ad_format", report.format},
                                        {"value", report.revenue},
                                        {"currency", "USD"}});
}

static const RegisterComponent<AdsManager> adsManager("AdsManager");

} // namespace zento
