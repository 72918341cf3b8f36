#include "engine/data/Log.h"
#include "game/core/GameManager.h"
#include "game/core/TrackList.h"
#include "game/core/content/PreDownloadingScreen.h"
#include "game/online/OnlineServices.h"

#include <algorithm>

// Pictures from the backend, and the content that every race needs.
namespace zento {

void GameManager::GetSpriteFromServer(const std::string& key, SpriteCallback onDone, bool useCache) {
    if (!NetworkManager::instance) return;
    const auto onTexture = [onDone = std::move(onDone)](bool isSuccess, SpriteAsset picture) {
        if (isSuccess && onDone) onDone(true, std::move(picture));
    };
    NetworkManager::instance->GetTexture(PROFILE_SPRITES_URL + key, onTexture, useCache);
}

// ---- the garage keeps its pictures ----

void GameManager::GetSpriteFromServer_Garage(const std::string& key, SpriteCallback onDone, const Object* owner) {
    const auto [entry, isNew] = garageCarSprites.try_emplace(key);
    SpriteDownloadHandler& handler = entry->second;
    if (handler.isDone) {
        if (onDone) onDone(handler.Result != nullptr, handler.Result);
        return;
    }
    if (onDone) owner ? handler.OnCompleted->Add(owner, std::move(onDone)) : handler.OnCompleted->Add(std::move(onDone));
    if (!isNew) return;
    if (!NetworkManager::instance) return FinishGarageSprite(key, nullptr);
    const auto onTexture = [this, key](bool isSuccess, SpriteAsset picture) { FinishGarageSprite(key, isSuccess ? std::move(picture) : nullptr); };
    NetworkManager::instance->GetTexture(this, PROFILE_SPRITES_URL + key, onTexture, true);
}

void GameManager::FinishGarageSprite(const std::string& key, SpriteAsset picture) {
    const auto entry = garageCarSprites.find(key);
    if (entry == garageCarSprites.end() || entry->second.isDone) return;
    entry->second.isDone = true;
    entry->second.Result = picture;
    const auto waiting = entry->second.OnCompleted; // a callback may forget the key
    waiting->Raise(picture != nullptr, picture);
    waiting->Clear();
}

void GameManager::UnSubscribeSpriteDownloadCompleteListener(const std::string& key, const Object* owner) {
    if (const auto entry = garageCarSprites.find(key); entry != garageCarSprites.end()) entry->second.OnCompleted->Remove(owner);
}

void GameManager::RemoveGarageSpritesKey(const std::string& key) { garageCarSprites.erase(key); }

// ---- what is downloaded before the menus ----

static std::vector<std::string> KeysOfAllMaps() {
    std::vector<std::string> keys{"CITY_EVENING", "CITY_NOON", "DESERT_NOON", "DESERT_EVENING"};
    const auto add = [&keys](const std::string& before, std::initializer_list<int> numbers) {
        for (const int number : numbers) keys.push_back(before + std::to_string(number));
    };
    const std::vector<RaceTrack>& tracks = TrackList::Get().tracks;
    for (const RaceTrack& track : tracks) keys.push_back(Join(track.map, "_Track_", track.number, "_Set"));
    add("CITY_Traffic Vehicle - ", {1, 2, 3, 5, 7, 8, 9, 10, 15, 20, 21, 22});
    add("DESERT_Traffic Vehicle - ", {1, 2, 3, 4, 5, 6, 7, 8});
    add("Bot - ", {1, 2, 3, 4, 5, 6, 7, 8});
    add("Bot_Decal_", {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14});
    for (const RaceTrack& track : tracks) keys.push_back(Join("Track_0", track.number, "_Props_", track.map));
    return keys;
}

void GameManager::CheckAndPreDownloadAllMaps(Action onComplete, Action onRetry) {
    if (!preDownloadingScreen) {
        LogError(object.Path(), ": GameManager has no preDownloadingScreen, so that no map can be fetched.");
        return;
    }
    preDownloadingScreen->ShowPreDownloading(KeysOfAllMaps(), std::move(onComplete), {}, std::move(onRetry));
}

std::string GameManager::EditWebRequestURL(const std::string& url) {
    const auto endsWith = [&url](const char* ending) { return url.ends_with(ending); };
    const bool isContent = std::ranges::any_of(std::array{".bundle", ".json", ".hash"}, endsWith);
    return isContent ? url + "?customQueryTag=customQueryValue" : url;
}

} // namespace zento
