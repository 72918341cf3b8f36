#pragma once
#include "game/devtools/testdrive/SampleCar.h"

namespace zento::testdrive {

// Drives the car round the track along its way points, for scripts and for watching; counts the laps, whoever drives.
class AutoDriver : public Component {
public:
    Ref<SampleCar> car;
    Ref<SceneObject> wayPoints; // its children, in driving order, form a closed loop
    bool isDriving = false;
    float topSpeed = 130; // km/h
    float grip = 8;       // m/s² sideways that it dares to use

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void LateFrame() override;
    void PutOnTrack(); // where it left it, at rest

    int Laps() const { return laps; }

private:
    Vector3 Point(int index) const;
    float SafeSpeed() const; // m/s
    int nearest = 0, laps = 0;
    float stuckFor = 0;
    float lapStart = 0;
    bool hasPassedHalf = false;
};

} // namespace zento::testdrive
