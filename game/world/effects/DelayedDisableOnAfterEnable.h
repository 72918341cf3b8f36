#pragma once
#include "game/Game.h"

namespace zento {

// Deactivates its object some time after the object was activated.
class DelayedDisableOnAfterEnable : public Component {
public:
    float DespawnDelay = 0; // seconds

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("DespawnDelay", DespawnDelay);
    }
    void Activated() override { StartRoutine(Disable()); }

private:
    Routine Disable() {
        co_await Seconds(DespawnDelay);
        object.SetActive(false);
    }
};

} // namespace zento
