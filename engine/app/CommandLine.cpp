/*
 * Turns the program's arguments into an AppOptions. Each option is an entry in a table that pairs
 * its name with a function, which checks the value and stores it. The loop looks up one argument
 * at a time, fetches a value if the entry wants one, and stops at the first mistake. Values are
 * stored as they are read, so after a failure the earlier ones remain in the options.
 */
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
    std::function<bool(AppOptions&, const std::string& value)> apply; // returns false if the value isn't valid
    bool hasValue = true;                                             // false for switches such as --headless; their value is empty
};

// The pointer to a member lets one function serve all text fields. The lambda copies it, because
// the table calls the lambda long after this function has returned.
Option TextOption(const char* name, std::string AppOptions::*field) {
    const auto store = [field](AppOptions& options, const std::string& value) {
        options.*field = value;
        return true;
    };
    return {name, store};
}

Option SwitchOption(const char* name, bool AppOptions::*field) {
    const auto turnOn = [field](AppOptions& options, const std::string&) {
        options.*field = true;
        return true;
    };
    return {name, turnOn, false};
}

bool ReadPreference(AppOptions& options, const std::string& value) {
    // Splits at the first equals sign: `name=a=b` stores the text `a=b` under `name`. `name=` is
    // valid and stores an empty text, but `=a` and `name` are refused.
    const size_t equals = value.find('=');
    if (equals == 0 || equals == std::string::npos) return false;
    options.preferences.emplace_back(value.substr(0, equals), value.substr(equals + 1));
    return true;
}

bool ReadSeed(AppOptions& options, const std::string& value) {
    // strtoull returns 0 if the text doesn't start with a number. As a seed of 0 stands for
    // different numbers in every run, one check refuses both.
    options.seed = std::strtoull(value.c_str(), nullptr, 10);
    return options.seed != 0;
}

bool ReadWindowSize(AppOptions& options, const std::string& value) {
    constexpr int minSide = 64, maxSide = 8192; // pixels
    const auto isValid = [](int side) { return side >= minSide && side <= maxSide; };
    // `800x600` yields two numbers, `800` only one. `32x600` yields two, but fails the check of
    // the sides.
    const int numberCount = std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height);
    return numberCount == 2 && isValid(options.width) && isValid(options.height);
}

bool ReadStep(AppOptions& options, const std::string& value) {
    options.stepSeconds = std::strtof(value.c_str(), nullptr);
    return options.stepSeconds > 0 && options.stepSeconds <= 1;
}

// If you change this list, change the help text in the script ./play, too. It is there because `./play --help` must work before the game is built.
const Option knownOptions[] = {
    TextOption("--scene", &AppOptions::scene),
    TextOption("--script", &AppOptions::script),
    TextOption("--out", &AppOptions::outFolder),
    TextOption("--data", &AppOptions::dataFolder),
    TextOption("--content", &AppOptions::contentFolder),
    TextOption("--backend", &AppOptions::backend),
    TextOption("--link", &AppOptions::link),
    TextOption("--record-sound", &AppOptions::soundFile),
    {"--remember", ReadPreference},
    {"--seed", ReadSeed},
    {"--size", ReadWindowSize},
    {"--step", ReadStep},
    SwitchOption("--full-screen", &AppOptions::isFullScreen),
    SwitchOption("--headless", &AppOptions::isHeadless),
    SwitchOption("--log", &AppOptions::writesGameLog),
};

const Option* FindOption(std::string_view name) {
    // The whole name must match, so `--seed=5` isn't found; the value has to be a separate
    // argument.
    const auto found = std::find_if(std::begin(knownOptions), std::end(knownOptions), [&](const Option& option) { return name == option.name; });
    return found == std::end(knownOptions) ? nullptr : found;
}

void PrintMistake(const char* argument, const char* reason) { std::fprintf(stderr, "%s: %s. See ./play --help.\n", argument, reason); }

} // namespace

bool App::ReadCommandLine(int argumentCount, char** arguments, AppOptions& options) {
    for (int i = 1; i < argumentCount; ++i) {
        const char* name = arguments[i];
        const Option* option = FindOption(name);
        if (!option) {
            PrintMistake(name, "there is no such option");
            return false;
        }
        std::string value;
        if (option->hasValue) {
            // Steps onto the value, so that the loop doesn't take it for an option. After the last
            // argument there is only a null pointer, which must not become a string.
            ++i;
            if (i == argumentCount) {
                PrintMistake(name, "a value is missing");
                return false;
            }
            value = arguments[i];
        }
        if (!option->apply(options, value)) {
            PrintMistake(name, "this value cannot be used");
            return false;
        }
    }
    return true;
}

} // namespace engine
