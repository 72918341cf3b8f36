#pragma once
#include "game/Game.h"

namespace engine {
class MeshView;
}

namespace zento {

// The health over an opponent's car.
class HealthBarHandler : public Component {
public:
    int playerJoinOrder = -1;
    Ref<SceneObject> healthBarGO, healthFillParent; // all of it; the part that is scaled along x
    Ref<MeshView> healthFillColor;
    Vector3 xOffset; // its scale

    void SetPlayerHealth(float health, float maxPlayerHealth);
    void ReceiveOpponentImpactData(int joinOrder, float playerHealth, float maxPlayerHealth);
    static float CalculatePlayerHealth(float health, float maxPlayerHealth) { return maxPlayerHealth > 0 ? health / maxPlayerHealth : 0; }
    static Colour HealthColorChanger(float health, float maxPlayerHealth); // red when empty, green when full

    void Describe(Fields& fields) override;
    void Frame() override; // faces the camera
};

} // namespace zento
