#pragma once
#include "engine/object/World.h"
#include "engine/render/Roster.h"

namespace engine {

// The sun, or the moon: shines along its object's forward direction. One is used at a time.
class SunLight : public Component {
public:
    Colour colour{1.0f, 0.86f, 0.66f, 1};
    float intensity = 1.3f;
    bool castsShadows = true;
    float shadowDistance = 60; // m around what the camera looks at

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    size_t rosterPlace = 0;
    static Roster<SunLight> running;
    inline static float shadowDistanceScale = 1; // of all shadow distances, for a while
};

} // namespace engine
