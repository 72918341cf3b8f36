/*
 * Sets the opacity of a decal from a curve over time.
 */
#include "engine/render/DecalFader.h"

#include "engine/render/Decal.h"
#include "engine/time/Time.h"

namespace engine {

static const RegisterComponent<DecalFader> registration("DecalFader");

void DecalFader::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("fadeOverTime", fadeOverTime);
}

void DecalFader::Activated() {
    decal = object.Get<Decal>();
    // Each activation restarts the curve, and the first value is set at once so that no old
    // opacity shows before Frame runs.
    secondsActive = 0;
    if (decal) decal->fade = fadeOverTime.At(0);
}

void DecalFader::Frame() {
    secondsActive += Time::Delta();
    if (decal) decal->fade = fadeOverTime.At(secondsActive);
}

} // namespace engine
