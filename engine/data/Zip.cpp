#include "engine/data/Zip.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"

#include <zip.h>

#include <algorithm>
#include <filesystem>

namespace engine {

namespace fs = std::filesystem;

static constexpr uint64_t maxFileSize = 512u << 20; // bytes; a damaged archive can claim any size, and that much memory would be reserved

static std::string DescribeError(int zipErrorCode) {
    zip_error_t error;
    zip_error_init_with_code(&error, zipErrorCode);
    const std::string text = zip_error_strerror(&error);
    zip_error_fini(&error);
    return text;
}

// Returns null if the folder can't be read completely.
static std::optional<std::vector<fs::path>> ListFilesRecursively(const std::string& folder) {
    std::vector<fs::path> files;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (entry->is_regular_file()) files.push_back(entry->path());
    if (error) {
        LogError("The folder ", folder, " cannot be packed: ", error.message(), ".");
        return {};
    }
    std::sort(files.begin(), files.end());
    return files;
}

static bool AddFile(zip_t* archive, const fs::path& file, const std::string& nameInArchive) {
    zip_source_t* source = zip_source_file(archive, file.c_str(), 0, -1);
    if (!source) return false;
    const bool isAdded = zip_file_add(archive, nameInArchive.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0;
    if (!isAdded) zip_source_free(source); // otherwise the archive frees it
    return isAdded;
}

bool Zip::PackFolder(const std::string& folder, const std::string& archivePath) {
    // List the files before the archive is created: it can be in the same folder, and must not contain itself.
    const auto files = ListFilesRecursively(folder);
    if (!files) return false;

    int errorCode = 0;
    zip_t* archive = zip_open(archivePath.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &errorCode);
    if (!archive) {
        LogError("The archive ", archivePath, " cannot be made: ", DescribeError(errorCode), ".");
        return false;
    }
    bool areAllAdded = true;
    for (const fs::path& file : *files) {
        const std::string nameInArchive = file.lexically_relative(folder).generic_string();
        if (!AddFile(archive, file, nameInArchive)) areAllAdded = false;
    }
    // zip_close reads and compresses the files. It writes a temporary file first and then replaces the old archive.
    const bool isWritten = areAllAdded && zip_close(archive) == 0;
    if (isWritten) return true;
    LogError("The archive ", archivePath, " cannot be written: ", zip_strerror(archive), ".");
    zip_discard(archive);
    return false;
}

std::shared_ptr<const Zip> Zip::Open(const std::string& path) {
    const auto closeArchive = [](zip* archive) {
        if (archive) zip_discard(archive);
    };
    int errorCode = 0;
    const std::shared_ptr<zip> archive(zip_open(path.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &errorCode), closeArchive);
    if (!archive) {
        LogError("The archive ", path, " cannot be opened: ", DescribeError(errorCode), ".");
        return nullptr;
    }
    const auto opened = std::make_shared<Zip>();
    opened->path = path;
    opened->archive = archive;
    const zip_int64_t entryCount = zip_get_num_entries(archive.get(), 0);
    for (zip_int64_t i = 0; i < entryCount; ++i) {
        const char* name = zip_get_name(archive.get(), zip_uint64_t(i), 0);
        const bool isFolder = name && std::string_view(name).ends_with('/');
        if (!name || isFolder) continue;
        if (!IsSafeRelativePath(name)) {
            LogError("The archive ", path, " is refused: it holds the name \"", name, "\".");
            return nullptr;
        }
        opened->names.emplace_back(name);
    }
    std::sort(opened->names.begin(), opened->names.end());
    return opened;
}

// Returns null if the file is damaged or larger than maxFileSize.
static std::optional<std::string> ReadWholeFile(zip* archive, const std::string& name, uint64_t size) {
    if (size > maxFileSize) return {};
    zip_file_t* file = zip_fopen(archive, name.c_str(), 0);
    if (!file) return {};
    std::string bytes(size, '\0');
    const bool isComplete = zip_fread(file, bytes.data(), bytes.size()) == zip_int64_t(bytes.size());
    // Try to read one more byte: the checksum is only checked when the end is reached.
    char byteAfterEnd;
    const bool isIntact = isComplete && zip_fread(file, &byteAfterEnd, 1) == 0;
    zip_fclose(file);
    if (!isIntact) return {};
    return bytes;
}

std::optional<std::string> Zip::Read(const std::string& name) const {
    const std::lock_guard lock(mutex);
    zip_stat_t info;
    const bool isFound = zip_stat(archive.get(), name.c_str(), 0, &info) == 0 && (info.valid & ZIP_STAT_SIZE);
    if (!isFound) return {};
    std::optional<std::string> bytes = ReadWholeFile(archive.get(), name, info.size);
    if (!bytes) LogError("\"", name, "\" in the archive ", path, " is damaged.");
    return bytes;
}

} // namespace engine
