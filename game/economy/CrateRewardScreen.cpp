/*
 * Plays the opening of a crate and, for blueprints, lets the player turn the cards.
 * ShowCrateReward sends the message before it shows the screen, because Show already needs
 * crateType and crateData. The entrance runs in one sequence, sq; coins and power-ups give the
 * continue button at once, blueprints only when all cards but the last are turned. The last card
 * is claimed from the server after an advertisement. Continuing wipes the panel away and puts the
 * cards back for the next crate.
 */
#include "game/economy/CrateRewardScreen.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<CrateRewardScreen> crateRewardScreen("CrateRewardScreen");

static constexpr float turn = 0.15f;     // seconds, of half a card's turn
// Less than a full half turn, so both sides overlap by 0.15 - 0.13 = 0.02 seconds and no gap shows
// between them.
static constexpr float unturned = 0.13f; // the second half begins

void ShowCrateReward(int crateType, const std::string& title, const CrateData& crate) {
    ScreensManager::instance->ShowLoading(true); // nothing else is to be pressed before it opens
    // Title and crate are copied into the callback, as it may run when the caller's own are gone.
    ScreensManager::instance->LoadScreen(ScreenName::CrateRewardScreen, [crateType, title, crate] {
        ScreensManager::instance->HideLoading();
        ScreensManager::instance->SendMessageToScreen(ScreenName::CrateRewardScreen, {crateType, title, crate});
        ScreensManager::instance->ShowScreen(ScreenName::CrateRewardScreen);
    });
}

void CrateRewardScreen::OnReceiveMessage(const Parameters& params) {
    // A type of 7 becomes 2 and -1 becomes 0, so it can be used as an index into cratePanel_Rect
    // later.
    crateType = CrateType(std::clamp(ParameterAt<int>(params, 0), 0, int(CrateType::BluePrints)));
    _titleText->SetText(ParameterAt<std::string>(params, 1));
    crateData = ParameterAt<CrateData>(params, 2);
}

void CrateRewardScreen::Show() {
    // The pictures are kept before a card is turned, one for each card in the same order;
    // OnClick_Continue puts them back by index.
    defaultCard_Img.clear();
    for (const BluePrintCard& card : bluePrintCards) defaultCard_Img.push_back(card.picture->GetSprite());
    for (size_t i = 0; i < cratePanel_Rect.size(); ++i) cratePanel_Rect[i]->SetActive(int(i) == int(crateType));
    object.MoveToFront();
    Screen_Base::Show();
    ShowAnimation();
}

// ---- opening ----

void CrateRewardScreen::ShowAnimation() {
    continueBtn->SetInteractable(false);
    const auto setY = [](UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); };
    setY(*titleTextContent_Rect, 200);
    setY(*continueButton_Rect, -100);
    _titleText->SetAlpha(0);
    cratePanel_Img->SetFillAmount(0);
    // Both cards start at size 0 and at y -228, whichever the crate holds; OnRewardedAnimation
    // brings its own to size 1 and y 0.
    for (const RewardCard* shown : {&resourceCard, &powerUpCard})
        for (const Ref<UiRect>& rect : {shown->card, shown->godRays}) {
            rect->transform.SetLocalScale(0);
            setY(*rect, -228);
        }
    sq.Stop();
    sq = TweenSequence(this);
    sq.Append(TweenFill(*cratePanel_Img, 1, 0.3f)).Join(TweenAnchoredPosition(*titleTextContent_Rect, Axis::Y, 65, 0.5f));
    sq.Join(TweenAlpha(*_titleText, 1, 0.2f)).Join(TweenAnchoredPosition(*continueButton_Rect, Axis::Y, 0, 0.5f));
    // This branch leaves the continue button off: OnClickBluePrintCard gives it later. The other
    // two give it in OnRewardedAnimation.
    if (crateType == CrateType::BluePrints) {
        SlideInBluePrints();
        sq.Wait(0.05f).Append(PunchScale(titleTextContent_Rect->transform, {0.25f, 0.25f, 0}, 0.5f, 0, 1));
    } else if (crateType == CrateType::PowerUp) {
        SetBaseCrateData(crateData.powerup, powerUpCard);
        OnRewardedAnimation(powerUpCard);
    } else {
        SetBaseCrateData(crateData.resource_data, resourceCard);
        OnRewardedAnimation(resourceCard);
    }
}

void CrateRewardScreen::SetBaseCrateData(const std::optional<BaseCrateDataItems>& item, RewardCard& shown) {
    if (!item) return;
    shown.count->SetText(item->reward_value.empty() ? "" : "x" + item->reward_value);
    shown.type->SetText(item->reward_type);
    shown.picture->SetEnabled(false); // until it has its own
    // Each request keeps its own number. If a second crate asks as number 2 and the picture of
    // number 1 comes afterwards, 1 != 2 and it is dropped. After a failure the picture stays
    // hidden.
    NetworkManager::instance->GetTexture(this, item->pic_url, [picture = shown.picture, count = ++pictureCount, this](bool isSuccess, SpriteAsset loaded) {
        if (!isSuccess || count != pictureCount) return;
        picture->SetSprite(loaded);
        picture->SetEnabled(true);
    });
}

void CrateRewardScreen::OnRewardedAnimation(RewardCard& shown) {
    constexpr float rise = 0.4f;
    Transform& rays = shown.godRays->transform;
    // The turning below has no end, so that of an earlier crate would otherwise go on beside the
    // new one.
    Tweens::StopTweensOf(rays);
    rays.SetLocalEuler({});
    PlaySfx(SoundType::PopupOpen);
    sq.Append(TweenScale(rays, 1, rise))
        .Join(TweenAnchoredPosition(*shown.godRays, Axis::Y, 0, rise))
        .Join(TweenAnchoredPosition(*shown.card, Axis::Y, 0, rise));
    sq.Join(TweenScale(shown.card->transform, 1, rise)).Join(PunchScale(titleTextContent_Rect->transform, {0.25f, 0.25f, 0}, 0.5f, 0, 1));
    // Kept out of sq, which has to come to an end: OnClick_Continue completes it. Each round adds
    // another -180 degrees to the last, so the rays turn on without a jump.
    TweenRotationBy(rays, {0, 0, -180}, 5).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
    continueBtn->SetInteractable(true);
}

// ---- blueprints ----

void CrateRewardScreen::SlideInBluePrints() {
    cardscollect_Count = 0;
    bluePrintCardIndex.clear();
    // One id for the whole opening: if the last card is claimed again after a failed request, it
    // goes out under the same id.
    watchRequestId = NetworkManager::NewRequestId();
    if (AdsManager::instance) AdsManager::instance->StartForNewcomer(); // for the last card
    // With four cards they start at 0, 0.25, 0.5 and 0.75 seconds. Each lies face down, its front
    // at width 0, which Flip relies on. The last one can't be pressed until OfferWatchAd allows
    // it.
    for (int i = 0; i <= LastCard(); ++i) {
        const BluePrintCard& card = bluePrintCards[size_t(i)];
        card.front->transform.SetLocalScale({0, 1, 1});
        card.back->transform.SetLocalScale(1);
        card.card->SetAnchoredPosition({1350, card.card->AnchoredPosition().y});
        const float start = float(i) * 0.25f;
        TweenAnchoredPosition(*card.card, Axis::X, 0, 0.5f).DelayedBy(start).Eased(Ease::OutBack);
        CallAfter(start, [] { PlaySfx(SoundType::BluePrintSlide); });
        card.button->SetInteractable(i != LastCard());
        bluePrintCardIndex.push_back(i);
    }
}

// _index counts from 1: 3 takes pictures[2], and a number out of range keeps the default picture.
// Without data the title is empty, but the card still counts as turned, so a crate with fewer
// blueprints can be finished too.
void CrateRewardScreen::SetBluePrintCardData(int card, const BluePrintData* data) {
    const auto& pictures = GameManager::instance->bluePrintsCar_Sprite;
    const BluePrintCard& shown = bluePrintCards[size_t(card)];
    if (data && data->_index >= 1 && data->_index <= int(pictures.size())) shown.picture->SetSprite(pictures[size_t(data->_index) - 1].value);
    shown.title->SetText(data ? data->_name : ""); // a crate may hold fewer
    PlaySfx(SoundType::BluePrintClick);
    ++cardscollect_Count;
    std::erase(bluePrintCardIndex, card);
}

void CrateRewardScreen::Pulse(const BluePrintCard& card) {
    TweenScale(card.card->transform, 0.9f, turn);
    // Back at full size after 0.3 + 0.15 = 0.45 seconds, the time that OfferWatchAd returns.
    TweenScale(card.card->transform, 1, turn).DelayedBy(0.3f);
}

// Narrows one side to nothing, then widens the other. The side that comes must be at width 0
// before, as SlideInBluePrints or an earlier flip left it.
void CrateRewardScreen::Flip(int card, bool toFront, float secondHalf) {
    const BluePrintCard& shown = bluePrintCards[size_t(card)];
    SceneObject& leaves = toFront ? *shown.back : *shown.front;
    SceneObject& comes = toFront ? *shown.front : *shown.back;
    TweenScale(leaves.transform, Axis::X, 0, turn);
    TweenScale(comes.transform, Axis::X, 1, turn).DelayedBy(secondHalf);
    Pulse(shown);
}

void CrateRewardScreen::OnClickBluePrintCard(int index) {
    // A card that was turned is no longer in the list, so a second press can't count it twice. The
    // last card is in the list but has its own handler.
    if (std::ranges::find(bluePrintCardIndex, index) == bluePrintCardIndex.end() || index == LastCard()) return;
    bluePrintCards[size_t(index)].button->SetInteractable(false);
    const auto& won = crateData.blueprint_data;
    SetBluePrintCardData(index, index < int(won.size()) ? &won[size_t(index)] : nullptr);
    Flip(index, true, unturned);
    // With four cards LastCard() is 3, so the third turned card goes on from here.
    if (cardscollect_Count < LastCard()) return;
    // The button comes after 0.5 seconds, or after 0.95 when the last card is offered first.
    CallAfter(OfferWatchAd() + 0.5f, [this] { continueBtn->SetInteractable(true); });
}

float CrateRewardScreen::OfferWatchAd() {
    AdsManager* ads = AdsManager::instance;
    if (!ads) return 0;
    // Removed first, so that repeated calls never leave more than one registration, and none once
    // the card is offered.
    ads->callbackOnRewardedAdsAvailable.Remove(this);
    if (!ads->IsRewardedAdReadyToShow()) {
        ads->callbackOnRewardedAdsAvailable.Add(this, [this] { OfferWatchAd(); });
        return 0;
    }
    const BluePrintCard& offered = bluePrintCards.back();
    // The back narrows and widens again without showing the front: it only draws the eye to the
    // card.
    TweenScale(offered.back->transform, Axis::X, 0, turn);
    TweenScale(offered.back->transform, Axis::X, 1, turn).DelayedBy(unturned);
    Pulse(offered);
    offered.button->SetInteractable(true);
    return 0.45f;
}

void CrateRewardScreen::OnClickWatchAdBluePrint() {
    bluePrintCards.back().button->SetInteractable(false);
    const auto turnBack = [this] {
        CallAfter(0.1f, [this] {
            // The front is at width 0 already and the back at full width, so what is seen is
            // mainly the pulse.
            Flip(LastCard(), false, 0.1f);
            bluePrintCards.back().button->SetInteractable(true);
        });
    };
    AdsManager::instance->ShowRewardedAdOrNotice(
        this, [this] { ClaimWatchedBluePrint(); }, turnBack);
}

void CrateRewardScreen::ClaimWatchedBluePrint() {
    Pulse(bluePrintCards.back());
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto watchAgain = [this] {
        ScreensManager::instance->HideLoading(); // the player may leave the advertisement
        OnClickWatchAdBluePrint();
    };
    // The first callback starts with the advertisement again instead of only repeating the
    // request; the second gives the card back to be pressed.
    network.RegisterTimeOutErrorCallbacks(this, watchAgain, [this] { bluePrintCards.back().button->SetInteractable(true); });
    network.GetApiData(this, "ad_rewards", {{"source", "shop"}, {"reward", "blueprint"}, {"request_id", watchRequestId}},
                       [this](const ResponseData* reply) {
                           ScreensManager::instance->HideLoading();
                           OnWatchedBluePrint(reply->jObject);
                       },
                       {.isResentLater = true}); // as long as the card lies there
}

void CrateRewardScreen::OnWatchedBluePrint(const Value& reply) {
    CrateData won;
    if (reply["response_code"].ToInt() == 1) ReadRecord(reply["reward_data"], won, "reward_data");
    // A refusal and a reply without blueprints end alike: the card stays face down and the
    // server's message is shown.
    if (won.blueprint_data.empty()) {
        Flip(LastCard(), false, unturned);
        PopupManager::instance->ShowPopup(reply["msg"].ToText(), reply["popup_title"].ToText(), "GOT IT");
        return;
    }
    // Picture and title are set before the flip starts, so the front is ready when it comes into
    // view. Of several blueprints the last is taken.
    SetBluePrintCardData(LastCard(), &won.blueprint_data.back());
    CallAfter(0.1f, [this] { Flip(LastCard(), true, unturned); });
}

// ---- closing ----

void CrateRewardScreen::Deactivated() {
    // An advertisement that becomes available later must not offer a card on a screen that is
    // gone.
    if (AdsManager::instance) AdsManager::instance->callbackOnRewardedAdsAvailable.Remove(this);
}

void CrateRewardScreen::OnClick_Continue() {
    PlaySfx(SoundType::ButtonClick_Light);
    // A second press during the wipe would go back two screens.
    continueBtn->SetInteractable(false);
    // Brings the entrance to its end, or its fill towards 1 could work against the fill to 0
    // below.
    sq.Complete();
    TweenFill(*cratePanel_Img, 0, 0.3f).Then([this] {
        ScreensManager::instance->ShowPreviousScreen();
        cratePanel_Rect[size_t(crateType)]->SetActive(false);
        // Without this the next Show would keep the pictures that were won as the default ones.
        for (size_t i = 0; i < bluePrintCards.size(); ++i) bluePrintCards[i].picture->SetSprite(defaultCard_Img[i]);
        cardscollect_Count = 0;
        bluePrintCardIndex.clear();
    });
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
    // The handlers are bound under these strings, so a renamed method keeps its old name for
    // whatever refers to it until the string changes too.
    fields.Operation("OnClickBluePrintCard", &CrateRewardScreen::OnClickBluePrintCard, this);
    fields.Operation("OnClickWatchAdBluePrint", &CrateRewardScreen::OnClickWatchAdBluePrint, this);
    fields.Operation("OnClick_Continue", &CrateRewardScreen::OnClick_Continue, this);
}

} // namespace zento
