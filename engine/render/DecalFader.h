#pragma once
#include "engine/math/Scalar.h"
#include "engine/object/World.h"

namespace engine {

class Decal;

// Lets the decal on its object come and go, from when it becomes active: the light of a flash on the ground, a scorch mark.
class DecalFader : public Component {
public:
    Curve fadeOverTime; // by seconds

    void Describe(Fields& fields) override;
    void Activated() override;
    void Frame() override;

private:
    Ref<Decal> decal;
    float time = 0; // s
};

} // namespace engine
