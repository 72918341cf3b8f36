/*
 * Tests music, sound effects, volume settings and the pool of sound effects by stepping frames of
 * 0.02 s and looking at the state of the audio manager. Some tests use the real sounds of the game
 * to check that they are complete; others replace the collections with three very short clips, so
 * that the index of a clip tells which track plays. Sound effects leave the pool when they play
 * and come back some time after their end, so the size of the pool shows which sounds are still in
 * use.
 */
#include "engine/audio/Audio.h"
#include "engine/object/Template.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioComponent.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/audio/SoundEffectBGM.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

class AudioManagerTest : public TestWorld {
public:
    // Null until StartAudio has run. World::Clear removes the manager from the world, so a test
    // that calls it has to start the audio again before it uses this pointer.
    AudioManager* audio = nullptr;
    std::vector<std::shared_ptr<const AudioClip>> clips; // three clips of 0.1 s

    AudioManagerTest() {
        // This path is relative, so the tests have to run in the folder that contains build.
        AssetFiles::SetBuiltInFolder("build/content/files");
        constexpr int sampleRate = 44100;
        for (int i = 0; i < 3; ++i) {
            // 4410 samples at 44100 Hz last 0.1 s. The clips hold the constant values 1, 2 and 3,
            // but WaitForTracks tells them apart by their addresses.
            const std::vector<int16_t> samples(sampleRate / 10, int16_t(i + 1));
            clips.push_back(AudioClip::FromSamples(samples, 1, sampleRate));
        }
    }
    // A derived fixture with its own TearDown has to call this one, as AudioPoolTest does.
    void TearDown() override { Content::Reset(); }

    // Creates the game's audio manager with its real sounds.
    void StartAudio() { audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>(); }

    // Creates the game's audio manager, but replaces its sounds.
    void StartAudioWith(const std::vector<AudioData>& music, const std::vector<AudioData>& sounds) {
        // The collections are replaced before the first frame is stepped. The interface and the
        // ambient group get the same sounds, so a test can play one sound through either group.
        StartAudio();
        audio->bgmGrp.SetAudioCollection(MakeCollection(music));
        audio->sfxGrp.SetAudioCollection(MakeCollection(sounds));
        audio->ambientGrp.SetAudioCollection(MakeCollection(sounds));
        Step();
    }
    static Asset<AudioCollection> MakeCollection(const std::vector<AudioData>& sounds) {
        auto collection = std::make_shared<AudioCollection>();
        collection->audioEntities = sounds;
        return Asset<AudioCollection>(std::shared_ptr<const AudioCollection>(collection));
    }
    // Fields other than the type and the clip keep their defaults, which
    // LowestGraphicsQualityReducesSpatialSounds relies on for the distances.
    AudioData MakeSound(SoundType type, int clipIndex = 0) {
        AudioData data;
        data.soundType = type;
        data.audioClip = Asset<AudioClip>(clips[size_t(clipIndex)]);
        return data;
    }

    // Runs frames until this number of music tracks has started. Returns the indices of their clips. A track that is already playing counts, too.
    // Gives up after 2000 frames.
    std::vector<int> WaitForTracks(size_t count) {
        std::vector<int> clipIndices;
        std::shared_ptr<const AudioClip> previousClip;
        // After 2000 frames, which are 40 s, the list may be shorter than count. Tests use this to
        // prove silence: they wait for one track and expect an empty list.
        for (int frame = 0; frame < 2000 && clipIndices.size() < count; ++frame) {
            Step();
            // A frame without music gives null. This resets previousClip below, so a track that is
            // repeated after a pause counts again, as the expected result 0, 0, 0, 0 requires.
            const auto currentClip = audio->IsMusicPlaying() ? audio->CurrentMusicClip() : nullptr;
            const bool hasStarted = currentClip && currentClip != previousClip;
            // A clip that isn't among the three gives the index 3, which makes the comparison in
            // the test fail.
            if (hasStarted) clipIndices.push_back(int(std::ranges::find(clips, currentClip) - clips.begin()));
            previousClip = currentClip;
        }
        return clipIndices;
    }
};

TEST_F(AudioManagerTest, BuiltInSoundsOfTheMenusAreComplete) {
    StartAudio();
    Step();
    for (const SoundType type : {SoundType::ButtonClick_Light, SoundType::PopupOpen, SoundType::Notification, SoundType::Three, SoundType::Two, SoundType::One,
                                 SoundType::Go_1, SoundType::Go_2})
        EXPECT_TRUE(audio->sfxGrp.GetAudioDataFor(type)) << int(type);
    for (const SoundType type : {SoundType::BgmNormal, SoundType::GarageBGM, SoundType::LoginScreenBgm}) {
        audio->PlayOnMainMenuSounds(type);
        Step(20); // the music begins after 0.1 s
        EXPECT_TRUE(audio->IsMusicPlaying()) << int(type);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, BuiltInSoundsOfARaceAreComplete) {
    StartAudio();
    Step();
    audio->PlayOnMainMenuSounds(SoundType::BgmNormal);
    Step(20); // the music begins after 0.1 s

    // The race is loaded.
    audio->PlayOnGameIntroSounds();
    // 30 frames are 0.6 s, a little longer than the fade-out.
    Step(30); // the music of the menu ends after 0.5 s
    EXPECT_FALSE(audio->IsMusicPlaying());
    // The ambient group must have the sounds of a race by now, before the race itself begins.
    EXPECT_TRUE(audio->ambientGrp.GetAudioDataFor(SoundType::CarCrashWall1));

    // The race takes place.
    audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    audio->PlayOnGamePauseSounds(true);
    audio->PlayOnGamePauseSounds(false);
    audio->PlayOnGameFinishSounds();
    constexpr float health = 80; // so high that the sound isn't muffled
    audio->BlendSnapshots(health);
    Step(20); // the music begins after 0.1 s
    EXPECT_TRUE(audio->IsMusicPlaying());
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

static int LoudestSample(const AudioClip& clip) {
    int loudestSample = 0;
    // The conversion to int matters for the lowest sample, -32768, whose magnitude doesn't fit
    // into int16_t. A clip without samples gives 0.
    for (const int16_t sample : clip.Samples()) loudestSample = std::max(loudestSample, std::abs(int(sample)));
    return loudestSample;
}

TEST_F(AudioManagerTest, SoundsAreSilentWhileTheyAreSwitchedOff) {
    StartAudio();
    // The pass with sound comes first and shows that the recording really catches these sounds.
    // Without it, the silence of the second pass would prove nothing.
    for (const bool isSoundOn : {true, false}) {
        Audio::StartRecording(Files::FullPath("recording.wav"));
        Step();
        // Set before the sounds start, so the second pass checks sounds that begin while the
        // switch is off.
        audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, isSoundOn);
        PlaySfx(SoundType::PopupOpen);
        audio->ambientGrp.PlaySFX(SoundType::GarageAmbient);
        Step(30); // records 0.6 s of sound
        // Ends the garage noise of this pass, so that it can't reach into the recording of the
        // next one.
        audio->ambientGrp.StopAllSFX();
        EXPECT_TRUE(Audio::StopRecording());

        const auto recording = AudioClip::FromAsset(Files::FullPath("recording.wav"), *Files::Read("recording.wav"));
        if (isSoundOn) EXPECT_GT(LoudestSample(*recording), 1000);
        else EXPECT_LT(LoudestSample(*recording), 5);
    }
}

TEST_F(AudioManagerTest, MusicPlaysInTheChosenOrder) {
    // With three tracks, Reverse begins at track 1, goes down to 0 and continues with 2, so the
    // result is 1, 0, 2, 1. Random has to repeat a single track, but has to alternate between two,
    // so either of them may come first.
    const struct {
        BgmPlayOrder order;
        int trackCount;
        std::vector<std::vector<int>> possibleResults; // the indices of the first four tracks
    } cases[] = {
        {.order = BgmPlayOrder::InOrder, .trackCount = 3, .possibleResults = {{0, 1, 2, 0}}},
        {.order = BgmPlayOrder::Reverse, .trackCount = 3, .possibleResults = {{1, 0, 2, 1}}},
        {.order = BgmPlayOrder::Random, .trackCount = 1, .possibleResults = {{0, 0, 0, 0}}},
        {.order = BgmPlayOrder::Random, .trackCount = 2, .possibleResults = {{0, 1, 0, 1}, {1, 0, 1, 0}}}, // no track plays twice in a row
    };
    for (const auto& test : cases) {
        // Removes the manager of the previous case, so that its music and its position in the list
        // don't affect this one.
        World::Clear();
        std::vector<AudioData> tracks;
        for (int i = 0; i < test.trackCount; ++i) tracks.push_back(MakeSound(SoundType::BgmNormal, i));
        StartAudioWith(tracks, {});
        audio->bgmGrp.PlayBGM(test.order, false, SoundType::BgmNormal);
        const std::vector<int> playedTracks = WaitForTracks(4);
        EXPECT_TRUE(std::ranges::count(test.possibleResults, playedTracks)) << testing::PrintToString(playedTracks);
    }
}

TEST_F(AudioManagerTest, MusicIsSilentAfterItWasStoppedOrSwitchedOff) {
    StartAudioWith({MakeSound(SoundType::BgmNormal, 0), MakeSound(SoundType::BgmNormal, 1)}, {});
    audio->bgmGrp.PlayBGM(BgmPlayOrder::InOrder, false, SoundType::BgmNormal);
    EXPECT_EQ(WaitForTracks(2), (std::vector<int>{0, 1}));
    audio->bgmGrp.Stop();
    // Runs all 2000 frames, because no track may start after the stop.
    EXPECT_EQ(WaitForTracks(1), std::vector<int>{});

    audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, false);
    // This request has to be remembered while the music is off: PlayBGM isn't called again below,
    // yet tracks 0 and 1 must play after the music is switched on.
    audio->bgmGrp.PlayBGM(BgmPlayOrder::InOrder, false, SoundType::BgmNormal);
    EXPECT_EQ(WaitForTracks(1), std::vector<int>{});

    audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, true);
    EXPECT_EQ(WaitForTracks(2), (std::vector<int>{0, 1})) << "the music must start when it is switched on";
}

TEST_F(AudioManagerTest, NewMusicCancelsAFadeOut) {
    constexpr int menuMusic = 0, raceMusic = 1; // indices of the clips
    StartAudioWith({MakeSound(SoundType::BgmNormal, menuMusic), MakeSound(SoundType::BgmGamePlay, raceMusic)}, {});
    bool hasFadedOut = false;
    const auto fadeOut = [&] {
        constexpr float seconds = 0.06f; // three frames
        audio->bgmGrp.FadeOut(audio->bgmGrp.soundEffect(), seconds, [&] { hasFadedOut = true; });
    };
    audio->bgmGrp.PlayBGM(BgmPlayOrder::InOrder, false, SoundType::BgmNormal);
    EXPECT_EQ(WaitForTracks(1), std::vector<int>{menuMusic});

    // A race starts while the music fades out.
    fadeOut();
    // No frame has passed since the fade-out began, so the menu music is still playing when the
    // race asks for its own.
    audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    // The list would begin with 0 if the menu music were still playing in the next frame. Waiting
    // for a second track takes at least the 0.1 s of the first, longer than the fade-out of 0.06
    // s, so a fade-out that wasn't cancelled would have called its callback by then.
    EXPECT_EQ(WaitForTracks(2), (std::vector<int>{raceMusic, raceMusic}));
    EXPECT_FALSE(hasFadedOut);

    fadeOut();
    // Four frames are 0.08 s, one frame more than the fade-out takes.
    Step(4);
    EXPECT_TRUE(hasFadedOut);

    hasFadedOut = false;
    audio->bgmGrp.Stop();
    // No frame is stepped between this call and the check.
    fadeOut();
    EXPECT_TRUE(hasFadedOut) << "without music, the callback must be called at once";
}

TEST_F(AudioManagerTest, EachScreenHasItsOwnMusicAndBackgroundNoise) {
    World::CreateObject("Game").Add<GameManager>();
    StartAudio();
    Step();
    // The test sees changes that the manager makes, so loading this path has to give the same
    // mixer that the manager uses.
    const auto mixer = AudioMixer::Load("audio/mixer.json");
    const auto countGarageNoises = [] {
        // IsPlaying is checked first, so currentData is only read for effects that are playing.
        return std::ranges::count_if(World::FindComponents<SoundEffect>(), [](const SoundEffect* effect) {
            return effect->IsPlaying() && effect->currentData->soundType == SoundType::GarageAmbient;
        });
    };
    // The pause isn't ended here. The next screen has to bring the music back to its normal volume
    // by itself, which the checks of the source and of the mixer cover.
    const auto playSoundsOfARace = [&] {
        audio->PlayOnGameIntroSounds();
        audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
        audio->PlayOnGamePauseSounds(true);
        audio->JustStopSounds();
    };

    // The player visits these screens in this order. The shop has no sounds of its own.
    const struct {
        ScreenName screen;
        // The name of the file in sounds/music, without its extension.
        std::string music;
        // A count rather than a flag, so that a second garage noise on top of the first would be
        // noticed. The order of the visits matters, too: the shop comes right after the garage and
        // has to leave its music and its noise running, while the selection of game modes keeps
        // the music but ends the noise.
        int garageNoiseCount;
        bool isAfterRace = false; // true if the player comes from a race
    } visits[] = {
        {.screen = ScreenName::LoginScreen, .music = "login", .garageNoiseCount = 0},
        {.screen = ScreenName::MainMenu, .music = "menu", .garageNoiseCount = 0},
        {.screen = ScreenName::Garage_CarSelection, .music = "garage", .garageNoiseCount = 1},
        {.screen = ScreenName::ShopScreen, .music = "garage", .garageNoiseCount = 1},
        {.screen = ScreenName::GameModesSelectionScreen, .music = "garage", .garageNoiseCount = 0},
        {.screen = ScreenName::Garage_CarSelection, .music = "garage", .garageNoiseCount = 1},
        {.screen = ScreenName::MainMenu, .music = "menu", .garageNoiseCount = 0},
        {.screen = ScreenName::GameModesSelectionScreen, .music = "garage", .garageNoiseCount = 0},
        {.screen = ScreenName::MainMenu, .music = "menu", .garageNoiseCount = 0, .isAfterRace = true},
        {.screen = ScreenName::Garage_CarSelection, .music = "garage", .garageNoiseCount = 1, .isAfterRace = true},
    };
    constexpr float menuMusicVolume = -3; // dB, from the master group in mixer.json; races lower it further
    for (const auto& visit : visits) {
        SCOPED_TRACE(Join("screen ", int(visit.screen)));
        if (visit.isAfterRace) playSoundsOfARace();
        PlayScreenSounds(visit.screen);
        // 200 frames are 4 s.
        Step(200); // until the previous music has faded out
        EXPECT_EQ(audio->CurrentMusicClip(), LoadAsset<AudioClip>("sounds/music/" + visit.music + ".wav"));
        // The fade-out of the previous music must not leave the source at a lower volume.
        EXPECT_EQ(audio->bgmGrp.soundEffect()->audioSource->volume, 1);
        EXPECT_EQ(countGarageNoises(), visit.garageNoiseCount);
        // The gain of this group includes the level of the master group, so the check fails if the
        // lowering by a race remains.
        EXPECT_EQ(mixer->FindGroup("Music")->Gain(), DecibelsToGain(menuMusicVolume));
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, VolumeSettingsControlTheMixer) {
    StartAudioWith({MakeSound(SoundType::BgmNormal)}, {});
    const auto mixer = AudioMixer::Load("audio/mixer.json");
    constexpr auto music = AudioComponentSettingType::Bgm;
    audio->SetVolumeLevelSetting(music, 0.5f);
    // 20 * log10(0.5) is about -6.02.
    EXPECT_NEAR(mixer->Volume("MusicVolume"), -6.02f, 0.01f); // half the amplitude, in dB

    audio->SetVolumeIsOn(music, false);
    EXPECT_EQ(mixer->Volume("MusicVolume"), silentDecibels);
    // The new level has to be stored while the music is off. It takes effect below, where full
    // level means 0 dB instead of the earlier -6.02 dB.
    audio->SetVolumeLevelSetting(music, 1);
    EXPECT_EQ(mixer->Volume("MusicVolume"), silentDecibels) << "the music must stay off";
    audio->SetVolumeIsOn(music, true);
    EXPECT_NEAR(mixer->Volume("MusicVolume"), 0, 0.01f);

    // The player's settings don't contain the master group. By default, it counts as muted and has the full level.
    EXPECT_TRUE(audio->IsMasterMute());
    EXPECT_EQ(audio->GetVolumeLevelSetting(AudioComponentSettingType::Master), 1);
}

// The clips take 0.1 s, and begin after 0.1 s. Their sound effects return to the pool one second after their end.
class AudioPoolTest : public AudioManagerTest {
public:
    // The number of idle sound effects before a test plays anything. Each effect that is in use
    // lowers the size of the pool by one.
    size_t initialPoolSize = 0;

    void SetUp() override {
        StartAudioWith({}, {MakeSound(SoundType::Bomb)});
        // Has to come after StartAudioWith, which creates the manager and its pool.
        initialPoolSize = audio->audioPool.size();
    }
    void TearDown() override {
        EXPECT_EQ(complaints, std::vector<std::string>{});
        // Still needed, because this override replaces the TearDown that resets the content.
        AudioManagerTest::TearDown();
    }
    // 100 frames are 2 s. A sound needs about 1.2 s: 0.1 s until it begins, 0.1 s for the clip and
    // 1 s until it returns.
    void WaitUntilSoundsHaveReturned() { Step(100); }
};

TEST_F(AudioPoolTest, FinishedSoundsReturnToThePool) {
    for (int i = 0; i < 4; ++i) audio->sfxGrp.PlaySFX(SoundType::Bomb); // one more than there are sound effects in the pool
    EXPECT_TRUE(audio->audioPool.empty());
    WaitUntilSoundsHaveReturned();
    // The pool starts with three effects. The fourth one, created on demand, stays in the pool as
    // well.
    EXPECT_EQ(audio->audioPool.size(), 4u);

    const Ref<SoundEffect> finishedSound = audio->sfxGrp.PlaySFX(SoundType::Bomb);
    WaitUntilSoundsHaveReturned();
    // The pool is complete again, but the old reference has to be empty. A caller that keeps a Ref
    // therefore can't reach an effect that has since been handed to someone else.
    EXPECT_FALSE(finishedSound) << "this reference could stop the next sound of the same source";
    EXPECT_EQ(audio->audioPool.size(), 4u);
}

TEST_F(AudioPoolTest, SoundReturnsToThePoolOnceIfItIsStoppedSeveralTimes) {
    SoundEffect* sound = audio->sfxGrp.PlaySFX(SoundType::Bomb);
    // 25 frames are 0.5 s, between the end of the clip after 0.2 s and the return after 1.2 s. The
    // plain pointer may be used below because the effect hasn't returned yet.
    Step(25); // the sound has ended, but hasn't returned to the pool yet
    sound->StopSource();
    sound->StopSource();
    sound->Play();
    WaitUntilSoundsHaveReturned();
    // An effect that returned once for each stop would make the pool larger than it was at the
    // start.
    EXPECT_EQ(audio->audioPool.size(), initialPoolSize);
}

TEST_F(AudioPoolTest, PausingTheGameOnlyPausesSoundsOfTheWorld) {
    audio->sfxGrp.PlaySFX(SoundType::Bomb); // a sound of the interface
    SoundEffect* worldSound = audio->ambientGrp.PlaySFX(SoundType::Bomb);
    // Seven frames are 0.14 s, so both clips have begun and neither has reached its end after 0.2
    // s.
    Step(7); // sounds begin after 0.1 s
    EXPECT_TRUE(worldSound->IsPlaying());

    // Switching the sound off must not end the paused sound, which has to continue below although
    // the switch is still off.
    audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    audio->PlayOnGamePauseSounds(true);
    WaitUntilSoundsHaveReturned();
    EXPECT_EQ(audio->audioPool.size(), initialPoolSize - 1) << "only the sound of the interface may have ended";

    audio->PlayOnGamePauseSounds(false);
    EXPECT_TRUE(worldSound->audioSource->IsPlaying());
    // The rest of the clip plays now, and then the effect returns like the other one.
    WaitUntilSoundsHaveReturned();
    EXPECT_EQ(audio->audioPool.size(), initialPoolSize);
}

TEST_F(AudioPoolTest, SoundThatIsDestroyedWithItsCarDoesNotReturnToThePool) {
    SceneObject& car = World::CreateObject("Car");
    // Takes an effect from the pool and attaches it to the car, so it is destroyed together with
    // the car. It has to be started separately.
    audio->ambientGrp.GetSoundEffectFor(SoundType::Bomb, car)->Play();
    World::DestroyNow(&car);
    // The manager must cope with a sound that no longer exists.
    audio->JustStopSounds();
    WaitUntilSoundsHaveReturned();
    // The lost effect isn't replaced, so the pool stays one smaller.
    EXPECT_EQ(audio->audioPool.size(), initialPoolSize - 1);
}

TEST_F(AudioManagerTest, WeaponSoundsCanBeHeardFromFarAway) {
    constexpr float launchDistance = 15, explosionDistance = 60; // metres up to which these sounds have their full volume
    constexpr float farDistance = 90;                            // m
    const std::pair<SoundType, float> fullVolumeDistances[] = {
        {SoundType::RocketLauncherFire, launchDistance},     {SoundType::MissileLauncherFire, launchDistance}, {SoundType::Bomb, explosionDistance},
        {SoundType::RocketLauncherBlast, explosionDistance}, {SoundType::MissileExplotion, explosionDistance},
    };
    StartAudio();
    Step();
    // Gives the ambient group the sounds of a race, among them those of the weapons.
    audio->PlayOnGameIntroSounds();
    for (const auto& [type, fullVolumeDistance] : fullVolumeDistances) {
        audio->ambientGrp.PlayClipAtPoint(type, audio->transform);
        // Relies on the newest component being the last in the list; the comparison of the clips
        // confirms that it is the right source.
        const AudioSource& newestSource = *World::FindComponents<AudioSource>().back();
        EXPECT_EQ(newestSource.clip, audio->ambientGrp.GetAudioDataFor(type)->audioClip);
        EXPECT_EQ(newestSource.VolumeAt(fullVolumeDistance), 1) << int(type);
        // Beyond the distance of full volume, the volume falls in inverse proportion to the
        // distance: 15 / 90 is about 0.17 for a launch, and 60 / 90 is about 0.67 for an
        // explosion.
        EXPECT_NEAR(newestSource.VolumeAt(farDistance), fullVolumeDistance / farDistance, 1e-3f) << int(type);
    }
}

TEST_F(AudioManagerTest, LowestGraphicsQualityReducesSpatialSounds) {
    constexpr int lowestQuality = 0, highestQuality = 2;
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    AudioData siren = MakeSound(SoundType::PoliceSiren);
    AudioData bomb = MakeSound(SoundType::Bomb);
    AudioData birds = MakeSound(SoundType::Birds);
    // The three sounds cover the three outcomes at the lowest quality. The looping siren is
    // paused, the bomb plays without a position, and the birds don't play because
    // playInLowSettings is false.
    siren.spatialBlend = 1; // the sound comes from its position
    siren.loop = true;
    bomb.spatialBlend = 1;
    birds.spatialBlend = 1;
    birds.playInLowSettings = false;
    StartAudioWith({}, {siren, bomb, birds});
    const auto setGraphicsQuality = [&](int quality) {
        // The setting has to change before the effects are told, so that they find the new value.
        data.userSettings->graphicsQuality = quality;
        for (SoundEffect* effect : World::FindComponents<SoundEffect>()) effect->OnGraphicsQualityChange();
    };

    setGraphicsQuality(lowestQuality);
    const SoundEffect* sirenEffect = audio->ambientGrp.PlaySFX(SoundType::PoliceSiren);
    const SoundEffect* bombEffect = audio->ambientGrp.PlaySFX(SoundType::Bomb);
    const SoundEffect* birdsEffect = audio->ambientGrp.PlaySFX(SoundType::Birds);
    // Eight frames are 0.16 s. The bomb must be checked now, because its clip ends after 0.2 s.
    Step(8); // sounds begin after 0.1 s
    EXPECT_EQ(sirenEffect->audioSourceState, AudioSourceState::PausedByLowSettings);
    EXPECT_TRUE(bombEffect->IsPlaying());
    EXPECT_EQ(bombEffect->audioSource->spatialBlend, 0);
    EXPECT_FALSE(birdsEffect->IsPlaying());

    // The siren can be paused and continued several times.
    for (int i = 0; i < 2; ++i) {
        setGraphicsQuality(highestQuality);
        // These 1.2 s also give the bomb time to end and return to the pool, which the last check
        // needs.
        Step(60); // until the siren plays again
        EXPECT_TRUE(sirenEffect->IsPlaying());
        EXPECT_TRUE(sirenEffect->audioSource->IsPlaying());
        EXPECT_EQ(sirenEffect->audioSource->spatialBlend, 1);
        EXPECT_EQ(sirenEffect->audioSource->minimumDistance, 20); // the default, like the next value
        EXPECT_EQ(sirenEffect->audioSource->maximumDistance, 50);
        setGraphicsQuality(lowestQuality);
        EXPECT_EQ(sirenEffect->audioSourceState, AudioSourceState::PausedByLowSettings);
    }
    EXPECT_EQ(audio->audioPool.size(), 2u); // of three; the siren hasn't ended
}

TEST_F(AudioManagerTest, RaceSoundsAreDownloadedInAdvance) {
    // Created before the audio manager, because the clips are downloaded through it.
    World::CreateObject("Content").Add<AddressableManager>();
    StartAudio();
    Step();
    audio->PlayOnGameIntroSounds();
    EXPECT_TRUE(StepUntil([&] { return audio->cacheAudios.size() == 3; })); // the sounds with "preDownloadClip" in ambient-race.json
    audio->ambientGrp.SetMainMenuCollection();
    // Leaving the race collection has to release the clips that were downloaded for it.
    EXPECT_TRUE(audio->cacheAudios.empty());
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, SeveralSourcesOfASoundShareOneDownload) {
    World::CreateObject("Content").Add<AddressableManager>();
    StartAudio();
    Step();
    AudioData waves;
    waves.soundType = SoundType::Beach1;
    // The sound has a key instead of a clip, so its clip has to be downloaded before it can play.
    waves.audioClipAssetRef.key = "SOUND_SEA";
    // All three calls below get the same AudioData object.
    const auto sharedWaves = std::make_shared<AudioData>(waves);
    const SoundEffect* first = audio->ambientGrp.PlaySFX(sharedWaves);
    const SoundEffect* second = audio->ambientGrp.PlaySFX(sharedWaves);
    // Stopping one source during the download must neither cancel it for the other two nor cause a
    // complaint.
    audio->ambientGrp.PlaySFX(sharedWaves)->StopSource(); // before the clip has arrived
    // Shows that the clip wasn't available yet, so the sources really had to wait for it.
    EXPECT_EQ(first->audioSourceState, AudioSourceState::Downloading);
    EXPECT_TRUE(StepUntil([&] { return first->IsPlaying() && second->IsPlaying(); }));
    EXPECT_TRUE(first->audioSource->clip);
    EXPECT_EQ(first->audioSource->clip, second->audioSource->clip);
    // Three requests were made, but the clip is cached once.
    EXPECT_EQ(audio->cacheAudios.size(), 1u);
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, SliderAndToggleShowAndChangeTheVolume) {
    StartAudioWith({}, {});
    const auto resetVolume = [&] {
        audio->SetVolumeLevelSetting(AudioComponentSettingType::Bgm, 0.25f);
        audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    };
    // Sets the volume before the controls exist, so the first pass checks what they show when they
    // are created.
    resetVolume();
    constexpr const char* controlsJson = R"({
        "children": [
            {"name": "Music", "components": [{"type": "Slider"}, {"type": "AudioSlider", "group": "Bgm"}]},
            {"name": "Sound", "components": [{"type": "Toggle"}, {"type": "AudioToggle", "group": "Sfx"}]}
        ]
    })";
    SceneObject& controls = *Template::FromJson(controlsJson, "controls")->Instantiate();
    Slider& slider = *controls.GetInChildren<Slider>();
    Toggle& toggle = *controls.GetInChildren<Toggle>();
    // The first pass checks the initial display, the second one the display after the controls
    // were hidden and shown again.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(slider.Value(), 0.25f);
        EXPECT_FALSE(toggle.IsOn());
        slider.SetValue(0);
        toggle.SetOn(true);
        // Zero itself has no finite value in decibels. The level 0.0001 corresponds to -80 dB.
        EXPECT_EQ(audio->MusicVolume(), 0.0001f); // the lowest possible level
        EXPECT_TRUE(audio->IsSoundOn());

        // The volume changes while the controls are hidden. They must show the new volume when they appear again.
        controls.SetActive(false);
        resetVolume();
        controls.SetActive(true);
    }
}

} // namespace zento
