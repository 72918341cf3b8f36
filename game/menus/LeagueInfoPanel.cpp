#include "game/menus/LeagueInfoPanel.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/ProfileController.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<LeagueRowItem> leagueRowItem("LeagueRowItem");
static const RegisterComponent<LeagueColumnItem> leagueColumnItem("LeagueColumnItem");
static const RegisterComponent<LeagueInfoPanel> leagueInfoPanel("LeagueInfoPanel");

namespace {
template <class T> T* ItemOf(const InstanceHandle& instance) {
    const Ref<SceneObject> made = instance.IsValid() && instance.HasSucceeded() ? instance.Result() : nullptr;
    return made ? made->Get<T>() : nullptr;
}
// All are asked for at once; they come in order.
std::vector<InstanceHandle> InstancesOf(const AssetReference& reference, size_t count, SceneObject* parent) {
    std::vector<InstanceHandle> instances;
    while (instances.size() < count) instances.push_back(AddressableManager::instance->InstantiateAsyncHandler(reference.RuntimeKey(), parent));
    return instances;
}
// Also those that are still on their way.
template <class T> void ReleaseAll(std::vector<InstanceHandle>& instances) {
    for (const InstanceHandle& instance : std::exchange(instances, {})) {
        if (T* item = ItemOf<T>(instance)) item->DisableObject();
        instance.Release();
    }
}
} // namespace

// ---- a level ----

void LeagueRowItem::Init(const Level& currentLevel) {
    leagueValue->SetText(currentLevel.d_rr);
    emblem = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + std::to_string(currentLevel.id));
    emblem.WhenDone(this, [this](const AssetHandle<Sprite>& done) {
        leagueImage->SetSprite(done.Result());
        leagueImage->object.SetActive(done.HasSucceeded());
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
    leagueList = InstancesOf(assetReferenceLeague, currentLeague.levels.size(), rowItemParent);
    for (size_t i = 0; i < currentLeague.levels.size(); ++i) {
        if (!leagueList[i].IsDone()) co_await InstanceHandle(leagueList[i]);
        if (auto* item = ItemOf<LeagueRowItem>(leagueList[i])) item->Init(currentLeague.levels[i]);
    }
}
void LeagueColumnItem::DisableObject() { ReleaseAll<LeagueRowItem>(leagueList); }
void LeagueColumnItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("assetReferenceLeague", assetReferenceLeague)("rowItemParent", rowItemParent)("leagueTitleTxt", leagueTitleTxt);
}

// ---- the season ----

void LeagueInfoPanel::Created() {
    for (SceneObject* above = object.Parent(); above && !profileController; above = above->Parent()) profileController = above->Get<ProfileController>();
}

void LeagueInfoPanel::Activated() {
    if (!profileController || !profileController->season) return;
    pleagueTransParent->Parent()->SetActive(!profileController->season->premium_leagues.empty());
    ScreensManager::instance->ShowLoading(true);
    building = StartRoutine(ShowDelayWork(*profileController->season));
    ScreensManager::instance->SetCancellableRequest(building);
}

void LeagueInfoPanel::Deactivated() {
    if (building.IsRunning()) ScreensManager::instance->HideLoading();
    building.Stop();
    ReleaseAll<LeagueColumnItem>(leagueColumnList);
    ReleaseAll<LeagueRowItem>(premimumLeagueList);
}

Routine LeagueInfoPanel::ShowDelayWork(Season season) {
    co_await Seconds(0.4f);             // the profile slides in
    std::vector<RoutineHandle> columns; // are filled together
    leagueColumnList = InstancesOf(assetReferenceLeagueCol, season.leagues.size(), leaguesTransParent);
    for (size_t i = 0; i < season.leagues.size(); ++i) {
        if (!leagueColumnList[i].IsDone()) co_await InstanceHandle(leagueColumnList[i]);
        if (auto* item = ItemOf<LeagueColumnItem>(leagueColumnList[i])) columns.push_back(item->StartRoutine(item->Init(season.leagues[i])));
    }
    // A row for each premium league, with the levels of the first one.
    const std::vector<Level> levels = season.premium_leagues.empty() ? std::vector<Level>() : season.premium_leagues.front().levels;
    const size_t rows = std::min(levels.size(), season.premium_leagues.size());
    premimumLeagueList = InstancesOf(assetReferencePremium, rows, pleagueTransParent);
    for (size_t i = 0; i < rows; ++i) {
        if (!premimumLeagueList[i].IsDone()) co_await InstanceHandle(premimumLeagueList[i]);
        if (auto* item = ItemOf<LeagueRowItem>(premimumLeagueList[i])) item->Init(levels[i]);
    }
    co_await Until([&columns] { return std::ranges::all_of(columns, &RoutineHandle::IsDone); }); // one by one, each would take a frame
    ScreensManager::instance->HideLoading();
}

void LeagueInfoPanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("assetReferenceLeagueCol", assetReferenceLeagueCol)("assetReferencePremium", assetReferencePremium);
    fields("leaguesTransParent", leaguesTransParent)("pleagueTransParent", pleagueTransParent);
}

} // namespace zento
