#include "engine/data/Zip.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"

#include <zip.h>

#include <algorithm>
#include <filesystem>

namespace engine {

namespace fs = std::filesystem;

static constexpr uint64_t largestEntry = 512u << 20; // an entry may claim any size; memory is taken only for sane ones

static std::string OpenError(int code) {
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    const std::string text = zip_error_strerror(&error);
    zip_error_fini(&error);
    return text;
}

bool Zip::PackFolder(const std::string& folder, const std::string& archive) {
    // Paths are gathered first: the archive may come to lie in the same folder.
    std::vector<fs::path> files;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (entry->is_regular_file()) files.push_back(entry->path());
    if (error) {
        LogError("The folder ", folder, " cannot be packed: ", error.message(), ".");
        return false;
    }
    std::sort(files.begin(), files.end());

    int code = 0;
    zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (!zip) {
        LogError("The archive ", archive, " cannot be made: ", OpenError(code), ".");
        return false;
    }
    bool isAdded = true;
    for (const fs::path& file : files) {
        const std::string name = file.lexically_relative(folder).generic_string();
        zip_source_t* source = zip_source_file(zip, file.c_str(), 0, -1);
        if (source && zip_file_add(zip, name.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0) continue;
        if (source) zip_source_free(source);
        isAdded = false;
    }
    // Closing does the packing: it writes aside and renames.
    if (isAdded && zip_close(zip) == 0) return true;
    LogError("The archive ", archive, " cannot be written: ", zip_strerror(zip), ".");
    zip_discard(zip);
    return false;
}

std::shared_ptr<const Zip> Zip::Open(const std::string& path) {
    int code = 0;
    const std::shared_ptr<zip> archive(zip_open(path.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &code), [](zip* open) {
        if (open) zip_discard(open);
    });
    if (!archive) {
        LogError("The archive ", path, " cannot be opened: ", OpenError(code), ".");
        return nullptr;
    }
    const auto opened = std::make_shared<Zip>();
    opened->path = path;
    opened->archive = archive;
    const zip_int64_t count = zip_get_num_entries(archive.get(), 0);
    for (zip_int64_t i = 0; i < count; ++i) {
        const char* name = zip_get_name(archive.get(), zip_uint64_t(i), 0);
        if (!name || std::string_view(name).ends_with('/')) continue;
        if (!IsSafeRelativePath(name)) {
            LogError("The archive ", path, " is refused: it holds the name \"", name, "\".");
            return nullptr;
        }
        opened->names.emplace_back(name);
    }
    std::sort(opened->names.begin(), opened->names.end());
    return opened;
}

std::optional<std::string> Zip::Read(const std::string& name) const {
    const std::lock_guard lock(mutex);
    zip_stat_t facts;
    if (zip_stat(archive.get(), name.c_str(), 0, &facts) != 0 || !(facts.valid & ZIP_STAT_SIZE)) return {};
    zip_file_t* file = facts.size <= largestEntry ? zip_fopen(archive.get(), name.c_str(), 0) : nullptr;
    std::string bytes;
    bool isRead = file != nullptr;
    if (file) {
        bytes.resize(facts.size);
        isRead = zip_fread(file, bytes.data(), bytes.size()) == zip_int64_t(bytes.size());
        char beyond; // reading to the end checks the sum
        isRead = isRead && zip_fread(file, &beyond, 1) == 0;
        zip_fclose(file);
    }
    if (isRead) return bytes;
    LogError("\"", name, "\" in the archive ", path, " is damaged.");
    return {};
}

} // namespace engine
