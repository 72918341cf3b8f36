#pragma once
#include "engine/object/Event.h"

#include <string>

namespace engine {

class SoundLevels;

// The sound of the whole game. Without a sound card, or before Start, everything goes on as if it were heard.
class Audio {
public:
    static bool Start(); // false when there is nothing to play on
    static void Stop();
    static void Update(); // for the frame loop, when everything is in its place
    static bool IsRunning();
    static void SetPaused(bool paused); // everything, as when nobody looks at the game

    struct Configuration {
        int bufferSize = 1024; // samples that the card takes at a time: fewer answer sooner, and stutter sooner
    };
    static const Configuration& CurrentConfiguration();
    static bool Reset(const Configuration& configuration); // sounds go on where they are
    static Event<bool> configurationChanged;               // true: the sound goes to another device now

    // Writes what would be heard to a WAV file, frame by frame, in place of playing it.
    static void StartRecording(const std::string& file);
    static bool StopRecording();          // false when the file could not be written
    static SoundLevels* RecordedLevels(); // of what is being recorded; none when nothing is

private:
    static void ShareVoices(float seconds);
};

} // namespace engine
