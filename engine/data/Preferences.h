#pragma once
#include <string>

namespace engine {

// Small values that outlive the program, by key. Changes reach the disk within about a second, and at the end.
class Preferences {
public:
    static int GetInt(const std::string& key, int missing = 0);
    static float GetFloat(const std::string& key, float missing = 0);
    static std::string GetText(const std::string& key, const std::string& missing = {});
    static void SetInt(const std::string& key, int value);
    static void SetFloat(const std::string& key, float value);
    static void SetText(const std::string& key, const std::string& value);
    static bool Has(const std::string& key);
    static void Delete(const std::string& key);
    static void DeleteAll();
    static void Save(); // now

    static void Update(); // for the frame loop
};

} // namespace engine
