#pragma once
#include "engine/object/Layers.h"
#include "engine/render/Beam.h"
#include "engine/render/ParticleEffect.h"
#include "game/Game.h"

namespace zento {

// A beam straight ahead, up to the first thing that it hits.
class LaserBeam : public Component {
public:
    Ref<Beam> laser; // on the same object
    LayerMask targetlayer = allLayers;
    Ref<ParticleEffect> targetStrikeVfx;
    void Created() override;
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
