/*
 * Lists, writes and deletes the files of one folder through Files. Each call lists the folder
 * again, so an index is only valid until the folder changes.
 */
#include "game/core/FileUtils.h"

#include "engine/data/Files.h"

namespace zento {

using engine::Files;

int FileUtils::GetFileCount(const std::string& folder) { return int(Files::List(folder).size()); }

bool FileUtils::SaveFile(const std::string& folder, const std::string& fileName, std::string_view bytes, bool overwrite) {
    const std::string path = folder + "/" + fileName;
    if (!overwrite && Files::Exists(path)) return false;
    return Files::Write(path, bytes);
}

bool FileUtils::DeleteFileAtIndex(const std::string& folder, int index) {
    const std::vector<std::string> fileNames = Files::List(folder);
    // With three files, only 0, 1 and 2 are accepted.
    if (index < 0 || index >= int(fileNames.size())) return false;
    return Files::Delete(folder + "/" + fileNames[size_t(index)]);
}

} // namespace zento
