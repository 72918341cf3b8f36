/*
 * Checks how the engine sounds follow the throttle and the speed of a car, and which sounds
 * restart after a change of the audio settings. Three controllers sit on one object and read the
 * same simulated car through the static game instance. The tests change the car's values, let
 * frames pass, and compare each controller's clipsValue and the volume and pitch of the audio
 * source.
 */
#include "engine/audio/Audio.h"
#include "game/vehicle/sound/AccelAudioController.h"
#include "game/vehicle/sound/MetalXAudioController.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class EngineAudioTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    TestCarControl& car = World::CreateObject("Car").Add<TestCarControl>();
    SceneObject& sounds = World::CreateObject("Sounds");
    AudioSource& source = sounds.Add<AudioSource>();
    AccelAudioController& throttleSound = sounds.Add<AccelAudioController>();
    MetalXAudioController& metalSound = sounds.Add<MetalXAudioController>(); // also follows the throttle
    EngineAudioController& speedSound = sounds.Add<EngineAudioController>();

    // The values of the sounds while the car stands.
    static constexpr float minThrottleValue = 0.1f, minMetalValue = 0.3f, minSpeedValue = 0.2f;

    EngineAudioTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        GameManager::instance = &game;
        game.carControl = &car;
        throttleSound.mediumAccelerationAudioSource = &source;
        // With this straight line from (0, 0) to (1, 1), the volume equals clipsValue, which the
        // first test relies on.
        throttleSound.mediumAccelCurve = Curve::Linear(0, 0, 1, 1);
        // One frame brings the controllers to their values for a standing car.
        Step();
    }
};

TEST_F(EngineAudioTest, ThrottleChangesVolumeAndPitchGradually) {
    EXPECT_NEAR(throttleSound.clipsValue, minThrottleValue, 1e-4f);
    EXPECT_NEAR(metalSound.clipsValue, minMetalValue, 1e-4f);

    throttleSound.pitchMultiplier = 2;
    car.accel = 1;
    Step(50); // 1 s

    constexpr float changePerSecond = 0.6f;
    // The value rises from 0.1 to 0.7 in a second. The tolerance covers one frame of change, which
    // is 0.6 * 0.02 = 0.012.
    EXPECT_NEAR(throttleSound.clipsValue, minThrottleValue + changePerSecond, 0.02f);
    EXPECT_NEAR(source.volume, throttleSound.clipsValue, 1e-4f);
    EXPECT_NEAR(source.pitch, throttleSound.clipsValue * 2, 1e-4f);
}

TEST_F(EngineAudioTest, EngineSoundsSlowerWithoutThrottleAtTheSameSpeed) {
    EXPECT_NEAR(speedSound.clipsValue, minSpeedValue, 1e-4f);

    car.accel = 1;
    // Half of the top speed gives 0.5 with throttle. Without it, the value sinks to 0.5 * 0.7 =
    // 0.35.
    car.speed = car.carSetting.LimitForwardSpeed / 2;
    Step(50); // 1 s
    EXPECT_NEAR(speedSound.clipsValue, 0.5f, 0.01f);

    car.accel = 0;
    Step(200); // 4 s
    EXPECT_NEAR(speedSound.clipsValue, 0.5f * 0.7f, 0.01f);

    car.carSetting.LimitForwardSpeed = 0; // must not cause a division by zero
    // A single frame is enough here, unlike for the gradual change above: the value goes from
    // about 0.35 straight to the minimum.
    Step();
    EXPECT_NEAR(speedSound.clipsValue, minSpeedValue, 1e-4f);
}

TEST_F(EngineAudioTest, OnlyLoopingSoundsRestartWhenTheAudioSettingsChange) {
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
