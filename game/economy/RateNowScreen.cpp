/*
 * Asks for a rating and opens the platform's review dialog, or the store page when that fails.
 * AppRatingBehaviour fetches the review info ahead of time and uses it up with one launch.
 * RateNowScreen starts the rating and keeps the player's answer in Preferences, as the time of
 * asking or as a lasting no.
 */
#include "engine/data/Preferences.h"
#include "engine/device/AppReview.h"
#include "engine/device/Device.h"
#include "engine/time/LocalTime.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/config/GameConfigSO.h"

#include <charconv>

namespace zento {

static const char* const lastAsked = "LastRateAndReviewClicked"; // seconds since 1970; also read before the player is asked
static void RememberNow() { Preferences::SetText(lastAsked, std::to_string(std::time(nullptr))); }

// The store's own dialog, or its page where that does not work.
class AppRatingBehaviour : public Component {
public:
    // Fetches the info without launching, so that the dialog can open at once when the player
    // agrees.
    void FirstFrame() override { Request(false); }

    void RateAndReview() {
        constexpr double daysBetween = 45;
        const std::string stored = Preferences::GetText(lastAsked);
        int64_t asked = 0;
        // Empty text or text that does not start with a number fails to parse and counts as never
        // asked.
        const bool wasAsked = std::from_chars(stored.data(), stored.data() + stored.size(), asked).ec == std::errc();
        // The division is not rounded: a difference of 3888000 seconds is exactly 45 days and
        // still opens the store page, one second more leads to the dialog.
        if (wasAsked && double(TimeOfLocalHour(0, 0) - asked) / 86400 <= daysBetween) return DirectlyOpen();
        // Stored before the launch, so the date counts even if the dialog then fails.
        RememberNow();
        LaunchReview();
    }
    void DoShowActualPlatformRating() { LaunchReview(); }
    void DirectlyOpen() { Device::OpenUrl(GameConfigSO::Instance().StorePageUrl()); }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("DoShowActualPlatformRating", &AppRatingBehaviour::DoShowActualPlatformRating, this);
    }

private:
    void Request(bool isToLaunch) {
        AppReview::Request([there = Ref(this), isToLaunch, request = ++requests](std::shared_ptr<AppReview::Info> info, int) {
            // If request 1 is unanswered when the player taps, LaunchReview sends request 2. The
            // first reply is then dropped and only the second launches.
            if (!there || there->requests != request) return;
            there->playReviewInfo = std::move(info);
            if (!isToLaunch) return;
            // Without info the store page opens. Calling LaunchReview regardless would request
            // again, without end while requests fail.
            if (there->playReviewInfo) there->LaunchReview();
            else there->DirectlyOpen();
        });
    }
    void LaunchReview() {
        if (!playReviewInfo) return Request(true);
        AppReview::Launch(std::exchange(playReviewInfo, nullptr), WhileAlive(this, [this](int error) {
                              if (error) DirectlyOpen();
                          }));
    }

    std::shared_ptr<AppReview::Info> playReviewInfo; // serves one launch
    int requests = 0;                                // only the latest counts
};
static const RegisterComponent<AppRatingBehaviour> appRatingBehaviour("AppRatingBehaviour");

// Asks the player to rate the game: now, later or never.
class RateNowScreen : public Screen_Base {
public:
    void Show() override {
        Screen_Base::Show();
        Slide(0);
    }
    void DeviceBack() override {
        constexpr float outside = 2000;
        // The previous screen is shown only once the panel has slid out.
        Slide(outside).Then(WhileAlive(this, [] { ScreensManager::instance->ShowPreviousScreen(); }));
    }
    void OnClick_RateNow() {
        // A second tap during the routine is ignored.
        if (!rating.IsRunning()) rating = StartRoutine(RateNow());
    }
    void OnClick_NoThanks() {
        if (dontShowAgainTgl->IsOn()) NeverAskAgain();
        else RememberNow();
        DeviceBack();
    }
    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("dontShowAgainTgl", dontShowAgainTgl)("mainPanelRect", mainPanelRect)("appRatingBehaviour", appRatingBehaviour);
        fields.Operation("OnClick_RateNow", &RateNowScreen::OnClick_RateNow, this).Operation("OnClick_NoThanks", &RateNowScreen::OnClick_NoThanks, this);
    }

private:
    Tween Slide(float x) {
        constexpr float seconds = 0.5f;
        // Ends a slide that is still running, so that moving in and out do not pull at the same
        // panel.
        Tweens::StopTweensOf(*mainPanelRect);
        return TweenAnchoredPosition(*mainPanelRect, Axis::X, x, seconds);
    }
    // Sets the value in memory as well as the stored one, so the two agree for the rest of the
    // session.
    static void NeverAskAgain() {
        GameManager::instance->shouldAskForReview = 0;
        Preferences::SetInt("ShouldAskForReview", 0);
    }
    Routine RateNow() {
        appRatingBehaviour->RateAndReview();
        // RateAndReview reports nothing back, so the screen waits a fixed second and then closes
        // for good, whatever the player did.
        co_await Seconds(1);
        NeverAskAgain();
        DeviceBack();
    }

    Ref<Toggle> dontShowAgainTgl;
    Ref<UiRect> mainPanelRect;
    Ref<AppRatingBehaviour> appRatingBehaviour;
    RoutineHandle rating;
};
static const RegisterComponent<RateNowScreen> rateNowScreen("RateNowScreen");

} // namespace zento
