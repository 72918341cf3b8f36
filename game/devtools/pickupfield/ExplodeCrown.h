#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace zento {

class CrownPickUp;

// Places a ring of crowns and throws them into the air when the space key is pressed.
class ExplodeCrown : public Component {
public:
    int crownCount = 15;
    float radius = 1;                        // radius of the ring in metres
    float upwardForce = 2;                   // m/s; upward speed that the blast gives to the crowns
    LayerMask layer = allLayers;             // layers that the blast affects
    std::vector<Ref<CrownPickUp>> crownList; // the crowns of the last ring

    void Frame() override;
    void Describe(Fields& fields) override;

private:
    Routine PlaceAndThrowCrowns();
    void CreateCrownAroundPoint(int count, Vector3 centre, float ringRadius);
    void ExplodeCrownAroundCar(float forcePerKilogram, float blastRadius);
};

} // namespace zento
