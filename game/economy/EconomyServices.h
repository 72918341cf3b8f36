#pragma once
#include "game/core/ui/Screen_Base.h"
#include "game/economy/ADPosterManager.h"
#include "game/economy/AdsManager.h"
#include "game/economy/ProfileController.h"

// What the core calls of shop and rewards. While the screen is missing, ScreensManager::GetScreen gives none.
namespace zento {

class SpinWheelScreen : public Screen_Base {
public:
    virtual bool isSpinning() const = 0;
};

} // namespace zento
