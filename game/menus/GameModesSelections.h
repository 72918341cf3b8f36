#pragma once
#include "game/core/RaceState.h"
#include "game/core/ui/Screen_Base.h"
#include "game/menus/PooledRows.h"
#include "game/menus/QuickRaceItem.h"
#include "game/menus/TournamentItem.h"
#include "game/online/records/RaceModeRecords.h"

#include <array>
#include <optional>

namespace engine {
class DropDown;
class GridLayout;
class ScrollView;
} // namespace engine

namespace zento {

class CustomButton;

// The screen where the player chooses a race and starts it. It has a tab for each group of game modes. When it opens, it shows the mode in
// GameManager::_gameMode. The available multiplayer races come from the backend.
//
// GameModesSelections.cpp contains the tabs, panels and lists. GameModesRaces.cpp contains the buttons that start a race.
class GameModesSelections : public Screen_Base {
public:
    // ---- tabs and panels ----
    void OnClick_GameModes(int value);   // shows a game mode; value is a GameMode
    void OnClick_TournamentsPanel();     // opens the list of all tournaments
    void BackFromTournaments();          // closes this list
    void OnClick_StoryMode_RaceButton(); // opens the map of the story mode
    void StoryModeBackAction();          // closes the map
    void OnClick_RefreshButton();        // requests the player's balances

    // ---- buttons that start a race ----
    void OnClick_MultiplayerRace(int mode); // mode is a GameMode: QUICKRACE or ELIMINATION
    // Called by the cells in the list of all tournaments. Registers the player if isRegister is true, and otherwise starts a race. tIndex is the
    // index of the tournament in raceModesEvent.
    void OnClick_TournamentRace(bool isRegister, int tIndex, const MultiplayerRaceDetails& rd);
    // Does the same for the cells in the list of the player's own tournaments. entryFee is not used.
    void OnClick_RaceButton_Tournaments(bool isRegister, const std::string& entryFee, const MultiplayerRaceDetails& rd);
    void OnClickCreateRoomBetAmount(bool isIncrease);
    void OnClickCreateRoomMaxPlayers(bool isIncrease);
    void OnClick_PrivateRace_Start_Create();
    void OnClick_PrivateRace_Start_Join();
    void OnClick_RaceButton_BattleMode();
    void LockBattleMode();                          // tells the player that the battle mode isn't available yet
    void OnClick_SinglePlayer_RaceButton(int mode); // mode is a SinglePlayerMode: Training or FreeRoam
    void OnClick_OnBoardingRaceBtnForSinglePlayer() { OnClick_SinglePlayer_RaceButton(int(SinglePlayerMode::Training)); }
    void OnClick_OnBoardingRaceBtnForQuickRace() {}
    const SceneObject* TrainingRaceButton() const { return trainingMode_RaceBtn; }

    void Created() override;
    void Activated() override;
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action onDone = {}) override;
    void GoToBackground(ScreenName topScreen) override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;

private:
    GameMode ShownMode() const { return GameMode(index); }

    // ---- tabs and panels ----
    void EnableGameModesPanel(GameMode mode);
    void EnablePowerupSelectionScreen(bool isEnabled); // makes room for the power-up selection, or restores the panels after it
    void ShowBalances();

    // ---- the available races ----
    void GameModesSelectionAPI(); // requests the races of the shown mode
    void OnRacesReceived(const Value& reply);
    void StoreRaces(const Value& reply);
    void OfferUnfinishedRace(const Value& lastSession);
    void EnableAndUpdateGameModesPanel();
    void ConfigureMultiplayerScreen();
    void ConfigureMyTournaments();
    void ConfigurePrivateRace();
    void ClearTournamentLists();
    void StretchTournamentCells(); // makes the cells wider if the list has free space
    void UpdateRoomSettings();     // shows the chosen bet and number of players for a new private room

    // ---- starting a race ----
    void ChoosePowerups(GameMode mode, const MultiplayerRaceDetails& rd); // opens the power-up selection, which starts the race
    // Registers the player for a tournament. All attempts for the same click have the same requestId, so that the player pays only once.
    // secondButton is the text of a second button in the error message; it may be empty.
    void RegisterForTournament(const MultiplayerRaceDetails& rd, const std::string& secondButton, const std::string& requestId);
    void AskGuestToSignInForTournaments();
    void ShowWeaponRequiredMessage(const std::string& text);
    void OpenGarageForWeapon();
    void StartRaceOnChosenTrack(SinglePlayerMode mode);

    Routine RefreshButtonAnimationdelay(); // ends a refresh: stops the icon, and enables the button again unless it was used too often
    Routine ShowRefreshButtonLater();      // hides the refresh button for 15 seconds

    int index = 0;                        // the shown GameMode
    bool IsGameModeButtonClicked = false; // false until Show() has selected the first tab; only later clicks play a sound

    // ---- the latest reply from the backend ----
    // In the mode MYTOURNAMENTS, this list contains the player's own tournaments. In the modes of the multiplayer panel, it contains the quick
    // race, the elimination race and all tournaments.
    std::vector<RaceModesEvent> raceModesEvent;
    static constexpr size_t quickRaceIndex = 0, eliminationIndex = 1, firstTournamentIndex = 2;
    std::vector<RaceModesEvent> battleModeEvent; // contains one race, or none while the battle mode is locked
    std::vector<PrivateRace> privateRacePanel;   // the first entry is for creating a room, the second for joining one
    std::array<int, 5> powerupsInventoryCount{}; // the player's power-up cards: ib, it, nt, us, nos

    int betAmt_Index = 0, maxplayers_Index = 0; // indices of the chosen bet and number of players in the lists of PrivateRace
    Action _backAction;                         // closes the open panel inside this screen; null if there is none
    // The code of a private room from an invitation link. The player joins the room when the available races have been received.
    std::optional<std::string> linkedRoomCode;
    bool isRotating = false; // true while the balances are being requested; the back key does nothing then
    // True if a registration got no reply. The player may be registered anyway, so the races must be requested again.
    bool mayHaveRegistered = false;
    int clickCounter = 0; // number of clicks on the refresh button
    PooledRows<TournamentItem> tournaments;
    PooledRows<QuickRaceItem> myTournaments;

    // ---- set in the template ----
    std::vector<Ref<SceneObject>> gameModesMainPanel_GO; // three panels: multiplayer, single player, private race
    std::vector<Ref<SceneObject>> gameModesPanel_GO;     // panels of single game modes, indexed by GameMode; null if the mode has none
    std::vector<Ref<CustomButton>> customButton;         // tabs, indexed by GameMode
    Ref<SceneObject> gamemodesBase;                      // the cards for quick race, elimination and tournaments
    Ref<SceneObject> tournamentsPanel;                   // the list of all tournaments; replaces gamemodesBase while it is open
    Ref<SceneObject> myTournamentsNotReg_GO;             // shown if the player hasn't registered for any tournament
    Ref<SceneObject> battleLock_GO, multiplayerIndicatorGO;
    Ref<SceneObject> SinglePlayer_GO, StoryMode_GO, StoryMode_Info_GO;
    Ref<Label> SinglePlayer_Header_Txt;

    Ref<SceneObject> tournamentsParent, myTournamentsContentTransParent; // parents of the cells
    Ref<SceneObject> prePoolParent;                                      // parent of unused cells
    Ref<TournamentItem> _TournamentItemPrefab;
    Ref<QuickRaceItem> _QuickRaceItemPrefab;
    Ref<ScrollView> myTourPanel_ScrollRect;
    std::vector<Ref<GridLayout>> gridLayouts; // the list of all tournaments, and the list of the player's own tournaments
    float defaultCellWidth = 0;               // width of a tournament cell in the template; 0 until it is needed

    std::vector<Ref<Label>> quickRaceRewards; // prizes for the first three ranks
    Ref<Label> eliminationRewards, zcBalance, liBalance, qpBalance, betAmountValue_Text, maxPlayerValue_Text;
    Ref<CustomButton> betAmtIncrease_CustomButton, betAmtDecrease_CustomButton, maxPlayerIncrease_CustomButton, maxPlayerDecrease_CustomButton;
    Ref<InputField> roomCodeInputField;
    Ref<SceneObject> trainingMode_RaceBtn;
    Ref<DropDown> trackId_Training_dd, slotId_Training_dd, trackId_freeroam_dd, slotId_freeroam_dd; // the first option is RANDOM
    Ref<CustomButton> refresh_Btn;
    Ref<UiRect> refresh_Button; // icon of refresh_Btn; rotates during a request
    Ref<Picture> refresh_Btn_Img;
    Ref<UiRect> mainMenuPanel_Rect, backBtn_Rect; // the tabs, and the back button
    std::vector<Ref<UiRect>> privateRaceItem_rect, singleRaceItem_rect;
};

} // namespace zento
