#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/GarageRecords.h"

namespace zento {

class CustomButton;

// Shows what was in a crate: coins, power-up cards or blueprints. Blueprint cards lie face down until the player turns them over. The last card is an
// extra one, for which the player has to watch an advertisement. Call ShowCrateReward to open this screen.
class CrateRewardScreen : public Screen_Base {
public:
    enum class CrateType : int { Resource = 0, PowerUp = 1, BluePrints = 2 };

    void OnReceiveMessage(const Parameters& params) override; // the number of the CrateType, the title, the CrateData
    void Show() override;
    void DeviceBack() override {} // the player has to see the reward first
    void Deactivated() override;
    void OnClickBluePrintCard(int index);
    void OnClickWatchAdBluePrint();
    void OnClick_Continue();
    void Describe(Fields& fields) override;

private:
    struct RewardCard { // shows coins or power-up cards
        Ref<UiRect> card, godRays;
        Ref<Picture> picture;
        Ref<Label> count, type;
        void Describe(Fields& fields);
    };
    struct BluePrintCard {
        Ref<UiRect> card;
        Ref<SceneObject> front, back;
        Ref<Picture> picture;
        Ref<Label> title;
        Ref<CustomButton> button;
        void Describe(Fields& fields);
    };
    enum class CardSide { Front, Back };

    void ShowAnimation();
    void SetBaseCrateData(const std::optional<BaseCrateDataItems>& item, RewardCard& rewardCard);
    void OnRewardedAnimation(RewardCard& rewardCard);
    void CloseAndReset();

    void SlideInBluePrints();
    void SetBluePrintCardData(int cardIndex, const BluePrintData* data);
    void TurnCard(int cardIndex, CardSide visibleSide, float secondHalfDelay);
    void PlayCardPulse(const BluePrintCard& card);
    bool OfferExtraCard();
    void ClaimExtraCard();
    void OnExtraCardReceived(const Value& reply);
    int ExtraCardIndex() const { return int(bluePrintCards.size()) - 1; } // the extra card is the last one

    Ref<Picture> cratePanel_Img;                   // the background; the crate's contents are only visible where it is filled
    std::vector<Ref<SceneObject>> cratePanel_Rect; // one for each CrateType; only one is shown
    Ref<Label> _titleText;
    Ref<UiRect> titleTextContent_Rect, continueButton_Rect;
    Ref<CustomButton> continueBtn;
    RewardCard resourceCard, powerUpCard;
    std::vector<BluePrintCard> bluePrintCards;
    std::vector<SpriteAsset> defaultCard_Img; // the pictures on the blueprint cards before they are filled
    int cardscollect_Count = 0;               // number of blueprint cards that the player has turned over
    std::vector<int> bluePrintCardIndex;      // indices of the cards that still lie face down
    CrateType crateType = CrateType::Resource;
    CrateData crateData;
    int pictureRequestId = 0;   // the latest request for a picture; replies to earlier requests are ignored
    std::string watchRequestId; // stays the same if the extra card is claimed again, so that the player gets only one
    Sequence sq;
};

// Opens the screen. `crateType` is the number of a CrateRewardScreen::CrateType.
void ShowCrateReward(int crateType, const std::string& title, const CrateData& crate);

} // namespace zento
