/*
 * Finds out which of a fixed set of store packs are on the device, downloads those that are
 * missing and then redirects bundle addresses into the pack folders.
 * CheckAndDownloadCustomAssetPack sorts the packs by status, RequestPackDownload obtains consent
 * for mobile data if it is needed, and the routine DownLoadAssetPacksFromRemote waits until no
 * pack is unfinished. With or without a download, success leads to DownloadCustomAssetPacksData,
 * which reads the bundle list once and installs the hook Content::locateBundle. The hook combines
 * two maps: packOfBundle, filled from the list, and folderOfPack, filled from the query and from
 * finished downloads.
 */
#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/device/AssetPacks.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"

#include <algorithm>
#include <filesystem>

// Downloads content that the app store delivers in packs. A pack contains several bundles. Bundles in packs are read from the folder in which the device
// has stored the pack.
namespace zento {

using Status = AssetPacks::Status;

namespace {

// These names must match the AssetPackName values in the bundle list. folderOfPack is keyed by the
// names here, while packOfBundle holds the names from the list, and a mismatch would leave bundle
// addresses unchanged.
const std::vector<std::string> packNames{"Scenes", "TrafficTrackSets", "TrafficVehicles", "BotCars", "BotDecals", "TrackPoints"};
const std::string bundleListFile = "config/AssetPacks.json"; // lists the bundles in each pack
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
    int code;         // error code of the app store
    const char* name; // name in the events for the analytics service
    const char* text; // message for the player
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

// A running download of several packs. The device reports each change of a pack. Reports that arrive after the end of the download are ignored, because
// their callbacks only hold weak pointers to this object.
struct PackDownload : std::enable_shared_from_this<PackDownload> {
    // DownLoadAssetPacksFromRemote waits until this list is empty. Each outcome that ends a pack,
    // including a failure, must therefore remove its name, or the routine would go on waiting.
    std::vector<std::string> unfinishedPacks;
    std::map<std::string, std::string> folders;      // folders of the packs that are complete
    std::map<std::string, uint64_t> downloadedBytes; // for each pack
    uint64_t totalSize = 0;                          // bytes
    float reportedBytes = 0;                         // downloaded bytes that were last reported to onProgress
    std::string error;                               // empty if no pack has failed
    AddressableManager::PackProgress onProgress;

    void OnPackChanged(const std::string& name, const AssetPacks::Pack& pack) {
        switch (pack.status) {
        case Status::Downloading:
        case Status::Transferring: ReportProgress(name, pack.downloaded); break;
        case Status::Completed: FinishPack(name, pack.folder); break;
        // A pack with this status is dropped without a folder and without an error, so the other
        // packs can still succeed.
        case Status::None: RemovePack(name); break;
        case Status::Failed: FailWithStoreError(name, pack.error); break;
        case Status::Canceled: CancelAll(); break;
        case Status::WaitingForWifi: AskToUseMobileData(name); break;
        // Nothing is settled yet, so the pack stays in unfinishedPacks until a later report.
        case Status::Pending:
        case Status::NotInstalled: break;
        }
    }

private:
    void RemovePack(const std::string& name) { std::erase(unfinishedPacks, name); }

    // Ends one pack only; the others continue. If several packs fail, the last message replaces
    // the earlier ones, and a single failure is enough to make the whole download count as failed.
    void Fail(const std::string& name, const std::string& message) {
        error = message;
        RemovePack(name);
    }

    void FinishPack(const std::string& name, const std::string& folder) {
        // A completed pack is of no use without its folder, because AppBundleTransformFunc builds
        // file paths from it.
        if (folder.empty()) return Fail(name, operationFailed);
        folders[name] = folder;
        RemovePack(name);
    }

    void FailWithStoreError(const std::string& name, int errorCode) {
        // Code -6 is in the table, so "failed_NetworkError" is logged and the player sees the
        // network message. Code -8 isn't, so "failed_-8" is logged and the player sees
        // commonError.
        const auto* knownError = std::ranges::find(packErrors, errorCode, &PackError::code);
        const bool isKnown = knownError != std::end(packErrors);
        LogDownloadStatus("failed_" + (isKnown ? knownError->name : std::to_string(errorCode)));
        Fail(name, isKnown ? knownError->text : commonError);
    }

    void CancelAll() {
        error = "Download cancelled, try again to continue.";
        // One cancelled pack ends the download for all that are unfinished. The list is emptied
        // before Cancel is called, so a report that arrives during that call no longer finds the
        // old names.
        const std::vector<std::string> cancelledPacks = std::exchange(unfinishedPacks, {});
        AssetPacks::Cancel(cancelledPacks);
    }

    void AskToUseMobileData(const std::string& name) {
        // A refusal fails this pack. Consent changes nothing here: the pack stays unfinished until
        // a further report settles it.
        AssetPacks::AskToUseMobileData([download = weak_from_this(), name](bool isAllowed) {
            const auto activeDownload = download.lock();
            if (activeDownload && !isAllowed) activeDownload->Fail(name, mobileDataDenied);
        });
    }

    // Calls onProgress, but only if the progress has grown by more than 5 % since the last call.
    void ReportProgress(const std::string& name, uint64_t downloaded) {
        if (downloaded == 0) return;
        // The device reports a running total for the pack, so the old value is replaced and the
        // sum is formed anew over all packs.
        downloadedBytes[name] = downloaded;
        float sum = 0;
        for (const auto& [pack, bytes] : downloadedBytes) sum += float(bytes);
        // The threshold is relative to the last reported sum, not to the total size. After a
        // report of 100 MB, 104 MB is held back and 106 MB is passed on. As reportedBytes starts
        // at 0, the first sum above 0 passes.
        if (sum <= reportedBytes * 1.05f) return;
        reportedBytes = sum;
        // If the total size is 0, the fraction is 0 instead of the result of a division by zero.
        // With 50 of 200 bytes it is 0.25.
        if (onProgress) onProgress(totalSize, sum, totalSize ? sum / float(totalSize) : 0);
    }
};

} // namespace

void AddressableManager::CheckAndDownloadCustomAssetPack(PacksReady onSuccess, PackProgress onProgress, Failed onFail) {
    const auto onQueried = [=, this](uint64_t totalSize, const std::map<std::string, AssetPacks::Pack>& packs) {
        PackDownloadRequest request{.packs = {}, .totalSize = totalSize};
        for (const std::string& name : packNames) {
            // The query has to return an entry for each of packNames, because at() throws if a
            // name is absent.
            const AssetPacks::Pack& pack = packs.at(name);
            // Status None doesn't count as missing. Of three packs that are Completed, None and
            // Failed, only the failed one is requested; the one with None gets no folder, so its
            // bundles keep their original addresses.
            const bool isMissing = pack.status != Status::Completed && pack.status != Status::None;
            if (pack.status == Status::Completed) folderOfPack.emplace(name, pack.folder);
            if (pack.status == Status::WaitingForWifi) request.needsMobileData = true;
            if (isMissing) request.packs.push_back(name);
        }
        if (request.packs.empty()) DownloadCustomAssetPacksData(onSuccess, onFail);
        else RequestPackDownload(request, onSuccess, onProgress, onFail);
    };
    AssetPacks::QueryPacks(packNames, WhileAlive(this, onQueried));
}

void AddressableManager::RequestPackDownload(const PackDownloadRequest& request, PacksReady onSuccess, PackProgress onProgress, Failed onFail) {
    // False tells the caller that a download is needed, before consent is requested. The call with
    // true follows from DownloadCustomAssetPacksData once everything is ready, so onSuccess can
    // run twice.
    if (onSuccess) onSuccess(false);
    // Captures the request by value, because the answer to the question about mobile data can
    // arrive after this function has returned.
    const auto startIfAllowed = [=, this](bool isAllowed) {
        if (isAllowed) StartRoutine(DownLoadAssetPacksFromRemote(request.packs, request.totalSize, onSuccess, onProgress, onFail));
        else if (onFail) onFail(mobileDataDenied);
    };
    if (request.needsMobileData) AssetPacks::AskToUseMobileData(WhileAlive(this, startIfAllowed));
    else startIfAllowed(true);
}

// The parameters are taken by value because the routine continues over several frames, when
// references to the caller's variables could be dangling.
Routine AddressableManager::DownLoadAssetPacksFromRemote(std::vector<std::string> packs, uint64_t totalSize, PacksReady onSuccess, PackProgress onProgress,
                                                         Failed onFail) {
    // Only the first attempt is logged as "started"; retries just raise the count.
    const bool isFirstAttempt = downloadAttemptCount == 0;
    ++downloadAttemptCount;
    if (isFirstAttempt) LogDownloadStatus("started");

    const auto download = std::make_shared<PackDownload>();
    // The fields are filled before Download is called, so that even an immediate report finds the
    // complete list of packs.
    download->unfinishedPacks = packs;
    download->totalSize = totalSize;
    download->onProgress = std::move(onProgress);
    AssetPacks::Download(packs, [weakDownload = std::weak_ptr(download)](const std::string& name, const AssetPacks::Pack& pack) {
        if (const auto activeDownload = weakDownload.lock()) activeDownload->OnPackChanged(name, pack);
    });
    while (!download->unfinishedPacks.empty()) co_await NextFrame();

    // This also happens after an error, so the folders of the packs that did complete are kept for
    // the next attempt.
    folderOfPack.merge(download->folders);
    if (download->error.empty()) {
        LogDownloadStatus("completed");
        DownloadCustomAssetPacksData(std::move(onSuccess), std::move(onFail));
    } else if (onFail) {
        onFail(download->error);
    }
}

void AddressableManager::DownloadCustomAssetPacksData(PacksReady onSuccess, Failed onFail) {
    // The flag is set only after the list has been read and the hook installed. If reading fails,
    // it stays false and the next call tries again.
    if (!assetPackbundleInitialized) {
        const auto bundleList = AssetFiles::Read(bundleListFile);
        const bool isListRead = bundleList && InitializeBundleToAssetPackMap(*bundleList);
        if (!isListRead) {
            if (onFail) onFail(operationFailed);
            return;
        }
        // The hook can outlive the manager, so it checks the reference and otherwise returns the
        // address unchanged.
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
    // packOfBundle is filled only after the whole list has been read successfully. If a bundle is
    // listed in two packs, the later entry wins.
    if (!parsed || !ReadRecord(parsed.value, packs, bundleListFile)) return false;
    for (const AssetPackEntry& entry : packs.Entries)
        for (const std::string& bundle : entry.AssetBundles) packOfBundle[bundle] = entry.AssetPackName;
    return true;
}

std::string AddressableManager::AppBundleTransformFunc(const std::string& address) const {
    // The name of a bundle file changes with its content. If a pack contains an outdated version of the bundle, the names differ and the bundle is
    // downloaded from the address instead.
    const std::filesystem::path file = std::filesystem::path(address).filename();
    // The list names bundles without their file extension. For "remote/cars_12.bundle", the stem
    // "cars_12" is looked up; if it belongs to BotCars, stored in "/packs/BotCars", the result is
    // "/packs/BotCars/cars_12.bundle".
    const auto pack = packOfBundle.find(file.stem());
    if (pack == packOfBundle.end()) return address;
    const auto folder = folderOfPack.find(pack->second);
    // A listed bundle whose pack has no known folder also keeps its address.
    return folder == folderOfPack.end() ? address : folder->second + "/" + file.string();
}

} // namespace zento
