#include "engine/audio/Audio.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/EngineSound.h"
#include "engine/audio/SoundLevels.h"
#include "engine/data/Files.h"
#include "tests/support/TestWorld.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace engine {

namespace {

std::shared_ptr<const AudioClip> Tone(float seconds, float frequency = 441, float amplitude = 0.5f) {
    std::vector<int16_t> samples(size_t(seconds * 44100));
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = int16_t(32767 * amplitude * std::sin(2 * pi * frequency * float(i) / 44100));
    return AudioClip::FromSamples(samples, 1, 44100);
}

struct Loudness {
    double left = 0, right = 0; // root mean square, 0 to 1
    int largestStep = 0;        // between neighbouring samples: a click
};

std::string ReadAll(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return bytes.str();
}

} // namespace

class AudioTest : public TestWorld {
public:
    AudioSource& Source(std::shared_ptr<const AudioClip> clip) {
        AudioSource& source = World::CreateObject("Source").Add<AudioSource>();
        source.clip = clip;
        return source;
    }
    // What the listener gets meanwhile.
    Loudness Listen(const std::function<void()>& act) {
        const std::string path = std::filesystem::temp_directory_path() / ("heard" + std::to_string(::getpid()) + ".wav");
        Audio::StartRecording(path);
        act();
        EXPECT_TRUE(Audio::StopRecording());
        const auto heard = AudioClip::FromAsset(path, ReadAll(path));
        std::filesystem::remove(path);
        Loudness loudness;
        const std::vector<int16_t>& samples = heard->Samples();
        for (size_t i = 0; i + 1 < samples.size(); i += 2) {
            loudness.left += std::pow(samples[i] / 32768.0, 2);
            loudness.right += std::pow(samples[i + 1] / 32768.0, 2);
            if (i >= 2) loudness.largestStep = std::max(loudness.largestStep, std::abs(samples[i] - samples[i - 2]));
        }
        loudness.left = std::sqrt(loudness.left / heard->SampleCount());
        loudness.right = std::sqrt(loudness.right / heard->SampleCount());
        return loudness;
    }
    Loudness Listen(int frames) {
        return Listen([&] { Step(frames); });
    }
};

TEST_F(AudioTest, SourcesKeepTimeWithoutASoundCard) {
    AudioSource& source = Source(Tone(0.1f));
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    Step(3); // at 0, 0.02, 0.04
    EXPECT_NEAR(source.PlayedTime(), 0.04f, 1e-4);
    source.Pause();
    EXPECT_FALSE(source.IsPlaying());
    Step(10);
    source.Unpause();
    EXPECT_TRUE(source.IsPlaying());
    Time::SetScale(0); // sounds go on when the game stands
    Step(2);
    EXPECT_TRUE(source.IsPlaying());
    Step(2);
    EXPECT_FALSE(source.IsPlaying());

    source.Play();
    source.loop = true; // also while it plays
    Step(20);
    EXPECT_TRUE(source.IsPlaying());
    source.pitch = 2;
    source.PlayOnce(Tone(0.1f));
    source.Play();
    Step(2);
    EXPECT_NEAR(source.PlayedTime(), 0.04f, 1e-4);
    source.clip = Asset<AudioClip>(); // its sound ends with it
    EXPECT_TRUE(source.IsPlaying());  // the one over it does not
    Step(3);
    EXPECT_FALSE(source.IsPlaying());
    source.clip = Tone(1);
    source.Play();
    source.SetEnabled(false);
    EXPECT_FALSE(source.IsPlaying());

    const Ref<AudioSource> thrownAway = &AudioSource::PlayAt(Tone(0.1f), {1, 2, 3});
    Step(3);
    EXPECT_TRUE(thrownAway && thrownAway->IsPlaying());
    Step(5);
    EXPECT_FALSE(thrownAway);
}

TEST_F(AudioTest, ListenersHearPlaceAndDistance) {
    World::CreateObject("Ears").Add<AudioListener>().transform.SetEuler({0, 90, 0}); // looks along x
    AudioSource& source = Source(Tone(1));
    source.loop = true;
    source.Play();
    const Loudness flat = Listen(25);
    EXPECT_NEAR(flat.left, flat.right, 0.001);
    EXPECT_GT(flat.left, 0.15);

    source.spatialBlend = 1;
    source.minimumDistance = 2;
    source.transform.SetPosition({0, 0, 2}); // to the left of who looks along x
    const Loudness near = Listen(25);
    EXPECT_GT(near.left, 3 * near.right);
    source.transform.SetPosition({0, 0, 8});
    EXPECT_NEAR(Listen(25).left / near.left, 0.25, 0.02);

    const struct {
        Rolloff rolloff;
        float distance, expected;
    } cases[] = {{Rolloff::Logarithmic, 1, 1},
                 {Rolloff::Logarithmic, 20, 0.1f},
                 {Rolloff::Logarithmic, 200, 0},
                 {Rolloff::Linear, 51, 0.5f},
                 {Rolloff::Custom, 50, 0.3f}};
    source.maximumDistance = 100;
    source.customRolloff = Curve::Linear(0, 0.6f, 1, 0);
    for (const auto& each : cases) {
        source.rolloff = each.rolloff;
        EXPECT_NEAR(source.VolumeAt(each.distance), each.expected, 1e-3);
    }
}

TEST_F(AudioTest, TheLoudestOfManyAreHeardAndNothingClicks) {
    for (int i = 0; i < 200; ++i) {
        AudioSource& murmur = Source(Tone(1, 300, 0.01f));
        murmur.loop = true;
        murmur.volume = 0.01f;
        murmur.Play();
    }
    Step();
    AudioSource& loud = Source(Tone(2, 441, 0.5f));
    loud.Play();
    EXPECT_GT(Listen(10).left, 0.15); // goes on where it is when the device changes
    const Loudness heard = Listen([&] {
        Step(10);
        loud.Pause();
        Step(5);
        loud.Unpause();
        Step(5);
        loud.Stop();
        Step(5);
    });
    EXPECT_LT(heard.largestStep, 1600); // the tone itself makes 730
}

TEST_F(AudioTest, MixersSetVolumesAndMoveBetweenSnapshots) {
    const auto mixer = AudioMixer::Load("audio/mixer.json");
    ASSERT_TRUE(mixer);
    const auto music = mixer->FindGroup("Music");
    mixer->TransitionTo("MainMenu", 0);
    const float open = music->Gain();
    mixer->SetVolume("MusicVolume", 20 * std::log10(0.5f));
    EXPECT_NEAR(music->Gain(), open / 2, 1e-4);
    mixer->SetVolume("MusicVolume", -80);
    EXPECT_EQ(music->Gain(), 0);
    mixer->SetVolume("MusicVolume", 0);

    mixer->TransitionTo("GamePause", 0.4f);
    const float target = DecibelsToGain(mixer->FindSnapshot("GamePause")->groups.at("Ambient").volume);
    const auto ambient = mixer->FindGroup("Ambient");
    const float before = ambient->snapshotLevel.gain;
    Time::SetScale(0.0001f); // as in a pause
    Step(10);
    EXPECT_NEAR(ambient->snapshotLevel.gain, (before + target) / 2, 0.02);
    Step(11);
    EXPECT_NEAR(ambient->snapshotLevel.gain, target, 1e-4);
    EXPECT_EQ(mixer->FindGroup("CarEngine")->parent, ambient);
    mixer->TransitionTo("MainMenu", 0);

    const auto filter = AudioMixer::Load("audio/filter.json");
    ASSERT_TRUE(filter);
    const struct { float health, muffling; } cases[] = {{50, 0}, {25, 0.5f}, {0, 1}, {100, 0}};
    const float whole = filter->FindSnapshot("Hurt")->groups.at("Filter").muffling;
    for (const auto& each : cases) {
        filter->Blend({{"Healthy", each.health}, {"Hurt", 50 - each.health}}, 0);
        EXPECT_NEAR(mixer->FindGroup("Effects")->Muffling(), each.muffling * whole, 1e-4) << each.health;
    }
    filter->TransitionTo("Healthy", 0);
    EXPECT_TRUE(complaints.empty());
    EXPECT_FALSE(mixer->SetVolume("Volume", 0));
}

TEST_F(AudioTest, MixersThatSendToEachOtherAreRejected) {
    struct MixerFiles : AssetFiles::Source {
        const std::map<std::string, std::string> files{{"first.json", R"({"output": "second.json#Second", "groups": [{"name": "First"}]})"},
                                                       {"second.json", R"({"output": "first.json#First", "groups": [{"name": "Second"}]})"},
                                                       {"own.json", R"({"output": "own.json#Own", "groups": [{"name": "Own"}]})"}};
        bool Has(const std::string& path) const override { return files.contains(path); }
        std::shared_ptr<const std::string> Read(const std::string& path) const override { return std::make_shared<std::string>(files.at(path)); }
    };
    const auto mixers = std::make_shared<MixerFiles>();
    AssetFiles::Mount(mixers);
    for (const char* path : {"first.json", "own.json"}) {
        complaints.clear();
        EXPECT_FALSE(AudioMixer::Load(path));
        EXPECT_FALSE(complaints.empty()) << path;
    }
    AssetFiles::Unmount(mixers.get());
}

TEST_F(AudioTest, RecordingsTellHowLoudEachGroupIs) {
    const auto mixer = AudioMixer::FromJson(R"({"groups": [{"name": "Music"}, {"name": "Effects"}]})", "mixer");
    AudioSource& source = Source(Tone(1, 441, 0.5f));
    source.output = mixer->FindGroup("Music");
    Listen([&] {
        Step(10); // silentDecibels
        source.Play();
        Step(30);
        const SoundLevels& levels = *Audio::RecordedLevels();
        EXPECT_NEAR(levels.LevelReachedFor("Music", 0.6f), -12, 1);                                 // half of its power on each side
        EXPECT_NEAR(levels.LevelReachedFor("Music", 0.6f), levels.LevelReachedFor("all", 0.6f), 2); // the device places it a little softer
        EXPECT_EQ(levels.LevelReachedFor("Music", 0.95f), silentDecibels);
        EXPECT_EQ(levels.LevelReachedFor("Effects", 0), silentDecibels);
        EXPECT_LT(levels.Peak(), -3);
    });
}

TEST_F(AudioTest, EngineLoopsFadeIntoEachOther) {
    EngineSound& engine = World::CreateObject("Engine").Add<EngineSound>();
    for (float rpm = 0; rpm <= 9000; rpm += 100)
        for (float load : {0.0f, 0.4f, 1.0f}) {
            float sum = 0;
            for (float weight : engine.LayerVolumes(rpm, load)) sum += weight * weight;
            EXPECT_NEAR(sum, 1, 1e-4) << rpm << " " << load;
        }
    EXPECT_NEAR(engine.LayerVolumes(900, 1)[EngineSound::Idle], 1, 1e-4);
    EXPECT_NEAR(engine.LayerVolumes(4800, 0)[EngineSound::MiddleOff], 1, 1e-4);
    EXPECT_NEAR(engine.LayerVolumes(9000, 1)[EngineSound::HighOn], 1, 1e-4);

    engine.spatialBlend = 0;
    for (auto clip : {&EngineSound::idleClip, &EngineSound::lowOnClip, &EngineSound::midOnClip}) engine.*clip = Asset<AudioClip>(Tone(1));
    engine.load = 1;
    EXPECT_LT(Listen(10).left, 0.001); // off
    engine.rpm = 2500;
    Step(30);
    EXPECT_GT(Listen(10).left, 0.15);
    EXPECT_EQ(World::Copy(engine.object).GetAllInChildren<AudioSource>().size(), size_t(EngineSound::LayerCount));
}

TEST_F(AudioTest, ClipsAreReadFromWavAndOggAndBrokenOnesAreRefused) {
    const std::string wav = WriteWav(Tone(0.1f)->Samples(), 1, 44100);
    EXPECT_EQ(AudioClip::FromAsset("a.wav", wav)->Samples(), Tone(0.1f)->Samples());
    const auto ogg = AudioClip::FromAsset("beep.ogg", ReadAll("tests/audio/beep.ogg"));
    ASSERT_TRUE(ogg);
    EXPECT_EQ(ogg->SampleCount(), 2205);
    EXPECT_EQ(ogg->SampleRate(), 22050);
    for (size_t length : {0, 11, 20, 36, 43}) AudioClip::FromAsset("cut.wav", wav.substr(0, length)); // no crash
    complaints.clear();
    std::string broken = wav;
    broken[22] = 7; // channels
    for (const std::string& bytes : {std::string("noise"), broken, ReadAll("tests/audio/beep.ogg").substr(0, 100)})
        EXPECT_FALSE(AudioClip::FromAsset("x.wav", bytes));
    EXPECT_EQ(complaints.size(), 3u);
}

} // namespace engine
