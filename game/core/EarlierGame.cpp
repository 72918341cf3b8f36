// Players of Dunemar keep their progress: it lies in the same preferences, and goes to the backend at the login.
#include "engine/data/Preferences.h"
#include "game/core/GameDataManager.h"

#include <map>

namespace zento {

namespace {

constexpr int cars = 15, places = 5; // of the earlier game; it had as many modes as places

enum class Kind { Int, Float, Text, Number }; // Number: the count itself

struct Entry {
    const char* key;
    Kind kind;
    const char* preference; // "#" stands for the place in the list
    int count = 0;          // 0: a single value
    char separator = '|';
};

constexpr Entry entries[] = {
    {"email_id", Kind::Text, "UEMA"},
    {"validated", Kind::Int, "VU"},
    {"userCash", Kind::Int, "userCoins"},
    {"totalNumberOfCars", Kind::Number, "", cars},
    {"totalNumberOfLocations", Kind::Number, "", places},
    {"totalNumberOfGameModes", Kind::Number, "", places},
    {"carsUnlocked", Kind::Int, "C#L", cars},
    {"wheelsUnlocked", Kind::Text, "C#W", cars, '-'},
    {"colorsUnlocked", Kind::Text, "C#C", cars, '-'},
    {"carSpeedLevel", Kind::Int, "C#SUL", cars},
    {"carHandlingLevel", Kind::Int, "C#HUL", cars},
    {"carBrakeLevel", Kind::Int, "C#BUL", cars},
    {"storePurchases", Kind::Text, ""},
    {"mostExpensiveCar", Kind::Text, ""},
    {"namePlate", Kind::Text, "C#CNB", cars},
    {"speedPercentage", Kind::Float, "C#SP", cars},
    {"handlingPercentage", Kind::Float, "C#HP", cars},
    {"brakePercentage", Kind::Float, "C#BP", cars},
    {"locationLockStatus", Kind::Int, "LocationLockStatus#", places},
    {"lastSelectedCarIndex", Kind::Int, "ULSC"},
    {"achievementsUnlocked", Kind::Text, "ALS"},
    {"gameModeLocked", Kind::Int, "GameModeLockStatus#", places},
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
    {"lastSelectedColor", Kind::Int, "C#LSP", cars},
    {"lastSelectedWheel", Kind::Int, "C#LSW", cars},
    {"longestDistanceInOneWay", Kind::Float, "UTDIOW#", places},
    {"longestDistanceInTwoWay", Kind::Float, "UTDITW#", places},
    {"maximumDistanceInSingleRaceOneWay", Kind::Float, "UTMDIOW#", places},
    {"maximumDistanceInSingleRaceTwoWay", Kind::Float, "UTMDITW#", places},
    {"newHighScoreOneWayForEndless", Kind::Int, "LIOWHS#", places},
    {"newHighScoreTwoWayForEndless", Kind::Int, "LITWHS#", places},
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
    {"carStanceValue", Kind::Float, "C#StanceSliderValue", cars},
    {"carBottomLight", Kind::Int, "C#LSL", cars},
    {"careerRaceModeLevelStatus", Kind::Text, "CareerRaceModeNumberOfLevelCompleted"},
    {"multiplayerBestTime", Kind::Float, "MultiplayerBestTimeCompleted"},
};
static_assert(std::size(entries) == 59);

Value Read(Kind kind, const std::string& preference) {
    switch (kind) {
    case Kind::Int: return Preferences::GetInt(preference);
    case Kind::Float: return Preferences::GetFloat(preference);
    default: return preference.empty() ? "" : Preferences::GetText(preference);
    }
}

Value Read(const Entry& entry) {
    if (entry.kind == Kind::Number) return entry.count;
    if (entry.count == 0) return Read(entry.kind, entry.preference);
    std::string list;
    for (int i = 0; i < entry.count; ++i) {
        std::string preference = entry.preference;
        preference.replace(preference.find('#'), 1, std::to_string(i));
        list += Read(entry.kind, preference).ToText() + entry.separator;
    }
    return GameDataManager::removeLastChar(list);
}

} // namespace

std::string GameDataManager::GetDunemarDataDump() {
    Value dump = Value::MakeObject();
    if (Preferences::Has("BC")) {
        Value data = Value::MakeObject();
        for (const Entry& entry : entries) data.Set(entry.key, Read(entry));
        dump.Set("data", std::move(data));
    }
    return WriteJson(dump);
}

void GameDataManager::SetAsDunemarrPortedUserPrefs() {
    // Of this game: the push token, results that wait for the backend, the camera, and the ids of reminders that are scheduled
    // already.
    std::map<std::string, std::string> kept;
    for (const char* key : {"fcmToken", "T_R", "CamPlacement", "CamXAngle", "LN0", "LN1", "LN2"})
        if (Preferences::Has(key)) kept[key] = Preferences::GetText(key);
    Preferences::DeleteAll();
    Preferences::SetInt("WelcomeScreen", 0);
    Preferences::SetInt("IS_DN_PORTED", 0);
    for (const auto& [key, value] : kept) Preferences::SetText(key, value);
}

std::string GameDataManager::removeLastChar(const std::string& text, int count) {
    return int(text.size()) > count ? text.substr(0, text.size() - size_t(std::max(count, 0))) : text;
}

} // namespace zento
