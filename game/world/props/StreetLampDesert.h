#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// A street lamp that is on while the player's car is inside its trigger. The lamp stays off in daylight and on low-end devices.
class StreetLampDesert : public Component, public ContactListener {
public:
    Ref<SceneObject> lamp; // the light, which is the first child
    void FirstFrame() override { lamp = object.Child(0); }
    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;
};

} // namespace zento
