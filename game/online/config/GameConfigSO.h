#pragma once
#include "engine/content/Assets.h"
#include "engine/data/Fields.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace zento {

enum class AppServerCode : int { D = 0, T = 1, S = 2, P = 3 }; // P: the one for players
std::span<const engine::EnumName> NamesOf(AppServerCode);

struct AdditionalConfigProperties {
    std::string key, value;
    void Describe(engine::Fields& fields) { fields("key", key)("value", value); }
};

// What a build is made for: the asset "config/GameConfig.json".
class GameConfigSO {
public:
    static GameConfigSO& Instance();

    std::string baseApiUrl; // ends with "/"
    AppServerCode appServerCode = AppServerCode::D;
    int appVersionCode = 0;
    std::vector<AdditionalConfigProperties> configProperties;

    const std::string& GetBaseApiUrl() const { return baseApiUrl; }
    AppServerCode GetAppServerCode() const { return appServerCode; }
    int GetAppVersionCode() const { return appVersionCode; }
    void SetAppVersionCode(int vCode) { appVersionCode = vCode; }
    std::optional<std::string> GetConfigProperty(const std::string& key) const; // of the first that has exactly this key

    std::string StorePageUrl() const; // of this app

    void Describe(engine::Fields& fields);
};

} // namespace zento
