#pragma once
#include "game/core/ui/Screen_Base.h"
#include "game/economy/ADPosterManager.h"
#include "game/economy/AdsManager.h"
#include "game/economy/SpinWheelScreen.h"
#include "game/online/records/ProfileRecords.h"

#include <optional>

// What the core calls of shop and rewards. While the screen is missing, ScreensManager::GetScreen gives none.
namespace zento {

// The player's profile.
class ProfileController : public Screen_Base {
public:
    std::optional<Season> season; // as of the latest reply
    virtual void ProfileDetailsAPI() = 0; // asks for the profile again
};

} // namespace zento
