/*
 * Builds a live ranking, a map with icons and a camera choice from racer records that it shares
 * with the HUD through shared pointers. OnReceiveMessage stores the HUD and the map data and
 * starts a delay. The end of the delay and the server's answer both lead to CheckAndInitialize,
 * which creates the rows once both have come. From then on, UpdateMethod refreshes the racers,
 * corrects their ranks and slides the rows, in this order. specListIndex ties the rows to the
 * camera code, so rows are only appended and keep their index. The clock is driven by callbacks of
 * EventTimer.
 */
#include "game/race/result/WaitingForResultScreen.h"

#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/FinishLine.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/vehicle/CarControlBase.h"
#include "game/vehicle/camera/CameraControls.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<WaitingForResultScreen> waitingForResultScreen("WaitingForResultScreen");

namespace {

constexpr float HeightOfPlayerUI = 52;     // height of a row in UI units
// Belongs together with HeightOfPlayerUI and the slideTime in DoTransistion: 52 / 0.3 = 173.33. If
// one of them changes, the others have to follow, or a row jumps at the end of its slide.
constexpr float sortingSpeed = 173.33333f; // UI units per second; a row slides by its own height in 0.3 s

constexpr Colour grey{0.698f, 0.698f, 0.698f, 1};
constexpr Colour nearlyBlack{0.0745f, 0.0745f, 0.0745f, 1};
constexpr Colour red{1, 0, 0, 1};
constexpr Colour green{0, 1, 0, 1};

// The reference requires that the socket manager exists. Players() can return null instead, so its
// callers test the result.
MySocketManager& Socket() { return *MySocketManager::instance; }
MultiplayerPlayersController* Players() { return MultiplayerPlayersController::instance; }
bool IsElimination() { return GameManager::_gameMode == GameMode::ELIMINATION; }

// Returns true if the elimination race is over. A racer who hasn't completed the race by then has left it.
bool IsEliminationDecided() { return Socket().raceCompletedPlayersCount >= Socket().activePlayers; }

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

// ---- set-up ----

void WaitingForResultScreen::OnReceiveMessage(const Parameters& message) {
    // The first parameter decides how the rest is read. With 0, only the text changes and hud
    // isn't set here, and as long as hud is null, UpdateMethod returns at once.
    constexpr int timedOut = 0;
    if (ParameterAt<int>(message, 0) == timedOut) {
        SetText(_msgText, "Time Out!\n<size=60>Calculating Scores.</size>");
        return;
    }
    hud = ParameterAt<Ref<GameHUD_Multiplayer>>(message, 1);
    const auto trackPicture = ParameterAt<SpriteAsset>(message, 2);
    terrainDimensions = ParameterAt<Vector2>(message, 3);
    const auto mapPosition = ParameterAt<Vector2>(message, 4);

    SetActive(_eventBadgeIcon_Obj, GameManager::_gameMode == GameMode::TOURNAMENTS);
    if (raceTrack) {
        constexpr float desertScale = 0.7f;
        // Without a sprite in the message, the picture and its size stay as they are.
        // MapPositionOf reads the size on each call, so it follows this change.
        if (trackPicture) {
            raceTrack->SetSprite(trackPicture);
            raceTrack->SetNativeSize();
        }
        // The scale also applies to the icons, which are children of the map. AddMapIcon
        // compensates for it with 1 / 0.7, about 1.43.
        if (GameManager::instance->map_name == "DESERT") raceTrack->transform.SetLocalScale({desertScale, desertScale, 1});
        raceTrack->GetUiRect().SetAnchoredPosition(mapPosition);
    }
    ShowHeadline();
    SetText(_raceTimerText, "00:00");
    if (_raceTimerText && IsElimination()) _raceTimerText->SetColour(grey);

    // The finish of the race stays visible for this time before the ranking appears.
    constexpr float finishTime = 8;      // seconds
    constexpr float eliminationTime = 3; // seconds
    // UpdateMethod counts this down. Reaching 0 meets one of the two conditions in
    // CheckAndInitialize.
    initilaizeDelayTime = IsElimination() ? eliminationTime : finishTime;
}

// The text is chosen once, when the message arrives. In an elimination race, hasWonElimination
// must therefore be set before that.
void WaitingForResultScreen::ShowHeadline() {
    if (!IsElimination()) SetText(_msgText, "YOU'VE COMPLETED THE RACE!");
    else if (Socket().hasWonElimination) SetText(_msgText, "YOU WON THE RACE!");
    else SetText(_msgText, "YOU HAVE BEEN ELIMINATED!");
}

// The HUD gets the finishers first, because CheckAndInitialize may build the rows within this
// call, and they are made from the HUD's playerPositions.
void WaitingForResultScreen::OnReceiveRaceCompletedEventAcknowledment(const std::vector<RaceCompletedPlayers>& finishers) {
    auto* raceHud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer);
    if (raceHud) raceHud->OnRaceCompleteAcknowledgementReceivedSorting(finishers);
    CheckAndInitialize();
}

void WaitingForResultScreen::OnReceiveRaceCompletedEventAcknowledment(const std::vector<LapData>& laps) {
    auto* raceHud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer);
    if (raceHud) raceHud->OnRaceCompleteAcknowledgementReceivedSorting(laps);
    CheckAndInitialize();
    // Replaces the 3 or 8 seconds from OnReceiveMessage. That function has to run earlier, or it
    // would overwrite the short delay.
    initilaizeDelayTime = 0.1f; // the player has seen the finish before
}

// Called when one of the two conditions for the set-up is met. The second call sets up the screen.
void WaitingForResultScreen::CheckAndInitialize() {
    // The conditions may be met in either order. If the server answers after 5 of the 8 seconds,
    // the counter becomes 1, and the end of the delay makes it 2. Further calls are stopped by
    // isInitialized, which prevents duplicate rows. Without a HUD the counter still rises, so a
    // later call can do the set-up.
    constexpr int requiredConditions = 2;
    ++initializedStatus;
    if (initializedStatus < requiredConditions || isInitialized || !hud) return;
    // FindOrAddRow returns null until this is set, so earlier updates of single rows have no
    // effect. Nothing is lost for ranks and times, because AddDataUI reads them from the shared
    // records.
    isInitialized = true;
    hud->InitializeForSpectateScreen();
    Initialize();
}

// The terrain comes first, because the finish line and the icons are placed relative to it. The
// template row is hidden, and AddDataUI switches on each copy. A racer to watch can be chosen only
// when the rows exist.
void WaitingForResultScreen::Initialize() {
    terrain = World::FindByTag("Terrain");
    SetActive(quitRaceButton, Socket().canShowQuitRaceButton);
    PlaceFinishLine();
    ShowRaceDetails();
    if (playerEntityTransform) playerEntityTransform->object.SetActive(false);
    for (const auto& racer : hud->playerPositions) AddDataUI(racer);
    ChooseSpectatedPlayer();
    SetActive(_raceCompletedBGObj, true);
    TakeOverRaceTimer();
}

// Returns the second part of a map's name, for example "NOON" for "CITY_NOON".
static std::string DayTimeOf(const std::string& map) {
    const size_t separator = map.find('_');
    if (separator == std::string::npos) return {};
    const size_t start = separator + 1;
    // The second argument is a length. In "CITY_NOON_RAIN", start is 5 and the next separator is
    // at 9, which gives 4 characters, "NOON". Without another separator, find returns npos; the
    // length is then huge, and substr stops at the end of the text.
    return map.substr(start, map.find('_', start) - start);
}

void WaitingForResultScreen::ShowRaceDetails() {
    const std::string dayTime = DayTimeOf(GameManager::instance->base_map);
    SetText(_modeText, Socket().raceTitle());
    SetText(trackNameText, Socket().mapName);
    SetText(dayTimeText, dayTime.empty() ? "" : "DAY TIME : " + dayTime);
    // In an elimination race, ShowStatus fills this column with words instead of times.
    if (IsElimination()) SetText(finishTimeText, "STATUS");
}

// ---- map ----

Vector2 WaitingForResultScreen::MapPositionOf(Vector3 worldPosition) const {
    // Scales the offset from the terrain to the size of the map, then subtracts half the map so
    // that 0 is its middle. World z becomes map y. With a map 400 wide and a terrain 1000 wide, an
    // x offset of 750 gives 300 - 200 = 100. Both terrain dimensions are divisors and must not be
    // 0. Without a terrain, offsets count from the world's origin. Callers make sure that
    // raceTrack exists.
    const Vector3 terrainPosition = terrain ? terrain->transform.Position() : Vector3{};
    const Vector3 offset = worldPosition - terrainPosition;
    const Vector2 mapSize = raceTrack->GetUiRect().Size();
    return {offset.x * mapSize.x / terrainDimensions.x - mapSize.x / 2, offset.z * mapSize.y / terrainDimensions.y - mapSize.y / 2};
}

void WaitingForResultScreen::PlaceFinishLine() {
    if (!finishLineRect || !raceTrack) return;
    const FinishLine* finishLine = Players() ? Players()->finishLineScript.Get() : nullptr;
    // An elimination race hides the marker, even though it is still placed below.
    finishLineRect->object.SetActive(finishLine && !IsElimination());
    if (!finishLine) return;
    finishLineRect->SetAnchoredPosition(MapPositionOf(finishLine->transform.Position()));
    // The heading about the world's vertical axis becomes a rotation in the plane of the map with
    // the opposite sign, so 90 turns into -90.
    finishLineRect->transform.SetLocalEuler({0, 0, -finishLine->transform.LocalEuler().y});
}

// Without a car, the icon goes 3000 units up, away from the map. This matters only for a new row:
// UpdateRacers skips racers without a car, so the icon of a car that disappears later stays at its
// last place.
void WaitingForResultScreen::PlaceIcon(PlayersDataUI& row) {
    constexpr Vector2 outsideMap{0, 3000};
    const SceneObject* car = row.racer->playerTransform;
    row.miniMapIcon->GetUiRect().SetAnchoredPosition(car ? MapPositionOf(car->transform.Position()) : outsideMap);
}

// ---- rows ----

bool WaitingForResultScreen::IsLocal(const PlayersDataUI& row) const { return row.racer->playerJoinOrder == Socket().player_JoinOrder; }

// Adds nothing if the template row, the icon or the map is missing. The code that handles rows can
// thus rely on the icon and the map having been there.
void WaitingForResultScreen::AddDataUI(const std::shared_ptr<PlayerPosition>& racer) {
    if (!playerEntityTransform || !miniMapIconPrefab || !raceTrack) return;
    SceneObject& rowObject = World::Copy(playerEntityTransform->object, playerEntityTransform->object.Parent());
    rowObject.SetActive(true);
    // Taken before the row is appended, so the old size is the index of the new row.
    const int rowIndex = int(playersDataUI.size());
    // The values are child indices in the template row, so their order must match the order of its
    // children.
    enum RowChild { rank, name, finishTime, disconnected };
    // This reference is valid only until the next row is appended, because the vector may then
    // move its elements. For the same reason, the button's callback keeps the index and not the
    // row.
    PlayersDataUI& row = playersDataUI.emplace_back();
    row.racer = racer;
    row.bgRect = UiRect::On(rowObject);
    row.rankText = rowObject.Child(rank)->Get<Label>();
    row.playerNameText = rowObject.Child(name)->Get<Label>();
    row.finishTimeText = rowObject.Child(finishTime)->Get<Label>();
    row.disconnectedImage = rowObject.Child(disconnected);
    row.spectatingEyeImage = rowObject.Child(name)->Child(0);
    SetActive(row.spectatingEyeImage, false);
    if (Button* button = rowObject.Get<Button>()) button->clicked.Add(this, [this, rowIndex] { OnClickSpectateButton(rowIndex); });

    AddMapIcon(row);
    SetText(row.playerNameText, LiteralText(racer->playerName));
    // Needs the icon and its label, so it has to come after AddMapIcon.
    if (IsLocal(row)) MarkLocalRow(row);
    // New rows are placed by index: index 2 gives -104, which is the place of rank 3. If the rank
    // differs, the end of the next slide puts the row where it belongs.
    MoveRow(row, -HeightOfPlayerUI * float(rowIndex));
    ShowRank(row);
    ShowStatus(row);
    SetActive(row.disconnectedImage, !racer->playerTransform);
}

// The icon becomes a child of the map, so results of MapPositionOf can be used directly as its
// position. ShowRank and ShowStatus write to the icon or its label and depend on this step.
void WaitingForResultScreen::AddMapIcon(PlayersDataUI& row) {
    row.miniMapIcon = World::Copy(miniMapIconPrefab->object, &raceTrack->object).Get<Picture>();
    row.miniMapIcon->object.SetActive(true);
    row.miniMapIcon->transform.SetLocalScale(1 / raceTrack->transform.LocalScale().x); // keeps its size on a map that is scaled down
    row.miniMapRankText = row.miniMapIcon->object.Child(0)->Get<Label>();
    PlaceIcon(row);
}

void WaitingForResultScreen::MarkLocalRow(PlayersDataUI& row) {
    if (Picture* background = row.bgRect->object.Get<Picture>()) background->SetAlpha(0); // makes the highlight behind the row visible
    // In an elimination race, ShowStatus replaces this white with green or red once the racer is
    // out or has won.
    row.miniMapIcon->SetColour(Colour::White());
    for (const auto& text : {row.rankText, row.playerNameText, row.finishTimeText, row.miniMapRankText}) text->SetColour(nearlyBlack);
}

void WaitingForResultScreen::ShowRank(PlayersDataUI& row) {
    const std::string rank = std::to_string(row.racer->currentRank);
    SetText(row.rankText, rank);
    SetText(row.miniMapRankText, rank);
}

// Shows the finish time. In an elimination race, shows whether the racer was eliminated.
void WaitingForResultScreen::ShowStatus(PlayersDataUI& row) {
    const PlayerPosition& racer = *row.racer;
    if (!IsElimination()) {
        // A racer without a finish time shows "RACING..." until the game status is Result, then
        // "-".
        const bool isRaceOver = GameManager::_gameStatus == GameStatus::Result;
        if (racer.raceCompleted) SetText(row.finishTimeText, FinishTimeText(racer.raceCompletionTime));
        else SetText(row.finishTimeText, isRaceOver ? "-" : "RACING...");
        return;
    }
    // In this mode, being eliminated also sets raceCompleted. Once the race is decided, a racer
    // without it has left, and is therefore shown as eliminated too.
    const bool isStillRacing = !racer.raceCompleted && !IsEliminationDecided();
    if (isStillRacing) {
        SetText(row.finishTimeText, "RACING");
        return;
    }
    // The rank can be one frame old, because UpdateRacers runs before GetRankValues. The text and
    // colour are set again in each frame, so they catch up.
    const bool hasWon = racer.raceCompleted && racer.currentRank == 1;
    SetText(row.finishTimeText, hasWon ? "WINNER" : "ELIMINATED");
    row.miniMapIcon->SetColour(hasWon ? green : red);
}

// The HUD's index and the row's index can differ, so the row is found by its shared record. An
// index out of range, or a call before the set-up, gives null. If AddDataUI can't create rows, the
// list is empty and the result is null as well. Don't keep the pointer: adding another row can
// make it invalid.
WaitingForResultScreen::PlayersDataUI* WaitingForResultScreen::FindOrAddRow(int hudIndex) {
    if (!isInitialized || !hud || hudIndex < 0 || hudIndex >= int(hud->playerPositions.size())) return nullptr;
    const auto& racer = hud->playerPositions[size_t(hudIndex)];
    const auto row = std::ranges::find(playersDataUI, racer, &PlayersDataUI::racer);
    if (row != playersDataUI.end()) return &*row;
    AddDataUI(racer);
    return playersDataUI.empty() ? nullptr : &playersDataUI.back();
}

void WaitingForResultScreen::AddtoList(int index) { FindOrAddRow(index); }

// The time is read from the shared record, so it must be stored there before this call.
void WaitingForResultScreen::UpdatePlayerFinishTimeText(int index, float /*finishTime*/) {
    PlayersDataUI* row = FindOrAddRow(index);
    if (!row) return;
    ShowStatus(*row);
    const PlayerPosition& racer = *row->racer;
    // After the finish, a racer counts as connected as long as the car exists. During the race,
    // isTrackPointIndexUpdated decides.
    const bool isConnected = racer.raceCompleted ? bool(racer.playerTransform) : racer.isTrackPointIndexUpdated;
    SetActive(row->disconnectedImage, !isConnected);
}

// The image means "disconnected", so it is shown when status is false.
void WaitingForResultScreen::SetConnectionStatus(int index, bool status) {
    if (PlayersDataUI* row = FindOrAddRow(index)) SetActive(row->disconnectedImage, !status);
}

// Goes through the existing rows only. Unlike the functions that take an index, it never adds one.
void WaitingForResultScreen::UpdatePlayersDisconnectionStatus(bool status) {
    for (PlayersDataUI& row : playersDataUI)
        if (IsLocal(row)) SetActive(row.disconnectedImage, !status);
}

// ---- each frame ----

void WaitingForResultScreen::UpdateMethod() {
    if (!hud) return; // the race time was over before the player finished, so there is only a message
    // The order matters: GetRankValues compares what the HUD has just updated in UpdateRacers, and
    // DoTransistion moves the rows towards the resulting ranks.
    if (isInitialized) {
        UpdateRacers();
        GetRankValues();
        DoTransistion();
        if (_raceTimerText) PulseClock(_raceTimerText->transform, isTimerEndingBlink);
        return;
    }
    hud->CheckAndUpdatePlayersTrackPoint();
    // Makes the delay end only once. With 0.01 s left and a frame of 0.016 s, the value becomes
    // -0.006 and CheckAndInitialize is called; the next frame returns here.
    if (initilaizeDelayTime <= 0) return;
    initilaizeDelayTime -= Time::Delta();
    if (initilaizeDelayTime <= 0) CheckAndInitialize();
}

int WaitingForResultScreen::SpectatedLap() const { return specListIndex < 0 ? 0 : playersDataUI[size_t(specListIndex)].racer->currentLapIndex; }

void WaitingForResultScreen::UpdateRacers() {
    // The watched racer's lap is read before and after the HUD's update, so the lap object is
    // changed only in the frame in which a new lap begins.
    const int previousLap = SpectatedLap();
    hud->CheckAndUpdatePlayersTrackPoint();
    const int lap = SpectatedLap();
    if (lap != previousLap && Players() && Players()->finishLineScript) Players()->finishLineScript->ShowLapObject(lap);

    for (size_t i = 0; i < playersDataUI.size(); ++i) {
        PlayersDataUI& row = playersDataUI[i];
        const bool hasCar = bool(row.racer->playerTransform);
        if (hasCar) PlaceIcon(row);
        ShowStatus(row);
        // Stored before StopSpectating resets specListIndex to -1. Otherwise the second check
        // below would no longer recognise the row.
        const bool isSpectated = int(i) == specListIndex;
        // A finished racer whose car still exists stays in view for the pause of 4 seconds. If the
        // car is gone, the pause is skipped.
        if (isSpectated && (row.racer->raceCompleted || !hasCar)) StopSpectating();
        if (isSpectated && !hasCar) EndPauseAfterSpectated(); // there is nothing left to watch
    }
    if (specListIndex >= 0) return;
    // Grows only while nobody is watched. If ChooseSpectatedPlayer finds no suitable racer, the
    // value stays above the limit and the search is repeated in the next frame.
    spectateAssignDelay += Time::Delta();
    if (spectateAssignDelay > pauseAfterSpectated) ChooseSpectatedPlayer();
}

// Returns true if `racer` is behind `other` in an elimination race.
static bool IsBehindInElimination(const PlayerPosition& racer, const PlayerPosition& other) {
    const bool haveBothCompleted = racer.raceCompleted && other.raceCompleted;
    const bool hasOneCompleted = racer.raceCompleted != other.raceCompleted;
    // With equal times, the first argument is behind. GetRankValues passes the row with the lower
    // index first, so a tie has the same result in each frame and the ranks don't flip.
    if (haveBothCompleted) return racer.raceCompletionTime <= other.raceCompletionTime; // the one who was eliminated earlier is behind
    if (!hasOneCompleted) return racer.distanceFromStart < other.distanceFromStart;
    // During the race, only eliminated racers have raceCompleted set, so they are behind. After the race, only racers who have left it don't have
    // raceCompleted set, so these are behind.
    return IsEliminationDecided() ? other.raceCompleted : racer.raceCompleted;
}

// Rank 1 is at 0 and lower places have negative values: rank 3 gives (1 - 3) * 52 = -104.
static float RowPositionFor(int rank) { return (1 - float(rank)) * HeightOfPlayerUI; }

// The exact comparison of floats works for a resting row, because a finished slide places it with
// the same RowPositionFor.
void WaitingForResultScreen::UpdateSlideDirection(PlayersDataUI& row) {
    const float y = row.bgRect->transform.LocalPosition().y;
    const float targetY = RowPositionFor(row.racer->currentRank);
    if (y == targetY) row.sortDirection = 0;
    else row.sortDirection = y < targetY ? 1 : -1;
}

// Compares each pair of rows and swaps two ranks that are in the wrong order. Swapping keeps the
// set of ranks unchanged, so no rank is lost or doubled. One pass may not be enough: if rows A, B,
// C have ranks 3, 2, 1 and the true order is B, A, C, the pass gives 1, 2, 3, and the next frame
// swaps A and B.
void WaitingForResultScreen::GetRankValues() {
    const auto isBehind = IsElimination() ? IsBehindInElimination : GameHUD_Multiplayer::IsBehind;
    for (size_t i = 0; i < playersDataUI.size(); ++i) {
        for (size_t j = i + 1; j < playersDataUI.size(); ++j) {
            PlayersDataUI& first = playersDataUI[i];
            PlayersDataUI& second = playersDataUI[j];
            // Outside an elimination race, two racers without a current track position keep their
            // ranks, as there is nothing new to compare.
            const bool isPositionKnown = first.racer->isTrackPointIndexUpdated || second.racer->isTrackPointIndexUpdated;
            if (!isPositionKnown && !IsElimination()) continue;

            const bool isFirstBehind = isBehind(*first.racer, *second.racer);
            PlayerPosition& ahead = isFirstBehind ? *second.racer : *first.racer;
            PlayerPosition& behind = isFirstBehind ? *first.racer : *second.racer;
            const bool areRanksCorrect = ahead.currentRank <= behind.currentRank;
            if (areRanksCorrect) continue;
            std::swap(behind.currentRank, ahead.currentRank);
            // The numbers change at once, but the rows only get a direction here and move with the
            // next slide.
            for (PlayersDataUI* row : {&first, &second}) {
                ShowRank(*row);
                UpdateSlideDirection(*row);
            }
        }
    }
}

// Rows are moved only through this function, which keeps the highlight together with the local
// player's row. The x position comes from the template.
void WaitingForResultScreen::MoveRow(PlayersDataUI& row, float y) {
    const Vector3 position{playerEntityTransform->transform.LocalPosition().x, y, 0};
    row.bgRect->transform.SetLocalPosition(position);
    if (IsLocal(row) && highLightTransform) highLightTransform->transform.SetLocalPosition(position);
}

// Lets the rows slide to the positions of their ranks, with a pause between two slides.
void WaitingForResultScreen::DoTransistion() {
    constexpr float pauseTime = 2;    // seconds
    constexpr float slideTime = 0.3f; // seconds
    // One cycle lasts 2.3 seconds: the rows rest until 2, slide until 2.3, and then the counter
    // starts again at 0.
    sortInterval += Time::Delta();
    sortInProgress = sortInterval >= pauseTime;
    if (!sortInProgress) return;
    const bool isSlideComplete = sortInterval >= pauseTime + slideTime;
    for (PlayersDataUI& row : playersDataUI) {
        // The last step sets the exact position. It removes the error from uneven frame times and
        // completes longer moves: a row that changes by two ranks has covered only 52 of its 104
        // units by then.
        if (isSlideComplete) {
            row.sortDirection = 0;
            MoveRow(row, RowPositionFor(row.racer->currentRank));
        } else if (row.sortDirection != 0) {
            MoveRow(row, row.bgRect->transform.LocalPosition().y + sortingSpeed * Time::Delta() * row.sortDirection);
        }
    }
    if (isSlideComplete) {
        sortInterval = 0;
        sortInProgress = false;
    }
}

// ---- the racer whom the camera follows ----

bool WaitingForResultScreen::CanBeSpectated(const PlayersDataUI& row) const {
    const PlayerPosition& racer = *row.racer;
    // AssignSpectatePlayer dereferences playerTransform, so a racer without a car must be refused
    // here.
    return !racer.raceCompleted && racer.playerTransform && (racer.isTrackPointIndexUpdated || IsElimination());
}

// Chooses the racer with the best rank. In an elimination race, chooses the last one, who is the next to be eliminated.
void WaitingForResultScreen::ChooseSpectatedPlayer() {
    // The first suitable row is taken whatever its rank, so the initial rank of 0 is never
    // compared. If rank 1 has finished and ranks 2 and 3 are racing, a normal race gives 2 and an
    // elimination race gives 3.
    int chosenRow = -1;
    int chosenRank = 0;
    for (int i = 0; i < int(playersDataUI.size()); ++i) {
        const PlayersDataUI& row = playersDataUI[size_t(i)];
        if (!CanBeSpectated(row)) continue;
        const int rank = row.racer->currentRank;
        const bool isPreferred = IsElimination() ? rank > chosenRank : rank < chosenRank;
        if (chosenRow >= 0 && !isPreferred) continue;
        chosenRow = i;
        chosenRank = rank;
    }
    if (chosenRow >= 0) AssignSpectatePlayer(chosenRow);
}

void WaitingForResultScreen::OnClickSpectateButton(int rowIndex) {
    if (rowIndex != specListIndex && CanBeSpectated(playersDataUI[size_t(rowIndex)])) AssignSpectatePlayer(rowIndex);
}

// Resets only the state of this screen. The camera's target and spectatingPlayersJoinOrder stay,
// and OnOpponentDisconnected depends on that. Setting the delay to 0 starts the pause.
void WaitingForResultScreen::StopSpectating() {
    if (specListIndex >= 0) SetActive(playersDataUI[size_t(specListIndex)].spectatingEyeImage, false);
    specListIndex = -1;
    spectateAssignDelay = 0;
}

void WaitingForResultScreen::AssignSpectatePlayer(int rowIndex) {
    // Must run before specListIndex changes, or the eye would stay visible in the previous row.
    StopSpectating();
    specListIndex = rowIndex;
    const PlayersDataUI& row = playersDataUI[size_t(rowIndex)];
    const PlayerPosition& racer = *row.racer;
    const int joinOrder = racer.playerJoinOrder;
    SetActive(row.spectatingEyeImage, true);
    SetText(_spectatingText, "Spectating: " + LiteralText(racer.playerName));
    if (_spectatingText) _spectatingText->object.Parent()->SetActive(true);
    if (MultiplayerPlayersController* players = Players()) {
        players->spectatingPlayersJoinOrder = joinOrder;
        players->spectatingPlayerCarControl = players->thisCarControl(joinOrder);
        players->DisableNameOnCar(joinOrder);
        // UpdateRacers reacts only when the watched racer's lap changes, so a switch to another
        // racer has to show the lap here.
        if (players->finishLineScript) players->finishLineScript->ShowLapObject(racer.currentLapIndex);
    }
    racer.CheckAndUpdateEmojiCheckPoint();
    if (PowerupManager* powerups = PowerupManager::instance) powerups->OnStartSpectatingOpponent(joinOrder);
    if (CameraControls* camera = CameraControls::instance) camera->FollowOpponent(*racer.playerTransform);
}

void WaitingForResultScreen::OnOpponentDisconnected(int jo) {
    // Don't use specListIndex here. It is -1 when the racer has finished, but the camera still follows the racer's car.
    const bool isFollowedByCamera = Players() && Players()->spectatingPlayersJoinOrder == jo;
    const CameraControls* camera = CameraControls::instance;
    if (!isFollowedByCamera || !camera || !camera->carTarget) return;
    camera->carTarget->SetActive(false);
    camera->carTarget->SetParent(nullptr); // otherwise it would be destroyed together with the car
    EndPauseAfterSpectated();              // UpdateRacers doesn't do this if the racer has already finished
}

// ---- clock ----

// GameHUD_Multiplayer has started the countdown of the race time. From now on, the countdown updates this screen instead of the HUD.
void WaitingForResultScreen::TakeOverRaceTimer() {
    if (!EventTimer::instance) return;
    const std::string key = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    const auto onSecond = [this](int secondsLeft) { OnRaceTimer(secondsLeft); };
    const auto onTimeOver = [] { Socket().StartWaitingForResultTimer(); };
    EventTimer::instance->UpdateEvents(key, onSecond, onTimeOver, this);
    // The countdown doesn't call onSecond before the next second begins. Until then, the screen would show that no time is left.
    const int secondsLeft = EventTimer::instance->RemainingTime(key);
    const bool isCountdownRunning = secondsLeft > 0;
    if (isCountdownRunning) OnRaceTimer(secondsLeft);
}

void WaitingForResultScreen::UpdateRaceTimer() {
    const std::string key = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    const auto onSecond = [this](int secondsLeft) { OnRaceTimer(secondsLeft); };
    const auto onTimeOver = [] { Socket().StartWaitingForResultTimer(); };
    // The new countdown uses the same key, so the old one is removed first. The callbacks are the
    // same as in TakeOverRaceTimer; change them in both places.
    EventTimer::instance->RemoveEvent(key);
    EventTimer::instance->RegisterForTimer(key, Socket().raceTime, onSecond, onTimeOver, this);
}

void WaitingForResultScreen::OnRaceTimer(int secondsLeft) {
    if (!_raceTimerText) return;
    if (IsElimination()) {
        // Both values count down to the end of the race: with 95 seconds left and the next
        // elimination at 80, the clock shows 15.
        ShowEliminationTime(secondsLeft - Socket().nextEliminationTime);
        return;
    }
    _raceTimerText->SetText(ClockText(secondsLeft));
    constexpr int warningTime = 30; // seconds
    // While the factor isn't 0, it is left alone. Otherwise each second below 30 would set it back
    // to 1 and disturb the pulse.
    const bool isBlinking = isTimerEndingBlink != 0;
    if (secondsLeft > warningTime || isBlinking) return;
    isTimerEndingBlink = 1;
    _raceTimerText->SetColour(urgent);
}

// Shows the time until the next racer is eliminated.
void WaitingForResultScreen::ShowEliminationTime(int secondsLeft) {
    constexpr int warningTime = 10; // seconds
    // One racer must remain: with 4 active players and 3 completed, 3 < 3 is false and the clock
    // shows zero.
    const bool hasNextElimination = secondsLeft >= 0 && Socket().raceCompletedPlayersCount < Socket().activePlayers - 1;
    const bool isUrgent = hasNextElimination && secondsLeft <= warningTime;
    _raceTimerText->SetText(ClockText(hasNextElimination ? secondsLeft : 0));
    _raceTimerText->SetColour(isUrgent ? urgent : grey);
    AudioManager* audio = AudioManager::Instance();
    // The sound starts only on the change to urgent: at 11 it is silent, at 10 it starts, and at 9
    // it isn't started again. For this, isEliminationNear must be updated after the check.
    if (!isUrgent) timerElimination.Stop();
    else if (!isEliminationNear && audio) timerElimination.Play(audio->ambientGrp, SoundType::EliminationTimerEnd);
    isEliminationNear = isUrgent;
}

// ---- leaving the screen ----

void WaitingForResultScreen::OnClick_QuitButton() {
    // Only sends the request. The screen isn't closed here.
    Socket().EmitQuitRaceEvent();
    GameManager::instance->FirebaseLogEvent("zen_gameplay", "spectate", "quit_race");
}

void WaitingForResultScreen::Hide(Action OnAnimComplete) {
    // The warning sound is independent of the clock's label, so hiding the screen has to stop it
    // explicitly.
    timerElimination.Stop();
    if (_raceTimerText) _raceTimerText->SetColour(grey);
    Screen_Base::Hide(std::move(OnAnimComplete));
}

} // namespace zento
