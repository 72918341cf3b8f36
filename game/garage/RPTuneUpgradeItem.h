#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/online/records/CarDetails.h"

#include <span>

namespace zento {

class CustomButton;

// The properties of a car that players improve with race points.
enum class UpgradeData : int { body_durability = 0, luck_factor = 1, ai_learning = 2, tyre_durability = 3 };
std::span<const EnumName> NamesOf(UpgradeData);

// A row of the upgrades panel in the garage. Players assign race points to one property of their car here, and can take them back until they
// press TUNE UP.
//
// All rows share the same race points, so a row doesn't know how many are left. For each point, it asks the garage screen with a PointRequest.
// The garage screen answers by calling Confirm.
class RPTuneUpgradeItem : public Component {
public:
    using Confirm = std::function<void(bool isAccepted, bool canAdd, bool canSubtract)>; // canAdd, canSubtract: which buttons stay enabled
    using PointRequest = std::function<void(UpgradeData row, Confirm confirm)>;

    // colorCode: colour of the number while points are assigned but not sent, as "RRGGBB"
    void Init(UpgradeData upgradeData, const std::string& colorCode, const UpgradePercentage& pUpgradeable, bool isRPAvailable, PointRequest OnTuneAdd,
              PointRequest OnTuneSub);
    void ToggleTuneUpBtns(bool addition, bool subtraction);
    UpgradePercentage GetUpdatedData();                // makes the assigned points permanent and returns the new values
    float GetTunedPercentageOnSuccess() const;         // fill of the bar with the assigned points, from 0 to 1
    int GetTunedCount() const { return tunableCount; } // points that the player has assigned but not sent yet
    Picture* GetSlider() const { return tunedSlider; }
    void SetTuneOnAfterAnim();
    void SetTuneUpOnSuccess(); // flashes the bar and ends the tune-up; call GetUpdatedData before
    void Clear();
    void Describe(Fields& fields) override;

private:
    void SetButtonAction(CustomButton& button, PointRequest request, int pointChange, const char* event);
    void ChangePoints(int pointChange, const char* event);
    void ShowProgress();

    // Three bars on top of each other.
    Ref<Picture> tunedSlider;    // the points before the player has assigned more
    Ref<Picture> tunningSlider;  // includes the points that are assigned now
    Ref<Picture> glowFillSlider; // flashes after a tune-up

    Ref<CustomButton> minusBtn, addBtn;
    Ref<Label> progressTxt;
    UpgradeData row{};
    std::string pendingColour; // "RRGGBB"
    UpgradePercentage upgradeable;
    float tunableAmount = 0; // by how much one point fills the bar
    int tunableCount = 0;    // see GetTunedCount
    Tween flash;
};

} // namespace zento
