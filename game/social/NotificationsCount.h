#pragma once
#include "engine/ui/Label.h"
#include "game/Game.h"

namespace zento {

// Shows the number of new notifications on a badge. Hides the badge if there are none.
inline void ShowNotificationsCount(int count, SceneObject& badge, Label& text) {
    badge.SetActive(count > 0);
    if (count > 0) text.SetText(std::to_string(count));
}

} // namespace zento
