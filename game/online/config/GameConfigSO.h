#pragma once
#include "engine/content/Assets.h"
#include "engine/data/Fields.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace zento {

// The backend that this build is made for. `P` is the one for players. Builds for the others show their version number.
enum class AppServerCode : int { D = 0, T = 1, S = 2, P = 3 };
std::span<const engine::EnumName> NamesOf(AppServerCode);

struct AdditionalConfigProperties {
    std::string key, value;
    void Describe(engine::Fields& fields) { fields("key", key)("value", value); }
};

// Settings of this build of the game: its version, and where its services are. They are stored in content/config/GameConfig.json.
class GameConfigSO {
public:
    static GameConfigSO& Instance();

    std::string baseApiUrl; // address of the backend; ends with "/"
    AppServerCode appServerCode = AppServerCode::D;
    int appVersionCode = 0;
    std::vector<AdditionalConfigProperties> configProperties; // API keys and similar texts

    const std::string& GetBaseApiUrl() const { return baseApiUrl; }
    AppServerCode GetAppServerCode() const { return appServerCode; }
    int GetAppVersionCode() const { return appVersionCode; }
    void SetAppVersionCode(int vCode) { appVersionCode = vCode; }
    // Returns the value from `configProperties`. The key is case-sensitive.
    std::optional<std::string> GetConfigProperty(const std::string& key) const;
    std::string StorePageUrl() const; // returns the address of the game's page in the app store

    void Describe(engine::Fields& fields);
};

} // namespace zento
