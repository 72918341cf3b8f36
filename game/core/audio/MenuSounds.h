#pragma once
#include "game/Game.h"
#include "game/core/ui/ScreenName.h"

namespace zento {

// Says what is heard at each place of the menus, whichever way the player comes there. Beside the AudioManager.
class MenuSounds : public Component {
public:
    static inline Ref<MenuSounds> instance;

    void Play(ScreenName screen, float fadeSeconds);
    void ClearCurrentScreen() { place = nullptr; } // all starts anew for whoever comes back

    struct Place;

private:
    const Place* place = nullptr; // whose sounds are heard; none in a race
};

// For each screen that opens, and earlier when the way there takes a while.
void PlayScreenSounds(ScreenName screen, float fadeSeconds = 2.5f);

} // namespace zento
