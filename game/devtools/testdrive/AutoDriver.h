#pragma once
#include "game/devtools/testdrive/SampleCar.h"

namespace zento::testdrive {

// Drives the car around the track along its way points. Also counts the laps, even while the player drives.
class AutoDriver : public Component {
public:
    Ref<SampleCar> car;
    Ref<SceneObject> wayPoints; // its children are the way points, in driving order; they form a closed loop
    bool isDriving = false;
    float topSpeed = 130; // km/h
    float grip = 8;       // m/s²; maximum sideways acceleration in bends

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void LateFrame() override;
    void PutOnTrack(); // moves the car to the nearest way point and stops it

    int Laps() const { return laps; } // number of completed laps

private:
    Vector3 WayPointPosition(int index) const; // the index may exceed the number of way points
    float SafeSpeed() const;                   // returns the speed in m/s that the next bends allow
    int nearestPoint = 0, laps = 0;
    float stuckSeconds = 0;     // time for which the car has hardly moved
    float lapStart = 0;         // game time in seconds
    bool hasPassedHalf = false; // true if the car has passed the half of the lap; otherwise the lap doesn't count
};

} // namespace zento::testdrive
