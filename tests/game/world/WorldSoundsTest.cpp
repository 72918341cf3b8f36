/*
 * Checks that world sounds start, stop and are reused at the right moments. Each test adds a sound
 * component to a fresh object, calls its trigger methods directly or changes the game status,
 * steps the world and then counts the sound effects playing anywhere in it. The fixture supplies
 * the audio manager, the user settings and a car collider. Settings and game status are reached
 * through static members, so a test changes them for everything in the world.
 */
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

    // The asset folder has to be set before the audio manager's template is loaded, because its
    // path is relative.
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
    // The status is static and outlives the fixture, so a test that ends in Race would otherwise
    // pass it on to the next one.
    ~WorldSoundsTest() override { GameManager::_gameStatus = GameStatus::None; }

    // Counts the whole world, so a leftover sound from an earlier step also breaks the exact
    // counts expected below.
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
    zone.sound = {SoundType::Birds, SoundType::Construction1};
    const size_t initialPoolSize = audio->audioPool.size();
    constexpr int visitCount = 5;
    for (int visit = 1; visit <= visitCount; ++visit) {
        zone.TriggerEntered(*car);
        zone.TriggerEntered(*car); // entering twice doesn't start a second sound
        Step(20);
        EXPECT_EQ(CountPlayingSounds(), 1);
        // Visits 1 to 4 end with the car leaving, the fifth with the zone destroyed around it. No
        // step follows, so both must silence the sound at once.
        if (visit < visitCount) zone.TriggerLeft(*car);
        else World::DestroyNow(&zoneObject);
        EXPECT_EQ(CountPlayingSounds(), 0);
    }
    // An empty pool may grow to 1 and a pool of 3 must stay at 3; a new effect per visit would
    // turn 0 into 5.
    EXPECT_EQ(audio->audioPool.size(), std::max(initialPoolSize, size_t(1))); // all visits have used the same sound effect
}

TEST_F(WorldSoundsTest, HitPlaysTheSecondarySoundOnlyAboveTheLowestQuality) {
    for (const auto& [graphicsQuality, expectedSounds] : {std::pair{0, 1}, {1, 2}}) {
        data.userSettings->graphicsQuality = graphicsQuality;
        SceneObject& prop = World::CreateObject("Prop");
        auto& hitSound = prop.Add<HitSoundManager>();
        hitSound.primary.sounds = {SoundType::ConeHit};
        hitSound.secondary.sounds = {SoundType::IronHit};
        Step();
        hitSound.TriggerEntered(*car);
        Step(7);
        EXPECT_EQ(CountPlayingSounds(), expectedSounds) << graphicsQuality;
        hitSound.TriggerEntered(*car); // a second hit doesn't start the sounds again while they are playing
        Step(7);
        EXPECT_EQ(CountPlayingSounds(), expectedSounds) << graphicsQuality;
        Step(150);
        EXPECT_EQ(CountPlayingSounds(), 0);

        // A sound that was prepared before the game was paused can still be played afterwards.
        SoundEffect* preparedSound = audio->ambientGrp.PlaySFX(hitSound.primary.nextSound, false);
        // The next hit has to find this idle effect here and start it.
        hitSound.primary.effect = preparedSound;
        audio->ambientGrp.PauseAllSFX();
        audio->ambientGrp.ResumeAllSFX();
        hitSound.TriggerEntered(*car);
        Step(7);
        // Checks this very effect, since a count could be met by the secondary sound.
        EXPECT_TRUE(preparedSound->IsPlaying());

        World::DestroyNow(&prop);
        EXPECT_EQ(CountPlayingSounds(), 0);
    }
}

TEST_F(WorldSoundsTest, TrafficVehicleSoundsStartWithTheRace) {
    SceneObject& vehicle = World::CreateObject("Vehicle");
    vehicle.Add<TrafficVehicleAmbient>().primary.sounds = {SoundType::TrafficVehicleEngine};
    Step(20);
    EXPECT_EQ(CountPlayingSounds(), 0);

    // Set while the vehicle already exists, so it has to notice the start during the following
    // steps.
    GameManager::_gameStatus = GameStatus::Race;
    Step(20);
    EXPECT_EQ(CountPlayingSounds(), 1);

    World::DestroyNow(&vehicle);
    EXPECT_EQ(CountPlayingSounds(), 0);
}

} // namespace
} // namespace zento
