/*
 * Exercises the effects of a car in a simulated multiplayer race: particles for driving, contacts
 * and drifting, reports to the other players, and the return of finished effects to their pool.
 * The constructor connects the game, the socket and the player data through static pointers, and
 * InitializeEffects then creates the particle controller that most tests inspect. Tests call
 * GamePlayVFX directly and advance time with Step, where 50 frames are one second. Several tests
 * depend on the order of their steps, because effects and settings keep their state from one call
 * to the next.
 */
#include "engine/render/ParticleEffect.h"
#include "game/combat/PowerupManager.h"
#include "game/core/GameDataManager.h"
#include "game/core/SimplePool.h"
#include "game/vehicle/CarMaker.h"
#include "game/world/GamePlayVFX.h"
#include "game/world/ParticlesItemPool.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class CarEffectsTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    TestRaceSocket& socket = World::CreateObject("Socket").Add<TestRaceSocket>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    // The car is declared before its two components, because they are added to it while the
    // members are initialized.
    SceneObject& car = World::CreateObject("Car");
    TestCarControl& control = car.Add<TestCarControl>();
    GamePlayVFX& effects = car.Add<GamePlayVFX>();

    CarEffectsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        // Objects are created anew for each test, so the static pointers must be set here before
        // any effect is used.
        GameManager::instance = &game;
        MySocketManager::instance = &socket;
        GameDataManager::instance = &data;
        game.Is_Multiplayer = true;
        game.carControl = &control;
        data.selectedCarDetails = std::make_shared<CarDetails>();
        GameManager::_gameStatus = GameStatus::Race;
        World::CreateObject("BaseCar", &car);
        // Must stay the last step, so that complaints from the setup don't count in a test.
        complaints.clear();
    }
    ~CarEffectsTest() override { GameManager::_gameStatus = GameStatus::None; }

    // The particle controller is read after this call. The 100 frames last 2 s, which is also long
    // enough for short effects to finish, so tests start theirs afterwards.
    ParticlesController& InitializeEffects() {
        effects.InitializePlayerCar({}, 1, nullptr);
        Step(100); // until the effects that were only created to load them are removed
        return *effects.particleController;
    }
    // Returns a contact between the car and a new object with this tag.
    Contact CreateContact(const char* tag) {
        SceneObject& other = World::CreateObject(tag);
        other.tag = tag;
        // A second contact uses the collider that the first one has added, so the car never gets
        // two from here.
        Collider& carCollider = car.Get<Collider>() ? *car.Get<Collider>() : car.Add<BoxCollider>();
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
    // The list matches the calls above one to one and in the same order. It is checked before any
    // further frame runs, so the effects have to emit as soon as they are called.
    for (const ParticleEffect* effect :
         {particles.vfx_nitrousMinExtras, particles.vfx_nitrousMaxExtras, particles.vfx_Ramp, particles.vfx_DustParticles, particles.vfx_SpeedLines,
          particles.vfx_Recharge, particles.vfx_Repair, particles.vfx_UT, particles.vfx_QP, particles.vfx_Activation, particles.vfx_teleport,
          particles.vfx_Burnout[0], particles.vfx_BrakeSmoke[1], particles.vfxgraph_ObstacleCrash, particles.vfx_ArrowCrash}) {
        // Stops at a missing effect, because the next line dereferences the pointer.
        ASSERT_TRUE(effect);
        EXPECT_TRUE(effect->IsEmitting()) << effect->object.Path();
    }

    // Each track has its own poppers for the start and the finish. Those at the finish only go off after 0.3 seconds.
    for (const char* map : {"CITY", "DESERT"})
        for (const int trackID : {0, 1, 2}) {
            game.map_name = map;
            game.trackID = trackID;
            // All six combinations start within the same frame. Most of them are only covered by
            // the check for complaints at the end, as the timing is checked for the first popper
            // alone.
            effects.StartCelebration({0, 0, 100}, {}, nullptr);
            effects.Celebration({0, 0, 100}, {}, nullptr);
        }
    // These 10 frames are 0.2 s, which is within the delay. The 6 frames further down bring the
    // total to 0.32 s, just past it.
    Step(10);
    EXPECT_FALSE(particles.vfx_Celebrations[0]->IsEmitting());
    Step(6);
    EXPECT_TRUE(particles.vfx_Celebrations[0]->IsEmitting());

    // Speeding up ends the effect for slowing down, and vice versa.
    effects.DraggerVfx();
    effects.BoosterVfx(100, 200, true);
    EXPECT_FALSE(particles.vfx_Dragger->IsEmitting());
    // The booster is running now, so this second call tests the opposite direction.
    effects.DraggerVfx();
    EXPECT_FALSE(particles.vfx_Booster->IsEmitting());
    // Covers the whole test, including the poppers and the pads.
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(CarEffectsTest, LongJumpsAndFastWallContactsShowEffects) {
    ParticlesController& particles = InitializeEffects();
    const Contact road = CreateContact("Road"), wall = CreateContact("Walls");
    // Sets the status and the air time, and lets the car touch the road again. The status stays
    // set after the call.
    const auto showsLanding = [&](GameStatus status, float airTime) {
        GameManager::_gameStatus = status;
        control.prevAirBorneTime = airTime;
        effects.ContactEntered(road);
        return particles.vfx_Landing->IsEmitting();
    };
    EXPECT_FALSE(showsLanding(GameStatus::Race, 0.25f));
    // The jump is long enough, so the missing effect is due to the status alone.
    EXPECT_FALSE(showsLanding(GameStatus::Recovery, 0.6f));
    // This comes after the cases without an effect, since nothing ends the effect in between. It
    // also sets the status back to Race for the wall contacts below.
    EXPECT_TRUE(showsLanding(GameStatus::Race, 0.5f));
    // The longer the car was in the air, the more parts fly off.
    const auto& carPartBursts = particles.vfx_CL_CarParts->settings.emission.bursts;
    ASSERT_EQ(carPartBursts.size(), 1u);
    // The number of parts is 14 to 16 per second of air time, so 0.5 s gives 7 to 8.
    EXPECT_EQ(carPartBursts[0].minimum, 7);
    EXPECT_EQ(carPartBursts[0].maximum, 8);

    // Sparks only appear above 40 km/h.
    control.speed = 39;
    effects.ContactStayed(wall);
    EXPECT_FALSE(particles.vfxfraph_crashInContact->IsEmitting());
    control.speed = 41;
    // The same contact continues, and only the speed has changed from 39 to 41, so the speed alone
    // makes the difference.
    effects.ContactStayed(wall);
    EXPECT_TRUE(particles.vfxfraph_crashInContact->IsEmitting());
    EXPECT_EQ(particles.vfxfraph_crashInContact->transform.Position(), wall.Point());
    // Ends the sparks at once, although the car is still fast enough for them.
    effects.ContactLeft(wall);
    EXPECT_FALSE(particles.vfxfraph_crashInContact->IsEmitting());
}

TEST_F(CarEffectsTest, CarWithFlamesAccessoryHasNoDriftSmoke) {
    data.selectedCarDetails->flames = 1;
    ParticlesController& playerParticles = InitializeEffects();
    // The bot has no accessory and receives the same calls as the player. Without it, a player
    // without smoke could also mean that the calls do nothing.
    SceneObject& bot = World::CreateObject("Bot");
    ParticlesController& botParticles = bot.Add<ParticlesController>();
    botParticles.InstantiateTyreSmoke(&bot, {}, {});
    // On the ramp, the smoke keeps the values of its template, 30 and 1. On the road, the
    // simulation speed is 2.55 times the speed factor, limited to 0.2 to 1: a factor of 0.1 gives
    // 2.55 * 0.2 = 0.51, and 2 gives 2.55. The maximum fits 30 times the factor without a limit,
    // which is 3 and 60.
    const struct {
        FloorType floor;
        float speedFactor;
        int expectedMaximum;
        float expectedSimulationSpeed;
    } cases[] = {{FloorType::Ramp, 1, 30, 1}, {FloorType::Road, 0.1f, 3, 0.51f}, {FloorType::Road, 2, 60, 2.55f}};
    // The ramp has to be the first case. After a case on the road, the smoke would no longer have
    // the values of its template.
    for (const auto& [floor, speedFactor, expectedMaximum, expectedSimulationSpeed] : cases) {
        playerParticles.TyreSmoke(floor, 1, speedFactor, TyreSmokeKind::drift);
        botParticles.TyreSmoke(floor, 1, speedFactor, TyreSmokeKind::drift);
        EXPECT_EQ(botParticles.vfx_TyreSmokeBack[0]->settings.maximum, expectedMaximum);
        EXPECT_NEAR(botParticles.vfx_TyreSmokeBack[0]->settings.simulationSpeed, expectedSimulationSpeed, 1e-4f);
    }
    // Particles need time to appear, so the counts are only compared after 0.4 s.
    Step(20);
    EXPECT_GT(botParticles.vfx_TyreSmokeBack[0]->ParticleCount(), 0);
    EXPECT_EQ(playerParticles.vfx_TyreSmokeBack[0]->ParticleCount(), 0);
}

// The effects that the car has reported to the other players, with their values.
using Reports = std::vector<std::pair<int, int>>;

TEST_F(CarEffectsTest, RoadFlamesAreReportedWhenTheyStartAndEnd) {
    InitializeEffects();
    std::vector<Ref<ParticleEffect>> smoke, flames;
    for (int i = 0; i < 4; ++i) {
        for (auto* list : {&smoke, &flames}) {
            SceneObject& wheel = World::CreateObject("Wheel");
            // Adding the effect to an inactive object leaves time to clear playsWhenActivated
            // before the activation, which would otherwise play it. Only RoadFlame should start
            // these effects.
            wheel.SetActive(false);
            list->push_back(&wheel.Add<ParticleEffect>());
            list->back()->playsWhenActivated = false;
            wheel.SetActive(true);
        }
    }
    // Calls RoadFlame in every frame, as the end of the flames is also detected there.
    const auto driveWithFlames = [&](float intensity, int frames) {
        for (int i = 0; i < frames; ++i) {
            effects.RoadFlame(smoke, flames, intensity);
            Step();
        }
    };
    constexpr int roadFlames = 1, on = 1, off = 0;

    driveWithFlames(1, 10);
    driveWithFlames(0, 20); // the flames burn a little longer than the drift
    // The list is compared as a whole, so a repeated report in any of the 30 frames would fail
    // here.
    EXPECT_EQ(socket.reports, (Reports{{roadFlames, on}}));
    EXPECT_TRUE(smoke[3]->IsEmitting());
    // Together with the 20 frames above, this makes 2.4 s without drift, by which time the flames
    // must be out.
    driveWithFlames(0, 100);
    EXPECT_EQ(socket.reports, (Reports{{roadFlames, on}, {roadFlames, off}}));
    EXPECT_FALSE(smoke[3]->IsPlaying());
}

TEST_F(CarEffectsTest, InvisibleCarIsVisibleForFiveSecondsAfterAPickup) {
    control.carMaker = std::make_shared<CarMaker>();
    InitializeEffects();
    const auto driveNormally = [&](float seconds) {
        // Converts seconds to frames of 0.02 s, so 3 s are 150 calls.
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

    // The details are changed after the initialization, so they must be read again with each
    // pickup.
    data.selectedCarDetails->invisibility = 1;
    driveNormally(1);
    collectPickup();
    driveNormally(3);
    collectPickup(); // the five seconds start again
    // The first pickup is 7 s ago and the second one 4 s. The car is still visible, so the time
    // counts from the latest pickup.
    driveNormally(4);
    EXPECT_EQ(socket.reports, (Reports{{visibility, visible}, {visibility, visible}}));
    // Now the last pickup is 6 s ago, and the end of the five seconds is reported once, not in
    // each frame.
    driveNormally(2);
    EXPECT_EQ(socket.reports, (Reports{{visibility, visible}, {visibility, visible}, {visibility, invisible}}));
}

TEST_F(CarEffectsTest, PooledEffectReturnsToItsPoolWhenItHasFinished) {
    SceneObject& object = World::CreateObject("Explosion");
    ParticleEffect& effect = object.Add<ParticleEffect>();
    // A looping effect would not finish. This one ends after at most 0.1 s of emission plus 0.1 s
    // of particle lifetime.
    effect.settings.loops = false;
    effect.settings.duration = 0.1f;
    effect.settings.lifetime = 0.1f;
    ParticlesItemPool& item = object.Add<ParticlesItemPool>();
    auto& pool = SimplePoolHelper::GetPool<ParticlesItemPool>("TestExplosions");

    item.PlayParticle(""); // this plays the effect without a pool
    Step(20);
    EXPECT_EQ(pool.IdleCount(), 0);

    item.PlayParticle("TestExplosions");
    // After 0.04 s, the effect is still running, so the item must not be idle yet.
    Step(2);
    EXPECT_EQ(pool.IdleCount(), 0);
    Step(20);
    EXPECT_EQ(pool.IdleCount(), 1);
    // Makes sure that the idle item is the one that was played, not just that the count is right.
    EXPECT_EQ(pool.Pop(), &item);
}

} // namespace
} // namespace zento
