/*
 * Draws on the first frame whether the current track gets a sandstorm and a tornado, then swings
 * the tornado round its starting place. Frame does nothing while TornadoObj is null.
 */
#include "game/world/DesertVfx.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/world/EffectSlot.h"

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
    const struct {
        const std::vector<Ref<SceneObject>>& sandStorm;
        const Ref<SceneObject>& tornado;
    } tracks[] = {{t1SandStorm, t1Tornado}, {t2SandStorm, t2Tornado}, {t3SandStorm, t3Tornado}};
    // The -1 stands for no manager and ends the setup below.
    const int trackID = GameManager::instance ? GameManager::instance->trackID : -1;
    if (trackID < 0 || trackID >= int(std::size(tracks))) return;
    const auto& track = tracks[trackID];
    if (HappensThisTime()) PutIntoOneOf(track.sandStorm, SandStorm);
    // A second draw, so a race can have both, one or neither.
    if (!HappensThisTime()) return;
    TornadoObj = PutInto(track.tornado, Tornado);
    if (!TornadoObj) return;
    _startPosition = TornadoObj->transform.Position();
    TornadoObj->transform.SetLocalScale(tornadoScale);
}

void DesertVfx::Frame() {
    if (!TornadoObj) return;
    index += Time::Delta();
    // The cosine goes to z and the sine to x. With the defaults the tornado begins about 10 m
    // along z from its start, and swings five times along x for each swing along z.
    const float x = amplitudeX * std::cos(index * omegaX), z = amplitudeY * std::sin(index * omegaZ);
    TornadoObj->transform.SetPosition(_startPosition + Vector3{z, 0, x});
}

} // namespace zento
