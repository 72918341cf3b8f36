#pragma once
#include "engine/content/Catalog.h"
#include "engine/net/Http.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

// The bundles on this device: downloads, checks, opens and removes them.
class BundleCache {
public:
    // One download, shared by all who need the bundle.
    struct Fetch {
        ContentBundle bundle;
        HttpCall call;
        bool isDone = false;
        std::string error; // empty: it is here
        int64_t Downloaded() const { return isDone && error.empty() ? bundle.size : std::min(call.DownloadedBytes(), bundle.size); }
    };

    static bool Has(const ContentBundle& bundle);
    static std::shared_ptr<Fetch> Get(const ContentBundle& bundle);
    // Makes its assets available, for the rest of the run. A file that cannot be opened is removed.
    static bool Open(const ContentBundle& bundle);
    static void SetBuiltIn(const std::vector<ContentBundle>& bundles); // whose files the program brings along

    static bool Clear(const std::string& bundleName);                  // all versions of it; false: there was none
    static void ClearOlder(const std::vector<ContentBundle>& current); // other versions of these
    static void ClearOthers(const std::vector<ContentBundle>& kept);   // all but these
    static void Reset();                                               // closes all; for the end of the program and of tests
};

} // namespace engine
