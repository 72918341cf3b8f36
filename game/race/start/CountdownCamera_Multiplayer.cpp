/*
 * Plays the start of a race in three phases: the flight over the start line, the countdown behind
 * the local car, and "GO". Two calls per frame share the work: LateFrame moves the camera, while
 * CinematicIntro, called by the car, brings in the black bars and advances the countdown. They
 * coordinate through isMoving, reachedFinalPos and skipIntro, each of which changes only once, so
 * a finished phase doesn't come back. Both the end of the countdown and an early skip lead to
 * SkipIntro, which hands over to StartRace. That routine destroys the object at the end.
 */
#include "game/race/start/CountdownCamera_Multiplayer.h"

#include "game/core/FrameRate.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/FinishLine.h"
#include "game/race/ScoreManager.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/race/hud/MapPictures.h"
#include "game/race/start/CinematicScreening.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<CountdownCamera_Multiplayer> countdownCamera("CountdownCamera_Multiplayer");

namespace {

// These helpers look the objects up again on each call and return null if a link of the chain is
// missing, so callers test the result before they use it.
CarControl* LocalCar() { return GameManager::instance ? GameManager::instance->carControl.Get() : nullptr; }
CinematicScreening* Bars() { return GameManager::instance ? GameManager::instance->cinematicScreening.Get() : nullptr; }
GamePlayVFX* CarEffects() { return LocalCar() ? LocalCar()->gVfx.Get() : nullptr; }

} // namespace

// Lists only the values that come from the template. Timers, flags and velocities are left out, so
// they begin with the defaults from the header.
void CountdownCamera_Multiplayer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("startCamPos", startCamPos)("endCamPos", endCamPos)("startPos", startPos)("endPos", endPos);
    fields("movementSmoothTime", movementSmoothTime)("finalMovementSmoothTime", finalMovementSmoothTime)("initialWaitTime", initialWaitTime);
    fields("countdownWaitTime", countdownWaitTime)("startCamFOV", startCamFOV)("endCamFOV", endCamFOV);
    fields("burnoutSpeed", burnoutSpeed)("burnoutAcceleration", burnoutAcceleration)("jitterValue", jitterValue);
}

void CountdownCamera_Multiplayer::Created() {
    PrepareMapPictures();
    const PerfectRacerScript* racer = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    CameraControls* camera = CameraControls::instance;
    // Two trackpoints are the minimum: the first gives the position of the start line, and the
    // second gives the direction to look in. Without them, the camera keeps its pose and no
    // dialogue opens.
    if (!racer || racer->trackpoints.size() < 2 || !camera) return;

    // Move this object to the start line, because startCamPos and endCamPos are set relative to the line.
    object.SetParent(racer->trackpoints[0], SceneObject::KeepPose::Local);
    transform.SetLocalPosition({});
    transform.LookAt(racer->trackpoints[1]->transform.Position());
    camera->transform.SetPose(startCamPos->transform.Position(), startCamPos->transform.Rotation());
    if (camera->cam) camera->cam->fieldOfView = startCamFOV;

    const auto story = StoryObjectiveTracking::instance;
    // No action is needed here, because nothing is started by the end of this dialogue. LateFrame
    // and CinematicIntro check storyEnded in each frame and continue by themselves.
    if (story && story->lvlDetails.storyDialogues.hasStory && Bars()) Bars()->ShowStory(CinematicScreening::beforeRace, nullptr);
}

// ---- the camera ----

void CountdownCamera_Multiplayer::LateFrame() {
    // An open dialogue freezes the camera. If there are no bars, there can be no dialogue to wait
    // for, so the camera moves on.
    const bool isDialogueOpen = Bars() && !Bars()->storyEnded;
    if (skipIntro || !CameraControls::instance || isDialogueOpen) return;
    // After the flight, the camera glides towards endPos until StartCountdown sets
    // reachedFinalPos. From then on this function leaves the camera alone, and StartCamShake
    // controls its rotation.
    if (isMoving) MoveCamera();
    else if (!reachedFinalPos) SmoothPositionChanger(endPos->transform, finalMovementSmoothTime, CameraControls::instance->defaultFOV);
}

// Continues the flight over the start line. At its end, the camera jumps to the local car.
void CountdownCamera_Multiplayer::MoveCamera() {
    constexpr float arrivalDistance = 0.5f; // m
    Transform& camera = CameraControls::instance->transform;
    // Smoothing slows down near the target, so the flight counts as finished within half a metre
    // instead of at the exact position.
    if (Distance(camera.Position(), endCamPos->transform.Position()) > arrivalDistance) {
        SmoothPositionChanger(endCamPos->transform, movementSmoothTime, endCamFOV);
        return;
    }
    // The movement behind the car uses the same velocity fields. Without this reset, it would
    // begin with the remaining speed of the flight.
    positionVelocity = {};
    rotationVelocity = {};
    fovVelocity = 0;
    isMoving = false;
    // Attach first, then read startPos: its pose has to be relative to the car by the time the
    // camera jumps there.
    AttachTo(GameManager::instance->carTransform);
    camera.SetPose(startPos->transform.Position(), startPos->transform.Rotation());
}

void CountdownCamera_Multiplayer::AttachTo(SceneObject* parent) {
    object.SetParent(parent, SceneObject::KeepPose::Local);
    transform.SetLocalPosition({});
    transform.SetLocalRotation({});
}

// Moves the camera one frame closer to the target. The velocities persist between calls, which
// keeps the motion smooth, so two movements must not use this function in the same frame. Each
// Euler angle has its own velocity component.
void CountdownCamera_Multiplayer::SmoothPositionChanger(const Transform& target, float smoothTime, float fieldOfView) {
    CameraControls& controls = *CameraControls::instance;
    Transform& camera = controls.transform;
    const float seconds = Time::Delta();
    const Vector3 from = camera.Euler(), to = target.Euler();
    camera.SetPosition(SmoothDamp(camera.Position(), target.Position(), positionVelocity, smoothTime, seconds));
    camera.SetEuler({SmoothDampAngle(from.x, to.x, rotationVelocity.x, smoothTime, seconds),
                     SmoothDampAngle(from.y, to.y, rotationVelocity.y, smoothTime, seconds),
                     SmoothDampAngle(from.z, to.z, rotationVelocity.z, smoothTime, seconds)});
    if (controls.cam) controls.cam->fieldOfView = SmoothDamp(controls.cam->fieldOfView, fieldOfView, fovVelocity, smoothTime, seconds);
}

// ---- the countdown ----

void CountdownCamera_Multiplayer::CinematicIntro() {
    if (!isMoving) {
        StartCountdown();
        return;
    }
    CinematicScreening* bars = Bars();
    // This timer also runs while a dialogue is open. With a wait of 1 second and a dialogue of 5
    // seconds, the bars therefore move in as soon as the dialogue closes.
    initialWaitTimer += Time::Delta();
    const bool isWaitOver = initialWaitTimer >= initialWaitTime;
    // The test for MID makes the steps below run once, not in each remaining frame of the flight.
    if (!bars || bars->currentPos == ScreenPos::MID || !isWaitOver || !bars->storyEnded) return;
    AudioManager* audio = AudioManager::Instance();
    const bool isSinglePlayer = GameManager::_gameMode == GameMode::SINGLERACE;
    if (isSinglePlayer && !intro && audio) intro = audio->sfxGrp.PlaySFX(SoundType::Intro1, true);
    bars->ChangeScreenPos(ScreenPos::MID);
    bars->EnableSkipButton(true);
}

void CountdownCamera_Multiplayer::StartCountdown() {
    CinematicScreening* bars = Bars();
    // Without bars or a camera, the countdown can't be shown, so the race starts directly instead
    // of waiting forever.
    if (!bars || !CameraControls::instance) {
        SkipIntro();
        return;
    }
    if (bars->currentPos != ScreenPos::MID) bars->ChangeScreenPos(ScreenPos::MID);

    constexpr float arrivalDistance = 0.1f; // m
    const float distanceLeft = Distance(CameraControls::instance->transform.Position(), endPos->transform.Position());
    // The flag keeps its value once it is set, so the distance is no longer checked after the
    // camera has arrived.
    if (!reachedFinalPos && distanceLeft > arrivalDistance) return;
    reachedFinalPos = true;
    PlayBurnOutSmoke();
    SkidWheels();
    StartCamShake();

    // A step that isn't visible yet has just begun. Showing it here makes the sound and the
    // animation start once per step, although this function runs in each frame.
    if (!bars->IsCountdownStepVisible(currentNum)) {
        constexpr SoundType sounds[] = {SoundType::Three, SoundType::Two, SoundType::One};
        bars->SetCountdownStepVisible(currentNum, true);
        PlaySfx(sounds[currentNum]);
        bars->PlayCountdownAnimationScale(currentNum);
    }
    countdownWaitTimer += Time::Delta();
    if (countdownWaitTimer < countdownWaitTime) return;
    // With a wait of 1 second, steps 0, 1 and 2 show "3", "2" and "1" for about a second each.
    // Then currentNum becomes 3, which is goStep, and SkipIntro takes over. The array of sounds
    // has no entry for that step.
    countdownWaitTimer = 0;
    bars->SetCountdownStepVisible(currentNum, false);
    ++currentNum;
    if (currentNum == CinematicScreening::goStep) SkipIntro();
}

void CountdownCamera_Multiplayer::PlayBurnOutSmoke() {
    if (smokeCreated) return;
    smokeCreated = true;
    if (CarEffects()) CarEffects()->BurnOutSmoke(FloorType::Road, true);
}

void CountdownCamera_Multiplayer::SkidWheels() {
    // With the default values, the speed grows from 0 to 5 degrees per frame within one second. At
    // 60 frames per second, that is 300 degrees per second.
    tempBurnoutSpeed = MoveTowards(tempBurnoutSpeed, burnoutSpeed, burnoutAcceleration * Time::Delta());
    CarControl* car = LocalCar();
    if (!car) return;
    const auto& wheels = car->carWheels.wheelReferences.rotatingObjects;
    const float degrees = tempBurnoutSpeed * FramesAt60Fps();
    // Spin the rear wheels. Their models face in opposite directions.
    if (wheels[0]) wheels[0]->transform.Rotate(Vector3{-degrees, 0, 0});
    if (wheels[1]) wheels[1]->transform.Rotate(Vector3{degrees, 0, 0});
}

void CountdownCamera_Multiplayer::StartCamShake() {
    const auto randomOffset = [](float maximum) { return Random::Range(-maximum, maximum); };
    const Vector3 shake{randomOffset(jitterValue.x), randomOffset(jitterValue.y), randomOffset(jitterValue.z)};
    // The random offset is added to the rotation of endPos, not to the camera's current rotation,
    // so the shaking doesn't add up and the view stays centred.
    CameraControls::instance->transform.SetEuler(endPos->transform.Euler() + shake);
}

// ---- the start of the race ----

void CountdownCamera_Multiplayer::SkipIntro() {
    // Several callers can end the intro, but the steps below must run once: a second call would
    // start a second StartRace routine.
    if (skipIntro) return;
    skipIntro = true;
    isMoving = false;
    CarControl* car = LocalCar();
    // If the intro is skipped during the flight, MoveCamera hasn't attached this object to the car
    // yet. That must happen before endPos is read below, or the camera would end up relative to
    // the start line.
    const bool isStillAtStartLine = car && object.Parent() != &car->object;
    if (isStillAtStartLine) AttachTo(&car->object);
    if (CameraControls* camera = CameraControls::instance) camera->transform.SetPose(endPos->transform.Position(), endPos->transform.Rotation());
    PlaySfx(SoundType::Go_1);
    StopIntroSounds();
    CelebrateStart();
    ShowGo();
    if (car) {
        // The car stops calling CinematicIntro from here on, so StartCountdown doesn't run again
        // with currentNum at goStep.
        car->cinema.countdown = nullptr;
        car->AdjustPostProcessVol();
    }
    GameManager::_gameStatus = GameStatus::RaceCountDown;
    StartRoutine(StartRace());
}

void CountdownCamera_Multiplayer::StopIntroSounds() {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    SoundEffect* multiplayerIntro = players ? players->intro.Get() : nullptr;
    if (intro) intro->StopSource();
    if (multiplayerIntro) multiplayerIntro->StopSource();
}

void CountdownCamera_Multiplayer::CelebrateStart() {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    SceneObject* finishLine = players && players->finishLineScript ? &players->finishLineScript->object : nullptr;
    if (!finishLine || !CarEffects()) return;
    constexpr float distancePastLine = 87.5f; // m; the finish line's forward axis points back along the track
    // Subtracting the forward axis moves the position along the track. If the axis is (0, 0, -1)
    // and the line is at z = 0, the celebration appears at z = 87.5.
    Vector3 position = finishLine->transform.Position() - finishLine->transform.Forward() * distancePastLine;
    position.y -= FinishLine::bannerHeight;
    CarEffects()->StartCelebration(position, finishLine->transform.Rotation(), finishLine);
}

void CountdownCamera_Multiplayer::ShowGo() {
    CinematicScreening* bars = Bars();
    if (!bars) return;
    // Goes through all steps because a skip can come in the middle of the countdown, while a
    // number is still visible.
    for (int step = 0; step < CinematicScreening::countdownStepCount; ++step) bars->SetCountdownStepVisible(step, step == CinematicScreening::goStep);
    bars->PlayCountdownAnimationScale(CinematicScreening::goStep);
    bars->skipIntro = false;
    bars->EnableSkipButton(false);
}

// The race begins when "GO" has been visible for a moment.
Routine CountdownCamera_Multiplayer::StartRace() {
    const bool isMultiplayer = GameManager::instance->Is_Multiplayer;
    if (CarEffects()) CarEffects()->BurnOutSmoke(FloorType::Road, false);
    if (isMultiplayer && MySocketManager::instance) MySocketManager::instance->EmitToServerAfterIntroComplete();
    else if (ScreensManager* screens = ScreensManager::instance) screens->ShowScreen(ScreenName::GameHudTraining);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    if (Bars()) Bars()->ChangeScreenPos(ScreenPos::OPEN);

    // "GO" stays visible for as long as one countdown step while the bars open. The status changes
    // to Race only after this wait.
    co_await Seconds(countdownWaitTime);
    if (Bars()) Bars()->SetCountdownStepVisible(CinematicScreening::goStep, false);
    // Checked after the wait, so a connection that was lost while "GO" was visible is noticed as
    // well.
    const bool isDisconnected = isMultiplayer && MySocketManager::instance && MySocketManager::instance->isUserDisconnected();
    GameManager::_gameStatus = isDisconnected ? GameStatus::MultiplayerInGameReconnecting : GameStatus::Race;
    if (!isMultiplayer)
        if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->InitMiniMapAndSorting();
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) {
        players->OnRaceStarted();
        players->CheckAndInstantiateJet();
    }
    // This comes last because the routine belongs to this object and reads its fields above.
    World::Destroy(&object);
}

} // namespace zento
