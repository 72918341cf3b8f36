#pragma once
#include "engine/ui/WorldText.h"
#include "game/Game.h"

namespace zento {

// A racer's name above the car during the intro of a multiplayer race. It disappears when the race starts.
class IntroShowcaseName : public Component {
public:
    Ref<WorldText> nameText;
    void Describe(Fields& fields) override;
    void Frame() override;
};

} // namespace zento
