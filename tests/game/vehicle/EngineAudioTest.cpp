#include "engine/audio/Audio.h"
#include "game/vehicle/AccelAudioController.h"
#include "game/vehicle/MetalXAudioController.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

TEST_F(TestWorld, EngineSoundsFollowSpeedAndThrottle) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameManager::instance = &game;
    TestCarControl& car = World::CreateObject("Car").Add<TestCarControl>();
    game.carControl = &car;
    SceneObject& sounds = World::CreateObject("Sounds");
    AudioSource& source = sounds.Add<AudioSource>();
    AccelAudioController& throttle = sounds.Add<AccelAudioController>();
    throttle.mediumAccelerationAudioSource = &source;
    throttle.mediumAccelCurve = Curve::Linear(0, 0, 1, 1);
    throttle.pitchMultiplier = 2;
    MetalXAudioController& metal = sounds.Add<MetalXAudioController>();
    EngineAudioController& engine = sounds.Add<EngineAudioController>();

    Step();
    EXPECT_NEAR(throttle.clipsValue, 0.1f, 1e-4f);
    EXPECT_NEAR(metal.clipsValue, 0.3f, 1e-4f);
    EXPECT_NEAR(engine.clipsValue, 0.2f, 1e-4f);

    car.accel = 1;
    car.speed = car.carSetting.LimitForwardSpeed / 2;
    Step(50); // 1 s
    EXPECT_NEAR(throttle.clipsValue, 0.7f, 0.02f);
    EXPECT_NEAR(source.volume, throttle.clipsValue, 1e-4f);
    EXPECT_NEAR(source.pitch, throttle.clipsValue * 2, 1e-4f);
    EXPECT_NEAR(engine.clipsValue, 0.5f, 0.01f);
    car.accel = 0;
    Step(200);
    EXPECT_NEAR(engine.clipsValue, 0.35f, 0.01f);
    car.carSetting.LimitForwardSpeed = 0;
    Step();
    EXPECT_NEAR(engine.clipsValue, 0.2f, 1e-4f);

    source.clip = Asset<AudioClip>("sounds/engine/idle.wav");
    for (const bool loops : {true, false}) {
        source.loop = loops;
        source.Play();
        Audio::configurationChanged.Raise(false);
        EXPECT_EQ(source.IsPlaying(), loops);
    }
}

} // namespace
} // namespace zento
