/*
 * Spreads the backend's configuration reply over the managers of the game. Addresses, texts and
 * switches are applied at once, then a routine loads the secondary catalogs, and the
 * advertisements follow when it has finished waiting for them. A version number kept in the
 * preferences decides whether the cached pictures are deleted.
 */
#include "game/online/startup/RemoteConfig.h"

#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/world/props/ADPosterManager.h"

namespace zento {

void RemoteConfig::Apply(const ResponseData& reply, Action onCatalogsLoaded) {
    const Value& config = reply.jObject;
    const auto text = [&config](const char* key) { return config[key].ToText(); };
    NetworkManager* network = NetworkManager::instance;
    GameManager* game = GameManager::instance;
    GameDataManager* data = GameDataManager::instance;
    // Nothing is applied if one of the managers is missing, and onCatalogsLoaded isn't called
    // either.
    if (!network || !game || !data) {
        LogError("RemoteConfig: the managers of the game are missing.");
        return;
    }

    network->UpdateConfigValues(text("api_base_url"), text("mp_base_url"), text("fl_namespace"));
    data->noTextForFreeCar = text("note");
    ApplyImageCacheVersion(config["img_cache_expiry"].ToInt());
    game->Privacy_Url = text("p_url");
    game->UpdateProfilePicURL(text("profile_pic"));
    // A missing key keeps the current setting. If the key is present, any text other than exactly
    // "Y" switches the setting off, even "y".
    if (config.Has("send_track_points")) game->plottingPosData_Multiplayer = text("send_track_points") == "Y";
    if (config.Has("upload_ai_data")) game->shouldReadPlaystyleData = text("upload_ai_data") == "Y";
    if (config.Has("chat_msgs")) ReadRecord(config["chat_msgs"], data->chatMessages, "chat_msgs");

    // The configuration is captured as a copy, because the reply is only borrowed and may be gone
    // when the catalogs have loaded.
    const Action onComplete = [config, onCatalogsLoaded = std::move(onCatalogsLoaded)] {
        if (onCatalogsLoaded) onCatalogsLoaded();
        ApplyAdvertisements(config);
    };
    network->StartRoutine(LoadAllSecondaryCatalogs(text("leaderboard_url"), text("spin_wheel"), text("decal_url"), text("banner"), onComplete));
}

void RemoteConfig::ApplyAdvertisements(const Value& config) {
    // Time has passed since Apply() checked this manager, so it is looked up again.
    GameDataManager* data = GameDataManager::instance;
    if (!data) return;
    if (config.Has("ADS_SETTINGS")) ReadRecord(config["ADS_SETTINGS"], data->adsSettings, "ADS_SETTINGS");
    if (config.Has("ads")) {
        ReadRecord(config["ads"], data->dynamicAdsData, "ads");
        data->SaveAdsData();
    }
    // The posters start after the settings and ads above have been read, and also when the reply
    // contains neither.
    if (ADPosterManager* posters = ADPosterManager::instance) posters->StartRoutine(posters->LandingScreenPoster());
    if (config.Has("flying_obj_ads")) { // banners of the blimp and the hot-air balloon
        ReadRecord(config["flying_obj_ads"], data->flying_obj_Ad_Data, "flying_obj_ads");
        data->SaveFlying_obj_Ads();
    }
}

// Deletes all cached pictures if the version is lower than before. The backend lowers the version when pictures have changed.
void RemoteConfig::ApplyImageCacheVersion(int version) {
    static constexpr const char* versionKey = "ImgCacheExpiryVersion";
    const bool hasPreviousVersion = Preferences::Has(versionKey);
    if (hasPreviousVersion) {
        const int previousVersion = Preferences::GetInt(versionKey);
        // A higher version isn't stored, so the saved number is the lowest so far. With 5 saved, 6
        // changes nothing, while 4 clears the cache and is saved.
        if (version >= previousVersion) return;
        NetworkManager::ClearImageCache();
    }
    Preferences::SetInt(versionKey, version);
}

// Loads the catalogs of the leaderboards, the spin wheel, the cars' decals and the banners.
Routine RemoteConfig::LoadAllSecondaryCatalogs(std::string l_url, std::string s_url, std::string d_url, std::string b_url, Action onComplete) {
    // All catalogs are requested before the first wait, so no request depends on an earlier one
    // having finished. Without a content manager the list stays empty and onComplete runs straight
    // away.
    std::vector<ContentHandle<int>> catalogs;
    if (AddressableManager* content = AddressableManager::instance)
        for (const std::string& url : {d_url, b_url, s_url, l_url}) catalogs.push_back(content->LoadSecendatoryContentCatalog(url));
    for (const ContentHandle<int>& catalog : catalogs) co_await catalog; // also continues after a catalog that couldn't be loaded
    // Called without a test, so the action must not be empty. Apply() always passes one.
    onComplete();
}

} // namespace zento
