/*
 * Drops coloured copies of one picture over the area of its own object for a set time, then waits
 * for the last ones to fall and switches the object off. Play starts the routine, which calls Drop
 * as often as the rate demands, and each copy destroys itself at the end of its fall. All timing
 * uses real time, so the paper does not depend on the speed of game time.
 */
#include "game/race/RaceResultVictory_container.h"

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
    // Ends an earlier rain first; otherwise two would overlap, and the older one would switch the
    // object off under the newer.
    rain.Stop();
    rain = StartRoutine(Rain());
}

void RaceResultVictory_container::Stop() {
    rain.Stop();
    object.SetActive(false);
}

Routine RaceResultVictory_container::Rain() {
    float owed = piecesASecond; // it begins with a burst
    for (const double end = Time::RealNow() + double(emittingTime); Time::RealNow() < end;) {
        // The fraction left over is carried to the next frame, so the rate holds at any frame
        // rate. At 26 a second and 0.1 s a frame, 2.6 are added: two fall and 0.6 stays owed.
        for (owed += Time::RealDelta() * piecesASecond; owed >= 1; --owed) Drop();
        co_await NextFrame();
    }
    // Must be longer than the longest fall in Drop, 4.4 s, or pieces vanish in mid-air.
    co_await RealSeconds(settlingTime);
    object.SetActive(false);
}

void RaceResultVictory_container::Drop() {
    const UiRect* area = UiRect::On(object);
    if (!piece || !area || colours.empty()) return;
    Picture& paper = *World::Copy(piece->object, &object).Get<Picture>();
    paper.object.SetActive(true);
    // The integer Range has to leave out its upper bound, as colours.size() is already past the
    // end.
    paper.SetColour(colours[size_t(Random::Range(0, int(colours.size())))]);
    // The extra 40 lets a piece start above the area's top edge and end below its bottom edge: at
    // a height of 1000 it falls from 540 to -540.
    const float halfWidth = area->Width() / 2, halfHeight = area->Height() / 2 + 40, seconds = Random::Range(2.6f, 4.4f);
    const float x = Random::Range(-halfWidth, halfWidth), drift = Random::Range(-160.0f, 160.0f);
    paper.GetUiRect().SetAnchoredPosition({x, halfHeight});
    paper.transform.SetLocalScale(Random::Range(0.7f, 1.3f));
    TweenRotationBy(paper.transform, {Random::Range(360.0f, 1080.0f), 0, Random::Range(-540.0f, 540.0f)}, seconds).Eased(Ease::Linear).InRealTime();
    // Captures a Ref rather than the reference, so a piece that is already gone is noticed and not
    // destroyed twice.
    TweenAnchoredPosition(paper.GetUiRect(), {x + drift, -halfHeight}, seconds).Eased(Ease::Linear).InRealTime().Then([paper = Ref(&paper)] {
        if (paper) World::Destroy(&paper->object);
    });
}

} // namespace zento
