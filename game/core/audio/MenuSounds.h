#pragma once
#include "game/Game.h"
#include "game/core/ui/ScreenName.h"

namespace zento {

struct ScreenSounds;

// Plays the music and the background noise that belong to the current screen of the menus. AudioManager adds this component to its own object.
class MenuSounds : public Component {
public:
    static inline Ref<MenuSounds> instance;

    void Play(ScreenName screen, float fadeSeconds);
    void ResetCurrentSounds() { currentSounds = nullptr; } // call this when all sounds were stopped; the next Play() starts the music again

private:
    const ScreenSounds* currentSounds = nullptr; // the sounds that are playing; null outside the menus
};

// Switches to the sounds of a screen. Call this when the screen opens, or earlier if the screen takes a while to load. `fadeSeconds` is the time in which
// the previous music fades out.
void PlayScreenSounds(ScreenName screen, float fadeSeconds = 2.5f);

} // namespace zento
