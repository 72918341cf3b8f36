#pragma once
#include "engine/object/Layers.h"
#include "engine/render/Beam.h"
#include "engine/render/ParticleEffect.h"
#include "game/Game.h"

namespace zento {

// Draws a laser beam straight ahead, up to the first object that it hits.
class LaserBeam : public Component {
public:
    Ref<Beam> laser;                     // the beam component of the same object
    LayerMask targetlayer = allLayers;   // layers that stop the beam
    Ref<ParticleEffect> targetStrikeVfx; // plays where the beam hits
    void Created() override;
    void Frame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
