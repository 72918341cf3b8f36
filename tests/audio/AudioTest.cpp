#include "engine/audio/Audio.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/EngineSound.h"
#include "engine/audio/SoundDevice.h"
#include "engine/audio/SoundLevels.h"
#include "engine/data/Files.h"
#include "tests/support/TestWorld.h"

#include <chrono>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

namespace engine {

namespace {

// Returns a sine wave. The frequency is in hertz, the amplitude from 0 to 1.
std::shared_ptr<const AudioClip> Tone(float seconds, float frequency = 441, float amplitude = 0.5f) {
    constexpr int sampleRate = 44100;
    std::vector<int16_t> samples(size_t(seconds * sampleRate));
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = int16_t(32767 * amplitude * std::sin(2 * pi * frequency * float(i) / sampleRate));
    return AudioClip::FromSamples(samples, 1, sampleRate);
}

struct Loudness {
    double left = 0, right = 0; // root mean square of the samples, from 0 to 1
    int largestStep = 0;        // largest difference between two consecutive samples on the left; a click makes it large
};

Loudness MeasureLoudness(const AudioClip& stereoClip) {
    Loudness loudness;
    const std::vector<int16_t>& samples = stereoClip.Samples();
    for (size_t i = 0; i + 1 < samples.size(); i += 2) {
        loudness.left += std::pow(samples[i] / 32768.0, 2);
        loudness.right += std::pow(samples[i + 1] / 32768.0, 2);
        if (i >= 2) loudness.largestStep = std::max(loudness.largestStep, std::abs(samples[i] - samples[i - 2]));
    }
    loudness.left = std::sqrt(loudness.left / stereoClip.SampleCount());
    loudness.right = std::sqrt(loudness.right / stereoClip.SampleCount());
    return loudness;
}

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return bytes.str();
}

} // namespace

// Only the test that needs a sound device opens it. In all others, sounds run as usual, but can only be heard in recordings.
class AudioTest : public TestWorld {
public:
    AudioSource& CreateSource(std::shared_ptr<const AudioClip> clip) {
        AudioSource& source = World::CreateObject("Source").Add<AudioSource>();
        source.clip = clip;
        return source;
    }

    // Records what the listener hears while `act` runs, and returns how loud it is.
    Loudness RecordWhile(const std::function<void()>& act) {
        const std::string path = std::filesystem::temp_directory_path() / ("recording" + std::to_string(::getpid()) + ".wav");
        Audio::StartRecording(path);
        act();
        EXPECT_TRUE(Audio::StopRecording());
        const auto recording = AudioClip::FromAsset(path, ReadFile(path));
        std::filesystem::remove(path);
        return MeasureLoudness(*recording);
    }
    Loudness RecordFrames(int frames) {
        return RecordWhile([&] { Step(frames); });
    }
};

TEST_F(AudioTest, ClipCanBePausedAndEndsEvenWhileGameTimeStandsStill) {
    AudioSource& source = CreateSource(Tone(0.1f));
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    Step(3); // the sound begins in the first of these frames
    EXPECT_NEAR(source.PlayedTime(), 0.04f, 1e-4);

    source.Pause();
    EXPECT_FALSE(source.IsPlaying());
    Step(10); // 0.2 s, longer than the clip
    source.Unpause();
    EXPECT_TRUE(source.IsPlaying());

    Time::SetScale(0);
    Step(2); // up to 0.08 s
    EXPECT_TRUE(source.IsPlaying());
    Step(2); // up to 0.12 s
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, LoopingCanBeTurnedOnWhileTheClipPlays) {
    AudioSource& source = CreateSource(Tone(0.1f));
    source.Play();
    source.loop = true;
    Step(20); // 0.4 s
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(AudioTest, PitchAlsoChangesTheSpeed) {
    AudioSource& source = CreateSource(Tone(0.1f));
    source.pitch = 2;
    source.Play();
    Step(2); // the sound begins in the first of these frames
    EXPECT_NEAR(source.PlayedTime(), 2 * 0.02f, 1e-4);
}

TEST_F(AudioTest, RemovingTheClipDoesNotStopTheSoundsOfPlayOnce) {
    AudioSource& source = CreateSource(Tone(0.1f));
    source.loop = true; // only applies to the clip
    source.Play();
    source.PlayOnce(Tone(0.1f));
    Step(2);

    source.clip = Asset<AudioClip>();
    EXPECT_TRUE(source.IsPlaying());
    Step(10); // 0.2 s
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, DisabledSourceStops) {
    AudioSource& source = CreateSource(Tone(1));
    source.Play();
    source.SetEnabled(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, SourceOfPlayAtIsDestroyedWhenItsSoundEnds) {
    const Ref<AudioSource> source = &AudioSource::PlayAt(Tone(0.1f), {1, 2, 3});
    Step(3); // up to 0.04 s
    EXPECT_TRUE(source && source->IsPlaying());
    Step(5); // up to 0.14 s
    EXPECT_FALSE(source);
}

TEST_F(AudioTest, SoundComesFromThePositionOfItsSource) {
    AudioListener& listener = World::CreateObject("Listener").Add<AudioListener>();
    listener.transform.SetEuler({0, 90, 0}); // looks along the x axis, so +z is to its left
    AudioSource& source = CreateSource(Tone(1));
    source.loop = true;
    source.Play();
    constexpr int frames = 25; // half a second

    source.spatialBlend = 0;
    const Loudness withoutPosition = RecordFrames(frames);
    EXPECT_NEAR(withoutPosition.left, withoutPosition.right, 0.001);
    EXPECT_GT(withoutPosition.left, 0.15);

    source.spatialBlend = 1;
    source.minimumDistance = 2;
    source.transform.SetPosition({0, 0, 2});
    const Loudness near = RecordFrames(frames);
    EXPECT_GT(near.left, 3 * near.right);

    source.transform.SetPosition({0, 0, 8});
    const Loudness far = RecordFrames(frames);
    EXPECT_NEAR(far.left / near.left, 2.0 / 8, 0.02);
}

TEST_F(AudioTest, RolloffDeterminesTheVolumeAtEachDistance) {
    AudioSource& source = CreateSource(Tone(1));
    source.minimumDistance = 2;
    source.maximumDistance = 100;
    source.customRolloff = Curve::Linear(0, 0.6f, 1, 0); // falls from 0.6 to 0 at the maximum distance
    const struct {
        Rolloff rolloff;
        float distance, expectedVolume;
    } cases[] = {
        {Rolloff::Logarithmic, 1, 1},          // nearer than the minimum distance
        {Rolloff::Logarithmic, 20, 2.0f / 20}, // ten times the minimum distance
        {Rolloff::Logarithmic, 200, 0},        // twice the maximum distance
        {Rolloff::Linear, 51, 0.5f},           // in the middle between the minimum and the maximum distance
        {Rolloff::Custom, 50, 0.3f},           // in the middle of the curve
    };
    for (const auto& [rolloff, distance, expectedVolume] : cases) {
        source.rolloff = rolloff;
        EXPECT_NEAR(source.VolumeAt(distance), expectedVolume, 1e-3) << int(rolloff) << " at " << distance << " m";
    }
}

TEST_F(AudioTest, LoudSoundIsHeardAmongManyQuietOnes) {
    for (int i = 0; i < 200; ++i) {
        AudioSource& quietSource = CreateSource(Tone(1, 300, 0.01f));
        quietSource.loop = true;
        quietSource.volume = 0.01f;
        quietSource.Play();
    }
    Step();
    AudioSource& loudSource = CreateSource(Tone(2, 441, 0.5f));
    loudSource.Play();

    // The recording replaces the sound device. Sounds that are already playing continue on it.
    EXPECT_GT(RecordFrames(10).left, 0.15);
}

TEST_F(AudioTest, PausingAndStoppingASoundMakesNoClicks) {
    AudioSource& source = CreateSource(Tone(2, 441, 0.5f));
    source.Play();
    Step(10); // until the tone is heard

    const Loudness loudness = RecordWhile([&] {
        Step(10);
        source.Pause();
        Step(5);
        source.Unpause();
        Step(5);
        source.Stop();
        Step(5);
    });
    EXPECT_LT(loudness.largestStep, 1600); // the tone itself has steps of 730
}

TEST_F(AudioTest, VoicesOnlyFadeOutWhileTheDevicePlays) {
    if (!SoundDevice::Open(Audio::CurrentConfiguration().bufferSize)) GTEST_SKIP() << "there is no sound device";
    const auto silence = Tone(0.1f, 441, 0);
    std::vector<Voice> voices(SoundDevice::voiceCount);
    for (Voice& voice : voices) EXPECT_TRUE(voice.Start(silence, 0, {.loops = true}));
    const auto isAVoiceFree = [&] { return Voice().Start(silence, 0, {}); };
    const auto waitLongerThanAFadeOut = [] { std::this_thread::sleep_for(std::chrono::milliseconds(100)); };

    SoundDevice::SetPaused(true);
    voices.clear(); // fades them out
    waitLongerThanAFadeOut();
    EXPECT_FALSE(isAVoiceFree()); // another sound would cut them off with a click
    SoundDevice::SetPaused(false);
    waitLongerThanAFadeOut();
    EXPECT_TRUE(isAVoiceFree());
    SoundDevice::Close();
}

class AudioMixerTest : public AudioTest {
public:
    // Mixers are only loaded once, so all tests share them.
    std::shared_ptr<AudioMixer> mixer = AudioMixer::Load("audio/mixer.json");
    std::shared_ptr<AudioMixer> filter = AudioMixer::Load("audio/filter.json"); // the whole output of `mixer` goes through its only group

    void SetUp() override {
        ASSERT_TRUE(mixer && filter);
        mixer->TransitionTo("MainMenu", 0);
    }
    void TearDown() override {
        mixer->TransitionTo("MainMenu", 0);
        filter->TransitionTo("Healthy", 0);
    }
};

TEST_F(AudioMixerTest, VolumesAreSetInDecibels) {
    const auto music = mixer->FindGroup("Music");
    const float fullGain = music->Gain();
    const float halfVolume = 20 * std::log10(0.5f); // dB
    mixer->SetVolume("MusicVolume", halfVolume);
    EXPECT_NEAR(music->Gain(), fullGain / 2, 1e-4);
    mixer->SetVolume("MusicVolume", silentDecibels);
    EXPECT_EQ(music->Gain(), 0);
    mixer->SetVolume("MusicVolume", 0);
    EXPECT_TRUE(complaints.empty());

    EXPECT_FALSE(mixer->SetVolume("Volume", 0)); // there is no volume with this name
}

TEST_F(AudioMixerTest, TransitionToASnapshotRunsInRealTime) {
    const auto ambient = mixer->FindGroup("Ambient");
    EXPECT_EQ(mixer->FindGroup("CarEngine")->parent, ambient);
    const float startGain = ambient->snapshotLevel.gain;
    const float targetGain = DecibelsToGain(mixer->FindSnapshot("GamePause")->groups.at("Ambient").volume);

    mixer->TransitionTo("GamePause", 0.4f);
    Time::SetScale(0.0001f); // the game almost stands still
    Step(10);                // 0.2 s
    EXPECT_NEAR(ambient->snapshotLevel.gain, (startGain + targetGain) / 2, 0.02);
    Step(11); // until the transition is over
    EXPECT_NEAR(ambient->snapshotLevel.gain, targetGain, 1e-4);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(AudioMixerTest, SnapshotsAreBlendedByTheirWeights) {
    // The snapshot "Hurt" muffles the sound, and "Healthy" doesn't.
    const float fullMuffling = filter->FindSnapshot("Hurt")->groups.at("Filter").muffling;
    const struct {
        float healthyWeight, hurtWeight;
        float expectedMuffling;
    } cases[] = {
        {.healthyWeight = 50, .hurtWeight = 0, .expectedMuffling = 0},
        {.healthyWeight = 25, .hurtWeight = 25, .expectedMuffling = fullMuffling / 2},
        {.healthyWeight = 0, .hurtWeight = 50, .expectedMuffling = fullMuffling},
        {.healthyWeight = 100, .hurtWeight = -50, .expectedMuffling = 0}, // a negative weight counts as 0
    };
    for (const auto& [healthyWeight, hurtWeight, expectedMuffling] : cases) {
        filter->Blend({{"Healthy", healthyWeight}, {"Hurt", hurtWeight}}, 0);
        EXPECT_NEAR(mixer->FindGroup("Effects")->Muffling(), expectedMuffling, 1e-4) << healthyWeight;
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(AudioTest, MixersWithCircularOutputsAreRejected) {
    struct MixerFiles : AssetFiles::Source {
        const std::map<std::string, std::string> files{
            {"first.json", R"({"output": "second.json#Second", "groups": [{"name": "First"}]})"},
            {"second.json", R"({"output": "first.json#First", "groups": [{"name": "Second"}]})"},
            {"own.json", R"({"output": "own.json#Own", "groups": [{"name": "Own"}]})"},
        };
        bool Has(const std::string& path) const override { return files.contains(path); }
        std::shared_ptr<const std::string> Read(const std::string& path) const override { return std::make_shared<std::string>(files.at(path)); }
    };
    const auto mixerFiles = std::make_shared<MixerFiles>();
    AssetFiles::Mount(mixerFiles);

    for (const char* path : {"first.json", "own.json"}) {
        complaints.clear();
        EXPECT_FALSE(AudioMixer::Load(path));
        EXPECT_FALSE(complaints.empty()) << path;
    }

    AssetFiles::Unmount(mixerFiles.get());
}

TEST_F(AudioTest, RecordingMeasuresTheLevelOfEachMixerGroup) {
    const auto mixer = AudioMixer::FromJson(R"({"groups": [{"name": "Music"}, {"name": "Effects"}]})", "mixer");
    AudioSource& source = CreateSource(Tone(1, 441, 0.5f));
    source.output = mixer->FindGroup("Music");

    RecordWhile([&] {
        // The music plays for three quarters of the time.
        Step(10); // 0.2 s
        source.Play();
        Step(30); // 0.6 s

        const SoundLevels& levels = *Audio::RecordedLevels();
        const float musicLevel = levels.LevelReachedFor("Music", 0.6f);  // the level in 60 % of the time
        EXPECT_NEAR(musicLevel, -12, 1);                                 // the tone has -9 dB, and each channel gets half of its power
        EXPECT_NEAR(musicLevel, levels.LevelReachedFor("all", 0.6f), 2); // the sound device makes it a little quieter
        EXPECT_EQ(levels.LevelReachedFor("Music", 0.95f), silentDecibels);
        EXPECT_EQ(levels.LevelReachedFor("Effects", 0), silentDecibels); // no sound belongs to this group
        EXPECT_LT(levels.Peak(), -3);
    });
}

TEST_F(AudioTest, EngineSoundBlendsItsLoopsAtConstantLoudness) {
    EngineSound& engine = World::CreateObject("Engine").Add<EngineSound>();
    for (float rpm = 0; rpm <= 9000; rpm += 100)
        for (float load : {0.0f, 0.4f, 1.0f}) {
            float power = 0;
            for (float volume : engine.LayerVolumes(rpm, load)) power += volume * volume;
            EXPECT_NEAR(power, 1, 1e-4) << rpm << " " << load;
        }

    // At the speeds of its recordings, only the one for this speed is heard.
    EXPECT_NEAR(engine.LayerVolumes(engine.idleSpeed, 1)[EngineSound::Idle], 1, 1e-4);
    EXPECT_NEAR(engine.LayerVolumes(engine.middleSpeed, 0)[EngineSound::MiddleOff], 1, 1e-4);
    EXPECT_NEAR(engine.LayerVolumes(9000, 1)[EngineSound::HighOn], 1, 1e-4); // faster than all recordings
}

TEST_F(AudioTest, EngineIsOnlyHeardWhileItRuns) {
    EngineSound& engine = World::CreateObject("Engine").Add<EngineSound>();
    engine.spatialBlend = 0;
    engine.idleClip = Asset<AudioClip>(Tone(1));
    engine.lowOnClip = Asset<AudioClip>(Tone(1));
    engine.midOnClip = Asset<AudioClip>(Tone(1));
    engine.load = 1;

    engine.rpm = 0;
    EXPECT_LT(RecordFrames(10).left, 0.001);

    engine.rpm = 2500;
    Step(30); // the sound follows the engine within 0.6 s
    EXPECT_GT(RecordFrames(10).left, 0.15);
}

TEST_F(AudioTest, CopiedEngineSoundCreatesItsOwnSources) {
    EngineSound& engine = World::CreateObject("Engine").Add<EngineSound>();
    Step();
    SceneObject& copy = World::Copy(engine.object); // must not also copy the sources of the original
    EXPECT_EQ(copy.GetAllInChildren<AudioSource>().size(), size_t(EngineSound::LayerCount));
}

TEST_F(AudioTest, ReadsWavAndOggFiles) {
    const auto tone = Tone(0.1f);
    const std::string wav = WriteWav(tone->Samples(), 1, 44100);
    EXPECT_EQ(AudioClip::FromAsset("a.wav", wav)->Samples(), tone->Samples());

    constexpr int oggSampleRate = 22050;
    const auto oggClip = AudioClip::FromAsset("beep.ogg", ReadFile("tests/audio/beep.ogg"));
    ASSERT_TRUE(oggClip);
    EXPECT_EQ(oggClip->SampleRate(), oggSampleRate);
    EXPECT_EQ(oggClip->SampleCount(), oggSampleRate / 10); // 0.1 s
}

TEST_F(AudioTest, RejectsDamagedSoundFiles) {
    const std::string wav = WriteWav(Tone(0.1f)->Samples(), 1, 44100);
    const std::string ogg = ReadFile("tests/audio/beep.ogg");

    // Files that are cut off within their header must not crash the game.
    for (size_t length : {0, 11, 20, 36, 43}) AudioClip::FromAsset("cut.wav", wav.substr(0, length));

    complaints.clear();
    constexpr size_t channelCountPosition = 22; // position in a WAV file
    std::string wavWithSevenChannels = wav;
    wavWithSevenChannels[channelCountPosition] = 7;
    for (const std::string& bytes : {std::string("noise"), wavWithSevenChannels, ogg.substr(0, 100)}) EXPECT_FALSE(AudioClip::FromAsset("x.wav", bytes));
    EXPECT_EQ(complaints.size(), 3u);
}

} // namespace engine
