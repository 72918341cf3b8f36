#pragma once
#include "game/Game.h"

namespace zento {

// Switches its object off again, some time after it was switched on.
class DelayedDisableOnAfterEnable : public Component {
public:
    float DespawnDelay = 0; // s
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
