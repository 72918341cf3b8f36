#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

// Controls the particles and the rotating disc of a teleport's portal.
class TeleportController : public Component {
public:
    Ref<ParticleEffect> teleportInner, temeportOuter, teleportSparks, teleportSmoke;
    Ref<SceneObject> Quad; // the disc; when its scale is less than 1, it shrinks until it disappears

    void StartTeleport();
    void StopTeleport(); // the remaining particles fly towards the centre

    void Describe(Fields& fields) override;
    void Frame() override;
};

} // namespace zento
