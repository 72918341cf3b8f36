#pragma once
#include "engine/data/Fields.h"

#include <map>
#include <string>

namespace zento {

enum class TouchControls : int { TILT = 0, BUTTON = 1 };
enum class DeviceQualitySettings : int { Low = 0, Medium = 1, High = 2, VeryHigh = 3, Ultra = 4 };

struct UserSettings {
    bool Sound = true, Music = true, engineSound = true;
    float SoundLevel = 1, MusicLevel = 1; // 0 to 1
    int graphicsQuality = 0;              // 0 to 2
    bool G_ID_Connected = false;
    TouchControls touchControls = TouchControls::BUTTON;
    bool potSelectionChecker = false;                            // the check box of the message box
    DeviceQualitySettings graphics = DeviceQualitySettings::Low; // resolution
    int raceModesSelection = 0, qpValue = 0, maxPlayerCount = 0;
    bool powerUpsToggle = false;
    std::string customUIRectPosDatas; // the player's own layout of the touch controls
    // By the player, of what the backend keeps for other devices: all, those of which it has heard, and the latest of each
    // setting, by its name there.
    int changes = 0, sentChanges = 0;
    std::map<std::string, int> latestChange;
    void MarkChanged(const std::string& setting) { latestChange[setting] = ++changes; }
    bool IsChangedSince(const std::string& setting, int change) const {
        const auto latest = latestChange.find(setting);
        return latest != latestChange.end() && latest->second > change;
    }
    bool updateUserSettingsToServer() const { return changes != sentChanges; }
    void Describe(engine::Fields& fields);
};

} // namespace zento
