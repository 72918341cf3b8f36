#pragma once
#include "game/vehicle/sound/EngineAudioController.h"

namespace zento {

// Plays three engine sounds that follow the throttle of the local player's car. Only some cars have these sounds.
class MetalXAudioController : public LayeredSoundController {
public:
    void Frame() override { FollowThrottle(0.3f); }
};

} // namespace zento
