// The places of a race by oneself.
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHud_Training.h"

#include <algorithm>

namespace zento {

// A join order names a racer for good, while places in playerPositions can change with each
// ranking. The player has 0 and the bots count up from 1, so 0 also serves as the test for the
// player.
constexpr int carsInRace = 5, player = 0; // join order

// ---- who there is ----

void GameHud_Training::InitMiniMapAndSorting() {
    const GameManager& game = *GameManager::instance;
    // The flag is set only once the player's car exists, because the left side of the test comes
    // first. Until then a later call can try again; afterwards further calls do nothing.
    if (!game.carTransform || std::exchange(isRankingReady, true)) return;
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    AddPlayer("0", profile ? profile->nickname() : "", player, *game.carTransform, nullptr);
    AddBots();
    InitializeRankingSystem();
    // Must follow InitializeRankingSystem: IsBehind reads the laps with at(), which throws for a
    // join order that has not been given a lap.
    CalculatePlayerRanking();
    if (miniMap) miniMap->UpdateMiniMapIcons();
    SlidePanelsIn();
}

void GameHud_Training::AddBots() {
    SpawnVehicles* spawner = SpawnVehicles::instance;
    if (!spawner) return;
    const std::vector<std::string>& names = GameManager::instance->trainingMode_BotNames;
    for (int i = 0; i < int(spawner->bots.size()); ++i) {
        AiCarContrtoller* driver = spawner->bots[size_t(i)];
        // An empty place in the list is skipped but keeps its number, so names and labels stay
        // matched: with four places and bots[1] empty, the others get join orders 1, 3 and 4.
        if (!driver) continue;
        const int joinOrder = i + 1;
        SceneObject& car = driver->object;
        const std::string name = i < int(names.size()) ? names[size_t(i)] : "Bot " + std::to_string(joinOrder);
        car.name = name;
        WorldText* place = nullptr;
        if (playerNameOnCar && joinOrder < int(playerNames.size())) {
            // The first child of the label has to carry the name and the second the place; a
            // missing one is left out.
            SceneObject& label = World::Copy(*playerNameOnCar, &car);
            label.SetActive(true);
            playerNames[size_t(joinOrder)] = &label;
            if (WorldText* text = label.Child(0) ? label.Child(0)->Get<WorldText>() : nullptr) text->SetText(LiteralText(name));
            place = label.Child(1) ? label.Child(1)->Get<WorldText>() : nullptr;
        }
        AddPlayer(std::to_string(joinOrder), name, joinOrder, car, place);
        // The player stands fourth on the grid.
        playerPositions.back()->ShowRank(joinOrder == 4 ? carsInRace : joinOrder, carsInRace);
        driver->playerPos = playerPositions.back();
    }
}

void GameHud_Training::AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject& car, WorldText* placeLabel) {
    auto racer = std::make_shared<PlayerPosition>();
    racer->playerTransform = &car;
    racer->playerId = id;
    racer->playerName = name;
    racer->playerJoinOrder = joinOrder;
    playerPositions.push_back(racer);
    racer->Assign3DTextRef(placeLabel, int(playerPositions.size()), carsInRace);
}

void GameHud_Training::InitializeRankingSystem() {
    checkPoints = ActivateCheckPoints(GameManager::instance->trackID);
    if (miniMap) {
        miniMap->LoadTrackPicture();
        miniMap->CalculateTransformationMatrix();
    }
    InstantiatePlayerItems();
}

// Puts each racer on lap 1 with checkpoint 0 ahead, and registers it by join order. In free roam
// the rows and the track are hidden and the finish line gets no icon.
void GameHud_Training::InstantiatePlayerItems() {
    const bool isRace = !GameManager::instance->isFreeRoamRace;
    if (miniMap) miniMap->RegisterPoliceCars();
    for (const auto& racer : playerPositions) {
        racer->checkPointIndex = 0;
        racer->isTrackPointIndexUpdated = true;
        UpdateCurrentLapIndex(racer->playerJoinOrder, 1);
        if (miniMap) miniMap->RegisterMiniMapWorldObject(racer->playerJoinOrder, *racer->playerTransform);
        if (ranking) ranking->AddRow(*racer, racer->playerJoinOrder == player);
    }
    if (ranking) ranking->playerSortcontent->object.SetActive(isRace);
    if (!miniMap) return;
    miniMap->raceTrack->object.SetActive(isRace);
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (isRace && players && players->finishLineScript) miniMap->RegisterMiniMapWorldObject(RaceMiniMap::finishOrder, players->finishLineScript->object);
}

void GameHud_Training::SlidePanelsIn() {
    constexpr float mapX = 175, rowsX = 222, panelX = 0, seconds = 0.3f;
    sq = TweenSequence(this);
    if (miniMap) sq.Insert(0, TweenAnchoredPosition(*miniMap->miniMapMask, Axis::X, mapX, seconds));
    if (ranking) sq.Insert(0, TweenAnchoredPosition(*ranking->playerSortcontent, Axis::X, rowsX, seconds));
    if (topRightPanel) sq.Insert(0, TweenAnchoredPosition(*topRightPanel, Axis::X, panelX, seconds));
    sq.InRealTime();
}

// ---- where they are ----

// How many checkpoints a racer has passed since the last look: one at most, but for what others drove while the player was
// put back.
static int CountPassed(const CheckPointLoop& checkPoints, int index, Vector3 place) {
    // index is the checkpoint ahead. With 10 checkpoints, index 8 and HasPassed true only for
    // checkpoint 1, the loop ends at passed = 4, which stands for 8, 9, 0 and 1.
    constexpr int mostAtOnce = 5;
    const int count = int(checkPoints.size());
    if (HasPassed(checkPoints, index, place)) return 1;
    // Adding count before the remainder keeps the index from going negative: index 0 of 10
    // checkpoints gives 9. If that one still counts as passed, the racer is where it was expected
    // and the wider search is skipped.
    if (HasPassed(checkPoints, (index + count - 1) % count, place)) return 0;
    for (int passed = 2; passed <= mostAtOnce; ++passed)
        if (HasPassed(checkPoints, (index + passed - 1) % count, place)) return passed;
    return 0;
}

void GameHud_Training::AdvanceOnTrack(PlayerPosition& racer) {
    const Vector3 place = racer.playerTransform->transform.Position();
    for (int passed = CountPassed(checkPoints, racer.checkPointIndex, place); passed > 0; --passed) {
        racer.checkPointIndex = (racer.checkPointIndex + 1) % int(checkPoints.size());
        // Index 0 comes up again once the last checkpoint is passed, and that begins a lap. From
        // index 8 of 10, four passed checkpoints lead over 9, 0 and 1 to 2, with one new lap.
        if (racer.checkPointIndex == 0) racer.currentLapIndex = ++playersCurrentLap[racer.playerJoinOrder];
    }
    if (racer.currentLapIndex > GameManager::instance->totalLap) {
        const size_t joinOrder = size_t(racer.playerJoinOrder);
        if (joinOrder != player && joinOrder < playerNames.size() && playerNames[joinOrder]) playerNames[joinOrder]->SetActive(false);
        // From here on CalculatePlayerRanking no longer advances this racer, so its lap,
        // checkpoint and distance stay as they were at the finish.
        racer.raceCompleted = true;
    }
    racer.distanceToCheckPoint = DistanceTo(*checkPoints[size_t(racer.checkPointIndex)], place);
}

// Compares the lap, then the checkpoint, then the distance left. Distances of 12.30 and 12.27 m
// are a tie, so neither is behind and the two don't swap back and forth. Such ties don't carry
// over from pair to pair, so this is no valid ordering for std::sort.
bool GameHud_Training::IsBehind(const PlayerPosition& racer, const PlayerPosition& other) const {
    constexpr float tie = 0.05f; // m
    const int lap = playersCurrentLap.at(racer.playerJoinOrder), otherLap = playersCurrentLap.at(other.playerJoinOrder);
    if (lap != otherLap) return lap < otherLap;
    if (racer.checkPointIndex != other.checkPointIndex) return racer.checkPointIndex < other.checkPointIndex;
    return racer.distanceToCheckPoint - other.distanceToCheckPoint > tie;
}

void GameHud_Training::CalculatePlayerRanking() {
    if (checkPoints.size() > 1)
        for (const auto& racer : playerPositions)
            if (racer->isTrackPointIndexUpdated && !racer->raceCompleted && racer->playerTransform) AdvanceOnTrack(*racer);

    // playerPositions itself is sorted, so its first entry is the leader and not necessarily the
    // player.
    auto& order = playerPositions;
    for (size_t i = 0; i < order.size(); ++i)
        for (size_t j = i + 1; j < order.size() && !order[i]->raceCompleted; ++j) // who has finished stays in front
            if (!order[i]->isTrackPointIndexUpdated || (order[j]->isTrackPointIndexUpdated && IsBehind(*order[i], *order[j]))) std::swap(order[i], order[j]);

    for (size_t i = 0; i < order.size(); ++i) {
        PlayerPosition& racer = *order[i];
        racer.currentRank = int(i) + 1;
        if (racer.playerJoinOrder == player) playerRank = racer.currentRank;
        else racer.ShowRank(racer.currentRank, carsInRace);
    }
}

void GameHud_Training::UpdateCurrentLapIndex(int joinOrder, int lap) { playersCurrentLap[joinOrder] = std::max(lap, 1); }

// Takes the player's checkpoint from where the car is now instead of counting passed ones.
// Clearing raceCompleted doesn't undo a finish: while the lap is above totalLap, the next
// AdvanceOnTrack sets it again.
void GameHud_Training::CheckAndUpdateTrackPointIndex() {
    if (checkPoints.size() < 2) return;
    for (const auto& racer : playerPositions) {
        if (racer->playerJoinOrder != player || !racer->playerTransform) continue;
        racer->checkPointIndex = GetTrackPointIndex(checkPoints, racer->playerTransform->transform.Position());
        racer->isTrackPointIndexUpdated = true;
        UpdateCurrentLapIndex(player, GameManager::instance->currentLap); // a wreck may have slid over the line, which doesn't count
        racer->currentLapIndex = playersCurrentLap[player];
        racer->raceCompleted = false;
    }
}

void GameHud_Training::ResetToNormalSize() {
    if (ranking) ranking->ResetToNormalSize();
}

} // namespace zento
