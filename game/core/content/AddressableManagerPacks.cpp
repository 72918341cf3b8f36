#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/device/AssetPacks.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"

#include <algorithm>
#include <filesystem>

// Content that the store delivers with the program, in packs. Bundles are then read where the device has put the packs.
namespace zento {

using Status = AssetPacks::Status;

namespace {

const std::string packBundlesFile = "config/AssetPacks.json"; // which bundles are in which pack
const std::string operationFailed = "Operation failed, Please try again!";
const std::string mobileDataDenied = "Request to use mobile data was denied.";

struct AssetPackEntry {
    std::string AssetPackName;
    std::vector<std::string> AssetBundles;
    void Describe(Fields& fields) { fields("AssetPackName", AssetPackName)("AssetBundles", AssetBundles); }
};
struct AssetPackEntries {
    std::vector<AssetPackEntry> Entries;
    void Describe(Fields& fields) { fields("Entries", Entries); }
};

struct PackError {
    int code;
    const char* name;
    const char* text;
};
constexpr const char* commonError = "Assets download failed, try again.";
constexpr PackError packErrors[] = {
    {0, "NoError", commonError},
    {-1, "AppUnavailable", commonError},
    {-2, "PackUnavailable", commonError},
    {-3, "InvalidRequest", commonError},
    {-4, "DownloadNotFound", commonError},
    {-5, "ApiNotAvailable", commonError},
    {-6, "NetworkError", "Network error. Unable to obtain the asset details."},
    {-7, "AccessDenied", commonError},
    {-10, "InsufficientStorage", "Assets download failed due to insufficient storage."},
    {-11, "PlayStoreNotFound", "The Play Store app is either not installed or not the official version."},
    {-12, "NetworkUnrestricted", commonError},
    {-100, "InternalError", "Unknown error downloading the assets."},
};

void LogDownloadStatus(const std::string& value) {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_game_assets", "download_status", value);
}

// One download of several packs. What the device tells after its end finds it gone.
struct PackDownload : std::enable_shared_from_this<PackDownload> {
    std::vector<std::string> packs;             // that are not done
    std::map<std::string, std::string> folders; // of those that are here
    std::map<std::string, uint64_t> bytes;
    uint64_t totalSize = 0;
    float reported = 0; // bytes
    std::string error;  // empty: none has failed
    AddressableManager::PackProgress onProgress;

    void Take(const std::string& name, const AssetPacks::Pack& pack) {
        switch (pack.status) {
        case Status::Downloading:
        case Status::Transferring: return ShowProgress(name, pack.downloaded);
        case Status::Completed:
            if (pack.folder.empty()) return Fail(name, operationFailed);
            folders[name] = pack.folder;
            return Drop(name);
        case Status::None: return Drop(name);
        case Status::Failed: {
            const auto known = std::find_if(std::begin(packErrors), std::end(packErrors), [&](const PackError& one) { return one.code == pack.error; });
            const bool isKnown = known != std::end(packErrors);
            LogDownloadStatus("failed_" + (isKnown ? known->name : std::to_string(pack.error)));
            return Fail(name, isKnown ? known->text : commonError);
        }
        case Status::Canceled:
            error = "Download cancelled, try again to continue.";
            AssetPacks::Cancel(std::exchange(packs, {}));
            return;
        case Status::WaitingForWifi:
            AssetPacks::AskToUseMobileData([download = weak_from_this(), name](bool isAllowed) {
                if (const auto active = download.lock(); active && !isAllowed) active->Fail(name, mobileDataDenied);
            });
            return;
        case Status::Pending:
        case Status::NotInstalled: return;
        }
    }
    void Drop(const std::string& name) { std::erase(packs, name); }
    void Fail(const std::string& name, const std::string& why) {
        error = why;
        Drop(name);
    }
    void ShowProgress(const std::string& name, uint64_t downloaded) {
        if (downloaded == 0) return;
        bytes[name] = downloaded;
        float sum = 0;
        for (const auto& [pack, size] : bytes) sum += float(size);
        if (sum <= reported * 1.05f) return;
        reported = sum;
        if (onProgress) onProgress(totalSize, sum, totalSize ? sum / float(totalSize) : 0);
    }
};

} // namespace

void AddressableManager::CheckAndDownloadCustomAssetPack(PacksReady onSuccess, PackProgress onProgress, Failed onFail) {
    const std::vector<std::string> names{"Scenes", "TrafficTrackSets", "TrafficVehicles", "BotCars", "BotDecals", "TrackPoints"};
    AssetPacks::QueryPacks(names, WhileAlive(this, [=, this](uint64_t size, const std::map<std::string, AssetPacks::Pack>& packs) {
                               std::vector<std::string> missing;
                               bool needsMobileData = false;
                               for (const std::string& name : names) {
                                   const AssetPacks::Pack& pack = packs.at(name);
                                   if (pack.status == Status::Completed) folderOfPack.emplace(name, pack.folder);
                                   else if (pack.status != Status::None) missing.push_back(name);
                                   needsMobileData = needsMobileData || pack.status == Status::WaitingForWifi;
                               }
                               if (missing.empty()) return DownloadCustomAssetPacksData(onSuccess, onFail);
                               if (onSuccess) onSuccess(false);
                               const auto download = [=, this](bool isAllowed) {
                                   if (isAllowed) StartRoutine(DownLoadAssetPacksFromRemote(missing, size, onSuccess, onProgress, onFail));
                                   else if (onFail) onFail(mobileDataDenied);
                               };
                               if (needsMobileData) AssetPacks::AskToUseMobileData(download);
                               else download(true);
                           }));
}

Routine AddressableManager::DownLoadAssetPacksFromRemote(std::vector<std::string> packs, uint64_t totalSize, PacksReady onSuccess, PackProgress onProgress,
                                                         Failed onFail) {
    if (downloadAttemptCount++ == 0) LogDownloadStatus("started");
    const auto download = std::make_shared<PackDownload>();
    download->packs = packs;
    download->totalSize = totalSize;
    download->onProgress = std::move(onProgress);
    AssetPacks::Download(packs, [active = std::weak_ptr(download)](const std::string& name, const AssetPacks::Pack& pack) {
        if (const auto current = active.lock()) current->Take(name, pack);
    });
    while (!download->packs.empty()) co_await NextFrame();
    folderOfPack.merge(download->folders);
    if (download->error.empty()) {
        LogDownloadStatus("completed");
        DownloadCustomAssetPacksData(std::move(onSuccess), std::move(onFail));
    } else if (onFail) onFail(download->error);
}

void AddressableManager::DownloadCustomAssetPacksData(PacksReady onSuccess, Failed onFail) {
    if (!assetPackbundleInitialized) {
        const auto json = AssetFiles::Read(packBundlesFile);
        if (!json || !InitializeBundleToAssetPackMap(*json)) {
            if (onFail) onFail(operationFailed);
            return;
        }
        Content::locateBundle = [manager = Ref(this)](const std::string&, const std::string& address) {
            return manager ? manager->AppBundleTransformFunc(address) : address;
        };
        assetPackbundleInitialized = true;
    }
    if (onSuccess) onSuccess(true);
}

bool AddressableManager::InitializeBundleToAssetPackMap(const std::string& json) {
    const ParsedJson parsed = ParseJson(json);
    AssetPackEntries packs;
    if (!parsed || !ReadRecord(parsed.value, packs, packBundlesFile)) return false;
    for (const AssetPackEntry& entry : packs.Entries)
        for (const std::string& bundle : entry.AssetBundles) packOfBundle[bundle] = entry.AssetPackName;
    return true;
}

// Bundles are named by their file, which changes with their content: an outdated one in a pack is not taken.
std::string AddressableManager::AppBundleTransformFunc(const std::string& address) const {
    const std::filesystem::path file = std::filesystem::path(address).filename();
    const auto pack = packOfBundle.find(file.stem());
    if (pack == packOfBundle.end()) return address;
    const auto folder = folderOfPack.find(pack->second);
    return folder == folderOfPack.end() ? address : folder->second + "/" + file.string();
}

} // namespace zento
