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
    AudioManager* audio = nullptr;
    std::vector<std::shared_ptr<const AudioClip>> clips; // three clips of 0.1 s

    AudioManagerTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        constexpr int sampleRate = 44100;
        for (int i = 0; i < 3; ++i) {
            const std::vector<int16_t> samples(sampleRate / 10, int16_t(i + 1));
            clips.push_back(AudioClip::FromSamples(samples, 1, sampleRate));
        }
    }
    void TearDown() override { Content::Reset(); }

    // Creates the game's audio manager with its real sounds.
    void StartAudio() { audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>(); }

    // Creates the game's audio manager, but replaces its sounds.
    void StartAudioWith(const std::vector<AudioData>& music, const std::vector<AudioData>& sounds) {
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
    AudioData MakeSound(SoundType type, int clipIndex = 0) {
        AudioData data;
        data.soundType = type;
        data.audioClip = Asset<AudioClip>(clips[size_t(clipIndex)]);
        return data;
    }

    // Runs frames until this number of music tracks has started. Returns the indices of their clips, for example "012". Gives up after 2000 frames.
    std::string WaitForTracks(size_t count) {
        std::string clipIndices;
        std::shared_ptr<const AudioClip> previousClip;
        for (int frame = 0; frame < 2000 && clipIndices.size() < count; ++frame) {
            Step();
            const auto currentClip = audio->IsMusicPlaying() ? audio->CurrentMusicClip() : nullptr;
            const bool hasStarted = currentClip && currentClip != previousClip;
            if (hasStarted) clipIndices += std::to_string(std::ranges::find(clips, currentClip) - clips.begin());
            previousClip = currentClip;
        }
        return clipIndices;
    }
};

TEST_F(AudioManagerTest, BuiltInSoundsAreComplete) {
    StartAudio();
    Step();
    for (const SoundType type : {SoundType::ButtonClick_Light, SoundType::PopupOpen, SoundType::Notification, SoundType::Three, SoundType::Two, SoundType::One,
                                 SoundType::Go_1, SoundType::Go_2})
        EXPECT_TRUE(audio->sfxGrp.GetAudioDataFor(type)) << int(type);
    for (const SoundType type : {SoundType::BgmNormal, SoundType::GarageBGM, SoundType::LoginScreenBgm}) {
        audio->PlayOnMainMenuSounds(type);
        Step(20);
        EXPECT_TRUE(audio->IsMusicPlaying()) << int(type);
    }

    audio->PlayOnGameIntroSounds();
    Step(30);
    EXPECT_FALSE(audio->IsMusicPlaying());
    EXPECT_TRUE(audio->ambientGrp.GetAudioDataFor(SoundType::CarCrashWall1));
    audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    audio->PlayOnGamePauseSounds(true);
    audio->PlayOnGamePauseSounds(false);
    audio->PlayOnGameFinishSounds();
    audio->BlendSnapshots(80); // this health is so high that the sound isn't muffled
    Step(20);
    EXPECT_TRUE(audio->IsMusicPlaying());
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, SoundsAreSilentWhileTheyAreSwitchedOff) {
    StartAudio();
    const auto findLoudestSample = [&](bool isSoundOn) {
        Audio::StartRecording(Files::FullPath("recording.wav"));
        Step();
        audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, isSoundOn);
        PlaySfx(SoundType::PopupOpen);
        audio->ambientGrp.PlaySFX(SoundType::GarageAmbient);
        Step(30);
        audio->ambientGrp.StopAllSFX();
        EXPECT_TRUE(Audio::StopRecording());
        const auto recording = AudioClip::FromAsset(Files::FullPath("recording.wav"), *Files::Read("recording.wav"));
        int loudestSample = 0;
        for (const int16_t sample : recording->Samples()) loudestSample = std::max(loudestSample, std::abs(int(sample)));
        return loudestSample;
    };
    EXPECT_GT(findLoudestSample(true), 1000);
    EXPECT_LT(findLoudestSample(false), 5);
}

TEST_F(AudioManagerTest, MusicPlaysInTheChosenOrder) {
    const struct {
        BgmPlayOrder order;
        int trackCount;
        std::vector<std::string> possibleResults;
    } cases[] = {
        {BgmPlayOrder::InOrder, 3, {"0120"}},
        {BgmPlayOrder::Reverse, 3, {"1021"}},
        {BgmPlayOrder::Random, 1, {"0000"}},
        {BgmPlayOrder::Random, 2, {"0101", "1010"}}, // no track plays twice in a row
    };
    for (const auto& test : cases) {
        World::Clear();
        std::vector<AudioData> tracks;
        for (int i = 0; i < test.trackCount; ++i) tracks.push_back(MakeSound(SoundType::BgmNormal, i));
        StartAudioWith(tracks, {});
        audio->bgmGrp.PlayBGM(test.order, false, SoundType::BgmNormal);
        const std::string playedTracks = WaitForTracks(4);
        EXPECT_TRUE(std::ranges::count(test.possibleResults, playedTracks)) << playedTracks;
    }

    audio->bgmGrp.Stop();
    EXPECT_EQ(WaitForTracks(1), "");
    audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, false);
    audio->bgmGrp.PlayBGM(BgmPlayOrder::InOrder, false, SoundType::BgmNormal);
    EXPECT_EQ(WaitForTracks(1), "");
    audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, true);
    EXPECT_EQ(WaitForTracks(2), "01") << "the music must start when it is switched on";
}

TEST_F(AudioManagerTest, NewMusicCancelsAFadeOut) {
    StartAudioWith({MakeSound(SoundType::BgmNormal, 0), MakeSound(SoundType::BgmGamePlay, 1)}, {});
    bool hasFadedOut = false;
    const auto fadeOut = [&] { audio->bgmGrp.FadeOut(audio->bgmGrp.soundEffect(), 0.06f, [&] { hasFadedOut = true; }); };
    audio->bgmGrp.PlayBGM(BgmPlayOrder::InOrder, false, SoundType::BgmNormal);
    EXPECT_EQ(WaitForTracks(1), "0");
    fadeOut();
    audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    EXPECT_EQ(WaitForTracks(2), "11");
    EXPECT_FALSE(hasFadedOut);
    fadeOut();
    Step(4);
    EXPECT_TRUE(hasFadedOut);

    hasFadedOut = false;
    audio->bgmGrp.Stop();
    fadeOut();
    EXPECT_TRUE(hasFadedOut) << "without music, the callback must be called at once";
}

TEST_F(AudioManagerTest, EachScreenHasItsOwnMusicAndBackgroundNoise) {
    World::CreateObject("Game").Add<GameManager>();
    StartAudio();
    Step();
    const auto mixer = AudioMixer::Load("audio/mixer.json");
    const auto countGarageNoises = [] {
        return std::ranges::count_if(World::FindComponents<SoundEffect>(), [](const SoundEffect* effect) {
            return effect->IsPlaying() && effect->currentData->soundType == SoundType::GarageAmbient;
        });
    };
    const auto playSoundsOfARace = [&] {
        audio->PlayOnGameIntroSounds();
        audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
        audio->PlayOnGamePauseSounds(true);
        audio->JustStopSounds();
    };

    // The player visits these screens in this order.
    const struct {
        ScreenName screen;
        std::string music;
        int garageNoiseCount;
        bool isAfterRace = false; // true if the player comes from a race
    } visits[] = {
        {ScreenName::LoginScreen, "login", 0},
        {ScreenName::MainMenu, "menu", 0},
        {ScreenName::Garage_CarSelection, "garage", 1},
        {ScreenName::ShopScreen, "garage", 1},
        {ScreenName::GameModesSelectionScreen, "garage", 0},
        {ScreenName::Garage_CarSelection, "garage", 1},
        {ScreenName::MainMenu, "menu", 0},
        {ScreenName::GameModesSelectionScreen, "garage", 0},
        {ScreenName::MainMenu, "menu", 0, true},
        {ScreenName::Garage_CarSelection, "garage", 1, true},
    };
    for (const auto& visit : visits) {
        if (visit.isAfterRace) playSoundsOfARace();
        PlayScreenSounds(visit.screen);
        Step(200);
        EXPECT_EQ(audio->CurrentMusicClip(), LoadAsset<AudioClip>("sounds/music/" + visit.music + ".wav")) << int(visit.screen);
        EXPECT_EQ(audio->bgmGrp.soundEffect()->audioSource->volume, 1) << int(visit.screen);
        EXPECT_EQ(countGarageNoises(), visit.garageNoiseCount) << int(visit.screen);
        EXPECT_EQ(mixer->FindGroup("Music")->Gain(), DecibelsToGain(-3)) << int(visit.screen);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, VolumeSettingsControlTheMixer) {
    StartAudioWith({MakeSound(SoundType::BgmNormal)}, {});
    const auto mixer = AudioMixer::Load("audio/mixer.json");
    constexpr auto music = AudioComponentSettingType::Bgm;
    audio->SetVolumeLevelSetting(music, 0.5f);
    EXPECT_NEAR(mixer->Volume("MusicVolume"), -6.02f, 0.01f);
    audio->SetVolumeIsOn(music, false);
    EXPECT_EQ(mixer->Volume("MusicVolume"), silentDecibels);
    audio->SetVolumeLevelSetting(music, 1);
    EXPECT_EQ(mixer->Volume("MusicVolume"), silentDecibels) << "the music must stay off";
    audio->SetVolumeIsOn(music, true);
    EXPECT_NEAR(mixer->Volume("MusicVolume"), 0, 0.01f);

    // The player's settings don't contain the master group. By default, it counts as muted and has the full level.
    EXPECT_TRUE(audio->IsMasterMute());
    EXPECT_EQ(audio->GetVolumeLevelSetting(AudioComponentSettingType::Master), 1);
}

TEST_F(AudioManagerTest, FinishedSoundsReturnToThePoolOnce) {
    StartAudioWith({}, {MakeSound(SoundType::Bomb)});
    for (int i = 0; i < 4; ++i) audio->sfxGrp.PlaySFX(SoundType::Bomb);
    EXPECT_TRUE(audio->audioPool.empty());
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 4u);

    const Ref<SoundEffect> finishedSound = audio->sfxGrp.PlaySFX(SoundType::Bomb);
    Step(100);
    EXPECT_FALSE(finishedSound) << "this reference could stop the next sound of the same source";
    EXPECT_EQ(audio->audioPool.size(), 4u);

    // The sound has ended, but hasn't returned to the pool yet.
    SoundEffect* endedSound = audio->sfxGrp.PlaySFX(SoundType::Bomb);
    Step(25);
    endedSound->StopSource();
    endedSound->StopSource();
    endedSound->Play();
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 4u);

    // When the player switches off the sound and pauses the game, sounds of the interface end. Sounds of the world are only paused.
    audio->sfxGrp.PlaySFX(SoundType::Bomb);
    SoundEffect* worldSound = audio->ambientGrp.PlaySFX(SoundType::Bomb);
    Step(7);
    EXPECT_TRUE(worldSound->IsPlaying());
    audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    audio->PlayOnGamePauseSounds(true);
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 3u);
    audio->PlayOnGamePauseSounds(false);
    EXPECT_TRUE(worldSound->audioSource->IsPlaying());
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 4u);

    // This sound is destroyed with its car, so it can't return to the pool.
    SceneObject& car = World::CreateObject("Car");
    audio->ambientGrp.GetSoundEffectFor(SoundType::Bomb, car)->Play();
    World::DestroyNow(&car);
    audio->JustStopSounds();
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 3u);
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, WeaponSoundsCanBeHeardFromFarAway) {
    StartAudio();
    Step();
    audio->PlayOnGameIntroSounds();
    for (const SoundType type :
         {SoundType::RocketLauncherFire, SoundType::RocketLauncherBlast, SoundType::MissileLauncherFire, SoundType::MissileExplotion, SoundType::Bomb}) {
        audio->ambientGrp.PlayClipAtPoint(type, audio->transform);
        const AudioSource& newestSource = *World::FindComponents<AudioSource>().back();
        EXPECT_EQ(newestSource.clip, audio->ambientGrp.GetAudioDataFor(type)->audioClip);
        EXPECT_EQ(newestSource.VolumeAt(15), 1) << int(type);
        EXPECT_NEAR(newestSource.VolumeAt(60), 0.25f, 1e-3f) << int(type);
    }
}

TEST_F(AudioManagerTest, LowestGraphicsQualityReducesSpatialSounds) {
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    AudioData siren = MakeSound(SoundType::PoliceSiren);
    AudioData bomb = MakeSound(SoundType::Bomb);
    AudioData birds = MakeSound(SoundType::Birds);
    siren.spatialBlend = bomb.spatialBlend = birds.spatialBlend = 1;
    siren.loop = true;
    birds.playInLowSettings = false;
    StartAudioWith({}, {siren, bomb, birds});
    const auto setGraphicsQuality = [&](int quality) {
        data.userSettings->graphicsQuality = quality;
        for (SoundEffect* effect : World::FindComponents<SoundEffect>()) effect->OnGraphicsQualityChange();
    };

    setGraphicsQuality(0);
    const SoundEffect* sirenEffect = audio->ambientGrp.PlaySFX(SoundType::PoliceSiren);
    const SoundEffect* bombEffect = audio->ambientGrp.PlaySFX(SoundType::Bomb);
    const SoundEffect* birdsEffect = audio->ambientGrp.PlaySFX(SoundType::Birds);
    Step(8);
    EXPECT_EQ(sirenEffect->audioSourceState, AudioSourceState::PausedByLowSettings);
    EXPECT_TRUE(bombEffect->IsPlaying());
    EXPECT_EQ(bombEffect->audioSource->spatialBlend, 0);
    EXPECT_FALSE(birdsEffect->IsPlaying());

    for (int i = 0; i < 2; ++i) {
        setGraphicsQuality(2);
        Step(60);
        EXPECT_TRUE(sirenEffect->IsPlaying() && sirenEffect->audioSource->IsPlaying());
        EXPECT_EQ(sirenEffect->audioSource->spatialBlend, 1);
        EXPECT_EQ(sirenEffect->audioSource->minimumDistance, 20);
        EXPECT_EQ(sirenEffect->audioSource->maximumDistance, 50);
        setGraphicsQuality(0);
        EXPECT_EQ(sirenEffect->audioSourceState, AudioSourceState::PausedByLowSettings);
    }
    EXPECT_EQ(audio->audioPool.size(), 2u);
}

TEST_F(AudioManagerTest, RaceSoundsAreDownloadedOnceForAllSources) {
    World::CreateObject("Content").Add<AddressableManager>();
    StartAudio();
    Step();
    audio->PlayOnGameIntroSounds();
    EXPECT_TRUE(StepUntil([&] { return audio->cacheAudios.size() == 3; }));
    audio->ambientGrp.SetMainMenuCollection();
    EXPECT_TRUE(audio->cacheAudios.empty());

    // Three sources need the same clip, which isn't downloaded yet. The third one is stopped before the clip arrives.
    AudioData waves = MakeSound(SoundType::Beach1);
    waves.audioClip = {};
    waves.audioClipAssetRef.key = "SOUND_SEA";
    const auto sharedWaves = std::make_shared<AudioData>(waves);
    const SoundEffect* first = audio->ambientGrp.PlaySFX(sharedWaves);
    const SoundEffect* second = audio->ambientGrp.PlaySFX(sharedWaves);
    audio->ambientGrp.PlaySFX(sharedWaves)->StopSource();
    EXPECT_EQ(first->audioSourceState, AudioSourceState::Downloading);
    EXPECT_TRUE(StepUntil([&] { return first->IsPlaying() && second->IsPlaying(); }));
    EXPECT_TRUE(first->audioSource->clip);
    EXPECT_EQ(first->audioSource->clip, second->audioSource->clip);
    EXPECT_EQ(audio->cacheAudios.size(), 1u);
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, SliderAndToggleShowAndChangeTheVolume) {
    StartAudioWith({}, {});
    const auto resetVolume = [&] {
        audio->SetVolumeLevelSetting(AudioComponentSettingType::Bgm, 0.25f);
        audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    };
    resetVolume();
    constexpr const char* controlsJson = R"({"children": [
        {"name": "Music", "components": [{"type": "Slider"}, {"type": "AudioSlider", "group": "Bgm"}]},
        {"name": "Sound", "components": [{"type": "Toggle"}, {"type": "AudioToggle", "group": "Sfx"}]}]})";
    SceneObject& controls = *Template::FromJson(controlsJson, "controls")->Instantiate();
    Slider& slider = *controls.GetInChildren<Slider>();
    Toggle& toggle = *controls.GetInChildren<Toggle>();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(slider.Value(), 0.25f);
        EXPECT_FALSE(toggle.IsOn());
        slider.SetValue(0);
        toggle.SetOn(true);
        EXPECT_EQ(audio->MusicVolume(), 0.0001f); // the lowest possible level
        EXPECT_TRUE(audio->IsSoundOn());

        controls.SetActive(false);
        resetVolume();
        controls.SetActive(true);
    }
}

} // namespace zento
