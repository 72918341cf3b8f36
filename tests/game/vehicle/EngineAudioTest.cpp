#include "engine/audio/Audio.h"
#include "game/vehicle/AccelAudioController.h"
#include "game/vehicle/MetalXAudioController.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

using EngineAudioTest = TestWorld;

TEST_F(EngineAudioTest, EngineSoundsFollowSpeedAndThrottle) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameManager::instance = &game;
    TestCarControl& car = World::CreateObject("Car").Add<TestCarControl>();
    game.carControl = &car;
    SceneObject& sounds = World::CreateObject("Sounds");
    AudioSource& source = sounds.Add<AudioSource>();
    AccelAudioController& throttleSound = sounds.Add<AccelAudioController>();
    throttleSound.mediumAccelerationAudioSource = &source;
    throttleSound.mediumAccelCurve = Curve::Linear(0, 0, 1, 1);
    throttleSound.pitchMultiplier = 2;
    MetalXAudioController& metalSound = sounds.Add<MetalXAudioController>(); // also follows the throttle
    EngineAudioController& speedSound = sounds.Add<EngineAudioController>();

    // While the car stands, each sound has its minimum value.
    constexpr float minThrottleValue = 0.1f, minMetalValue = 0.3f, minSpeedValue = 0.2f;
    Step();
    EXPECT_NEAR(throttleSound.clipsValue, minThrottleValue, 1e-4f);
    EXPECT_NEAR(metalSound.clipsValue, minMetalValue, 1e-4f);
    EXPECT_NEAR(speedSound.clipsValue, minSpeedValue, 1e-4f);

    car.accel = 1;
    car.speed = car.carSetting.LimitForwardSpeed / 2;
    Step(50); // 1 s
    EXPECT_NEAR(throttleSound.clipsValue, 0.7f, 0.02f);
    EXPECT_NEAR(source.volume, throttleSound.clipsValue, 1e-4f);
    EXPECT_NEAR(source.pitch, throttleSound.clipsValue * 2, 1e-4f);
    EXPECT_NEAR(speedSound.clipsValue, 0.5f, 0.01f);

    // At the same speed, the engine sounds slower without throttle.
    car.accel = 0;
    Step(200);
    EXPECT_NEAR(speedSound.clipsValue, 0.35f, 0.01f);
    car.carSetting.LimitForwardSpeed = 0; // must not cause a division by zero
    Step();
    EXPECT_NEAR(speedSound.clipsValue, minSpeedValue, 1e-4f);

    // After a change of the audio settings, only looping sounds are started again.
    source.clip = Asset<AudioClip>("sounds/engine/idle.wav");
    for (const bool isLooping : {true, false}) {
        source.loop = isLooping;
        source.Play();
        Audio::configurationChanged.Raise(false);
        EXPECT_EQ(source.IsPlaying(), isLooping);
    }
}

} // namespace
} // namespace zento
