#include "engine/ui/UiTweens.h"
#include "game/online/account/LoginManager.h"

// The animated background of the login screen: a car at night, with the roadside passing by.
namespace zento {

static void AppendBlink(Sequence& sequence, Picture& light, float secondsBefore) {
    constexpr float flickerSeconds = 0.2f;
    constexpr float fadeOutSeconds = 0.5f;
    sequence.Wait(secondsBefore);
    for (const float alpha : {1.0f, 0.5f, 1.0f, 0.5f, 1.0f}) sequence.Append(TweenAlpha(light, alpha, flickerSeconds).Eased(Ease::Linear));
    sequence.Append(TweenAlpha(light, 0, fadeOutSeconds).Eased(Ease::Linear));
}

// Moves an object past the car, from its current position to the given one.
static void AppendMovePast(Sequence& sequence, const Ref<UiRect>& rect, Vector2 endPosition) {
    constexpr float passSeconds = 0.7f;
    if (rect) sequence.Append(TweenAnchoredPosition(*rect, endPosition, passSeconds).Eased(Ease::Linear));
}

// Puts an object back without an animation, so that it can pass once more.
static void AppendReset(Sequence& sequence, const Ref<UiRect>& rect, Vector2 startPosition) {
    sequence.Call([rect, startPosition] {
        if (rect) rect->SetAnchoredPosition(startPosition);
    });
}

void LoginManager::StartScenery() {
    StopScenery();
    // Returns a new sequence that repeats until StopScenery(). Finish it before you start the next one: the reference is only valid until then.
    const auto startLoop = [this]() -> Sequence& {
        Sequence& sequence = sceneryLoops.emplace_back(TweenSequence(this));
        sequence.Repeat(endless).InRealTime();
        return sequence;
    };

    if (carHeadlighGlow) AppendBlink(startLoop(), *carHeadlighGlow, lightBlinkTimeDelay);

    Sequence& roadside = startLoop();
    AppendMovePast(roadside, roadLamp, {1420, 740});
    AppendMovePast(roadside, bush, {1474, 920});
    AppendMovePast(roadside, bin, {1544, 888});
    AppendMovePast(roadside, boxLightLamp, {1620, 930});
    AppendReset(roadside, bin, {-65, 0});
    AppendReset(roadside, bush, {-185, 0});
    AppendMovePast(roadside, bin, {1544, 888});
    AppendMovePast(roadside, rock, {1394, 820});
    AppendMovePast(roadside, bush, {1474, 920});

    AppendMovePast(startLoop(), roadCentreLine, {1340, 1140});

    constexpr float waveSeconds = 0.4f;
    Sequence& wind = startLoop();
    for (const float alpha : {1.0f, 0.0f})
        for (const Ref<Picture>& wave : waves)
            if (wave) wind.Append(TweenAlpha(*wave, alpha, waveSeconds).Eased(Ease::Linear));

    static constexpr struct {
        float startSecond, duration;
        Vector2 endPosition;
    } glowMoves[] = {{0, 0.7f, {893, 330}},    {0.5f, 0.8f, {1035, 546}}, {0.7f, 0.5f, {273, 460}},
                     {0.3f, 0.3f, {306, 478}}, {1, 0.3f, {645, 143}},     {0.8f, 0.5f, {996, 148}}};
    Sequence& glows = startLoop();
    for (size_t i = 0; i < lineGlows.size() && i < std::size(glowMoves); ++i) {
        if (!lineGlows[i]) continue;
        const auto& move = glowMoves[i];
        glows.Insert(move.startSecond, TweenAnchoredPosition(*lineGlows[i], move.endPosition, move.duration).Eased(Ease::Linear));
    }

    if (blurLine) {
        constexpr float fadeSeconds = 3;
        Sequence& blur = startLoop();
        blur.Append(TweenAlpha(*blurLine, 0.4f, fadeSeconds).Eased(Ease::Linear));
        blur.Append(TweenAlpha(*blurLine, 1, fadeSeconds).Eased(Ease::Linear));
    }
}

void LoginManager::StopScenery() {
    for (Sequence& sequence : sceneryLoops) sequence.Stop();
    sceneryLoops.clear();
}

} // namespace zento
