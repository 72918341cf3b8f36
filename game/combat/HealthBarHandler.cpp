/*
 * Shows a racer's health as the width and colour of a bar, and turns the bar to the camera in each
 * frame. Health comes in through SetPlayerHealth, either directly or from
 * ReceiveOpponentImpactData, which first compares the join order.
 */
#include "game/combat/HealthBarHandler.h"

#include "engine/math/Scalar.h"
#include "engine/render/MeshView.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

static const RegisterComponent<HealthBarHandler> healthBarHandler("HealthBarHandler");

void HealthBarHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("healthBarGO", healthBarGO)("healthFillParent", healthFillParent)("healthFillColor", healthFillColor);
}

void HealthBarHandler::ReceiveOpponentImpactData(int joinOrder, float playerHealth, float maxPlayerHealth) {
    if (joinOrder == playerJoinOrder) SetPlayerHealth(playerHealth, maxPlayerHealth);
}

void HealthBarHandler::SetPlayerHealth(float health, float maxPlayerHealth) {
    if (healthFillParent) {
        // Starts from the current scale so that y and z are kept. 50 of 200 gives an x of 0.25,
        // and health above the maximum still gives 1.
        xOffset = healthFillParent->transform.LocalScale();
        xOffset.x = Clamp01(CalculatePlayerHealth(health, maxPlayerHealth));
        healthFillParent->transform.SetLocalScale(xOffset);
    }
    if (healthFillColor) healthFillColor->OwnMaterial().SetColour("_BaseColor", HealthColorChanger(health, maxPlayerHealth));
}

Colour HealthBarHandler::HealthColorChanger(float health, float maxPlayerHealth) {
    constexpr float greenHue = 1 / 3.0f; // the hue of red is 0
    const float healthFraction = Clamp01(CalculatePlayerHealth(health, maxPlayerHealth));
    // 50 of 200 gives a hue of 1/12, which is orange.
    return Colour::FromHue(healthFraction * greenHue);
}

void HealthBarHandler::Frame() {
    const CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->cam) return;
    transform.LookAt(camera->cam->transform.Position());
    // LookAt turns the forward axis to the camera, and the half turn then shows the opposite side.
    // Zero for x and z keeps the bar from tilting relative to its parent when the camera is higher
    // or lower.
    transform.SetLocalEuler({0, transform.LocalEuler().y + 180, 0});
}

} // namespace zento
