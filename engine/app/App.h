#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace engine {

// The settings from the command line. `./play --help` describes the options.
struct AppOptions {
    std::string scene;                                 // scene to start with
    std::string dataFolder;                            // folder for saved games, caches and logs; if empty, a folder in the player's home
    std::string contentFolder = "build/content/files"; // folder of the built-in content
    std::string backend;                               // URL of the backend; if empty, the game uses the URL from its own settings
    std::string link;                                  // link that opened the game, such as an invitation to a race

    std::string script;          // file with commands for the PlayDriver; if empty, a person plays
    std::string outFolder = "."; // folder for the script's screenshots and states

    std::vector<std::pair<std::string, std::string>> preferences; // keys and texts to store at the start; an empty text deletes the preference

    std::string soundFile;          // WAV file that the sound is recorded to, instead of being played
    int width = 1280, height = 720; // size of the window in pixels
    bool isFullScreen = false;
    bool isHeadless = false; // true: there is no window and no picture, and sound is only produced for `soundFile`

    uint64_t seed = 0;          // seed for random numbers; if 0, the numbers are different in every run
    float stepSeconds = 0;      // if above 0, game time advances by this many seconds per frame, however long the frame really takes
    bool writesGameLog = false; // true: the game logs what it does in detail
};

// The program as a whole. `main` calls ReadCommandLine, Start, Run and Stop, in this order. To see how the engine works, start with
// `Frame` in App.cpp: it lists everything that happens in a frame.
class App {
public:
    // Stores the arguments in `options`. If an argument isn't valid, prints the reason and returns false.
    static bool ReadCommandLine(int argumentCount, char** arguments, AppOptions& options);

    static bool Start(const AppOptions& options); // opens the window, starts the engine and loads the first scene; returns false if one of these fails
    static void Run();                            // runs frames until the game quits, the window is closed, or the process is told to end (Ctrl+C, for example)
    static void Stop();                           // saves the preferences and shuts down the engine

    // Runs a single frame. `realSeconds` is the time that passes in it; if not set, the time since the last frame is measured.
    static void Frame(std::optional<float> realSeconds = {});

    static void Quit(int exitCode = 0); // ends the game after the current frame
    static int ExitCode();
    static const AppOptions& Options();
};

} // namespace engine
