#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/GarageRecords.h"

namespace zento {

class CustomButton;

// Opens a crate: coins, power-up cards, or blueprints, of which the player turns three and may have a fourth for watching
// an advertisement. Opened by ShowCrateReward.
class CrateRewardScreen : public Screen_Base {
public:
    enum class CrateType : int { Resource = 0, PowerUp = 1, BluePrints = 2 };

    void OnReceiveMessage(const Parameters& params) override; // type, title, CrateData
    void Show() override;
    void DeviceBack() override {} // what was won is seen first
    void Deactivated() override;
    void OnClickBluePrintCard(int index);
    void OnClickWatchAdBluePrint();
    void OnClick_Continue();
    void Describe(Fields& fields) override;

private:
    struct RewardCard { // of coins or power-ups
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

    void ShowAnimation();
    void SetBaseCrateData(const std::optional<BaseCrateDataItems>& item, RewardCard& shown);
    void OnRewardedAnimation(RewardCard& shown);
    void SlideInBluePrints();
    void SetBluePrintCardData(int card, const BluePrintData* data);
    void Flip(int card, bool toFront, float secondHalf);
    void Pulse(const BluePrintCard& card);
    float OfferWatchAd(); // the seconds that it takes
    void ClaimWatchedBluePrint();
    void OnWatchedBluePrint(const Value& reply);
    int LastCard() const { return int(bluePrintCards.size()) - 1; } // the one for an advertisement

    Ref<Picture> cratePanel_Img;                   // wipes over the screen
    std::vector<Ref<SceneObject>> cratePanel_Rect; // by type
    Ref<Label> _titleText;
    Ref<UiRect> titleTextContent_Rect, continueButton_Rect;
    Ref<CustomButton> continueBtn;
    RewardCard resourceCard, powerUpCard;
    std::vector<BluePrintCard> bluePrintCards;
    std::vector<SpriteAsset> defaultCard_Img; // what the fronts show before
    int cardscollect_Count = 0;               // turned so far
    std::vector<int> bluePrintCardIndex;      // still face down
    CrateType crateType = CrateType::Resource;
    CrateData crateData;
    int pictureCount = 0; // that were asked for: an earlier one may come last
    std::string watchRequestId;
    Sequence sq;
};

void ShowCrateReward(int crateType, const std::string& title, const CrateData& crate);

} // namespace zento
