#pragma once
#include "engine/data/Fields.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

enum class ContentType { Scene, Template, Texture, Sprite, Material, Clip, Data };
std::span<const EnumName> NamesOf(ContentType);

// A bundle is a zip archive with assets. The client downloads it when one of its assets is needed.
struct ContentBundle {
    std::string name;                      // letters, digits, "_" and "-"
    std::string file;                      // path relative to the catalog's folder
    int64_t size = 0;                      // bytes
    std::string sha256;                    // hash of the file, in hexadecimal digits
    std::vector<std::string> dependencies; // names of other bundles that the assets of this bundle need
    std::string url;
    // True if the client's built-in files include the assets. Only valid in the client's built-in catalog: the server's catalog can be newer.
    bool isBuiltIn = false;
    void Describe(Fields& fields);

    // Name of the downloaded file. It is different for each version of the bundle.
    std::string CacheName() const { return name + "-" + sha256.substr(0, 16) + ".bundle"; }
};

// Says where the asset with a certain key is. A key can have several locations, because several assets can have the same key.
struct ContentLocation {
    std::string key;
    ContentType type = ContentType::Data;
    std::string path;   // path of the asset
    std::string bundle; // name of the bundle with the asset; empty if the asset is built in
    void Describe(Fields& fields);
    bool operator==(const ContentLocation&) const = default;
};

// A list of bundles and of the keys that the game uses for their assets. It is a JSON file on the content server.
struct Catalog {
    std::string url;
    std::vector<ContentBundle> bundles;
    std::vector<ContentLocation> keys;
    void Describe(Fields& fields);

    // Returns null and logs an error if anything in the catalog is wrong. The URLs of the bundles are relative to `url`.
    static std::shared_ptr<const Catalog> Read(const std::string& json, const std::string& url);
    const ContentBundle* FindBundle(const std::string& name) const; // null if there is no such bundle
};

// Returns the URL of a file that is named relative to another one: "http://host/a/b.json" and "c.json" give "http://host/a/c.json".
// Returns a complete URL unchanged.
std::string ResolveUrl(const std::string& baseUrl, const std::string& urlOrPath);

} // namespace engine
