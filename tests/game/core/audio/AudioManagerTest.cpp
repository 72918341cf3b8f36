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
    std::vector<std::shared_ptr<const AudioClip>> clips;

    AudioManagerTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        for (int i = 0; i < 3; ++i) clips.push_back(AudioClip::FromSamples(std::vector<int16_t>(4410, int16_t(i + 1)), 1, 44100)); // 0.1 s
    }

    void TearDown() override { Content::Reset(); }

    // The game's own manager, with short sounds.
    void Start(std::vector<AudioData> music, std::vector<AudioData> others = {}) {
        audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
        audio->bgmGrp.SetAudioCollection(Collection(std::move(music)));
        audio->sfxGrp.SetAudioCollection(Collection(others));
        audio->ambientGrp.SetAudioCollection(Collection(std::move(others)));
        Step();
    }
    static Asset<AudioCollection> Collection(std::vector<AudioData> entries) {
        auto collection = std::make_shared<AudioCollection>();
        collection->audioEntities = std::move(entries);
        return Asset<AudioCollection>(std::shared_ptr<const AudioCollection>(collection));
    }
    AudioData Sound(SoundType type, int clip = 0) {
        AudioData data;
        data.soundType = type;
        data.audioClip = Asset<AudioClip>(clips[size_t(clip)]);
        return data;
    }
    // The tracks in the order in which they are heard.
    std::string Heard(size_t count) {
        std::string order;
        std::shared_ptr<const AudioClip> previous;
        for (int frame = 0; frame < 2000 && order.size() < count; ++frame) {
            Step();
            const auto now = audio->IsMusicPlaying() ? audio->CurrentMusicClip() : nullptr;
            if (now && now != previous) order += char('0' + std::find(clips.begin(), clips.end(), now) - clips.begin());
            previous = now;
        }
        return order;
    }
};

TEST_F(AudioManagerTest, AuthoredSoundsAreComplete) {
    audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
    Step();
    for (SoundType type : {SoundType::ButtonClick_Light, SoundType::PopupOpen, SoundType::Notification, SoundType::Three, SoundType::Two, SoundType::One,
                           SoundType::Go_1, SoundType::Go_2})
        EXPECT_TRUE(audio->sfxGrp.GetAudioDataFor(type)) << int(type);
    for (SoundType type : {SoundType::BgmNormal, SoundType::GarageBGM, SoundType::LoginScreenBgm}) {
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
    audio->BlendSnapshots(80); // more than the filter's range
    Step(20);
    EXPECT_TRUE(audio->IsMusicPlaying());
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, WhatIsSwitchedOffIsNotHeard) {
    audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
    const auto heard = [&](bool isOn) { // the loudest sample
        const std::string file = Files::FullPath("heard.wav");
        Audio::StartRecording(file);
        Step();
        audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, isOn);
        PlaySfx(SoundType::PopupOpen);
        audio->ambientGrp.PlaySFX(SoundType::GarageAmbient);
        Step(30);
        audio->ambientGrp.StopAllSFX();
        EXPECT_TRUE(Audio::StopRecording());
        const auto recorded = AudioClip::FromAsset(file, *Files::Read("heard.wav"));
        int loudest = 0;
        for (int16_t sample : recorded->Samples()) loudest = std::max(loudest, std::abs(int(sample)));
        return loudest;
    };
    EXPECT_GT(heard(true), 1000);
    EXPECT_LT(heard(false), 5);
}

TEST_F(AudioManagerTest, MusicGoesOnInItsOrder) {
    const struct {
        BgmPlayOrder order;
        int tracks;
        std::string heard;
    } cases[] = {
        {BgmPlayOrder::InOrder, 3, "0120"}, {BgmPlayOrder::Reverse, 3, "1021"}, {BgmPlayOrder::Random, 1, "0000"}, {BgmPlayOrder::Random, 2, ""}, // turn about
    };
    for (const auto& one : cases) {
        World::Clear();
        std::vector<AudioData> tracks;
        for (int i = 0; i < one.tracks; ++i) tracks.push_back(Sound(SoundType::BgmNormal, i));
        Start(tracks);
        audio->bgmGrp.PlayBGM(one.order, false, SoundType::BgmNormal);
        const std::string heard = Heard(4);
        if (!one.heard.empty()) EXPECT_EQ(heard, one.heard);
        else EXPECT_TRUE(heard == "0101" || heard == "1010") << heard;
    }
    // A stopped list does not go on, and one that is switched off begins when it is switched on.
    audio->bgmGrp.Stop();
    EXPECT_EQ(Heard(1), "");
    audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, false);
    audio->bgmGrp.PlayBGM(BgmPlayOrder::InOrder, false, SoundType::BgmNormal);
    EXPECT_EQ(Heard(1), "");
    audio->SetVolumeIsOn(AudioComponentSettingType::Bgm, true);
    EXPECT_EQ(Heard(2), "01");
}

TEST_F(AudioManagerTest, MusicThatStartsEndsAFade) {
    Start({Sound(SoundType::BgmNormal, 0), Sound(SoundType::BgmGamePlay, 1)});
    const auto menuMusic = [&] { audio->bgmGrp.PlayBGM(BgmPlayOrder::InOrder, false, SoundType::BgmNormal); };
    bool isOver = false;
    const auto fade = [&] { audio->bgmGrp.FadeOut(audio->bgmGrp.soundEffect(), 0.06f, [&] { isOver = true; }); };
    menuMusic();
    EXPECT_EQ(Heard(1), "0");
    fade();
    audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    EXPECT_EQ(Heard(2), "11");
    EXPECT_FALSE(isOver);
    fade();
    Step(4);
    EXPECT_TRUE(isOver);

    isOver = false;
    audio->bgmGrp.Stop();
    fade();
    EXPECT_TRUE(isOver) << "there is nothing to wait for";
}

TEST_F(AudioManagerTest, EachPlaceHasItsSoundsWhicheverWayThePlayerComes) {
    World::CreateObject("Game").Add<GameManager>();
    audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
    Step();
    const auto mixer = AudioMixer::Load("audio/mixer.json");
    const auto garageSounds = [] {
        return std::ranges::count_if(World::FindComponents<SoundEffect>(), [](const SoundEffect* effect) {
            return effect->IsPlaying() && effect->currentData->soundType == SoundType::GarageAmbient;
        });
    };
    const auto race = [&] {
        audio->PlayOnGameIntroSounds();
        audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
        audio->PlayOnGamePauseSounds(true);
        audio->JustStopSounds();
    };
    const struct {
        ScreenName screen;
        const char* music;
        int ambience;
        bool isAfterRace = false;
    } way[] = {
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
    for (const auto& [screen, music, ambience, isAfterRace] : way) {
        if (isAfterRace) race();
        PlayScreenSounds(screen);
        Step(200);
        EXPECT_EQ(audio->CurrentMusicClip(), LoadAsset<AudioClip>(std::string("sounds/music/") + music + ".wav")) << int(screen);
        EXPECT_EQ(audio->bgmGrp.soundEffect()->audioSource->volume, 1) << int(screen);
        EXPECT_EQ(garageSounds(), ambience) << int(screen);
        EXPECT_EQ(mixer->FindGroup("Music")->Gain(), DecibelsToGain(-3)) << int(screen);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, SwitchesAndLevelsReachTheMixer) {
    Start({Sound(SoundType::BgmNormal)});
    const auto mixer = AudioMixer::Load("audio/mixer.json");
    const auto type = AudioComponentSettingType::Bgm;
    audio->SetVolumeLevelSetting(type, 0.5f);
    EXPECT_NEAR(mixer->Volume("MusicVolume"), -6.02f, 0.01f);
    audio->SetVolumeIsOn(type, false);
    EXPECT_EQ(mixer->Volume("MusicVolume"), silentDecibels);
    audio->SetVolumeLevelSetting(type, 1);
    EXPECT_EQ(mixer->Volume("MusicVolume"), silentDecibels);
    audio->SetVolumeIsOn(type, true);
    EXPECT_NEAR(mixer->Volume("MusicVolume"), 0, 0.01f);
    EXPECT_TRUE(audio->IsMasterMute());
    EXPECT_EQ(audio->GetVolumeLevelSetting(AudioComponentSettingType::Master), 1);
}

TEST_F(AudioManagerTest, EffectsReturnToThePool) {
    Start({}, {Sound(SoundType::Bomb)});
    for (int i = 0; i < 4; ++i) audio->sfxGrp.PlaySFX(SoundType::Bomb);
    EXPECT_TRUE(audio->audioPool.empty());
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 4u);

    // Whoever still refers to a sound that is over cannot stop the next one of its source.
    const Ref<SoundEffect> intro = audio->sfxGrp.PlaySFX(SoundType::Bomb);
    Step(100);
    EXPECT_FALSE(intro);
    EXPECT_EQ(audio->audioPool.size(), 4u);

    // Stopped after its end, while it still waits to go back: it goes back once.
    SoundEffect* effect = audio->sfxGrp.PlaySFX(SoundType::Bomb);
    Step(25);
    effect->StopSource();
    effect->StopSource();
    effect->Play();
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 4u);

    // Sounds of the interface that are switched off end; those of the world wait.
    audio->sfxGrp.PlaySFX(SoundType::Bomb);
    SoundEffect* world = audio->ambientGrp.PlaySFX(SoundType::Bomb);
    Step(7);
    EXPECT_TRUE(world->IsPlaying());
    audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    audio->PlayOnGamePauseSounds(true);
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 3u);
    audio->PlayOnGamePauseSounds(false);
    EXPECT_TRUE(world->audioSource->IsPlaying());
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 4u);

    // One that went away with the object that it sat on.
    SceneObject& car = World::CreateObject("Car");
    audio->ambientGrp.GetSoundEffectFor(SoundType::Bomb, car)->Play();
    World::DestroyNow(&car);
    audio->JustStopSounds();
    Step(100);
    EXPECT_EQ(audio->audioPool.size(), 3u);
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, WeaponsAreHeardAcrossTheRoad) {
    audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
    Step();
    audio->PlayOnGameIntroSounds();
    for (const SoundType type :
         {SoundType::RocketLauncherFire, SoundType::RocketLauncherBlast, SoundType::MissileLauncherFire, SoundType::MissileExplotion, SoundType::Bomb}) {
        audio->ambientGrp.PlayClipAtPoint(type, audio->transform);
        const AudioSource& heard = *World::FindComponents<AudioSource>().back();
        EXPECT_EQ(heard.clip, audio->ambientGrp.GetAudioDataFor(type)->audioClip);
        EXPECT_EQ(heard.VolumeAt(15), 1) << int(type);
        EXPECT_NEAR(heard.VolumeAt(60), 0.25f, 1e-3f) << int(type);
    }
}

TEST_F(AudioManagerTest, LowestQualitySparesSoundsInSpace) {
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    AudioData siren = Sound(SoundType::PoliceSiren), crash = Sound(SoundType::Bomb), birds = Sound(SoundType::Birds);
    siren.spatialBlend = crash.spatialBlend = birds.spatialBlend = 1;
    siren.loop = true;
    birds.playInLowSettings = false;
    Start({}, {siren, crash, birds});
    const auto setQuality = [&](int quality) {
        data.userSettings->graphicsQuality = quality;
        for (SoundEffect* effect : World::FindComponents<SoundEffect>()) effect->OnGraphicsQualityChange();
    };

    setQuality(0);
    SoundEffect* loop = audio->ambientGrp.PlaySFX(SoundType::PoliceSiren);
    SoundEffect* once = audio->ambientGrp.PlaySFX(SoundType::Bomb);
    SoundEffect* silent = audio->ambientGrp.PlaySFX(SoundType::Birds);
    Step(8);
    EXPECT_EQ(loop->audioSourceState, AudioSourceState::PausedByLowSettings);
    EXPECT_TRUE(once->IsPlaying());
    EXPECT_EQ(once->audioSource->spatialBlend, 0);
    EXPECT_FALSE(silent->IsPlaying());
    for (int time = 0; time < 2; ++time) {
        setQuality(2);
        Step(60);
        EXPECT_TRUE(loop->IsPlaying() && loop->audioSource->IsPlaying());
        EXPECT_EQ(loop->audioSource->spatialBlend, 1);
        EXPECT_EQ(loop->audioSource->minimumDistance, 20);
        EXPECT_EQ(loop->audioSource->maximumDistance, 50);
        setQuality(0);
        EXPECT_EQ(loop->audioSourceState, AudioSourceState::PausedByLowSettings);
    }
    EXPECT_EQ(audio->audioPool.size(), 2u);
}

TEST_F(AudioManagerTest, SoundsOfARaceAreDownloaded) {
    World::CreateObject("Content").Add<AddressableManager>();
    audio = Template::Load("audio/manager.json")->Instantiate()->Get<AudioManager>();
    Step();
    audio->PlayOnGameIntroSounds();
    EXPECT_TRUE(StepUntil([&] { return audio->cacheAudios.size() == 3; }));

    // Two at once, neither of them there yet: one download serves both. A third is given up meanwhile.
    audio->ambientGrp.SetMainMenuCollection();
    EXPECT_TRUE(audio->cacheAudios.empty());
    AudioData waves = Sound(SoundType::Beach1);
    waves.audioClip = {};
    waves.audioClipAssetRef.key = "SOUND_SEA";
    const auto data = std::make_shared<AudioData>(waves);
    SoundEffect *first = audio->ambientGrp.PlaySFX(data), *second = audio->ambientGrp.PlaySFX(data);
    audio->ambientGrp.PlaySFX(data)->StopSource();
    EXPECT_EQ(first->audioSourceState, AudioSourceState::Downloading);
    EXPECT_TRUE(StepUntil([&] { return first->IsPlaying() && second->IsPlaying(); }));
    EXPECT_TRUE(first->audioSource->clip);
    EXPECT_EQ(first->audioSource->clip, second->audioSource->clip);
    EXPECT_EQ(audio->cacheAudios.size(), 1u);
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(AudioManagerTest, ControlsFollowTheirGroup) {
    Start({});
    audio->SetVolumeLevelSetting(AudioComponentSettingType::Bgm, 0.25f);
    audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
    SceneObject& controls = *Template::FromJson(R"({"children": [
        {"name": "Music", "components": [{"type": "Slider"}, {"type": "AudioSlider", "group": "Bgm"}]},
        {"name": "Sound", "components": [{"type": "Toggle"}, {"type": "AudioToggle", "group": "Sfx"}]}]})",
                                                "controls")
                                 ->Instantiate();
    Slider& slider = *controls.GetInChildren<Slider>();
    Toggle& toggle = *controls.GetInChildren<Toggle>();
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(slider.Value(), 0.25f);
        EXPECT_FALSE(toggle.IsOn());
        slider.SetValue(0); // as low as it goes
        toggle.SetOn(true);
        EXPECT_EQ(audio->MusicVolume(), 0.0001f);
        EXPECT_TRUE(audio->IsSoundOn());
        controls.SetActive(false);
        audio->SetVolumeLevelSetting(AudioComponentSettingType::Bgm, 0.25f);
        audio->SetVolumeIsOn(AudioComponentSettingType::Sfx, false);
        controls.SetActive(true);
    }
}

} // namespace zento
