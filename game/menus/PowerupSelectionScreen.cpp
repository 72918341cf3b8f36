#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"

#include <array>

// Before a race against others: up to two cards that help there.
namespace zento {

namespace {
constexpr std::array<const char*, 5> codes{"ib", "it", "nt", "us", "nos"};
constexpr int mostCards = 2;
constexpr float seconds = 0.5f; // of every change
constexpr float covered = 0.7f; // how opaque the blocker is

struct PowerupSelectionCard {
    int countLeft = 0;
    Ref<Label> countText;
    Ref<CustomToggle> tgl;
    Ref<UiRect> rect;
    Ref<Picture> borderGlowImage, blockerImage;
    void Describe(Fields& fields) {
        fields("countText", countText)("tgl", tgl)("rect", rect)("borderGlowImage", borderGlowImage)("blockerImage", blockerImage);
    }
};
} // namespace

class PowerupSelectionScreen : public Screen_Base {
public:
    void OnReceiveMessage(const Parameters& message) override {
        rd = ParameterAt<MultiplayerRaceDetails>(message, 0);
        if (raceModeTitleText) raceModeTitleText->SetText(rd.title);
        puCount = ParameterAt<std::array<int, 5>>(message, 1);
        mode = ParameterAt(message, 2, GameMode::QUICKRACE);
    }

    void Show() override {
        Screen_Base::Show();
        for (size_t i = 0; i < Count(); ++i) {
            PowerupSelectionCard& card = powerupSelections[i];
            card.countLeft = puCount[i];
            card.countText->SetText("x" + std::to_string(card.countLeft));
            card.tgl->SetInteractable(card.countLeft != 0);
            TweenAlpha(*card.blockerImage, card.countLeft > 0 ? 0 : covered, seconds);
        }
    }

    void Hide(Action onDone = {}) override {
        noOfActiveCards = 0;
        titleText->SetText("POWERUP SELECTION (0/2)");
        ShowSelection(true);
        selectedCards = {};
        for (PowerupSelectionCard& card : powerupSelections) {
            card.tgl->SetInteractable(true);
            card.tgl->SetOnWithoutNotify(false);
            Tweens::StopTweensOf(card.rect->transform);
            Tweens::StopTweensOf(*card.borderGlowImage);
            Tweens::StopTweensOf(*card.blockerImage);
            card.rect->transform.SetLocalScale({1, 1, 1});
            card.borderGlowImage->SetAlpha(0);
            card.blockerImage->SetAlpha(covered);
        }
        Screen_Base::Hide(std::move(onDone));
    }

    // ---- the cards ----

    void OnClickPowerupCard(int index) {
        if (index < 0 || size_t(index) >= Count()) return;
        PowerupSelectionCard& card = powerupSelections[size_t(index)];
        const bool isOn = card.tgl->isOn();
        if (isOn && noOfActiveCards >= mostCards) return card.tgl->SetOnWithoutNotify(false);
        if (card.countLeft == 0 || isOn == bool(selectedCards[size_t(index)])) return;
        selectedCards[size_t(index)] = isOn;
        CardAnimation(card, !isOn);
        ShowTitle();
    }

    // ---- the other controls ----

    void OnClickInfo() {
        ShowSelection(!selectionPanel->IsActiveSelf());
        if (selectionPanel->IsActiveSelf()) ShowTitle();
        else titleText->SetText("POWERUPS INFO");
    }

    void OnClickBuy() {
        DeviceBack();
        ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
    }

    void OnClickRace() {
        std::vector<std::string>& chosen = GameDataManager::instance->powerupsSelected;
        chosen.clear();
        for (size_t i = 0; i < codes.size(); ++i)
            if (selectedCards[i]) chosen.push_back(codes[i]);
        GameManager::_gameMode = mode;
        MySocketManager::instance->StartMultiplayerRace(rd, false, false);
    }

    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("powerupSelections", powerupSelections)("selectionPanel", selectionPanel)("infoPanel", infoPanel)("titleText", titleText);
        fields("raceModeTitleText", raceModeTitleText)("infoImg", infoImg)("infoSprite", infoSprite)("infoBackSprite", infoBackSprite);
        fields.Operation("OnClickPowerupCard", &PowerupSelectionScreen::OnClickPowerupCard, this);
        fields.Operation("OnClickInfo", &PowerupSelectionScreen::OnClickInfo, this).Operation("OnClickBuy", &PowerupSelectionScreen::OnClickBuy, this);
        fields.Operation("OnClickRace", &PowerupSelectionScreen::OnClickRace, this);
    }

private:
    size_t Count() const { return std::min(powerupSelections.size(), codes.size()); }
    void ShowTitle() { titleText->SetText("POWERUPS SELECTION (" + std::to_string(noOfActiveCards) + "/2)"); }

    void ShowSelection(bool isShown) {
        selectionPanel->SetActive(isShown);
        infoPanel->SetActive(!isShown);
        infoImg->SetSprite(isShown ? infoSprite.value : infoBackSprite.value);
        const float scale = isShown ? 1 : 0.75f;
        infoImg->transform.SetLocalScale({scale, scale, 1});
    }

    void CardAnimation(PowerupSelectionCard& card, bool isReleased) {
        if (isReleased && noOfActiveCards == mostCards) CardBlocker(true);
        noOfActiveCards += isReleased ? -1 : 1;
        TweenScale(card.rect->transform, isReleased ? 1 : 1.1f, seconds);
        TweenAlpha(*card.borderGlowImage, isReleased ? 0 : 1, seconds);
        if (!isReleased && noOfActiveCards == mostCards) CardBlocker(false);
    }

    void CardBlocker(bool isFree) { // for those that could be chosen besides
        for (size_t i = 0; i < Count(); ++i) {
            PowerupSelectionCard& card = powerupSelections[i];
            if (selectedCards[i] || card.countLeft <= 0) continue;
            card.tgl->SetInteractable(isFree);
            TweenScale(card.rect->transform, isFree ? 1 : 0.9f, seconds);
            TweenAlpha(*card.blockerImage, isFree ? 0 : covered, seconds);
        }
    }

    std::vector<PowerupSelectionCard> powerupSelections; // by code
    std::array<int, 5> selectedCards{}, puCount{};
    int noOfActiveCards = 0;
    MultiplayerRaceDetails rd;
    GameMode mode = GameMode::QUICKRACE;
    Ref<SceneObject> selectionPanel, infoPanel;
    Ref<Label> titleText, raceModeTitleText;
    Ref<Picture> infoImg;
    Asset<Sprite> infoSprite, infoBackSprite;
};
static const RegisterComponent<PowerupSelectionScreen> powerupSelectionScreen("PowerupSelectionScreen");

} // namespace zento
