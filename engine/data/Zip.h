#pragma once
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

struct zip;

namespace engine {

// A zip archive that is open for reading. Any thread may read from it.
class Zip {
public:
    // Packs all that lies in a folder, with paths relative to it. An archive that is there is replaced.
    static bool PackFolder(const std::string& folder, const std::string& archive);

    static std::shared_ptr<const Zip> Open(const std::string& archive); // none when it cannot be used; says why
    const std::vector<std::string>& Names() const { return names; }     // of the files in it, sorted
    std::optional<std::string> Read(const std::string& name) const;     // none when it is missing or damaged

private:
    std::string path;
    std::shared_ptr<zip> archive;
    std::vector<std::string> names;
    mutable std::mutex mutex;
};

} // namespace engine
