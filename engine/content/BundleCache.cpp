#include "engine/content/BundleCache.h"

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/data/Zip.h"
#include "engine/time/Routine.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <map>
#include <set>

namespace engine {

namespace {

constexpr int maxRunningDownloads = 4; // low enough to leave connections for the game's other requests
constexpr int maxAttempts = 3;
constexpr float retryDelay = 0.5f; // seconds before the second attempt; twice as long before the third
const std::string cacheFolder = "content";

int runningDownloads = 0;
std::map<std::string, std::shared_ptr<BundleCache::Download>> downloads; // running or waiting; the key is `ContentBundle::CacheName`
std::set<std::string> builtInHashes;                                     // SHA-256 hashes of the built-in bundles

// ---- open bundles ----

struct OpenBundle : AssetFiles::Source {
    std::string path;
    std::string sha256;
    bool isDownloaded = false; // false if the file is outside the cache folder and must not be deleted
    std::shared_ptr<const Zip> archive;
    mutable std::atomic<bool> isDamaged = false; // atomic because assets are also read on other threads

    bool Has(const std::string& asset) const override { return std::binary_search(archive->Names().begin(), archive->Names().end(), asset); }
    std::shared_ptr<const std::string> Read(const std::string& asset) const override {
        auto bytes = archive->Read(asset);
        if (bytes) return std::make_shared<const std::string>(std::move(*bytes));
        isDamaged = true;
        // Delete the bundle, so that the next use downloads it again.
        std::error_code error;
        if (isDownloaded) std::filesystem::remove(path, error);
        return nullptr;
    }
};
std::map<std::string, std::shared_ptr<OpenBundle>> openBundles; // by name

// ---- where bundles are ----

std::string CachePath(const ContentBundle& bundle) { return Files::FullPath(cacheFolder + "/" + bundle.CacheName()); }

// Returns the URL of a bundle. If `Content::locateBundle` knows a file on the device, returns its full path instead.
std::string LocationOf(const ContentBundle& bundle) { return Content::locateBundle ? Content::locateBundle(bundle.name, bundle.url) : bundle.url; }
bool IsFilePath(const std::string& location) { return location.starts_with('/'); }

std::string FilePathOf(const ContentBundle& bundle) {
    const std::string location = LocationOf(bundle);
    return IsFilePath(location) ? location : CachePath(bundle);
}

// Returns true if a file in the cache is the bundle, in any version. The file can also be a partial download.
// Such files are named "NAME-0123456789abcdef.bundle" or "NAME-0123456789abcdef.bundle.part".
bool IsVersionOf(const std::string& file, const std::string& bundleName) {
    constexpr size_t hashLength = 16;
    const std::string start = bundleName + "-";
    return file.starts_with(start) && file.find(".bundle") == start.size() + hashLength;
}

// ---- downloading ----

// Counts one running download while the object exists. If the routine is stopped, the object is destroyed, so the count stays correct.
struct DownloadSlot {
    DownloadSlot() { ++runningDownloads; }
    ~DownloadSlot() { --runningDownloads; }
};

bool CanRetry(const HttpReply& reply) {
    if (reply.outcome != HttpOutcome::ProtocolError) return true;
    constexpr int rangeNotSatisfiable = 416; // the partial file on the device was unusable and has been deleted
    return reply.statusCode >= 500 || reply.statusCode == rangeNotSatisfiable;
}

Routine RunDownload(std::shared_ptr<BundleCache::Download> download) {
    const ContentBundle& bundle = download->bundle;
    HttpRequest request{
        .url = Content::RewrittenUrl(LocationOf(bundle)), .timeout = 0, .maxReplyBytes = bundle.size, .saveTo = CachePath(bundle), .resumesDownload = true};
    request.checkFile = [expectedHash = bundle.sha256](const std::string& path) -> std::string {
        return Sha256OfFile(path) == expectedHash ? "" : "it is not the file that the catalog promises";
    };
    for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
        if (attempt > 1) co_await RealSeconds{retryDelay * float(attempt - 1)};
        if (runningDownloads >= maxRunningDownloads) co_await Until([] { return runningDownloads < maxRunningDownloads; });
        const DownloadSlot slot;
        download->call = Http::Send(request);
        co_await download->call;
        const HttpReply& reply = download->call.Reply();
        download->error = reply.IsSuccess() ? "" : "the bundle \"" + bundle.name + "\" cannot be fetched: " + reply.error;
        if (reply.IsSuccess() || !CanRetry(reply)) break;
    }
    download->isDone = true;
    downloads.erase(bundle.CacheName());
}

} // namespace

int64_t BundleCache::Download::DownloadedBytes() const {
    const bool hasSucceeded = isDone && error.empty();
    return hasSucceeded ? bundle.size : std::min(call.DownloadedBytes(), bundle.size);
}

void BundleCache::SetBuiltInBundles(const std::vector<ContentBundle>& bundles) {
    builtInHashes.clear();
    for (const ContentBundle& bundle : bundles) builtInHashes.insert(bundle.sha256);
}

bool BundleCache::Has(const ContentBundle& bundle) {
    if (builtInHashes.contains(bundle.sha256)) return true;
    std::error_code error;
    const auto size = std::filesystem::file_size(FilePathOf(bundle), error);
    return !error && int64_t(size) == bundle.size;
}

std::shared_ptr<BundleCache::Download> BundleCache::StartDownload(const ContentBundle& bundle) {
    const auto runningDownload = downloads.find(bundle.CacheName());
    if (runningDownload != downloads.end()) return runningDownload->second;

    const auto download = std::make_shared<Download>();
    download->bundle = bundle;
    const std::string location = LocationOf(bundle);
    if (IsFilePath(location)) {
        download->isDone = true;
        download->error = "the bundle \"" + bundle.name + "\" is not at " + location;
        return download;
    }
    downloads[bundle.CacheName()] = download;
    RunRoutine(RunDownload(download));
    return download;
}

bool BundleCache::Open(const ContentBundle& bundle) {
    if (builtInHashes.contains(bundle.sha256)) return true;
    const auto previous = openBundles.find(bundle.name);
    const bool isAlreadyOpen = previous != openBundles.end() && previous->second->sha256 == bundle.sha256 && !previous->second->isDamaged;
    if (isAlreadyOpen) return true;

    const auto opened = std::make_shared<OpenBundle>();
    opened->path = FilePathOf(bundle);
    opened->sha256 = bundle.sha256;
    opened->isDownloaded = opened->path == CachePath(bundle);
    opened->archive = Zip::Open(opened->path);
    if (!opened->archive) {
        std::error_code error;
        if (opened->isDownloaded) std::filesystem::remove(opened->path, error);
        return false;
    }
    if (previous != openBundles.end()) AssetFiles::Unmount(previous->second.get()); // an older version, or a damaged file
    AssetFiles::Mount(opened);
    openBundles[bundle.name] = opened;
    return true;
}

bool BundleCache::Delete(const std::string& bundleName) {
    bool hasDeleted = false;
    for (const std::string& file : Files::List(cacheFolder))
        if (IsVersionOf(file, bundleName) && Files::Delete(cacheFolder + "/" + file)) hasDeleted = true;
    return hasDeleted;
}

void BundleCache::DeleteOtherVersions(const std::vector<ContentBundle>& currentBundles) {
    std::set<std::string> currentFiles;
    for (const ContentBundle& bundle : currentBundles) currentFiles.insert(bundle.CacheName());
    for (const std::string& file : Files::List(cacheFolder)) {
        const std::string completeFile = file.substr(0, file.find(".part"));
        const bool isCurrent = currentFiles.contains(completeFile);
        const auto isVersion = [&](const ContentBundle& bundle) { return IsVersionOf(file, bundle.name); };
        if (!isCurrent && std::any_of(currentBundles.begin(), currentBundles.end(), isVersion)) Files::Delete(cacheFolder + "/" + file);
    }
}

void BundleCache::DeleteAllExcept(const std::vector<ContentBundle>& keptBundles) {
    std::set<std::string> keptFiles;
    for (const ContentBundle& bundle : keptBundles) keptFiles.insert({bundle.CacheName(), bundle.CacheName() + ".part"});
    for (const std::string& file : Files::List(cacheFolder)) {
        const bool isBundle = file.find(".bundle") != std::string::npos; // the folder also contains catalogs
        if (isBundle && !keptFiles.contains(file)) Files::Delete(cacheFolder + "/" + file);
    }
}

void BundleCache::Reset() {
    for (const auto& [name, bundle] : openBundles) AssetFiles::Unmount(bundle.get());
    openBundles.clear();
    downloads.clear();
    builtInHashes.clear();
}

} // namespace engine
