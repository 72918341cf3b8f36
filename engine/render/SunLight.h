#pragma once
#include "engine/object/World.h"
#include "engine/render/Roster.h"

namespace engine {

// The sun or the moon. The light shines in the object's forward direction. If several are running, only one of them is used.
class SunLight : public Component {
public:
    Colour colour{1.0f, 0.86f, 0.66f, 1};
    float intensity = 1.3f;
    bool castsShadows = true;
    float shadowDistance = 60; // size of the area with shadows in metres; most of the area is in front of the camera

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    size_t rosterIndex = 0;
    static Roster<SunLight> running;
    inline static float shadowDistanceScale = 1; // multiplies the shadow distance; larger in the intro and at the finish line
};

} // namespace engine
