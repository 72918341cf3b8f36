#pragma once
#include <string>
#include <string_view>

namespace zento {

// Functions for the files in a folder. Folders are relative to the data folder (see Files).
class FileUtils {
public:
    static int GetFileCount(const std::string& folder);
    // Returns false if the file can't be written, or if it already exists and `overwrite` is false.
    static bool SaveFile(const std::string& folder, const std::string& fileName, std::string_view bytes, bool overwrite = false);
    static bool DeleteFileAtIndex(const std::string& folder, int index); // the files are sorted by name
};

} // namespace zento
