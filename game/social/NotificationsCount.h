#pragma once
#include "engine/ui/Label.h"
#include "game/Game.h"

namespace zento {

// A badge with the number of news, which is there only while there are some.
inline void ShowNotificationsCount(int count, SceneObject& badge, Label& text) {
    badge.SetActive(count > 0);
    if (count > 0) text.SetText(std::to_string(count));
}

} // namespace zento
