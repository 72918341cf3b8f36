#pragma once
#include "game/Game.h"

namespace zento {

class WaypointsDataHandler;

// Measures how close a race is for the local player: the gaps to the opponents, and how often the player passes an opponent near the end of the
// race. KeyDriver logs the result.
class RaceMeter {
public:
    void StartRace(const WaypointsDataHandler& road); // forgets the previous race
    void TakeSample();                                // call this regularly during the race
    Value Result() const;                             // returns a JSON object

private:
    struct Racer {
        std::string id;
        Ref<SceneObject> car;
        float lapPosition = 0; // metres along the track from the first way point
        float distance = 0;    // metres driven since the start line; negative before the line

        // ---- only for opponents ----
        // Metres that the opponent is ahead of the player; negative if the opponent is behind. Doesn't change after the opponent has finished.
        float gap = 0;
        float raceSeconds = 0; // time that the opponent needs for the whole race, estimated from the average speed so far
        bool hasFinished = false;
        bool isAhead = true; // only changes when the gap is large enough to count as passing
    };
    struct Standing {
        int rank = 0;
        float gapAhead = -1, gapBehind = -1; // metres to the next opponent ahead and behind; -1 if there is none
    };
    void FindRacers();
    void AddRacer(const std::string& id, SceneObject* car);
    void UpdateDistance(Racer& racer) const;
    float LapPositionOf(Vector3 position) const;
    Standing CurrentStanding() const;
    float RaceProgress() const { return player.distance / raceLength; } // 0 to 1

    std::vector<Vector3> wayPoints;
    std::vector<float> wayPointDistances; // metres along the track from the first way point
    float lapLength = 0;                  // metres
    float raceLength = 1;                 // metres
    double startTime = 0;                 // game time in seconds
    Racer player;
    std::vector<Racer> opponents;
    Standing halfTimeStanding;
    float sampleCount = 0;
    float closeSampleCount = 0; // samples in which an opponent was near the player
    int latePasses = 0;         // how often the player has passed an opponent in the last third of the race
};

} // namespace zento
