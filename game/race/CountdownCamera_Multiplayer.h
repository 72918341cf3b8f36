#pragma once
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

class SoundEffect;

// The rig on the local car that flies the camera over the start, counts down and hands over to the race.
class CountdownCamera_Multiplayer : public Component {
public:
    static constexpr int frameOrder = 110; // after the race camera
    bool isMoving = true;                  // over the start
    bool reachedFinalPos = false;
    bool skipIntro = false; // the intro has ended

    void CinematicIntro(); // each frame
    void SkipIntro();

    void Describe(Fields& fields) override;
    void Created() override;
    void LateFrame() override;

private:
    void StartCountdown();
    void MoveCamera();
    void SmoothPositionChanger(const Transform& target, float smoothTime, float fieldOfView);
    void PlayBurnOutSmoke();
    void SkidWheels();
    void StartCamShake();
    Routine StartRace();

    Ref<SceneObject> startCamPos, endCamPos;                                                                  // over the start
    Ref<SceneObject> startPos, endPos;                                                                        // behind the car
    float movementSmoothTime = 1.5f, finalMovementSmoothTime = 1, initialWaitTime = 1, countdownWaitTime = 1; // s
    float startCamFOV = 60, endCamFOV = 80;
    float burnoutSpeed = 5, burnoutAcceleration = 5; // degrees a frame, and more of them a second
    Vector3 jitterValue{0.1f, 0.1f, 0.1f};

    float initialWaitTimer = 0, countdownWaitTimer = 0, tempBurnoutSpeed = 0;
    int currentNum = 0; // 0 three, 1 two, 2 one
    bool smokeCreated = false;
    Vector3 positionVelocity, rotationVelocity;
    float fovVelocity = 0;
    Ref<SoundEffect> intro;
};

} // namespace zento
