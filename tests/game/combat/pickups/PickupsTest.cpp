#include "game/combat/pickups/NitrousPickup.h"
#include "game/combat/pickups/NitrousPickupHandler.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/combat/pickups/Powerups.h"
#include "game/combat/pickups/SlotReferenceContainer.h"
#include "game/core/GameDataManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/start/CountdownCamera_Multiplayer.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/camera/CameraControls.h"
#include "tests/game/vehicle/RaceCarWorld.h"

namespace zento {
namespace {

// Records the pickups that the client reports to the race server.
struct TestPickupSocket : MySocketManager {
    std::vector<PowerUpType> reportedPickups;
    void EmitOnPowerUpCollection(PowerUpType type, int /*listIndex*/, int /*slotId*/) override { reportedPickups.push_back(type); }
    void CloseSocketConnection() override {}
};

// A race with the local car, and with a pickup slot wherever a test needs one. The car drives along the z axis.
class PickupsTest : public RaceCarWorld {
public:
    SlotReferenceContainer& slots = World::CreateObject("Pickups").Add<SlotReferenceContainer>();
    CameraControls& camera = World::CreateObject("Camera").Add<CameraControls>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    TestPickupSocket& socket = World::CreateObject("Server").Add<TestPickupSocket>();
    PowerupManager* manager = nullptr;

    static constexpr size_t protectionCard = 3, nitrousCard = 4; // indices in GameDataManager::userSelectedPowerups

    PickupsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        camera.SetEnabled(false);
        data.SetEnabled(false);
        socket.SetEnabled(false);
        GameDataManager::instance = &data;
        MySocketManager::instance = &socket;
        game->trackSlot = 1;
        manager = PowerupManager::FindOrCreate();
    }

    void StartRace() {
        MakeBox("Road", {0, -5, 0}, {6000, 10, 6000});
        MakeCar(1);
        if (car->cinema.countdown) World::DestroyNow(&car->cinema.countdown->object); // it would move the camera
        game->carTransform = &car->object;
        manager->EnablePowerups();
    }

    // Creates a slot on the road, this many metres from the origin. It faces a car that drives forwards.
    SceneObject* MakeSlot(float distance, SceneObject* parent = nullptr) {
        SceneObject& slot = World::CreateObject("Slot", parent ? parent : &slots.object);
        slot.transform.SetPose({0, 0, distance}, Quaternion::FromEuler(0, 180, 0));
        return &slot;
    }

    // Drives the car over a slot at 30 m/s and continues for about a second. The heading is in degrees.
    void DriveOver(const SceneObject& slot, float heading = 0) {
        camera.transform.SetPosition(slot.transform.Position());
        Step(10); // the pickup appears, because the camera is near
        const Quaternion rotation = Quaternion::FromEuler(0, heading, 0);
        const Vector3 direction = rotation * Vector3::Forward();
        body->Teleport(slot.transform.Position() - direction * 10 + Vector3{0, 0.05f, 0}, rotation);
        body->SetVelocity(direction * 30);
        Step(75);
    }
    // Returns the car's speed about a second after it has driven over a slot, in km/h.
    float SpeedAfterDrivingOver(const SceneObject& slot, float heading = 0) {
        DriveOver(slot, heading);
        return Speed();
    }
};

TEST_F(PickupsTest, BoostAndDragPadsChangeTheSpeedOfCarsThatEnterFromTheFront) {
    slots.boosts = {MakeSlot(100)};
    slots.draggers = {MakeSlot(-900)};
    const SceneObject& boost = *slots.boosts.front();
    const SceneObject& drag = *slots.draggers.front();
    StartRace();
    Step(20); // the car settles on its wheels

    const float speedWithoutPad = SpeedAfterDrivingOver(*MakeSlot(-300)); // km/h, like the differences below

    // A boost pad accelerates the car for 5 s. It works again 3 s later.
    EXPECT_GT(SpeedAfterDrivingOver(boost), speedWithoutPad + 10);
    EXPECT_EQ(game->currentPowerupType, PowerUpType::Boost);
    Step(250); // the boost has ended, but the pad is still cooling down
    EXPECT_NEAR(SpeedAfterDrivingOver(boost), speedWithoutPad, 5);

    // From behind, the pad has no effect.
    constexpr float backwards = 180; // degrees
    Step(200);                       // the pad has cooled down
    EXPECT_NEAR(SpeedAfterDrivingOver(boost, backwards), speedWithoutPad, 5);

    // A drag pad slows the car down, unless the player has the protection card.
    EXPECT_LT(SpeedAfterDrivingOver(drag), speedWithoutPad - 25);
    data.userSelectedPowerups[protectionCard] = 1;
    Step(500); // the drag has ended, and the pad has cooled down
    EXPECT_NEAR(SpeedAfterDrivingOver(drag), speedWithoutPad, 5);

    EXPECT_TRUE(socket.reportedPickups.empty()) << "this isn't a multiplayer race";
}

TEST_F(PickupsTest, BoostOrDragPadReplacesTheEffectOfThePreviousPad) {
    slots.boosts = {MakeSlot(100), MakeSlot(300)};
    slots.draggers = {MakeSlot(500)};
    StartRace();
    Step(20); // the car settles on its wheels

    // The second boost pad prolongs the boost.
    DriveOver(*slots.boosts[0]);
    DriveOver(*slots.boosts[1]);
    Step(120); // the first boost would have ended by now
    EXPECT_TRUE(manager->boostOrDragStarted && camera.isBoosted);

    // The drag pad ends the boost.
    DriveOver(*slots.draggers[0]);
    EXPECT_TRUE(manager->boostOrDragStarted && camera.isDragged && !camera.isBoosted);

    // The drag also ends while the client is reconnecting.
    GameManager::_gameStatus = GameStatus::MultiplayerInGameReconnecting;
    Step(280); // 5.6 s; a drag lasts 5 s
    EXPECT_FALSE(manager->boostOrDragStarted || camera.isDragged);
}

// A changer switches between a boost pad and a drag pad.
TEST_F(PickupsTest, ChangerPadWorksAgainAfterItWasHiddenUnderTheCar) {
    slots.changers = {MakeSlot(100)};
    const Vector3 changerPosition = slots.changers.front()->transform.Position();
    StartRace();
    Step(20); // the car settles on its wheels
    Powerups& changer = *manager->allPowerups.front();
    game->Is_Multiplayer = true; // pads have no cool-down in multiplayer races
    const auto moveCarTo = [&](float metresPastChanger) {
        body->Teleport(changerPosition + Vector3{0, 0.05f, metresPastChanger}, {});
        body->SetVelocity({0, 0, 5});
        Step(1);
    };
    const auto switchPadInNextFrame = [&] { changer.changeTimer = changer.changeTime; };
    camera.transform.SetPosition(changerPosition);
    Step(10);

    for (int pass = 1; pass <= 3; ++pass) {
        // The boost pad appears while the car is still 30 m away.
        changer.isBoost = false;
        switchPadInNextFrame();
        moveCarTo(-30);
        Step(2);

        // The car drives onto the boost pad.
        socket.reportedPickups.clear();
        moveCarTo(0);
        EXPECT_EQ(socket.reportedPickups.size(), 1u) << "pass " << pass;

        // The drag pad replaces the boost pad under the car.
        switchPadInNextFrame();
        Step(1);
    }
    EXPECT_TRUE(manager->boostOrDragStarted);

    moveCarTo(60); // otherwise, the car would also drive onto the pads that appear later
    Step(280);     // 5.6 s; a boost lasts 5 s
    EXPECT_FALSE(manager->boostOrDragStarted) << "switching the pads must not prolong the boost";
}

TEST_F(PickupsTest, CanisterFillsTheNitrousTank) {
    StartRace();
    Step(20); // the car settles on its wheels
    if (!car->carNitrous) car->carNitrous = &car->object.Add<CarNitrous>();
    constexpr float tankSize = 90;
    car->carNitrous->nitrousValue = tankSize - 20; // a canister contains 30

    SceneObject& slot = *MakeSlot(-300);
    LoadBuiltIn<Template>("PowerUps/Nitrous1")->Instantiate(slot.transform.Position(), {}, &slot);
    DriveOver(slot);

    EXPECT_EQ(car->carNitrous->nitrousValue, tankSize);
}

TEST_F(PickupsTest, BombThrowsAndDamagesTheCar) {
    slots.bombs = {MakeSlot(100)};
    StartRace();
    Step(20); // the car settles on its wheels

    DriveOver(*slots.bombs.front());

    EXPECT_GT(car->transform.Position().y, 3);
    EXPECT_TRUE(game->carExploded && camera.startLookAt);
    EXPECT_EQ(game->bodyDamage, 40);
    EXPECT_FALSE(manager->allPowerups.front()) << "the bomb still exists";
}

TEST_F(PickupsTest, BombMovesBetweenTheSameHeightsWheneverItAppears) {
    constexpr float middleHeight = 1.2f; // metres; from the template of the bomb
    constexpr float amplitude = 0.5f;    // m
    constexpr int framesOfOneCycle = 160;
    for (const int framesBeforeBomb : {0, 40, 40, 40}) {
        Step(framesBeforeBomb);
        SceneObject& bomb = *LoadBuiltIn<Template>("PowerUps/Bomb")->Instantiate({}, {});
        auto& pickup = *bomb.Get<Powerups>();

        float minHeight = middleHeight, maxHeight = middleHeight;
        for (int frame = 0; frame < framesOfOneCycle; ++frame) {
            Step();
            pickup.UpdateSwitch();
            const float height = pickup.floaterTransform->transform.Position().y;
            minHeight = std::min(minHeight, height);
            maxHeight = std::max(maxHeight, height);
        }

        EXPECT_NEAR(minHeight, middleHeight - amplitude, 0.02f);
        EXPECT_NEAR(maxHeight, middleHeight + amplitude, 0.02f);

        World::DestroyNow(&bomb);
    }
}

TEST_F(PickupsTest, NitrousCardPullsNearbyCanistersInTheFirst40Seconds) {
    StartRace();
    game->Is_Multiplayer = true;
    GameManager::_gameStatus = GameStatus::Race;
    const auto makeCanister = [&](float distanceToCar) {
        const Vector3 position = car->transform.Position() + Vector3{distanceToCar, 0, 0};
        return Ref(LoadBuiltIn<Template>("PowerUps/Nitrous1")->Instantiate(position, {}, nullptr));
    };
    const auto updateCanisters = [&](int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            NitrousPickupHandler::nitrousPickupUpdate.Raise();
            Step();
        }
    };
    const auto distanceToCar = [&](const Ref<SceneObject>& canister) { return Distance(canister->transform.Position(), car->transform.Position()); };

    // Without the card, canisters don't move.
    socket.raceStartedTime = Time::RealNow();
    constexpr float nearDistance = 45, farDistance = 60; // metres; the card pulls canisters that are up to 50 m away
    const Ref<SceneObject> nearCanister = makeCanister(nearDistance);
    const Ref<SceneObject> farCanister = makeCanister(farDistance);
    constexpr int halfASecond = 25; // frames
    updateCanisters(halfASecond);
    EXPECT_NEAR(distanceToCar(nearCanister), nearDistance, 1);

    // With the card, the near canister flies to the car.
    constexpr float canisterSpeed = 40; // m/s
    data.userSelectedPowerups[nitrousCard] = 1;
    updateCanisters(halfASecond);
    EXPECT_NEAR(distanceToCar(nearCanister), nearDistance - canisterSpeed / 2, 2);
    updateCanisters(1);
    EXPECT_NEAR(distanceToCar(farCanister), farDistance, 1);

    // After 40 s, the canister stops.
    socket.raceStartedTime -= 41;
    updateCanisters(1);
    const float distanceAtEnd = distanceToCar(nearCanister);
    updateCanisters(halfASecond);
    EXPECT_NEAR(distanceToCar(nearCanister), distanceAtEnd, 0.5f);
}

TEST_F(PickupsTest, TeleportKeepsSpeedAndMassAndAcceleratesSlowCars) {
    StartRace();
    const Transform& carTransform = car->transform;
    constexpr float normalSpeed = 30, slowSpeed = 5; // m/s
    for (const float speed : {normalSpeed, slowSpeed}) {
        SceneObject& teleports = World::CreateObject("Teleports");
        SceneObject& entrance = *MakeSlot(100, &teleports);
        SceneObject& exit = *MakeSlot(400, &teleports);
        exit.transform.SetEuler({0, 90, 0});
        Powerups* teleport = PowerupManager::InstantiatePickup(PowerUpType::Teleport, entrance, true);
        ASSERT_TRUE(teleport);
        teleport->teleportExit = &exit;
        Step(5);
        const float initialMass = body->mass;

        body->Teleport(entrance.transform.Position() + Vector3{0, 0.05f, -4}, {});
        body->SetVelocity({0, 0, speed});
        Step(70, 0.01f); // the car has reached the entrance
        while (game->isTriggeredteleport) Step();
        Step(5);
        EXPECT_LT(Distance(carTransform.Position(), exit.transform.Position()), 12);
        EXPECT_NEAR(body->Velocity().x, normalSpeed, 3); // the exit faces along the x axis
        EXPECT_EQ(carTransform.Scale(), Vector3(1, 1, 1));

        Step(75); // the exit has closed
        EXPECT_EQ(body->mass, initialMass);
        EXPECT_LT(carTransform.Position().y, 1) << "the car was thrown into the air";
        EXPECT_GT(carTransform.Up().y, 0.99f);
        EXPECT_FALSE(teleport->isActive);

        World::DestroyNow(&teleports);
    }
}

// ---- multiplayer races ----

class MultiplayerPickupsTest : public PickupsTest {
public:
    // All racers share these pickups. The text is empty if there is no pickup at an index. See DescribeAllPickups and SetUp.
    const std::vector<std::string> sharedPickups{
        "Boost 0",  "Boost 1", "Drag 0", "Drag 1", "Changer 0", "Changer 1", "Ramp 0", "Ramp 1",
        "", // bomb 0 has exploded
        "Bomb 1",
        "", // the key of the mystery box is collected
        "Box 0",
        "Charge 0", // the content of the mystery box
        "",         // never used
    };

    // Places the pickups as the server has sent them for the local player.
    void SetUp() override {
        game->Is_Multiplayer = true;
        MakeSlotsForAllKinds();
        PowerUps record;
        constexpr int hasExploded = 0, exists = 1, charge = 2;
        record.bo_c = {hasExploded, exists};                                          // the two bombs
        record.m = MysteryBoxElements{.i_p = 1, .pType = charge, .k_c = 1, .b_c = 0}; // the key is collected, but not the box
        record.t = 1;                                                                 // there is a teleport
        record.zc = {1};                                                              // slots with ZC
        record.cr = {0, 1, 7, -3};                                                    // slots with charges; 7 and -3 don't exist
        manager->EnablePowerupsMultiplayer(record);
        Step();
    }

    // Creates slots for all kinds of pickups, far away from the car.
    void MakeSlotsForAllKinds() {
        for (auto* slotsOfKind : {&slots.boosts, &slots.draggers, &slots.changers, &slots.ramps, &slots.bombs, &slots.utilityToken, &slots.charge,
                                  &slots.repair, &slots.code, &slots.qPToken})
            *slotsOfKind = {MakeSlot(500), MakeSlot(550)};
        SceneObject& teleports = World::CreateObject("Teleports");
        slots.teleportsEnterance = MakeSlot(600, &teleports);
        slots.teleportsExit = MakeSlot(650, &teleports);
        SceneObject& boxes = World::CreateObject("Boxes");
        slots.mysteryBox = MakeSlot(700, &boxes);
        slots.mysteryBoxKey = MakeSlot(680, &boxes);
    }

    // Returns the kind and the slot index of each pickup, for example "Boost 0". The text is empty if there is no pickup at an index.
    std::vector<std::string> DescribeAllPickups() const {
        std::vector<std::string> descriptions;
        for (const Powerups* pickup : manager->allPowerups) {
            if (!pickup) {
                descriptions.emplace_back();
                continue;
            }
            const char* kind = NamesOf(PowerUpType{})[size_t(pickup->powerupType)].name;
            descriptions.push_back(Join(kind, " ", pickup->indexInThisSlot));
        }
        return descriptions;
    }

    // Returns the shared pickups, followed by those that only one racer can collect.
    std::vector<std::string> SharedPickupsAnd(const std::vector<std::string>& racersPickups) const {
        std::vector<std::string> pickups = sharedPickups;
        pickups.insert(pickups.end(), racersPickups.begin(), racersPickups.end());
        return pickups;
    }
};

TEST_F(MultiplayerPickupsTest, PlayerSeesThePickupsOfTheServersLists) {
    // These are the teleport, the ZC and the charges of the record in SetUp.
    EXPECT_EQ(DescribeAllPickups(), SharedPickupsAnd({"Teleport 0", "ZC 1", "Charge 0", "Charge 1"}));

    manager->OnPlayerCollectPowerUpMultiplayer(1000); // an invalid index must do no harm
}

TEST_F(MultiplayerPickupsTest, SpectatorSeesThePickupsThatTheOpponentHasNotCollected) {
    constexpr int opponent = 3, unknownOpponent = 4; // join orders
    constexpr const char* opponentsPickups = R"({"3": {"t": 0, "cr": [1, 0], "qp": [0]}})";
    PowerupManager::GetOpponentsDynamicPowerUpsData(opponentsPickups);
    manager->OnStartSpectatingOpponent(opponent);
    EXPECT_EQ(DescribeAllPickups(), SharedPickupsAnd({"QP 0", "Charge 1", "Charge 0"})); // "qp" and "cr" of this opponent

    // The opponent collects the first charge of their list. The client finds it by its index in this list, because the index in allPowerups is
    // different on each client.
    const Ref<Powerups> firstCharge = manager->allPowerups[sharedPickups.size() + 1]; // "Charge 1"
    constexpr int indexOnOpponentsClient = 99, indexInServerList = 0;
    manager->OnOpponentCollectedPowerUp(indexOnOpponentsClient, opponent, PowerUpType::Charge, indexInServerList);
    EXPECT_FALSE(firstCharge->isActive);
    manager->OnOpponentCollectedPowerUp(-5, opponent, PowerUpType::Charge, 12); // invalid indices must do no harm

    // The server has sent no list for this opponent.
    manager->OnStartSpectatingOpponent(unknownOpponent);
    EXPECT_EQ(DescribeAllPickups(), sharedPickups);

    // The remaining charge keeps its index in the server's list.
    manager->OnStartSpectatingOpponent(opponent);
    EXPECT_EQ(DescribeAllPickups(), SharedPickupsAnd({"QP 0", "Charge 0"}));
    EXPECT_EQ(manager->allPowerups.back()->indexInServerList, 1);
}

} // namespace
} // namespace zento
