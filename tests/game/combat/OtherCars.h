#pragma once
#include "game/multiplayer/MultiplayerPlayersController.h"

namespace zento {

// At whom the weapons of a race can be aimed.
struct OtherCars : MultiplayerPlayersController {
    std::vector<Ref<SceneObject>> cars;
    std::vector<Ref<SceneObject>> CarsStillRacingExcept(int /*jo*/) const override { return cars; }
    void FirstFrame() override {} // there is no track
};

} // namespace zento
