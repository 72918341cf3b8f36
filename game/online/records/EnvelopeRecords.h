#pragma once
#include "engine/data/Fields.h"

#include <string>

// Parts that every reply of the backend can contain. NetworkManager handles them before the caller gets the reply.
namespace zento {

struct AppConfig {
    std::string ForceUpdate;      // "Y": the player has to update the game
    std::string UpdateAppURL;     // address of the update
    std::string Maintenance;      // "Y": the backend is in maintenance
    std::string IsTimerRunInDays; // "Y": `MaintenanceTime` is in days; otherwise it is in seconds
    int MaintenanceTime = 0;      // time until the end of the maintenance
    void Describe(engine::Fields& fields) {
        fields("f_u", ForceUpdate)("url", UpdateAppURL)("m", Maintenance)("i_d", IsTimerRunInDays)("m_t", MaintenanceTime);
    }
};

// What the player has bought for good.
struct AppUserSettings {
    bool is_premium = false; // has the premium pass
    bool no_ads = false;     // sees no advertisements
    void Describe(engine::Fields& fields) { fields("is_premium", is_premium)("no_ads", no_ads); }
};

} // namespace zento
