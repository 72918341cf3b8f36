/*
 * Finds the bytes of an asset by its relative path and shares the objects made from them. Reading
 * asks the mounted sources first and then the built-in folder, so a mounted file hides a built-in
 * one with the same path. LoadShared sits on top of this and remembers each loaded object without
 * keeping it alive.
 */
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

// The source that was mounted last is at the end.
static std::vector<std::shared_ptr<const AssetFiles::Source>>& MountedSources() {
    static std::vector<std::shared_ptr<const AssetFiles::Source>> sources;
    return sources;
}

void AssetFiles::SetBuiltInFolder(const std::string& folder) { builtInFolder = folder; }
const std::string& AssetFiles::BuiltInFolder() { return builtInFolder; }

void AssetFiles::Mount(std::shared_ptr<const Source> source) { MountedSources().push_back(std::move(source)); }

void AssetFiles::Unmount(const Source* source) {
    auto& sources = MountedSources();
    const auto isSource = [&](const auto& mounted) { return mounted.get() == source; };
    // Searches from the end, so if a source was mounted twice, the later mounting is removed. An
    // unknown source is ignored.
    const auto found = std::find_if(sources.rbegin(), sources.rend(), isSource);
    if (found == sources.rend()) return;
    sources.erase(std::next(found).base()); // `erase` needs a normal iterator, not a reverse one
}

bool AssetFiles::Exists(const std::string& path) {
    if (!IsSafeRelativePath(path)) return false;
    const auto hasFile = [&](const auto& source) { return source->Has(path); };
    const bool isMounted = std::any_of(MountedSources().begin(), MountedSources().end(), hasFile);
    return isMounted || std::filesystem::is_regular_file(builtInFolder + "/" + path);
}

std::shared_ptr<const std::string> AssetFiles::Read(const std::string& path) {
    if (!IsSafeRelativePath(path)) return nullptr;
    // The first source that has the file decides. If it can't read the file, the result is null,
    // without trying older sources or the built-in folder.
    for (auto source = MountedSources().rbegin(); source != MountedSources().rend(); ++source)
        if ((*source)->Has(path)) return (*source)->Read(path);

    const std::string builtInPath = builtInFolder + "/" + path;
    if (!std::filesystem::is_regular_file(builtInPath)) return nullptr;
    std::ifstream file(builtInPath, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf();
    // `file` is false if opening failed. An empty file only sets the fail bit of `bytes`, so it
    // gives an empty string and not null.
    return file ? std::make_shared<const std::string>(std::move(bytes).str()) : nullptr;
}

std::shared_ptr<const void> detail::LoadShared(std::type_index type, const std::string& path,
                                               const std::function<std::shared_ptr<const void>(const std::string&, const std::string&)>& makeAsset) {
    static std::map<std::pair<std::type_index, std::string>, std::weak_ptr<const void>> loadedAssets;
    // The type is part of the key, so one path can be loaded as two types. The reference stays
    // valid even if `makeAsset` loads other assets, because inserting into a std::map doesn't move
    // its entries.
    std::weak_ptr<const void>& sharedAsset = loadedAssets[{type, path}];
    if (auto asset = sharedAsset.lock()) return asset;
    const auto bytes = AssetFiles::Read(path);
    if (!bytes) {
        LogError("There is no asset \"", path, "\".");
        return nullptr;
    }
    const std::shared_ptr<const void> asset = makeAsset(path, *bytes);
    // If `makeAsset` returned null, the entry stays empty and the next call reads the file again.
    sharedAsset = asset;
    return asset;
}

} // namespace engine
