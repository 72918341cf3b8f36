/*
 * Loads the settings of the build at the first call of Instance() and then returns the same object
 * each time, so a change through SetAppVersionCode() is visible everywhere. A backend from the
 * command line takes precedence over the stored address.
 */
#include "game/online/config/GameConfigSO.h"

#include "engine/app/App.h"
#include "engine/object/Component.h"

namespace zento {

std::span<const engine::EnumName> NamesOf(AppServerCode) {
    static constexpr engine::EnumName names[] = {{0, "D"}, {1, "T"}, {2, "S"}, {3, "P"}};
    return names;
}

static GameConfigSO LoadConfig() {
    const auto asset = engine::DataAsset<GameConfigSO>::Load("config/GameConfig.json");
    // The settings are a copy, so the override below doesn't change the asset. Without the asset,
    // the defaults apply: server D, version 0 and no address.
    GameConfigSO config = asset ? *asset : GameConfigSO();
    const std::string& backendFromCommandLine = engine::App::Options().backend;
    if (!backendFromCommandLine.empty()) {
        config.baseApiUrl = backendFromCommandLine;
        // "host/api" becomes "host/api/". An address from the asset is used as it is.
        if (!config.baseApiUrl.ends_with('/')) config.baseApiUrl += "/";
    }
    return config;
}

GameConfigSO& GameConfigSO::Instance() {
    static GameConfigSO config = LoadConfig();
    return config;
}

std::string GameConfigSO::StorePageUrl() const {
    return GetConfigProperty("STORE").value_or("") + "/store/apps/details?id=" + GetConfigProperty("APPID").value_or("");
}

std::optional<std::string> GameConfigSO::GetConfigProperty(const std::string& key) const {
    // If a key occurs twice, the first entry counts.
    for (const AdditionalConfigProperties& property : configProperties)
        if (property.key == key) return property.value;
    return {};
}

void GameConfigSO::Describe(engine::Fields& fields) {
    fields("baseApiUrl", baseApiUrl)("appServerCode", appServerCode)("appVersionCode", appVersionCode)("configProperties", configProperties);
}

// Does nothing. The landing scene contains this component, so the type has to exist.
class GameConfigSelector : public engine::Component {};
static const engine::RegisterComponent<GameConfigSelector> gameConfigSelector("GameConfigSelector");

} // namespace zento
