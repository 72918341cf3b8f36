#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/online/records/CarDetails.h"

#include <span>

namespace zento {

class CustomButton;

enum class UpgradeData : int { body_durability = 0, luck_factor = 1, ai_learning = 2, tyre_durability = 3 };
std::span<const EnumName> NamesOf(UpgradeData);

// A row that takes race points. Its owner, which knows how many there are, decides about each.
class RPTuneUpgradeItem : public Component {
public:
    using Reply = std::function<void(bool isTuned, bool canAdd, bool canSubtract)>;
    using Ask = std::function<void(UpgradeData row, Reply reply)>;

    void Init(UpgradeData upgradeData, const std::string& colorCode, const UpgradePercentage& pUpgradeable, bool isRPAvailable, Ask OnTuneAdd, Ask OnTuneSub);
    void ToggleTuneUpBtns(bool addition, bool subtraction);
    UpgradePercentage GetUpdatedData(); // with the points that were added
    float GetTunedPercentageOnSuccess() const;
    int GetTunedCount() const { return tunableCount; } // added and not yet sent
    Picture* GetSlider() const { return tunedSlider; }
    void SetTuneOnAfterAnim();
    void SetTuneUpOnSuccess();
    void Clear();
    void Describe(Fields& fields) override;

private:
    void Change(int points, const char* event);
    void ShowProgress();

    Ref<Picture> tunedSlider, tunningSlider, glowFillSlider; // given so far, with what is added now, and a flash over both
    Ref<CustomButton> minusBtn, addBtn;
    Ref<Label> progressTxt;
    UpgradeData row{};
    std::string pendingColour; // "RRGGBB"
    UpgradePercentage upgradeable;
    float tunableAmount = 0; // fill of one point
    int tunableCount = 0;
    Tween flash;
};

} // namespace zento
