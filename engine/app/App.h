#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace engine {

// What the command line may say; see `./play --help`.
struct AppOptions {
    std::string scene;      // the first scene; empty: the game's own
    std::string dataFolder; // saves and caches
    std::string contentFolder = "build/content/files";
    std::string backend;                                          // URL; empty: the setting of the game
    std::string link;                                             // that the game is opened by
    std::string script;                                           // commands for the play driver
    std::string outFolder = ".";                                  // its screenshots and states
    std::vector<std::pair<std::string, std::string>> preferences; // set at the start; without a value they are deleted
    std::string soundFile;                                        // a WAV file for what would be heard
    int width = 1280, height = 720;
    bool isFullScreen = false;
    uint64_t seed = 0;          // 0: by chance
    float stepSeconds = 0;      // above 0: every frame is this long, whatever the clock says
    bool isHeadless = false;    // no window, picture or sound
    bool writesGameLog = false; // of the game, which is off otherwise
};

class App {
public:
    static const AppOptions& Options();
    static bool ReadCommandLine(int argumentCount, char** arguments, AppOptions& options); // false: it has said what is wrong there
    static bool Start(const AppOptions& options);
    static void Run();                         // until Quit or the window is closed
    static void Frame(float realSeconds = -1); // one frame; of this length when it is not negative
    static void Quit(int exitCode = 0);
    static int ExitCode();
    static void Stop();
};

} // namespace engine
