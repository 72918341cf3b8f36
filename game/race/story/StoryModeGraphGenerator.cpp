#include "game/race/story/StoryModeGraphGenerator.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/records/GarageRecords.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/start/SinglePlayerStart.h"
#include "game/race/story/StoryModeLevelContainer.h"
#include "game/race/story/StoryModeObjectivePanel.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/shop/AdsManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<StoryModeGraphGenerator> storyModeGraphGenerator("StoryModeGraphGenerator");

void StoryModeGraphGenerator::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("storyModeSO", storyModeSO)("objectivePanel", objectivePanel)("infoText", infoText)("containerTemplate", containerTemplate);
    fields("nodeTemplate", nodeTemplate)("lineTemplate", lineTemplate)("containerParent", containerParent)("scrollView", scrollView);
    fields("starCompleted", starCompleted)("lockSprite", lockSprite)("bossNode", bossNode)("bossDefeated", bossDefeated);
}

static std::shared_ptr<StoryModeLvlStarData>& Progress() { return GameDataManager::instance->gameData->storyModeLvlData; }

void StoryModeGraphGenerator::Activated() {
    if (!storyModeSO.value || !GameDataManager::instance || !GameDataManager::instance->gameData) return;
    const bool hasProgress = Progress() && !Progress()->stars.empty();
    if (!hasProgress) {
        DestroyContainers();
        FetchDataFromServer();
    } else if (!levelContainers.empty()) {
        ScrollStoryModeToCurrentLevel();
        DisableDescriptions();
    } else {
        UpdateCurrentLevel();
        buildingMap = StartRoutine(ShowGraph());
    }
}

void StoryModeGraphGenerator::Deactivated() {
    if (objectivePanel) objectivePanel->object.SetActive(false);
    if (!buildingMap.IsRunning()) return;
    buildingMap.Stop();
    DestroyContainers(); // the map is incomplete, so build it again next time
}

void StoryModeGraphGenerator::DestroyContainers() {
    for (const auto& container : levelContainers)
        if (container) World::Destroy(&container->object);
    levelContainers.clear();
}

// ---- progress ----

void StoryModeGraphGenerator::FetchDataFromServer() {
    NetworkManager* network = NetworkManager::instance;
    if (!network) return;
    ScreensManager::instance->ShowLoading(true);
    const auto retry = [this] { FetchDataFromServer(); };
    const auto leaveScreen = [] { ScreensManager::instance->ManualDeviceBack(); };
    network->RegisterTimeOutErrorCallbacks(this, retry, leaveScreen);
    const auto onReply = [this](const ResponseData* reply) { OnProgressReceived(reply); };
    ScreensManager::instance->SetCancellableRequest(network->GetApiData(this, "get_storymode_progress", {}, onReply));
}

void StoryModeGraphGenerator::OnProgressReceived(const ResponseData* reply) {
    if (!reply || !GameDataManager::instance) return;
    Progress() = std::make_shared<StoryModeLvlStarData>(ParseProgress(reply->jObject["story_mode"], *storyModeSO.value));
    UpdateCurrentLevel();
    DestroyContainers();
    if (object.IsActive()) buildingMap = StartRoutine(ShowGraph());
    ScreensManager::instance->HideLoading();
}

StoryModeLvlStarData StoryModeGraphGenerator::ParseProgress(const Value& storyMode, const StoryModeSO& content) {
    const std::vector<StoryModeChapterSO>& chapters = content.data;
    StoryModeLvlStarData progress(int(chapters.size()));
    const auto addNextChapter = [&] {
        const size_t levelCount = chapters[progress.stars.size()].lvlDetails.size();
        progress.stars.emplace_back(levelCount);
    };
    if (!chapters.empty()) addNextChapter(); // a new player has no stars, but the first chapter is open

    std::vector<StoryModeChapterData> receivedChapters;
    if (storyMode.IsList()) ReadRecord(storyMode, receivedChapters, "get_storymode_progress");
    for (const StoryModeChapterData& received : receivedChapters) {
        if (received.chapter < 1 || received.chapter > int(chapters.size())) {
            LogWarning("Story: there is no chapter ", received.chapter);
            continue;
        }
        const size_t chapter = size_t(received.chapter) - 1;
        const size_t levelCount = chapters[chapter].lvlDetails.size();
        if (received.data.size() > levelCount) LogWarning("Story: chapter ", received.chapter, " has only ", levelCount, " levels");
        while (progress.stars.size() <= chapter) addNextChapter();
        const size_t knownLevels = std::min(levelCount, received.data.size());
        for (size_t level = 0; level < knownLevels; ++level) progress.stars[chapter][level] = std::clamp(received.data[level], 0, 3);
    }
    return progress;
}

void StoryModeGraphGenerator::SetCurrentLevel(StoryModeLvlStarData& progress, const StoryModeSO& content) {
    if (progress.stars.size() > content.data.size()) progress.stars.resize(content.data.size());
    for (size_t chapter = 0; chapter < content.data.size(); ++chapter) {
        progress.currentLvlIndex = int(chapter);
        if (progress.stars.size() <= chapter) progress.stars.emplace_back();
        std::vector<int>& stars = progress.stars[chapter];
        stars.resize(content.data[chapter].lvlDetails.size()); // an update of the content may have added levels
        const auto firstWithoutStar = std::ranges::find(stars, 0);
        if (firstWithoutStar == stars.end()) continue;
        progress.lastUnlockedNodeIndex = int(firstWithoutStar - stars.begin());
        return;
    }
}

void StoryModeGraphGenerator::UpdateCurrentLevel() {
    SetCurrentLevel(*Progress(), *storyModeSO.value);
    userCurrentLvlIndex = Progress()->currentLvlIndex;
    lastUnlockedNodeIndex = Progress()->lastUnlockedNodeIndex;
    GameDataManager::instance->gameData->SaveStoryModeData();
}

// ---- the map ----

Routine StoryModeGraphGenerator::ShowGraph() {
    const int chapterCount = int(storyModeSO->data.size());
    infoText->SetText(std::to_string(userCurrentLvlIndex) + "/" + std::to_string(chapterCount - 1));
    for (int chapter = 0; chapter < chapterCount; ++chapter) {
        StoryModeLevelContainer& container = CreateContainer(chapter);
        const bool hasLevels = !storyModeSO->data[size_t(chapter)].lvlDetails.empty();
        if (!hasLevels) continue;
        co_await RealSeconds(0.1f); // the layout needs a moment to calculate the size of the container
        CreateNodes(container, chapter);
    }
    ScrollStoryModeToCurrentLevel();
}

StoryModeLevelContainer& StoryModeGraphGenerator::CreateContainer(int chapter) {
    const StoryModeChapterSO& content = storyModeSO->data[size_t(chapter)];
    SceneObject& containerObject = World::Copy(containerTemplate->object, &containerParent->object);
    containerObject.SetActive(true);
    auto* container = containerObject.Get<StoryModeLevelContainer>();
    levelContainers.emplace_back(container);

    constexpr float widthPerLevel = 1.6f; // as a multiple of a node's width
    constexpr float margin = 200;
    const float nodeWidth = UiRect::On(nodeTemplate->object)->Width();
    const float width = nodeWidth * float(content.lvlDetails.size()) * widthPerLevel + margin;
    const bool isLocked = chapter > userCurrentLvlIndex;
    container->InitLevel(chapter, content.bossName, isLocked, content.bossImg.value, width);

    const bool isLastChapter = size_t(chapter) + 1 == storyModeSO->data.size(); // the end of the story, which has no description
    container->descriptionButton->object.SetActive(!isLastChapter);
    if (!isLastChapter) {
        container->descriptionText->SetText(content.bossDescription);
        container->descriptionButton->clicked.Add(this, [this, container] { EnableDescription(*container); });
    }
    return *container;
}

NodeStatus StoryModeGraphGenerator::StatusOf(int chapter, int level) const {
    const bool isInCurrentChapter = chapter == userCurrentLvlIndex;
    if (!isInCurrentChapter) return chapter < userCurrentLvlIndex ? NodeStatus::Played : NodeStatus::Locked;
    if (level == lastUnlockedNodeIndex) return NodeStatus::UnLocked;
    return level < lastUnlockedNodeIndex ? NodeStatus::Played : NodeStatus::Locked;
}

void StoryModeGraphGenerator::CreateNodes(StoryModeLevelContainer& container, int chapter) {
    const std::vector<StoryModeLevelDetails>& levels = storyModeSO->data[size_t(chapter)].lvlDetails;
    const UiRect& area = *container.nodeArea;
    const float nodeDistance = area.Width() / float(levels.size());
    const auto heightInArea = [&](int yAxisUIPos) {
        constexpr float topOfArea = 120; // yAxisUIPos is at most 100, so that there is a margin above the nodes
        return area.Height() * float(yAxisUIPos) / topOfArea;
    };

    std::vector<Ref<StoryBoardNode>> nodes;
    std::vector<Ref<UiRect>> lines;
    Vector2 previousPosition;
    for (int level = 0; level < int(levels.size()); ++level) {
        const Vector2 position{nodeDistance * float(level), heightInArea(levels[size_t(level)].yAxisUIPos)};
        const bool isLocked = StatusOf(chapter, level) == NodeStatus::Locked;
        if (level > 0) lines.push_back(CreateNodeConnection(area, previousPosition, position, isLocked));
        nodes.emplace_back(&CreateNode(area, position, chapter, level));
        previousPosition = position;
    }

    const bool isLastChapter = size_t(chapter) + 1 == storyModeSO->data.size();
    if (!isLastChapter) {
        const Vector2 nextChapter{nodeDistance * float(levels.size() + 1), heightInArea(50)};
        const bool isFinished = StatusOf(chapter, int(levels.size()) - 1) == NodeStatus::Played;
        lines.push_back(CreateNodeConnection(area, previousPosition, nextChapter, !isFinished));
    }
    container.NodesInLevel(std::move(nodes), std::move(lines));
}

StoryBoardNode& StoryModeGraphGenerator::CreateNode(const UiRect& area, Vector2 position, int chapter, int level) {
    SceneObject& nodeObject = World::Copy(nodeTemplate->object, &area.object);
    nodeObject.SetActive(true);
    UiRect::On(nodeObject)->SetAnchoredPosition(position);

    const bool isChapterLocked = chapter > userCurrentLvlIndex;
    const StoryBoardNode::LevelInfo info{
        .chapter = chapter,
        .level = level,
        .status = StatusOf(chapter, level),
        .isBoss = storyModeSO->data[size_t(chapter)].lvlDetails[size_t(level)].isBossLvl,
        .stars = isChapterLocked ? 0 : Progress()->stars[size_t(chapter)][size_t(level)],
    };
    const StoryBoardNode::Pictures pictures{
        .bossNode = bossNode.value, .lock = lockSprite.value, .star = starCompleted.value, .bossDefeated = bossDefeated.value};
    auto* node = nodeObject.Get<StoryBoardNode>();
    node->InitNode(info, pictures, [this](int chosenChapter, int chosenLevel) { OnClickLevelNode(chosenChapter, chosenLevel); });
    return *node;
}

Ref<UiRect> StoryModeGraphGenerator::CreateNodeConnection(const UiRect& area, Vector2 from, Vector2 to, bool isFaint) {
    constexpr float thickness = 3;
    constexpr float faintAlpha = 0.02f;
    const Vector2 offset = to - from;
    const float distance = std::hypot(offset.x, offset.y);
    const float nodeWidth = UiRect::On(nodeTemplate->object)->Width();

    SceneObject& lineObject = World::Copy(lineTemplate->object, &area.object);
    lineObject.SetActive(true);
    lineObject.SetSiblingIndex(0); // behind the nodes, because the line can cross their stars
    UiRect& line = *UiRect::On(lineObject);
    line.SetSize({std::max(distance - nodeWidth, 0.0f), thickness}); // ends at the edges of the two nodes
    line.SetAnchoredPosition(from + offset * 0.5f);
    lineObject.transform.SetLocalEuler({0, 0, std::atan2(offset.y, offset.x) * radiansToDegrees});
    if (isFaint) lineObject.Get<Picture>()->SetAlpha(faintAlpha);
    return &line;
}

void StoryModeGraphGenerator::ScrollStoryModeToCurrentLevel() {
    if (!scrollView || !scrollView->Content()) return;
    constexpr float chapterWidth = 1350;
    constexpr float scrollTime = 0.4f; // seconds
    TweenAnchoredPosition(*scrollView->Content(), Axis::X, -chapterWidth * float(userCurrentLvlIndex), scrollTime);
}

void StoryModeGraphGenerator::EnableDescription(StoryModeLevelContainer& container) {
    if (container.isDesOut) {
        container.SetDescriptionOpen(false);
        return;
    }
    DisableDescriptions();
    container.SetDescriptionOpen(true);
}
void StoryModeGraphGenerator::DisableDescriptions() {
    for (const auto& container : levelContainers)
        if (container && container->isDesOut) container->SetDescriptionOpen(false);
}

// ---- the race of a level ----

void StoryModeGraphGenerator::OnClickLevelNode(int chapter, int level) {
    const StoryModeLevelDetails& details = storyModeSO->data[size_t(chapter)].lvlDetails[size_t(level)];
    const std::string title = "Level " + std::to_string(chapter + 1) + "-" + std::to_string(level + 1);
    const int stars = Progress()->stars[size_t(chapter)][size_t(level)];
    const auto startRace = WhileAlive(this, [this, chapter, level] { StartStoryRace(chapter, level); });
    const auto showAdThenStartRace = [startRace] { ShowInterstitialAd(startRace); };
    objectivePanel->ShowPanel(title, details, stars, showAdThenStartRace);
}

void StoryModeGraphGenerator::StartStoryRace(int chapter, int level) {
    GameManager& game = *GameManager::instance;
    PlaySfx(SoundType::RaceStartButton);
    game.singlePlayerMode = int(SinglePlayerMode::Story);
    GameManager::_gameMode = GameMode::SINGLERACE;
    game.FirebaseLogEvent("zen_singleplayer", "mode", "chapter_" + std::to_string(chapter) + "_level_" + std::to_string(level));
    game.trainingMode_LapCount = 1;
    game.currentSessionNumber = 11 + 10 * chapter + level; // 11, 12, ... in the first chapter; 21, 22, ... in the second

    const std::shared_ptr<const StoryModeSO> story = storyModeSO.value;
    const StoryModeChapterSO& chapterContent = story->data[size_t(chapter)];
    const auto startTrackingAndLoadRace = [story, chapter, level] {
        StoryObjectiveTracking::instance = std::make_shared<StoryObjectiveTracking>();
        StoryObjectiveTracking::instance->InitializeTracking(story->data[size_t(chapter)], chapter, level);
        LoadSinglePlayerRace();
    };
    GameDataManager::instance->StartStoryRace(chapterContent.lvlDetails[size_t(level)], chapterContent.bossName, startTrackingAndLoadRace);
}

} // namespace zento
