/*
 * Lets a player who has finished or been eliminated watch the rest of a multiplayer race, with a
 * table of racers, a map and a camera on one of the others. OnReceiveMessage brings the HUD and
 * the map, and CheckAndInitialize builds the rows after two signals. From then on UpdateMethod
 * refreshes the racers, corrects their ranks and slides the rows. Rows share the PlayerPosition
 * objects with the HUD, so rank changes made here are seen there too. Elimination races take the
 * same path with other rules for rank, status, clock and whom to watch.
 */
#include "game/race/WaitingForResultScreen.h"

#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/combat/PowerupManager.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControlBase.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<WaitingForResultScreen> waitingForResultScreen("WaitingForResultScreen");

namespace {

constexpr float HeightOfPlayerUI = 52;     // units
// 52 units in the 0.3 s between rest and end in DoTransistion: 52 / 0.3 = 173.33. These values
// have to change together.
constexpr float sortingSpeed = 173.33333f; // units a second: a row in the time of a transition
constexpr Colour calm{0.698f, 0.698f, 0.698f, 1}, ink{0.0745f, 0.0745f, 0.0745f, 1}, red{1, 0, 0, 1}, green{0, 1, 0, 1};

// This screen needs the socket manager, so there is no null test here. Players() can return null,
// and its users test it.
MySocketManager& Socket() { return *MySocketManager::instance; }
MultiplayerPlayersController* Players() { return MultiplayerPlayersController::instance; }
bool IsElimination() { return GameManager::_gameMode == GameMode::ELIMINATION; }
bool IsEliminationDecided() { return Socket().raceCompletedPlayersCount >= Socket().activePlayers; } // who isn't out by then has left

} // namespace

void WaitingForResultScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("_msgText", _msgText)("_modeText", _modeText)("trackNameText", trackNameText)("dayTimeText", dayTimeText);
    fields("_raceTimerText", _raceTimerText)("_spectatingText", _spectatingText)("finishTimeText", finishTimeText);
    fields("_eventBadgeIcon_Obj", _eventBadgeIcon_Obj)("_raceCompletedBGObj", _raceCompletedBGObj)("quitRaceButton", quitRaceButton);
    fields("playerEntityTransform", playerEntityTransform)("highLightTransform", highLightTransform);
    fields("raceTrack", raceTrack)("finishLineRect", finishLineRect)("miniMapIconPrefab", miniMapIconPrefab);
    fields.Operation("OnClick_QuitButton", &WaitingForResultScreen::OnClick_QuitButton, this);
}

// ---- before the places are known ----

void WaitingForResultScreen::OnReceiveMessage(const Parameters& message) {
    constexpr int timedOut = 0;
    // After a timeout only the message changes. This call does not set hud, and UpdateMethod does
    // nothing without it.
    if (ParameterAt<int>(message, 0) == timedOut) return SetText(_msgText, "Time Out!\n<size=60>Calculating Scores.</size>");
    hud = ParameterAt<Ref<GameHUD_Multiplayer>>(message, 1);
    terrainDimensions = ParameterAt<Vector2>(message, 3);
    SetActive(_eventBadgeIcon_Obj, GameManager::_gameMode == GameMode::TOURNAMENTS);
    if (raceTrack) {
        constexpr float desertScale = 0.7f;
        if (const auto track = ParameterAt<SpriteAsset>(message, 2)) {
            // The native size comes from the sprite, so the sprite goes first. MapPosition later
            // reads the size of this rect.
            raceTrack->SetSprite(track);
            raceTrack->SetNativeSize();
        }
        if (GameManager::instance->map_name == "DESERT") raceTrack->transform.SetLocalScale({desertScale, desertScale, 1});
        raceTrack->GetUiRect().SetAnchoredPosition(ParameterAt<Vector2>(message, 4));
    }
    SetText(_raceTimerText, "00:00");
    constexpr float delay = 8, eliminationDelay = 3; // s, for the finish to be seen
    // UpdateMethod counts this down; its end is one of the signals that CheckAndInitialize waits
    // for.
    initilaizeDelayTime = IsElimination() ? eliminationDelay : delay;
    if (!IsElimination()) return SetText(_msgText, "YOU'VE COMPLETED THE RACE!");
    if (_raceTimerText) _raceTimerText->SetColour(calm);
    SetText(_msgText, Socket().hasWonElimination ? "YOU WON THE RACE!" : "YOU HAVE BEEN ELIMINATED!");
}

void WaitingForResultScreen::OnReceiveRaceCompletedEventAcknowledment(const std::vector<RaceCompletedPlayers>& finishers) {
    // The results go into the table before the signal is counted, since CheckAndInitialize may
    // build the rows at once. The table is found by name, because hud may not be set yet.
    if (auto* table = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) table->OnRaceCompleteAcknowledgementReceivedSorting(finishers);
    CheckAndInitialize();
}

void WaitingForResultScreen::OnReceiveRaceCompletedEventAcknowledment(const std::vector<LapData>& laps) {
    if (auto* table = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) table->OnRaceCompleteAcknowledgementReceivedSorting(laps);
    CheckAndInitialize();
    // Shortens the wait: UpdateMethod gives its signal about 0.1 s later, unless the rows are
    // there already.
    initilaizeDelayTime = 0.1f;
}

void WaitingForResultScreen::CheckAndInitialize() {
    constexpr int both = 2;
    // The signals are an answer with the results and the end of the delay, in either order; calls
    // are counted, not told apart. One that arrives without hud still counts, so a later call with
    // hud can go on.
    if (++initializedStatus < both || isInitialized || !hud) return;
    // Set before the rows are built, so that a call from within cannot start this a second time.
    isInitialized = true;
    hud->InitializeForSpectateScreen();
    Initialize();
}

// ---- the rows ----

void WaitingForResultScreen::Initialize() {
    // MapPosition measures from the terrain, so it must be found before the finish line and the
    // icons are placed.
    terrain = World::FindByTag("Terrain");
    SetActive(quitRaceButton, Socket().canShowQuitRaceButton);
    PlaceFinishLine();
    ShowTexts();
    // This row is only the pattern for the copies; AddDataUI switches each copy on.
    if (playerEntityTransform) playerEntityTransform->object.SetActive(false);
    for (const auto& racer : hud->playerPositions) AddDataUI(racer);
    ChooseSpectatedPlayer();
    SetActive(_raceCompletedBGObj, true);
    TakeOverRaceTimer();
}

void WaitingForResultScreen::ShowTexts() {
    const GameManager& game = *GameManager::instance;
    // Without an underscore find returns npos, and adding 1 wraps to 0, which means no day time.
    // For CITY_NOON the result is 5; the second find then returns npos, and substr takes the rest,
    // NOON. CITY_NOON_2 would give 9 - 5 = 4 characters, again NOON.
    const size_t dayTime = game.base_map.find('_') + 1; // CITY_NOON
    SetText(_modeText, Socket().raceTitle());
    SetText(trackNameText, Socket().mapName);
    SetText(dayTimeText, dayTime ? "DAY TIME : " + game.base_map.substr(dayTime, game.base_map.find('_', dayTime) - dayTime) : "");
    if (IsElimination()) SetText(finishTimeText, "STATUS");
}

static Vector2 MapPosition(const Picture& map, const SceneObject* terrain, Vector2 metres, Vector3 place) {
    // Scales metres on the terrain to units on the map and moves the origin from the corner to the
    // middle. With a terrain 1000 m wide and a map of 400 units, a car at 250 m gets 250 * 400 /
    // 1000 - 200 = -100. Neither part of metres may be 0.
    const Vector3 offset = place - (terrain ? terrain->transform.Position() : Vector3{});
    const Vector2 size = map.GetUiRect().Size();
    return {offset.x * size.x / metres.x - size.x / 2, offset.z * size.y / metres.y - size.y / 2};
}

void WaitingForResultScreen::PlaceFinishLine() {
    if (!finishLineRect || !raceTrack) return;
    const FinishLine* line = Players() ? Players()->finishLineScript.Get() : nullptr;
    finishLineRect->object.SetActive(line && !IsElimination());
    if (!line) return;
    finishLineRect->SetAnchoredPosition(MapPosition(*raceTrack, terrain, terrainDimensions, line->transform.Position()));
    // The heading around the vertical axis becomes a turn in the plane of the map, with the
    // opposite sign.
    finishLineRect->transform.SetLocalEuler({0, 0, -line->transform.LocalEuler().y});
}

bool WaitingForResultScreen::IsLocal(const PlayersDataUI& row) const { return row.racer->playerJoinOrder == Socket().player_JoinOrder; }

void WaitingForResultScreen::AddDataUI(const std::shared_ptr<PlayerPosition>& racer) {
    // If one of these parts is missing, no row is made and playersDataUI stays empty; RowAt checks
    // for that.
    if (!playerEntityTransform || !miniMapIconPrefab || !raceTrack) return;
    SceneObject& object = World::Copy(playerEntityTransform->object, playerEntityTransform->object.Parent());
    object.SetActive(true);
    const int index = int(playersDataUI.size());
    // The children of the row are taken by position, so the template must keep this order, with
    // the eye as the first child of the name.
    enum { rank, name, time, disconnected };
    PlayersDataUI& row = playersDataUI.emplace_back();
    row.racer = racer;
    row.bgRect = UiRect::On(object);
    row.rankText = object.Child(rank)->Get<Label>();
    row.playerNameText = object.Child(name)->Get<Label>();
    row.finishTimeText = object.Child(time)->Get<Label>();
    row.disconnectedImage = object.Child(disconnected);
    row.spectatingEyeImage = object.Child(name)->Child(0);
    SetActive(row.spectatingEyeImage, false);
    // The button keeps the index and not a pointer, because a later emplace_back can move the rows
    // in memory. Rows are only added at the end, so the index stays right.
    if (Button* button = object.Get<Button>()) button->clicked.Add(this, [this, index] { OnClickSpectateButton(index); });

    row.miniMapIcon = World::Copy(miniMapIconPrefab->object, &raceTrack->object).Get<Picture>();
    row.miniMapIcon->object.SetActive(true);
    // Undoes the scale of the map: at 0.7 the icon gets 1 / 0.7 = 1.43 and keeps its own size.
    row.miniMapIcon->transform.SetLocalScale(1 / raceTrack->transform.LocalScale().x);
    row.miniMapRankText = row.miniMapIcon->object.Child(0)->Get<Label>();
    PlaceIcon(row);

    SetText(row.playerNameText, LiteralText(racer->playerName));
    if (IsLocal(row)) {
        if (Picture* ground = object.Get<Picture>()) ground->SetAlpha(0); // the highlight lies behind it
        row.miniMapIcon->SetColour(Colour::White());
        for (const auto& text : {row.rankText, row.playerNameText, row.finishTimeText, row.miniMapRankText}) text->SetColour(ink);
    }
    // The first position follows the order of the list: index 2 starts at -104. DoTransistion
    // later moves the row to the position for its rank.
    MoveRow(row, -HeightOfPlayerUI * float(index));
    ShowRank(row);
    ShowStatus(row);
    SetActive(row.disconnectedImage, !racer->playerTransform);
}

void WaitingForResultScreen::ShowRank(PlayersDataUI& row) {
    const std::string rank = std::to_string(row.racer->currentRank);
    SetText(row.rankText, rank);
    SetText(row.miniMapRankText, rank);
}

void WaitingForResultScreen::ShowStatus(PlayersDataUI& row) {
    const PlayerPosition& racer = *row.racer;
    const char* notHome = GameManager::_gameStatus == GameStatus::Result ? "-" : "RACING...";
    if (!IsElimination()) return SetText(row.finishTimeText, racer.raceCompleted ? FinishTimeText(racer.raceCompletionTime) : notHome);
    // In an elimination raceCompleted covers both those who are out and the winner; rank 1 tells
    // them apart. Who has not completed when the race is decided is shown as eliminated too.
    if (!racer.raceCompleted && !IsEliminationDecided()) return SetText(row.finishTimeText, "RACING");
    const bool hasWon = racer.raceCompleted && racer.currentRank == 1;
    SetText(row.finishTimeText, hasWon ? "WINNER" : "ELIMINATED");
    row.miniMapIcon->SetColour(hasWon ? green : red);
}

void WaitingForResultScreen::PlaceIcon(PlayersDataUI& row) {
    // Far above the map, for a racer who has no car.
    constexpr Vector2 outside{0, 3000};
    const SceneObject* car = row.racer->playerTransform;
    row.miniMapIcon->GetUiRect().SetAnchoredPosition(car ? MapPosition(*raceTrack, terrain, terrainDimensions, car->transform.Position()) : outside);
}

// index counts in the HUD's list, which need not match the order of the rows, so the row is found
// by its racer, and added if there is none yet. The result is null before initialization or for an
// index out of range. The pointer is good only until the next row is added.
WaitingForResultScreen::PlayersDataUI* WaitingForResultScreen::RowAt(int index) {
    if (!isInitialized || !hud || index < 0 || index >= int(hud->playerPositions.size())) return nullptr;
    const auto& racer = hud->playerPositions[size_t(index)];
    auto row = std::ranges::find(playersDataUI, racer, &PlayersDataUI::racer);
    if (row != playersDataUI.end()) return &*row;
    AddDataUI(racer);
    return playersDataUI.empty() ? nullptr : &playersDataUI.back();
}

// Called only for the row that RowAt may add. Before initialization nothing is lost, as Initialize
// adds all racers of the list.
void WaitingForResultScreen::AddtoList(int index) { RowAt(index); }

// The time that is passed in is ignored; ShowStatus reads it from the racer.
void WaitingForResultScreen::UpdatePlayerFinishTimeText(int index, float) {
    PlayersDataUI* row = RowAt(index);
    if (!row) return;
    ShowStatus(*row);
    const PlayerPosition& racer = *row->racer;
    // A racer who has completed the race counts as connected while the car exists, one who still
    // races while isTrackPointIndexUpdated holds.
    SetActive(row->disconnectedImage, !(racer.raceCompleted ? bool(racer.playerTransform) : racer.isTrackPointIndexUpdated));
}

void WaitingForResultScreen::SetConnectionStatus(int index, bool status) {
    if (PlayersDataUI* row = RowAt(index)) SetActive(row->disconnectedImage, !status);
}

void WaitingForResultScreen::UpdatePlayersDisconnectionStatus(bool status) {
    for (PlayersDataUI& row : playersDataUI)
        if (IsLocal(row)) SetActive(row.disconnectedImage, !status);
}

// ---- every frame ----

void WaitingForResultScreen::UpdateMethod() {
    if (!hud) return; // the time ran out: there is nothing to show
    if (isInitialized) {
        UpdateRacers();
        GetRankValues();
        DoTransistion();
        if (_raceTimerText) PulseClock(_raceTimerText->transform, isTimerEndingBlink);
        return;
    }
    hud->CheckAndUpdatePlayersTrackPoint();
    // At or below 0 the countdown has already given its signal and must not give it again.
    if (initilaizeDelayTime <= 0) return;
    initilaizeDelayTime -= Time::Delta();
    if (initilaizeDelayTime <= 0) CheckAndInitialize();
}

void WaitingForResultScreen::UpdateRacers() {
    // Read before and after the update, so the lap object changes only when the watched racer
    // enters another lap. With nobody watched, both values are 0.
    const auto lapOfSpectated = [this] { return specListIndex < 0 ? 0 : playersDataUI[size_t(specListIndex)].racer->currentLapIndex; };
    const int lap = lapOfSpectated();
    hud->CheckAndUpdatePlayersTrackPoint();
    if (lapOfSpectated() != lap && Players() && Players()->finishLineScript) Players()->finishLineScript->ShowLapObject(lapOfSpectated());

    for (size_t i = 0; i < playersDataUI.size(); ++i) {
        PlayersDataUI& row = playersDataUI[i];
        // An icon whose car has gone keeps its last place on the map.
        if (row.racer->playerTransform) PlaceIcon(row);
        ShowStatus(row);
        if (int(i) == specListIndex && (row.racer->raceCompleted || !row.racer->playerTransform)) StopSpectating();
    }
    if (specListIndex >= 0) return;
    spectateAssignDelay += Time::Delta();
    // If nobody can be watched, the delay stays above the pause and the choice is tried again in
    // each frame.
    if (spectateAssignDelay > pauseAfterSpectated) ChooseSpectatedPlayer();
}

// Who is out earlier stands behind; who still races is ahead of them, until there is a winner.
static bool IsBehindInElimination(const PlayerPosition& p, const PlayerPosition& q) {
    // Completion times of 60 and 90 put the one with 60 behind. On equal times p is behind;
    // GetRankValues passes each pair in the same order, so a tie does not make the ranks flip back
    // and forth.
    if (p.raceCompleted && q.raceCompleted) return p.raceCompletionTime <= q.raceCompletionTime;
    if (p.raceCompleted || q.raceCompleted) return p.raceCompleted != IsEliminationDecided();
    return p.distanceFromStart < q.distanceFromStart;
}

void WaitingForResultScreen::GetRankValues() {
    const auto isBehind = IsElimination() ? IsBehindInElimination : GameHUD_Multiplayer::IsBehind;
    for (size_t i = 0; i < playersDataUI.size(); ++i) {
        for (size_t j = i + 1; j < playersDataUI.size(); ++j) {
            PlayersDataUI &one = playersDataUI[i], &other = playersDataUI[j];
            if (!one.racer->isTrackPointIndexUpdated && !other.racer->isTrackPointIndexUpdated && !IsElimination()) continue;
            const bool isOneBehind = isBehind(*one.racer, *other.racer);
            PlayerPosition &ahead = isOneBehind ? *other.racer : *one.racer, &behind = isOneBehind ? *one.racer : *other.racer;
            // Ranks are only swapped, so no number is lost or given twice here. If a racer with
            // rank 1 is behind one with rank 2, they trade; if the ranks already fit, nothing
            // happens.
            if (behind.currentRank >= ahead.currentRank) continue;
            std::swap(behind.currentRank, ahead.currentRank);
            for (PlayersDataUI* row : {&one, &other}) {
                ShowRank(*row);
                // Rank 1 lies at 0 and rank 3 at -104, so a positive direction moves the row up.
                // The labels change now, the rows only during a transition.
                const float target = (1 - float(row->racer->currentRank)) * HeightOfPlayerUI, now = row->bgRect->transform.LocalPosition().y;
                row->sortDirection = now < target ? 1.0f : now > target ? -1.0f : 0.0f;
            }
        }
    }
}

void WaitingForResultScreen::MoveRow(PlayersDataUI& row, float y) {
    const Transform& place = playerEntityTransform->transform;
    row.bgRect->transform.SetLocalPosition({place.LocalPosition().x, y, 0});
    // The highlight is an object of its own, so it has to be moved along with the local player's
    // row.
    if (IsLocal(row) && highLightTransform) highLightTransform->transform.SetLocalPosition({place.LocalPosition().x, y, 0});
}

void WaitingForResultScreen::DoTransistion() {
    // Rows rest for 2 s and then slide for 0.3 s, which covers one row of 52 units. A row that has
    // to go further gets only part of the way and is set to its exact place at the end. That last
    // step also removes the error left by uneven frame times.
    constexpr float rest = 2, end = 2.3f; // s
    sortInterval += Time::Delta();
    if (sortInterval < rest) return;
    const bool isAtEnd = sortInterval >= end;
    for (PlayersDataUI& row : playersDataUI) {
        const float target = (1 - float(row.racer->currentRank)) * HeightOfPlayerUI;
        if (isAtEnd) {
            row.sortDirection = 0;
            MoveRow(row, target);
        } else if (row.sortDirection != 0) {
            MoveRow(row, row.bgRect->transform.LocalPosition().y + sortingSpeed * Time::Delta() * row.sortDirection);
        }
    }
    if (isAtEnd) sortInterval = 0;
}

// ---- watching the others ----

bool WaitingForResultScreen::CanBeSpectated(const PlayersDataUI& row) const {
    // AssignSpectatePlayer dereferences playerTransform, so both of its callers apply this test
    // first.
    return !row.racer->raceCompleted && row.racer->playerTransform && (row.racer->isTrackPointIndexUpdated || IsElimination());
}

// The first one on the road; in an elimination the last, who is in danger.
void WaitingForResultScreen::ChooseSpectatedPlayer() {
    // If ranks 2, 3 and 4 can be watched, 2 is chosen, or 4 in an elimination. If nobody
    // qualifies, nothing changes.
    int chosen = -1;
    for (int i = 0; i < int(playersDataUI.size()); ++i) {
        const PlayersDataUI& row = playersDataUI[size_t(i)];
        if (!CanBeSpectated(row)) continue;
        const int rank = row.racer->currentRank;
        const int best = chosen < 0 ? rank : playersDataUI[size_t(chosen)].racer->currentRank;
        if (chosen < 0 || (IsElimination() ? rank > best : rank < best)) chosen = i;
    }
    if (chosen >= 0) AssignSpectatePlayer(chosen);
}

void WaitingForResultScreen::OnClickSpectateButton(int row) {
    if (row != specListIndex && CanBeSpectated(playersDataUI[size_t(row)])) AssignSpectatePlayer(row);
}

void WaitingForResultScreen::StopSpectating() {
    if (specListIndex >= 0) SetActive(playersDataUI[size_t(specListIndex)].spectatingEyeImage, false);
    // spectatingPlayersJoinOrder is left alone, so OnOpponentDisconnected still recognizes the
    // racer who was watched last.
    specListIndex = -1;
    spectateAssignDelay = 0;
}

void WaitingForResultScreen::AssignSpectatePlayer(int index) {
    // Hides the eye of the previous row while specListIndex still names it.
    StopSpectating();
    specListIndex = index;
    const PlayersDataUI& row = playersDataUI[size_t(index)];
    const PlayerPosition& racer = *row.racer;
    const int jo = racer.playerJoinOrder;
    SetActive(row.spectatingEyeImage, true);
    SetText(_spectatingText, "Spectating: " + LiteralText(racer.playerName));
    if (_spectatingText) _spectatingText->object.Parent()->SetActive(true);
    if (MultiplayerPlayersController* players = Players()) {
        players->spectatingPlayersJoinOrder = jo;
        players->spectatingPlayerCarControl = players->thisCarControl(jo);
        players->DisableNameOnCar(jo);
        if (players->finishLineScript) players->finishLineScript->ShowLapObject(racer.currentLapIndex);
    }
    racer.CheckAndUpdateEmojiCheckPoint();
    if (PowerupManager* powerups = PowerupManager::instance) powerups->OnStartSpectatingOpponent(jo);

    if (CameraControls* camera = CameraControls::instance) camera->FollowOpponent(*racer.playerTransform);
}

void WaitingForResultScreen::OnOpponentDisconnected(int jo) {
    const CameraControls* camera = CameraControls::instance;
    if (!Players() || Players()->spectatingPlayersJoinOrder != jo || !camera || !camera->carTarget) return; // also of one who is home
    camera->carTarget->SetActive(false);
    camera->carTarget->SetParent(nullptr); // the car is about to go
}

// ---- the clock ----

void WaitingForResultScreen::TakeOverRaceTimer() {
    // Leaves the running timer in place and only redirects its ticks and its end.
    if (EventTimer::instance)
        EventTimer::instance->UpdateEvents(
            TimerKey(TimerEventType::MultiplayerRaceCompletionTimer), [this](int secondsLeft) { OnRaceTimer(secondsLeft); },
            [] { Socket().StartWaitingForResultTimer(); }, this);
}

void WaitingForResultScreen::UpdateRaceTimer() {
    const std::string key = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    // A new race time needs a new timer, so the old event is removed before the same key is
    // registered again.
    EventTimer::instance->RemoveEvent(key);
    EventTimer::instance->RegisterForTimer(
        key, Socket().raceTime, [this](int secondsLeft) { OnRaceTimer(secondsLeft); }, [] { Socket().StartWaitingForResultTimer(); }, this);
}

void WaitingForResultScreen::OnRaceTimer(int secondsLeft) {
    if (!_raceTimerText) return;
    // The race clock is turned into the time until the next elimination: 95 s left with a
    // nextEliminationTime of 80 gives 15.
    if (IsElimination()) return ShowEliminationTime(secondsLeft - Socket().nextEliminationTime);
    _raceTimerText->SetText(ClockText(secondsLeft));
    constexpr int last = 30;
    // isTimerEndingBlink lets the colour change only once, at the first tick with 30 s or less;
    // UpdateMethod hands the same value to PulseClock.
    if (secondsLeft > last || isTimerEndingBlink != 0) return;
    isTimerEndingBlink = 1;
    _raceTimerText->SetColour(urgent);
}

void WaitingForResultScreen::ShowEliminationTime(int secondsLeft) {
    constexpr int warning = 10;
    // With 4 active players the countdown ends once 3 have completed, as only one is left. The
    // clock then shows 0.
    const bool isRunning = secondsLeft >= 0 && Socket().raceCompletedPlayersCount < Socket().activePlayers - 1;
    const bool isUrgent = isRunning && secondsLeft <= warning;
    _raceTimerText->SetText(ClockText(isRunning ? secondsLeft : 0));
    _raceTimerText->SetColour(isUrgent ? urgent : calm);
    AudioManager* audio = AudioManager::Instance();
    // The sound starts on the first urgent tick only, since isEliminationNear holds the state of
    // the tick before; later urgent ticks let it play on.
    if (!isUrgent) timerElimination.Stop();
    else if (!isEliminationNear && audio) timerElimination.Play(audio->ambientGrp, SoundType::EliminationTimerEnd);
    isEliminationNear = isUrgent;
}

// ---- the way out ----

void WaitingForResultScreen::OnClick_QuitButton() {
    // Only sends the request and logs it; nothing here closes the screen.
    Socket().EmitQuitRaceEvent();
    GameManager::instance->FirebaseLogEvent("zen_gameplay", "spectate", "quit_race");
}

void WaitingForResultScreen::Hide(Action OnAnimComplete) {
    // Who leaves during the last 10 s would otherwise take the warning sound and the urgent colour
    // along.
    timerElimination.Stop();
    if (_raceTimerText) _raceTimerText->SetColour(calm);
    Screen_Base::Hide(std::move(OnAnimComplete));
}

} // namespace zento
