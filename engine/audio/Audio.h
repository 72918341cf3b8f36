#pragma once
#include "engine/object/Event.h"

#include <string>
#include <vector>

// How the classes in this folder work together:
//
// AudioClip       a sound that was loaded from a file
// AudioSource     component that plays clips
// EngineSound     component for the sound of a car's engine; uses several AudioSources
// AudioListener   component that marks the position from which the player hears
// AudioMixer      volumes of groups of sources, such as music or effects
// Audio           functions for the frame loop, and the settings of the sound device
// SoundDevice     plays the loudest sounds through the OpenAL library; not used outside this folder
// SoundLevels     measures how loud a recording is
//
// To see what happens in a frame, start with Audio::Update.
namespace engine {

class SoundLevels;

// The sound of the whole game. If there is no sound device, all sources still run as usual, but can't be heard.
class Audio {
public:
    static bool Start(); // opens the sound device; returns false if there is none
    static void Stop();
    static void Update(); // call once per frame, after all objects have moved
    static bool IsRunning();
    static void SetPaused(bool paused); // silences the game, for example while its window is minimised; the sources continue

    struct Configuration {
        int bufferSize = 1024; // samples that are calculated at a time; a smaller buffer means less delay, but the sound may stutter
    };
    static const Configuration& CurrentConfiguration();
    // Opens the sound device again with these settings. All sounds continue where they are. Returns false if there is no device.
    static bool Reset(const Configuration& configuration);
    static Event<bool> configurationChanged; // raised with `true` when the sound continues on another device

    // Starts to write the sound of the game into a WAV file instead of playing it. Each frame adds exactly its own duration to the file.
    static void StartRecording(const std::string& file);
    static bool StopRecording();          // returns false if the file can't be written
    static SoundLevels* RecordedLevels(); // the levels of the current recording, or null

private:
    struct PlayingSound;
    static std::vector<PlayingSound> FindAudibleSounds(float seconds);
    static void AssignVoices(std::vector<PlayingSound> sounds, float seconds);
};

} // namespace engine
