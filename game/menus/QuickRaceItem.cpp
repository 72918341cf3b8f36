/*
 * Fills a tournament cell from the backend's details and forwards presses on its race button to
 * the caller. InitQP stores the details first, because UpdateUIBasedOnTState and OnClickRace read
 * them later, and then sets the texts, the state of the button and the picture. A looping shine is
 * built by Activated, started by InitQP for some tournaments and stopped by ResetOnDisable, so
 * Activated has to run before InitQP.
 */
#include "game/menus/QuickRaceItem.h"

#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"

namespace zento {

static const RegisterComponent<QuickRaceItem> quickRaceItem("QuickRaceItem");

// Marks the panel of the quick race in the template. It has no function.
class QuickRacePanel : public Component {};
static const RegisterComponent<QuickRacePanel> quickRacePanel("QuickRacePanel");

void QuickRaceItem::InitQP(const RaceModesEvent& details, OnClickAction onClick) {
    eventDetails = details;
    info = details.info;
    QuickRaceItem_RectUpdate();
    for (const Ref<SceneObject>& visiblePart : {qpPanel, infoButton}) SetActive(visiblePart, true);
    // lock_GO is hidden only for the moment; UpdateUIBasedOnTState below shows it again if the
    // tournament is locked.
    for (const Ref<SceneObject>& hiddenPart : {zcPanel, lock_GO}) SetActive(hiddenPart, false);
    SetText(titleTxt, details.rd.title);
    SetText(timingValueTxt, details.timing);
    SetText(prizeValueTxt, details.prize);
    SetText(playersValueTxt, details.players);
    SetText(entryValueTxt, details.entry);
    SetText(winnersValueTxt, "Winners: " + details.winners);
    SetText(racersValueTxt, "Races: " + details.races_available);
    UpdateUIBasedOnTState();
    ListenToRaceButton([this, onClick = std::move(onClick)] { OnClickRace(onClick); });

    const auto onPictureLoaded = [this](bool isSuccess, SpriteAsset picture) {
        if (isSuccess && bg_Img) bg_Img->SetSprite(picture); // otherwise, the picture from the template stays
    };
    AddressableManager::instance->FetchAsset<Sprite>(this, std::to_string(details.bg_img), onPictureLoaded);
    if (details.animation_id == 1) sq.Restart();
}

void QuickRaceItem::QuickRaceItem_RectUpdate() {
    // The tablet size is 90% of the phone size in both directions: 796 * 0.9 = 716.4 and 280 * 0.9
    // = 252.
    constexpr Vector2 phoneSize{796, 280}, tabletSize{716.4f, 252};
    if (quickRaceItem_Rect) quickRaceItem_Rect->SetSize(GameManager::instance->Device_IsTab ? tabletSize : phoneSize);
}

void QuickRaceItem::UpdateUIBasedOnTState() {
    const bool isWaitingForStart = eventDetails.t_state == upcoming && eventDetails.btn_txt == "REGISTERED";
    if (btn) btn->disabledColor = isWaitingForStart ? registeredColour : disabledColour;
    SetActive(raceBtnReg, isWaitingForStart);
    RaceModesCell::UpdateUIBasedOnTState(); // after disabledColor is set, because this may disable the button
    SetActive(borderImg, eventDetails.border == 1);
    SetActive(lock_GO, eventDetails.lock_Icon == "Y");
    SetText(lock_Text, eventDetails.lock_txt);
}

// ---- the race button ----

void QuickRaceItem::OnClickRace(const OnClickAction& onClick) {
    // Without a callback, the entry fee isn't checked at all. If RequireEntryFee() returns false,
    // the press ends here and the caller hears nothing.
    if (!onClick || !RequireEntryFee()) return;
    const bool isRegister = eventDetails.reg == "Y";
    onClick(isRegister, std::to_string(eventDetails.entry_fee), eventDetails.rd);
}

void QuickRaceItem::OnboardingClickRaceBtn() {
    // Goes through the button's event because the callback is held by the listener that InitQP
    // registers; QuickRaceItem has no field for it.
    if (btn) btn->onClick.Raise();
}

// ---- the shine ----

// Creates the animation. InitQP starts it if the backend wants to draw attention to the tournament.
void QuickRaceItem::Activated() {
    if (!shine_Rect || !shine_Img || !flash_Img) return;
    constexpr Vector2 start{-480, -217}, end{480, 217};
    constexpr float brightest = 0.6f; // alpha
    shine_Rect->SetAnchoredPosition(start);
    shine_Img->SetAlpha(0);
    flash_Img->SetAlpha(0);
    sq.Stop();
    sq = TweenSequence(this);
    // Timeline of one round: the shine crosses from 0.2 s to 1.2 s and brightens until 0.5 s. The
    // flash rises until 1.5 s and fades until 1.7 s. The shine keeps its alpha until 2.7 s and is
    // gone at 3.0 s, when the next round begins.
    sq.PrependWait(0.2f);
    sq.Append(TweenAnchoredPosition(*shine_Rect, end, 1).Eased(Ease::Linear));
    sq.Join(TweenAlpha(*shine_Img, brightest, 0.3f));
    sq.Append(TweenAlpha(*flash_Img, brightest, 0.3f));
    sq.Append(TweenAlpha(*flash_Img, 0, 0.2f));
    sq.Insert(2.7f, TweenAlpha(*shine_Img, 0, 0.3f));
    sq.Repeat(endless);
    sq.Pause();
}

void QuickRaceItem::ResetOnDisable() {
    RaceModesCell::ResetOnDisable();
    // The sequence repeats endlessly, so it has to be stopped explicitly. Destroyed() comes
    // through here too.
    sq.Stop();
}

void QuickRaceItem::Describe(Fields& fields) {
    RaceModesCell::Describe(fields);
    fields("quickRaceItem_Rect", quickRaceItem_Rect)("qpPanel", qpPanel)("infoButton", infoButton)("zcPanel", zcPanel);
    fields("lock_GO", lock_GO)("lock_Text", lock_Text)("borderImg", borderImg)("bg_Img", bg_Img);
    fields("raceBtnReg", raceBtnReg)("registeredColour", registeredColour)("disabledColour", disabledColour);
    fields("shine_Rect", shine_Rect)("shine_Img", shine_Img)("flash_Img", flash_Img);
    fields.Operation("OnboardingClickRaceBtn", &QuickRaceItem::OnboardingClickRaceBtn, this);
}

} // namespace zento
