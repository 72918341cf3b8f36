#pragma once
#include "engine/data/Fields.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Only forward-going relative paths: no "..", no drive, no leading slash, no control characters.
bool IsSafeRelativePath(const std::string& path);

// The player's files: saves, caches and logs, all below one folder. They are named relative to it, with "/" on every
// system ("saves/player.dat"); its own full path in front is accepted. A name that leads elsewhere is refused.
class Files {
public:
    static std::string DataFolder();                      // from the command line, otherwise below the player's home
    static void SetDataFolder(const std::string& folder); // for tests; empty: as the command line says
    static std::string FullPath(const std::string& name); // empty when the name is refused

    static bool Exists(const std::string& name);                     // a file or a folder
    static std::optional<std::string> Read(const std::string& name); // none when there is no such file
    // The file then holds all of it or, whatever happens, what it held before. Makes the folders on the way. Only the
    // player can read it.
    static bool Write(const std::string& name, std::string_view bytes);
    static std::vector<std::string> List(const std::string& folder); // names of the files directly in it, sorted
    static bool MakeFolder(const std::string& name);
    static bool Delete(const std::string& name);           // a folder with all it holds; true when it is gone
    static bool DeleteContents(const std::string& folder); // deletes what is in it, and keeps it

    // Any thread, any path.
    static bool WriteAtomically(const std::string& path, std::string_view bytes, bool isPrivate = false);
};

// Saves a described record, or a list or map of them.
template <class T> bool SaveRecord(const std::string& name, const T& record) { return Files::Write(name, WriteJson(WriteRecord(record))); }
namespace detail {
Value ReadSavedValue(const std::string& name, const Value& example);
}
// The saved record, or the given one when there is none. A file that cannot be read is kept beside as "NAME.broken".
template <class T> T LoadRecord(const std::string& name, T defaults = {}) {
    const Value saved = detail::ReadSavedValue(name, WriteRecord(defaults));
    if (!saved.IsNull()) ReadRecord(saved, defaults, name);
    return defaults;
}

} // namespace engine
