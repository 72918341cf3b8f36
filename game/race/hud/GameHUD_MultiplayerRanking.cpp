// The ranking of a multiplayer race. It follows each racer along the loop of checkpoints and sorts the racers by their progress.
#include "engine/physics/RigidBody.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/FinishLine.h"
#include "game/race/hud/GameHUD_Multiplayer.h"

#include <algorithm>
#include <cmath>

namespace zento {

// Ranks the racers by following each car from checkpoint to checkpoint and sorting
// `playerPositions` by the result. `CheckAndUpdatePlayersTrackPoint` advances checkpoint, lap and
// distance, and `CalculatePlayerRanking` must run after it to turn them into ranks. Racers are
// looked up by join order, because sorting changes their index. An opponent whose checkpoint isn't
// known waits in `trackPointToBeUpdatedPlayerIndices` until a position arrives; until then, their
// progress isn't followed. Lap data and finish times from the server go into the same
// `PlayerPosition` objects, and the waiting screen is told about finishers and connections.
static MySocketManager& Socket() { return *MySocketManager::instance; }
static bool IsElimination() { return GameManager::_gameMode == GameMode::ELIMINATION; }

// ---- the racers ----

int GameHUD_Multiplayer::IndexOf(int jo) const {
    // The index holds only until the next sort, so look it up again instead of storing it.
    const auto racer = std::ranges::find(playerPositions, jo, [](const auto& position) { return position->playerJoinOrder; });
    return racer == playerPositions.end() ? -1 : int(racer - playerPositions.begin());
}

PlayerPosition* GameHUD_Multiplayer::FindRacer(int jo) const {
    const int index = IndexOf(jo);
    // Unlike an index, this pointer survives sorting, since the vector only moves its shared
    // pointers. The racer still belongs to `playerPositions`.
    return index < 0 ? nullptr : playerPositions[size_t(index)].get();
}

bool GameHUD_Multiplayer::IsLocal(const PlayerPosition& racer) const { return racer.playerJoinOrder == Socket().player_JoinOrder; }

void GameHUD_Multiplayer::AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject* car, WorldText* placeLabel) {
    const auto racer = std::make_shared<PlayerPosition>();
    racer->playerTransform = car;
    racer->playerId = id;
    racer->playerName = name;
    racer->playerJoinOrder = joinOrder;
    // The local car can be followed at once. An opponent has to wait until
    // `CheckAndUpdateTrackPointIndexAfterUpdatePosition` or finish data sets this flag.
    racer->isTrackPointIndexUpdated = IsLocal(*racer);
    playerPositions.push_back(racer);
    // The racer is already in the list, so the first one starts with rank 1, the second with rank
    // 2.
    racer->Assign3DTextRef(placeLabel, int(playerPositions.size()), Socket().maxPlayers);
    // Lap data can arrive before its racer. `extract` also removes the entry, so it is applied
    // once. The racer must be in `playerPositions` by now, because `ApplyLapData` looks up their
    // index.
    if (const auto earlierLapData = playersLapData.extract(joinOrder)) ApplyLapData(*racer, earlierLapData.mapped());
}

void GameHUD_Multiplayer::AddFinishersWhoLeft() {
    for (const auto& [jo, player] : Socket()._playersData) {
        const bool hasFinishedAndLeft = !player.isActive && player.rc_t > 0;
        // These racers have no car. The code that follows progress and registers map icons skips
        // them, but their finish time still gives them a place.
        if (hasFinishedAndLeft && !FindRacer(jo)) AddPlayer(player.id, player.n, jo, nullptr, nullptr);
    }
}

// ---- the start ----

void GameHUD_Multiplayer::SetUpTrack() {
    // The checkpoints are loaded before the check for the map, since the ranking needs them even
    // without a map.
    checkPoints = SelectCheckPointsOfTrack(GameManager::instance->trackID);
    if (!miniMap) return;
    miniMap->localJoinOrder = Socket().player_JoinOrder;
    miniMap->LoadTrackPicture();
    miniMap->CalculateTransformationMatrix();
}

void GameHUD_Multiplayer::InitializeRankingSystem() {
    // The track must come first: `InstantiatePlayerItems` looks for the local racer's checkpoint,
    // which does nothing while the loop is empty.
    SetUpTrack();
    InstantiatePlayerItems();
    GamePlayUIAnimation();
}

void GameHUD_Multiplayer::InitializeAfterAppCloseReconnection() {
    trackPointToBeUpdatedPlayerIndices.clear();
    SetUpTrack();
}

void GameHUD_Multiplayer::InstantiatePlayerItems() {
    trackPointToBeUpdatedPlayerIndices.clear();
    hasRows = true;
    for (const auto& racer : playerPositions) {
        const int jo = racer->playerJoinOrder;
        if (ranking) ranking->AddRow(*racer, IsLocal(*racer));
        // The local car's position is known here, so its checkpoint is found directly. For an
        // opponent, the search waits until a position arrives.
        if (IsLocal(*racer)) CheckAndUpdateTrackPointIndex(jo);
        else AddToTrackPointsRetrieveList(jo);
        if (miniMap && racer->playerTransform) miniMap->RegisterMiniMapWorldObject(jo, *racer->playerTransform);
        // Finish data may have been applied in `AddPlayer`, before this row existed, so the row is
        // marked here as well.
        if (racer->raceCompleted) MarkRowAsFinished(jo);
    }
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (miniMap && !IsElimination() && players && players->finishLineScript)
        miniMap->RegisterMiniMapWorldObject(RaceMiniMap::finishOrder, players->finishLineScript->object);
}

// The map and the ranking slide in from the left.
void GameHUD_Multiplayer::GamePlayUIAnimation() {
    constexpr float outsideScreen = -250, mapX = 175, rankingX = 222, slideSeconds = 0.3f;
    const auto addPanel = [&](UiRect& panel, float x) {
        panel.SetAnchoredPosition({outsideScreen, panel.AnchoredPosition().y});
        // Both animations are inserted at time 0, so the panels slide together instead of one
        // after the other.
        slideIn.Insert(0, TweenAnchoredPosition(panel, Axis::X, x, slideSeconds));
    };
    slideIn.Stop();
    slideIn = TweenSequence(this);
    if (miniMap) addPanel(*miniMap->miniMapMask, mapX);
    if (ranking) addPanel(*ranking->playerSortcontent, rankingX);
}

// ---- progress along the checkpoints ----

void GameHUD_Multiplayer::CheckAndUpdatePlayersTrackPoint() {
    // A segment needs two checkpoints. With an empty loop, the modulo in `UpdateProgress` would
    // divide by zero.
    if (checkPoints.size() < 2) return;
    for (const auto& racer : playerPositions)
        if (racer->isTrackPointIndexUpdated && !racer->raceCompleted && racer->playerTransform) UpdateProgress(*racer);
}

// Opponents are shown slightly late. Returns where the car really is. Otherwise, each player would see themselves ahead in a close race.
static Vector3 FindCurrentPosition(const SceneObject& car) {
    constexpr float opponentDelay = 0.03f; // seconds
    const RigidBody* body = car.Get<RigidBody>();
    const bool isOpponent = body && body->isKinematic;
    // An opponent at 50 m/s is moved ahead by 50 * 0.03 = 1.5 m, which is enough to decide a close
    // race.
    return isOpponent ? car.transform.Position() + body->kinematicVelocity * opponentDelay : car.transform.Position();
}

void GameHUD_Multiplayer::UpdateProgress(PlayerPosition& racer) {
    const Vector3 position = FindCurrentPosition(*racer.playerTransform);
    // A call advances the racer by one checkpoint at most. If a car skips further ahead,
    // `CorrectProgress` has to catch up.
    const bool hasPassedCheckPoint = IsOnSegmentAfter(checkPoints, racer.checkPointIndex, position);
    if (hasPassedCheckPoint) {
        // In a loop of 20 checkpoints, 19 is followed by (19 + 1) % 20 = 0. Reaching index 0 in
        // this way means that a new lap begins.
        racer.SetCurrentCheckPointIndex((racer.checkPointIndex + 1) % int(checkPoints.size()));
        if (IsLocal(racer)) playersTrackPointIndex = racer.checkPointIndex;
        if (racer.checkPointIndex == 0) StartNextLap(racer);
    }
    // This must come after the index has advanced, or the distance would belong to the checkpoint
    // that was just passed.
    racer.distanceToCheckPoint = DistanceAlongAxis(*checkPoints[size_t(racer.checkPointIndex)], position);
}

void GameHUD_Multiplayer::StartNextLap(PlayerPosition& racer) {
    // The lap is compared before it is increased. With 3 laps, the step from lap 3 to lap 4 is the
    // finish. Elimination races have no last lap.
    const bool wasLastLap = racer.currentLapIndex == GameManager::instance->totalLap && !IsElimination();
    ++racer.currentLapIndex;
    // The race server decides when an opponent has finished. Until then, this time is used. The local player's time is set at the finish line.
    if (wasLastLap && !IsLocal(racer)) racer.raceCompletionTime = SecondsSinceRaceStart();
}

void GameHUD_Multiplayer::GetDistanceFromStart(float distance, int jo) {
    // `IsBehind` ranks elimination races by this distance. A report for an unknown racer is
    // ignored.
    if (PlayerPosition* racer = FindRacer(jo)) racer->distanceFromStart = distance;
}

void GameHUD_Multiplayer::AddToTrackPointsRetrieveList(int jo) {
    auto& requests = trackPointToBeUpdatedPlayerIndices;
    // A join order is stored once, however often it is requested.
    if (std::ranges::find(requests, jo) == requests.end()) requests.push_back(jo);
}

// Corrects a racer's lap after their car has been moved. If the next checkpoint has changed by more than half of the loop, the car has been moved
// across the finish line.
static void CorrectLapAfterMove(PlayerPosition& racer, int previousCheckPointIndex, int checkPointCount) {
    const int indexChange = racer.checkPointIndex - previousCheckPointIndex;
    // With 20 checkpoints, the limit is 10. A move from 19 to 1 changes the index by -18, so the
    // car has crossed the line forwards. A move from 1 to 18 changes it by 17, so it has gone
    // backwards.
    const bool hasCrossedLineForwards = indexChange < -checkPointCount / 2;
    const bool hasCrossedLineBackwards = indexChange > checkPointCount / 2;
    if (hasCrossedLineForwards) ++racer.currentLapIndex;
    if (hasCrossedLineBackwards && !racer.raceCompleted) {
        --racer.currentLapIndex; // the car had slid over the line as a wreck, which doesn't count
        racer.raceCompletionTime = 0;
    }
}

void GameHUD_Multiplayer::CheckAndUpdateTrackPointIndexAfterUpdatePosition(int jo, int trackPointIndex) {
    auto& requests = trackPointToBeUpdatedPlayerIndices;
    const bool isRequested = std::ranges::find(requests, jo) != requests.end();
    PlayerPosition* racer = FindRacer(jo);
    // If the racer, the car or the checkpoints are missing, the request stays in the list, and a
    // later position can still fulfil it.
    if (!isRequested || !racer || !racer->playerTransform || checkPoints.size() < 2) return;

    const int count = int(checkPoints.size());
    const int previousIndex = racer->checkPointIndex;
    const bool isValidIndex = trackPointIndex >= 0 && trackPointIndex < count;
    // An index outside the loop, such as -1, is replaced by a search from the car's position.
    const int newIndex = isValidIndex ? trackPointIndex : GetTrackPointIndex(checkPoints, racer->playerTransform->transform.Position());
    racer->SetCurrentCheckPointIndex(newIndex);
    // The lap is corrected only for a racer who was being followed. For others, the previous index
    // may be out of date, so a jump doesn't show that the line was crossed. This must therefore
    // run before the flag is set below.
    if (racer->isTrackPointIndexUpdated) CorrectLapAfterMove(*racer, previousIndex, count);
    racer->isTrackPointIndexUpdated = true;
    std::erase(requests, jo);
    ShowConnectionStatus(jo, true);
}

// The HUD can miss that a car passes a checkpoint or the finish line, for example when an opponent's car is moved to catch up with its racer.
void GameHUD_Multiplayer::CorrectProgress(int jo, int trackPointIndex, int lap) {
    PlayerPosition* racer = FindRacer(jo);
    const int count = int(checkPoints.size());
    const int totalLaps = GameManager::instance->totalLap;
    // Racers with an open request are left to `CheckAndUpdateTrackPointIndexAfterUpdatePosition`.
    // An index of -1 passes this check, but then the lap counts as unknown and no checkpoints as
    // missed, so nothing is corrected.
    if (!racer || !racer->isTrackPointIndexUpdated || racer->raceCompleted || trackPointIndex >= count) return;

    // A racer who is still in the last lap can't have a finish time. If there is one, the car has slid over the line as a wreck, which doesn't count.
    const bool isStillInLastLap = trackPointIndex == 0 && lap == totalLaps;
    if (isStillInLastLap) racer->raceCompletionTime = 0;

    // Near the finish line, the reported lap and checkpoint may not match, because they don't change at the same moment.
    const bool isNearFinishLine = trackPointIndex <= 0 || trackPointIndex == count - 1;
    const bool isLapKnown = !isNearFinishLine && lap > 0 && lap <= totalLaps;
    const int missedLaps = isLapKnown ? lap - racer->currentLapIndex : 0;
    // Laps are converted to checkpoints. Example with 20 checkpoints: the racer reports lap 2 and
    // checkpoint 3, the HUD has lap 1 and checkpoint 18. That gives 1 * 20 + 3 - 18 = 5 missed
    // checkpoints, more than the normal delay, so the racer is corrected.
    const int missedCheckPoints = missedLaps * count + trackPointIndex - racer->checkPointIndex;

    constexpr int normalDelay = 2; // checkpoints; an opponent's car can be a little behind the position that the racer reports
    // Without a known lap, a large difference may come from the finish line. If the racer reports
    // 19 of 20 while the HUD has 0, they are probably one checkpoint behind, not 19 ahead, so half
    // of the loop is the limit.
    const bool isTooFarBehind = missedCheckPoints > normalDelay && (isLapKnown || missedCheckPoints < count / 2);
    // Being slightly ahead is tolerated. With 20 checkpoints, the HUD must be more than 10 ahead
    // before the racer is set back.
    const bool isTooFarAhead = isLapKnown && missedCheckPoints < -count / 2;
    if (!isTooFarBehind && !isTooFarAhead) return;
    racer->currentLapIndex += missedLaps;
    if (missedLaps != 0) racer->raceCompletionTime = 0; // if the lap was wrong, the racer hasn't finished yet
    racer->SetCurrentCheckPointIndex(trackPointIndex);
}

void GameHUD_Multiplayer::CheckAndUpdateTrackPointIndex(int jo) {
    PlayerPosition* racer = FindRacer(jo);
    if (!racer || !racer->playerTransform || checkPoints.size() < 2) return;
    racer->SetCurrentCheckPointIndex(GetTrackPointIndex(checkPoints, racer->playerTransform->transform.Position()));
    racer->isTrackPointIndexUpdated = true;
    // The rest concerns the local racer only, as `GameManager` holds the lap of the local player.
    if (!IsLocal(*racer)) return;
    playersTrackPointIndex = racer->checkPointIndex;
    racer->currentLapIndex = GameManager::instance->currentLap; // a wreck may have slid over the line, which doesn't count
}

// ---- the ranking ----

using Racers = std::vector<std::shared_ptr<PlayerPosition>>;

// Swaps each pair of racers that is in the wrong order. Unlike std::sort, this also works with conditions that contradict each other.
static void SortRacers(Racers& racers, bool (*isBehind)(const PlayerPosition& racer, const PlayerPosition& other)) {
    // Each place is compared with the places behind it, so the number of comparisons grows with
    // the square of the number of racers.
    for (size_t i = 0; i < racers.size(); ++i)
        for (size_t j = i + 1; j < racers.size(); ++j)
            if (isBehind(*racers[i], *racers[j])) std::swap(racers[i], racers[j]);
}

bool GameHUD_Multiplayer::IsBehind(const PlayerPosition& racer, const PlayerPosition& other) {
    if (IsElimination()) {
        // Two eliminated racers keep their order, even if their distances still change.
        const bool areBothEliminated = racer.raceCompleted && other.raceCompleted;
        return !areBothEliminated && racer.distanceFromStart < other.distanceFromStart;
    }
    if (!racer.HasKnownCheckPoint() && !other.HasKnownCheckPoint()) return false;
    // From here on, the first difference decides: finish, known checkpoint, lap, checkpoint,
    // distance. A racer who has crossed the line is therefore ahead of one who hasn't, and between
    // two of them the shorter time wins.
    if (racer.HasCrossedFinishLine() && other.HasCrossedFinishLine()) return racer.raceCompletionTime > other.raceCompletionTime;
    if (racer.HasCrossedFinishLine() || other.HasCrossedFinishLine()) return other.HasCrossedFinishLine();
    if (racer.HasKnownCheckPoint() != other.HasKnownCheckPoint()) return other.HasKnownCheckPoint();
    if (racer.currentLapIndex != other.currentLapIndex) return racer.currentLapIndex < other.currentLapIndex;
    // The lap was compared first because the index starts again at 0: lap 2 with checkpoint 3 is
    // ahead of lap 1 with checkpoint 18.
    if (racer.checkPointIndex != other.checkPointIndex) return racer.checkPointIndex < other.checkPointIndex;

    constexpr float tieDistance = 0.01f; // m
    const bool isTie = std::abs(racer.distanceToCheckPoint - other.distanceToCheckPoint) <= tieDistance;
    // For cars side by side, the join order gives the same answer in each frame, so their ranks
    // don't flicker.
    if (isTie) return racer.playerJoinOrder > other.playerJoinOrder;
    return racer.distanceToCheckPoint > other.distanceToCheckPoint;
}

void GameHUD_Multiplayer::CalculatePlayerRanking() {
    SortRacers(playerPositions, IsBehind);
    for (size_t i = 0; i < playerPositions.size(); ++i) {
        PlayerPosition& racer = *playerPositions[i];
        racer.currentRank = int(i) + 1;
        // The local rank goes to `playerRank`; only opponents get a label above the car.
        if (IsLocal(racer)) playerRank = racer.currentRank;
        else racer.ShowRank(racer.currentRank, Socket().maxPlayers);
    }
}

void GameHUD_Multiplayer::InitializeForSpectateScreen() {
    // Progress must be updated before sorting, or the ranking would use old checkpoints and
    // distances.
    CheckAndUpdatePlayersTrackPoint();
    CalculatePlayerRanking();
}

// ---- laps and finish times from the server ----

void GameHUD_Multiplayer::UpdateLapData(int jo, float rc_t, int l_c) {
    LapData data;
    data.jo = jo;
    data.rc_t = rc_t;
    data.l_c = l_c;
    UpdateLapData(data);
}

void GameHUD_Multiplayer::UpdateLapData(const LapData& data) {
    // Data for a racer who hasn't been added yet is kept, and newer data replaces it. `AddPlayer`
    // picks it up.
    PlayerPosition* racer = FindRacer(data.jo);
    if (racer) ApplyLapData(*racer, data);
    else playersLapData[data.jo] = data;
}

void GameHUD_Multiplayer::ApplyLapData(PlayerPosition& racer, const LapData& data) {
    // The local player may have completed a lap while the connection was lost. The server doesn't know about it yet.
    const int minLap = IsLocal(racer) ? GameManager::instance->currentLap : 1;
    // If the server reports lap 1 but the local player is already in lap 2, lap 2 is kept. For an
    // opponent, a reported lap of 0 becomes 1.
    racer.currentLapIndex = std::max(data.l_c, minLap);

    const bool hasFinished = data.rc_t > 0;
    if (!hasFinished) return;
    racer.raceCompleted = true;
    // The finish time now decides the place, so no position has to arrive first.
    racer.isTrackPointIndexUpdated = true;
    racer.raceCompletionTime = data.rc_t;
    MarkRowAsFinished(data.jo);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance)
        players->CheckAndUpdateInWaitingForResultScreenUI_OnOpponentReconnected(IndexOf(data.jo), data.rc_t);
}

void GameHUD_Multiplayer::SetAsPlayerCompletedTheRace(int& rank) {
    PlayerPosition* localRacer = FindRacer(Socket().player_JoinOrder);
    // If the server has already sent a finish time, it is kept rather than replaced by the local
    // one.
    if (localRacer && !localRacer->raceCompleted) {
        localRacer->raceCompleted = true;
        localRacer->raceCompletionTime = SecondsSinceRaceStart();
    }
    // The finish must be stored before this call, so that the sort counts it. `localRacer` stays
    // valid although the list is reordered.
    CalculatePlayerRanking();
    rank = localRacer ? localRacer->currentRank : -1;
}

// ---- lost connections ----

void GameHUD_Multiplayer::ShowConnectionStatus(int jo, bool isConnected) {
    PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr;
    if (row) row->SetConnectedStatus(isConnected);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance)
        players->UpdateWaitinfForResultScreenDisconnectedStatus(IndexOf(jo), isConnected);
}

void GameHUD_Multiplayer::MarkRowAsFinished(int jo) {
    PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr;
    if (row) row->SetAsRaceCompleted();
}

void GameHUD_Multiplayer::OpponentDisconnected(int jo, const std::string& /*id*/) {
    PlayerPosition* racer = FindRacer(jo);
    if (!racer) return;
    if (miniMap) miniMap->Remove(jo);
    // A finisher keeps their place after leaving. For anyone else, both flags are cleared, so the
    // old checkpoint no longer counts.
    if (!racer->raceCompleted) {
        racer->isTrackPointIndexUpdated = false;
        racer->hasOldCheckPoint = false;
    }
    // Without the request, a position that arrives late can't mark the racer as connected again.
    std::erase(trackPointToBeUpdatedPlayerIndices, jo);
    ShowConnectionStatus(jo, false);
}

void GameHUD_Multiplayer::OnOpponentReconnected(const std::string& id, const std::string& name, int jo, SceneObject* car, WorldText* placeLabel) {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    PlayerPosition* racer = FindRacer(jo);
    // A known racer gets the new car and keeps lap, checkpoint and finish time.
    if (racer) {
        racer->playerTransform = car;
        racer->Assign3DTextRef(placeLabel, racer->currentRank, Socket().maxPlayers);
    } else {
        AddPlayer(id, name, jo, car, placeLabel);
        // `AddPlayer` appends, so the new racer is the last one. Stored lap data may already have
        // marked them as finished, which the check below takes into account.
        racer = playerPositions.back().get();
        racer->currentRank = int(playerPositions.size());
        // If the rows don't exist yet, `InstantiatePlayerItems` will add this one later. Adding it
        // here as well would create it twice.
        if (hasRows && ranking) ranking->AddRow(*racer, IsLocal(*racer));
        if (players) players->AddToWaitingForResultScreenUI(IndexOf(jo));
    }
    if (miniMap && car) miniMap->RegisterMiniMapWorldObject(jo, *car);

    // A finisher needs no position, so an open request is dropped. A racer who is still driving
    // gets a new request instead, and their progress is followed once a position arrives.
    if (racer->raceCompleted) {
        racer->isTrackPointIndexUpdated = true;
        std::erase(trackPointToBeUpdatedPlayerIndices, jo);
        ShowConnectionStatus(jo, true);
        MarkRowAsFinished(jo);
        if (players) players->CheckAndUpdateInWaitingForResultScreenUI_OnOpponentReconnected(IndexOf(jo), racer->raceCompletionTime);
    } else {
        PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr;
        if (row) row->SetConnectedStatus(true);
        AddToTrackPointsRetrieveList(jo);
    }
}

void GameHUD_Multiplayer::OnUserReconnectedGetTrackPointIndices() {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    for (size_t i = 0; i < playerPositions.size(); ++i) {
        PlayerPosition& racer = *playerPositions[i];
        bool isConnected = true;
        if (IsLocal(racer)) {
            racer.isTrackPointIndexUpdated = true;
        } else if (racer.raceCompleted) {
            // A finisher without a car has left the race, so they are shown as disconnected.
            isConnected = bool(racer.playerTransform);
        } else {
            // An opponent counts as disconnected until their next position arrives. Until then, they keep their rank.
            AddToTrackPointsRetrieveList(racer.playerJoinOrder);
            // This remembers whether the checkpoint was known before the flag below is cleared.
            racer.hasOldCheckPoint = racer.HasKnownCheckPoint();
            racer.isTrackPointIndexUpdated = false;
            isConnected = false;
        }
        // The loop doesn't sort, so `i` is still the racer's place in the list.
        if (players) players->UpdateWaitinfForResultScreenDisconnectedStatus(int(i), isConnected);
    }
}

// ---- the local player has finished ----

static bool HasDrivenLess(const PlayerPosition& racer, const PlayerPosition& other) { return racer.distanceFromStart < other.distanceFromStart; }

// Equal ranks count as behind, which lets a finisher overtake a racer with the same number. If A
// and B stand at places 1 and 2 and B finishes first, both get rank 1, and the sort swaps them.
static bool HasSameOrWorseRank(const PlayerPosition& racer, const PlayerPosition& other) { return racer.currentRank >= other.currentRank; }

void GameHUD_Multiplayer::OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<RaceCompletedPlayers>& finishers) {
    for (size_t i = 0; i < playerPositions.size(); ++i) {
        PlayerPosition& racer = *playerPositions[i];
        // The current place is the default. Finishers then get their place in `finishers` instead:
        // index 0 becomes rank 1.
        racer.currentRank = int(i) + 1;
        const auto finisher = std::ranges::find(finishers, racer.playerJoinOrder, &RaceCompletedPlayers::jo);
        if (finisher == finishers.end()) continue;
        racer.raceCompleted = true;
        racer.raceCompletionTime = finisher->c_time;
        racer.currentRank = int(finisher - finishers.begin()) + 1;
    }
    // Elimination races are sorted by distance, so the ranks set above don't affect their order.
    SortRacers(playerPositions, IsElimination() ? HasDrivenLess : HasSameOrWorseRank);
    const PlayerPosition* localRacer = FindRacer(Socket().player_JoinOrder);
    playerRank = localRacer ? localRacer->currentRank : -1;
}

// Like IsBehind, but without the positions of the cars. After a restart of the game, they aren't known yet.
static bool IsBehindByLapData(const PlayerPosition& racer, const PlayerPosition& other) {
    if (racer.raceCompleted && other.raceCompleted) return racer.raceCompletionTime > other.raceCompletionTime;
    if (racer.raceCompleted || other.raceCompleted) return other.raceCompleted;
    // Among racers who are still driving, one whose progress is known comes before one whose
    // progress isn't.
    if (racer.isTrackPointIndexUpdated != other.isTrackPointIndexUpdated) return other.isTrackPointIndexUpdated;
    return racer.currentLapIndex < other.currentLapIndex;
}

void GameHUD_Multiplayer::OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<LapData>& laps) {
    for (const auto& racer : playerPositions) {
        const auto data = std::ranges::find(laps, racer->playerJoinOrder, &LapData::jo);
        // Racers without an entry keep what was stored before.
        if (data == laps.end()) continue;
        const bool hasFinished = data->rc_t > 0;
        if (hasFinished) {
            racer->raceCompleted = true;
            racer->isTrackPointIndexUpdated = true;
            racer->raceCompletionTime = data->rc_t;
        } else {
            racer->currentLapIndex = std::max(data->l_c, 1);
        }
    }
    SortRacers(playerPositions, IsElimination() ? HasDrivenLess : IsBehindByLapData);
    // Ranks are numbered after the sort, since they are the result here and not the input.
    for (size_t i = 0; i < playerPositions.size(); ++i) playerPositions[i]->currentRank = int(i) + 1;
}

void GameHUD_Multiplayer::TransferDataToPreResultScreenAndShow(Vector2 minimapAnchor) {
    // Only elimination races are sorted again here; other races keep their current order.
    if (IsElimination()) CalculatePlayerRanking();
    constexpr int raceCompleted = 1; // first parameter of the message
    // Without a map, the screen receives a null sprite and a terrain size of zero.
    const SpriteAsset track = miniMap && miniMap->raceTrack ? miniMap->raceTrack->GetSprite() : nullptr;
    const Vector2 terrainSize = miniMap ? miniMap->TerrainSize() : Vector2{};
    // The message is sent before the screen is shown. It includes this HUD, so the screen can
    // reach the ranking.
    ScreensManager::instance->SendMessageToScreen(ScreenName::WaitingForResult, {raceCompleted, Ref(this), track, terrainSize, minimapAnchor});
    ScreensManager::instance->ShowScreen(ScreenName::WaitingForResult);
}

// ---- the map ----

void GameHUD_Multiplayer::CheckAndRegisterPoliceCarMiniMapIcons() {
    if (miniMap) miniMap->RegisterPoliceCars();
}

void GameHUD_Multiplayer::UpdateMiniMapIcons() {
    if (!miniMap) return;
    const Colour red{1, 0, 0, 1};
    for (const auto& racer : playerPositions)
        if (racer->raceCompleted) miniMap->SetColor(racer->playerJoinOrder, red);
    // The colours are set first in each call, so an icon that was registered after the finish
    // turns red too.
    miniMap->UpdateMiniMapIcons();
}

} // namespace zento
