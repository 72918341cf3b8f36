#include "game/core/ui/CircularMiniLoading.h"

#include "engine/ui/UiTweens.h"

namespace zento {

void CircularMiniLoading::Activated() {
    constexpr float fadeInSeconds = 0.3f, fadeOutSeconds = 0.8f;
    sq = TweenSequence(this);
    for (const Ref<Picture>& dot : miniLoadingBar_Image) {
        if (!dot) continue;
        dot->SetAlpha(0);
        // A value of its own for each round: the trail that follows changes the dot meanwhile.
        sq.Append(TweenBetween(
            0.0f, 1.0f, fadeInSeconds,
            [dot](float alpha) {
                if (dot) dot->SetAlpha(alpha);
            },
            this));
        sq.Call([this, dot] {
            if (dot && IsRunning()) TweenAlpha(*dot, 0, fadeOutSeconds);
        });
    }
    sq.Repeat(endless);
}

void CircularMiniLoading::Deactivated() {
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
