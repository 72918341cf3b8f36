#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace zento {

class CrownPickUp;

// Throws a ring of crowns into the air, with the space key.
class ExplodeCrown : public Component {
public:
    int crownCount = 15;
    float radius = 1; // m, of the ring
    float upwardForce = 2;
    LayerMask layer = allLayers;             // what the blast throws
    std::vector<Ref<CrownPickUp>> crownList; // of the last one

    void Frame() override;
    void Describe(Fields& fields) override;

private:
    Routine Burst();
    void CreateCrownAroundPoint(int count, Vector3 point, float ring);
    void ExplodeCrownAroundCar(float force, float reach);
};

} // namespace zento
