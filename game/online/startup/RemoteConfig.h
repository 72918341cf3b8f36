#pragma once
#include "game/Game.h"

// The first reply of the backend: where everything is, and switches of the game.
namespace zento {

struct ResponseData;

class RemoteConfig {
public:
    // Applies the reply. The catalogs that it names are loaded then; `onCatalogsLoaded` follows, also when some cannot be.
    static void Apply(const ResponseData& reply, Action onCatalogsLoaded);

private:
    static void ApplyAdvertisements(const Value& config);
    static void ApplyImageCacheVersion(int version);
    static Routine LoadAllSecondaryCatalogs(std::string l_url, std::string s_url, std::string d_url, std::string b_url, Action onComplete);
};

} // namespace zento
