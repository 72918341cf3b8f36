#pragma once
#include "engine/object/Component.h"

namespace engine {

// The ears, usually on the camera. The one that was activated last counts.
class AudioListener : public Component {
public:
    void Activated() override;
    static Transform* Current(); // none: sounds are heard from the middle of the world
};

} // namespace engine
