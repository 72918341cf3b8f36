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

constexpr int mostAtOnce = 4; // leaves connections for the game's own requests
constexpr int attempts = 3;
constexpr float pauseBetween = 0.5f; // seconds; longer each time
const std::string folder = "content";

int running = 0;
std::map<std::string, std::shared_ptr<BundleCache::Fetch>> fetches; // by name in the cache
std::set<std::string> builtIn;                                      // digests

struct OpenBundle : AssetFiles::Source {
    std::string path, sha256;
    bool isDownloaded = false;
    std::shared_ptr<const Zip> archive;
    mutable std::atomic<bool> isDamaged = false; // assets are also read in the background

    bool Has(const std::string& asset) const override { return std::binary_search(archive->Names().begin(), archive->Names().end(), asset); }
    std::shared_ptr<const std::string> Read(const std::string& asset) const override {
        auto bytes = archive->Read(asset);
        if (bytes) return std::make_shared<const std::string>(std::move(*bytes));
        isDamaged = true;
        std::error_code error;
        if (isDownloaded) std::filesystem::remove(path, error); // the next use fetches it anew
        return nullptr;
    }
};
std::map<std::string, std::shared_ptr<OpenBundle>> opened; // by the bundle's name

std::string CachePath(const ContentBundle& bundle) { return Files::FullPath(folder + "/" + bundle.CacheName()); }

std::string AddressOf(const ContentBundle& bundle) { return Content::locateBundle ? Content::locateBundle(bundle.name, bundle.address) : bundle.address; }
bool IsOnDevice(const std::string& address) { return address.starts_with('/'); }

std::string PathOf(const ContentBundle& bundle) {
    const std::string address = AddressOf(bundle);
    return IsOnDevice(address) ? address : CachePath(bundle);
}

Routine Download(std::shared_ptr<BundleCache::Fetch> fetch) {
    const ContentBundle& bundle = fetch->bundle;
    HttpRequest request{
        .url = Content::RewrittenUrl(AddressOf(bundle)), .timeout = 0, .maxReplyBytes = bundle.size, .saveTo = CachePath(bundle), .resumesDownload = true};
    request.checkFile = [expected = bundle.sha256](const std::string& path) -> std::string {
        return Sha256OfFile(path) == expected ? "" : "it is not the file that the catalog promises";
    };
    struct Place { // given back also when the routine is stopped
        Place() { ++running; }
        ~Place() { --running; }
    };
    for (int attempt = 1; attempt <= attempts; ++attempt) {
        if (attempt > 1) co_await RealSeconds{pauseBetween * float(attempt - 1)};
        if (running >= mostAtOnce) co_await Until([] { return running < mostAtOnce; });
        const Place place;
        fetch->call = Http::Send(request);
        co_await fetch->call;
        const HttpReply& reply = fetch->call.Reply();
        fetch->error = reply.IsSuccess() ? "" : "the bundle \"" + bundle.name + "\" cannot be fetched: " + reply.error;
        const bool isRefused = reply.outcome == HttpOutcome::ProtocolError && reply.statusCode < 500 && reply.statusCode != 416;
        if (reply.IsSuccess() || isRefused) break;
    }
    fetch->isDone = true;
    fetches.erase(bundle.CacheName());
}

// "NAME-0123456789abcdef.bundle", also while it is downloaded
bool IsVersionOf(const std::string& file, const std::string& name) { return file.starts_with(name + "-") && file.find(".bundle") == name.size() + 17; }

} // namespace

void BundleCache::SetBuiltIn(const std::vector<ContentBundle>& bundles) {
    builtIn.clear();
    for (const ContentBundle& bundle : bundles) builtIn.insert(bundle.sha256);
}

bool BundleCache::Has(const ContentBundle& bundle) {
    if (builtIn.contains(bundle.sha256)) return true;
    std::error_code error;
    return int64_t(std::filesystem::file_size(PathOf(bundle), error)) == bundle.size && !error;
}

std::shared_ptr<BundleCache::Fetch> BundleCache::Get(const ContentBundle& bundle) {
    if (const auto known = fetches.find(bundle.CacheName()); known != fetches.end()) return known->second;
    const auto fetch = std::make_shared<Fetch>();
    fetch->bundle = bundle;
    if (IsOnDevice(AddressOf(bundle))) {
        fetch->isDone = true;
        fetch->error = "the bundle \"" + bundle.name + "\" is not at " + AddressOf(bundle);
        return fetch;
    }
    fetches[bundle.CacheName()] = fetch;
    RunRoutine(Download(fetch));
    return fetch;
}

bool BundleCache::Open(const ContentBundle& bundle) {
    if (builtIn.contains(bundle.sha256)) return true;
    const auto present = opened.find(bundle.name);
    if (present != opened.end() && present->second->sha256 == bundle.sha256 && !present->second->isDamaged) return true;
    const auto source = std::make_shared<OpenBundle>();
    source->path = PathOf(bundle);
    source->sha256 = bundle.sha256;
    source->isDownloaded = source->path == CachePath(bundle);
    source->archive = Zip::Open(source->path);
    if (!source->archive) {
        std::error_code error;
        if (source->isDownloaded) std::filesystem::remove(source->path, error);
        return false;
    }
    if (present != opened.end()) AssetFiles::Unmount(present->second.get()); // an older version, or a damaged file
    AssetFiles::Mount(source);
    opened[bundle.name] = source;
    return true;
}

bool BundleCache::Clear(const std::string& bundleName) {
    bool hasFound = false;
    for (const std::string& file : Files::List(folder))
        if (IsVersionOf(file, bundleName)) hasFound = Files::Delete(folder + "/" + file) || hasFound;
    return hasFound;
}

void BundleCache::ClearOlder(const std::vector<ContentBundle>& current) {
    std::set<std::string> names;
    for (const ContentBundle& bundle : current) names.insert(bundle.CacheName());
    for (const std::string& file : Files::List(folder)) {
        const bool isCurrent = names.contains(file.substr(0, file.find(".part")));
        const auto isVersion = [&](const ContentBundle& bundle) { return IsVersionOf(file, bundle.name); };
        if (!isCurrent && std::any_of(current.begin(), current.end(), isVersion)) Files::Delete(folder + "/" + file);
    }
}

void BundleCache::ClearOthers(const std::vector<ContentBundle>& kept) {
    std::set<std::string> names;
    for (const ContentBundle& bundle : kept) names.insert({bundle.CacheName(), bundle.CacheName() + ".part"});
    for (const std::string& file : Files::List(folder))
        if (!names.contains(file) && file.find(".bundle") != std::string::npos) Files::Delete(folder + "/" + file);
}

void BundleCache::Reset() {
    for (const auto& [name, bundle] : opened) AssetFiles::Unmount(bundle.get());
    opened.clear();
    fetches.clear();
    builtIn.clear();
}

} // namespace engine
