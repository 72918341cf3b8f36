#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// A street lamp that shines while the player's car is near. Its first child is the light.
class StreetLampDesert : public Component, public ContactListener {
public:
    Ref<SceneObject> lamp;
    void FirstFrame() override { lamp = object.Child(0); }
    void TriggerEntered(Collider& other) override { Switch(other, true); }
    void TriggerLeft(Collider& other) override { Switch(other, false); }

private:
    void Switch(const Collider& other, bool on);
};

} // namespace zento
