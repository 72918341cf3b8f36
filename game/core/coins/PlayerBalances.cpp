/*
 * Copies the balance texts of the profile into labels whenever OnProfileDetailsChange is raised.
 * The component listens only between Activated and Deactivated, so Activated also calls
 * ShowBalances once to catch up on changes that it missed.
 */
#include "game/core/coins/PlayerBalances.h"

#include "engine/ui/Label.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<PlayerBalances> playerBalances("PlayerBalances");

void PlayerBalances::Activated() {
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Add(this, &PlayerBalances::ShowBalances);
    ShowBalances();
}

void PlayerBalances::Deactivated() {
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Remove(this);
}

void PlayerBalances::ShowBalances() {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    // Without a profile, the labels keep the text that they have.
    if (!profile) return;
    zc->SetText(profile->zc_balance_display);
    li->SetText(profile->li_balance_display);
    qp->SetText(profile->qp_balance_display);
}

void PlayerBalances::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("zc", zc)("li", li)("qp", qp);
}

} // namespace zento
