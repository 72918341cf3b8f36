/*
 * Loads advertisement materials and shows them on the posters along the track and on the billboard
 * of the landing scene. GameplayPoster requests all materials of a map together, and its callback
 * starts PlaceGameplayPosters, which waits for the scene objects and assigns the materials.
 * LandingScreenPoster loads a single material and waits for it within the routine. Failed loads
 * are repeated up to a limit, after which default materials take over. The handles of loaded
 * materials are kept until the matching Release method is called.
 */
#include "game/world/props/ADPosterManager.h"

#include "engine/render/MeshView.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<ADPosterManager> adPosterManager("ADPosterManager");

// Doesn't include the first attempt: with a counter that starts at 0, a load is tried three times
// in all.
static constexpr int maxRetries = 2;
// The sizes of posters. The scene objects of the posters are named after them, such as "Poster_512x512_1".
static constexpr std::array<const char*, 3> catergory{"512x512", "512x1024", "800x400"};

static std::string MaterialKey(const DynamicAds& poster) { return "Banner_" + std::to_string(poster.materialID); }
// Categories count from 1, so 1 to 3 are valid and the array index is one less.
static bool HasValidCategory(const DynamicAds& poster) { return poster.catergoryID >= 1 && poster.catergoryID <= int(catergory.size()); }

static std::shared_ptr<const Material> MakeUnlitCopy(const std::shared_ptr<const Material>& material) {
    const auto copy = material->Copy();
    copy->SetShader("unlit");
    return copy;
}

void ADPosterManager::Created() { RegisterSingleton(*this, instance); }

// An empty list counts as missing, so callers may use front() on the result. The pointer leads
// into the data of GameDataManager, which must exist, and is valid only while that list stays in
// place.
const std::vector<DynamicAds>* ADPosterManager::FindPosters(const std::string& mapName) const {
    const auto& postersByMap = GameDataManager::instance->dynamicAdsData.ads;
    const auto found = postersByMap.find(mapName);
    return found == postersByMap.end() || found->second.empty() ? nullptr : &found->second;
}

ADPosterManager::MaterialAsset ADPosterManager::DefaultMaterial(const DynamicAds& poster) const {
    // An ID of 0 wraps around to the largest size_t, so the range check below rejects it too.
    const size_t index = size_t(poster.catergoryID) - 1; // categories start at 1
    return index < defaultMat.size() ? defaultMat[index].value : nullptr;
}

// ---- along the track ----

void ADPosterManager::GameplayPoster() {
    const std::string& map = GameManager::instance->base_map;
    // Without an underscore, find returns npos and substr keeps the whole name, so "CITY" stays
    // "CITY".
    const std::string mapName = map.substr(0, map.find('_')); // "CITY" for "CITY_NOON"
    const std::vector<DynamicAds>* posters = FindPosters(mapName);
    if (!posters) return;

    std::vector<std::string> keys; // without duplicates; several posters may show the same picture
    for (const DynamicAds& poster : *posters) {
        const std::string key = MaterialKey(poster);
        if (std::ranges::find(keys, key) == keys.end()) keys.push_back(key);
    }
    // The callback holds its own copy of the list, since the pointer from FindPosters may no
    // longer be valid when loading ends.
    const AddressableManager::LocationsLoaded<Material> onLoaded = [this, posters = *posters](bool isSuccess, const Materials& materials,
                                                                                              const std::vector<ContentOperation>& handles) {
        if (!isSuccess && gamePlayRetryCount < maxRetries) {
            ++gamePlayRetryCount;
            GameplayPoster();
            return;
        }
        posterMatList.insert(posterMatList.end(), handles.begin(), handles.end());
        // After the last failed attempt the map is empty, so each poster gets the default material
        // of its category.
        placing = StartRoutine(PlaceGameplayPosters(posters, isSuccess ? materials : Materials()));
    };
    AddressableManager::instance->LoadResourceLocations<Material>(keys, WhileAlive(this, onLoaded));
}

static SceneObject* FindPosterGroup() { return World::Find(GameManager::instance->isNightMap ? "Night" : "Day"); }

// Takes its parameters by value because the routine continues after the callback's arguments are
// gone.
Routine ADPosterManager::PlaceGameplayPosters(std::vector<DynamicAds> posters, Materials materials) {
    // The posters belong to the track's props, which may still be loading.
    constexpr double maxWait = 60; // seconds
    const double waitEnd = Time::RealNow() + maxWait;
    const auto isReadyOrTooLate = [waitEnd] { return FindPosterGroup() || Time::RealNow() > waitEnd; };
    // If the group hasn't appeared after 60 seconds, the routine goes on, and AssignGameplayPoster
    // skips each poster for which there is still no group.
    co_await Until(isReadyOrTooLate);
    if (SceneObject* group = FindPosterGroup()) group->SetActive(true);

    for (auto& [key, material] : materials) material = MakeUnlitCopy(material); // posters with the same picture share the copy
    for (size_t i = 0; i < posters.size(); ++i) {
        const auto found = materials.find(MaterialKey(posters[i]));
        const MaterialAsset material = found == materials.end() ? DefaultMaterial(posters[i]) : found->second;
        AssignGameplayPoster(posters[i], i, material);
    }
}

void ADPosterManager::AssignGameplayPoster(const DynamicAds& poster, size_t index, const MaterialAsset& posterMat) {
    SceneObject* group = FindPosterGroup();
    if (!group || !posterMat || !HasValidCategory(poster)) return;
    const std::string size = catergory[size_t(poster.catergoryID) - 1];
    // The number is the position in the whole list, not within one size: a third poster of
    // category 1 belongs to "Poster_512x512_3", even if the first two have other sizes.
    const SceneObject* posterGO = group->Find("Poster_" + size + "_" + std::to_string(index + 1));
    MeshView* meshView = posterGO ? posterGO->Get<MeshView>() : nullptr;
    if (meshView) meshView->SetMaterial(posterMat);
}

void ADPosterManager::ReleaseAdPosters() {
    // Placing is stopped first, so that it can't assign materials whose handles are about to be
    // released.
    placing.Stop();
    // Empties the member before the loop, so a second call finds nothing to release.
    const std::vector<ContentOperation> materials = std::exchange(posterMatList, {});
    for (const ContentOperation& material : materials) AddressableManager::instance->Release(material);
}

// ---- in the landing scene ----

Routine ADPosterManager::LandingScreenPoster() {
    co_await EndOfFrame();
    const std::vector<DynamicAds>* posters = FindPosters("LS");
    const SceneObject* billboardObject = World::Find("LandingScene/BillboardPoster");
    // The billboard can disappear while the material loads, so it is held as a Ref and tested
    // again at the end.
    const Ref<MeshView> billBoardPoster = billboardObject ? billboardObject->Get<MeshView>() : nullptr;
    if (!posters || !billBoardPoster) co_return;

    // The billboard shows only the first poster of the list.
    const std::string key = MaterialKey(posters->front());
    while (true) {
        ReleaseLandingScreenPoster(); // releases the material of an earlier visit or a failed attempt
        landingScreenPosterMat = AddressableManager::instance->LoadAssetHandler<Material>(key);
        co_await landingScreenPosterMat;
        if (landingScreenPosterMat.HasSucceeded() || landingScreenRetryCount >= maxRetries) break;
        ++landingScreenRetryCount;
    }
    MaterialAsset material;
    // The handle stays in its member after the copy is made, until ReleaseLandingScreenPoster
    // gives it back. If all attempts have failed, the last default material is used.
    if (landingScreenPosterMat.HasSucceeded()) material = MakeUnlitCopy(landingScreenPosterMat.Result());
    else if (!defaultMat.empty()) material = defaultMat.back().value;
    if (billBoardPoster && material) billBoardPoster->SetMaterial(material);
}

void ADPosterManager::ReleaseLandingScreenPoster() {
    if (landingScreenPosterMat.IsValid()) AddressableManager::instance->Release(landingScreenPosterMat);
    landingScreenPosterMat = {};
}

void ADPosterManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("defaultMat", defaultMat);
}

} // namespace zento
