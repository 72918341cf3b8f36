#pragma once
#include "game/Game.h"

namespace zento {

struct ResponseData;

// Applies the first reply that the game gets from the backend. It contains the addresses of all other services, switches for parts of the
// game, and advertisements.
class RemoteConfig {
public:
    // Applies the reply and loads the content catalogs that it names. Then calls `onCatalogsLoaded`, even if some catalogs couldn't be loaded.
    static void Apply(const ResponseData& reply, Action onCatalogsLoaded);

private:
    static void ApplyAdvertisements(const Value& config);
    static void ApplyImageCacheVersion(int version);
    static Routine LoadAllSecondaryCatalogs(std::string l_url, std::string s_url, std::string d_url, std::string b_url, Action onComplete);
};

} // namespace zento
