#pragma once
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

// A camera that follows a player. Dragging turns the view. Only demo scenes use it.
class PlayerCameraControl : public Component {
public:
    static inline Ref<PlayerCameraControl> instance; // the first camera of this kind
    Ref<SceneObject> targetPlayer;
    Vector3 offset;          // m; x has no effect
    float smoothTime = 0.1f; // not used
    float sensitivity = 10;  // degrees per second for each pixel that the finger moves

    void AssignTargetPlayerCamera(SceneObject& player); // follows the player's child "CameraTarget"

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("targetPlayer", targetPlayer)("offset", offset)("smoothTime", smoothTime)("sensitivity", sensitivity);
    }
    void Created() override;
    void LateFrame() override;

private:
    void TurnByDragging();
    Vector2 prevMousePos; // pixels
};

} // namespace zento
