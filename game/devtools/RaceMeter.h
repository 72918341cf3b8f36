#pragma once
#include "game/Game.h"

namespace zento {

class WaypointsDataHandler;

// Follows the cars of a race along the road, and tells how close it was for the local player.
class RaceMeter {
public:
    void Start(const WaypointsDataHandler& road);
    void Look(); // now and then, while the race runs
    Value Result() const;

private:
    struct Racer {
        std::string id;
        Ref<SceneObject> car;
        float place = 0;    // m along the loop
        float distance = 0; // m since the start line; before it, below 0
        float finalGap = 0; // m that it was ahead when the first of the two was home; valid with `isDecided`
        float seconds = 0;  // that it takes for the race at its speed so far
        bool isDecided = false, isAhead = true;
    };
    struct Gaps {
        int place = 0;
        float ahead = -1, behind = -1; // m to the next ones; -1: there is nobody
    };
    void FindRacers();
    float PlaceOf(Vector3 position) const;
    Gaps GapsNow() const;
    float Share() const { return player.distance / whole; } // of the race that is done

    std::vector<Vector3> points;
    std::vector<float> distances; // m, of each point from the first
    float length = 0, whole = 1;  // m, of a lap and of the race
    double began = 0;
    Racer player;
    std::vector<Racer> rivals;
    Gaps half;
    float close = 0, looks = 0; // how often somebody was near
    int latePasses = 0;
};

} // namespace zento
