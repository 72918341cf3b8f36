/*
 * These tests put a CameraControls into a small world of boxes and check where it ends up and
 * which way it looks. The fixture builds the road and the car, then wires the camera's references
 * by hand. Each test changes fields or poses, runs frames with Step, and measures the camera's
 * position or heading afterwards.
 */
#include "engine/input/Input.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/CountdownCamera_Multiplayer.h"
#include "game/vehicle/CameraControls.h"
#include "tests/game/vehicle/RaceCar.h"

namespace zento {
namespace {

// A car that stands with its right side, or its tail, at a wall.
struct CameraControlsTest : RaceCarWorld {
    CameraControls& camera = World::CreateObject("Camera").Add<CameraControls>();

    CameraControlsTest() {
        camera.obstacleLayers = LayerMaskOf(std::vector<std::string>{"Default"});
        MakeBox("Road", {0, -5, 0}, {100, 10, 100});
        MakeCar(1);
        if (car->cinema.countdown) World::DestroyNow(&car->cinema.countdown->object); // it leads the camera
        camera.car = &car->object;
        camera.carScript = car;
        // The target is a child of the car, 1 m above its origin, so it moves and turns with the
        // car. SwitchTarget comes after these references are set.
        camera.carTarget = &World::CreateObject("Target", &car->object);
        camera.carTarget->transform.SetLocalPosition({0, 1, 0});
        camera.SwitchTarget();
        car->SetEnabled(false);
    }
    float Away() const { return Distance(camera.transform.Position(), camera.carTarget->transform.Position()); }
};

TEST_F(CameraControlsTest, ShowsTheFinishFromOutsideTheCarAlsoBesideAWall) {
    // The box is 1 m thick around x = 1.5, so the face towards the car is at x = 1. The first two
    // shots, at x = 5 and x = 3, lie beyond it, and the third is on the free side.
    MakeBox("Walls", {1.5f, 2, 0}, {1, 8, 40});
    SceneObject& shot = World::CreateObject("Shot");
    camera.cutShots = {&shot};
    camera.finishLineCinematicCount = 0;
    for (const Vector3 place : {Vector3{5, 1.5f, 2}, {3, 1, -3}, {-5, 1.5f, 2}}) {
        camera.finishLineCinematics = true;
        shot.transform.SetPosition(place);
        shot.transform.LookAt(camera.carTarget->transform.Position());
        Step();
        EXPECT_LT(camera.transform.Position().x, 1) << place.x;
        EXPECT_GT(Away(), 3) << place.x;
        const Vector3 towards = (camera.carTarget->transform.Position() - camera.transform.Position()).Normalized();
        // A dot product of 0.99 allows about 8 degrees between the view and the target.
        EXPECT_GT(Dot(camera.transform.Forward(), towards), 0.99f) << place.x;
    }
}

TEST_F(CameraControlsTest, KeepsOutOfTheCarWhenFramesAreLong) {
    MakeBox("Walls", {0, 2, -3}, {40, 8, 1});
    // The wall reaches from z = -3.5 to -2.5, so the camera starts behind it, seen from the car.
    camera.transform.SetPosition({0, 2.2f, -4.3f});
    for (int i = 0; i < 20; ++i) {
        Step(1, 0.1f);
        EXPECT_GT(Away(), 2.9f);
    }
}

TEST_F(CameraControlsTest, KeepsTheRoadInSightWhileTheViewIsDragged) {
    camera.cam = &camera.object.Add<Camera>();
    camera.touchInRegion = true;
    game->camera360RotationEnabled = true;
    GameManager::_gameStatus = GameStatus::Race;
    car->carLocalVelocity = {0, 0, 20};
    const Rect screen = camera.cam->PixelRect();
    // The finger is held in the middle of the screen and never moves, so the view still has to
    // follow the car's turn.
    Input::SimulateTouch(1, Touch::Phase::Began, {screen.width / 2, screen.height / 2});
    car->transform.SetEuler({0, 90, 0});
    Step(150);
    EXPECT_NEAR(camera.transform.Euler().y, 90, 5);
    // Input is shared, so the touch must not stay down for later tests.
    Input::SimulateTouch(1, Touch::Phase::Ended, {screen.width / 2, screen.height / 2});
}

// The own car stands, and had driven over a bomb.
TEST_F(CameraControlsTest, FollowsAnOpponentWhateverTheOwnCarDid) {
    GameManager::_gameStatus = GameStatus::WaitingForResult;
    camera.startLookAt = camera.lookAtRestart = true;
    auto& players = World::CreateObject("Players").Add<MultiplayerPlayersController>();
    CarControlBase& opponent = World::CreateObject("Opponent").Add<CarControlBase>();
    // The own car is far from here, so a camera that stayed with it would fail the distance check
    // of 8 m below.
    opponent.transform.SetPosition({40, 0, 0});
    opponent.carLocalVelocity = {0, 0, 20};
    players.spectatingPlayersJoinOrder = 1;
    players.spectatingPlayerCarControl = &opponent;
    camera.FollowOpponent(opponent.object);
    opponent.transform.SetEuler({0, 90, 0});
    Step(150);
    EXPECT_NEAR(camera.transform.Euler().y, 90, 5);
    EXPECT_LT(Distance(camera.transform.Position(), opponent.transform.Position()), 8);
}

} // namespace
} // namespace zento
