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

// From here every race starts. The game manager's mode says which kind is shown first.
//
// What it shows, and what the backend offers, is in GameModesSelections.cpp; the ways into a race are in GameModesRaces.cpp.
class GameModesSelections : public Screen_Base {
public:
    // ---- the choice ----
    void OnClick_GameModes(int value); // a GameMode
    void OnClick_TournamentsPanel();
    void BackFromTournaments();
    void OnClick_StoryMode_RaceButton();
    void StoryModeBackAction();
    void OnClick_RefreshButton();

    // ---- the races ----
    void OnClick_MultiplayerRace(int index); // quick race or elimination
    void OnClick_TournamentRace(bool isRegister, int tIndex, const MultiplayerRaceDetails& rd);
    void OnClick_RaceButton_Tournaments(bool isRegister, const std::string& entryFee, const MultiplayerRaceDetails& rd);
    void OnClickCreateRoomBetAmount(bool isIncrease);
    void OnClickCreateRoomMaxPlayers(bool isIncrease);
    void OnClick_PrivateRace_Start_Create();
    void OnClick_PrivateRace_Start_Join();
    void OnClick_RaceButton_BattleMode();
    void LockBattleMode();
    void OnClick_SinglePlayer_RaceButton(int index); // training or free roam
    void OnClick_OnBoardingRaceBtnForSinglePlayer() { OnClick_SinglePlayer_RaceButton(0); }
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
    GameMode Index() const { return GameMode(index); }

    // ---- what is shown ----
    void EnableGameModesPanel(GameMode mode);
    void EnablePowerupSelectionScreen(bool isEnabled);
    void ShowBalances();
    void ReturnCells();

    // ---- what the backend offers ----
    void GameModesSelectionAPI();
    void OnOffers(const Value& reply);
    void EnableAndUpdateGameModesPanel();
    void ConfigureMultiplayerScreen();
    void SpreadTournaments();
    void ConfigureMyTournaments();
    void ConfigurePrivateRace();
    void ShowSteppers();

    // ---- the ways into a race ----
    void ChoosePowerups(GameMode mode, const MultiplayerRaceDetails& rd);
    void Register(const MultiplayerRaceDetails& rd, const std::string& secondButton, const std::string& requestId);
    void AskGuestToSignIn();
    void OpenGarageForWeapon();

    Routine RefreshButtonAnimationdelay();
    Routine ShowRefreshButtonLater();

    int index = 0;                        // the game mode that is shown
    bool IsGameModeButtonClicked = false; // by the player, who then hears it
    std::vector<RaceModesEvent> raceModesEvent, battleModeEvent;
    std::vector<PrivateRace> privateRacePanel; // for a host, and for a guest
    std::array<int, 5> powerupsInventoryCount{};
    int betAmt_Index = 0, maxplayers_Index = 0;
    Action _backAction;                    // closes the panel that is open inside
    std::optional<std::string> linkedRoom; // to join when the offers are there; who leaves before that doesn't want to
    bool isRotating = false;               // the balances are on their way
    bool mayHaveRegistered = false;        // the answer is lost: the offers are asked for again
    int clickCounter = 0;
    PooledRows<TournamentItem> tournaments;
    PooledRows<QuickRaceItem> myTournaments;

    std::vector<Ref<SceneObject>> gameModesMainPanel_GO; // several players, one player, a private room
    std::vector<Ref<SceneObject>> gameModesPanel_GO;     // by GameMode, like the tabs
    std::vector<Ref<CustomButton>> customButton;
    Ref<SceneObject> gamemodesBase, tournamentsPanel, myTournamentsNotReg_GO, battleLock_GO, multiplayerIndicatorGO;
    Ref<SceneObject> SinglePlayer_GO, StoryMode_GO, StoryMode_Info_GO;
    Ref<Label> SinglePlayer_Header_Txt;

    Ref<SceneObject> tournamentsParent, myTournamentsContentTransParent, prePoolParent;
    Ref<TournamentItem> _TournamentItemPrefab;
    Ref<QuickRaceItem> _QuickRaceItemPrefab;
    Ref<ScrollView> myTourPanel_ScrollRect;
    std::vector<Ref<GridLayout>> gridLayouts;
    float tournamentWidth = 0; // as authored

    std::vector<Ref<Label>> quickRaceRewards;
    Ref<Label> eliminationRewards, zcBalance, liBalance, qpBalance, betAmountValue_Text, maxPlayerValue_Text;
    Ref<CustomButton> betAmtIncrease_CustomButton, betAmtDecrease_CustomButton, maxPlayerIncrease_CustomButton, maxPlayerDecrease_CustomButton;
    Ref<InputField> roomCodeInputField;
    Ref<SceneObject> trainingMode_RaceBtn;
    Ref<DropDown> trackId_Training_dd, slotId_Training_dd, trackId_freeroam_dd, slotId_freeroam_dd;
    Ref<UiRect> refresh_Button;
    Ref<CustomButton> refresh_Btn;
    Ref<Picture> refresh_Btn_Img;
    Ref<UiRect> mainMenuPanel_Rect, backBtn_Rect;
    std::vector<Ref<UiRect>> privateRaceItem_rect, singleRaceItem_rect;
};

} // namespace zento
