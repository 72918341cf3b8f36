// The places of a race against others: where everybody is on the loop of checkpoints, and who is ahead.
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHUD_Multiplayer.h"

#include <algorithm>
#include <cmath>

namespace zento {

// Dereferences without a check, so the methods here that use it need a living MySocketManager.
static MySocketManager& Socket() { return *MySocketManager::instance; }
static bool IsElimination() { return GameManager::_gameMode == GameMode::ELIMINATION; }

// ---- who there is ----

int GameHUD_Multiplayer::IndexOf(int jo) const {
    // The index is the racer's present place in the table and changes with each sorting. Keep the
    // join order instead if a racer has to be found again later.
    const auto racer = std::ranges::find(playerPositions, jo, [](const auto& one) { return one->playerJoinOrder; });
    return racer == playerPositions.end() ? -1 : int(racer - playerPositions.begin());
}
PlayerPosition* GameHUD_Multiplayer::Racer(int jo) const {
    // The pointer leads to the racer itself and not into the vector, so it stays valid when the
    // table is sorted or grows.
    const int index = IndexOf(jo);
    return index < 0 ? nullptr : playerPositions[size_t(index)].get();
}
bool GameHUD_Multiplayer::IsLocal(const PlayerPosition& racer) const { return racer.playerJoinOrder == Socket().player_JoinOrder; }

void GameHUD_Multiplayer::AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject* car, WorldText* placeLabel) {
    const auto racer = std::make_shared<PlayerPosition>();
    racer->playerTransform = car;
    racer->playerId = id;
    racer->playerName = name;
    racer->playerJoinOrder = joinOrder;
    // The local racer counts as located from the start. The others are skipped by
    // CheckAndUpdatePlayersTrackPoint until their checkpoint has been found.
    racer->isTrackPointIndexUpdated = IsLocal(*racer);
    playerPositions.push_back(racer);
    // The racer is already in the table here, so the third one to join gets place 3 on its label.
    racer->Assign3DTextRef(placeLabel, int(playerPositions.size()), Socket().maxPlayers);
    // Lap data may have come before the racer did. Extracting it uses it up, and this has to
    // follow the push_back, because ApplyLapData looks for the racer's index in the table.
    if (const auto known = playersLapData.extract(joinOrder)) ApplyLapData(*racer, known.mapped());
}

// They had finished before the player came back.
void GameHUD_Multiplayer::AddFinishersWhoLeft() {
    // A completion time above 0 marks a finisher, and the search by join order prevents a second
    // entry. Without a car and a label such a racer keeps a place but is not moved along the
    // track.
    for (const auto& [jo, racer] : Socket()._playersData)
        if (!racer.isActive && racer.rc_t > 0 && !Racer(jo)) AddPlayer(racer.id, racer.n, jo, nullptr, nullptr);
}

// ---- the start ----

void GameHUD_Multiplayer::SetUpTrack() {
    // Set even if there is no map, as the ranking needs the checkpoints too.
    checkPoints = ActivateCheckPoints(GameManager::instance->trackID);
    if (!miniMap) return;
    miniMap->playersJoinOrder = Socket().player_JoinOrder;
    miniMap->LoadTrackPicture();
    miniMap->CalculateTransformationMatrix();
}

void GameHUD_Multiplayer::InitializeRankingSystem() {
    // The checkpoints have to be there before the rows are made, since the local racer is looked
    // up on them in that step.
    SetUpTrack();
    InstantiatePlayerItems();
    GamePlayUIAnimation();
}

void GameHUD_Multiplayer::InitializeAfterAppCloseReconnection() {
    // Old requests are dropped, as they belong to the time before the app was closed. Rows are not
    // made here.
    trackPointToBeUpdatedPlayerIndices.clear();
    SetUpTrack();
}

void GameHUD_Multiplayer::InstantiatePlayerItems() {
    trackPointToBeUpdatedPlayerIndices.clear();
    // Tells OnOpponentReconnected that a newcomer now needs a row of his own. Until then this loop
    // makes the rows for all in the table.
    hasRows = true;
    for (const auto& racer : playerPositions) {
        const int jo = racer->playerJoinOrder;
        if (ranking) ranking->AddRow(*racer, IsLocal(*racer));
        // The local car is in its place, so its checkpoint is looked up at once. The others wait
        // in the queue until a position has arrived for them.
        if (IsLocal(*racer)) CheckAndUpdateTrackPointIndex(jo);
        else AddToTrackPointsRetrieveList(jo);
        if (miniMap && racer->playerTransform) miniMap->RegisterMiniMapWorldObject(jo, *racer->playerTransform);
        // A finish told before the rows existed found no row to mark, so it is marked now.
        if (racer->raceCompleted) ShowFinished(jo);
    }
    // The line gets an icon under finishOrder in place of a join order. In an elimination race it
    // doesn't count and is left out.
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (miniMap && !IsElimination() && players && players->finishLineScript)
        miniMap->RegisterMiniMapWorldObject(RaceMiniMap::finishOrder, players->finishLineScript->object);
}

void GameHUD_Multiplayer::GamePlayUIAnimation() {
    constexpr float left = -250, mapX = 175, rowsX = 222, seconds = 0.3f;
    const auto slideIn = [&](UiRect& panel, float x) {
        panel.SetAnchoredPosition({left, panel.AnchoredPosition().y});
        sq.Insert(0, TweenAnchoredPosition(panel, Axis::X, x, seconds));
    };
    // A slide that still runs would pull on the same panels. Both new ones are inserted at 0 and
    // so run side by side.
    sq.Stop();
    sq = TweenSequence(this);
    if (miniMap) slideIn(*miniMap->miniMapMask, mapX);
    if (ranking) slideIn(*ranking->playerSortcontent, rowsX);
}

// ---- where they are ----

void GameHUD_Multiplayer::CheckAndUpdatePlayersTrackPoint() {
    // One checkpoint makes no loop, and with none the remainder in Advance would divide by zero.
    if (checkPoints.size() < 2) return;
    for (const auto& racer : playerPositions)
        if (racer->isTrackPointIndexUpdated && !racer->raceCompleted && racer->playerTransform) Advance(*racer);
}

// Moves a racer on by at most one checkpoint per call. The index wraps from the last checkpoint to
// 0, and that step counts as crossing the line, so the lap goes up with it.
void GameHUD_Multiplayer::Advance(PlayerPosition& racer) {
    const Vector3 place = racer.playerTransform->transform.Position();
    if (HasPassed(checkPoints, racer.checkPointIndex, place)) {
        racer.SetCurrentCheckPointIndex((racer.checkPointIndex + 1) % int(checkPoints.size()));
        if (IsLocal(racer)) playersTrackPointIndex = racer.checkPointIndex;
        if (racer.checkPointIndex == 0) {
            // Compares the old lap and then raises it: with 3 laps, a racer in lap 3 is on the
            // last one and goes to 4. The increment stands first in the condition, so it happens
            // in an elimination race too.
            const bool isLast = racer.currentLapIndex++ == GameManager::instance->totalLap && !IsElimination();
            // So far: whether it was the finish is told by who decides that. Of the local car the line has told it before.
            if (isLast && !IsLocal(racer)) racer.raceCompletionTime = SecondsRaced();
        }
    }
    // Measured after the step above, so that the distance belongs to the new checkpoint. IsBehind
    // compares it between racers who have the same index.
    racer.distanceToCheckPoint = DistanceTo(*checkPoints[size_t(racer.checkPointIndex)], place);
}

// Is P, who is ahead so far, behind Q?
bool GameHUD_Multiplayer::IsBehind(const PlayerPosition& p, const PlayerPosition& q) {
    // Here just the distance from the start counts, and two who have both completed the race keep
    // their order.
    if (IsElimination()) return p.distanceFromStart < q.distanceFromStart && !(p.raceCompleted && q.raceCompleted);
    // Without a place for either there is nothing to compare, so the present order stays.
    if (!p.HasPlace() && !q.HasPlace()) return false;
    // From here on the first difference decides: the finish and its time, having a place, the lap,
    // the checkpoint and at last the distance to it. A racer in lap 2 at checkpoint 7 is thus
    // behind one in lap 3 at checkpoint 1.
    if (p.IsOverTheLine() && q.IsOverTheLine()) return p.raceCompletionTime > q.raceCompletionTime;
    if (p.IsOverTheLine() || q.IsOverTheLine()) return q.IsOverTheLine();
    if (p.HasPlace() != q.HasPlace()) return q.HasPlace();
    if (p.currentLapIndex != q.currentLapIndex) return p.currentLapIndex < q.currentLapIndex;
    if (p.checkPointIndex != q.checkPointIndex) return p.checkPointIndex < q.checkPointIndex;
    constexpr float tie = 0.01f; // m
    // Cars within 1 cm of each other would change places with each small movement. The join order
    // settles it, and the lower one is ahead.
    if (std::abs(p.distanceToCheckPoint - q.distanceToCheckPoint) <= tie) return p.playerJoinOrder > q.playerJoinOrder;
    return p.distanceToCheckPoint > q.distanceToCheckPoint;
}

using Racers = std::vector<std::shared_ptr<PlayerPosition>>;
// Compares each pair once, 28 times for 8 racers, and swaps when the later one belongs ahead.
// Don't replace it with std::sort: a comparison with a tolerance, or one that is true for equal
// ranks, is no strict weak ordering, and std::sort has undefined behaviour with it.
static void Sort(Racers& racers, bool (*isBehind)(const PlayerPosition&, const PlayerPosition&)) {
    for (size_t i = 0; i < racers.size(); ++i)
        for (size_t j = i + 1; j < racers.size(); ++j)
            if (isBehind(*racers[i], *racers[j])) std::swap(racers[i], racers[j]);
}

void GameHUD_Multiplayer::CalculatePlayerRanking() {
    Sort(playerPositions, IsBehind);
    for (size_t i = 0; i < playerPositions.size(); ++i) {
        PlayerPosition& racer = *playerPositions[i];
        // Ranks begin at 1, the index at 0. The local rank goes to playerRank for the HUD, the
        // others to the labels given to AddPlayer.
        racer.currentRank = int(i) + 1;
        if (IsLocal(racer)) playerRank = racer.currentRank;
        else racer.ShowRank(racer.currentRank, Socket().maxPlayers);
    }
}

void GameHUD_Multiplayer::InitializeForSpectateScreen() {
    // Does at once what UpdateRace does at intervals, so that the places are up to date even when
    // Frame doesn't rank in the present state.
    CheckAndUpdatePlayersTrackPoint();
    CalculatePlayerRanking();
}

void GameHUD_Multiplayer::GetDistanceFromStart(float distance, int jo) {
    // Decides the places in an elimination race. A join order that is not in the table is ignored.
    if (PlayerPosition* racer = Racer(jo)) racer->distanceFromStart = distance;
}

void GameHUD_Multiplayer::AddToTrackPointsRetrieveList(int jo) {
    auto& queue = trackPointToBeUpdatedPlayerIndices;
    // A join order stands in the queue at most once, however often it is asked for.
    if (std::ranges::find(queue, jo) == queue.end()) queue.push_back(jo);
}

void GameHUD_Multiplayer::CheckAndUpdateTrackPointIndexAfterUpdatePosition(int jo, int trackPointIndex) {
    auto& queue = trackPointToBeUpdatedPlayerIndices;
    PlayerPosition* racer = Racer(jo);
    // Acts just for racers who wait in the queue. For the others this call changes nothing, and
    // Advance follows their cars.
    if (std::ranges::find(queue, jo) == queue.end() || !racer || !racer->playerTransform || checkPoints.size() < 2) return;
    const int count = int(checkPoints.size()), before = racer->checkPointIndex;
    const bool isKnown = trackPointIndex >= 0 && trackPointIndex < count;
    // An index outside the loop, such as -1, means that the nearest information is the car's own
    // position, so the checkpoint is found from that.
    racer->SetCurrentCheckPointIndex(isKnown ? trackPointIndex : GetTrackPointIndex(checkPoints, racer->playerTransform->transform.Position()));
    const int back = racer->checkPointIndex - before;
    // A jump of more than half the loop is read as a crossing of the line. With 20 checkpoints, 19
    // to 1 gives -18 and a lap more, while 1 to 18 gives 17 and a lap less. For a racer not
    // located so far the old index says nothing, so the lap stays.
    if (racer->isTrackPointIndexUpdated && back < -count / 2) ++racer->currentLapIndex; // put over the line
    if (racer->isTrackPointIndexUpdated && back > count / 2 && !racer->raceCompleted) {
        --racer->currentLapIndex; // a wreck had slid over it
        racer->raceCompletionTime = 0;
    }
    // Set after the two checks above, which need the old value.
    racer->isTrackPointIndexUpdated = true;
    std::erase(queue, jo);
    ShowConnected(jo, true);
}

// A car that hurries after its racer, or is put somewhere, passes checkpoints and the line unseen.
void GameHUD_Multiplayer::CorrectProgress(int jo, int trackPointIndex, int lap) {
    PlayerPosition* racer = Racer(jo);
    const int count = int(checkPoints.size());
    // Leaves alone who has no checkpoint yet, since the queue takes care of him, and who has
    // finished. A negative index passes here but changes nothing below, as its `missed` is
    // negative and no lap is taken as known.
    if (!racer || !racer->isTrackPointIndexUpdated || racer->raceCompleted || trackPointIndex >= count) return;
    const bool isWreck = trackPointIndex == 0 && lap == GameManager::instance->totalLap; // over the last line, and not home
    if (isWreck) racer->raceCompletionTime = 0;

    const bool isAtTheLine = trackPointIndex <= 0 || trackPointIndex == count - 1; // where one of the two changes before the other
    const bool isLapKnown = !isAtTheLine && lap > 0 && lap <= GameManager::instance->totalLap;
    // Counts the checkpoints between here and what was told, over whole laps. With 20 checkpoints,
    // a racer at 18 in lap 1 who is told to be at 3 in lap 2 gives 1 * 20 + 3 - 18 = 5.
    const int missedLaps = isLapKnown ? lap - racer->currentLapIndex : 0, missed = missedLaps * count + trackPointIndex - racer->checkPointIndex;
    constexpr int late = 2; // that a car may be behind its racer
    // Up to 2 checkpoints are left to Advance. Without a known lap a gap of half the loop or more
    // is ignored, since it may as well be a small step back over the line. Going back needs a
    // known lap and more than half a loop: from 3 in lap 2 to 5 in lap 1 is -18 of 20.
    const bool isBehind = missed > late && (isLapKnown || missed < count / 2), isAhead = isLapKnown && missed < -count / 2;
    if (!isBehind && !isAhead) return;
    racer->currentLapIndex += missedLaps;
    if (missedLaps != 0) racer->raceCompletionTime = 0; // so that was not the last line
    racer->SetCurrentCheckPointIndex(trackPointIndex);
}

void GameHUD_Multiplayer::CheckAndUpdateTrackPointIndex(int jo) {
    PlayerPosition* racer = Racer(jo);
    // Without a car or a loop the racer stays unlocated.
    if (!racer || !racer->playerTransform || checkPoints.size() < 2) return;
    racer->SetCurrentCheckPointIndex(GetTrackPointIndex(checkPoints, racer->playerTransform->transform.Position()));
    racer->isTrackPointIndexUpdated = true;
    if (!IsLocal(*racer)) return;
    // The local racer's index is kept a second time for the HUD and has to follow here as it does
    // in Advance.
    playersTrackPointIndex = racer->checkPointIndex;
    racer->currentLapIndex = GameManager::instance->currentLap; // a wreck may have slid over the line, which doesn't count
}

// ---- laps and finishes, as the server tells them ----

void GameHUD_Multiplayer::UpdateLapData(int jo, float rc_t, int l_c) {
    // Fields of the LapData other than these three keep their defaults.
    LapData data;
    data.jo = jo;
    data.rc_t = rc_t;
    data.l_c = l_c;
    UpdateLapData(data);
}

void GameHUD_Multiplayer::UpdateLapData(const LapData& data) {
    PlayerPosition* racer = Racer(data.jo);
    // Data for a racer who is not in the table is kept until AddPlayer takes it. A later message
    // replaces an earlier one.
    if (racer) ApplyLapData(*racer, data);
    else playersLapData[data.jo] = data;
}

void GameHUD_Multiplayer::ApplyLapData(PlayerPosition& racer, const LapData& data) {
    // The lap is at least 1, so a told 0 becomes 1. For the local racer the GameManager's lap is
    // the lower limit.
    racer.currentLapIndex = std::max(data.l_c, IsLocal(racer) ? GameManager::instance->currentLap : 1); // the line may have lost the own one
    // No completion time means that he is still racing, so just the lap is taken over.
    if (data.rc_t <= 0) return;
    racer.raceCompleted = racer.isTrackPointIndexUpdated = true;
    racer.raceCompletionTime = data.rc_t;
    // Does nothing while there are no rows. InstantiatePlayerItems then marks the finish later.
    ShowFinished(data.jo);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance)
        players->CheckAndUpdateInWaitingForResultScreenUI_OnOpponentReconnected(IndexOf(data.jo), data.rc_t);
}

void GameHUD_Multiplayer::SetAsPlayerCompletedTheRace(int& rank) {
    PlayerPosition* racer = Racer(Socket().player_JoinOrder);
    // Takes the local time just at the first call. If the finish is known already, the time told
    // with it stays.
    if (racer && !std::exchange(racer->raceCompleted, true)) racer->raceCompletionTime = SecondsRaced();
    // Sorted after the finish is entered, so that the rank handed back already includes it.
    CalculatePlayerRanking();
    rank = racer ? racer->currentRank : -1;
}

// ---- lost and found lines ----

void GameHUD_Multiplayer::ShowConnected(int jo, bool isConnected) {
    if (PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr) row->SetConnectedStatus(isConnected);
    // The waiting screen is addressed by the index in the table, not by the join order as the rows
    // are.
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance)
        players->UpdateWaitinfForResultScreenDisconnectedStatus(IndexOf(jo), isConnected);
}

void GameHUD_Multiplayer::ShowFinished(int jo) {
    if (PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr) row->SetAsRaceCompleted();
}

void GameHUD_Multiplayer::OpponentDisconnected(int jo, const std::string&) {
    PlayerPosition* racer = Racer(jo);
    if (!racer) return;
    if (miniMap) miniMap->Remove(jo); // it has no icons for who came back after his finish
    // A finisher keeps his place. Anyone else has to be located again when he comes back, and
    // until then his car is not followed.
    if (!racer->raceCompleted) racer->isTrackPointIndexUpdated = racer->isAwaited = false;
    // A position that arrives late must not bring him back as connected. OnOpponentReconnected
    // puts him into the queue again.
    std::erase(trackPointToBeUpdatedPlayerIndices, jo);
    ShowConnected(jo, false);
}

void GameHUD_Multiplayer::OnOpponentReconnected(const std::string& id, const std::string& name, int jo, SceneObject* car, WorldText* placeLabel) {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    PlayerPosition* racer = Racer(jo);
    if (racer) {
        // A known racer gets the new car and label but keeps his laps, checkpoint and rank.
        racer->playerTransform = car;
        racer->Assign3DTextRef(placeLabel, racer->currentRank, Socket().maxPlayers);
    } else {
        AddPlayer(id, name, jo, car, placeLabel);
        // AddPlayer appends, so the new racer is the last one. Lap data kept for him may have
        // marked him as finished already, which the check further down picks up.
        racer = playerPositions.back().get();
        racer->currentRank = int(playerPositions.size()); // behind all who were there
        // Before the rows exist this is left to InstantiatePlayerItems, or he would get two.
        if (hasRows && ranking) ranking->AddRow(*racer, IsLocal(*racer));
        if (players) players->AddToWaitingForResultScreenUI(IndexOf(jo));
    }
    if (miniMap && car) miniMap->RegisterMiniMapWorldObject(jo, *car);
    if (racer->raceCompleted) {
        racer->raceCompleted = racer->isTrackPointIndexUpdated = true;
        // A finisher needs no checkpoint any more, so he isn't looked for.
        std::erase(trackPointToBeUpdatedPlayerIndices, jo);
        ShowConnected(jo, true);
        ShowFinished(jo);
        if (players) players->CheckAndUpdateInWaitingForResultScreenUI_OnOpponentReconnected(IndexOf(jo), racer->raceCompletionTime);
    } else {
        // Just the row shows him as connected so far. The waiting screen follows through
        // ShowConnected, when his position has been found.
        if (PlayerRankItem* row = ranking ? ranking->Row(jo) : nullptr) row->SetConnectedStatus(true);
        AddToTrackPointsRetrieveList(jo);
    }
}

void GameHUD_Multiplayer::OnUserReconnectedGetTrackPointIndices() {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    // After the player's own return the cars of the others are out of date, so those still racing
    // are queued and count as disconnected until they are located. The local racer needs no
    // search.
    for (size_t i = 0; i < playerPositions.size(); ++i) {
        PlayerPosition& racer = *playerPositions[i];
        bool isConnected = true;
        if (IsLocal(racer)) {
            racer.isTrackPointIndexUpdated = true;
        } else if (racer.raceCompleted) {
            // Finishers who left were added without a car, so having one tells who is still there.
            isConnected = bool(racer.playerTransform);
        } else {
            AddToTrackPointsRetrieveList(racer.playerJoinOrder);
            // Keeps whether he had a place, and asks for it before the flag below is cleared.
            racer.isAwaited = racer.HasPlace();
            racer.isTrackPointIndexUpdated = isConnected = false;
        }
        if (players) players->UpdateWaitinfForResultScreenDisconnectedStatus(int(i), isConnected);
    }
}

// ---- the end ----

static bool HasDrivenLess(const PlayerPosition& p, const PlayerPosition& q) { return p.distanceFromStart < q.distanceFromStart; }

void GameHUD_Multiplayer::OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<RaceCompletedPlayers>& finishers) {
    for (size_t i = 0; i < playerPositions.size(); ++i) {
        PlayerPosition& racer = *playerPositions[i];
        // Those who haven't finished are ranked by their present order. Finishers get their
        // position in the list instead, so two racers can share a rank until the sorting.
        racer.currentRank = int(i) + 1;
        const auto finish = std::ranges::find(finishers, racer.playerJoinOrder, &RaceCompletedPlayers::jo);
        if (finish == finishers.end()) continue;
        racer.raceCompleted = true;
        racer.raceCompletionTime = finish->c_time;
        racer.currentRank = int(finish - finishers.begin()) + 1;
    }
    // With >= the later of two equal ranks moves ahead. If a racer still on the track stands first
    // and the winner second, both have rank 1, and the swap puts the winner in front.
    Sort(
        playerPositions, IsElimination() ? HasDrivenLess : [](const PlayerPosition& p, const PlayerPosition& q) { return p.currentRank >= q.currentRank; });
    const PlayerPosition* own = Racer(Socket().player_JoinOrder);
    // Taken from currentRank and not from the index after the sorting. It is -1 if the local racer
    // isn't in the table.
    playerRank = own ? own->currentRank : -1;
}

// Finishers come first, by time, then the racers who are located, then the rest, by lap.
// Checkpoints and distances are left out, since the lap data bring none.
static bool IsBehindAfterReturn(const PlayerPosition& p, const PlayerPosition& q) {
    if (p.raceCompleted && q.raceCompleted) return p.raceCompletionTime > q.raceCompletionTime;
    if (p.raceCompleted || q.raceCompleted) return q.raceCompleted;
    if (p.isTrackPointIndexUpdated != q.isTrackPointIndexUpdated) return q.isTrackPointIndexUpdated;
    return p.currentLapIndex < q.currentLapIndex;
}

void GameHUD_Multiplayer::OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<LapData>& laps) {
    for (const auto& racer : playerPositions) {
        const auto data = std::ranges::find(laps, racer->playerJoinOrder, &LapData::jo);
        // A racer without data keeps his lap and time as they are.
        if (data == laps.end()) continue;
        if (data->rc_t > 0) {
            racer->raceCompleted = racer->isTrackPointIndexUpdated = true;
            racer->raceCompletionTime = data->rc_t;
        } else {
            racer->currentLapIndex = std::max(data->l_c, 1);
        }
    }
    Sort(playerPositions, IsElimination() ? HasDrivenLess : IsBehindAfterReturn);
    // The sorting moves the racers but not their ranks, so these are numbered anew from 1.
    for (size_t i = 0; i < playerPositions.size(); ++i) playerPositions[i]->currentRank = int(i) + 1;
}

void GameHUD_Multiplayer::TransferDataToPreResultScreenAndShow(Vector2 minimapAnchor) {
    // The table may be older than the latest distances, so it is sorted once more before the
    // waiting screen gets it.
    if (IsElimination()) CalculatePlayerRanking();
    constexpr int finished = 1;
    const SpriteAsset track = miniMap && miniMap->raceTrack ? miniMap->raceTrack->GetSprite() : nullptr;
    // The receiver reads the values by their order, so both sides have to change together. Without
    // a map the picture is null and the size zero. The message goes out before the screen is
    // shown.
    ScreensManager::instance->SendMessageToScreen(ScreenName::WaitingForResult,
                                                  {finished, Ref(this), track, miniMap ? miniMap->TerrainSize() : Vector2{}, minimapAnchor});
    ScreensManager::instance->ShowScreen(ScreenName::WaitingForResult);
}

// ---- the map ----

void GameHUD_Multiplayer::CheckAndRegisterPoliceCarMiniMapIcons() {
    if (miniMap) miniMap->RegisterPoliceCars();
}

void GameHUD_Multiplayer::UpdateMiniMapIcons() {
    if (!miniMap) return;
    // Finishers turn red. The colour is set at each update, so an icon registered again after a
    // reconnection gets it too.
    for (const auto& racer : playerPositions)
        if (racer->raceCompleted) miniMap->SetColor(racer->playerJoinOrder, {1, 0, 0, 1});
    miniMap->UpdateMiniMapIcons();
}

} // namespace zento
