#pragma once
#include "engine/object/World.h"
#include "engine/render/Roster.h"

namespace engine {

// The headlights of a car. The light shines in the object's forward direction. It only works in scenes with lamp light, see `lampLight` in
// EnvironmentSettings. The renderer only uses the SpotLight that is nearest to the player's car.
class SpotLight : public Component {
public:
    Colour colour{1, 0.9f, 0.7f, 1};
    float intensity = 1;
    float reach = 45; // metres
    float angle = 30; // degrees from the centre of the beam to its edge

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    static const SpotLight* FindNearest(Vector3 position); // returns null if no SpotLight is running
    size_t rosterIndex = 0;
    static Roster<SpotLight> running;
};

} // namespace engine
