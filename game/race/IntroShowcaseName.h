#pragma once
#include "engine/ui/WorldText.h"
#include "game/Game.h"

namespace zento {

// A racer's name over the car, until the race starts.
class IntroShowcaseName : public Component {
public:
    Ref<WorldText> nameText;
    void Describe(Fields& fields) override;
    void Frame() override;
};

} // namespace zento
