/*
 * Counts the sounds that play in the world while zones, props and vehicles start and stop them.
 * The fixture loads the real audio manager and lets its intro run first. The tests then call the
 * trigger methods directly with a tagged collider instead of driving a car through the physics.
 * Because the counts are exact and cover the whole world, each test has to end its own sounds
 * before it counts again.
 */
#include "engine/object/Template.h"
#include "engine/physics/Collider.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/world/sounds/AmbientSoundManager.h"
#include "game/world/sounds/HitSoundManager.h"
#include "game/world/sounds/TrafficVehicleAmbient.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class WorldSoundsTest : public TestWorld {
public:
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    AudioManager* audio = nullptr;
    Collider* car = nullptr;

    // The order matters: the content folder has to be set before the audio template is loaded from
    // it, and the data manager and its settings are ready before the audio manager runs its first
    // frame.
    WorldSoundsTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        GameDataManager::instance = &data;
        // The settings are new for each test, because one of the tests changes the quality.
        data.userSettings = std::make_shared<UserSettings>();
        data.userSettings->graphicsQuality = 2;
        GameManager::_gameStatus = GameStatus::None;
        audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
        Step();
        audio->PlayOnGameIntroSounds();
        // These are 0.6 s. The exact counts in the tests rely on no intro sound being counted
        // afterwards.
        Step(30);
        car = &World::CreateObject("Car").Add<BoxCollider>();
        car->object.tag = "Player";
    }
    // The status is static and outlives the fixture, so a test that starts a race would otherwise
    // pass it on to the next one.
    ~WorldSoundsTest() override { GameManager::_gameStatus = GameStatus::None; }

    // Creates a prop that makes two sounds when a car hits it.
    HitSoundManager& CreatePropWithSounds() {
        HitSoundManager& hitSound = World::CreateObject("Prop").Add<HitSoundManager>();
        hitSound.primary.sounds = {SoundType::ConeHit};
        hitSound.secondary.sounds = {SoundType::IronHit};
        Step();
        return hitSound;
    }

    // Searches the whole world and not one object, so a sound that was left behind by something
    // destroyed is counted too.
    static int CountPlayingSounds() {
        int count = 0;
        for (const SoundEffect* effect : World::FindComponents<SoundEffect>(true))
            if (effect->IsPlaying()) ++count;
        return count;
    }
};

TEST_F(WorldSoundsTest, AmbientSoundPlaysWhileTheCarIsInsideTheZone) {
    SceneObject& zoneObject = World::CreateObject("Zone");
    auto& zone = zoneObject.Add<AmbientSoundManager>();
    // There are two sounds to choose from, but a visit may only play one of them at a time.
    zone.sound = {SoundType::Birds, SoundType::Construction1};
    // The five visits below may add one effect at most, and only to an empty pool: a size of 0
    // becomes 1, but a size of 3 stays 3.
    const size_t initialPoolSize = audio->audioPool.size();
    const auto enterZone = [&] {
        zone.TriggerEntered(*car);
        zone.TriggerEntered(*car); // entering twice doesn't start a second sound
        Step(20);
        EXPECT_EQ(CountPlayingSounds(), 1);
    };

    // The sound ends when the car leaves the zone.
    for (int visit = 0; visit < 4; ++visit) {
        enterZone();
        // No frame runs before the count, so the sound has to stop within this call.
        zone.TriggerLeft(*car);
        EXPECT_EQ(CountPlayingSounds(), 0);
    }

    // It also ends when the zone is destroyed.
    enterZone();
    World::DestroyNow(&zoneObject);
    EXPECT_EQ(CountPlayingSounds(), 0);

    // All visits have used the same sound effect.
    EXPECT_EQ(audio->audioPool.size(), std::max(initialPoolSize, size_t(1)));
}

TEST_F(WorldSoundsTest, HitPlaysTheSecondarySoundOnlyAboveTheLowestQuality) {
    const struct {
        int graphicsQuality, expectedSounds;
    } cases[] = {
        {.graphicsQuality = 0, .expectedSounds = 1},
        {.graphicsQuality = 1, .expectedSounds = 2},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.graphicsQuality);
        // The quality is set before the prop is created, so the prop sees it from its first frame.
        data.userSettings->graphicsQuality = test.graphicsQuality;
        HitSoundManager& hitSound = CreatePropWithSounds();
        hitSound.TriggerEntered(*car);
        Step(7);
        EXPECT_EQ(CountPlayingSounds(), test.expectedSounds);

        // A second hit doesn't start the sounds again while they are playing.
        hitSound.TriggerEntered(*car);
        Step(7);
        EXPECT_EQ(CountPlayingSounds(), test.expectedSounds);

        Step(150); // 3 s; the sounds have ended
        EXPECT_EQ(CountPlayingSounds(), 0);
        // Each case gets a new prop, so the old one can't add to the next count.
        World::DestroyNow(&hitSound.object);
    }
}

TEST_F(WorldSoundsTest, SoundThatWasPreparedBeforeAPauseCanBePlayedAfterwards) {
    HitSoundManager& hitSound = CreatePropWithSounds();
    // Takes an effect from the group and hands it to the prop before any hit, so that the pause
    // and the resume happen while the effect is waiting to be used.
    SoundEffect* preparedSound = audio->ambientGrp.PlaySFX(hitSound.primary.nextSound, false);
    hitSound.primary.effect = preparedSound;

    audio->ambientGrp.PauseAllSFX();
    audio->ambientGrp.ResumeAllSFX();
    hitSound.TriggerEntered(*car);
    Step(7);
    // Checks this very effect and not the count, because another effect that plays in its place
    // would also be counted.
    EXPECT_TRUE(preparedSound->IsPlaying());

    World::DestroyNow(&hitSound.object);
    // The quality is 2 here, so the hit may also have started the secondary sound. Destroying the
    // prop has to end both.
    EXPECT_EQ(CountPlayingSounds(), 0);
}

TEST_F(WorldSoundsTest, TrafficVehicleSoundsStartWithTheRace) {
    SceneObject& vehicle = World::CreateObject("Vehicle");
    vehicle.Add<TrafficVehicleAmbient>().primary.sounds = {SoundType::TrafficVehicleEngine};
    Step(20);
    EXPECT_EQ(CountPlayingSounds(), 0);

    // The vehicle already exists when the race starts, so it has to notice the change of the
    // status by itself.
    GameManager::_gameStatus = GameStatus::Race;
    Step(20);
    EXPECT_EQ(CountPlayingSounds(), 1);

    World::DestroyNow(&vehicle);
    EXPECT_EQ(CountPlayingSounds(), 0);
}

} // namespace
} // namespace zento
