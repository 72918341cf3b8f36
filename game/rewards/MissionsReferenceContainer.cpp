/*
 * Fills one mission row and handles its claim button. init stores the mission and sets up the
 * whole row; a press then asks the backend for the reward. Success leads to OnClaimed, which plays
 * the coins and marks the row as claimed, while failure calls the callback from init.
 */
#include "game/rewards/MissionsReferenceContainer.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/profile/ProfileController.h"

namespace zento {

static const RegisterComponent<MissionsReferenceContainer> missionRow("MissionsReferenceContainer");

// Rows are reused, so this may run again with a different mission. It must set everything that
// depends on the mission, or the row would show leftovers.
void MissionsReferenceContainer::init(const Mission& newMission, Ref<UiRect> target, Action notClaimedAction) {
    mission = newMission;
    coinTarget = target;
    onNotClaimed = std::move(notClaimedAction);
    missionTitle_Text->SetText(mission.mission);
    messionprogressCount_Text->SetText(std::to_string(mission.c_progress) + "/" + std::to_string(mission.t_progress));
    SetText(messionsRemainingtime_Text, std::to_string(mission.end_time));
    missonsUTClaimValue_Text->SetText(std::to_string(mission.ut_bonus));
    // Converts a percentage to a fraction: 45 gives 0.45. The cast keeps the division from being
    // done in whole numbers.
    missonProgress_Bar->SetFillAmount(float(mission.p_percent) / 100);
    MissionsClaimStatusCheck(MissionsClaimStatusEnum(mission.btn_status));
}

// Only status 2 makes the button pressable. Status 1 shows a disabled "CLAIM", and status 3 a
// disabled "CLAIMED".
void MissionsReferenceContainer::MissionsClaimStatusCheck(MissionsClaimStatusEnum status) {
    const bool isClaimed = status == MissionsClaimStatusEnum::Completed;
    claimBtn->SetText(isClaimed ? "CLAIMED" : "CLAIM");
    claimBtn->SetInteractable(status == MissionsClaimStatusEnum::Claimable);
}

void MissionsReferenceContainer::OnClick_Claim() {
    NetworkManager::instance->GetClaimableUTAction(this, mission.trans_id, ClaimUTTypeEnum::Missions, [this](bool isClaimed) {
        // In the missions popup, onNotClaimed requests the list again, so the row then shows the
        // backend's state.
        if (isClaimed) OnClaimed();
        else onNotClaimed();
    });
}

void MissionsReferenceContainer::OnClaimed() {
    ShowCoinsWon(float(mission.ut_bonus), coinPos->transform.Position(), coinTarget->transform.Position(), CoinTypes::ZC);
    // Updates only the button, without a new list. The stored mission keeps its old btn_status
    // until the next init.
    MissionsClaimStatusCheck(MissionsClaimStatusEnum::Completed);
    // The reply also says whether there are more rewards to claim. If so, the main menu marks its missions button.
    if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->RefreshInBackground();
}

void MissionsReferenceContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("missionTitle_Text", missionTitle_Text)("messionprogressCount_Text", messionprogressCount_Text)("messionsRemainingtime_Text",
                                                                                                           messionsRemainingtime_Text);
    fields("missonsUTClaimValue_Text", missonsUTClaimValue_Text)("coinPos", coinPos)("missonProgress_Bar", missonProgress_Bar)("claimBtn", claimBtn);
    fields.Operation("OnClick_Claim", &MissionsReferenceContainer::OnClick_Claim, this);
}

} // namespace zento
