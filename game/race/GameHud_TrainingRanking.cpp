// The places of a race by oneself.
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/CheckPointsManager.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHud_Training.h"
#include "game/race/ScoreManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

constexpr int carsInRace = 5, player = 0; // join order

// ---- who there is ----

void GameHud_Training::InitMiniMapAndSorting() {
    const GameManager& game = *GameManager::instance;
    if (!game.carTransform || std::exchange(isRankingReady, true)) return;
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    AddPlayer("0", profile ? profile->nickname() : "", player, *game.carTransform, nullptr);
    AddBots();
    InitializeRankingSystem();
    CalculatePlayerRanking();
    UpdateMiniMapIcons();
    SlidePanelsIn();
}

void GameHud_Training::AddBots() {
    SpawnVehicles* spawner = SpawnVehicles::instance;
    if (!spawner) return;
    const std::vector<std::string>& names = GameManager::instance->trainingMode_BotNames;
    for (int i = 0; i < int(spawner->bots.size()); ++i) {
        AiCarContrtoller* driver = spawner->bots[size_t(i)];
        if (!driver) continue;
        const int joinOrder = i + 1;
        SceneObject& car = driver->object;
        const std::string name = i < int(names.size()) ? names[size_t(i)] : "Bot " + std::to_string(joinOrder);
        car.name = name;
        WorldText* place = nullptr;
        if (playerNameOnCar && joinOrder < int(playerNames.size())) {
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
    for (CheckPointsManager* track : World::FindComponents<CheckPointsManager>(true)) {
        if (track->trackID != GameManager::instance->trackID) {
            World::Destroy(&track->object);
            continue;
        }
        track->object.SetActive(true);
        checkPoints = track->GetCheckPoints();
    }
    if (checkPoints.size() < 2) LogWarning(object.Path(), ": the track has no checkpoints, so that places stay as they are");
    LoadMapPicture(raceTrack, "track_" + std::to_string(GameManager::instance->trackID + 1));
    CalculateTransformationMatrix();
    InstantiatePlayerItems();
}

void GameHud_Training::InstantiatePlayerItems() {
    const GameManager& game = *GameManager::instance;
    RegisterPolice();
    for (int i = 0; i < int(playerPositions.size()); ++i) {
        PlayerPosition& racer = *playerPositions[size_t(i)];
        racer.checkPointIndex = 0;
        racer.isTrackPointIndexUpdated = true;
        playersCurrentLap[racer.playerJoinOrder] = 1;
        RegisterMiniMapWorldObject(racer.playerId, racer.playerName, *racer.playerTransform);
        if (!rankItem) continue;
        const UiRect* shape = UiRect::On(rankItem->object);
        defaultRankPositions.push_back({-50, shape ? -shape->Height() * float(i) : 0, 0});
        PlayerRankItem& row = *World::Copy(rankItem->object, &playerSortcontent->object).Get<PlayerRankItem>();
        row.object.SetActive(true);
        row.PutAt(defaultRankPositions.back());
        row.SetIdAndPlayerName(racer.playerId, racer.playerName, racer.playerJoinOrder);
        if (racer.playerJoinOrder == player) {
            if (row.userHighlight) row.userHighlight->SetActive(true);
            row.ChangeColor();
        }
        playerRanks[racer.playerJoinOrder] = &row;
    }
    if (playerSortcontent) playerSortcontent->object.SetActive(!game.isFreeRoamRace);
    if (raceTrack) raceTrack->object.SetActive(!game.isFreeRoamRace);
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (players && players->finishLineScript) RegisterMiniMapWorldObject("100", "Finish", players->finishLineScript->object);
}

void GameHud_Training::SlidePanelsIn() {
    constexpr float mapX = 175, rowsX = 222, panelX = 0, seconds = 0.3f;
    sq = TweenSequence(this);
    if (miniMapMask) sq.Insert(0, TweenAnchoredPosition(*miniMapMask, Axis::X, mapX, seconds));
    if (playerSortcontent) sq.Insert(0, TweenAnchoredPosition(*playerSortcontent, Axis::X, rowsX, seconds));
    if (topRightPanel) sq.Insert(0, TweenAnchoredPosition(*topRightPanel, Axis::X, panelX, seconds));
    sq.InRealTime();
}

// ---- where they are ----

static bool IsBetween(Vector3 car, const CheckPoint& from, const CheckPoint& to) {
    return ScoreManager::TrackpointCrossedCheck(car, from.transform.Position(), to.transform.Position());
}

void GameHud_Training::AdvanceOnTrack(PlayerPosition& racer) {
    const int count = int(checkPoints.size()), next = (racer.checkPointIndex + 1) % count;
    const Vector3 place = racer.playerTransform->transform.Position();
    if (IsBetween(place, *checkPoints[size_t(racer.checkPointIndex)], *checkPoints[size_t(next)])) {
        racer.checkPointIndex = next;
        if (next == 0) racer.currentLapIndex = ++playersCurrentLap[racer.playerJoinOrder];
    }
    if (racer.currentLapIndex > GameManager::instance->totalLap) {
        const size_t joinOrder = size_t(racer.playerJoinOrder);
        if (joinOrder != player && joinOrder < playerNames.size() && playerNames[joinOrder]) playerNames[joinOrder]->SetActive(false);
        racer.raceCompleted = true;
    }
    const CheckPoint& target = *checkPoints[size_t(racer.checkPointIndex)];
    const Vector3 way = target.transform.Position() - place;
    racer.distanceToCheckPoint = std::abs(target.checkPointType == CheckPointType::Z_AXIS ? way.z : way.x);
}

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

void GameHud_Training::CheckAndUpdateTrackPointIndex() {
    if (checkPoints.size() < 2) return;
    for (const auto& racer : playerPositions) {
        if (racer->playerJoinOrder != player || !racer->playerTransform) continue;
        racer->checkPointIndex = GetTrackPointIndex(racer->playerTransform->transform.Position());
        racer->isTrackPointIndexUpdated = true;
    }
}

int GameHud_Training::GetTrackPointIndex(Vector3 position) const {
    const int count = int(checkPoints.size());
    const auto at = [&](int i) { return checkPoints[size_t(i % count)]->transform.Position(); };
    int result = 0;
    bool isFound = false;
    for (int i = 0; i < count; ++i) {
        const int next = (i + 1) % count;
        if (ScoreManager::TrackpointCrossedCheck(position, at(i), at(next))) {
            isFound = true;
            result = next;
            continue;
        }
        if (isFound) break; // the end of the first run of segments that hold it
        const float forward = ScoreManager::AngleCalculator(at(next), at(i)), after = ScoreManager::AngleCalculator(at(next + 1), at(next));
        isFound = std::abs(forward - after) > 0.1f && ScoreManager::TrackpointCrossedCheck_Triangle(forward, after, position, at(next));
        if (isFound) result = next;
    }
    return result;
}

// ---- the rows ----

void GameHud_Training::DoTransitions() {
    for (const auto& [joinOrder, row] : playerRanks) {
        const auto racer = std::ranges::find(playerPositions, row->id, [](const auto& one) { return one->playerId; });
        if (racer == playerPositions.end()) continue;
        const int place = (*racer)->currentRank;
        const Vector3 position = defaultRankPositions[size_t(place - 1)];
        if (row->currentPosition == place) {
            row->PutAt(position);
            continue;
        }
        row->currentPosition = place;
        if (place < row->previousPosition) row->ZoomIn(zoomInOffset);
        row->previousPosition = place;
        row->MoveToPosition(position);
    }
}

void GameHud_Training::ResetToNormalSize() {
    for (const auto& [joinOrder, row] : playerRanks)
        if (row->currentPosition >= 1 && row->currentPosition <= int(defaultRankPositions.size())) row->PutAt(defaultRankPositions[size_t(row->currentPosition - 1)]);
}

} // namespace zento
