#pragma once
#include "engine/content/Assets.h"
#include "engine/content/Catalog.h"
#include "engine/content/ContentHandle.h"
#include "engine/object/SceneLoading.h"
#include "engine/object/Template.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

class AudioClip;
class Material;
class Sprite;
class Texture;

// The type of content that a class is loaded from. All classes without an entry here are settings records.
template <class T> inline constexpr ContentType contentTypeOf = ContentType::Data;
template <> inline constexpr ContentType contentTypeOf<Template> = ContentType::Template;
template <> inline constexpr ContentType contentTypeOf<Texture> = ContentType::Texture;
template <> inline constexpr ContentType contentTypeOf<Sprite> = ContentType::Sprite;
template <> inline constexpr ContentType contentTypeOf<Material> = ContentType::Material;
template <> inline constexpr ContentType contentTypeOf<AudioClip> = ContentType::Clip;

// Loads assets that may have to be downloaded first. The game names them by keys, such as "Bot - 1":
//
//     const auto car = Content::Instantiate("Bot - 1", &parent);
//     co_await car;
//     if (SceneObject* object = car.Result()) ...
//
// A catalog (Catalog.h) says which asset belongs to a key, and which bundles have to be downloaded for it. BundleCache.h downloads and opens these
// bundles. Their files can then be read like built-in ones (Assets.h).
//
// The functions return immediately, usually with a handle for the running operation (ContentHandle.h). Only call them on the main thread.
class Content {
public:
    // ---- catalogs ----
    // Loads the first catalog. If its server can't be reached, uses the copy that an earlier run has saved, or else the built-in catalog.
    // All other operations wait for the first catalog. If it has not been loaded yet, they load it from the backend on the command line.
    static ContentOperation Start(const std::string& catalogUrl);
    // Loads another catalog: from a URL, from a path in the built-in files, or from a path next to the first catalog. The result is an id for
    // `RemoveCatalog`.
    static ContentHandle<int> LoadCatalog(const std::string& urlOrPath);
    static void RemoveCatalog(int catalogId);

    // ---- assets ----
    // T is Template, Texture, Sprite, Material, AudioClip or the type of a settings record.
    template <class T> static ContentHandle<std::shared_ptr<const T>> Load(const std::string& key) { return Load<T>(ContentLocation{key}); }
    template <class T> static ContentHandle<std::shared_ptr<const T>> Load(const ContentLocation& location) {
        return ContentHandle<std::shared_ptr<const T>>(StartLoading(location, contentTypeOf<T>, &LoadAssetAs<T>));
    }
    // Creates an object from a template. When the operation ends, the `Created` functions of its components have run. If the parent is destroyed
    // meanwhile, the operation fails. With KeepPose::World, the position in the template is a position in the world, not relative to the parent.
    static ContentHandle<Ref<SceneObject>> Instantiate(const std::string& key, SceneObject* parent = nullptr,
                                                       SceneObject::KeepPose keep = SceneObject::KeepPose::Local);
    // Creates an object at a position in the world.
    static ContentHandle<Ref<SceneObject>> Instantiate(const std::string& key, Vector3 position, const Quaternion& rotation, SceneObject* parent = nullptr);
    // Destroys an object that `Instantiate` has created. Returns false and does nothing for any other object.
    static bool ReleaseInstance(SceneObject* object);

    // ---- scenes ----
    static ContentHandle<Ref<Scene>> LoadScene(const std::string& key, SceneMode mode = SceneMode::Single);
    static void UnloadScene(Scene& scene, std::function<void()> whenDone = {}) { SceneLoading::Unload(scene, std::move(whenDone)); }

    // ---- downloads ----
    // Finds all assets with these keys. Fails if none of the keys is known. If only some are unknown, it logs a warning.
    static ContentHandle<std::vector<ContentLocation>> FindLocations(const std::vector<std::string>& keys, std::optional<ContentType> type = {});
    // Returns the assets with this key immediately. Only searches catalogs that are already loaded.
    static std::vector<ContentLocation> KnownLocations(const std::string& key, std::optional<ContentType> type = {});
    static std::vector<std::string> BundleNamesOf(const ContentLocation& location);   // names of all bundles that the asset needs
    static ContentHandle<int64_t> DownloadSize(const std::vector<std::string>& keys); // bytes; 0 if everything is on the device
    static ContentOperation Download(const std::vector<std::string>& keys);
    // Ends when all these operations have ended, and fails if one of them has failed. Releasing the new operation doesn't release the others.
    static ContentOperation WhenAll(const std::vector<ContentOperation>& operations);

    // ---- deleting downloads ----
    static ContentOperation ClearDownloads(const std::string& key); // deletes all bundles that the assets with this key need
    static ContentOperation ClearUnused();                          // deletes bundles that are not in any loaded catalog
    static bool ClearBundle(const std::string& name);               // deletes all versions of a bundle; false if there were none

    // ---- hooks ----
    // Can change the URL of each catalog and bundle before it is requested.
    static std::function<std::string(const std::string& url)> rewriteUrl;
    // Can return another URL for a bundle, or the full path of a file if the bundle is on the device already.
    static std::function<std::string(const std::string& bundle, const std::string& url)> locateBundle;
    static std::string RewrittenUrl(const std::string& url) { return rewriteUrl ? rewriteUrl(url) : url; }

    static void Reset(); // removes all catalogs and hooks, and closes all bundles; for the end of the program and for tests

private:
    // Returns an empty `any` if the asset can't be loaded.
    template <class T> static std::any LoadAssetAs(const std::string& path) {
        constexpr bool isPlainRecord = contentTypeOf<T> == ContentType::Data && !requires { &T::FromAsset; };
        std::shared_ptr<const T> asset;
        if constexpr (isPlainRecord) asset = DataAsset<T>::Load(path);
        else asset = LoadAsset<T>(path);
        return asset ? std::any(asset) : std::any();
    }
    // If the location only has a key, the other values are looked up in the catalogs.
    static ContentOperation StartLoading(const ContentLocation& location, ContentType type, std::any (*loadAsset)(const std::string& path));
};

} // namespace engine
