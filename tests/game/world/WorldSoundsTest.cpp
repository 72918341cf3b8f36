#include "engine/object/Template.h"
#include "engine/physics/Collider.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/world/AmbientSoundManager.h"
#include "game/world/HitSoundManager.h"
#include "game/world/TrafficVehicleAmbient.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class WorldSoundsTest : public TestWorld {
public:
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    AudioManager* audio = nullptr;
    Collider* car = nullptr;

    WorldSoundsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        GameDataManager::instance = &data;
        data.userSettings = std::make_shared<UserSettings>();
        data.userSettings->graphicsQuality = 2;
        GameManager::_gameStatus = GameStatus::None;
        audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
        Step();
        audio->PlayOnGameIntroSounds();
        Step(30);
        car = &World::CreateObject("Car").Add<BoxCollider>();
        car->object.tag = "Player";
    }
    ~WorldSoundsTest() override { GameManager::_gameStatus = GameStatus::None; }

    static int Playing() {
        int count = 0;
        for (const SoundEffect* effect : World::FindComponents<SoundEffect>(true)) count += effect->IsPlaying();
        return count;
    }
};

TEST_F(WorldSoundsTest, ZonesAreHeardWhileTheCarIsInside) {
    SceneObject& place = World::CreateObject("Zone");
    auto& zone = place.Add<AmbientSoundManager>();
    zone.sound = {SoundType::Birds, SoundType::Construction1};
    const size_t idle = audio->audioPool.size();
    for (int visit = 0; visit < 5; ++visit) {
        zone.TriggerEntered(*car);
        zone.TriggerEntered(*car);
        Step(20);
        EXPECT_EQ(Playing(), 1);
        if (visit < 4) zone.TriggerLeft(*car);
        else World::DestroyNow(&place);
        EXPECT_EQ(Playing(), 0);
    }
    EXPECT_EQ(audio->audioPool.size(), std::max(idle, size_t(1)));
}

TEST_F(WorldSoundsTest, HitsSoundByQualityAndAfterAPause) {
    for (const auto& [quality, sounds] : {std::pair{0, 1}, {1, 2}}) {
        data.userSettings->graphicsQuality = quality;
        SceneObject& thing = World::CreateObject("Thing");
        auto& hit = thing.Add<HitSoundManager>();
        hit.primary.sounds = {SoundType::ConeHit};
        hit.secondary.sounds = {SoundType::IronHit};
        Step();
        hit.TriggerEntered(*car);
        Step(7);
        EXPECT_EQ(Playing(), sounds) << quality;
        hit.TriggerEntered(*car); // still sounding: not again
        Step(7);
        EXPECT_EQ(Playing(), sounds) << quality;
        Step(150);
        EXPECT_EQ(Playing(), 0);

        SoundEffect* prepared = hit.primary.effect = audio->ambientGrp.PlaySFX(hit.primary.nextSound, false);
        audio->ambientGrp.PauseAllSFX();
        audio->ambientGrp.ResumeAllSFX();
        hit.TriggerEntered(*car);
        Step(7);
        EXPECT_TRUE(prepared->IsPlaying());
        World::DestroyNow(&thing);
        EXPECT_EQ(Playing(), 0);
    }
}

TEST_F(WorldSoundsTest, TrafficIsHeardFromTheStartOn) {
    SceneObject& vehicle = World::CreateObject("Vehicle");
    vehicle.Add<TrafficVehicleAmbient>().primary.sounds = {SoundType::TrafficVehicleEngine};
    Step(20);
    EXPECT_EQ(Playing(), 0);
    GameManager::_gameStatus = GameStatus::Race;
    Step(20);
    EXPECT_EQ(Playing(), 1);
    World::DestroyNow(&vehicle);
    EXPECT_EQ(Playing(), 0);
}

} // namespace
} // namespace zento
