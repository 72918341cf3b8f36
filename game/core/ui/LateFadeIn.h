#pragma once
#include "game/Game.h"

namespace zento {

// Keeps a loading overlay invisible for a moment, and then fades it in. Most waits are so short that the overlay would only flash up. It catches
// touches from the start. Its object needs a UiGroup.
class LateFadeIn : public Component {
public:
    void Start();      // makes the overlay invisible, and fades it in later; called whenever the overlay becomes active
    void ShowAtOnce(); // shows the overlay without waiting or fading

    void Created() override;
    void Activated() override { Start(); }
    void LateFrame() override;
    void Deactivated() override;

private:
    Ref<UiGroup> group;
    double startTime = 0;        // real seconds
    double lastVisibleTime = -1; // real seconds; when the fully visible overlay was hidden
};

} // namespace zento
