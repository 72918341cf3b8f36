/*
 * Drives the alpha of a UiGroup from the real time since Start. Start sets the alpha to 0,
 * LateFrame raises it until it reaches 1, and Deactivated notes whether the overlay was fully
 * visible, which the next Start needs to know.
 */
#include "game/core/ui/LateFadeIn.h"

#include "engine/data/Log.h"
#include "engine/time/Time.h"
#include "engine/ui/UiGroup.h"

namespace zento {

static const RegisterComponent<LateFadeIn> lateFadeIn("LateFadeIn");

void LateFadeIn::Created() {
    group = object.Get<UiGroup>();
    if (!group) LogError(object.Path(), ": LateFadeIn needs a UiGroup.");
}

void LateFadeIn::Start() {
    // If one wait follows another, keep the overlay visible.
    constexpr double maxGap = 0.1; // seconds
    startTime = Time::RealNow();
    const bool wasJustVisible = lastVisibleTime >= 0 && startTime - lastVisibleTime < maxGap;
    if (group && !wasJustVisible) group->SetAlpha(0);
}

void LateFadeIn::ShowAtOnce() {
    if (group) group->SetAlpha(1);
}

void LateFadeIn::LateFrame() {
    constexpr float delay = 0.3f, fadeDuration = 0.15f; // seconds
    if (!group || group->GetAlpha() >= 1) return;
    const float secondsSinceStart = float(Time::RealNow() - startTime);
    // Stays 0 for the first 0.3 s; after 0.375 s the alpha is 0.5, and from 0.45 s it is 1.
    group->SetAlpha(Clamp01((secondsSinceStart - delay) / fadeDuration));
}

void LateFadeIn::Deactivated() {
    const bool isFullyVisible = group && group->GetAlpha() >= 1;
    lastVisibleTime = isFullyVisible ? Time::RealNow() : -1;
}

} // namespace zento
