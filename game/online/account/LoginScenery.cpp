#include "engine/ui/UiTweens.h"
#include "game/online/account/LoginManager.h"

// The road behind the login, which runs by for as long as the screen is open.
namespace zento {

static void Blink(Sequence& sequence, Picture& light, float pause) {
    constexpr float step = 0.2f, fade = 0.5f;
    sequence.Wait(pause);
    for (const float alpha : {1.0f, 0.5f, 1.0f, 0.5f, 1.0f}) sequence.Append(TweenAlpha(light, alpha, step).Eased(Ease::Linear));
    sequence.Append(TweenAlpha(light, 0, fade).Eased(Ease::Linear));
}

void LoginManager::StartScenery() {
    StopScenery();
    constexpr float passSeconds = 0.7f, waveSeconds = 0.4f;
    const auto loop = [this]() -> Sequence& {
        Sequence& sequence = loops.emplace_back(TweenSequence(this));
        sequence.Repeat(endless).InRealTime();
        return sequence;
    };
    const auto pass = [](Sequence& sequence, const Ref<UiRect>& thing, Vector2 to) {
        if (thing) sequence.Append(TweenAnchoredPosition(*thing, to, passSeconds).Eased(Ease::Linear));
    };
    const auto putBack = [](Sequence& sequence, const Ref<UiRect>& thing, Vector2 to) {
        sequence.Call([thing, to] {
            if (thing) thing->SetAnchoredPosition(to);
        });
    };

    if (carHeadlighGlow) Blink(loop(), *carHeadlighGlow, lightBlinkTimeDelay);

    Sequence& roadside = loop();
    pass(roadside, roadLamp, {1420, 740});
    pass(roadside, bush, {1474, 920});
    pass(roadside, bin, {1544, 888});
    pass(roadside, boxLightLamp, {1620, 930});
    putBack(roadside, bin, {-65, 0});
    putBack(roadside, bush, {-185, 0});
    pass(roadside, bin, {1544, 888});
    pass(roadside, rock, {1394, 820});
    pass(roadside, bush, {1474, 920});

    pass(loop(), roadCentreLine, {1340, 1140});

    Sequence& wind = loop();
    for (const float alpha : {1.0f, 0.0f})
        for (const Ref<Picture>& wave : waves)
            if (wave) wind.Append(TweenAlpha(*wave, alpha, waveSeconds).Eased(Ease::Linear));

    static constexpr struct {
        float start, seconds;
        Vector2 to;
    } glowWays[] = {{0, 0.7f, {893, 330}},    {0.5f, 0.8f, {1035, 546}}, {0.7f, 0.5f, {273, 460}},
                    {0.3f, 0.3f, {306, 478}}, {1, 0.3f, {645, 143}},     {0.8f, 0.5f, {996, 148}}};
    Sequence& glows = loop();
    for (size_t i = 0; i < lineGlows.size() && i < std::size(glowWays); ++i)
        if (lineGlows[i]) glows.Insert(glowWays[i].start, TweenAnchoredPosition(*lineGlows[i], glowWays[i].to, glowWays[i].seconds).Eased(Ease::Linear));

    constexpr float blurSeconds = 3;
    if (blurLine) loop().Append(TweenAlpha(*blurLine, 0.4f, blurSeconds).Eased(Ease::Linear)).Append(TweenAlpha(*blurLine, 1, blurSeconds).Eased(Ease::Linear));
}

void LoginManager::StopScenery() {
    for (Sequence& sequence : loops) sequence.Stop();
    loops.clear();
}

} // namespace zento
