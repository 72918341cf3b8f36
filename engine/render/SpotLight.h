#pragma once
#include "engine/object/World.h"
#include "engine/render/Roster.h"

namespace engine {

// Head lamps: shines along its object's forward direction, in scenes that have lamp light (see EnvironmentSettings). The
// one that is nearest to what the main camera looks at is used.
class SpotLight : public Component {
public:
    Colour colour{1, 0.9f, 0.7f, 1};
    float intensity = 1;
    float reach = 45; // m
    float angle = 30; // degrees from its middle to its edge

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    static const SpotLight* Nearest(Vector3 place); // none without any
    size_t rosterPlace = 0;
    static Roster<SpotLight> running;
};

} // namespace engine
