/*
 * Runs the game mode screen: it switches tabs and panels, requests the races for the open tab and
 * fills the panels from the reply. A tab click goes through OnClick_GameModes to
 * GameModesSelectionAPI, and the reply passes through OnRacesReceived, StoreRaces and
 * EnableAndUpdateGameModesPanel. The open tab is kept in index and mirrored in
 * GameManager::_gameMode, while _backAction holds the step that closes an open sub-panel.
 * Created() must prepare the cell lists before a reply can fill them. Show(), Hide() and
 * ShowAgain() reset or restore this state as other screens come and go.
 */
#include "game/menus/GameModesSelections.h"

#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/TrackList.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/story/StoryModeObjectivePanel.h"

namespace zento {

static const RegisterComponent<GameModesSelections> gameModesSelections("GameModesSelections");

// The position of a name is the slot number that StartRaceOnChosenTrack passes on, so RANDOM has
// to stay first.
static const std::vector<std::string> slotIdNames{"RANDOM", "SLOT 1", "SLOT 2", "SLOT 3"};

// Returns true for the modes that share the multiplayer panel. The backend also sends their races together.
static bool IsInMultiplayerPanel(GameMode mode) { return mode == GameMode::QUICKRACE || mode == GameMode::TOURNAMENTS || mode == GameMode::ELIMINATION; }

// Returns the open description of a level on the map of the story mode, or null.
static StoryModeObjectivePanel* FindOpenStoryLevel(const Ref<SceneObject>& storyMap) {
    // A closed description is inactive and must not be found, or DeviceBack() would try to close
    // it again.
    constexpr bool includeInactive = false;
    return storyMap ? storyMap->GetInChildren<StoryModeObjectivePanel>(includeInactive) : nullptr;
}

// ---- creating, showing and hiding the screen ----

void GameModesSelections::Created() {
    Screen_Base::Created();
    // Updates the balances whenever the profile changes, even if this screen didn't ask for it.
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Add(this, &GameModesSelections::ShowBalances);
    // With RANDOM first, the option number of a track is its position in the track list plus 1:
    // the third track is option 3.
    std::vector<std::string> trackIdNames{"RANDOM"};
    for (const RaceTrack& track : TrackList::Get().tracks) trackIdNames.push_back(track.name);
    for (const Ref<DropDown>& tracks : {trackId_Training_dd, trackId_freeroam_dd})
        if (tracks) tracks->SetOptions(trackIdNames);
    for (const Ref<DropDown>& slots : {slotId_Training_dd, slotId_freeroam_dd})
        if (slots) slots->SetOptions(slotIdNames);

    const bool isTablet = GameManager::instance && GameManager::instance->Device_IsTab;
    constexpr float tabletCellScale = 0.9f;
    // Happens once, before StretchTournamentCells remembers the default width. That default is
    // therefore already the tablet size, for example 360 instead of 400.
    if (isTablet)
        for (const Ref<GridLayout>& grid : gridLayouts) grid->SetCellSize(grid->cellSize * tabletCellScale);

    constexpr int initialTournamentCells = 10;
    tournaments.Prepare(_TournamentItemPrefab, tournamentsParent, prePoolParent, initialTournamentCells);
    myTournaments.Prepare(_QuickRaceItemPrefab, myTournamentsContentTransParent, prePoolParent);
}

// Runs at each activation, so the refresh button starts hidden again whenever the screen appears.
void GameModesSelections::Activated() { StartRoutine(ShowRefreshButtonLater()); }

void GameModesSelections::Show() {
    GameManager& game = *GameManager::instance;
    // Tells OnClick_GameModes that the call below doesn't come from the player, so that it plays
    // no sound.
    IsGameModeButtonClicked = false;
    // Set before the races are requested, because their reply leads to UpdateRoomSettings, which
    // limits and shows this index.
    betAmt_Index = game.lastSelectedPotIdInMultiplayer;
    // Opens the tab of the last game mode and requests its races.
    OnClick_GameModes(int(GameManager::_gameMode));
    constexpr Vector2 tabletItemSize{716, 442};
    if (game.Device_IsTab) {
        for (const Ref<UiRect>& item : privateRaceItem_rect) item->SetSize(tabletItemSize);
        for (const Ref<UiRect>& item : singleRaceItem_rect) item->SetSize(tabletItemSize);
    }
    Screen_Base::Show();
    if (mainMenuPanel_Rect) mainMenuPanel_Rect->SetAnchoredPosition({}); // the power-up selection may have moved it
    if (backBtn_Rect) backBtn_Rect->SetAnchoredPosition({1, 1});
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(GameDataManager::instance->playerData->_isOnBoardingComplete);
    ShowBalances();

    // True if the player comes back to this screen with the story mode still selected.
    const bool returnsToStory = ShownMode() == GameMode::SINGLERACE && game.singlePlayerMode == int(SinglePlayerMode::Story);
    if (returnsToStory) {
        // Must come after OnClick_GameModes, which runs _backAction and would close the story map
        // again.
        OnClick_StoryMode_RaceButton();
        // Without this reset, the story map would open at every later Show() of the single-player
        // tab.
        game.singlePlayerMode = int(SinglePlayerMode::Training);
    }
    game.ShowReviewPopUp();
}

// Clears what must not outlast the visit: the cells, the endless rotation of the refresh button,
// an unused invitation and isRotating. If isRotating stayed true, DeviceBack() would ignore the
// back key from then on.
void GameModesSelections::Hide(Action onDone) {
    ClearTournamentLists();
    if (refresh_Button) Tweens::StopTweensOf(refresh_Button->object);
    linkedRoomCode.reset();
    isRotating = false; // the reply to the request for the balances may never arrive
    Screen_Base::Hide(std::move(onDone));
}

// Moves the back button out of its corner while another screen is on top. ShowAgain() moves it
// back.
void GameModesSelections::GoToBackground(ScreenName topScreen) {
    if (backBtn_Rect && topScreen != ScreenName::CoinAnimationScreen) TweenAnchoredPosition(*backBtn_Rect, {-200, -200}, 0.2f);
}

void GameModesSelections::ShowAgain(ScreenName prevScreen) {
    // Must be read before Show() below, which makes the object active.
    const bool wasOnlyCovered = object.IsActiveSelf(); // false if the screen was hidden
    // The player may have joined a friend's race of another mode and left it before the start. Restore the mode of the open tab.
    if (wasOnlyCovered || prevScreen == ScreenName::MatchMakingScreen) GameManager::_gameMode = ShownMode();

    const bool isFromPowerupSelection = prevScreen == ScreenName::PowerupSelectionScreen;
    // Brings back the panels that were hidden for the power-up selection and resets the position
    // of the menu.
    if (isFromPowerupSelection) EnablePowerupSelectionScreen(false);
    if (!wasOnlyCovered) Show();
    else if (!isFromPowerupSelection) GameModesSelectionAPI(); // unlike Show(), this keeps the open panel and the typed room code

    if (FindOpenStoryLevel(StoryMode_GO)) ScreensManager::instance->Toggle_FloaterIcon_ShowHide(false); // the icon would cover the description
    if (!backBtn_Rect) return;
    const bool wasBelowPanel = prevScreen == ScreenName::TournamentInfo || prevScreen == ScreenName::FriendsScreen;
    TweenAnchoredPosition(*backBtn_Rect, wasBelowPanel ? Vector2{0, 0} : Vector2{1, 1}, 0.2f);
}

// Handles one layer at a press: first an open story description, then the sub-panel in
// _backAction, and only then the screen itself.
void GameModesSelections::DeviceBack() {
    // The key is ignored while the balances are being refreshed.
    if (isRotating) return;
    ScreensManager& screens = *ScreensManager::instance;
    // Drops a request for races that is still running, so that its reply can't fill panels the
    // player is leaving.
    screens.CancelRequest();
    PlaySfx(SoundType::ButtonClick_Light);
    if (StoryModeObjectivePanel* level = FindOpenStoryLevel(StoryMode_GO)) {
        level->Close();
        return;
    }
    if (_backAction) {
        CallOnce(_backAction);
        return;
    }
    // After a race, the landing scene has no car yet. The main menu needs the car.
    const bool hasCar = ManageScenes::PreviousScene != Scenes::Game_Play || GameDataManager::instance->selectedCarMaker;
    // The normal way back needs a previous screen and a car. Otherwise, the car is loaded first
    // and the main menu is opened afterwards.
    if (screens.previousScreen != ScreenName::None && hasCar) {
        Screen_Base::DeviceBack();
        return;
    }
    screens.ShowLoading(false);
    screens.HideTopScreen(false);
    // Captures only the screens manager, because this screen has already been removed from the top
    // when the car arrives.
    screens.LoadCarInLandingScreen([&screens] {
        screens.HideLoading();
        screens.OnCarLoaded(); // opens the main menu
    });
}

// ---- tabs and panels ----

void GameModesSelections::OnClick_GameModes(int value) {
    // False only for the first call after Show() has cleared the flag. Later calls count as clicks
    // by the player.
    const bool isClickByPlayer = IsGameModeButtonClicked;
    IsGameModeButtonClicked = true;
    if (isClickByPlayer) PlaySfx(SoundType::ChangeGameModeBtnClick);
    // Must run before index is set: BackFromTournaments sets index to the quick race and would
    // overwrite the new choice.
    CallOnce(_backAction); // closes the open panel of the previous mode
    if (roomCodeInputField) roomCodeInputField->SetText("");
    index = value;
    GameManager::_gameMode = ShownMode();
    GameManager::instance->FirebaseLogEvent("zen_race_modes", "game_mode_" + std::to_string(value), "clicked");
    EnableGameModesPanel(ShownMode());
    GameModesSelectionAPI();
}

void GameModesSelections::EnableGameModesPanel(GameMode mode) {
    // The order is multiplayer, single player, private race, and the template has to list the main
    // panels in the same order. Battle and the player's own tournaments use none of them, only
    // their entry in gameModesPanel_GO.
    const std::array<bool, 3> isMainPanelShown{IsInMultiplayerPanel(mode), mode == GameMode::SINGLERACE, mode == GameMode::PRIVATERACE};
    // The template may list fewer panels than there are flags.
    const size_t mainPanelCount = std::min(isMainPanelShown.size(), gameModesMainPanel_GO.size());
    for (size_t i = 0; i < mainPanelCount; ++i) SetActive(gameModesMainPanel_GO[i], isMainPanelShown[i]);

    const auto modeIndex = size_t(mode);
    // This list and the tabs are indexed by the number of the GameMode.
    for (size_t i = 0; i < gameModesPanel_GO.size(); ++i) SetActive(gameModesPanel_GO[i], i == modeIndex);
    // Two modes may share a tab, so enable all tabs before disabling the current one.
    for (const Ref<CustomButton>& tab : customButton)
        if (tab) tab->SetInteractable(true);
    // The tab of the open mode can't be clicked, which also marks it as the current one.
    if (modeIndex < customButton.size() && customButton[modeIndex]) customButton[modeIndex]->SetInteractable(false);
}

void GameModesSelections::EnablePowerupSelectionScreen(bool isEnabled) {
    // The first main panel is the multiplayer panel. When the selection closes, the panels are set
    // from the open mode instead of just being switched on again.
    if (isEnabled) SetActive(gameModesMainPanel_GO.front(), false);
    else EnableGameModesPanel(ShownMode());
    if (mainMenuPanel_Rect) mainMenuPanel_Rect->SetAnchoredPosition(isEnabled ? Vector2{-130, 125} : Vector2{0, 0});
}

void GameModesSelections::OnClick_StoryMode_RaceButton() {
    SetText(SinglePlayer_Header_Txt, "Story Mode");
    SetActive(SinglePlayer_GO, false);
    SetActive(StoryMode_GO, true);
    SetActive(StoryMode_Info_GO, true);
    // Lets the back key, or a change of tab, return from the map to the single-player panel.
    _backAction = [this] { StoryModeBackAction(); };
}

void GameModesSelections::StoryModeBackAction() {
    SetText(SinglePlayer_Header_Txt, "Single Player");
    SetActive(SinglePlayer_GO, true);
    SetActive(StoryMode_GO, false);
    SetActive(StoryMode_Info_GO, false);
    // Templates can call this method directly, without going through DeviceBack(), so it clears
    // the action itself.
    _backAction = nullptr;
}

// Tournaments and quick races come from the same reply, so no new request is needed here.
void GameModesSelections::BackFromTournaments() {
    index = int(GameMode::QUICKRACE);
    GameManager::_gameMode = GameMode::QUICKRACE;
    SetActive(gamemodesBase, true);
    SetActive(tournamentsPanel, false);
    EnableGameModesPanel(GameMode::QUICKRACE);
    _backAction = nullptr;
}

// ---- the available races ----

void GameModesSelections::GameModesSelectionAPI() {
    // The single-player tab needs no list from the backend.
    if (ShownMode() == GameMode::SINGLERACE) return;
    // An invitation that is still waiting is kept instead of asking for another.
    // ConfigurePrivateRace uses it once the races have arrived.
    if (ShownMode() == GameMode::PRIVATERACE && !linkedRoomCode) linkedRoomCode = GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen);

    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this] { GameModesSelectionAPI(); };
    const auto cancel = [this] { DeviceBack(); };
    network.RegisterTimeOutErrorCallbacks(this, retry, cancel);

    // The mode is captured by value at the time of the request. A battle reply that arrives while
    // the private tab is open is ignored, but a quick race reply is still used in the tournaments
    // tab, because both tabs read the same list.
    const auto onReply = [this, requestedMode = ShownMode()](const ResponseData* reply) {
        const bool isSamePanel = IsInMultiplayerPanel(requestedMode) && IsInMultiplayerPanel(ShownMode());
        const bool isStillNeeded = requestedMode == ShownMode() || isSamePanel; // the player may have opened another tab
        if (isStillNeeded) OnRacesReceived(reply->jObject);
    };
    constexpr int multiplayerSection = 0; // for all other modes, the section is the number of the GameMode plus 1
    const int section = IsInMultiplayerPanel(ShownMode()) ? multiplayerSection : index + 1;
    const FormFields fields{{"sec", std::to_string(section)}};
    // Allows DeviceBack() to cancel the request.
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_racemodes", fields, onReply));
}

void GameModesSelections::OnRacesReceived(const Value& reply) {
    // Must be cleared before the panels are filled: ConfigureMultiplayerScreen may open the
    // tournaments panel, which would otherwise request the races again and again.
    mayHaveRegistered = false;
    ScreensManager::instance->HideLoading();
    SetActive(multiplayerIndicatorGO, true);
    // Done whatever the response code is, because the two panels below depend on whether the new
    // lists are empty.
    StoreRaces(reply);
    if (ShownMode() == GameMode::BATTLERACE) SetActive(battleLock_GO, battleModeEvent.empty());
    if (ShownMode() == GameMode::MYTOURNAMENTS) SetActive(myTournamentsNotReg_GO, raceModesEvent.empty());
    // Must come before the panels are updated. It may take linkedRoomCode away, which
    // ConfigurePrivateRace would otherwise use to join the room at once.
    if (reply.Has("last_session")) OfferUnfinishedRace(reply["last_session"]);
    if (reply["response_code"].ToInt() == 1) {
        EnableAndUpdateGameModesPanel();
        ShowBalances();
    }
}

// Returns an empty list if the reply doesn't contain the key.
template <class Record> static std::vector<Record> ReadList(const Value& reply, const char* key) {
    std::vector<Record> records;
    if (reply[key].IsList()) ReadRecord(reply[key], records, "get_racemodes");
    return records;
}

void GameModesSelections::StoreRaces(const Value& reply) {
    PowerupCount cards;
    ReadRecord(reply["pucount"], cards, "get_racemodes");
    // The power-up screen receives these counts without names, so their order matters.
    powerupsInventoryCount = {cards.ib, cards.it, cards.nt, cards.us, cards.nos};

    // Only the list of the open tab is replaced. The multiplayer tabs and the player's own
    // tournaments share raceModesEvent.
    switch (ShownMode()) {
    case GameMode::PRIVATERACE: privateRacePanel = ReadList<PrivateRace>(reply, "private_race"); break;
    case GameMode::BATTLERACE: battleModeEvent = ReadList<RaceModesEvent>(reply, "arena"); break;
    default: raceModesEvent = ReadList<RaceModesEvent>(reply, "events"); break;
    }
}

void GameModesSelections::OfferUnfinishedRace(const Value& lastSession) {
    ScreensManager::instance->ShowLastSessionContinuePopup(lastSession);
    // If no popup is open, there is nothing to decide, and the invitation can be used right away.
    if (!linkedRoomCode || !PopupManager::instance->isActive()) return;
    // If the player joined a friend's room now, they would lose the unfinished race. Keep the invitation until they have decided.
    const std::string roomCode = *linkedRoomCode;
    // The code was copied above because this destroys the stored string.
    linkedRoomCode.reset();
    GameManager::instance->AddReferralsToTheList("pr", roomCode);
}

void GameModesSelections::EnableAndUpdateGameModesPanel() {
    // Replies can arrive repeatedly for the same tab. Without this, the cells would be added a
    // second time.
    ClearTournamentLists();
    switch (ShownMode()) {
    case GameMode::PRIVATERACE: ConfigurePrivateRace(); break;
    case GameMode::MYTOURNAMENTS: ConfigureMyTournaments(); break;
    case GameMode::SINGLERACE: SetActive(multiplayerIndicatorGO, false); break;
    case GameMode::BATTLERACE: break;
    default: ConfigureMultiplayerScreen(); break;
    }
}

void GameModesSelections::ClearTournamentLists() {
    tournaments.Clear();
    myTournaments.Clear();
}

void GameModesSelections::ConfigureMultiplayerScreen() {
    // Returns "-" if the event or the reward for this rank is missing, so labels never keep a
    // reward from an earlier reply.
    const auto rewardOf = [this](size_t eventIndex, size_t rankIndex) -> std::string {
        if (eventIndex >= raceModesEvent.size()) return "-";
        const std::vector<std::string>& rewards = raceModesEvent[eventIndex].reward_info;
        return rankIndex < rewards.size() ? rewards[rankIndex] : "-";
    };
    for (size_t i = 0; i < quickRaceRewards.size(); ++i) SetText(quickRaceRewards[i], rewardOf(quickRaceIndex, i));
    SetText(eliminationRewards, rewardOf(eliminationIndex, 0));

    const auto onRace = [this](bool isRegister, int eventIndex, const MultiplayerRaceDetails& rd) { OnClick_TournamentRace(isRegister, eventIndex, rd); };
    // The cell gets its position in the whole list, which OnClick_TournamentRace uses to find the
    // event again.
    for (size_t i = firstTournamentIndex; i < raceModesEvent.size(); ++i) {
        TournamentItem* cell = tournaments.Add();
        if (cell) cell->Initialize(raceModesEvent[i], int(i), onRace);
    }
    // Needs the final number of cells, so it follows the loop.
    StretchTournamentCells();
    // Opens the panel for a player who is already in the tournaments tab, for example after a
    // registration or a return from a race.
    if (ShownMode() == GameMode::TOURNAMENTS) OnClick_TournamentsPanel();
}

// Widens the cells to fill the panel, up to 1.35 times their default width. With a panel of 1300,
// a spacing of 20 and a default of 400, three cells get (1300 - 40) / 3 = 420. Two would get 640
// and are limited to 540. Five would get 244 and stay at 400.
void GameModesSelections::StretchTournamentCells() {
    const UiRect* panel = tournamentsPanel ? UiRect::On(*tournamentsPanel) : nullptr;
    const auto cellCount = float(tournaments.VisibleRows().size());
    // No cells would mean a division by zero below.
    if (gridLayouts.empty() || !panel || cellCount == 0) return;
    GridLayout& grid = *gridLayouts.front();
    // Remembered only once, because SetCellSize below changes the value. Reading it again would
    // let the cells grow with every reply.
    if (defaultCellWidth == 0) defaultCellWidth = grid.cellSize.x;
    const float maxCellWidth = defaultCellWidth * 1.35f;
    const float availableCellWidth = (panel->Width() - grid.spacing.x * (cellCount - 1)) / cellCount;
    grid.SetCellSize({std::clamp(availableCellWidth, defaultCellWidth, maxCellWidth), grid.cellSize.y});
}

void GameModesSelections::ConfigureMyTournaments() {
    const auto onRace = [this](bool isRegister, const std::string& entryFee, const MultiplayerRaceDetails& rd) {
        OnClick_RaceButton_Tournaments(isRegister, entryFee, rd);
    };
    for (const RaceModesEvent& event : raceModesEvent) {
        QuickRaceItem* cell = myTournaments.Add();
        if (cell) cell->InitQP(event, onRace);
    }
    constexpr size_t maxVisibleCells = 4;
    // Four cells stay fixed, and the fifth turns scrolling on.
    if (myTourPanel_ScrollRect) myTourPanel_ScrollRect->scrollsVertically = raceModesEvent.size() > maxVisibleCells;
}

void GameModesSelections::ConfigurePrivateRace() {
    // Runs even with an invitation, so the settings for a new room are right if joining fails.
    UpdateRoomSettings();
    if (!linkedRoomCode) return;
    const std::string roomCode = *linkedRoomCode;
    // Used up before joining, so the next reply doesn't join the same room again.
    linkedRoomCode.reset();
    // OnClick_PrivateRace_Start_Join takes the code from this field, so it must be filled first.
    if (roomCodeInputField) roomCodeInputField->SetText(roomCode);
    // OnRacesReceived has hidden the loading display. OnClick_PrivateRace_Start_Join hides it
    // again if it can't go on.
    ScreensManager::instance->ShowLoading(false);
    OnClick_PrivateRace_Start_Join();
}

// ---- the balances, and the button that refreshes them ----

void GameModesSelections::ShowBalances() {
    const auto profile = GameDataManager::instance->profileDetails;
    // Until there is a profile, the labels keep their text.
    if (!profile) return;
    SetText(zcBalance, profile->zc_balance_display);
    SetText(liBalance, profile->li_balance_display);
    SetText(qpBalance, profile->qp_balance_display);
}

Routine GameModesSelections::ShowRefreshButtonLater() {
    if (!refresh_Btn) co_return;
    // Hidden and disabled for 15 seconds after the screen has become active.
    refresh_Btn->object.SetActive(false);
    refresh_Btn->SetInteractable(false);
    // The screen may have been hidden in the middle of a refresh.
    refresh_Btn_Img->SetAlpha(1);
    refresh_Button->transform.SetLocalEuler({});
    co_await Seconds(15);
    refresh_Btn->object.SetActive(true);
    refresh_Btn->SetInteractable(true);
}

void GameModesSelections::OnClick_RefreshButton() {
    // Blocks the back key until the reply arrives or Hide() clears it.
    isRotating = true;
    ++clickCounter;
    refresh_Btn->SetInteractable(false);
    // Half a turn every 0.5 seconds without an end. RefreshButtonAnimationdelay or Hide() has to
    // stop it.
    TweenRotationBy(refresh_Button->transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless);
    const auto onReply = [this](bool isRefreshed) {
        if (isRefreshed) ShowBalances();
        // Cleared after a failed refresh too, or the back key would stay blocked.
        isRotating = false;
        // If the screen was hidden in the meantime, ShowRefreshButtonLater restores the button at
        // the next activation instead.
        if (object.IsActive()) StartRoutine(RefreshButtonAnimationdelay());
    };
    NetworkManager::instance->RefreshPlayerUT(this, onReply);
}

Routine GameModesSelections::RefreshButtonAnimationdelay() {
    // The button keeps turning for two more seconds, so the rotation stays visible even if the
    // reply comes quickly.
    co_await Seconds(2);
    Tweens::StopTweensOf(refresh_Button->object);
    TweenAlpha(*refresh_Btn_Img, 0, 1);
    refresh_Button->transform.SetLocalEuler({0, 0, 0});
    const int maxClicks = GameManager::instance->MaxRefreshUTLimit;
    // With a limit of 3, the button is enabled again after clicks 1 and 2. Click 3 also gets here,
    // but then 3 != 3 is false below and the button is hidden.
    if (clickCounter <= maxClicks) {
        co_await Seconds(2);
        refresh_Btn->SetInteractable(true);
        TweenAlpha(*refresh_Btn_Img, 1, 1);
    }
    refresh_Btn->object.SetActive(clickCounter != maxClicks);
}

// ---- fields and operations for templates ----

void GameModesSelections::Describe(Fields& fields) {
    // Templates refer to the fields and operations by these strings, so renaming one here requires
    // the same change in the templates.
    Screen_Base::Describe(fields);
    fields("gameModesMainPanel_GO", gameModesMainPanel_GO)("gameModesPanel_GO", gameModesPanel_GO)("customButton", customButton);
    fields("gamemodesBase", gamemodesBase)("tournamentsPanel", tournamentsPanel)("myTournamentsNotReg_GO", myTournamentsNotReg_GO);
    fields("battleLock_GO", battleLock_GO);
    fields("multiplayerIndicatorGO", multiplayerIndicatorGO)("SinglePlayer_GO", SinglePlayer_GO)("StoryMode_GO", StoryMode_GO);
    fields("StoryMode_Info_GO", StoryMode_Info_GO)("SinglePlayer_Header_Txt", SinglePlayer_Header_Txt)("tournamentsParent", tournamentsParent);
    fields("myTournamentsContentTransParent", myTournamentsContentTransParent)("prePoolParent", prePoolParent);
    fields("_TournamentItemPrefab", _TournamentItemPrefab)("_QuickRaceItemPrefab", _QuickRaceItemPrefab);
    fields("myTourPanel_ScrollRect", myTourPanel_ScrollRect)("gridLayouts", gridLayouts)("quickRaceRewards", quickRaceRewards);
    fields("eliminationRewards", eliminationRewards)("zcBalance", zcBalance)("liBalance", liBalance)("qpBalance", qpBalance);
    fields("betAmountValue_Text", betAmountValue_Text)("maxPlayerValue_Text", maxPlayerValue_Text);
    fields("betAmtIncrease_CustomButton", betAmtIncrease_CustomButton)("betAmtDecrease_CustomButton", betAmtDecrease_CustomButton);
    fields("maxPlayerIncrease_CustomButton", maxPlayerIncrease_CustomButton)("maxPlayerDecrease_CustomButton", maxPlayerDecrease_CustomButton);
    fields("roomCodeInputField", roomCodeInputField)("trainingMode_RaceBtn", trainingMode_RaceBtn);
    fields("trackId_Training_dd", trackId_Training_dd)("slotId_Training_dd", slotId_Training_dd);
    fields("trackId_freeroam_dd", trackId_freeroam_dd)("slotId_freeroam_dd", slotId_freeroam_dd)("refresh_Button", refresh_Button);
    fields("refresh_Btn", refresh_Btn)("refresh_Btn_Img", refresh_Btn_Img)("mainMenuPanel_Rect", mainMenuPanel_Rect)("backBtn_Rect", backBtn_Rect);
    fields("privateRaceItem_rect", privateRaceItem_rect)("singleRaceItem_rect", singleRaceItem_rect);

    // Makes methods available to buttons in templates. The handlers for tournament cells aren't
    // listed, because the cells receive them as callbacks when they are filled.
    const auto operation = [&](const char* name, auto call) { fields.Operation(name, call, this); };
    operation("OnClick_GameModes", &GameModesSelections::OnClick_GameModes);
    operation("OnClick_TournamentsPanel", &GameModesSelections::OnClick_TournamentsPanel);
    operation("BackFromTournaments", &GameModesSelections::BackFromTournaments);
    operation("OnClick_StoryMode_RaceButton", &GameModesSelections::OnClick_StoryMode_RaceButton);
    operation("StoryModeBackAction", &GameModesSelections::StoryModeBackAction);
    operation("OnClick_RefreshButton", &GameModesSelections::OnClick_RefreshButton);
    operation("OnClick_MultiplayerRace", &GameModesSelections::OnClick_MultiplayerRace);
    operation("OnClickCreateRoomBetAmount", &GameModesSelections::OnClickCreateRoomBetAmount);
    operation("OnClickCreateRoomMaxPlayers", &GameModesSelections::OnClickCreateRoomMaxPlayers);
    operation("OnClick_PrivateRace_Start_Create", &GameModesSelections::OnClick_PrivateRace_Start_Create);
    operation("OnClick_PrivateRace_Start_Join", &GameModesSelections::OnClick_PrivateRace_Start_Join);
    operation("OnClick_RaceButton_BattleMode", &GameModesSelections::OnClick_RaceButton_BattleMode);
    operation("LockBattleMode", &GameModesSelections::LockBattleMode);
    operation("OnClick_SinglePlayer_RaceButton", &GameModesSelections::OnClick_SinglePlayer_RaceButton);
}

} // namespace zento
