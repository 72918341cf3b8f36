#pragma once
#include "engine/data/Fields.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

enum class ContentType { Scene, Template, Texture, Sprite, Material, Clip, Data };
std::span<const EnumName> NamesOf(ContentType);

// An archive of assets, as a catalog describes it.
struct ContentBundle {
    std::string name;               // letters, digits, "_" and "-"
    std::string file;               // beside the catalog
    int64_t size = 0;               // bytes
    std::string sha256;             // of the file
    std::vector<std::string> needs; // bundles that its assets refer to
    bool isBuiltIn = false;         // the client that was built with this catalog has its assets already
    std::string address;            // URL of the file
    void Describe(Fields& fields);

    std::string CacheName() const { return name + "-" + sha256.substr(0, 16) + ".bundle"; } // each version its own
};

// What a key stands for.
struct ContentLocation {
    std::string key;
    ContentType type = ContentType::Data;
    std::string path;   // of the asset
    std::string bundle; // that holds it; empty: it is built in
    void Describe(Fields& fields);
    bool operator==(const ContentLocation&) const = default;
};

struct Catalog {
    std::string address;
    std::vector<ContentBundle> bundles;
    std::vector<ContentLocation> keys;
    void Describe(Fields& fields);

    // Refuses a catalog as a whole, with an error that names the place. The address is that of its bundles.
    static std::shared_ptr<const Catalog> Read(const std::string& json, const std::string& address);
    const ContentBundle* FindBundle(const std::string& name) const;
};

// "http://host/a/b.json" and "c.json" give "http://host/a/c.json"; a full address stays as it is.
std::string ResolveAddress(const std::string& base, const std::string& place);

} // namespace engine
