// The ranking of a single-player race. It follows each racer along the loop of checkpoints and sorts the racers by their progress.
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/FinishLine.h"
#include "game/race/hud/GameHud_Training.h"

#include <algorithm>

namespace zento {

constexpr int joinOrderOfPlayer = 0;

// ---- the racers ----

void GameHud_Training::InitMiniMapAndSorting() {
    const GameManager& game = *GameManager::instance;
    // If the player's car doesn't exist yet, the flag stays false and a later call can try again.
    // Once it is set, further calls do nothing, so no racer is added twice.
    if (!game.carTransform || isRankingReady) return;
    isRankingReady = true;
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    AddPlayer("0", profile ? profile->nickname() : "", joinOrderOfPlayer, *game.carTransform, nullptr);
    AddBots();
    // Needs the complete list of racers, because it creates one row and one map icon for each. It
    // also selects the checkpoints that the first ranking below measures against.
    InitializeRankingSystem();
    CalculatePlayerRanking();
    ShowStartingRanks();
    if (miniMap) miniMap->UpdateMiniMapIcons();
    SlidePanelsIn();
}

void GameHud_Training::AddBots() {
    SpawnVehicles* spawner = SpawnVehicles::instance;
    if (!spawner) return;
    const std::vector<std::string>& names = GameManager::instance->trainingMode_BotNames;
    for (int i = 0; i < int(spawner->bots.size()); ++i) {
        AiCarContrtoller* driver = spawner->bots[size_t(i)];
        if (!driver) continue;
        // The number comes from the slot and not from a count, so an empty slot leaves a gap: with
        // slot 1 empty, the bots in slots 0 and 2 get 1 and 3.
        const int joinOrder = i + 1;
        SceneObject& car = driver->object;
        // A list of names that is too short is filled up: the bot in slot 3 becomes "Bot 4".
        car.name = i < int(names.size()) ? names[size_t(i)] : "Bot " + std::to_string(joinOrder);
        WorldText* rankText = CreateNameLabel(car, joinOrder, car.name);
        AddPlayer(std::to_string(joinOrder), car.name, joinOrder, car, rankText);
        // AddPlayer has just appended this racer, so back() is the right one. The driver refers to
        // the same object that the ranking updates.
        driver->playerPos = playerPositions.back();
    }
}

WorldText* GameHud_Training::CreateNameLabel(SceneObject& car, int joinOrder, const std::string& name) {
    // The array has room for join orders 0 to 4. A racer beyond that gets no label but still takes
    // part in the ranking, since AddPlayer accepts null.
    if (!playerNameOnCar || joinOrder >= int(playerNames.size())) return nullptr;
    SceneObject& label = World::Copy(*playerNameOnCar, &car);
    label.SetActive(true);
    playerNames[size_t(joinOrder)] = &label;
    // The template must keep its order of children: the first shows the name, the second the rank.
    WorldText* nameText = label.Child(0) ? label.Child(0)->Get<WorldText>() : nullptr;
    if (nameText) nameText->SetText(LiteralText(name));
    return label.Child(1) ? label.Child(1)->Get<WorldText>() : nullptr;
}

void GameHud_Training::AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject& car, WorldText* placeLabel) {
    auto racer = std::make_shared<PlayerPosition>();
    racer->playerTransform = &car;
    racer->playerId = id;
    racer->playerName = name;
    racer->playerJoinOrder = joinOrder;
    playerPositions.push_back(racer);

    // The label is updated as soon as all racers are known, see CalculatePlayerRanking.
    const int racerCount = int(playerPositions.size());
    // For now, the racer is last among those added so far: the third one starts as 3 of 3.
    racer->Assign3DTextRef(placeLabel, racerCount, racerCount);
}

void GameHud_Training::InitializeRankingSystem() {
    checkPoints = SelectCheckPointsOfTrack(GameManager::instance->trackID);
    if (miniMap) {
        miniMap->LoadTrackPicture();
        miniMap->CalculateTransformationMatrix();
    }
    InstantiatePlayerItems();
}

void GameHud_Training::InstantiatePlayerItems() {
    // In free roam, the rows and the car icons are still created, but the ranking and the track
    // are hidden and the finish line gets no icon.
    const bool hasRanking = !GameManager::instance->isFreeRoamRace;
    if (miniMap) miniMap->RegisterPoliceCars();
    for (const auto& racer : playerPositions) {
        racer->checkPointIndex = 0;
        racer->isTrackPointIndexUpdated = true;
        // Also creates the racer's entry in playersCurrentLap. IsBehind reads it with at(), which
        // throws if the entry is missing.
        UpdateCurrentLapIndex(racer->playerJoinOrder, 1);
        if (miniMap) miniMap->RegisterMiniMapWorldObject(racer->playerJoinOrder, *racer->playerTransform);
        if (ranking) ranking->AddRow(*racer, racer->playerJoinOrder == joinOrderOfPlayer);
    }
    if (ranking) ranking->playerSortcontent->object.SetActive(hasRanking);
    if (!miniMap) return;
    miniMap->raceTrack->object.SetActive(hasRanking);
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (hasRanking && players && players->finishLineScript) miniMap->RegisterMiniMapWorldObject(RaceMiniMap::finishOrder, players->finishLineScript->object);
}

// Moves each row to the racer's rank on the starting grid. Before this call, the player's row is on top.
void GameHud_Training::ShowStartingRanks() {
    if (!ranking) return;
    ranking->DoTransitions(playerPositions);
    ranking->ResetToNormalSize(); // the rows jump to their positions instead of sliding there
}

void GameHud_Training::SlidePanelsIn() {
    constexpr float mapX = 175, rankingX = 222, topRightPanelX = 0, slideSeconds = 0.3f;
    slideIn = TweenSequence(this);
    // Everything is inserted at time 0, so the panels move together and not one after the other.
    if (miniMap) slideIn.Insert(0, TweenAnchoredPosition(*miniMap->miniMapMask, Axis::X, mapX, slideSeconds));
    if (ranking) slideIn.Insert(0, TweenAnchoredPosition(*ranking->playerSortcontent, Axis::X, rankingX, slideSeconds));
    if (topRightPanel) slideIn.Insert(0, TweenAnchoredPosition(*topRightPanel, Axis::X, topRightPanelX, slideSeconds));
    slideIn.InRealTime();
}

// ---- progress along the checkpoints ----

// Returns how many checkpoints a racer has passed since the last update. After a long frame, this can be more than one.
// `nextCheckPoint` is the checkpoint that the racer was driving to.
static int CountPassedCheckPoints(const CheckPointLoop& checkPoints, int nextCheckPoint, Vector3 position) {
    constexpr int maxPassed = 5;
    const int count = int(checkPoints.size());
    // Adding the count before the modulo avoids a negative index: with 10 checkpoints, the one
    // before 0 is (0 + 9) % 10 = 9. The count must not be zero, which CalculatePlayerRanking
    // ensures.
    const int previousCheckPoint = (nextCheckPoint + count - 1) % count;
    if (IsOnSegmentAfter(checkPoints, nextCheckPoint, position)) return 1;
    if (IsOnSegmentAfter(checkPoints, previousCheckPoint, position)) return 0;
    // With 10 checkpoints and 8 as the next one, a car on the segment after checkpoint 0 has
    // passed three: (8 + 3 - 1) % 10 = 0. If it is on none of the segments that are tried, the
    // result is 0 and its progress stays as it was.
    for (int passed = 2; passed <= maxPassed; ++passed) {
        const int lastPassedCheckPoint = (nextCheckPoint + passed - 1) % count;
        if (IsOnSegmentAfter(checkPoints, lastPassedCheckPoint, position)) return passed;
    }
    return 0;
}

void GameHud_Training::UpdateProgress(PlayerPosition& racer) {
    const Vector3 position = racer.playerTransform->transform.Position();
    const int passedCheckPoints = CountPassedCheckPoints(checkPoints, racer.checkPointIndex, position);
    // Moves one checkpoint at a time so that the step to 0 isn't missed. Three passed from 8 of 10
    // give 9, 0 and 1, and the lap goes up at 0.
    for (int i = 0; i < passedCheckPoints; ++i) {
        racer.checkPointIndex = (racer.checkPointIndex + 1) % int(checkPoints.size());
        const bool startsNextLap = racer.checkPointIndex == 0;
        if (!startsNextLap) continue;
        int& lap = playersCurrentLap[racer.playerJoinOrder];
        ++lap;
        racer.currentLapIndex = lap;
    }
    // The lap counter starts at 1, so in a race of two laps a racer has finished when it reaches
    // 3.
    const bool hasFinished = racer.currentLapIndex > GameManager::instance->totalLap;
    if (hasFinished) {
        const size_t joinOrder = size_t(racer.playerJoinOrder);
        const bool hasNameLabel = joinOrder != joinOrderOfPlayer && joinOrder < playerNames.size() && playerNames[joinOrder];
        if (hasNameLabel) playerNames[joinOrder]->SetActive(false);
        racer.raceCompleted = true;
    }
    // Measured after the loop, so that the distance belongs to the new next checkpoint.
    racer.distanceToCheckPoint = DistanceAlongAxis(*checkPoints[size_t(racer.checkPointIndex)], position);
}

// Laps below 1 are stored as 1.
void GameHud_Training::UpdateCurrentLapIndex(int joinOrder, int lap) { playersCurrentLap[joinOrder] = std::max(lap, 1); }

void GameHud_Training::CheckAndUpdateTrackPointIndex() {
    if (checkPoints.size() < 2) return;
    for (const auto& racer : playerPositions) {
        if (racer->playerJoinOrder != joinOrderOfPlayer || !racer->playerTransform) continue;
        racer->checkPointIndex = GetTrackPointIndex(checkPoints, racer->playerTransform->transform.Position());
        racer->isTrackPointIndexUpdated = true;
        // Take over the lap that the finish line has counted. The car may have slid over the line as a wreck, which doesn't count.
        UpdateCurrentLapIndex(joinOrderOfPlayer, GameManager::instance->currentLap);
        racer->currentLapIndex = playersCurrentLap[joinOrderOfPlayer];
        // A player who was counted as finished is followed and ranked again, because
        // CalculatePlayerRanking skips finished racers.
        racer->raceCompleted = false;
    }
}

// ---- the ranking ----

bool GameHud_Training::IsBehind(const PlayerPosition& racer, const PlayerPosition& other) const {
    constexpr float tieDistance = 0.05f; // m
    const int lap = playersCurrentLap.at(racer.playerJoinOrder);
    const int otherLap = playersCurrentLap.at(other.playerJoinOrder);
    if (lap != otherLap) return lap < otherLap;
    // The index can be compared directly within a lap, because the lap goes up at the moment when
    // the index returns to 0.
    if (racer.checkPointIndex != other.checkPointIndex) return racer.checkPointIndex < other.checkPointIndex;
    // The larger distance is behind, but a small lead doesn't count, so cars side by side don't
    // keep swapping: 10.03 against 10.00 is a tie, 10.10 against 10.00 is not.
    return racer.distanceToCheckPoint - other.distanceToCheckPoint > tieDistance;
}

// Returns true if the two racers must swap their ranks. `racer` is the one with the better rank so far. A racer who has finished never falls back.
bool GameHud_Training::MustSwap(const PlayerPosition& racer, const PlayerPosition& other) const {
    if (racer.raceCompleted) return false;
    // A racer without a valid checkpoint gives way to those after it, and the next line keeps it
    // from overtaking.
    if (!racer.isTrackPointIndexUpdated) return true;
    return other.isTrackPointIndexUpdated && IsBehind(racer, other);
}

void GameHud_Training::CalculatePlayerRanking() {
    // All racers are moved forward before the first comparison, so that the ranks rest on
    // positions from the same update.
    if (checkPoints.size() > 1)
        for (const auto& racer : playerPositions)
            if (racer->isTrackPointIndexUpdated && !racer->raceCompleted && racer->playerTransform) UpdateProgress(*racer);

    std::vector<std::shared_ptr<PlayerPosition>>& racers = playerPositions;
    // Compares pairs, starting from the previous order. std::sort wouldn't fit here, because ties
    // don't carry over: 10.00 ties with 10.04 and 10.04 with 10.08, but 10.00 doesn't tie with
    // 10.08.
    for (size_t i = 0; i < racers.size(); ++i)
        for (size_t j = i + 1; j < racers.size(); ++j)
            if (MustSwap(*racers[i], *racers[j])) std::swap(racers[i], racers[j]);

    for (size_t i = 0; i < racers.size(); ++i) {
        PlayerPosition& racer = *racers[i];
        racer.currentRank = int(i) + 1;
        // The player has no label above the car, so the rank is kept in playerRank, which
        // UpdateRace passes on.
        if (racer.playerJoinOrder == joinOrderOfPlayer) playerRank = racer.currentRank;
        else racer.ShowRank(racer.currentRank, int(racers.size()));
    }
}

void GameHud_Training::ResetToNormalSize() {
    if (ranking) ranking->ResetToNormalSize();
}

} // namespace zento
