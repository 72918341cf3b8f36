/*
 * Builds an endless tween sequence when activated, in which each dot fades in for 0.3 seconds and
 * then starts its own fade-out.
 */
#include "game/core/ui/CircularMiniLoading.h"

#include "engine/ui/UiTweens.h"

namespace zento {

void CircularMiniLoading::Activated() {
    constexpr float fadeInSeconds = 0.3f, fadeOutSeconds = 0.8f;
    sq = TweenSequence(this);
    for (const Ref<Picture>& dot : miniLoadingBar_Image) {
        if (!dot) continue;
        dot->SetAlpha(0);
        const auto setAlpha = [dot](float alpha) {
            if (dot) dot->SetAlpha(alpha);
        };
        // This tween isn't part of the sequence. The dot fades out while the next dots light up.
        const auto startFadeOut = [this, dot] {
            // With four dots, a dot lights up again 3 x 0.3 = 0.9 seconds after this start, when
            // its fade-out of 0.8 seconds is over. With fewer dots, both tweens would change its
            // alpha at once.
            if (dot && IsRunning()) TweenAlpha(*dot, 0, fadeOutSeconds);
        };
        sq.Append(TweenBetween(0.0f, 1.0f, fadeInSeconds, setAlpha, this));
        sq.Call(startFadeOut);
    }
    sq.Repeat(endless);
}

void CircularMiniLoading::Deactivated() {
    // The sequence goes first, because its calls could start new fade-outs after the loop.
    sq.Stop();
    for (const Ref<Picture>& dot : miniLoadingBar_Image)
        if (dot) Tweens::StopTweensOf(*dot);
}

void CircularMiniLoading::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("miniLoadingBar_Image", miniLoadingBar_Image);
}

static const RegisterComponent<CircularMiniLoading> circularMiniLoading("CircularMiniLoading");

} // namespace zento
