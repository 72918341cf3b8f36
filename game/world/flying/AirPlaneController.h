#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

// A jet that flies low over the track. It follows a closed path of waypoints. When the jet passes just ahead of the player's car, it
// whirls up dust in front of the car. Its engine can be heard within 200 metres.
class AirPlaneController : public Component {
public:
    enum class Status { Idle, Flying };

    Ref<SceneObject> jetParentTransform; // the visible body; only this part rolls
    Ref<SceneObject> frontRefTransform;  // the nose
    Ref<ParticleEffect> dustParticlesTransform;
    float totalAccelerationSpeed = 0; // m/s; current speed, which increases to 30
    float horizontalSpeedFactor = 1;  // multiplier for the speed

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

    const std::vector<Vector3>& WayPoints() const { return wayPoints; }
    int NextWayPoint() const { return nextWayPointIndex; }

private:
    void ReadWayPoints();
    void AttachDustToCar();
    void TakeOff();

    void Accelerate();
    void Steer();
    void MoveForward();
    bool HasReachedWayPoint() const;
    void ChooseNextWayPoint();

    void CheckDistance(); // updates the engine sound and the dust, which depend on the position of the player's car
    bool IsJustAheadOf(const SceneObject& car) const;
    void SetDustVisible(bool isVisible);

    Status _status = Status::Idle;
    std::vector<Vector3> wayPoints; // after the last waypoint, the jet continues with the first one
    int nextWayPointIndex = 0;
    Vector3 planeNextPos;    // current position of the jet
    float PlaneYawAngle = 0; // degrees
    float PlanePitchAngle = 0;
    float PlaneRollAngle = 0;
    float tempVelocityX = 0; // change of the pitch in degrees per second; updated by SmoothDamp
    float tempVelocityY = 0; // change of the yaw
    float tempVelocityZ = 0; // change of the roll
    float updateTimer = 0;   // seconds since the last call of CheckDistance
    Ref<AudioSource> jetAudio;
};

} // namespace zento
