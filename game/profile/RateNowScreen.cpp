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

// Preferences key for when the player was last asked to rate the game, in seconds since 1970. GameManager reads it, too.
static const char* const lastAskedKey = "LastRateAndReviewClicked";
static void StoreAskedNow() { Preferences::SetText(lastAskedKey, std::to_string(std::time(nullptr))); }

// Opens the store's own rating dialog. If that doesn't work, opens the game's page in the store.
class AppRatingBehaviour : public Component {
public:
    void FirstFrame() override { PrepareReview(); }

    void RateAndReview() {
        if (WasAskedRecently()) {
            DirectlyOpen(); // the store's dialog shouldn't be shown too often
            return;
        }
        StoreAskedNow();
        LaunchReview();
    }
    void DoShowActualPlatformRating() { LaunchReview(); }
    void DirectlyOpen() { Device::OpenUrl(GameConfigSO::Instance().StorePageUrl()); }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("DoShowActualPlatformRating", &AppRatingBehaviour::DoShowActualPlatformRating, this);
    }

private:
    static bool WasAskedRecently() {
        constexpr double minDaysBetween = 45, secondsPerDay = 86400;
        const std::string text = Preferences::GetText(lastAskedKey);
        int64_t lastAsked = 0;
        const bool wasAsked = std::from_chars(text.data(), text.data() + text.size(), lastAsked).ec == std::errc();
        const int64_t todaysStart = TimeOfLocalHour(0, 0);
        return wasAsked && double(todaysStart - lastAsked) / secondsPerDay <= minDaysBetween;
    }

    void LaunchReview() {
        if (playReviewInfo) {
            LaunchPreparedReview();
            return;
        }
        PrepareReview([this] {
            if (playReviewInfo) LaunchPreparedReview();
            else DirectlyOpen();
        });
    }
    void LaunchPreparedReview() {
        const std::shared_ptr<AppReview::Info> info = std::exchange(playReviewInfo, nullptr); // each info can be used only once
        const auto onClosed = [this](int error) {
            if (error) DirectlyOpen();
        };
        AppReview::Launch(info, WhileAlive(this, onClosed));
    }
    // Asks the store for the data that its dialog needs, then calls `onPrepared`. A later request replaces an earlier one.
    void PrepareReview(Action onPrepared = {}) {
        ++latestRequest;
        const auto onReply = [this, onPrepared, requestId = latestRequest](std::shared_ptr<AppReview::Info> info, int) {
            if (requestId != latestRequest) return;
            playReviewInfo = std::move(info);
            if (onPrepared) onPrepared();
        };
        AppReview::Request(WhileAlive(this, onReply));
    }

    std::shared_ptr<AppReview::Info> playReviewInfo; // null until the dialog has been prepared
    int latestRequest = 0;
};
static const RegisterComponent<AppRatingBehaviour> appRatingBehaviour("AppRatingBehaviour");

// Asks the player to rate the game. The player can put it off, or choose not to be asked again.
class RateNowScreen : public Screen_Base {
public:
    void Show() override {
        Screen_Base::Show();
        SlideTo(0);
    }
    void DeviceBack() override {
        constexpr float outsideX = 2000;
        SlideTo(outsideX).Then(WhileAlive(this, [] { ScreensManager::instance->ShowPreviousScreen(); }));
    }
    void OnClick_RateNow() {
        if (!rating.IsRunning()) rating = StartRoutine(RateAndClose());
    }
    void OnClick_NoThanks() {
        if (dontShowAgainTgl->IsOn()) NeverAskAgain();
        else StoreAskedNow();
        DeviceBack();
    }
    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("dontShowAgainTgl", dontShowAgainTgl)("mainPanelRect", mainPanelRect)("appRatingBehaviour", appRatingBehaviour);
        fields.Operation("OnClick_RateNow", &RateNowScreen::OnClick_RateNow, this).Operation("OnClick_NoThanks", &RateNowScreen::OnClick_NoThanks, this);
    }

private:
    Tween SlideTo(float x) {
        constexpr float seconds = 0.5f;
        Tweens::StopTweensOf(*mainPanelRect);
        return TweenAnchoredPosition(*mainPanelRect, Axis::X, x, seconds);
    }
    static void NeverAskAgain() {
        GameManager::instance->shouldAskForReview = 0;
        Preferences::SetInt("ShouldAskForReview", 0);
    }
    Routine RateAndClose() {
        appRatingBehaviour->RateAndReview();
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
