/*
 * Loads advertising materials and shows them on posters along the track and on a billboard of the
 * landing scene. GameplayPoster finds the list for the map, loads its materials together and
 * starts a routine that waits for the track's poster group before it assigns them.
 * LandingScreenPoster loads one material by itself. Both try again after a failure and then fall
 * back to default materials. The load handles are kept until the release methods give them back.
 */
#include "game/economy/ADPosterManager.h"

#include "engine/render/MeshView.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<ADPosterManager> adPosterManager("ADPosterManager");

static constexpr int mostRetries = 2;
static constexpr std::array<const char*, 3> catergory{"512x512", "512x1024", "800x400"};

static std::string KeyOf(const DynamicAds& poster) { return "Banner_" + std::to_string(poster.materialID); }
static bool HasCategory(const DynamicAds& poster) { return poster.catergoryID >= 1 && poster.catergoryID <= int(catergory.size()); }

// Changes a copy, because the loaded material is const and may be shared with other users.
static std::shared_ptr<const Material> Unlit(const std::shared_ptr<const Material>& loaded) {
    const auto shown = loaded->Copy();
    shown->SetShader("unlit");
    return shown;
}

void ADPosterManager::Created() { RegisterSingleton(*this, instance); }

const std::vector<DynamicAds>* ADPosterManager::PostersOf(const std::string& place) const {
    const auto& ads = GameDataManager::instance->dynamicAdsData.ads;
    const auto found = ads.find(place);
    return found == ads.end() || found->second.empty() ? nullptr : &found->second;
}

ADPosterManager::MaterialAsset ADPosterManager::DefaultOf(const DynamicAds& poster) const {
    // Categories start at 1. Category 0 wraps around to a huge index here, so it fails the size
    // check and gives no material.
    const size_t place = size_t(poster.catergoryID) - 1;
    return place < defaultMat.size() ? defaultMat[place].value : nullptr;
}

// ---- along the track ----

void ADPosterManager::GameplayPoster() {
    const std::string& map = GameManager::instance->base_map;
    // Cuts the map name at the first underscore, so "Town_2" uses the posters of "Town". A name
    // without an underscore is used as a whole.
    const auto* posters = PostersOf(map.substr(0, map.find('_')));
    if (!posters) return;
    std::vector<std::string> keys;
    for (const DynamicAds& poster : *posters)
        if (std::ranges::find(keys, KeyOf(poster)) == keys.end()) keys.push_back(KeyOf(poster));
    // The callback keeps its own copy of the list because it runs after this method has returned.
    // Counting from 0, two failures lead to another attempt. After the third, the routine gets no
    // materials and uses the defaults.
    const auto onLoaded = [this, list = *posters](bool isSuccess, const Loaded& byKey, const std::vector<ContentOperation>& handles) {
        if (!isSuccess && gamePlayRetryCount < mostRetries) {
            ++gamePlayRetryCount;
            return GameplayPoster();
        }
        posterMatList.insert(posterMatList.end(), handles.begin(), handles.end());
        placing = StartRoutine(PlaceGameplayPosters(list, isSuccess ? byKey : Loaded()));
    };
    AddressableManager::instance->LoadResourceLocations<Material>(keys, WhileAlive(this, AddressableManager::LocationsLoaded<Material>(onLoaded)));
}

static SceneObject* PosterGroup() { return World::Find(GameManager::instance->isNightMap ? "Night" : "Day"); }

// The track's props load at the same time.
Routine ADPosterManager::PlaceGameplayPosters(std::vector<DynamicAds> posters, Loaded byKey) {
    constexpr double patience = 60; // seconds
    const double end = Time::RealNow() + patience;
    // After 60 seconds of real time, the routine goes on without the group. AssignGameplayPoster
    // then finds no group and changes nothing.
    const auto isThere = [end] { return PosterGroup() || Time::RealNow() > end; };
    co_await Until(isThere);
    if (SceneObject* group = PosterGroup()) group->SetActive(true);
    for (auto& [key, material] : byKey) material = Unlit(material); // one for all posters that show it
    for (size_t i = 0; i < posters.size(); ++i) {
        const auto loaded = byKey.find(KeyOf(posters[i]));
        AssignGameplayPoster(posters[i], i, loaded == byKey.end() ? DefaultOf(posters[i]) : loaded->second);
    }
}

void ADPosterManager::AssignGameplayPoster(const DynamicAds& poster, size_t i, const MaterialAsset& posterMat) {
    SceneObject* group = PosterGroup();
    if (!group || !posterMat || !HasCategory(poster)) return;
    // The number is the position in the whole list, not within the category. The third poster with
    // category 2 needs an object named "Poster_512x1024_3".
    const SceneObject* posterGO = group->Find(std::string("Poster_") + catergory[size_t(poster.catergoryID) - 1] + "_" + std::to_string(i + 1));
    if (MeshView* view = posterGO ? posterGO->Get<MeshView>() : nullptr) view->SetMaterial(posterMat);
}

void ADPosterManager::ReleaseAdPosters() {
    // The routine is stopped first, so that it can't assign materials after their release. The
    // exchange empties the list, so a second call releases nothing twice.
    placing.Stop();
    for (const ContentOperation& material : std::exchange(posterMatList, {})) AddressableManager::instance->Release(material);
}

// ---- on the quay ----

Routine ADPosterManager::LandingScreenPoster() {
    co_await EndOfFrame();
    const auto* posters = PostersOf("LS");
    const SceneObject* place = World::Find("LandingScene/BillboardPoster");
    const Ref<MeshView> billBoardPoster = place ? place->Get<MeshView>() : nullptr;
    if (!posters || !billBoardPoster) co_return;
    const std::string key = KeyOf(posters->front());
    MaterialAsset shown;
    // Ends with a material or after the last attempt. Counting from 0, failures at 0 and 1 allow
    // another attempt, and the one at 2 is the last.
    for (bool isLast = false; !shown && !isLast;) {
        ReleaseLandingScreenPoster(); // of an earlier visit
        landingScreenPosterMat = AddressableManager::instance->LoadAssetHandler<Material>(key);
        co_await landingScreenPosterMat;
        if (landingScreenPosterMat.HasSucceeded()) shown = Unlit(landingScreenPosterMat.Result());
        else isLast = landingScreenRetryCount++ >= mostRetries;
    }
    if (!shown) shown = defaultMat.empty() ? nullptr : defaultMat.back().value;
    // The billboard is checked again because it may have disappeared during the loading.
    if (billBoardPoster && shown) billBoardPoster->SetMaterial(shown);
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
