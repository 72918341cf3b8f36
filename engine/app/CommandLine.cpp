#include "engine/app/App.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string_view>

namespace engine {

namespace {

struct Option {
    const char* name;
    const char* value; // none: a switch
    const char* help;
    std::function<bool(AppOptions&, const std::string&)> take;
};

bool TakeSize(AppOptions& options, const std::string& text) {
    return std::sscanf(text.c_str(), "%dx%d", &options.width, &options.height) == 2 && options.width >= 64 && options.height >= 64 && options.width <= 8192 &&
           options.height <= 8192;
}

bool TakePreference(AppOptions& options, const std::string& text) {
    const size_t end = text.find('=');
    if (end == 0 || end == std::string::npos) return false;
    options.preferences.emplace_back(text.substr(0, end), text.substr(end + 1));
    return true;
}

// clang-format off
const Option knownOptions[] = {
    {"--scene", "FILE", "start with this scene of the content", [](AppOptions& o, const std::string& v) { o.scene = v; return true; }},
    {"--script", "FILE", "run these commands, then end; see the README", [](AppOptions& o, const std::string& v) { o.script = v; return true; }},
    {"--out", "DIR", "where the script's screenshots and states go", [](AppOptions& o, const std::string& v) { o.outFolder = v; return true; }},
    {"--data", "DIR", "where saves and caches are kept, those of the local backend too", [](AppOptions& o, const std::string& v) { o.dataFolder = v; return true; }},
    {"--content", "DIR", "the built-in content", [](AppOptions& o, const std::string& v) { o.contentFolder = v; return true; }},
    {"--backend", "URL", "use another backend", [](AppOptions& o, const std::string& v) { o.backend = v; return true; }},
    {"--link", "URL", "open the game by a link, as one to a friend's race", [](AppOptions& o, const std::string& v) { o.link = v; return true; }},
    {"--remember", "KEY=TEXT", "as if an earlier run had kept this preference; without a text it is forgotten", TakePreference},
    {"--seed", "N", "fix chance", [](AppOptions& o, const std::string& v) { return (o.seed = std::strtoull(v.c_str(), nullptr, 10)) != 0; }},
    {"--size", "WxH", "size of the window, 1280x720 unless given", TakeSize},
    {"--step", "SECONDS", "make every frame this long, however long it takes",
     [](AppOptions& o, const std::string& v) { return (o.stepSeconds = std::strtof(v.c_str(), nullptr)) > 0 && o.stepSeconds <= 1; }},
    {"--record-sound", "FILE", "write the sound to a WAV file in place of playing it", [](AppOptions& o, const std::string& v) { o.soundFile = v; return true; }},
    {"--full-screen", nullptr, "use the whole screen", [](AppOptions& o, const std::string&) { return o.isFullScreen = true; }},
    {"--headless", nullptr, "no window, picture or sound", [](AppOptions& o, const std::string&) { return o.isHeadless = true; }},
};
// clang-format on

void PrintHelp() {
    std::puts("Usage: ./play [OPTION ...]\n");
    for (const Option& option : knownOptions) std::printf("  %-14s %-8s %s\n", option.name, option.value ? option.value : "", option.help);
}

} // namespace

bool App::ReadCommandLine(int argumentCount, char** arguments, AppOptions& options, int& exitCode) {
    for (int i = 1; i < argumentCount; ++i) {
        const std::string_view name = arguments[i];
        if (name == "--help") {
            PrintHelp();
            exitCode = 0;
            return false;
        }
        const auto option = std::find_if(std::begin(knownOptions), std::end(knownOptions), [&](const Option& known) { return name == known.name; });
        const bool isKnown = option != std::end(knownOptions);
        const bool hasValue = isKnown && (!option->value || i + 1 < argumentCount);
        if (!hasValue || !option->take(options, option->value ? arguments[++i] : "")) {
            std::fprintf(stderr, "%s: %s. See ./play --help.\n", arguments[hasValue && option->value ? i - 1 : i],
                         !isKnown   ? "there is no such option"
                         : hasValue ? "this value cannot be used"
                                    : "a value is missing");
            exitCode = 2;
            return false;
        }
    }
    return true;
}

} // namespace engine
