#pragma once
#include "engine/data/Fields.h"

#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

namespace engine {

// Reads the files of all assets: templates, textures, sounds and so on. They are named by relative paths, such as "cars/hatch/body.mesh".
// Built-in files are always available. Others are in bundles that have to be downloaded first (see Content.h).
class AssetFiles {
public:
    static void SetBuiltInFolder(const std::string& folder);
    static const std::string& BuiltInFolder();
    static bool Exists(const std::string& path);
    static std::shared_ptr<const std::string> Read(const std::string& path); // null if there is no such file or it can't be read

    // Files outside the built-in folder, for example in a downloaded bundle.
    struct Source {
        virtual ~Source() = default;
        virtual bool Has(const std::string& path) const = 0;
        virtual std::shared_ptr<const std::string> Read(const std::string& path) const = 0;
    };
    // Makes the files of a source available. If several sources have the same file, the one that was mounted last is used.
    static void Mount(std::shared_ptr<const Source> source);
    static void Unmount(const Source* source);
};

namespace detail {
// Returns the asset of this type and path if it is still in use. Otherwise reads the file and calls `makeAsset` with its path and content.
std::shared_ptr<const void> LoadShared(std::type_index type, const std::string& path,
                                       const std::function<std::shared_ptr<const void>(const std::string& path, const std::string& bytes)>& makeAsset);
} // namespace detail

// Loads the asset at a path. While the asset is in use, further calls return the same object.
// T needs a function `static std::shared_ptr<T> FromAsset(path, bytes)`. If the data is damaged, it logs an error and returns null.
template <class T> std::shared_ptr<const T> LoadAsset(const std::string& path) {
    const auto makeAsset = [](const std::string& assetPath, const std::string& bytes) -> std::shared_ptr<const void> {
        const std::shared_ptr<const T> asset = T::FromAsset(assetPath, bytes);
        return asset;
    };
    return std::static_pointer_cast<const T>(detail::LoadShared(typeid(T), path, makeAsset));
}

// A field that refers to an asset. In JSON, it is the path of the asset.
template <class T> struct Asset {
    std::shared_ptr<const T> value;
    std::string path;

    Asset() = default;
    Asset(std::shared_ptr<const T> value) : value(std::move(value)) {}
    Asset(const std::string& path) : value(path.empty() ? nullptr : LoadAsset<T>(path)), path(path) {}
    const T* operator->() const { return value.get(); }
    const T& operator*() const { return *value; }
    explicit operator bool() const { return value != nullptr; }
    bool operator==(const Asset& other) const { return value == other.value; }
};
template <class T> struct FieldCodec<Asset<T>> {
    static void Read(const Value& value, Asset<T>& target, FieldReader& reader) {
        if (value.IsNull()) return;
        const std::string path = value.ToText();
        target = Asset<T>(path);
        if (!target && !path.empty()) reader.Fail("there is no usable asset \"" + path + "\"");
    }
    static Value Write(const Asset<T>& source) { return source.path; }
};

// The base of settings that are loaded from a JSON file and shared by many objects. After `struct Tuning : DataAsset<Tuning>`, other types can have
// a field `Asset<Tuning>`.
template <class T> struct DataAsset {
    static std::shared_ptr<const T> FromAsset(const std::string& path, const std::string& bytes) {
        auto record = std::make_shared<T>();
        FieldReader reader(path);
        const bool isJson = reader.ReadStrictJson(bytes, *record);
        LogReadErrors(reader);
        return isJson ? record : nullptr;
    }
    // Like `LoadAsset`, but also works for types that don't derive from DataAsset.
    static std::shared_ptr<const T> Load(const std::string& path) {
        const auto makeAsset = [](const std::string& assetPath, const std::string& bytes) -> std::shared_ptr<const void> {
            return FromAsset(assetPath, bytes);
        };
        return std::static_pointer_cast<const T>(detail::LoadShared(typeid(T), path, makeAsset));
    }
};

} // namespace engine
