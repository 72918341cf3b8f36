#pragma once
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

class SoundEffect;

// Plays the intro of a race and starts the race. First, the camera flies over the start line. Then it moves behind the local car, the countdown runs,
// and the wheels spin. Single-player races use this component, too, despite its name. It destroys its object when the race has started.
class CountdownCamera_Multiplayer : public Component {
public:
    static constexpr int frameOrder = 110; // runs after CameraControls, which would otherwise move the camera away
    bool isMoving = true;                  // true during the flight over the start line
    bool reachedFinalPos = false;          // true once the camera has arrived behind the car; then the countdown starts
    bool skipIntro = false;                // true once "GO" is shown

    void CinematicIntro(); // advances the intro; the car calls this in every frame until "GO"
    void SkipIntro();      // shows "GO" and starts the race; this is also how the countdown ends

    void Describe(Fields& fields) override;
    void Created() override;
    void LateFrame() override;

private:
    void StartCountdown(); // advances the countdown by one frame
    void MoveCamera();
    void SmoothPositionChanger(const Transform& target, float smoothTime, float fieldOfView);
    void AttachTo(SceneObject* parent);
    void PlayBurnOutSmoke();
    void SkidWheels();
    void StartCamShake();
    void StopIntroSounds();
    void CelebrateStart();
    void ShowGo();
    Routine StartRace();

    // ---- set in the template ----
    Ref<SceneObject> startCamPos, endCamPos; // first and last camera position of the flight over the start line
    Ref<SceneObject> startPos, endPos;       // first and last camera position behind the car
    float movementSmoothTime = 1.5f;         // smooth time of the flight in seconds
    float finalMovementSmoothTime = 1;       // smooth time of the movement behind the car in seconds
    float initialWaitTime = 1;               // seconds until the black bars appear
    float countdownWaitTime = 1;             // seconds for each step of the countdown
    float startCamFOV = 60, endCamFOV = 80;  // field of view at the start and end of the flight, in degrees
    float burnoutSpeed = 5;                  // maximum speed of the spinning wheels, in degrees per frame at 60 frames per second
    float burnoutAcceleration = 5;           // increase of that speed per second
    Vector3 jitterValue{0.1f, 0.1f, 0.1f};   // maximum shaking of the camera in degrees

    // ---- state ----
    float initialWaitTimer = 0, countdownWaitTimer = 0; // seconds that have passed
    float tempBurnoutSpeed = 0;                         // current speed of the spinning wheels, in the same unit as burnoutSpeed
    int currentNum = 0;                                 // step of the countdown; see CinematicScreening
    bool smokeCreated = false;
    Vector3 positionVelocity, rotationVelocity; // of the camera; updated by the smoothing functions
    float fovVelocity = 0;
    Ref<SoundEffect> intro; // sound of a single-player intro
};

} // namespace zento
