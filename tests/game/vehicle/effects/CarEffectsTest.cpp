/*
 * Checks which particle effects a car shows while it drives, jumps, drifts, touches things and
 * collects pickups, and what it reports to the other players. The fixture builds a small race from
 * a game, a socket, player data and a car, and publishes the first three through static instance
 * pointers. Most tests call InitializeEffects first, then call GamePlayVFX as the game would, and
 * read the state of the effects from its ParticlesController. Time only passes in Step, at 0.02 s
 * per frame, so checks without a Step in between test what a call does at once.
 */
#include "engine/render/ParticleEffect.h"
#include "game/combat/ParticlesItemPool.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/GameDataManager.h"
#include "game/core/SimplePool.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/effects/GamePlayVFX.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class CarEffectsTest : public TestWorld {
public:
    // The order of these members matters: the car must exist before its components are added to
    // it, and the components are added from top to bottom.
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    TestRaceSocket& socket = World::CreateObject("Socket").Add<TestRaceSocket>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    SceneObject& car = World::CreateObject("Car");
    TestCarControl& control = car.Add<TestCarControl>();
    GamePlayVFX& effects = car.Add<GamePlayVFX>();

    CarEffectsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        // The instance pointers are static. They are set again for each test, because the objects
        // of this fixture are new each time.
        GameManager::instance = &game;
        MySocketManager::instance = &socket;
        GameDataManager::instance = &data;
        game.Is_Multiplayer = true;
        game.carControl = &control;
        data.selectedCarDetails = std::make_shared<CarDetails>();
        GameManager::_gameStatus = GameStatus::Race;
        World::CreateObject("BaseCar", &car);
        // Drops whatever was collected during the setup, so that a test which expects an empty
        // list only sees complaints from its own steps.
        complaints.clear();
    }
    // The status is static too and would otherwise still be Race in the next test.
    ~CarEffectsTest() override { GameManager::_gameStatus = GameStatus::None; }

    // Call this before using the particle controller. Its 100 frames are 2 s of game time, so
    // timers that a test starts should begin after it.
    ParticlesController& InitializeEffects() {
        effects.InitializePlayerCar({}, 1, nullptr);
        Step(100); // until the effects that were only created to load them are removed
        return *effects.particleController;
    }
    // Returns a contact between the car and a new object with this tag.
    Contact CreateContact(const char* tag) {
        SceneObject& other = World::CreateObject(tag);
        other.tag = tag;
        // The car gets one collider with the first contact, and later contacts use it again. Each
        // contact has its own object on the other side.
        Collider& carCollider = car.Get<Collider>() ? *car.Get<Collider>() : car.Add<BoxCollider>();
        // All contacts share this point and an upward normal, whatever the tag is. The test of the
        // sparks relies on the point.
        const ContactPoint point{.point = {1, 2, 3}, .normal = {0, 1, 0}};
        return {carCollider, other.Add<BoxCollider>(), {point}};
    }
};

TEST_F(CarEffectsTest, AllEffectsHaveTemplatesAndCanBeShown) {
    PowerupManager::instance = &World::CreateObject("Powerups").Add<PowerupManager>();
    ParticlesController& particles = InitializeEffects();
    effects.NitrousMinVfx(100, true);
    effects.NitrousMaxVfx(100, true);
    effects.AirborneVfx(100, 200, true);
    effects.DustParticle(FloorType::Sand, 0.9f);
    effects.SpeedLines(100);
    effects.RechargeVfx(Colour::White());
    effects.RepairVfx(Material::Make());
    effects.UT();
    effects.QP();
    effects.ActivationCode();
    effects.OpponentTeleportVfx();
    effects.BurnOutSmoke(FloorType::Road, true);
    effects.BrakeSmoke(FloorType::Road, true);
    effects.ContactEntered(CreateContact("Walls"));
    effects.ContactEntered(CreateContact("Arrows"));

    // The entries are in the same order as the calls above, one for each call. A new effect needs
    // both a call and an entry, or its absence goes unnoticed.
    const ParticleEffect* const shownEffects[] = {
        particles.vfx_nitrousMinExtras,
        particles.vfx_nitrousMaxExtras,
        particles.vfx_Ramp,
        particles.vfx_DustParticles,
        particles.vfx_SpeedLines,
        particles.vfx_Recharge,
        particles.vfx_Repair,
        particles.vfx_UT,
        particles.vfx_QP,
        particles.vfx_Activation,
        particles.vfx_teleport,
        particles.vfx_Burnout[0],
        particles.vfx_BrakeSmoke[1],
        particles.vfxgraph_ObstacleCrash,
        particles.vfx_ArrowCrash,
    };
    // No frame has run since the calls, so the effects must emit immediately. A null entry ends
    // the test before it is dereferenced, while an effect that doesn't emit is reported with its
    // path and the loop goes on.
    for (const ParticleEffect* effect : shownEffects) {
        ASSERT_TRUE(effect);
        EXPECT_TRUE(effect->IsEmitting()) << effect->object.Path();
    }
    // Catches complaints that were collected on the way, even if all effects in the list emit.
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

// Each track of the desert has its own poppers for the start and the finish. All tracks of the city have the same ones.
TEST_F(CarEffectsTest, PoppersAtTheFinishGoOffAfterADelay) {
    const ParticlesController& particles = InitializeEffects();
    // Goes through all six combinations of map and track without a frame in between, so their
    // delays run together. Only the first popper is checked for its timing; for the others, the
    // test relies on the list of complaints.
    for (const char* map : {"CITY", "DESERT"})
        for (const int trackID : {0, 1, 2}) {
            game.map_name = map;
            game.trackID = trackID;
            effects.StartCelebration({0, 0, 100}, {}, nullptr);
            effects.Celebration({0, 0, 100}, {}, nullptr);
        }

    // The delay is 0.3 s.
    Step(10); // 0.2 s
    EXPECT_FALSE(particles.vfx_Celebrations[0]->IsEmitting());
    // The checks lie 0.1 s before and 0.02 s after the end of the delay, so six frames are the
    // fewest that get past it.
    Step(6); // 0.32 s
    EXPECT_TRUE(particles.vfx_Celebrations[0]->IsEmitting());
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(CarEffectsTest, EffectsOfBoostAndDragPadsReplaceEachOther) {
    PowerupManager::instance = &World::CreateObject("Powerups").Add<PowerupManager>();
    const ParticlesController& particles = InitializeEffects();
    // The effects are started in the order drag, boost, drag, so that each kind has to end the
    // other one. No frame runs in between: the call itself must stop the other effect.
    effects.DraggerVfx();
    effects.BoosterVfx(100, 200, true);
    EXPECT_FALSE(particles.vfx_Dragger->IsEmitting());
    effects.DraggerVfx();
    EXPECT_FALSE(particles.vfx_Booster->IsEmitting());
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(CarEffectsTest, LandingAfterALongJumpShowsAnEffect) {
    const ParticlesController& particles = InitializeEffects();
    const Contact road = CreateContact("Road");
    // Simulates a landing on the same road contact with another status and air time. Nothing here
    // stops the effect between the calls, so the case that shows it has to come last.
    const auto showsLanding = [&](GameStatus status, float airTime) {
        GameManager::_gameStatus = status;
        control.prevAirBorneTime = airTime;
        effects.ContactEntered(road);
        return particles.vfx_Landing->IsEmitting();
    };
    constexpr float shortJump = 0.25f, longJump = 0.5f; // s
    EXPECT_FALSE(showsLanding(GameStatus::Race, shortJump));
    // The air time of 0.6 s would be long enough, so only the status can prevent the effect here.
    EXPECT_FALSE(showsLanding(GameStatus::Recovery, longJump + 0.1f));
    EXPECT_TRUE(showsLanding(GameStatus::Race, longJump));

    // The longer the car was in the air, the more parts fly off: 14 to 16 after a second.
    const auto& carPartBursts = particles.vfx_CL_CarParts->settings.emission.bursts;
    // Ends the test if there isn't exactly one burst, because the next lines access it by index.
    ASSERT_EQ(carPartBursts.size(), 1u);
    // For 0.5 s in the air, the limits are 14 * 0.5 = 7 and 16 * 0.5 = 8. The exact comparison
    // works because 0.5 has an exact binary representation.
    EXPECT_EQ(carPartBursts[0].minimum, 14 * longJump);
    EXPECT_EQ(carPartBursts[0].maximum, 16 * longJump);
}

TEST_F(CarEffectsTest, FastContactWithAWallShowsSparks) {
    const ParticlesController& particles = InitializeEffects();
    const Contact wall = CreateContact("Walls");

    // Sparks only appear from 40 km/h on.
    control.speed = 39;
    effects.ContactStayed(wall);
    EXPECT_FALSE(particles.vfxfraph_crashInContact->IsEmitting());
    control.speed = 41;
    effects.ContactStayed(wall);
    EXPECT_TRUE(particles.vfxfraph_crashInContact->IsEmitting());
    // The effect has moved to the contact point, which is (1, 2, 3) in CreateContact.
    EXPECT_EQ(particles.vfxfraph_crashInContact->transform.Position(), wall.Point());
    // The speed is still 41 here, so it is the end of the contact that stops the sparks.
    effects.ContactLeft(wall);
    EXPECT_FALSE(particles.vfxfraph_crashInContact->IsEmitting());
}

TEST_F(CarEffectsTest, CarWithFlamesAccessoryHasNoDriftSmoke) {
    // The accessory is set before InitializeEffects, so the car has it from the start.
    data.selectedCarDetails->flames = 1;
    ParticlesController& playerParticles = InitializeEffects();
    // The bot is the counterpart without the accessory. It gets the same calls as the player,
    // which proves that they do produce smoke. It has no GamePlayVFX, so its smoke is created
    // directly.
    SceneObject& bot = World::CreateObject("Bot");
    ParticlesController& botParticles = bot.Add<ParticlesController>();
    botParticles.InstantiateTyreSmoke(&bot, {}, {});
    const struct {
        FloorType floor;
        float speedFactor; // speed / top speed
        // The expected values fit 30 times the speed factor without the limit that applies to the
        // simulation speed: 30 * 0.1 = 3 and 30 * 2 = 60.
        int expectedMaximum;
        float expectedSimulationSpeed;
    } cases[] = {
        // On a ramp, the smoke doesn't change. These are the values of its template.
        {.floor = FloorType::Ramp, .speedFactor = 1, .expectedMaximum = 30, .expectedSimulationSpeed = 1},
        // The simulation speed is 2.55 * speedFactor, but the factor is limited to 0.2 to 1.
        {.floor = FloorType::Road, .speedFactor = 0.1f, .expectedMaximum = 3, .expectedSimulationSpeed = 2.55f * 0.2f},
        {.floor = FloorType::Road, .speedFactor = 2, .expectedMaximum = 60, .expectedSimulationSpeed = 2.55f},
    };
    // The order of the cases matters, because the settings stay as the previous case left them.
    // The ramp must come first, while the smoke still has the values of its template.
    for (const auto& test : cases) {
        playerParticles.TyreSmoke(test.floor, 1, test.speedFactor, TyreSmokeKind::drift);
        botParticles.TyreSmoke(test.floor, 1, test.speedFactor, TyreSmokeKind::drift);
        const ParticleSettings& smoke = botParticles.vfx_TyreSmokeBack[0]->settings;
        EXPECT_EQ(smoke.maximum, test.expectedMaximum) << test.speedFactor;
        EXPECT_NEAR(smoke.simulationSpeed, test.expectedSimulationSpeed, 1e-4f) << test.speedFactor;
    }
    // The last case is still in effect during these 0.4 s, so the bot has time to emit smoke at
    // full simulation speed.
    Step(20);
    EXPECT_GT(botParticles.vfx_TyreSmokeBack[0]->ParticleCount(), 0);
    EXPECT_EQ(playerParticles.vfx_TyreSmokeBack[0]->ParticleCount(), 0);
}

// The effects that the car has reported to the other players, with their values.
using Reports = std::vector<std::pair<int, int>>;

// Creates an effect for each wheel. It doesn't play yet.
static std::vector<Ref<ParticleEffect>> CreateWheelEffects() {
    std::vector<Ref<ParticleEffect>> wheelEffects;
    for (int wheel = 0; wheel < 4; ++wheel) {
        SceneObject& object = World::CreateObject("Wheel");
        // The object is inactive while the effect is added, so playsWhenActivated is already false
        // when the object becomes active. Otherwise the effect could start by itself, and the
        // checks of the smoke would prove nothing.
        object.SetActive(false);
        ParticleEffect& effect = object.Add<ParticleEffect>();
        effect.playsWhenActivated = false;
        object.SetActive(true);
        wheelEffects.emplace_back(&effect);
    }
    return wheelEffects;
}

TEST_F(CarEffectsTest, RoadFlamesAreReportedWhenTheyStartAndEnd) {
    InitializeEffects();
    const std::vector<Ref<ParticleEffect>> smoke = CreateWheelEffects();
    const std::vector<Ref<ParticleEffect>> flames = CreateWheelEffects();
    const auto drive = [&](float driftIntensity, int frames) {
        // RoadFlame is called once per frame, also with an intensity of 0, since it needs further
        // calls to notice that the drift is over.
        for (int frame = 0; frame < frames; ++frame) {
            effects.RoadFlame(smoke, flames, driftIntensity);
            Step();
        }
    };
    constexpr int roadFlames = 1, on = 1, off = 0;

    // The flames burn a little longer than the drift.
    drive(1, 10);
    drive(0, 20);
    // There were 30 calls by now, but only one report: a report is sent for a change, not for each
    // frame. The smoke is still on 0.4 s after the drift.
    EXPECT_EQ(socket.reports, (Reports{{roadFlames, on}}));
    EXPECT_TRUE(smoke[3]->IsEmitting());

    // After these 2 s, the flames must have ended. The exact duration isn't checked, only that it
    // lies between 0.4 s and 2.4 s.
    drive(0, 100);
    EXPECT_EQ(socket.reports, (Reports{{roadFlames, on}, {roadFlames, off}}));
    EXPECT_FALSE(smoke[3]->IsPlaying());
}

TEST_F(CarEffectsTest, InvisibleCarIsVisibleForFiveSecondsAfterAPickup) {
    control.carMaker = std::make_shared<CarMaker>();
    InitializeEffects();
    const auto driveNormally = [&](float seconds) {
        // A frame lasts 0.02 s, so 4 s are 200 calls.
        for (int i = 0; i < int(seconds / 0.02f); ++i) {
            effects.ToggleSpecialEffects(false, false);
            Step();
        }
    };
    const auto collectPickup = [&] { effects.ToggleSpecialEffects(true, true); };
    constexpr int visibility = 0, visible = 1, invisible = 0;

    // Nothing happens to a car without the invisibility accessory.
    collectPickup();
    EXPECT_TRUE(socket.reports.empty());

    // The car becomes visible when it collects a pickup.
    data.selectedCarDetails->invisibility = 1;
    driveNormally(1);
    collectPickup();
    driveNormally(3);
    collectPickup(); // the five seconds start again
    // Now 4 s have passed since the second pickup but 7 s since the first. Without the restart,
    // the car would already have been reported as invisible. The second pickup is reported even
    // though the car was still visible.
    driveNormally(4);
    EXPECT_EQ(socket.reports, (Reports{{visibility, visible}, {visibility, visible}}));

    // Six seconds after the last pickup, it is invisible again.
    driveNormally(2);
    EXPECT_EQ(socket.reports, (Reports{{visibility, visible}, {visibility, visible}, {visibility, invisible}}));
}

TEST_F(CarEffectsTest, PooledEffectReturnsToItsPoolWhenItHasFinished) {
    SceneObject& object = World::CreateObject("Explosion");
    ParticleEffect& effect = object.Add<ParticleEffect>();
    effect.settings.loops = false;
    effect.settings.duration = 0.1f;
    effect.settings.lifetime = 0.1f;
    ParticlesItemPool& item = object.Add<ParticlesItemPool>();
    // PlayParticle must be given the same name, as it decides which pool the item returns to.
    auto& pool = SimplePoolHelper::GetPool<ParticlesItemPool>("TestExplosions");

    // An effect that is played without a pool doesn't become idle in the pool.
    item.PlayParticle("");
    Step(20); // 0.4 s; the effect has finished
    EXPECT_EQ(pool.IdleCount(), 0);

    // The effect takes up to 0.2 s.
    item.PlayParticle("TestExplosions");
    Step(2); // 0.04 s
    EXPECT_EQ(pool.IdleCount(), 0);
    Step(20); // 0.44 s
    EXPECT_EQ(pool.IdleCount(), 1);
    // The count doesn't tell which item is idle, so this checks that it is the one that was
    // played.
    EXPECT_EQ(pool.Pop(), &item);
}

} // namespace
} // namespace zento
