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

template <class T> inline constexpr ContentType contentTypeOf = ContentType::Data;
template <> inline constexpr ContentType contentTypeOf<Template> = ContentType::Template;
template <> inline constexpr ContentType contentTypeOf<Texture> = ContentType::Texture;
template <> inline constexpr ContentType contentTypeOf<Sprite> = ContentType::Sprite;
template <> inline constexpr ContentType contentTypeOf<Material> = ContentType::Material;
template <> inline constexpr ContentType contentTypeOf<AudioClip> = ContentType::Clip;

// Content by key: finds a key in the catalogs, downloads the bundles that it needs, and loads the asset.
// All calls return at once and belong on the main thread.
//
//     const auto car = Content::Instantiate("Bot - 1", &parent);
//     co_await car;
//     if (SceneObject* object = car.Result()) ...
class Content {
public:
    // ---- catalogs ----
    // The first one. Everything else waits for it. Without network the copy of an earlier run serves, then the built-in
    // one. Unless it is called, the first use starts with the catalog of the backend on the command line.
    static ContentOperation Start(const std::string& catalogUrl);
    // A further one: a URL, a path of the built-in content, or a path beside the first one. The result names it.
    static ContentHandle<int> LoadCatalog(const std::string& urlOrPath);
    static void RemoveCatalog(int catalog);

    // ---- assets ----
    // T is Template, Texture, Sprite, Material, AudioClip or a described settings record.
    template <class T> static ContentHandle<std::shared_ptr<const T>> Load(const std::string& key) {
        return ContentHandle<std::shared_ptr<const T>>(LoadAny({key}, contentTypeOf<T>, &Make<T>));
    }
    template <class T> static ContentHandle<std::shared_ptr<const T>> Load(const ContentLocation& location) {
        return ContentHandle<std::shared_ptr<const T>>(LoadAny(location, contentTypeOf<T>, &Make<T>));
    }
    // The creation steps have run when the handle is done. It fails when the parent is gone by then.
    static ContentHandle<Ref<SceneObject>> Instantiate(const std::string& key, SceneObject* parent = nullptr,
                                                       SceneObject::KeepPose keep = SceneObject::KeepPose::Local);
    static ContentHandle<Ref<SceneObject>> Instantiate(const std::string& key, Vector3 position, const Quaternion& rotation, SceneObject* parent = nullptr);
    // Needs no handle. False when the object did not come from Instantiate.
    static bool ReleaseInstance(SceneObject* object);

    // ---- scenes ----
    static ContentHandle<Ref<Scene>> LoadScene(const std::string& key, SceneMode mode = SceneMode::Single);
    static void UnloadScene(Scene& scene, std::function<void()> whenDone = {}) { SceneLoading::Unload(scene, std::move(whenDone)); }

    // ---- what keys need ----
    // All matches of all keys. It fails when not one key is known; single unknown ones are a warning.
    static ContentHandle<std::vector<ContentLocation>> FindLocations(const std::vector<std::string>& keys, std::optional<ContentType> type = {});
    static std::vector<ContentLocation> KnownLocations(const std::string& key, std::optional<ContentType> type = {}); // of the catalogs that are loaded
    static std::vector<std::string> BundlesOf(const ContentLocation& location);                                       // names, with all that they need
    static ContentHandle<int64_t> DownloadSize(const std::vector<std::string>& keys);                                 // bytes that are missing; 0: all is here
    static ContentOperation Download(const std::vector<std::string>& keys);
    static ContentOperation WhenAll(const std::vector<ContentOperation>& operations); // done when all are; they stay the caller's

    // ---- what is kept on the device ----
    static ContentOperation ClearDownloads(const std::string& key); // the bundles of a key, with all that they need
    static ContentOperation ClearUnused();                          // bundles that no loaded catalog names
    static bool ClearBundle(const std::string& name);               // all versions; false: there was none

    // ---- hooks ----
    static std::function<std::string(const std::string& url)> rewriteUrl; // before a catalog or bundle is requested
    // Where a bundle is: another URL, or the full path of a file that is on the device already.
    static std::function<std::string(const std::string& bundle, const std::string& address)> locateBundle;
    static std::string RewrittenUrl(const std::string& url) { return rewriteUrl ? rewriteUrl(url) : url; }

    static void Reset(); // forgets all; for the end of the program and of tests

private:
    template <class T> static std::any Make(const std::string& path) {
        std::shared_ptr<const T> asset;
        if constexpr (contentTypeOf<T> == ContentType::Data && !requires { &T::FromAsset; }) asset = DataAsset<T>::Load(path);
        else asset = LoadAsset<T>(path);
        return asset ? std::any(asset) : std::any();
    }
    static ContentOperation LoadAny(const ContentLocation& location, ContentType type, std::any (*make)(const std::string& path));
};

} // namespace engine
