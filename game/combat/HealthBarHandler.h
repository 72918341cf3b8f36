#pragma once
#include "game/Game.h"

namespace engine {
class MeshView;
}

namespace zento {

// The health bar above an opponent's car. It always faces the camera.
class HealthBarHandler : public Component {
public:
    int playerJoinOrder = -1;          // join order of the opponent
    Ref<SceneObject> healthBarGO;      // the whole bar
    Ref<SceneObject> healthFillParent; // the filled part; its x scale shows the health
    Ref<MeshView> healthFillColor;
    Vector3 xOffset; // scale of the filled part; x is the health, 0 to 1

    void SetPlayerHealth(float health, float maxPlayerHealth);
    void ReceiveOpponentImpactData(int joinOrder, float playerHealth, float maxPlayerHealth); // does nothing if joinOrder belongs to another racer
    // Returns the health as a fraction from 0 (empty) to 1 (full).
    static float CalculatePlayerHealth(float health, float maxPlayerHealth) { return maxPlayerHealth > 0 ? health / maxPlayerHealth : 0; }
    static Colour HealthColorChanger(float health, float maxPlayerHealth); // red when empty, green when full

    void Describe(Fields& fields) override;
    void Frame() override;
};

} // namespace zento
