#include "engine/data/Preferences.h"
#include "game/core/GameDataManager.h"

#include <map>

// The part of GameDataManager that takes over the player's progress from Dunemar, an older game. Dunemar has left its progress in the
// preferences on the device. The game sends it to the backend at login.
namespace zento {

namespace {

constexpr int carCount = 15, locationCount = 5, gameModeCount = 5; // in Dunemar

enum class Kind {
    Int,
    Float,
    Text,
    Count, // the value is Entry::count, and isn't read from a preference
};

// One value of the progress.
struct Entry {
    const char* key; // name of the value in the request to the backend
    Kind kind;
    const char* preference; // the preference that contains the value; in a list, # stands for the index
    int count = 0;          // number of values in a list; 0 for a single value
    char separator = '|';   // between the values of a list
};

constexpr Entry entries[] = {
    {"email_id", Kind::Text, "UEMA"},
    {"validated", Kind::Int, "VU"},
    {"userCash", Kind::Int, "userCoins"},
    {"totalNumberOfCars", Kind::Count, "", carCount},
    {"totalNumberOfLocations", Kind::Count, "", locationCount},
    {"totalNumberOfGameModes", Kind::Count, "", gameModeCount},
    {"carsUnlocked", Kind::Int, "C#L", carCount},
    {"wheelsUnlocked", Kind::Text, "C#W", carCount, '-'},
    {"colorsUnlocked", Kind::Text, "C#C", carCount, '-'},
    {"carSpeedLevel", Kind::Int, "C#SUL", carCount},
    {"carHandlingLevel", Kind::Int, "C#HUL", carCount},
    {"carBrakeLevel", Kind::Int, "C#BUL", carCount},
    {"storePurchases", Kind::Text, ""},
    {"mostExpensiveCar", Kind::Text, ""},
    {"namePlate", Kind::Text, "C#CNB", carCount},
    {"speedPercentage", Kind::Float, "C#SP", carCount},
    {"handlingPercentage", Kind::Float, "C#HP", carCount},
    {"brakePercentage", Kind::Float, "C#BP", carCount},
    {"locationLockStatus", Kind::Int, "LocationLockStatus#", locationCount},
    {"lastSelectedCarIndex", Kind::Int, "ULSC"},
    {"achievementsUnlocked", Kind::Text, "ALS"},
    {"gameModeLocked", Kind::Int, "GameModeLockStatus#", gameModeCount},
    {"userCurrentXpLevelProgress", Kind::Int, "UCXPL"},
    {"expScore", Kind::Int, "UTS"},
    {"lastCompletedLevelInChallengeMode", Kind::Int, "LCCIC"},
    {"challengeModeLastUnlockedLevel", Kind::Int, "LUCID"},
    {"careerStatusLocked", Kind::Text, "CMULI"},
    {"chaseModeLevelNumber", Kind::Int, "CMLN"},
    {"noRaces", Kind::Int, "TNOR"},
    {"totalKMRidden", Kind::Float, "TDT"},
    {"noOvertakes", Kind::Int, "TNOT"},
    {"maxSpeed", Kind::Int, "MCSR"},
    {"maxSurvivalTime", Kind::Float, "MST"},
    {"maxKMInSingleRace", Kind::Float, "HDTISR"},
    {"userTotalScore", Kind::Int, "UOAS"},
    {"nextLevelScore", Kind::Int, "UMS"},
    {"GPGFN", Kind::Int, "GPGFN"},
    {"lastSelectedColor", Kind::Int, "C#LSP", carCount},
    {"lastSelectedWheel", Kind::Int, "C#LSW", carCount},
    {"longestDistanceInOneWay", Kind::Float, "UTDIOW#", locationCount},
    {"longestDistanceInTwoWay", Kind::Float, "UTDITW#", locationCount},
    {"maximumDistanceInSingleRaceOneWay", Kind::Float, "UTMDIOW#", locationCount},
    {"maximumDistanceInSingleRaceTwoWay", Kind::Float, "UTMDITW#", locationCount},
    {"newHighScoreOneWayForEndless", Kind::Int, "LIOWHS#", locationCount},
    {"newHighScoreTwoWayForEndless", Kind::Int, "LITWHS#", locationCount},
    {"newHighScoreForChallengeMode", Kind::Text, "CMHS"},
    {"numberOfGameLaunches", Kind::Int, "NOGL"},
    {"bundleCode", Kind::Int, "BC"},
    {"vip", Kind::Int, "vip"},
    {"removeAds", Kind::Int, "removeAds"},
    {"cashDoubler", Kind::Int, "cashDoubler"},
    {"starterPack", Kind::Int, "starterPack"},
    {"fancyProduct", Kind::Int, "fancyProduct"},
    {"userClaimedCashForAchievements", Kind::Text, "UCCFA"},
    {"achievementsLockStatus", Kind::Text, "ALS"},
    {"carStanceValue", Kind::Float, "C#StanceSliderValue", carCount},
    {"carBottomLight", Kind::Int, "C#LSL", carCount},
    {"careerRaceModeLevelStatus", Kind::Text, "CareerRaceModeNumberOfLevelCompleted"},
    {"multiplayerBestTime", Kind::Float, "MultiplayerBestTimeCompleted"},
};

Value ReadPreference(Kind kind, const std::string& preference) {
    switch (kind) {
    case Kind::Int: return Preferences::GetInt(preference);
    case Kind::Float: return Preferences::GetFloat(preference);
    default: return preference.empty() ? "" : Preferences::GetText(preference);
    }
}

Value ReadEntry(const Entry& entry) {
    if (entry.kind == Kind::Count) return entry.count;
    if (entry.count == 0) return ReadPreference(entry.kind, entry.preference);
    std::string list;
    for (int i = 0; i < entry.count; ++i) {
        std::string preference = entry.preference;
        preference.replace(preference.find('#'), 1, std::to_string(i));
        list += ReadPreference(entry.kind, preference).ToText() + entry.separator;
    }
    return GameDataManager::removeLastChar(list);
}

} // namespace

std::string GameDataManager::GetDunemarDataDump() {
    Value dump = Value::MakeObject();
    const bool hasPlayedDunemar = Preferences::Has("BC");
    if (hasPlayedDunemar) {
        Value data = Value::MakeObject();
        for (const Entry& entry : entries) data.Set(entry.key, ReadEntry(entry));
        dump.Set("data", std::move(data));
    }
    return WriteJson(dump);
}

void GameDataManager::SetAsDunemarrPortedUserPrefs() {
    // Keep the preferences that belong to this game: the token for push messages, race results that are not sent yet, the settings of the race
    // camera, and the ids of scheduled reminders.
    std::map<std::string, std::string> ownPreferences;
    for (const char* key : {"fcmToken", "T_R", "CamPlacement", "CamXAngle", "LN0", "LN1", "LN2"})
        if (Preferences::Has(key)) ownPreferences[key] = Preferences::GetText(key);
    Preferences::DeleteAll();
    Preferences::SetInt("WelcomeScreen", 0);
    Preferences::SetInt("IS_DN_PORTED", 0);
    for (const auto& [key, value] : ownPreferences) Preferences::SetText(key, value);
}

std::string GameDataManager::removeLastChar(const std::string& text, int count) {
    return int(text.size()) > count ? text.substr(0, text.size() - size_t(std::max(count, 0))) : text;
}

} // namespace zento
