#pragma once
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

struct zip;

namespace engine {

// A zip archive that is open for reading. Can be used on several threads at once.
class Zip {
public:
    // Packs all files of a folder and its subfolders. Their names in the archive are relative to the folder. Replaces an existing archive.
    // Logs an error and returns false if it fails.
    static bool PackFolder(const std::string& folder, const std::string& archivePath);

    // Logs an error and returns null if the archive can't be opened or contains an unsafe file name.
    static std::shared_ptr<const Zip> Open(const std::string& path);
    const std::vector<std::string>& Names() const { return names; } // sorted names of all files, such as "sounds/birds.ogg"
    // Returns the content of a file. Returns null if the file is missing, damaged or larger than 512 MB.
    std::optional<std::string> Read(const std::string& name) const;

private:
    std::string path;
    std::shared_ptr<zip> archive;
    std::vector<std::string> names;
    mutable std::mutex mutex; // locked while a thread reads from the archive
};

} // namespace engine
