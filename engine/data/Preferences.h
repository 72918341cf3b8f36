#pragma once
#include <string>

namespace engine {

// Small settings that are saved on the device, such as the volume. A change is written to the disk about one second later, or when the game ends.
class Preferences {
public:
    // Return the default value if the key is not set.
    static int GetInt(const std::string& key, int defaultValue = 0);
    static float GetFloat(const std::string& key, float defaultValue = 0);
    static std::string GetText(const std::string& key, const std::string& defaultValue = {});

    static void SetInt(const std::string& key, int value);
    static void SetFloat(const std::string& key, float value);
    static void SetText(const std::string& key, const std::string& value);
    static bool Has(const std::string& key);
    static void Delete(const std::string& key);
    static void DeleteAll();

    static void Save();   // writes unsaved changes immediately
    static void Update(); // called once per frame; writes changes in the background when they are one second old
};

} // namespace engine
