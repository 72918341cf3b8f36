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
    SceneObject& car = World::CreateObject("Car");
    TestCarControl& control = car.Add<TestCarControl>();
    GamePlayVFX& effects = car.Add<GamePlayVFX>();

    CarEffectsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        GameManager::instance = &game;
        MySocketManager::instance = &socket;
        GameDataManager::instance = &data;
        game.Is_Multiplayer = true;
        game.carControl = &control;
        data.selectedCarDetails = std::make_shared<CarDetails>();
        GameManager::_gameStatus = GameStatus::Race;
        World::CreateObject("BaseCar", &car);
        complaints.clear();
    }
    ~CarEffectsTest() override { GameManager::_gameStatus = GameStatus::None; }

    ParticlesController& Start() {
        effects.InitializePlayerCar({}, 1, nullptr);
        Step(100); // what was made out of sight is gone
        return *effects.particleController;
    }
    Contact Touch(const char* tag) {
        SceneObject& other = World::CreateObject(tag);
        other.tag = tag;
        return {car.Get<Collider>() ? *car.Get<Collider>() : car.Add<BoxCollider>(), other.Add<BoxCollider>(), {{{1, 2, 3}, {0, 1, 0}}}};
    }
};

TEST_F(CarEffectsTest, EveryEffectHasItsTemplate) {
    PowerupManager::instance = &World::CreateObject("Powerups").Add<PowerupManager>();
    ParticlesController& particles = Start();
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
    effects.ContactEntered(Touch("Walls"));
    effects.ContactEntered(Touch("Arrows"));
    for (const ParticleEffect* effect :
         {particles.vfx_nitrousMinExtras, particles.vfx_nitrousMaxExtras, particles.vfx_Ramp, particles.vfx_DustParticles, particles.vfx_SpeedLines,
          particles.vfx_Recharge, particles.vfx_Repair, particles.vfx_UT, particles.vfx_QP, particles.vfx_Activation, particles.vfx_teleport,
          particles.vfx_Burnout[0], particles.vfx_BrakeSmoke[1], particles.vfxgraph_ObstacleCrash, particles.vfx_ArrowCrash}) {
        ASSERT_TRUE(effect);
        EXPECT_TRUE(effect->IsEmitting()) << effect->object.Path();
    }
    for (const char* map : {"CITY", "DESERT"})
        for (game.trackID = 0; game.trackID < 3; ++game.trackID) {
            game.map_name = map;
            effects.StartCelebration({0, 0, 100}, {}, nullptr);
            effects.Celebration({0, 0, 100}, {}, nullptr);
        }
    Step(10);
    EXPECT_FALSE(particles.vfx_Celebrations[0]->IsEmitting());
    Step(6);
    EXPECT_TRUE(particles.vfx_Celebrations[0]->IsEmitting());

    // A boost ends the drag, and the other way round.
    effects.DraggerVfx();
    effects.BoosterVfx(100, 200, true);
    EXPECT_FALSE(particles.vfx_Dragger->IsEmitting());
    effects.DraggerVfx();
    EXPECT_FALSE(particles.vfx_Booster->IsEmitting());
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(CarEffectsTest, ContactsShowByWhatWasTouchedAndHow) {
    ParticlesController& particles = Start();
    const Contact road = Touch("Road"), wall = Touch("Walls");
    const auto lands = [&](GameStatus status, float jump) {
        GameManager::_gameStatus = status;
        control.prevAirBorneTime = jump; // its timer ends with the sound of the landing
        effects.ContactEntered(road);
        return particles.vfx_Landing->IsEmitting();
    };
    EXPECT_FALSE(lands(GameStatus::Race, 0.25f));
    EXPECT_FALSE(lands(GameStatus::Recovery, 0.6f));
    EXPECT_TRUE(lands(GameStatus::Race, 0.5f));
    ASSERT_EQ(particles.vfx_CL_CarParts->settings.emission.bursts.size(), 1u);
    EXPECT_EQ(particles.vfx_CL_CarParts->settings.emission.bursts[0].minimum, 7);
    EXPECT_EQ(particles.vfx_CL_CarParts->settings.emission.bursts[0].maximum, 8);

    control.speed = 39;
    effects.ContactStayed(wall);
    EXPECT_FALSE(particles.vfxfraph_crashInContact->IsEmitting());
    control.speed = 41;
    effects.ContactStayed(wall);
    EXPECT_TRUE(particles.vfxfraph_crashInContact->IsEmitting());
    EXPECT_EQ(particles.vfxfraph_crashInContact->transform.Position(), wall.Point());
    effects.ContactLeft(wall);
    EXPECT_FALSE(particles.vfxfraph_crashInContact->IsEmitting());
}

TEST_F(CarEffectsTest, FlamesReplaceTheSmokeOfTheirOwnCarOnly) {
    data.selectedCarDetails->flames = 1;
    ParticlesController& own = Start();
    SceneObject& bot = World::CreateObject("Bot");
    ParticlesController& other = bot.Add<ParticlesController>();
    other.InstantiateTyreSmoke(&bot, {}, {});
    const struct {
        FloorType floor;
        float factor;
        int most;
        float speed;
    } cases[] = {{FloorType::Ramp, 1, 30, 1}, {FloorType::Road, 0.1f, 3, 0.51f}, {FloorType::Road, 2, 60, 2.55f}};
    for (const auto& test : cases) {
        own.TyreSmoke(test.floor, 1, test.factor, TyreSmokeKind::drift);
        other.TyreSmoke(test.floor, 1, test.factor, TyreSmokeKind::drift);
        EXPECT_EQ(other.vfx_TyreSmokeBack[0]->settings.maximum, test.most);
        EXPECT_NEAR(other.vfx_TyreSmokeBack[0]->settings.simulationSpeed, test.speed, 1e-4f);
    }
    Step(20);
    EXPECT_GT(other.vfx_TyreSmokeBack[0]->ParticleCount(), 0);
    EXPECT_EQ(own.vfx_TyreSmokeBack[0]->ParticleCount(), 0);
}

TEST_F(CarEffectsTest, RoadFlamesAreReportedOnceAChange) {
    Start();
    std::vector<Ref<ParticleEffect>> smoke, flames;
    for (int i = 0; i < 4; ++i) {
        for (auto* list : {&smoke, &flames}) {
            SceneObject& wheel = World::CreateObject("Wheel");
            wheel.SetActive(false);
            list->push_back(&wheel.Add<ParticleEffect>());
            list->back()->playsWhenActivated = false;
            wheel.SetActive(true);
        }
    }
    const auto drive = [&](float intensity, int frames) {
        for (int i = 0; i < frames; ++i) {
            effects.RoadFlame(smoke, flames, intensity);
            Step();
        }
    };
    using Reports = std::vector<std::pair<int, int>>;
    drive(1, 10);
    drive(0, 20); // 0.4 s: they burn on
    EXPECT_EQ(socket.reports, (Reports{{1, 1}}));
    EXPECT_TRUE(smoke[3]->IsEmitting());
    drive(0, 100);
    EXPECT_EQ(socket.reports, (Reports{{1, 1}, {1, 0}}));
    EXPECT_FALSE(smoke[3]->IsPlaying());
}

TEST_F(CarEffectsTest, AGhostCarShowsForAWhileAfterAPickup) {
    control.carMaker = std::make_shared<CarMaker>();
    Start();
    const auto drive = [&](float seconds) {
        for (int i = 0; i < int(seconds / 0.02f); ++i) {
            effects.ToggleSpecialEffects(false, false);
            Step();
        }
    };
    effects.ToggleSpecialEffects(true, true);
    EXPECT_TRUE(socket.reports.empty()); // an ordinary car
    data.selectedCarDetails->invisibility = 1;
    using Reports = std::vector<std::pair<int, int>>;
    drive(1);
    effects.ToggleSpecialEffects(true, true);
    drive(3);
    effects.ToggleSpecialEffects(true, true); // the time begins anew
    drive(4);
    EXPECT_EQ(socket.reports, (Reports{{0, 1}, {0, 1}}));
    drive(2);
    EXPECT_EQ(socket.reports, (Reports{{0, 1}, {0, 1}, {0, 0}}));
}

TEST_F(CarEffectsTest, PooledEffectsGoBackWhenTheyHavePlayed) {
    SceneObject& object = World::CreateObject("Explosion");
    ParticleEffect& effect = object.Add<ParticleEffect>();
    effect.settings.loops = false;
    effect.settings.duration = 0.1f;
    effect.settings.lifetime = 0.1f;
    ParticlesItemPool& item = object.Add<ParticlesItemPool>();
    auto& pool = SimplePoolHelper::GetPool<ParticlesItemPool>("TestExplosions");
    item.PlayParticle("");
    Step(20);
    EXPECT_EQ(pool.IdleCount(), 0);
    item.PlayParticle("TestExplosions");
    Step(2);
    EXPECT_EQ(pool.IdleCount(), 0);
    Step(20);
    EXPECT_EQ(pool.IdleCount(), 1);
    EXPECT_EQ(pool.Pop(), &item);
}

} // namespace
} // namespace zento
