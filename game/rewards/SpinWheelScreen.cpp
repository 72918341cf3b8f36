/*
 * Loads the wheel's data and pictures and sets up its buttons, countdown and refresh. SpinWheelApi
 * requests the data, and OnWheelDataReceived stores it in freeSpinData. If the wheel is available,
 * SpinDataAssign then fills in the buttons and slots, and the panel appears once the wheel's
 * pictures have loaded or failed to load. A refresh and a claimed extra spin go through the same
 * request again. The picture handles in handler belong to this screen, and both Hide and Destroyed
 * release them.
 */
#include "game/rewards/SpinWheelScreen.h"

#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/rewards/ArrowSound.h"
#include "game/rewards/RefreshIcon.h"
#include "game/shop/AdsManager.h"

// What the wheel looks like, and which buttons it has. SpinWheelTurning.cpp makes it turn.
namespace zento {

static const RegisterComponent<SpinWheelScreen> spinWheelScreen("SpinWheelScreen");

static bool IsYes(const std::string& flag) { return flag == "Y"; }

// ---- opening and closing ----

void SpinWheelScreen::FirstFrame() {
    for (const Ref<UiRect>& slot : spinwheelSlots_Rect) uprightAngles.push_back(slot->transform.Euler());
    // This divides whole numbers, so it is exact only if the number of slots divides 360. With 8
    // slots, pieceAngle is 45 and the wheel stops at most 22.5 * 0.75 = 16.875 degrees from a
    // slot's centre.
    pieceAngle = float(360 / std::max(1, int(spinwheelSlots_Rect.size())));
    constexpr float padding = 0.25f; // part of each half of a slot, next to the slot's border, where the wheel never stops
    halfPieceAngleWithPaddings = pieceAngle / 2 * (1 - padding);
    arrow->SetEnabled(false);
    // The first light stands for all of them: Hide gives each light this colour. The same goes for
    // the highlights below.
    if (!glowLights.empty()) glowColour = glowLights.front()->GetColour();
    if (!_highLighter.empty()) highlightColour = _highLighter.front()->GetColour();
}

void SpinWheelScreen::Show() {
    PlaySfx(SoundType::PopupOpen);
    ResetSpinWheel();
    Screen_Base_Anim::Show();
    SpinWheelApi();
}

void SpinWheelScreen::ShowAgain(ScreenName prevScreen) {
    const bool hasWonCrate = prevScreen == ScreenName::CrateRewardScreen;
    const bool isVisible = object.IsActiveSelf();
    if (hasWonCrate && isVisible) EnableCloseButtonAfterAnimComplete(); // requests the wheel again, because the spin is used up
    else Screen_Base_Anim::ShowAgain(prevScreen);
}

void SpinWheelScreen::DeviceBack() {
    // The player cannot leave between the press on the button and the display of the reward.
    if (_isSpinning) return;
    spinWheelPanel_GO->SetActive(false);
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

void SpinWheelScreen::Hide(Action OnAnimComplete) {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::NextSpinTimeFree));
    // Empty keys tell a picture request that is still under way that it is no longer needed. Its
    // callback then releases the handles instead of storing them.
    spinWheelKeys.clear();
    ReleaseWheelPictures();
    Tweens::StopTweensOf(wheelCircle->transform);
    UnlockScreen();
    spinWheelPanel_GO->SetActive(false);
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));

    // The glow is stopped before the colours and scales are restored, so that it cannot change
    // them afterwards.
    glow.Stop();
    for (const Ref<Picture>& light : glowLights) light->SetColour(glowColour);
    for (const Ref<UiRect>& slot : spinwheelSlots_Rect) slot->transform.SetLocalScale(1);
    for (const Ref<Picture>& highlight : _highLighter) highlight->SetColour(highlightColour);
    celebration.End();
}

void SpinWheelScreen::Destroyed() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::NextSpinTimeFree));
    // Does no harm after Hide, since the handles are removed from handler when they are released.
    ReleaseWheelPictures();
    Screen_Base_Anim::Destroyed();
}

void SpinWheelScreen::ResetSpinWheel() {
    spinWheelKeys.clear();
    // The tab has to be off while the data loads, so that OnWheelDataReceived can switch it on and
    // thereby fill the wheel. The group must allow this state first. Switching off without
    // notification keeps SwitchSpinWheelType out of it.
    tglGroup->SetAllowsNone(true);
    freeSpinTgl->SetOnWithoutNotify(false);
    spinWheelMainImg->SetSprite(defaultSprite.value);
    spinWheelPanel_GO->SetActive(false);
}

// ---- the wheel's data ----

void SpinWheelScreen::SpinWheelApi() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this] { SpinWheelApi(); };
    const auto leave = [this] {
        ScreensManager::instance->HideLoading();
        DeviceBack();
    };
    // After a timeout the player can send the request again or leave. Leaving has to remove the
    // loading overlay itself, because no reply will do it.
    network.RegisterTimeOutErrorCallbacks(this, retry, leave);
    const auto onReply = [this](const ResponseData* reply) { OnWheelDataReceived(reply->jObject); };
    const RoutineHandle request = network.GetApiData(this, "get_wheel_data", {}, onReply);
    ScreensManager::instance->SetCancellableRequest(request);
}

void SpinWheelScreen::OnWheelDataReceived(const Value& reply) {
    ScreensManager::instance->HideLoading();
    if (!object.IsActive()) return; // the player has closed the screen
    // Cleared first, so that a field the reply lacks cannot keep its value from the previous
    // request.
    freeSpinData = {};
    ReadRecord(reply["free"], freeSpinData, "get_wheel_data: free");
    StopRefreshIcon(*refreshBtn_Rect);
    refreshBtn_GO->SetActive(false);

    // Only "N" makes the wheel unavailable, whereas the flags checked with IsYes need an explicit
    // "Y".
    const bool isAvailable = freeSpinData.c_s_iap != "N";
    spinNotAvailableText->SetText(isAvailable ? "" : reply["info"].ToText());
    freeSpinTgl->object.SetActive(isAvailable);
    SetTimer();
    // After a refresh the tab is already on, so the data is assigned directly. On the first load
    // it is still off, and switching it on leads to the same method.
    if (!isAvailable) spinWheelPanel_GO->SetActive(false);
    else if (freeSpinTgl->isOn()) SpinDataAssign();
    else freeSpinTgl->SetIsOn(true); // this calls SwitchSpinWheelType
    tglGroup->SetAllowsNone(false);
}

void SpinWheelScreen::SwitchSpinWheelType(bool isOn) {
    if (!isOn) return;
    TweenScale(freeSpinTgl->transform, 1.1f, 0.3f);
    SpinDataAssign();
}

void SpinWheelScreen::SpinDataAssign() {
    SetSpinsLeft(freeSpinData.spin_left);
    UpdateButtons();
    FetchSpinWheelPic();
    // The two lists may differ in length. With 10 pictures for 8 slots, the last 2 are ignored;
    // with 6, the last 2 slots keep what they show.
    const size_t slotCount = std::min(freeSpinData.slot_imgs.size(), spinwheelSlots_Img.size());
    for (size_t slot = 0; slot < slotCount; ++slot) ProductImageUpdate(freeSpinData.slot_imgs[slot].img, slot);
    nextSpinTimeFree->object.SetActive(IsYes(freeSpinData.c_s_time));
}

// There are three cases. With spins left, the spin button shows. With none left and show_ad at
// "Y", the advertisement button shows. Otherwise the blocker and the logo appear, and
// OnBlockerClick explains why.
void SpinWheelScreen::UpdateButtons() {
    const bool canSpin = spinCountLeft > 0;
    const bool canWatchAd = !canSpin && IsYes(freeSpinData.show_ad);
    const bool hasButton = canSpin || canWatchAd;
    spinBtnGO->SetActive(canSpin);
    spinBtnGO->transform.SetLocalScale(1);
    spinAd_BtnGO->SetActive(canWatchAd);
    spinWheelBlocker_GO->SetActive(!hasButton);
    centreLogo->transform.SetLocalScale(hasButton ? 0.0f : 1.0f); // the logo takes the place of the button
}

// ---- pictures ----

void SpinWheelScreen::ProductImageUpdate(const std::string& url, size_t slot) {
    NetworkManager::instance->GetTexture(this, url, [this, slot](bool isSuccess, SpriteAsset picture) {
        // A failed download hides the slot's picture rather than leaving the previous one, which
        // could belong to a different reward. A later success shows it again.
        spinwheelSlots_Img[slot]->object.SetActive(isSuccess);
        if (isSuccess) spinwheelSlots_Img[slot]->SetSprite(picture);
    });
}

void SpinWheelScreen::FetchSpinWheelPic() {
    const std::string folder = std::to_string(freeSpinData.sp_k);
    const std::vector<std::string> keys{folder + "/spinwheel.png", folder + "/pointer.png", folder + "/stand.png", folder + "/centre.png"};
    // A refresh with the same sp_k reuses the loaded pictures; sp_k 3, for example, gives
    // "3/spinwheel.png" and so on. An empty handler means that these keys are still loading or
    // brought no handles, so they are requested again.
    const bool areLoaded = spinWheelKeys == keys && !handler.empty();
    spinWheelKeys = keys;
    if (areLoaded) {
        spinWheelPanel_GO->SetActive(true);
        return;
    }
    const AddressableManager::LocationsLoaded<Sprite> onLoaded = [screen = Ref(this), keys](bool isSuccess, const PicturesByKey& pictures,
                                                                                            const std::vector<ContentOperation>& handles) {
        // The screen may have been destroyed, hidden or given another wheel in the meantime. That
        // is why the callback holds a Ref, which it can test, and its own copy of the keys to
        // compare.
        const bool isStillNeeded = screen && screen->spinWheelKeys == keys;
        if (isStillNeeded) {
            screen->OnWheelPicturesLoaded(isSuccess, pictures, handles);
            return;
        }
        // Nobody else takes over these handles, so they are released here.
        for (const ContentOperation& handle : handles) handle.Release();
    };
    AddressableManager::instance->LoadResourceLocations<Sprite>(keys, onLoaded);
}

void SpinWheelScreen::OnWheelPicturesLoaded(bool isSuccess, const PicturesByKey& pictures, const std::vector<ContentOperation>& handles) {
    // The old handles must go before handler is overwritten, or they could no longer be released.
    // This also puts the default sprite on the wheel, which stays there if loading has failed.
    ReleaseWheelPictures();
    handler = handles;
    if (isSuccess) ShowWheelPictures(pictures);
    else GameManager::instance->ShowAddressableException("Make sure you have proper internet and enough available space");
    spinWheelPanel_GO->SetActive(true);
}

void SpinWheelScreen::ShowWheelPictures(const PicturesByKey& pictures) {
    const std::vector<Ref<Picture>> images{spinWheelMainImg, spinWheelArrow, spinWheelStand, centreLogo}; // in the order of spinWheelKeys
    for (size_t i = 0; i < images.size(); ++i) {
        const auto found = pictures.find(spinWheelKeys[i]);
        // An image whose key is not in the result keeps its present sprite.
        if (found != pictures.end()) images[i]->SetSprite(found->second);
    }
}

void SpinWheelScreen::ReleaseWheelPictures() {
    // The wheel lets go of its loaded sprite before the handle that keeps it loaded is released.
    if (spinWheelMainImg) spinWheelMainImg->SetSprite(defaultSprite.value);
    const std::vector<ContentOperation> oldHandles = std::exchange(handler, {});
    for (const ContentOperation& handle : oldHandles) handle.Release();
}

// ---- time until there are new spins ----

void SpinWheelScreen::SetTimer() {
    const int seconds = freeSpinData.next_spin_time;
    if (!IsYes(freeSpinData.c_s_time) || seconds <= 0) return;
    // Decided once from the starting time, so that the format stays the same during the countdown.
    // A timer of 3700 seconds keeps its hours even when less than 3600 remain.
    const bool hasHours = seconds >= 3600;
    const auto showSecondsLeft = [this, hasHours](int secondsLeft) { nextSpinTimeFree->SetText("RESETS IN " + ClockText(secondsLeft, hasHours)); };
    const auto onTimeUp = [this] { OfferRefresh(); };
    EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::NextSpinTimeFree), seconds, showSecondsLeft, onTimeUp, this);
}

void SpinWheelScreen::OfferRefresh() {
    // The visible button also serves as a state: OnClickAdsBtnAction takes it as the sign that new
    // spins are due.
    refreshBtn_GO->SetActive(true);
    // StopRefreshIcon leaves the icon at 180 degrees, and from there it turns to 0.
    TweenRotation(refreshBtn_Rect->transform, {}, 0.5f).Eased(Ease::Linear);
}

void SpinWheelScreen::OnClick_RefreshBtn() {
    AnimateRefreshIcon(*refreshBtn_Rect);
    SpinWheelApi();
}

void SpinWheelScreen::OnBlockerClick() {
    constexpr float fadeSeconds = 0.4f, visibleSeconds = 2;
    infoTostText->object.SetActive(true);
    Tweens::StopTweensOf(*infoTost);
    Sequence toast = TweenSequence(this);
    // The message fades in, stays and fades out in 0.4 + 2 + 0.4 = 2.8 seconds, after which its
    // text is switched off.
    toast.Append(TweenAlpha(*infoTost, 1, fadeSeconds)).Wait(visibleSeconds).Append(TweenAlpha(*infoTost, 0, fadeSeconds));
    toast.Then([this] { infoTostText->object.SetActive(false); });
}

// ---- an extra spin for watching an advertisement ----

void SpinWheelScreen::OnClickAdsBtnAction() {
    const bool hasNewDayBegun = refreshBtn_GO->IsActiveSelf();
    if (hasNewDayBegun) {
        OnClick_RefreshBtn(); // the new day has a spin for which no advertisement is needed
        return;
    }
    // The id is created once for each advertisement watched, not for each request.
    AdsManager::instance->ShowRewardedAdOrNotice(this, [this] { ClaimExtraSpin(NetworkManager::NewRequestId()); });
}

void SpinWheelScreen::ClaimExtraSpin(const std::string& requestId) {
    // The overlay stays until the wheel's data has arrived. Otherwise, the player could watch a second advertisement for nothing.
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    // A retry sends the same id, so the backend can tell it from a claim for another
    // advertisement.
    const auto retry = [this, requestId] { ClaimExtraSpin(requestId); };
    // Giving up loads the wheel again instead of leaving the screen. If the claim was granted but
    // its reply got lost, the extra spin can still show up this way.
    const auto reload = [this] { SpinWheelApi(); };
    network.RegisterTimeOutErrorCallbacks(this, retry, reload);

    const FormFields fields{{"source", "spinwheel"}, {"reward", "1_extra_spin"}, {"request_id", requestId}};
    network.GetApiData(this, "ad_rewards", fields, [this](const ResponseData* reply) {
        const bool isGranted = reply->jObject["response_code"].ToInt() == 1;
        if (!isGranted) PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "INFO", "OK");
        // Runs after a refusal too, because the overlay is removed only when the wheel's data
        // arrives.
        SpinWheelApi();
    });
}

void SpinWheelScreen::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("spinDuration", spinDuration)("wheelCircle", wheelCircle)("spinwheelSlots_Rect", spinwheelSlots_Rect);
    fields("spinwheelSlots_Img", spinwheelSlots_Img)("glowLights", glowLights)("_highLighter", _highLighter)("arrow", arrow);
    fields("spinWheelMainImg", spinWheelMainImg)("spinWheelStand", spinWheelStand)("spinWheelArrow", spinWheelArrow)("centreLogo", centreLogo);
    fields("defaultSprite", defaultSprite)("tglGroup", tglGroup)("freeSpinTgl", freeSpinTgl)("spinWheelPanel_GO", spinWheelPanel_GO);
    fields("spinBtnGO", spinBtnGO)("spinAd_BtnGO", spinAd_BtnGO)("spinWheelBlocker_GO", spinWheelBlocker_GO)("blockerBg", blockerBg);
    fields("closeButton", closeButton)("refreshBtn_GO", refreshBtn_GO)("refreshBtn_Rect", refreshBtn_Rect)("infoTost", infoTost);
    fields("infoTostText", infoTostText)("spinNotAvailableText", spinNotAvailableText)("spinLeftText", spinLeftText);
    fields("nextSpinTimeFree", nextSpinTimeFree)("coinPos", coinPos)("zcTarget", zcTarget)("qpTarget", qpTarget)("liTarget", liTarget);
    fields("spinVictory_Par", spinVictory_Par);
    // OnWheelDataReceived relies on the tab reaching SwitchSpinWheelType through the operation
    // named here.
    fields.Operation("Spin", &SpinWheelScreen::Spin, this).Operation("SwitchSpinWheelType", &SpinWheelScreen::SwitchSpinWheelType, this);
    fields.Operation("OnClickAdsBtnAction", &SpinWheelScreen::OnClickAdsBtnAction, this);
    fields.Operation("OnClick_RefreshBtn", &SpinWheelScreen::OnClick_RefreshBtn, this).Operation("OnBlockerClick", &SpinWheelScreen::OnBlockerClick, this);
}

} // namespace zento
