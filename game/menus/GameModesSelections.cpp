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
#include "game/race/StoryModeObjectivePanel.h"

namespace zento {

static const RegisterComponent<GameModesSelections> gameModesSelections("GameModesSelections");

namespace {
const std::vector<std::string> slotIdNames{"RANDOM", "SLOT 1", "SLOT 2", "SLOT 3"};

bool IsForSeveral(GameMode mode) { return mode == GameMode::QUICKRACE || mode == GameMode::TOURNAMENTS || mode == GameMode::ELIMINATION; }
StoryModeObjectivePanel* OpenLevelOf(const Ref<SceneObject>& story) { return story ? story->GetInChildren<StoryModeObjectivePanel>(false) : nullptr; }
} // namespace

// ---- the screen ----

void GameModesSelections::Created() {
    Screen_Base::Created();
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Add(this, &GameModesSelections::ShowBalances);
    std::vector<std::string> trackIdNames{"RANDOM"};
    for (const RaceTrack& track : TrackList::Get().tracks) trackIdNames.push_back(track.name);
    for (const Ref<DropDown>& tracks : {trackId_Training_dd, trackId_freeroam_dd})
        if (tracks) tracks->SetOptions(trackIdNames);
    for (const Ref<DropDown>& slots : {slotId_Training_dd, slotId_freeroam_dd})
        if (slots) slots->SetOptions(slotIdNames);
    constexpr float tabletCells = 0.9f;
    if (GameManager::instance && GameManager::instance->Device_IsTab)
        for (const Ref<GridLayout>& grid : gridLayouts) grid->SetCellSize(grid->cellSize * tabletCells);
    constexpr int madeAtOnce = 10;
    tournaments.Prepare(_TournamentItemPrefab, tournamentsParent, prePoolParent, madeAtOnce);
    myTournaments.Prepare(_QuickRaceItemPrefab, myTournamentsContentTransParent, prePoolParent);
}

void GameModesSelections::Activated() { StartRoutine(ShowRefreshButtonLater()); }

void GameModesSelections::ReturnCells() {
    tournaments.Clear();
    myTournaments.Clear();
}

void GameModesSelections::Show() {
    GameManager& game = *GameManager::instance;
    IsGameModeButtonClicked = false;
    betAmt_Index = game.lastSelectedPotIdInMultiplayer;
    OnClick_GameModes(int(GameManager::_gameMode));
    constexpr Vector2 tabletItem{716, 442};
    if (game.Device_IsTab)
        for (const auto& items : {privateRaceItem_rect, singleRaceItem_rect})
            for (const Ref<UiRect>& item : items) item->SetSize(tabletItem);
    Screen_Base::Show();
    if (mainMenuPanel_Rect) mainMenuPanel_Rect->SetAnchoredPosition({}); // it may have been closed from below the power-ups
    if (backBtn_Rect) backBtn_Rect->SetAnchoredPosition({1, 1});
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(GameDataManager::instance->playerData->_isOnBoardingComplete);
    ShowBalances();

    if (Index() == GameMode::SINGLERACE && game.singlePlayerMode == int(SinglePlayerMode::Story)) {
        OnClick_StoryMode_RaceButton();
        game.singlePlayerMode = int(SinglePlayerMode::Training);
    }
    game.ShowReviewPopUp();
}

void GameModesSelections::Hide(Action onDone) {
    ReturnCells();
    if (refresh_Button) Tweens::StopTweensOf(refresh_Button->object);
    linkedRoom.reset();
    isRotating = false; // the answer may never come
    Screen_Base::Hide(std::move(onDone));
}

void GameModesSelections::GoToBackground(ScreenName topScreen) {
    if (backBtn_Rect && topScreen != ScreenName::CoinAnimationScreen) TweenAnchoredPosition(*backBtn_Rect, {-200, -200}, 0.2f);
}

void GameModesSelections::ShowAgain(ScreenName prevScreen) {
    const bool isFromCards = prevScreen == ScreenName::PowerupSelectionScreen, wasCovered = object.IsActiveSelf();
    if (wasCovered || prevScreen == ScreenName::MatchMakingScreen) GameManager::_gameMode = Index(); // a race that was given up chooses nothing
    if (isFromCards) EnablePowerupSelectionScreen(false);
    if (!wasCovered) Show();
    else if (!isFromCards) GameModesSelectionAPI();                                              // and a panel stays open, as does a typed code
    if (OpenLevelOf(StoryMode_GO)) ScreensManager::instance->Toggle_FloaterIcon_ShowHide(false); // no button shines through its box
    const bool wasBelowPanel = prevScreen == ScreenName::TournamentInfo || prevScreen == ScreenName::FriendsScreen;
    if (backBtn_Rect) TweenAnchoredPosition(*backBtn_Rect, wasBelowPanel ? Vector2{0, 0} : Vector2{1, 1}, 0.2f);
}

void GameModesSelections::DeviceBack() {
    if (isRotating) return;
    ScreensManager& screens = *ScreensManager::instance;
    screens.CancelRequest();
    PlaySfx(SoundType::ButtonClick_Light);
    if (StoryModeObjectivePanel* level = OpenLevelOf(StoryMode_GO)) return level->Close();
    if (_backAction) return CallOnce(_backAction);
    const bool hasCar = ManageScenes::PreviousScene != Scenes::Game_Play || GameDataManager::instance->selectedCarMaker;
    if (screens.previousScreen != ScreenName::None && hasCar) return Screen_Base::DeviceBack();
    screens.ShowLoading(false);
    screens.HideTopScreen(false);
    screens.LoadCarInLandingScreen([&screens] {
        screens.HideLoading();
        screens.OnCarLoaded();
    });
}

// ---- panels and tabs ----

void GameModesSelections::OnClick_GameModes(int value) {
    if (std::exchange(IsGameModeButtonClicked, true)) PlaySfx(SoundType::ChangeGameModeBtnClick);
    CallOnce(_backAction); // nothing stays open of the mode before
    if (roomCodeInputField) roomCodeInputField->SetText("");
    index = value;
    GameManager::_gameMode = Index();
    GameManager::instance->FirebaseLogEvent("zen_race_modes", "game_mode_" + std::to_string(value), "clicked");
    EnableGameModesPanel(Index());
    GameModesSelectionAPI();
}

void GameModesSelections::EnableGameModesPanel(GameMode mode) {
    const std::array<bool, 3> isFamily{IsForSeveral(mode), mode == GameMode::SINGLERACE, mode == GameMode::PRIVATERACE};
    for (size_t i = 0; i < std::min(isFamily.size(), gameModesMainPanel_GO.size()); ++i) SetActive(gameModesMainPanel_GO[i], isFamily[i]);
    for (size_t i = 0; i < gameModesPanel_GO.size(); ++i) SetActive(gameModesPanel_GO[i], i == size_t(mode));
    for (const Ref<CustomButton>& tab : customButton)
        if (tab) tab->SetInteractable(true);
    if (size_t(mode) < customButton.size() && customButton[size_t(mode)]) customButton[size_t(mode)]->SetInteractable(false);
}

void GameModesSelections::EnablePowerupSelectionScreen(bool isEnabled) {
    if (isEnabled) SetActive(gameModesMainPanel_GO.front(), false);
    else EnableGameModesPanel(Index());
    if (mainMenuPanel_Rect) mainMenuPanel_Rect->SetAnchoredPosition(isEnabled ? Vector2{-130, 125} : Vector2{0, 0});
}

void GameModesSelections::OnClick_StoryMode_RaceButton() {
    SetText(SinglePlayer_Header_Txt, "Story Mode");
    SetActive(SinglePlayer_GO, false);
    SetActive(StoryMode_GO, true);
    SetActive(StoryMode_Info_GO, true);
    _backAction = [this] { StoryModeBackAction(); };
}

void GameModesSelections::StoryModeBackAction() {
    SetText(SinglePlayer_Header_Txt, "Single Player");
    SetActive(SinglePlayer_GO, true);
    SetActive(StoryMode_GO, false);
    SetActive(StoryMode_Info_GO, false);
    _backAction = nullptr;
}

void GameModesSelections::BackFromTournaments() {
    index = int(GameMode::QUICKRACE);
    GameManager::_gameMode = GameMode::QUICKRACE;
    SetActive(gamemodesBase, true);
    SetActive(tournamentsPanel, false);
    EnableGameModesPanel(GameMode::QUICKRACE);
    _backAction = nullptr;
}

// ---- what the backend offers ----

void GameModesSelections::GameModesSelectionAPI() {
    if (Index() == GameMode::SINGLERACE) return;
    if (Index() == GameMode::PRIVATERACE && !linkedRoom) linkedRoom = GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen);
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { GameModesSelectionAPI(); }, [this] { DeviceBack(); });
    const int section = IsForSeveral(Index()) ? 0 : index + 1;
    const auto onReply = [this, asked = index](const ResponseData* reply) {
        if (asked == index || (IsForSeveral(GameMode(asked)) && IsForSeveral(Index()))) OnOffers(reply->jObject); // else the player has gone on to another mode
    };
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_racemodes", {{"sec", std::to_string(section)}}, onReply));
}

void GameModesSelections::OnOffers(const Value& reply) {
    mayHaveRegistered = false;
    ScreensManager::instance->HideLoading();
    SetActive(multiplayerIndicatorGO, true);
    PowerupCount cards;
    ReadRecord(reply["pucount"], cards, "get_racemodes");
    powerupsInventoryCount = {cards.ib, cards.it, cards.nt, cards.us, cards.nos};
    const auto read = [&reply](const char* key, auto& list) {
        list.clear();
        if (reply[key].IsList()) ReadRecord(reply[key], list, "get_racemodes");
    };
    if (Index() == GameMode::PRIVATERACE) read("private_race", privateRacePanel);
    else if (Index() == GameMode::BATTLERACE) read("arena", battleModeEvent);
    else read("events", raceModesEvent);
    if (Index() == GameMode::BATTLERACE) SetActive(battleLock_GO, battleModeEvent.empty());
    if (Index() == GameMode::MYTOURNAMENTS) SetActive(myTournamentsNotReg_GO, raceModesEvent.empty());

    if (reply.Has("last_session")) {
        ScreensManager::instance->ShowLastSessionContinuePopup(reply["last_session"]);
        // A friend's room would cost the race: it waits for the answer.
        if (linkedRoom && PopupManager::instance->isActive()) GameManager::instance->AddReferralsToTheList("pr", *std::exchange(linkedRoom, {}));
    }
    if (reply["response_code"].ToInt() == 1) {
        EnableAndUpdateGameModesPanel();
        ShowBalances();
    }
}

void GameModesSelections::EnableAndUpdateGameModesPanel() {
    ReturnCells();
    switch (Index()) {
    case GameMode::PRIVATERACE: return ConfigurePrivateRace();
    case GameMode::MYTOURNAMENTS: return ConfigureMyTournaments();
    case GameMode::SINGLERACE: return SetActive(multiplayerIndicatorGO, false);
    case GameMode::BATTLERACE: return;
    default: return ConfigureMultiplayerScreen();
    }
}

// The first two entries are the quick race and the elimination.
void GameModesSelections::ConfigureMultiplayerScreen() {
    const auto reward = [this](size_t event, size_t place) {
        const bool isThere = event < raceModesEvent.size() && place < raceModesEvent[event].reward_info.size();
        return isThere ? raceModesEvent[event].reward_info[place] : "-";
    };
    for (size_t place = 0; place < quickRaceRewards.size(); ++place) SetText(quickRaceRewards[place], reward(0, place));
    SetText(eliminationRewards, reward(1, 0));
    for (size_t i = 2; i < raceModesEvent.size(); ++i)
        if (TournamentItem* cell = tournaments.Add())
            cell->Initialize(raceModesEvent[i], int(i),
                             [this](bool isRegister, int place, const MultiplayerRaceDetails& rd) { OnClick_TournamentRace(isRegister, place, rd); });
    SpreadTournaments();
    if (Index() == GameMode::TOURNAMENTS) OnClick_TournamentsPanel();
}

// Over the whole width, where there is more of it than they need.
void GameModesSelections::SpreadTournaments() {
    const UiRect* panel = tournamentsPanel ? UiRect::On(*tournamentsPanel) : nullptr;
    const auto count = float(tournaments.VisibleRows().size());
    if (gridLayouts.empty() || !panel || count == 0) return;
    GridLayout& grid = *gridLayouts.front();
    if (tournamentWidth == 0) tournamentWidth = grid.cellSize.x;
    constexpr float widest = 1.35f; // times as wide
    const float share = (panel->Width() - grid.spacing.x * (count - 1)) / count;
    grid.SetCellSize({std::clamp(share, tournamentWidth, tournamentWidth * widest), grid.cellSize.y});
}

void GameModesSelections::ConfigureMyTournaments() {
    for (const RaceModesEvent& event : raceModesEvent)
        if (QuickRaceItem* cell = myTournaments.Add())
            cell->InitQP(event, [this](bool isRegister, const std::string& fee, const MultiplayerRaceDetails& rd) {
                OnClick_RaceButton_Tournaments(isRegister, fee, rd);
            });
    constexpr size_t inView = 4;
    if (myTourPanel_ScrollRect) myTourPanel_ScrollRect->scrollsVertically = raceModesEvent.size() > inView;
}

void GameModesSelections::ConfigurePrivateRace() {
    ShowSteppers();
    const auto code = std::exchange(linkedRoom, std::nullopt);
    if (!code) return;
    if (roomCodeInputField) roomCodeInputField->SetText(*code);
    ScreensManager::instance->ShowLoading(false);
    OnClick_PrivateRace_Start_Join();
}

// ---- the balances ----

void GameModesSelections::ShowBalances() {
    const auto profile = GameDataManager::instance->profileDetails;
    if (!profile) return;
    SetText(zcBalance, profile->zc_balance_display);
    SetText(liBalance, profile->li_balance_display);
    SetText(qpBalance, profile->qp_balance_display);
}

Routine GameModesSelections::ShowRefreshButtonLater() {
    if (!refresh_Btn) co_return;
    refresh_Btn->object.SetActive(false);
    refresh_Btn->SetInteractable(false);
    refresh_Btn_Img->SetAlpha(1); // leaving may have cut a refresh off
    refresh_Button->transform.SetLocalEuler({});
    co_await Seconds(15);
    refresh_Btn->object.SetActive(true);
    refresh_Btn->SetInteractable(true);
}

void GameModesSelections::OnClick_RefreshButton() {
    isRotating = true;
    ++clickCounter;
    refresh_Btn->SetInteractable(false);
    TweenRotationBy(refresh_Button->transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless);
    NetworkManager::instance->RefreshPlayerUT(this, [this](bool isRefreshed) {
        if (isRefreshed) ShowBalances();
        isRotating = false;
        if (object.IsActive()) StartRoutine(RefreshButtonAnimationdelay());
    });
}

Routine GameModesSelections::RefreshButtonAnimationdelay() {
    co_await Seconds(2);
    Tweens::StopTweensOf(refresh_Button->object);
    TweenAlpha(*refresh_Btn_Img, 0, 1);
    refresh_Button->transform.SetLocalEuler({0, 0, 0});
    const int limit = GameManager::instance->MaxRefreshUTLimit;
    if (clickCounter <= limit) {
        co_await Seconds(2);
        refresh_Btn->SetInteractable(true);
        TweenAlpha(*refresh_Btn_Img, 1, 1);
    }
    refresh_Btn->object.SetActive(clickCounter != limit);
}

// ---- description ----

void GameModesSelections::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("gameModesMainPanel_GO", gameModesMainPanel_GO)("gameModesPanel_GO", gameModesPanel_GO)("customButton", customButton);
    fields("gamemodesBase", gamemodesBase)("tournamentsPanel", tournamentsPanel)("myTournamentsNotReg_GO", myTournamentsNotReg_GO)("battleLock_GO",
                                                                                                                                   battleLock_GO);
    fields("multiplayerIndicatorGO", multiplayerIndicatorGO)("SinglePlayer_GO", SinglePlayer_GO)("StoryMode_GO", StoryMode_GO);
    fields("StoryMode_Info_GO", StoryMode_Info_GO)("SinglePlayer_Header_Txt", SinglePlayer_Header_Txt)("tournamentsParent", tournamentsParent);
    fields("myTournamentsContentTransParent", myTournamentsContentTransParent)("prePoolParent", prePoolParent);
    fields("_TournamentItemPrefab", _TournamentItemPrefab)("_QuickRaceItemPrefab", _QuickRaceItemPrefab);
    fields("myTourPanel_ScrollRect", myTourPanel_ScrollRect)("gridLayouts", gridLayouts)("quickRaceRewards", quickRaceRewards);
    fields("eliminationRewards", eliminationRewards)("zcBalance", zcBalance)("liBalance", liBalance)("qpBalance", qpBalance);
    fields("betAmountValue_Text", betAmountValue_Text)("maxPlayerValue_Text", maxPlayerValue_Text);
    fields("betAmtIncrease_CustomButton", betAmtIncrease_CustomButton)("betAmtDecrease_CustomButton", betAmtDecrease_CustomButton);
    fields("maxPlayerIncrease_CustomButton", maxPlayerIncrease_CustomButton)("maxPlayerDecrease_CustomButton", maxPlayerDecrease_CustomButton);
    fields("roomCodeInputField", roomCodeInputField)("trainingMode_RaceBtn", trainingMode_RaceBtn)("trackId_Training_dd", trackId_Training_dd)(
        "slotId_Training_dd", slotId_Training_dd);
    fields("trackId_freeroam_dd", trackId_freeroam_dd)("slotId_freeroam_dd", slotId_freeroam_dd)("refresh_Button", refresh_Button);
    fields("refresh_Btn", refresh_Btn)("refresh_Btn_Img", refresh_Btn_Img)("mainMenuPanel_Rect", mainMenuPanel_Rect)("backBtn_Rect", backBtn_Rect);
    fields("privateRaceItem_rect", privateRaceItem_rect)("singleRaceItem_rect", singleRaceItem_rect);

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
