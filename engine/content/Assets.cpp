#include "engine/content/Assets.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

namespace engine {

static std::string builtInFolder = "content";

static std::vector<std::shared_ptr<const AssetFiles::Source>>& Mounted() {
    static std::vector<std::shared_ptr<const AssetFiles::Source>> sources;
    return sources;
}

void AssetFiles::SetBuiltInFolder(const std::string& folder) { builtInFolder = folder; }
const std::string& AssetFiles::BuiltInFolder() { return builtInFolder; }

void AssetFiles::Mount(std::shared_ptr<const Source> source) { Mounted().push_back(std::move(source)); }

void AssetFiles::Unmount(const Source* source) {
    const auto last = std::find_if(Mounted().rbegin(), Mounted().rend(), [&](const auto& mounted) { return mounted.get() == source; });
    if (last != Mounted().rend()) Mounted().erase(std::next(last).base());
}

bool AssetFiles::Exists(const std::string& path) {
    if (!IsSafeRelativePath(path)) return false;
    const bool isMounted = std::any_of(Mounted().begin(), Mounted().end(), [&](const auto& source) { return source->Has(path); });
    return isMounted || std::filesystem::is_regular_file(builtInFolder + "/" + path);
}

std::shared_ptr<const std::string> AssetFiles::Read(const std::string& path) {
    if (!IsSafeRelativePath(path)) return nullptr;
    for (auto source = Mounted().rbegin(); source != Mounted().rend(); ++source)
        if ((*source)->Has(path)) return (*source)->Read(path);
    if (!std::filesystem::is_regular_file(builtInFolder + "/" + path)) return nullptr;
    std::ifstream file(builtInFolder + "/" + path, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return file ? std::make_shared<const std::string>(std::move(bytes).str()) : nullptr;
}

std::shared_ptr<const void> detail::LoadShared(std::type_index type, const std::string& path,
                                               const std::function<std::shared_ptr<const void>(const std::string&, const std::string&)>& make) {
    static std::map<std::pair<std::type_index, std::string>, std::weak_ptr<const void>> loaded;
    std::weak_ptr<const void>& known = loaded[{type, path}];
    if (auto present = known.lock()) return present;
    const auto bytes = AssetFiles::Read(path);
    if (!bytes) {
        LogError("There is no asset \"", path, "\".");
        return nullptr;
    }
    const std::shared_ptr<const void> made = make(path, *bytes);
    loaded[{type, path}] = made; // looked up again: making it may have loaded others
    return made;
}

} // namespace engine
