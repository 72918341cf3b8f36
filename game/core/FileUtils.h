#pragma once
#include <string>
#include <string_view>

namespace zento {

// Folders are those of the player's files.
class FileUtils {
public:
    static int GetFileCount(const std::string& folder); // 0 when there is no such folder
    // False when the file is there and may not be overwritten.
    static bool SaveFile(const std::string& folder, const std::string& fileName, std::string_view bytes, bool overwrite = false);
    static bool DeleteFileAtIndex(const std::string& folder, int index); // in the order of their names
};

} // namespace zento
