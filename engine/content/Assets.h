#pragma once
#include "engine/data/Fields.h"

#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

namespace engine {

// The files that templates and code name by path, such as "cars/hatch/body.mesh". The built-in ones are always
// there; a downloaded bundle adds its own while it is mounted. Paths are relative, with "/" on every system.
class AssetFiles {
public:
    static void SetBuiltInFolder(const std::string& folder);
    static const std::string& BuiltInFolder();
    static bool Exists(const std::string& path);
    static std::shared_ptr<const std::string> Read(const std::string& path); // none when there is no such file

    // Content that lies elsewhere, for example in a downloaded archive. The last one mounted is asked first.
    struct Source {
        virtual ~Source() = default;
        virtual bool Has(const std::string& path) const = 0;
        virtual std::shared_ptr<const std::string> Read(const std::string& path) const = 0;
    };
    static void Mount(std::shared_ptr<const Source> source);
    static void Unmount(const Source* source);
};

namespace detail {
std::shared_ptr<const void> LoadShared(std::type_index type, const std::string& path,
                                       const std::function<std::shared_ptr<const void>(const std::string& path, const std::string& bytes)>& make);
}

// The asset at a path, made once and shared while someone holds it. T has
// `static std::shared_ptr<T> FromAsset(path, bytes)` (T may be const there), which logs and returns none for broken data.
template <class T> std::shared_ptr<const T> LoadAsset(const std::string& path) {
    return std::static_pointer_cast<const T>(detail::LoadShared(typeid(T), path, [](const std::string& assetPath, const std::string& bytes) {
        return std::static_pointer_cast<const void>(std::shared_ptr<const T>(T::FromAsset(assetPath, bytes)));
    }));
}

// A field that holds an asset and is authored as its path.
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
        target = Asset<T>(value.ToText());
        if (!target && !value.ToText().empty()) reader.Fail("there is no usable asset \"" + value.ToText() + "\"");
    }
    static Value Write(const Asset<T>& source) { return source.path; }
};

// A settings record in a JSON file, shared by all who name it. Records that derive from it can be fields: Asset<MyRecord>.
template <class T> struct DataAsset {
    static std::shared_ptr<const T> FromAsset(const std::string& path, const std::string& bytes) {
        auto record = std::make_shared<T>();
        FieldReader reader(path);
        const bool isJson = reader.ReadStrictJson(bytes, *record);
        LogReadErrors(reader);
        return isJson ? record : nullptr;
    }
    static std::shared_ptr<const T> Load(const std::string& path) {
        return std::static_pointer_cast<const T>(detail::LoadShared(typeid(T), path, [](const std::string& assetPath, const std::string& bytes) {
            return std::static_pointer_cast<const void>(FromAsset(assetPath, bytes));
        }));
    }
};

} // namespace engine
