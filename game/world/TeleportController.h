#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

// The whirl of a teleport's portal.
class TeleportController : public Component {
public:
    Ref<ParticleEffect> teleportInner, temeportOuter, teleportSparks, teleportSmoke;
    Ref<SceneObject> Quad; // turns in the portal

    void StartTeleport();
    void StopTeleport();

    void Describe(Fields& fields) override;
    void Frame() override;
};

} // namespace zento
