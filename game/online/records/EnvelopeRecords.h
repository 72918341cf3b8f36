#pragma once
#include "engine/data/Fields.h"

#include <string>

namespace zento {

// What every reply tells about this version of the app. Flags are "Y" and "N".
struct AppConfig {
    std::string ForceUpdate, UpdateAppURL;
    std::string Maintenance;
    std::string IsTimerRunInDays; // else seconds
    int MaintenanceTime = 0;
    void Describe(engine::Fields& fields) {
        fields("f_u", ForceUpdate)("url", UpdateAppURL)("m", Maintenance)("i_d", IsTimerRunInDays)("m_t", MaintenanceTime);
    }
};

struct AppUserSettings {
    bool is_premium = false, no_ads = false;
    void Describe(engine::Fields& fields) { fields("is_premium", is_premium)("no_ads", no_ads); }
};

} // namespace zento
