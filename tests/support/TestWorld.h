#pragma once
#include "engine/app/App.h"
#include "engine/content/Assets.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/math/Random.h"
#include "engine/object/World.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

namespace engine {

// An empty world without a window or sound, and with an empty data folder. Random numbers are the same in every run.
class TestWorld : public testing::Test {
public:
    std::vector<std::string> complaints; // the warnings and errors that were logged during the test

    TestWorld() {
        World::Clear();
        Time::Reset();
        Random::Seed(1);
        Ui::Reset();
        AssetFiles::SetBuiltInFolder("content");
        std::string folder = (std::filesystem::temp_directory_path() / "zento-test-XXXXXX").string();
        Files::SetDataFolder(::mkdtemp(folder.data()));
        listener = AddLogListener([this](LogLevel level, const std::string& line) {
            if (level != LogLevel::Info) complaints.push_back(line);
        });
    }
    ~TestWorld() override {
        World::Clear();
        RemoveLogListener(listener);
        Preferences::Save();
        std::filesystem::remove_all(Files::DataFolder());
        Files::SetDataFolder({});
    }

    // Runs frames. Each of them advances the game's time by `seconds`.
    void Step(int frames = 1, float seconds = 0.02f) {
        for (int i = 0; i < frames; ++i) App::Frame(seconds);
    }

private:
    int listener = 0;
};

} // namespace engine
