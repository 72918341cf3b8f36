#pragma once
#include "engine/data/Fields.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Returns true if a path stays inside the folder that it is appended to. Refuses absolute paths, drive letters and "..", for example.
bool IsSafeRelativePath(const std::string& path);

enum class FileAccess {
    Everyone,
    OwnerOnly, // other user accounts can't read the file
};

// The player's files: saved data, caches and logs. All are in one data folder. Functions take names relative to this folder, such as
// "saves/player.dat", or full paths inside it. Any other name is refused and logged as an error.
class Files {
public:
    static std::string DataFolder();                      // full path, without "/" at the end
    static void SetDataFolder(const std::string& folder); // for tests; an empty text restores the default
    static std::string FullPath(const std::string& name); // empty if the name is refused

    static bool Exists(const std::string& name); // true for files and folders
    // Returns null if there is no such file or it can't be read.
    static std::optional<std::string> Read(const std::string& name);
    // Writes a file that other user accounts can't read. Creates missing folders. If writing fails or the game crashes, the old file is unchanged.
    static bool Write(const std::string& name, std::string_view bytes);
    static std::vector<std::string> List(const std::string& folder); // sorted names of the files in the folder, without subfolders
    static bool MakeFolder(const std::string& name);
    static bool Delete(const std::string& name);           // deletes a file, or a folder with its content; true if it no longer exists
    static bool DeleteContents(const std::string& folder); // leaves an empty folder

    // Like `Write`, but takes any path and can be called on any thread.
    static bool WriteAtomically(const std::string& path, std::string_view bytes, FileAccess access = FileAccess::Everyone);
};

// Saves a record as a JSON file. The record's type has a `Describe` function (see Fields.h), or is a list or map of such records.
template <class T> bool SaveRecord(const std::string& name, const T& record) { return Files::Write(name, WriteJson(WriteRecord(record))); }

namespace detail {
// Returns null if there is no such file. If the file is damaged, renames it to "NAME.broken" and returns null, too. A list counts as
// damaged if `valueOfExpectedType` is an object, for example.
Value ReadSavedValue(const std::string& name, const Value& valueOfExpectedType);
} // namespace detail

// Loads a record that `SaveRecord` has written. Returns `defaults` if there is no such file. If the file is damaged, renames it to
// "NAME.broken" and returns `defaults`, too.
template <class T> T LoadRecord(const std::string& name, T defaults = {}) {
    const Value saved = detail::ReadSavedValue(name, WriteRecord(defaults));
    if (!saved.IsNull()) ReadRecord(saved, defaults, name);
    return defaults;
}

} // namespace engine
