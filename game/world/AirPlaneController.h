#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

// A jet that flies low round the track, whirls up dust before the player's car, and is heard when it is near.
class AirPlaneController : public Component {
public:
    enum class Status { Idle, Flying };

    Ref<SceneObject> jetParentTransform; // its body, which only rolls
    Ref<SceneObject> frontRefTransform;  // its nose
    Ref<ParticleEffect> dustParticlesTransform;
    float totalAccelerationSpeed = 0; // m/s; grows to 30
    float horizontalSpeedFactor = 1;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

    const std::vector<Vector3>& WayPoints() const { return wayPoints; }
    int NextWayPoint() const { return nextWayPointIndex; }

private:
    void ReadWayPoints();
    void TakeOff();
    void Steer();
    void MoveOn();
    void ChooseNextWayPoint();
    void CheckDistance();
    void ShowDust(bool isShown);

    Status _status = Status::Idle;
    std::vector<Vector3> wayPoints; // closed
    int nextWayPointIndex = 0;
    Vector3 planeNextPos;
    float PlaneYawAngle = 0, PlanePitchAngle = 0, PlaneRollAngle = 0; // degrees
    float tempVelocityX = 0, tempVelocityY = 0, tempVelocityZ = 0;    // of pitch, yaw and roll
    float updateTimer = 0;                                            // s since the last look at the player's car
    Ref<AudioSource> jetAudio;
};

} // namespace zento
