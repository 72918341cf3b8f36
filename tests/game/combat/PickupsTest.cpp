/*
 * Puts a car on a road with pickups and checks what they do to its speed, height, damage and
 * nitrous, and which pickups lie on the track in a multiplayer race. Tests that use the manager's
 * pickups fill the slots first and then enable them, through StartRace or with a record from the
 * server. The manager keeps the placed pickups in allPowerups, where a missing one leaves an empty
 * entry, so positions in that list keep their meaning. Server, camera and game data are disabled
 * components whose fields the tests set and read directly.
 */
#include "game/combat/NitrousPickup.h"
#include "game/combat/NitrousPickupHandler.h"
#include "game/combat/PowerupManager.h"
#include "game/combat/Powerups.h"
#include "game/combat/SlotReferenceContainer.h"
#include "game/core/GameDataManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/CountdownCamera_Multiplayer.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarNitrous.h"
#include "tests/game/vehicle/RaceCar.h"

namespace zento {
namespace {

// Stands in for the connection: it notes what would be reported, so that tests can count the
// reports.
struct PickupServer : MySocketManager {
    std::vector<std::tuple<PowerUpType, int, int>> reports;
    void EmitOnPowerUpCollection(PowerUpType type, int listIndex, int slotId) override { reports.emplace_back(type, listIndex, slotId); }
    void CloseSocketConnection() override {}
};

class PickupsTest : public RaceCarWorld {
public:
    SlotReferenceContainer& slots = World::CreateObject("Pickups").Add<SlotReferenceContainer>();
    CameraControls& camera = World::CreateObject("Camera").Add<CameraControls>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    PickupServer& server = World::CreateObject("Server").Add<PickupServer>();
    PowerupManager* manager = nullptr;

    PickupsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        // Switched off so that their own frame code doesn't run in the test. The two instance
        // pointers are set by hand for the same reason, and the manager is fetched last, when
        // everything else is in place.
        camera.SetEnabled(false);
        data.SetEnabled(false);
        server.SetEnabled(false);
        GameDataManager::instance = &data;
        MySocketManager::instance = &server;
        game->trackSlot = 1;
        manager = PowerupManager::FindOrCreate();
    }

    void StartRace() {
        // The box is 10 m high with its centre at -5, so the surface of the road lies at y = 0.
        MakeBox("Road", {0, -5, 0}, {6000, 10, 6000});
        MakeCar(1);
        if (car->cinema.countdown) World::DestroyNow(&car->cinema.countdown->object); // it leads the camera
        game->carTransform = &car->object;
        // Uses the slots as they are now, so a test has to fill them before it calls StartRace.
        manager->EnablePowerups();
    }
    SceneObject* Slot(float metresAhead, SceneObject* parent = nullptr) {
        SceneObject& slot = World::CreateObject("Slot", parent ? parent : &slots.object);
        // Turned by 180 degrees, the slot faces a car that comes from the origin, which is the
        // direction in which pads take effect.
        slot.transform.SetPose({0, 0, metresAhead}, Quaternion::FromEuler(0, 180, 0));
        return &slot;
    }
    // Every kind of slot, one after the other, far from where the car drives.
    void FillSlots() {
        // Ten kinds share the same two places. They would overlap under a car, but these slots
        // serve to compare lists, not to be driven over.
        for (auto* all : {&slots.boosts, &slots.draggers, &slots.changers, &slots.ramps, &slots.bombs, &slots.utilityToken, &slots.charge, &slots.repair,
                          &slots.code, &slots.qPToken})
            *all = {Slot(500), Slot(550)};
        SceneObject &teleports = World::CreateObject("Teleports"), &boxes = World::CreateObject("Boxes");
        slots.teleportsEnterance = Slot(600, &teleports);
        slots.teleportsExit = Slot(650, &teleports);
        slots.mysteryBox = Slot(700, &boxes);
        slots.mysteryBoxKey = Slot(680, &boxes);
    }
    // The car rolls from 10 m before a slot across it, and on for a second.
    float SpeedAfter(const SceneObject& slot, float heading = 0) {
        // The camera doesn't follow the car here because it is disabled, so it has to be moved to
        // the slot by hand.
        camera.transform.SetPosition(slot.transform.Position());
        Step(10); // then it is shown
        const Vector3 way = Quaternion::FromEuler(0, heading, 0) * Vector3::Forward();
        // At 30 m/s the slot is reached after a third of a second. With a heading of 180 the car
        // starts on the far side and crosses the slot from behind.
        body->Teleport(slot.transform.Position() - way * 10 + Vector3{0, 0.05f, 0}, Quaternion::FromEuler(0, heading, 0));
        body->SetVelocity(way * 30);
        Step(75);
        return Speed();
    }
    std::vector<std::string> List() const { // kind and place of each
        std::vector<std::string> all;
        // An empty entry becomes an empty string instead of being skipped, so that the comparison
        // also covers the places in the list.
        for (const Powerups* powerup : manager->allPowerups)
            all.push_back(powerup ? Join(NamesOf(PowerUpType{})[size_t(powerup->powerupType)].name, " ", powerup->indexInThisSlot) : "");
        return all;
    }
};

TEST_F(PickupsTest, PadsPushWhoDrivesAgainstThem) {
    slots.boosts = {Slot(100)};
    slots.draggers = {Slot(-900)};
    SceneObject &boost = *slots.boosts.front(), &drag = *slots.draggers.front();
    StartRace();
    Step(20);

    // This slot is created after the pickups were placed, so nothing lies on it. The run gives the
    // speed that the other runs are compared with.
    const float unaided = SpeedAfter(*Slot(-300));
    EXPECT_GT(SpeedAfter(boost), unaided + 10);
    EXPECT_EQ(game->currentPowerupType, PowerUpType::Boost);
    Step(250); // the boost is over, and the pad not ready yet
    EXPECT_NEAR(SpeedAfter(boost), unaided, 5);
    Step(200);
    EXPECT_NEAR(SpeedAfter(boost, 180), unaided, 5) << "it is taken from behind";
    EXPECT_LT(SpeedAfter(drag), unaided - 25);
    // With this card the pad must not slow the car down. The 500 frames before the run let the
    // previous drag end and the pad recover.
    data.userSelectedPowerups[3] = 1;
    Step(500);
    EXPECT_NEAR(SpeedAfter(drag), unaided, 5) << "in spite of the card";
    EXPECT_TRUE(server.reports.empty());
}

TEST_F(PickupsTest, TheLastPadCounts) {
    slots.boosts = {Slot(100), Slot(300)};
    slots.draggers = {Slot(500)};
    StartRace();
    Step(20);
    SpeedAfter(*slots.boosts[0]);
    SpeedAfter(*slots.boosts[1]);
    // By now the boost of the first pad alone would be over, so the state shows that the second
    // pad has started the time afresh.
    Step(120); // 5 s after the first one
    EXPECT_TRUE(manager->boostOrDragStarted && camera.isBoosted);
    SpeedAfter(*slots.draggers[0]);
    EXPECT_TRUE(manager->boostOrDragStarted && camera.isDragged && !camera.isBoosted);
    // The drag has to run out in this status too, or the car would stay slow after a lost
    // connection.
    GameManager::_gameStatus = GameStatus::MultiplayerInGameReconnecting;
    Step(280);
    EXPECT_FALSE(manager->boostOrDragStarted || camera.isDragged) << "it ends also while the line is lost";
}

TEST_F(PickupsTest, APadWorksAgainThatWentWhileTheCarWasOnIt) {
    slots.changers = {Slot(100)};
    SceneObject& place = *slots.changers.front();
    StartRace();
    Step(20);
    Powerups& changer = *manager->allPowerups.front();
    game->Is_Multiplayer = true; // no cool-down
    const auto standOn = [&](float metres) {
        // Places the car at a distance from the pad for one frame. At 5 m/s it hardly moves, so it
        // is the change of the pad and not the driving that ends the contact.
        body->Teleport(place.transform.Position() + Vector3{0, 0.05f, metres}, {});
        body->SetVelocity({0, 0, 5});
        Step(1);
    };
    camera.transform.SetPosition(place.transform.Position());
    Step(10);
    for (int pass = 1; pass <= 3; ++pass) {
        // Starting from the other phase with a full timer makes the next update switch to the
        // boost, so the three passes begin alike. The car waits 30 m away meanwhile.
        changer.isBoost = false;
        changer.changeTimer = changer.changeTime; // the boost comes
        standOn(-30);
        Step(2);
        // Cleared just before the car touches the pad, so the single report expected next belongs
        // to this contact.
        server.reports.clear();
        standOn(0);
        EXPECT_EQ(server.reports.size(), 1u) << "pass " << pass;
        // The phase changes while the car is still on the pad. If the pad kept the old contact in
        // mind, the next pass would bring no report.
        changer.changeTimer = changer.changeTime; // and goes from under the car
        Step(1);
    }
    EXPECT_TRUE(manager->boostOrDragStarted);
    standOn(60); // else it would take each phase that comes
    Step(280);
    EXPECT_FALSE(manager->boostOrDragStarted) << "each change of the pads lengthens the boost";
}

TEST_F(PickupsTest, BombAndCanister) {
    slots.bombs = {Slot(100)};
    SceneObject& bomb = *slots.bombs.front();
    StartRace();
    Step(20);
    // Takes the tank that the car already has and adds one only if there is none, since two would
    // leave open which one is filled.
    CarNitrous& tank = car->carNitrous ? *car->carNitrous : car->object.Add<CarNitrous>();
    car->carNitrous = &tank;
    tank.nitrousValue = 70;
    SceneObject& place = *Slot(-300);
    // The canister is instantiated directly and not placed by the manager. It adds 20, from 70 to
    // 90.
    LoadBuiltIn<Template>("PowerUps/Nitrous1")->Instantiate(place.transform.Position(), {}, &place);
    SpeedAfter(place);
    EXPECT_EQ(tank.nitrousValue, 90);

    SpeedAfter(bomb);
    EXPECT_GT(car->transform.Position().y, 3);
    EXPECT_TRUE(game->carExploded && camera.startLookAt);
    EXPECT_EQ(game->bodyDamage, 40);
    // After the explosion the entry is null, but it stays in the list.
    EXPECT_FALSE(manager->allPowerups.front()) << "it lies there still";
}

TEST_F(PickupsTest, FloatAboveTheRoadWheneverTheyAreFirstSeen) {
    // The passes add up: 160 measured frames and 40 idle ones make 200, which is 43 frames into
    // the next turn. The bombs thus start at about 0, 43, 86 and 129 of 157 frames, spread over
    // the whole turn.
    for (const int framesBefore : {0, 40, 40, 40}) { // a whole turn takes 157
        Step(framesBefore);
        SceneObject& bomb = *LoadBuiltIn<Template>("PowerUps/Bomb")->Instantiate({}, {});
        auto& powerup = *bomb.Get<Powerups>();
        float lowest = 10, highest = 0;
        // A little more than one turn, so both the lowest and the highest point occur. They lie
        // 0.5 m below and above a middle height of 1.2 m.
        for (int frame = 0; frame < 160; ++frame) {
            Step();
            powerup.UpdateSwitch();
            const float height = powerup.floaterTransform->transform.Position().y;
            lowest = std::min(lowest, height);
            highest = std::max(highest, height);
        }
        EXPECT_NEAR(lowest, 0.7f, 0.02f);
        EXPECT_NEAR(highest, 1.7f, 0.02f);
        World::DestroyNow(&bomb);
    }
}

TEST_F(PickupsTest, TheNitrousCardPullsCanistersForAWhile) {
    StartRace();
    game->Is_Multiplayer = true;
    GameManager::_gameStatus = GameStatus::Race;
    const auto canisterAt = [&](float metres) {
        return Ref(LoadBuiltIn<Template>("PowerUps/Nitrous1")->Instantiate(car->transform.Position() + Vector3{metres, 0, 0}, {}, nullptr));
    };
    const auto gapAfter = [&](const Ref<SceneObject>& canister, int frames) {
        for (int i = 0; i < frames; ++i) {
            // The canisters move in response to this event, so it has to be raised for each frame.
            NitrousPickupHandler::nitrousPickupUpdate.Raise();
            Step();
        }
        return Distance(canister->transform.Position(), car->transform.Position());
    };
    server.raceStartedTime = Time::RealNow();
    const Ref<SceneObject> near = canisterAt(45), far = canisterAt(60);
    EXPECT_NEAR(gapAfter(near, 25), 45, 1) << "without the card";
    data.userSelectedPowerups[4] = 1;
    // In 25 frames the near canister comes 20 m closer, while the one at 60 m stays where it is:
    // the card has a limited reach.
    EXPECT_NEAR(gapAfter(near, 25), 25, 2);
    EXPECT_NEAR(gapAfter(far, 1), 60, 1);
    // The effect is timed from the start of the race. Moving the start back by 41 s ends it
    // without running the frames.
    server.raceStartedTime -= 41;
    // One frame passes before the gap is taken, so that a last movement isn't counted.
    const float gap = gapAfter(near, 1);
    EXPECT_NEAR(gapAfter(near, 25), gap, 0.5f);
}

TEST_F(PickupsTest, ATeleportKeepsTheCarAndItsPace) {
    struct {
        float before, after;
    } const cases[] = {{30, 30}, {5, 30}}; // m/s; who crawls is thrown out
    for (const auto& test : cases) {
        SceneObject& group = World::CreateObject("Teleports");
        SceneObject& entrance = *Slot(100, &group);
        SceneObject& exit = *Slot(400, &group);
        // The exit is turned to the side, so the car has to leave along x. That is why the speed
        // is checked on that axis below.
        exit.transform.SetEuler({0, 90, 0});
        // The car is kept for the second pass, while the entrance, the exit and the gate are new
        // each time.
        if (!car) StartRace();
        SceneObject& carObject = car->object;
        Powerups* gate = PowerupManager::InstantiatePickup(PowerUpType::Teleport, entrance, true);
        ASSERT_TRUE(gate);
        gate->teleportExit = &exit;
        Step(5);
        // Remembered because mass and scale must be the same after the passage as before it.
        const float weight = body->mass;
        body->Teleport(entrance.transform.Position() + Vector3{0, 0.05f, -4}, {});
        body->SetVelocity({0, 0, test.before});
        // Short frames bring the car to the gate, then the loop waits until the passage is over,
        // however many frames it takes.
        Step(70, 0.01f);
        while (game->isTriggeredteleport) Step();
        Step(5);
        EXPECT_LT(Distance(carObject.transform.Position(), exit.transform.Position()), 12);
        EXPECT_NEAR(body->Velocity().x, test.after, 3);
        EXPECT_EQ(carObject.transform.Scale(), Vector3(1, 1, 1));
        Step(75);
        EXPECT_EQ(body->mass, weight);
        EXPECT_LT(carObject.transform.Position().y, 1) << "it has been thrown into the air";
        EXPECT_GT(carObject.transform.Up().y, 0.99f);
        EXPECT_FALSE(gate->isActive);
        World::DestroyNow(&group);
    }
}

TEST_F(PickupsTest, PlacesWhatTheServerNames) {
    game->Is_Multiplayer = true;
    FillSlots();
    PowerUps record;
    // The lists of the record work in two ways: zc and cr name slots, while bo_c has one flag per
    // bomb, so its 0 leaves an empty entry in place of the first bomb.
    record.t = 1;
    record.m = MysteryBoxElements{.i_p = 1, .pType = 2, .k_c = 1, .b_c = 0};
    record.zc = {1};
    record.cr = {0, 1, 7, -3}; // the last two are on no track
    record.bo_c = {0, 1};      // the first has exploded
    manager->EnablePowerupsMultiplayer(record);
    Step();
    // These ten entries are the same in all the lists below. The next four stay the same as well,
    // and from entry 14 on the list depends on whose pickups are shown.
    const std::vector<std::string> pads{"Boost 0", "Boost 1", "Drag 0", "Drag 1", "Changer 0", "Changer 1", "Ramp 0", "Ramp 1", "", "Bomb 1"};
    const auto with = [&](std::vector<std::string> more) {
        more.insert(more.begin(), pads.begin(), pads.end());
        return more;
    };
    const std::vector<std::string> own = with({"", "Box 0", "Charge 0", "", "Teleport 0", "ZC 1", "Charge 0", "Charge 1"});
    EXPECT_EQ(List(), own);

    // Others' pickups while they are watched, and back again.
    PowerupManager::GetOpponentsDynamicPowerUpsData(R"({"3": {"t": 0, "cr": [1, 0], "qp": [0]}})");
    manager->OnStartSpectatingOpponent(3);
    EXPECT_EQ(List(), with({"", "Box 0", "Charge 0", "", "QP 0", "Charge 1", "Charge 0"}));
    // Entry 14 is the QP, so 15 is the first charge in the opponent's "cr", the one on slot 1.
    const Ref<Powerups> firstCharge = manager->allPowerups[15];
    // The index 99 is beyond this list, so the pickup has to be found by its kind and its place 0
    // among the opponent's charges.
    manager->OnOpponentCollectedPowerUp(99, 3, PowerUpType::Charge, 0);
    EXPECT_FALSE(firstCharge->isActive) << "his list is longer than that of who watches him";
    // Neither the index -5 nor the place 12 exists, so nothing may change.
    manager->OnOpponentCollectedPowerUp(-5, 3, PowerUpType::Charge, 12);
    manager->OnStartSpectatingOpponent(4); // of whom nothing is known
    EXPECT_EQ(List(), with({"", "Box 0", "Charge 0", ""}));
    manager->OnStartSpectatingOpponent(3);
    // The collected charge stays away when the opponent is watched again, so what he collects has
    // to be remembered beyond a change of player.
    EXPECT_EQ(List(), with({"", "Box 0", "Charge 0", "", "QP 0", "Charge 0"}));
    // The remaining charge keeps its place 1 from the list [1, 0], although it is the only one
    // left and lies on slot 0.
    EXPECT_EQ(manager->allPowerups.back()->indexInServerList, 1);
    // An index far outside the list. The call just has to return.
    manager->OnPlayerCollectPowerUpMultiplayer(1000);
}

} // namespace
} // namespace zento
