/*
 * Lets copies of a piece of paper rain over the area of its own object. Play starts a routine that
 * drops pieces for emittingTime, waits for settlingTime, and then switches the object off; Stop
 * ends this early. Each piece moves by its own tweens and is destroyed when it reaches the bottom.
 * The routine and the tweens run in real time.
 */
#include "game/race/result/RaceResultVictory_container.h"

#include "engine/math/Random.h"
#include "engine/time/Time.h"
#include "engine/ui/UiTweens.h"

namespace zento {

static const RegisterComponent<RaceResultVictory_container> raceResultVictory("RaceResultVictory_container");

void RaceResultVictory_container::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("piece", piece)("colours", colours)("emittingTime", emittingTime)("settlingTime", settlingTime)("piecesASecond", piecesASecond);
}

void RaceResultVictory_container::Play() {
    object.SetActive(true);
    // Without this, a second Play would leave the old routine running, which would switch the
    // object off during the new rain.
    rain.Stop();
    rain = StartRoutine(RainConfetti());
}

void RaceResultVictory_container::Stop() {
    rain.Stop();
    object.SetActive(false);
}

Routine RaceResultVictory_container::RainConfetti() {
    const double endTime = Time::RealNow() + double(emittingTime);
    float piecesDue = piecesASecond; // the first frame drops as many pieces as the next second
    while (Time::RealNow() < endTime) {
        // The fraction below one is kept for the next frame, so the frame rate doesn't change the
        // density. At 26 pieces a second, a frame of 0.02 s adds 0.52, about one piece every two
        // frames.
        piecesDue += Time::RealDelta() * piecesASecond;
        for (; piecesDue >= 1; --piecesDue) DropPiece();
        co_await NextFrame();
    }
    // Must be longer than the longest fall, 4.4 s in DropPiece, or the last pieces vanish in
    // mid-air.
    co_await RealSeconds(settlingTime);
    object.SetActive(false);
}

void RaceResultVictory_container::DropPiece() {
    const UiRect* area = UiRect::On(object);
    if (!piece || !area || colours.empty()) return;
    Picture& paper = *World::Copy(piece->object, &object).Get<Picture>();
    paper.object.SetActive(true);
    paper.SetColour(colours[size_t(Random::Range(0, int(colours.size())))]);

    constexpr float margin = 40; // the piece appears above the screen and disappears below it
    const float halfWidth = area->Width() / 2;
    const float halfHeight = area->Height() / 2 + margin;
    const float fallTime = Random::Range(2.6f, 4.4f); // seconds
    const float startX = Random::Range(-halfWidth, halfWidth);
    const float sidewaysDrift = Random::Range(-160.0f, 160.0f);
    paper.GetUiRect().SetAnchoredPosition({startX, halfHeight});
    paper.transform.SetLocalScale(Random::Range(0.7f, 1.3f));

    const Vector3 rotation{Random::Range(360.0f, 1080.0f), 0, Random::Range(-540.0f, 540.0f)}; // degrees
    TweenRotationBy(paper.transform, rotation, fallTime).Eased(Ease::Linear).InRealTime();
    const auto destroyPiece = [paper = Ref(&paper)] {
        if (paper) World::Destroy(&paper->object);
    };
    TweenAnchoredPosition(paper.GetUiRect(), {startX + sidewaysDrift, -halfHeight}, fallTime).Eased(Ease::Linear).InRealTime().Then(destroyPiece);
}

} // namespace zento
