/*
 * Checks where the race camera stands and looks, using a real CameraControls and a car that does
 * not drive by itself. The constructor builds the road, the car and a target attached to the car,
 * and connects them to the camera. The tests then set the game status, the camera's fields or the
 * car's position by hand, run frames with Step, and measure the camera's distance and direction.
 * Because the target is a child of the car, moving or turning the car takes the target with it.
 */
#include "engine/input/Input.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/start/CountdownCamera_Multiplayer.h"
#include "game/vehicle/camera/CameraControls.h"
#include "tests/game/vehicle/RaceCarWorld.h"

namespace zento {
namespace {

// The camera follows a parked car.
class CameraControlsTest : public RaceCarWorld {
public:
    CameraControls& camera = World::CreateObject("Camera").Add<CameraControls>();

    CameraControlsTest() {
        camera.obstacleLayers = LayerMaskOf(std::vector<std::string>{"Default"});
        MakeBox("Road", {0, -5, 0}, {100, 10, 100});
        MakeCar(1);
        if (car->cinema.countdown) World::DestroyNow(&car->cinema.countdown->object); // it would move the camera for the race's intro
        camera.car = &car->object;
        camera.carScript = car;
        camera.carTarget = &World::CreateObject("Target", &car->object);
        camera.carTarget->transform.SetLocalPosition({0, 1, 0});
        camera.SwitchTarget();
        // With the component disabled, the tests alone decide the car's position and velocity.
        car->SetEnabled(false);
    }
    Vector3 TargetPosition() const { return camera.carTarget->transform.Position(); }
    float DistanceToTarget() const { return Distance(camera.transform.Position(), TargetPosition()); }
};

TEST_F(CameraControlsTest, FinishIsShownFromOutsideTheCarAndNotFromBehindAWall) {
    constexpr float wallSurface = 1; // metres to the right of the car's centre
    // The box is 1 m wide around x = 1.5, so it fills x = 1 to 2. The shots at x = 5 and x = 3 lie
    // beyond it, the one at x = -5 on the car's side.
    MakeBox("Walls", {wallSurface + 0.5f, 2, 0}, {1, 8, 40});
    SceneObject& shot = World::CreateObject("Shot");
    camera.cutShots = {&shot};
    camera.finishLineCinematicCount = 0;
    const Vector3 farBehindWall{5, 1.5f, 2}, closeBehindWall{3, 1, -3}, otherSide{-5, 1.5f, 2};
    for (const Vector3 shotPosition : {farBehindWall, closeBehindWall, otherSide}) {
        // Set again for each shot, because the camera can clear this flag itself, as the next test
        // shows.
        camera.finishLineCinematics = true;
        shot.transform.SetPosition(shotPosition);
        shot.transform.LookAt(TargetPosition());

        Step();

        const Vector3 cameraPosition = camera.transform.Position();
        EXPECT_LT(cameraPosition.x, wallSurface) << shotPosition.x;
        EXPECT_GT(DistanceToTarget(), 3) << shotPosition.x;
        const Vector3 directionToCar = (TargetPosition() - cameraPosition).Normalized();
        // A dot product of 0.99 allows the camera to look about 8 degrees past the target.
        EXPECT_GT(Dot(camera.transform.Forward(), directionToCar), 0.99f) << shotPosition.x;
    }
}

TEST_F(CameraControlsTest, WatchesTheFinishedCarUntilItHasDrivenPast) {
    constexpr int lookAndZoom = 3; // a value of finishLineCinematicCount
    camera.finishLineCinematicCount = lookAndZoom;
    camera.finishLineCinematics = true;
    camera.finishDirection = Vector3::Forward();
    camera.transform.SetPosition({7, 2, 30});

    Step(50);
    EXPECT_TRUE(camera.finishLineCinematics) << "the car stands far in front of the camera";

    // This is 30 m beyond the camera along finishDirection, so a single frame must be enough to
    // end the shot.
    car->transform.SetPosition({0, 0, 60});
    Step();
    EXPECT_FALSE(camera.finishLineCinematics);
}

TEST_F(CameraControlsTest, StaysBehindTheCarWhenTheRaceIsPaused) {
    GameManager::_gameStatus = GameStatus::Race;
    // 100 frames are 2 s, in which the camera can settle at its usual distance.
    Step(100);
    const float distance = DistanceToTarget();

    GameManager::_gameStatus = GameStatus::GamePause;
    car->transform.SetPosition(car->transform.Position() + Vector3::Forward()); // the car's movement in the frame of the pause
    Step();

    // The car has jumped 1 m forward. A camera that stopped with the pause would be almost 1 m too
    // far away, well outside this tolerance.
    EXPECT_NEAR(DistanceToTarget(), distance, 0.1f);
}

TEST_F(CameraControlsTest, StaysOutsideTheCarEvenIfFramesAreLong) {
    MakeBox("Walls", {0, 2, -3}, {40, 8, 1}); // behind the car
    // The wall fills z = -3.5 to -2.5, so the camera starts on its far side.
    camera.transform.SetPosition({0, 2.2f, -4.3f});
    constexpr float frameLength = 0.1f; // s
    for (int frame = 0; frame < 20; ++frame) {
        Step(1, frameLength);
        // Checked after each frame, since a camera that enters the car only briefly would be
        // missed at the end.
        EXPECT_GT(DistanceToTarget(), 2.9f);
    }
}

TEST_F(CameraControlsTest, TurnsWithTheCarWhileAFingerHoldsTheView) {
    camera.cam = &camera.object.Add<Camera>();
    camera.touchInRegion = true;
    game->camera360RotationEnabled = true;
    GameManager::_gameStatus = GameStatus::Race;
    car->carLocalVelocity = {0, 0, 20};
    const Rect screen = camera.cam->PixelRect();
    const Vector2 screenCentre{screen.width / 2, screen.height / 2};
    // No further touch event follows until the end of the test, so the finger stays down while the
    // car turns.
    Input::SimulateTouch(1, Touch::Phase::Began, screenCentre);

    car->transform.SetEuler({0, 90, 0});
    Step(150); // 3 s

    EXPECT_NEAR(camera.transform.Euler().y, 90, 5);
    Input::SimulateTouch(1, Touch::Phase::Ended, screenCentre);
}

TEST_F(CameraControlsTest, FollowsAnOpponentAfterThePlayersCarHasExploded) {
    GameManager::_gameStatus = GameStatus::WaitingForResult;
    camera.startLookAt = true;
    camera.lookAtRestart = true;
    auto& players = World::CreateObject("Players").Add<MultiplayerPlayersController>();
    CarControlBase& opponent = World::CreateObject("Opponent").Add<CarControlBase>();
    opponent.transform.SetPosition({40, 0, 0});
    opponent.carLocalVelocity = {0, 0, 20};
    players.spectatingPlayersJoinOrder = 1;
    players.spectatingPlayerCarControl = &opponent;

    camera.FollowOpponent(opponent.object);
    // The opponent turns only after FollowOpponent, so the camera must keep following it and not
    // just copy its first direction.
    opponent.transform.SetEuler({0, 90, 0});
    Step(150); // 3 s

    EXPECT_NEAR(camera.transform.Euler().y, 90, 5);
    // The opponent is 40 m to the side, so a camera that stayed with the player's car would fail
    // here.
    EXPECT_LT(Distance(camera.transform.Position(), opponent.transform.Position()), 8);
}

} // namespace
} // namespace zento
