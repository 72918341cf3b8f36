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

static std::string chosenFolder;
static constexpr std::string_view unfinishedMark = ".unfinished"; // of a file that is being written

bool IsSafeRelativePath(const std::string& path) {
    if (path.empty() || path.front() == '/' || path.size() > 400) return false;
    if (std::any_of(path.begin(), path.end(), [](char c) { return uint8_t(c) < 0x20 || c == '\\' || c == ':'; })) return false;
    std::istringstream steps(path);
    for (std::string step; std::getline(steps, step, '/');)
        if (step.empty() || step == "." || step == "..") return false;
    return path.back() != '/';
}

static std::string HomeFolder() {
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data == '/') return std::string(data) + "/zento";
    if (const char* home = std::getenv("HOME"); home && *home == '/') return std::string(home) + "/.local/share/zento";
    return "zento-data";
}

std::string Files::DataFolder() {
    std::string folder = !chosenFolder.empty() ? chosenFolder : App::Options().dataFolder;
    if (folder.empty()) folder = HomeFolder();
    folder = fs::absolute(folder).lexically_normal().generic_string();
    while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
    return folder;
}

void Files::SetDataFolder(const std::string& folder) { chosenFolder = folder; }

std::string Files::FullPath(const std::string& name) {
    const std::string top = DataFolder() + "/";
    std::string inside = name.starts_with(top) ? name.substr(top.size()) : name;
    while (inside.ends_with('/')) inside.pop_back();
    if (IsSafeRelativePath(inside)) return top + inside;
    LogError("The name \"", name, "\" cannot be used for a file of the player.");
    return {};
}

bool Files::Exists(const std::string& name) {
    const std::string path = FullPath(name);
    std::error_code error;
    return !path.empty() && fs::exists(path, error);
}

std::optional<std::string> Files::Read(const std::string& name) {
    const std::string path = FullPath(name);
    std::error_code error;
    if (path.empty() || !fs::is_regular_file(path, error)) return {};
    std::ifstream file(path, std::ios::binary);
    const auto size = fs::file_size(path, error);
    std::string bytes(error ? 0 : size, '\0');
    if (error || !file || !file.read(bytes.data(), std::streamsize(bytes.size()))) {
        LogError("The file ", path, " cannot be read.");
        return {};
    }
    return bytes;
}

bool Files::Write(const std::string& name, std::string_view bytes) {
    const std::string path = FullPath(name);
    return !path.empty() && WriteAtomically(path, bytes, true);
}

static bool WriteAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = ::write(file, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return false;
        bytes.remove_prefix(size_t(count));
    }
    return true;
}

bool Files::WriteAtomically(const std::string& path, std::string_view bytes, bool isPrivate) {
    std::error_code error;
    fs::create_directories(fs::path(path).parent_path(), error);
    // Numbered, so that two threads that write the same file do not mix their bytes.
    static std::atomic<unsigned> count = 0;
    const std::string unfinished = path + "." + std::to_string(count++ % 16) + std::string(unfinishedMark);
    ::unlink(unfinished.c_str());
    const int file = ::open(unfinished.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, isPrivate ? 0600 : 0644);
    bool isWritten = file >= 0 && WriteAll(file, bytes) && ::fdatasync(file) == 0;
    int reason = errno;
    if (file >= 0) ::close(file);
    if (isWritten && ::rename(unfinished.c_str(), path.c_str()) != 0) {
        isWritten = false;
        reason = errno;
    }
    if (isWritten) return true;
    if (file >= 0) ::unlink(unfinished.c_str());
    LogError("The file ", path, " cannot be written: ", std::strerror(reason), ".");
    return false;
}

std::vector<std::string> Files::List(const std::string& folder) {
    std::vector<std::string> names;
    const std::string path = FullPath(folder);
    std::error_code error;
    if (path.empty()) return names;
    for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        if (entry->is_regular_file(error) && !name.ends_with(unfinishedMark)) names.push_back(name);
    }
    std::sort(names.begin(), names.end());
    return names;
}

bool Files::MakeFolder(const std::string& name) {
    const std::string path = FullPath(name);
    std::error_code error;
    if (path.empty()) return false;
    fs::create_directories(path, error);
    if (error) LogError("The folder ", path, " cannot be made: ", error.message(), ".");
    return !error;
}

bool Files::Delete(const std::string& name) {
    const std::string path = FullPath(name);
    std::error_code error;
    if (path.empty()) return false;
    fs::remove_all(path, error);
    if (error) LogError("\"", path, "\" cannot be deleted: ", error.message(), ".");
    return !error;
}

bool Files::DeleteContents(const std::string& folder) { return Delete(folder) && MakeFolder(folder); }

Value detail::ReadSavedValue(const std::string& name, const Value& example) {
    const auto bytes = Files::Read(name);
    if (!bytes) return {};
    ParsedJson json = ParseJson(*bytes);
    if (json && (example.IsObject() != json.value.IsObject() || example.IsList() != json.value.IsList()))
        json.error = std::string("it holds ") + json.value.TypeName();
    if (json) return std::move(json.value);
    const std::string path = Files::FullPath(name);
    std::error_code error;
    fs::rename(path, path + ".broken", error);
    LogError("The saved file ", path, " cannot be read (", json.error, "). It is kept as \"", name, ".broken\", and defaults are used.");
    return {};
}

} // namespace engine
