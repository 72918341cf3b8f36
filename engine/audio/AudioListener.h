#pragma once
#include "engine/object/Component.h"

namespace engine {

// Marks the object from whose position the player hears, usually the camera. If there are several, the last one to become active is used.
class AudioListener : public Component {
public:
    void Activated() override;
    static Transform* CurrentTransform(); // the transform of the listener in use; if null, the player hears from the origin of the world
};

} // namespace engine
