#include "game/menus/LeagueInfoPanel.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/ScreensManager.h"
#include "game/profile/ProfileController.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<LeagueRowItem> leagueRowItem("LeagueRowItem");
static const RegisterComponent<LeagueColumnItem> leagueColumnItem("LeagueColumnItem");
static const RegisterComponent<LeagueInfoPanel> leagueInfoPanel("LeagueInfoPanel");

// Starts to create copies of a template. The copies load at the same time.
static std::vector<InstanceHandle> StartCreatingCopies(const AssetReference& templateReference, size_t count, SceneObject* parent) {
    std::vector<InstanceHandle> instances;
    while (instances.size() < count) instances.push_back(AddressableManager::instance->InstantiateAsyncHandler(templateReference.RuntimeKey(), parent));
    return instances;
}

// Returns the component of a created copy. Returns null if the copy isn't ready or couldn't be created.
template <class Item> static Item* ItemOf(const InstanceHandle& instance) {
    if (!instance.IsValid() || !instance.HasSucceeded()) return nullptr;
    const Ref<SceneObject> copy = instance.Result();
    return copy ? copy->Get<Item>() : nullptr;
}

// Destroys the copies, also those that are still loading.
template <class Item> static void DestroyCopies(std::vector<InstanceHandle>& instances) {
    const std::vector<InstanceHandle> destroyedInstances = std::exchange(instances, {});
    for (const InstanceHandle& instance : destroyedInstances) {
        if (Item* item = ItemOf<Item>(instance)) item->DisableObject();
        instance.Release();
    }
}

// ---- a level ----

void LeagueRowItem::Init(const Level& currentLevel) {
    leagueValue->SetText(currentLevel.d_rr);
    emblem = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + std::to_string(currentLevel.id));
    emblem.WhenDone(this, [this](const AssetHandle<Sprite>& loadedEmblem) {
        leagueImage->SetSprite(loadedEmblem.Result());
        leagueImage->object.SetActive(loadedEmblem.HasSucceeded());
    });
}
void LeagueRowItem::DisableObject() {
    leagueImage->SetSprite(nullptr);
    emblem.Release();
}
void LeagueRowItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("leagueImage", leagueImage)("leagueValue", leagueValue);
}

// ---- a league ----

Routine LeagueColumnItem::Init(League currentLeague) {
    leagueTitleTxt->SetText(currentLeague.l_name);
    leagueList = StartCreatingCopies(assetReferenceLeague, currentLeague.levels.size(), rowItemParent);
    for (size_t i = 0; i < currentLeague.levels.size(); ++i) {
        // Check first, because waiting always takes at least one frame.
        if (!leagueList[i].IsDone()) co_await InstanceHandle(leagueList[i]);
        if (auto* row = ItemOf<LeagueRowItem>(leagueList[i])) row->Init(currentLeague.levels[i]);
    }
}
void LeagueColumnItem::DisableObject() { DestroyCopies<LeagueRowItem>(leagueList); }
void LeagueColumnItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("assetReferenceLeague", assetReferenceLeague)("rowItemParent", rowItemParent)("leagueTitleTxt", leagueTitleTxt);
}

// ---- the season ----

void LeagueInfoPanel::Created() {
    for (SceneObject* ancestor = object.Parent(); ancestor && !profileController; ancestor = ancestor->Parent())
        profileController = ancestor->Get<ProfileController>();
}

void LeagueInfoPanel::Activated() {
    if (!profileController || !profileController->season) return;
    const Season& season = *profileController->season;
    pleagueTransParent->Parent()->SetActive(!season.premium_leagues.empty());
    ScreensManager::instance->ShowLoading(true);
    creation = StartRoutine(ShowDelayWork(season));
    ScreensManager::instance->SetCancellableRequest(creation);
}

void LeagueInfoPanel::Deactivated() {
    if (creation.IsRunning()) ScreensManager::instance->HideLoading();
    creation.Stop();
    DestroyCopies<LeagueColumnItem>(leagueColumnList);
    DestroyCopies<LeagueRowItem>(premimumLeagueList);
}

Routine LeagueInfoPanel::ShowDelayWork(Season season) {
    constexpr float profileSlideSeconds = 0.4f; // wait until the profile screen has slid in
    co_await Seconds(profileSlideSeconds);

    std::vector<RoutineHandle> columnCreations; // the columns create their rows at the same time
    leagueColumnList = StartCreatingCopies(assetReferenceLeagueCol, season.leagues.size(), leaguesTransParent);
    for (size_t i = 0; i < season.leagues.size(); ++i) {
        if (!leagueColumnList[i].IsDone()) co_await InstanceHandle(leagueColumnList[i]);
        auto* column = ItemOf<LeagueColumnItem>(leagueColumnList[i]);
        if (column) columnCreations.push_back(column->StartRoutine(column->Init(season.leagues[i])));
    }

    // There is a row for each premium league, but the rows show the levels of the first premium league.
    const std::vector<Level> levels = season.premium_leagues.empty() ? std::vector<Level>() : season.premium_leagues.front().levels;
    const size_t rowCount = std::min(levels.size(), season.premium_leagues.size());
    premimumLeagueList = StartCreatingCopies(assetReferencePremium, rowCount, pleagueTransParent);
    for (size_t i = 0; i < rowCount; ++i) {
        if (!premimumLeagueList[i].IsDone()) co_await InstanceHandle(premimumLeagueList[i]);
        if (auto* row = ItemOf<LeagueRowItem>(premimumLeagueList[i])) row->Init(levels[i]);
    }

    // Wait for all columns together. Waiting for one after the other would take a frame for each.
    co_await Until([&columnCreations] { return std::ranges::all_of(columnCreations, &RoutineHandle::IsDone); });
    ScreensManager::instance->HideLoading();
}

void LeagueInfoPanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("assetReferenceLeagueCol", assetReferenceLeagueCol)("assetReferencePremium", assetReferencePremium);
    fields("leaguesTransParent", leaguesTransParent)("pleagueTransParent", pleagueTransParent);
}

} // namespace zento
