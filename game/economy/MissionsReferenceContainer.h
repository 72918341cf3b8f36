#pragma once
#include "game/Game.h"
#include "game/online/records/RewardRecords.h"

namespace zento {

class CustomButton;

enum class MissionsClaimStatusEnum : int { NonClaimable = 1, Claimable = 2, Completed = 3 };

// A mission of the day, with what it pays.
class MissionsReferenceContainer : public Component {
public:
    void init(const Mission& mission, Ref<UiRect> coinTarget, Action onUnclaimed); // refused, or given up
    void MissionsClaimStatusCheck(MissionsClaimStatusEnum status);
    void OnClick_Claim();
    void Describe(Fields& fields) override;

private:
    void OnClaimed();

    Mission mission;
    Ref<UiRect> coinTarget;
    Action onUnclaimed;
    Ref<Label> missionTitle_Text, messionprogressCount_Text, messionsRemainingtime_Text, missonsUTClaimValue_Text;
    Ref<UiRect> coinPos; // where coins fly from
    Ref<Picture> missonProgress_Bar;
    Ref<CustomButton> claimBtn;
};

} // namespace zento
