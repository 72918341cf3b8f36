#pragma once
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

// A camera that follows a target and is turned by dragging.
class PlayerCameraControl : public Component {
public:
    static inline Ref<PlayerCameraControl> instance; // the first one
    Ref<SceneObject> targetPlayer;
    Vector3 offset;                            // m
    float smoothTime = 0.1f, sensitivity = 10; // s; degrees a second for each pixel

    void AssignTargetPlayerCamera(SceneObject& player); // to its child "CameraTarget"

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("targetPlayer", targetPlayer)("offset", offset)("smoothTime", smoothTime)("sensitivity", sensitivity);
    }
    void Created() override;
    void LateFrame() override;

private:
    Vector2 prevMousePos;
};

} // namespace zento
