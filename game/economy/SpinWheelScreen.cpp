/*
 * Asks the backend for the state of the wheel and turns the reply into buttons, texts, pictures
 * and a timer. Show resets the screen and sends the request; OnWheel stores the record, and
 * SpinDataAssign spreads it, called directly or through the toggle that goes on. The wheel's own
 * pictures load by key: spinWheelKeys tells which set is wanted now, and handler holds the
 * operations to release later. A refresh, an advertisement and a finished spin lead back to
 * SpinWheelApi, so the backend's count replaces the local one. Hide undoes what a spin or its
 * celebration changed.
 */
#include "game/economy/SpinWheelScreen.h"

#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/economy/ArrowSound.h"
#include "game/economy/ResetTimes.h"
#include "game/online/rest/NetworkManager.h"

// The wheel as the backend tells of it. How it turns: SpinWheelTurning.cpp.
namespace zento {

static const RegisterComponent<SpinWheelScreen> spinWheelScreen("SpinWheelScreen");

static bool IsYes(const std::string& flag) { return flag == "Y"; }

// ---- coming and going ----

void SpinWheelScreen::FirstFrame() {
    // LateFrame gives the slots these angles again while the wheel turns.
    for (const Ref<UiRect>& slot : spinwheelSlots_Rect) uprightAngles.push_back(slot->transform.Euler());
    // A division of whole numbers: 8 slots give 45 degrees. With no slots, max keeps the divisor
    // at 1.
    pieceAngle = float(360 / std::max(1, int(spinwheelSlots_Rect.size())));
    constexpr float padding = 0.25f;
    // How far from a slot's middle the wheel may stop. For 45 degrees it is 45 / 2 * 0.75 =
    // 16.875, which leaves a quarter of each half free at the edge.
    halfPieceAngleWithPaddings = pieceAngle / 2 * (1 - padding);
    arrow->SetEnabled(false);
    // The first light stands for the whole list: Hide gives its colour to every light, and does
    // the same with the highlights.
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
    // OnReward opens the crate without asking for the wheel again, so that request is made here,
    // on the way back.
    if (prevScreen == ScreenName::CrateRewardScreen) Show(); // with the spins that are left now
    else Screen_Base_Anim::ShowAgain(prevScreen);
}

void SpinWheelScreen::DeviceBack() {
    // From the click on Spin until Release, the player can't leave this way.
    if (_isSpinning) return;
    spinWheelPanel_GO->SetActive(false);
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

void SpinWheelScreen::Hide(Action OnAnimComplete) {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::NextSpinTimeFree));
    // Pictures that are still loading compare their keys with these when they arrive. Emptied keys
    // no longer match, so the late pictures are released and not shown.
    spinWheelKeys.clear();
    ReleasePictures();
    Tweens::StopTweensOf(wheelCircle->transform);
    Release();
    spinWheelPanel_GO->SetActive(false);
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    // The glow has to stop before colours and sizes are put back, or its tweens would write over
    // them.
    glow.Stop();
    for (const Ref<Picture>& light : glowLights) light->SetColour(glowColour);
    for (const Ref<UiRect>& slot : spinwheelSlots_Rect) slot->transform.SetLocalScale(1);
    for (const Ref<Picture>& highlight : _highLighter) highlight->SetColour(highlightColour);
    celebration.End();
}

void SpinWheelScreen::Destroyed() {
    // Hide does this too, but a screen can be destroyed while it is still open.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::NextSpinTimeFree));
    ReleasePictures();
    Screen_Base_Anim::Destroyed();
}

void SpinWheelScreen::ResetSpinWheel() {
    spinWheelKeys.clear();
    // The group must allow none while the toggle is off. OnWheel forbids it again once the reply
    // is worked in.
    tglGroup->SetAllowsNone(true);
    // Switched off silently, so that OnWheel finds it off and switching it on there is a real
    // change.
    freeSpinTgl->SetOnWithoutNotify(false);
    spinWheelMainImg->SetSprite(defaultSprite.value);
    spinWheelPanel_GO->SetActive(false);
}

// ---- what the backend says ----

void SpinWheelScreen::SpinWheelApi() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    // The first callback sends the same request again, the second gives up and closes the screen.
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { SpinWheelApi(); },
        [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        });
    const auto onReply = [this](const ResponseData* reply) { OnWheel(reply->jObject); };
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_wheel_data", {}, onReply));
}

void SpinWheelScreen::OnWheel(const Value& reply) {
    ScreensManager::instance->HideLoading();
    if (!object.IsActive()) return; // closed meanwhile
    // Starts from the defaults, so that nothing of the previous reply stays behind.
    freeSpinData = {};
    ReadRecord(reply["free"], freeSpinData, "get_wheel_data: free");
    StopRefreshIcon(*refreshBtn_Rect);
    refreshBtn_GO->SetActive(false);
    // Only "N" means that there is no wheel; an empty flag still shows it. The flags that go
    // through IsYes work the other way round and need an exact "Y".
    const bool isThere = freeSpinData.c_s_iap != "N";
    spinNotAvailableText->SetText(isThere ? "" : reply["info"].ToText());
    freeSpinTgl->object.SetActive(isThere);
    SetTimer();
    // At a refresh the toggle is on already and switching it on would change nothing, so the data
    // is assigned directly.
    if (isThere && !freeSpinTgl->isOn()) freeSpinTgl->SetIsOn(true);
    else if (isThere) SpinDataAssign();
    else spinWheelPanel_GO->SetActive(false);
    tglGroup->SetAllowsNone(false);
}

void SpinWheelScreen::SwitchSpinWheelType(bool isOn) {
    // The toggle also reports when it goes off, and then there is nothing to show.
    if (!isOn) return;
    TweenScale(freeSpinTgl->transform, 1.1f, 0.3f);
    SpinDataAssign();
}

void SpinWheelScreen::SpinDataAssign() {
    // Sets spinCountLeft, which ShowControls reads next, so this order matters.
    ShowSpinsLeft(freeSpinData.spin_left);
    ShowControls();
    FetchSpinWheelPic();
    // The shorter list decides: with 6 pictures for 8 slots, the last two slots are left as they
    // are.
    for (size_t slot = 0; slot < std::min(freeSpinData.slot_imgs.size(), spinwheelSlots_Img.size()); ++slot)
        ProductImageUpdate(freeSpinData.slot_imgs[slot].img, slot);
    nextSpinTimeFree->object.SetActive(IsYes(freeSpinData.c_s_time));
}

void SpinWheelScreen::ShowControls() {
    // One of three states: with 2 spins left the spin button shows; with 0 left and show_ad "Y"
    // the advertisement button does; with 0 left and no advertisement the blocker lies over the
    // wheel and the logo fills the middle.
    const bool canSpin = spinCountLeft > 0, canWatch = !canSpin && IsYes(freeSpinData.show_ad);
    spinBtnGO->SetActive(canSpin);
    // ResetSpin has shrunk the button to nothing, so being active alone would not make it visible.
    spinBtnGO->transform.SetLocalScale(1);
    spinAd_BtnGO->SetActive(canWatch);
    spinWheelBlocker_GO->SetActive(!canSpin && !canWatch);
    centreLogo->transform.SetLocalScale(canSpin || canWatch ? 0.0f : 1.0f);
}

void SpinWheelScreen::ProductImageUpdate(const std::string& url, size_t slot) {
    // The slot number is captured by value, because the reply can come after the loop has moved
    // on. Without a picture the slot's image is hidden, so it doesn't show an earlier prize.
    NetworkManager::instance->GetTexture(this, url, [this, slot](bool isSuccess, SpriteAsset picture) {
        spinwheelSlots_Img[slot]->object.SetActive(isSuccess);
        if (isSuccess) spinwheelSlots_Img[slot]->SetSprite(picture);
    });
}

void SpinWheelScreen::FetchSpinWheelPic() {
    const std::string set = std::to_string(freeSpinData.sp_k);
    // For sp_k 3 the first key is "3/spinwheel.png". ShowPictures pairs keys and pictures by
    // position, so the order here and there must stay the same.
    const std::vector<std::string> wanted{set + "/spinwheel.png", set + "/pointer.png", set + "/stand.png", set + "/centre.png"};
    // The exchange stores the new keys and compares the old ones in one step. If the set is the
    // same and its operations are still held, showing the panel is enough.
    if (std::exchange(spinWheelKeys, wanted) == wanted && !handler.empty()) return spinWheelPanel_GO->SetActive(true); // they are there
    using Pictures = std::map<std::string, SpriteAsset>;
    AddressableManager::instance->LoadResourceLocations<Sprite>(
        spinWheelKeys, [screen = Ref(this), keys = spinWheelKeys](bool isSuccess, const Pictures& byKey, const std::vector<ContentOperation>& handles) {
            // Also true when another set has been asked for since. Nobody else holds these
            // operations, so they are released here.
            if (!screen || screen->spinWheelKeys != keys) { // closed meanwhile
                for (const ContentOperation& handle : handles) handle.Release();
                return;
            }
            // The old set goes only when the new one has arrived. The new operations are kept even
            // after a failure, so that the next ReleasePictures releases them.
            screen->ReleasePictures();
            screen->handler = handles;
            if (isSuccess) screen->ShowPictures(byKey);
            else GameManager::instance->ShowAddressableException("Make sure you have proper internet and enough available space");
            // The panel appears after a failure too, with the default sprite on the wheel.
            screen->spinWheelPanel_GO->SetActive(true);
        });
}

void SpinWheelScreen::ShowPictures(const std::map<std::string, SpriteAsset>& byKey) {
    size_t next = 0;
    // The position moves on even if a key is missing; that picture then keeps its sprite and the
    // others still get theirs.
    for (const Ref<Picture>& picture : {spinWheelMainImg, spinWheelArrow, spinWheelStand, centreLogo})
        if (const auto found = byKey.find(spinWheelKeys[next++]); found != byKey.end()) picture->SetSprite(found->second);
}

void SpinWheelScreen::ReleasePictures() {
    // The sprite is replaced before its operation is released, so the wheel doesn't show content
    // that has been let go.
    if (spinWheelMainImg) spinWheelMainImg->SetSprite(defaultSprite.value);
    // The list is emptied as it is read, so a second call, as from Hide and then Destroyed,
    // releases nothing twice.
    for (const ContentOperation& handle : std::exchange(handler, {})) handle.Release();
}

// ---- when there are new spins ----

void SpinWheelScreen::SetTimer() {
    const int seconds = freeSpinData.next_spin_time;
    if (!IsYes(freeSpinData.c_s_time) || seconds <= 0) return;
    // Whether hours are shown is decided once, from the full time: a timer of 5400 seconds still
    // has hasHours true when 1800 are left.
    const auto show = [this, hasHours = seconds >= 3600](int left) { nextSpinTimeFree->SetText("RESETS IN " + ClockText(left, hasHours)); };
    EventTimer::instance->RegisterForTimer(
        TimerKey(TimerEventType::NextSpinTimeFree), seconds, show, [this] { OnReset(); }, this);
}

void SpinWheelScreen::OnReset() {
    // While this button is active, Spin and OnClickAdsBtnAction refresh the wheel instead of doing
    // their own work.
    refreshBtn_GO->SetActive(true);
    TweenRotation(refreshBtn_Rect->transform, {}, 0.5f).Eased(Ease::Linear);
}

void SpinWheelScreen::OnClick_RefreshBtn() {
    TurnRefreshIcon(*refreshBtn_Rect);
    SpinWheelApi();
}

void SpinWheelScreen::OnBlockerClick() {
    // From the click until the text is hidden again it takes 0.4 + 2 + 0.4 = 2.8 seconds.
    constexpr float fade = 0.4f, shown = 2;
    infoTostText->object.SetActive(true);
    Tweens::StopTweensOf(*infoTost);
    Sequence toast = TweenSequence(this);
    toast.Append(TweenAlpha(*infoTost, 1, fade)).Wait(shown).Append(TweenAlpha(*infoTost, 0, fade));
    toast.Then([this] { infoTostText->object.SetActive(false); });
}

// ---- another spin for an advertisement ----

void SpinWheelScreen::OnClickAdsBtnAction() {
    if (refreshBtn_GO->IsActiveSelf()) return OnClick_RefreshBtn(); // the new day has a spin without one
    // The id is made once for each advertisement. A retry in ClaimExtraSpin passes the same one
    // on, so both requests carry one claim.
    AdsManager::instance->ShowRewardedAdOrNotice(this, [this] { ClaimExtraSpin(NetworkManager::NewRequestId()); });
}

void SpinWheelScreen::ClaimExtraSpin(const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true); // until the wheel is there again: another advertisement would bring nothing
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this, requestId] { ClaimExtraSpin(requestId); }, [this] { SpinWheelApi(); });
    network.GetApiData(this, "ad_rewards", {{"source", "spinwheel"}, {"reward", "1_extra_spin"}, {"request_id", requestId}}, [this](const ResponseData* reply) {
        // After a refusal the message appears, and the wheel is still asked for again, which also
        // takes the loading display away.
        if (reply->jObject["response_code"].ToInt() != 1) PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "INFO", "OK");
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
    fields.Operation("Spin", &SpinWheelScreen::Spin, this).Operation("SwitchSpinWheelType", &SpinWheelScreen::SwitchSpinWheelType, this);
    fields.Operation("OnClickAdsBtnAction", &SpinWheelScreen::OnClickAdsBtnAction, this);
    fields.Operation("OnClick_RefreshBtn", &SpinWheelScreen::OnClick_RefreshBtn, this).Operation("OnBlockerClick", &SpinWheelScreen::OnBlockerClick, this);
}

} // namespace zento
