#pragma once
#include "game/vehicle/EngineAudioController.h"

namespace zento {

// Three loops that answer the throttle, for the car whose sounds carry it.
class MetalXAudioController : public LayeredSoundController {
public:
    void Frame() override { FollowThrottle(0.3f); }
};

} // namespace zento
