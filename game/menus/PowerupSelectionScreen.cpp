#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"

#include <array>

namespace zento {

namespace {
constexpr std::array<const char*, 5> codes{"ib", "it", "nt", "us", "nos"}; // the kinds of cards, as the backend names them
constexpr int maxChosenCards = 2;
constexpr float animationSeconds = 0.5f;
constexpr float blockerAlpha = 0.7f; // for cards that can't be chosen

struct PowerupSelectionCard {
    int countLeft = 0; // number of cards of this kind that the player has
    Ref<Label> countText;
    Ref<CustomToggle> tgl; // on while the card is chosen
    Ref<UiRect> rect;
    Ref<Picture> borderGlowImage; // visible while the card is chosen
    Ref<Picture> blockerImage;    // darkens the card while it can't be chosen
    void Describe(Fields& fields) {
        fields("countText", countText)("tgl", tgl)("rect", rect)("borderGlowImage", borderGlowImage)("blockerImage", blockerImage);
    }
};
} // namespace

// The screen where the player chooses up to two power-up cards for a multiplayer race. GameModesSelections opens it. The RACE button connects to
// the race server.
class PowerupSelectionScreen : public Screen_Base {
public:
    // Takes the race, the number of cards of each kind, and the game mode.
    void OnReceiveMessage(const Parameters& message) override {
        rd = ParameterAt<MultiplayerRaceDetails>(message, 0);
        if (raceModeTitleText) raceModeTitleText->SetText(rd.title);
        puCount = ParameterAt<std::array<int, 5>>(message, 1);
        mode = ParameterAt(message, 2, GameMode::QUICKRACE);
    }

    void Show() override {
        Screen_Base::Show();
        for (size_t i = 0; i < CardCount(); ++i) {
            PowerupSelectionCard& card = powerupSelections[i];
            card.countLeft = puCount[i];
            card.countText->SetText("x" + std::to_string(card.countLeft));
            card.tgl->SetInteractable(card.countLeft != 0);
            TweenAlpha(*card.blockerImage, card.countLeft > 0 ? 0 : blockerAlpha, animationSeconds);
        }
    }

    // Also resets the choice for the next visit.
    void Hide(Action onDone = {}) override {
        noOfActiveCards = 0;
        titleText->SetText("POWERUP SELECTION (0/2)");
        ShowSelection();
        selectedCards = {};
        for (PowerupSelectionCard& card : powerupSelections) {
            card.tgl->SetInteractable(true);
            card.tgl->SetOnWithoutNotify(false);
            Tweens::StopTweensOf(card.rect->transform);
            Tweens::StopTweensOf(*card.borderGlowImage);
            Tweens::StopTweensOf(*card.blockerImage);
            card.rect->transform.SetLocalScale({1, 1, 1});
            card.borderGlowImage->SetAlpha(0);
            card.blockerImage->SetAlpha(blockerAlpha);
        }
        Screen_Base::Hide(std::move(onDone));
    }

    // Called when the toggle of a card changes.
    void OnClickPowerupCard(int index) {
        if (index < 0 || size_t(index) >= CardCount()) return;
        PowerupSelectionCard& card = powerupSelections[size_t(index)];
        const bool isOn = card.tgl->isOn();
        if (isOn && noOfActiveCards >= maxChosenCards) {
            card.tgl->SetOnWithoutNotify(false);
            return;
        }
        const bool wasOn = selectedCards[size_t(index)] != 0;
        if (card.countLeft == 0 || isOn == wasOn) return;
        selectedCards[size_t(index)] = isOn ? 1 : 0;
        CardAnimation(card, !isOn);
        ShowTitle();
    }

    // Switches between the cards and the panel that explains them.
    void OnClickInfo() {
        if (selectionPanel->IsActiveSelf()) {
            ShowInfo();
            titleText->SetText("POWERUPS INFO");
        } else {
            ShowSelection();
            ShowTitle();
        }
    }

    void OnClickBuy() {
        DeviceBack();
        ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
    }

    void OnClickRace() {
        std::vector<std::string>& chosenCodes = GameDataManager::instance->powerupsSelected.emplace();
        for (size_t i = 0; i < codes.size(); ++i)
            if (selectedCards[i] != 0) chosenCodes.push_back(codes[i]);
        GameManager::_gameMode = mode;
        constexpr bool continuesFromPopup = false, isPrivateRaceHost = false;
        MySocketManager::instance->StartMultiplayerRace(rd, continuesFromPopup, isPrivateRaceHost);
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
    size_t CardCount() const { return std::min(powerupSelections.size(), codes.size()); }
    void ShowTitle() { titleText->SetText("POWERUPS SELECTION (" + std::to_string(noOfActiveCards) + "/2)"); }

    void ShowSelection() {
        selectionPanel->SetActive(true);
        infoPanel->SetActive(false);
        infoImg->SetSprite(infoSprite.value);
        infoImg->transform.SetLocalScale({1, 1, 1});
    }

    void ShowInfo() {
        selectionPanel->SetActive(false);
        infoPanel->SetActive(true);
        infoImg->SetSprite(infoBackSprite.value);
        infoImg->transform.SetLocalScale({0.75f, 0.75f, 1});
    }

    // Updates the number of chosen cards and the look of all cards. isReleased is true if the card is no longer chosen.
    void CardAnimation(PowerupSelectionCard& card, bool isReleased) {
        if (isReleased) {
            const bool wereOthersBlocked = noOfActiveCards == maxChosenCards;
            if (wereOthersBlocked) CardBlocker(true);
            --noOfActiveCards;
        } else {
            ++noOfActiveCards;
        }
        TweenScale(card.rect->transform, isReleased ? 1 : 1.1f, animationSeconds);
        TweenAlpha(*card.borderGlowImage, isReleased ? 0 : 1, animationSeconds);
        const bool isChoiceComplete = !isReleased && noOfActiveCards == maxChosenCards;
        if (isChoiceComplete) CardBlocker(false);
    }

    // Lets the player choose from the remaining cards, or blocks them. Cards that are chosen or used up don't change.
    void CardBlocker(bool canBeChosen) {
        for (size_t i = 0; i < CardCount(); ++i) {
            PowerupSelectionCard& card = powerupSelections[i];
            const bool isChosen = selectedCards[i] != 0;
            if (isChosen || card.countLeft <= 0) continue;
            card.tgl->SetInteractable(canBeChosen);
            TweenScale(card.rect->transform, canBeChosen ? 1 : 0.9f, animationSeconds);
            TweenAlpha(*card.blockerImage, canBeChosen ? 0 : blockerAlpha, animationSeconds);
        }
    }

    // ---- one entry for each of `codes` ----
    std::vector<PowerupSelectionCard> powerupSelections;
    std::array<int, 5> selectedCards{}; // 1 if the card is chosen, otherwise 0
    std::array<int, 5> puCount{};       // number of cards that the player has

    int noOfActiveCards = 0; // number of chosen cards
    MultiplayerRaceDetails rd;
    GameMode mode = GameMode::QUICKRACE;

    // ---- set in the template ----
    Ref<SceneObject> selectionPanel, infoPanel;
    Ref<Label> titleText, raceModeTitleText;
    Ref<Picture> infoImg;                     // icon of the info button
    Asset<Sprite> infoSprite, infoBackSprite; // shown by infoImg: while the cards are visible, and while the explanation is visible
};
static const RegisterComponent<PowerupSelectionScreen> powerupSelectionScreen("PowerupSelectionScreen");

} // namespace zento
