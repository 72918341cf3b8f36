#pragma once
#include "engine/data/Fields.h"

#include <map>
#include <string>

namespace zento {

enum class TouchControls : int { TILT = 0, BUTTON = 1 };
enum class DeviceQualitySettings : int { Low = 0, Medium = 1, High = 2, VeryHigh = 3, Ultra = 4 };

// The player's settings on this device. The backend also stores some of them, so that the player finds them on other devices.
struct UserSettings {
    bool Sound = true, Music = true, engineSound = true;
    float SoundLevel = 1, MusicLevel = 1; // volume, from 0 to 1
    int graphicsQuality = 0;              // from 0 to 2
    bool G_ID_Connected = false;
    TouchControls touchControls = TouchControls::BUTTON;
    bool potSelectionChecker = false;                            // state of the check box in message boxes
    DeviceQualitySettings graphics = DeviceQualitySettings::Low; // resolution of the 3D scene
    int raceModesSelection = 0, qpValue = 0, maxPlayerCount = 0; // not used, but saved
    bool powerUpsToggle = false;                                 // not used, but saved
    std::string customUIRectPosDatas;                            // positions that the player has chosen for the touch controls

    // ---- changes that have to be sent to the backend ----
    int changes = 0;                         // number of changes that the player has made
    int sentChanges = 0;                     // number of changes that the backend has confirmed
    std::map<std::string, int> latestChange; // number of the latest change of each setting; the keys are the backend's names of the settings
    // Call this when the player has changed a setting.
    void MarkChanged(const std::string& setting) {
        ++changes;
        latestChange[setting] = changes;
    }
    // Returns true if the player has changed the setting after the change with this number.
    bool IsChangedSince(const std::string& setting, int changeNumber) const {
        const auto latest = latestChange.find(setting);
        return latest != latestChange.end() && latest->second > changeNumber;
    }
    bool updateUserSettingsToServer() const { return changes != sentChanges; } // returns true if some changes are not sent yet
    void Describe(engine::Fields& fields);
};

} // namespace zento
