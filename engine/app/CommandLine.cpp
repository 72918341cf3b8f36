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
    bool hasValue; // otherwise a switch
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

// What each is for stands in ./play, which can tell it before anything is built.
// clang-format off
const Option knownOptions[] = {
    {"--scene", true, [](AppOptions& o, const std::string& v) { o.scene = v; return true; }},
    {"--script", true, [](AppOptions& o, const std::string& v) { o.script = v; return true; }},
    {"--out", true, [](AppOptions& o, const std::string& v) { o.outFolder = v; return true; }},
    {"--data", true, [](AppOptions& o, const std::string& v) { o.dataFolder = v; return true; }},
    {"--content", true, [](AppOptions& o, const std::string& v) { o.contentFolder = v; return true; }},
    {"--backend", true, [](AppOptions& o, const std::string& v) { o.backend = v; return true; }},
    {"--link", true, [](AppOptions& o, const std::string& v) { o.link = v; return true; }},
    {"--remember", true, TakePreference},
    {"--seed", true, [](AppOptions& o, const std::string& v) { return (o.seed = std::strtoull(v.c_str(), nullptr, 10)) != 0; }},
    {"--size", true, TakeSize},
    {"--step", true,
     [](AppOptions& o, const std::string& v) { return (o.stepSeconds = std::strtof(v.c_str(), nullptr)) > 0 && o.stepSeconds <= 1; }},
    {"--record-sound", true, [](AppOptions& o, const std::string& v) { o.soundFile = v; return true; }},
    {"--full-screen", false, [](AppOptions& o, const std::string&) { return o.isFullScreen = true; }},
    {"--headless", false, [](AppOptions& o, const std::string&) { return o.isHeadless = true; }},
    {"--log", false, [](AppOptions& o, const std::string&) { return o.writesGameLog = true; }},
};
// clang-format on

} // namespace

bool App::ReadCommandLine(int argumentCount, char** arguments, AppOptions& options) {
    for (int i = 1; i < argumentCount; ++i) {
        const std::string_view name = arguments[i];
        const auto option = std::find_if(std::begin(knownOptions), std::end(knownOptions), [&](const Option& known) { return name == known.name; });
        const bool isKnown = option != std::end(knownOptions);
        const bool hasValue = isKnown && (!option->hasValue || i + 1 < argumentCount);
        if (!hasValue || !option->take(options, option->hasValue ? arguments[++i] : "")) {
            std::fprintf(stderr, "%s: %s. See ./play --help.\n", arguments[hasValue && option->hasValue ? i - 1 : i],
                         !isKnown   ? "there is no such option"
                         : hasValue ? "this value cannot be used"
                                    : "a value is missing");
            return false;
        }
    }
    return true;
}

} // namespace engine
