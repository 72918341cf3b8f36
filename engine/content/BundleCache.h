#pragma once
#include "engine/content/Catalog.h"
#include "engine/net/Http.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

// Downloads bundles, keeps them on the device and makes their assets available. Only used by `Content`.
class BundleCache {
public:
    struct Download {
        ContentBundle bundle;
        HttpCall call;
        bool isDone = false;
        std::string error; // only valid when `isDone` is true; empty if the download has succeeded
        int64_t DownloadedBytes() const;
    };

    static bool Has(const ContentBundle& bundle); // true if the bundle is on the device
    // Starts to download a bundle. If the bundle is already being downloaded, returns the running download. If
    // `Content::locateBundle` returns a file path instead of a URL, the download fails immediately.
    static std::shared_ptr<Download> StartDownload(const ContentBundle& bundle);
    // Makes the assets of a bundle on the device available. Returns false if the bundle is damaged, and deletes it if it was downloaded.
    static bool Open(const ContentBundle& bundle);
    // Sets the bundles whose assets are part of the built-in files. They never have to be downloaded.
    static void SetBuiltInBundles(const std::vector<ContentBundle>& bundles);

    static bool Delete(const std::string& bundleName); // deletes all downloaded versions of a bundle; false if there were none
    // Deletes all downloaded versions of these bundles except the current ones.
    static void DeleteOtherVersions(const std::vector<ContentBundle>& currentBundles);
    static void DeleteAllExcept(const std::vector<ContentBundle>& keptBundles);
    static void Reset(); // closes all bundles, but leaves their files on the device
};

} // namespace engine
