/*
 * Builds the addresses and keys of content that is loaded while the game runs, and passes the
 * results to callbacks. Pictures for the garage are shared: garageCarSprites has one entry per
 * key, the first request starts the download, and later requests wait for it or get the stored
 * result. FinishGarageSprite() ends each of these downloads, whether it succeeded or not. The keys
 * for races are collected in one list and handed to the pre-downloading screen.
 */
#include "engine/data/Log.h"
#include "game/core/GameManager.h"
#include "game/core/TrackList.h"
#include "game/core/content/PreDownloadingScreen.h"
#include "game/online/OnlineServices.h"

#include <algorithm>

// Downloads pictures from the backend, and the content that all races need.
namespace zento {

// Calls onDone only when a picture has arrived. After a failed download, or without a
// NetworkManager, the caller hears nothing, so it must not wait for an answer.
void GameManager::GetSpriteFromServer(const std::string& key, SpriteCallback onDone, bool useCache) {
    if (!NetworkManager::instance) return;
    const auto onTexture = [onDone = std::move(onDone)](bool isSuccess, SpriteAsset picture) {
        if (isSuccess && onDone) onDone(true, std::move(picture));
    };
    NetworkManager::instance->GetTexture(PROFILE_SPRITES_URL + key, onTexture, useCache);
}

// ---- pictures for the garage ----

void GameManager::GetSpriteFromServer_Garage(const std::string& key, SpriteCallback onDone, const Object* owner) {
    // try_emplace() leaves an existing entry alone. isNew therefore tells whether this call has to
    // start the download.
    const auto [entry, isNew] = garageCarSprites.try_emplace(key);
    SpriteDownloadHandler& download = entry->second;
    // A failed download is also done, with an empty Result. Later requests get that failure at
    // once, until RemoveGarageSpritesKey() removes the entry.
    if (download.isDone) {
        if (onDone) onDone(download.Result != nullptr, download.Result);
        return;
    }
    // A callback with an owner can be removed later by
    // UnSubscribeSpriteDownloadCompleteListener(). The callback is added before the download
    // starts, so that an immediate failure in the next lines reaches it too.
    if (onDone && owner) download.OnCompleted->Add(owner, std::move(onDone));
    else if (onDone) download.OnCompleted->Add(std::move(onDone));
    if (!isNew) return; // the picture is already being downloaded

    if (!NetworkManager::instance) return FinishGarageSprite(key, nullptr);
    const auto onTexture = [this, key](bool isSuccess, SpriteAsset picture) { FinishGarageSprite(key, isSuccess ? std::move(picture) : nullptr); };
    NetworkManager::instance->GetTexture(this, PROFILE_SPRITES_URL + key, onTexture, true);
}

// Does nothing if the key was removed during the download. If the key was removed and requested
// again, two downloads can answer for the same entry; the first answer counts and isDone blocks
// the second.
void GameManager::FinishGarageSprite(const std::string& key, SpriteAsset picture) {
    const auto entry = garageCarSprites.find(key);
    if (entry == garageCarSprites.end() || entry->second.isDone) return;
    // The result is stored before the callbacks run. A callback that requests the same key again
    // gets the picture directly instead of being added to the list that is being raised.
    entry->second.isDone = true;
    entry->second.Result = picture;
    const auto callbacks = entry->second.OnCompleted; // keeps the callbacks alive, because one of them may remove the entry
    callbacks->Raise(picture != nullptr, picture);
    callbacks->Clear();
}

void GameManager::UnSubscribeSpriteDownloadCompleteListener(const std::string& key, const Object* owner) {
    const auto entry = garageCarSprites.find(key);
    if (entry != garageCarSprites.end()) entry->second.OnCompleted->Remove(owner);
}

// The next request for this key downloads the picture again. Callbacks that are still waiting in
// the entry are dropped with it.
void GameManager::RemoveGarageSpritesKey(const std::string& key) { garageCarSprites.erase(key); }

// ---- content for races ----

static std::vector<std::string> ContentKeysForRaces() {
    std::vector<std::string> keys{"CITY_EVENING", "CITY_NOON", "DESERT_NOON", "DESERT_EVENING"};
    // Appends the number to the prefix: "Bot - " with 1 and 2 gives "Bot - 1" and "Bot - 2".
    const auto addNumberedKeys = [&keys](const std::string& prefix, std::initializer_list<int> numbers) {
        for (const int number : numbers) keys.push_back(prefix + std::to_string(number));
    };
    const std::vector<RaceTrack>& tracks = TrackList::Get().tracks;
    for (const RaceTrack& track : tracks) keys.push_back(Join(track.map, "_Track_", track.number, "_Set"));
    // The numbers are listed one by one because they have gaps: there is no 4 or 6 here, for
    // example.
    addNumberedKeys("CITY_Traffic Vehicle - ", {1, 2, 3, 5, 7, 8, 9, 10, 15, 20, 21, 22});
    addNumberedKeys("DESERT_Traffic Vehicle - ", {1, 2, 3, 4, 5, 6, 7, 8});
    addNumberedKeys("Bot - ", {1, 2, 3, 4, 5, 6, 7, 8});
    addNumberedKeys("Bot_Decal_", {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14});
    for (const RaceTrack& track : tracks) keys.push_back(Join("Track_0", track.number, "_Props_", track.map));
    return keys;
}

// Without the screen, neither callback is called.
void GameManager::CheckAndPreDownloadAllMaps(Action onComplete, Action onRetry) {
    if (!preDownloadingScreen) {
        LogError(object.Path(), ": GameManager has no preDownloadingScreen, so no content can be downloaded.");
        return;
    }
    preDownloadingScreen->ShowPreDownloading(ContentKeysForRaces(), std::move(onComplete), {}, std::move(onRetry));
}

// Adds the query to content files only. An address that already has a query doesn't end with one
// of these extensions, so it stays unchanged.
std::string GameManager::EditWebRequestURL(const std::string& url) {
    const bool isContentFile = url.ends_with(".bundle") || url.ends_with(".json") || url.ends_with(".hash");
    return isContentFile ? url + "?customQueryTag=customQueryValue" : url;
}

} // namespace zento
