#pragma once
#include "engine/math/Scalar.h"
#include "engine/object/World.h"

namespace engine {

class Decal;

// Fades the decal on the same object in and out. Used for the flash of an explosion on the ground and for scorch marks.
class DecalFader : public Component {
public:
    Curve fadeOverTime; // opacity from 0 to 1; the time is in seconds since the object became active

    void Describe(Fields& fields) override;
    void Activated() override;
    void Frame() override;

private:
    Ref<Decal> decal;
    float secondsActive = 0;
};

} // namespace engine
