/*
 * Resolves names to full paths inside one data folder and reads, lists, writes and deletes files
 * there. The functions of `Files` that take a name first call `FullPath` and give up on an empty
 * result, so a refused name never reaches the disk. Writes end in `WriteAtomically`, which fills a
 * temporary file and renames it over the target. Saved records come back through `ReadSavedValue`,
 * which moves a file aside if its JSON doesn't parse or has the wrong shape.
 */
#include "engine/data/Files.h"

#include "engine/app/App.h"
#include "engine/data/Log.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <unistd.h>

namespace engine {

namespace fs = std::filesystem;

static std::string dataFolderOfTest; // set by `Files::SetDataFolder`, otherwise empty

// A file name ends with this suffix while the file is being written.
static constexpr std::string_view temporarySuffix = ".unfinished";

// ---- names and paths ----

bool IsSafeRelativePath(const std::string& path) {
    constexpr size_t maxLength = 400;
    // The loop below can't notice a "/" at the end, because `getline` yields no empty part after
    // the last separator: "a/" gives just "a".
    if (path.empty() || path.size() > maxLength || path.front() == '/' || path.back() == '/') return false;
    // `char` can be signed. Without the cast, the bytes of non-ASCII letters would be negative and
    // count as control characters.
    const auto isForbidden = [](char c) { return uint8_t(c) < 0x20 || c == '\\' || c == ':'; };
    if (std::any_of(path.begin(), path.end(), isForbidden)) return false;
    std::istringstream parts(path);
    // Compares whole parts, so "a/../b" and "a//b" are refused, but "a..b" is accepted.
    for (std::string part; std::getline(parts, part, '/');)
        if (part.empty() || part == "." || part == "..") return false;
    return true;
}

static std::string DefaultDataFolder() {
    // A relative or empty value is ignored, as it would make the folder depend on where the game
    // is started.
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data == '/') return std::string(data) + "/zento";
    if (const char* home = std::getenv("HOME"); home && *home == '/') return std::string(home) + "/.local/share/zento";
    return "zento-data";
}

std::string Files::DataFolder() {
    // The folder set by a test wins over the app's option, and the built-in default comes last.
    std::string folder = !dataFolderOfTest.empty() ? dataFolderOfTest : App::Options().dataFolder;
    if (folder.empty()) folder = DefaultDataFolder();
    // `FullPath` compares this folder with names as plain text, so it needs one fixed spelling:
    // "/home/a/../b/" becomes "/home/b".
    folder = fs::absolute(folder).lexically_normal().generic_string();
    while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
    return folder;
}

void Files::SetDataFolder(const std::string& folder) { dataFolderOfTest = folder; }

std::string Files::FullPath(const std::string& name) {
    // The "/" belongs to the compared prefix. Otherwise "/data/zento-old/x" would seem to be
    // inside "/data/zento".
    const std::string dataFolder = DataFolder() + "/";
    std::string relativePath = name.starts_with(dataFolder) ? name.substr(dataFolder.size()) : name;
    while (relativePath.ends_with('/')) relativePath.pop_back();
    // An empty remainder is refused as well, so no name can stand for the data folder itself.
    if (IsSafeRelativePath(relativePath)) return dataFolder + relativePath;
    LogError("The name \"", name, "\" cannot be used for a file of the player.");
    return {};
}

// ---- reading ----

bool Files::Exists(const std::string& name) {
    const std::string path = FullPath(name);
    std::error_code error;
    return !path.empty() && fs::exists(path, error);
}

// Returns null if the file can't be read.
static std::optional<std::string> ReadBytes(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::error_code error;
    const auto size = fs::file_size(path, error);
    if (error || !file) return {};
    std::string bytes(size, '\0');
    // An empty file gives an empty text, not null. If the file has shrunk since its size was
    // taken, the read falls short and gives null.
    if (!file.read(bytes.data(), std::streamsize(bytes.size()))) return {};
    return bytes;
}

std::optional<std::string> Files::Read(const std::string& name) {
    const std::string path = FullPath(name);
    std::error_code error;
    // A missing file or a folder gives null without a log line, since a first start has no saved
    // files yet.
    if (path.empty() || !fs::is_regular_file(path, error)) return {};
    std::optional<std::string> bytes = ReadBytes(path);
    if (!bytes) LogError("The file ", path, " cannot be read.");
    return bytes;
}

std::vector<std::string> Files::List(const std::string& folder) {
    std::vector<std::string> names;
    const std::string path = FullPath(folder);
    if (path.empty()) return names;
    std::error_code error;
    // If the folder is missing or can't be opened, the iterator equals `end` and the list stays
    // empty.
    for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        if (entry->is_regular_file(error) && !name.ends_with(temporarySuffix)) names.push_back(name);
    }
    // The file system returns entries in no particular order.
    std::sort(names.begin(), names.end());
    return names;
}

// ---- writing ----

bool Files::Write(const std::string& name, std::string_view bytes) {
    const std::string path = FullPath(name);
    return !path.empty() && WriteAtomically(path, bytes, FileAccess::OwnerOnly);
}

static bool WriteBytes(int fileDescriptor, std::string_view bytes) {
    while (!bytes.empty()) {
        // `write` can accept fewer bytes than it is given. If it takes 4096 of 10000, the next
        // round continues with the remaining 5904.
        const ssize_t writtenCount = ::write(fileDescriptor, bytes.data(), bytes.size());
        if (writtenCount < 0 && errno == EINTR) continue; // interrupted by a signal
        if (writtenCount <= 0) return false;
        bytes.remove_prefix(size_t(writtenCount));
    }
    return true;
}

// Creates a file and makes sure that its content has reached the disk. If that fails, deletes the file again and sets `errno`.
static bool WriteNewFile(const std::string& path, std::string_view bytes, FileAccess access) {
    const int permissions = access == FileAccess::OwnerOnly ? 0600 : 0644;
    // With `O_EXCL`, opening fails if the name exists. The file is therefore always new and gets
    // `permissions`, which `open` ignores for existing files.
    const int fileDescriptor = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, permissions);
    if (fileDescriptor < 0) return false;
    // The content must be on the disk before the caller renames the file. Otherwise a power
    // failure could leave the final name with incomplete content.
    const bool isWritten = WriteBytes(fileDescriptor, bytes) && ::fdatasync(fileDescriptor) == 0;
    const int writeError = errno;
    ::close(fileDescriptor);
    if (!isWritten) ::unlink(path.c_str());
    errno = writeError; // close and unlink can have changed errno
    return isWritten;
}

// Reads `errno`, so call it directly after the failed step, before anything else can change that
// value.
static void LogWriteError(const std::string& path) { LogError("The file ", path, " cannot be written: ", std::strerror(errno), "."); }

// Writes a temporary file first, which then replaces the old file in a single step.
bool Files::WriteAtomically(const std::string& path, std::string_view bytes, FileAccess access) {
    std::error_code error;
    // The error isn't checked here: without the folder, creating the temporary file fails and is
    // logged below.
    fs::create_directories(fs::path(path).parent_path(), error);

    // Two threads can write the same file at the same time. Give each of them a temporary file with another number.
    constexpr unsigned maxTemporaryFiles = 16; // limits how many temporary files can be left over from crashes
    static std::atomic<unsigned> writeCount = 0;
    // Numbers run from 0 to 15 and then repeat, so the 17th write uses 0 again.
    const unsigned temporaryNumber = writeCount++ % maxTemporaryFiles;
    // The temporary file is in the target's own folder because `rename` can't move a file to
    // another file system.
    const std::string temporaryPath = path + "." + std::to_string(temporaryNumber) + std::string(temporarySuffix);
    ::unlink(temporaryPath.c_str()); // a crash can have left a file with this name

    if (!WriteNewFile(temporaryPath, bytes, access)) {
        LogWriteError(path);
        return false;
    }
    if (::rename(temporaryPath.c_str(), path.c_str()) != 0) {
        LogWriteError(path);
        ::unlink(temporaryPath.c_str());
        return false;
    }
    return true;
}

bool Files::MakeFolder(const std::string& name) {
    const std::string path = FullPath(name);
    if (path.empty()) return false;
    std::error_code error;
    // A folder that already exists is no error, so the result is true then, too.
    fs::create_directories(path, error);
    if (error) LogError("The folder ", path, " cannot be made: ", error.message(), ".");
    return !error;
}

bool Files::Delete(const std::string& name) {
    const std::string path = FullPath(name);
    if (path.empty()) return false;
    std::error_code error;
    // Removing something that doesn't exist sets no error and counts as success.
    fs::remove_all(path, error);
    if (error) LogError("\"", path, "\" cannot be deleted: ", error.message(), ".");
    return !error;
}

bool Files::DeleteContents(const std::string& folder) { return Delete(folder) && MakeFolder(folder); }

// ---- saved records ----

static void RenameDamagedFile(const std::string& name, const std::string& problem) {
    const std::string path = Files::FullPath(name);
    std::error_code error;
    // Moving the file away keeps the next save from overwriting it. An older ".broken" file of the
    // same name is replaced.
    fs::rename(path, path + ".broken", error);
    LogError("The saved file ", path, " cannot be read (", problem, "). It is kept as \"", name, ".broken\", and defaults are used.");
}

Value detail::ReadSavedValue(const std::string& name, const Value& valueOfExpectedType) {
    const auto bytes = Files::Read(name);
    if (!bytes) return {};
    ParsedJson json = ParseJson(*bytes);
    if (!json) {
        RenameDamagedFile(name, json.error);
        return {};
    }
    // Tells apart just objects, lists and everything else. If an object is expected and the file
    // holds `[1]`, the check fails, but a number in place of a text passes.
    const bool hasExpectedType = valueOfExpectedType.IsObject() == json.value.IsObject() && valueOfExpectedType.IsList() == json.value.IsList();
    if (!hasExpectedType) {
        RenameDamagedFile(name, std::string("it holds ") + json.value.TypeName());
        return {};
    }
    return std::move(json.value);
}

} // namespace engine
