#pragma once
#include "game/Game.h"
#include "game/online/records/RewardRecords.h"

namespace zento {

class CustomButton;

enum class MissionsClaimStatusEnum : int { NonClaimable = 1, Claimable = 2, Completed = 3 };

// A row with a daily mission: the task, the player's progress, and the reward.
class MissionsReferenceContainer : public Component {
public:
    // `onNotClaimed` is called if the backend refuses the reward, or if the player cancels after a connection error.
    void init(const Mission& mission, Ref<UiRect> coinTarget, Action onNotClaimed);
    void MissionsClaimStatusCheck(MissionsClaimStatusEnum status); // updates the button
    void OnClick_Claim();
    void Describe(Fields& fields) override;

private:
    void OnClaimed();

    Mission mission;
    Ref<UiRect> coinTarget; // where the coins of the reward fly to
    Ref<UiRect> coinPos;    // where the coins start
    Action onNotClaimed;
    Ref<Label> missionTitle_Text, messionprogressCount_Text, messionsRemainingtime_Text, missonsUTClaimValue_Text;
    Ref<Picture> missonProgress_Bar;
    Ref<CustomButton> claimBtn;
};

} // namespace zento
