/*
 * Flies the camera over the start, cuts to the car, glides in behind it, counts down from three
 * and starts the race. Two calls each frame share the work: LateFrame moves the camera, while
 * CinematicIntro runs the timers, the bars and the numbers. They meet in the flags: isMoving ends
 * the first flight and lets the countdown begin, and reachedFinalPos ends the glide and lets the
 * numbers run. SkipIntro is the one way out, after the last number or earlier, and leads to
 * StartRace, which destroys the rig.
 */
#include "game/race/CountdownCamera_Multiplayer.h"

#include "game/core/FrameRate.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/CinematicScreening.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHud_Training.h"
#include "game/race/MapPictures.h"
#include "game/race/ScoreManager.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/world/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<CountdownCamera_Multiplayer> countdownCamera("CountdownCamera_Multiplayer");

namespace {

// These are looked up anew at each call and give null when a link in the chain is missing, so test
// the result before using it.
CarControl* Car() { return GameManager::instance ? GameManager::instance->carControl.Get() : nullptr; }
CinematicScreening* Bars() { return GameManager::instance ? GameManager::instance->cinematicScreening.Get() : nullptr; }
GamePlayVFX* Effects() { return Car() ? Car()->gVfx.Get() : nullptr; }

} // namespace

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
    // The second trackpoint gives the direction of the start. Without it, or without a racer or
    // camera, the rig isn't placed and no story dialogue is opened.
    if (!racer || racer->trackpoints.size() < 2 || !camera) return;
    // Its poses are seen from the start line.
    object.SetParent(racer->trackpoints[0], SceneObject::KeepPose::Local);
    transform.SetLocalPosition({});
    transform.LookAt(racer->trackpoints[1]->transform.Position());
    // Must come after the rig is placed and turned, because its poses move with it.
    camera->transform.SetPose(startCamPos->transform.Position(), startCamPos->transform.Rotation());
    if (camera->cam) camera->cam->fieldOfView = startCamFOV;
    const auto story = StoryObjectiveTracking::instance;
    // This lowers storyEnded, which holds the flight in LateFrame until the player has closed the
    // dialogue.
    if (story && story->lvlDetails.storyDialogues.hasStory && Bars()) Bars()->ShowStory(0, nullptr);
}

// ---- the flight ----

void CountdownCamera_Multiplayer::LateFrame() {
    // Once the final position is reached, neither branch runs, and StartCamShake alone turns the
    // camera.
    if (skipIntro || !CameraControls::instance || (Bars() && !Bars()->storyEnded)) return;
    if (isMoving) MoveCamera();
    else if (!reachedFinalPos) SmoothPositionChanger(endPos->transform, finalMovementSmoothTime, CameraControls::instance->defaultFOV);
}

void CountdownCamera_Multiplayer::MoveCamera() {
    Transform& camera = CameraControls::instance->transform;
    // Smooth damping only creeps up to its target, so the flight counts as finished within 0.5 m.
    if (Distance(camera.Position(), endCamPos->transform.Position()) > 0.5f) return SmoothPositionChanger(endCamPos->transform, movementSmoothTime, endCamFOV);
    // Both flights share these velocities. Left as they were, they would carry the speed of the
    // first into the glide behind the car.
    positionVelocity = rotationVelocity = {};
    fovVelocity = 0;
    isMoving = false;
    // The rig moves from the start line to the car, so startPos and endPos now lie behind the car.
    // This has to happen before startPos is read for the cut below. The field of view isn't cut;
    // it eases on from its present value to the default.
    object.SetParent(GameManager::instance->carTransform, SceneObject::KeepPose::Local);
    transform.SetLocalPosition({});
    transform.SetLocalRotation({});
    camera.SetPose(startPos->transform.Position(), startPos->transform.Rotation());
}

void CountdownCamera_Multiplayer::SmoothPositionChanger(const Transform& target, float smoothTime, float fieldOfView) {
    CameraControls& controls = *CameraControls::instance;
    Transform& camera = controls.transform;
    const float seconds = Time::Delta();
    const Vector3 from = camera.Euler(), to = target.Euler();
    camera.SetPosition(SmoothDamp(camera.Position(), target.Position(), positionVelocity, smoothTime, seconds));
    // Each angle is eased by itself and takes the short way round: from 350 to 10 degrees it turns
    // by 20, not by 340. The velocities are members because the damping needs them again in the
    // next frame.
    camera.SetEuler({SmoothDampAngle(from.x, to.x, rotationVelocity.x, smoothTime, seconds),
                     SmoothDampAngle(from.y, to.y, rotationVelocity.y, smoothTime, seconds),
                     SmoothDampAngle(from.z, to.z, rotationVelocity.z, smoothTime, seconds)});
    if (controls.cam) controls.cam->fieldOfView = SmoothDamp(controls.cam->fieldOfView, fieldOfView, fovVelocity, smoothTime, seconds);
}

// ---- the countdown ----

void CountdownCamera_Multiplayer::CinematicIntro() {
    // The first flight is over, so from here on each call advances the countdown.
    if (!isMoving) return StartCountdown();
    CinematicScreening* bars = Bars();
    initialWaitTimer += Time::Delta();
    // The timer also runs during a story dialogue, but the bars wait for both. Once they are asked
    // for MID, this test keeps the steps below from running again.
    if (!bars || bars->currentPos == ScreenPos::MID || initialWaitTimer < initialWaitTime || !bars->storyEnded) return;
    if (GameManager::_gameMode == GameMode::SINGLERACE && !intro && AudioManager::Instance())
        intro = AudioManager::Instance()->sfxGrp.PlaySFX(SoundType::Intro1, true);
    bars->ChangeScreenPos(ScreenPos::MID);
    bars->EnableSkipButton(true);
}

void CountdownCamera_Multiplayer::StartCountdown() {
    CinematicScreening* bars = Bars();
    // Without bars or a camera there is nothing to count down with, so the race starts directly.
    if (!bars || !CameraControls::instance) return SkipIntro();
    // The flight may end before initialWaitTime has passed, and then the bars haven't been asked
    // for yet.
    if (bars->currentPos != ScreenPos::MID) bars->ChangeScreenPos(ScreenPos::MID);
    // The numbers wait until the glide is within 0.1 m of endPos. The flag then keeps this
    // decision and stops the glide in LateFrame.
    if (!reachedFinalPos && Distance(CameraControls::instance->transform.Position(), endPos->transform.Position()) > 0.1f) return;
    reachedFinalPos = true;
    PlayBurnOutSmoke();
    SkidWheels();
    // The picture is still off only in the first frame of a number, so its sound and animation
    // start once.
    if (!bars->IsCountdownShown(currentNum)) {
        constexpr SoundType sounds[] = {SoundType::Three, SoundType::Two, SoundType::One};
        bars->ShowCountdown(currentNum, true);
        PlaySfx(sounds[currentNum]);
        bars->PlayCountdownAnimationScale(currentNum);
    }
    countdownWaitTimer += Time::Delta();
    if (countdownWaitTimer < countdownWaitTime) return;
    countdownWaitTimer = 0;
    bars->ShowCountdown(currentNum, false);
    // With the default wait of 1 s, three, two and one take 3 s together. After "one" the index
    // becomes 3, and SkipIntro shows GO.
    if (++currentNum == 3) SkipIntro();
}

void CountdownCamera_Multiplayer::PlayBurnOutSmoke() {
    // The countdown calls this each frame, but the smoke is switched on only once.
    if (!std::exchange(smokeCreated, true) && Effects()) Effects()->BurnOutSmoke(FloorType::Road, true);
}

void CountdownCamera_Multiplayer::SkidWheels() {
    // The spin builds up instead of starting at full speed. With the defaults it grows from 0 to 5
    // degrees a frame within 1 s.
    tempBurnoutSpeed = MoveTowards(tempBurnoutSpeed, burnoutSpeed, burnoutAcceleration * Time::Delta());
    if (CarControl* car = Car()) {
        const auto& spinning = car->carWheels.wheelReferences.rotatingObjects;
        const float turn = tempBurnoutSpeed * FramesAt60Fps();
        if (spinning[0]) spinning[0]->transform.Rotate(Vector3{-turn, 0, 0});
        if (spinning[1]) spinning[1]->transform.Rotate(Vector3{turn, 0, 0});
    }
    StartCamShake();
}

void CountdownCamera_Multiplayer::StartCamShake() {
    const auto either = [](float range) { return Random::Range(-range, range); };
    // The jitter is added to the angles of endPos and not to the camera's own, so it can't add up
    // over the frames. By default each axis stays within 0.1 degrees.
    CameraControls::instance->transform.SetEuler(endPos->transform.Euler() + Vector3{either(jitterValue.x), either(jitterValue.y), either(jitterValue.z)});
}

// ---- and off ----

void CountdownCamera_Multiplayer::SkipIntro() {
    // The end of the countdown and an early skip both lead here, and the race must be started only
    // once.
    if (std::exchange(skipIntro, true)) return;
    isMoving = false;
    CarControl* car = Car();
    if (car && object.Parent() != &car->object) { // it was still over the start
        // After an early skip the rig must be on the car before endPos is read below, or the
        // camera would be left at the start.
        object.SetParent(&car->object, SceneObject::KeepPose::Local);
        transform.SetLocalPosition({});
        transform.SetLocalRotation({});
    }
    if (CameraControls* camera = CameraControls::instance) camera->transform.SetPose(endPos->transform.Position(), endPos->transform.Rotation());
    PlaySfx(SoundType::Go_1);
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    for (SoundEffect* sound : {intro.Get(), players ? players->intro.Get() : nullptr})
        if (sound) sound->StopSource();

    SceneObject* line = players && players->finishLineScript ? &players->finishLineScript->object : nullptr;
    if (line && Effects()) {
        constexpr float pastTheLine = 87.5f; // m: it looks back from the grid
        // The line faces the arriving cars, so going against its forward direction leads past it.
        // With the line at z 100 facing +z, the place is at z 12.5.
        Vector3 place = line->transform.Position() - line->transform.Forward() * pastTheLine;
        place.y -= FinishLine::bannerHeight;
        Effects()->StartCelebration(place, line->transform.Rotation(), line);
    }
    if (CinematicScreening* bars = Bars()) {
        // An early skip can leave a number standing, so all steps but GO are switched off.
        for (int step = 0; step < 4; ++step) bars->ShowCountdown(step, step == 3);
        bars->PlayCountdownAnimationScale(3);
        // The player's wish has been met and must not stay raised.
        bars->skipIntro = false;
        bars->EnableSkipButton(false);
    }
    if (car) {
        car->cinema.countdown = nullptr;
        car->AdjustPostProcessVol();
    }
    // The cars aren't racing yet: StartRace sets the status to Race only after GO has been shown.
    GameManager::_gameStatus = GameStatus::RaceCountDown;
    StartRoutine(StartRace());
}

Routine CountdownCamera_Multiplayer::StartRace() {
    const bool isMultiplayer = GameManager::instance->Is_Multiplayer;
    MySocketManager* socket = MySocketManager::instance;
    if (Effects()) Effects()->BurnOutSmoke(FloorType::Road, false);
    if (isMultiplayer && socket) socket->EmitToServerAfterIntroComplete();
    else if (ScreensManager* screens = ScreensManager::instance) screens->ShowScreen(ScreenName::GameHudTraining);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    if (Bars()) Bars()->ChangeScreenPos(ScreenPos::OPEN);

    // GO stands for as long as each number did, while the bars open.
    co_await Seconds(countdownWaitTime);
    if (Bars()) Bars()->ShowCountdown(3, false);
    // If the connection was lost by now, the race begins in the reconnecting state instead of the
    // normal one.
    if (isMultiplayer && socket && socket->isUserDisconnected()) {
        GameManager::_gameStatus = GameStatus::MultiplayerInGameReconnecting;
    } else {
        GameManager::_gameStatus = GameStatus::Race;
        if (!isMultiplayer)
            if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->InitMiniMapAndSorting();
    }
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) {
        players->OnRaceStarted();
        players->CheckAndInstantiateJet();
    }
    // This comes last, because the rig holds the members used above.
    World::Destroy(&object);
}

} // namespace zento
