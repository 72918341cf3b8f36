/*
 * Builds the story's map and leads from a chosen level into its race. On activation it uses the
 * progress at hand, or fetches it when there is none. SetCurrentLevel derives the current chapter
 * and its open level from the stars, and ShowGraph then makes the containers one after the other
 * while CreateNodes fills them. Both indices must be up to date before ShowGraph starts, since
 * locks, statuses and the scroll position follow from them. A chosen node opens the objective
 * panel, whose action goes through an interstitial ad to StartStoryRace.
 */
#include "game/race/StoryModeGraphGenerator.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/online/records/GarageRecords.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/SinglePlayerStart.h"
#include "game/race/StoryModeLevelContainer.h"
#include "game/race/StoryModeObjectivePanel.h"
#include "game/race/StoryObjectiveTracking.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<StoryModeGraphGenerator> storyModeGraphGenerator("StoryModeGraphGenerator");

// Authored heights end at 100, so the highest level stands at 100/120 of the area, about 83%, and
// keeps some room above it.
constexpr float topOfScale = 120; // of the levels' heights

void StoryModeGraphGenerator::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("storyModeSO", storyModeSO)("objectivePanel", objectivePanel)("infoText", infoText)("containerTemplate", containerTemplate);
    fields("nodeTemplate", nodeTemplate)("lineTemplate", lineTemplate)("containerParent", containerParent)("scrollView", scrollView);
    fields("starCompleted", starCompleted)("lockSprite", lockSprite)("bossNode", bossNode)("bossDefeated", bossDefeated);
}

// A reference, so that a reply can replace the whole progress through it. GameDataManager and its
// gameData must exist; the callers check before they come here.
static std::shared_ptr<StoryModeLvlStarData>& Progress() { return GameDataManager::instance->gameData->storyModeLvlData; }

void StoryModeGraphGenerator::Activated() {
    if (!storyModeSO.value || !GameDataManager::instance || !GameDataManager::instance->gameData) return;
    if (!Progress() || Progress()->stars.empty()) {
        DestroyContainers();
        return FetchDataFromServer();
    }
    // A finished map is kept while the screen is hidden. It is only scrolled and folded here; the
    // current level is not worked out again.
    if (!levelContainers.empty()) {
        ScrollStoryModeToCurrentLevel();
        return DisableDescriptions();
    }
    UpdateCurrentLevel();
    building = StartRoutine(ShowGraph());
}

void StoryModeGraphGenerator::Deactivated() {
    if (objectivePanel) objectivePanel->object.SetActive(false);
    // A routine that has ended leaves a complete map, which the next activation reuses.
    if (!building.IsRunning()) return;
    building.Stop(); // half a map is no map
    DestroyContainers();
}

void StoryModeGraphGenerator::DestroyContainers() {
    for (const auto& container : levelContainers)
        if (container) World::Destroy(&container->object);
    // Activated takes an empty list as the sign that the map has to be built, so the list must not
    // keep entries of destroyed containers.
    levelContainers.clear();
}

// ---- progress ----

void StoryModeGraphGenerator::FetchDataFromServer() {
    NetworkManager* network = NetworkManager::instance;
    if (!network) return;
    ScreensManager::instance->ShowLoading(true);
    // A retry after a time-out runs this whole method again; giving up acts like the device's back
    // button.
    network->RegisterTimeOutErrorCallbacks(
        this, [this] { FetchDataFromServer(); }, [] { ScreensManager::instance->ManualDeviceBack(); });
    const auto onReply = [this](const ResponseData* reply) {
        if (!reply || !GameDataManager::instance) return;
        Progress() = std::make_shared<StoryModeLvlStarData>(ParseProgress(reply->jObject["story_mode"], *storyModeSO.value));
        UpdateCurrentLevel();
        // ShowGraph only appends, so containers from an earlier build have to go first, or the map
        // would hold each chapter twice.
        DestroyContainers();
        // The screen may have been closed during the request. The progress is stored by now, so
        // the next activation builds the map from it.
        if (object.IsActive()) building = StartRoutine(ShowGraph());
        ScreensManager::instance->HideLoading();
    };
    ScreensManager::instance->SetCancellableRequest(network->GetApiData(this, "get_storymode_progress", {}, onReply));
}

// Chapter numbers count from 1 in the reply and from 0 in the result. Gaps are filled with zeros:
// if only chapter 3 is told, chapters 1 and 2 get rows without stars.
StoryModeLvlStarData StoryModeGraphGenerator::ParseProgress(const Value& storyMode, const StoryModeSO& content) {
    std::vector<StoryModeChapterData> chapters;
    if (storyMode.IsList()) ReadRecord(storyMode, chapters, "get_storymode_progress");
    StoryModeLvlStarData progress(int(content.data.size()));
    // The first chapter gets its row even when the reply lists nothing. Without it a new player's
    // stars would stay empty, and Activated would fetch again each time.
    if (!content.data.empty()) progress.stars.emplace_back(content.data.front().lvlDetails.size());
    for (const StoryModeChapterData& chapter : chapters) {
        if (chapter.chapter < 1 || chapter.chapter > int(content.data.size())) {
            LogWarning("Story: there is no chapter ", chapter.chapter);
            continue;
        }
        const size_t place = size_t(chapter.chapter) - 1, levels = content.data[place].lvlDetails.size();
        if (chapter.data.size() > levels) LogWarning("Story: chapter ", chapter.chapter, " has only ", levels, " levels");
        while (progress.stars.size() <= place) progress.stars.emplace_back(content.data[progress.stars.size()].lvlDetails.size());
        // Values beyond the chapter's levels are dropped, levels that the reply leaves out stay at
        // 0, and a 5 is stored as 3.
        for (size_t i = 0; i < std::min(levels, chapter.data.size()); ++i) progress.stars[place][i] = std::clamp(chapter.data[i], 0, 3);
    }
    return progress;
}

// With chapters of 3, 2 and 0 levels and stars {2, 1, 3} and {1, 0}, the result is chapter 1 and
// level 1. Rows after the current chapter are not created or resized, so they may be missing.
void StoryModeGraphGenerator::SetCurrentLevel(StoryModeLvlStarData& progress, const StoryModeSO& content) {
    if (progress.stars.size() > content.data.size()) progress.stars.resize(content.data.size());
    for (size_t chapter = 0; chapter < content.data.size(); ++chapter) {
        progress.currentLvlIndex = int(chapter);
        if (progress.stars.size() <= chapter) progress.stars.emplace_back();
        std::vector<int>& stars = progress.stars[chapter];
        stars.resize(content.data[chapter].lvlDetails.size()); // also when the content has grown since
        const auto open = std::ranges::find(stars, 0);
        // A chapter without a 0 is complete. An empty one ends up here too, so when everything is
        // won the index stays on the last chapter and lastUnlockedNodeIndex keeps its former
        // value.
        if (open == stars.end()) continue;
        progress.lastUnlockedNodeIndex = int(open - stars.begin());
        return;
    }
}

// Progress and content must both be there. The two indices are copied into the component, where
// the map's building reads them, and the fitted progress is saved.
void StoryModeGraphGenerator::UpdateCurrentLevel() {
    SetCurrentLevel(*Progress(), *storyModeSO.value);
    userCurrentLvlIndex = Progress()->currentLvlIndex;
    lastUnlockedNodeIndex = Progress()->lastUnlockedNodeIndex;
    GameDataManager::instance->gameData->SaveStoryModeData();
}

// ---- the map ----

Routine StoryModeGraphGenerator::ShowGraph() {
    const auto& chapters = storyModeSO->data;
    const float nodeWidth = UiRect::On(nodeTemplate->object)->Width();
    // The index equals the number of completed chapters, and the closing chapter does not count:
    // with 6 chapters and index 2 this reads 2/5.
    infoText->SetText(std::to_string(userCurrentLvlIndex) + "/" + std::to_string(chapters.size() - 1));
    for (size_t j = 0; j < chapters.size(); ++j) {
        const StoryModeChapterSO& chapter = chapters[j];
        SceneObject& made = World::Copy(containerTemplate->object, &containerParent->object);
        made.SetActive(true);
        auto* container = made.Get<StoryModeLevelContainer>();
        // Listed before the wait below, so that Deactivated can also destroy a container whose
        // nodes are not there yet.
        levelContainers.emplace_back(container);
        // The width grows with the number of levels: 10 levels with nodes 100 wide give 100 * 10 *
        // 1.6 + 200 = 1800.
        container->InitLevel(int(j), chapter.bossName, int(j) > userCurrentLvlIndex, chapter.bossImg.value,
                             nodeWidth * float(chapter.lvlDetails.size()) * 1.6f + 200);
        const bool isLast = j + 1 == chapters.size();
        container->descriptionButton->object.SetActive(!isLast);
        if (!isLast) {
            container->descriptionText->SetText(chapter.bossDescription);
            container->descriptionButton->clicked.Add(this, [this, container] { EnableDescription(*container); });
        }
        if (chapter.lvlDetails.empty()) continue;
        // CreateNodes divides the area's width and height among the levels; before the layout has
        // run there would be nothing to divide.
        co_await RealSeconds(0.1f); // until its layout has a size
        CreateNodes(*container, int(j));
    }
    ScrollStoryModeToCurrentLevel();
}

void StoryModeGraphGenerator::CreateNodes(StoryModeLevelContainer& container, int chapter) {
    const auto& levels = storyModeSO->data[size_t(chapter)].lvlDetails;
    UiRect& area = *container.nodeArea;
    // With a width of 1000 and 5 levels the step is 200 and the nodes stand at 0 to 800, which
    // leaves the last step for the line that leads out.
    const float step = area.Width() / float(levels.size());
    std::vector<Ref<StoryBoardNode>> nodes;
    std::vector<Ref<UiRect>> lines;
    Vector2 before;
    NodeStatus status = NodeStatus::Locked;
    for (int k = 0; k < int(levels.size()); ++k) {
        const StoryModeLevelDetails& level = levels[size_t(k)];
        // In an area 600 high, a level at 50 stands at 600 * 50 / 120 = 250.
        const Vector2 place{step * float(k), area.Height() * float(level.yAxisUIPos) / topOfScale};
        // The status comes from the two indices, not from the level's own stars. With chapter 1
        // and level 2 open, chapter 0 is played throughout, levels 0 and 1 of chapter 1 are
        // played, 2 is open, and all after it are locked.
        if (chapter > userCurrentLvlIndex) status = NodeStatus::Locked;
        else if (chapter < userCurrentLvlIndex || k < lastUnlockedNodeIndex) status = NodeStatus::Played;
        else status = k == lastUnlockedNodeIndex ? NodeStatus::UnLocked : NodeStatus::Locked;
        const bool isLocked = status == NodeStatus::Locked;
        if (k > 0) lines.push_back(CreateNodeConnection(area, before, place, isLocked));

        SceneObject& made = World::Copy(nodeTemplate->object, &area.object);
        made.SetActive(true);
        UiRect::On(made)->SetAnchoredPosition(place);
        // Chapters after the current one may have no row in the stars, so they must not be looked
        // up.
        const int stars = chapter > userCurrentLvlIndex ? 0 : Progress()->stars[size_t(chapter)][size_t(k)];
        auto* node = made.Get<StoryBoardNode>();
        node->InitNode(chapter, k, status, level.isBossLvl, stars,
                       {bossNode.value, bossDefeated.value, isLocked ? lockSprite.value : nullptr, starCompleted.value},
                       [this](int chosenChapter, int chosenLevel) { OnClickLevelNode(chosenChapter, chosenLevel); });
        nodes.emplace_back(node);
        before = place;
    }
    // The status is still that of the last level here: the way out stays faint until that level is
    // played. It ends one step beyond the area, at the height of a level at 50.
    if (chapter + 1 < int(storyModeSO->data.size()))
        lines.push_back(CreateNodeConnection(area, before, {step * float(levels.size() + 1), area.Height() * 50 / topOfScale}, status != NodeStatus::Played));
    container.NodesInLevel(std::move(nodes), std::move(lines));
}

// The line lies at the midpoint, turned towards the next node. From (0, 250) to (200, 250) with
// nodes 80 wide it is 120 long, at (100, 250) and unturned.
Ref<UiRect> StoryModeGraphGenerator::CreateNodeConnection(UiRect& area, Vector2 from, Vector2 to, bool isFaint) {
    constexpr float thickness = 3, faint = 0.02f;
    const Vector2 way = to - from;
    const float length = std::hypot(way.x, way.y);
    SceneObject& made = World::Copy(lineTemplate->object, &area.object);
    made.SetActive(true);
    UiRect& line = *UiRect::On(made);
    // One node width is taken off, half at each end, so that the line stops at the nodes' edges.
    // Nodes closer than that would give a negative length, hence the 0.
    line.SetSize({std::max(length - UiRect::On(nodeTemplate->object)->Width(), 0.0f), thickness});
    line.SetAnchoredPosition(from + way * 0.5f);
    made.transform.SetLocalEuler({0, 0, std::atan2(way.y, way.x) * radiansToDegrees});
    if (isFaint) made.Get<Picture>()->SetAlpha(faint);
    return &line;
}

void StoryModeGraphGenerator::ScrollStoryModeToCurrentLevel() {
    constexpr float chapterWidth = 1350, seconds = 0.4f;
    // The content moves left by a fixed amount for each chapter: index 2 puts it at -2700.
    if (scrollView && scrollView->Content()) TweenAnchoredPosition(*scrollView->Content(), Axis::X, -chapterWidth * float(userCurrentLvlIndex), seconds);
}

// Works as a switch for its own container. The others are folded first, so that at most one
// description is open.
void StoryModeGraphGenerator::EnableDescription(StoryModeLevelContainer& container) {
    if (container.isDesOut) return container.OpenDescription(false);
    DisableDescriptions();
    container.OpenDescription(true);
}
void StoryModeGraphGenerator::DisableDescriptions() {
    for (const auto& container : levelContainers)
        if (container && container->isDesOut) container->OpenDescription(false);
}

// ---- into a race ----

void StoryModeGraphGenerator::OnClickLevelNode(int chapter, int level) {
    // There are no range checks: both indices must exist in the content and in the stars, which
    // have rows for certain only up to the current chapter.
    const StoryModeLevelDetails& details = storyModeSO->data[size_t(chapter)].lvlDetails[size_t(level)];
    const std::string title = "Level " + std::to_string(chapter + 1) + "-" + std::to_string(level + 1);
    // The race starts after the ad's callback, by which time the map may be gone; WhileAlive ties
    // the step to this component.
    objectivePanel->ShowPanel(title, details, Progress()->stars[size_t(chapter)][size_t(level)],
                              [this, chapter, level] { ShowInterstitialAd(WhileAlive(this, [this, chapter, level] { StartStoryRace(chapter, level); })); });
}

void StoryModeGraphGenerator::StartStoryRace(int chapter, int level) {
    GameManager& game = *GameManager::instance;
    PlaySfx(SoundType::RaceStartButton);
    game.singlePlayerMode = int(SinglePlayerMode::Story);
    GameManager::_gameMode = GameMode::SINGLERACE;
    // The event carries the indices from 0, unlike the panel's title, which counts from 1.
    game.FirebaseLogEvent("zen_singleplayer", "mode", "chapter_" + std::to_string(chapter) + "_level_" + std::to_string(level));
    game.trainingMode_LapCount = 1;
    // Chapter 0, level 0 gives 11 and chapter 2, level 3 gives 34. The numbers stay distinct as
    // long as no chapter has more than ten levels.
    game.currentSessionNumber = 11 + 10 * chapter + level;
    const auto content = storyModeSO.value;
    const StoryModeChapterSO& chapterContent = content->data[size_t(chapter)];
    // The callback holds the content itself and not this component, so it can still set up the
    // race when the map has been destroyed.
    GameDataManager::instance->StartStoryRace(chapterContent.lvlDetails[size_t(level)], chapterContent.bossName, [content, chapter, level] {
        // A new object starts with all counters at zero. It has to be in place before the race
        // loads, since it holds the level that is driven.
        StoryObjectiveTracking::instance = std::make_shared<StoryObjectiveTracking>();
        StoryObjectiveTracking::instance->InitializeTracking(content->data[size_t(chapter)], chapter, level);
        LoadSinglePlayerRace();
    });
}

} // namespace zento
