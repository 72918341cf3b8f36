/*
 * Shows the content of a crate, either as one resource or power-up card that rises into view, or
 * as a row of blueprint cards that the player turns over. ShowCrateReward loads the screen, hands
 * over the crate as a message and then shows it, and ShowAnimation picks the course by crateType.
 * With blueprints, bluePrintCardIndex holds the cards that are still face down and
 * cardscollect_Count the number already turned. Once only the extra card is left, it is offered in
 * return for a rewarded ad, and its blueprint is requested from the backend afterwards. Closing
 * puts back the card pictures that Show has saved, so that the screen can be used again.
 */
#include "game/shop/CrateRewardScreen.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/AdsManager.h"

namespace zento {

static const RegisterComponent<CrateRewardScreen> crateRewardScreen("CrateRewardScreen");

static constexpr float halfTurnSeconds = 0.15f;      // a card turns in two halves: first one side disappears, then the other one appears
// Slightly shorter than halfTurnSeconds, so the new side starts to open 0.02 seconds before the
// old one has gone.
static constexpr float usualSecondHalfDelay = 0.13f; // seconds after the first half has started

void ShowCrateReward(int crateType, const std::string& title, const CrateData& crate) {
    ScreensManager::instance->ShowLoading(true); // the player must not press anything until the screen has loaded
    // The title and the crate are captured by value, because the callback may run after this
    // function has returned.
    ScreensManager::instance->LoadScreen(ScreenName::CrateRewardScreen, [crateType, title, crate] {
        ScreensManager::instance->HideLoading();
        // Must come before ShowScreen: Show already uses the crate type and the data. The order of
        // the values has to match the positions that OnReceiveMessage reads.
        ScreensManager::instance->SendMessageToScreen(ScreenName::CrateRewardScreen, {crateType, title, crate});
        ScreensManager::instance->ShowScreen(ScreenName::CrateRewardScreen);
    });
}

void CrateRewardScreen::OnReceiveMessage(const Parameters& params) {
    // The type is later used as an index into cratePanel_Rect, so a number out of range is moved
    // to the nearest end: -1 becomes 0, and anything above BluePrints becomes BluePrints.
    crateType = CrateType(std::clamp(ParameterAt<int>(params, 0), 0, int(CrateType::BluePrints)));
    _titleText->SetText(ParameterAt<std::string>(params, 1));
    crateData = ParameterAt<CrateData>(params, 2);
}

void CrateRewardScreen::Show() {
    // Saved before any card is turned, because SetBluePrintCardData overwrites these pictures.
    // CloseAndReset needs one entry for each card.
    defaultCard_Img.clear();
    for (const BluePrintCard& card : bluePrintCards) defaultCard_Img.push_back(card.picture->GetSprite());
    // The panels must be in the same order as the values of CrateType.
    for (size_t i = 0; i < cratePanel_Rect.size(); ++i) cratePanel_Rect[i]->SetActive(int(i) == int(crateType));
    object.MoveToFront(); // above screens that were loaded after this one
    Screen_Base::Show();
    ShowAnimation();
}

// ---- opening ----

static void SetAnchoredY(UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }

// Puts everything back to its starting position before the new sequence is built, since the last
// opening left it at the end. The continue button stays off until OnRewardedAnimation turns it on
// or, with blueprints, until the ordinary cards have been turned over.
void CrateRewardScreen::ShowAnimation() {
    continueBtn->SetInteractable(false);
    SetAnchoredY(*titleTextContent_Rect, 200);
    SetAnchoredY(*continueButton_Rect, -100);
    _titleText->SetAlpha(0);
    cratePanel_Img->SetFillAmount(0);
    for (const RewardCard* rewardCard : {&resourceCard, &powerUpCard}) {
        for (const Ref<UiRect>& rect : {rewardCard->card, rewardCard->godRays}) {
            rect->transform.SetLocalScale(0);
            SetAnchoredY(*rect, -228);
        }
    }
    sq.Stop();
    sq = TweenSequence(this);
    sq.Append(TweenFill(*cratePanel_Img, 1, 0.3f)).Join(TweenAnchoredPosition(*titleTextContent_Rect, Axis::Y, 65, 0.5f));
    sq.Join(TweenAlpha(*_titleText, 1, 0.2f)).Join(TweenAnchoredPosition(*continueButton_Rect, Axis::Y, 0, 0.5f));

    switch (crateType) {
    case CrateType::BluePrints:
        SlideInBluePrints();
        sq.Wait(0.05f).Append(PunchScale(titleTextContent_Rect->transform, {0.25f, 0.25f, 0}, 0.5f, 0, 1));
        break;
    case CrateType::PowerUp:
        SetBaseCrateData(crateData.powerup, powerUpCard);
        OnRewardedAnimation(powerUpCard);
        break;
    case CrateType::Resource:
        SetBaseCrateData(crateData.resource_data, resourceCard);
        OnRewardedAnimation(resourceCard);
        break;
    }
}

void CrateRewardScreen::SetBaseCrateData(const std::optional<BaseCrateDataItems>& item, RewardCard& rewardCard) {
    if (!item) return;
    // A value of "50" is shown as "x50"; without a value there is no lone "x".
    rewardCard.count->SetText(item->reward_value.empty() ? "" : "x" + item->reward_value);
    rewardCard.type->SetText(item->reward_type);
    rewardCard.picture->SetEnabled(false); // until the new picture has loaded
    // Marks the latest request. If the picture of an earlier crate arrives after a newer one was
    // requested, its number no longer matches, and it is dropped. A failed download leaves the
    // picture hidden.
    ++pictureRequestId;
    const auto onLoaded = [this, image = rewardCard.picture, requestId = pictureRequestId](bool isSuccess, SpriteAsset picture) {
        if (!isSuccess || requestId != pictureRequestId) return;
        image->SetSprite(picture);
        image->SetEnabled(true);
    };
    NetworkManager::instance->GetTexture(this, item->pic_url, onLoaded);
}

void CrateRewardScreen::OnRewardedAnimation(RewardCard& rewardCard) {
    constexpr float riseSeconds = 0.4f;
    Transform& rays = rewardCard.godRays->transform;
    // The rotation below never ends by itself. Without this, a second opening would add another
    // one to it.
    Tweens::StopTweensOf(rays);
    rays.SetLocalEuler({});
    PlaySfx(SoundType::PopupOpen);
    sq.Append(TweenScale(rays, 1, riseSeconds));
    sq.Join(TweenAnchoredPosition(*rewardCard.godRays, Axis::Y, 0, riseSeconds));
    sq.Join(TweenAnchoredPosition(*rewardCard.card, Axis::Y, 0, riseSeconds));
    sq.Join(TweenScale(rewardCard.card->transform, 1, riseSeconds));
    sq.Join(PunchScale(titleTextContent_Rect->transform, {0.25f, 0.25f, 0}, 0.5f, 0, 1));
    // Each pass goes on from where the last one ended, so the rays need 10 seconds for a whole
    // turn and don't jump. The rotation is kept out of `sq`, which must have an end because
    // OnClick_Continue completes it.
    TweenRotationBy(rays, {0, 0, -180}, 5).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
    continueBtn->SetInteractable(true);
}

// ---- blueprints ----

void CrateRewardScreen::SlideInBluePrints() {
    cardscollect_Count = 0;
    bluePrintCardIndex.clear();
    // One id for each opening. Every claim for the extra card sends this same id, even after
    // another ad.
    watchRequestId = NetworkManager::NewRequestId();
    if (AdsManager::instance) AdsManager::instance->StartWithRewardedAdsOnly(); // so that an advertisement is ready for the extra card
    // Includes the extra card, which is why the comparison is `<=`.
    for (int i = 0; i <= ExtraCardIndex(); ++i) {
        const BluePrintCard& card = bluePrintCards[size_t(i)];
        // A width of 0 hides the front, so each card starts face down.
        card.front->transform.SetLocalScale({0, 1, 1});
        card.back->transform.SetLocalScale(1);
        card.card->SetAnchoredPosition({1350, card.card->AnchoredPosition().y});
        // The cards start at 0, 0.25, 0.5 seconds and so on. As a slide takes 0.5 seconds, each
        // card sets off while the one before is still moving.
        const float delay = float(i) * 0.25f;
        TweenAnchoredPosition(*card.card, Axis::X, 0, 0.5f).DelayedBy(delay).Eased(Ease::OutBack);
        CallAfter(delay, [] { PlaySfx(SoundType::BluePrintSlide); });
        card.button->SetInteractable(i != ExtraCardIndex());
        bluePrintCardIndex.push_back(i);
    }
}

// Puts a blueprint on the front of a card, and counts the card as turned over. `data` is null if the crate has fewer blueprints than cards.
void CrateRewardScreen::SetBluePrintCardData(int cardIndex, const BluePrintData* data) {
    const auto& carPictures = GameManager::instance->bluePrintsCar_Sprite;
    const BluePrintCard& card = bluePrintCards[size_t(cardIndex)];
    // `_index` counts from 1: an index of 3 uses element 2. With any other value, the card keeps
    // the picture it has.
    const bool hasPicture = data && data->_index >= 1 && data->_index <= int(carPictures.size());
    if (hasPicture) card.picture->SetSprite(carPictures[size_t(data->_index) - 1].value);
    card.title->SetText(data ? data->_name : "");
    PlaySfx(SoundType::BluePrintClick);
    // The count and the list must change together. OnClickBluePrintCard uses the list to ignore
    // turned cards, and the count to notice that the ordinary ones are done.
    ++cardscollect_Count;
    std::erase(bluePrintCardIndex, cardIndex);
}

void CrateRewardScreen::PlayCardPulse(const BluePrintCard& card) {
    TweenScale(card.card->transform, 0.9f, halfTurnSeconds);
    TweenScale(card.card->transform, 1, halfTurnSeconds).DelayedBy(0.3f);
}

// Imitates a turn by narrowing one side to nothing and then widening the other. With the usual
// delay, the new side is fully open after 0.13 + 0.15 = 0.28 seconds.
void CrateRewardScreen::TurnCard(int cardIndex, CardSide visibleSide, float secondHalfDelay) {
    const BluePrintCard& card = bluePrintCards[size_t(cardIndex)];
    const bool turnsToFront = visibleSide == CardSide::Front;
    SceneObject& oldSide = turnsToFront ? *card.back : *card.front;
    SceneObject& newSide = turnsToFront ? *card.front : *card.back;
    TweenScale(oldSide.transform, Axis::X, 0, halfTurnSeconds);
    TweenScale(newSide.transform, Axis::X, 1, halfTurnSeconds).DelayedBy(secondHalfDelay);
    PlayCardPulse(card);
}

void CrateRewardScreen::OnClickBluePrintCard(int index) {
    const bool isFaceDown = std::ranges::find(bluePrintCardIndex, index) != bluePrintCardIndex.end();
    // A card that is already turned would be counted twice. The extra card has its own handler,
    // since it has to be earned first.
    if (!isFaceDown || index == ExtraCardIndex()) return;
    bluePrintCards[size_t(index)].button->SetInteractable(false);
    const std::vector<BluePrintData>& bluePrints = crateData.blueprint_data;
    // Card and blueprint share their index, so the player's choice changes only the order in which
    // the blueprints appear.
    SetBluePrintCardData(index, index < int(bluePrints.size()) ? &bluePrints[size_t(index)] : nullptr);
    TurnCard(index, CardSide::Front, usualSecondHalfDelay);

    // The extra card is the last one, so its index equals the number of ordinary cards. With four
    // cards the index is 3, and the third turned card meets the condition.
    const bool isOnlyExtraCardLeft = cardscollect_Count >= ExtraCardIndex();
    if (!isOnlyExtraCardLeft) return;
    // `offerSeconds` covers the pulse of the extra card, which ends after 0.3 + 0.15 seconds. The
    // continue button therefore comes after 0.95 seconds with an offer, and after 0.5 without one.
    constexpr float offerSeconds = 0.45f, pause = 0.5f;
    const bool isExtraCardOffered = OfferExtraCard();
    CallAfter(isExtraCardOffered ? offerSeconds + pause : pause, [this] { continueBtn->SetInteractable(true); });
}

// ---- the extra card ----

// Lets the player press the extra card, and returns true. If no advertisement is ready, returns false and tries again when one has loaded.
bool CrateRewardScreen::OfferExtraCard() {
    AdsManager* ads = AdsManager::instance;
    if (!ads) return false;
    // Removed first, so that repeated attempts never leave more than one subscription, and none
    // remains once the card has been offered.
    ads->callbackOnRewardedAdsAvailable.Remove(this);
    if (!ads->IsRewardedAdReadyToShow()) {
        ads->callbackOnRewardedAdsAvailable.Add(this, [this] { OfferExtraCard(); });
        return false;
    }
    const BluePrintCard& extraCard = bluePrintCards.back();
    // The back closes and opens again. This draws attention to the card without showing its front,
    // which has no blueprint yet.
    TweenScale(extraCard.back->transform, Axis::X, 0, halfTurnSeconds);
    TweenScale(extraCard.back->transform, Axis::X, 1, halfTurnSeconds).DelayedBy(usualSecondHalfDelay);
    PlayCardPulse(extraCard);
    extraCard.button->SetInteractable(true);
    return true;
}

// AdsManager::instance is used without a check, because the button only becomes active through
// OfferExtraCard, which gives up if there is no manager.
void CrateRewardScreen::OnClickWatchAdBluePrint() {
    constexpr float pause = 0.1f, secondHalfDelay = 0.1f;
    // Prevents a second press while the ad is requested. The button is turned on again if the
    // player isn't rewarded, or gives up after a connection error.
    bluePrintCards.back().button->SetInteractable(false);
    const auto offerAgain = [this] {
        TurnCard(ExtraCardIndex(), CardSide::Back, secondHalfDelay);
        bluePrintCards.back().button->SetInteractable(true);
    };
    const auto claim = [this] { ClaimExtraCard(); };
    const auto onNotRewarded = [this, offerAgain] { CallAfter(pause, offerAgain); };
    AdsManager::instance->ShowRewardedAdOrNotice(this, claim, onNotRewarded);
}

void CrateRewardScreen::ClaimExtraCard() {
    PlayCardPulse(bluePrintCards.back());
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto watchAgain = [this] {
        ScreensManager::instance->HideLoading(); // the player may leave the advertisement, and then needs this screen
        OnClickWatchAdBluePrint();
    };
    const auto giveUp = [this] { bluePrintCards.back().button->SetInteractable(true); };
    network.RegisterTimeOutErrorCallbacks(this, watchAgain, giveUp);

    const FormFields fields{{"source", "shop"}, {"reward", "blueprint"}, {"request_id", watchRequestId}};
    const auto onReply = [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        OnExtraCardReceived(reply->jObject);
    };
    // If the player cancels after a connection error, they can press the card again. The same request is then sent again, and must still be valid.
    network.GetApiData(this, "ad_rewards", fields, onReply, {.isResentLater = true});
}

void CrateRewardScreen::OnExtraCardReceived(const Value& reply) {
    CrateData reward;
    // The record is read only from an accepted reply. A refusal and an accepted reply without
    // blueprints both leave the list empty, and so share the branch below.
    if (reply["response_code"].ToInt() == 1) ReadRecord(reply["reward_data"], reward, "reward_data");
    if (reward.blueprint_data.empty()) {
        TurnCard(ExtraCardIndex(), CardSide::Back, usualSecondHalfDelay);
        PopupManager::instance->ShowPopup(reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT");
        return;
    }
    // The front is filled before the turn starts, so the blueprint is in place when that side
    // opens.
    SetBluePrintCardData(ExtraCardIndex(), &reward.blueprint_data.back());
    CallAfter(0.1f, [this] { TurnCard(ExtraCardIndex(), CardSide::Front, usualSecondHalfDelay); });
}

// ---- closing ----

void CrateRewardScreen::Deactivated() {
    // Otherwise an ad that loads after the screen has closed would still offer the extra card.
    if (AdsManager::instance) AdsManager::instance->callbackOnRewardedAdsAvailable.Remove(this);
}

void CrateRewardScreen::OnClick_Continue() {
    PlaySfx(SoundType::ButtonClick_Light);
    continueBtn->SetInteractable(false);
    // Brings an unfinished opening to its end. Its fill of the same picture would otherwise work
    // against the closing one below.
    sq.Complete();
    TweenFill(*cratePanel_Img, 0, 0.3f).Then([this] { CloseAndReset(); });
}

void CrateRewardScreen::CloseAndReset() {
    ScreensManager::instance->ShowPreviousScreen();
    // Relies on crateType being unchanged since Show, which activated this panel.
    cratePanel_Rect[size_t(crateType)]->SetActive(false);
    for (size_t i = 0; i < bluePrintCards.size(); ++i) bluePrintCards[i].picture->SetSprite(defaultCard_Img[i]);
    cardscollect_Count = 0;
    // With an empty list, OnClickBluePrintCard ignores every press until the next crate is laid
    // out.
    bluePrintCardIndex.clear();
}

void CrateRewardScreen::RewardCard::Describe(Fields& fields) { fields("card", card)("godRays", godRays)("picture", picture)("count", count)("type", type); }
void CrateRewardScreen::BluePrintCard::Describe(Fields& fields) {
    fields("card", card)("front", front)("back", back)("picture", picture)("title", title)("button", button);
}
void CrateRewardScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("cratePanel_Img", cratePanel_Img)("cratePanel_Rect", cratePanel_Rect)("_titleText", _titleText);
    fields("titleTextContent_Rect", titleTextContent_Rect)("continueButton_Rect", continueButton_Rect)("continueBtn", continueBtn);
    fields("resourceCard", resourceCard)("powerUpCard", powerUpCard)("bluePrintCards", bluePrintCards);
    // The three handlers are registered under their names and bound to this object.
    // OnClickWatchAdBluePrint is also called directly, when a claim is tried again.
    fields.Operation("OnClickBluePrintCard", &CrateRewardScreen::OnClickBluePrintCard, this);
    fields.Operation("OnClickWatchAdBluePrint", &CrateRewardScreen::OnClickWatchAdBluePrint, this);
    fields.Operation("OnClick_Continue", &CrateRewardScreen::OnClick_Continue, this);
}

} // namespace zento
