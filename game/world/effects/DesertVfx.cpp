/*
 * Chooses the storms once, in the first frame, from the slots of the current track, with separate
 * coin flips for sandstorm and tornado. After that, only the tornado moves: each frame computes
 * its position from the starting point and the elapsed time, not from the previous position.
 */
#include "game/world/effects/DesertVfx.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/world/effects/EffectSlot.h"

#include <cmath>

namespace zento {

static const RegisterComponent<DesertVfx> desertVfx("DesertVfx");

void DesertVfx::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("t1SandStorm", t1SandStorm)("t2SandStorm", t2SandStorm)("t3SandStorm", t3SandStorm);
    fields("t1Tornado", t1Tornado)("t2Tornado", t2Tornado)("t3Tornado", t3Tornado)("SandStorm", SandStorm)("Tornado", Tornado);
    fields("amplitudeX", amplitudeX)("amplitudeY", amplitudeY)("omegaX", omegaX)("omegaZ", omegaZ);
}

void DesertVfx::FirstFrame() {
    tornadoScale = Random::Range(1.5f, 3.0f);
    // -1 matches none of the cases below, so no storm appears without a GameManager.
    const int trackID = GameManager::instance ? GameManager::instance->trackID : -1;
    if (trackID == 0) SpawnStorms(t1SandStorm, t1Tornado);
    else if (trackID == 1) SpawnStorms(t2SandStorm, t2Tornado);
    else if (trackID == 2) SpawnStorms(t3SandStorm, t3Tornado);
}

void DesertVfx::SpawnStorms(const std::vector<Ref<SceneObject>>& sandStormSlots, const Ref<SceneObject>& tornadoSlot) {
    const bool hasSandStorm = FlipCoin();
    if (hasSandStorm) SpawnInRandomSlot(sandStormSlots, SandStorm);

    const bool hasTornado = FlipCoin();
    if (!hasTornado) return;
    TornadoObj = SpawnInSlot(tornadoSlot, Tornado);
    if (!TornadoObj) return;
    _startPosition = TornadoObj->transform.Position();
    TornadoObj->transform.SetLocalScale(tornadoScale);
}

void DesertVfx::Frame() {
    if (!TornadoObj) return;
    index += Time::Delta();
    // With the default values, a full swing of 10 metres either way along z takes about 6.3
    // seconds (2π / 1), and one of 5 metres along x about 1.3 seconds (2π / 5).
    const float offsetAlongZ = amplitudeX * std::cos(index * omegaX);
    const float offsetAlongX = amplitudeY * std::sin(index * omegaZ);
    TornadoObj->transform.SetPosition(_startPosition + Vector3{offsetAlongX, 0, offsetAlongZ});
}

} // namespace zento
