#include "game/core/FileUtils.h"

#include "engine/data/Files.h"

namespace zento {

using engine::Files;

int FileUtils::GetFileCount(const std::string& folder) { return int(Files::List(folder).size()); }

bool FileUtils::SaveFile(const std::string& folder, const std::string& fileName, std::string_view bytes, bool overwrite) {
    const std::string name = folder + "/" + fileName;
    return (overwrite || !Files::Exists(name)) && Files::Write(name, bytes);
}

bool FileUtils::DeleteFileAtIndex(const std::string& folder, int index) {
    const std::vector<std::string> names = Files::List(folder);
    return index >= 0 && index < int(names.size()) && Files::Delete(folder + "/" + names[size_t(index)]);
}

} // namespace zento
